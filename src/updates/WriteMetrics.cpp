/*
 * Sums up firmware requests and puts the sums into one line for the log. Add sorts a request by
 * how far it came: not sent, sent without a reply, or answered. Later stages add further times, so
 * the averages in Describe may rest on different counts. Confirmed bytes and packets, retransmits,
 * recoveries and UiMs aren't touched by Add and have to be filled in from outside.
 */
#include "updates/WriteMetrics.h"

#include <algorithm>

#include "board_link/BoardRequests.h"

namespace Zantor {

using engine::Format;

void Metric::Add(double value) {
    ++count;
    sum += value;
    max = std::max(max, value);
}

std::string Metric::ToText() const {
    return Format("{0:F1}/{1:F1}", count ? sum / count : 0, max);
}

void WriteMetrics::Add(const FirmwareRequestTiming& timing, double elapsedMs, double resumeMs,
                       double longestFrameMs, bool received, bool ok) {
    ++Attempts;
    Exchange.Add(elapsedMs);
    Frame.Add(longestFrameMs);
    // A request of 1200 ms counts in both.
    Over500Ms += elapsedMs >= 500;
    Over1000Ms += elapsedMs >= 1000;
    if (!timing.Sent) {
        ++SendFailed;
        return;
    }
    Queue.Add(timing.QueueMs);
    SendCall.Add(timing.SendCallMs);
    if (!received) {
        ++NoReply;
        return;
    }
    ++Responses;
    // An error reply is a response too, so ErrorReply is a part of Responses.
    ErrorReply += !ok;
    Response.Add(timing.ResponseMs);
    MainThread.Add(timing.MainThreadMs);
    Resume.Add(resumeMs);
}

std::string WriteMetrics::Describe(double seconds) const {
    // The lower bound keeps a time of 0 from dividing. 2048 bytes in 4 s give 0.5 KB/s.
    const double speed = static_cast<double>(ConfirmedBytes) / 1024 / std::max(seconds, 0.001);
    return Format("elapsed={0:F2}s, confirmedBytes={1}, speed={2:F2}KB/s, ", seconds, ConfirmedBytes, speed) +
           Format(
               "attempts={0}, confirmedPackets={1}, retransmits={2}, responses={3}, noReply={4}, "
               "sendFailed={5}, errorReply={6}, ",
               Attempts, ConfirmedPackets, Retransmits, Responses, NoReply, SendFailed, ErrorReply) +
           Format("statusRecovery={0}, ge500ms={1}, ge1000ms={2}, ", Recoveries, Over500Ms, Over1000Ms) +
           Format("avg/max(ms): exchange={0}, appQueue={1}, sendCall={2}, response={3}, ", Exchange.ToText(),
                  Queue.ToText(), SendCall.ToText(), Response.ToText()) +
           Format("mainDispatch={0}, resume={1}, waitFrame={2}, uiCallbackTotalMs={3:F1}",
                  MainThread.ToText(), Resume.ToText(), Frame.ToText(), UiMs);
}

}  // namespace Zantor
