// Sends lights to the board.
#pragma once

namespace Zantor {

class LedTransport {
public:
    // The next colour of each button is sent, even if it is the one sent last.
    static void InvalidateButtonColors() {}
};

}  // namespace Zantor
