/*
 * Fits the interface to the device: canvases get the GUI camera, finger distances become a drag
 * threshold, and anchors and scales follow the safe area and orientation. The visible size is
 * derived from the GUI camera on first use and then shared through a static by the ScreenUtility
 * functions. GraphicFader stands apart from this: both fade directions go through one tween
 * routine that reads the first graphic's alpha and writes to the whole list.
 */
#include "ui/layout/screen.h"

#include "engine/graphics/collider.h"
#include "engine/host/device.h"
#include "engine/objects/runtime.h"
#include "platform/screen_safe_area.h"
#include "ui/controls/button_effects.h"

namespace PlumoStudios::PlumoUI {

REGISTER_TYPE(PLUICanvas)
REGISTER_TYPE(PLUIEventSystem)
REGISTER_TYPE(PLUITouchBlocker)
REGISTER_TYPE(SafeAreaPadding)
REGISTER_TYPE(OrientationSpecificScaler)
REGISTER_TYPE(GraphicFader)

// --- Canvas

void PLUICanvas::Describe(engine::Type<PLUICanvas>& type) {
    type.Inherits<Component>();
    type.Requires<engine::GuiCanvas>();
    type.Field("m_RenderModeOnEnable", &PLUICanvas::m_RenderModeOnEnable);
}

engine::Camera* PLUICanvas::GetCamera() { return engine::Camera::ForLayer(engine::Layers::GUI); }

void PLUICanvas::OnCreate() {
    m_Canvas = FindComponent<engine::GuiCanvas>();
    m_CanvasGroup = FindComponent<engine::CanvasGroup>();
    if (m_Canvas) m_Canvas->SetCamera(GetCamera());
}

void PLUICanvas::OnEnable() {
    if (!m_Canvas) return;
    m_Canvas->SetMode(m_RenderModeOnEnable);
    // Resets the depth on each enable, so a value set earlier does not survive being switched off
    // and on.
    SetDepth(0);
}

// Without a canvas group the canvas counts as touchable, and SetIsTouchable has no effect.
bool PLUICanvas::IsTouchable() const { return !m_CanvasGroup || m_CanvasGroup->AcceptsTouches(); }

void PLUICanvas::SetIsTouchable(bool isTouchable) {
    if (m_CanvasGroup) m_CanvasGroup->SetAcceptsTouches(isTouchable);
}

void PLUICanvas::SetDepth(float depth) {
    if (!m_Canvas) return;
    engine::SceneObject& object = m_Canvas->Owner();
    const engine::Vector3 position = object.LocalPosition();
    object.SetLocalPosition({position.x, position.y, depth});
}

// --- Fingers

void PLUIEventSystem::Describe(engine::Type<PLUIEventSystem>& type) {
    type.Inherits<EventSystem>();
    type.Field("m_Canvas", &PLUIEventSystem::m_Canvas);
    type.Field("m_ThresholdInches", &PLUIEventSystem::m_ThresholdInches);
}

int PLUIEventSystem::InchesToPixels(float orthographicSize, float inches) {
    const float heightInInches = float(engine::Screen::Height()) / engine::Screen::Dpi();
    // A screen 2000 pixels high at 400 dpi measures 5 inches; with a camera size of 500, 0.1
    // inches gives 500 * 0.1 / 5 = 10. Fractions are cut off.
    return int(orthographicSize * inches / heightInInches);
}

void PLUIEventSystem::SetPhysicalDragThreshold(const engine::GuiCanvas* canvas, float inches) {
    const engine::Camera* camera = canvas ? canvas->GetCamera() : nullptr;
    // Without a canvas or camera the previous threshold stays in force.
    if (camera) SetDragThreshold(InchesToPixels(camera->Size(), inches));
}

void PLUIEventSystem::SetSelected(engine::Control* control) {
    if (EventSystem* current = Current()) current->Select(control);
}

void PLUIEventSystem::OnKeysBegin() {
    if (!m_Canvas) return;
    for (auto* effect : m_Canvas->Owner().FindAllInChildren<ShakeButtonEffect>(true))
        effect->SetEnabled(true);
}

void PLUITouchBlocker::OnSizeChanged() {
    auto* box = FindComponent<engine::BoxCollider>();
    const auto* rect = FindComponent<engine::RectTransform>();
    // The touch area follows the rectangle's size while its centre is kept; its depth is 0.
    if (box && rect) box->SetBox(box->Center(), {rect->Size(), 0});
}

// --- The device's screen

namespace {
// A negative size means that it is not known yet.
engine::Vector2 s_ScreenSize{-1};
void ResetScreenSize() { s_ScreenSize = engine::Vector2(-1); }
RESET_HOOK(ResetScreenSize)

engine::Vector2 ScreenSize() {
    // The camera is looked up only until a size has been found. If there is none yet, the marker
    // stays and the next call tries again.
    const engine::Camera* camera =
        s_ScreenSize.x < 0 ? engine::Camera::ForLayer(engine::Layers::GUI) : nullptr;
    // The camera's size is half the visible height: with an aspect of 0.5 and a size of 10 the
    // screen is 10 wide and 20 high.
    if (camera) s_ScreenSize = engine::Vector2(camera->Aspect(), 1) * 2.0f * camera->Size();
    // Keeps the marker from reaching callers, who get 0 while the size is unknown.
    return glm::max(s_ScreenSize, engine::Vector2(0));
}
} // namespace

float ScreenUtility::ScreenHeight() { return ScreenSize().y; }
float ScreenUtility::ScreenWidth() { return ScreenSize().x; }

bool ScreenUtility::IsPointOnScreen(engine::Vector3 point, float edgeBuffer) {
    // Takes the screen's middle as the origin. A positive buffer widens the area and a negative
    // one narrows it: a half width of 500 with -100 accepts x from -400 to 400.
    const engine::Vector2 halfSize = ScreenSize() * 0.5f + edgeBuffer;
    return std::abs(point.x) <= halfSize.x && std::abs(point.y) <= halfSize.y;
}

void SafeAreaPadding::Describe(engine::Type<SafeAreaPadding>& type) {
    type.Inherits<Component>();
    // OnCreate relies on this and uses the rectangle without a check.
    type.Requires<engine::RectTransform>();
}

void SafeAreaPadding::OnCreate() {
    auto& rect = *FindComponent<engine::RectTransform>();
    const engine::Vector2 insets = Plumo::Hardware::ScreenSafeArea::NormalizedSymmetricInsets();
    // The same insets come off opposite sides, so the area stays centred: anchors 0 to 1 with an
    // inset of 0.05 become 0.05 to 0.95. As this adds to the current anchors, it must run only
    // once.
    rect.SetAnchors(rect.AnchorMin() + insets, rect.AnchorMax() - insets);
}

void OrientationSpecificScaler::Describe(engine::Type<OrientationSpecificScaler>& type) {
    type.Inherits<Component>();
    type.Field("m_Orientation", &OrientationSpecificScaler::m_Orientation);
    type.Field("m_Scale", &OrientationSpecificScaler::m_Scale);
}

void OrientationSpecificScaler::OnCreate() {
    const int width = engine::Screen::Width(), height = engine::Screen::Height();
    // A square screen matches neither orientation and keeps its scale.
    const bool matches = m_Orientation == eOrientation::PORTRAIT ? width < height : width > height;
    if (matches) Owner().SetLocalScale(Owner().LocalScale() * m_Scale);
}

// --- Fading

void GraphicFader::Describe(engine::Type<GraphicFader>& type) {
    type.Inherits<Component>();
    type.Field("m_TargetGraphics", &GraphicFader::m_TargetGraphics);
    type.Field("m_EaseInType", &GraphicFader::m_EaseInType);
    type.Field("m_EaseOutType", &GraphicFader::m_EaseOutType);
    type.Field("m_IsVisibleOnAwake", &GraphicFader::m_IsVisibleOnAwake);
    type.Field("m_ToggleRaycastTarget", &GraphicFader::m_ToggleRaycastTarget);
    type.Field("m_EaseInDuration", &GraphicFader::m_EaseInDuration);
    type.Field("m_EaseOutDuration", &GraphicFader::m_EaseOutDuration);
    type.Field("m_MaxAlpha", &GraphicFader::m_MaxAlpha);
    type.Field("m_MinAlpha", &GraphicFader::m_MinAlpha);
    type.Method("FadeIn", &GraphicFader::FadeIn);
    type.Method("FadeOut", &GraphicFader::FadeOut);
}

void GraphicFader::OnStart() {
    // When visible from the start, alpha and touch settings stay as the scene has them.
    if (m_IsVisibleOnAwake) return;
    SetAlpha(m_MinAlpha);
    if (m_ToggleRaycastTarget) SetTargetGraphicRaycastsEnabled(false);
}

void GraphicFader::FadeIn() {
    // The callback is passed only if touches are to be toggled; otherwise the fade changes alpha
    // alone.
    CrossFadeAlpha(m_MaxAlpha, m_EaseInDuration, m_EaseInType,
                   m_ToggleRaycastTarget ? engine::Callback<>(this, &GraphicFader::OnFadedIn) : nullptr);
}

void GraphicFader::FadeOut() {
    CrossFadeAlpha(m_MinAlpha, m_EaseOutDuration, m_EaseOutType,
                   m_ToggleRaycastTarget ? engine::Callback<>(this, &GraphicFader::OnFadedOut) : nullptr);
}

void GraphicFader::CrossFadeAlpha(float alpha, float seconds, engine::eEase ease,
                                  engine::Callback<> completed) {
    // The old fade has to stop first, or two would write alpha at once. The new one starts at the
    // current value, so a fade out interrupted at 0.4 turns round from there without a jump,
    // though it still takes the full duration.
    engine::Tweens::Kill(this);
    auto fade = engine::Tweens::Number(GetAlpha(), alpha, seconds, {this, &GraphicFader::SetAlpha});
    fade.Ease(ease);
    if (completed) fade.OnComplete(std::move(completed));
}

float GraphicFader::GetAlpha() const {
    // The first graphic speaks for all; others with a different alpha are brought to its value
    // once the fade writes. An empty list or a missing first entry counts as 0.
    return m_TargetGraphics.empty() || !m_TargetGraphics[0] ? 0 : m_TargetGraphics[0]->GetAlpha();
}

void GraphicFader::SetAlpha(float alpha) {
    for (const auto& graphic : m_TargetGraphics)
        if (graphic) graphic->SetAlpha(alpha);
}

void GraphicFader::SetTargetGraphicRaycastsEnabled(bool isEnabled) {
    for (const auto& graphic : m_TargetGraphics)
        if (graphic) graphic->SetAcceptsTouches(isEnabled);
}

} // namespace PlumoStudios::PlumoUI
