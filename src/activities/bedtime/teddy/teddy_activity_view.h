#pragma once
// Looking for teddy behind the doors of a big cupboard: each tap opens one, and a toy looks out. Teddy can't be found too
// early: until four other toys have been seen, it changes places with one behind a door that hasn't been opened yet.
#include "activities/bedtime/teddy/mechanical_system.h"
#include "flow/activity_view.h"
#include "flow/reminder.h"

#include <vector>

namespace Plumo {

class TeddyActivityView final : public ActivityView {
public:
    static void Describe(engine::Type<TeddyActivityView>& type) { type.Inherits<ActivityView>(); }
    void OnGameBegin() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
};

// Fades in from white; touches are disabled until the fade is over.
class TeddyState : public CustomState {
public:
    static void Describe(engine::Type<TeddyState>& type) { type.Inherits<CustomState>(); }
    void OnBegin() override;
    void OnEnd() override;
    void OnDestroy() override;

protected:
    void SayAndEnd(const sVOLine& line); // the state lasts as long as the line
    virtual void MiniGameDone() { m_IsDone = true; }

private:
    void FadeFinish(engine::SceneObject* faded);
    void StopListening();
};

class TeddyIntroState final : public TeddyState {
public:
    static void Describe(engine::Type<TeddyIntroState>& type) { type.Inherits<TeddyState>(); }
    void OnBegin() override;

private:
    void MiniGameDone() override;
    void OnWhite(engine::SceneObject* faded);
};

// Passes all notifications of its doors and toys on to its own observers.
class TeddyGameState final : public TeddyState {
public:
    static constexpr float INACTIVE_TIME = 10;
    static constexpr int FIND_TEDDY_COUNT = 4; // other toys that must be seen first

    static void Describe(engine::Type<TeddyGameState>& type);
    TeddyGameState();

    const std::vector<engine::Ref<MechanicalSystem>>& Systems() const { return m_System; }
    bool IsFound() const { return m_StopSystem; }

    void OnBegin() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnFrame() override { m_InactiveTimer.Update(); }

private:
    MechanicalSystem* Current() const { return At(m_CurrentSystenIndex); }
    MechanicalSystem* At(int index) const; // null when there is none
    void ShufflePieces();
    void OnDoorTapped(int door);
    void StartSystem();
    void StopSystem();
    void SwapToys();
    void StartToyAnimation();
    void ChooseHint();

    std::vector<engine::Ref<MechanicalSystem>> m_System; // by their doors' ids
    int m_CurrentSystenIndex = -1;                       // the one opened last
    int m_TeddyCount = 0;                                // toys seen
    bool m_StopSystem = false;                           // teddy is found, or about to appear: no more taps
    int m_HintCount = 0;
    Reminder m_InactiveTimer;
};

class TeddyOutroState final : public TeddyState {
public:
    static void Describe(engine::Type<TeddyOutroState>& type) { type.Inherits<TeddyState>(); }
    void OnBegin() override;
    void OnEnd() override { CustomState::OnEnd(); } // stays visible until the screen is white
};

} // namespace Plumo
