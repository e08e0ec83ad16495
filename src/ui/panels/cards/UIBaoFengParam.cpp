#include "ui/panels/cards/UIBaoFengParam.h"

#include "engine/core/Lists.h"
#include "game/model/PlayerData.h"

namespace Zantor {

bool UIBaoFengParam::Land(int square) {
    if (engine::Contains(landed_, square)) return false;
    landed_.push_back(square);
    return onImpact && onImpact(square);
}

void UIBaoFengParam::Complete() {
    for (const int square : std::vector(squares))
        if (landed_.size() < MostSquares && player && square != player->curPos) Land(square);
    Run(onClose);
}

}  // namespace Zantor
