#pragma once
// A style: a small colour scheme, and the colours of buttons, toggles and switches that follow from it. A view passes
// its style to every IPLUIStylable component of its scene.
//
//     { "type": "PLUIStyleResource", "m_PrimaryColor": "#4A5881", "m_ButtonColors": { "m_PressedColor": "#F0E6D8" } }
#include "core/patterns/scriptable_singleton.h"
#include "core/patterns/serializable_dictionary.h"
#include "engine/canvas/selectable.h"

#include <memory>
#include <string>

namespace PlumoStudios::PlumoUI {

using engine::Color;
using engine::Color32;
using engine::ColorBlock;

// Which parts of a control a style may colour.
enum class eStyleMask : int32_t { Background = 1, SoundEffects = 2, Text = 4, Default = 2147483647 };
ENUM_NAMES(eStyleMask, Background, SoundEffects, Text, Default)

// The colours in which an image's red, green and blue channels are drawn.
struct GrayscaleColorBlock {
    static void Describe(engine::Type<GrayscaleColorBlock>& type);
    Color32 BaseColor, HighlightColor, OutlineColor;
    static const GrayscaleColorBlock& DefaultColorBlock();
};

class PLUIStyleResource : public engine::Asset {
public:
    static void Describe(engine::Type<PLUIStyleResource>& type);

    const Color32& PrimaryColor() const { return m_PrimaryColor; }
    const Color32& NeutralColor() const { return m_NeutralColor; }
    const Color32& TextColor() const { return m_TextColor; }
    const Color32& BackgroundColor() const { return m_BackgroundColor; }
    const ColorBlock& ButtonColors() const { return m_ButtonColors; }
    const ColorBlock& ButtonTextColors() const { return m_ButtonTextColors; }
    const ColorBlock& ToggleButtonColors() const { return m_ToggleButtonColors; }
    const ColorBlock& ToggleButtonTextColors() const { return m_ToggleButtonTextColors; }
    const ColorBlock& ToggleSwitchColors() const { return m_ToggleSwitchColors; }
    const GrayscaleColorBlock& GrayscaleColors() const { return m_GrayscaleColors; }
    // May be null.
    const std::shared_ptr<engine::Material>& GrayscaleMaterial() const { return m_GrayscaleMaterial; }

    static bool ShouldStyleBackground(eStyleMask mask) { return int(mask) & int(eStyleMask::Background); }
    static bool ShouldStyleText(eStyleMask mask) { return int(mask) & int(eStyleMask::Text); }
    static void SetColor(engine::Material* material, std::string_view property, const Color& color);

    // For the artist's tools: derives all colours from the primary, neutral and disabled ones.
    void GenerateColorSchemeFromPrimaryColor();
    void InitializeAppleTVColors();

    void OnCreate() override { CreateMaterials(); }
    void OnEnable() override { CreateMaterials(); }
    void OnDisable() override { m_GrayscaleMaterial = nullptr; }

private:
    void CreateMaterials();

    Color32 m_PrimaryColor{0, 0, 0, 255}, m_NeutralColor, m_DisabledColor{127, 127, 127, 255};
    Color32 m_TextColor{0, 0, 0, 255}, m_BackgroundColor{0, 0, 0, 255};
    float m_DarkeningFactor = 0.5f;
    ColorBlock m_ButtonColors, m_ToggleButtonColors, m_ToggleSwitchColors;
    ColorBlock m_ButtonTextColors = Transparent(), m_ToggleButtonTextColors = Transparent();
    Color32 m_ToggleSwitchActiveColor{57, 185, 126, 255}, m_ToggleSwitchInactiveColor{213, 217, 218, 255};
    GrayscaleColorBlock m_GrayscaleColors;
    std::shared_ptr<const engine::Shader> m_GrayscaleShader;
    std::shared_ptr<engine::Material> m_GrayscaleMaterial;

    static ColorBlock Transparent();
};

// The default style, for views that name none.
class PLUIStyle final : public Plumo::ScriptableSingleton<PLUIStyle> {
public:
    static constexpr std::string_view RESOURCE_PATH = "UI/PLUIStyle";
    static void Describe(engine::Type<PLUIStyle>& type);
    static PLUIStyleResource* Style(); // may be null

private:
    engine::Ref<PLUIStyleResource> m_StyleResource;
};

// Takes the style of its view; null changes nothing.
class IPLUIStylable {
public:
    virtual ~IPLUIStylable() = default;
    virtual void SetStyle(PLUIStyleResource* style) = 0;
};

using PlatformStyleMaskPair =
    Plumo::SerializableKeyValuePair<int, eStyleMask>; // the key is a platform number

// Masks by platform number. A second one for a platform is kept under its number plus its place in the list.
class PlatformStyleMaskDictionary final : public Plumo::EditableSerializableDictionary<int, eStyleMask> {
public:
    static void Describe(engine::Type<PlatformStyleMaskDictionary>& type);
    // Of the platform that the game runs on.
    eStyleMask Choose(eStyleMask defaultValue) const;

private:
    void RenumberDuplicates();
};

namespace PlatformUtility {
inline constexpr int ANDROID = 11;
inline int GetTargetPlatform() { return ANDROID; } // desktops count as the phone that they stand for
} // namespace PlatformUtility

} // namespace PlumoStudios::PlumoUI
