/*
 * Builds log lines, prints them to standard error while the console is on, and hands them to the
 * registered listeners. Formatted messages and caught exceptions are first turned into plain text
 * and then go through Log::Write. The listeners sit in one process-wide list behind a mutex, which
 * is held while the list is copied or changed but not while listeners run.
 */
#include "engine/core/Log.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <vector>

namespace engine {
namespace {

struct Listeners {
    std::mutex mutex;
    std::vector<std::pair<int, std::shared_ptr<Log::Listener>>> list;
    int lastNumber = 0;
};

// Never destroyed: threads may log while the process ends.
Listeners& TheListeners() {
    static auto* listeners = new Listeners;
    return *listeners;
}

std::atomic<bool> console = true;

const char* Mark(LogType type) {
    switch (type) {
        case LogType::Info:
            return "";
        case LogType::Warning:
            return "warning: ";
        case LogType::Error:
            return "error: ";
        case LogType::Exception:
            return "exception: ";
    }
    return "";
}

}  // namespace

void Log::Write(LogType type, std::string text, std::source_location where) {
    std::string_view file = where.file_name();
    // Cuts the path at the last "src/", so "/home/me/src/engine/a.cpp" becomes "src/engine/a.cpp";
    // a path without it stays whole.
    if (auto slash = file.rfind("src/"); slash != std::string_view::npos) file.remove_prefix(slash);
    LogLine line{type, std::move(text), std::string(file) + ":" + std::to_string(where.line())};
    if (console) std::fprintf(stderr, "%s%s\n", Mark(type), line.text.c_str());

    // Listeners run on a copy of the list, unlocked, so that they may log, add and remove.
    auto& listeners = TheListeners();
    std::vector<std::pair<int, std::shared_ptr<Listener>>> copy;
    {
        std::lock_guard lock(listeners.mutex);
        copy = listeners.list;
    }
    // The copied pointers keep a listener alive, so one that is removed meanwhile may still get
    // this line after RemoveListener has returned.
    for (auto& [number, listener] : copy) {
        try {
            (*listener)(line);
        } catch (const std::exception& exception) {
            // Printed directly, since Log::Write would call the same listener again and could
            // recurse without end.
            std::fprintf(stderr, "a log listener threw: %s\n", exception.what());
        }
    }
}

int Log::AddListener(Listener listener) {
    auto& listeners = TheListeners();
    std::lock_guard lock(listeners.mutex);
    // Numbers start at 1 and are not reused, so an old number cannot remove a later listener.
    listeners.list.emplace_back(++listeners.lastNumber, std::make_shared<Listener>(std::move(listener)));
    return listeners.lastNumber;
}

void Log::RemoveListener(int number) {
    auto& listeners = TheListeners();
    std::lock_guard lock(listeners.mutex);
    std::erase_if(listeners.list, [&](auto& entry) { return entry.first == number; });
}

void Log::SetConsole(bool on) {
    console = on;
}

void detail::WriteFormatted(LogType type, const LogFormat& format, const FormatArgument* arguments,
                            std::size_t count) {
    std::string text;
    try {
        text = FormatList(format.text, arguments, count);
    } catch (const FormatError&) {
        text = format.text;
    }
    Log::Write(type, std::move(text), format.where);
}

void LogCurrentException(std::string_view what, std::source_location where) {
    std::string text(what);
    if (!text.empty()) text += ": ";
    try {
        // Rethrows the exception being handled to learn its type; with none being handled this
        // ends the process through std::terminate.
        throw;
    } catch (const std::exception& exception) {
        text += exception.what();
    } catch (...) {
        text += "unknown exception";
    }
    Log::Write(LogType::Exception, std::move(text), where);
}

}  // namespace engine
