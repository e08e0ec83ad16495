#include "game/model/PlotMgr.h"

#include "foundation/save/GameSaveMgr.h"

namespace Zantor {

int PlotMgr::GetPlotOwner(int pos) const {
    if (auto save = GameSaveMgr::Instance()->gameSave)
        for (auto& square : save->plotDatas)
            if (square->id == pos) return square->owner;
    return 0;
}

}  // namespace Zantor
