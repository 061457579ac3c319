#pragma once
// The view that every activity derives from, and how to add an activity. The base view plays the opening (a fade from
// white with touches disabled), reports the activity's time and steps to telemetry, and plays its first and last voice
// lines (activity_metadata.cpp lists them). After GameEnd it waits for the last voice line, fades to white and returns to
// the house map, where the activity gets its checkmark. An activity overrides what it needs and calls the base first:
//
//     class SheepActivityView : public ActivityView {
//         void OnGameBegin() override { ActivityView::OnGameBegin(); m_Tracks->Begin(); }
//         void OnNotify(ISubject* subject, const Value& args) override {
//             ActivityView::OnNotify(subject, args);
//             if (args.Is(GameConstants::MINI_GAME_OVER)) FinishGame(m_Stars);
//         }
//
// A new activity, from its scene to its checkmark:
//
//  1. Names. Its kind is one of eActivities (and of their ENUM_NAMES), which is also the name of its flow action
//     (GO_TO_...) and its view's key in content/resources/XML/Flow.xml; the scene, its root object and the view's `name`
//     there are one word ("HandWashing"). Its record is in GameConstants::DefaultActivities ("HANDS_WASHING"), and its
//     icon in content/art/Icons has that name; its place on the house map is "HandsWashing" in content/scenes/PlayMenu.json:
//     each room has six at most, and five where Mirra or Tibbet stands. Characters who must not fall asleep before it list it
//     in their "m_After" there.
//  2. Code. src/activities/care or bedtime, a folder each: NAME_activity_view.h and .cpp, one file for every other class of
//     it; what several activities use is in src/activities/shared. Objects get touches through touch_components.h. They
//     notify their observers of what happened (an enumerator, or the text MINI_GAME_OVER). The view and its states observe
//     the objects that the scene lists in their `m_SubjectsList`.
//  3. Metadata. Its entry in activity_metadata.cpp has telemetry events (event_catalogue.h) and voice lines: the icon's,
//     the first, the last, and the praise. Every icon needs a voice line: add it to media/vo_constants.h and
//     content/sound/voices and record it first (README.md, "What the storyteller says"). Call FinishStep() when a step is
//     done, and FinishGame(stars) when the game is: from then on the activity is completed, even if the child leaves.
//  4. Steps that have scenes of their own are MiniGameStates (activity_states.h) of a context in the scene, the view's
//     "m_MiniGameContext"; OnGameBegin sets the first one.
//  5. A Reminder (reminder.h) gives hints to a child who does nothing. The templates of pickups.h make draggable
//     objects pulse in turn and return to their places. Content that rotates from evening to evening is a CharacterItem.
//  6. Scene. content/scenes/NAME.json: a root with the view, "m_TobikAssets" and "m_MirraAssets" when both can play, a
//     backdrop, and the templates of content/resources/Prefabs/Shared (Draggable for what can be picked up, Praise after a
//     step, Finale at the end, PointingHand) and Prefabs/Characters, whose characters react through a Reaction or a
//     NotificationAnimator. Keep touchable objects within 960 units, and the upper left 150 x 150 free for the home button.
//  7. Rehearsal. tests/evening/NAME.txt begins with "activity NAME", which opens it as the house map does. NAME_steps.cpp
//     beside the view says how a child plays it to its end: ACTIVITY_PLAY (activity_steps.h), with a SimulatedTap for what
//     is tapped and a SimulatedDrag for what is dragged. Take pictures all along and look at them.
//  8. The existing tests find it by themselves: they check its scene, clips, sprites, sounds and texts, look whether random
//     touches get it stuck, and play it from the house map and back. Add tests for its own rules.
#include "engine/objects/runtime_scoped.h"
#include "flow/activity_manager.h"
#include "flow/state_machine.h"
#include "flow/view.h"

namespace Plumo {

struct ActivityMetadata;
class SingleAnimationWrapper;

class ActivityView : public View {
public:
    static constexpr const char* ACTIVITY_CONTEXT_PREFAB_PATH =
        "Prefabs/GameScene/MiniGames/ActivityStateMachine";

    // Raised when a view has chosen its activity record, before anything is visible. play_menu.cpp listens.
    inline static engine::RuntimeScoped<engine::Event<const TobikKT::Activity&>> OnActivityChosen;

    static void Describe(engine::Type<ActivityView>& type);

    virtual void OnGameBegin();                                // says the launch lines
    virtual void GameEnd(const engine::Value& parameter = {}); // starts the closing sequence, once per view
    virtual void ToggleCharacter();                            // shows the boy's or his sister's things

    // Marks the activity as completed; for games that call GameEnd themselves.
    void Complete();
    void FinishStep();                                                    // praises, counts and reports it
    void CountStep();                                                     // without praise
    void IncrementNumberOfStepsCompeted() { ++m_NumberOfStepsCompleted; } // only counts it
    int NumberOfStepsCompleted() const { return m_NumberOfStepsCompleted; }
    TobikKT::eCharacters CurrentCharacter() const { return m_CurrentCharacter; }
    // A scene that was opened without the house map plays the first record of its kind. Null when there is none.
    const TobikKT::ActivityRef& CurrentActivity() const { return m_CurrentActivity; }

    bool OnTriggerAction(const std::string& action, engine::Table& parameters) override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void StartOpeningSequence() override;
    void OnFocusGain() override;

protected:
    void OnUnload() override;
    // Calls Complete, plays the end line and the stars, then calls GameEnd.
    void FinishGame(SingleAnimationWrapper* stars = nullptr, float secondsAfterStars = 0);
    void PlayPraiseVO() const;
    void PlayEndVO() const;

    engine::Ref<engine::SceneObject> m_TobikAssets, m_MirraAssets;
    engine::Ref<CustomContext> m_MiniGameContext; // set by activities with states of their own

private:
    void ChooseActivity();
    void PlayMusic() const;
    void LogSteps() const;
    void StartEndSequence();
    void OnFadedOut(engine::SceneObject* faded);
    void GoToPlayMenu();

    engine::Ref<CustomContext> m_CurrentContext;
    TobikKT::eCharacters m_CurrentCharacter = TobikKT::eCharacters::TOBIK;
    TobikKT::ActivityRef m_CurrentActivity;
    const ActivityMetadata* m_Metadata = nullptr;
    // Voice lines: m_Metadata, or another variant's when this one has no entry.
    const ActivityMetadata* m_VoiceLines = nullptr;
    int m_NumberOfStepsCompleted = 0;
    bool m_IsFinished = false;   // the activity counts as completed
    bool m_HasGameEnded = false; // the closing sequence has begun
};

} // namespace Plumo
