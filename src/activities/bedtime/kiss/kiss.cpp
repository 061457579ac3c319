/*
 * Takes a kiss through two clips: it appears, starts a pulsing hint, and after the first tap plays
 * its second clip, notifies its observers and destroys itself. The touch just records the tap and
 * starts the clip; OnFrame polls the player for the end of either clip and takes the next step.
 */
#include "activities/bedtime/kiss/kiss.h"

#include "core/time/pause_manager.h"
#include "engine/animation/clip_player.h"
#include "presentation/animation/pulse_hint.h"

namespace Plumo {

REGISTER_TYPE(Kiss)

void Kiss::Describe(engine::Type<Kiss>& type) {
    type.Field("m_TouchPriority", &Kiss::m_TouchPriority);
    type.Field("m_Animation", &Kiss::m_Animation);
    type.Field("m_AppearAnimationName", &Kiss::m_AppearAnimationName);
    type.Field("m_TappedAnimationName", &Kiss::m_TappedAnimationName);
}

void Kiss::OnCreate() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = true});
    m_IsAppearing = true;
    if (m_Animation) m_Animation->Play(m_AppearAnimationName);
}

// Without a player no clip counts as playing, so the next unpaused frame goes straight on to the
// hint or the removal.
bool Kiss::IsPlaying(const std::string& clip) const { return m_Animation && m_Animation->IsPlaying(clip); }

void Kiss::OnFrame() {
    if (PauseManager::Instance().IsPaused()) return;
    if (m_Tapped && !IsPlaying(m_TappedAnimationName)) {
        m_Tapped = false;
        NotifyObservers();
        engine::Destroy(&Owner());
    } else if (m_IsAppearing && !IsPlaying(m_AppearAnimationName)) {
        m_IsAppearing = false;
        PlayHint();
    }
}

void Kiss::PlayHint() {
    auto* hint = FindComponent<PulseHint>();
    // A tap while the kiss still appears replaces the first clip, so OnFrame takes that one for
    // finished and gets here; the tapped kiss must not pulse.
    if (!hint || m_Tapped) return;
    hint->StartHint(0);
    hint->SetInactivityDelay(HINT_DELAY);
}

// Returns false, so that objects below get the touch as well.
bool Kiss::OnTouchBegan(const TouchEvent&) {
    if (m_Tapped) return false;
    m_Tapped = true;
    if (auto* hint = FindComponent<PulseHint>()) hint->StopHint();
    if (m_Animation) m_Animation->Play(m_TappedAnimationName);
    return false;
}

} // namespace Plumo
