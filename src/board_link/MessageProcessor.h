// The one sender of requests to the board, and receiver of what it reports.
#pragma once
#include "foundation/SingletonMono.h"

namespace Zantor {

namespace Protocol {
class DiceStatus;
}

class MessageProcessor : public SingletonMono<MessageProcessor> {
public:
    bool diceResultHandled = false;  // a result of the current roll has been taken

    // The dice reports of the current roll no longer count: a card is used instead.
    void CancelDiceForMainCardUse() {}

    void ResetButtonState() {}  // no button is held

    // From the smart dice: the index is 0 or 1. Tests of the dice listen here.
    virtual void HandleSpecialDiceReport(int index, const Protocol::DiceStatus& report) {}
    void OnDiceInputModeChanged() {}  // the throws come from other dice from now on
    void ResetDiceInputSource() {}
};

}  // namespace Zantor
