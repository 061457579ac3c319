/*
 * Moves and scales scene objects so that a layout made for one size fits the real screen.
 * RepositionToResizeCam keeps following: each frame, and at each change of the standard cameras'
 * size, it compares the visible size with the last applied one and moves its object from a
 * recorded start position. The scaling components act once, when created or started; several
 * multiply the scale they find, so a second run would scale again. ScalableBox resizes on demand
 * from measurements it takes beforehand, and WorldWidthClip passes two world positions to a shader
 * when they change.
 */
#include "presentation/screen/screen_fit.h"

#include "core/texts/text.h"
#include "core/time/pause_manager.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "engine/host/device.h"
#include "platform/hardware_manager.h"
#include "platform/screen_safe_area.h"
#include "presentation/screen/camera_manager.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

REGISTER_TYPE(RepositionToResizeCam)
REGISTER_TYPE(ScaleByDeviceScreenSize)
REGISTER_TYPE(ScaleToScreenSize)
REGISTER_TYPE(ScaleToDevice)
REGISTER_TYPE(ScaleToResolution)
REGISTER_TYPE(ScaleToScreenRatio)
REGISTER_TYPE(ScaleToRatio)
REGISTER_TYPE(ScalableBox)
REGISTER_TYPE(TilingBackground)
REGISTER_TYPE(WorldWidthClip)
REGISTER_TYPE(iPhoneX)

// --- Position

void RepositionToResizeCam::Describe(engine::Type<RepositionToResizeCam>& type) {
    type.Inherits<Component>();
    type.Field("m_Camera", &RepositionToResizeCam::m_Camera);
    type.Field("m_RepositionAxis", &RepositionToResizeCam::m_RepositionAxis);
    type.Field("m_DefaultSize", &RepositionToResizeCam::m_DefaultSize);
    type.Field("m_TweakOffset", &RepositionToResizeCam::m_TweakOffset);
    type.Field("m_UseAbsolutePosition", &RepositionToResizeCam::m_UseAbsolutePosition);
    type.Field("m_RespectSafeArea", &RepositionToResizeCam::m_RespectSafeArea);
}

engine::Vector2 RepositionToResizeCam::GetSafeAreaRatiosForSymmetricInsets() {
    return Hardware::ScreenSafeArea::NormalizedSymmetricSize();
}

void RepositionToResizeCam::OnCreate() {
    Setup();
    // Forced, because Setup has just stored the current size: a plain refresh would see no
    // difference and leave the object where it was laid out.
    Refresh(true);
    // So that a change after this frame's updates is still visible in this frame.
    CameraManager::OnOrthograpicCameraSizeChanged.Add(this, &RepositionToResizeCam::OnFrame);
}

void RepositionToResizeCam::OnDestroy() {
    // Matches the Add in OnCreate; the event is static and outlives this component.
    CameraManager::OnOrthograpicCameraSizeChanged.Remove(this, &RepositionToResizeCam::OnFrame);
}

void RepositionToResizeCam::Setup() {
    if (!m_Camera) m_Camera = engine::Camera::ForLayer(engine::Layers::GUI);
    if (!m_Camera) return; // a scene that was opened without the game starts before the cameras
    // An orthographic size is half the visible height: 384 gives 768 units, and with an aspect
    // ratio of 4:3 a width of 1024.
    m_ScreenHeight = 2 * m_Camera->Size();
    m_ScreenWidth = m_ScreenHeight * m_Camera->Aspect();
    // The start position is taken only once. Setup can run again after the object was moved, and a
    // start taken then would add the shift a second time.
    if (m_Initialized) return;
    m_Initialized = true;
    m_StartPosition = Owner().LocalPosition();
}

void RepositionToResizeCam::Refresh(bool forceReposition) {
    // Without a camera the search is repeated at every refresh, so the object is placed as soon as
    // one turns up.
    if (!m_Camera) {
        Setup();
        if (!m_Camera) return;
        forceReposition = true;
    }
    float height = 2 * m_Camera->Size(), width = height * m_Camera->Aspect();
    if (m_RespectSafeArea) {
        const engine::Vector2 ratios = GetSafeAreaRatiosForSymmetricInsets();
        m_SafeAreaRatioX = ratios.x;
        m_SafeAreaRatioY = ratios.y;
        width *= ratios.x;
        height *= ratios.y;
    }
    // Exact comparison works here, since an unchanged camera and safe area give the same floats as
    // the last time.
    if (!forceReposition && height == m_ScreenHeight && width == m_ScreenWidth) return;
    // Asked before the new size is stored, so a subclass that declines now is asked again at the
    // next refresh.
    if (!ShouldReposition()) return;
    m_ScreenHeight = height;
    m_ScreenWidth = width;
    Reposition();
}

void RepositionToResizeCam::Reposition(float screenWidth, float screenHeight) {
    // Calculated from the start position and not from the present one, so repeated calls with the
    // same size don't add up.
    Owner().SetLocalPosition(GetNewPosition(screenWidth, screenHeight));
    PositionUpdated();
}

engine::Vector3 RepositionToResizeCam::GetNewPosition(float screenWidth, float screenHeight) const {
    const engine::Vector2 screen(screenWidth, screenHeight), start(m_StartPosition);
    // Relative: with a design width of 1024, a visible width of 1280 and a start at x = 200, the
    // move is (1.25 - 1) * 200 = 50. A tweak offset of 100 makes it 0.25 * 300 = 75.
    engine::Vector2 move = (screen / m_DefaultSize - 1.0f) * (start + m_TweakOffset);
    if (m_UseAbsolutePosition) {
        // Absolute: the same numbers move the object by (1280 - 1024) / 2 = 128 to x = 328, which
        // is still 312 from the right edge. Negative starts move the other way; a start at exactly
        // 0 counts as positive.
        const engine::Vector2 side(start.x < 0 ? -1 : 1, start.y < 0 ? -1 : 1);
        move = (screen - m_DefaultSize) / 2.0f * side;
    }
    if (m_RepositionAxis == eAxis::X_ONLY) move.y = 0;
    if (m_RepositionAxis == eAxis::Y_ONLY) move.x = 0;
    return m_StartPosition + engine::Vector3(move, 0);
}

// --- Scale

static void MultiplyScale(engine::SceneObject& object, float x, float y) {
    object.SetLocalScale(object.LocalScale() * engine::Vector3(x, y, 1));
}

// By the first entry whose bound, in inches, the screen stays below.
static void ScaleToScreen(engine::SceneObject& object, const auto& entries, const auto& boundOf) {
    const float size = HardwareManager::GetDeviceScreenSize();
    for (const auto& entry : entries) {
        // The order of the entries decides, so bounds have to rise. With bounds 5 and 7, a 6 inch
        // screen skips the first entry and takes the second; a 7 inch screen matches neither and
        // the scale stays as it is.
        if (size >= boundOf(entry)) continue;
        MultiplyScale(object, entry.m_ScaleRatio, entry.m_ScaleRatio);
        return;
    }
}

void ScaleByDeviceScreenSizeData::Describe(engine::Type<ScaleByDeviceScreenSizeData>& type) {
    type.Field("m_Name", &ScaleByDeviceScreenSizeData::m_Name);
    type.Field("m_ScreenSizeLowerThan", &ScaleByDeviceScreenSizeData::m_ScreenSizeLowerThan);
    type.Field("m_ScaleRatio", &ScaleByDeviceScreenSizeData::m_ScaleRatio);
}

void ScaledOnce::Describe(engine::Type<ScaledOnce>& type) {
    type.Inherits<Component>();
    type.Field("m_ApplyOnAwake", &ScaledOnce::m_ApplyOnAwake);
}

void ScaleByDeviceScreenSize::Describe(engine::Type<ScaleByDeviceScreenSize>& type) {
    type.Inherits<ScaledOnce>();
    type.Field("m_ScreenSizeData", &ScaleByDeviceScreenSize::m_ScreenSizeData);
}

void ScaleByDeviceScreenSize::UpdateScale() {
    ScaleToScreen(Owner(), m_ScreenSizeData, [](const auto& data) { return data.m_ScreenSizeLowerThan; });
}

void ScaleToScreenSizeData::Describe(engine::Type<ScaleToScreenSizeData>& type) {
    type.Field("m_ScreenSizeLowerThanKey", &ScaleToScreenSizeData::m_ScreenSizeLowerThanKey);
    type.Field("m_ScaleRatio", &ScaleToScreenSizeData::m_ScaleRatio);
}

void ScaleToScreenSize::Describe(engine::Type<ScaleToScreenSize>& type) {
    type.Inherits<ScaledOnce>();
    type.Field("m_ScreenSizeData", &ScaleToScreenSize::m_ScreenSizeData);
}

void ScaleToScreenSize::UpdateScale() {
    // The text is parsed anew for each entry that is tried.
    ScaleToScreen(Owner(), m_ScreenSizeData,
                  [](const auto& data) { return float(ParseDouble(data.m_ScreenSizeLowerThanKey)); });
}

void ScaleToDevice::Describe(engine::Type<ScaleToDevice>& type) {
    type.Inherits<Component>();
    type.Field("m_ScaleRatio", &ScaleToDevice::m_ScaleRatio);
    type.Field("m_DeviceTypes", &ScaleToDevice::m_DeviceTypes);
}

void ScaleToDevice::OnCreate() {
    const DeviceType device = HardwareManager::Instance().HardwareDeviceType();
    // Scales all three axes, whereas MultiplyScale leaves z alone.
    if (std::find(m_DeviceTypes.begin(), m_DeviceTypes.end(), device) != m_DeviceTypes.end())
        Owner().SetLocalScale(Owner().LocalScale() * m_ScaleRatio);
}

void ScaleToResolution::Describe(engine::Type<ScaleToResolution>& type) {
    type.Inherits<Component>();
    type.Field("m_DefaultSize", &ScaleToResolution::m_DefaultSize);
    type.Field("m_Anchor", &ScaleToResolution::m_Anchor);
    type.Field("m_ScaleType", &ScaleToResolution::m_ScaleType);
    type.Field("m_CameraToUse", &ScaleToResolution::m_CameraToUse);
}

void ScaleToResolution::OnCreate() {
    if (!m_CameraToUse) m_CameraToUse = engine::Camera::ForLayer(engine::Layers::GUI);
    const float a = m_DefaultSize.x / float(engine::Screen::Width());
    const float b = m_DefaultSize.y / float(engine::Screen::Height());
    // The pixel count cancels out and only the proportions remain. For a design of 1024 x 768 on
    // 1920 x 1080, a is 0.533 and b 0.711, so the ratio is 1.333. As the larger is divided by the
    // smaller, it is at least 1, and narrower screens enlarge the object too.
    const float ratio = std::max(a, b) / std::min(a, b);
    // Indexed by AnchorPos, so both must keep the same order: NONE, LEFT, RIGHT, BOTTOM, TOP.
    constexpr engine::Vector3 DIRECTIONS[] = {
        {0, 0, 0}, {1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}}; // from each anchor
    // Half the visible height in units; without an orthographic camera the shift is just ratio -
    // 1.
    const float half = m_CameraToUse && m_CameraToUse->IsOrthographic() ? m_CameraToUse->Size() : 1;
    // With a half height of 384 and a ratio of 1.333, an object anchored LEFT moves 128 units to
    // the right.
    Owner().SetLocalPosition(Owner().LocalPosition() + DIRECTIONS[int(m_Anchor)] * half * (ratio - 1));
    MultiplyScale(Owner(), m_ScaleType == ScaleType::HEIGHT_ONLY ? 1 : ratio,
                  m_ScaleType == ScaleType::WIDTH_ONLY ? 1 : ratio);
}

void ScaleToScreenRatio::Describe(engine::Type<ScaleToScreenRatio>& type) {
    type.Inherits<Component>();
    type.Field("m_RatioType", &ScaleToScreenRatio::m_RatioType);
    type.Field("m_ScaleX", &ScaleToScreenRatio::m_ScaleX);
    type.Field("m_ScaleY", &ScaleToScreenRatio::m_ScaleY);
}

void ScaleToScreenRatio::OnStart() {
    // In the order of eRatioType, which is the index.
    constexpr float RATIOS[] = {1.3333f, 1.7777f, 1.5f};
    const float ratio = HardwareManager::Instance().ScreenRatio();
    // A screen of 1.78 passes for 16:9, while 1.6 matches none of the three and keeps its scale.
    if (std::abs(ratio - RATIOS[int(m_RatioType)]) > SCALE_PADDING) return;
    // Sets x and y instead of multiplying them, so the laid out values don't matter here.
    Owner().SetLocalScale({m_ScaleX, m_ScaleY, Owner().LocalScale().z});
}

void ScaleToRatio::OnStart() {
    const auto* renderer = FindComponent<engine::Renderer>();
    const auto texture =
        renderer && renderer->SharedMaterial() ? renderer->SharedMaterial()->MainTexture() : nullptr;
    if (!texture) return;
    const float width = float(texture->Width()), height = float(texture->Height());
    engine::Vector3 scale = Owner().LocalScale();
    // Only shortens a side, and only when the quad isn't already longer in the texture's
    // direction. A 512 x 256 texture on a scale of x = 2, z = 2 gives z = 1; a quad with x = 3, z
    // = 2 stays as it is, and so does any quad with a square texture.
    if (height < width && scale.z >= scale.x)
        scale.z = scale.x * height / width;
    else if (width < height && scale.x >= scale.z)
        scale.x = scale.z * width / height;
    Owner().SetLocalScale(scale);
}

// --- Boxes and tiles

void ScalableBox::Describe(engine::Type<ScalableBox>& type) {
    type.Inherits<Component>();
    type.Field("m_ExtraPct", &ScalableBox::m_ExtraPct);
    type.Field("m_DefaultSize", &ScalableBox::m_DefaultSize);
    type.Field("m_LeftPiece", &ScalableBox::m_LeftPiece);
    type.Field("m_MiddlePiece", &ScalableBox::m_MiddlePiece);
    type.Field("m_RightPiece", &ScalableBox::m_RightPiece);
    type.Field("m_ExpendAnchor", &ScalableBox::m_ExpendAnchor);
    type.Field("m_IsExpendingRight", &ScalableBox::m_IsExpendingRight);
    type.Field("m_StretchTexture", &ScalableBox::m_StretchTexture);
    type.Field("m_ExpandVertically", &ScalableBox::m_ExpandVertically);
}

float ScalableBox::SizeOf(const engine::Ref<engine::SceneObject>& piece) const {
    // In world units, so the scale of the piece and its parents is included. Each piece needs a
    // renderer on itself or below it.
    const engine::Vector3 size = piece->FindInChildren<engine::Renderer>(true)->WorldBounds().Size();
    return m_ExpandVertically ? size.y : size.x;
}

void ScalableBox::OnStart() {
    // A positive size means that UpdateBoxSize was called before the start; the default must not
    // replace that content.
    if (m_MiddleSize > 0) return; // it has its size already
    Measure();
    if (m_DefaultSize > 0) UpdateBoxSize(m_DefaultSize);
}

void ScalableBox::Measure() {
    m_InitialSize = SizeOf(m_LeftPiece) + SizeOf(m_RightPiece);
    // Has to happen before the middle piece is scaled. The result serves as the length of one
    // repeat at an x scale of 1.
    m_MiddleSize = SizeOf(m_MiddlePiece);
}

void ScalableBox::UpdateBoxSize(float contentSize) {
    if (m_MiddleSize <= 0) Measure();
    const float needed = (1 + m_ExtraPct) * contentSize;
    // Ends of 10 each, a middle of 8, content of 50 and 0.2 extra need 60 units, so the middle has
    // to fill 40, which is 5 times its size. Content that fits between the ends gives 0, and the
    // middle vanishes.
    float times = m_InitialSize >= needed ? 0 : (needed - m_InitialSize) / m_MiddleSize;
    if (!m_StretchTexture) {
        // Repeats come whole: 5.75 becomes 6, but 5.0005 stays 5. A stretched middle keeps the
        // fraction.
        times = std::ceil(std::max(times - 0.001f, 0.0f)); // ignores rounding errors
        const auto& material = m_MiddlePiece->FindInChildren<engine::Renderer>(true)->OwnMaterial();
        material->SetTextureScale({times, material->TextureScale().y});
    }
    const engine::Vector3 scale = m_MiddlePiece->LocalScale();
    // Goes on the piece's own x axis, even when sizes are measured vertically. It precedes reading
    // the anchor, so an anchor attached to the middle piece has already moved when the free end is
    // put there.
    m_MiddlePiece->SetLocalScale({times, scale.y, scale.z});
    (m_IsExpendingRight ? m_RightPiece : m_LeftPiece)->SetPosition(m_ExpendAnchor->Position());
}

void TilingBackground::Describe(engine::Type<TilingBackground>& type) {
    type.Inherits<Component>();
    type.Field("m_TileSize", &TilingBackground::m_TileSize);
}

void TilingBackground::OnStart() {
    const engine::Vector3 scale = Owner().LocalScale();
    const auto& material = FindComponent<engine::Renderer>()->OwnMaterial();
    // A scale of 1024 x 768 with tiles of 256 shows the texture 4 times across and 3 times down.
    // The tile size must not be 0.
    material->SetTextureScale(engine::Vector2(scale) / m_TileSize);
}

void WorldWidthClip::Describe(engine::Type<WorldWidthClip>& type) {
    type.Inherits<Component>();
    type.Field("m_ClipLeftTransform", &WorldWidthClip::m_ClipLeftTransform);
    type.Field("m_ClipRightTransform", &WorldWidthClip::m_ClipRightTransform);
}

void WorldWidthClip::OnStart() {
    if (m_ClipLeftTransform) m_CurrentLeftPosition = m_ClipLeftTransform->Position().x;
    if (m_ClipRightTransform) m_CurrentRightPosition = m_ClipRightTransform->Position().x;
    // Needed once here, because OnFrame sends positions only after a change.
    UpdateShader();
}

void WorldWidthClip::OnFrame() {
    // Movement during a pause isn't lost: the first frame afterwards still compares with the
    // positions sent last.
    if (PauseManager::Instance().IsPaused()) return;
    // A side without an object keeps its last value, which is 0 if there never was one.
    const float left = m_ClipLeftTransform ? m_ClipLeftTransform->Position().x : m_CurrentLeftPosition;
    const float right = m_ClipRightTransform ? m_ClipRightTransform->Position().x : m_CurrentRightPosition;
    if (left == m_CurrentLeftPosition && right == m_CurrentRightPosition) return;
    m_CurrentLeftPosition = left;
    m_CurrentRightPosition = right;
    UpdateShader();
}

void WorldWidthClip::UpdateShader() {
    const auto* renderer = FindComponent<engine::Renderer>();
    // The values go to the shared material, so they hold for everything drawn with it, and of two
    // clips on one material the last to write wins.
    const auto material = renderer ? renderer->SharedMaterial() : nullptr;
    if (!material) return;
    // The left end goes to the bottom parameter and the right end to the top one; both are world x
    // positions.
    if (material->HasProperty("_PositionBottom"))
        material->SetFloat("_PositionBottom", m_CurrentLeftPosition);
    if (material->HasProperty("_PositionTop")) material->SetFloat("_PositionTop", m_CurrentRightPosition);
}

} // namespace Plumo
