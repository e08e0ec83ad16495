/*
 * Keeps log lines, storing equal texts once, and maintains the list of rows to show. Add stores
 * the texts, appends an entry, links it to the first one with the same texts and updates counts
 * and rows. Filter rebuilds the rows from scratch and must run after the options change, since Add
 * only judges the new line. Entries refer to one another and to the texts by address, so
 * everything is dropped together in Clear.
 */
#include "diagnostics/LogBook.h"

#include <algorithm>

namespace Zantor {
namespace {

using engine::LogType;

// Letters beyond ASCII are compared as they are.
char Lower(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
}
bool ContainsAnyCase(std::string_view text, std::string_view part) {
    // An empty part is found everywhere; the search alone would return an empty range and look
    // like a miss.
    return part.empty() || !std::ranges::search(text, part, {}, Lower, Lower).empty();
}

}  // namespace

const char* LogTypeName(LogType type) {
    switch (type) {
        case LogType::Info:
            return "Log";
        case LogType::Warning:
            return "Warning";
        case LogType::Error:
            return "Error";
        case LogType::Exception:
            return "Exception";
    }
    return "";
}

void LogBook::Counts::Add(LogType type) {
    // Exceptions are counted among the errors.
    ++(type == LogType::Info ? logs : type == LogType::Warning ? warnings : errors);
}

// Addresses are enough to compare texts, because Store keeps a single copy of each.
LogBook::Pair LogBook::TextsOf(const Entry& entry) {
    const void *condition = entry.condition.data(), *stacktrace = entry.stacktrace.data();
    return {condition, stacktrace};
}

std::size_t LogBook::PairHash::operator()(const Pair& pair) const {
    const std::hash<const void*> hash;
    return hash(pair.condition) * 31 + hash(pair.stacktrace);
}

std::string_view LogBook::Store(const std::string& text) {
    const auto [place, isNew] = texts_.insert(text);
    // A node of the set holds the text's own object, its hash and the next node.
    if (isNew) bytes_ += text.size() + sizeof(std::string) + 2 * sizeof(void*);
    // The view stays good until Clear, as a set's nodes don't move when it grows.
    return *place;
}

const LogBook::Entry* LogBook::Add(const engine::LogLine& line, const Sample& sample) {
    const std::string_view condition = Store(line.text), stacktrace = Store(line.stack);
    bytes_ += sizeof(Entry) + sizeof(Entry*);
    written_ += condition.size() + stacktrace.size();
    // Two limits in one: memory used, and the length of all texts with repeats. A line of 100
    // bytes logged 1000 times is stored once but adds 100000 to written_. Past the limit the whole
    // log goes, this line included, and the caller gets null.
    if (std::max(bytes_, written_) > MaxSize * std::size_t{1048576}) {
        Clear();
        return nullptr;
    }
    // Pointers to entries are kept in several places, so logs_ must not move them as it grows.
    Entry& entry = logs_.emplace_back(line.type, condition, stacktrace, sample);
    const auto [first, isNew] = firsts_.try_emplace(TextsOf(entry), &entry);
    if (isNew) {
        collapsedLogs_.push_back(&entry);
        collapsedTotal_.Add(line.type);
    } else {
        // Only the first entry carries the count of its repeats.
        ++first->second->count;
    }
    total_.Add(line.type);
    // While collapsed, a repeat adds no row of its own.
    if ((isNew || !options_.collapse) && Passes(entry)) currentLog_.push_back(&entry);
    return &entry;
}

void LogBook::Clear() {
    // Points at an entry that is about to go.
    selected = nullptr;
    logs_.clear();
    collapsedLogs_.clear();
    currentLog_.clear();
    firsts_.clear();
    texts_.clear();
    total_ = collapsedTotal_ = {};
    bytes_ = written_ = 0;
}

bool LogBook::Passes(const Entry& entry) const {
    const bool shown = entry.type == LogType::Info      ? options_.showLog
                       : entry.type == LogType::Warning ? options_.showWarning
                                                        : options_.showError;
    return shown && ContainsAnyCase(entry.condition, options_.filterText);
}

void LogBook::Filter() {
    currentLog_.clear();
    auto keep = [this](const Entry& entry) {
        if (Passes(entry)) currentLog_.push_back(&entry);
    };
    if (options_.collapse)
        for (const Entry* entry : collapsedLogs_) keep(*entry);
    else
        std::ranges::for_each(logs_, keep);
}

int LogBook::RowOfSelected() const {
    if (!selected) return -1;
    auto find = [this](const Entry* entry) {
        const auto place = std::ranges::find(currentLog_, entry);
        return place == currentLog_.end() ? -1 : static_cast<int>(place - currentLog_.begin());
    };
    const int row = find(selected);
    // A selected repeat has no row while collapsed, so the row of its first entry is taken; -1 if
    // that is hidden too. The lookup finds a match because Add registers the texts of each entry
    // it keeps.
    return row >= 0 ? row : find(firsts_.at(TextsOf(*selected)));
}

}  // namespace Zantor
