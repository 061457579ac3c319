// Steps of rehearsals that play the evening, activity by activity:
//
//     activity BATH_MIRRA    opens that record of the catalogue as from the house map, with its way back; where it is open, it stays
//     choose                 taps the next activity of the evening that is still to be played
//     choose SHEEP           that one; goes back to the title for another evening until it is offered
//     play                   plays the open activity to its end
//     finish SHEEP           plays that record until it has its checkmark, from wherever the game stands
//     evening                plays on, from wherever the game stands, to the title with another star
//     evening 30             plays on for 30 s
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "engine/host/input.h"
#include "engine/objects/scenes.h"
#include "flow/activity_manager.h"
#include "flow/activity_metadata.h"
#include "flow/activity_steps.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "media/vo_controller.h"
#include "menus/play_menu.h"
#include "menus/wish_stars.h"
#include "presentation/touch/touch_manager.h"
#include "services/saving/save_manager.h"

#include <algorithm>

namespace Plumo {

using engine::Input;
using engine::RehearsalStep;
using engine::Vector2;

// The record as this evening has it; null when it doesn't.
static TobikKT::ActivityRef FindOffered(std::string_view name) {
    const auto& activities = ActivityManager::Instance().CurrentRoutine().GetActivities();
    const auto found =
        std::ranges::find(activities, name, [](const auto& offered) { return offered->ActivityName; });
    return found == activities.end() ? nullptr : *found;
}

static bool IsFree() {
    if (FlowManager::IsInstanceNull()) return false;
    const FlowManager& flow = FlowManager::Instance();
    return !flow.IsBusy() && flow.CurrentView() && TouchManager::Instance().IsHandlingTouches();
}

static bool IsOpen(const TobikKT::ActivityRef& record) {
    const View* view = FlowManager::Instance().CurrentView();
    return record && record == ActivityManager::Instance().CurrentActivity() && view &&
           view->Key() == engine::NameOf(record->ActivityEnum);
}

static void StartActivity(const RehearsalStep& step, const std::string& name) {
    constexpr int MAX_EVENINGS = 10000;
    ActivityManager& activities = ActivityManager::Instance();
    const auto isIt = [&](const auto& record) { return record->ActivityName == name; };
    if (std::ranges::none_of(activities.AllActivities(), isIt)) step.Fail("the catalogue has no such record");
    for (int i = 0; i < MAX_EVENINGS; ++i) {
        const auto offered = FindOffered(name);
        if (offered && !offered->IsCompleted) {
            // As its icon does
            VOController::Instance().PlayVO(ActivityMetadata::IconLine(offered->ActivityEnum));
            return activities.StartActivity(offered);
        }
        activities.CreateNewRoutine();
    }
    step.Fail("no evening offers it");
}

static bool OpenActivity(RehearsalStep& step) {
    step.FailAfter(30, "it didn't open");
    if (!IsFree()) return false;
    if (IsOpen(FindOffered(step.Word(0)))) return true;
    if (!std::exchange(step.State<bool>(), true)) StartActivity(step, step.Word(0));
    return false;
}
REHEARSAL_STEP("activity", OpenActivity)

// Where the house map has an activity that is still to be played; that of this name, if there is one.
static std::optional<Vector2> FindIcon(const std::string& wanted = "") {
    for (const PlayMenuIcon* icon : engine::Scenes::FindAll<PlayMenuIcon>()) {
        if (!icon->Activity() || icon->Activity()->IsCompleted) continue;
        if (!wanted.empty() && icon->Activity()->ActivityName != wanted) continue;
        const Vector2 place = PixelOf(icon->Owner().Position());
        if (engine::Camera::Main()->PixelRect().Contains(place)) return place; // others are still to drop in
    }
    return {};
}

static bool ChooseActivity(RehearsalStep& step) {
    struct Child {
        SimulatedTap Tap;
        bool HasChosen = false;
    };
    auto& [tap, hasChosen] = step.State<Child>();
    const std::string wanted = step.Rest();
    if (tap.Release()) return hasChosen;
    step.FailAfter(wanted.empty() ? 20 : 300, "no activity is left to choose");
    if (!IsFree()) return false;
    const FlowManager& flow = FlowManager::Instance();
    if (!wanted.empty() &&
        (flow.CurrentView()->Key() == GameConstants::MAIN_MENU_VIEW_KEY || !FindOffered(wanted))) {
        const bool isTitle = flow.CurrentView()->Key() == GameConstants::MAIN_MENU_VIEW_KEY;
        const char* way = isTitle                                      ? "PlayButton"
                          : RehearsalStep::FindObject("ConfirmButton") ? "ConfirmButton"
                                                                       : "HomeButton";
        if (const auto place = step.FindPosition(way)) tap.Press(*place);
        return false;
    }
    if (const auto place = FindIcon(wanted)) {
        tap.Press(*place);
        hasChosen = true;
    }
    return false;
}
REHEARSAL_STEP("choose", ChooseActivity)

// Waits until the activity that was chosen is open.
static bool PlayActivity(RehearsalStep& step) {
    struct Child {
        bool (*Function)(RehearsalStep&) = nullptr;
        std::optional<RehearsalStep> Play;
    };
    auto& [function, play] = step.State<Child>();
    if (!play) {
        step.FailAfter(30, "no activity is open");
        if (!IsFree() || !IsOpen(ActivityManager::Instance().CurrentActivity())) return false;
        for (const ActivityPlay* way : ActivityPlay::All())
            if (way->ViewKey == FlowManager::Instance().CurrentView()->Key()) function = way->Function;
        if (!function) step.Fail("no ACTIVITY_PLAY says how (flow/activity_steps.h)");
        play = RehearsalStep::New();
    }
    return function(*play);
}
REHEARSAL_STEP("play", PlayActivity)

// Plays the activity that is open, whatever was done in it before.
class StepPlayer {
public:
    bool IsPlayed() const { return m_IsPlayed; }
    void Begin() {
        m_Play.reset();
        m_IsPlayed = false;
    }
    void Go(SimulatedTap& tap) {
        if (m_IsPlayed || (!m_Play && !IsFree())) return;
        if (RehearsalStep::FindObject("StayButton")) { // the question whether to go home is open
            if (m_Play) {
                Input::CancelAll(); // a simulated touch may still be on the panel
                m_Play.reset();
            } else if (const auto place = RehearsalStep::New().FindPosition("StayButton")) {
                tap.Press(*place);
            }
            return;
        }
        if (!m_Play) m_Play = RehearsalStep::New();
        m_IsPlayed = PlayActivity(*m_Play);
    }

private:
    std::optional<RehearsalStep> m_Play;
    bool m_IsPlayed = false;
};

static bool FinishActivity(RehearsalStep& step) {
    struct Child {
        SimulatedTap Tap;
        StepPlayer Player;
    };
    auto& [tap, player] = step.State<Child>();
    step.FailAfter(400, player.IsPlayed() ? "it was played to its end and didn't count"
                                          : "it can't be played to its end");
    if (tap.Release()) return false;
    const auto record = FindOffered(step.Word(0));
    if (IsOpen(record)) {
        player.Go(tap);
        return false;
    }
    if (!IsFree()) return false;
    if (record && record->IsCompleted) return true;
    player.Begin();
    StartActivity(step, step.Word(0));
    return false;
}
REHEARSAL_STEP("finish", FinishActivity)

// --- A whole evening

static std::string StarsOfTheWeek() {
    SaveManager& saved = SaveManager::Instance();
    std::string stars;
    for (int i = 1; i <= 7; ++i) {
        saved.AddEncryptedKey(MainMenuStar::Key(i)); // the title, which declares it, may not be loaded yet
        if (saved.Load(MainMenuStar::Key(i), false)) stars += std::to_string(i);
    }
    return stars;
}

// The buttons that lead on, those that close something first. One screen may cover another's buttons: when a press has no
// effect, the next button is tried.
static std::vector<Vector2> WaysOn() {
    std::vector<Vector2> places;
    const auto buttons = engine::Scenes::FindAll<engine::Renderer>();
    for (const char* name : {"CloseButton", "CancelButton", "StayButton", "PlayButton", "ContinueButton"})
        for (const engine::Renderer* button : buttons) {
            const engine::Camera* camera = engine::Camera::ForLayer(button->Owner().Layer());
            if (button->Owner().Name() != name || !camera) continue;
            const Vector2 place(camera->WorldToScreen(button->WorldBounds().Center()));
            if (camera->PixelRect().Contains(place)) places.push_back(place); // others are off the screen
        }
    if (const auto icon = FindIcon()) places.push_back(*icon);
    return places;
}

// From wherever the game stands to the title with another star, or only for some seconds.
static bool PlayEvening(RehearsalStep& step) {
    struct Child {
        SimulatedTap Tap;
        StepPlayer Player;
        std::string Stars = StarsOfTheWeek();
        double NextTap = 0;
        std::string Key;
        size_t Tries = 0; // in that view
    };
    auto& [tap, player, stars, nextTap, lastKey, tries] = step.State<Child>();
    const View* view = FlowManager::ViewOnTop();
    const std::string key = view ? view->Key() : "";
    if (step.Words() > 0 && step.Seconds() >= step.Number(0)) {
        Input::CancelAll();
        return true;
    }
    step.FailAfter(1500, "no star; it stands in " + key + (IsFree() ? "" : ", which is busy"));
    if (tap.Release()) return false;
    if (IsOpen(ActivityManager::Instance().CurrentActivity())) {
        player.Go(tap);
        return false;
    }
    player.Begin();
    if (!IsFree() || step.Seconds() < nextTap) return false;
    if (key == GameConstants::MAIN_MENU_VIEW_KEY && StarsOfTheWeek() != stars) return true;
    if (std::exchange(lastKey, key) != key) tries = 0;
    const std::vector<Vector2> places = WaysOn();
    if (places.empty()) return false;
    tap.Press(places[tries++ % places.size()]);
    nextTap = step.Seconds() + 1;
    return false;
}
REHEARSAL_STEP("evening", PlayEvening)

} // namespace Plumo
