// Sprites of a small atlas: red, green, blue and white, darker at higher resolutions, so that a pixel shows which sprite was
// drawn at which resolution. "blue" is missing at 2x.
#include "core/time/pause_manager.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "presentation/animation/cycle_animation.h"
#include "presentation/sprites/color_ramp.h"
#include "presentation/sprites/plumo_animated_sprite.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

namespace {

// The order matters: an index here is the sprite id, the cell in the picture and, in the clips
// further down, the frame number. The atlas text in the constructor repeats the names in the same
// order.
constexpr const char* NAMES[] = {"red", "green", "blue", "white"};
// 240 divides evenly by every scale in use and gives 240, 120 and 60, far enough apart for Look()
// to tell the resolutions from each other.
constexpr Color32 COLORS[] = {{240, 0, 0}, {0, 240, 0}, {0, 0, 240}, {240, 240, 240}};

// Writes the atlas to a temporary folder, loads it as content and opens a hidden window with a
// camera on the origin. Tests create sprites there with Make() and read the drawn pixel back with
// Look(), so they check the whole way from file to screen.
class SpriteTest : public testing::Test {
protected:
    SpriteTest() {
        std::string atlas = R"({"type": "PlumoSpriteAtlasData", "m_AtlasName": "Paints",
            "m_Sprites": ["red", "green", "blue", "white"], "m_Resolutions": [)";
        // Scale 1 has to stay last, because the text added for it closes the resolution list and
        // the atlas. The order also sets the resolution indices: 0 is 4x, 1 is 2x and 2 is 1x.
        for (const int scale : {4, 2, 1}) {
            // A cell has 8, 16 or 32 pixels a side, while the vertices below stay the same, so a
            // sprite has the same size in the world at each resolution.
            const int side = 8 * scale;
            Picture picture(4 * side, side);
            std::string keys, values;
            for (int i = 0; i < 4; ++i) {
                for (int x = i * side; x < (i + 1) * side; ++x)
                    for (int y = 0; y < side; ++y) picture.Edit(x, y) = Dark(COLORS[i], scale);
                // Blue is still painted into the 2x picture but gets neither key nor value there.
                // Both lists have to skip it together, since an atlas with unequal counts is
                // rejected.
                if (scale == 2 && i == 2) continue;
                // Each sprite takes a quarter of the width: green, with i = 1, runs from 0.25 to
                // 0.5. The full height is used, so v goes from 0 to 1.
                const std::string left = std::to_string(i * 0.25), right = std::to_string(i * 0.25 + 0.25);
                keys += (keys.empty() ? "\"" : ", \"") + std::string(NAMES[i]) + "\"";
                values += (values.empty() ? "" : ", ") + std::string(R"({"name": ")") + NAMES[i] +
                          R"(", "vertices": [[-10, 10], [10, 10], [-10, -10], [10, -10]], "uvs": [[)" + left +
                          ", 1], [" + right + ", 1], [" + left + ", 0], [" + right +
                          R"(, 0]], "material": "Atlases/Paints@)" + std::to_string(scale) + R"(x"})";
            }
            const std::string file = "resources/Atlases/Paints@" + std::to_string(scale) + "x.png";
            m_Files.Write(file, ""); // creates the folder
            picture.Save(m_Files.Folder() + "/" + file);
            atlas += R"({"m_Scale": )" + std::to_string(scale) + R"(, "m_SpriteDataList": {"m_Keys": [)" +
                     keys + R"(], "m_Values": [)" + values + "]}}" + (scale > 1 ? "," : "]}");
        }
        m_Files.Write("resources/Atlases/Paints.json", atlas);
        // The files must be written and the folder set before the atlas is loaded by its resource
        // path below.
        Resources::SetFolders({m_Files.Folder()});
        // With 100 by 100 pixels the middle is at (50, 50), the pixel that Look() reads.
        Window::Open({.Width = 100, .Height = 100, .IsVisible = false});
        SceneObject& camera = SceneObject::Create("Camera");
        // New sprites stand at the origin with corners at -10 and 10, so the camera has them in
        // the middle of its view.
        camera.SetPosition({0, 0, -100});
        camera.AddComponent<Camera>().SetSize(50);
        m_Atlas = Resources::LoadAsset<PlumoSpriteAtlasData>("Atlases/Paints");
    }
    // The body runs before the members are destroyed, so the runtime still exists here. The reset
    // keeps the density set by one test from choosing the resolution in the next.
    ~SpriteTest() override { Device::Edit().Dpi = 0; }
    // Divides each channel by the scale and keeps the result opaque: red at 2x is (120, 0, 0).
    static Color32 Dark(Color32 c, int scale) {
        return {uint8_t(c.r / scale), uint8_t(c.g / scale), uint8_t(c.b / scale), 255};
    }

    // The sprite and resolution in the middle of the screen, such as "green@2".
    static std::string Look() {
        // Captures what is drawn at the moment of the call, so a test can look again after each
        // change without running a frame.
        const Color32 seen = Drawing::Capture().At(50, 50);
        for (int i = 0; i < 4; ++i)
            for (const int scale : {1, 2, 4}) {
                // A colour match cannot tell darkness from transparency: blue of 240 at half alpha
                // over black gives 120 and is reported as "blue@2". Tests with alpha therefore
                // read the channel themselves or expect that name.
                const Color32 wanted = Dark(COLORS[i], scale);
                // Allows for rounding in blending and sampling. The wanted values differ by at
                // least 60 in some channel, so a tolerance of 2 cannot match two of them.
                const auto near = [](int a, int b) { return std::abs(a - b) <= 2; };
                if (near(seen.r, wanted.r) && near(seen.g, wanted.g) && near(seen.b, wanted.b))
                    return std::string(NAMES[i]) + "@" + std::to_string(scale);
            }
        // No sprite matches, so the raw channels are returned, such as "0 0 0" for an empty
        // screen, and a failed comparison shows what was there.
        return std::to_string(seen.r) + " " + std::to_string(seen.g) + " " + std::to_string(seen.b);
    }
    // The new sprite shows the first one of the atlas, red, until a test switches it. A sprite
    // made later is drawn over the earlier ones.
    template <class T = PlumoSprite> T& Make() {
        T& sprite = SceneObject::Create("Sprite").AddComponent<T>();
        sprite.SetAtlasData(m_Atlas);
        return sprite;
    }

    // Declared before the runtime, hence destroyed after it: the content folder outlives the
    // engine that reads from it.
    TemporaryContent m_Files;
    Runtime m_Runtime;
    PlumoSpriteAtlasData* m_Atlas = nullptr;
};

TEST_F(SpriteTest, TheResolutionSuitsTheScreen) {
    ASSERT_TRUE(m_Atlas);
    PlumoSprite& sprite = Make();
    // Green shows the plain choice by density. Blue shows the replacement for a missing sprite: at
    // 396 it comes from 1x, although green is already at 2x at 300, and at 660 it comes from 4x.
    const struct {
        float Dpi;
        const char *Sprite, *Seen;
    } cases[] = {{100, "green", "green@1"},
                 {300, "green", "green@2"},
                 {600, "green", "green@4"},
                 {396, "blue", "blue@1"},
                 {660, "blue", "blue@4"}};
    for (const auto& c : cases) {
        Device::Edit().Dpi = c.Dpi;
        // Going through red makes every case a real change of sprite, also where two cases in a
        // row name the same one.
        sprite.SwitchSprite("red");
        sprite.SwitchSprite(c.Sprite);
        EXPECT_EQ(Look(), c.Seen) << c.Dpi;
    }
    // The density is still 660 from the last case, which gave 4x, so the scale of 1 expected next
    // comes from the model.
    Device::Edit().Model = "iPhone4,1";
    EXPECT_EQ(PlumoSprite::ScreenScale(), 1);
    PlumoSprite::SetScreenScale(2);
    PlumoSprite::SetScreenScale(0); // changes nothing
    sprite.SwitchSprite("white");
    EXPECT_EQ(Look(), "white@2");
    // The resolutions were written as 4, 2, 1, so index 1 is the 2x one.
    EXPECT_EQ(m_Atlas->GetCurrentResolutionIndex(), 1);
}

TEST(SpriteDictionary, IsWrittenAsWellAsRead) {
    AtlasDataResolution resolution;
    DictionaryStringSpriteData& sprites = resolution.m_SpriteDataList;
    sprites.Add("moon", {.name = "a"});
    // Indexing a missing key adds it, and indexing an existing one returns the stored value, so
    // "moon" becomes "ac" on the next line instead of starting anew.
    sprites["star"].name = "b";
    sprites["moon"].name += "c";
    EXPECT_EQ(sprites.Keys(), (std::vector<std::string>{"moon", "star"}));
    // Keys and values run in parallel: "ac" of moon, then "b" of star at position 1.
    EXPECT_EQ(sprites.Find("moon")->name + sprites.Values()[1].name, "acb");
    // Unlike indexing, Add refuses a key that is already there.
    EXPECT_THROW(sprites.Add("star", {}), ArgumentError);
    resolution.ClearData();
    EXPECT_FALSE(sprites.Find("moon") || !sprites.Keys().empty());
}

TEST_F(SpriteTest, SpritesFollowANewSize) {
    PlumoSprite& sprite = Make();
    EXPECT_EQ(Look(), "red@1");
    // The sprite changes its resolution without another call to it. The material is compared
    // rather than the pixel, because (50, 50) is no longer the middle of a 1920 by 1440 screen.
    Screen::Resize(1920, 1440);
    EXPECT_EQ(sprite.MeshRenderer().SharedMaterial(), Material::LoadResource("Atlases/Paints@2x"));
}

TEST_F(SpriteTest, NamesIdsAndColours) {
    PlumoSprite& sprite = Make();
    sprite.SetSpriteId(3);
    EXPECT_EQ(sprite.CurrentSprite(), "white");
    // One past the last id is ignored and leaves 3 in place, whereas a negative id throws.
    sprite.SetSpriteId(4);
    EXPECT_EQ(sprite.SpriteId(), 3);
    EXPECT_THROW(sprite.SetSpriteId(-1), ArgumentOutOfRange);
    sprite.SwitchSprite("purple"); // unknown: the first
    EXPECT_EQ(sprite.CurrentSprite(), "red");

    sprite.SwitchSprite("white");
    // The colour multiplies the picture: white (240, 240, 240) times (0, 1, 0) gives (0, 240, 0),
    // the same as the green sprite at 1x.
    sprite.SetColor({0, 1, 0, 1});
    EXPECT_EQ(Look(), "green@1");
    sprite.SetColor({1, 0, 0, 0.5f});
    EXPECT_EQ(sprite.Alpha(), 0.5f);
    // 240 times an alpha of 0.5 over the black background.
    EXPECT_EQ(Drawing::Capture().At(50, 50).r, 120);
    sprite.SetAlpha(1);
    EXPECT_EQ(sprite.color(), (Color{1, 0, 0, 1}));
}

TEST_F(SpriteTest, ShortFormsInContentFiles) {
    // The prefab names atlas and sprite in one string. The copy below overrides the sprite and the
    // alpha but names no atlas, so it must keep the one from the prefab.
    m_Files.Write("resources/Prefabs/Dot.json", R"({ "name": "Dot", "sprite": "Paints/green" })");
    m_Files.Write("scenes/Dots.json", R"({ "objects": [
        { "name": "Copy", "template": "Prefabs/Dot", "sprite": { "sprite": "white", "m_Alpha": 0.5 } },
        { "name": "Blinking", "frames": "Paints/blue" },
        { "name": "Clips", "frames": [{ "m_ClipName": "back", "m_ClipFrames": [
            "Paints/red3-1", "Paints/white", { "m_SpriteName": "red", "m_TriggerEvent": true }] }] } ] })");
    Scene& scene = Scenes::Load("Dots");
    const auto& copy = *scene.Roots()[0]->FindComponent<PlumoSprite>();
    EXPECT_EQ(copy.CurrentSprite(), "white");
    EXPECT_EQ(copy.AtlasData(), m_Atlas);
    EXPECT_EQ(copy.Alpha(), 0.5f);
    // Nobody calls Play on the blinking sprite; it has to be playing by itself after one frame.
    m_Runtime.Frame();
    const auto& blinking = *scene.Roots()[1]->FindComponent<PlumoAnimatedSprite>();
    EXPECT_TRUE(blinking.IsPlaying());
    EXPECT_EQ(blinking.CurrentSprite(), "blue");
    const auto* clips = scene.Roots()[2]->FindComponent<PlumoAnimatedSprite>()->AnimationData();
    std::string names;
    for (const auto& frame : clips->AnimationClips().at(0).m_ClipFrames) names += frame.m_SpriteName + " ";
    // "red3-1" is a range counted downwards and becomes three frames. The atlas has no such
    // sprites, which does not matter here since the names are only read.
    EXPECT_EQ(names, "red3 red2 red1 white red ");
}

TEST_F(SpriteTest, AnEffectStaysWhenThePictureChanges) {
    PlumoSprite& sprite = Make();
    MeshRenderer& renderer = sprite.MeshRenderer();
    renderer.SetAlpha(0.5f); // a fade: the renderer's own material from now on
    sprite.SwitchSprite("green");
    EXPECT_EQ(renderer.GetAlpha(), 0.5f);
    // Reads the channel because half-transparent green, 240 * 0.5 = 120, would look like
    // "green@2".
    EXPECT_EQ(Drawing::Capture().At(50, 50).g, 120);
    PlumoSprite::SetScreenScale(4);
    sprite.SwitchSprite("white");
    EXPECT_EQ(renderer.GetAlpha(), 0.5f);
    // White at 4x is 60, and the fade halves it to 30. Without the kept fade it would be 60, and
    // without the new resolution 120.
    EXPECT_EQ(Drawing::Capture().At(50, 50).g, 30);
}

TEST_F(SpriteTest, CopiesAndInactiveOnesHaveTheirOwnPictures) {
    PlumoSprite& sprite = Make();
    sprite.SwitchSprite("green");
    // Black makes the original visible as "0 0 0" if it were on top, or if the copy took over its
    // colour in spite of being set to white.
    sprite.SetColor({0, 0, 0, 1});
    auto& copy = *Instantiate(sprite.Owner()).FindComponent<PlumoSprite>();
    copy.SetColor({1, 1, 1, 1});
    EXPECT_NE(copy.MeshRenderer().SharedMesh(), sprite.MeshRenderer().SharedMesh());
    EXPECT_EQ(Look(), "green@1"); // the copy is newer, so on top

    // A copy of an inactive object is inactive too, yet its mesh must be there: corners at -10 and
    // 10 give a size of 20 by 20.
    sprite.Owner().SetActive(false);
    auto& hidden = *Instantiate(sprite.Owner()).FindComponent<PlumoSprite>();
    EXPECT_EQ(hidden.MeshRenderer().WorldBounds().Size(), Vector3(20, 20, 0));
}

TEST_F(SpriteTest, AnAtlasCanBeReplacedAndDestroyed) {
    std::string inks = *Resources::ReadFile(m_Files.Folder() + "/resources/Atlases/Paints.json");
    // Ends because "paper" does not contain "white". The material paths stay as they are, so both
    // atlases draw from the same pictures and "paper" shows the white cell.
    for (size_t i; (i = inks.find("white")) != inks.npos;) inks.replace(i, 5, "paper");
    m_Files.Write("resources/Atlases/Inks.json", inks);
    // Stays red underneath, which reveals when the upper sprite stops drawing, and goes on using
    // the texture while the other one unloads.
    PlumoSprite& twin = Make();
    PlumoSprite& sprite = Make(); // on top
    sprite.SwitchCollectionAndSprite(Resources::LoadAsset<PlumoSpriteAtlasData>("Atlases/Inks"), "paper");
    EXPECT_EQ(Look(), "white@1");
    sprite.SwitchCollectionAndSprite(m_Atlas, "green");
    EXPECT_EQ(Look(), "green@1");
    EXPECT_EQ(sprite.SpriteDataList().size(), 4u);

    sprite.Unload(false); // forgets the atlas
    // Without an atlas the switch has no effect: the green picture stays, and green is also what
    // returns once the atlas is set again.
    sprite.SwitchSprite("white");
    EXPECT_EQ(Look(), "green@1");
    sprite.SetAtlasData(m_Atlas);
    // Here the picture goes as well, unlike after Unload(false), so the red twin below becomes
    // visible.
    sprite.Unload(true);
    EXPECT_EQ(Look(), "red@1"); // the other sprite keeps the shared texture
    sprite.SetAtlasData(m_Atlas);
    EXPECT_EQ(Look(), "green@1");
    EXPECT_EQ(twin.MeshRenderer().SharedMaterial(), sprite.MeshRenderer().SharedMaterial());
}

TEST_F(SpriteTest, VertexColoursCanBeIgnored) {
    PlumoSprite& sprite = Make();
    sprite.SwitchSprite("white");
    sprite.SetColor({0, 1, 0, 1});
    // The colour stays set throughout; while it is ignored the plain white picture shows, and
    // using it again brings the green back.
    for (const bool isUsed : {false, true}) {
        sprite.SetUseVertexColor(isUsed);
        EXPECT_EQ(Look(), isUsed ? "green@1" : "white@1");
    }
}

TEST_F(SpriteTest, CurvesAnimateSprites) {
    // The id curve rises by 3 a second. Alpha falls from 1 to 0.5 between 0.4 and 0.45 s, and the
    // renderer curve falls slowly to 0.5 at 0.8 s and then to 0 at 1 s.
    m_Files.Write("scenes/Curves.json", R"({"objects": [{"name": "Curved", "components": [
        {"type": "PlumoAnimationCurveSprite", "m_AtlasData": "Atlases/Paints", "m_CurrentSprite": "white",
         "m_IsAnimatingSpriteId": true, "m_IsAnimatingAlpha": true, "m_IsAnimatingRenderer": true},
        {"type": "ClipPlayer", "m_Clip": {"name": "bloom", "length": 1, "curves": {
            "m_AnimationSpriteId": ["linear", [0, 0], [1, 3]], "m_Alpha": ["linear", [0.4, 1], [0.45, 0.5]],
            "m_IsRendererEnabled": ["linear", [0, 1], [0.8, 0.5], [1, 0]]}}}]}]})");
    Scenes::Load("Curves");
    // The times add up. At 0.05 s the id is 0.15, red; at 0.35 s it is 1.05, green and still
    // opaque; at 0.65 s it is 1.95, shown as blue at half alpha. At 0.85 s the renderer curve is
    // at 0.375 and nothing is drawn, while its 0.59 at 0.65 s still counted as on.
    const std::pair<double, const char*> CASES[] = {
        {0.05, "red@1"},
        {0.3, "green@1"},
        {0.3, "blue@2"},
        {0.2, "0 0 0"}}; // half-transparent blue looks like blue at 2x
    for (const auto& [seconds, seen] : CASES) {
        m_Runtime.RunFor(seconds);
        EXPECT_EQ(Look(), seen);
    }
}

TEST_F(SpriteTest, ARampRecoloursWhileItIsOn) {
    // Brightness picks the colour: white is 240 / 255 = 0.94, which lies between the two equal
    // stops at 0.9 and 1 and gives (0, 240, 0).
    m_Files.Write(
        "resources/Dusk.json",
        R"({"type": "ColorRampResource", "m_Gradient": [[0, "#FF0000"], [0.9, "#00F000"], [1, "#00F000"]]})");
    m_Files.Write("resources/Toned.material.json", R"({"shader": "Ramp"})");
    m_Files.Write("scenes/Ramp.json", R"({"objects": [{"name": "Toned", "components": [
        {"type": "PlumoSprite", "m_AtlasData": "Atlases/Paints", "m_CurrentSprite": "white"},
        {"type": "MeshRenderer", "m_Material": "Toned"},
        {"type": "DynamicColorRamp", "m_Resource": "Dusk"}]}]})");
    Scenes::Load("Ramp");
    auto& ramp =
        *Scenes::FindObject("Toned")->FindComponent<PlumoStudios::Rendering::ColorRamps::DynamicColorRamp>();
    const auto& shown = ramp.FindComponent<MeshRenderer>()->SharedMaterial();
    EXPECT_EQ(Look(), "green@1"); // the picture is light
    // The ramp works on a material of the renderer's own, so the loaded one is not changed for
    // others.
    EXPECT_NE(shown, Material::LoadResource("Toned"));
    ramp.SetEnabled(false);
    EXPECT_EQ(shown->GetTexture("_RampTex"), nullptr);
}

TEST_F(SpriteTest, AnIncompleteAtlasIsRejected) {
    m_Files.Write("resources/Atlases/Torn.json", R"({"type": "PlumoSpriteAtlasData", "m_Sprites": ["a"],
        "m_Resolutions": [{"m_SpriteDataList": {"m_Keys": ["a", "b", "c"], "m_Values": [{}, {}]}}]})");
    // The capture has to begin before the load. The message may arrive as an exception or in the
    // log, and both are gathered into one text.
    LogCapture log;
    std::string said;
    try {
        EXPECT_EQ(Resources::LoadAsset("Atlases/Torn"), nullptr);
    } catch (const std::exception& error) {
        said = error.what();
    }
    said += log.Take();
    EXPECT_NE(said.find("There are 3 keys and 2 values after deserialization"), std::string::npos) << said;
}

// --- Clips

class ClipListener : public Object {
public:
    void OnStarted(PlumoAnimatedSprite& sprite, int clip) {
        // Is not used up, unlike the two below, so every start is redirected until a test resets
        // it.
        if (m_Redirect >= 0) sprite.SetClipId(m_Redirect);
    }
    void OnEvent(PlumoAnimatedSprite& sprite, const PlumoSpriteAnimationClip&,
                 const PlumoSpriteAnimationFrame&, int frame) {
        m_Events += "!" + std::to_string(frame);
        // Play raises the event of the first frame before it returns, which leads back here. The
        // exchange has already put -1 in place by then, so the inner call does not play again.
        if (m_AtEvent >= 0) sprite.Play(std::exchange(m_AtEvent, -1));
    }
    void OnCompleted(PlumoAnimatedSprite& sprite, int clip) {
        m_Events += " end" + std::to_string(clip);
        // Used up before Play for the same reason: the next clip may complete in its turn without
        // starting another.
        if (m_Next >= 0) sprite.Play(std::exchange(m_Next, -1));
    }
    std::string m_Events;
    int m_Redirect = -1, m_Next = -1, m_AtEvent = -1;
};

// Adds a clip for each wrap mode, an animated sprite and a listener to the atlas. Each clip shows
// the four sprites in order, so the sprite id equals the frame number, and Watch() turns playing
// into a text to compare.
class AnimationTest : public SpriteTest {
protected:
    AnimationTest() {
        using enum PlumoSpriteAnimationClip::eWrapMode;
        auto& data = SceneObject::Create("Clips").AddComponent<PlumoSpriteAnimationData>();
        // The order gives the clip ids that tests pass to Play and find after "end": LOOP 0, ONCE
        // 1, PING_PONG 2, PING_PONG_ONCE 3, SINGLE 4.
        for (const auto mode : {LOOP, ONCE, PING_PONG, PING_PONG_ONCE, SINGLE}) {
            PlumoSpriteAnimationClip clip;
            clip.m_ClipName = NameOf(mode);
            clip.m_WrapMode = mode;
            clip.m_FPS = 60; // one clip frame per rendered frame
            // The last value lets every frame raise its event, so a frame that is skipped or
            // visited twice shows up in the text.
            for (const char* name : NAMES) clip.m_ClipFrames.push_back({m_Atlas, name, true});
            data.EditAnimationClips().push_back(clip);
        }
        m_Data = &data;
        m_Sprite = &Make<PlumoAnimatedSprite>();
        m_Sprite->SetAnimationData(&data);
        m_Sprite->m_AnimationStartedDelegate = {&m_Listener, &ClipListener::OnStarted};
        m_Sprite->m_AnimationEventDelegate = {&m_Listener, &ClipListener::OnEvent};
        m_Sprite->m_AnimationCompleteDelegate = {&m_Listener, &ClipListener::OnCompleted};
        m_Runtime.Frame();
    }
    // The frame shown after each step, preceded by the events: "!" and the frame, or "end" and the clip.
    std::string Watch(int frames) {
        for (int i = 0; i < frames; ++i) {
            // The id is noted before the frame runs. Events raised by Play thus stand before the
            // first number, and "3!0" means that 3 was on screen when the step to 0 came.
            m_Listener.m_Events += " " + std::to_string(m_Sprite->SpriteId());
            m_Runtime.Frame();
        }
        return std::exchange(m_Listener.m_Events, "");
    }

    ClipListener m_Listener;
    PlumoSpriteAnimationData* m_Data;
    PlumoAnimatedSprite* m_Sprite;
};

TEST_F(AnimationTest, EveryWrapModeShowsItsFramesAndRaisesEvents) {
    // The ends of a ping-pong are not repeated: 0 1 2 3 2 1 0 1. Forwards, ONCE completes a step
    // after its last frame appears, in reverse in the very step that reaches 0. A missing clip
    // completes within Play, with -1, and leaves the picture alone.
    const struct {
        const char* Clip;
        bool InReverse;
        const char* Seen;
    } cases[] = {
        {"LOOP", false, "!0 0!1 1!2 2!3 3!0 0!1 1!2 2!3 3!0"},
        {"LOOP", true, "!3 3!2 2!1 1!0 0!3 3!2 2!1 1!0 0!3"},
        {"ONCE", false, "!0 0!1 1!2 2!3 3 end1 3 3 3 3"},
        {"ONCE", true, "!3 3!2 2!1 1!0 end1 0 0 0 0 0"},
        {"PING_PONG", false, "!0 0!1 1!2 2!3 3!2 2!1 1!0 0!1 1!2"},
        {"PING_PONG", true, "!3 3!2 2!1 1!0 0!1 1!2 2!3 3!2 2!1"},
        {"PING_PONG_ONCE", false, "!0 0!1 1!2 2!3 3!2 2!1 1!0 0 end3 0"},
        {"SINGLE", false, "!0 0 end4 0 0 0 0 0 0 0"},
        {"missing", false, " end-1 0 0 0 0 0 0 0 0"},
    };
    for (const auto& c : cases) {
        // ONCE leaves its last frame on screen, and a missing clip does not change the sprite, so
        // each case starts from a known one.
        m_Sprite->SetSpriteId(0);
        m_Sprite->Play(c.Clip, c.InReverse);
        EXPECT_EQ(Watch(8), c.Seen) << c.Clip << c.InReverse;
    }
}

TEST_F(AnimationTest, SkippedFramesRaiseTheirEvents) {
    // Each step now covers three clip frames. From 0 it passes 1, 2 and 3 and shows 3, but all
    // three events come, in order, also across the end of a loop or a turn.
    Clock::SetFrameLength(3.0 / 60);
    m_Sprite->Play("LOOP");
    EXPECT_EQ(Watch(3), "!0 0!1!2!3 3!0!1!2 2!3!0!1");
    m_Sprite->Play("PING_PONG");
    EXPECT_EQ(Watch(3), "!0 0!1!2!3 3!2!1!0 0!1!2!3");
}

TEST_F(AnimationTest, ACompletedClipMayStartTheNext) {
    m_Listener.m_Next = 0;
    m_Sprite->Play("ONCE");
    // The next clip starts within the step that completes the first, so 3 is followed by 0 with no
    // step in between.
    EXPECT_EQ(Watch(6), "!0 0!1 1!2 2!3 3 end1!0 0!1 1!2");
    EXPECT_TRUE(m_Sprite->IsPlaying());
    m_Listener.m_Redirect = 4;
    m_Sprite->Play("LOOP");
    EXPECT_EQ(m_Sprite->CurrentClip()->m_ClipName, "SINGLE");
    m_Sprite->Stop();
    EXPECT_FALSE(m_Sprite->IsPlaying());
    // One "!0" in all: the LOOP that was asked for raises no event, since the redirection happens
    // at its start. Stopping also keeps " end4" from coming.
    EXPECT_EQ(Watch(2), "!0 0 0");
}

TEST_F(AnimationTest, AnEventMayPlayAnotherClip) {
    for (const int next : {0, 1}) { // with the same wrap mode, and with another
        m_Sprite->Play("LOOP");
        // Set after Play, whose own event for frame 0 would otherwise use it up.
        m_Listener.m_AtEvent = next;
        // Half of four frames is frame 2. The event of frame 1 comes on the way and starts the new
        // clip, so the old clip's event 2 must not follow.
        m_Sprite->SetRatio(0.5f);
        EXPECT_EQ(Watch(2), "!0!1!0 0!1 1!2") << next;
    }
    m_Sprite->Play("PING_PONG");
    Watch(2);
    m_Listener.m_AtEvent = 2; // from its beginning again, in a long frame that leaps over its turn
    Clock::SetFrameLength(3.0 / 60);
    // The long step would have gone on from 3 back to 2 and 1. The restart at 3 drops the rest of
    // it, and the text below shows the clip running forwards from 0 again.
    EXPECT_EQ(Watch(1), " 2!3!0");
    Clock::SetFrameLength(1.0 / 60);
    EXPECT_EQ(Watch(2), " 0!1 1!2");
}

TEST_F(AnimationTest, AClipMayBeginInItsMiddle) {
    m_Sprite->PlayFromFrame("ONCE", 2);
    EXPECT_EQ(m_Sprite->AnimationWrapMode(), PlumoSpriteAnimationClip::eWrapMode::ONCE);
    EXPECT_EQ(Watch(3), "!2 2!3 3 end1 3");
    // In reverse the start is counted from the last frame: 1 means frame 3 - 1 = 2.
    m_Sprite->PlayFromFrame(0, 1, true);
    EXPECT_EQ(Watch(3), "!2 2!1 1!0 0!3");
}

// Shows every other frame in a loop, whatever the clip's wrap mode.
class Hop final : public PlumoSpriteAnimationBehaviour {
public:
    explicit Hop(PlumoAnimatedSprite& sprite)
        : PlumoSpriteAnimationBehaviour(sprite, "HOP") {}

private:
    // The cast drops the part of a frame. With four frames, times 0, 1, 2 and 3 give 0, 2, 0 and
    // 2.
    Next GetNextFrame() override { return {2 * int(m_ClipTime) % FrameCount()}; }
};

TEST_F(AnimationTest, ACustomBehaviourCanApplyToAllClips) {
    m_Sprite->SetCustomBehaviourForAllAnimations(std::make_shared<Hop>(*m_Sprite));
    for (const char* clip : {"LOOP", "SINGLE"}) {
        m_Sprite->Play(clip);
        // The frames hopped over, 1 and 3, still raise their events. SINGLE keeps going too, which
        // shows that its wrap mode is not consulted.
        EXPECT_EQ(Watch(4), "!0 0!1!2 2!3!0 0!1!2 2!3!0") << clip;
    }
    m_Sprite->RemoveCustomBehaviour();
    // Removing the behaviour halts the clip on its current picture; the wrap mode counts again
    // from the next Play.
    EXPECT_EQ(Watch(2), " 0 0");
    m_Sprite->Play("SINGLE");
    EXPECT_EQ(Watch(2), "!0 0 end4 0");
}

TEST_F(AnimationTest, ACycleSkipsMissingClips) {
    auto& wind = SceneObject::Create("Wind").AddComponent<SpriteCycleAnimation>();
    wind.m_AnimationObj = &m_Sprite->Owner();
    // The intro and end clips are left unset. Their steps are reported as completed all the same,
    // the intro when playing begins and the end within Stop.
    wind.m_CycleClip = "LOOP";
    struct final : Object, IObserver {
        void OnNotify(ISubject*, const Value& args) override { Events += args.ToText() + " "; }
        std::string Events;
    } listener;
    wind.RegisterObserver(&listener);
    wind.Play();
    // No "!" appears although each frame of LOOP has an event: the fixture's listener does not
    // hear them while the cycle plays.
    EXPECT_EQ(Watch(5), " 0 1 2 3 0");
    EXPECT_EQ(listener.Events, "INTRO_COMPLETED EVENT_REACHED ");
    wind.Stop();
    EXPECT_EQ(listener.Events, "INTRO_COMPLETED EVENT_REACHED CYCLE_COMPLETED END_COMPLETED ");
    EXPECT_FALSE(m_Sprite->Owner().IsActive());
}

TEST_F(AnimationTest, ClipsPauseWithTheGame) {
    m_Sprite->Play("LOOP");
    Watch(2);
    PauseManager::Instance().Pause();
    EXPECT_EQ(Watch(3), " 2 2 2");
    PauseManager::Instance().Resume();
    // The clip goes on from the frame it was paused at and does not catch up on the three frames
    // that passed.
    EXPECT_EQ(Watch(1), " 2!3");
    m_Sprite->Pause();
    PauseManager::Instance().Pause();
    PauseManager::Instance().Resume();
    EXPECT_EQ(Watch(2), " 3 3"); // it was paused by the caller, not by the game
}

} // namespace
