// The app's log. Any thread may write; every listener runs on the writing thread and may log itself.
#pragma once
#include <exception>
#include <functional>
#include <source_location>
#include <string>
#include <string_view>

#include "engine/core/Format.h"

namespace engine {

enum class LogType { Info, Warning, Error, Exception };

struct LogLine {
    LogType type;
    std::string text;
    std::string stack;  // "file:line" of the writer
};

class Log {
public:
    using Listener = std::function<void(const LogLine&)>;

    static void Write(LogType type, std::string text,
                      std::source_location where = std::source_location::current());

    // The number given back removes the listener again.
    static int AddListener(Listener listener);
    static void RemoveListener(int number);

    // Whether lines also go to standard error; tests that expect errors turn it off.
    static void SetConsole(bool on);
};

// A format text that remembers where it was written.
struct LogFormat {
    std::string_view text;
    std::source_location where;
    template <class Text>
        requires std::convertible_to<const Text&, std::string_view>
    LogFormat(const Text& text, std::source_location where = std::source_location::current())
        : text(text), where(where) {}
};

namespace detail {
// A log line never throws: a bad format is written as it stands.
void WriteFormatted(LogType type, const LogFormat& format, const FormatArgument* arguments,
                    std::size_t count);

template <class... Arguments>
void WriteLog(LogType type, const LogFormat& format, const Arguments&... arguments) {
    if constexpr (sizeof...(Arguments) == 0) {
        Log::Write(type, std::string(format.text), format.where);
    } else {
        const FormatArgument list[] = {FormatArgument(arguments)...};
        WriteFormatted(type, format, list, sizeof...(Arguments));
    }
}
}  // namespace detail

// Without arguments the text is written as it stands, braces and all.
template <class... Arguments>
void LogInfo(LogFormat format, const Arguments&... arguments) {
    detail::WriteLog(LogType::Info, format, arguments...);
}
template <class... Arguments>
void LogWarning(LogFormat format, const Arguments&... arguments) {
    detail::WriteLog(LogType::Warning, format, arguments...);
}
template <class... Arguments>
void LogError(LogFormat format, const Arguments&... arguments) {
    detail::WriteLog(LogType::Error, format, arguments...);
}

// Writes the exception that is being handled: call it inside a catch block.
void LogCurrentException(std::string_view what = {},
                         std::source_location where = std::source_location::current());

// Runs a callback at the engine's border: what it throws is logged, and the frame goes on.
template <class Callback>
bool Guarded(std::string_view what, Callback&& callback,
             std::source_location where = std::source_location::current()) {
    try {
        callback();
        return true;
    } catch (...) {
        LogCurrentException(what, where);
        return false;
    }
}

}  // namespace engine
