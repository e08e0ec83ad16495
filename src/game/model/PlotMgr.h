// The squares of the running game, on the saved game's own list.
#pragma once

namespace Zantor {

class PlotMgr {};

}  // namespace Zantor
