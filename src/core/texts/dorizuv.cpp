#include "core/texts/dorizuv.h"

#include "engine/objects/log.h"
#include "engine/objects/runtime.h"

#include <atomic>
#include <cstdlib>
#include <execinfo.h>
#include <mutex>

namespace Plumo {

namespace {

std::mutex s_Mutex;
std::vector<Dorizuv::DorizuvLog> s_Loggers;
std::atomic<bool> s_HasLoggers = false;

std::string CallStack() {
    void* frames[64];
    const int count = backtrace(frames, 64);
    char** names = backtrace_symbols(frames, count);
    std::string text;
    for (int i = 2; names && i < count; ++i) text.append(names[i]).append("\n"); // without the logger itself
    std::free(names);
    return text;
}

std::vector<std::string> SplitTags(std::string_view tags) {
    std::vector<std::string> list;
    while (!tags.empty()) {
        const size_t end = std::min(tags.find_first_of(" ,;"), tags.size());
        const std::string_view tag = Trimmed(tags.substr(0, end));
        if (!tag.empty()) list.emplace_back(tag);
        tags.remove_prefix(std::min(end + 1, tags.size()));
    }
    return list;
}

void Write(engine::eLogLevel level, std::string_view tags, std::string_view message) {
    const std::string stack = s_HasLoggers ? CallStack() : std::string();
    engine::Log::Write(level, message);
    if (!s_HasLoggers) return;
    std::unique_lock lock(s_Mutex);
    const auto loggers = s_Loggers;
    lock.unlock();
    for (const auto& logger : loggers)
        if (logger.IsAlive()) logger(SplitTags(tags), std::string(message), stack);
}

void ForgetLoggers() {
    const std::scoped_lock lock(s_Mutex);
    s_Loggers.clear();
    s_HasLoggers = false;
}
RESET_HOOK(ForgetLoggers)

} // namespace

void Dorizuv::Log(std::string_view tags, std::string_view message) {
    Write(engine::eLogLevel::INFO, tags, message);
}

void Dorizuv::LogWarning(std::string_view tags, std::string_view message) {
    Write(engine::eLogLevel::WARNING, tags, message);
}

void Dorizuv::LogError(std::string_view tags, std::string_view message) {
    Write(engine::eLogLevel::ERROR, tags, message);
}

void Dorizuv::LogException(std::string_view tags, std::string_view message) {
    Write(engine::eLogLevel::EXCEPTION, tags, message);
}

void Dorizuv::LogException(std::string_view tags, const std::exception& exception) {
    Write(engine::eLogLevel::EXCEPTION, tags, exception.what());
}

void Dorizuv::AddLogger(DorizuvLog logger) {
    const std::scoped_lock lock(s_Mutex);
    std::erase(s_Loggers, logger);
    s_Loggers.push_back(std::move(logger));
    s_HasLoggers = true;
}

void Dorizuv::RemoveLogger(const DorizuvLog& logger) {
    const std::scoped_lock lock(s_Mutex);
    std::erase(s_Loggers, logger);
    s_HasLoggers = !s_Loggers.empty();
}

} // namespace Plumo
