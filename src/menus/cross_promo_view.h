#pragma once
// The landing page on the way into the game: it comes out of white, and its button leads on.
#include "core/patterns/observer.h"
#include "flow/view.h"

namespace engine {
class MeshRenderer;
}

namespace Plumo {

class UIButton;

class CrossPromoView final : public View {
public:
    static constexpr const char* NEXT_SCENE = "NEXT_ACTION";
    static void Describe(engine::Type<CrossPromoView>& type);

    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewClosed() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnFrame() override;
    void OnPause(bool isPaused) override; // who leaves here comes back to the next view

private:
    engine::Ref<UIButton> m_CenterContinueButton;
    engine::Ref<engine::MeshRenderer> m_WhiteScreenRenderer;
    std::string m_CrossPromoSceneMusic;
    float m_FadeDuration = 1, m_FadeTimer = 0;
    bool m_ActivateFade = false;
};

} // namespace Plumo
