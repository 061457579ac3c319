#pragma once
// A hose that comes out where this object stands and hangs from the grip of the hand shower. The lines below it draw it.
#include "engine/objects/component.h"

namespace Plumo {

class ShowerHose : public engine::Component {
public:
    static void Describe(engine::Type<ShowerHose>& type);
    void OnLateFrame() override;

private:
    engine::Ref<engine::SceneObject> m_Grip; // where the hose leaves it, pointing down
};

} // namespace Plumo
