#pragma once
// The title: a night garden with a play button and seven wish stars. After an evening it shows the ceremony of the stars.
#include "core/time/timer.h"
#include "flow/state_machine.h"
#include "flow/view.h"

namespace engine {
class FadeGroup;
}

namespace Plumo {

class MainMenuStarController;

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
    enum class eOrigin { OTHER, LAUNCH, BACK_BUTTON, ROUTINE_COMPLETED };
    eOrigin FindOrigin(const std::string& action) const;
    void HideAll();
    static void HideStars(const MainMenuStarController& stars);
    void FadeInSequence();
    void Reveal();
    void ShowHubButton();
    void PlayWelcomeVO();
    void PlayTitleMusic();
    static void ResumeMusic(); // a view above may have paused it

    engine::Ref<CustomContext> m_StarStateMachine;
    std::vector<engine::Ref<engine::SceneObject>> m_FadeInObjects; // hidden during the ceremony
    std::vector<engine::Ref<engine::FadeGroup>> m_HiddenGroups;
    Timer m_RevealTimer{FADE_IN_TIME};
    eOrigin m_Origin = eOrigin::OTHER;
    std::string m_Ceremony; // its first state; empty without a ceremony
    std::string m_PreviousScene;
};

} // namespace Plumo
