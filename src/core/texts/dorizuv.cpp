/*
 * Passes each message to the engine's log and then, if there are any loggers, to them with the
 * separated tags and a call stack. The public functions choose a level and meet in Write. A mutex
 * guards the list of loggers, while an atomic flag tells without locking whether it's worth
 * looking at.
 */
#include "core/texts/dorizuv.h"

#include "engine/objects/log.h"
#include "engine/objects/runtime.h"

#include <atomic>
#include <cstdio>
#include <dlfcn.h>
#include <mutex>
#include <unwind.h>

namespace Plumo {

namespace {

std::mutex s_Mutex;
std::vector<Dorizuv::DorizuvLog> s_Loggers;
// Changed only under s_Mutex, together with the list, but read without it, so that logging stays
// cheap while nobody listens.
std::atomic<bool> s_HasLoggers = false;

// The return addresses, the innermost first. Phones before Android 13 have no backtrace.
std::string CallStack() {
    std::string text;
    const auto add = [](_Unwind_Context* frame, void* text) {
        const uintptr_t address = _Unwind_GetIP(frame);
        Dl_info file;
        // An address outside any loaded file is left out, and the walk goes on to the next frame.
        if (!dladdr(reinterpret_cast<void*>(address), &file)) return _URC_NO_REASON;
        char offset[32];
        // Offsets from the load address stay the same when a library is loaded elsewhere: 0x7005a0
        // in a file at 0x700000 gives "+0x5a0".
        std::snprintf(offset, sizeof(offset), "+0x%zx\n", size_t(address - uintptr_t(file.dli_fbase)));
        static_cast<std::string*>(text)->append(file.dli_fname).append(offset);
        return _URC_NO_REASON;
    };
    _Unwind_Backtrace(add, &text);
    return text;
}

void Write(engine::eLogLevel level, std::string_view tags, std::string_view message) {
    engine::Log::Write(level, message);
    if (!s_HasLoggers) return;
    std::vector<std::string> list;
    for (const std::string_view tag : Split(tags, " ,;"))
        if (!Trimmed(tag).empty()) list.emplace_back(Trimmed(tag));
    std::unique_lock lock(s_Mutex);
    // Loggers run on a copy, without the lock, as one that logs or removes itself would otherwise
    // lock s_Mutex twice. One removed meanwhile may still be called.
    const auto loggers = s_Loggers;
    lock.unlock();
    for (const auto& logger : loggers)
        if (logger.IsAlive()) logger(list, std::string(message), CallStack());
}

void ClearLoggers() {
    const std::scoped_lock lock(s_Mutex);
    s_Loggers.clear();
    s_HasLoggers = false;
}
RESET_HOOK(ClearLoggers)

} // namespace

void Dorizuv::AddLogger(DorizuvLog logger) {
    const std::scoped_lock lock(s_Mutex);
    // Erasing first keeps each logger single; adding it again moves it to the end.
    std::erase(s_Loggers, logger);
    s_Loggers.push_back(std::move(logger));
    s_HasLoggers = true;
}

void Dorizuv::RemoveLogger(const DorizuvLog& logger) {
    const std::scoped_lock lock(s_Mutex);
    std::erase(s_Loggers, logger);
    s_HasLoggers = !s_Loggers.empty();
}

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
    LogException(tags, exception.what());
}

} // namespace Plumo
