// The menu of the running game.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

struct ClickBoardBtn;

class UIMenu : public ThinPanel {
public:
    void OnClickBoardBtn(const ClickBoardBtn& event) {}
};

}  // namespace Zantor
