// Line breaks, texts in their boxes, components that adapt to the screen, and colours.
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/text_mesh.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "platform/hardware_manager.h"
#include "presentation/screen/camera_manager.h"
#include "presentation/screen/screen_fit.h"
#include "presentation/sprites/colors.h"
#include "presentation/texts/bounded_text.h"
#include "presentation/texts/line_breaks.h"
#include "presentation/texts/text_area.h"
#include "presentation/texts/text_extras.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace engine;
using namespace Plumo;

// --- Lines

TEST(TextLines, BreakAtAllowedPositions) {
    // A piece without an allowed break is kept whole even if it is wider than the line:
    // "unbreakable" stays in one piece at width 3, and "Bonne nuit !!" has 13 letters at width 12
    // because the marks may not begin the next line. Runs of blanks shrink to one and those at the
    // ends disappear, but a line feed in the text remains a break.
    const struct {
        const char* Text;
        float Width;
        const char* Lines;
    } cases[] = {
        {"one two three", 9, "one two\nthree"}, // the blank behind a word counts
        {"one\ntwo three", 20, "one\ntwo three"},
        {"  one   two  ", 20, "one two"},
        {"unbreakable", 3, "unbreakable"},
        {"Tibbet says \"sleep well\" and purrs", 16, "Tibbet says\n\"sleep well\"\nand purrs"},
        {"say (very softly) good night", 16, "say (very\nsoftly) good\nnight"},
        {"Bonne nuit !! Oui", 12, "Bonne nuit !!\nOui"}, // punctuation doesn't begin a line
        {"(unbreakable)", 3, "(unbreakable)"},
        {"di ¡ya!", 6, "di\n¡ya!"}, // but an opening mark stays with its word
        {"say {0} now", 6, "say\n{0}\nnow"},
        {"aa\u200Bbb\u200Bcc dd", 6, "aabb\ncc dd"},  // a zero-width space is a place for a break
        {"あいう\u200B、えお", 12, "あいう、\nえお"}, // a comma doesn't begin a line
        {"", 5, ""},
    };
    // Width is counted in bytes, so in UTF-8 a Japanese character counts as 3 and "¡" as 2. "あいう、"
    // is therefore 12 wide and just fits its line.
    const auto letters = [](const std::string& text) { return float(text.size()); };
    for (const auto& c : cases)
        EXPECT_EQ(LocalizedTextUtility::FormatMultiline(c.Text, c.Width, letters), c.Lines) << c.Text;
    // A negative width and a missing measuring function are errors of the caller and throw,
    // whereas the empty text above simply gives an empty result.
    EXPECT_THROW(LocalizedTextUtility::FormatMultiline("a", -1, letters), ArgumentOutOfRange);
    EXPECT_THROW(LocalizedTextUtility::FormatMultiline("a", 1, nullptr), ArgumentNull);
}

// --- Texts

class TextTest : public testing::Test {
protected:
    // The runtime is a member, so it is ready before the body of a test or of a derived fixture's
    // constructor creates objects.
    TextTest()
        : m_Runtime({.Content = {"content", "build/content"}}) {}
    Runtime m_Runtime;
};

// Runs each text through four set-ups: one line or several, with a size step of 0.5 or 0. All
// texts of a set-up go through the same component, so a size that was reduced for a long text must
// not spoil the next one.
TEST_F(TextTest, EveryTextStaysInItsBox) {
    const std::string texts[] = {"Good night", "Gute Nacht, ihr Zahnbürstenheldinnen und Badewannenkapitäne",
                                 "おやすみなさい", "Donaudampfschifffahrtsgesellschaftskapitän",
                                 "one two three four five six seven eight nine ten eleven twelve thirteen"};
    for (const bool isMultiline : {false, true}) {
        for (const float step : {0.5f, 0.0f}) {
            SceneObject& object = SceneObject::Create("text");
            // Rotation and scale must not matter: box and text are compared in the object's own
            // coordinates, where the box stays 200 x 60 however the object is turned or enlarged.
            object.SetLocalAngles({0, 0, 20}); // a tilted sign
            object.SetLocalScale({2, 2, 2});
            object.AddComponent<BoxCollider>().SetBox({0, 0, 0}, {200, 60, 1});
            auto& mesh = object.AddComponent<TextMesh>();
            mesh.SetCharacterSize(10);
            auto& text = object.AddComponent<BoundedText>();
            text.m_IsMultiline = isMultiline;
            text.m_MultilineCharacterSizeStep = step;
            for (const std::string& words : texts) {
                text.UpdateText(words);
                // One line only has to keep the width and must not contain a break. Several lines
                // must keep the height of 60 as well. The extra 0.1 allows for rounding.
                const Vector3 size = mesh.LocalBounds().Size();
                EXPECT_LE(size.x, 200.1f) << words;
                EXPECT_TRUE(!isMultiline || size.y <= 60.1f) << words;
                EXPECT_TRUE(isMultiline || mesh.Text().find('\n') == std::string::npos) << words;
            }
            text.UpdateText("short"); // fits again, from the original size
            EXPECT_EQ(mesh.CharacterSize(), 10);
            // This bypasses UpdateText, so the component has to notice the foreign text by itself.
            // It gets one frame to do so, and the long single word must be within the width again
            // afterwards.
            mesh.SetText(texts[3]); // set by other code
            m_Runtime.Frame();
            EXPECT_LE(mesh.LocalBounds().Size().x, 200.1f);
        }
    }
}

// The same words in the same box break differently depending on the alignment: the default one
// fills the first line as far as possible, a centred one gets lines of similar length.
TEST_F(TextTest, LinesAreBalanced) {
    SceneObject& object = SceneObject::Create("text");
    auto& mesh = object.AddComponent<TextMesh>();
    mesh.SetCharacterSize(10);
    mesh.SetText("Please check your connection and try ");
    // The box is measured from the text that is in the mesh at this moment, including its last
    // blank. With 5 units more there is room for everything up to "try", but not for "again".
    object.AddComponent<BoxCollider>().SetBox({0, 0, 0}, {mesh.LocalBounds().Size().x + 5, 200, 1});
    auto& text = object.AddComponent<BoundedText>();
    text.m_IsMultiline = true;
    text.UpdateText("Please check your connection and try again");
    EXPECT_EQ(mesh.Text(), "Please check your connection and try\nagain");
    // Only the alignment changes, not the words, so the layout has to be asked for explicitly. The
    // lines go from 36 and 5 letters to 17 and 24.
    mesh.SetAlignment(eTextAlignment::CENTER);
    text.ForceRefresh();
    EXPECT_EQ(mesh.Text(), "Please check your\nconnection and try again");
}

// Covers the layout of the Gallery's story, the special marks in a text, and wrapping at the box.
// Lines are child objects named Line0, Line-1 and so on downwards, and their children are the
// words and pictures in reading order.
TEST_F(TextTest, ATextAreaPlacesWordsAndPictures) {
    Scenes::Load("Gallery");
    auto& area = *Scenes::FindObject("Story")->FindComponent<TextArea>();
    SceneObject& self = area.Owner();
    // Writes a line as text: words as they are, and a child without a TextMesh as its name in
    // brackets. The line must exist, since its children are read without a check.
    const auto words = [&](const char* line) {
        std::string all;
        for (const SceneObject* child : self.Child(line)->Children())
            if (const auto* text = child->FindComponent<TextMesh>())
                all += text->Text() + " ";
            else
                all += "[" + child->Name() + "] ";
        return all;
    };
    EXPECT_EQ(words("Line0"), "The [Star] shines, and Tobik ");
    EXPECT_EQ(words("Line-1"), "brushes his teeth. ");
    // The height is one line more than the text has: two lines give 3 line heights, and the single
    // line below gives 2.
    EXPECT_EQ(area.GetFlowTextHeight(), 3 * area.m_LineHeight);

    LogCapture log;
    // The marks ^ and @ don't show up in the words, and a slash that is attached to a word stays a
    // part of it. None of the three # entries yields a picture or a word, but each leaves one # in
    // the warnings, which is what gets counted below.
    area.SetText("^one  two/ #7 #x # @three");
    const std::string warnings = log.Take();
    EXPECT_EQ(words("Line0"), "one two/ three ");
    // The second line of the former text is gone at once, without a frame in between.
    EXPECT_EQ(self.Child("Line-1"), nullptr);
    EXPECT_EQ(area.GetFlowTextHeight(), 2 * area.m_LineHeight);
    EXPECT_EQ(std::count(warnings.begin(), warnings.end(), '#'), 3) << warnings;
    EXPECT_FALSE(self.Child("Star")->IsActive()); // the text doesn't contain this picture
    const auto& line = self.Child("Line0")->Children();
    // The first word starts at the indentation, which is four blanks wide, so the width of a blank
    // can be derived from it instead of depending on the font.
    const float indentation = line[0]->LocalPosition().x, blank = indentation / 4;
    EXPECT_GT(blank, 1);
    // The text has two blanks between "one" and "two/", and unlike in a plain line break both are
    // kept as distance: the second word starts one word width and two blanks after the first.
    EXPECT_NEAR(line[1]->LocalPosition().x - indentation,
                line[0]->FindComponent<Renderer>()->WorldBounds().Size().x + 2 * blank, 0.1f);

    // Too long for one line, so both lines have to exist for the loop below.
    area.SetText("a very long line that does not fit into its box in one go");
    for (const char* name : {"Line0", "Line-1"})
        for (const SceneObject* word : self.Child(name)->Children()) {
            // These bounds are in world coordinates, so the limit of 230 is counted from the
            // position of the area, with 0.1 for rounding.
            const Bounds bounds = word->FindComponent<Renderer>()->WorldBounds();
            EXPECT_LE(bounds.Max.x, self.Position().x + 230.1f);
        }
}

// --- Drawn texts

// A picture of 400 x 300 pixels, one per world unit, centred on 0, 0.
class RenderedTextTest : public testing::Test {
protected:
    // An orthographic size is half the visible height, so 150 shows 300 units on 300 pixels. The
    // camera stands at -100 in order to have the objects at depth 0 in front of it.
    RenderedTextTest() {
        Window::Open({.Width = 400, .Height = 300, .IsVisible = false});
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -100});
        camera.AddComponent<Camera>().SetSize(150);
    }
    // Takes the objects as JSON, separated by commas but without the surrounding brackets. Other
    // files that the page refers to must be written before this call, because the scene is loaded
    // immediately.
    void Load(const std::string& objects) {
        m_Files.Write("scenes/Page.json", R"({"objects": [)" + objects + "]}");
        Scenes::Load("Page");
    }
    // The bounds of the pixels in which that colour channel is strong.
    Bounds Ink(uint8_t Color32::* channel) {
        // Draws a frame first, so that the captured picture contains whatever a test has just
        // changed.
        m_Runtime.Frame();
        const Picture seen = Drawing::Capture();
        // Stays empty until a pixel is found. Pixels are entered by their centres, so column 0 is
        // -199.5 and column 399 is 199.5, and a bar of 4 pixels measures 3 from its first to its
        // last centre.
        Bounds ink;
        for (int x = 0; x < 400; ++x)
            for (int y = 0; y < 300; ++y)
                if (seen.At(x, y).*channel > 100) ink.Add(Vector3(x - 200 + 0.5f, y - 150 + 0.5f, 0));
        return ink;
    }

    // Must be declared before the runtime, whose initializer already asks for this folder.
    TemporaryContent m_Files;
    Runtime m_Runtime{{.Content = {m_Files.Folder(), "build/content"}}}; // fonts, and no start-up screen
};

// Letters are green and the line is red, so the two can be measured separately in the same
// picture.
TEST_F(RenderedTextTest, ATextCanBeUnderlined) {
    Load(R"({"name": "Link", "position": [-20, 30], "components": [
        {"type": "TextMesh", "m_CharacterSize": 10, "m_Anchor": "MIDDLE_CENTER", "m_Color": "#00FF00"},
        {"type": "UnderlineText", "m_LineColor": "#FF0000", "m_SpaceBetweenLineAndText": 5, "m_LineWidth": 4}]})");
    auto& text = *Scenes::FindFirst<TextMesh>();
    auto& view = text.Owner().AddComponent<DataInfoTextView>();
    view.m_TextMesh = &text;
    // The line has to follow the text: as wide as the text's box, 5 units below it, and not
    // touching the letters. The object's position of -20, 30 is added because the box is local.
    const auto check = [&](const char* words) {
        const Bounds letters = Ink(&Color32::g), line = Ink(&Color32::r);
        EXPECT_EQ(text.Text(), words);
        const Bounds box = text.LocalBounds();
        EXPECT_NEAR(line.Min.x, -20 + box.Min.x, 1.5) << words;
        EXPECT_NEAR(line.Max.x, -20 + box.Max.x, 1.5) << words;
        EXPECT_NEAR(line.Center().y, 30 + box.Min.y - 5, 1) << words;
        // A line width of 4 covers four rows, whose outer centres are 3 apart.
        EXPECT_NEAR(line.Size().y, 3, 1) << words;
        EXPECT_GT(letters.Min.y, line.Max.y) << words;
        EXPECT_NEAR(letters.Center().x, line.Center().x, 3) << words;
    };
    // Views accept whole numbers, texts and fractions. The widths go from short to long to short,
    // so a line that kept an earlier length would be noticed, and 0.1 must appear without further
    // digits.
    view.UpdateView(7);
    check("7");
    view.UpdateView("good night");
    check("good night");
    view.UpdateView(0.1f);
    check("0.1");
}

// Only what lies between the heights of the objects Top and Bottom, -20 and -60, may be drawn.
// This concerns words and pictures alike, although they use different shaders.
TEST_F(RenderedTextTest, ATextAreaIsClippedAboveAndBelow) {
    m_Files.Write("resources/Word.json", R"({"name": "Word", "components": [
        {"type": "TextMesh", "m_CharacterSize": 6, "m_Anchor": "MIDDLE_LEFT"}]})");
    // Slashes that stand alone separate the lines, which are 40 apart at the heights 0, -40 and
    // -80. The first is therefore cut away entirely, the middle one lies inside the visible strip,
    // and #0 puts the first entry of m_TextObjects into the last one.
    Load(
        R"({"name": "Top", "id": "top", "position": [0, -20]}, {"name": "Bottom", "id": "bottom", "position": [0, -60]},
        {"name": "Credits", "position": [150, 0], "components": [{"type": "BoxCollider", "m_Size": [300, 40, 1]},
            {"type": "TextArea", "defaultText": "first / in the middle / #0", "m_LineHeight": 40, "m_LetterColor": "#00FF00",
             "m_NormalTextPrefab": "Word", "m_TextBounds": ".",
             "m_AlignCenter": true, "m_ClippingShaderTop": "top", "m_ClippingShaderBottom": "bottom",
             "m_ClippingTextMeshShader": "Plumo Studios/Clipped Height 3D Text Shader",
             "m_ClippingImageShader": "Plumo Studios/Clip Height Alpha", "m_TextObjects": ["./Star"]}],
         "children": [{"name": "Star", "components": [{"type": "MeshRenderer", "m_Mesh": "Quad 100x60", "m_Material": "Sprite", "color": "#FF0000"}]}]})");
    const Bounds letters = Ink(&Color32::g), star = Ink(&Color32::r);
    EXPECT_NEAR(letters.Center().x, 0, 3); // where its lines begin
    EXPECT_GT(letters.Size().x, 100);
    EXPECT_LT(letters.Max.y, -20);
    EXPECT_GT(letters.Min.y, -60);
    EXPECT_NEAR(star.Center().x, 0, 1);
    // The picture is 60 high and centred at -80, so its top is at -50 and its lower part is cut at
    // -60. The outermost pixel centres in between are -50.5 and -59.5.
    EXPECT_NEAR(star.Max.y, -50.5, 1);
    EXPECT_NEAR(star.Min.y, -59.5, 1);
}

// --- The screen

class ScreenTest : public TextTest {
protected:
    ScreenTest() {
        SceneObject& camera = SceneObject::Create("Camera");
        camera.AddComponent<Camera>().SetLayers({Layers::GUI});
    }
    // The device profile is shared by the whole program, so a safe area set in one test would
    // otherwise still apply in the next.
    ~ScreenTest() override { Device::Edit() = DeviceProfile(); }
    // Puts an object with a single component into a scene of its own, loads it and returns the
    // object. The position is the one the component finds when it starts.
    SceneObject& Load(const std::string& component, Vector2 position) {
        // Counts on through all tests, so a name is never used twice and FindObject can't return
        // the object of an earlier case.
        static int count = 0;
        const std::string name = "fit" + std::to_string(++count);
        m_Files.Write("scenes/" + name + ".json", R"({"objects": [{"name": ")" + name +
                                                      R"(", "position": [)" + std::to_string(position.x) +
                                                      ", " + std::to_string(position.y) +
                                                      R"(], "components": [)" + component + "]}]}");
        Resources::SetFolders({m_Files.Folder()});
        Scenes::Load(name);
        return *Scenes::FindObject(name);
    }

private:
    TemporaryContent m_Files;
};

TEST_F(ScreenTest, ComponentsAdaptToTheScreenSize) {
    // By default a position grows with the width: 300 * 1366 / 1024 = 400.2. An absolute one keeps
    // its distance from the edge: -300 - (1366 - 1024) / 2 = -471. ScaleToResolution compares 16:9
    // with 4:3, which gives 1.3333. 1366 / 768 counts as 16:9, but 1707 / 768 = 2.22 doesn't, so
    // its scale stays 1. The diagonal of 1024 x 768 is 1280 pixels, at 132 an inch 9.7 inches: not
    // below 7, but below 10, hence 0.9.
    const struct {
        int Width, Height;
        const char* Component;
        Vector2 From, To;
        float Scale = 1;
    } cases[] = {
        {1366, 768, R"({"type": "RepositionToResizeCam"})", {300, 100}, {400.2f, 100}},
        {1366,
         768,
         R"({"type": "RepositionToResizeCam", "m_UseAbsolutePosition": true})",
         {-300, 100},
         {-471, 100}},
        {1366,
         768,
         R"({"type": "RepositionToResizeCam", "m_RepositionAxis": "Y_ONLY"})",
         {300, 100},
         {300, 100}},
        {1920, 1080, R"({"type": "ScaleToResolution", "m_Anchor": "LEFT"})", {0, 0}, {128, 0}, 1.33333f},
        {1024, 768, R"({"type": "ScaleToResolution", "m_Anchor": "LEFT"})", {0, 0}, {0, 0}, 1},
        {1366,
         768,
         R"({"type": "ScaleToScreenRatio", "m_RatioType": "RATIO_16_9", "m_ScaleX": 3, "m_ScaleY": 3})",
         {},
         {},
         3},
        {1707,
         768,
         R"({"type": "ScaleToScreenRatio", "m_RatioType": "RATIO_16_9", "m_ScaleX": 3, "m_ScaleY": 3})",
         {},
         {},
         1},
        // 132 dots an inch: 9.7 inches, and 14.2
        {1024,
         768,
         R"({"type": "ScaleByDeviceScreenSize", "m_ScreenSizeData": [{"m_ScreenSizeLowerThan": 7, "m_ScaleRatio": 0.8},
            {"m_ScreenSizeLowerThan": 10, "m_ScaleRatio": 0.9}]})",
         {},
         {},
         0.9f},
        {1024,
         768,
         R"({"type": "ScaleToDevice", "m_ScaleRatio": 2, "m_DeviceTypes": ["iPhone4", "Android"]})",
         {},
         {},
         2},
        {1707,
         768,
         R"({"type": "ScaleToScreenSize", "m_ScreenSizeData": [{"m_ScreenSizeLowerThanKey": "10.5", "m_ScaleRatio": 0.5}]})",
         {},
         {},
         1},
    };
    for (const auto& c : cases) {
        // The size has to be set before the object is loaded, so that the component starts on the
        // screen of its case.
        Screen::Resize(c.Width, c.Height);
        HardwareManager::Instance().Clear(); // it measures the screen only once
        const SceneObject& object = Load(c.Component, c.From);
        m_Runtime.Frame();
        EXPECT_LT(glm::distance(Vector2(object.LocalPosition()), c.To), 0.1f)
            << c.Component << object.LocalPosition().x << " " << object.LocalPosition().y;
        EXPECT_NEAR(object.LocalScale().x, c.Scale, 0.001f) << c.Component;
    }
}

TEST_F(ScreenTest, CornersFollowTheWindowAndTheSafeArea) {
    SceneObject& corner =
        Load(R"({"type": "RepositionToResizeCam", "m_UseAbsolutePosition": true, "m_RespectSafeArea": true})",
             {400, 300});
    // Going back to 1366 must give the same place as the first time, so the shift has to be
    // computed from the original position and must not add up. The half is a whole-number
    // division, 341 instead of 341.5 for 1707, which the tolerance of 0.6 covers.
    for (const int width : {1366, 1707, 1366}) {
        Screen::Resize(width, 768);
        m_Runtime.Frame();
        EXPECT_NEAR(corner.LocalPosition().x, 400 + (width - 1024) / 2, 0.6f);
    }
    Screen::Resize(1024, 768); // after the frame's updates, like the cameras' event
    // No frame runs between this call and the check, so the event alone must move the corner.
    CameraManager::OnOrthograpicCameraSizeChanged();
    EXPECT_NEAR(corner.LocalPosition().x, 400, 0.6f);
    Screen::Resize(1366, 768);
    Device::Edit().SafeArea = {100, 0, 1266,
                               768}; // a notch on the left; the right side stays as far from the edge
    m_Runtime.Frame();
    // 400 + 171 - 100 = 471: the inset of the left side is also kept on the right.
    EXPECT_NEAR(corner.LocalPosition().x, 400 + (1366 - 1024) / 2 - 100, 0.6f);
}

// --- Colours

static std::string Hex(const Color& color) { return ColorExtensions::ToHex(color); }

TEST(Colors, Shades) {
    using namespace ColorExtensions;
    const Color white{1, 1, 1, 1}, black{0, 0, 0, 1}, red{1, 0, 0, 1}, grey{0.5f, 0.5f, 0.5f, 1};
    // Hex digits are cut off, not rounded: 127.5 becomes 7F. The variants for Color32 below round
    // it up to 128 and leave the alpha of 9 alone.
    EXPECT_EQ(Hex(Darken(white, 0.5f)), "7F7F7F");
    EXPECT_EQ(Hex(Lighten(black, 0.5f)), "7F7F7F");
    EXPECT_EQ(Darken(Color32{255, 255, 255, 9}, 0.5f), (Color32{128, 128, 128, 9}));
    EXPECT_EQ(Lighten(Color32{0, 0, 0, 9}, 0.5f), (Color32{128, 128, 128, 9}));
    EXPECT_EQ(Hex(Desaturate(red, 1)), "7F7F7F");
    // Grey has no hue of its own. It counts as hue 0, so full saturation turns it red.
    EXPECT_EQ(Hex(Saturate(grey, 1)), "FF0000");
    // The channels are weighted, with 0.71 for green, and alpha passes through unchanged.
    EXPECT_NEAR(ToLuminosity({0, 1, 0, 0.3f}).r, 0.71f, 1e-6f);
    EXPECT_EQ(ToLuminosity({0, 1, 0, 0.3f}).a, 0.3f);
    EXPECT_EQ(Hex(HSLColor(240, 1, 0.5f)), "0000FF");
    EXPECT_EQ(HSLColor(Color{0, 0, 1, 1}).h(), 240);
    EXPECT_EQ(Hex({0.02f, 1, 0.5f, 1}), "05FF7F");
    EXPECT_EQ(Hex(FromHex("05FF7F")), "05FF7F");
    // Six characters with a wrong digit throw, but a wrong length, as in FFF below, only logs an
    // error and returns a colour with alpha 0.
    EXPECT_THROW(FromHex("05FG7F"), FormatError);
    EXPECT_EQ(Parse("RGBA(0.1, 0.2, 0.3, 0.4)"), (Color{0.1f, 0.2f, 0.3f, 0.4f}));

    LogCapture log;
    // Three numbers instead of four, or a word instead of a number, give white and a warning, so
    // the caller can go on.
    EXPECT_EQ(Parse("RGB(1, 1, 1)"), white);
    EXPECT_EQ(Parse("RGBA(1, red, 1, 1)"), white);
    EXPECT_EQ(FromHex("FFF").a, 0);
    EXPECT_EQ(log.Take(), "warning: Invalid color from parsing: RGB(1, 1, 1) returning white instead.\n"
                          "warning: Invalid color from parsing: RGBA(1, red, 1, 1) returning white instead.\n"
                          "error: ColorExtensions FromHex: string passed in is not 6 characters long!\n");
}

// Hues lie on a circle, so a plain mean would be wrong across 0: for 10 and 350 it would give 180,
// but the middle of the shorter way is 0.
TEST(Colors, AveragesUseTheShorterHueArc) {
    const auto hue = [](float a, float b) {
        return HSLUtility::Average(HSLColor(a, 1, 0.5f), HSLColor(b, 1, 0.5f), 0.5f).h();
    };
    EXPECT_EQ(hue(10, 350), 0);
    EXPECT_EQ(hue(0, 340), 350);
    // Exactly opposite hues have two equally short ways, and the result is the one through 180.
    EXPECT_EQ(hue(90, 270), 180);
    const float mean = HSLUtility::Average({HSLColor(350, 1, 1), HSLColor(10, 1, 1)}).h();
    // The mean may come out slightly above 0 or slightly below 360, and both are equally close to
    // the right hue.
    EXPECT_LT(std::min(mean, 360 - mean), 0.01f);
    // Without any colours the average is white.
    EXPECT_EQ(HSLUtility::AverageColor(std::vector<Color>()), (Color{1, 1, 1, 1}));
    const Color yellow{1, 1, 0, 1}, red{1, 0, 0, 1};
    // Yellow has hue 60 and red 0, so the middle is 30, an orange. Two colours and a list of two
    // must agree.
    EXPECT_EQ(Hex(HSLUtility::AverageColor(yellow, red, 0.5f)), "FF7F00");
    EXPECT_EQ(Hex(HSLUtility::AverageColor({yellow, red})), "FF7F00");
}
