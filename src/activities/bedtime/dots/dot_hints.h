#pragma once
// Hints that point out the next dot, and the path to it.
#include "core/time/timer.h"
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <vector>

namespace Plumo {

// Makes a dot pulse after a while without activity.
class DotHint final : public engine::Component {
public:
    static constexpr float INACTIVE_TIME = 5, PULSE_IN_TIME = 0.5f, PULSE_OUT_TIME = 0.5f;

    DotHint();
    void StartHints() { m_InactiveTimer.Start(); }
    void OnActivity(); // restarts the wait
    void ResetHints(); // stops, with the dot at its normal size

    void OnFrame() override;

private:
    void StartPulseIn();
    void StartPulseOut() { m_PulseOut.Start(); }
    void PulseIn() { Grow(m_PulseIn.Ratio()); }
    void PulseOut() { Grow(1 - m_PulseOut.Ratio()); }
    void Grow(float ratio); // 0: normal size, 1: largest

    static constexpr float PULSE_GROWTH = 0.3f;
    Timer m_InactiveTimer{INACTIVE_TIME}, m_PulseIn{PULSE_IN_TIME}, m_PulseOut{PULSE_OUT_TIME};
};

// Moves its object along a few points, as a finger would, and destroys it after the last. It pauses while the home
// button's dialog is open, because that hides the hand, and the hint is shown only once.
class DragHint final : public engine::Component {
public:
    DragHint();
    void StartDragging(std::vector<engine::Vector3> targets);

    void OnFrame() override;

private:
    void NextTarget();
    void Move();

    Timer m_TravelTime{1.25f}; // of each leg
    std::vector<engine::Vector3> m_TargetPosition;
    size_t m_CurrentIndex = 0; // the end of the current leg
};

} // namespace Plumo
