/*
 * Drives two hints with timers that OnFrame advances. DotHint chains its timers into a loop: the
 * wait ends in a growing pulse, that in a shrinking one, and so on until ResetHints stops all
 * three. DragHint runs one timer per leg and steps to the next point when it ends.
 */
#include "activities/bedtime/dots/dot_hints.h"

#include "engine/objects/scene_object.h"
#include "media/vo_controller.h"

namespace Plumo {

using engine::Vector3;

REGISTER_TYPE(DotHint)
REGISTER_TYPE(DragHint)

DotHint::DotHint() {
    m_InactiveTimer.m_OnDone.Add(this, &DotHint::StartPulseIn);
    m_PulseIn.m_OnUpdate.Add(this, &DotHint::PulseIn);
    m_PulseIn.m_OnDone.Add(this, &DotHint::StartPulseOut);
    m_PulseOut.m_OnUpdate.Add(this, &DotHint::PulseOut);
    m_PulseOut.m_OnDone.Add(this, &DotHint::StartPulseIn);
}

void DotHint::OnFrame() {
    m_InactiveTimer.Update();
    m_PulseIn.Update();
    m_PulseOut.Update();
}

void DotHint::OnActivity() {
    ResetHints();
    m_InactiveTimer.Start();
}

void DotHint::ResetHints() {
    Owner().SetLocalScale(Vector3(1));
    for (Timer* timer : {&m_InactiveTimer, &m_PulseIn, &m_PulseOut}) timer->Stop();
}

void DotHint::StartPulseIn() {
    Grow(0);
    m_PulseIn.Start();
}

// Ratio 0.5 gives a scale of 1 + 0.3 * 0.5 = 1.15, and ratio 1 gives 1.3.
void DotHint::Grow(float ratio) { Owner().SetLocalScale(Vector3(1 + PULSE_GROWTH * ratio)); }

// --- DragHint

DragHint::DragHint() {
    m_TravelTime.m_OnUpdate.Add(this, &DragHint::Move);
    m_TravelTime.m_OnDone.Add(this, &DragHint::NextTarget);
}

void DragHint::OnFrame() {
    if (!VOController::Instance().IsSuspended()) m_TravelTime.Update();
}

void DragHint::StartDragging(std::vector<Vector3> targets) {
    m_TargetPosition = std::move(targets);
    NextTarget();
}

void DragHint::NextTarget() {
    // Three points make two legs: index 0 and 1 start one each, index 2 finds 3 >= 3 and ends the
    // hint. Fewer than two points end it at once.
    if (m_CurrentIndex + 1 >= m_TargetPosition.size()) return engine::Destroy(&Owner());
    ++m_CurrentIndex;
    m_TravelTime.Start();
    Move();
}

void DragHint::Move() {
    Owner().SetPosition(engine::Lerp(m_TargetPosition[m_CurrentIndex - 1], m_TargetPosition[m_CurrentIndex],
                                     m_TravelTime.Ratio()));
}

} // namespace Plumo
