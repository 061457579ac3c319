#pragma once
// The landing page before the title: it fades in from white, and its button leads on. It shows the drawer with the maker's
// other apps, if there is one. The drawer's configuration can have the page skipped.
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
    void OnViewClosed() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnFrame() override;
    void OnPause(bool isPaused) override; // leaving the application here goes on to the next view

private:
    static bool ShouldSkipLandingPage();
    static void TriggerLandingPageNextAction();
    void OnConfigurationUpdated(CrossPromo::CrossPromoConfiguration&);
    void PlayCrossPromoMusic();

    engine::Ref<UIButton> m_CenterContinueButton;
    engine::Ref<engine::MeshRenderer> m_WhiteScreenRenderer;
    float m_FadeDuration = 0, m_FadeTimer = 0; // the drawer's, where there is one
    bool m_ActivateFade = false;
};

} // namespace Plumo
