#pragma once
// The landing page on the way into the game: it comes out of white, and its button leads on. Here the drawer of the
// maker's other apps stands, where there is one. The drawer's configuration can have the page passed over.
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
    void OnPause(bool isPaused) override; // who leaves here comes back to the next view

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
