#include "ui/panels/setup/UIGameLauncher.h"

#include "devices/BleConnectMgr.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/core/Clock.h"
#include "engine/core/Preferences.h"
#include "engine/platform/Device.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "led/engine/BoardButtonLedController.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UIGameLauncher, "UIGameLauncher");

constexpr double NotFoundAfter = 10, ExitAfter = 60;

std::string InBoth(const char* english, const char* chinese) {
    return Localization::Language() == TextLanguage::EN ? english : chinese;
}
std::string Searching() {
    return InBoth("Scanning for boards. The stronger signal will be selected automatically...",
                  "正在扫描棋盘，将自动选择信号较好的设备连接……");
}
std::string NotFound() {
    return InBoth("No board found. Check that the board is powered on and move your device closer.",
                  "未扫描到棋盘，请检查棋盘是否正确开启，并将设备靠近棋盘。");
}
std::string Failed() {
    return InBoth(
        "Bluetooth scanning or connection failed. Check Bluetooth and the board, then exit and retry.",
        "蓝牙扫描或连接失败，请检查蓝牙和棋盘后退出重试。");
}

}  // namespace

void UIGameLauncher::Show() {
    ClearReleaseDecision();
    _firmwareUpgradeActive = _firmwareCompatibilityBlocked = _exitRequested = false;
    _startFirmwareUpgrade = nullptr;
    boardStep_ = engine::Clock::RealTime();
    SetFirmwareExitMode(false);
    versionText->SetText(Localization::GetText("UIGameLauncher.text01", engine::Device::VersionName()));
    GameEventMgr::AddListener(this, &UIGameLauncher::OnClickBoardBtn);
    ShowBoard(Board::Asleep);
    Refresh();
}

void UIGameLauncher::Hide() {
    GameEventMgr::RemoveListener(this, &UIGameLauncher::OnClickBoardBtn);
    StopListening();
    ClearReleaseDecision();
    _startFirmwareUpgrade = nullptr;
    _firmwareUpgradeActive = false;
}

// --- What the start is doing.

void UIGameLauncher::Refresh() {
    if (_firmwareCompatibilityBlocked) return;
    const auto procedure = GameControlMgr::Instance()->MainProcedure();
    if (procedure != GameMainProcedure::BleInit) StopListening();
    progress->SetActive(false);
    if (procedure == GameMainProcedure::BleInit) {
        titleText->SetText(Localization::GetText("UIGameLauncher.text06"));
        if (boardListener_ < 0) {
            const auto board = BleConnectMgr::Instance();
            boardStep_ = engine::Clock::RealTime();
            boardListener_ = board->OnBoardDevicesChanged.Add([panel = engine::Ref<UIGameLauncher>(this)] {
                if (panel) panel->RefreshBoardDeviceList();
            });
            engine::LogInfo("[UIGameLauncher] Subscribed board device list updates");
            board->ReplayBoardDevicesChanged();
        }
        RefreshBoardDeviceList();
    } else if (procedure == GameMainProcedure::CheckAppUpdate) {
        Say(Localization::GetText("UIGameLauncher.text04"), Localization::GetText("UIGameLauncher.text05"));
    } else if (procedure == GameMainProcedure::LoadConfig) {
        Say(Localization::GetText("UIGameLauncher.text02"), Localization::GetText("UIGameLauncher.text03"));
    }
}

void UIGameLauncher::RefreshBoardDeviceList() {
    if (boardListener_ < 0 || !IsActiveAndEnabled() || _firmwareCompatibilityBlocked ||
        GameControlMgr::Instance()->MainProcedure() != GameMainProcedure::BleInit)
        return;
    progress->SetActive(false);
    ClearReleaseDecision();
    SetFirmwareExitMode(false);
    const auto board = BleConnectMgr::Instance();
    const std::string title = Localization::GetText("UIGameLauncher.text06"),
                      state = board->ConnectionState();
    ShowBoard(board->IsConnected() ? Board::Awake : Board::Asleep);
    if (state == "Connecting" || state == "Connected" || state == "Reconnecting")
        return Say(title, board->IsConnected()
                              ? InBoth("Board connected. Preparing the game.", "棋盘已连接，正在准备游戏。")
                              : InBoth("Connecting to the board with the stronger signal...",
                                       "已自动选择信号较好的棋盘，正在连接……"));
    const bool gaveUp = board->HasScanStarted() && state == "Idle";
    const bool neverBegan = !board->HasScanStarted() && state != "Scanning" &&
                            engine::Clock::RealTime() - boardStep_ >= ExitAfter;
    if (gaveUp || neverBegan) {
        Say(title, Failed());
        return OfferExit();
    }
    const bool none = board->GetDiscoveredBoardDevices().empty();
    Say(title, none && board->ScanElapsedSeconds() >= NotFoundAfter ? NotFound() : Searching());
    if (none && board->ScanElapsedSeconds() >= ExitAfter) OfferExit();
}

// The search tells when it finds nothing, but one that can't even begin tells nothing.
void UIGameLauncher::OnUpdate() {
    if (boardListener_ < 0 || _releaseAction || BleConnectMgr::Instance()->HasScanStarted()) return;
    if (engine::Clock::RealTime() - boardStep_ >= ExitAfter) RefreshBoardDeviceList();
}

void UIGameLauncher::OfferExit() {
    ShowBoard(Board::Lost);
    _releaseAction = [this] { ExitApp(); };
    SetLabel(*btn_upFireware, InBoth("Exit and retry", "退出重试"));
    btn_upFireware->SetInteractable(true);
    btn_upFireware->Object().SetActive(true);
}

void UIGameLauncher::StopListening() {
    if (boardListener_ >= 0 && BleConnectMgr::haveInstance())
        BleConnectMgr::Instance()->OnBoardDevicesChanged.Remove(boardListener_);
    boardListener_ = -1;
}

void UIGameLauncher::UpdateError(const std::string& message) {
    if (!_firmwareCompatibilityBlocked) descText->SetText(message);
}

void UIGameLauncher::UpdateAppProgress(float value, const std::string& text) {
    progress->SetActive(true);
    progressSlider->SetValue(value);
    progressText->SetText(text);
}

void UIGameLauncher::ShowFirmwareUpgradeProgress(float value, const std::string& message) {
    Say(Localization::GetText("UIGameLauncher.extra03"), message);
    ShowBoard(Board::Worried);
    UpdateAppProgress(value, engine::Format("{0:P0}", value));
}

// --- What is asked.

void UIGameLauncher::BeginDialog(const std::string& title, const std::string& message) {
    StopListening();
    ClearReleaseDecision();
    _startFirmwareUpgrade = nullptr;
    _firmwareUpgradeActive = false;
    _firmwareCompatibilityBlocked = true;
    progress->SetActive(false);
    ShowBoard(Board::Worried);
    Say(title, message);
}

void UIGameLauncher::ShowReleaseDecision(const std::string& title, const std::string& message,
                                         const std::string& primaryLabel, Action primary,
                                         const std::string& secondaryLabel, Action secondary) {
    BeginDialog(title, message);
    SetFirmwareExitMode(false);
    if (primary && !secondary) ShowBoard(Board::Broken);
    _releaseAction = std::move(primary);
    _releaseSecondary = std::move(secondary);
    auto offer = [](engine::Button& button, const std::string& label, const Action& choice) {
        button.SetInteractable(true);
        button.Object().SetActive(choice != nullptr);
        SetLabel(button, label);
    };
    offer(*btn_upFireware, primaryLabel, _releaseAction);
    offer(*btn_nextUp, secondaryLabel, _releaseSecondary);
    SetLights(_releaseAction != nullptr, _releaseSecondary != nullptr);
}

void UIGameLauncher::ShowFirmwareUpgradeOffer(const std::string& message, Action onStart) {
    BeginDialog(Localization::GetText("UIGameLauncher.extra01"),
                message + Localization::GetText("UIGameLauncher.extra02"));
    engine::LogInfo("[固件升级] 显示升级入口，等待玩家确认: {0}", message);
    _startFirmwareUpgrade = std::move(onStart);
    SetFirmwareExitMode(false);
    btn_upFireware->SetInteractable(true);
    btn_upFireware->Object().SetActive(true);
}

void UIGameLauncher::ShowFirmwareCompatibilityError(const std::string& message) {
    BeginDialog(Localization::GetText("UIGameLauncher.extra04"), message);
    ShowBoard(Board::Broken);
    SetFirmwareExitMode(true);
    btn_upFireware->SetInteractable(true);
    btn_upFireware->Object().SetActive(true);
    SetLights(true, false);
}

void UIGameLauncher::FinishReleaseCheck() {
    ClearReleaseDecision();
    _firmwareUpgradeActive = _firmwareCompatibilityBlocked = false;
    SetFirmwareExitMode(false);
    Refresh();  // the question has been answered
}

void UIGameLauncher::SetReleaseUpgradeActive(bool active) {
    if (active)
        ClearReleaseDecision();
    else
        ShowBoard(Board::Awake);
    _firmwareUpgradeActive = active;
}

void UIGameLauncher::ClearReleaseDecision() {
    _releaseAction = _releaseSecondary = nullptr;
    btn_upFireware->Object().SetActive(false);
    btn_nextUp->Object().SetActive(false);
    BoardButtonLedController::TurnOffAll(this);
}

// --- What is answered.

void UIGameLauncher::OnClickBoardBtn(const ClickBoardBtn& event) {
    constexpr int Middle = 2, Right = 4;
    if (event.btnId == Right && _releaseSecondary)
        UIBoardButtonFeedback::Click(this, btn_nextUp.Get(), [this] { NextUpgrade(); });
    else if (event.btnId == Middle && (_startFirmwareUpgrade || _firmwareErrorExit || _releaseAction))
        UIBoardButtonFeedback::Click(this, btn_upFireware.Get(), [this] { StartFirmwareUpgrade(); });
}

void UIGameLauncher::StartFirmwareUpgrade() {
    if (!IsActiveAndEnabled()) return;
    if (_releaseAction) return Choose(_releaseAction);
    if (_firmwareErrorExit) return ExitApp();
    if (!_startFirmwareUpgrade || _firmwareUpgradeActive || !BleConnectMgr::Instance()->IsConnected()) return;
    engine::LogInfo("[固件升级] 玩家确认开始升级（棋盘中键/界面按钮）");
    _firmwareUpgradeActive = true;
    btn_upFireware->Object().SetActive(false);
    std::exchange(_startFirmwareUpgrade, nullptr)();
}

void UIGameLauncher::NextUpgrade() {
    if (!IsActiveAndEnabled() || _firmwareUpgradeActive || !_releaseSecondary) return;
    Choose(_releaseSecondary);
}

void UIGameLauncher::Choose(Action choice) {
    GameControlMgr::Instance()->HoldButtons();  // who presses twice has not seen yet what comes next
    ClearReleaseDecision();                     // the choice may ask the next question
    choice();
}

// What was set and logged is on disk before the app ends.
void UIGameLauncher::ExitApp() {
    if (_firmwareUpgradeActive || std::exchange(_exitRequested, true)) return;
    btn_upFireware->SetInteractable(false);
    BoardButtonLedController::TurnOffAll(this);
    engine::Preferences::Save();
    engine::Device::Quit();
}

// --- What is seen.

void UIGameLauncher::Say(const std::string& title, const std::string& description) {
    titleText->SetText(title);
    descText->SetText(description);
}

void UIGameLauncher::ShowBoard(Board board) {
    const bool wakes = board == Board::Awake && !awake->IsActiveSelf();
    const bool sleeps = board == Board::Asleep || board == Board::Lost;
    asleep->SetActive(sleeps);
    worried->SetActive(board == Board::Worried || board == Board::Broken);
    awake->SetActive(board == Board::Awake);
    listener->SetActive(sleeps || board == Board::Awake);  // the rabbit, who makes room for the robot
    aerials->SetActive(board == Board::Asleep);
    heard->SetActive(board == Board::Asleep);
    spanner->SetActive(board == Board::Worried);
    sprung->SetActive(board == Board::Broken);
    crew->SetActive(board == Board::Awake);
    SetMood(board == Board::Awake                            ? "happy2"
            : board == Board::Lost || board == Board::Broken ? "sad"
                                                             : "idle");
    if (!wakes) return;
    engine::Transform& place = awake->GetTransform();
    place.SetLocalScale(engine::Vector3(1));
    engine::Tween::Scale(place, 1.08f, 0.35).SetEase(engine::Ease::OutBack).OnComplete([&place] {
        engine::Tween::Scale(place, 1, 0.35).SetEase(engine::Ease::InOutSine);
    });
}

void UIGameLauncher::SetMood(const char* animation) {
    if (std::exchange(mood_, animation) == animation) return;
    for (auto& figure : waiting) figure->Tracks().Set(0, animation, true);
}

void UIGameLauncher::SetFirmwareExitMode(bool exit) {
    _firmwareErrorExit = exit;
    SetLabel(*btn_upFireware,
             Localization::GetText(exit ? "UIGameLauncher.exitBtn" : "UIGameLauncher.upBtn"));
}

void UIGameLauncher::SetLabel(engine::Button& button, const std::string& text) {
    button.Object().FindBelow("caption")->Get<engine::Text>()->SetText(text);
}

void UIGameLauncher::SetLights(bool middle, bool right) {
    BoardButtonLedController::SetLight(0, {0, 0, 0}, false, this);
    BoardButtonLedController::SetLight(1, {0, 1, 0}, middle, this);
    BoardButtonLedController::SetLight(2, {1, 1, 1}, right, this);
}

void UIGameLauncher::Bind(engine::Binder& bind) {
    bind("titleText", titleText);
    bind("descText", descText);
    bind("versionText", versionText);
    bind("progressText", progressText);
    bind("progressSlider", progressSlider);
    bind("btn_upFireware", btn_upFireware);
    bind("btn_nextUp", btn_nextUp);
    bind("asleep", asleep);
    bind("worried", worried);
    bind("awake", awake);
    bind("listener", listener);
    bind("aerials", aerials);
    bind("spanner", spanner);
    bind("sprung", sprung);
    bind("crew", crew);
    bind("waiting", waiting);
    bind("heard", heard);
    bind("progress", progress);
    bind.Method("StartFirmwareUpgrade", [this] { StartFirmwareUpgrade(); });
    bind.Method("NextUpgrade", [this] { NextUpgrade(); });
}

}  // namespace Zantor
