#pragma once
// The view that every activity derives from, and how an activity is made. It plays the way in (a fade from white with
// touches off), keeps the activity's book (its time, its steps, its first and last lines: activity_book.cpp), and after
// GameEnd waits for the last spoken line, fades to white and leads back to the house map, where the activity gets its
// checkmark. An activity overrides what it needs and calls the base first:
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
//     there are one word ("HandWashing"). Its record stands in GameConstants::DefaultActivities ("HANDS_WASHING"), and so is
//     its icon called in content/art/Icons, whose place on the house map is "HandsWashing" in content/scenes/PlayMenu.json:
//     each room has six at most. There "m_After" names it for those who stay awake for it though their own rooms are dark.
//  2. Code. src/activities/care or bedtime, a folder each: NAME_activity_view.h and .cpp, one file for every other class of
//     it; what several activities use is in src/activities/shared. Things hear of fingers by touch_components.h. What is told
//     travels by notifications: things tell what happened (an enumeration's member, or the text MINI_GAME_OVER), the view and
//     its states hear it through the scene's `m_SubjectsList`.
//  3. Book. Its line in activity_book.cpp has its events (event_catalogue.h), what its icon says, the first and last words,
//     and the praise. No icon is silent: what it says is written in media/vo_constants.h and content/sound/voices, and
//     recorded, before anything else (README.md, "What the storyteller says"). Call FinishStep() when a step is done, and
//     FinishGame(stars) when the game is: from that moment the activity counts, whatever the child does next.
//  4. Steps that have scenes of their own are MiniGameStates (activity_states.h) of a context in the scene, the view's
//     "m_MiniGameContext"; OnGameBegin sets the first one.
//  5. A child who waits gets a Reminder (reminder.h); things that are taken and carried pulse in turn and fly home by the
//     templates of waiting_things.h; things that come in turns from evening to evening are CharacterItems.
//  6. Scene. content/scenes/NAME.json: a root with the view, "m_TobikAssets" and "m_MirraAssets" when both can play, a
//     backdrop, and the templates of content/resources/Prefabs/Shared (Takeable for what waits for a hand, Praise after a
//     step, Finale at the end, PointingHand) and Prefabs/Characters, whose children answer through a Reaction or a
//     Spectator. What is touched lies within 960 units; 150 x 150 in the upper left are the home button's.
//  7. Rehearsal. tests/evening/NAME.txt begins with "activity NAME", which opens it as the house map does. NAME_steps.cpp
//     beside the view says how a child plays it to its end: ACTIVITY_PLAY (activity_steps.h), with a StepTap for what
//     is tapped and a StepHand for what is dragged. Take pictures all along and look at them.
//  8. The standing tests then find it by themselves: its scene, clips, sprites, sounds and texts are checked, random fingers
//     never get it stuck, and it is played from the house map and back. Its own tests show its rules.
#include "engine/objects/per_run.h"
#include "flow/activity_manager.h"
#include "flow/state_machine.h"
#include "flow/view.h"

namespace Plumo {

struct ActivityBook;
class SingleAnimationWrapper;

class ActivityView : public View {
public:
    static constexpr const char* ACTIVITY_CONTEXT_PREFAB_PATH =
        "Prefabs/GameScene/MiniGames/ActivityStateMachine";

    // A view has its record, before anything of it is seen. The house map hears it (play_menu.cpp).
    inline static engine::PerRun<engine::Event<const TobikKT::Activity&>> OnActivityChosen;

    static void Describe(engine::Type<ActivityView>& type);

    virtual void OnGameBegin();                                // says the launch lines
    virtual void GameEnd(const engine::Value& parameter = {}); // the way out; once a view
    virtual void ToggleCharacter();                            // shows the boy's or his sister's things

    // The game is done and counts from now on; for games that lead to GameEnd by themselves.
    void Complete();
    void FinishStep();                                                    // praises, counts and reports it
    void CountStep();                                                     // without praise
    void IncrementNumberOfStepsCompeted() { ++m_NumberOfStepsCompleted; } // counts it only
    int NumberOfStepsCompleted() const { return m_NumberOfStepsCompleted; }
    TobikKT::eCharacters CurrentCharacter() const { return m_CurrentCharacter; }
    // A scene that was opened by itself plays the first record of its kind; null when there is none.
    const TobikKT::ActivityRef& CurrentActivity() const { return m_CurrentActivity; }

    bool OnTriggerAction(const std::string& action, engine::Table& parameters) override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void StartOpeningSequence() override;
    void OnFocusGain() override;

protected:
    void OnLeft() override;
    // Complete, with the end line and the stars; goes when they are over.
    void FinishGame(SingleAnimationWrapper* stars = nullptr, float secondsAfterStars = 0);
    void PlayPraiseVO() const;
    void PlayEndVO() const;

    engine::Ref<engine::SceneObject> m_TobikAssets, m_MirraAssets;
    engine::Ref<CustomContext> m_MiniGameContext; // of an activity with states of its own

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
    const ActivityBook* m_Book = nullptr;
    const ActivityBook* m_Lines = nullptr; // the same, or that of a sister whose lines hold here too
    int m_NumberOfStepsCompleted = 0;
    bool m_IsFinished = false;   // it counts
    bool m_HasGameEnded = false; // the way out has begun
};

} // namespace Plumo
