#pragma once
// Shooting stars: one at a time flies across the sky, and the child taps it so that it stays there. After five of
// them the moon rises.
#include "activities/bedtime/shooting_stars/shooting_star.h"
#include "flow/activity_view.h"
#include "flow/reminder.h"

#include <memory>
#include <vector>

namespace engine {
class ClipPlayer;
class Template;
} // namespace engine

namespace Plumo {

class ShootingStarsView final : public ActivityView {
public:
    static void Describe(engine::Type<ShootingStarsView>& type) { type.Inherits<ActivityView>(); }
    void OnGameBegin() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
};

// The whole game. Its observers are notified of each new star, of each catch (STAR_TAPPED) and of each star that escaped
// (REACHED_END).
//
// Invariants: a track is busy while a star flies on it, and stays busy when the star was caught.
class ShootingStarState final : public CustomState {
public:
    static constexpr const char *SHOOTING_STARS = "SHOOTING_STARS", *STAR_TAPPED = "UnTappedStar",
                                *REACHED_END = "EndReach";
    static constexpr int NUMBER_OF_STARS_TO_TAP = 5;

    static void Describe(engine::Type<ShootingStarState>& type);
    ShootingStarState();

    const std::vector<engine::Ref<ShootingStarsStar>>& SpawnedStars() const { return m_SpawnedStars; }
    int NumberOfStarsTapped() const { return m_NumberOfStarsTapped; }

    void OnBegin() override;
    void OnEnd() override;
    void OnFrame() override { m_InactivityTimerVO.Update(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    void SpawnStar();
    ShootingStarsTrack* GetRandomTrack();
    void OnStarTapped(ShootingStarsStar& star);
    void PlaceCaughtStar(ShootingStarsStar& star);
    void RemoveStar(ShootingStarsStar& star);
    void StarAnimationDone(const engine::Value&) { m_IsDone = true; }

    std::vector<engine::Ref<ShootingStarsTrack>> m_Tracks;
    std::vector<engine::Ref<ShootingStarsTrack>> m_CurrentAvailableTracks; // left in this round
    std::shared_ptr<engine::Template> m_StarPrefab;
    engine::Ref<SingleAnimationWrapper> m_StarsAnimation; // plays at the end
    std::vector<engine::Ref<ShootingStarsStar>> m_SpawnedStars;
    std::vector<engine::Vector3> m_ExclusionZones; // no star is placed in these circles: x, y, radius
    int m_NumberOfStarsTapped = 0;
    Reminder m_InactivityTimerVO;
};

// A hand that points at the star that flies, until the child has caught two; later only after one that escaped.
class HintStar final : public Observer {
public:
    static void Describe(engine::Type<HintStar>& type);
    HintStar();
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnFrame() override;

private:
    void PlayHint();
    void ShowHand(bool isShown);

    static constexpr int REQUIRED_HINT = 2;
    engine::Ref<engine::ClipPlayer> m_HintAnimation;
    std::string m_AnimationName;
    engine::Ref<ShootingStarsStar> m_Star;
    int m_Count = 0;               // stars caught
    bool m_PreviousTapped = false; // false after a star escaped: the next one is pointed at
    Timer m_DelayTimer{1.5f};
};

} // namespace Plumo
