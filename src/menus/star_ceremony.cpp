/*
 * Plays the title's star ceremony as states that share one MainMenuStarContext: the small stars,
 * the big star and the wish to hand over. Apart from DefaultState, each state ends by setting
 * m_IsDone, often from the callback of a fade, tween, timer or observer. StarRevealState lights
 * the next small star and then leads to AllStarsCompletedState if no unlit one is left, otherwise
 * to DefaultState. Handlers that OnBegin adds to the fade controller or the big star are taken off
 * again in OnEnd.
 */
#include "menus/star_ceremony.h"

#include "ads/advertisement_helper.h"
#include "engine/animation/tween.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "flow/activity_manager.h"
#include "flow/fade_controller.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"
#include "presentation/animation/interpolation_animation.h"
#include "presentation/screen/camera_manager.h"
#include "services/saving/save_manager.h"

#include <limits>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(MainMenuStarContext)
REGISTER_TYPE(StarsFadeInState)
REGISTER_TYPE(MegaStarState)
REGISTER_TYPE(ShootingStarMicrophone)
REGISTER_TYPE(WishState)
REGISTER_TYPE(StarRevealState)
REGISTER_TYPE(AllStarsCompletedState)
REGISTER_TYPE(DefaultState)

static constexpr float STAR_FADE_IN_TIME = 1, BIG_STAR_MOVE_TIME = 2, BIG_STAR_TARGET_SCALE = 0.25f,
                       END_TIME_BUFFER = 1.5f, MICROPHONE_RAISING_DURATION = 1.5f;
static constexpr float DELAY_BEFORE_EXPLOSIONS = 1, DELAY_BETWEEN_EXPLOSION = 0.5f, EXPLOSION_DURATION = 1;
static constexpr Vector3 EXPLOSION_SCALE{0.75f, 0.75f, 1};
// Only chooses the speech for a full week. Whether the stars burst depends on the controller's
// list, not on this number.
static constexpr int NUMBER_OF_STARS = 7;

// m_StarController must be set, since Stars() dereferences it. m_BigStar may be empty: the states
// test GetBigStar() for null.
void MainMenuStarContext::Describe(Type<MainMenuStarContext>& type) {
    type.Inherits<CustomContext>();
    type.Field("m_BigStar", &MainMenuStarContext::m_BigStar);
    type.Field("m_StarController", &MainMenuStarContext::m_StarController);
}

// A cast to a reference throws std::bad_cast if the context has another type, so these states
// belong only in a machine with a MainMenuStarContext.
MainMenuStarContext& MainMenuStarsState::Context() const {
    return dynamic_cast<MainMenuStarContext&>(*CurrentContext());
}

void StarsFadeInState::OnBegin() {
    MainMenuStarsState::OnBegin();
    m_StarFadeInCount = 0;
    FadeController& fades = FadeController::Instance();
    // Only stars for which FadeToColor returns true are waited for. If there are none, no
    // completion would ever count down to zero, so the state ends at once.
    for (const auto& star : Context().Stars().Stars())
        if (fades.FadeToColor(FadeController::WHITE, STAR_FADE_IN_TIME, &star->Owner())) ++m_StarFadeInCount;
    if (m_StarFadeInCount == 0)
        m_IsDone = true;
    else
        fades.m_FadeToComplete.Add(this, &StarsFadeInState::OnFaded);
}

void StarsFadeInState::OnFaded(SceneObject* faded) {
    // The event belongs to the whole controller, so fades of other objects can arrive too. The
    // order of the conditions matters: the count falls only for a small star.
    if (faded && faded->FindComponent<MainMenuStar>() && --m_StarFadeInCount == 0) m_IsDone = true;
}

void StarsFadeInState::OnEnd() {
    MainMenuStarsState::OnEnd();
    FadeController::Instance().m_FadeToComplete.Remove(this, &StarsFadeInState::OnFaded);
}

void MegaStarState::Describe(Type<MegaStarState>& type) {
    type.Inherits<MainMenuStarsState>();
    type.Field("m_BigStarPosition", &MegaStarState::m_BigStarPosition);
}

void MegaStarState::OnBegin() {
    MainMenuStarsState::OnBegin();
    AudioManager::Instance().StopMusic();
    BigStar* star = Context().GetBigStar();
    if (!star) {
        m_IsDone = true;
        return;
    }
    // Observing starts before the animation, so that the IDLE which ends this state can't be
    // missed.
    star->RegisterObserver(this);
    star->Owner().SetActive(true);
    if (m_BigStarPosition) star->Owner().SetPosition(m_BigStarPosition->Position());
    star->PlayAppearAnimation();
}

void MegaStarState::OnNotify(ISubject* subject, const Value& args) {
    MainMenuStarsState::OnNotify(subject, args);
    if (args.Is(BigStar::eStates::IDLE)) m_IsDone = true;
}

void MegaStarState::OnEnd() {
    MainMenuStarsState::OnEnd();
    if (BigStar* star = Context().GetBigStar()) star->UnregisterObserver(this);
}

float ShootingStarMicrophone::MicrophoneHeight() const {
    // lowest() is the most negative float; min() would be a tiny positive one.
    float height = std::numeric_limits<float>::lowest();
    for (const Renderer* renderer : Owner().FindAllInChildren<Renderer>())
        height = std::max(height, renderer->WorldBounds().Size().y);
    return height;
}

void WishState::Describe(Type<WishState>& type) {
    type.Inherits<MainMenuStarsState>();
    type.Field("m_Microphone", &WishState::m_Microphone);
}

void WishState::OnBegin() {
    MainMenuStarsState::OnBegin();
    OnMicrophoneDenied();
}

void WishState::OnMicrophoneDenied() {
    // Set first, so that the state ends even without a microphone or camera. It doesn't wait for
    // the animation either, which has no callback.
    m_IsDone = true;
    const Camera* camera = CameraManager::Instance().MainCamera();
    if (!m_Microphone || !camera) return;
    // Turns the lowest float, returned when there is no renderer, into a height of 0.
    const float height = std::max(0.0f, m_Microphone->MicrophoneHeight());
    SceneObject& microphone = m_Microphone->Owner();
    const Vector3 position = microphone.LocalPosition();
    // The target is half the picture below the lower edge of a view centred on 0. With a height of
    // 2 and a camera size of 5, y becomes -1 - 5 = -6, so the top of the picture ends at -5.
    InterpolationAnimation::InterpolateObject(
        microphone, {position.x, -height / 2 - camera->Size(), position.z}, Vector3(0), Vector3(1),
        MICROPHONE_RAISING_DURATION, InterpolationAnimation::EaseInOutType::Cubique, nullptr)
        .StartAnimation();
}

StarRevealState::StarRevealState()
    : m_WaitTimer(END_TIME_BUFFER) {
    m_WaitTimer.m_OnDone.Add(this, &StarRevealState::OnWaitTimerDone);
}

void StarRevealState::OnBegin() {
    MainMenuStarsState::OnBegin();
    const MainMenuStar* next = Context().Stars().GetNextStarToTurnOn();
    BigStar* star = Context().GetBigStar();
    // Without a small star to fly to, or without the big star, the flight is left out, but the
    // pending flag and the wait are still dealt with.
    if (!next || !star) return OnArrived();
    const SceneObject& target = next->Owner();
    SceneObject& object = star->Owner();
    const Vector3 scale = target.Scale() * BIG_STAR_TARGET_SCALE;
    // Ends tweens still running on the big star, which would otherwise compete with the three
    // below.
    Tweens::Kill(&object);
    // One unit less in z keeps the big star from lying in the same plane as its target. Only this
    // tween reports its end; the other two last equally long.
    Tweens::Move(object, target.Position() - Vector3(0, 0, 1), BIG_STAR_MOVE_TIME)
        .Ease(eEase::IN_OUT_CUBIC)
        .OnComplete({this, &StarRevealState::OnArrived});
    Tweens::RotateLocal(object, target.LocalAngles(), BIG_STAR_MOVE_TIME).Ease(eEase::IN_OUT_CUBIC);
    Tweens::Scale(object, {scale.x, scale.y, 1}, BIG_STAR_MOVE_TIME).Ease(eEase::IN_OUT_CUBIC);
}

// Asks for the next star again instead of keeping the one from OnBegin. The state then stays for
// END_TIME_BUFFER until the timer sets m_IsDone.
void StarRevealState::OnArrived() {
    if (BigStar* star = Context().GetBigStar()) star->Owner().SetActive(false);
    // A cloud sync may have lit more stars since the big star started to move.
    if (MainMenuStar* next = Context().Stars().GetNextStarToTurnOn()) next->TurnOn(Context().CurrentWish);
    ActivityManager::SetStarPending(false);
    m_WaitTimer.Start();
    // Counted after TurnOn: with six of seven stars lit before, the count is now 7 and both parts
    // are requested, after the single star's speech from TurnOn.
    if (Context().Stars().NbOfStarsTurnOn() != NUMBER_OF_STARS) return;
    VOController::Instance().PlayVO(VOConstants::WIN_7STARS_PART1);
    VOController::Instance().PlayVO(VOConstants::WIN_7STARS_PART2);
}

std::string StarRevealState::GetNextStateId() const {
    return Context().Stars().AllStarsTurnOn() ? "ALL_STARS_COMPLETED_STATE" : "DEFAULT_STATE";
}

void AllStarsCompletedState::Describe(Type<AllStarsCompletedState>& type) {
    type.Inherits<MainMenuStarsState>();
    type.Field("PlayButton", &AllStarsCompletedState::PlayButton);
    type.Field("m_Celebration", &AllStarsCompletedState::m_Celebration);
}

void AllStarsCompletedState::OnBegin() {
    MainMenuStarsState::OnBegin();
    // First numbers the stars for their delays, then counts the bursts that are still to end.
    m_StarExplosionCount = 0;
    for (const Ref<MainMenuStar>& star : Context().Stars().Stars()) {
        if (star->StarState() != MainMenuStar::eState::TURN_ON) continue;
        // Saved at once for all stars, so that a new week begins even if the game is closed now.
        SaveManager::Instance().Save(MainMenuStar::Key(star->StarIndex()), false);
        // Unlit stars take no turn. The lit ones start after 1, 1.5, 2 seconds and so on, so the
        // seventh starts at 1 + 6 * 0.5 = 4 and ends at 5. Each star keeps its lit picture until
        // its own tween starts and calls Reset.
        Tweens::PunchScale(star->Owner(), EXPLOSION_SCALE, EXPLOSION_DURATION, 4, 0.5f)
            .Delay(DELAY_BEFORE_EXPLOSIONS + DELAY_BETWEEN_EXPLOSION * float(m_StarExplosionCount++))
            .OnStart({star.Get(), &MainMenuStar::Reset})
            .OnComplete({this, &AllStarsCompletedState::OnExploded});
    }
    // With no lit star OnExploded is never called, so the state has to end here.
    if (m_StarExplosionCount == 0) m_IsDone = true;
    if (m_Celebration) m_Celebration->Play();
    if (PlayButton) PlayButton->SetActive(false);
}

void AllStarsCompletedState::OnExploded() {
    if (--m_StarExplosionCount == 0) m_IsDone = true;
}

void AllStarsCompletedState::OnEnd() {
    MainMenuStarsState::OnEnd();
    // Undoes the hiding in OnBegin; without it the button would stay away after the ceremony.
    if (PlayButton) PlayButton->SetActive(true);
}

// The resting state: it doesn't set m_IsDone, and its next id is empty.
void DefaultState::OnBegin() {
    MainMenuStarsState::OnBegin();
    using Advertisements::AdvertisementHelper, Advertisements::AdvertisementLocationName::PAYOFF;
    AdvertisementHelper::PreloadAdvertisement(PAYOFF);
    AdvertisementHelper::ShowAdvertisement(PAYOFF);
}

} // namespace Plumo
