#pragma once
// The drops that tools leave on a body: soap bubbles, which end when foam, wind or their tool removes them, and water drops,
// which fall off when wind or their tool removes them. A tool creates them, is notified of their end and destroys them.
#include "presentation/animation/cycle_animation.h"

namespace engine {
class Clip;
}

namespace Plumo {

// Markers for the effects whose colliders dirt and drops react to. Those colliders are triggers.
class GroomingActivityHairdryerWind : public SpriteCycleAnimation {
public:
    static void Describe(engine::Type<GroomingActivityHairdryerWind>& type) {
        type.Inherits<SpriteCycleAnimation>();
    }
};
class GroomingActivityShowerFoam : public SpriteCycleAnimation {
public:
    static void Describe(engine::Type<GroomingActivityShowerFoam>& type) {
        type.Inherits<SpriteCycleAnimation>();
    }
};

// --- Soap bubbles, over a clip player or over an animated sprite

class GroomingActivityShampooBubbleCurve : public CurveCycleAnimation {
public:
    static void Describe(engine::Type<GroomingActivityShampooBubbleCurve>& type) {
        type.Inherits<CurveCycleAnimation>();
    }
    void OnOverlap(engine::Collider& other) override;
};

class GroomingActivityShampooBubbleSprite : public SpriteCycleAnimation {
public:
    static void Describe(engine::Type<GroomingActivityShampooBubbleSprite>& type) {
        type.Inherits<SpriteCycleAnimation>();
    }
    void OnOverlap(engine::Collider& other) override;
};

// --- Water drops

class GroomingActivityShowerWaterDropAnimation;

class GroomingActivityShowerWaterDrop : public BaseAnimation {
public:
    static void Describe(engine::Type<GroomingActivityShowerWaterDrop>& type);
    void Play() override {} // it shows its idle clip
    void Stop() override;
    virtual void ResetDrop() {} // once a frame
    void OnOverlap(engine::Collider& other) override;

protected:
    engine::Ref<GroomingActivityShowerWaterDropAnimation> m_Animation;
};

// Plays the drop's clips, and notifies the drop's observers when the fall has ended.
class GroomingActivityShowerWaterDropAnimation : public engine::Component {
public:
    static void Describe(engine::Type<GroomingActivityShowerWaterDropAnimation>& type);
    void Play();             // the fall
    void Stop();             // ends at once
    void OnAnimationEnded(); // the drop's observers are notified
    void OnStart() override;
    void OnFrame() override;

private:
    engine::Ref<GroomingActivityShowerWaterDrop> m_WaterDrop;
    std::string m_IdleAnimationName = "idle", m_DropAnimationName = "play";
    std::string m_CurrentAnimation; // empty when no observer waits for its end
};

} // namespace Plumo
