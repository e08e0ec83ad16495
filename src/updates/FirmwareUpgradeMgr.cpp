/*
 * Runs an upgrade as a chain of routines. UpgradeBundled and Upgrade both lead to UpgradeCore,
 * which prepares the images for both controllers, flashes them in turn and, for bundled firmware,
 * asks for both versions once more. The steps share reply, images_ and Error. A step that fails
 * records it through Fail and returns, so its caller has to look at Error after the co_await
 * before it goes on. QueryBoard replaces reply, so whatever a step needs from an answer must be
 * taken out before the next query.
 */
#include "updates/FirmwareUpgradeMgr.h"

#include <random>

#include "board_link/MessageProcessor.h"
#include "devices/BleConnectMgr.h"
#include "devices/FirmwareCompatibility.h"
#include "engine/core/Clock.h"
#include "engine/platform/Device.h"
#include "foundation/Localization.h"
#include "protocol/Messages.h"
#include "updates/BundledFirmware.h"

namespace Zantor {

using engine::Clock;
using engine::Device;
using engine::Finally;
using engine::Format;
using engine::Routine;
using Protocol::ValueName;

namespace {

constexpr int RequestTimeoutMs = 5000;
// Longer than the 5 seconds given to the request itself, so that the request can run out first.
constexpr double QuerySeconds = 8;
constexpr int LeastFrameRate = 60;

}  // namespace

FirmwareUpgradeMgr::FirmwareUpgradeMgr(CrcFunction calculateCrc, Progress reportProgress)
    : calculateCrc(std::move(calculateCrc)), reportProgress(std::move(reportProgress)) {}

std::string FirmwareUpgradeMgr::NewId() {
    std::random_device chance;
    std::string id;
    // Four draws of 32 bits give eight digits each, 32 in all.
    for (int i = 0; i < 4; ++i) id += Format("{0:X8}", chance());
    for (char& digit : id)
        if (digit >= 'A') digit = static_cast<char>(digit - 'A' + 'a');
    return id;
}

Routine FirmwareUpgradeMgr::UpgradeBundled(std::shared_ptr<const BundledFirmware> firmware) {
    // UpgradeCore resets these too, but the early returns below do not get that far.
    Succeeded = false;
    Error.clear();
    if (SpeedTestMode) {
        Fail("Speed tests must use the dedicated test download flow.");
        co_return;
    }
    if (!firmware || firmware->Main.empty() || firmware->Rf.empty()) {
        Fail("Bundled firmware is unavailable / App 内置固件缺失");
        co_return;
    }
    // While this is set, PrepareImage takes its bytes from here instead of downloading, and
    // UpgradeCore ends with CheckPair. It is cleared again however the routine ends.
    bundled = firmware;
    const Finally unbundled([this] { bundled = nullptr; });
    co_await Upgrade("", firmware->Version.ToText());
}

// Every request waits for the next frame, so slow frames would make a slow upgrade.
Routine FirmwareUpgradeMgr::Upgrade(std::string baseUrl, std::string targetVersion) {
    const int rate = Device::FrameRate();
    const bool raised = rate < LeastFrameRate;
    if (raised) Device::SetFrameRate(LeastFrameRate);
    const Finally restored([rate, raised] {
        // The old rate comes back only if the raised one is still in force. If 30 was raised to 60
        // and something else has since set 120, the 120 stays.
        if (raised && Device::FrameRate() == LeastFrameRate) Device::SetFrameRate(rate);
    });
    co_await UpgradeCore(baseUrl, targetVersion);
}

Routine FirmwareUpgradeMgr::UpgradeCore(std::string baseUrl, std::string targetVersion) {
    Succeeded = false;
    Error.clear();
    unavailableDownloadOrigins.clear();
    images_.clear();
    // Log puts the id and the time since startedAt into each line, so both must be set before the
    // first one.
    sessionId = NewId().substr(0, 8);
    startedAt = Clock::RealTime();
    Log(Format("开始 App={0}, target={1}, max={2}, source={3}, BLE={4}", Device::VersionName(), targetVersion,
               FirmwareCompatibility::MaxSupportedVersion, baseUrl,
               BleConnectMgr::Instance()->IsConnected()));
    if (SpeedTestMode)
        Log("[测速模式] 强制完整传输，允许同版/降级，保留CRC及身份检查，不校验重启后的目标版本。");
    LogConfiguration();

    const double preparing = Clock::RealTime();
    const auto target = FirmwarePolicy::TryParseFull(targetVersion);
    // This holds for speed tests too: they may go down in version, but not to a target the app
    // does not support.
    if (!target || !FirmwareCompatibility::IsSupportedVersion(target)) {
        Fail(Localization::GetText("FirmwareUpgradeMgr.extra01"));
        co_return;
    }
    // Both images are prepared before the first is flashed, so a failed download or an unreadable
    // version ends the run before any image is written. The order matters as well: images_ is
    // filled in it and flashed in it, RF host first.
    for (const Type type : {Protocol::RFHOST, Protocol::MAIN}) {
        co_await PrepareImage(type, baseUrl, *target);
        if (!Error.empty()) co_return;
    }
    Log(Format("[准备阶段完成] elapsed={0:F3}s, images={1}（含版本查询、下载和文件校验）",
               Clock::RealTime() - preparing, images_.size()));

    // The list is empty when both controllers already meet the target. The run then flashes
    // nothing and can still succeed.
    for (std::size_t i = 0; i < images_.size(); ++i) {
        co_await Flash(images_[i]);
        if (!Error.empty()) co_return;
    }
    if (bundled) co_await CheckPair(*target);
    if (!Error.empty()) co_return;
    // Set only here, after the last check of Error, so no earlier return can leave it true.
    Succeeded = true;
    Log(Format("全部完成，实际刷写板卡数={0}, speedTest={1}, targetVersionVerified={2}", images_.size(),
               SpeedTestMode, !SpeedTestMode));
    Report(1, SpeedTestMode ? "测速完成（未校验实际安装版本）"
                            : Localization::GetText("FirmwareUpgradeMgr.extra09"));
}

// The request timeout stands in the text as a literal, so a change to RequestTimeoutMs has to be
// repeated here.
void FirmwareUpgradeMgr::LogConfiguration() const {
    Log(Format("[诊断配置] localTime={0:yyyy-MM-dd HH:mm:ss.fff zzz}, platform={1}, ", Clock::LocalNow(),
               Device::Settings().platform) +
        "device=" + Device::Model() + ", OS=" + Device::System() + ", engine=" + Device::VersionName() +
        ", " +
        Format("dataPacketSize={0}, requestTimeoutMs=5000, exchangeDeadlineMs=8000, maxWriteAttempts=3, ",
               PacketSize) +
        Format("targetFPS={0}, vSync={1}, timeScale={2:F2}, ", Device::FrameRate(),
               Device::Settings().verticalSync, Clock::Scale()) +
        "summaryInterval=5s, metricFormat=avg/max(ms), linkDiagnostics=link-v2"
        "（插件原生传输耗时：从首帧交给蓝牙协议栈到全部确认为止，并非纯空中时间；unknown 表示未取得该值）");
}

// Adds what is to be flashed, or nothing for a controller that needs nothing.
Routine FirmwareUpgradeMgr::PrepareImage(Type type, std::string baseUrl, Version target) {
    Report(0, Localization::GetText("FirmwareUpgradeMgr.extra02", Name(type)));
    co_await QueryBoard(type);
    const auto current = FindVersion(reply, type);
    Log(Format("版本检查 board={0}, current={1}, target={2}, response={3}", ValueName(type), TextOf(current),
               target.ToText(), Describe(reply)));
    // No answer, a refused request and an answer without a usable version all end here, since
    // FindVersion gives none for each.
    if (!current) {
        Fail(Localization::GetText("FirmwareUpgradeMgr.extra03", Name(type)));
        co_return;
    }
    if (!FirmwarePolicy::TryParseFull(current->ToText())) {
        Fail(Localization::GetText("FirmwareUpgradeMgr.extra04", Name(type), current->ToText()));
        co_return;
    }
    if (!SpeedTestMode && *current >= target) {
        Log(Format("跳过 board={0}，当前版本已满足要求", ValueName(type)));
        co_return;
    }
    if (!calculateCrc) {
        Fail(Localization::GetText("FirmwareUpgradeMgr.extra05"));
        co_return;
    }
    // Taken from the same answer as the version, so that the image carries the identity and the
    // version the board had at this moment.
    const std::string mac = FindMac(reply, type);
    if (mac.empty()) {
        Fail("Missing device identity / 缺少设备 MAC，无法安全升级");
        co_return;
    }
    const bool radio = type == Protocol::RFHOST;
    const std::string fileName = (radio ? "rfhost-" : "main-") + target.ToText() + ".bin";
    if (bundled) {
        // The bytes are copied, because the bundle is shared and const; a download can be moved
        // instead.
        AddImage(type, radio ? bundled->Rf : bundled->Main, target, *current, mac, "内置 " + fileName);
        co_return;
    }
    co_await Download(type, baseUrl, fileName, target);
    // Download leaves either its bytes in downloaded_ or an Error, and the bytes count only
    // without one.
    if (Error.empty()) AddImage(type, std::move(downloaded_), target, *current, mac, "已下载 " + fileName);
}

void FirmwareUpgradeMgr::AddImage(Type type, std::string bytes, const Version& target, const Version& current,
                                  const std::string& mac, const std::string& label) {
    // PrepareImage has already refused an empty calculateCrc, which would throw here.
    const std::uint32_t crc = calculateCrc(bytes, static_cast<int>(bytes.size()));
    Log(Format("{0}, bytes={1}, CRC={2:X8}", label, bytes.size(), crc));
    // This moves bytes away, so the size and the checksum have to be taken before.
    images_.push_back(std::make_shared<BoardImage>(type, std::move(bytes), crc, target, mac, current));
}

// Both have to be at the target: only together do they work.
Routine FirmwareUpgradeMgr::CheckPair(Version target) {
    const double began = Clock::RealTime();
    co_await QueryBoard(Protocol::MAIN);
    // Read out at once, as the next query overwrites reply.
    const auto main = FindVersion(reply, Protocol::MAIN);
    co_await QueryBoard(Protocol::RFHOST);
    const auto rf = FindVersion(reply, Protocol::RFHOST);
    Log(Format("[最终组合版本确认] elapsed={0:F3}s, main={1}, rf={2}", Clock::RealTime() - began,
               TextOf(main), TextOf(rf)));
    const auto fits = [&](const std::optional<Version>& version) {
        return version && *version >= target && FirmwarePolicy::InSeries(version);
    };
    if (!fits(main) || !fits(rf)) Fail("Firmware pair verification failed / 主板与 RF 组合验证失败");
}

Routine FirmwareUpgradeMgr::QueryBoard(Type type) {
    // Without this, the log or a failure message during the wait could show the answer to an
    // earlier request.
    reply.reset();
    const double began = Clock::RealTime();
    // An answer that comes after the wait is over finds nobody.
    const auto answer = std::make_shared<Response>();
    const bool sent = MessageProcessor::Instance()->RequestDeviceInfo(
        type, [answer](const Protocol::Response& response) { *answer = response; }, RequestTimeoutMs);
    // A request that was not sent is not waited for.
    if (sent)
        co_await engine::Until(
            [answer, began] { return *answer || Clock::RealTime() >= began + QuerySeconds; });
    // Still empty after a timeout, which FindVersion and FindMac read as nothing found.
    reply = *answer;
    Log(Format("查询版本 board={0}, sent={1}, received={2}, elapsed={3:F2}s, version={4}, response={5}",
               ValueName(type), sent, reply.has_value(), Clock::RealTime() - began,
               TextOf(FindVersion(reply, type)), Describe(reply)),
        !reply);
}

// --- What an answer says.

std::vector<const Protocol::DeviceInfo*> FirmwareUpgradeMgr::FindDevices(const Response& response,
                                                                         Type type) {
    // The pointers lead into response and are good only as long as it lives unchanged.
    std::vector<const Protocol::DeviceInfo*> found;
    if (!response || response->status() != Protocol::OK || !response->has_device_info()) return found;
    for (const auto& device : response->device_info().devices())
        if (device.type() == type && device.id() == 0) found.push_back(&device);
    return found;
}

// A board may list a device twice, and only once with its version.
std::optional<Version> FirmwareUpgradeMgr::FindVersion(const Response& response, Type type) {
    for (const auto* device : FindDevices(response, type)) {
        if (!device->has_firmware_version()) continue;
        const auto& version = device->firmware_version();
        const auto parsed = Version::Parse(
            Format("{0}.{1}.{2}.{3}", version.major(), version.minor(), version.patch(), version.build()));
        // If the numbers do not parse, the next entry gets its turn.
        if (parsed) return parsed;
    }
    return std::nullopt;
}

std::string FirmwareUpgradeMgr::FindMac(const Response& response, Type type) {
    const auto devices = FindDevices(response, type);
    // The first entry decides, and its MAC may be empty. PrepareImage treats that like no device
    // at all and stops.
    return devices.empty() ? "" : devices.front()->mac();
}

std::string FirmwareUpgradeMgr::Describe(const Response& response) {
    // Fail and the logs call this at any stage, so an absent answer has to be allowed.
    if (!response) return "none";
    std::string text = Format("id={0}, cmd={1}, status={2}", response->id(), ValueName(response->cmd()),
                              ValueName(response->status()));
    if (response->has_dfu_status()) {
        const auto& state = response->dfu_status();
        text +=
            Format(", board={0}, deviceId={1}, finalSize={2}, finalCRC={3:X8}, offset={4}, currentCRC={5:X8}",
                   ValueName(state.dev_type()), state.dev_id(), state.final_size(), state.final_crc(),
                   state.current_offset(), state.current_crc());
    }
    if (response->has_dfu_write()) {
        const auto& receipt = response->dfu_write();
        text += Format(", board={0}, deviceId={1}, offset={2}, CRC={3:X8}", ValueName(receipt.dev_type()),
                       receipt.dev_id(), receipt.offset(), receipt.crc());
    }
    return text;
}

std::string FirmwareUpgradeMgr::ResponseStatus() const {
    // Without an answer there is no status to name, so a localized text stands in for it.
    return reply ? ValueName(reply->status()) : Localization::GetText("FirmwareUpgradeMgr.extra17");
}

std::string FirmwareUpgradeMgr::Name(Type type) {
    return Localization::GetText(type == Protocol::RFHOST ? "FirmwareUpgradeMgr.extra18"
                                                          : "FirmwareUpgradeMgr.extra19");
}

// --- What others hear.

void FirmwareUpgradeMgr::Report(float fraction, const std::string& text) {
    // Kept even when nobody listens, so that lastProgress does not depend on the callback.
    lastProgress = fraction;
    if (reportProgress) reportProgress(fraction, text);
}

void FirmwareUpgradeMgr::Log(const std::string& message, bool warning) const {
    const std::string line =
        Format("[固件升级][{0}][+{1:F2}s] {2}", sessionId, Clock::RealTime() - startedAt, message);
    engine::Log::Write(warning ? engine::LogType::Warning : engine::LogType::Info, line);
}

void FirmwareUpgradeMgr::Fail(const std::string& message) {
    // This only records the failure and does not end the routine, so the caller has to return by
    // itself. Callers recognise a failure by Error not being empty, so the message must not be
    // empty either.
    Error = message;
    engine::LogError("[固件升级][{0}][+{1:F2}s] 失败: {2}; lastResponse={3}", sessionId,
                     Clock::RealTime() - startedAt, message, Describe(reply));
}

}  // namespace Zantor
