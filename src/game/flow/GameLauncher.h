// Brings the app up, one step after the other: assets, tables, font, texts, sound, the first panel, updates,
// the board, what its devices say of themselves, and then the choice of a game. A step that fails ends it
// with a message.
//
// Updates may hold it: _releaseFlowBlocked then stays set until the app ends, and its panel offers an update
// or the exit. What concerns them stands in src/updates/GameLauncher_*.cpp.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/scene/Scene.h"
#include "protocol/board/Zantor.pb.h"
#include "updates/FirmwareCrc32.h"
#include "updates/UpdateServers.h"
#include "updates/Version.h"

namespace Zantor {

class BundledFirmware;
class StartupLoadingScreen;
class UIGameLauncher;
struct FirmwareUpgradeDiagnostic;

class GameLauncher : public engine::Component {
public:
    static constexpr int UpdateOrder = -200;

    // In place of the checks for updates, for developers.
    bool firmwareSpeedTestMode = false;
    std::string serversFile;  // in place of the servers that the app ships with
    std::function<std::uint32_t(std::string_view, int)> FirmwareCrcCalculator = FirmwareCrc32::Calculate;

    void OnCreated() override;
    void OnStarted() override { StartRoutine(Launch()); }
    void OnUpdate() override;
    void OnAppPause(bool paused) override;
    void OnAppFocus(bool focused) override;

    engine::Routine RequestDeviceInfo(Protocol::DeviceType type);

    static void LogDeviceVersions(Protocol::DeviceType requested, const Protocol::Response& response);
    static std::string GetDeviceTypeName(Protocol::DeviceType type);
    static std::string FormatVersion(const Protocol::Version* version);

    static std::string FormatFileSize(std::int64_t bytes);

private:
    enum class Choice { None, First, Second };
    // The two controllers as they last answered. A text is empty when it was not told.
    struct Controllers {
        std::string mainVersion, rfVersion, mainMac, rfMac;
        bool AreReadable() const { return !mainVersion.empty() && !rfVersion.empty(); }
        bool AreSameAs(const Controllers& other) const {
            return mainMac == other.mainMac && rfMac == other.rfMac;
        }
    };
    using Firmware = std::shared_ptr<const BundledFirmware>;

    engine::Routine Launch();

    // --- What is asked on the launcher's panel.
    static std::string ReleaseText(const char* chinese, const char* english);
    static UIGameLauncher* ReleasePanel();
    // Without a panel nobody could answer: the start-up fails.
    void ShowDecision(const std::string& title, const std::string& message, const std::string& first,
                      std::function<void()> onFirst, const std::string& second = {},
                      std::function<void()> onSecond = {});
    engine::Routine Decide(std::string title, std::string message, std::string first, std::string second);
    void BlockRelease(const std::string& reason);
    static void FinishReleaseCheck();
    static void ExitApp();

    // --- The board's firmware.
    const Protocol::DeviceInfo* CurrentBoard(Protocol::DeviceType type) const;
    Controllers CurrentControllers() const;
    engine::Routine AskControllers();
    engine::Routine CheckReleasedFirmware();
    engine::Routine OfferUpgrade(Firmware firmware, bool required);
    engine::Routine RunBundledUpgrade(Controllers before, Firmware firmware);
    engine::Routine OfferAppForBoard(Controllers board);
    engine::Routine RunFirmwareSpeedTest();
    static void AppendFirmwareUpgradeDiagnostic(FirmwareUpgradeDiagnostic& record, const std::string& status,
                                                const std::string& error = {},
                                                const Controllers& observed = {});
    static void DeleteLegacyReleaseFiles();

    // --- The app itself.
    static constexpr const char* PackageFile = "release-update.apk";  // the newer app, in the data folder
    engine::Routine CheckReleasedApp();
    engine::Routine FetchLatestAppVersion();
    bool HasNewerApp() const;
    std::string AppVersionUrl(bool internalSource) const;
    std::string AppApkUrl(bool internalSource, const std::string& version) const;
    static std::string ReleasePlatform();
    static int InstalledBuildNumber();  // -1 when the phone doesn't tell

    engine::Routine ApplyAppRelease();
    engine::Routine DownloadApk(std::string url, std::string savePath, std::function<void(bool)> onComplete);
    engine::Routine DownloadApkOnce(std::string url, std::string savePath, int attempt,
                                    std::function<void(bool)> onComplete);
    static bool VerifyApkIdentity(const std::string& path, const std::string& version);
    bool InstallAPK(const std::string& apkPath);
    void ShowApkInstall(const std::string& path);
    void ShowApkInstallStatus(const std::string& path, bool opened);
    void TryResumeApkInstall();
    engine::Routine ResumeApkInstallAfterSettings();

    void ShowStartupScreen();
    engine::Ref<StartupLoadingScreen> startupScreen;
    engine::Ref<engine::SceneObject> effectCam, effectRoot;
    engine::Ref<engine::SceneObject> city;                                   // seen while no panel is open
    std::map<Protocol::DeviceType, Protocol::Response> _boardInfoResponses;  // of the two controllers
    bool _releaseFlowBlocked = false;                                        // an update has taken over
    Choice _choice = Choice::None;
    UpdateServers servers;

    std::optional<Version> _latestAppVersion;
    bool _latestAppFromInternal = false;  // the server in the local network knew it

    // The way to the settings and back, when the app may not install packages yet.
    std::string _pendingApkInstallPath;
    bool isWaitingForAppInstall = false;  // the installer or the settings are open
    bool _waitingForInstallPermission = false, _installSettingsLeftApp = false;
    bool _appPaused = false, _appFocused = true;
    engine::RoutineHandle _resumeApkInstall;
};

}  // namespace Zantor
