#pragma once
// Small ordered state machines: every activity, the house map and the title's star ceremony run on one. A context lists
// its states; a state says when it is done and which id follows. Observers of the context are notified of the state
// that ended and of the one that began, but not of the first state, which SetCurrentState sets.
//
// Ids are texts; content gives a state its own ("m_CurrentState") and the next one ("m_NextState"). A state may set
// m_IsDone itself: then it ends with the context's next step, never while the game is paused. SetDone(true) ends the
// current state at once.
#include "core/patterns/observer.h"

namespace Plumo {

class CustomContext;

class CustomState : public SubjectObserver {
public:
    static void Describe(engine::Type<CustomState>& type);

    bool IsDone() const { return m_IsDone; }
    void SetDone(bool isDone);
    bool IsRunning() const { return m_IsRunning; }
    const std::string& StateId() const { return m_StateId; }
    void SetStateId(std::string id) { m_StateId = std::move(id); }
    const engine::Ref<CustomContext>& CurrentContext() const { return m_CurrentContext; }
    void SetCurrentContext(CustomContext* context) { m_CurrentContext = context; }

    virtual void OnBegin() {
        m_IsRunning = true;
        m_IsDone = false;
    }
    virtual void OnEnd() { m_IsRunning = false; }
    virtual void UpdateState() {}
    // Empty: the machine stops after this state.
    virtual std::string GetNextStateId() const { return m_NextState; }

protected:
    bool m_IsRunning = false, m_IsDone = false;

private:
    engine::Ref<CustomContext> m_CurrentContext;
    std::string m_StateId, m_NextState;
};

class CustomContext : public SubjectObserver {
public:
    static void Describe(engine::Type<CustomContext>& type);

    CustomState* CurrentState() const { return m_CurrentState.Get(); }
    void SetCurrentState(std::string_view id); // doesn't notify
    void FinishCurrentState();
    CustomState* GetState(std::string_view id) const; // null when there is none

    void OnCreate() override;
    void OnFrame() override;

private:
    std::vector<engine::Ref<CustomState>> m_States;
    engine::Ref<CustomState> m_CurrentState;
};

// The ids that activities share.
namespace MiniGameStates {
inline constexpr const char* INTRO_STATE = "INTRO_STATE";
inline constexpr const char* GAME_STATE = "GAME_STATE";
} // namespace MiniGameStates

} // namespace Plumo
