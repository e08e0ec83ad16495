// The wheels of the prison square, played with the dice.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UIPrison : public ThinPanel {
public:
    void OnDicePickedUp() {}
    void OnDiceResult(int dice1, int dice2) {}
};

}  // namespace Zantor
