/*
 * Redraws the hose late in the frame, after the grip has moved, as one cubic curve sampled into
 * points for each line renderer below this object. The grip's matrix version decides whether there
 * is anything to redraw.
 */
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
    constexpr float STIFFNESS = 90, MIN_SAG = 60, SLACK = 0.25f;
    // The exchange stores the current version and returns the last drawn one, so equal values mean
    // that the grip hasn't changed.
    if (!m_Grip || std::exchange(m_DrawnVersion, m_Grip->MatrixVersion()) == m_Grip->MatrixVersion()) return;
    const Vector2 from(m_Grip->Position()), to(Owner().Position());
    const Vector2 startControl(m_Grip->ToWorld({STIFFNESS * 0.4f, -STIFFNESS, 0}));
    // The sag grows with the span: ends 400 units apart give 60 + 400 * 0.25 = 160 units.
    const Vector2 endControl = to - Vector2(0, MIN_SAG + glm::distance(from, to) * SLACK);
    for (auto* line : Owner().FindAllInChildren<engine::LineRenderer>()) {
        std::vector<Vector3> points;
        for (int i = 0; i < POINTS; ++i) {
            // Dividing by 23 rather than 24 makes the last point land exactly on t = 1, this
            // object's end.
            const float t = float(i) / (POINTS - 1), u = 1 - t;
            const Vector2 position = from * (u * u * u) + startControl * (3 * u * u * t) +
                                     endControl * (3 * u * t * t) + to * (t * t * t);
            // Each line keeps its own depth.
            points.emplace_back(position, line->Owner().Position().z);
        }
        line->SetPoints(std::move(points));
    }
}

} // namespace Plumo
