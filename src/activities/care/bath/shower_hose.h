#pragma once
// A hose from this object to the grip of the hand shower. The line renderers below this object draw it.
#include "engine/objects/component.h"

namespace Plumo {

class ShowerHose : public engine::Component {
public:
    static void Describe(engine::Type<ShowerHose>& type);
    void OnLateFrame() override;

private:
    engine::Ref<engine::SceneObject> m_Grip; // the hose is attached here, pointing down
    uint32_t m_DrawnVersion = 0;             // the version of the grip's matrix when the hose was last drawn
};

} // namespace Plumo
