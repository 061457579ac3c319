#pragma once
// Decorative props: they react to touches with clips and sounds, and nothing in the game depends on them.
#include "engine/animation/clip_player.h"
#include "engine/objects/component.h"
#include "media/sound_clip.h"
#include "presentation/touch/touch_components.h"

#include <memory>
#include <string>

namespace Plumo {

class AimlessInteractions : public engine::Component, public ITouchable {
public:
    static void Describe(engine::Type<AimlessInteractions>& type);

    void OnCreate() override;
    bool OnTouchBegan(const TouchEvent&) override { return true; }

protected:
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Lowest;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
};

// Plays an idle clip. Pressed, it plays a start clip and then a looping one; released, it plays its tap clip
// and returns to the idle clip.
class TappableAimelessInteractions : public AimlessInteractions {
public:
    static constexpr const char* LOOPABLE_SFX_TAG = "Aimless_loop_sfx_tag";

    static void Describe(engine::Type<TappableAimelessInteractions>& type);

    void OnStart() override;
    void OnFrame() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

protected:
    // False, and nothing happens, when there is no such clip or it plays already.
    virtual bool PlayAnimation(const std::string& name, engine::eWrap wrap, bool queue);

    engine::Ref<engine::ClipPlayer> m_Animation;
    std::string m_TapAnimationName, m_IdleAnimationName, m_DownStartAnimationName, m_DownAnimationName;
    float m_Delay = 0; // of the tapped sound, in seconds
    std::string m_NextdleAnimationName;
    SoundClip m_TappedSFX, m_LoopedSFX, m_EndSFX;
    bool m_IsItemUsed = false; // from press to release
};

// Has two idle clips, and switches between them with every tap.
class ToggleTappableAimelessInteractions : public TappableAimelessInteractions {
public:
    static void Describe(engine::Type<ToggleTappableAimelessInteractions>& type);
    void OnStart() override;

protected:
    bool PlayAnimation(const std::string& name, engine::eWrap wrap, bool queue) override;

private:
    bool IsAlternate() const { return m_NextdleAnimationName == m_IdleAnimationName; }

    std::string m_AlternateIdleAnimationName;
    // The same prop in the activity's previous scene; may be missing.
    engine::Ref<ToggleTappableAimelessInteractions> m_PreviousProp;
};

// Giggles with every clip except the first idle one.
class CustomTappableAimlessInteration : public TappableAimelessInteractions {
public:
    void OnStart() override;

protected:
    bool PlayAnimation(const std::string& name, engine::eWrap wrap, bool queue) override;

private:
    bool m_IsAwake = false;
};

} // namespace Plumo
