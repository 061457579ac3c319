#pragma once
// A canvas: the rectangle below which panels, texts and controls stand. It is as large as what its camera sees, unless
// content gives a size. All below it, sprites and particles too, is drawn at its depth in the order of the hierarchy.
//
//     { "name": "Canvas", "canvas": "WORLD", "layer": "GUI", "children": [...] }
#include "engine/canvas/rect_transform.h"
#include "engine/picture/camera.h"
#include "engine/picture/renderer.h"

#include <vector>

namespace engine {

class Graphic;
class RectMask;

enum class eCanvasMode { OVERLAY, CAMERA, WORLD }; // the first two follow the camera

class GuiCanvas : public Component {
public:
    static void Describe(Type<GuiCanvas>& type);
    GuiCanvas();
    ~GuiCanvas() override;

    // The one given, else the one that draws its layer; may be null.
    Camera* GetCamera() const;
    void SetCamera(Camera* camera);
    eCanvasMode Mode() const { return m_Mode; }
    void SetMode(eCanvasMode mode);

    static void UpdateAll(); // the whole cycle of layout, now

    // --- For layout, drawing and fingers
    static Vector2 RoomFor(const RectTransform& root);
    static void FitAll();   // to what their cameras see
    static void OrderAll(); // where the hierarchy changed
    static const std::vector<GuiCanvas*>& All();
    const std::vector<Ref<Graphic>>& Graphics() const { return m_Graphics; } // as they are drawn

private:
    Vector2 VisibleSize() const;
    void Fit();
    void Order();
    void Order(SceneObject& object, const RectMask* window, Renderer* shape);

    Ref<Camera> m_Camera;
    eCanvasMode m_Mode = eCanvasMode::WORLD;
    std::vector<Ref<Renderer>> m_Renderers;
    std::vector<Ref<Graphic>> m_Graphics;
    uint32_t m_SeenChanges = 0;
    Vector2 m_SeenSize{0};
};
ENUM_NAMES(eCanvasMode, OVERLAY, CAMERA, WORLD)

// Whether all below takes fingers, and can be used.
class CanvasGroup : public Component {
public:
    static void Describe(Type<CanvasGroup>& type);

    bool TakesFingers() const { return m_TakesFingers; }
    void SetTakesFingers(bool takes) { m_TakesFingers = takes; }
    bool IsInteractable() const { return m_IsInteractable; }
    void SetInteractable(bool isInteractable);

    // What all groups on and above an object say.
    static bool TakesFingers(const SceneObject& object);
    static bool IsInteractable(const SceneObject& object);

    void OnEnable() override { TellControls(); }
    void OnDisable() override { TellControls(); }

private:
    void TellControls();
    bool m_TakesFingers = true, m_IsInteractable = true;
};

// Cuts what is below it to the shape of the picture beside it.
class Mask : public Component {
public:
    static void Describe(Type<Mask>& type) { type.Inherits<Component>(); }
};

// A window on something larger: what is below is drawn and touched within its rectangle only.
class RectMask : public Component, public IWindow {
public:
    static void Describe(Type<RectMask>& type);
    std::span<const Vector4> Sides() const override;
    bool Contains(Vector3 worldPoint) const;

private:
    friend class GuiCanvas;
    Ref<const RectMask> m_Outer;
    mutable std::vector<Vector4> m_Sides;
    mutable uint32_t m_SeenMoves = 0, m_SeenOuter = 0;
    mutable Vector2 m_SeenSize{-1};
    mutable uint32_t m_Changes = 0;
};

} // namespace engine
