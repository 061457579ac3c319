/*
 * Runs the kiss activity as an intro, a game and an outro that share one context. The view passes
 * the chosen character to the context, and the states ask it through IsMirra to pick background,
 * figure and spoken lines. The game state shows one kiss at a time and spawns the next when the
 * tapped one notifies it, until enough are given and the stars have played. The outro speaks a
 * closing line and moves on when the voice queue ends; the view then ends the game.
 */
#include "activities/bedtime/kiss/kiss_activity_view.h"

#include "engine/animation/clip_player.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"
#include "presentation/animation/pulse_hint.h"
#include "services/configuration/tunables.h"

namespace Plumo {

using engine::Value;
using GameEnums::eCharacters;

REGISTER_TYPE(KissRuziReridContext)
REGISTER_TYPE(KissRuziReridView)
REGISTER_TYPE(KissRuziReridIntroState)
REGISTER_TYPE(KissRuziReridGameState)
REGISTER_TYPE(KissRuziReridOutroState)

// --- The view

void KissRuziReridView::OnViewLoaded(const engine::Table& parameters) {
    ActivityView::OnViewLoaded(parameters);
    if (!m_MiniGameContext) return;
    if (auto* intro = dynamic_cast<KissRuziReridState*>(m_MiniGameContext->GetState("INTRO")))
        intro->SetIntroBackground();
}

void KissRuziReridView::ToggleCharacter() {
    ActivityView::ToggleCharacter();
    // The character is read after the base call, so the context gets the one that is current from
    // then on; the states ask the context, not the view.
    if (auto* context = dynamic_cast<KissRuziReridContext*>(m_MiniGameContext.Get()))
        context->SetCurrentCharacter(CurrentCharacter());
}

void KissRuziReridView::OnGameBegin() {
    if (m_MiniGameContext) m_MiniGameContext->SetCurrentState("INTRO");
    ActivityView::OnGameBegin();
}

void KissRuziReridView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    const auto* state = args.As<KissRuziReridOutroState*>();
    // Notifications that carry no outro state are passed over.
    if (state && state->IsDone()) GameEnd();
}

// --- What the states share

void KissRuziReridState::Describe(engine::Type<KissRuziReridState>& type) {
    type.Inherits<MiniGameState>();
    type.Field("m_Background", &KissRuziReridState::m_Background);
    type.Field("m_Tobik", &KissRuziReridState::m_Tobik);
    type.Field("m_Mirra", &KissRuziReridState::m_Mirra);
}

bool KissRuziReridState::IsMirra() const {
    const auto* context = dynamic_cast<KissRuziReridContext*>(CurrentContext().Get());
    // Without a context the answer is false, so Tobik is the fallback.
    return context && context->CurrentCharacter() == eCharacters::MIRRA;
}

void KissRuziReridState::MiniGameBegin() {
    MiniGameState::MiniGameBegin();
    SetIntroBackground();
}

void KissRuziReridState::OnStart() {
    MiniGameState::OnStart();
    SetIntroBackground();
}

void KissRuziReridState::UseGameBackgrounds() {
    m_TobikBGPath = "Materials/MiniGames/KissRuziRerid/GameTobikBG";
    m_MirraBGPath = "Materials/MiniGames/KissRuziRerid/GameMirraBG";
}

// Serves the later states as well as the intro, with the paths their constructors have set. It
// reads the character anew at each call, so a change between two calls takes effect. An empty path
// or a failed load leaves the old background but still switches the figures.
void KissRuziReridState::SetIntroBackground() {
    const std::string& path = IsMirra() ? m_MirraBGPath : m_TobikBGPath;
    if (m_Background && !path.empty())
        if (const auto material = engine::Resources::Load<engine::Material>(path))
            m_Background->SetSharedMaterial(material);
    if (m_Tobik) m_Tobik->SetActive(!IsMirra());
    if (m_Mirra) m_Mirra->SetActive(IsMirra());
}

// --- Intro: the bedside from afar

KissRuziReridIntroState::KissRuziReridIntroState() {
    m_TobikBGPath = "Materials/MiniGames/KissRuziRerid/IntroTobikBG";
    m_MirraBGPath = "Materials/MiniGames/KissRuziRerid/IntroMirraBG";
}

void KissRuziReridIntroState::OnCreate() {
    KissRuziReridState::OnCreate();
    Owner().SetActive(true); // seen before it begins
}

void KissRuziReridIntroState::MiniGameReady(engine::SceneObject* faded) {
    KissRuziReridState::MiniGameReady(faded);
    FinishAfter(FIRST_PART_VO);
}

// --- Game: the kisses

void KissRuziReridGameState::Describe(engine::Type<KissRuziReridGameState>& type) {
    type.Inherits<KissRuziReridState>();
    type.Field("m_KissPrefab", &KissRuziReridGameState::m_KissPrefab);
    type.Field("m_KissSpots", &KissRuziReridGameState::m_KissSpots);
    type.Field("m_StarAnimation", &KissRuziReridGameState::m_StarAnimation);
    type.Field("m_TobikKissAnchor", &KissRuziReridGameState::m_TobikKissAnchor);
    type.Field("m_MirraKissAnchor", &KissRuziReridGameState::m_MirraKissAnchor);
}

KissRuziReridGameState::KissRuziReridGameState()
    : m_Reminder({.Seconds = INACTIVE_TIME}) {
    UseGameBackgrounds();
    m_Reminder.m_OnRemind.Add(this, &KissRuziReridGameState::PulseKiss);
}

void KissRuziReridGameState::OnStart() {
    KissRuziReridState::OnStart();
    m_KissesToGive = GameConstants::Get(GameConstants::KISS_RUZI_RERID_KISS_NUMBER);
    const sVOLine& line =
        IsMirra() ? VOConstants::KISSRUZIRERID_MIRRA_LAUNCH2 : VOConstants::KISSRUZIRERID_TOBIK_LAUNCH2;
    VOController::Instance().PlayVO(line.Queued());
}

void KissRuziReridGameState::MiniGameReady(engine::SceneObject* faded) {
    KissRuziReridState::MiniGameReady(faded);
    SpawnKiss();
    m_Reminder.Start();
}

// Uses every spot once before any is repeated.
void KissRuziReridGameState::SpawnKiss() {
    // With three different spots, the fourth kiss refills the list; it may land where the third
    // one was.
    if (m_CurrentAvailableKissSpots.empty()) m_CurrentAvailableKissSpots = m_KissSpots;
    // Without a template or spots there is nothing to tap, so the state ends instead of waiting.
    if (!m_KissPrefab || m_CurrentAvailableKissSpots.empty()) return MiniGameDone();
    const auto spot = engine::Random::Pick(m_CurrentAvailableKissSpots);
    // Removes equal entries too, so a spot listed twice is used once per round.
    std::erase(m_CurrentAvailableKissSpots, spot);
    const auto& anchor = IsMirra() ? m_MirraKissAnchor : m_TobikKissAnchor;
    auto* kiss = engine::Instantiate<Kiss>(*m_KissPrefab, anchor ? anchor.Get() : &Owner());
    // The angles are relative to the parent, the position is not. A null spot leaves the kiss as
    // the template places it.
    if (spot) {
        kiss->Owner().SetLocalAngles(spot->LocalAngles());
        kiss->Owner().SetPosition(spot->Position());
    }
    kiss->RegisterObserver(this);
    AudioManager::Instance().PlaySFX(KISS_APPEAR_SFX);
    m_CurrentKiss = kiss;
}

void KissRuziReridGameState::OnNotify(ISubject* subject, const Value& args) {
    KissRuziReridState::OnNotify(subject, args);
    // Restarted before OnKissTap, because the last kiss stops the reminder there; the other way
    // round it would keep reminding after the end.
    m_Reminder.Start();
    if (auto* kiss = dynamic_cast<Kiss*>(subject)) OnKissTap(*kiss);
}

void KissRuziReridGameState::OnKissTap(Kiss& kiss) {
    constexpr float SECONDS_AFTER_STARS = 1;
    AudioManager::Instance().PlaySFX(KISS_DISAPPEAR_SFX);
    kiss.UnregisterObserver(this);
    // Raised before it is sent, so that one more kiss is counted when observers hear of it and
    // when IsOver is asked.
    NotifyObservers(++m_NumberOfKissTap);
    if (!IsOver()) {
        PlayKissTapVO();
        return SpawnKiss();
    }
    // The activity is completed before the stars play; MiniGameDone is handed on as a callback for
    // afterwards.
    if (m_ActivityView) m_ActivityView->Complete();
    m_Reminder.Stop();
    SingleAnimationWrapper::PlayOrSkip(m_StarAnimation, {this, &KissRuziReridGameState::MiniGameDone},
                                       SECONDS_AFTER_STARS);
}

// Spoken only while no other line plays: it would be late for its kiss in the queue, and must not cut others off.
void KissRuziReridGameState::PlayKissTapVO() {
    constexpr float PROBABILITY = 0.4f;
    // A draw of 0.7 stays silent, one of 0.2 speaks if the voice is free: at most about two kisses
    // in five get a line.
    if (engine::Random::Float(0, 1) >= PROBABILITY || !VOController::Instance().CanPlayVO()) return;
    const auto& lines =
        IsMirra() ? VOConstants::KISSRUZIRERID_MIRRA_FEEDBACK : VOConstants::KISSRUZIRERID_TOBIK_FEEDBACK;
    // Steps through the lines in order and wraps: of three lines, 2 is followed by (2 + 1) % 3 =
    // 0. A kiss without a line does not use one up. The list must not be empty.
    m_HintCount = (m_HintCount + 1) % int(lines.size());
    VOController::Instance().PlayVO(lines[size_t(m_HintCount)]);
}

void KissRuziReridGameState::PulseKiss() {
    VOController::Instance().PlayVO(IsMirra() ? VOConstants::KISSRUZIRERID_MIRRA_HINT
                                              : VOConstants::KISSRUZIRERID_TOBIK_HINT);
    auto* hint = m_CurrentKiss ? m_CurrentKiss->FindComponent<PulseHint>() : nullptr;
    // The line above is spoken in any case; a tapped kiss is already playing its last clip and
    // gets no pulse.
    if (hint && !m_CurrentKiss->IsTapped()) hint->StartHint(0);
}

// --- Outro: a last wink

void KissRuziReridOutroState::Describe(engine::Type<KissRuziReridOutroState>& type) {
    type.Inherits<KissRuziReridState>();
    type.Field("m_TobikWink", &KissRuziReridOutroState::m_TobikWink);
    type.Field("m_MirraWink", &KissRuziReridOutroState::m_MirraWink);
    type.Field("m_Animation", &KissRuziReridOutroState::m_Animation);
}

KissRuziReridOutroState::KissRuziReridOutroState() { UseGameBackgrounds(); }

void KissRuziReridOutroState::OnStart() {
    KissRuziReridState::OnStart();
    m_WinkTimer.m_OnDone.Add(this, &KissRuziReridOutroState::Wink);
    m_WinkTimer.Start();
}

void KissRuziReridOutroState::Wink() {
    // The end of the outro does not wait for this: a missing face just means no wink.
    if (const auto& face = IsMirra() ? m_MirraWink : m_TobikWink) face->Play(m_Animation);
}

void KissRuziReridOutroState::MiniGameReady(engine::SceneObject* faded) {
    // A second call would register VOEnded again and repeat the closing line.
    if (std::exchange(m_HasSpoken, true)) return;
    KissRuziReridState::MiniGameReady(faded); // enables touches: the home dialog may be open
    // Registered before the line is played, so its end cannot be missed.
    VOController::Instance().m_OnQueuedVOsEnded.Add(this, &KissRuziReridOutroState::VOEnded);
    VOController::Instance().PlayNextVO(IsMirra() ? VOConstants::KISSRUZIRERID_MIRRA_END
                                                  : VOConstants::KISSRUZIRERID_TOBIK_END);
}

void KissRuziReridOutroState::VOEnded() {
    // The event belongs to the shared controller and can fire again for later lines, which must
    // not advance the state a second time.
    StopListening();
    GoToNextState(nullptr);
}

void KissRuziReridOutroState::StopListening() {
    // Also runs from OnDestroy, when the controller may already be gone; Instance() is then not
    // called.
    if (!VOController::IsInstanceNull())
        VOController::Instance().m_OnQueuedVOsEnded.Remove(this, &KissRuziReridOutroState::VOEnded);
}

void KissRuziReridOutroState::OnDestroy() {
    StopListening();
    KissRuziReridState::OnDestroy();
}

} // namespace Plumo
