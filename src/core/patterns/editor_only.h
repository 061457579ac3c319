#pragma once
#include "engine/objects/component.h"

namespace Plumo {

// Marks an object that only helps to edit a scene. It is destroyed with its children before the first frame.
class EditorOnly final : public engine::Component {
public:
    void OnCreate() override;
};

} // namespace Plumo
