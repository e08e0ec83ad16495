// Another game, or back to the start.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

struct ClickBoardBtn;

class UIPlayAgain : public ThinPanel {
public:
    void OnClickBoardButton(const ClickBoardBtn& event) {}
};

}  // namespace Zantor
