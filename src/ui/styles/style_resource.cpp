/*
 * Supplies the colours of a style. They are read from an asset under the names given in Describe,
 * or worked out by one of two generators that overwrite the blocks from a few base colours.
 * Creating or enabling a style builds a material that takes the grayscale colours of that moment,
 * so colours changed later reach it only when it is built again. PLUIStyle leads to the default
 * style, and the mask dictionary renumbers duplicate platform keys after reading, before Choose
 * looks one up.
 */
#include "ui/styles/style_resource.h"

#include "presentation/sprites/colors.h"

#include <algorithm>

namespace PlumoStudios::PlumoUI {

namespace ColorExtensions = Plumo::ColorExtensions;

REGISTER_TYPE(PLUIStyleResource)
REGISTER_TYPE(PLUIStyle)

void GrayscaleColorBlock::Describe(engine::Type<GrayscaleColorBlock>& type) {
    // The names in the data have the m_ that the members lack; changing either string would lose
    // the values in existing assets.
    type.Field("m_BaseColor", &GrayscaleColorBlock::BaseColor);
    type.Field("m_HighlightColor", &GrayscaleColorBlock::HighlightColor);
    type.Field("m_OutlineColor", &GrayscaleColorBlock::OutlineColor);
}

const GrayscaleColorBlock& GrayscaleColorBlock::DefaultColorBlock() {
    // Built at the first call and kept until the program ends, so callers may hold on to the
    // reference.
    static const GrayscaleColorBlock white;
    return white;
}

void PLUIStyleResource::Describe(engine::Type<PLUIStyleResource>& type) {
    type.Inherits<Asset>();
    type.Field("m_PrimaryColor", &PLUIStyleResource::m_PrimaryColor);
    type.Field("m_NeutralColor", &PLUIStyleResource::m_NeutralColor);
    type.Field("m_DisabledColor", &PLUIStyleResource::m_DisabledColor);
    type.Field("m_TextColor", &PLUIStyleResource::m_TextColor);
    type.Field("m_DarkeningFactor", &PLUIStyleResource::m_DarkeningFactor);
    type.Field("m_BackgroundColor", &PLUIStyleResource::m_BackgroundColor);
    type.Field("m_ButtonColors", &PLUIStyleResource::m_ButtonColors);
    type.Field("m_ButtonTextColors", &PLUIStyleResource::m_ButtonTextColors);
    type.Field("m_ToggleButtonColors", &PLUIStyleResource::m_ToggleButtonColors);
    type.Field("m_ToggleButtonTextColors", &PLUIStyleResource::m_ToggleButtonTextColors);
    type.Field("m_ToggleSwitchColors", &PLUIStyleResource::m_ToggleSwitchColors);
    type.Field("m_ToggleSwitchActiveColor", &PLUIStyleResource::m_ToggleSwitchActiveColor);
    type.Field("m_ToggleSwitchInactiveColor", &PLUIStyleResource::m_ToggleSwitchInactiveColor);
    type.Field("m_GrayscaleColors", &PLUIStyleResource::m_GrayscaleColors);
    // The shader is read, but the material isn't listed, because CreateMaterials makes it from the
    // shader and the colours above.
    type.Field("m_GrayscaleShader", &PLUIStyleResource::m_GrayscaleShader);
}

// The starting value of both text blocks. Its two last zeros outlast a generated scheme, since
// SetColors writes only the four colours.
ColorBlock PLUIStyleResource::Transparent() {
    constexpr Color CLEAR{0, 0, 0, 0};
    return {CLEAR, CLEAR, CLEAR, CLEAR, 0, 0};
}

// --- The material that paints pictures in the style's colours

static const engine::Shader::Data
    SHADER("Grayscale",
           "color _GrayscaleBaseColor, color _GrayscaleHighlightColor, color _GrayscaleOutlineColor",
           "vec4 picture = Picture();\n"
           "vec3 painted = picture.r * _GrayscaleBaseColor.rgb + picture.g * _GrayscaleHighlightColor.rgb +\n"
           "               picture.b * _GrayscaleOutlineColor.rgb;\n"
           "color = vec4(min(painted, vec3(picture.a)), picture.a) * v_Tint;");

void PLUIStyleResource::SetColor(engine::Material* material, std::string_view property, const Color& color) {
    if (material && material->HasProperty(property)) material->SetColor(property, color);
}

void PLUIStyleResource::CreateMaterials() {
    // Without a shader the material stays null on a new or disabled style, and PLUIGrayscaleImage
    // then keeps the one it has.
    if (!m_GrayscaleShader) return;
    m_GrayscaleMaterial = engine::Material::Create(m_GrayscaleShader->Name());
    m_GrayscaleMaterial->SetName("Grayscale");
    engine::Material* material = m_GrayscaleMaterial.get();
    SetColor(material, "_GrayscaleBaseColor", ToColor(m_GrayscaleColors.BaseColor));
    SetColor(material, "_GrayscaleHighlightColor", ToColor(m_GrayscaleColors.HighlightColor));
    SetColor(material, "_GrayscaleOutlineColor", ToColor(m_GrayscaleColors.OutlineColor));
}

// --- Colour schemes

namespace {

constexpr Color BLACK{0, 0, 0, 1};

// To 8 bits without rounding, as the shades of a scheme are stored.
Color32 Truncated(const Color& color) {
    // Clamping comes first because converting a float that doesn't fit into uint8_t is undefined.
    // The cast drops the fraction: 0.5 * 255 = 127.5 becomes 127.
    const auto channel = [](float value) { return uint8_t(std::clamp(value, 0.0f, 1.0f) * 255); };
    return {channel(color.r), channel(color.g), channel(color.b), channel(color.a)};
}

Color Darkened(const Color32& color, float amount) {
    return ToColor(Truncated(ColorExtensions::Darken(ToColor(color), amount)));
}

// Speed and strength of a block stay as they are.
void SetColors(ColorBlock& block, const Color& disabled, const Color& highlighted, const Color& normal,
               const Color& pressed) {
    // The four parameters share one type, so a call that swaps two of them still compiles. The
    // order is disabled, highlighted, normal, pressed.
    block.m_DisabledColor = disabled;
    block.m_HighlightedColor = highlighted;
    block.m_NormalColor = normal;
    block.m_PressedColor = pressed;
}

} // namespace

void PLUIStyleResource::GenerateColorSchemeFromPrimaryColor() {
    // The text colour comes first because the blocks below mix it in. The switch's active and
    // inactive colours are inputs and stay as they are.
    m_TextColor = ColorExtensions::Invert(m_NeutralColor);
    const Color primary = ToColor(m_PrimaryColor), neutral = ToColor(m_NeutralColor);
    const Color disabled = ToColor(m_DisabledColor), text = ToColor(m_TextColor);
    const Color light = ColorExtensions::Lighten(primary, 0.25f),
                dark = Darkened(m_ToggleSwitchActiveColor, 0.5f);
    // Pressing moves the neutral colour a tenth of the way to black: a channel of 1 becomes 0.9.
    // BLACK has alpha 1, so an opaque colour stays opaque.
    SetColors(m_ButtonColors, disabled, neutral, neutral, engine::Lerp(neutral, BLACK, 0.1f));
    SetColors(m_ButtonTextColors, engine::Lerp(text, disabled, 0.5f), light, text, primary);
    SetColors(m_ToggleButtonColors, disabled, neutral, neutral, engine::Lerp(neutral, primary, 0.5f));
    // The reverse of the button text: primary at rest, and the text colour while pressed.
    SetColors(m_ToggleButtonTextColors, engine::Lerp(primary, disabled, 0.5f), light, primary, text);
    // In a switch's block the disabled slot carries the inactive colour and the normal slot the
    // active one, while highlighted and pressed share one shade.
    SetColors(m_ToggleSwitchColors, ToColor(m_ToggleSwitchInactiveColor), dark,
              ToColor(m_ToggleSwitchActiveColor), dark);
    // The highlight is a default Color32, whatever the primary colour is.
    m_GrayscaleColors = {m_PrimaryColor, Color32(),
                         Truncated(ColorExtensions::Darken(primary, m_DarkeningFactor))};
    m_BackgroundColor = m_PrimaryColor;
}

void PLUIStyleResource::InitializeAppleTVColors() {
    m_TextColor = ColorExtensions::Invert(m_NeutralColor);
    const Color primary = ToColor(m_PrimaryColor), neutral = ToColor(m_NeutralColor);
    const Color disabled = ToColor(m_DisabledColor);
    // A quarter of the full darkening: with the default factor of 0.5, dim is darkened by 0.125
    // and dark by 0.5.
    const Color dim = ColorExtensions::Darken(primary, m_DarkeningFactor * 0.25f);
    const Color dark = ColorExtensions::Darken(primary, m_DarkeningFactor);
    SetColors(m_ButtonColors, disabled, dim, neutral, dark);
    SetColors(m_ButtonTextColors, disabled, primary, ToColor(m_TextColor), neutral);
    SetColors(m_ToggleButtonColors, disabled, dim, neutral, dark);
    SetColors(m_ToggleButtonTextColors, disabled, neutral, BLACK, neutral);
    SetColors(m_ToggleSwitchColors, ToColor(m_ToggleSwitchInactiveColor),
              Darkened(m_ToggleSwitchInactiveColor, 0.5f), ToColor(m_ToggleSwitchActiveColor),
              Darkened(m_ToggleSwitchActiveColor, 0.5f));
    m_GrayscaleColors = {m_PrimaryColor, Color32(), Truncated(dark)};
    m_BackgroundColor = m_PrimaryColor;
}

// --- The default style

void PLUIStyle::Describe(engine::Type<PLUIStyle>& type) {
    type.Inherits<Asset>();
    type.Field("m_StyleResource", &PLUIStyle::m_StyleResource);
}

PLUIStyleResource* PLUIStyle::Style() {
    // Null both without an instance and when the instance names no resource.
    const PLUIStyle* instance = Instance();
    return instance ? instance->m_StyleResource.Get() : nullptr;
}

// --- Masks

void PlatformStyleMaskDictionary::Describe(engine::Type<PlatformStyleMaskDictionary>& type) {
    type.Field("m_KeyValuePairList", &PlatformStyleMaskDictionary::m_KeyValuePairList);
    type.AfterRead<&PlatformStyleMaskDictionary::RenumberDuplicates>();
}

void PlatformStyleMaskDictionary::RenumberDuplicates() {
    int index = 0;
    // The exchange empties the member and gives the old pairs to the loop. Adding to the same list
    // while walking it could invalidate the iterators.
    for (const PlatformStyleMaskPair& pair : std::exchange(m_KeyValuePairList, {})) {
        // The first pair of a platform keeps its key, so it is the one that Choose finds. The
        // index counts all pairs: keys 11, 11, 8 become 11, 11 + 1 = 12 and 8.
        Add(ContainsKey(pair.Key) ? pair.Key + index : pair.Key, pair.Value);
        ++index;
    }
}

eStyleMask PlatformStyleMaskDictionary::Choose(eStyleMask defaultValue) const {
    const eStyleMask* mask = Find(PlatformUtility::GetTargetPlatform());
    return mask ? *mask : defaultValue;
}

} // namespace PlumoStudios::PlumoUI
