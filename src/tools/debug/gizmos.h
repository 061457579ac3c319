#pragma once
// Shapes that mark positions for developers: a dot, a line, the outline of a collider. Each can be hidden for some time, and by
// default destroys itself after a second. Cameras draw them above other objects on the same layer.
#include "core/time/timer.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/runtime_scoped.h"

#include <vector>

namespace engine {
class Camera;
class PolygonCollider2D;
} // namespace engine

namespace Plumo {

class Gizmo : public engine::Renderer {
public:
    static void Describe(engine::Type<Gizmo>& type);

    bool m_IsAutoDestroy = true;
    float m_AutoDestroyDelay = 1; // seconds since its first frame
    engine::Color m_Color{0, 0, 0, 0};
    inline static engine::RuntimeScoped<std::vector<engine::Ref<const engine::Camera>>>
        IgnoredCameras; // cameras that draw no gizmos

    void Hide(float hiddenTime);
    void DestroyGizmo() { engine::Destroy(&Owner()); }

    void OnStart() override;
    void OnFrame() override;
    engine::Bounds LocalBounds() const final {
        return engine::Bounds::Around({0, 0, 0}, engine::Vector3(1e6f));
    }
    void Draw(engine::DrawList& list) final;

protected:
    virtual void Draw() const = 0; // calls the next two functions, with world coordinates
    void DrawLine(engine::Vector3 from, engine::Vector3 to) const;
    void DrawSphere(engine::Vector3 center, float radius) const;
    std::shared_ptr<engine::Material> DefaultMaterial() const final;

private:
    void Show() { m_IsHidden = false; }
    engine::DrawList* m_List = nullptr; // only valid while it is drawn
    Timer m_HideTimer, m_AutoDestroyTimer;
    bool m_IsHidden = false;
};

class GizmoDot : public Gizmo {
public:
    static void Describe(engine::Type<GizmoDot>& type);
    float m_Radius = 5;
    engine::Vector3 m_Position{0};

protected:
    void Draw() const override;
};

class GizmoLine : public Gizmo {
public:
    static void Describe(engine::Type<GizmoLine>& type);
    engine::Vector3 m_BeginPosition{0}, m_EndPosition{0};

protected:
    void Draw() const override;
};

// At the position of the collider's object, without its rotation and scale.
class GizmoPolygon : public Gizmo {
public:
    static void Describe(engine::Type<GizmoPolygon>& type);
    engine::Ref<engine::PolygonCollider2D> m_Pollygon2D;

protected:
    void Draw() const override;
};

// Its functions draw nothing: gizmos are placed in scenes.
class GizmoManager : public engine::Component {
public:
    static GizmoManager& Instance(); // survives scene changes
    void OnCreate() override;
    void OnDestroy() override;

    virtual Gizmo* DrawGizmoDot(engine::Vector3 position, engine::Color color, float radius,
                                bool isAutoDestroy, float autoDestroyDelay);
    virtual Gizmo* DrawGizmoLine(engine::Vector3 beginPosition, engine::Vector3 endPosition,
                                 engine::Color color, bool isAutoDestroy, float autoDestroyDelay);
    virtual Gizmo* DrawPolygon(engine::PolygonCollider2D* polygon, engine::Color color, bool isAutoDestroy,
                               float autoDestroyDelay);

private:
    inline static engine::RuntimeScoped<engine::Ref<GizmoManager>> m_Instance;
};

} // namespace Plumo
