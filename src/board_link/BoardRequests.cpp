#include "board_link/BoardRequests.h"

#include <cassert>
#include <regex>
#include <stdexcept>

#include "devices/BleConnectMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "protocol/Messages.h"

namespace Zantor {

using engine::Clock;
using engine::LogError;
using engine::LogInfo;
using engine::LogWarning;
using Protocol::ValueName;

std::int64_t FirmwareRequestTiming::Now() {
    return Clock::Ticks();
}

double FirmwareRequestTiming::ElapsedMs(std::int64_t since) {
    return static_cast<double>(Clock::Ticks() - since) * 1000 / Clock::TicksPerSecond;
}

bool BoardRequests::Transmit(const std::string& bytes) {
    return BleConnectMgr::Instance()->SendMessageToBoard(bytes);
}

int BoardRequests::LinkSession() const {
    engine::Ref<BleConnectMgr> link;
    return BleConnectMgr::TryGetExisting(link) ? link->ConnectionSession() : 0;
}

bool BoardRequests::IsFirmwareCommand(Protocol::CmdID command) {
    return command >= Protocol::DFU_STATUS && command <= Protocol::DFU_EXECUTE;
}

// --- Sending.

bool BoardRequests::SendRequest(const RequestPtr& request, ResponseCallback callback, bool noResponse,
                                int timeoutMs, TimingPtr firmwareTiming) {
    assert(std::this_thread::get_id() == mainThread_);
    if (!request) {
        LogError("请求消息不能为空");
        return false;
    }
    DropRequestsOfDeadLink();
    if (noResponse) request->set_id(request->id() | Protocol::NO_RESPONSE);
    if (noResponse || request->cmd() == Protocol::LED_CTRL) callback = nullptr;
    QueuedRequest queued{request, std::move(callback), timeoutMs, std::move(firmwareTiming)};
    if (!queued.callback || CanSendRequest(request->cmd())) return SendRequestInternal(queued);
    _requestQueue.push_back(std::move(queued));
    LogInfo("请求加入队列等待: CMD={0}, 队列长度={1}", ValueName(request->cmd()), _requestQueue.size());
    return true;
}

bool BoardRequests::CanSendRequest(Protocol::CmdID command) const {
    return GetPendingRequestCount() < MAX_CONCURRENT_REQUESTS &&
           std::none_of(
               _pendingRequests.begin(), _pendingRequests.end(),
               [&](auto& pending) { return pending.second.Command == command; });
}

int BoardRequests::GetNextRequestId() {
    do _currentRequestId = (_currentRequestId + 1) % (Protocol::MsgIDRange::MAX + 1);
    while (_pendingRequests.contains(_currentRequestId));
    return _currentRequestId;
}

bool BoardRequests::SendRequestInternal(const QueuedRequest& queued) {
    Protocol::Request& request = *queued.request;
    const bool waits = static_cast<bool>(queued.callback);
    const int flag = waits ? 0 : request.id() & Protocol::NO_RESPONSE;
    const int id = GetNextRequestId() | flag;
    request.set_id(id);
    const std::int64_t number = ++requestsSent_;
    if (waits) {
        _pendingRequests[id] = {request.cmd(), queued.callback, queued.timing, number};
        if (request.cmd() != Protocol::DFU_WRITE)
            LogInfo("注册回调请求: ID={0}, CMD={1}", id, ValueName(request.cmd()));
    }
    bool sent = false;
    try {
        const std::string bytes = request.SerializeAsString();
        FirmwareRequestTiming* timing = queued.timing.get();
        if (timing) {
            timing->WireBytes = static_cast<int>(bytes.size());
            timing->QueueMs = timing->ElapsedMs(timing->EnqueuedAt);
            timing->SentAt = timing->Now();
        }
        sent = Transmit(bytes);
        if (timing) {
            timing->SendCallMs = timing->ElapsedMs(timing->SentAt);
            timing->Sent = sent;
        }
    } catch (const std::exception& error) {
        LogError("发送请求异常: {0}", error.what());
    }
    if (!waits) return sent;
    if (sent)
        owner_.StartRoutine(CheckRequestTimeout(id, number, queued.timeoutMs));
    else
        _pendingRequests.erase(id);
    return sent;
}

void BoardRequests::ProcessQueuedRequests() {
    for (auto next = _requestQueue.begin(); next != _requestQueue.end();) {
        if (!CanSendRequest(next->request->cmd())) {
            ++next;
            continue;
        }
        const QueuedRequest queued = std::move(*next);
        next = _requestQueue.erase(next);
        if (!SendRequestInternal(queued))
            LogWarning("排队的请求发送失败: CMD={0}", ValueName(queued.request->cmd()));
    }
}

engine::Routine BoardRequests::CheckRequestTimeout(int id, std::int64_t number, int timeoutMs) {
    co_await engine::RealSeconds(timeoutMs / 1000.0);
    DropRequestsOfDeadLink();
    const auto found = _pendingRequests.find(id);
    if (found == _pendingRequests.end() || found->second.Number != number) co_return;
    const PendingRequest& pending = found->second;
    if (pending.FirmwareTiming)
        LogWarning(
            "[固件升级][请求超时清理] id={0}, cmd={1}, configuredMs={2}, actualMs={3:F1}, queued={4}, "
            "pending={5}, timeScale={6:F2}（升级协程仍按自身期限等待）",
            id, ValueName(pending.Command), timeoutMs,
            FirmwareRequestTiming::ElapsedMs(pending.FirmwareTiming->SentAt), GetQueuedRequestCount(),
            GetPendingRequestCount(), Clock::Scale());
    else
        LogWarning("请求超时: ID={0}, cmd={1}", id, ValueName(pending.Command));
    _pendingRequests.erase(found);
    ProcessQueuedRequests();
}

// --- Answers.

void BoardRequests::HandleResponseMessage(const std::string& bytes) {
    assert(std::this_thread::get_id() == mainThread_);
    if (bytes.empty()) return;
    Protocol::Response response;
    if (!response.ParseFromString(bytes))
        return LogError("解析响应数据失败: {0} bytes are no response", bytes.size());
    HandleResponse(response);
}

void BoardRequests::HandleResponse(const Protocol::Response& response) {
    DropRequestsOfDeadLink();
    if (response.status() == Protocol::ERROR_TIMEOUT)
        LogWarning("收到超时响应: ID={0}, CMD={1}", response.id(), ValueName(response.cmd()));
    const auto found = _pendingRequests.find(response.id());
    if (found == _pendingRequests.end()) {
        if (IsFirmwareCommand(response.cmd()))
            LogWarning("[固件升级][请求] 无匹配请求的应答 id={0}, cmd={1}, status={2}（可能已超时清理）",
                       response.id(), ValueName(response.cmd()), ValueName(response.status()));
        return;
    }
    const PendingRequest pending = std::move(found->second);
    _pendingRequests.erase(found);
    if (pending.Command != response.cmd())
        LogWarning("应答的命令与请求不符: ID={0}, 请求CMD={1}, 应答CMD={2}", response.id(),
                   ValueName(pending.Command), ValueName(response.cmd()));
    if (FirmwareRequestTiming* timing = pending.FirmwareTiming.get()) {
        timing->ResponseMs = timing->ElapsedMs(timing->SentAt);
        timing->MainThreadMs = BleConnectMgr::Instance()->LastResponseDispatchMs();
    }
    try {
        pending.Callback(response);
    } catch (const std::exception& error) {
        LogError("执行回调异常: {0}", error.what());
    }
    ProcessQueuedRequests();
}

// --- Giving up.

void BoardRequests::DropRequestsOfDeadLink() {
    const int session = LinkSession();
    if (std::exchange(session_, session) != session) ClearAllRequests();
}

void BoardRequests::ClearAllRequests() {
    _pendingRequests.clear();
    _requestQueue.clear();
}

int BoardRequests::CancelFirmwareRequests() {
    DropRequestsOfDeadLink();
    std::erase_if(_requestQueue,
                  [](const QueuedRequest& queued) { return IsFirmwareCommand(queued.request->cmd()); });
    const auto cancelled = std::erase_if(
        _pendingRequests, [](const auto& pending) { return IsFirmwareCommand(pending.second.Command); });
    ProcessQueuedRequests();
    return static_cast<int>(cancelled);
}

// --- The requests themselves.

BoardRequests::RequestPtr BoardRequests::Make(Protocol::CmdID command) {
    auto request = std::make_shared<Protocol::Request>();
    request->set_cmd(command);
    return request;
}

BoardRequests::RequestPtr BoardRequests::MakeNumbered(Protocol::CmdID command) {
    auto request = Make(command);
    request->set_id(GetNextRequestId());
    return request;
}

bool BoardRequests::RequestDeviceInfo(Protocol::DeviceType deviceType, ResponseCallback callback,
                                      int timeoutMs) {
    const auto request = Make(Protocol::DEVICE_INFO);
    request->mutable_device_info()->set_type(deviceType);
    return SendRequest(request, std::move(callback), false, timeoutMs);
}

bool BoardRequests::RequestEffectQuery(ResponseCallback callback, int timeoutMs) {
    return SendRequest(Make(Protocol::EFFECT_QUERY), std::move(callback), false, timeoutMs);
}

bool BoardRequests::RequestFactoryStatus(ResponseCallback callback, int timeoutMs) {
    return SendRequest(Make(Protocol::FACTORY_STATUS), std::move(callback), false, timeoutMs);
}

bool BoardRequests::RequestFactoryComplete(const std::string& expectedMac, ResponseCallback callback,
                                           int timeoutMs) {
    static const std::regex mac("[0-9A-F]{2}(:[0-9A-F]{2}){5}");
    if (!std::regex_match(expectedMac, mac))
        throw std::invalid_argument("Expected uppercase MAIN MAC: XX:XX:XX:XX:XX:XX. (expectedMac)");
    const auto request = Make(Protocol::FACTORY_COMPLETE);
    request->mutable_factory_complete()->set_expected_mac(expectedMac);
    return SendRequest(request, std::move(callback), false, timeoutMs);
}

bool BoardRequests::SendFirmwareRequest(const RequestPtr& request, ResponseCallback callback,
                                        TimingPtr timing) {
    constexpr int TimeoutMs = 5000;
    return request && IsFirmwareCommand(request->cmd()) &&
           SendRequest(request, std::move(callback), false, TimeoutMs, std::move(timing));
}

BoardRequests::RequestPtr BoardRequests::CreateDFUStatusRequest(Protocol::DeviceType devType,
                                                                std::uint32_t devId) {
    auto request = MakeNumbered(Protocol::DFU_STATUS);
    request->mutable_dfu_status()->set_dev_type(devType);
    request->mutable_dfu_status()->set_dev_id(devId);
    return request;
}

BoardRequests::RequestPtr BoardRequests::CreateDFUStartRequest(Protocol::DeviceType devType,
                                                               std::uint32_t devId, std::uint32_t finalSize,
                                                               std::uint32_t finalCrc) {
    auto request = MakeNumbered(Protocol::DFU_START);
    auto& start = *request->mutable_dfu_start();
    start.set_dev_type(devType);
    start.set_dev_id(devId);
    start.set_final_size(finalSize);
    start.set_final_crc(finalCrc);
    return request;
}

BoardRequests::RequestPtr BoardRequests::CreateDFUWriteRequest(Protocol::DeviceType devType,
                                                               std::uint32_t devId, std::uint32_t offset,
                                                               std::string data) {
    auto request = MakeNumbered(Protocol::DFU_WRITE);
    auto& write = *request->mutable_dfu_write();
    write.set_dev_type(devType);
    write.set_dev_id(devId);
    write.set_offset(offset);
    write.set_data(std::move(data));
    return request;
}

BoardRequests::RequestPtr BoardRequests::CreateDFUExecuteRequest(Protocol::DeviceType devType,
                                                                 std::uint32_t devId) {
    auto request = MakeNumbered(Protocol::DFU_EXECUTE);
    request->mutable_dfu_execute()->set_dev_type(devType);
    request->mutable_dfu_execute()->set_dev_id(devId);
    return request;
}

}  // namespace Zantor
