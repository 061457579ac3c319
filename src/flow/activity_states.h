#pragma once
// The states that lead into an activity, and those of an activity with several scenes.
#include "flow/state_machine.h"

namespace Plumo {

class ActivityView;

// The first state of an activity: the opening fade.
class IntroState final : public CustomState {
public:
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
    void OnCreate() override { SetStateId(MiniGameStates::GAME_STATE); }
};

// A step of an activity with several scenes. Its object is active only while the state runs. It begins with a fade from
// white and ends with a fade to white.
class MiniGameState : public CustomState {
public:
    static void Describe(engine::Type<MiniGameState>& type) { type.Inherits<CustomState>(); }
    void OnCreate() override { Owner().SetActive(false); }
    void OnBegin() override;
    void OnEnd() override;

    virtual void AssignViewToMiniGameState(ActivityView* view);
    virtual void MiniGameBegin();                           // fades in
    virtual void MiniGameReady(engine::SceneObject* faded); // called when it has faded in; enables touches
    virtual void MiniGameDone(const engine::Value& parameter = {}); // fades out; once
    virtual void GoToNextState(engine::SceneObject* faded); // called when it has faded out; ends the state

protected:
    void FinishAfter(float seconds); // game time: pauses don't count
    engine::Ref<ActivityView> m_ActivityView;

private:
    engine::Routine WaitAndFinish(float seconds);
    void OnFadedIn(engine::SceneObject* faded);
    void OnFadedOut(engine::SceneObject* faded);
    void StopListening();
    bool m_StateOver = false;
};

} // namespace Plumo
