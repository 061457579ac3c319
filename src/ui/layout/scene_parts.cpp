/*
 * Implements small scene components that each make one adjustment: clearing the selection, fitting
 * an underline to its text, moving the lower side of a scrolled list, or giving a canvas its
 * camera. They share no state and do not call each other; the engine's start, enable and size
 * callbacks drive them.
 */
#include "ui/layout/scene_parts.h"

#include "presentation/screen/camera_manager.h"
#include "ui/layout/screen.h"

#include <algorithm>

namespace PlumoStudios::PlumoUI {

REGISTER_TYPE(InitializeFirstSelected)
REGISTER_TYPE(UnderlineResizer)
REGISTER_TYPE(UIResizeScrollRect)
REGISTER_TYPE(PlumoUICanvasSetup)
REGISTER_TYPE(AutoSelectCloseButton)
REGISTER_TYPE(AutoSelectScrollBar)
REGISTER_TYPE(AppleTVHighlightedColor)
REGISTER_TYPE(AppleTVScrollBar)
REGISTER_TYPE(ScrollInputModifier)

void InitializeFirstSelected::OnStart() {
    if (auto* events = FindComponent<engine::EventSystem>()) events->Select(nullptr);
}

void UnderlineResizer::Describe(engine::Type<UnderlineResizer>& type) {
    type.Inherits<Component>();
    type.Field("m_Text", &UnderlineResizer::m_Text);
    type.Field("m_UnderlineRenderer", &UnderlineResizer::m_UnderlineRenderer);
}

void UnderlineResizer::OnSizeChanged() {
    if (!m_Text || !m_UnderlineRenderer) return;
    const engine::FontData& font = m_Text->GetFontData();
    // Falls back to the default font. If there is none either, the letters count as 0 wide and the
    // line shrinks to a point.
    const auto& face = font.m_Font ? font.m_Font : engine::Font::Default();
    const float letters = face ? face->Advance(m_Text->Value()) * m_Text->FittedSize() : 0;
    // Half the length, as the line runs equally far to both sides of x = 0. Letters 200 wide give
    // 230, so 115 each way; in a rectangle 210 wide it is cut to 105.
    const float half = std::min(m_Text->GetRect().Width(), 1.15f * letters) / 2;
    m_UnderlineRenderer->SetPoints({{-half, 5, -1}, {half, 5, -1}});
}

void UIResizeScrollRect::Describe(engine::Type<UIResizeScrollRect>& type) {
    type.Inherits<Component>();
    type.Field("m_ScrollRect", &UIResizeScrollRect::m_ScrollRect);
}

void UIResizeScrollRect::OnStart() {
    engine::RectTransform* rect = m_ScrollRect.Get();
    const engine::SceneObject* parent = Owner().Parent();
    if (!rect || !parent || parent->Children().size() < 2) return;
    constexpr float BOTTOM = -275; // of its lower side, from its anchor; the upper one stays
    // With position 0, height 400 and pivot 0.5 the lower side is at -200, so 75 is added. The
    // height becomes 475 and the position -37.5, which keeps the upper side at 200 and puts the
    // lower one at -275. A list that already reaches further down gets a negative amount and
    // shrinks.
    const float below = rect->AnchoredPosition().y - rect->SizeDelta().y * rect->Pivot().y,
                more = below - BOTTOM;
    const engine::Vector2 position = rect->AnchoredPosition(), delta = rect->SizeDelta();
    rect->SetSizeDelta({delta.x, delta.y + more});
    rect->SetAnchoredPosition({position.x, position.y - more * (1 - rect->Pivot().y)});
}

void PlumoUICanvasSetup::Describe(engine::Type<PlumoUICanvasSetup>& type) {
    type.Inherits<Component>();
    type.Requires<engine::GuiCanvas>();
    type.Field("m_CameraToAttachTo", &PlumoUICanvasSetup::m_CameraToAttachTo);
}

void PlumoUICanvasSetup::OnEnable() {
    auto* canvas = FindComponent<engine::GuiCanvas>();
    if (!canvas) return;
    canvas->SetMode(engine::eCanvasMode::CAMERA);
    const auto& cameras = Plumo::CameraManager::Instance();
    canvas->SetCamera(m_CameraToAttachTo == eCameraTypes::GUI ? cameras.GUICamera() : cameras.MainCamera());
}

void ScrollInputModifier::Describe(engine::Type<ScrollInputModifier>& type) {
    type.Inherits<Component>();
    type.Field("m_ScrollActionsPerSecond", &ScrollInputModifier::m_ScrollActionsPerSecond);
    type.Field("m_ScrollRepeatDelay", &ScrollInputModifier::m_ScrollRepeatDelay);
}

} // namespace PlumoStudios::PlumoUI
