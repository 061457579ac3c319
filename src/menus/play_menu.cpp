/*
 * Runs the house map, where the child picks the evening's activities from icons in the rooms.
 * PlayMenuView chooses the first state and hands its parameters to PlayMenuContext, where the
 * states read them. The intro state creates a routine and presents the icons one after another;
 * the return state places them at once, darkens finished rooms and praises; the default state
 * repeats a hint; the reward state leaves for the film. PlayMenuState holds the shared steps and
 * reports their end through PlaceIconsDone and FadeRoomDone, which the other states override to go
 * on.
 */
#include "menus/play_menu.h"

#include "core/texts/names.h"
#include "engine/animation/tween.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/activity_metadata.h"
#include "flow/activity_view.h"
#include "flow/fade_controller.h"
#include "flow/flow_manager.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "other_games/button/hub_button_manager.h"
#include "platform/hardware_manager.h"
#include "presentation/animation/animation_components.h"
#include "presentation/animation/hover.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/touch/touch_manager.h"
#include "services/configuration/tunables.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/event_catalogue.h"

namespace Plumo {

using namespace engine;
using PlumoNetwork::Hub::Button::PlumoNetworkHubButtonManager;
using TobikKT::Activity;
using TobikKT::ActivityRef;
using TobikKT::eRooms;

REGISTER_TYPE(PlayMenuIcon)
REGISTER_TYPE(PlayMenuView)
REGISTER_TYPE(PlayMenuContext)
REGISTER_TYPE(PlayMenuIntroState)
REGISTER_TYPE(PlayMenuReturnFromGameState)
REGISTER_TYPE(PlayMenuDefaultState)
REGISTER_TYPE(PlayMenuRewardState)

namespace {

// The alpha of 153 / 255 is 0.6. It is also passed as the final alpha when a room's overlay fades
// in, so the room stays visible beneath.
constexpr Color ICON_OVERLAY_COLOR{74 / 255.f, 88 / 255.f, 129 / 255.f, 153 / 255.f};
constexpr Vector3 PUNCH{0.5f, 0.5f, 1};
// INTRO_TIME is a minimum, as a longer spoken line extends it. PUNCH_DURATION also serves as the
// gap between two icons when the first has no voice line.
constexpr float PUNCH_DURATION = 1.25f, INTRO_TIME = 4, HINT_TIMER = 7;
constexpr const char* HUB_BUTTON_LOCATION = "InGame";
constexpr int PUNCH_VIBRATO = 4;
constexpr float PUNCH_ELASTICITY = 0.5f;

} // namespace

// --- Icons

void PlayMenuIcon::Describe(Type<PlayMenuIcon>& type) {
    type.Inherits<ActivityIcon>();
    type.Field("m_Checkmark", &PlayMenuIcon::m_Checkmark);
    type.Field("m_Shadow", &PlayMenuIcon::m_Shadow);
    type.Field("m_SFX", &PlayMenuIcon::m_SFX);
}

void PlayMenuIcon::OnCreate() {
    ActivityIcon::OnCreate();
    // Replaces the width and height scale instead of multiplying it, so a prefab's own values for
    // these are lost on tablets. The depth scale is kept.
    if (HardwareManager::IsTablet()) Owner().SetLocalScale({0.8f, 0.8f, Owner().LocalScale().z});
}

void PlayMenuIcon::SetPressed(bool isPressed) {
    if (m_Shadow) m_Shadow->SetActive(!isPressed);
    // The picture moves only if it has an object of its own; otherwise the whole button would
    // shift. Releasing puts it at local zero, so it has to rest there in the prefab.
    if (m_ActivityIcon && &m_ActivityIcon->Owner() != &Owner())
        m_ActivityIcon->Owner().SetLocalPosition(isPressed ? Vector3(5, -5, 0) : Vector3(0));
}

bool PlayMenuIcon::OnButtonDown() {
    SetPressed(true);
    return UIButton::OnButtonDown();
}
void PlayMenuIcon::OnButtonUp() {
    SetPressed(false);
    UIButton::OnButtonUp();
}
void PlayMenuIcon::OnButtonCancel() {
    SetPressed(false);
    UIButton::OnButtonCancel();
}

void PlayMenuIcon::OnButtonFire() {
    // A press can end in firing as well as in release or cancel, so the pressed look is undone
    // here too.
    SetPressed(false);
    ActivityIcon::OnButtonFire();
    // A completed activity still gets the base class's reaction to the press, but it is neither
    // reported nor started again.
    if (!m_Activity || m_Activity->IsCompleted) return;
    Telemetry::InGameActivity_Select(m_Activity->ActivityName);
    Telemetry::InGameActivity_Select_Paid(m_Activity->ActivityName);
    ActivityManager::Instance().StartActivity(m_Activity);
}

void PlayMenuIcon::SetActivity(ActivityRef activity) {
    // The argument is moved away here, so the lines below must read m_Activity instead.
    ActivityIcon::SetActivity(std::move(activity));
    if (m_Activity->IsCompleted) ShowCheckmark();
    const auto* menu = dynamic_cast<PlayMenuView*>(FlowManager::Instance().CurrentView());
    // Icons are reported as presented when an evening starts, not on every return from an
    // activity, which would count the same icons again.
    if (!menu || !menu->ComingFromMainMenu()) return;
    Telemetry::InGameActivity_Presented(m_Activity->ActivityName);
    Telemetry::InGameActivity_Presented_Paying(m_Activity->ActivityName);
}

void PlayMenuIcon::ShowCheckmark() {
    if (!m_Checkmark) return;
    SceneObject& checkmark = m_Checkmark->Owner();
    checkmark.SetActive(true);
    // Other completed icons show their mark without movement. Just the current activity's mark is
    // celebrated.
    if (ActivityManager::Instance().CurrentActivity() != m_Activity) return;
    // The sound hangs on the start of the tween, so it waits for the same 0.75 seconds as the
    // movement.
    Tweens::PunchScale(checkmark, {1.5f, 1.5f, 1}, 2, PUNCH_VIBRATO, PUNCH_ELASTICITY)
        .Delay(0.75f)
        .OnStart({this, [this] {
                      if (m_SFX) AudioManager::Instance().PlaySFX(m_SFX);
                  }});
}

// --- The view

void PlayMenuView::Describe(Type<PlayMenuView>& type) {
    type.Inherits<View>();
    type.Field("m_PlayMenuContext", &PlayMenuView::m_PlayMenuContext);
}

static void ShowHubButton() { PlumoNetworkHubButtonManager::Instance().ShowHubButton(HUB_BUTTON_LOCATION); }

// The hub button (to the maker's other apps) is shown only in activities with a location for it.
static void OnActivityChosen(const Activity& activity) {
    if (activity.MoreAppsLocation == TobikKT::eMoreAppsLocation::NONE)
        PlumoNetworkHubButtonManager::Instance().RemovePlumoNetworkHubButton(true);
    else
        ShowHubButton();
}
// Registered by a load hook and not by the view, so the function depends on no PlayMenuView and
// needs no removal when one closes.
LOAD_HOOK(0, [] { ActivityView::OnActivityChosen.Add(&OnActivityChosen); })

void PlayMenuView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    AudioManager& audio = AudioManager::Instance();
    audio.StopSFX();
    VOController::Instance().StopVO();
    audio.SetMusicAsLooping(true);
    audio.PlayMusic(GenericFunctions::GetRandomInGameMusic());
    // Has to happen before SetCurrentState, because the return and reward states decide by these
    // parameters.
    m_PlayMenuContext->CurrentParameters = parameters;
    const Value& from = GetParameter(ActionNode::FROM_PARAM);
    m_IsComingFromMainMenu = from.Is(GameConstants::MAIN_MENU_VIEW_KEY);
    // If the evening is completed, continues with its star if that isn't lit yet, else with a new evening.
    if (!m_IsComingFromMainMenu && ActivityManager::Instance().IsRoutineCompleted()) {
        // An added NEW_ACHIEVEMENT makes the return state play the star animation and name
        // REWARD_STATE as its successor. With the star already lit, the view acts as if opened
        // from the title, and the intro state creates a new routine.
        if (ActivityManager::IsStarPending())
            m_PlayMenuContext->CurrentParameters.Set(GameConstants::NEW_ACHIEVEMENT, {});
        else
            m_IsComingFromMainMenu = true;
    }
    if (m_IsComingFromMainMenu) {
        Telemetry::InGameTime_Routine_Start();
        Telemetry::InGameRoutine_Started();
        Telemetry::InGameRoutine_Started_Paid();
    } else {
        ShowHubButton();
    }
    // Comes last, when the parameters, the flag and the hub button are settled, since the states
    // read or change them. Coming from the title wins over the FROM parameter, which is present in
    // that case too.
    m_PlayMenuContext->SetCurrentState(m_IsComingFromMainMenu                 ? "INTRO_STATE"
                                       : HasParameter(ActionNode::FROM_PARAM) ? "RETURN_FROM_GAME_STATE"
                                                                              : "DEFAULT_STATE");
}

// After an activity, the view opens only when it has faded in from white. Until then the flow blocks touches: leaving earlier
// would skip the evening's reward.
void PlayMenuView::StartOpeningSequence() {
    // While the return state is still fading in, the call is dropped, not stored. OnFadedIn makes
    // it again later. In other states the view opens at once.
    const auto* back = dynamic_cast<PlayMenuReturnFromGameState*>(m_PlayMenuContext->CurrentState());
    if (!back || back->IsFadedIn()) View::StartOpeningSequence();
}

void PlayMenuView::OnViewClosed() {
    View::OnViewClosed();
    // While the chosen activity fades in, the storyteller finishes saying its name.
    if (!HasParameter(GameConstants::ACTIVITY_KEY)) VOController::Instance().StopVO();
    // Also ends icon punches that are still waiting for their delay, so none appears, speaks or is
    // counted after the view has closed.
    Tweens::KillAll();
}

// --- Positions on the map

void PlayMenuContext::Describe(Type<PlayMenuContext>& type) {
    type.Inherits<CustomContext>();
    type.Field("m_ActivityIconsRootObject", &PlayMenuContext::m_ActivityIconsRootObject);
    type.Field("m_RoomOverlays", &PlayMenuContext::m_RoomOverlays);
    type.Field("m_PlayMenuIconPrefab", &PlayMenuContext::m_PlayMenuIconPrefab);
}

// The map must have a child named after the room and, below it, one named after the activity, both
// in the form EnumToAssetName gives.
static std::string AnchorPath(const Activity& activity) {
    return EnumToAssetName(NameOf(activity.Room)) + "/" + EnumToAssetName(activity.ActivityName);
}
SceneObject* PlayMenuContext::Anchor(const Activity& activity) const {
    return m_ActivityIconsRootObject->Child(AnchorPath(activity));
}

// Looks for the room's asset name followed by Overlay. A miss is logged and gives null, which both
// callers check, so that the room simply stays lit.
SceneObject* PlayMenuContext::Overlay(eRooms room) const {
    const std::string name = EnumToAssetName(NameOf(room)) + "Overlay";
    for (const Ref<SceneObject>& overlay : m_RoomOverlays)
        if (overlay && overlay->Name() == name) return overlay.Get();
    Log::Error("The house map has no " + name);
    return nullptr;
}

// --- Shared by all states

void PlayMenuState::Describe(Type<PlayMenuState>& type) {
    type.Inherits<CustomState>();
    type.Field("m_PlayMenuStateId", &PlayMenuState::m_PlayMenuStateId);
}

// The cast is to a reference, so a play menu state inside any other kind of context throws
// std::bad_cast instead of returning null.
PlayMenuContext& PlayMenuState::Context() const { return dynamic_cast<PlayMenuContext&>(*CurrentContext()); }

// Returns null when no new icon was made, which PlaceIcons takes as nothing to animate or count.
PlayMenuIcon* PlayMenuState::CreateIcon(const ActivityRef& activity) {
    SceneObject* anchor = Context().Anchor(*activity);
    if (!anchor || !Context().m_PlayMenuIconPrefab) {
        Log::Error("The house map (scenes/PlayMenu.json) has no anchor for an icon: Icons/" +
                   AnchorPath(*activity));
        activity->IsCompleted = true; // without an icon it can't be played, and the evening would never end
        return nullptr;
    }
    // An anchor holds one icon at most. A second call for the same activity leaves the existing
    // icon as it is.
    if (anchor->FindInChildren<PlayMenuIcon>(true)) return nullptr;
    auto* icon = Instantiate<PlayMenuIcon>(*Context().m_PlayMenuIconPrefab, anchor);
    if (!icon) return nullptr;
    icon->Owner().SetName(activity->ActivityName); // the name in telemetry
    icon->Owner().SetLocalPosition(Vector3(0));
    icon->SetActivity(activity);
    return icon;
}

void PlayMenuState::PlaceIcons(bool isNewRoutine) {
    m_StartedIcons = m_PlacedIcons = 0;
    float delay = 0;
    m_CurrentIconList.clear();
    for (const ActivityRef& activity : ActivityManager::Instance().CurrentRoutine().GetActivities()) {
        PlayMenuIcon* icon = CreateIcon(activity);
        if (!icon) continue;
        m_CurrentIconList.push_back(icon);
        if (!isNewRoutine) continue;
        icon->Owner().SetPosition({0, 1000, 0}); // off the screen until it appears
        // The tween starts later, when the icon may be gone, so the callback holds a Ref that
        // PunchStart can test instead of a bare pointer.
        const Ref<PlayMenuIcon> iconRef = icon;
        Tweens::PunchScale(icon->Owner(), PUNCH, PUNCH_DURATION, PUNCH_VIBRATO, PUNCH_ELASTICITY)
            .Delay(delay)
            .OnStart({this, [this, iconRef] { PunchStart(iconRef); }})
            .OnComplete({this, &PlayMenuState::PunchEnd});
        const auto line = AudioManager::FindVO(ActivityMetadata::IconLine(activity->ActivityEnum).Path);
        delay += line ? float(line->Length()) : PUNCH_DURATION;
    }
    m_ExpectedIcons = int(m_CurrentIconList.size());
    // Without tweens no PunchEnd would ever come, so the end is reported directly. For a returning
    // child this means PlaceIconsDone runs before PlaceIcons returns.
    if (!isNewRoutine || m_ExpectedIcons == 0) PlaceIconsDone();
}

void PlayMenuState::PunchStart(Ref<PlayMenuIcon> icon) {
    if (!icon) return;
    icon->Owner().SetLocalPosition(Vector3(0));
    // Cycles through four sounds: the first icon gets number 1, the fourth number 4 and the fifth
    // number 1 again.
    AudioManager::Instance().PlaySFX("Tobik_KT_SFX_RoomsMenu_IconsApparition_" +
                                     std::to_string(m_StartedIcons++ % 4 + 1));
    if (!VOController::Instance().IsSuspended()) // not while the question whether to go home covers the icon
        VOController::Instance().PlayVO(ActivityMetadata::IconLine(icon->Activity()->ActivityEnum));
}

void PlayMenuState::PunchEnd() {
    if (++m_PlacedIcons == m_ExpectedIcons) PlaceIconsDone();
}

void PlayMenuState::PlaceIconsDone() {
    // Hovering starts for all icons together and after the last punch, so the two animations don't
    // run on an icon at the same time.
    for (const Ref<PlayMenuIcon>& icon : m_CurrentIconList)
        if (Hover* hover = icon ? icon->FindInChildren<Hover>(true) : nullptr) hover->SetEnabled(true);
}

void PlayMenuState::CloseLightOnCompletedRooms() {
    // Handles the rooms whose end was already shown on an earlier visit and darkens them without a
    // fade. Rooms finished just now don't have Completed set yet and are left to
    // FadeLightOnNewlyCompletedRooms, so this must run first.
    for (const TobikKT::Room& room : ActivityManager::Instance().CurrentRoutine().Rooms())
        if (SceneObject* overlay =
                room.Completed && room.IsDone() ? Context().Overlay(room.RoomEnum) : nullptr)
            overlay->SetActive(true);
}

void PlayMenuState::FadeLightOnNewlyCompletedRooms() {
    m_FadingRooms = 0;
    for (TobikKT::Room& room : ActivityManager::Instance().CurrentRoutine().Rooms()) {
        if (room.Completed || !room.IsDone()) continue;
        // Set before the overlay is looked up, so a room is handled once, even if the map has no
        // overlay for it.
        room.Completed = true;
        SceneObject* overlay = Context().Overlay(room.RoomEnum);
        if (!overlay) continue;
        overlay->SetActive(true);
        // Counts only fades that really began, as no others report an end. If two rooms are newly
        // done and one lacks an overlay, the count is 1 and a single OnRoomFaded finishes the
        // step.
        if (FadeController::Instance().FadeToColor(ICON_OVERLAY_COLOR, 1, overlay, ICON_OVERLAY_COLOR.a))
            ++m_FadingRooms;
    }
    // FadeRoomDone is called in either case, at once or after the last fade, because the return
    // state can't finish without it.
    if (m_FadingRooms == 0)
        FadeRoomDone();
    else
        FadeController::Instance().m_FadeToComplete.Replace(this, &PlayMenuState::OnRoomFaded);
}

void PlayMenuState::OnRoomFaded(SceneObject*) {
    if (--m_FadingRooms > 0) return;
    FadeController::Instance().m_FadeToComplete.Remove(this, &PlayMenuState::OnRoomFaded);
    FadeRoomDone();
}

// --- Coming from the title

void PlayMenuIntroState::OnBegin() {
    CustomState::OnBegin();
    // The routine must exist before PlaceIcons reads it. The coroutine started next gets there
    // after the spoken introduction.
    ActivityManager::Instance().CreateNewRoutine();
    StartRoutine(PresentIcons());
}

engine::Routine PlayMenuIntroState::PresentIcons() {
    VOController::Instance().PlayVO(VOConstants::ROOMS_MENU_INTRO_PART_1);
    const auto line = AudioManager::FindVO(VOConstants::ROOMS_MENU_INTRO_PART_1.Path);
    // Waits for the longer of the two: a line of 3 seconds gives 4, one of 6 seconds gives 6, and
    // a line that isn't found gives 4.
    co_await Seconds(std::max(INTRO_TIME, line ? float(line->Length()) : 0)); // the first icon interrupts it
    while (VOController::Instance().IsSuspended()) co_await NextFrame(); // the home question covers the icons
    if (IsActiveAndEnabled()) PlaceIcons(true); // the answer may have closed this view
}

void PlayMenuIntroState::PlaceIconsDone() {
    PlayMenuState::PlaceIconsDone();
    ShowHubButton(); // not earlier: the hub would have interrupted the activities' names
    // Even a new routine can have a finished room: CreateIcon marks an activity without an anchor
    // as completed, and that may have been the room's last.
    FadeLightOnNewlyCompletedRooms();
    VOController::Instance().PlayVO(VOConstants::ROOMS_MENU_INTRO_PART_2);
}

// --- Coming back from an activity

void PlayMenuReturnFromGameState::Describe(Type<PlayMenuReturnFromGameState>& type) {
    type.Inherits<PlayMenuState>();
    type.Field("m_StarAnimation", &PlayMenuReturnFromGameState::m_StarAnimation);
}

void PlayMenuReturnFromGameState::OnBegin() {
    CustomState::OnBegin();
    CloseLightOnCompletedRooms();
    // Calls PlaceIconsDone and through it Praise before the fade has begun. Praise does nothing
    // then, as m_FadeFromGameDone isn't set yet.
    PlaceIcons(false);
    FadeController& fades = FadeController::Instance();
    // Added before the fade is requested, so its end can't be missed.
    fades.m_FadeFromComplete.Add(this, &PlayMenuReturnFromGameState::OnFadedIn);
    const float duration = GameConstants::Get(GameConstants::SCENES_FADE_DURATION);
    if (!fades.FadeFromColor(FadeController::WHITE, duration)) return OnFadedIn(nullptr);
    // Touches are blocked only once the fade has really started, because its end is what allows
    // them again.
    TouchManager::Instance().SetIsHandlingTouches(false);
}

void PlayMenuReturnFromGameState::PlaceIconsDone() {
    PlayMenuState::PlaceIconsDone();
    m_PlaceIconsDone = true;
    Praise();
}

void PlayMenuReturnFromGameState::OnFadedIn(SceneObject* faded) {
    FadeController& fades = FadeController::Instance();
    // The end of a fade on any other object is ignored, and the handler stays registered for the
    // right one.
    if (faded != fades.FadePlane()) return;
    fades.m_FadeFromComplete.Remove(this, &PlayMenuReturnFromGameState::OnFadedIn);
    TouchManager::Instance().SetIsHandlingTouches(true);
    m_FadeFromGameDone = true;
    auto* menu = dynamic_cast<PlayMenuView*>(FlowManager::Instance().CurrentView());
    // Repeats the call that PlayMenuView::StartOpeningSequence dropped during the fade. The check
    // of the state keeps a view that isn't opening from being opened again.
    if (menu && menu->State() == View::eStateId::OPENING) menu->StartOpeningSequence();
    Praise();
}

void PlayMenuReturnFromGameState::Praise() {
    // Called when the icons are placed and when the fade ends. Whichever comes second gets past
    // this line, so the praise is neither early nor doubled.
    if (!m_PlaceIconsDone || !m_FadeFromGameDone) return;
    // If no room is newly done, this calls FadeRoomDone immediately. The state still can't finish
    // there, since m_VODone is set further down at the earliest.
    FadeLightOnNewlyCompletedRooms();
    const Table& parameters = Context().CurrentParameters;
    if (parameters.Contains(GameConstants::NEW_ACHIEVEMENT)) {
        TouchManager::Instance().SetIsHandlingTouches(false);
        PlumoNetworkHubButtonManager::Instance().RemovePlumoNetworkHubButton(true);
        SingleAnimationWrapper::PlayOrSkip(m_StarAnimation,
                                           {this, &PlayMenuReturnFromGameState::OnStarsEnded});
    } else if (parameters.Contains(GameConstants::ACTIVITY_COMPLETE)) {
        // Doesn't set m_VODone: this state stays active while the child chooses the next activity.
        VOController::Instance().PlayShuffledVO(VOConstants::MINIGAME_COMPLETED);
    } else {
        OnVoiceEnded();
    }
}

void PlayMenuReturnFromGameState::OnStarsEnded(const Value&) {
    VOController& voice = VOController::Instance();
    // The listener is added before the voice starts, so an end that is reported at once still
    // counts. OnVoiceEnded removes it, or later voice lines would call it too.
    voice.m_OnQueuedVOsEnded.Add(this, &PlayMenuReturnFromGameState::OnVoiceEnded);
    voice.PlayShuffledVO(VOConstants::CORRECT_ACTIONS_PLAY_MENU);
}

void PlayMenuReturnFromGameState::OnVoiceEnded() {
    VOController::Instance().m_OnQueuedVOsEnded.Remove(this, &PlayMenuReturnFromGameState::OnVoiceEnded);
    m_VODone = true;
    FinishIfDone();
}

void PlayMenuReturnFromGameState::FadeRoomDone() {
    m_FadeRoomDone = true;
    FinishIfDone();
}

void PlayMenuReturnFromGameState::FinishIfDone() {
    // The voice and the fading rooms end in either order, so both paths come through here and the
    // later one completes the state.
    if (m_VODone && m_FadeRoomDone) m_IsDone = true;
}

std::string PlayMenuReturnFromGameState::GetNextStateId() const {
    // Looks at the same parameter as Praise, so the reward follows exactly when the star animation
    // was chosen.
    return Context().CurrentParameters.Contains(GameConstants::NEW_ACHIEVEMENT) ? "REWARD_STATE"
                                                                                : "DEFAULT_STATE";
}

// --- Choosing

PlayMenuDefaultState::PlayMenuDefaultState() {
    m_HintTimer.SetHandlingPauseManager(true);
    m_HintTimer.m_OnDone.Add(this, &PlayMenuDefaultState::TimerExpired);
}

void PlayMenuDefaultState::OnBegin() {
    CustomState::OnBegin();
    m_HintTimer.Start(HINT_TIMER);
}

void PlayMenuDefaultState::TimerExpired() {
    // Scales the anchor, and the icon below it moves along without its own scale being touched.
    // Completed activities and missing anchors are passed over.
    for (const ActivityRef& activity : ActivityManager::Instance().CurrentRoutine().GetActivities())
        if (SceneObject* anchor = activity->IsCompleted ? nullptr : Context().Anchor(*activity))
            Tweens::PunchScale(*anchor, PUNCH, PUNCH_DURATION, PUNCH_VIBRATO, PUNCH_ELASTICITY);
    // The timer is started anew each time, so the hint repeats every 7 seconds. A punch takes 1.25
    // seconds and is over well before the next.
    m_HintTimer.Start(HINT_TIMER);
}

// --- The whole routine is done

void PlayMenuRewardState::OnBegin() {
    CustomState::OnBegin();
    SaveManager::Instance().SetFreeLoopCompleted(true);
    Telemetry::InGameTime_Routine_End();
    Telemetry::InGameRoutine_Complete();
    Telemetry::InGameRoutine_Complete_Paid();
    Telemetry::InGameRoutine_Payoff_Received();
    StartStoppableCoroutine(this, PlayMovie());
}

engine::Routine PlayMenuRewardState::PlayMovie() {
    co_await Seconds(1);
    // If the farewell film couldn't be shown, the flow has returned here. Opens the title, which lights the star all the same.
    const Value& from = std::as_const(Context().CurrentParameters)[ActionNode::FROM_PARAM];
    // A FROM parameter naming this very view means the film was already tried. Requesting it again
    // could send the child back here endlessly.
    FlowManager::Instance().TriggerAction(from.Is(GameConstants::PLAY_MENU_VIEW_KEY)
                                              ? "GO_TO_MAIN_MENU"
                                              : GameConstants::GO_TO_TOBIK_OUTRO_VIDEO);
    AudioManager::Instance().StopMusic();
}

} // namespace Plumo
