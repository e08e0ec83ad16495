// The screen from the start to the menu: it says what is being done, shows how the board is found, and asks
// what the updates have to ask. Both buttons are answered on the board, too: the middle and the right one.
//
// A dialog (a decision, an offer, an error) keeps its words until it is answered or FinishReleaseCheck ends
// it.
#pragma once
#include "engine/animation/Tween.h"
#include "foundation/panels/PanelFrame.h"

namespace engine {
class Button;
class Image;
class SkeletonGraphic;
class Slider;
class Text;
}  // namespace engine

namespace Zantor {

class BleConnectMgr;
struct ClickBoardBtn;

class UIGameLauncher : public PanelAbout<> {
public:
    void Refresh();  // the step that the start has reached
    void UpdateError(const std::string& message);
    void UpdateAppProgress(float progress, const std::string& text);

    // Each choice may be missing. Without both it is a message to wait behind.
    void ShowReleaseDecision(const std::string& title, const std::string& message,
                             const std::string& primaryLabel, Action primary,
                             const std::string& secondaryLabel, Action secondary);
    void FinishReleaseCheck();
    void ShowFirmwareCompatibilityError(const std::string& message);
    void ShowFirmwareUpgradeOffer(const std::string& message, Action onStart);
    void ShowFirmwareUpgradeProgress(float progress, const std::string& message);
    void SetReleaseUpgradeActive(bool active);  // meanwhile nobody leaves

    void StartFirmwareUpgrade();  // the first choice, whatever it is
    void NextUpgrade();           // the second one
    void ExitApp();

    void OnBack() override {}
    void OnUpdate() override;
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;

private:
    // How the board is, and with it all who sit beside it. Lost: nobody has found it. Broken: nothing can be
    // done.
    enum class Board { Asleep, Lost, Worried, Broken, Awake };

    void RefreshBoardDeviceList();
    void OnClickBoardBtn(const ClickBoardBtn& event);
    void BeginDialog(const std::string& title, const std::string& message);
    void Choose(Action choice);
    void ClearReleaseDecision();
    void SetFirmwareExitMode(bool exit);
    void OfferExit();
    void StopListening();
    void SetLights(bool middle, bool right);
    void Say(const std::string& title, const std::string& description);
    void ShowBoard(Board board);
    void SetMood(const char* animation);  // of who sits beside the board
    static void SetLabel(engine::Button& button, const std::string& text);

    engine::Ref<engine::Text> titleText, descText, versionText, progressText;
    engine::Ref<engine::Slider> progressSlider;
    engine::Ref<engine::Button> btn_upFireware, btn_nextUp;
    engine::Ref<engine::SceneObject> asleep, worried, awake, listener, aerials, spanner, sprung, crew,
        progress;
    engine::Ref<engine::SceneObject> heard;                     // by the listener, while he searches
    std::vector<engine::Ref<engine::SkeletonGraphic>> waiting;  // who sits beside the board

    Action _startFirmwareUpgrade, _releaseAction, _releaseSecondary;
    bool _firmwareUpgradeActive = false;
    bool _firmwareErrorExit = false;  // the first choice ends the app
    bool _exitRequested = false;
    bool _firmwareCompatibilityBlocked = false;  // a dialog stands
    int boardListener_ = -1;
    std::string mood_;
    double boardStep_ = 0;  // since when the board is being looked for
};

}  // namespace Zantor
