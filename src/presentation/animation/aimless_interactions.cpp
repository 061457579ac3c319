/*
 * Lets props answer touches with clips and sounds. A press starts the down clips and sets
 * m_IsItemUsed, OnFrame reads this flag to keep a looping sound going, and the release clears it,
 * stops the sound and queues an idle clip behind the tap clip. Clips are requested through the
 * virtual PlayAnimation, where the variants hook in: one swaps its two idle clips, the other adds
 * a voice. m_NextdleAnimationName carries the idle clip for the coming release from one tap to the
 * next.
 */
#include "presentation/animation/aimless_interactions.h"

#include "media/audio_manager.h"
#include "media/vo_controller.h"

namespace Plumo {

REGISTER_TYPE(AimlessInteractions)
REGISTER_TYPE(TappableAimelessInteractions)
REGISTER_TYPE(ToggleTappableAimelessInteractions)
REGISTER_TYPE(CustomTappableAimlessInteration)

void AimlessInteractions::Describe(engine::Type<AimlessInteractions>& type) {
    type.Inherits<Component>();
    type.Field("m_TouchPriority", &AimlessInteractions::m_TouchPriority);
}

void AimlessInteractions::OnCreate() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = true});
}

// --- Tappable

void TappableAimelessInteractions::Describe(engine::Type<TappableAimelessInteractions>& type) {
    using Self = TappableAimelessInteractions;
    type.Inherits<AimlessInteractions>();
    type.Field("m_Animation", &Self::m_Animation);
    type.Field("m_TapAnimationName", &Self::m_TapAnimationName);
    type.Field("m_IdleAnimationName", &Self::m_IdleAnimationName);
    type.Field("m_DownStartAnimationName", &Self::m_DownStartAnimationName);
    type.Field("m_DownAnimationName", &Self::m_DownAnimationName);
    type.Field("m_Delay", &Self::m_Delay);
    type.Field("m_TappedSFX", &Self::m_TappedSFX);
    type.Field("m_LoopedSFX", &Self::m_LoopedSFX);
    type.Field("m_EndSFX", &Self::m_EndSFX);
}

bool TappableAimelessInteractions::PlayAnimation(const std::string& name, engine::eWrap wrap, bool queue) {
    engine::ClipPlayer::State* clip = m_Animation && !name.empty() ? m_Animation->Find(name) : nullptr;
    // A clip that is already playing goes on from where it is and keeps its wrap mode.
    if (!clip || m_Animation->IsPlaying(name)) return false;
    clip->Wrap = wrap;
    return queue ? m_Animation->Queue(name) : m_Animation->Play(name);
}

void TappableAimelessInteractions::OnStart() {
    // This must come before PlayAnimation: the override of the toggling prop stores the other idle
    // clip here once the first one starts, and a later assignment would undo that.
    m_NextdleAnimationName = m_IdleAnimationName;
    PlayAnimation(m_IdleAnimationName, engine::eWrap::LOOP, false);
}

static void PlayIfSilent(const SoundClip& clip, float delay) {
    AudioManager& audio = AudioManager::Instance();
    if (!audio.IsSFXPlaying(clip)) audio.PlaySFX(clip, delay);
}

bool TappableAimelessInteractions::OnTouchBegan(const TouchEvent&) {
    // Read before the start clip is played below, as it would be true afterwards. A second finger
    // during the start clip then doesn't set off the sound again.
    const bool isStarting = m_Animation && m_Animation->IsPlaying(m_DownStartAnimationName);
    if (m_TappedSFX && !isStarting) PlayIfSilent(m_TappedSFX, m_Delay);
    const bool started = PlayAnimation(m_DownStartAnimationName, engine::eWrap::ONCE, false);
    // With a start clip the loop is queued behind it; if the prop has none, started is false and
    // the loop begins at once.
    PlayAnimation(m_DownAnimationName, engine::eWrap::LOOP, started);
    m_IsItemUsed = true;
    return true;
}

void TappableAimelessInteractions::OnFrame() {
    if (!m_IsItemUsed || !m_LoopedSFX) return;
    AudioManager& audio = AudioManager::Instance();
    // The tag is one constant for all these props, so while one of them loops its sound, another
    // doesn't start its own.
    if (audio.IsLoopingSFXPlaying(LOOPABLE_SFX_TAG)) return;
    if (!m_TappedSFX || !audio.IsSFXPlaying(m_TappedSFX))
        audio.PlayLoopingSFX(LOOPABLE_SFX_TAG, m_LoopedSFX, 1, true);
}

void TappableAimelessInteractions::OnTouchEnded(const TouchEvent& evt) {
    AimlessInteractions::OnTouchEnded(evt);
    if (!m_IsItemUsed) return; // two fingers are one tap
    m_IsItemUsed = false;
    PlayAnimation(m_TapAnimationName, engine::eWrap::ONCE, false);
    PlayAnimation(m_NextdleAnimationName, engine::eWrap::LOOP, true);
    AudioManager::Instance().StopLoopingSFX(LOOPABLE_SFX_TAG, false);
    if (m_EndSFX) PlayIfSilent(m_EndSFX, 0);
}

// --- Variants

void ToggleTappableAimelessInteractions::Describe(engine::Type<ToggleTappableAimelessInteractions>& type) {
    type.Inherits<TappableAimelessInteractions>();
    type.Field("m_AlternateIdleAnimationName",
               &ToggleTappableAimelessInteractions::m_AlternateIdleAnimationName);
    type.Field("m_PreviousProp", &ToggleTappableAimelessInteractions::m_PreviousProp);
}

// Starts with the idle clip that the same prop had in the activity's previous scene.
void ToggleTappableAimelessInteractions::OnStart() {
    TappableAimelessInteractions::OnStart();
    // The previous prop shows its alternate clip when its next idle clip is the first one. Playing
    // the alternate here sets the next one too, so the first tap leads back to the first idle
    // clip.
    if (m_PreviousProp && m_PreviousProp->IsAlternate())
        PlayAnimation(m_AlternateIdleAnimationName, engine::eWrap::LOOP, false);
}

bool ToggleTappableAimelessInteractions::PlayAnimation(const std::string& name, engine::eWrap wrap,
                                                       bool queue) {
    const bool isIdle = name == m_IdleAnimationName;
    if (!isIdle && name != m_AlternateIdleAnimationName)
        return TappableAimelessInteractions::PlayAnimation(name, wrap, queue);
    // With idle clips A and B, the start plays A and stores B, and the first release queues B and
    // stores A. A is stopped only if B exists, or the prop would be left without a clip.
    const std::string& other = isIdle ? m_AlternateIdleAnimationName : m_IdleAnimationName;
    // After a quick tap the other one is playing or queued, and nothing that is queued behind a loop ever plays.
    if (m_Animation && m_Animation->HasClip(name)) m_Animation->Stop(other);
    if (!TappableAimelessInteractions::PlayAnimation(name, wrap, queue)) return false;
    // The parameter may refer to m_NextdleAnimationName itself, as in OnTouchEnded, so this is
    // overwritten last. If the clip did not start, the next release asks for it again.
    m_NextdleAnimationName = other;
    return true;
}

void CustomTappableAimlessInteration::OnStart() {
    // m_IsAwake is still false during this call, which keeps the first idle clip silent.
    TappableAimelessInteractions::OnStart();
    m_IsAwake = true;
}

bool CustomTappableAimlessInteration::PlayAnimation(const std::string& name, engine::eWrap wrap, bool queue) {
    // A press and its release call this four times: for the start, down, tap and idle clip.
    const bool started = TappableAimelessInteractions::PlayAnimation(name, wrap, queue);
    constexpr float GIGGLE_TIME = 1; // a tap plays several clips, but is one giggle
    if (m_IsAwake)
        VOController::Instance().PlayVO(
            {VOConstants::KISSRUZIRERID_TOBIK_GIGGLE.Path, false, true, GIGGLE_TIME});
    return started;
}

} // namespace Plumo
