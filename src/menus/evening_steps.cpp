// Rehearsal steps that play the evening, activity by activity:
//
//     activity BATH_MIRRA    opens that activity as the house map does, unless it is open already
//     choose                 taps the next activity of the evening that isn't completed
//     choose SHEEP           taps that activity; returns to the title for another evening until it is offered
//     play                   plays the open activity to its end
//     finish SHEEP           opens that activity if needed, and plays it until it has its checkmark
//     evening                plays from the current view until the title has another star; "evening 30": for 30 s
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

using engine::eFingerPhase;
using engine::Input;
using engine::RehearsalStep;
using engine::Vector2;

// The activity with that name in the current routine, or null.
static TobikKT::ActivityRef FindInRoutine(std::string_view name) {
    const auto& activities = ActivityManager::Instance().CurrentRoutine().GetActivities();
    const auto found =
        std::ranges::find(activities, name, [](const auto& offered) { return offered->ActivityName; });
    return found == activities.end() ? nullptr : *found;
}

static bool IsReady() {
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
    const auto hasName = [&](const auto& record) { return record->ActivityName == name; };
    if (std::ranges::none_of(activities.AllActivities(), hasName)) step.Fail("there is no such activity");
    for (int i = 0; i < MAX_EVENINGS; ++i) {
        const auto offered = FindInRoutine(name);
        if (offered && !offered->IsCompleted) {
            // As its icon does.
            VOController::Instance().PlayVO(ActivityMetadata::IconLine(offered->ActivityEnum));
            return activities.StartActivity(offered);
        }
        activities.CreateNewRoutine();
    }
    step.Fail("no evening offers it");
}

static bool OpenActivity(RehearsalStep& step) {
    step.FailAfter(30, "it didn't open");
    if (!IsReady()) return false;
    if (IsOpen(FindInRoutine(step.Word(0)))) return true;
    if (!std::exchange(step.State<bool>(), true)) StartActivity(step, step.Word(0));
    return false;
}
REHEARSAL_STEP("activity", OpenActivity)

// The position of an icon on the house map whose activity isn't completed: the wanted one, or any.
static std::optional<Vector2> FindIcon(const std::string& wanted = "") {
    for (const PlayMenuIcon* icon : engine::Scenes::FindAll<PlayMenuIcon>()) {
        if (!icon->Activity() || icon->Activity()->IsCompleted) continue;
        if (!wanted.empty() && icon->Activity()->ActivityName != wanted) continue;
        const Vector2 pixel = PixelOf(icon->Owner().Position());
        if (engine::Camera::Main()->PixelRect().Contains(pixel)) return pixel; // others have yet to appear
    }
    return {};
}

static bool ChooseActivity(RehearsalStep& step) {
    struct Progress {
        SimulatedTap Tap;
        bool HasChosen = false;
    };
    auto& [tap, hasChosen] = step.State<Progress>();
    const std::string wanted = step.Rest();
    if (tap.Release()) return hasChosen;
    step.FailAfter(wanted.empty() ? 20 : 300, "no activity is left to choose");
    if (!IsReady()) return false;
    const FlowManager& flow = FlowManager::Instance();
    if (!wanted.empty() &&
        (flow.CurrentView()->Key() == GameConstants::MAIN_MENU_VIEW_KEY || !FindInRoutine(wanted))) {
        const bool isTitle = flow.CurrentView()->Key() == GameConstants::MAIN_MENU_VIEW_KEY;
        const char* button = isTitle                                      ? "PlayButton"
                             : RehearsalStep::FindObject("ConfirmButton") ? "ConfirmButton"
                                                                          : "HomeButton";
        if (const auto pixel = step.FindPosition(button)) tap.Press(*pixel);
        return false;
    }
    if (const auto pixel = FindIcon(wanted)) {
        tap.Press(*pixel);
        hasChosen = true;
    }
    return false;
}
REHEARSAL_STEP("choose", ChooseActivity)

// Waits until the activity that was chosen is open.
static bool PlayActivity(RehearsalStep& step) {
    struct Progress {
        bool (*Function)(RehearsalStep&) = nullptr;
        std::optional<RehearsalStep> Play;
    };
    auto& [function, play] = step.State<Progress>();
    if (!play) {
        step.FailAfter(30, "no activity is open");
        if (!IsReady() || !IsOpen(ActivityManager::Instance().CurrentActivity())) return false;
        for (const ActivityPlay* known : ActivityPlay::All())
            if (known->ViewKey == FlowManager::Instance().CurrentView()->Key()) function = known->Function;
        if (!function) step.Fail("it has no ACTIVITY_PLAY (flow/activity_steps.h)");
        play = RehearsalStep::New();
    }
    return function(*play);
}
REHEARSAL_STEP("play", PlayActivity)

// Plays the open activity to its end, even if it was already played in part. Answers the question whether to go home.
class ActivityPlayer {
public:
    bool IsPlayed() const { return m_IsPlayed; }
    void Reset() {
        m_Play.reset();
        m_IsPlayed = false;
    }
    void Update(SimulatedTap& tap) {
        // Begins anew when the touches were lost with the focus, as a child would.
        if (std::ranges::any_of(Input::Fingers(), [](auto& f) { return f.Phase == eFingerPhase::CANCELED; }))
            m_Play.reset();
        if (m_IsPlayed || (!m_Play && !IsReady())) return;
        if (RehearsalStep::FindObject("StayButton")) { // the question is open
            if (m_Play) {
                Input::CancelAll(); // a simulated touch may still be on the panel
                m_Play.reset();
            } else if (const auto pixel = RehearsalStep::New().FindPosition("StayButton")) {
                tap.Press(*pixel);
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
    struct Progress {
        SimulatedTap Tap;
        ActivityPlayer Player;
    };
    auto& [tap, player] = step.State<Progress>();
    step.FailAfter(400, player.IsPlayed() ? "it was played to its end and didn't count"
                                          : "it can't be played to its end");
    if (tap.Release()) return false;
    const auto record = FindInRoutine(step.Word(0));
    if (IsOpen(record)) {
        player.Update(tap);
        return false;
    }
    if (!IsReady()) return false;
    if (record && record->IsCompleted) return true;
    player.Reset();
    StartActivity(step, step.Word(0));
    return false;
}
REHEARSAL_STEP("finish", FinishActivity)

// --- A whole evening

static std::string LitStars() {
    SaveManager& saved = SaveManager::Instance();
    std::string stars;
    for (int i = 1; i <= 7; ++i) {
        saved.AddEncryptedKey(MainMenuStar::Key(i)); // the title, which also does this, may not be loaded yet
        if (saved.Load(MainMenuStar::Key(i), false)) stars += std::to_string(i);
    }
    return stars;
}

// The buttons that continue the game, beginning with those that close a dialog. Some may be covered by another view: if a press
// has no effect, the next button is tried.
static std::vector<Vector2> FindContinueButtons() {
    std::vector<Vector2> pixels;
    const auto buttons = engine::Scenes::FindAll<engine::Renderer>();
    for (const char* name : {"CloseButton", "CancelButton", "StayButton", "PlayButton", "ContinueButton"})
        for (const engine::Renderer* button : buttons) {
            const engine::Camera* camera = engine::Camera::ForLayer(button->Owner().Layer());
            if (button->Owner().Name() != name || !camera) continue;
            const Vector2 pixel(camera->WorldToScreen(button->WorldBounds().Center()));
            if (camera->PixelRect().Contains(pixel)) pixels.push_back(pixel); // else it is off the screen
        }
    if (const auto icon = FindIcon()) pixels.push_back(*icon);
    return pixels;
}

// Plays until the title has another star, or only for some seconds.
static bool PlayEvening(RehearsalStep& step) {
    struct Progress {
        SimulatedTap Tap;
        ActivityPlayer Player;
        std::string Stars = LitStars();
        double NextTap = 0;
        std::string Key;
        size_t Tries = 0; // in that view
    };
    auto& [tap, player, stars, nextTap, lastKey, tries] = step.State<Progress>();
    const View* view = FlowManager::ViewOnTop();
    const std::string key = view ? view->Key() : "";
    if (step.Words() > 0 && step.Seconds() >= step.Number(0)) {
        Input::CancelAll();
        return true;
    }
    step.FailAfter(1500,
                   "no star was lit; the current view is " + key + (IsReady() ? "" : ", which is busy"));
    if (tap.Release()) return false;
    if (IsOpen(ActivityManager::Instance().CurrentActivity())) {
        player.Update(tap);
        return false;
    }
    player.Reset();
    if (!IsReady() || step.Seconds() < nextTap) return false;
    if (key == GameConstants::MAIN_MENU_VIEW_KEY && LitStars() != stars) return true;
    if (std::exchange(lastKey, key) != key) tries = 0;
    const std::vector<Vector2> pixels = FindContinueButtons();
    if (pixels.empty()) return false;
    tap.Press(pixels[tries++ % pixels.size()]);
    nextTap = step.Seconds() + 1;
    return false;
}
REHEARSAL_STEP("evening", PlayEvening)

} // namespace Plumo
