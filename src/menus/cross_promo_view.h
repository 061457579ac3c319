#pragma once
// The landing page before the title: it fades in from white, and its button opens the next view. It shows the drawer with the
// maker's other apps, if there is one. The drawer's configuration can skip the page.
#include "core/patterns/observer.h"
#include "flow/view.h"

namespace engine {
class MeshRenderer;
}

namespace Plumo {

class UIButton;
namespace CrossPromo {
class CrossPromoConfiguration;
}

class CrossPromoView final : public View {
public:
    static constexpr const char* NEXT_SCENE = "NEXT_ACTION";
    static void Describe(engine::Type<CrossPromoView>& type);

    void OnCreate() override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewOpened() override;
    void OnUnload() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnFrame() override;
    void OnPause(bool isPaused) override; // also opens the next view

private:
    static bool ShouldSkipLandingPage();
    static void TriggerLandingPageNextAction();
    void OnConfigurationUpdated(CrossPromo::CrossPromoConfiguration&);
    void PlayCrossPromoMusic();

    engine::Ref<UIButton> m_CenterContinueButton;
    engine::Ref<engine::MeshRenderer> m_WhiteScreenRenderer;
    float m_FadeDuration = 0, m_FadeTimer = 0; // the duration is that of the drawer, if there is one
    bool m_ActivateFade = false;
};

} // namespace Plumo
