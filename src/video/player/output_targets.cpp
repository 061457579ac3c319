/*
 * Gives a film's sound an audio source and its picture a surface in the scene, and fits that
 * surface to the film. PlumoVideoPlayer hands the film's texture to Show, and calls Resize when a
 * frame has arrived and the film's size is at hand. Resize picks a scaling method by the mode and
 * works through GetTargetSize and SetScaledSize, which each surface answers in its own measure:
 * pixels, a scale or a camera's size. The camera's plane and the canvas quad start with a scale of
 * zero, so they show nothing before the first Resize.
 */
#include "video/player/output_targets.h"

#include "engine/canvas/rect_transform.h"
#include "media/audio_manager.h"
#include "presentation/screen/camera_manager.h"

#include <array>

namespace PlumoStudios::Videos {

using namespace engine;

// --- Fitting

namespace {

// Zero marks an area without width or height, and avoids a division by zero.
float AspectOf(Vector2 size) { return size.x == 0 || size.y == 0 ? 0 : size.x / size.y; }

Vector2 NoScaling(Vector2 source, Vector2) { return source; }
Vector2 FitVertically(Vector2 source, Vector2 target) { return {source.x * target.y / source.y, target.y}; }
Vector2 FitHorizontally(Vector2 source, Vector2 target) { return {target.x, source.y * target.x / source.x}; }
// Compares the proportions to find the side that touches first: 1920x1080 in 1000x1000 is the
// wider one, so the width is filled and the result is 1000x562.5.
Vector2 FitInside(Vector2 source, Vector2 target) {
    return source.x / source.y > target.x / target.y ? FitHorizontally(source, target)
                                                     : FitVertically(source, target);
}
// The opposite choice, so the target is covered and the rest sticks out: 1920x1080 on 1000x1000
// becomes about 1778x1000.
Vector2 FitOutside(Vector2 source, Vector2 target) {
    const float aspect = AspectOf(source);
    return AspectOf(target) < aspect ? Vector2(target.y * aspect, target.y)
                                     : Vector2(target.x, target.x / aspect);
}
Vector2 Stretch(Vector2, Vector2 target) { return target; }

// Indexed by the number of the mode, so the order here must be that of eAspectMode.
constexpr std::array<Utilities::ScalingMethods::ScalingMethod, 6> METHODS = {
    NoScaling, FitVertically, FitHorizontally, FitInside, FitOutside, Stretch};

} // namespace

Utilities::ScalingMethods::ScalingMethod Utilities::ScalingMethods::GetMethod(eAspectMode mode) {
    // The cast turns a negative number into a huge one, so a single comparison covers both ends.
    return size_t(mode) < METHODS.size() ? METHODS[size_t(mode)] : nullptr;
}

// --- Sound

namespace Output::Audio {

REGISTER_TYPE(AudioSourceTarget)
REGISTER_TYPE(AudioManagerTarget)
REGISTER_TYPE(AudioDeviceTarget)

void AudioTarget::Describe(Type<AudioTarget>& type) {
    type.Inherits<Component>();
    type.Field("m_Volume", &AudioTarget::m_Volume);
}

void AudioSourceTarget::Describe(Type<AudioSourceTarget>& type) {
    type.Inherits<AudioTarget>();
    type.Field("m_AudioSource", &AudioSourceTarget::m_AudioSource);
}

// Takes the manager's channel in place of m_AudioSource, and asks for it anew each time, as the
// manager may not exist yet.
AudioSource* AudioManagerTarget::GetAudioSource() {
    return Plumo::AudioManager::IsInstanceNull() ? nullptr
                                                 : &Plumo::AudioManager::Instance().VideoAudioSource();
}

void AudioDeviceTarget::Describe(Type<AudioDeviceTarget>& type) {
    type.Inherits<AudioTarget>();
    // GetAudioSource looks for this component on the target itself.
    type.Requires<AudioSource>();
}

} // namespace Output::Audio

// --- Pictures

namespace Output::Video {

REGISTER_TYPE(CameraVideoTarget)
REGISTER_TYPE(RenderTextureVideoTarget)
REGISTER_TYPE(MeshRendererVideoTarget)
REGISTER_TYPE(SpriteRendererVideoTarget)

void VideoTarget::Resize(Vector2 sourceSize, eAspectMode mode) {
    m_AspectRatio = mode;
    m_Size = sourceSize;
    const auto method = Utilities::ScalingMethods::GetMethod(mode);
    // With an unknown mode the surface keeps its size.
    if (!method) return;
    const Vector2 now = GetTargetSize();
    // m_FittedSize starts at -1, so the first call takes the size from the scene. A 400x300
    // surface fitted inside for 1920x1080 becomes 400x225; a 640x480 film after it is fitted to
    // 400x300 again, not to 400x225.
    if (now != m_FittedSize) m_OriginalSize = now; // other code has resized it
    SetScaledSize(method(sourceSize, m_OriginalSize));
    // Read back rather than taken from the method, since a surface may round the size or keep only
    // a part of it; otherwise the next call would mistake the difference for a change by other
    // code.
    m_FittedSize = GetTargetSize();
}

void CameraVideoTarget::Describe(Type<CameraVideoTarget>& type) {
    type.Inherits<VideoTarget>();
    type.Field("m_Camera", &CameraVideoTarget::m_Camera);
    type.Field("m_CameraAlpha", &CameraVideoTarget::m_CameraAlpha);
    type.Field("m_CameraPlane", &CameraVideoTarget::m_CameraPlane);
}

// The manager's answer replaces m_Camera even when it is null; the main camera is then the last
// resort.
Camera* CameraVideoTarget::GetCamera() const {
    Camera* camera = m_Camera.Get();
    if (!Plumo::CameraManager::IsInstanceNull()) camera = Plumo::CameraManager::Instance().GUICamera();
    return camera ? camera : Camera::Main();
}

void CameraVideoTarget::Show(const std::shared_ptr<Texture>& film) {
    const Camera* camera = GetCamera();
    if (!camera) return;
    if (!m_Plane) {
        SceneObject& plane = SceneObject::Create("Film", &camera->Owner());
        // The plane needs a layer that this camera draws, so the lowest such layer is taken. If
        // there is none, the search ends at the last layer.
        int layer = 0;
        while (layer + 1 < Layers::COUNT && !camera->Layers().Has(layer)) ++layer;
        plane.SetLayer(layer);
        plane.SetLocalScale(Vector3(0));
        m_Plane = &plane.AddComponent<MeshRenderer>();
        m_Plane->SetSharedMesh(Mesh::LoadResource("Quad"));
    }
    m_Plane->SetSharedMaterial(Material::Create(Material::SPRITE, film));
    m_Plane->SetAlpha(m_CameraAlpha);
}

void CameraVideoTarget::Resize(Vector2 sourceSize, eAspectMode mode) {
    // This comes first because it may change the camera's size, on which the corners computed
    // below depend.
    VideoTarget::Resize(sourceSize, mode);
    const Camera* camera = GetCamera();
    const auto method = Utilities::ScalingMethods::GetMethod(mode);
    if (!m_Plane || !camera || !method) return;
    // Slightly inside the clip plane, so that the film isn't cut away by it: a far plane at 1000
    // gives 999.
    const float depth =
        m_CameraPlane == eCameraPlane::FarClip ? camera->Far() * 0.999f : camera->Near() * 1.001f;
    const Rect pixels = camera->PixelRect();
    const Vector2 low(pixels.x, pixels.y), size(pixels.width, pixels.height);
    // Two opposite corners of the view at that depth, in the camera's own space. Their difference
    // is the area to fit the film to, and their midpoint is the plane's position.
    const Vector3 from = camera->Owner().ToLocal(camera->ScreenToWorld({low, depth}));
    const Vector3 to = camera->Owner().ToLocal(camera->ScreenToWorld({low + size, depth}));
    SceneObject& plane = m_Plane->Owner();
    plane.SetLocalPosition((from + to) * 0.5f);
    plane.SetLocalScale({method(sourceSize, Vector2(to - from)), 1});
}

// The plane hangs on the camera's object, not on this one, so it has to be removed here. The next
// Show makes a new one.
void CameraVideoTarget::OnDisable() {
    if (m_Plane) Destroy(&m_Plane->Owner());
    m_Plane = nullptr;
}

Vector2 CameraVideoTarget::GetTargetSize() const {
    return m_Camera ? Vector2(2, 1) * m_Camera->Size() : Vector2(0);
}

void CameraVideoTarget::SetScaledSize(Vector2 size) {
    if (m_Camera) m_Camera->SetSize(size.y);
}

void RenderTextureVideoTarget::SetTargetTexture(std::shared_ptr<RenderTexture> texture) {
    m_Texture = std::move(texture);
    // Makes the player call Show again with its current texture.
    NotifyModified();
}

void RenderTextureVideoTarget::Show(const std::shared_ptr<Texture>& film) {
    m_Film = film ? Material::Create(Material::SPRITE, film) : nullptr;
}

void RenderTextureVideoTarget::OnLateFrame() {
    if (!m_Film || !m_Texture) return;
    // The quad covers the whole texture; the film's proportions come from the texture's size,
    // which Resize has set.
    const Vector2 size = GetTargetSize();
    const QuadCorner corners[] = {
        {{0, 0}, {0, 0}}, {{0, size.y}, {0, 1}}, {size, {1, 1}}, {{size.x, 0}, {1, 0}}};
    m_Texture->DrawQuads(*m_Film, corners);
}

Vector2 RenderTextureVideoTarget::GetTargetSize() const {
    return m_Texture ? Vector2(m_Texture->Width(), m_Texture->Height()) : Vector2(0);
}

void RenderTextureVideoTarget::SetScaledSize(Vector2 size) {
    // A texture needs at least one pixel each way. An equal size keeps the present texture, so
    // users who hold it aren't left with an old one.
    const int width = std::max(int(size.x), 1), height = std::max(int(size.y), 1);
    if (m_Texture && (width != m_Texture->Width() || height != m_Texture->Height()))
        m_Texture = RenderTexture::Create(width, height);
}

void RendererVideoTarget::Describe(Type<RendererVideoTarget>& type) {
    type.Inherits<VideoTarget>();
    type.Field("m_Renderer", &RendererVideoTarget::m_Renderer);
    type.Field("m_PropertyName", &RendererVideoTarget::m_PropertyName);
}

void RendererVideoTarget::Show(const std::shared_ptr<Texture>& film) {
    if (!m_Renderer) return;
    if (!m_Renderer->SharedMaterial()) m_Renderer->SetSharedMaterial(Material::Create());
    // Set on the renderer's own material, not on the shared one, which other renderers may use.
    m_Renderer->OwnMaterial()->SetTexture(m_PropertyName, film);
}

Vector2 MeshRendererVideoTarget::GetTargetSize() const {
    const Renderer* renderer = TargetMaterialRenderer();
    return renderer ? Vector2(renderer->Owner().LocalScale()) : Vector2(0);
}

void MeshRendererVideoTarget::SetScaledSize(Vector2 size) {
    if (const Renderer* renderer = TargetMaterialRenderer())
        renderer->Owner().SetLocalScale({size, renderer->Owner().LocalScale().z});
}

void SpriteRendererVideoTarget::OnCreate() {
    auto* renderer = dynamic_cast<MeshRenderer*>(TargetMaterialRenderer());
    m_RectTransform = renderer ? renderer->FindComponent<RectTransform>() : nullptr;
    if (!m_RectTransform) return;
    // Hidden until Resize sets the real scale.
    m_RectTransform->Owner().SetLocalScale(Vector3(0));
    // Shifts the unit quad so that it fills the rectangle around its pivot: a pivot of (0.5, 0.5)
    // needs no shift, and (0, 0) moves the quad by half a unit each way.
    renderer->SetSharedMesh(Mesh::CreateQuad(Vector2(1), Vector2(0.5f) - m_RectTransform->Pivot()));
}

Vector2 SpriteRendererVideoTarget::GetTargetSize() const {
    // Read from the rectangle while the fitted size goes into the scale, so fitting doesn't alter
    // what is measured here.
    return m_RectTransform ? m_RectTransform->Size() : Vector2(0);
}

void SpriteRendererVideoTarget::SetScaledSize(Vector2 size) {
    if (m_RectTransform) m_RectTransform->Owner().SetLocalScale({size, 1});
}

} // namespace Output::Video
} // namespace PlumoStudios::Videos
