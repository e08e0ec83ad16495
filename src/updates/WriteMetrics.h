// How the writing of a firmware image went, for the log: of all its requests, or of those within some
// seconds.
#pragma once
#include <string>

namespace Zantor {

struct FirmwareRequestTiming;

struct Metric {
    int count = 0;
    double sum = 0, max = 0;  // milliseconds

    void Add(double value);
    std::string ToText() const;  // average and maximum
};

struct WriteMetrics {
    int Attempts = 0, Responses = 0, NoReply = 0, SendFailed = 0, ErrorReply = 0;
    int Over500Ms = 0, Over1000Ms = 0;
    int Recoveries = 0;   // the board was asked how far it is
    int Retransmits = 0;  // the same bytes were sent again
    int ConfirmedPackets = 0;
    long long ConfirmedBytes = 0;
    double UiMs = 0;  // spent on showing the progress
    Metric Exchange, Queue, SendCall, Response, MainThread, Resume, Frame;

    void Add(const FirmwareRequestTiming& timing, double elapsedMs, double resumeMs, double longestFrameMs,
             bool received, bool ok);
    std::string Describe(double seconds) const;
};

}  // namespace Zantor
