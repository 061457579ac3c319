/*
 * Keeps a list of all living cameras, picks the one that is main or shows a layer, and converts
 * between pixels, world points and the -1..1 of the viewport. The conversions share PixelRect,
 * HalfHeight and Aspect, so a change to one of these has to suit them all. Drawing itself is left
 * to Drawing.
 */
#include "engine/graphics/camera.h"

#include "engine/graphics/drawing.h"
#include "engine/graphics/pending_textures.h"
#include "engine/graphics/render_texture.h"
#include "engine/host/device.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>

namespace engine {

REGISTER_TYPE(Camera)

Ref<Camera> Camera::s_Main;

static std::vector<Camera*>& Instances() {
    // Made at the first call, so it exists for whichever camera is constructed first.
    static std::vector<Camera*> list;
    return list;
}

const std::vector<Camera*>& Camera::All() { return Instances(); }

Camera::Camera() { Instances().push_back(this); }
Camera::~Camera() { std::erase(Instances(), this); }

void Camera::Describe(Type<Camera>& type) {
    type.Inherits<Component>();
    type.Field("m_IsMain", &Camera::m_IsMain);
    type.Field("m_IsOrthographic", &Camera::m_IsOrthographic);
    type.Field("m_Size", &Camera::m_Size);
    type.Field("m_FieldOfView", &Camera::m_FieldOfView);
    type.Field("m_Near", &Camera::m_Near);
    type.Field("m_Far", &Camera::m_Far);
    type.Field("m_Viewport", &Camera::m_Viewport);
    type.Field("m_Order", &Camera::m_Order);
    type.Field("m_Layers", &Camera::m_Layers);
    type.Field("m_Clear", &Camera::m_Clear);
    type.Field("m_ClearColor", &Camera::m_ClearColor);
}

void Camera::OnCreate() {
    // If several are marked, the one created last wins.
    if (m_IsMain) SetMain();
}

Camera* Camera::Main() {
    // The marked one is returned even while it is disabled. The search below is only for when
    // there is none; at equal order it keeps the camera that was constructed first.
    if (s_Main) return s_Main.Get();
    Camera* first = nullptr;
    for (Camera* camera : Instances())
        if (camera->IsActiveAndEnabled() && !camera->m_Target && (!first || camera->m_Order < first->m_Order))
            first = camera;
    return first;
}

Camera* Camera::ForLayer(int layer) {
    Camera* found = nullptr;
    // With >= the later of two equal orders wins: of 0, 2, 2 it is the third.
    for (Camera* camera : Instances())
        if (camera->IsActiveAndEnabled() && !camera->m_Target && camera->Layers().Has(layer) &&
            (!found || camera->m_Order >= found->m_Order))
            found = camera;
    return found;
}

Rect Camera::PixelRect() const {
    const float width = float(m_Target ? m_Target->Width() : Screen::Width());
    const float height = float(m_Target ? m_Target->Height() : Screen::Height());
    // A viewport of {0.5, 0, 0.5, 1} on 1920 x 1080 pixels gives {960, 0, 960, 1080}.
    return {m_Viewport.x * width, m_Viewport.y * height, m_Viewport.width * width,
            m_Viewport.height * height};
}

float Camera::Aspect() const {
    if (m_Aspect > 0) return m_Aspect;
    const Rect pixels = PixelRect();
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

void Camera::Render() {
    if (!m_Target) throw InvalidOperation("a camera without a target texture draws with the frame");
    const PendingTextures::WaitScope waitForTextures;
    Drawing::Render(*this);
}

// Half of the visible height at a distance, in world units.
float Camera::HalfHeight(float distance) const {
    // 60 degrees at distance 100 give about 57.7; an orthographic view is equally high everywhere.
    return m_IsOrthographic ? m_Size : distance * std::tan(glm::radians(m_FieldOfView) / 2);
}

Vector3 Camera::Forward() const { return Owner().Rotation() * Vector3(0, 0, 1); }

Vector3 Camera::ScreenToWorld(Vector3 screen) const {
    const Rect pixels = PixelRect();
    // Pixel 1440 of 1920 gives x = 0.5. An empty viewport gives 0, the middle of the view.
    const float x = pixels.width > 0 ? (screen.x - pixels.x) / pixels.width * 2 - 1 : 0;
    const float y = pixels.height > 0 ? (screen.y - pixels.y) / pixels.height * 2 - 1 : 0;
    const float half = HalfHeight(screen.z);
    return Owner().Position() + Owner().Rotation() * Vector3(x * half * Aspect(), y * half, screen.z);
}

Vector3 Camera::WorldToScreen(Vector3 world) const {
    const Vector3 local = glm::inverse(Owner().Rotation()) * (world - Owner().Position());
    const Rect pixels = PixelRect();
    const float half = HalfHeight(local.z);
    // In perspective nothing can be projected from the camera's own plane, so the middle stands
    // in. Behind the camera the result is mirrored, with a negative z.
    if (half == 0) return {pixels.x + pixels.width / 2, pixels.y + pixels.height / 2, local.z};
    return {pixels.x + (local.x / (half * Aspect()) + 1) / 2 * pixels.width,
            pixels.y + (local.y / half + 1) / 2 * pixels.height, local.z};
}

Ray Camera::ScreenRay(Vector2 screen) const {
    // In perspective this is the camera's position, as the view has no height at distance 0.
    const Vector3 begin = ScreenToWorld({screen, 0});
    return {begin, glm::normalize(ScreenToWorld({screen, 1}) - begin)};
}

Matrix Camera::ViewProjection() const {
    const glm::mat3 turn = glm::mat3_cast(glm::inverse(Owner().Rotation()));
    Matrix view(turn);
    view[3] = Vector4(-(turn * Owner().Position()), 1);

    // The height at distance 1 is enough for perspective: there w becomes the depth, and the
    // division by it does the rest. In both modes m_Near ends at -1 and m_Far at 1.
    const float height = HalfHeight(1), width = height * Aspect(), depth = m_Far - m_Near;
    Matrix projection(0);
    projection[0][0] = width != 0 ? 1 / width : 0;
    projection[1][1] = height != 0 ? 1 / height : 0;
    if (m_IsOrthographic) {
        projection[2][2] = 2 / depth;
        projection[3] = {0, 0, -(m_Far + m_Near) / depth, 1};
    } else {
        projection[2][2] = (m_Far + m_Near) / depth;
        projection[2][3] = 1;
        projection[3][2] = -2 * m_Far * m_Near / depth;
    }
    return projection * view;
}

} // namespace engine
