#pragma once
// The title: a night garden with a play button and seven wish stars. After each evening the big star comes and lights the
// next one; when all seven shine they burst, one after another, and a new week begins. Which stars are lit is saved at once.
#include "core/time/timer.h"
#include "flow/state_machine.h"
#include "flow/view.h"
#include "presentation/widgets/ui_button.h"

namespace engine {
class AudioSource;
class ClipPlayer;
class GroupFade;
class ParticleBurst;
} // namespace engine

namespace Plumo {

class PlumoSprite;

class MainMenuStar final : public UIButton {
public:
    enum class eState { TURN_OFF, TURN_ON };
    static void Describe(engine::Type<MainMenuStar>& type);

    int StarIndex() const { return m_StarIndex; }
    eState StarState() const { return m_StarState; }
    void TurnOn(std::shared_ptr<engine::AudioClip> wish);
    void Reset();
    void OnCreate() override;
    void OnButtonFire() override; // a lit star tells its wish

private:
    void ReadState(); // again when another device's stars have arrived
    void SetState(eState state);
    void ShowState();
    void Burst();
    std::string WishFile() const;

    int m_StarIndex = 0;
    engine::Ref<PlumoSprite> m_StarSprite;
    engine::Ref<engine::ParticleBurst> m_BurstParticleSystem;
    eState m_StarState = eState::TURN_OFF;
    std::shared_ptr<engine::AudioClip> m_CurrentWish;
};

class MainMenuStarController final : public engine::Component {
public:
    static void Describe(engine::Type<MainMenuStarController>& type);
    const std::vector<engine::Ref<MainMenuStar>>& Stars() const { return m_Stars; }
    bool AllStarsTurnOn() const { return GetNextStarToTurnOn() == nullptr; }
    int NbOfStarsTurnOn() const;
    MainMenuStar* GetNextStarToTurnOn() const; // null when all are lit
    void OnCreate() override;

private:
    std::vector<engine::Ref<MainMenuStar>> m_Stars;
};

class BigStar final : public Subject {
public:
    enum class eStates { NONE, APPEARING, IDLE, TALKING };
    static void Describe(engine::Type<BigStar>& type);
    void PlayAppearAnimation(); // observers are told IDLE when it is there
    void OnFrame() override;

private:
    engine::Ref<engine::ClipPlayer> m_StarAnimation, m_MouthAnimation;
    std::string m_StarAppearAnimation, m_MouthAppearAnimation, m_StarIdleAnimation, m_MouthIdleAnimation;
    eStates m_CurrentState = eStates::NONE;
};
ENUM_NAMES(BigStar::eStates, NONE, APPEARING, IDLE, TALKING)

class MainMenuStarContext final : public CustomContext {
public:
    static void Describe(engine::Type<MainMenuStarContext>& type);
    BigStar* GetBigStar() const { return m_BigStar.Get(); }
    MainMenuStarController& Stars() const { return *m_StarController; }
    std::shared_ptr<engine::AudioClip> CurrentWish; // of the star that is lit next

private:
    engine::Ref<BigStar> m_BigStar;
    engine::Ref<MainMenuStarController> m_StarController;
};

// --- The ceremony

class MainMenuStarsState : public CustomState {
public:
    static void Describe(engine::Type<MainMenuStarsState>& type);

protected:
    MainMenuStarContext& Context() const;
};

class StarsFadeInState final : public MainMenuStarsState {
public:
    static void Describe(engine::Type<StarsFadeInState>& type) { type.Inherits<MainMenuStarsState>(); }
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

// Once meant for a recorded wish: the microphone goes, and the star is lit without one.
class WishState final : public MainMenuStarsState {
public:
    static void Describe(engine::Type<WishState>& type);
    void OnBegin() override;
    void OnMicrophoneDenied();

private:
    engine::Ref<engine::SceneObject> m_Microphone;
};

class StarRevealState final : public MainMenuStarsState {
public:
    static void Describe(engine::Type<StarRevealState>& type) { type.Inherits<MainMenuStarsState>(); }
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
    int m_StarExplosionCount = 0;
};

class DefaultState final : public MainMenuStarsState {
public:
    static void Describe(engine::Type<DefaultState>& type) { type.Inherits<MainMenuStarsState>(); }
    void OnBegin() override;
    std::string GetNextStateId() const override { return {}; }
};

// --- The view

class MainMenuView final : public View {
public:
    static constexpr float FADE_IN_TIME = 3.5f;
    static void Describe(engine::Type<MainMenuView>& type);
    MainMenuView();

    void OnCreate() override;
    void OnDestroy() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewOpened() override;
    void OnFocusGain() override;
    void OnFrame() override { m_RevealTimer.Update(); }
    void OnFocus(bool hasFocus) override; // of the application

private:
    enum class eEntry { OTHER, LAUNCH, BACK_BUTTON, ROUTINE_COMPLETED };
    eEntry Entry(const std::string& action) const;
    void HideAll();
    static void HideStars(const MainMenuStarController& stars);
    void FadeInSequence();
    void Reveal();
    void ShowHubButton();
    void PlayWelcomeVO();
    void PlayTitleMusic();
    static void ResumeMusic(); // which a screen above may have paused

    engine::Ref<CustomContext> m_StarStateMachine;
    std::vector<engine::Ref<engine::SceneObject>> m_FadeInObjects; // hidden during the ceremony
    std::vector<engine::Ref<engine::GroupFade>> m_Hidden;
    Timer m_RevealTimer{FADE_IN_TIME};
    eEntry m_Entry = eEntry::OTHER;
    std::string m_Ceremony; // the state with which it begins; empty when there is none
    std::string m_PreviousScene;
};

} // namespace Plumo
