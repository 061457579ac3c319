/*
 * Keeps a star's flight in one small state machine, driven by the tween, the frame updates and
 * touches, between two points that the track supplies. The owner calls Initialize and then Begin;
 * without a track Begin does nothing. Afterwards it learns of the outcome as an observer and can
 * ask State() and Track().
 */
#pragma once
// A star that flies along a track. A tap stops it and plays its sleeping clip.
//
// It can be caught between its fading in and its fading out. Its observers are notified of TAPPED or END, once.
#include "core/patterns/observer.h"
#include "presentation/touch/touch_components.h"

#include <memory>
#include <string>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class ShootingStarsTrack final : public engine::Component {
public:
    static void Describe(engine::Type<ShootingStarsTrack>& type);

    engine::Vector3 Start() const { return m_Start->Position(); }
    engine::Vector3 End() const { return m_End->Position(); }
    // The star never sets or clears this mark itself; whoever hands out the tracks has to.
    bool Busy() const { return m_Busy; }
    void SetBusy(bool busy) { m_Busy = busy; }

private:
    engine::Ref<engine::SceneObject> m_Start, m_End;
    bool m_Busy = false;
};

class ShootingStarsStar final : public Subject, public ITouchable {
public:
    // MOVING leads to TAPPED, or through FADING_OUT to END. On a short track FADING_IN can lead
    // straight to FADING_OUT, and the star can't be caught.
    enum class eState { FADING_IN, MOVING, FADING_OUT, TAPPED, END };
    static constexpr const char* STAR_SFX_TAG_BASE = "StarLoop";
    static constexpr const char* STAR_FLYING_SFX = "Tobik_KT_SFX_Activity_ShootingStars_ShootingStarFlying";
    static constexpr const char* STAR_TAPPED_SFX = "Tobik_KT_SFX_Activity_ShootingStars_StarPinned";
    // Each fade covers 100 units, 200 a second for 0.5 s, so a track of 600 units leaves about
    // 400, or 2 s, in which the star can be caught.
    static constexpr float SPEED = 200, FADE_TIME = 0.5f, MOVING_DEPTH = -12;

    static void Describe(engine::Type<ShootingStarsStar>& type);

    eState State() const { return m_CurrentState; }
    ShootingStarsTrack* Track() const { return m_Track.Get(); }
    void Initialize(ShootingStarsTrack* track) { m_Track = track; }
    void Begin();

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void Fly();
    void OnTap();
    void GoToSleep();
    void OnCompletelyFadeIn(engine::SceneObject* faded);
    void OnEnd();
    void StopFlyingSound();

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Medium;
    engine::Ref<engine::ClipPlayer> m_StarAnimation;
    std::string m_StarMovingAnimationName, m_TapAnimationName, m_TapIdleAnimationName;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    engine::Ref<ShootingStarsTrack> m_Track;
    // Seconds of unpaused flight until the fade-out begins.
    float m_TimerBeforeFadingOut = 0;
    eState m_CurrentState = eState::FADING_IN;
    std::string m_LoopSFXTag; // unique to this star
};
ENUM_NAMES(ShootingStarsStar::eState, FADING_IN, MOVING, FADING_OUT, TAPPED, END)

} // namespace Plumo
