// Sends lights to the board.
#pragma once

namespace Zantor {

class LedTransport {
public:
    static inline bool DiagnosticMode = false;  // the developers' light test has the board

    // The next colour of each button is sent, even if it is the one sent last.
    static void InvalidateButtonColors() {}
};

}  // namespace Zantor
