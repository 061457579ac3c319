#pragma once
// The view that every activity derives from. It plays the way in (a fade from white with touches off), calls OnGameBegin,
// and after GameEnd waits for the last spoken line, fades to white and leads back to the house map. An activity overrides
// what it needs and calls the base first.
//
//     class SheepActivityView : public ActivityView {
//         void OnGameBegin() override { ActivityView::OnGameBegin(); m_Tracks->Begin(); }
//         void OnNotify(ISubject* subject, const Value& args) override {
//             ActivityView::OnNotify(subject, args);
//             if (args.Is(GameConstants::MINI_GAME_OVER)) GameEnd();
//         }
#include "flow/activity_manager.h"
#include "flow/state_machine.h"
#include "flow/view.h"

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class ActivityView : public View {
public:
    static constexpr const char* ACTIVITY_CONTEXT_PREFAB_PATH =
        "Prefabs/GameScene/MiniGames/ActivityStateMachine";

    static void Describe(engine::Type<ActivityView>& type);

    virtual void OnGameBegin() {}
    virtual void GameEnd(const engine::Value& parameter = {}); // once a view
    virtual void ToggleCharacter();                            // shows the boy's or his sister's things

    void IncrementNumberOfStepsCompeted() { ++m_NumberOfStepsCompleted; }
    int NumberOfStepsCompleted() const { return m_NumberOfStepsCompleted; }
    TobikKT::eCharacters CurrentCharacter() const { return m_CurrentCharacter; }
    const TobikKT::ActivityRef& CurrentActivity() const {
        return m_CurrentActivity;
    } // null for a scene opened by itself

    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void StartOpeningSequence() override;
    void OnFocusGain() override;
    void OnViewClosed() override;
    void OnDestroy() override;

protected:
    engine::Ref<engine::SceneObject> m_TobikAssets, m_MirraAssets;

private:
    void PlayMusic() const;
    void StartEndSequence();
    void OnFadedOut(engine::SceneObject* faded);
    void GoToPlayMenu();
    void StopListening();

    engine::Ref<CustomContext> m_CurrentContext;
    TobikKT::eCharacters m_CurrentCharacter = TobikKT::eCharacters::TOBIK;
    TobikKT::ActivityRef m_CurrentActivity;
    int m_NumberOfStepsCompleted = 0;
    bool m_HasGameEnded = false;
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
    virtual void MiniGameBegin();
    virtual void MiniGameReady(engine::SceneObject* faded);
    virtual void MiniGameDone(const engine::Value& parameter = {}); // once
    virtual void GoToNextState(engine::SceneObject* faded);

protected:
    engine::Ref<ActivityView> m_ActivityView;

private:
    bool m_StateOver = false;
};

// Things that take turns from evening to evening: none comes twice before all have come.
struct CharacterItem {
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
    virtual void StopHint();                                                // puts the object back as it was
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
