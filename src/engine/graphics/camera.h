#pragma once
// A camera draws the objects on its layers, looking along +z of its own object, into its part of the screen or
// into a texture. Cameras draw in their order; the screen around their viewports is black.
//
// Screen points are pixels from the bottom left of the window (of the target texture, for a camera that has
// one); their z is the distance from the camera's plane.
#include "engine/objects/component.h"
#include "engine/objects/layers.h"
#include "engine/objects/vectors.h"

#include <memory>
#include <vector>

namespace engine {

class Material;
class RenderTexture;

enum class eClear { COLOR, NOTHING };
ENUM_NAMES(eClear, COLOR, NOTHING)

class Camera : public Component {
public:
    static void Describe(Type<Camera>& type);
    Camera();
    ~Camera() override;

    // The one marked as main in content or by code, else the first one that draws to the screen, or null.
    static Camera* Main();
    void SetMain() { s_Main = this; }
    // The one that shows a layer on the screen; of several the one that draws last. Null when none does.
    static Camera* ForLayer(int layer);

    bool IsOrthographic() const { return m_IsOrthographic; }
    void SetOrthographic(bool orthographic) { m_IsOrthographic = orthographic; }
    float Size() const { return m_Size; } // half of the visible height, in world units
    void SetSize(float size) { m_Size = size; }
    float FieldOfView() const { return m_FieldOfView; } // degrees, vertical
    void SetFieldOfView(float degrees) { m_FieldOfView = degrees; }

    // Width divided by height of the view; that of the viewport unless one is set. 0 resets it.
    float Aspect() const;
    void SetAspect(float aspect) { m_Aspect = aspect; }
    Rect Viewport() const { return m_Viewport; } // in fractions of the screen
    void SetViewport(const Rect& viewport) { m_Viewport = viewport; }
    Rect PixelRect() const;

    // Distances of the clipping planes.
    float Near() const { return m_Near; }
    float Far() const { return m_Far; }

    int Order() const { return m_Order; } // smaller ones draw first
    void SetOrder(int order) { m_Order = order; }
    LayerMask Layers() const { return m_Layers; }
    void SetLayers(LayerMask layers) { m_Layers = layers; }
    eClear ClearMode() const { return m_Clear; }
    void SetClearMode(eClear mode) { m_Clear = mode; }
    Color ClearColor() const { return m_ClearColor; }
    void SetClearColor(const Color& color) { m_ClearColor = color; }

    const std::shared_ptr<RenderTexture>& Target() const { return m_Target; } // null: the screen
    void SetTarget(std::shared_ptr<RenderTexture> target) { m_Target = std::move(target); }

    // Post-processing: after the camera has drawn, its part of the target is drawn again with this material, whose main
    // texture is what is seen there. Null: none.
    const std::shared_ptr<Material>& Effect() const { return m_Effect; }
    void SetEffect(std::shared_ptr<Material> effect) { m_Effect = std::move(effect); }

    // Draws into its target texture now, enabled or not; without one it throws InvalidOperation.
    void Render();

    // --- Between screen and world
    Vector3 ScreenToWorld(Vector3 screen) const;
    Vector3 WorldToScreen(Vector3 world) const;
    Ray ScreenRay(Vector2 screen) const; // begins on the camera's plane
    Vector3 Forward() const;
    // From world to the -1..1 of the viewport.
    Matrix ViewProjection() const;
    static const std::vector<Camera*>& All();

private:
    void OnCreate() override;
    float HalfHeight(float distance) const;
    static Ref<Camera> s_Main;

    bool m_IsMain = false;
    bool m_IsOrthographic = true;
    float m_Size = 384, m_FieldOfView = 60, m_Aspect = 0;
    float m_Near = 0.3f, m_Far = 5000;
    Rect m_Viewport{0, 0, 1, 1};
    int m_Order = 0;
    LayerMask m_Layers;
    eClear m_Clear = eClear::NOTHING;
    Color m_ClearColor{0, 0, 0, 1};
    std::shared_ptr<RenderTexture> m_Target;
    std::shared_ptr<Material> m_Effect;
};

} // namespace engine
