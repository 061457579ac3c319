/*
 * Leads the activity from the choice of a constellation through the joining of its stars to its
 * picture. ConstellationContext picks a name when it starts, and both states read it through
 * Constellation(). ConstellationsState passes the name to the dots controller and is done when the
 * controller reports the end of the game. ConstellationRevealState fades the picture in, waits a
 * little and is done; the firework it starts runs on timers of its own, and the state doesn't wait
 * for it.
 */
#include "activities/bedtime/constellations/constellation_states.h"

#include "activities/bedtime/constellations/constellation_dots.h"
#include "core/math/ranges.h"
#include "core/time/pause_manager.h"
#include "engine/graphics/particles.h"
#include "engine/graphics/renderer.h"
#include "flow/character_item.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/sprites/plumo_sprite.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(ConstellationContext)
REGISTER_TYPE(ConstellationMiniGameState)
REGISTER_TYPE(ConstellationsState)
REGISTER_TYPE(ConstellationRevealState)
REGISTER_TYPE(Firework)

// All constellations, and what is said of each when it is finished.
static constexpr struct {
    // This name also ends the path of the layout, selects the picture's sprite and finds the
    // music, so it has to be the same in all of them.
    const char* Name;
    const sVOLine& End;
} CONSTELLATIONS[] = {{ConstellationContext::DRAGON, VOConstants::CONSTELLATIONS_END_DRAGON},
                      {ConstellationContext::FLOWER, VOConstants::CONSTELLATIONS_END_FLOWER}};

void ConstellationContext::OnStart() {
    CustomContext::OnStart();
    std::vector<CharacterItem> items;
    for (const auto& constellation : CONSTELLATIONS)
        items.push_back({constellation.Name, constellation.Name});
    m_CurrentConstellation = CharacterItem::GetRandomItem(items).m_Data;
}

std::string ConstellationMiniGameState::Constellation() const {
    const auto* context = dynamic_cast<ConstellationContext*>(CurrentContext().Get());
    // The name is empty if the current context is of another type or there is none.
    return context ? context->CurrentConstellation() : "";
}

// --- Joining the stars

void ConstellationsState::Describe(engine::Type<ConstellationsState>& type) {
    type.Inherits<ConstellationMiniGameState>();
    type.Field("m_DotController", &ConstellationsState::m_DotController);
}

void ConstellationsState::OnStart() {
    ConstellationMiniGameState::OnStart();
    if (m_DotController) m_DotController->RegisterObserver(this);
}

void ConstellationsState::OnBegin() {
    ConstellationMiniGameState::OnBegin();
    if (!m_DotController) return MiniGameDone();
    // The name comes first: it loads the dots that OnBegin works on, and it decides where the
    // closing guide line goes.
    m_DotController->SetConstellation(Constellation());
    m_DotController->OnBegin();
    if (!m_DotController->IsGameStarted()) MiniGameDone(); // without stars the child would be stuck
}

void ConstellationsState::OnNotify(ISubject* subject, const engine::Value& args) {
    ConstellationMiniGameState::OnNotify(subject, args);
    // The controller also sends its constellation's name and DOT_TOUCHED, which don't matter here.
    if (!args.Is(GameConstants::MINI_GAME_OVER)) return;
    MiniGameDone();
    PlayEndVO();
}

void ConstellationsState::PlayEndVO() const {
    AudioManager::Instance().PlaySFX(CONSTELLATION_COMPLETE_SFX);
    // A name that isn't in the table gets the sound but no spoken line.
    for (const auto& [name, end] : CONSTELLATIONS)
        if (Constellation() == name) VOController::Instance().PlayNextVO(end);
}

// --- The picture

void ConstellationRevealState::Describe(engine::Type<ConstellationRevealState>& type) {
    type.Inherits<ConstellationMiniGameState>();
    type.Field("m_ToBeRevealed", &ConstellationRevealState::m_ToBeRevealed);
    type.Field("m_Firework", &ConstellationRevealState::m_Firework);
}

ConstellationRevealState::ConstellationRevealState() {
    // The timers form a chain: 2 seconds of fading in, then 2 seconds of waiting, so the state is
    // done after about 4 seconds.
    m_Reveal.m_OnUpdate.Add(this, &ConstellationRevealState::Reveal);
    m_Reveal.m_OnDone.Add(this, &ConstellationRevealState::StartTimeoutTimer);
    m_TimeOut.m_OnDone.Add(this, &ConstellationRevealState::MiniGameDone);
}

void ConstellationRevealState::OnBegin() {
    ConstellationMiniGameState::OnBegin();
    if (m_ToBeRevealed) {
        m_ToBeRevealed->SetActive(true);
        if (auto* picture = m_ToBeRevealed->FindComponent<PlumoSprite>())
            picture->SwitchSprite(Constellation());
    }
    if (m_Firework) m_Firework->BeginFireworks();
    m_Reveal.Start();
    // Sets the alpha at once, so that the picture isn't seen at its earlier alpha before the first
    // update.
    Reveal();
}

void ConstellationRevealState::OnFrame() {
    m_Reveal.Update();
    m_TimeOut.Update();
}

void ConstellationRevealState::Reveal() {
    constexpr float MAX_ALPHA = 0.8f; // the stars stay visible through it
    auto* picture = m_ToBeRevealed ? m_ToBeRevealed->FindComponent<engine::MeshRenderer>() : nullptr;
    // With 2 seconds left the value is -0.2, clamped to 0; with 1 second left it is 0.3, and at
    // the end 0.8. The picture therefore stays invisible for the first 0.4 seconds.
    if (picture) picture->SetAlpha(std::clamp(MAX_ALPHA - m_Reveal.TimeLeft() / REAVEAL_TIME, 0.0f, 1.0f));
}

// OnLaunchTimerDone and IsFinished use the burst directly and rely on this requirement.
void Firework::Describe(engine::Type<Firework>& type) { type.Requires<engine::ParticleBurst>(); }

Firework::Firework() {
    m_LaunchTimer.m_OnDone.Add(this, &Firework::OnLaunchTimerDone);
    m_DurationTimer.m_OnDone.Add(this, &Firework::OnDurationTimerDone);
}

void Firework::BeginFireworks() {
    m_IsFinished = false;
    StartLaunchTimer();
    m_DurationTimer.Start();
}

void Firework::StartLaunchTimer() {
    constexpr MinMaxFloat INTERVAL{0.1f, 0.5f};
    m_LaunchTimer.Start(INTERVAL.GetRandomValue());
}

void Firework::OnLaunchTimerDone() {
    constexpr MinMaxInt EMIT_COUNT{1, 4};
    // Each launch arms the next one after a new random interval, and this goes on until
    // OnDurationTimerDone stops the launch timer.
    StartLaunchTimer();
    FindComponent<engine::ParticleBurst>()->Emit(EMIT_COUNT.GetRandomValue());
}

void Firework::OnDurationTimerDone() {
    m_LaunchTimer.Stop();
    m_IsFinished = true;
}

bool Firework::IsFinished() const {
    // Particles may outlive the 4.2 seconds of launches, so both conditions are needed.
    return m_IsFinished && !FindComponent<engine::ParticleBurst>()->HasParticles();
}

void Firework::OnFrame() {
    // Neither timer is updated during a pause, so no launch happens in it and the show doesn't end
    // unseen.
    if (PauseManager::Instance().IsPaused()) return;
    m_LaunchTimer.Update();
    m_DurationTimer.Update();
}

} // namespace Plumo
