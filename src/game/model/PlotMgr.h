// The squares of the running game, on the saved game's own list.
#pragma once

namespace Zantor {

class PlotMgr {
public:
    int GetPlotOwner(int pos) const;  // a role id; 0 for nobody
};

}  // namespace Zantor
