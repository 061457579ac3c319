/*
 * Turns marker shapes into flat, coloured triangles in a camera's draw list. The public Draw
 * checks whether the gizmo is visible to the camera, stores the list and calls the Draw of the
 * shape, which uses DrawLine or DrawSphere to fill that list. Two timers, connected in OnStart and
 * advanced in OnFrame, end the hidden time and the life of the gizmo.
 */
#include "tools/debug/gizmos.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/draw_list.h"
#include "engine/objects/scenes.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(GizmoDot)
REGISTER_TYPE(GizmoLine)
REGISTER_TYPE(GizmoPolygon)
REGISTER_TYPE(GizmoManager)

void Gizmo::Describe(Type<Gizmo>& type) {
    type.Inherits<Renderer>();
    type.Field("m_IsAutoDestroy", &Gizmo::m_IsAutoDestroy);
    type.Field("m_AutoDestroyDelay", &Gizmo::m_AutoDestroyDelay);
    type.Field("m_Color", &Gizmo::m_Color);
}

void Gizmo::Hide(float hiddenTime) {
    // Show resets this through the timer's m_OnDone, which OnStart connects.
    m_IsHidden = true;
    m_HideTimer.Start(hiddenTime);
}

void Gizmo::OnStart() {
    m_HideTimer.SetHandlingPauseManager(true);
    m_HideTimer.m_OnDone.Add(this, &Gizmo::Show);
    // Flag and delay are read here, so they must be set before OnStart; a flag set later would
    // update a timer that was never started. Clearing the flag later does stop the countdown,
    // because OnFrame then no longer advances it.
    if (!m_IsAutoDestroy) return;
    m_AutoDestroyTimer.SetHandlingPauseManager(true);
    m_AutoDestroyTimer.m_OnDone.Add(this, &Gizmo::DestroyGizmo);
    m_AutoDestroyTimer.Start(m_AutoDestroyDelay);
}

void Gizmo::OnFrame() {
    if (m_IsAutoDestroy) m_AutoDestroyTimer.Update();
    m_HideTimer.Update();
}

void Gizmo::Draw(DrawList& list) {
    const auto isShown = [&](const auto& camera) { return camera.Get() != &list.GetCamera(); };
    // An empty list of ignored cameras passes the test, so by default every camera draws the
    // gizmo.
    if (m_IsHidden || !std::ranges::all_of(IgnoredCameras, isShown)) return;
    list.SetSortKey(0, ~uint64_t(0), Serial()); // above everything else
    // DrawLine and DrawSphere read m_List, so it has to be set before the shape draws.
    m_List = &list;
    Draw();
}

std::shared_ptr<Material> Gizmo::DefaultMaterial() const {
    // All gizmos share one material. The pointer is allocated and never deleted, so no destructor
    // runs for it when the program ends.
    static const auto& plain = *new std::shared_ptr<Material>(Material::Create());
    return plain;
}

void Gizmo::DrawLine(Vector3 from, Vector3 to) const {
    constexpr float PIXELS = 3;
    const Vector2 line = Vector2(to) - Vector2(from);
    const float length = glm::length(line);
    // Half the line's width in world units, measured at its beginning. With 2 pixels per unit that
    // is 0.75, so a line from (0, 0) to (10, 0) covers (-0.75, -0.75) to (10.75, 0.75). The longer
    // ends close the corners of polygons. A line without length gets a direction of its own, which
    // avoids 0 / 0 and leaves a small square.
    const Vector2 along =
        (length > 0 ? line / length : Vector2(1, 0)) * (PIXELS / 2 / m_List->PixelsPerUnit(from));
    const Vector3 ahead(along, 0), aside(-along.y, along.x, 0);
    const auto geometry = m_List->Add(*SharedMaterial(), nullptr, 4, 6);
    const Vector3 corners[] = {from - ahead - aside, from - ahead + aside, to + ahead + aside,
                               to + ahead - aside};
    for (int i = 0; i < 4; ++i) geometry.Vertices[i] = {corners[i], {}, {}, ToColor32(m_Color)};
    uint32_t* index = geometry.Indices;
    for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) *index++ = geometry.First + corner;
}

void Gizmo::DrawSphere(Vector3 center, float radius) const {
    constexpr uint32_t CORNERS = 24;
    // A flat polygon in the xy plane, with a corner every 15 degrees. Its 22 triangles all start
    // at corner 0, from (0, 1, 2) to (0, 22, 23), which makes 66 indices.
    const auto geometry = m_List->Add(*SharedMaterial(), nullptr, CORNERS, (CORNERS - 2) * 3);
    for (uint32_t i = 0; i < CORNERS; ++i) {
        const float angle = float(i) * 2 * std::numbers::pi_v<float> / CORNERS;
        geometry.Vertices[i] = {
            center + Vector3(std::cos(angle), std::sin(angle), 0) * radius, {}, {}, ToColor32(m_Color)};
    }
    uint32_t* index = geometry.Indices;
    for (uint32_t i = 2; i < CORNERS; ++i)
        for (const uint32_t corner : {0u, i - 1, i}) *index++ = geometry.First + corner;
}

// --- Shapes

void GizmoDot::Describe(Type<GizmoDot>& type) {
    type.Inherits<Gizmo>();
    type.Field("m_Radius", &GizmoDot::m_Radius);
    type.Field("m_Position", &GizmoDot::m_Position);
}
void GizmoDot::Draw() const { DrawSphere(m_Position, m_Radius); }

void GizmoLine::Describe(Type<GizmoLine>& type) {
    type.Inherits<Gizmo>();
    type.Field("m_BeginPosition", &GizmoLine::m_BeginPosition);
    type.Field("m_EndPosition", &GizmoLine::m_EndPosition);
}
void GizmoLine::Draw() const { DrawLine(m_BeginPosition, m_EndPosition); }

void GizmoPolygon::Describe(Type<GizmoPolygon>& type) {
    type.Inherits<Gizmo>();
    type.Field("m_Pollygon2D", &GizmoPolygon::m_Pollygon2D);
}
void GizmoPolygon::Draw() const {
    if (!m_Pollygon2D) return;
    const std::vector<Vector2>& points = m_Pollygon2D->Points();
    const Vector2 position(m_Pollygon2D->Owner().Position());
    // The remainder closes the outline: of four points, the last edge runs from 3 to 0. Without
    // points nothing is drawn.
    for (size_t i = 0; i < points.size(); ++i)
        DrawLine(Vector3(position + points[i], 0), Vector3(position + points[(i + 1) % points.size()], 0));
}

// --- The manager

GizmoManager& GizmoManager::Instance() {
    if (!m_Instance) {
        SceneObject& object = SceneObject::Create("GizmoManager");
        // Relies on OnCreate running within this call: it sets m_Instance, which is dereferenced
        // below.
        object.AddComponent<GizmoManager>();
        object.Persist();
    }
    return *m_Instance;
}
void GizmoManager::OnCreate() { m_Instance = this; }
void GizmoManager::OnDestroy() { m_Instance = nullptr; }

// These three return null, so callers have to check the result.
Gizmo* GizmoManager::DrawGizmoDot(Vector3, Color, float, bool, float) { return nullptr; }
Gizmo* GizmoManager::DrawGizmoLine(Vector3, Vector3, Color, bool, float) { return nullptr; }
Gizmo* GizmoManager::DrawPolygon(PolygonCollider2D*, Color, bool, float) { return nullptr; }

} // namespace Plumo
