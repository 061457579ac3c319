/*
 * Drives coroutines over many frames, one step at a time. Start lists a routine and runs its first
 * step; after that, StepAll asks IsReady whether its wait is over and lets StepOne resume it. A
 * routine that ends or is stopped is only marked at first, and RemoveEnded takes it from the
 * shared list later, so that marking is possible while the list is being walked.
 */
#include "engine/objects/routine.h"

#include "engine/objects/clock.h"
#include "engine/objects/routine_scheduler.h"
#include "engine/objects/runtime.h"

#include <vector>

namespace engine {

// The end is a fixed point in time: made at 10 with 0.5, the wait ends in the first later frame
// whose time is at least 10.5.
Wait Seconds(float game) { return {Wait::eKind::SECONDS, Clock::Now() + game}; }

bool Routine::Step() {
    if (!m_Handle || m_Handle.done()) return false;
    m_Handle.resume();
    // The promise caught the exception inside the coroutine; it is thrown here to the caller of
    // Step, and the exchange makes sure that happens once.
    if (m_Handle.promise().Error) std::rethrow_exception(std::exchange(m_Handle.promise().Error, nullptr));
    return !m_Handle.done();
}

static std::vector<std::shared_ptr<RunningRoutine>> s_Running;

Ref<RunningRoutine> Routines::Start(Component& owner, std::shared_ptr<IRoutine> routine) {
    if (!routine) throw ArgumentNull("routine");
    auto running = std::make_shared<RunningRoutine>();
    running->m_Routine = std::move(routine);
    running->m_Owner = &owner;
    s_Running.push_back(running);
    StepOne(*running);
    return running.get(); // reads as null once the routine has ended and was removed
}

void Routines::StopAll(Component& owner) {
    for (const auto& running : s_Running)
        if (running->m_Owner == &owner) running->Stop();
}

void Routines::StepOne(RunningRoutine& running) {
    static const std::string NO_OWNER;
    const std::string& name = running.m_Owner ? running.m_Owner->Name() : NO_OWNER;
    bool goesOn = false;
    CatchAndLog(name, [&] { goesOn = running.m_Routine->Step(); });
    // An exception leaves goesOn false, so a routine that throws ends like one that has finished.
    if (!goesOn) {
        running.m_HasEnded = true;
        return;
    }
    running.m_Wait = running.m_Routine->Current();
    running.m_WaitingSince = Clock::Frame();
}

bool Routines::IsReady(RunningRoutine& running, bool atEndOfFrame) {
    const Wait& wait = running.m_Wait;
    // Splits the two passes of a frame: waits for its end are looked at only by StepEndOfFrame,
    // the others only by Step.
    if ((wait.Kind == Wait::eKind::END_OF_FRAME) != atEndOfFrame) return false;
    switch (wait.Kind) {
    case Wait::eKind::NEXT_FRAME: return Clock::Frame() > running.m_WaitingSince;
    case Wait::eKind::END_OF_FRAME: return true;
    // The frame is compared as well, so even Seconds(0) lasts until the next frame.
    case Wait::eKind::SECONDS: return Clock::Frame() > running.m_WaitingSince && Clock::Now() >= wait.Until;
    case Wait::eKind::WAITABLE: return !wait.For || !wait.For->IsWaiting();
    }
    return true;
}

void Routines::StepAll(bool atEndOfFrame) {
    const size_t count = s_Running.size(); // routines started meanwhile have had their first step
    for (size_t i = 0; i < count; ++i) {
        // A copy of the pointer, and an index instead of an iterator: the step may start routines,
        // and the growing list may move its elements.
        const std::shared_ptr<RunningRoutine> running = s_Running[i];
        if (!running->m_Owner) running->m_HasEnded = true;
        if (running->m_HasEnded) continue;
        bool ready = true; // if IsWaiting throws, the wait is over
        CatchAndLog("routine", [&] { ready = IsReady(*running, atEndOfFrame); });
        if (ready) StepOne(*running);
    }
    RemoveEnded();
}

void Routines::EndDead() {
    bool hasEnded = false;
    for (const auto& running : s_Running)
        if (!running->m_Owner) hasEnded = running->m_HasEnded = true;
    if (hasEnded) RemoveEnded();
}

void Routines::RemoveEnded() {
    // Destroying a suspended coroutine runs the destructors of its local variables, which may start or stop routines.
    std::vector<std::shared_ptr<RunningRoutine>> ended;
    // The ended ones are destroyed at the closing brace, when the list is whole again.
    std::erase_if(s_Running, [&](auto& running) {
        if (!running->m_HasEnded) return false;
        ended.push_back(std::move(running));
        return true;
    });
}

void Routines::Step() { StepAll(false); }
void Routines::StepEndOfFrame() { StepAll(true); }
void Routines::Clear() {
    // Destructors of local variables may start routines anew, so this goes on until a round leaves
    // the list empty.
    while (!s_Running.empty()) {
        auto running = std::move(s_Running);
        s_Running.clear();
    }
}

} // namespace engine
