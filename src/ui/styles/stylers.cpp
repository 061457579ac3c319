/*
 * The stylers copy a style's colours, or share its material, with the graphics they look after; a
 * null style leaves these as they were. A colour that changes in the style later shows only after
 * SetStyle runs again. StyledScreen passes the default style to the stylers below it, and
 * PLUIBackground can also start from a style of its own.
 */
#include "ui/styles/stylers.h"

#include "presentation/sprites/colors.h"

namespace PlumoStudios::PlumoUI {

using Plumo::ColorExtensions::Invert;

REGISTER_TYPE(GraphicColorStyler)
REGISTER_TYPE(TextFieldStyler)
REGISTER_TYPE(PLUIBackground)
REGISTER_TYPE(PLUIGrayscaleImage)
REGISTER_TYPE(StyledScreen)

void GraphicColorStyler::Describe(engine::Type<GraphicColorStyler>& type) {
    type.Inherits<Component>();
    type.Field("m_Target", &GraphicColorStyler::m_Target);
    type.Field("m_ColorType", &GraphicColorStyler::m_ColorType);
}

Color32 GraphicColorStyler::GetColor(const PLUIStyleResource& style, eColorType type) {
    switch (type) {
    case eColorType::NEUTRAL: return style.NeutralColor();
    case eColorType::NEUTRAL_INVERTED: return Invert(style.NeutralColor());
    case eColorType::PRIMARY: return style.PrimaryColor();
    case eColorType::PRIMARY_INVERTED: return Invert(style.PrimaryColor());
    case eColorType::TEXT_INVERTED: return Invert(style.TextColor());
    // DEFAULT and TEXT both end here.
    default: return style.TextColor();
    }
}

void GraphicColorStyler::SetStyle(PLUIStyleResource* style) {
    // A target that is set wins; otherwise the graphic is looked up anew at each call, as it isn't
    // stored.
    engine::Graphic* target = m_Target ? m_Target.Get() : FindComponent<engine::Graphic>();
    if (style && target) target->SetColor(ToColor(GetColor(*style, m_ColorType)));
}

void TextFieldStyler::Describe(engine::Type<TextFieldStyler>& type) {
    type.Inherits<Component>();
    type.Field("m_Background", &TextFieldStyler::m_Background);
    type.Field("m_Text", &TextFieldStyler::m_Text);
}

void TextFieldStyler::SetStyle(PLUIStyleResource* style) {
    if (!style) return;
    if (m_Background) m_Background->SetColor(ToColor(style->NeutralColor()));
    if (m_Text) m_Text->SetColor(ToColor(style->TextColor()));
}

void PLUIBackground::Describe(engine::Type<PLUIBackground>& type) {
    type.Inherits<Component>();
    type.Field("m_Style", &PLUIBackground::m_Style);
}

void PLUIBackground::OnCreate() {
    // The image must be found before SetStyle, which colours it. A style that arrived earlier was
    // kept in m_Style and is applied now.
    m_Image = FindComponent<PLUIImage>();
    SetStyle(m_Style.Get());
}

void PLUIBackground::SetStyle(PLUIStyleResource* style) {
    if (!style) return;
    m_Style = style;
    if (m_Image) m_Image->SetColor(ToColor(style->BackgroundColor()));
}

void PLUIBackground::SetImageEnabled(bool isEnabled) {
    if (m_Image) m_Image->SetEnabled(isEnabled);
}

void PLUIGrayscaleImage::SetStyle(PLUIStyleResource* style) {
    // Images of one style share a single material, which is null if the style has no shader.
    if (style && style->GrayscaleMaterial()) SetSharedMaterial(style->GrayscaleMaterial());
}

void StyledScreen::OnStart() {
    for (IPLUIStylable* stylable : Owner().FindAllInChildren<IPLUIStylable>(true))
        stylable->SetStyle(PLUIStyle::Style());
}

} // namespace PlumoStudios::PlumoUI
