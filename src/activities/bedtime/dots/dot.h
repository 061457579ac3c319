#pragma once
// One dot of a chain that a child joins (dots_controller.h). It only reports touches; the controller decides which count.
#include "engine/objects/component.h"
#include "engine/objects/event.h"
#include "media/sound_clip.h"
#include "presentation/touch/touch_components.h"

#include <memory>

namespace Plumo {

class StoppableCoroutine;

class Dot : public engine::Component, public ITouchable {
public:
    static void Describe(engine::Type<Dot>& type);

    engine::Event<Dot*> OnDotTouchedEvent;

    virtual void OnTouched();   // the dot has been reached: plays its sound
    virtual void TriggerHint(); // draws attention to the dot
    virtual void Reset() {}
    // For editing tools: shows the dot's number on a copy of that text template, in place of an earlier one.
    void IndexDot(const std::string& textPrefabPath, int dotIndex);

    // Whether its box covers the point, at the dot's own depth; a hidden dot can be reached too.
    bool ContainsPoint(engine::Vector2 worldPoint) const;

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnCreate() override;

protected:
    TouchHandler& Handler() { return m_TouchableComponent->getTouchHandler(); }

private:
    SoundClip m_TouchedAudioClip, m_HintAudioClip;
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Lowest;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    engine::Ref<engine::SceneObject> m_DotNumberObj;
};

// A dot drawn by a sprite with two frames, idle and touched. Its hint pulses six times and flashes meanwhile.
class SpriteDot final : public Dot {
public:
    static constexpr float SCALE_TIME = 0.3f, SCALE_FACTOR = 1.25f, FLASH_WAITING_TIME = 0.25f;
    static constexpr int IDLE_SPRITE = 0, TOUCH_SPRITE = 1, MAX_PULSES = 6;

    static void Describe(engine::Type<SpriteDot>& type);

    engine::Event<> OnHintFinished;

    void OnTouched() override;
    void TriggerHint() override;
    void StopHint();
    void Reset() override;

    void OnStart() override;
    void OnDestroy() override { StopReset(); }

private:
    void OnPulsesOver();
    engine::Routine Flash();
    void StopReset();
    void ShowSprite(int index);

    engine::Vector3 m_StartLocalScale{1};
    std::shared_ptr<StoppableCoroutine> m_FlashPtr;
    bool m_HasBeenTouch = false;
};

} // namespace Plumo
