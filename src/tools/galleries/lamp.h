#pragma once
// A lamp that a tap turns on and off. Its light fades in while the darkness around it fades out, and the other way round.
#include "engine/objects/component.h"
#include "presentation/touch/touch_components.h"

#include <memory>
#include <vector>

namespace engine {
class Renderer;
}

namespace Plumo {

class Lamp : public engine::Component, public ITappable {
public:
    static void Describe(engine::Type<Lamp>& type);

    void OnStart() override;
    bool OnTapped(const TouchEvent& evt) override;

private:
    void Shine(float seconds);

    bool m_IsOn = false;
    float m_Darkness = 0.5f; // the night's alpha without the lamp
    std::vector<engine::Ref<engine::Renderer>> m_Light, m_Night;
    std::unique_ptr<TappableComponent> m_Touch;
};

} // namespace Plumo
