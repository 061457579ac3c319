#pragma once
// The ceremony on the title: after each evening the big star appears and lights the next small one. When all seven are lit,
// they burst one after another, and a new week begins.
#include "core/time/timer.h"
#include "flow/state_machine.h"
#include "menus/wish_stars.h"

namespace Plumo {

class SingleAnimationWrapper;

class MainMenuStarContext final : public CustomContext {
public:
    static void Describe(engine::Type<MainMenuStarContext>& type);
    BigStar* GetBigStar() const { return m_BigStar.Get(); }
    MainMenuStarController& Stars() const { return *m_StarController; }
    std::shared_ptr<engine::AudioClip> CurrentWish; // the wish of the next star; may be null

private:
    engine::Ref<BigStar> m_BigStar;
    engine::Ref<MainMenuStarController> m_StarController;
};

class MainMenuStarsState : public CustomState {
protected:
    MainMenuStarContext& Context() const;
};

class StarsFadeInState final : public MainMenuStarsState {
public:
    void OnBegin() override;
    void OnEnd() override;

private:
    void OnFaded(engine::SceneObject* faded);
    int m_StarFadeInCount = 0;
};

class MegaStarState final : public MainMenuStarsState {
public:
    static void Describe(engine::Type<MegaStarState>& type);
    void OnBegin() override;
    void OnEnd() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    engine::Ref<engine::SceneObject> m_BigStarPosition;
};

// The picture of a microphone.
class ShootingStarMicrophone final : public SubjectObserver {
public:
    // The world height of its tallest active renderer; the lowest float if there is none.
    float MicrophoneHeight() const;
};

// Wishes aren't recorded any more: this state only moves the microphone off the screen, and the star is lit without a wish.
class WishState final : public MainMenuStarsState {
public:
    static void Describe(engine::Type<WishState>& type);
    void OnBegin() override;
    void OnMicrophoneDenied();

private:
    engine::Ref<ShootingStarMicrophone> m_Microphone;
};

class StarRevealState final : public MainMenuStarsState {
public:
    StarRevealState();
    void OnBegin() override;
    void UpdateState() override { m_WaitTimer.Update(); }
    std::string GetNextStateId() const override;

private:
    void OnArrived();
    void OnWaitTimerDone() { m_IsDone = true; }
    Timer m_WaitTimer;
};

class AllStarsCompletedState final : public MainMenuStarsState {
public:
    static void Describe(engine::Type<AllStarsCompletedState>& type);
    void OnBegin() override;
    void OnEnd() override;
    std::string GetNextStateId() const override { return "DEFAULT_STATE"; }

private:
    void OnExploded();
    engine::Ref<engine::SceneObject> PlayButton;
    engine::Ref<SingleAnimationWrapper> m_Celebration; // plays while the stars burst
    int m_StarExplosionCount = 0;
};

class DefaultState final : public MainMenuStarsState {
public:
    void OnBegin() override;
    std::string GetNextStateId() const override { return {}; }
};

} // namespace Plumo
