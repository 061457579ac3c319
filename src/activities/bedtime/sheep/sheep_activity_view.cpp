/*
 * Keeps animals coming on a set of tracks, counts the sheep that are tapped, and darkens the scene
 * with each one until the game is finished. OnFrame drives the timers, whose callbacks spawn
 * animals or deal with a long time without a sheep. Spawned animals report their states to
 * OnNotify, which removes, points at or counts them. SpawnAnimal and RemoveAnimal are a pair:
 * between them an animal is in m_SpawnedAnimals, is observed and keeps its track busy.
 */
#include "activities/bedtime/sheep/sheep_activity_view.h"

#include "core/texts/names.h"
#include "core/time/pause_manager.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/random.h"
#include "engine/objects/scenes.h"
#include "flow/fade_controller.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"
#include "presentation/animation/idle_character.h"
#include "services/configuration/configuration_manager.h"

#include <algorithm>
#include <array>

namespace Plumo {

using engine::Value;
using PlumoStudios::Configurations::ConfigurationManager;

REGISTER_TYPE(SheepActivityView)

void SheepActivityView::Describe(engine::Type<SheepActivityView>& type) {
    type.Inherits<ActivityView>();
    type.Field("m_Tracks", &SheepActivityView::m_Tracks);
    type.Field("m_Sheep", &SheepActivityView::m_Sheep);
    type.Field("m_Bird", &SheepActivityView::m_Bird);
    type.Field("m_Rabbit", &SheepActivityView::m_Rabbit);
    type.Field("m_StarsAnimation", &SheepActivityView::m_StarsAnimation);
    type.Field("m_SheepExpodeAnimation", &SheepActivityView::m_SheepExpodeAnimation);
    type.Field("m_DarkSky", &SheepActivityView::m_DarkSky);
    type.Field("m_DarkOverlay", &SheepActivityView::m_DarkOverlay);
    type.Field("m_TobikEyes", &SheepActivityView::m_TobikEyes);
    type.Field("m_Hand", &SheepActivityView::m_Hand);
    type.Method("StopSpawningAnimals", &SheepActivityView::StopSpawningAnimals);
}

// --- Lifecycle

void SheepActivityView::OnGameBegin() {
    ActivityView::OnGameBegin();
    m_SpawnTimer.m_OnDone.Replace(this, &SheepActivityView::SpawnTimerExpired);
    m_NoSheepTappedTimer.m_OnDone.Replace(this, &SheepActivityView::OnNoSheepTappedTimerDone);

    // Called directly so that the first animal doesn't wait for an interval. With no sheep around
    // yet, it is a sheep that is asked for. The call also starts the spawn timer.
    SpawnTimerExpired();
    m_GamePlaying = true;
    m_Reminder.Start();
    StartNoSheepTappedTimer();
}

void SheepActivityView::OnFrame() {
    // A pause holds all three timers as well as the refill below.
    if (PauseManager::Instance().IsPaused()) return;
    // Below the minimum, one animal per frame is tried without waiting, and each try starts a new
    // interval. If no track is free, nothing appears and the next frame tries again.
    if (m_GamePlaying && m_SpawnedAnimals.size() < MIN_ANIMAL_NUMBER) SpawnTimerExpired();
    m_SpawnTimer.Update();
    m_Reminder.Update();
    m_NoSheepTappedTimer.Update();
}

void SheepActivityView::StopSpawningAnimals() {
    m_SpawnTimer.Stop();
    // Stopping the timer isn't enough: while this is true, OnFrame would refill the scene and
    // start the timer again as animals leave.
    m_GamePlaying = false;
}

// --- Spawning

void SheepActivityView::SpawnTimerExpired() {
    SpawnAnimal();
    m_SpawnTimer.Start(engine::Random::Float(SPAWN_MIN_INTERVALS, SPAWN_MAX_INTERVALS));
}

void SheepActivityView::SpawnAnimal() {
    // Rabbits share the tracks of the sheep, so these two checks cover all types. One free track
    // also means that GetNextAnimalTypeToSpawn has at least one candidate to draw from.
    if (FreeTracks(eAnimalType::SHEEP).empty() && FreeTracks(eAnimalType::BIRD).empty()) return;
    const eAnimalType type = GetNextAnimalTypeToSpawn();
    const auto& original = type == eAnimalType::SHEEP  ? m_Sheep
                           : type == eAnimalType::BIRD ? m_Bird
                                                       : m_Rabbit;
    const std::vector<AnimalTrack*> tracks = FreeTracks(type);
    // The choice can still fail here, as when a sheep is asked for while only bird tracks are
    // free.
    if (!original || tracks.empty()) return;

    // The hint waits for a sheep to appear, so that there is one to tap. While voice-overs are
    // suspended the flag stays set, and a later sheep brings the hint.
    if (type == eAnimalType::SHEEP && m_PlayNoSheepTappedVO && !VOController::Instance().IsSuspended()) {
        VOController::Instance().PlayVO(VOConstants::SHEEP_HINT_NOSHEEP);
        m_PlayNoSheepTappedVO = false;
    }
    AnimalTrack* track = engine::Random::Pick(tracks);
    track->SetBusy(true);
    auto* animal = engine::Instantiate<TappableAnimal>(*original, &Owner());
    // Observed before Begin, so that no state change during the start is missed.
    animal->RegisterObserver(this);
    animal->Initialize(FindComponent<engine::Collider2D>(), track);
    animal->Begin();
    m_SpawnedAnimals.push_back(animal);
}

// Birds have tracks of their own.
std::vector<AnimalTrack*> SheepActivityView::FreeTracks(eAnimalType type) const {
    std::vector<AnimalTrack*> free;
    for (const auto& track : m_Tracks)
        if (track && !track->Busy() && track->IsOnlyForBirds() == (type == eAnimalType::BIRD))
            free.push_back(track.Get());
    return free;
}

// A tapped sheep still counts until RemoveAnimal takes it out, so it also holds back the next one
// at the maximum.
int SheepActivityView::NumberOfSheepSpawned() const {
    return int(std::ranges::count_if(m_SpawnedAnimals, [](const auto& animal) {
        return dynamic_cast<SheepTappableAnimal*>(animal.Get()) != nullptr;
    }));
}

SheepActivityView::eAnimalType SheepActivityView::GetNextAnimalTypeToSpawn() const {
    const int sheep = NumberOfSheepSpawned();
    // Without a sheep the child could not go on, so the weights are skipped.
    if (sheep == 0) return eAnimalType::SHEEP;
    Weights weights;
    for (const eAnimalType type : {eAnimalType::SHEEP, eAnimalType::BIRD, eAnimalType::RABBIT}) {
        if (FreeTracks(type).empty()) continue;
        // At the maximum of sheep their tracks can still go to rabbits, which keeps the list from
        // being empty.
        if (type == eAnimalType::SHEEP && sheep >= MAX_NUMBER_OF_SHEEP) continue;
        const std::string key = "SheepActivity" + EnumToAssetName(engine::NameOf(type)) + "Probability";
        // A type without a configured value has weight 0 and is not drawn, unless it is the last
        // resort of ChooseRandomAnimal.
        weights.emplace_back(type, ConfigurationManager::Instance().GetFloatValue(key, 0));
    }
    return ChooseRandomAnimal(weights);
}

SheepActivityView::eAnimalType SheepActivityView::ChooseRandomAnimal(const Weights& weights) {
    float sum = 0;
    for (const auto& [type, weight] : weights) sum += weight;
    // The weights needn't add up to 1. With 5, 3 and 2 the sum is 10; a draw of 0.6 gives 6, which
    // is past the first weight and leaves 1, and 1 < 3 picks the second.
    float drawn = engine::Random::Float(0, 1) * sum;
    for (const auto& [type, weight] : weights) {
        if (drawn < weight) return type;
        drawn -= weight;
    }
    // Reached when rounding leaves a remainder or all weights are 0. The list must not be empty.
    return weights.back().first;
}

// Takes the animal out of the list and stops observing it before its object is destroyed. Freeing
// the track makes room for the next spawn.
void SheepActivityView::RemoveAnimal(TappableAnimal* animal) {
    std::erase(m_SpawnedAnimals, animal);
    animal->UnregisterObserver(this);
    if (animal->Track()) animal->Track()->SetBusy(false);
    engine::Destroy(&animal->Owner());
}

// --- Counting

void SheepActivityView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    auto* animal = dynamic_cast<TappableAnimal*>(subject);
    if (!animal) return;
    // The checks below don't match LEAVING, so the animal isn't used after its removal.
    if (args.Is(TappableAnimal::eState::LEAVING)) RemoveAnimal(animal);
    if (args.Is(TappableAnimal::eState::IDLE) && dynamic_cast<SheepTappableAnimal*>(animal)) PointAt(*animal);
    if (!args.Is(TappableAnimal::eState::TAPPED)) return;

    if (m_Hand) m_Hand->Owner().SetActive(false);
    if (dynamic_cast<SheepTappableAnimal*>(animal))
        OnSheepTapped(*animal);
    else
        VOController::Instance().PlayShuffledVO(VOConstants::SHEEP_WRONG_FEEDBACK);
    // Any tapped animal counts as activity for the reminder, but only a sheep restarts the timer
    // for missing sheep.
    m_Reminder.Touched();
}

// The hint hand taps on a resting sheep until the first one is counted, and again after a long time without one.
void SheepActivityView::PointAt(const TappableAnimal& sheep) {
    constexpr float BODY = 70; // above its feet
    const bool isHelpDue = m_NumberOfSheepTapped == 0 || m_NoSheepTappedTimer.IsDone();
    if (!m_Hand || !m_GamePlaying || !isHelpDue) return;
    if (m_Hand->Owner().IsActive() && m_Hand->IsPlaying("TapOnce")) return; // still tapping on another sheep
    const engine::Vector3 feet = sheep.Owner().Position();
    m_Hand->Owner().SetPosition({feet.x, feet.y + BODY, m_Hand->Owner().Position().z});
    m_Hand->Owner().SetActive(true);
    m_Hand->Rewind();
    m_Hand->Play("TapOnce");
}

void SheepActivityView::OnSheepTapped(TappableAnimal& sheep) {
    // The last sheep gets no number, as it ends the game. Nine entries therefore serve a goal of
    // ten at most; a higher one needs more of them.
    constexpr std::array COUNTS = {
        VOConstants::SHEEP_SHEEP1, VOConstants::SHEEP_SHEEP2, VOConstants::SHEEP_SHEEP3,
        VOConstants::SHEEP_SHEEP4, VOConstants::SHEEP_SHEEP5, VOConstants::SHEEP_SHEEP6,
        VOConstants::SHEEP_SHEEP7, VOConstants::SHEEP_SHEEP8, VOConstants::SHEEP_SHEEP9};
    const int count = ++m_NumberOfSheepTapped;
    if (m_SheepExpodeAnimation) {
        auto* puff = engine::Instantiate<SingleAnimationWrapper>(*m_SheepExpodeAnimation, &Owner());
        puff->Owner().SetPosition(sheep.Owner().Position());
        // The sheep travels along as the argument and is removed when the animation reaches its
        // event, not at the tap. Without this animation it stays until it reports LEAVING.
        puff->Play(nullptr, {this, &SheepActivityView::SheepExplosionEventReached}, &sheep);
        AudioManager::Instance().PlaySFX(SHEEP_DISAPPEAR_SFX);
    }
    // An exact match, so that further sheep tapped during the ending can't finish the game again.
    if (count == NUMBER_OF_SHEEP_TO_TAP) {
        FallAsleep();
    } else {
        if (count < NUMBER_OF_SHEEP_TO_TAP) VOController::Instance().PlayVO(COUNTS[size_t(count - 1)]);
        StartNoSheepTappedTimer();
    }
    UpdateScene();
}

// Stops the spawning and both hint timers, so that no new animal or reminder disturbs the ending.
// Animals already there stay until they leave.
void SheepActivityView::FallAsleep() {
    StopSpawningAnimals();
    if (m_TobikEyes) m_TobikEyes->Stop();
    FinishGame(m_StarsAnimation.Get());
    m_Reminder.Stop();
    m_NoSheepTappedTimer.Stop();
}

void SheepActivityView::SheepExplosionEventReached(const Value& sheep) {
    if (auto* animal = sheep.As<TappableAnimal*>()) RemoveAnimal(animal);
}

static void Darken(engine::SceneObject* night, float darkness) {
    constexpr float SECONDS = 2;
    const auto* renderer = night ? night->FindInChildren<engine::Renderer>() : nullptr;
    // The present alpha is passed along, so that a quick second tap carries on from the darkness
    // reached so far. An unset object or one without a renderer is left out.
    if (renderer) FadeController::Instance().FadeToColor({}, SECONDS, night, darkness, renderer->GetAlpha());
}

void SheepActivityView::UpdateScene() {
    constexpr float OVERLAY_ALPHA = 0.4f; // at its darkest
    const int count = m_NumberOfSheepTapped;
    // The cast avoids an integer division, which would give 0 until the goal. Halfway there the
    // sky gets 0.5 and the overlay 0.5 * 0.4 = 0.2.
    const float darkness = float(count) / NUMBER_OF_SHEEP_TO_TAP;
    Darken(m_DarkSky.Get(), darkness);
    Darken(m_DarkOverlay.Get(), darkness * OVERLAY_ALPHA);
    if (m_TobikEyes)
        m_TobikEyes->SetDynamicAnimation(count <= 2   ? AWAKE_CHARACTER_ANIMATION_NAME
                                         : count <= 5 ? SEMI_AWAKE_CHARACTER_ANIMATION_NAME
                                                      : SLEEPING_CHARACTER_ANIMATION_NAME);
}

// --- Hints

void SheepActivityView::StartNoSheepTappedTimer() {
    m_NoSheepTappedTimer.Start();
    // A sheep tapped in time also cancels a hint that was still waiting for the next spawn.
    m_PlayNoSheepTappedVO = false;
}

} // namespace Plumo
