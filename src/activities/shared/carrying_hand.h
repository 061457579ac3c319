#pragma once
// Parent of a pointing hand that shows how something is dragged. The hand comes, takes hold, goes the whole way and lets go.
// It is hidden until Show.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class CarryingHand final : public engine::Component {
public:
    static constexpr float HAND_HINT_SPEED = 500; // units a second

    static void Describe(engine::Type<CarryingHand>& type) { type.Inherits<Component>(); }
    void Show(engine::Vector3 from, engine::Vector3 to); // at its own depth
    void Hide();
    void OnCreate() override;

private:
    engine::ClipPlayer& Hand() const;
    void OnArrived();
};

} // namespace Plumo
