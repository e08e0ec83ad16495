// What happened to a square.
#pragma once

namespace Zantor {

enum class UIPlotChangeType {
    Up = 0,
    Down = 1,
    DownToZero = 2,
    XieYe = 3,
    StreetDouble = 4,
    Obtain = 5,
    Recover = 6,
    AllGetPlot = 7
};

}  // namespace Zantor
