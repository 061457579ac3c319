/*
 * Starts the engine, runs its frames and shuts it down. The constructor sets up clock, random
 * numbers, content folders and lifecycle before the load hooks, which may use them; Frame then
 * calls the subsystems and the hooks of each phase in a fixed order; the destructor tears down in
 * stages. The flags are static, which limits the program to one Runtime at a time. Only the queue
 * behind Post is guarded by a mutex.
 */
#include "engine/objects/runtime.h"

#include "engine/objects/clock.h"
#include "engine/objects/lifecycle.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/routine_scheduler.h"

#include <algorithm>
#include <mutex>

namespace engine {

namespace detail {

void LogCaught(std::string_view where) { Log::Exception(where); }

} // namespace detail

namespace {

// s_IsQuitting stays true after the destructor, until the next Runtime is made.
bool s_IsRunning = false, s_IsQuitting = false, s_WantsToQuit = false;
std::mutex s_QueueMutex;
std::vector<std::function<void()>> s_Queue;

// Sorts a copy; hooks of equal order keep the order in which Registered lists them.
template <class Hook> std::vector<const Hook*> Sorted() {
    std::vector<const Hook*> hooks = Registered<Hook>::All();
    std::ranges::stable_sort(hooks, {}, &Hook::Order);
    return hooks;
}

void RunPhase(ePhase phase) {
    // Sorted once, at the first phase that runs: a hook registered later would not be called.
    static const auto hooks = Sorted<detail::FrameHook>();
    for (const detail::FrameHook* hook : hooks)
        if (hook->Phase == phase) CatchAndLog("frame", hook->Function);
}

void RunQueue() {
    static std::vector<std::function<void()>> running;
    {
        const std::scoped_lock lock(s_QueueMutex);
        // The functions run after the lock is released, so they may call Post themselves without a
        // deadlock; what they post waits for the next frame.
        running.swap(s_Queue);
    }
    for (const auto& function : running) CatchAndLog("main thread's queue", function);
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
    for (const auto* hook : Sorted<detail::LoadHook>()) CatchAndLog("load hook", hook->Function);
}

Runtime::~Runtime() {
    s_IsQuitting = true;
    // Comes first, while the components still exist. The flag is unused here, but ForEachCreated
    // passes one.
    Lifecycle::ForEachCreated([](Component& component, bool) { component.OnQuit(); }, true);
    Lifecycle::End();
    Routines::Clear();
    for (const auto* hook : Registered<detail::ResetHook>::All()) CatchAndLog("reset hook", hook->Function);
    for (const auto* state : Registered<detail::RuntimeScopedState>::All())
        CatchAndLog("RuntimeScoped state", [&] { state->Reset(); });
    {
        const std::scoped_lock lock(s_QueueMutex);
        // Functions posted but not yet run are dropped, so they can't reach the next runtime.
        s_Queue.clear();
    }
    s_IsRunning = false;
}

void Runtime::Frame() {
    // Comes first, so that everything in the frame sees the same frame number.
    Clock::NextFrame();
    RunQueue();
    Scenes::RunLoads();
    RunPhase(ePhase::INPUT);
    Lifecycle::CallOnStart();
    Scenes::FinishLoads();
    Lifecycle::CallOnFrame();
    Routines::Step();
    RunPhase(ePhase::TWEENS);
    RunPhase(ePhase::CLIPS);
    RunPhase(ePhase::OVERLAPS);
    Lifecycle::CallOnStart();
    Lifecycle::CallOnLateFrame();
    Lifecycle::DestroyQueued();
    RunPhase(ePhase::LAYOUT);
    RunPhase(ePhase::DRAW);
    Routines::StepEndOfFrame();
    RunPhase(ePhase::END);
    Scenes::RemoveFinishedLoads();
}

void Runtime::Frames(int count) {
    while (count-- > 0) Frame();
}

void Runtime::RunFor(double seconds) {
    // The small tolerance absorbs rounding: ten steps of 0.1 add up to slightly less than 1, and
    // without it an eleventh frame would run.
    const double end = Clock::Now() + seconds;
    while (Clock::Now() < end - 1e-9) Frame();
}

void Runtime::Pause(bool paused) {
    if (!paused) Clock::SkipBackground();
    Lifecycle::ForEachCreated([](Component& component, bool flag) { component.OnPause(flag); }, paused);
}

void Runtime::Focus(bool focused) {
    Lifecycle::ForEachCreated([](Component& component, bool flag) { component.OnFocus(flag); }, focused);
}

bool Runtime::IsRunning() { return s_IsRunning; }
bool Runtime::IsQuitting() { return s_IsQuitting; }
// Only sets a flag; frames go on until the host asks WantsToQuit and stops.
void Runtime::Quit() { s_WantsToQuit = true; }
bool Runtime::WantsToQuit() { return s_WantsToQuit; }

} // namespace engine
