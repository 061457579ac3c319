#pragma once
// The engine's log. Rehearsals and tests read it through a listener.
#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

enum class eLogLevel { INFO, WARNING, ERROR, EXCEPTION };

class Log {
public:
    static void Info(std::string_view text) { Write(eLogLevel::INFO, text); }
    static void Warning(std::string_view text) { Write(eLogLevel::WARNING, text); }
    static void Error(std::string_view text) { Write(eLogLevel::ERROR, text); }
    // The exception that is being handled, with where it happened.
    static void Exception(std::string_view where);
    static void Write(eLogLevel level, std::string_view text);
    static std::string_view Prefix(eLogLevel level); // "warning: "; empty for INFO
    // Logs each text only once while the program runs, such as a missing sound device.
    static void Once(eLogLevel level, const std::string& text);

    // Replaces the listener; null prints to the standard streams. Returns the earlier one. Called on any thread, one call
    // at a time; what it logs itself is printed.
    using Listener = std::function<void(eLogLevel, std::string_view)>;
    static Listener SetListener(Listener listener);
};

} // namespace engine
