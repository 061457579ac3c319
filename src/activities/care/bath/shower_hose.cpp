#include "activities/care/bath/shower_hose.h"

#include "engine/graphics/renderer.h"

namespace Plumo {

using engine::Vector2;
using engine::Vector3;

REGISTER_TYPE(ShowerHose)

void ShowerHose::Describe(engine::Type<ShowerHose>& type) {
    type.Inherits<Component>();
    type.Field("m_Grip", &ShowerHose::m_Grip);
}

// A Bézier curve that leaves the grip in the grip's direction, sags, and rises to this object.
void ShowerHose::OnLateFrame() {
    constexpr int POINTS = 24;
    constexpr float STIFF = 90, SHORTEST = 60, SLACK = 0.25f;
    if (!m_Grip || std::exchange(m_SeenMove, m_Grip->MoveCount()) == m_Grip->MoveCount()) return;
    const Vector2 from(m_Grip->Position()), to(Owner().Position());
    const Vector2 leaves(m_Grip->ToWorld({STIFF * 0.4f, -STIFF, 0}));
    const Vector2 arrives = to - Vector2(0, SHORTEST + glm::distance(from, to) * SLACK);
    for (auto* line : Owner().FindAllInChildren<engine::LineRenderer>()) {
        std::vector<Vector3> points;
        for (int i = 0; i < POINTS; ++i) {
            const float t = float(i) / (POINTS - 1), u = 1 - t;
            const Vector2 place =
                from * (u * u * u) + leaves * (3 * u * u * t) + arrives * (3 * u * t * t) + to * (t * t * t);
            points.emplace_back(place, line->Owner().Position().z);
        }
        line->SetPoints(std::move(points));
    }
}

} // namespace Plumo
