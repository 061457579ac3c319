#pragma once
// The ring on the string of a musical toy. It can only be pulled down. Released in the target zone it stays there, and the
// toy wakes up.
#include "core/time/timer.h"
#include "presentation/touch/draggable_item.h"

#include <string>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class PulseHint;

class ToyString final : public DraggableItem {
public:
    static constexpr float DEPTH_INTERACTION = -0.05f, DELAY_HINT = 0.75f;
    static constexpr const char* STRING_PULL_ANIMATION_NAME = "StringPull";

    static void Describe(engine::Type<ToyString>& type);
    ToyString();

    const std::string& MusicClipPath() const { return m_MusicClipPath; } // below "Audio/Music/"
    bool IsLocked() const { return m_IsLocked; }
    void SetTargetZone(engine::Collider2D* zone) { m_TargetZone = zone; }
    engine::Collider2D* TargetZone() const { return m_TargetZone.Get(); }
    float DragZDepth() const override { return DEPTH_INTERACTION; }

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnStart() override;
    void OnFrame() override;

protected:
    void OnItemDropInsideZone() override;
    void OnItemDropOutsideZone() override;

private:
    void PullToy();
    void DelayedHint();
    void PlayPullSound();

    float m_LowestPossibleY = 0, m_HighestPossibleY = 0; // in the world
    std::string m_MusicClipPath;
    engine::Ref<engine::ClipPlayer> m_ToyAnimation;
    engine::Ref<PulseHint> m_PulseHint;
    Timer m_Delay{DELAY_HINT};
    bool m_IsLocked = false;
    std::string m_PullSound;                                 // the last one
    engine::Vector3 m_InitalPosition{0}, m_MovingPositon{0}; // where it rests, and where it last made a sound
};

// A part of the stave that can be pulled. It only plays an animation.
class AimlessStaveWaver final : public DraggableItem {
public:
    static constexpr const char* STAVE_WAVING_ANIMATION_NAME = "StaveWaving";
    static void Describe(engine::Type<AimlessStaveWaver>& type);

protected:
    void OnItemDropInsideZone() override;

private:
    engine::Ref<engine::ClipPlayer> m_StaveAnimation;
};

} // namespace Plumo
