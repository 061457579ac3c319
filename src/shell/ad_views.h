#pragma once
#include "ads/advertisement_configuration.h"
#include "ads/advertisement_helper.h"
#include "engine/objects/scenes.h"
#include "shell/gates/legacy_gates.h"

namespace Plumo::Advertisements {

// Warns parents of advertisements, with a message, a gate or both, as configured; then continues to the next view.
class AdvertisementWarningView : public View {
public:
    static void Describe(engine::Type<AdvertisementWarningView>& type);
    inline static engine::RuntimeScoped<engine::Event<>> OnDidPassAdWarningView;
    void OnViewOpened() override;

private:
    void ShowAdvertisementMessageBox(AdvertisementAdConfig::eWarningViewAction action);
    void ShowAdvertisementAgeGate();
    void OnAgeGateClosed(PlumoStudios::AgeGates::eResult result);
    void TriggerNextSceneFlowAction();

    std::string m_NextSceneActionKey = "GO_TO_MAIN_MENU", m_DialogMessageKey = "AGEGATE_DISABLE_ADS";
    engine::eSceneMode m_SceneLoadingMode = engine::eSceneMode::ADDITIVE;
};

// Shows an advertisement, if one is loaded before the timeout, and continues to the next view.
class AdvertisementIntroView : public View {
public:
    static void Describe(engine::Type<AdvertisementIntroView>& type);
    AdvertisementIntroView();
    void OnViewOpened() override;
    void OnFrame() override;

private:
    void PreloadResult(bool success, const std::string& location);
    void GoToNextSceneError(const std::string& location);
    void OnAdStatusReceived(AdStatusListener& listener);
    void GoToNextScene();
    engine::Routine ContinueWhenIdle();

    Timer m_TimeoutTimer;
    std::string m_ActionKey;
    bool m_IsLeaving = false;
};

// Passes at once, without a question: the saved "passed" doesn't prove that an adult was there.
class AdvertisementAgeGate : public PlumoStudios::AgeGates::Legacy::BirthYearAgeGateView {
public:
    static void Describe(engine::Type<AdvertisementAgeGate>& type);
    void OnCreate() override;
    void OnLateFrame() override;

private:
    engine::Ref<engine::SceneObject> m_AgeGateObject, m_MessageBox;
};

} // namespace Plumo::Advertisements
