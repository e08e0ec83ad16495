// An error that covers everything, and maybe the way out of the app.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UIErrorTips : public ThinPanel {
public:
    void ShowErrorTips(const std::string& tips, bool isExit) { engine::LogInfo("[UIErrorTips] {0}", tips); }
};

}  // namespace Zantor
