/*
 * Counts down by one frame's time per Update, then calls either m_OnUpdate or, at the end,
 * m_OnDone and m_OnTimerDone.
 */
#include "core/time/timer.h"

#include "core/time/pause_manager.h"
#include "engine/objects/clock.h"

#include <algorithm>

namespace Plumo {

Timer::Timer(float time, bool useUnscaledTime)
    : m_StartTime(time)
    , m_TimeLeft(time)
    , m_UseUnscaledTime(useUnscaledTime) {}

float Timer::Ratio() const {
    // A timer without duration counts as complete, which avoids dividing by zero. With 2 of 5
    // seconds left the ratio is 0.6.
    return m_StartTime == 0 ? 1 : std::clamp(1 - m_TimeLeft / m_StartTime, 0.0f, 1.0f);
}

float Timer::DeltaTime() const {
    return m_UseUnscaledTime ? engine::Clock::UnscaledDelta() : engine::Clock::Delta();
}

void Timer::Start() {
    Reset();
    m_IsStarted = true;
}

void Timer::Start(float time) {
    m_StartTime = time;
    Start();
}

void Timer::Stop() {
    m_IsStarted = m_IsDone = false;
    m_TimeLeft = m_StartTime;
}

void Timer::Resume() {
    m_IsPaused = false;
    if (!m_IsStarted) Start();
}

void Timer::Reset() {
    m_TimeLeft = m_StartTime;
    m_DoneTimeOver = 0;
    m_IsStarted = m_IsPaused = m_IsDone = false;
}

void Timer::Update() {
    if (!m_IsStarted || m_IsPaused) return;
    if (m_IsHandlingPauseManager && PauseManager::Instance().IsPaused()) return;

    m_TimeLeft -= DeltaTime();
    if (m_TimeLeft > 0) {
        m_OnUpdate();
        return;
    }
    // With 0.01 left and a frame of 0.03, the overshoot is 0.02. The state is final before the
    // callbacks run, so a Start inside them isn't overwritten.
    m_DoneTimeOver = -m_TimeLeft;
    m_TimeLeft = 0;
    m_IsStarted = false;
    m_IsDone = true;

    const engine::Ref<Timer> self(this); // m_OnDone may destroy the timer
    m_OnDone();
    if (self) m_OnTimerDone(*this);
}

} // namespace Plumo
