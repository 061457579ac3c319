/*
 * Deflates a bath toy when it is released and inflates it again after a delay. A release starts a
 * stoppable coroutine, whose handle is shared between both touch handlers; either of them stops a
 * running one before it passes the touch to the base class.
 */
#include "activities/care/bath/bath_toy.h"

#include "engine/graphics/collider.h"
#include "engine/sound/audio.h"
#include "media/audio_manager.h"

namespace Plumo {

REGISTER_TYPE(BathAimelessInteractions)

void BathAimelessInteractions::Describe(engine::Type<BathAimelessInteractions>& type) {
    type.Inherits<TappableAimelessInteractions>();
    type.Field("m_DownEndAnimationName", &BathAimelessInteractions::m_DownEndAnimationName);
    type.Field("m_Mute", &BathAimelessInteractions::m_Mute);
    type.Field("m_InflationClip", &BathAimelessInteractions::m_InflationClip);
}

// The toy doesn't move until it is squeezed.
void BathAimelessInteractions::OnStart() { PlayAnimation(m_IdleAnimationName, engine::eWrap::ONCE, false); }

// A new squeeze drops the pending inflation; otherwise its idle clip and sound would come in the
// middle of the squeeze.
bool BathAimelessInteractions::OnTouchBegan(const TouchEvent& evt) {
    StopInflating();
    return TappableAimelessInteractions::OnTouchBegan(evt);
}

void BathAimelessInteractions::OnTouchEnded(const TouchEvent& evt) {
    StopInflating();
    m_InflateCoroutine = StartStoppableCoroutine(this, Inflate());
    TappableAimelessInteractions::OnTouchEnded(evt);
}

void BathAimelessInteractions::StopInflating() {
    if (m_InflateCoroutine) m_InflateCoroutine->Stop();
    m_InflateCoroutine = nullptr;
}

// At release the collider goes off and the down-end clip starts; 1.5 s later the idle clip and the
// sound play and the collider comes back on. A toy without a collider skips both switches.
engine::Routine BathAimelessInteractions::Inflate() {
    auto* collider = FindComponent<engine::Collider>();
    if (collider) collider->SetEnabled(false);
    PlayAnimation(m_DownEndAnimationName, engine::eWrap::ONCE, false);
    co_await engine::Seconds(INFLATION_DELAY);
    PlayAnimation(m_IdleAnimationName, engine::eWrap::ONCE, false);
    if (m_InflationClip && !m_Mute) AudioManager::Instance().PlaySFX(m_InflationClip);
    if (collider) collider->SetEnabled(true);
}

} // namespace Plumo
