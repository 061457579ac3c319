/*
 * Sends each message to the installed listener or, without one, to stdout or stderr. Write does
 * this under one lock, so messages from several threads come out one at a time. The lock is
 * recursive because a listener may log or replace itself while Write still holds it.
 */
#include "engine/objects/log.h"

#include <cstdio>
#include <mutex>
#include <set>

namespace engine {

static std::recursive_mutex s_Mutex;
static Log::Listener s_Listener;
static bool s_IsListening = false; // the listener is being called, on the thread that has the lock

std::string_view Log::Prefix(eLogLevel level) {
    static constexpr std::string_view PREFIXES[] = {"", "warning: ", "error: ", "exception: "};
    return PREFIXES[int(level)];
}

void Log::Write(eLogLevel level, std::string_view text) {
    const std::scoped_lock lock(s_Mutex);
    if (s_Listener && !s_IsListening) {
        const struct Listening {
            Listening() { s_IsListening = true; }
            ~Listening() { s_IsListening = false; }
        } listening;
        const Listener listener = s_Listener; // it may replace itself
        return listener(level, text);
    }
    std::FILE* stream = level == eLogLevel::INFO ? stdout : stderr;
    std::fprintf(stream, "%s%.*s\n", Prefix(level).data(), int(text.size()), text.data());
    std::fflush(stream);
}

// Call it only inside a catch block: the bare throw raises the current exception again to find its
// type, and with none in flight it ends the program.
void Log::Exception(std::string_view where) {
    std::string text(where);
    try {
        throw;
    } catch (const std::exception& error) {
        text += (text.empty() ? "" : ": ") + std::string(error.what());
    } catch (...) {
        text += ": an exception of unknown kind";
    }
    Write(eLogLevel::EXCEPTION, text);
}

void Log::Once(eLogLevel level, const std::string& text) {
    static std::set<std::string> logged;
    static std::mutex mutex;
    {
        // Released before Write, so that a listener which calls Once doesn't lock this plain mutex
        // a second time.
        const std::scoped_lock lock(mutex);
        if (!logged.insert(text).second) return;
    }
    Write(level, text);
}

Log::Listener Log::SetListener(Listener listener) {
    const std::scoped_lock lock(s_Mutex);
    std::swap(s_Listener, listener);
    return listener;
}

} // namespace engine
