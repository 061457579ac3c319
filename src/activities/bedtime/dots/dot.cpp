/*
 * Reports touches on a dot and gives its feedback through sounds, a number and sprites.
 * Dot::OnTouchBegan raises an event and leaves the verdict to the listener; OnTouched is the
 * separate step for a dot that has been reached. SpriteDot adds a hint made of a pulsing tween and
 * a flashing coroutine, which TriggerHint starts together and StopReset ends together.
 */
#include "activities/bedtime/dots/dot.h"

#include "core/time/stoppable_coroutine.h"
#include "engine/animation/tween.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/text_mesh.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/scene_object.h"
#include "engine/objects/template.h"
#include "media/audio_manager.h"
#include "presentation/sprites/plumo_sprite.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(Dot)
REGISTER_TYPE(SpriteDot)

void Dot::Describe(engine::Type<Dot>& type) {
    type.Field("m_TouchedAudioClip", &Dot::m_TouchedAudioClip);
    type.Field("m_HintAudioClip", &Dot::m_HintAudioClip);
    type.Field("m_TouchPriority", &Dot::m_TouchPriority);
    type.Method("TriggerHint", &Dot::TriggerHint);
}

void Dot::OnCreate() { RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Swallows = false}); }

bool Dot::OnTouchBegan(const TouchEvent&) {
    OnDotTouchedEvent(this);
    return true;
}

void Dot::OnTouched() {
    if (m_TouchedAudioClip) AudioManager::Instance().PlaySFX(m_TouchedAudioClip);
}

void Dot::TriggerHint() {
    if (m_HintAudioClip) AudioManager::Instance().PlaySFX(m_HintAudioClip);
}

void Dot::IndexDot(const std::string& textPrefabPath, int dotIndex) {
    // The old number goes before the template is loaded, so a missing template leaves the dot
    // without a number.
    if (m_DotNumberObj) engine::DestroyNow(m_DotNumberObj.Get());
    const auto original = engine::Resources::Load<engine::Template>(textPrefabPath);
    if (!original)
        return engine::Log::Error("Missing template for a dot's number: \"" + textPrefabPath + "\"");
    m_DotNumberObj = &engine::Instantiate(*original, &Owner());
    // The small offset keeps the text out of the dot's own plane.
    m_DotNumberObj->SetLocalPosition({0, 0, -0.01f});
    if (auto* text = m_DotNumberObj->FindComponent<engine::TextMesh>())
        text->SetText(std::to_string(dotIndex));
}

bool Dot::ContainsPoint(engine::Vector2 worldPoint) const {
    const auto* box = FindComponent<engine::BoxCollider>();
    return box && box->WorldBounds().ContainsXY(worldPoint);
}

// --- SpriteDot

void SpriteDot::Describe(engine::Type<SpriteDot>& type) {
    type.Inherits<Dot>();
    type.Method("StopHint", &SpriteDot::StopHint);
}

// The scale at rest: hints grow from it to 1.25 times its size, and StopReset returns to it.
void SpriteDot::OnStart() { m_StartLocalScale = Owner().LocalScale(); }

void SpriteDot::ShowSprite(int index) {
    if (auto* sprite = FindComponent<PlumoSprite>()) sprite->SetSpriteId(index);
}

void SpriteDot::OnTouched() {
    Dot::OnTouched();
    m_HasBeenTouch = true;
    // Stopped before the sprite is set, or a running flash could switch it back.
    StopReset();
    ShowSprite(TOUCH_SPRITE);
}

void SpriteDot::Reset() {
    m_HasBeenTouch = false;
    StopReset();
    ShowSprite(IDLE_SPRITE);
}

void SpriteDot::TriggerHint() {
    Dot::TriggerHint();
    // A hint that is still running is ended first, so that the new one starts from the scale at
    // rest and two flashes don't compete for the sprite.
    StopReset();
    engine::Tweens::Scale(Owner(), m_StartLocalScale * SCALE_FACTOR, SCALE_TIME)
        .Ease(engine::eEase::LINEAR)
        .PingPong(MAX_PULSES)
        .OnComplete({this, &SpriteDot::OnPulsesOver});
    m_FlashPtr = StartStoppableCoroutine(this, Flash());
}

void SpriteDot::StopHint() {
    StopReset();
    ShowSprite(m_HasBeenTouch ? TOUCH_SPRITE : IDLE_SPRITE);
}

void SpriteDot::StopReset() {
    // m_FlashPtr is set just while a hint runs; without one, the tweens and the scale are left
    // alone.
    if (!m_FlashPtr) return;
    // The tween has to end before the scale is restored, or its next step would overwrite it.
    engine::Tweens::Kill(&Owner());
    m_FlashPtr->Stop();
    m_FlashPtr = nullptr;
    Owner().SetLocalScale(m_StartLocalScale);
}

void SpriteDot::OnPulsesOver() {
    // The dot is back at rest before listeners are told, so they can start another hint from
    // there.
    StopHint();
    OnHintFinished();
}

engine::Routine SpriteDot::Flash() {
    // Begins with the sprite that isn't showing at rest, so the change is seen at once: an
    // untouched dot goes touched, idle, touched, every 0.25 seconds. The loop has no end of its
    // own and runs until StopReset.
    for (bool isTouched = !m_HasBeenTouch;; isTouched = !isTouched) {
        ShowSprite(isTouched ? TOUCH_SPRITE : IDLE_SPRITE);
        co_await engine::Seconds(FLASH_WAITING_TIME);
    }
}

} // namespace Plumo
