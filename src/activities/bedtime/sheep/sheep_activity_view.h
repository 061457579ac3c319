#pragma once
// Counting sheep: animals cross the boy's dream, a tapped sheep disappears in a puff and is counted aloud; with each the sky
// grows darker and the boy sleepier. The tenth sheep ends the activity.
//
// Invariants: a track is busy exactly while an animal of m_SpawnedAnimals is on it; at most two sheep are on the screen,
// and when there is none the next animal is a sheep.
#include "activities/bedtime/sheep/tappable_animal.h"
#include "activities/shared/shared_sounds.h"
#include "flow/activity_view.h"
#include "flow/reminder.h"
#include "media/vo_constants.h"

#include <memory>
#include <utility>
#include <vector>

namespace engine {
class ClipPlayer;
class Template;
} // namespace engine

namespace Plumo {

class IdleCharacter;
class SingleAnimationWrapper;

class SheepActivityView : public ActivityView {
public:
    enum class eAnimalType { SHEEP, BIRD, RABBIT };
    static constexpr const char* SHEEP_DISAPPEAR_SFX = SharedSounds::POUF;
    static constexpr float SPAWN_MIN_INTERVALS = 1, SPAWN_MAX_INTERVALS = 3;
    static constexpr int NUMBER_OF_SHEEP_TO_TAP = 10;
    static constexpr int MAX_NUMBER_OF_SHEEP = 2; // on the screen at once
    static constexpr int MIN_ANIMAL_NUMBER = 3;   // with fewer, the next one comes at once

    static constexpr const char* AWAKE_CHARACTER_ANIMATION_NAME = "Awake";
    static constexpr const char* SEMI_AWAKE_CHARACTER_ANIMATION_NAME = "Semi Awake";
    static constexpr const char* SLEEPING_CHARACTER_ANIMATION_NAME = "falling a sleep";

    static void Describe(engine::Type<SheepActivityView>& type);

    void OnFrame() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnGameBegin() override;
    void StopSpawningAnimals();
    int NumberOfSheepTapped() const { return m_NumberOfSheepTapped; }

private:
    // --- Spawning
    void SpawnTimerExpired();
    void SpawnAnimal();
    using Weights = std::vector<std::pair<eAnimalType, float>>;
    eAnimalType GetNextAnimalTypeToSpawn() const;
    static eAnimalType ChooseRandomAnimal(const Weights& weights);
    int NumberOfSheepSpawned() const;
    std::vector<AnimalTrack*> FreeTracks(eAnimalType type) const;
    void RemoveAnimal(TappableAnimal* animal);

    // --- Counting
    void OnSheepTapped(TappableAnimal& sheep);
    void FallAsleep();
    void SheepExplosionEventReached(const engine::Value& sheep);
    void UpdateScene();

    // --- Hints
    void PointAt(const TappableAnimal& sheep);
    void OnNoSheepTappedTimerDone() { m_PlayNoSheepTappedVO = true; }
    void StartNoSheepTappedTimer();

    std::vector<engine::Ref<AnimalTrack>> m_Tracks;
    std::shared_ptr<engine::Template> m_Sheep, m_Bird, m_Rabbit;
    engine::Ref<SingleAnimationWrapper> m_StarsAnimation; // its end ends the activity
    std::shared_ptr<engine::Template> m_SheepExpodeAnimation;
    engine::Ref<engine::SceneObject> m_DarkSky;     // its alpha is the night's darkness
    engine::Ref<engine::SceneObject> m_DarkOverlay; // darkens everything in front of the sky
    engine::Ref<IdleCharacter> m_TobikEyes;
    engine::Ref<engine::ClipPlayer> m_Hand; // may be missing

    Timer m_SpawnTimer;
    int m_NumberOfSheepTapped = 0;
    std::vector<engine::Ref<TappableAnimal>> m_SpawnedAnimals;
    bool m_GamePlaying = false; // new animals are spawned
    Reminder m_Reminder{{.Seconds = 10,
                         .Lines = Reminder::Line(VOConstants::SHEEP_HINT_INACTIVE),
                         .Repeats = false,
                         .OncePerGame = true}};
    Timer m_NoSheepTappedTimer{20};
    bool m_PlayNoSheepTappedVO = false; // the next sheep comes with a spoken hint
};
ENUM_NAMES(SheepActivityView::eAnimalType, SHEEP, BIRD, RABBIT)

} // namespace Plumo
