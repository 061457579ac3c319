#pragma once
// The log of the framework's modules, with tags that name the source ("CloudSaving"; several are separated by space,
// comma or semicolon). Everything goes to the engine's log. Added loggers get the tags, too. Nothing is filtered by
// tags.
//
//     Dorizuv::Log("SaveManager", "Saved.");
//     Dorizuv::LogWarningFormat("JSONFile", "Missing configuration \"{0}\".", key);
#include "core/texts/text.h"
#include "engine/objects/event.h"

#include <exception>
#include <string>
#include <string_view>
#include <vector>

namespace Plumo {

class Dorizuv {
public:
    static constexpr std::string_view DEFAULT_TAG = "DEFAULT";

    // Called with tags, message and call stack, on the thread that logs. A logger that is added twice is called once.
    // Any thread may add and remove loggers.
    using DorizuvLog =
        engine::Callback<const std::vector<std::string>&, const std::string&, const std::string&>;
    static void AddLogger(DorizuvLog logger);
    static void RemoveLogger(const DorizuvLog& logger);

    static void Log(std::string_view message) { Log(DEFAULT_TAG, message); }
    static void Log(std::string_view tags, std::string_view message);
    static void LogWarning(std::string_view message) { LogWarning(DEFAULT_TAG, message); }
    static void LogWarning(std::string_view tags, std::string_view message);
    static void LogError(std::string_view message) { LogError(DEFAULT_TAG, message); }
    static void LogError(std::string_view tags, std::string_view message);
    static void LogException(std::string_view message) { LogException(DEFAULT_TAG, message); }
    static void LogException(std::string_view tags, std::string_view message);
    static void LogException(const std::exception& exception) { LogException(DEFAULT_TAG, exception); }
    static void LogException(std::string_view tags, const std::exception& exception);

    template <class... Values>
    static void LogFormat(std::string_view tags, std::string_view format, const Values&... values) {
        Log(tags, Format(format, values...));
    }
    template <class... Values>
    static void LogWarningFormat(std::string_view tags, std::string_view format, const Values&... values) {
        LogWarning(tags, Format(format, values...));
    }
    template <class... Values>
    static void LogErrorFormat(std::string_view tags, std::string_view format, const Values&... values) {
        LogError(tags, Format(format, values...));
    }
    template <class... Values>
    static void LogExceptionFormat(std::string_view tags, std::string_view format, const Values&... values) {
        LogException(tags, Format(format, values...));
    }
};

} // namespace Plumo
