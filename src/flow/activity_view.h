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
//  1. Names. Its record stands in GameConstants::DefaultActivities ("HANDS_WASHING"), which is also the name of its flow
//     action (GO_TO_...), its view's key and its icon. The scene, its root object and the view's `name` in
//     content/resources/XML/Flow.xml are one word ("HandWashing").
//  2. Code. src/activities/care or bedtime, a folder each: NAME_activity_view.h and .cpp, one file for every other class of
//     it. What is told travels by notifications: things tell what happened (an enumeration's member, or the text
//     MINI_GAME_OVER), the view and its states hear it through the scene's `m_SubjectsList`.
//  3. Book. Its line in activity_book.cpp has the words of its events, what is said at the beginning and the end, and the
//     praise. Call FinishStep() when a step is done, and FinishGame(stars) when the game is: from that moment the
//     activity counts, whatever the child does next.
//  4. Steps that have scenes of their own are MiniGameStates of a context in the scene; OnGameBegin sets the first one.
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
#include "flow/activity_manager.h"
#include "flow/state_machine.h"
#include "flow/view.h"

namespace engine {
class ClipPlayer;
}

namespace Plumo {

struct ActivityBook;
class SingleAnimationWrapper;

class ActivityView : public View {
public:
    static constexpr const char* ACTIVITY_CONTEXT_PREFAB_PATH =
        "Prefabs/GameScene/MiniGames/ActivityStateMachine";

    static void Describe(engine::Type<ActivityView>& type);

    virtual void OnGameBegin();                                // says the launch lines
    virtual void GameEnd(const engine::Value& parameter = {}); // the way out; once a view
    virtual void ToggleCharacter();                            // shows the boy's or his sister's things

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
    void OnDestroy() override;

protected:
    void OnLeft() override;
    // The game is done and counts from now on: says the end line, plays the stars, and goes when they are over.
    void FinishGame(SingleAnimationWrapper* stars = nullptr, float secondsAfterStars = 0);
    void Complete(); // the same without words, stars and end, for games that lead to GameEnd by themselves
    void PlayPraiseVO() const;
    void PlayEndVO() const;

    engine::Ref<engine::SceneObject> m_TobikAssets, m_MirraAssets;

private:
    void ChooseActivity();
    void PlayMusic() const;
    void LogSteps() const;
    void StartEndSequence();
    void OnFadedOut(engine::SceneObject* faded);
    void GoToPlayMenu();
    void StopListening();

    engine::Ref<CustomContext> m_CurrentContext;
    TobikKT::eCharacters m_CurrentCharacter = TobikKT::eCharacters::TOBIK;
    TobikKT::ActivityRef m_CurrentActivity;
    const ActivityBook* m_Book = nullptr;
    int m_NumberOfStepsCompleted = 0;
    bool m_IsFinished = false;   // it counts
    bool m_HasGameEnded = false; // the way out has begun
};

// The first state of an activity: the way in.
class IntroState final : public CustomState {
public:
    static void Describe(engine::Type<IntroState>& type) { type.Inherits<CustomState>(); }
    void OnCreate() override { SetStateId(MiniGameStates::INTRO_STATE); }
    void OnBegin() override;
    void OnEnd() override;
    std::string GetNextStateId() const override { return MiniGameStates::GAME_STATE; }

private:
    void OnFadedIn(engine::SceneObject* faded);
};

// The second: the activity's own game runs until its view ends it.
class GameState final : public CustomState {
public:
    static void Describe(engine::Type<GameState>& type) { type.Inherits<CustomState>(); }
    void OnCreate() override { SetStateId(MiniGameStates::GAME_STATE); }
};

// A step of an activity with several scenes. Its object is there only while it runs; white fades lead in and out.
class MiniGameState : public CustomState {
public:
    static void Describe(engine::Type<MiniGameState>& type) { type.Inherits<CustomState>(); }
    void OnCreate() override { Self().SetActive(false); }
    void OnBegin() override;
    void OnEnd() override;

    virtual void AssignViewToMiniGameState(ActivityView* view) { m_ActivityView = view; }
    virtual void MiniGameBegin();                                   // fades in
    virtual void MiniGameReady(engine::SceneObject* faded);         // it has: touches on
    virtual void MiniGameDone(const engine::Value& parameter = {}); // fades out; once
    virtual void GoToNextState(engine::SceneObject* faded);         // it has: the state is over
    void OnDestroy() override;

protected:
    engine::Ref<ActivityView> m_ActivityView;

private:
    void OnFadedIn(engine::SceneObject* faded);
    void OnFadedOut(engine::SceneObject* faded);
    void StopListening();
    bool m_StateOver = false;
};

// Things that take turns from evening to evening: none comes twice before all have come.
struct CharacterItem {
    static void Describe(engine::Type<CharacterItem>& type);

    std::string m_key;  // under which its turn is saved
    std::string m_Data; // a picture's name, or whatever the activity needs
    TobikKT::eCharacterItem m_Character = TobikKT::eCharacterItem::BOTH;

    static const CharacterItem& GetRandomItem(const std::vector<CharacterItem>& items); // needs at least one
};

// Points at something when nothing has happened for a while.
class PulseHint : public engine::Component {
public:
    static void Describe(engine::Type<PulseHint>& type);
    void StartHint(float delay);
    virtual void StopHint(); // puts the object back as it was
    bool IsStarted() const { return !m_Stopped; }
    void SetInactivityDelay(float seconds) { m_InactivityDelay = seconds; } // from one pulse to the next
    float Length() const;                                                   // of a pulse; 0 without a clip
    void OnFrame() override;

protected:
    virtual void StartAnimation();

private:
    engine::Ref<engine::ClipPlayer> m_HintAnimation;
    std::string m_HintAnimationName;
    float m_InactivityDelay = 5;
    float m_Timer = 0;
    bool m_HintPlaying = false, m_Stopped = true;
    engine::Vector3 m_InitialPosition{0}, m_InitialScale{1}, m_InitialAngles{0};
};

// Rests, and now and then does something.
class IdleCharacter : public engine::Component {
public:
    static void Describe(engine::Type<IdleCharacter>& type);
    void SetDynamicAnimation(std::string clip) {
        m_DynamicCharacterAnimationName = std::move(clip);
    } // from the next time on
    void Stop(); // for good
    void OnCreate() override;
    void OnFrame() override;

private:
    void Rest();

    std::string m_DynamicCharacterAnimationName, m_StaticCharacterAnimationName;
    float m_MinimumStaticTime = 0, m_MaximumStaticTime = 0;
    engine::Ref<engine::ClipPlayer> m_Animation;
    float m_Timer = 0;
    bool m_IsStopped = false;
};

} // namespace Plumo
