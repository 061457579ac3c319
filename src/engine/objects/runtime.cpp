#include "engine/objects/runtime.h"

#include "engine/objects/clock.h"
#include "engine/objects/lifecycle.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/routines.h"

#include <algorithm>
#include <mutex>

namespace engine {

namespace detail {

Hook *g_LoadHooks = nullptr, *g_ResetHooks = nullptr, *g_PhaseHooks = nullptr;

Hook::Hook(Hook*& list, int order, void (*function)())
    : Order(order)
    , Function(function)
    , Next(list) {
    list = this;
}

void LogCaught(std::string_view where) { Log::Exception(where); }

} // namespace detail

namespace {

bool s_IsRunning = false, s_IsQuitting = false, s_WantsToQuit = false;
std::mutex s_QueueMutex;
std::vector<std::function<void()>> s_Queue;

std::vector<detail::Hook*> Sorted(detail::Hook* list) {
    std::vector<detail::Hook*> hooks;
    for (; list; list = list->Next) hooks.push_back(list);
    std::reverse(hooks.begin(), hooks.end()); // in the order of the program, as far as it has one
    std::stable_sort(hooks.begin(), hooks.end(), [](auto* a, auto* b) { return a->Order < b->Order; });
    return hooks;
}

void RunPhase(ePhase phase) {
    static const std::vector<detail::Hook*> hooks = Sorted(detail::g_PhaseHooks);
    for (const detail::Hook* hook : hooks)
        if (hook->Order == int(phase)) Guarded("frame", hook->Function);
}

void RunQueue() {
    static std::vector<std::function<void()>> running;
    {
        const std::scoped_lock lock(s_QueueMutex);
        running.swap(s_Queue);
    }
    for (const auto& function : running) Guarded("main thread's queue", function);
    running.clear();
}

} // namespace

void Post(std::function<void()> function) {
    const std::scoped_lock lock(s_QueueMutex);
    s_Queue.push_back(std::move(function));
}

Runtime::Runtime(RuntimeOptions options) {
    if (s_IsRunning) throw InvalidOperation("one engine runs at a time");
    s_IsRunning = true;
    s_IsQuitting = s_WantsToQuit = false;
    Clock::Begin(options.IsVirtual, options.Utc);
    Random::Seed(options.Seed);
    Resources::SetFolders(std::move(options.Content));
    Lifecycle::Begin();
    for (const detail::Hook* hook : Sorted(detail::g_LoadHooks)) Guarded("load hook", hook->Function);
}

Runtime::~Runtime() {
    s_IsQuitting = true;
    Lifecycle::Tell([](Component& component, bool) { component.OnQuit(); }, true);
    Lifecycle::End();
    Routines::Clear();
    for (const detail::Hook* hook : Sorted(detail::g_ResetHooks)) Guarded("reset hook", hook->Function);
    {
        const std::scoped_lock lock(s_QueueMutex);
        s_Queue.clear();
    }
    s_IsRunning = false;
}

void Runtime::Frame() {
    Clock::NextFrame();
    RunQueue();
    Scenes::StepLoads();
    RunPhase(ePhase::INPUT);
    Lifecycle::Starts();
    Scenes::FinishLoads();
    Lifecycle::Frames();
    Routines::Step();
    RunPhase(ePhase::TWEENS);
    RunPhase(ePhase::CLIPS);
    RunPhase(ePhase::CONTACTS);
    Lifecycle::Starts();
    Lifecycle::LateFrames();
    Lifecycle::Destructions();
    RunPhase(ePhase::LAYOUT);
    RunPhase(ePhase::DRAW);
    Routines::StepEndOfFrame();
    RunPhase(ePhase::END);
    Scenes::ForgetLoads();
}

void Runtime::Frames(int count) {
    while (count-- > 0) Frame();
}

void Runtime::RunFor(double seconds) {
    const double end = Clock::Now() + seconds;
    while (Clock::Now() < end - 1e-9) Frame();
}

void Runtime::Pause(bool paused) {
    if (!paused) Clock::SkipBackground();
    Lifecycle::Tell([](Component& component, bool flag) { component.OnPause(flag); }, paused);
}

void Runtime::Focus(bool focused) {
    Lifecycle::Tell([](Component& component, bool flag) { component.OnFocus(flag); }, focused);
}

bool Runtime::IsRunning() { return s_IsRunning; }
bool Runtime::IsQuitting() { return s_IsQuitting; }
void Runtime::Quit() { s_WantsToQuit = true; }
bool Runtime::WantsToQuit() { return s_WantsToQuit; }

} // namespace engine
