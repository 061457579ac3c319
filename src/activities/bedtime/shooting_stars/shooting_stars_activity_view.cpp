/*
 * Flies stars across the sky and keeps those the child catches. ShootingStarState spawns a star,
 * observes it, and spawns the next when that one is tapped or reaches its end. The fifth catch
 * sends MINI_GAME_OVER, on which ShootingStarsView completes the activity; the view ends the game
 * later, when a notification carries a state that is done. HintStar listens to the same stream of
 * new stars, catches and escapes, and from it decides whether a hand should point at the current
 * star.
 */
#include "activities/bedtime/shooting_stars/shooting_stars_activity_view.h"

#include "engine/animation/clip_player.h"
#include "engine/animation/tween.h"
#include "engine/objects/random.h"
#include "engine/objects/scenes.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"

#include <algorithm>

namespace Plumo {

using engine::Value;

REGISTER_TYPE(ShootingStarsView)
REGISTER_TYPE(ShootingStarState)
REGISTER_TYPE(HintStar)

void ShootingStarsView::OnGameBegin() {
    if (m_MiniGameContext) m_MiniGameContext->SetCurrentState(ShootingStarState::SHOOTING_STARS);
    ActivityView::OnGameBegin();
}

void ShootingStarsView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    // Completing and ending are two steps: the last catch completes the activity at once, while
    // GameEnd waits until StarAnimationDone has marked the state as done.
    if (args.Is(GameConstants::MINI_GAME_OVER)) Complete();
    const auto* state = args.As<ShootingStarState*>();
    if (state && state->IsDone()) GameEnd();
}

// --- The game

void ShootingStarState::Describe(engine::Type<ShootingStarState>& type) {
    type.Inherits<CustomState>();
    type.Field("m_Tracks", &ShootingStarState::m_Tracks);
    type.Field("m_StarPrefab", &ShootingStarState::m_StarPrefab);
    type.Field("m_StarsAnimation", &ShootingStarState::m_StarsAnimation);
    type.Field("m_ExclusionZones", &ShootingStarState::m_ExclusionZones);
}

// Start is called when the game begins and after each of the first four catches, so the ten
// seconds run from the last catch. A star that escapes doesn't restart them.
ShootingStarState::ShootingStarState()
    : m_InactivityTimerVO({.Seconds = 10,
                           .Lines = Reminder::Line(VOConstants::SHOOTING_STARS_TAP_INACTIVITY),
                           .Repeats = false}) {}

void ShootingStarState::OnBegin() {
    CustomState::OnBegin();
    SpawnStar();
    m_InactivityTimerVO.Start();
}

void ShootingStarState::OnEnd() {
    CustomState::OnEnd();
    // The list holds caught stars as well as the one in flight, because a star leaves it only
    // through RemoveStar.
    for (const auto& star : m_SpawnedStars)
        if (star) star->UnregisterObserver(this);
}

void ShootingStarState::SpawnStar() {
    // If the child leaves as a star ends, the looping sound of the next one would never stop
    if (!IsActiveAndEnabled()) return;
    ShootingStarsTrack* track = m_StarPrefab ? GetRandomTrack() : nullptr;
    if (!track) return;
    // A caught star keeps its track busy, so by the fifth star four tracks can be taken and a
    // fifth must be free.
    track->SetBusy(true);
    auto* star = engine::Instantiate<ShootingStarsStar>(*m_StarPrefab, &Owner());
    // Observing comes before Initialize and Begin so that nothing the star reports from there on
    // is missed.
    star->RegisterObserver(this);
    star->Initialize(track);
    star->Begin();
    m_SpawnedStars.push_back(star);
    NotifyObservers(star);
}

// Returns each track once, in random order, before any repeats. Skips busy ones.
ShootingStarsTrack* ShootingStarState::GetRandomTrack() {
    const auto isBusy = [](const auto& track) { return !track || track->Busy(); };
    // An empty list counts as all busy, so this also fills it the first time. With tracks A, B, C
    // and a caught star on A, the refill brings back all three, and the filter below leaves B and
    // C to pick from.
    if (std::ranges::all_of(m_CurrentAvailableTracks, isBusy)) m_CurrentAvailableTracks = m_Tracks;
    auto free = m_CurrentAvailableTracks;
    std::erase_if(free, isBusy);
    if (free.empty()) return nullptr;
    const auto track = engine::Random::Pick(free);
    std::erase(m_CurrentAvailableTracks, track);
    return track.Get();
}

void ShootingStarState::OnNotify(ISubject* subject, const Value& args) {
    CustomState::OnNotify(subject, args);
    auto* star = dynamic_cast<ShootingStarsStar*>(subject);
    if (!star) return;
    if (args.Is(ShootingStarsStar::eState::TAPPED)) OnStarTapped(*star);
    if (!args.Is(ShootingStarsStar::eState::END)) return;
    // Removing comes first because it frees the track, which the next star may need. The star must
    // not be used after it.
    RemoveStar(*star);
    SpawnStar();
}

void ShootingStarState::OnStarTapped(ShootingStarsStar& star) {
    constexpr std::array PRAISED = {1, 2, 5};
    // This has to go out before SpawnStar: HintStar stops its delay on a catch and starts it on a
    // new star, so the other order would cancel the hint for the new star.
    NotifyObservers(STAR_TAPPED);
    const int count = ++m_NumberOfStarsTapped;
    // The position in PRAISED selects the line: the fifth catch is found at index 2 and plays the
    // third one. Catches 3 and 4 pass without praise.
    const auto praise = std::ranges::find(PRAISED, count);
    if (praise != PRAISED.end())
        VOController::Instance().PlayVO(VOConstants::TAP_SHOOTING_STARS[size_t(praise - PRAISED.begin())]);
    PlaceCaughtStar(star);
    if (count < NUMBER_OF_STARS_TO_TAP) {
        SpawnStar();
        return m_InactivityTimerVO.Start();
    }
    m_InactivityTimerVO.Stop();
    NotifyObservers(GameConstants::MINI_GAME_OVER);
    SingleAnimationWrapper::PlayOrSkip(m_StarsAnimation, {this, &ShootingStarState::StarAnimationDone});
}

// Leaves the star where it was caught, or moves it to the nearest place with enough distance to other stars, the moon's path
// and the home button.
void ShootingStarState::PlaceCaughtStar(ShootingStarsStar& star) {
    constexpr engine::Vector2 MIN_POSITION(-420, -70), MAX_POSITION(420, 320);
    constexpr float STEP = 30, DISTANCE = 175, DURATION = 1.4f;
    engine::Vector3 position = star.Owner().Position();
    // The count has already been raised, so the first catch moves back by 4 and the fifth by 0.
    position.z += float(NUMBER_OF_STARS_TO_TAP - m_NumberOfStarsTapped); // behind those that still fly
    star.Owner().SetPosition(position);

    const engine::Vector2 caught(position);
    // The cost is the way to move plus 20 for each unit of the deepest overlap. Caught 100 from
    // the centre of a zone with radius 175, a star lacks 75 and staying costs 1500, so a free
    // place 80 away, at cost 80, wins.
    const auto cost = [&](engine::Vector2 at) {
        constexpr float OVERLAP_WEIGHT = 20; // weight of a missing unit of distance
        float overlap = 0;
        for (const engine::Vector3& zone : m_ExclusionZones)
            overlap = std::max(overlap, zone.z - glm::distance(at, engine::Vector2(zone)));
        return glm::distance(at, caught) + OVERLAP_WEIGHT * overlap;
    };
    // Staying is the first candidate and a grid point must be strictly cheaper, so a star caught
    // clear of all zones costs 0 and stays, even outside the grid's limits.
    engine::Vector2 target = caught;
    for (float x = MIN_POSITION.x; x <= MAX_POSITION.x; x += STEP)
        for (float y = MIN_POSITION.y; y <= MAX_POSITION.y; y += STEP)
            if (cost({x, y}) < cost(target)) target = {x, y};
    // The zone is set at the target, not at the present position, so a later star keeps clear of
    // this one even while it is still gliding there.
    m_ExclusionZones.push_back({target, DISTANCE});
    if (target != caught)
        engine::Tweens::Move(star.Owner(), {target, position.z}, DURATION).Ease(engine::eEase::IN_OUT_SINE);
}

void ShootingStarState::RemoveStar(ShootingStarsStar& star) {
    star.UnregisterObserver(this);
    if (star.Track()) star.Track()->SetBusy(false);
    std::erase(m_SpawnedStars, &star);
    engine::Destroy(&star.Owner());
    NotifyObservers(REACHED_END);
}

// --- The hand

void HintStar::Describe(engine::Type<HintStar>& type) {
    type.Inherits<Observer>();
    type.Field("m_HintAnimation", &HintStar::m_HintAnimation);
    type.Field("m_AnimationName", &HintStar::m_AnimationName);
}

HintStar::HintStar() { m_DelayTimer.m_OnDone.Add(this, &HintStar::PlayHint); }

void HintStar::ShowHand(bool isShown) {
    if (m_HintAnimation) m_HintAnimation->Owner().SetActive(isShown);
}

void HintStar::OnNotify(ISubject*, const Value& args) {
    if (auto* star = args.As<ShootingStarsStar*>()) {
        m_Star = star;
        ShowHand(false);
        m_DelayTimer.Start();
    } else if (args.Is(ShootingStarState::STAR_TAPPED)) {
        m_PreviousTapped = true;
        ++m_Count;
        ShowHand(false);
        m_DelayTimer.Stop();
    } else if (args.Is(ShootingStarState::REACHED_END)) {
        m_PreviousTapped = false;
    }
}

void HintStar::OnFrame() {
    // Smaller z is nearer, so the hand lies in front of the star. It is moved before the timer
    // runs, and so is already in place when PlayHint shows it.
    if (m_HintAnimation && m_Star)
        m_HintAnimation->Owner().SetPosition(m_Star->Owner().Position() - engine::Vector3(0, 0, 1));
    m_DelayTimer.Update();
    if (m_Star && m_Star->State() == ShootingStarsStar::eState::FADING_OUT)
        ShowHand(false); // it can't be caught any more
}

void HintStar::PlayHint() {
    // With fewer than two catches the hand appears for any star that outlasts the delay. From two
    // on, it appears only if the star before escaped, as REACHED_END clears the flag.
    if (m_Count >= REQUIRED_HINT && m_PreviousTapped) return;
    m_PreviousTapped = true;
    ShowHand(true);
    if (m_HintAnimation) m_HintAnimation->Play(m_AnimationName);
}

} // namespace Plumo
