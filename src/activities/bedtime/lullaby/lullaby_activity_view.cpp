/*
 * Runs the lullaby from the pull of the string to the end of the song. The string state creates a
 * random toy, stores its key in the context and its song's path in the view; the music state later
 * reads both to find the pauses and the clip. From then on each first tap on a note raises a
 * count, and OnFrame compares the player's time with the pause that belongs to this count. The
 * ninth tap lets the song play out, after which the music state is done and the view ends the
 * game.
 */
#include "activities/bedtime/lullaby/lullaby_activity_view.h"

#include "engine/animation/clip_player.h"
#include "engine/graphics/collider.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "engine/sound/audio_source.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"

namespace Plumo {

using engine::Value;

REGISTER_TYPE(LullabyActivityView)
REGISTER_TYPE(LullabyContext)
REGISTER_TYPE(LullabyToyStringState)
REGISTER_TYPE(LullabyMusicState)

// --- The view

void LullabyActivityView::OnGameBegin() {
    // Each game starts at the string, whichever state the context held before; the name is set
    // before the base class begins the game.
    if (m_MiniGameContext) m_MiniGameContext->SetCurrentState("TOY_STRING");
    ActivityView::OnGameBegin();
}

void LullabyActivityView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    // A value of another type, such as the note numbers sent by the music state, gives null here.
    // The end of the string state must not end the game either, so the type is checked as well as
    // IsDone.
    const auto* state = args.As<LullabyMusicState*>();
    if (state && state->IsDone()) GameEnd();
}

// --- What the states share

void LullabyState::Describe(engine::Type<LullabyState>& type) {
    type.Inherits<MiniGameState>();
    type.Field("m_View", &LullabyState::m_View);
}

// The line isn't repeated by itself, so the states call Start again after an action to wait
// another ten seconds.
LullabyState::LullabyState(const sVOLine& reminder)
    : m_InactivityTimerVO({.Seconds = 10, .Lines = Reminder::Line(reminder), .Repeats = false}) {}

void LullabyState::MiniGameReady(engine::SceneObject* faded) {
    MiniGameState::MiniGameReady(faded);
    m_InactivityTimerVO.Start();
}

void LullabyState::OnEnd() {
    MiniGameState::OnEnd();
    // Comes after the base call, so that the object is active in the end whatever that call does
    // to it.
    Owner().SetActive(true);
}

// --- The string

void LullabyToyStringState::Describe(engine::Type<LullabyToyStringState>& type) {
    type.Inherits<LullabyState>();
    type.Field("m_CharacterItems", &LullabyToyStringState::m_CharacterItems);
    type.Field("m_StarsAnimation", &LullabyToyStringState::m_StarsAnimation);
}

LullabyToyStringState::LullabyToyStringState()
    : LullabyState(VOConstants::LULLABY_STRING_INACTIVITY) {}

void LullabyToyStringState::OnCreate() {
    LullabyState::OnCreate();
    Owner().SetActive(true); // the toy is seen from the beginning
    CreateToy();
}

// An empty list or a missing template leaves m_ToyString null, which OnEnd allows for. The key
// goes into the context before the check for a ToyString, as the music state compares it with
// m_ToyName to choose the pauses.
void LullabyToyStringState::CreateToy() {
    if (m_CharacterItems.empty()) return;
    const CharacterItem& item = CharacterItem::GetRandomItem(m_CharacterItems);
    const auto original = engine::Resources::Load<engine::Template>(item.m_Data);
    if (!original) return engine::Log::Error("There is no such toy: " + item.m_Data);
    m_ToyString = engine::Instantiate<ToyString>(*original, &Owner());
    if (Context()) Context()->m_CurrentToy = item.m_key;
    if (!m_ToyString) return;
    m_ToyString->SetTargetZone(FindComponent<engine::Collider2D>());
    m_ToyString->RegisterObserver(this);
}

void LullabyToyStringState::OnNotify(ISubject* subject, const Value& args) {
    LullabyState::OnNotify(subject, args);
    const bool isPulled =
        dynamic_cast<DraggableItem*>(subject) && args.Is(DraggableItem::eState::DRAG_ENDED_INSIDE_ZONE);
    if (!isPulled) return m_InactivityTimerVO.Start();
    m_InactivityTimerVO.Stop();
    // The string goes to one fixed place, wherever in the zone it was let go. MiniGameDone is
    // passed as the callback of the stars, so the song's state doesn't begin at once.
    m_ToyString->Owner().SetLocalPosition(FINAL_STRING_POSITION);
    SingleAnimationWrapper::PlayOrSkip(m_StarsAnimation, {this, &LullabyToyStringState::MiniGameDone},
                                       STARS_COMPLETION_WAIT_TIME);
}

void LullabyToyStringState::OnEnd() {
    // Must happen before the music state gets ready, because SetUpAudio takes the clip's path from
    // the view.
    if (m_View && m_ToyString) m_View->SetMusicClipPath(m_ToyString->MusicClipPath());
    LullabyState::OnEnd();
}

// --- The song

void LullabyMusicState::LullabyMusic::Describe(engine::Type<LullabyMusic>& type) {
    type.Field("m_ToyName", &LullabyMusic::m_ToyName);
    type.Field("m_UseFade", &LullabyMusic::m_UseFade);
    type.Field("m_FirstSegement", &LullabyMusic::m_FirstSegement);
    type.Field("m_SecondSegement", &LullabyMusic::m_SecondSegement);
    type.Field("m_AlternateFirstSecondSegementCount", &LullabyMusic::m_AlternateFirstSecondSegementCount);
    type.Field("m_RestOfSegement", &LullabyMusic::m_RestOfSegement);
    type.Field("m_LengthOfLastSegment", &LullabyMusic::m_LengthOfLastSegment);
}

// If either alternating length is 0, the counters stay 0 and a pause lies at index times the rest
// length: with 4 seconds, index 3 gives 12. Otherwise an advancing call adds a second length for
// an odd index and a first length for an even one, so the result depends on the calls before it.
float LullabyMusicState::LullabyMusic::GetCurrentLength(int index, bool advance) {
    const bool alternates = m_FirstSegement != 0 && m_SecondSegement != 0;
    const float rest = float(index) - m_AlternateFirstSecondSegementCount;
    if (advance && alternates && rest <= 1) ++(index % 2 ? m_SecondCounter : m_FirstCounter);
    return m_FirstSegement * float(m_FirstCounter) + m_SecondSegement * float(m_SecondCounter) +
           (alternates && rest >= 0 ? rest : float(index)) * m_RestOfSegement;
}

void LullabyMusicState::Describe(engine::Type<LullabyMusicState>& type) {
    type.Inherits<LullabyState>();
    type.Field("m_Notes", &LullabyMusicState::m_Notes);
    type.Field("m_Stave", &LullabyMusicState::m_Stave);
    type.Field("m_TrebleClef", &LullabyMusicState::m_TrebleClef);
    type.Field("m_MusicNotes", &LullabyMusicState::m_MusicNotes);
}

LullabyMusicState::LullabyMusicState()
    : LullabyState(VOConstants::LULLABY_NOTES_INACTIVITY) {
    m_FadeOutTimer.m_OnUpdate.Add(this, &LullabyMusicState::FadeOut);
    m_WaitTimer.m_OnDone.Add(this, &LullabyMusicState::OnStaveReady);
}

void LullabyMusicState::MiniGameBegin() {
    // The entry is copied, so its counters advance without changing m_Notes. If nothing matches,
    // all lengths remain 0.
    for (const LullabyMusic& song : m_Notes)
        if (song.m_ToyName.empty() || (Context() && song.m_ToyName == Context()->m_CurrentToy))
            m_CurrentToy = song;
    AudioManager::Instance().PlaySFX(STAVE_APPEAR_SFX);
    SpawnOnStave(m_TrebleClef, 1);
    if (m_Stave) m_Stave->Play();
    m_WaitTimer.Start();
}

void LullabyMusicState::MiniGameReady(engine::SceneObject* faded) {
    // The first note appears while the song is still silent; its tap starts the player.
    LullabyState::MiniGameReady(faded);
    SetUpAudio();
    SpawnNewNote();
    VOController::Instance().PlayNextVO(VOConstants::LULLABY_NOTES);
}

void LullabyMusicState::SetUpAudio() {
    m_MusicPlayer = FindComponent<engine::AudioSource>();
    if (!m_MusicPlayer || !m_View) return;
    m_MusicPlayer->SetClip(AudioManager::FindMusic(m_View->MusicClipPath()));
    AudioManager::Instance().MuteWithMusic(*m_MusicPlayer);
}

engine::SceneObject* LullabyMusicState::SpawnOnStave(const std::shared_ptr<engine::Template>& original,
                                                     int anchor) {
    auto* parent =
        m_Stave ? m_Stave->Owner().Child("ROOT/ROOT_child/Note" + std::to_string(anchor) + "Null") : nullptr;
    if (!original || !parent) return nullptr;
    engine::SceneObject& object = engine::Instantiate(*original, parent);
    object.SetPosition(parent->Position());
    return &object;
}

void LullabyMusicState::SpawnNewNote() {
    constexpr int FIRST_ANCHOR = 2; // the clef has the first
    if (m_NumberOfNotesTapped >= NUMBER_OF_NOTES_TO_COMPLETION || m_MusicNotes.empty()) return;
    // The nine notes take the anchors 2 to 10: with none tapped the number is 0 + 2, with eight
    // tapped 8 + 2.
    auto* object = SpawnOnStave(engine::Random::Pick(m_MusicNotes), m_NumberOfNotesTapped + FIRST_ANCHOR);
    m_Note = object ? object->FindInChildren<MusicNote>() : nullptr;
    if (!m_Note) return;
    m_Note->RegisterObserver(this);
    m_Note->InitializeHint();
}

void LullabyMusicState::OnNotify(ISubject* subject, const Value& args) {
    LullabyState::OnNotify(subject, args);
    if (!dynamic_cast<MusicNote*>(subject)) return;
    // The count rises before TapNote, so the next frame already aims at the following pause. The
    // view is told of completion at the ninth tap, though the song still has its last part to
    // play.
    if (++m_NumberOfNotesTapped == NUMBER_OF_NOTES_TO_COMPLETION && m_View) m_View->Complete();
    TapNote();
    NotifyObservers(m_NumberOfNotesTapped);
}

// Resumes the paused song.
void LullabyMusicState::TapNote() {
    // The fade must stop before the volume returns to 1, or its next update would lower it again.
    // A tap during the fade thus lets the song run on without a pause.
    m_FadeOutTimer.Stop();
    m_SpawnedNote = true;
    m_InactivityTimerVO.Start();
    if (!m_MusicPlayer) return;
    if (!m_MusicPlayer->IsPlaying()) m_MusicPlayer->Play();
    m_MusicPlayer->SetVolume(1);
}

void LullabyMusicState::OnFrame() {
    LullabyState::OnFrame();
    // The timers come before the check of the player, which is still null while the stave appears;
    // m_WaitTimer has to run out for SetUpAudio to be reached.
    m_WaitTimer.Update();
    m_FadeOutTimer.Update();
    if (!m_MusicPlayer || m_IsComplete) return;
    if (m_NumberOfNotesTapped == NUMBER_OF_NOTES_TO_COMPLETION)
        PlayLastPart(m_MusicPlayer->Time());
    else
        PlayPart(m_MusicPlayer->Time());
}

// The game also ends when the song is shorter than configured, or missing.
void LullabyMusicState::PlayLastPart(float time) {
    const float end = m_CurrentToy.GetCurrentLength(NUMBER_OF_NOTES_TO_COMPLETION, false) +
                      m_CurrentToy.m_LengthOfLastSegment;
    if (time < end && m_MusicPlayer->IsPlaying()) return;
    // Set before MiniGameDone, so that OnFrame doesn't come here again and end the game twice.
    m_IsComplete = true;
    m_InactivityTimerVO.Stop();
    VOController::Instance().PlayNextVO(VOConstants::LULLABY_END);
    MiniGameDone();
}

// With a rest length of 4 seconds and no alternating parts, the first tap makes next 2 and end 8:
// the second note appears after 7.465, a fade may start after 7.735, and the song pauses after 8.
// Clearing m_SpawnedNote keeps it to one new note for each tap.
void LullabyMusicState::PlayPart(float time) {
    const int next = m_NumberOfNotesTapped + 1;
    const float end = m_CurrentToy.GetCurrentLength(next, false);
    const bool isSilent = m_SpawnedNote && !m_MusicPlayer->IsPlaying(); // without a song notes come at once
    if (m_SpawnedNote && (time > end - LENGTH_OF_POUF_ANIMATION || isSilent)) {
        SpawnNewNote();
        m_SpawnedNote = false;
    }
    // A frame comes a little late, at 8.01 for instance, so the time is put back to the exact
    // pause. This is also the one place where the alternating parts are counted.
    if (time > end) {
        m_MusicPlayer->Pause();
        m_MusicPlayer->SetTime(m_CurrentToy.GetCurrentLength(next, true));
    } else if (m_CurrentToy.m_UseFade && !m_SpawnedNote && !m_FadeOutTimer.IsStarted() &&
               time > end - LENGTH_FADE_OUT_SEGMENT) {
        m_FadeOutTimer.Start();
    }
}

// Runs at each update of the fade timer: a ratio of 0.25 gives a volume of 0.75.
void LullabyMusicState::FadeOut() {
    if (m_MusicPlayer) m_MusicPlayer->SetVolume(1 - m_FadeOutTimer.Ratio());
}

} // namespace Plumo
