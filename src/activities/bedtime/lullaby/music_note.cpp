/*
 * Plays the clips of the notes and the clef, and turns the first tap on a note into a
 * notification. Both start with their appearing clip; the registered methods then let events in
 * the clips choose what follows.
 */
#include "activities/bedtime/lullaby/music_note.h"

#include "engine/animation/clip_player.h"
#include "flow/game_definitions.h"
#include "media/audio_manager.h"
#include "presentation/animation/pulse_hint.h"

namespace Plumo {

REGISTER_TYPE(MusicNote)
REGISTER_TYPE(TrebleClef)

static void PlayOn(const engine::Component& object, const char* clip) {
    // An object without a clip player simply shows no animation, and taps on a note still count.
    if (auto* player = object.FindComponent<engine::ClipPlayer>()) player->Play(clip);
}

void MusicNote::Describe(engine::Type<MusicNote>& type) {
    type.Field("m_TouchPriority", &MusicNote::m_TouchPriority);
    type.Method("PlayIdle", &MusicNote::PlayIdle);
    type.Method("PlayPushIdle", &MusicNote::PlayPushIdle);
}

void MusicNote::Play(const char* clip) { PlayOn(*this, clip); }

void MusicNote::OnStart() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = true});
    Play("NoteAppear");
}

void MusicNote::InitializeHint() {
    auto* hint = FindComponent<PulseHint>();
    if (!hint) return;
    hint->SetInactivityDelay(HINT_INACTIVITY_DELAY);
    hint->StartHint(HINT_INACTIVITY_DELAY);
}

// The exchange marks the note as pressed before the observers are notified, so IsPressed is
// already true for them. Later taps take the first branch, which keeps the count of the music
// state at one per note.
bool MusicNote::OnTouchBegan(const TouchEvent& evt) {
    if (std::exchange(m_AlreadyPressed, true)) { // it moves, but isn't counted again
        AudioManager::Instance().PlaySFX(GameConstants::STIR_SFX);
        Play("NotePush");
        return false;
    }
    if (auto* hint = FindComponent<PulseHint>()) hint->StopHint();
    Play("NotePush");
    NotifyObservers(engine::Value::Record(evt));
    return true;
}

void TrebleClef::Describe(engine::Type<TrebleClef>& type) {
    type.Method("PlayIdle", &TrebleClef::PlayIdle);
    type.Method("PlayPush", &TrebleClef::PlayPush);
    type.Method("PlayPushIdle", &TrebleClef::PlayPushIdle);
}

void TrebleClef::Play(const char* clip) { PlayOn(*this, clip); }

} // namespace Plumo
