// What the connected board needs before the game can begin, and the upgrade of its firmware.
#include "devices/FirmwareCompatibility.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/platform/Device.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/StartupLoadingScreen.h"
#include "game/flow/GameLauncher.h"
#include "ui/panels/setup/UIGameLauncher.h"
#include "updates/BundledFirmware.h"
#include "updates/FirmwareUpgradeMgr.h"

namespace Zantor {

using engine::Clock;
using engine::Device;
using engine::Files;
using engine::LogInfo;
using engine::LogWarning;
using engine::Routine;

// One line of the history of upgrades, which people read when a board makes trouble.
struct FirmwareUpgradeDiagnostic {
    // The source pair holds the versions read just before the transfer. The observed pair is
    // overwritten on each append with whatever Controllers the caller passes.
    std::string mainMac, rfMac, targetVersion, createdUtc, platform, appVersion;
    int appBuild = 0;
    std::string sourceMain, sourceRf, attemptId, recordedUtc, status, error, observedMain, observedRf;

    // Each field is visited under the name given here, so a field added to the struct must be
    // added here as well to be visited.
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("mainMac", mainMac);
        visit("rfMac", rfMac);
        visit("targetVersion", targetVersion);
        visit("createdUtc", createdUtc);
        visit("platform", platform);
        visit("appVersion", appVersion);
        visit("appBuild", appBuild);
        visit("sourceMain", sourceMain);
        visit("sourceRf", sourceRf);
        visit("attemptId", attemptId);
        visit("recordedUtc", recordedUtc);
        visit("status", status);
        visit("error", error);
        visit("observedMain", observedMain);
        visit("observedRf", observedRf);
    }
};

namespace {

std::string NowUtc() {
    return engine::FormatDate("O", Clock::UtcNow());
}

// Twelve hexadecimal digits, with colons or without.
bool IsMac(std::string mac) {
    // The colons are removed from the function's own copy, so the caller's text stays as it was.
    // "AA:BB:CC:DD:EE:FF" has 17 characters and passes as the 12 that remain.
    std::erase(mac, ':');
    return mac.size() == 12 && mac.find_first_not_of("0123456789abcdefABCDEF") == std::string::npos;
}

}  // namespace

// --- What is asked on the launcher's panel.

std::string GameLauncher::ReleaseText(const char* chinese, const char* english) {
    // Every language other than EN gets the Chinese text.
    return Localization::Language() == TextLanguage::EN ? english : chinese;
}

// Can be null, so each caller tests the result. It is looked up anew for each use instead of being
// kept, because the panel may go away while a routine is suspended.
UIGameLauncher* GameLauncher::ReleasePanel() {
    return GameUIMgr::Instance()->GetPanel<UIGameLauncher>();
}

// Hands the question to the panel and returns at once, and the answer arrives later through the
// callbacks. Without a panel neither callback is kept: the flow is marked as blocked and the
// startup screen shows a failure instead.
void GameLauncher::ShowDecision(const std::string& title, const std::string& message,
                                const std::string& first, std::function<void()> onFirst,
                                const std::string& second, std::function<void()> onSecond) {
    if (auto* panel = ReleasePanel())
        return panel->ShowReleaseDecision(title, message, first, std::move(onFirst), second,
                                          std::move(onSecond));
    _releaseFlowBlocked = true;
    ShowStartupScreen();
    startupScreen->ShowFailure();
}

// Leaves the answer in _choice; it stays None when nobody can be asked.
Routine GameLauncher::Decide(std::string title, std::string message, std::string first, std::string second) {
    // Reset before the question is shown, because an answer left from an earlier question would
    // end the wait below at once.
    _choice = Choice::None;
    ShowDecision(
        title, message, first, [this] { _choice = Choice::First; }, second,
        [this] { _choice = Choice::Second; });
    // The wait also ends when the panel disappears, since no button could then set _choice.
    // Callers must therefore cope with None as well as with the two answers.
    co_await engine::Until([this] { return _choice != Choice::None || !ReleasePanel(); });
}

// Leaves Exit as the only answer. It does not suspend or end the calling routine, so a caller with
// more code after it has to return by itself.
void GameLauncher::BlockRelease(const std::string& reason) {
    _releaseFlowBlocked = true;
    engine::LogError("[Release] " + reason);
    ShowDecision(ReleaseText("暂时无法开始", "Cannot start"), reason, ReleaseText("退出", "Exit"), ExitApp);
}

void GameLauncher::FinishReleaseCheck() {
    if (auto* panel = ReleasePanel()) panel->FinishReleaseCheck();
}

void GameLauncher::ExitApp() {
    if (auto* panel = ReleasePanel()) panel->ExitApp();
}

// --- The board as it is.

const Protocol::DeviceInfo* GameLauncher::CurrentBoard(Protocol::DeviceType type) const {
    // A board counts only if its own request was answered with OK and the answer lists a device of
    // that type with id 0. The returned pointer leads into _boardInfoResponses, so it must not be
    // used after AskControllers has cleared that map.
    const auto found = _boardInfoResponses.find(type);
    if (found == _boardInfoResponses.end() || found->second.status() != Protocol::OK) return nullptr;
    for (const auto& device : found->second.device_info().devices())
        if (device.type() == type && device.id() == 0) return &device;
    return nullptr;
}

// Builds a snapshot from the stored answers without asking the board. A board without a usable
// answer gives an empty version and an empty MAC, and one that reports no firmware version gives
// an empty version with its MAC.
GameLauncher::Controllers GameLauncher::CurrentControllers() const {
    const auto version = [](const Protocol::DeviceInfo* board) {
        return board && board->has_firmware_version() ? FormatVersion(&board->firmware_version()) : "";
    };
    const auto *main = CurrentBoard(Protocol::MAIN), *rf = CurrentBoard(Protocol::RFHOST);
    return {version(main), version(rf), main ? main->mac() : "", rf ? rf->mac() : ""};
}

Routine GameLauncher::AskControllers() {
    // Old answers go first, so that a board which no longer replies reads as absent and not as it
    // was before.
    _boardInfoResponses.clear();
    co_await RequestDeviceInfo(Protocol::MAIN);
    co_await RequestDeviceInfo(Protocol::RFHOST);
}

// Chooses the next step from the answers already stored, so these must have been requested before.
// RunBundledUpgrade comes back here after a success, or when the versions moved before the
// transfer, and the choice is then made again from fresh answers.
Routine GameLauncher::CheckReleasedFirmware() {
    const Controllers board = CurrentControllers();
    FirmwareCompatibility::SetConnectedVersions(board.mainVersion, board.rfVersion);
    DeleteLegacyReleaseFiles();
    std::string error;
    const auto firmware = BundledFirmware::Load(error);
    // A bundle that did not load becomes an absent version, and the policy still decides without
    // it. The load error is shown to the user only when an update is required.
    const auto builtIn = firmware ? std::optional(firmware->Version) : std::nullopt;
    const auto action = FirmwarePolicy::Decide(board.mainVersion, board.rfVersion, builtIn);
    LogInfo("[Release] Board MAIN={0}, RF={1}, series={2}, bundled={3}, action={4}", board.mainVersion,
            board.rfVersion, FirmwarePolicy::SeriesText, TextOf(builtIn), action);
    switch (action) {
        case BoardFirmwareAction::Ready:
            FinishReleaseCheck();
            break;
        case BoardFirmwareAction::UpdateApp:
            co_await OfferAppForBoard(board);
            break;
        case BoardFirmwareAction::Unreadable:
            BlockRelease(ReleaseText("无法读取棋盘信息，请重新连接。",
                                     "Cannot read board information. Reconnect and retry."));
            break;
        case BoardFirmwareAction::UpdateRequired:
            if (firmware)
                co_await OfferUpgrade(firmware, true);
            else
                BlockRelease(
                    ReleaseText("棋盘固件版本较旧，需要更新棋盘，但 App "
                                "内置固件缺失或损坏，请重新安装 App。\n",
                                "Board firmware must be updated, but the bundled firmware is missing or "
                                "invalid. Reinstall the App.\n") +
                    error);
            break;
        case BoardFirmwareAction::UpdateOptional:
            co_await OfferUpgrade(firmware, false);  // there is none of it without firmware
            break;
    }
}

// --- The upgrade.

Routine GameLauncher::OfferUpgrade(Firmware firmware, bool required) {
    // Taken before the question is asked, because the board can be changed while the dialog is
    // open. RunBundledUpgrade compares this snapshot with a new one.
    const Controllers board = CurrentControllers();
    const std::string target = firmware->Version.ToText();
    std::string message;
    // Only a controller that needs flashing gets a line. If RF has 1.0.0, the target is 1.0.1 and
    // MAIN needs nothing, the message starts with "RF 1.0.0 → 1.0.1" and does not mention MAIN.
    if (FirmwarePolicy::NeedsFlash(board.rfVersion, firmware->Version))
        message += "RF " + board.rfVersion + " → " + target + "\n";
    if (FirmwarePolicy::NeedsFlash(board.mainVersion, firmware->Version))
        message += "MAIN " + board.mainVersion + " → " + target + "\n";
    message += required ? ReleaseText("棋盘固件版本较旧，需要更新后才能游戏", "Update required")
                        : ReleaseText("当前固件可正常游戏，可稍后更新", "Current firmware is compatible");
    co_await Decide(ReleaseText("棋盘固件更新", "Board update"), message, ReleaseText("更新", "Update"),
                    required ? ReleaseText("退出", "Exit") : ReleaseText("稍后", "Later"));
    // Only an explicit First starts the transfer. Second and None share the other branches: a
    // required update blocks the flow and exits, an optional one lets the check finish.
    if (_choice == Choice::First) {
        co_await RunBundledUpgrade(board, firmware);
    } else if (required) {
        _releaseFlowBlocked = true;
        ExitApp();
    } else {
        FinishReleaseCheck();
    }
}

// Asks the board again, refuses or rechecks if it differs from the snapshot, transfers, and then
// asks once more to confirm the result. Every way out before the "started" line leaves the board
// unflashed by this call.
Routine GameLauncher::RunBundledUpgrade(Controllers before, Firmware firmware) {
    co_await AskControllers();
    const Controllers now = CurrentControllers();
    if (!now.AreReadable()) {
        BlockRelease(ReleaseText("无法复核棋盘版本，未开始升级。请重新连接。",
                                 "Cannot recheck board versions. Update not started. Reconnect and retry."));
        co_return;
    }
    // Identity is compared before versions: another board is refused outright, while the same
    // board with other versions only goes back to the decision.
    if (!now.AreSameAs(before)) {
        BlockRelease(ReleaseText("棋盘身份已变化，未开始升级。请重新连接当前棋盘。",
                                 "Board identity changed. Update not started. Reconnect this board."));
        co_return;
    }
    if (now.mainVersion != before.mainVersion || now.rfVersion != before.rfVersion) {
        LogInfo("[Release] Board changed before upgrade: MAIN {0}->{1}, RF {2}->{3}; rechecking.",
                before.mainVersion, now.mainVersion, before.rfVersion, now.rfVersion);
        // The user agreed to an upgrade from versions that no longer hold, so the policy decides
        // anew and may ask again.
        co_await CheckReleasedFirmware();
        co_return;
    }
    // MAIN needs a well-formed MAC, whereas for RF it is enough that one is present.
    if (!IsMac(now.mainMac) || now.rfMac.empty()) {
        BlockRelease(ReleaseText("设备 MAC 无效，不能开始升级。", "Missing device identity."));
        co_return;
    }

    // One record serves the whole attempt. Its attemptId and createdUtc stay fixed and tie
    // together the lines appended at each stage.
    FirmwareUpgradeDiagnostic record{.mainMac = now.mainMac,
                                     .rfMac = now.rfMac,
                                     .targetVersion = firmware->Version.ToText(),
                                     .createdUtc = NowUtc(),
                                     .platform = ReleasePlatform(),
                                     .appVersion = Device::VersionName(),
                                     .appBuild = InstalledBuildNumber(),
                                     .sourceMain = now.mainVersion,
                                     .sourceRf = now.rfVersion,
                                     .attemptId = FirmwareUpgradeMgr::NewId()};
    // Written before the transfer, so an attempt that is cut off still leaves a trace: a "started"
    // line with no outcome after it.
    AppendFirmwareUpgradeDiagnostic(record, "started");
    FirmwareUpgradeMgr upgrade(FirmwareCrcCalculator, [](float fraction, const std::string& text) {
        if (auto* panel = ReleasePanel()) panel->ShowFirmwareUpgradeProgress(fraction, text);
    });
    {
        const auto hold = [](bool active) {
            if (auto* panel = ReleasePanel()) panel->SetReleaseUpgradeActive(active);
        };
        hold(true);
        // Releases the panel when this block is left, also by an exception. The block closes
        // before the result is examined, so the dialogs below appear with the upgrade no longer
        // marked as active.
        const engine::Finally released([hold] { hold(false); });
        co_await upgrade.UpgradeBundled(firmware);
    }
    if (!upgrade.Succeeded) {
        AppendFirmwareUpgradeDiagnostic(record, "failed", upgrade.Error);
        BlockRelease((upgrade.Error.empty() ? ReleaseText("升级失败", "Upgrade failed") : upgrade.Error) +
                     "\n" +
                     ReleaseText("请重新连接，应用将按棋盘实际版本继续检查。",
                                 "Reconnect to recheck the board's actual versions."));
        co_return;
    }

    // Success reported by the transfer is not taken as proof: the versions and identities are
    // requested again from the board itself.
    co_await AskControllers();
    const Controllers after = CurrentControllers();
    // All of this must hold: both controllers answer, they are the ones seen before the transfer,
    // and neither still needs flashing to the bundled version.
    if (!after.AreReadable() || !after.AreSameAs(now) ||
        FirmwarePolicy::NeedsFlash(after.mainVersion, firmware->Version) ||
        FirmwarePolicy::NeedsFlash(after.rfVersion, firmware->Version)) {
        AppendFirmwareUpgradeDiagnostic(
            record, "verification_failed",
            "Post-update identity/version mismatch: MAIN=" + after.mainMac + ", RF=" + after.rfMac, after);
        BlockRelease(ReleaseText("升级后的设备身份或版本不匹配，请重新连接。",
                                 "Post-update identity or version mismatch. Reconnect and retry."));
        co_return;
    }
    AppendFirmwareUpgradeDiagnostic(record, "succeeded", "", after);
    // The recheck works on the new answers, and it is this call that lets the launcher go on when
    // the policy returns Ready.
    co_await CheckReleasedFirmware();
}

// Overwrites the fields of the stage and appends the record as one line, so earlier lines in the
// file remain.
void GameLauncher::AppendFirmwareUpgradeDiagnostic(FirmwareUpgradeDiagnostic& record,
                                                   const std::string& status, const std::string& error,
                                                   const Controllers& observed) {
    record.recordedUtc = NowUtc();
    record.status = status;
    record.error = error;
    record.observedMain = observed.mainVersion;
    record.observedRf = observed.rfVersion;
    // A history that cannot be written is only logged, so that it does not stop an upgrade or hide
    // its result.
    try {
        Files::Append(engine::JoinPath(Device::DataFolder(), "firmware-upgrade-history.jsonl"),
                      engine::WriteJson(record) + "\n");
    } catch (const std::exception& problem) {
        LogWarning("[Release] Could not append upgrade diagnostic: {0}", problem.what());
    }
}

// Earlier versions of the app left these. A package that was installed, or whose download was killed, would
// only take the space that the saved game needs.
void GameLauncher::DeleteLegacyReleaseFiles() {
    const std::string folder = Device::DataFolder();
    // The try encloses the whole loop, so the first file that cannot be deleted ends this cleanup.
    // The release check carries on, and its next run tries again.
    try {
        if (!Files::FolderExists(folder)) return;
        for (const std::string& name : Files::List(folder)) {
            // Both ends must match: "firmware-pending-7.json" is deleted, "firmware-pending-7.txt"
            // is not.
            const bool pending = name.starts_with("firmware-pending-") && name.ends_with(".json");
            if (!pending && name != "release-manifest-cache.json" && name != PackageFile) continue;
            Files::Delete(engine::JoinPath(folder, name));
            LogInfo("[Release] Deleted legacy release file: {0}", engine::JoinPath(folder, name));
        }
    } catch (const std::exception& problem) {
        LogWarning("[Release] Legacy release file cleanup skipped: {0}", problem.what());
    }
}

// --- A board that is newer than the app.

Routine GameLauncher::OfferAppForBoard(Controllers board) {
    // Set before the first suspension, so the flow is already blocked while the app version is
    // being fetched.
    _releaseFlowBlocked = true;
    const std::string boards = "MAIN " + board.mainVersion + " / RF " + board.rfVersion + "\n";
    if (!Device::IsAndroid()) {
        BlockRelease(boards +
                     ReleaseText("棋盘固件超出当前 App 支持范围，请到 App Store 或 TestFlight 更新 App。",
                                 "Board firmware is newer than this App supports. Update the App from "
                                 "the App Store or TestFlight."));
        co_return;
    }
    // A version that is already known is reused, and only a missing one is fetched.
    if (!_latestAppVersion) co_await FetchLatestAppVersion();
    if (!HasNewerApp()) {
        BlockRelease(boards +
                     ReleaseText("棋盘固件超出当前 App 支持范围，本次检查未发现可用的 App "
                                 "更新。请联网重试或联系维护人员。",
                                 "Board firmware is newer than this App supports, and no App update was "
                                 "found. Reconnect or contact support."));
        co_return;
    }
    // Uses ShowDecision and not Decide, so this routine ends while the dialog is still open. The
    // update is started from the button's callback, which needs the launcher to be alive at that
    // time.
    ShowDecision(
        ReleaseText("需要更新 App", "App update required"),
        boards + ReleaseText("棋盘固件超出当前 App 支持范围，请更新到 ", "Please update to ") +
            TextOf(_latestAppVersion),
        ReleaseText("更新 App", "Update App"), [this] { StartRoutine(ApplyAppRelease()); },
        ReleaseText("退出", "Exit"), ExitApp);
}

}  // namespace Zantor
