#pragma once
// Plays a clip while a finger rests on the object, such as a cup that is emptied. The clip pauses when the finger is lifted,
// and resumes with the next touch. Observers are notified when it has ended.
#include "core/patterns/observer.h"
#include "media/sound_clip.h"
#include "presentation/touch/touch_components.h"

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class FingerDownAnimation final : public Subject, public ITouchable {
public:
    static constexpr const char* LIQUID_TAG = "LiquidFoodLoop";
    static constexpr float RESET_TIME = 5;  // seconds until it rewinds by itself
    static constexpr float RESET_SPEED = 2; // then

    static void Describe(engine::Type<FingerDownAnimation>& type);

    void Enable() { m_IsEnabled = true; }
    void Disable() { m_IsEnabled = false; }
    void Reset(); // rewinds to the beginning
    bool AcceptsTouches() const { return m_IsEnabled && !m_IsComplete; }
    bool IsPlaying() const { return m_IsPlaying; }

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

private:
    void Complete();
    engine::Routine ResetLater();
    static void StopSound();

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Medium;
    engine::Ref<engine::ClipPlayer> m_Animation;
    std::string m_AnimationName;
    bool m_AutoReset = false;
    float m_AutoCompletePercentage = 1; // of the clip's length
    SoundClip m_OnFingerDownSFX;        // goes on while the finger rests
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    bool m_IsPlaying = false, m_IsComplete = false, m_IsEnabled = true;
};

} // namespace Plumo
