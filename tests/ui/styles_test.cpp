// The colours that styles give to controls and pictures.
#include "engine/graphics/drawing.h"
#include "engine/graphics/window.h"
#include "presentation/sprites/colors.h"
#include "ui/controls/plui_toggle.h"
#include "ui/styles/stylers.h"
#include "ui/ui_test.h"

using namespace engine;
using namespace PlumoStudios::PlumoUI;

// The style file holds one colour, #804020, so the control colours checked below come from that
// colour or from values the style supplies itself.
TEST(Styles, HaveColorsForTelevisions) {
    TemporaryContent files{
        {"resources/Dusk.json", R"({"type": "PLUIStyleResource", "m_PrimaryColor": "#804020"})"}};
    Runtime runtime({.Content = {files.Folder()}});
    auto* style = Resources::LoadAsset<PLUIStyleResource>("Dusk");
    style->InitializeAppleTVColors();
    // Writes the four states in a fixed order, normal, highlighted, pressed and disabled, as six
    // hex digits and a space each. Alpha is left out, so a difference in transparency doesn't show
    // here.
    const auto colors = [](const ColorBlock& block) {
        std::string text;
        for (const Color& color :
             {block.m_NormalColor, block.m_HighlightedColor, block.m_PressedColor, block.m_DisabledColor}) {
            // Room for six digits, the space and the closing null.
            char hex[8];
            const Color32 c = ToColor32(color);
            std::snprintf(hex, sizeof(hex), "%02x%02x%02x ", c.r, c.g, c.b);
            text += hex;
        }
        return text;
    };
    // Highlighted is seven eighths of the primary colour and pressed is half of it: red 128 gives
    // 112, or 70, and 64, or 40.
    EXPECT_EQ(colors(style->ButtonColors()), "ffffff 70381c 402010 7f7f7f ");
    EXPECT_EQ(colors(style->ButtonTextColors()), "000000 804020 ffffff 7f7f7f ");
    EXPECT_EQ(colors(style->ToggleButtonColors()), "ffffff 70381c 402010 7f7f7f ");
    EXPECT_EQ(colors(style->ToggleButtonTextColors()), "000000 ffffff ffffff 7f7f7f ");
    // An entry takes seven characters, so the first 14 cover the normal and highlighted states.
    EXPECT_EQ(colors(style->ToggleSwitchColors()).substr(0, 14), "39b97e 646f72 ");
}

// Each channel becomes its distance from the maximum: 255 - 128 = 127, or 1 - 0.25 = 0.75. Alpha
// stays as it is unless the second argument is true, and then 64 becomes 191.
TEST(Styles, CanInvertAColor) {
    using Plumo::ColorExtensions::Invert;
    EXPECT_EQ(Invert(Color32{255, 128, 0, 64}), (Color32{0, 127, 255, 64}));
    EXPECT_EQ(Invert(Color32{255, 128, 0, 64}, true), (Color32{0, 127, 255, 191}));
    EXPECT_EQ(Invert(Color{1, 0.25f, 0, 0.25f}), (Color{0, 0.75f, 1, 0.25f}));
    EXPECT_EQ(Invert(Color{1, 0.25f, 0, 0.25f}, true), (Color{0, 0.75f, 1, 0.75f}));
}

// The base class has already set the resource folders when this constructor writes its files, and
// both files exist before a test loads a screen. Primary red and neutral cyan are each other's
// inverse, so PRIMARY and NEUTRAL_INVERTED expect the same colour.
class StyledScreens : public UiTest {
protected:
    StyledScreens() {
        m_Files.Write("resources/UI/PLUIStyle.json", R"({"type": "PLUIStyle", "m_StyleResource": "Dusk"})");
        m_Files.Write(
            "resources/Dusk.json",
            R"({"type": "PLUIStyleResource", "m_PrimaryColor": "#ff0000", "m_NeutralColor": "#00ffff",
            "m_TextColor": "#102030", "m_BackgroundColor": "#0000ff", "m_GrayscaleShader": "Grayscale",
            "m_ToggleButtonColors": {"m_NormalColor": "#00ff00"}, "m_ToggleButtonTextColors": {"m_NormalColor": "#ffff00"},
            "m_GrayscaleColors": {"m_BaseColor": "#ff8000", "m_HighlightColor": "#00ff80", "m_OutlineColor": "#8000ff"}})");
    }
};

TEST_F(StyledScreens, ColorTheirGraphics) {
    // The loop joins these pieces into one object for each colour type. The type serves as name,
    // id, target and colour type at once, so each styler colours the object it sits on. The comma
    // at the end is needed because the field follows in the list.
    const std::string part = R"(, "image": {}, "components": [{ "type": "GraphicColorStyler", "m_Target": ")";
    std::string stylers;
    for (const char* type :
         {"DEFAULT", "NEUTRAL", "NEUTRAL_INVERTED", "PRIMARY", "PRIMARY_INVERTED", "TEXT", "TEXT_INVERTED"})
        stylers += R"({ "name": ")" + std::string(type) + R"(", "id": ")" + type + "\"" + part + type +
                   R"(", "m_ColorType": ")" + type + "\" }] },";
    Show(R"({ "name": "Screen", "components": [{ "type": "StyledScreen" }], "children": [)" + stylers + R"(
        { "name": "Field", "id": "field", "components": [{ "type": "PLUIImage" },
            { "type": "TextFieldStyler", "m_Background": "field", "m_Text": "words" }], "children": [
          { "name": "Words", "id": "words", "text": {} }] },
        { "name": "Back", "components": [{ "type": "PLUIImage" }, { "type": "PLUIBackground" }] },
        { "name": "Over", "id": "over", "components": [{ "type": "PLUIImage" },
            { "type": "PLUIExpandableSectionOverlay", "m_Images": ["over"] }] }] })");
    // DEFAULT gives the same colour as TEXT, #102030. TEXT_INVERTED is 255 less each channel: 16,
    // 32, 48 become 239, 223, 207.
    const std::pair<const char*, Color32> CASES[] = {
        {"DEFAULT", {16, 32, 48, 255}},
        {"NEUTRAL", {0, 255, 255, 255}},
        {"NEUTRAL_INVERTED", {255, 0, 0, 255}},
        {"PRIMARY", {255, 0, 0, 255}},
        {"PRIMARY_INVERTED", {0, 255, 255, 255}},
        {"TEXT", {16, 32, 48, 255}},
        {"TEXT_INVERTED", {239, 223, 207, 255}},
        {"Field", {0, 255, 255, 255}},
        {"Field/Words", {16, 32, 48, 255}},
        {"Back", {0, 0, 255, 255}},
        {"Over", {0, 0, 255, 255}},
    };
    for (const auto& [name, color] : CASES)
        EXPECT_EQ(ToColor32(Find<Graphic>(("Screen/" + std::string(name)).c_str()).GetColor()), color)
            << name;
    // Switching the background off must switch off the image beside it too.
    auto& back = Find<PLUIBackground>("Screen/Back");
    back.SetEnabled(false);
    EXPECT_FALSE(back.FindComponent<PLUIImage>()->IsEnabled());
}

// A picture in red, green and blue is painted in the style's three colours.
TEST_F(StyledScreens, RecolorTheirImages) {
    // The size equals the canvas of the fixture, so the centre of the picture lies at pixel 512,
    // 384. The window has to be open before the frames that are captured.
    ASSERT_TRUE(Window::Open({.Width = 1024, .Height = 768, .IsVisible = false}));
    Show(R"({ "name": "Screen", "rect": ["center"], "components": [{ "type": "StyledScreen" }], "children": [
        { "name": "Picture", "rect": ["center", 300, 100], "components": [{ "type": "PLUIGrayscaleImage" }] }] })");
    // Two pixels for each colour, stretched to a width of 300, make bands of 100: red from 362 to
    // 462, green to 562 and blue to 662. The samples at 382, 512 and 642 keep clear of the
    // borders, where filtering could mix neighbours.
    Picture stripes(6, 1);
    const Color32 red{255, 0, 0, 255}, green{0, 255, 0, 255}, blue{0, 0, 255, 255};
    stripes.Pixels = {red, red, green, green, blue, blue};
    Find<PLUIImage>("Screen/Picture").SetTexture(Texture::Create(stripes));
    m_Runtime.Frames(2);
    const Picture seen = Drawing::Capture();
    EXPECT_EQ(seen.At(512 - 130, 384), (Color32{255, 128, 0, 255}));
    EXPECT_EQ(seen.At(512, 384), (Color32{0, 255, 128, 255}));
    EXPECT_EQ(seen.At(512 + 130, 384), (Color32{128, 0, 255, 255}));
    Window::Close();
}

// On this platform only a toggle's text is styled; the second mask for it counts for another platform.
TEST_F(StyledScreens, RespectStyleMasks) {
    Show(
        R"({ "name": "Toggle", "image": { "color": "#ffffff" }, "components": [{ "type": "PLUIToggleButton", "m_Text": "words",
        "m_PlatformSpecificStyleMasks": { "m_KeyValuePairList": [
            { "Key": 11, "Value": "Text" }, { "Key": 11, "Value": "Background" }] } }],
        "children": [{ "name": "Words", "id": "words", "text": { "color": "#000000" } }] })");
    auto& toggle = Find<PLUIToggleButton>("Toggle");
    // The style offers #00ff00 for the button and #ffff00 for its text. The mask lets just the
    // second through, so the graphic keeps the default tint.
    toggle.SetStyle(Resources::LoadAsset<PLUIStyleResource>("Dusk"));
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(toggle.TargetGraphic()->Tint(), Color());
    EXPECT_EQ(Find<PLUIText>("Toggle/Words").Tint(), (Color{1, 1, 0, 1}));
}
