#pragma once
// Washing Mirra's hands: water, soap, water, towel. First she shows how muddy they are (INTRO), then comes a first-person
// view (GAME); each is a state of the scene's state machine. Hints on the tools guide the child.
#include "activities/care/grooming/grooming_controller.h"
#include "flow/activity_states.h"
#include "flow/activity_view.h"
#include "flow/reminder.h"

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class CustomSoap;
class CustomTowel;
class SingleAnimationWrapper;
class Tap;

namespace HandWashingStates {
inline constexpr const char* INTRO = "INTRO";
inline constexpr const char* GAME = "GAME";
} // namespace HandWashingStates

class HandWashingView : public ActivityView {
public:
    static void Describe(engine::Type<HandWashingView>& type) { type.Inherits<ActivityView>(); }

    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnGameBegin() override;
    void OnHandsClean(); // from now on the activity counts, whatever the child does next
};

// Visible from the start; ends by itself.
class HandWashingIntroState final : public MiniGameState {
public:
    static constexpr float LENGTH = 3;

    static void Describe(engine::Type<HandWashingIntroState>& type) { type.Inherits<MiniGameState>(); }
    void OnCreate() override;
    void MiniGameBegin() override { MiniGameReady(nullptr); }
    void MiniGameReady(engine::SceneObject* faded) override;
};

// The first rinse ends when the tap has been held long enough; soap, the second rinse and the towel when the grooming
// controller reports it. The tools are below this state's object.
class HandWashingGameState final : public MiniGameState {
public:
    static void Describe(engine::Type<HandWashingGameState>& type);

    void OnStart() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnEnd() override;
    void UpdateState() override;
    void MiniGameReady(engine::SceneObject* faded) override;

private:
    // --- The animations of the hands
    void StartWashingHand();
    void StopWashingHand();
    void StartSoapDryingHand() { PlayHands(m_MirraStartSoapDryingHands, m_MirraCycleSoapDryingHands); }
    void StopSoapDryingHand() { PlayHands(m_MirraEndSoapDryingHands); }
    void PlayHands(const std::string& clip, const std::string& next = {});

    // --- Steps
    void Rinse();
    void CharacterAllRinsed();
    void CharacterAllSoaped();
    void CharacterAllCleaned();
    void PopRandomSoapBubble(float ratio);
    void PlayHints();
    void OnFinaleOver(const engine::Value&) { GoToNextState(nullptr); }

    std::vector<engine::Ref<CustomSoap>> m_Soaps;
    engine::Ref<Tap> m_ShowerHead;
    std::vector<engine::Ref<CustomTowel>> m_Towels;
    engine::Ref<GroomingActivityController> m_Controller;
    engine::Ref<SingleAnimationWrapper> m_CompletionStars, m_Finale; // after each step, and at the end
    engine::Ref<engine::ClipPlayer> m_MirraAnimation;
    std::string m_MirraStartWashingHands, m_MirraCycleWashingHands, m_MirraEndWashingHands;
    std::string m_MirraStartSoapDryingHands, m_MirraCycleSoapDryingHands, m_MirraEndSoapDryingHands;

    float m_RinsingTimer = 0; // seconds with the tap held
    bool m_IsRinsing = false, m_FirstStepRinseDone = false;
    Reminder m_Reminder{{.Seconds = 5, .Repeats = false}}; // after a tool was released
};

} // namespace Plumo
