#pragma once
// Parent of a pointing hand that shows how something is dragged: the hand appears, grabs, moves to the target and releases.
// It is hidden until Show.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class DragHintHand final : public engine::Component {
public:
    static constexpr float HAND_HINT_SPEED = 500; // units a second

    static void Describe(engine::Type<DragHintHand>& type) { type.Inherits<Component>(); }
    void Show(engine::Vector3 from, engine::Vector3 to); // at its own depth
    void Hide();
    void OnCreate() override;

private:
    engine::ClipPlayer& Hand() const;
    void OnArrived();
};

} // namespace Plumo
