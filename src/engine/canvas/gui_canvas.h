#pragma once
// The root of a hierarchy of panels, texts and controls. It is as large as its camera's view, unless content gives it a size.
// Everything below it, sprites and particles too, is drawn at the canvas's depth, in the order of the hierarchy.
//
//     { "name": "Canvas", "canvas": "WORLD", "layer": "GUI", "children": [...] }
#include "engine/canvas/rect_transform.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"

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

    // The one that was set, else the one that shows the canvas's layer; may be null.
    Camera* GetCamera() const;
    void SetCamera(Camera* camera);
    eCanvasMode Mode() const { return m_Mode; }
    void SetMode(eCanvasMode mode);

    static void UpdateAll(); // runs the frame's layout now

    // --- For layout, drawing and touches
    static Vector2 AvailableSize(const RectTransform& root);
    static void FitAll();   // resizes them to their cameras' views
    static void OrderAll(); // sets the draw order where the hierarchy changed
    static const std::vector<GuiCanvas*>& All();
    const std::vector<Ref<Graphic>>& Graphics() const { return m_Graphics; } // in draw order

private:
    Vector2 VisibleSize() const;
    void Fit();
    void Order();
    void Order(SceneObject& object, const RectMask* clipRegion, Renderer* stencil);

    Ref<Camera> m_Camera;
    eCanvasMode m_Mode = eCanvasMode::WORLD;
    std::vector<Ref<Renderer>> m_Renderers;
    std::vector<Ref<Graphic>> m_Graphics;
    uint32_t m_SeenChanges = 0;
    Vector2 m_SeenSize{0};
};
ENUM_NAMES(eCanvasMode, OVERLAY, CAMERA, WORLD)

// Switches touches, or the use of controls, off for everything below it.
class CanvasGroup : public Component {
public:
    static void Describe(Type<CanvasGroup>& type);

    bool AcceptsTouches() const { return m_AcceptsTouches; }
    void SetAcceptsTouches(bool accepts) { m_AcceptsTouches = accepts; }
    bool IsInteractable() const { return m_IsInteractable; }
    void SetInteractable(bool isInteractable);

    // False when any enabled group on or above the object has it switched off.
    static bool AcceptsTouches(const SceneObject& object);
    static bool IsInteractable(const SceneObject& object);

    void OnEnable() override { RefreshControls(); }
    void OnDisable() override { RefreshControls(); }

private:
    void RefreshControls();
    bool m_AcceptsTouches = true, m_IsInteractable = true;
};

// Stencil mask: clips everything below it to the shape of the graphic on the same object.
class Mask : public Component {
public:
    static void Describe(Type<Mask>& type) { type.Inherits<Component>(); }
};

// Clips everything below it to its rectangle, for drawing and for touches.
class RectMask : public Component, public IClipRegion {
public:
    static void Describe(Type<RectMask>& type);
    std::span<const Vector4> Planes() const override;
    bool Contains(Vector3 worldPoint) const;

private:
    friend class GuiCanvas;
    Ref<const RectMask> m_Outer;
    mutable std::vector<Vector4> m_Planes;
    mutable uint32_t m_SeenVersion = 0, m_SeenOuter = 0;
    mutable Vector2 m_SeenSize{-1};
    mutable uint32_t m_Changes = 0;
};

} // namespace engine
