// The way of one image into its controller.
#include <algorithm>

#include "board_link/MessageProcessor.h"
#include "devices/BleConnectMgr.h"
#include "engine/core/Clock.h"
#include "foundation/Localization.h"
#include "protocol/Messages.h"
#include "updates/FirmwareUpgradeMgr.h"

namespace Zantor {

using engine::Clock;
using engine::Finally;
using engine::Format;
using engine::RealSeconds;
using engine::Routine;
using Protocol::ValueName;
using Timing = FirmwareRequestTiming;

namespace {

constexpr double ExchangeSeconds = 8;
constexpr int MaxWriteAttempts = 3;        // of the same bytes
constexpr int MaxTransferLinkLosses = 10;  // while one image is written
constexpr double ReconnectWaitSeconds = 60, SettleSeconds = 0.2;
constexpr double WindowMs = 5000, SlowWriteMs = 1000;
constexpr int FirstSamples = 3;
constexpr float RestartWindowSeconds = 100;
constexpr double RestartSeconds = 90, FirstRestartWait = 3, NextRestartWait = 2, LongestRestartPass = 10;

BleConnectMgr& Link() {
    return *BleConnectMgr::Instance();
}
MessageProcessor& Board() {
    return *MessageProcessor::Instance();
}

double SecondsSince(std::int64_t ticks) {
    return Timing::ElapsedMs(ticks) / 1000;
}

}  // namespace

// One request and what became of it.
struct FirmwareUpgradeMgr::ExchangeTrace {
    const Protocol::Request& request;
    const Timing& timing;
    double totalMs = 0, resumeMs = 0, frameMaxMs = 0;
};

Routine FirmwareUpgradeMgr::Flash(Image image) {
    diagnosticBoard = ValueName(image->Type);
    boardStartedAt = Timing::Now();
    transferStartedAt = lastSlowLogAt = 0;
    totalWrites = windowWrites = {};
    SetDiagnosticPhase("准备/身份核验/DFU初始化");
    Log("[BLE底层基线] board=" + diagnosticBoard + ", " + Link().GetTransportDiagnostics());
    bool completed = false;  // it isn't when the upgrade is abandoned
    const Finally giveBack([this, &completed] {
        if (BleConnectMgr::haveInstance()) {
            Link().EndFirmwareRestartWait();
            Link().SetFirmwareTransferPriority(false);
        }
        SetDiagnosticPhase("");
        Log(Format("[板卡流程结束] board={0}, completed={1}, elapsed={2:F3}s, ", diagnosticBoard, completed,
                   SecondsSince(boardStartedAt)) +
            Format("error={0}, writeAttempts={1}, confirmedBytes={2}", Error.empty() ? "none" : Error,
                   totalWrites.Attempts, totalWrites.ConfirmedBytes));
    });
    co_await FlashCore(image);
    completed = Error.empty();
}

Routine FirmwareUpgradeMgr::FlashCore(Image image) {
    if (bundled || SpeedTestMode) {
        co_await QueryBoard(image->Type);
        if (!IsSameBoard(*image)) co_return;
        if (!SpeedTestMode && FindVersion(reply, image->Type) == image->Target) co_return;
    }
    co_await FindBeginning(image);
    if (Error.empty()) co_await Write(image);
    if (Error.empty()) co_await Execute(image);
    if (Error.empty()) co_await WaitForRestart(image);
}

bool FirmwareUpgradeMgr::IsSameBoard(const BoardImage& image) {
    const auto version = FindVersion(reply, image.Type);
    if (!version)
        Fail(Localization::GetText("FirmwareUpgradeMgr.extra03", Name(image.Type)));
    else if (FindMac(reply, image.Type) != image.Mac || (version != image.Source && version != image.Target))
        Fail("Device changed during upgrade / 升级期间设备身份或版本发生变化");
    return Error.empty();
}

// Where an earlier transfer of the same image ended, or its first byte.
Routine FirmwareUpgradeMgr::FindBeginning(Image image) {
    Log(Format("开始处理 board={0}, id=0, bytes={1}, expectedCRC={2:X8}", diagnosticBoard, image->Size(),
               image->Crc));
    offset_ = 0;
    co_await Exchange(Board().CreateDFUStatusRequest(image->Type, 0));
    if (const auto* state = CanResume(*image); state && !SpeedTestMode) {
        offset_ = state->current_offset();
        co_return;
    }
    Log(Format("从零开始 board={0}, speedTest={1}, previous={2}", diagnosticBoard, SpeedTestMode,
               Describe(reply)));
    co_await Exchange(Board().CreateDFUStartRequest(image->Type, 0, image->Size(), image->Crc));
    if (const auto* state = CanResume(*image); !state || state->current_offset() != 0)
        Fail(Localization::GetText("FirmwareUpgradeMgr.extra10", Name(image->Type), ResponseStatus()));
}

const Protocol::DFUStatusResponse* FirmwareUpgradeMgr::CanResume(const BoardImage& image) const {
    std::uint32_t prefixCrc = 0;
    const Protocol::DFUStatusResponse* valid = nullptr;
    if (reply && reply->has_dfu_status() && reply->dfu_status().current_offset() <= image.Size()) {
        const auto& state = reply->dfu_status();
        prefixCrc = calculateCrc(image.Data, static_cast<int>(state.current_offset()));
        if (reply->status() == Protocol::OK && state.dev_type() == image.Type && state.dev_id() == 0 &&
            state.final_size() == image.Size() && state.final_crc() == image.Crc &&
            state.current_crc() == prefixCrc)
            valid = &state;
    }
    Log(
        Format("状态校验 board={0}, valid={1}, expectedSize={2}, expectedFinalCRC={3:X8}, "
               "expectedPrefixCRC={4:X8}, response={5}",
               diagnosticBoard, valid != nullptr, image.Size(), image.Crc, prefixCrc, Describe(reply)));
    return valid;
}

// --- Writing.

Routine FirmwareUpgradeMgr::Write(Image image) {
    const std::uint32_t size = image->Size(), initialOffset = offset_, remaining = size - offset_;
    Log(Format("开始写入 board={0}, offset={1}/{2}", diagnosticBoard, offset_, size));
    Link().SetFirmwareTransferPriority(true);
    SetDiagnosticPhase("BLE写入");
    transferStartedAt = windowStartedAt = Timing::Now();
    Log(Format("[写入配置] board={0}, initialOffset={1}, remainingBytes={2}, ", diagnosticBoard, offset_,
               remaining) +
        Format("expectedPackets={0}, packetSize={1}", (remaining + PacketSize - 1) / PacketSize, PacketSize));
    transferLinkLosses = 0;
    Finally ended([this, image, initialOffset] { EndWriting(*image, initialOffset); });

    int attempt = 0;
    while (offset_ < size) {
        const std::uint32_t count = std::min<std::uint32_t>(PacketSize, size - offset_);
        const std::uint32_t expected = offset_ + count;
        if (attempt > 0) ++totalWrites.Retransmits, ++windowWrites.Retransmits;
        co_await Exchange(
            Board().CreateDFUWriteRequest(image->Type, 0, offset_, image->Data.substr(offset_, count)));
        if (IsWritten(*image, expected)) {
            offset_ = expected;
            attempt = 0;
            ConfirmWrite(*image, count);
            continue;
        }
        if (linkLost) {
            if (!CountLinkLoss(*image)) co_return;
        } else {
            Log(Format("写入应答异常 board={0}, attempt={1}/3, requestOffset={2}, length={3}, "
                       "expectedOffset={4}, response={5}",
                       diagnosticBoard, attempt + 1, offset_, count, expected, Describe(reply)),
                true);
            if (++attempt >= MaxWriteAttempts) {
                FailTransfer(*image);
                co_return;
            }
        }
        ++totalWrites.Recoveries, ++windowWrites.Recoveries;
        co_await SyncDeviceOffset(image);
        if (!syncedOffset) {
            if (Error.empty()) FailTransfer(*image);
            co_return;
        }
        const std::uint32_t from = std::exchange(offset_, *syncedOffset);
        Log(Format("重试状态确认 board={0}, actualOffset={1}, originalOffset={2}, expectedOffset={3}",
                   diagnosticBoard, offset_, from, expected));
        if (offset_ == expected) {  // only the answer was lost
            attempt = 0;
            ConfirmWrite(*image, count);
        } else if (offset_ != from) {
            Log(Format("按设备偏移续传 board={0}, from={1}, to={2}/{3}", diagnosticBoard, from, offset_,
                       size),
                true);
        }
    }
}

void FirmwareUpgradeMgr::EndWriting(const BoardImage& image, std::uint32_t initialOffset) {
    LogWriteWindow(image);
    Log(Format("[写入统计/总计] board={0}, initialOffset={1}, finalOffset={2}/{3}, ", diagnosticBoard,
               initialOffset, offset_, image.Size()) +
        totalWrites.Describe(SecondsSince(transferStartedAt)));
    if (BleConnectMgr::haveInstance()) Link().SetFirmwareTransferPriority(false);
}

bool FirmwareUpgradeMgr::IsWritten(const BoardImage& image, std::uint32_t expected) const {
    return reply && reply->status() == Protocol::OK && reply->has_dfu_write() &&
           reply->dfu_write().dev_type() == image.Type && reply->dfu_write().dev_id() == 0 &&
           reply->dfu_write().offset() == expected;
}

void FirmwareUpgradeMgr::ConfirmWrite(const BoardImage& image, std::uint32_t count) {
    const std::int64_t before = Timing::Now();
    // Rounded as the percentage beside the bar is.
    const float done = static_cast<float>(offset_) / static_cast<float>(image.Size());
    Report(done, Localization::GetText("FirmwareUpgradeMgr.extra12", Name(image.Type),
                                       engine::Format("{0:F0}", done * 100)));
    const double spent = Timing::ElapsedMs(before);
    for (WriteMetrics* writes : {&totalWrites, &windowWrites}) {
        ++writes->ConfirmedPackets;
        writes->ConfirmedBytes += count;
        writes->UiMs += spent;
    }
    if (Timing::ElapsedMs(windowStartedAt) >= WindowMs) LogWriteWindow(image);
}

void FirmwareUpgradeMgr::FailTransfer(const BoardImage& image) {
    Fail(Localization::GetText("FirmwareUpgradeMgr.extra11", Name(image.Type), offset_, image.Size()));
}

// Asks the board how far it is, as often as the link breaks meanwhile.
Routine FirmwareUpgradeMgr::SyncDeviceOffset(Image image) {
    syncedOffset.reset();
    for (;;) {
        co_await WaitForLink(image);
        if (!Link().IsConnected()) {
            FailTransfer(*image);
            co_return;
        }
        co_await Exchange(Board().CreateDFUStatusRequest(image->Type, 0));
        if (!linkLost) break;
        if (!CountLinkLoss(*image)) co_return;
    }
    if (const auto* state = CanResume(*image)) syncedOffset = state->current_offset();
}

Routine FirmwareUpgradeMgr::WaitForLink(Image image) {
    if (Link().IsConnected()) co_return;
    const std::string name = Name(image->Type);
    Report(lastProgress, Localization::Language() == TextLanguage::EN
                             ? "Bluetooth reconnecting, " + name + " upgrade will resume automatically..."
                             : "蓝牙重连中，" + name + "升级将自动继续…");
    const double began = Clock::RealTime();
    co_await engine::Until(
        [began] { return Link().IsConnected() || Clock::RealTime() >= began + ReconnectWaitSeconds; });
    const bool connected = Link().IsConnected();
    Log(Format("[等待重连] board={0}, connected={1}, waited={2:F2}s, ", diagnosticBoard, connected,
               Clock::RealTime() - began) +
            Format("limit={0:F0}s, BLE={1}", ReconnectWaitSeconds, Link().ConnectionState()),
        !connected);
    if (connected) co_await RealSeconds(SettleSeconds);
}

bool FirmwareUpgradeMgr::CountLinkLoss(const BoardImage& image) {
    ++transferLinkLosses;
    Log(Format("[传输中断链] board={0}, count={1}/{2}, offset={3}/{4}, ", diagnosticBoard, transferLinkLosses,
               MaxTransferLinkLosses, offset_, image.Size()) +
            "BLE=" + Link().ConnectionState() + "，等待重连后按设备偏移续传",
        true);
    if (transferLinkLosses > MaxTransferLinkLosses) FailTransfer(image);
    return transferLinkLosses <= MaxTransferLinkLosses;
}

// --- The restart into the new firmware.

Routine FirmwareUpgradeMgr::Execute(Image image) {
    SetDiagnosticPhase("最终CRC校验");
    do {
        co_await SyncDeviceOffset(image);
        if (!Error.empty()) co_return;
        if (!reply) {
            FailTransfer(*image);
            co_return;
        }
        if (syncedOffset != image->Size()) {  // so far as the CRC is right
            Fail(Localization::GetText("FirmwareUpgradeMgr.extra13", Name(image->Type)));
            co_return;
        }
        Log(Format("最终校验通过 board={0}, bytes={1}, CRC={2:X8}", diagnosticBoard, image->Size(),
                   image->Crc));
        Report(1, Localization::GetText("FirmwareUpgradeMgr.extra14", Name(image->Type)));
        SetDiagnosticPhase(SpeedTestMode ? "执行/等待通信恢复（测速，不校验目标版本）"
                                         : "执行/重启/版本确认（含搬运，非纯mcuboot耗时）");
        Link().BeginFirmwareRestartWait(RestartWindowSeconds);
        co_await Exchange(Board().CreateDFUExecuteRequest(image->Type, 0));
        // The board may restart before it answers, but only if it was told to.
    } while (!requestOut && CountLinkLoss(*image));
    if (Error.empty() && reply && reply->status() != Protocol::OK &&
        reply->status() != Protocol::ERROR_TIMEOUT)
        Fail(Localization::GetText("FirmwareUpgradeMgr.extra15", Name(image->Type), ResponseStatus()));
}

Routine FirmwareUpgradeMgr::WaitForRestart(Image image) {
    const double began = Clock::RealTime();
    double secondsLeft = RestartSeconds, lastPass = began;
    int versionPolls = 0;
    std::optional<bool> lastConnected;
    Log(Format("等待重启确认 board={0}, target={1}, timeout=90s, requireTargetVersion={2}", diagnosticBoard,
               image->Target.ToText(), !SpeedTestMode));
    co_await RealSeconds(FirstRestartWait);
    for (;;) {
        // An app that stood still meanwhile, as on a phone that is laid aside, finds the link gone and the
        // board long since back: what it missed doesn't count.
        const double now = Clock::RealTime();
        secondsLeft -= std::min(now - std::exchange(lastPass, now), LongestRestartPass);
        const bool connected = Link().IsConnected();
        if (lastConnected != connected)
            Log(Format("重启等待 board={0}, BLE={1}, state={2}, elapsed={3:F2}s", diagnosticBoard, connected,
                       Link().ConnectionState(), Clock::RealTime() - began));
        lastConnected = connected;
        if (connected) {
            ++versionPolls;
            co_await QueryBoard(image->Type);
            if (IsRestartVersionAccepted(*image)) {
                const std::string version = TextOf(FindVersion(reply, image->Type));
                const double waited = Clock::RealTime() - began;
                Log(SpeedTestMode
                        ? Format("[测速完成] board={0}, target={1}, observedVersion={2}, "
                                 "targetVersionVerified=False, communicationWait={3:F2}s, versionPolls={4}",
                                 diagnosticBoard, image->Target.ToText(), version, waited, versionPolls)
                        : Format("板卡升级成功 board={0}, verifiedVersion={1}, restartWait={2:F2}s, "
                                 "versionPolls={3}",
                                 diagnosticBoard, version, waited, versionPolls));
                co_return;
            }
        }
        if (secondsLeft <= 0) break;
        co_await RealSeconds(NextRestartWait);
    }
    Fail(SpeedTestMode ? Name(image->Type) + " 在90秒内未恢复同一设备的通信，测速中止。"
                       : Localization::GetText("FirmwareUpgradeMgr.extra16", Name(image->Type),
                                               image->Target.ToText()));
}

bool FirmwareUpgradeMgr::IsRestartVersionAccepted(const BoardImage& image) const {
    const auto version = FindVersion(reply, image.Type);
    return SpeedTestMode ? version && FindMac(reply, image.Type) == image.Mac : version == image.Target;
}

// --- One request and its answer.

Routine FirmwareUpgradeMgr::Exchange(Request request) {
    struct Answer {
        Response response;
        std::int64_t receivedAt = 0;
    };
    const auto answer = std::make_shared<Answer>();
    const auto timing = std::make_shared<Timing>();
    const Protocol::CmdID command = request->cmd();
    const double began = Clock::RealTime();
    const int session = Link().ConnectionSession();
    const auto linked = [session] { return Link().IsConnected() && Link().ConnectionSession() == session; };
    if (command != Protocol::DFU_WRITE) Log(Format("发送命令 cmd={0}", ValueName(command)));
    reply.reset();

    ExchangeTrace trace{*request, *timing};
    const bool taken = Link().IsConnected() && Board().SendFirmwareRequest(
                                                   request,
                                                   [answer, command](const Protocol::Response& response) {
                                                       if (response.cmd() == command)
                                                           *answer = {response, Timing::Now()};
                                                   },
                                                   timing);
    while (taken && !answer->response && Clock::RealTime() < began + ExchangeSeconds && linked()) {
        trace.frameMaxMs = std::max(trace.frameMaxMs, Clock::UnscaledDelta() * 1000.0);
        co_await engine::NextFrame();
    }
    // The phone refuses a message some time before it tells that the link is gone.
    if (!timing->Sent) {
        const double refused = Clock::RealTime();
        co_await engine::Until(
            [linked, refused] { return !linked() || Clock::RealTime() >= refused + SettleSeconds; });
    }
    reply = answer->response;
    requestOut = timing->Sent;
    linkLost = !reply && !linked();
    // What still waits must not go out behind the back of the next request.
    const int cancelled = reply ? 0 : Board().CancelFirmwareRequests();
    if (linkLost)
        Log(Format("[断链] cmd={0}, requestId={1}, sent={2}, cancelledPending={3}, ", ValueName(command),
                   request->id(), requestOut, cancelled) +
                Format("waited={0:F2}s, BLE={1}", Clock::RealTime() - began, Link().ConnectionState()),
            true);
    trace.totalMs = Timing::ElapsedMs(timing->EnqueuedAt);
    trace.resumeMs = reply ? Timing::ElapsedMs(answer->receivedAt) : 0;
    LogExchange(trace);
}

void FirmwareUpgradeMgr::LogExchange(const ExchangeTrace& trace) {
    const auto& [request, timing, totalMs, resumeMs, frameMaxMs] = trace;
    const bool ok = requestOut && reply && reply->status() == Protocol::OK;
    if (request.cmd() == Protocol::DFU_WRITE) {
        for (WriteMetrics* writes : {&totalWrites, &windowWrites})
            writes->Add(timing, totalMs, resumeMs, frameMaxMs, reply.has_value(), ok);
        const bool slow =
            totalMs >= SlowWriteMs && (!lastSlowLogAt || Timing::ElapsedMs(lastSlowLogAt) >= WindowMs);
        if (slow) lastSlowLogAt = Timing::Now();
        if (slow || totalWrites.Attempts <= FirstSamples)
            Log(Format("[写包样本] board={0}, requestId={1}, offset={2}, ", diagnosticBoard, request.id(),
                       request.dfu_write().offset()) +
                Format("dataBytes={0}, protoBytes={1}, sent={2}, received={3}, ",
                       request.dfu_write().data().size(), timing.WireBytes, requestOut, reply.has_value()) +
                Format("status={0}, totalMs={1:F1}, appQueueMs={2:F1}, ", ResponseStatus(), totalMs,
                       timing.QueueMs) +
                Format("sendCallMs={0:F1}, responseMs={1:F1}, mainDispatchMs={2:F1}, ", timing.SendCallMs,
                       timing.ResponseMs, timing.MainThreadMs) +
                Format("resumeMs={0:F1}, frameMaxMs={1:F1}, pending={2}, ", resumeMs, frameMaxMs,
                       Board().GetPendingRequestCount()) +
                Format("queued={0}, {1}", Board().GetQueuedRequestCount(), Link().GetTransportDiagnostics()));
        if (ok) return;
    }
    Log(Format("命令结束 cmd={0}, requestId={1}, sent={2}, received={3}, elapsed={4:F2}s, ",
               ValueName(request.cmd()), request.id(), requestOut, reply.has_value(), totalMs / 1000) +
            Format("appQueueMs={0:F1}, sendCallMs={1:F1}, protoBytes={2}, ", timing.QueueMs,
                   timing.SendCallMs, timing.WireBytes) +
            "BLE=" + Link().ConnectionState() + ", response=" + Describe(reply),
        !ok);
}

void FirmwareUpgradeMgr::LogWriteWindow(const BoardImage& image) {
    Log(Format("[写入统计/窗口] board={0}, offset={1}/{2}, ", diagnosticBoard, offset_, image.Size()) +
        windowWrites.Describe(SecondsSince(windowStartedAt)));
    if (BleConnectMgr::haveInstance())
        Log("[BLE底层累计] board=" + diagnosticBoard + ", " + Link().GetTransportDiagnostics());
    windowWrites = {};
    windowStartedAt = Timing::Now();
}

void FirmwareUpgradeMgr::SetDiagnosticPhase(const std::string& name) {
    if (!diagnosticPhase.empty())
        Log(Format("[阶段结束] board={0}, phase={1}, elapsed={2:F3}s", diagnosticBoard, diagnosticPhase,
                   SecondsSince(phaseStartedAt)));
    diagnosticPhase = name;
    phaseStartedAt = Timing::Now();
    if (!name.empty()) Log("[阶段开始] board=" + diagnosticBoard + ", phase=" + name);
}

}  // namespace Zantor
