#pragma once
// Keeps its object, which holds the developer tools, alive above the game's scenes. The game starts as it does without them.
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
