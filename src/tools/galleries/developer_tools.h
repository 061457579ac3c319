#pragma once
// The menu of the scene Tools. Keeps its object when scenes change, so that the developer tools stay above the running game.
#include "engine/objects/component.h"

namespace engine {
class Button;
}

namespace Plumo {

class DeveloperTools : public engine::Component {
public:
    static void Describe(engine::Type<DeveloperTools>& type);
    void OnStart() override;

private:
    void ToggleMenu() { m_Menu->SetActive(!m_Menu->IsActiveSelf()); }

    engine::Ref<engine::SceneObject> m_Menu;
    engine::Ref<engine::Button> m_OpenButton, m_WindowButton, m_GrayscaleButton;
};

} // namespace Plumo
