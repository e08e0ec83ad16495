// The app's own update: a newer version is looked for, downloaded, checked and handed to Android's installer.
//
// Only a package of this app, in the version that was offered and signed by who signed this one, ever gets
// there. Whatever is refused is deleted, and the next server is asked.
#include <charconv>
#include <cmath>
#include <filesystem>

#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "engine/platform/Http.h"
#include "engine/platform/PackageInstaller.h"
#include "foundation/Localization.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameLauncher.h"
#include "updates/FirmwarePolicy.h"

namespace Zantor {

using engine::Clock;
using engine::Device;
using engine::Files;
using engine::HttpResult;
using engine::LogError;
using engine::LogInfo;
using engine::LogWarning;
using engine::PackageInstaller;
using engine::Routine;

namespace {

constexpr int MaxRetries = 3;
constexpr double StallSeconds = 60, RetrySeconds = 2, ProgressSeconds = 0.5;
// From the year 1 to 1970, in units of 100 ns.
constexpr std::int64_t TicksBefore1970 = 621'355'968'000'000'000;

std::string WithoutSlashes(std::string url) {
    while (url.ends_with('/')) url.pop_back();
    return url;
}

std::vector<std::string> Headers() {
    return {"User-Agent: Zantor/" + Device::VersionName()};
}

}  // namespace

// --- Looking for a newer version.

std::string GameLauncher::AppVersionUrl(bool internalSource) const {
    if (!internalSource) return servers.externalVersionUrl;
    return servers.nasBaseUrl.empty() ? "" : WithoutSlashes(servers.nasBaseUrl) + "/version.txt";
}

std::string GameLauncher::AppApkUrl(bool internalSource, const std::string& version) const {
    if (!internalSource) return engine::Format(servers.externalApkUrl, version);
    return servers.nasBaseUrl.empty() ? ""
                                      : WithoutSlashes(servers.nasBaseUrl) + "/Zantor_V" + version + ".apk";
}

bool GameLauncher::HasNewerApp() const {
    return FirmwarePolicy::IsNewerApp(_latestAppVersion, Device::VersionName());
}

std::string GameLauncher::ReleasePlatform() {
    return Device::Settings().platform == "iOS" ? "ios" : "android";
}

int GameLauncher::InstalledBuildNumber() {
    try {
        return Device::VersionCode();
    } catch (const std::exception& problem) {
        LogWarning("[Release] The build number is unknown: {0}", problem.what());
        return -1;
    }
}

Routine GameLauncher::FetchLatestAppVersion() {
    _latestAppVersion.reset();
    for (const bool internalSource : {true, false}) {
        std::string url = AppVersionUrl(internalSource);
        if (!servers.MayAsk(url)) continue;
        // Nothing on the way may answer with what it remembers.
        url += (url.find('?') == std::string::npos ? "?t=" : "&t=") +
               std::to_string(Clock::UtcTicks() + TicksBefore1970);
        const int timeout = internalSource ? servers.internalTimeout : servers.externalTimeout;
        const auto answer = engine::Http::Send({.url = url,
                                                .headers = Headers(),
                                                .timeout = static_cast<double>(timeout),
                                                .authorities = servers.authorities});
        co_await engine::Until([&answer] { return answer->Done(); });
        if (answer->result != HttpResult::Success) {
            LogWarning("[Release] version.txt unavailable: {0}, HTTP={1}, error={2}", url, answer->status,
                       answer->error);
            continue;
        }
        _latestAppVersion = FirmwarePolicy::TryParseAppVersion(answer->body);
        if (_latestAppVersion) {
            _latestAppFromInternal = internalSource;
            LogInfo("[Release] server App={0}, source={1}", _latestAppVersion->ToText(), url);
            co_return;
        }
        LogError("[Release] version.txt 应为单行三段版本号，例如 1.0.198: " + url);
    }
    LogWarning("[Release] 内外网均未获取到 App 版本号，本次不提示 App 更新。");
}

Routine GameLauncher::CheckReleasedApp() {
    _releaseFlowBlocked = false;
    if (!Device::IsAndroid()) co_return;
    co_await FetchLatestAppVersion();
    const std::string found = TextOf(_latestAppVersion);
    LogInfo("[Release] App={0}({1}), server={2}, newer={3}", Device::VersionName(), InstalledBuildNumber(),
            found, HasNewerApp());
    if (!HasNewerApp()) co_return;
    co_await Decide(
        ReleaseText("App 更新", "App update"),
        Device::VersionName() + " → " + found + "\n" + ReleaseText("可稍后更新", "You can update later"),
        ReleaseText("更新App", "Update App"), Localization::GetText("UIGameLauncher.nextUpBtn"));
    if (_choice == Choice::First)
        co_await ApplyAppRelease();
    else
        FinishReleaseCheck();
}

// --- Downloading it.

Routine GameLauncher::ApplyAppRelease() {
    _releaseFlowBlocked = true;
    const std::string version = TextOf(_latestAppVersion);
    const std::string path = engine::JoinPath(Device::DataFolder(), PackageFile);
    for (const bool internalSource : {_latestAppFromInternal, !_latestAppFromInternal}) {
        const std::string url = AppApkUrl(internalSource, version);
        if (!servers.MayAsk(url)) continue;
        ShowDecision(ReleaseText("App 更新", "App update"), Device::VersionName() + " → " + version, "",
                     nullptr);
        LogInfo("[Release] Download APK: {0}", url);
        bool downloaded = false;
        co_await DownloadApk(url, path, [&downloaded](bool success) { downloaded = success; });
        if (!downloaded) continue;
        ShowDecision(ReleaseText("校验安装包", "Verifying APK"),
                     ReleaseText("下载完成，正在校验安装包，请稍候。",
                                 "Download complete. Verifying the APK, please wait."),
                     "", nullptr);
        co_await engine::NextFrame();
        if (VerifyApkIdentity(path, version)) {
            ShowApkInstall(path);
            co_return;
        }
        engine::Guarded("deleting a refused package", [&path] { Files::Delete(path); });
    }
    ShowDecision(
        ReleaseText("下载失败", "Download failed"),
        ReleaseText("安装包下载或校验失败，可重试。", "Download or verification failed."),
        ReleaseText("重试", "Retry"), [this] { StartRoutine(ApplyAppRelease()); },
        ReleaseText("退出", "Exit"), ExitApp);
}

Routine GameLauncher::DownloadApk(std::string url, std::string savePath,
                                  std::function<void(bool)> onComplete) {
    try {
        Files::CreateFolder(std::filesystem::path(savePath).parent_path());
        Files::Delete(savePath);
    } catch (const std::exception& problem) {
        LogError("[Release] Cannot prepare APK storage: {0}", problem.what());
        onComplete(false);
        co_return;
    }
    bool downloaded = false;
    for (int retry = 0; retry < MaxRetries && !downloaded; ++retry) {
        if (retry > 0) {
            LogInfo("等待2秒后重试...");
            co_await engine::RealSeconds(RetrySeconds);
        }
        co_await DownloadApkOnce(url, savePath, retry + 1,
                                 [&downloaded](bool success) { downloaded = success; });
    }
    onComplete(downloaded);
}

Routine GameLauncher::DownloadApkOnce(std::string url, std::string savePath, int attempt,
                                      std::function<void(bool)> onComplete) {
    const auto answer = engine::Http::Send(
        {.url = url, .headers = Headers(), .file = savePath, .authorities = servers.authorities});
    UIPanelMgr::ShowGameLauncherUpdateError(
        Localization::GetText("GameLauncher.text10", attempt, MaxRetries, url));
    LogInfo("保存路径：{0}", savePath);
    double lastGrowth = Clock::RealTime();
    std::uint64_t before = 0;
    bool isStalled = false;
    while (!answer->Done()) {
        const float progress = static_cast<float>(answer->Progress());
        const std::uint64_t received = answer->received;
        const double now = Clock::RealTime();
        if (received > before) {
            lastGrowth = now;
            before = received;
        } else if (now - lastGrowth >= StallSeconds) {
            isStalled = true;
            LogWarning("下载卡住：{0}秒无进度增长", StallSeconds);
            answer->Abort();
            break;
        }
        // While the bytes flow, the total would only flicker beside them.
        const std::string done = engine::Format("{0}% - {1}", std::nearbyint(progress * 100),
                                                FormatFileSize(static_cast<std::int64_t>(received)));
        const double idle = now - lastGrowth;
        if (received == 0 || idle <= 0)
            UIPanelMgr::ShowGameLauncherProgress(progress, done);
        else if (idle >= ProgressSeconds)
            UIPanelMgr::ShowGameLauncherProgress(
                progress, done + "/" +
                              FormatFileSize(progress > 0 ? static_cast<std::int64_t>(
                                                                static_cast<float>(received) / progress)
                                                          : 0));
        co_await engine::NextFrame();
    }

    const std::string header = answer->Header("Content-Length");
    std::uint64_t announced = answer->received;
    std::from_chars(header.data(), header.data() + header.size(), announced);
    const bool whole = announced == answer->received;
    if (answer->result == HttpResult::Success) {
        LogInfo("下载完成，总大小：{0}", FormatFileSize(static_cast<std::int64_t>(answer->received)));
        if (whole) {
            LogInfo("下载成功：{0}", url);
            onComplete(true);
            co_return;
        }
    }
    const std::string reason = isStalled ? Localization::GetText("GameLauncher.text11", StallSeconds)
                               : whole
                                   ? answer->error
                                   : engine::Format("文件不完整：{0}/{1} 字节", answer->received, announced);
    LogWarning("[Release] Download failed: {0}, {1}", url, reason);
    UIPanelMgr::ShowGameLauncherUpdateError(
        Localization::GetText("GameLauncher.text12", answer->result, attempt, MaxRetries, url, reason));
    try {
        Files::Delete(savePath);
    } catch (const std::exception& problem) {
        LogWarning("[Release] APK cleanup: {0}", problem.what());
    }
}

std::string GameLauncher::FormatFileSize(std::int64_t bytes) {
    constexpr std::int64_t Kilo = 1024;
    const auto size = static_cast<float>(bytes);
    if (bytes < Kilo) return engine::Format("{0} B", bytes);
    if (bytes < Kilo * Kilo) return engine::Format("{0:F2} KB", size / 1024);
    if (bytes < Kilo * Kilo * Kilo) return engine::Format("{0:F2} MB", size / (1024 * 1024));
    return engine::Format("{0:F2} GB", size / (1024 * 1024 * 1024));
}

// --- Installing it.

bool GameLauncher::VerifyApkIdentity(const std::string& path, const std::string& version) {
    try {
        const auto own = PackageInstaller::Get().Installed();
        const auto package = PackageInstaller::Get().Read(path);
        if (!package || package->packageName != own.packageName || package->versionName != version) {
            LogError("[Release] APK 无法解析，或包名/版本号与本 App、version.txt 不一致。");
            return false;
        }
        if (package->signer.empty() || package->signer != own.signer) {
            LogError("[Release] APK 的签名者与本 App 不一致。");
            return false;
        }
        return true;
    } catch (const std::exception& problem) {
        LogError("[Release] APK identity verification: {0}", problem.what());
        return false;
    }
}

bool GameLauncher::InstallAPK(const std::string& apkPath) {
    _pendingApkInstallPath.clear();
    _waitingForInstallPermission = _installSettingsLeftApp = false;
    if (!Files::Exists(apkPath)) {
        LogError("APK 文件不存在：{0}", apkPath);
        return false;
    }
    try {
        if (PackageInstaller::Get().CanRequestPackageInstalls()) {
            PackageInstaller::Get().InstallApk(apkPath);
            return true;
        }
        _pendingApkInstallPath = apkPath;
        _waitingForInstallPermission = true;
        PackageInstaller::Get().OpenUnknownSourcesSettings();
        LogInfo("[Release] Waiting for APK install permission.");
        return true;
    } catch (const std::exception& problem) {
        _pendingApkInstallPath.clear();
        _waitingForInstallPermission = false;
        LogError("启动 APK 安装器失败：{0}", problem.what());
        return false;
    }
}

void GameLauncher::ShowApkInstall(const std::string& path) {
    isWaitingForAppInstall = InstallAPK(path);
    ShowApkInstallStatus(path, isWaitingForAppInstall);
}

void GameLauncher::ShowApkInstallStatus(const std::string& path, bool opened) {
    const auto again = [this, path] { ShowApkInstall(path); };
    const std::string exit = ReleaseText("退出", "Exit");
    if (_waitingForInstallPermission)
        return ShowDecision(
            ReleaseText("需要安装权限", "Install permission required"),
            ReleaseText(
                "安装包已下载。请在系统设置中开启本应用的“允许安装未知应用”，返回游戏后会自动继续安装。",
                "APK downloaded. Allow this app to install unknown apps in Settings, then return to "
                "continue installation."),
            ReleaseText("打开权限设置", "Open settings"), again, exit, ExitApp);
    ShowDecision(
        ReleaseText("安装 App", "Install App"),
        opened
            ? ReleaseText("安装包已下载，请在系统安装界面确认安装；取消后可点击下方按钮重试。",
                          "Confirm installation in the system installer. If cancelled, tap Install to retry.")
            : ReleaseText(
                  "无法打开安装权限设置或安装器，请重试，或到系统设置中允许本应用安装未知应用后再试。",
                  "Could not open Settings or the installer. Allow installs from this app in system "
                  "settings, then retry."),
        ReleaseText("安装", "Install"), again, exit, ExitApp);
}

// --- Back from the settings.

void GameLauncher::OnAppPause(bool paused) {
    _appPaused = paused;
    if (!paused) return TryResumeApkInstall();
    if (_waitingForInstallPermission) _installSettingsLeftApp = true;
}

void GameLauncher::OnAppFocus(bool focused) {
    _appFocused = focused;
    if (focused) return TryResumeApkInstall();
    if (_waitingForInstallPermission) _installSettingsLeftApp = true;
}

void GameLauncher::TryResumeApkInstall() {
    if (_waitingForInstallPermission && _installSettingsLeftApp && !_resumeApkInstall.IsRunning())
        _resumeApkInstall = StartRoutine(ResumeApkInstallAfterSettings());
}

Routine GameLauncher::ResumeApkInstallAfterSettings() {
    co_await engine::NextFrame();
    _resumeApkInstall = {};
    if (_appPaused || !_appFocused || !_waitingForInstallPermission || !_installSettingsLeftApp) co_return;
    _installSettingsLeftApp = false;
    bool allowed = false;
    try {
        allowed = PackageInstaller::Get().CanRequestPackageInstalls();
    } catch (const std::exception& problem) {
        LogError("[Release] Recheck APK install permission: {0}", problem.what());
    }
    const std::string path = _pendingApkInstallPath;
    if (allowed) {
        LogInfo("[Release] APK install permission granted; continue with downloaded APK.");
        ShowApkInstall(path);
    } else {
        ShowApkInstallStatus(path, true);
    }
}

}  // namespace Zantor
