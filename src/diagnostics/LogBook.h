// The lines that the log viewer keeps: all of them, those that differ, and those that its options show. Equal
// texts are stored once. When MaxSize is reached, in memory or by all texts written out, it begins anew, so
// that it may run for days and what is copied or sent stays small.
#pragma once
#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "diagnostics/ReporterOptions.h"
#include "engine/core/Log.h"

namespace Zantor {

class LogBook {
public:
    static constexpr int MaxSize = 20;  // MiB

    // How the app was when a line arrived.
    struct Sample {
        float time = 0, memory = 0, fps = 0;  // seconds since the start, MiB, pictures a second
    };
    struct Entry {
        engine::LogType type;
        std::string_view condition, stacktrace;
        Sample sample;
        int count = 1;  // of equal lines, counted at the first of them
    };
    struct Counts {
        int logs = 0, warnings = 0, errors = 0;
        void Add(engine::LogType type);
    };

    explicit LogBook(const ReporterOptions& options) : options_(options) {}

    // None when there was no room: everything is forgotten then, this line too.
    const Entry* Add(const engine::LogLine& line, const Sample& sample);
    void Clear();

    // After a change of the options. Lines that arrive later are shown or not by themselves.
    void Filter();

    const std::deque<Entry>& All() const { return logs_; }
    const std::vector<const Entry*>& Shown() const { return currentLog_; }
    const Counts& Total() const { return total_; }
    const Counts& Collapsed() const { return collapsedTotal_; }
    double MemoryUsage() const { return bytes_ / 1048576.0; }  // MiB

    const Entry* selected = nullptr;
    // Where it stands among those shown, or the first line that is equal to it; -1 for nowhere.
    int RowOfSelected() const;

private:
    struct Pair {
        const void *condition, *stacktrace;  // stored once, so that equal texts have equal places
        bool operator==(const Pair&) const = default;
    };
    static Pair TextsOf(const Entry& entry);
    struct PairHash {
        std::size_t operator()(const Pair& pair) const;
    };
    std::string_view Store(const std::string& text);
    bool Passes(const Entry& entry) const;

    const ReporterOptions& options_;
    std::deque<Entry> logs_;
    std::vector<const Entry*> collapsedLogs_, currentLog_;
    std::unordered_map<Pair, Entry*, PairHash> firsts_;
    std::unordered_set<std::string> texts_;
    Counts total_, collapsedTotal_;
    std::size_t bytes_ = 0, written_ = 0;  // in memory, and with each line's texts written out
};

// "Error", "Warning", "Log" or "Exception".
const char* LogTypeName(engine::LogType type);

}  // namespace Zantor
