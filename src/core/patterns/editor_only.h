#pragma once
#include "engine/objects/component.h"

namespace Plumo {

// For objects that only help to author a scene: they are gone, with all below them, before the first frame.
class EditorOnly final : public engine::Component {
public:
    void OnCreate() override;
};

} // namespace Plumo
