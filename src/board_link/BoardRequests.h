// Every request to the board, and the answers to them.
//
// A request with a callback is either sent and pending, or queued, never both. At most four are pending, and
// no two with the same command; whenever a place is free the oldest that may go is sent. Requests without a
// callback, and all that set lights, go out at once and are forgotten.
//
// An answer belongs to the request whose id it carries. Ids count from 0 to 127 and round again, and leave
// out those that are still pending. A request whose answer doesn't come in time is forgotten, and its
// requester is not told: whoever has to give up keeps a deadline of his own. With the link, everything that
// waits for it is gone.
//
// Main thread only.
#pragma once
#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <string>
#include <thread>

#include "engine/scene/Component.h"
#include "protocol/board/Zantor.pb.h"

namespace Zantor {

// How long a request for a firmware transfer took, step by step. The firmware updater makes one for each
// request and reads it when the answer is there.
struct FirmwareRequestTiming {
    std::int64_t EnqueuedAt = Now();  // when it was decided to send
    std::int64_t SentAt = 0;
    bool Sent = false;  // it went out: a queued request may never do so
    int WireBytes = 0;
    double QueueMs = 0, SendCallMs = 0;
    double ResponseMs = 0;    // from the sending to the answer
    double MainThreadMs = 0;  // of these, from the answer's arrival to its handling

    static std::int64_t Now();
    static double ElapsedMs(std::int64_t since);
};

class BoardRequests {
public:
    using RequestPtr = std::shared_ptr<Protocol::Request>;
    using ResponseCallback = std::function<void(const Protocol::Response&)>;
    using TimingPtr = std::shared_ptr<FirmwareRequestTiming>;
    static constexpr int MAX_CONCURRENT_REQUESTS = 4;

    // False when it can't be sent. The request's id is written when it goes out.
    bool SendRequest(const RequestPtr& request, ResponseCallback callback, bool noResponse, int timeoutMs,
                     TimingPtr firmwareTiming = nullptr);
    bool SendNoResponseRequest(const RequestPtr& request) { return SendRequest(request, nullptr, true, 0); }

    bool RequestDeviceInfo(Protocol::DeviceType deviceType, ResponseCallback callback, int timeoutMs);
    bool RequestEffectQuery(ResponseCallback callback, int timeoutMs);
    bool RequestFactoryStatus(ResponseCallback callback, int timeoutMs);
    // Throws std::invalid_argument for anything but six pairs of capital hexadecimal digits with colons.
    bool RequestFactoryComplete(const std::string& expectedMac, ResponseCallback callback, int timeoutMs);

    // Only for the four kinds of requests below.
    bool SendFirmwareRequest(const RequestPtr& request, ResponseCallback callback, TimingPtr timing);
    RequestPtr CreateDFUStatusRequest(Protocol::DeviceType devType, std::uint32_t devId);
    RequestPtr CreateDFUStartRequest(Protocol::DeviceType devType, std::uint32_t devId,
                                     std::uint32_t finalSize, std::uint32_t finalCrc);
    RequestPtr CreateDFUWriteRequest(Protocol::DeviceType devType, std::uint32_t devId, std::uint32_t offset,
                                     std::string data);
    RequestPtr CreateDFUExecuteRequest(Protocol::DeviceType devType, std::uint32_t devId);
    int CancelFirmwareRequests();  // gives the number of those that were pending

    int GetNextRequestId();
    int GetPendingRequestCount() const { return static_cast<int>(_pendingRequests.size()); }
    int GetQueuedRequestCount() const { return static_cast<int>(_requestQueue.size()); }
    void ClearAllRequests();

    void HandleResponseMessage(const std::string& bytes);

protected:
    // The owner keeps the time-outs running.
    explicit BoardRequests(engine::Component& owner) : owner_(owner) {}
    virtual ~BoardRequests() = default;

    virtual bool Transmit(const std::string& bytes);
    virtual int LinkSession() const;

private:
    struct PendingRequest {
        Protocol::CmdID Command = Protocol::HELLO;
        ResponseCallback Callback;
        TimingPtr FirmwareTiming;
        std::int64_t Number = 0;  // no other request has the same
    };
    struct QueuedRequest {
        RequestPtr request;
        ResponseCallback callback;
        int timeoutMs = 0;
        TimingPtr timing;
    };

    static bool IsFirmwareCommand(Protocol::CmdID command);
    static RequestPtr Make(Protocol::CmdID command);
    RequestPtr MakeNumbered(Protocol::CmdID command);

    bool CanSendRequest(Protocol::CmdID command) const;
    bool SendRequestInternal(const QueuedRequest& queued);
    void ProcessQueuedRequests();
    engine::Routine CheckRequestTimeout(int id, std::int64_t number, int timeoutMs);
    void HandleResponse(const Protocol::Response& response);
    void DropRequestsOfDeadLink();

    engine::Component& owner_;
    const std::thread::id mainThread_ = std::this_thread::get_id();
    int _currentRequestId = 0;
    std::map<int, PendingRequest> _pendingRequests;  // by the id as sent
    std::list<QueuedRequest> _requestQueue;
    std::int64_t requestsSent_ = 0;
    int session_ = 0;  // the link that they all belong to
};

}  // namespace Zantor
