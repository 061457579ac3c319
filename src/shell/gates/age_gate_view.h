#pragma once
// The view of a parental gate. While it is open, only one finger is accepted. The state of the random generator is saved when
// it opens and restored when it closes, so that the questions don't change the game's random numbers.
#include "engine/canvas/event_system.h"
#include "engine/host/input.h"
#include "engine/objects/random.h"
#include "shell/gates/age_gate.h"
#include "ui/layout/navigation.h"
#include "ui/views/plui_view.h"

#include <functional>
#include <optional>

namespace PlumoStudios::AgeGates {

// For keyboard navigation: selects the first key or shape.
class AgeGateEventSystemInitializer : public engine::Component {
public:
    static void Describe(engine::Type<AgeGateEventSystemInitializer>& type);
    void Initialize(eChallengeType type);

private:
    engine::Ref<engine::EventSystem> m_EventSystem;
    engine::Ref<engine::Selectable> m_DefaultFirstSelected, m_ShapeGateFirstSelected;
};

class AgeGateView : public PlumoUI::PLUIView {
public:
    static void Describe(engine::Type<AgeGateView>& type);

    void OnCreate() override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OpenView(const engine::Table& parameters) override;
    void OnLateFrame() override;
    void CloseView(const engine::Table& parameters) override;
    void OnViewClosed() override;
    void OnDestroy() override;

protected:
    engine::Ref<AgeGate> m_AgeGate;

private:
    void ApplyParameters(const engine::Table& parameters);
    void OnAgeGateResultReceived(eResult result);
    void OnCloseButtonReleased();
    void CountSuccess() const;
    void RestoreInputAndRandom(); // accepts all fingers again and restores the random generator

    engine::Ref<IAgeGateViewUI> m_UI;
    engine::Ref<AgeGateEventSystemInitializer> m_EventSystemInitializer;
    bool m_IsOpenedByKeys = false;
    std::function<void()> m_Opened;
    std::function<void(eResult)> m_Closed;
    eResult m_Result = eResult::CANCELLED;
    engine::Value m_ViewLoadedParameters;
    std::string m_FiringLocation; // in upper case
    std::optional<engine::Input::SingleTouchMode> m_SingleTouchMode;
    std::optional<engine::Random::State> m_RandomState;
};

class AgeGateNavigationLayout : public PlumoUI::NavigationLayout {
public:
    static void Describe(engine::Type<AgeGateNavigationLayout>& type);
    void UpdateNavigationLinks() override;

private:
    std::vector<engine::Ref<PlumoUI::NavigationGroup>> m_NavigationGroups;
    engine::Ref<engine::Selectable> m_CloseButton, m_ExitGateBackButton; // one of them is shown
};

} // namespace PlumoStudios::AgeGates
