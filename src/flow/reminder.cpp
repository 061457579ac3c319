#include "flow/reminder.h"

#include "media/vo_controller.h"
#include "presentation/animation/pulse_hint.h"

#include <algorithm>

namespace Plumo {

Reminder::Reminder(const sRule& rule)
    : m_Rule(rule)
    , m_Timer(rule.Seconds) {
    m_Timer.SetHandlingPauseManager(rule.PausesWithGame);
    m_Timer.m_OnDone.Add(this, &Reminder::Remind);
}

void Reminder::Start() { Start(m_Rule.Seconds); }
void Reminder::Start(float seconds) {
    m_IsStarted = true;
    m_Timer.Start(seconds);
}

void Reminder::Touched(bool isHeld) {
    StopPulse();
    if (!m_IsStarted) return;
    if (isHeld)
        m_Timer.Stop();
    else
        m_Timer.Start(m_Rule.Seconds);
}

void Reminder::Stop() {
    m_IsStarted = false;
    m_Timer.Stop();
    StopPulse();
}

void Reminder::Update() { m_Timer.Update(); }

void Reminder::Pulse(PulseHint* hint) {
    StopPulse();
    m_Pulse = hint;
}

void Reminder::StopPulse() {
    if (m_Pulse) m_Pulse->StopHint();
}

// Restarts the timer when the line is really played: a line that was queued for long would otherwise be
// repeated right after it.
void Reminder::Say(const sVOLine& line) {
    m_Rule.Lines = Line(line);
    Start();
    sVOInfo said(line);
    said.m_OnQueuedVOPlayed = {this, [this](const std::string&) {
                                   if (m_IsStarted) Start();
                               }};
    VOController::Instance().PlayVO(said);
}

void Reminder::Remind() {
    VOController& voice = VOController::Instance();
    const bool isLineDue = !m_Rule.Lines.empty() && m_Count % m_Rule.Every == m_Rule.First - 1;
    const auto isPlaying = [&](const sVOLine& line) { return voice.IsPlaying(line.Path); };
    // A reminder that doesn't repeat waits for other voice lines: its only line would be dropped.
    const bool mustWait =
        isLineDue && !m_Rule.Repeats && !voice.CanPlayVO() && std::ranges::none_of(m_Rule.Lines, isPlaying);
    if (mustWait || voice.IsSuspended()) {
        m_Timer.Start(0.5f);
        return;
    }
    m_IsStarted = !m_Rule.OncePerGame;
    if (m_Rule.Repeats) m_Timer.Start(m_Rule.Seconds);
    m_OnRemind();
    if (m_Pulse) m_Pulse->StartHint(0);
    ++m_Count;
    if (isLineDue) voice.PlayShuffledVO(m_Rule.Lines);
}

} // namespace Plumo
