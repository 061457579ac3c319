#pragma once
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <string>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

// Makes its object pulse repeatedly, to draw attention to it when the child has done nothing for a while.
class PulseHint : public engine::Component {
public:
    static void Describe(engine::Type<PulseHint>& type);
    void StartHint(float delay);
    virtual void StopHint(); // puts the object back as it was
    bool IsStarted() const { return !m_Stopped; }
    void SetInactivityDelay(float seconds) { m_InactivityDelay = seconds; } // from one pulse to the next
    float Length() const;                                                   // of a pulse; 0 without a clip
    void OnFrame() override;

protected:
    virtual void StartAnimation();

private:
    void HideClip();

    engine::Ref<engine::ClipPlayer> m_HintAnimation;
    std::string m_HintAnimationName;
    float m_InactivityDelay = 5;
    float m_Timer = 0;
    bool m_HintPlaying = false, m_Stopped = true;
    engine::Vector3 m_InitialPosition{0}, m_InitialScale{1}, m_InitialAngles{0};
};

// For a hand that shows what to do: hides it while the home button's dialog is open.
class HintHand final : public engine::Component {
public:
    static void Describe(engine::Type<HintHand>& type);
    void OnLateFrame() override;
};

} // namespace Plumo
