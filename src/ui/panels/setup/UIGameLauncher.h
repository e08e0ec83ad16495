// The screen of the start: what is being checked, updated and connected.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UIGameLauncher : public ThinPanel {
public:
    void Refresh() {}
    void UpdateError(const std::string& message) { Tell(message); }
    void UpdateAppProgress(float progress, const std::string& text) { Tell(text); }
    void ShowFirmwareCompatibilityError(const std::string& message) { Tell(message); }
    void ShowFirmwareUpgradeOffer(const std::string& message, Action onStart) { Tell(message); }
    void ShowFirmwareUpgradeProgress(float progress, const std::string& message) { Tell(message); }

private:
    void Tell(const std::string& message) { engine::LogInfo("[UIGameLauncher] {0}", message); }
};

}  // namespace Zantor
