/*
 * Fits root canvases to their camera's view and gives the renderers below them their draw order,
 * clip region and stencil. Layout::Update drives both: FitAll comes before its passes, so that
 * they work with the new view size, and OrderAll comes after them. The constructor and destructor
 * keep the static list that both walk. Groups are asked by climbing from an object to its root,
 * while masks are linked to their outer mask by Order and hand out cached planes.
 */
#include "engine/canvas/gui_canvas.h"

#include "engine/canvas/graphic.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/selectable.h"
#include "engine/objects/lifecycle.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace engine {

REGISTER_TYPE(GuiCanvas)
REGISTER_TYPE(CanvasGroup)
REGISTER_TYPE(RectMask)
REGISTER_TYPE(Mask)

static std::vector<GuiCanvas*>& Instances() {
    // A local static exists from its first use, so a canvas built during static initialisation
    // finds the list ready.
    static std::vector<GuiCanvas*> list;
    return list;
}

const std::vector<GuiCanvas*>& GuiCanvas::All() { return Instances(); }
GuiCanvas::GuiCanvas() { Instances().push_back(this); }
GuiCanvas::~GuiCanvas() { std::erase(Instances(), this); }

void GuiCanvas::Describe(Type<GuiCanvas>& type) {
    type.Inherits<Component>();
    type.Requires<RectTransform>();
    type.Field("m_Camera", &GuiCanvas::m_Camera);
    type.Field("m_Mode", &GuiCanvas::m_Mode);
    type.Key("canvas", "m_Mode");
}

// --- Size

Camera* GuiCanvas::GetCamera() const { return m_Camera ? m_Camera.Get() : Camera::ForLayer(Owner().Layer()); }

void GuiCanvas::SetCamera(Camera* camera) {
    m_Camera = camera;
    Fit();
}

void GuiCanvas::SetMode(eCanvasMode mode) {
    m_Mode = mode;
    Fit();
}

Vector2 GuiCanvas::VisibleSize() const {
    const Camera* camera = GetCamera();
    // Without a camera the last fitted size stands, and AvailableSize reports it; before the first
    // fit it is zero.
    if (!camera) return m_SeenSize;
    // Converts the view to the canvas's own units: a camera size of 5, an aspect of 2 and a scale
    // of 0.01 give 2000 by 1000. The lower bound avoids a division by zero, and the absolute value
    // keeps a mirrored canvas's size positive.
    const Vector2 scale = glm::max(glm::abs(Vector2(Owner().Scale())), Vector2(1e-6f));
    return Vector2(camera->Aspect(), 1) * 2.0f * camera->Size() / scale;
}

Vector2 GuiCanvas::AvailableSize(const RectTransform& root) {
    const auto* canvas = root.FindComponent<GuiCanvas>();
    return canvas ? canvas->VisibleSize() : Vector2(0);
}

void GuiCanvas::Fit() {
    const Camera* camera = GetCamera();
    auto* rect = FindComponent<RectTransform>();
    // Only a root rectangle takes its size and position from the camera; one with a parent is left
    // alone.
    if (!camera || !rect || rect->Parent()) return;
    if (m_Mode != eCanvasMode::WORLD) {
        const Vector3 position = camera->Owner().Position();
        Owner().SetPosition({position.x, position.y, Owner().Position().z});
    }
    const Vector2 size = VisibleSize();
    if (size == m_SeenSize) return;
    m_SeenSize = size;
    rect->Place();
}

void GuiCanvas::FitAll() {
    for (GuiCanvas* canvas : Instances())
        if (canvas->IsActiveAndEnabled()) canvas->Fit();
}

void GuiCanvas::UpdateAll() { Layout::Update(); }

// --- Order

void GuiCanvas::OrderAll() {
    for (GuiCanvas* canvas : Instances())
        if (canvas->IsActiveAndEnabled()) canvas->Order();
}

void GuiCanvas::Order() {
    const uint32_t changes = Lifecycle::HierarchyVersion();
    // The version is stored before the search for an outer canvas, so a nested canvas also climbs
    // just once per version.
    if (changes == m_SeenChanges) return;
    m_SeenChanges = changes;
    for (const SceneObject* above = Owner().Parent(); above; above = above->Parent())
        if (above->FindComponent<GuiCanvas>()) return; // the outer canvas orders this one, too
    // Takes back what the last run handed out, because a renderer may have left this canvas since.
    // Those still below it are set again by the walk.
    for (const auto& renderer : m_Renderers) {
        if (!renderer) continue;
        renderer->SetDrawOrder(0, 0);
        renderer->SetDepthObject(nullptr);
        renderer->SetClipRegion(nullptr);
        renderer->SetStencilMask(nullptr);
    }
    m_Renderers.clear();
    m_Graphics.clear();
    Order(Owner(), nullptr, nullptr);
}

void GuiCanvas::Order(SceneObject& object, const RectMask* clipRegion, Renderer* stencil) {
    for (Component* component : object.Components()) {
        if (auto* renderer = dynamic_cast<Renderer*>(component)) {
            // Pushed before it is numbered, so draw orders start at 1. An object comes before its
            // children, and a child's whole subtree before the next child.
            m_Renderers.push_back(renderer);
            renderer->SetDrawOrder(Owner().Id(), int(m_Renderers.size()));
            renderer->SetDepthObject(&Owner());
            renderer->SetClipRegion(clipRegion);
            renderer->SetStencilMask(stencil);
            if (auto* graphic = dynamic_cast<Graphic*>(renderer)) m_Graphics.push_back(graphic);
        }
    }
    // Both masks take effect after the object's own renderers were set, so they clip its children
    // and not the object itself. An inner Mask replaces the outer stencil, whereas a RectMask
    // keeps the outer region by linking to it.
    if (auto* picture = object.FindComponent<Mask>() ? object.FindComponent<Graphic>() : nullptr)
        stencil = picture;
    if (auto* mask = object.FindComponent<RectMask>()) {
        mask->m_Outer = clipRegion;
        clipRegion = mask;
    }
    for (SceneObject* child : object.Children()) Order(*child, clipRegion, stencil);
}

// --- Groups

void CanvasGroup::Describe(Type<CanvasGroup>& type) {
    type.Inherits<Component>();
    type.Field("m_AcceptsTouches", &CanvasGroup::m_AcceptsTouches);
    type.Field("m_IsInteractable", &CanvasGroup::m_IsInteractable);
}

void CanvasGroup::SetInteractable(bool isInteractable) {
    if (isInteractable == m_IsInteractable) return;
    m_IsInteractable = isInteractable;
    RefreshControls();
}

void CanvasGroup::RefreshControls() {
    for (Selectable* control : Owner().FindAllInChildren<Selectable>(true)) control->RefreshState();
}

template <class Allows> static bool AllGroups(const SceneObject& object, Allows allows) {
    // The climb starts at the object itself. Disabled groups are passed over, and an object
    // without groups is allowed.
    for (const SceneObject* above = &object; above; above = above->Parent()) {
        const auto* group = above->FindComponent<CanvasGroup>();
        if (group && group->IsEnabled() && !allows(*group)) return false;
    }
    return true;
}

bool CanvasGroup::AcceptsTouches(const SceneObject& object) {
    return AllGroups(object, [](const CanvasGroup& group) { return group.m_AcceptsTouches; });
}

bool CanvasGroup::IsInteractable(const SceneObject& object) {
    return AllGroups(object, [](const CanvasGroup& group) { return group.m_IsInteractable; });
}

// --- Clipping

void RectMask::Describe(Type<RectMask>& type) {
    type.Inherits<Component>();
    type.Requires<RectTransform>();
}

std::span<const Vector4> RectMask::Planes() const {
    const auto& rect = *FindComponent<RectTransform>();
    // Asking the outer mask first also brings its m_Changes up to date before it is compared
    // below.
    const auto outer = m_Outer ? m_Outer->Planes() : std::span<const Vector4>();
    if (!IsEnabled()) return outer;
    const uint32_t version = Owner().MatrixVersion(), outerChanges = m_Outer ? m_Outer->m_Changes : 0;
    // The span points into a vector that the next rebuild overwrites, so callers must not keep it.
    if (version == m_SeenVersion && rect.Size() == m_SeenSize && outerChanges == m_SeenOuter) return m_Planes;
    m_SeenVersion = version;
    m_SeenSize = rect.Size();
    m_SeenOuter = outerChanges;
    ++m_Changes;
    m_Planes.assign(outer.begin(), outer.end());
    const auto corners = rect.WorldCorners();
    const Vector3 middle = (corners[0] + corners[2]) * 0.5f;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector3 along = corners[(i + 1) % corners.size()] - corners[i];
        const float length = glm::length(along);
        if (length <= 0) continue;
        // The edge turned by 90 degrees. From (10, 10) to (10, 0) it gives the normal (-1, 0) and
        // w = 10, so a point at x = 4 yields 6 and is inside, while x = 12 yields -2 and is
        // outside.
        Vector3 inward(along.y / length, -along.x / length, 0);
        if (glm::dot(inward, middle - corners[i]) < 0) inward = -inward; // mirrored
        m_Planes.emplace_back(inward, -glm::dot(inward, corners[i]));
    }
    return m_Planes;
}

bool RectMask::Contains(Vector3 point) const {
    // A point on an edge counts as inside, and without planes every point does.
    return std::ranges::all_of(
        Planes(), [&](const Vector4& plane) { return glm::dot(Vector3(plane), point) + plane.w >= 0; });
}

} // namespace engine
