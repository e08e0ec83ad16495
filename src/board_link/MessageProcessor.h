// The one sender of requests to the board, and receiver of what it reports.
#pragma once
#include "foundation/SingletonMono.h"

namespace Zantor {

class MessageProcessor : public SingletonMono<MessageProcessor> {
public:
    bool diceResultHandled = false;  // a result of the current roll has been taken

    // The dice reports of the current roll no longer count: a card is used instead.
    void CancelDiceForMainCardUse() {}
};

}  // namespace Zantor
