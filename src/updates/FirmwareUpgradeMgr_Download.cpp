// Images from a server, for the speed test.
#include <algorithm>
#include <charconv>

#include "engine/core/Clock.h"
#include "engine/platform/Http.h"
#include "foundation/Localization.h"
#include "protocol/Messages.h"
#include "updates/FirmwarePolicy.h"
#include "updates/FirmwareUpgradeMgr.h"

namespace Zantor {

using engine::Clock;
using engine::Format;
using engine::Routine;
using Protocol::ValueName;

namespace {

constexpr double DownloadConnectTimeout = 5, DownloadStallTimeout = 10;
constexpr double ProgressSeconds = 0.5, LogSeconds = 5, PauseSeconds = 0.5;
constexpr std::uint64_t LargestImage = 4 << 20;
constexpr int Attempts = 3;

std::string JoinUrl(std::string base, const std::string& folder, const std::string& name) {
    while (base.ends_with('/')) base.pop_back();
    return base + "/" + folder + "/" + name;
}

std::string SizeText(const engine::HttpAnswer& answer) {
    const std::string header = answer.Header("Content-Length");
    std::uint64_t total = 0;
    std::from_chars(header.data(), header.data() + header.size(), total);
    const double received = static_cast<double>(answer.received) / 1024;
    return total ? Format("{0:F1} / {1:F1} KB", received, static_cast<double>(total) / 1024)
                 : Format("{0:F1} KB", received);
}

}  // namespace

// Scheme, host and port.
std::string FirmwareUpgradeMgr::DownloadOrigin(const std::string& url) {
    const std::size_t scheme = url.find("://");
    return scheme == std::string::npos ? url : url.substr(0, url.find('/', scheme + 3));
}

bool FirmwareUpgradeMgr::IsKnownImage(const std::string& fileName, const std::string& bytes) const {
    return std::any_of(KnownImages.begin(), KnownImages.end(),
                       [&](const TestImage& image) {
                           return image.fileName == fileName &&
                                  FirmwarePolicy::VerifyImage(bytes, image.size, image.sha256);
                       }) &&
           FirmwarePolicy::HasEncryptedImageHeader(bytes);
}

// Whoever can't be reached isn't asked again in this upgrade while there is another server.
Routine FirmwareUpgradeMgr::Download(Type type, std::string baseUrl, std::string fileName, Version target) {
    const std::string primary = baseUrl.empty() ? "" : JoinUrl(baseUrl, target.ToText(), fileName);
    const std::string fallback =
        FallbackBaseUrl.empty() ? "" : JoinUrl(FallbackBaseUrl, target.ToText(), fileName);
    const auto isDown = [this](const std::string& address) {
        return unavailableDownloadOrigins.contains(DownloadOrigin(address));
    };
    const bool hasFallback = !fallback.empty() && fallback != primary;
    std::string url = primary;
    if (hasFallback && (primary.empty() || (isDown(primary) && !isDown(fallback)))) {
        url = fallback;
        if (!primary.empty())
            Log(Format("本次升级已确认主源不可达，直接使用备用源 board={0}, url={1}", ValueName(type), url));
    }
    for (int attempt = 1; attempt <= Attempts; ++attempt) {
        co_await DownloadOnce(type, url, fileName, target, attempt);
        if (!downloaded_.empty()) co_return;
        if (attempt == Attempts) break;
        if (hasFallback && url != fallback) {
            url = fallback;
            Log(Format("主下载源失败，立即切换备用源 board={0}, url={1}", ValueName(type), url));
        } else {
            co_await engine::RealSeconds(PauseSeconds);
        }
    }
    Fail(Localization::GetText("FirmwareUpgradeMgr.extra08", Name(type)));
}

Routine FirmwareUpgradeMgr::DownloadOnce(Type type, std::string url, std::string fileName, Version target,
                                         int attempt) {
    const std::string board = ValueName(type);
    downloaded_.clear();
    Report(0, Localization::GetText("FirmwareUpgradeMgr.extra06", Name(type), target.ToText(), attempt));
    Log(Format("下载开始 board={0}, attempt={1}/3, url={2}", board, attempt, url));
    const auto answer = engine::Http::Send({.url = url, .authorities = Authorities});
    const double began = Clock::RealTime();
    double heard = began, shown = began - ProgressSeconds, logged = began;
    std::uint64_t before = 0;
    bool stalled = false;
    while (!answer->Done()) {
        const double now = Clock::RealTime();
        if (answer->received > before) heard = now;
        before = answer->received;
        const bool tooLarge = answer->received > LargestImage;
        stalled = tooLarge || now - heard >= (before ? DownloadStallTimeout : DownloadConnectTimeout);
        if (tooLarge)
            Log(Format("下载超过允许大小 board={0}, bytes={1}", board, before), true);
        else if (stalled)
            Log(Format("下载停滞 board={0}, attempt={1}/3, bytes={2}, idle={3:F1}s，终止本次请求并重试",
                       board, attempt, before, now - heard),
                true);
        if (stalled) {
            answer->Abort();
            break;
        }
        const double speed = static_cast<double>(before) / 1024 / std::max(0.1, now - began);
        if (now - shown >= ProgressSeconds) {
            shown = now;
            Report(static_cast<float>(answer->Progress()),
                   Localization::GetText("FirmwareUpgradeMgr.extra07", Name(type), target.ToText(), attempt,
                                         SizeText(*answer), speed));
        }
        if (now - logged >= LogSeconds) {
            logged = now;
            Log(
                Format("下载进度 board={0}, attempt={1}/3, bytes={2}, percent={3:P0}, speed={4:F1}KB/s, "
                       "elapsed={5:F1}s, idle={6:F1}s",
                       board, attempt, before, answer->Progress(), speed, now - began, now - heard));
        }
        co_await engine::NextFrame();
    }
    Log(
        Format("下载结束 board={0}, attempt={1}/3, HTTP={2}, result={3}, bytes={4}, elapsed={5:F1}s, "
               "stalled={6}, error={7}",
               board, attempt, answer->status, answer->result, answer->received, Clock::RealTime() - began,
               stalled, answer->error));
    if (answer->result != engine::HttpResult::Success) {
        if (answer->status == 0 && answer->received == 0)
            unavailableDownloadOrigins.insert(DownloadOrigin(url));
        Log("下载失败 " + url + ": " + answer->error, true);
    } else if (IsKnownImage(fileName, answer->body)) {
        unavailableDownloadOrigins.erase(DownloadOrigin(url));
        downloaded_ = std::move(answer->body);
    } else {
        Log(Format("固件文件无效，重试或切换备用源 board={0}", board), true);
    }
}

}  // namespace Zantor
