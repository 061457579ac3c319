// Real pictures, drawn without a display and compared by their pixels. A unit of the world is a pixel here,
// and the world's origin the picture's middle.
#include "engine/graphics/camera.h"
#include "engine/graphics/draw_list.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/fade_group.h"
#include "engine/graphics/particles.h"
#include "engine/graphics/render_texture.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/text_mesh.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/objects/errors.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"

#include <gtest/gtest.h>

#include <glm/geometric.hpp>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

using namespace engine;

namespace fs = std::filesystem;

namespace {

constexpr Color RED{1, 0, 0, 1}, GREEN{0, 1, 0, 1}, BLUE{0, 0, 1, 1}, BLACK{0, 0, 0, 1};

// The limit is inclusive and applies to each channel by itself, alpha too. The default of 2
// absorbs rounding: a half may come out as 127 or 128.
bool IsNear(Color32 a, Color32 b, int distance = 2) {
    return std::abs(a.r - b.r) <= distance && std::abs(a.g - b.g) <= distance &&
           std::abs(a.b - b.b) <= distance && std::abs(a.a - b.a) <= distance;
}

// Gives each test a runtime, an invisible window and one orthographic camera. Tests add quads and
// then look at single points, and each look captures a new picture, so a change made between two
// looks is seen by the second.
class DrawingTest : public testing::Test {
protected:
    DrawingTest() {
        Resources::SetFolders({"content", "build/content"}); // fonts
        Open(200, 100);
    }

    // A void function because ASSERT_TRUE returns from where it stands, which a constructor can't
    // do. It may be called again for another window size: the camera is kept, and its size, half
    // the visible height, is adapted. With a height of 100 the size is 50, so 100 units fill 100
    // pixels.
    void Open(int width, int height) {
        ASSERT_TRUE(Window::Open({.Width = width, .Height = height, .IsVisible = false}));
        if (!m_Camera) m_Camera = &AddCamera("Camera");
        m_Camera->SetSize(float(height) / 2);
    }
    Camera& AddCamera(const char* name) {
        SceneObject& object = SceneObject::Create(name);
        // Cameras look along positive z from here, so a larger z is farther away, and things need
        // a z above -100 to be in front of the camera.
        object.SetPosition({0, 0, -100});
        return object.AddComponent<Camera>();
    }
    MeshRenderer& AddQuad(Vector3 position, Vector2 size, const Color& color) {
        SceneObject& object = SceneObject::Create("Quad");
        object.SetPosition(position);
        auto& renderer = object.AddComponent<MeshRenderer>();
        renderer.SetSharedMesh(Mesh::CreateQuad(size));
        renderer.SetSharedMaterial(Material::Create());
        renderer.SetColor(color);
        return renderer;
    }
    // The colour at a point of the world, in a new picture.
    Color32 Look(float x, float y) { return At(Drawing::Capture(), x, y); }
    // World y and picture rows grow in the same direction. In a picture of 200x100 the point (-40,
    // 10) is the pixel (60, 60); fractions are cut off by the casts.
    static Color32 At(const Picture& picture, float x, float y) {
        return picture.At(int(float(picture.Width) / 2 + x), int(float(picture.Height) / 2 + y));
    }
    // Alpha is compared as well, so an expected colour needs the alpha of the finished picture,
    // which is 1 for plain black background.
    void ExpectColor(float x, float y, const Color& expected, int distance = 2) {
        const Color32 seen = Look(x, y);
        EXPECT_TRUE(IsNear(seen, ToColor32(expected), distance))
            << "at " << x << ", " << y << ": " << int(seen.r) << " " << int(seen.g) << " " << int(seen.b);
    }

    // A member, so that it exists before the constructor's body creates the first object, and is
    // still there while the destructors of derived fixtures run.
    Runtime m_Runtime;
    Camera* m_Camera = nullptr;
};

TEST_F(DrawingTest, FarThingsAreDrawnFirstAndOldOnesBeforeNew) {
    AddQuad({0, 0, 1}, {20, 20}, RED);
    // The green quad reaches from -30 to 30 and the red one only from -10 to 10, so x = 20 shows
    // green alone and x = 0 shows which one is in front.
    AddQuad({0, 0, 5}, {60, 20}, GREEN); // farther, so behind, though it is newer
    ExpectColor(0, 0, RED);
    ExpectColor(20, 0, GREEN);

    auto& older = AddQuad({-50, 0, 0}, {20, 20}, RED);
    AddQuad({-50, 0, 0}, {20, 20}, BLUE);
    ExpectColor(-50, 0, BLUE);
    // At equal depth a higher draw order wins over age: the older quad is now drawn after the
    // newer one and covers it.
    older.SetDrawOrder(older.Owner().Id() + 100, 0);
    ExpectColor(-50, 0, RED);
}

TEST_F(DrawingTest, TransparentPixelsDontDarkenEdges) {
    AddQuad({0, 0, 1}, {200, 100}, {1, 1, 1, 1});
    auto& glass = AddQuad({0, 0, 0}, {100, 100}, {1, 0, 0, 0.5f});
    // Half of the red plus half of the white behind it: red 0.5 + 0.5 = 1, green and blue 0 + 0.5
    // = 0.5.
    ExpectColor(0, 0, {1, 0.5f, 0.5f, 1});

    // A white pixel beside a transparent black one, drawn large: no grey between them.
    Picture edge(2, 1, {0, 0, 0, 0});
    // Halfway between the two pixels a filter yields colour 0.5 and alpha 0.5. Multiplying by
    // alpha once more would give 0.5 * 0.5 + 0.5 = 0.75, a grey seam on the white wall. With
    // colours that already contain their alpha it is 0.5 + 0.5 = 1.
    edge.Edit(0, 0) = {255, 255, 255, 255};
    glass.SetColor({});
    glass.OwnMaterial()->SetMainTexture(Texture::Create(edge));
    for (const float x : {-40, -10, 0, 10, 40}) ExpectColor(x, 0, {1, 1, 1, 1});
}

TEST_F(DrawingTest, CamerasShareTheScreen) {
    auto& world = AddQuad({0, 0, -50}, {400, 400}, RED);
    auto& gui = AddQuad({-40, 0, 50}, {40, 40}, GREEN);
    gui.Owner().SetLayer(Layers::GUI);
    m_Camera->SetLayers({Layers::DEFAULT});
    // The middle half of the width: pixels 50 to 150, or -50 to 50 in the coordinates of the looks
    // below. The height stays whole, so a unit is still a pixel.
    m_Camera->SetViewport({0.25f, 0, 0.5f, 1});
    Camera& front = AddCamera("GUI");
    front.SetLayers({Layers::GUI});
    front.SetOrder(1);
    front.SetSize(50);

    ExpectColor(0, 0, RED);
    ExpectColor(-40, 0, GREEN); // farther away, but the later camera's
    ExpectColor(-65, 0, BLACK); // outside the first one's viewport
    ExpectColor(60, 40, BLACK);
    // Now the GUI camera comes first, and the red quad of the other one is drawn over its green.
    front.SetOrder(-1);
    ExpectColor(-40, 0, RED);
    world.SetEnabled(false);
    // The clear colour fills only the camera's own viewport: (0, 40) is inside and turns blue,
    // (60, 40) is pixel 160 and stays black.
    m_Camera->SetClearMode(eClear::COLOR);
    m_Camera->SetClearColor(BLUE);
    ExpectColor(0, 40, BLUE);
    ExpectColor(60, 40, BLACK);
}

// Moves, turns and squeezes the camera into half of the window at once, so that a conversion that
// forgets one of these misses the small quad. Both projections must agree with what is drawn, and
// the way back must lead to the same world point.
TEST_F(DrawingTest, ScreenPointsAreWhereThingsAreDrawn) {
    m_Camera->Owner().SetPosition({30, -20, -100});
    m_Camera->Owner().SetAngles({0, 0, 90});
    m_Camera->SetViewport({0.5f, 0, 0.5f, 1});
    for (const bool isOrthographic : {true, false}) {
        m_Camera->SetOrthographic(isOrthographic);
        auto& quad = AddQuad({50, 10, 5}, {8, 8}, RED);
        const Vector3 screen = m_Camera->WorldToScreen({50, 10, 5});
        // The z of a screen point is the depth in front of the camera: 5 - (-100) = 105.
        // ScreenToWorld needs it to find the way back.
        EXPECT_NEAR(screen.z, 105, 1e-3);
        EXPECT_TRUE(IsNear(Drawing::Capture().At(int(screen.x), int(screen.y)), ToColor32(RED)))
            << screen.x << " " << screen.y;
        EXPECT_LT(glm::distance(m_Camera->ScreenToWorld(screen), Vector3(50, 10, 5)), 1e-2);
        const Ray ray = m_Camera->ScreenRay(screen);
        // The camera is only turned around z, so going 105 / Direction.z along the ray advances z
        // by 105, whatever the direction's length. From the camera's plane at -100 that ends at
        // the quad's depth of 5.
        const Vector3 hit = ray.Origin + ray.Direction * (105 / ray.Direction.z);
        EXPECT_LT(glm::distance(hit, Vector3(50, 10, 5)), 1e-2);
        // Gone at once, so that the pass with the other projection sees only its own quad.
        DestroyNow(&quad.Owner());
    }
}

// --- Groups

TEST_F(DrawingTest, AFadeGroupFadesAsOnePicture) {
    AddQuad({0, 0, 10}, {200, 100}, BLUE);
    auto& back = AddQuad({0, 0, 5}, {40, 40}, GREEN); // the part that the front hides mustn't shine through
    auto& front = AddQuad({10, 0, 2}, {40, 20}, RED);
    AddQuad({0, 16, 1}, {60, 6}, BLACK); // another object in front of it
    SceneObject& figure = SceneObject::Create("Figure");
    // The black strip stays outside the group, though it is drawn in front of it: it has to keep
    // its full colour at every alpha. The figure stands at the origin, so the parts stay where
    // they are.
    for (Renderer* part : {&back, &front}) part->Owner().SetParent(&figure);
    auto& fade = figure.AddComponent<FadeGroup>();
    const auto expect = [&](const Color& overGreen, const Color& overRed) {
        const Picture seen = Drawing::Capture();
        // The back covers -20 to 20 both ways, the front -10 to 30 by -10 to 10, the strip -30 to
        // 30 by 13 to 19. So the places are: back alone, front over back, front alone, the strip
        // twice, and the wall twice.
        const struct {
            float X, Y;
            Color Expected;
        } places[] = {{-15, 0, overGreen}, {0, 0, overRed}, {25, 0, overRed}, {0, 16, BLACK},
                      {-60, 0, BLUE},      {25, 14, BLACK}, {25, -14, BLUE}};
        for (const auto& position : places) {
            const Color32 color = At(seen, position.X, position.Y);
            EXPECT_TRUE(IsNear(color, ToColor32(position.Expected)))
                << "alpha " << fade.GetAlpha() << " at " << position.X << ", " << position.Y << ": "
                << int(color.r) << " " << int(color.g) << " " << int(color.b);
        }
    };
    expect(GREEN, RED);
    // Remembered for the end of the test: at an alpha of 1 the group must need no more draw calls
    // than now.
    const int calls = Drawing::Statistics().Calls;
    fade.SetAlpha(0.5f);
    // The finished figure is mixed with the blue wall once. Fading each part by itself would let
    // green through where they overlap: (0, 0.5, 0.5) under half of red would be (0.5, 0.25, 0.25)
    // instead of HALF_RED.
    constexpr Color HALF_GREEN{0, 0.5f, 0.5f, 1}, HALF_RED{0.5f, 0, 0.5f, 1};
    expect(HALF_GREEN, HALF_RED);
    // The back now reaches from -120 to -80 and the front from -110 to -70, while the picture ends
    // at -100. What is left must still be in its right place.
    figure.SetPosition({-100, 0, 0}); // half out of view
    ExpectColor(-85, -15, HALF_GREEN);
    ExpectColor(-75, 0, HALF_RED);
    figure.SetPosition({0, 0, 0});

    // With a stencil mask on one of its parts.
    auto& shape = AddQuad({30, 0, 2}, {40, 40}, {});
    // A mask works by its shape even when its own renderer is disabled. It covers x from 10 to 50,
    // so the front is cut away at 0, where the back appears, and stays at 25.
    shape.SetEnabled(false);
    front.SetStencilMask(&shape);
    ExpectColor(0, 0, HALF_GREEN);
    ExpectColor(25, 0, HALF_RED);
    front.SetStencilMask(nullptr);

    // With another fade group inside.
    auto& inner = front.Owner().AddComponent<FadeGroup>();
    // The alphas multiply: at 25 the red counts 0.5 * 0.5 = 0.25 and the wall 0.75. At 0 the inner
    // group first mixes red and green to (0.5, 0.5, 0), and the outer one mixes half of that with
    // blue.
    inner.SetAlpha(0.5f);
    ExpectColor(25, 0, {0.25f, 0, 0.75f, 1});
    ExpectColor(0, 0, {0.25f, 0.25f, 0.5f, 1});
    inner.SetAlpha(1);

    // In part of the screen, and in a texture.
    m_Camera->SetViewport({0.5f, 0, 0.5f, 1});
    ExpectColor(50, 0, HALF_RED);
    ExpectColor(35, 0, HALF_GREEN);
    m_Camera->SetViewport({0, 0, 1, 1});
    m_Camera->SetTarget(RenderTexture::Create(200, 100));
    // The texture has the window's size, so its pixel (100, 50) is the world's origin, where the
    // front covers the back.
    m_Camera->Render();
    EXPECT_TRUE(IsNear(m_Camera->Target()->Pixels().At(100, 50), ToColor32(HALF_RED)));
    m_Camera->SetTarget(nullptr);

    fade.SetAlpha(0);
    expect(BLUE, BLUE);
    fade.SetAlpha(1);
    expect(GREEN, RED);
    // Back at full alpha, the figure is drawn directly again, without the extra work of a group.
    EXPECT_EQ(Drawing::Statistics().Calls, calls);
}

// --- Materials

TEST_F(DrawingTest, ThingsThatOnlyDifferInColorAreOneDrawCall) {
    const auto picture = Texture::Create(Picture(4, 4, {255, 255, 255, 255}));
    for (int i = 0; i < 20; ++i) {
        // Side by side, each at another depth, with another alpha and a material of its own. None
        // of this may split the draw call as long as the texture is the same. The first has an
        // alpha of 0 and is still counted as a renderer.
        auto& quad = AddQuad({i * 8 - 80, 0, i}, {8, 8}, {1, 1, 1, float(i) / 20});
        quad.OwnMaterial()->SetMainTexture(picture);
    }
    Drawing::Capture();
    EXPECT_EQ(Drawing::Statistics().Calls, 1);
    EXPECT_EQ(Drawing::Statistics().Renderers, 20);
    // Far things come first, so the order is 19 to 10, then this one, then 9 to 0. The other
    // texture cuts the run in two, which makes three calls.
    AddQuad({0, 0, 9.5f}, {8, 8}, RED); // between them, with another texture
    Drawing::Capture();
    EXPECT_EQ(Drawing::Statistics().Calls, 3);
}

TEST_F(DrawingTest, ARendererSharesItsMaterialUntilItsOwnIsAskedFor) {
    const auto shared = Material::Create();
    auto &first = AddQuad({-50, 0, 0}, {20, 20}, {}), &second = AddQuad({50, 0, 0}, {20, 20}, {});
    first.SetSharedMaterial(shared);
    second.SetSharedMaterial(shared);
    // A change of the shared material shows in both renderers; SetColor below gives the first one
    // a material of its own, and the second stays green.
    shared->SetMainColor(GREEN);
    ExpectColor(-50, 0, GREEN);
    first.SetColor(RED);
    ExpectColor(-50, 0, RED);
    ExpectColor(50, 0, GREEN);

    // A copy of a live object gets an own material of its own.
    SceneObject& copy = Instantiate(first.Owner());
    // Colouring the copy must not reach back to the original, although the original had its own
    // material already when it was copied.
    copy.SetPosition({0, 0, 0});
    copy.FindComponent<MeshRenderer>()->SetColor(BLUE);
    ExpectColor(0, 0, BLUE);
    ExpectColor(-50, 0, RED);
}

TEST_F(DrawingTest, Shaders) {
    // Opaque on the left, transparent on the right; used as a texture or as a mask, it hides the
    // right half of the quad.
    Picture half(2, 1, {255, 255, 255, 255});
    half.Edit(1, 0) = {255, 255, 255, 0};
    const auto left = Texture::Create(half), gray = Texture::Create(Picture(1, 1, {255, 255, 255, 255}));
    // A ramp from black to blue. The row that uses it has the default colour instead of red, and
    // expects the ramp's blue end.
    Picture strip(2, 1, {0, 0, 0, 255});
    strip.Edit(1, 0) = {0, 0, 255, 255};
    // Each row is a shader with the properties to set and the two colours to expect. The clipping
    // rows give their limits in world units, and the two limits may stand in either order: 0 and
    // -90 keep the left half both ways. Limits of 90 and 5 in height hide both points, which lie
    // at y = 0, while 9 and -9 show them.
    const struct {
        const char* Name;
        std::vector<std::pair<const char*, float>> Numbers;
        std::vector<std::pair<const char*, Color>> Colors;
        std::vector<std::pair<const char*, std::shared_ptr<Texture>>> Textures;
        Color Left, Right; // of a red quad
    } cases[] = {
        {"Sprite", {}, {}, {}, RED, RED},
        {"Unlit/Transparent", {}, {}, {{"_MainTex", left}}, RED, BLACK},
        {"Plumo Studios/Unlit Transparent", {}, {}, {}, RED, RED},
        {"Plumo Studios/Clip Width Alpha",
         {{"_PositionTop", 0}, {"_PositionBottom", -90}},
         {},
         {},
         RED,
         BLACK},
        {"Plumo Studios/Clip Width Alpha",
         {{"_PositionTop", -90}, {"_PositionBottom", 0}},
         {},
         {},
         RED,
         BLACK},
        {"Plumo Studios/Clipped Width 3D Text Shader", {{"_PositionTop", 90}}, {}, {}, BLACK, RED},
        {"Plumo Studios/Clip Height Alpha",
         {{"_PositionTop", 90}, {"_PositionBottom", 5}},
         {},
         {},
         BLACK,
         BLACK},
        {"Plumo Studios/Clipped Height 3D Text Shader",
         {{"_PositionTop", 9}, {"_PositionBottom", -9}},
         {},
         {},
         RED,
         RED},
        {"Shine", {{"_ShineLocation", 0.25f}, {"_ShineWidth", 0.2f}}, {}, {}, {1, 0.6f, 0.6f, 1}, RED},
        {"Ramp", {}, {{"_Color", {}}}, {{"_RampTex", Texture::Create(strip)}}, BLUE, BLUE},
        {"Two Colors",
         {},
         {{"_Color", {}}, {"_HighlightColor", GREEN}, {"_BaseColor", BLUE}},
         {},
         GREEN,
         GREEN},
        {"Masked", {}, {}, {{"_SrcTex", left}}, RED, BLACK},
        {"Piece", {}, {}, {{"_MainTex", left}}, RED, BLACK},
        {"Plumo Studios/Drawing Brushes/Standard", {}, {}, {}, RED, RED},
        {"Plumo Studios/Drawing Brushes/Highlighted Color",
         {},
         {{"_Color", {}}, {"_BaseColor", BLUE}, {"_HighlightColor", BLUE}, {"_OutlineColor", BLUE}},
         {},
         BLUE,
         BLUE},
        {"Plumo Studios/Drawing Brushes/Zones",
         {{"_TexWidth", 200}, {"_TexHeight", 100}, {"_CurrentZone", 1}},
         {},
         {},
         RED,
         RED},
    };
    // The looks at -26 and 26 fall on about 0.24 and 0.76 of the width. These are just outside the
    // pixel centres of a texture two pixels wide, 0.25 and 0.75, so filtering doesn't mix the two
    // halves.
    auto& quad = AddQuad({0, 0, 0}, {100, 50}, RED);
    for (const auto& one : cases) {
        const auto material = Material::Create(one.Name);
        // Set before the row's own values, so that a row with a _Color replaces the red.
        material->SetMainColor(RED);
        for (const auto& [name, value] : one.Numbers) material->SetFloat(name, value);
        for (const auto& [name, value] : one.Colors) material->SetColor(name, value);
        for (const auto& [name, value] : one.Textures) material->SetTexture(name, value);
        quad.SetSharedMaterial(material);
        SCOPED_TRACE(one.Name);
        ExpectColor(-26, 0, one.Left);
        ExpectColor(26, 0, one.Right);
    }
    EXPECT_EQ(Shader::Find("Nonsense"), nullptr);
    EXPECT_TRUE(Shader::Find("Shine")->HasProperty("_ShineWidth"));
    EXPECT_FALSE(Shader::Find("Sprite")->HasProperty("_ShineWidth"));
}

const Shader::Data FAULTY_SHADERS[] = {
    {"Misspelt", "", "color = Pictur();"},
    {"Too large", "float _Many[99999]", "color = vec4(_Many[int(v_World.x)]);"}, // compiles, but doesn't link
    {"Misspelt mask", "texture _SrcTex", "color = Pictur();"},
};

// A faulty shader must neither stop the drawing nor fill the log: it is reported by name at the
// first use, and later pictures are drawn without another word.
TEST_F(DrawingTest, ThePlainShaderReplacesOneThatDoesntCompile) {
    AddQuad({0, 0, 1}, {100, 50}, BLUE);
    auto& quad = AddQuad({0, 0, 0}, {100, 50}, RED);
    for (const Shader::Data& faulty : FAULTY_SHADERS) {
        SCOPED_TRACE(faulty.Name);
        // A shader that declares a texture of its own is not replaced: without its mask the quad
        // would show too much, so it is left out and the blue wall appears. For the others the
        // plain shader draws the quad in red.
        const Color expected = faulty.Properties.starts_with("texture") ? BLUE : RED;
        // Starts listening before the material is created, so the message is caught whether it
        // comes from creating or from drawing.
        LogCapture log;
        quad.SetSharedMaterial(Material::Create(faulty.Name));
        quad.SetColor(RED);
        ExpectColor(0, 0, expected);
        const std::string said = log.Take();
        EXPECT_NE(said.find("\"" + std::string(faulty.Name) + "\": "), said.npos) << said;
        ExpectColor(0, 0, expected);
        EXPECT_EQ(log.Take(), "") << "once is enough";
    }
}

TEST_F(DrawingTest, AMaskCoversTheMeshWhereverItsPictureIsInTheAtlas) {
    Picture atlas(4, 1, {0, 0, 0, 0});
    atlas.Edit(2, 0) = atlas.Edit(3, 0) = {255, 255, 255, 255};
    Picture half(2, 1, {255, 255, 255, 255});
    half.Edit(1, 0).a = 0;
    auto& sprite = AddQuad({0, 0, 0}, {100, 50}, {});
    // The sprite uses the right half of the atlas, the two white pixels. The mask must still run
    // from 0 to 1 over the mesh: at x = -40 the atlas coordinate is about 0.55, where the mask
    // would already be fading, while the mesh's own is about 0.1, where it is opaque.
    sprite.OwnMesh()->SetTextureCoordinates(std::vector<Vector2>{{0.5f, 0}, {0.5f, 1}, {1, 1}, {1, 0}});
    const auto page = Texture::Create(atlas);
    // Filtering would mix the transparent neighbour in the atlas into the sprite's left edge, and
    // the look at -40 would no longer be plain white.
    page->SetFiltered(false);
    sprite.SetSharedMaterial(Material::Create("Masked", page));
    sprite.OwnMaterial()->SetTexture("_SrcTex", Texture::Create(half));
    ExpectColor(-40, 0, {});
    ExpectColor(40, 0, BLACK);
}

TEST_F(DrawingTest, ATextureWithoutFilteringKeepsHardEdges) {
    Picture edge(2, 1, {255, 0, 0, 255});
    edge.Edit(1, 0) = {0, 255, 0, 255};
    const auto texture = Texture::Create(edge);
    AddQuad({0, 0, 0}, {100, 50}, {}).OwnMaterial()->SetMainTexture(texture);
    // The pixel's centre is at -2.5, or 0.475 of the width. Between the texture's pixel centres at
    // 0.25 and 0.75 that is 45% of the way to green, so red is about 0.55; the tolerance of 8
    // leaves room for such a difference.
    ExpectColor(-3, 0, {0.53f, 0.47f, 0, 1}, 8);
    texture->SetFiltered(false);
    ExpectColor(-3, 0, RED);
    ExpectColor(3, 0, GREEN);
}

// --- Lines and particles

TEST_F(DrawingTest, LinesHaveTheirWidth) {
    auto& line = SceneObject::Create("Line").AddComponent<LineRenderer>();
    line.SetSharedMaterial(Material::Create());
    line.SetPoints({{-50, 0, 0}, {0, 0, 0}, {0, 40, 0}});
    // A width of 10 is 5 to each side of the path: 3 and -4 are on the horizontal part, 7 is
    // beside it.
    line.SetWidth(10, 10);
    line.SetColors(RED, RED);
    ExpectColor(-25, 3, RED);
    ExpectColor(-25, -4, RED);
    ExpectColor(-25, 7, BLACK);
    ExpectColor(3, 20, RED);
    line.Owner().SetPosition({30, 0, 0});
    ExpectColor(3, 20, RED); // its points are in the world
    // From now on the points are relative to the owner at x = 30, so the upright part moves from 0
    // to 30. Its right edge, at 30 + 5, is what the bounds report below.
    line.SetInWorld(false);
    ExpectColor(3, 20, BLACK);
    ExpectColor(33, 20, RED);
    EXPECT_NEAR(line.WorldBounds().Max.x, 35, 0.01);
}

TEST_F(DrawingTest, ParticlesStayWhereTheyWereEmitted) {
    auto& burst = SceneObject::Create("Crumbs").AddComponent<ParticleBurst>();
    burst.SetSharedMaterial(Material::Create());
    burst.SetStartColor(RED);
    burst.Emit(20);
    // Neither the new start colour nor the new position may touch particles that are already
    // there: the picture ends at x = 100, so one that followed its owner would be out of sight.
    burst.SetStartColor(GREEN);
    burst.Owner().SetPosition({500, 0, 0});
    ExpectColor(0, 0, RED);
    // Paused particles don't age. The same time that passes here without effect is enough to end
    // them all once they go on.
    burst.SetPaused(true);
    m_Runtime.RunFor(3);
    EXPECT_TRUE(burst.HasParticles());
    burst.SetPaused(false);
    m_Runtime.RunFor(3);
    EXPECT_FALSE(burst.HasParticles());
}

// --- Text

TEST_F(DrawingTest, TextBoundsAreWhereTheTextIsDrawn) {
    Open(600, 200);
    SceneObject& object = SceneObject::Create("Text");
    // Bounds must not depend on a first frame: they are measured while the object is inactive,
    // right after each SetText.
    object.SetActive(false);
    auto& text = object.AddComponent<TextMesh>();
    auto& renderer = *object.FindComponent<MeshRenderer>();
    const auto width = [&](const char* content) {
        text.SetText(content);
        return renderer.WorldBounds().Size().x;
    };

    // Right at once, though the object was never active.
    text.SetCharacterSize(10);
    // The space can't be measured alone, so it is what remains of "a a" without its two letters.
    const float letter = width("a"), space = width("a a") - 2 * letter;
    EXPECT_GT(space, 5);
    EXPECT_NEAR(width("a  a"), 2 * letter + 2 * space, 0.01);
    // Bold adds Font::BOLDER to the letter's advance. Dividing by the plain width makes the check
    // independent of the character size.
    EXPECT_NEAR(width("<b>a</b>") / letter, 1 + Font::BOLDER / Font::Default()->Advance("a"), 0.01);
    EXPECT_NEAR(width("<color=#FF8000>a</color>"), letter, 0.01);
    EXPECT_GT(width("<color=#FF80>a"), 3 * letter); // no colour: shows as it is
    EXPECT_GT(width("<odd>a"), 3 * letter);
    EXPECT_EQ(width(""), 0);
    text.SetText("H");
    const float line = renderer.WorldBounds().Size().y;
    text.SetText("H\nH\nH");
    EXPECT_NEAR(renderer.WorldBounds().Size().y, 3 * line, 0.01);

    object.SetActive(true);
    // The longer line begins and ends with an H, whose upright strokes come close to both sides of
    // the box, so the drawn width can be compared with it.
    text.SetText("HamburgH\nmH");
    for (const eTextAnchor anchor :
         {eTextAnchor::UPPER_LEFT, eTextAnchor::MIDDLE_CENTER, eTextAnchor::LOWER_RIGHT}) {
        text.SetAnchor(anchor);
        const Picture picture = Drawing::Capture();
        Bounds drawn;
        // Collects every pixel that is clearly lit, leaving out the faint ones at the edges of
        // letters. The window is 600x200 now, so 300 and 100 lead back to world coordinates, and
        // 0.5 to the pixel's centre.
        for (int y = 0; y < picture.Height; ++y)
            for (int x = 0; x < picture.Width; ++x)
                if (picture.At(x, y).r > 100) drawn.Add({x - 300 + 0.5f, y - 100 + 0.5f, 0});
        const Bounds box = renderer.WorldBounds();
        // Fatal, because the limits of empty bounds say nothing.
        ASSERT_FALSE(drawn.IsEmpty());
        EXPECT_NEAR(drawn.Min.x, box.Min.x, 5) << NameOf(anchor);
        EXPECT_NEAR(drawn.Max.x, box.Max.x, 5);
        // The box has the height of whole lines, so the letters stay inside it above and below;
        // they must still fill 70% of it, or the text would be too small.
        EXPECT_GT(drawn.Min.y, box.Min.y);
        EXPECT_LT(drawn.Max.y, box.Max.y);
        EXPECT_GT(drawn.Size().y, box.Size().y * 0.7f);
    }
}

TEST_F(DrawingTest, EveryScriptHasItsGlyphs) {
    const auto& font = Font::Default();
    ASSERT_TRUE(font);
    // Index 0 is a font's sign for a missing character, so each script needs a font that really
    // has its letters.
    for (const char* text :
         {"Éloïse", "おやすみ", "晚安", "शुभ रात्रि", "ราตรีสวัสดิ์", "לילה טוב", "تصبح على خير"})
        for (const Font::Glyph& glyph : font->Shape(text).Glyphs) EXPECT_NE(glyph.Index, 0u) << text;
    // Hebrew stands from right to left, and the number in it from left to right.
    const auto glyphs = font->Shape("א 12").Glyphs;
    // The glyphs are listed from left to right as they are seen: 1, 2, the space, and the Hebrew
    // letter last.
    ASSERT_EQ(glyphs.size(), 4u);
    EXPECT_EQ(glyphs[0].Index, font->Shape("1").Glyphs[0].Index);
    EXPECT_EQ(glyphs[1].Index, font->Shape("2").Glyphs[0].Index);
}

TEST_F(DrawingTest, ATextThatReplacesAnotherIsDrawn) {
    SceneObject& object = SceneObject::Create("Text");
    object.AddComponent<TextMesh>().SetText("old");
    // Looks the renderer up anew each time, so it holds no pointer to one that may have gone with
    // the old text.
    const auto width = [&] { return object.FindComponent<MeshRenderer>()->WorldBounds().Size().x; };
    const float before = width();
    EXPECT_GT(before, 0);
    DestroyNow(object.FindComponent<TextMesh>());
    object.AddComponent<TextMesh>().SetText("new and long");
    EXPECT_GT(width(), before);
}

// Saves power: a frame is only drawn if it looks different from the last one.
TEST_F(DrawingTest, FramesThatLookTheSameAreSkipped) {
    auto& wall = AddQuad({0, 0, 10}, {400, 300}, RED);
    auto& star = AddQuad({0, 0, 0}, {4, 4}, BLUE);
    DrawList list;
    // Records one frame as the engine would: begin, draw everything with its sort key, and compare
    // it with the snapshot. The first frame has nothing to be compared with and counts as changed.
    const auto hasChanged = [&] {
        list.Begin(*m_Camera);
        for (Renderer* renderer : Renderer::All()) {
            list.SetSortKey(0, renderer->DrawOrder(), renderer->Serial());
            renderer->Draw(list);
        }
        list.AddToSnapshot();
        return list.HasChanged(true);
    };
    EXPECT_TRUE(hasChanged());
    EXPECT_FALSE(hasChanged());
    // Whether a change counts depends on how much of the picture it affects: 0.05 of alpha on a
    // star of 16 pixels is too little, 0.02 on a wall that fills the window is enough.
    star.SetAlpha(0.95f);
    EXPECT_FALSE(hasChanged());
    wall.SetAlpha(0.98f);
    EXPECT_TRUE(hasChanged());
    int steps = 1; // small ones add up
    // The comparison is with the last frame that counted as changed, not with the last one
    // recorded, or a slow movement would never be drawn. The step count times 0.01 is the star's
    // position, so it must be noticed between 0.03 and 0.09; the limit of 100 only ends the loop
    // if it never is.
    for (star.Owner().SetPosition({0.01f, 0, 0}); !hasChanged() && steps < 100; ++steps)
        star.Owner().SetPosition({0.01f * float(steps + 1), 0, 0});
    EXPECT_GT(steps, 2);
    EXPECT_LT(steps, 10);
    star.OwnMaterial()->SetMainTexture(Texture::Create(Picture(2, 2))); // whose pixels may change at any time
    EXPECT_TRUE(hasChanged());
    EXPECT_TRUE(hasChanged());
}

// --- Textures

TEST_F(DrawingTest, StrokesStayInARenderTexture) {
    const auto canvas = RenderTexture::Create(64, 32);
    const auto brush = Material::Create("Plumo Studios/Drawing Brushes/Standard");
    const auto stamp = [&](float x, float y) {
        const QuadCorner corners[] = {
            {{x, y}, {0, 0}}, {{x, y + 4}, {0, 1}}, {{x + 4, y + 4}, {1, 1}}, {{x + 4, y}, {1, 0}}};
        canvas->DrawQuads(*brush, corners);
    };
    // The canvas keeps colours that already contain their alpha, so this is a half transparent,
    // full blue. Over black it is drawn below as 0.5, not as 0.25.
    canvas->Clear({0, 0, 0.5f, 0.5f});
    brush->SetMainColor(RED);
    stamp(0, 0);
    // The opposite corner: the stamp covers the last four columns and rows, and (62, 1) would be
    // red if the canvas were upside down.
    stamp(60, 28);
    EXPECT_TRUE(IsNear(canvas->Pixels().At(1, 1), {255, 0, 0, 255}));
    EXPECT_TRUE(IsNear(canvas->Pixels().At(62, 30), {255, 0, 0, 255}));
    EXPECT_TRUE(IsNear(canvas->Pixels().At(62, 1), {0, 0, 128, 128}));
    EXPECT_TRUE(IsNear(canvas->Pixels().At(5, 1), {0, 0, 128, 128}));

    // With nothing taken from the brush, its opaque shape only removes what was there, down to an
    // alpha of 0.
    brush->SetInt("_SrcBlend", int(eBlend::ZERO)); // now it erases
    stamp(0, 0);
    EXPECT_TRUE(IsNear(canvas->Pixels().At(1, 1), {0, 0, 0, 0}));

    auto& quad = AddQuad({0, 0, 0}, {64, 32}, {});
    // The canvas is shown pixel for pixel around the origin: (30, 14) is its pixel (62, 30) with
    // the second stamp, (-30, -14) is (2, 2), which was erased.
    quad.OwnMaterial()->SetMainTexture(canvas);
    ExpectColor(30, 14, RED);
    ExpectColor(30, -14, {0, 0, 0.5f, 1});
    ExpectColor(-30, -14, BLACK);
}

TEST_F(DrawingTest, ZonesMeetWithoutAGap) {
    Picture zones(32, 32, {0, 100, 0, 255});
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x)
            if (x + y > 32) zones.Edit(x, y).g = 101;  // the next green
    const auto canvas = RenderTexture::Create(64, 64); // larger than the zone picture
    const auto brush = Material::Create("Plumo Studios/Drawing Brushes/Zones");
    brush->SetTexture("_SrcTex", Texture::Create(zones));
    brush->SetFloat("_TexWidth", 64);
    brush->SetFloat("_TexHeight", 64);
    const std::vector<QuadCorner> everything = {
        {{0, 0}, {0, 0}}, {{0, 64}, {0, 1}}, {{64, 64}, {1, 1}}, {{64, 0}, {1, 0}}};
    // Each pass covers the whole canvas, but may only paint where the zone picture has the current
    // green.
    for (const auto& [green, color] : {std::pair(100, RED), {101, BLUE}}) {
        brush->SetFloat("_CurrentZone", float(green) / 255);
        brush->SetMainColor(color);
        canvas->DrawQuads(*brush, everything);
    }
    // A zone pixel covers 2x2 canvas pixels, hence the halves: (33, 33) gives 16 + 16 = 32 and is
    // red, (34, 33) gives 33 and is blue. The comparison is exact, so a pixel that neither or both
    // passes painted fails.
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x)
            ASSERT_EQ(canvas->Pixels().At(x, y), ToColor32(x / 2 + y / 2 > 32 ? BLUE : RED)) << x << " " << y;
}

TEST_F(DrawingTest, ALargeTextureReusesFreedStorageButNoPixels) {
    // Nothing keeps this texture, so it is freed before the next line asks for one of the same
    // size. That one must come out transparent, not red.
    RenderTexture::Create(1200, 1000)->Clear(RED);
    EXPECT_EQ(RenderTexture::Create(1200, 1000)->Pixels().At(600, 500), Color32(0, 0, 0, 0));
}

TEST_F(DrawingTest, ACameraDrawsIntoItsTextureWhenAsked) {
    const auto target = RenderTexture::Create(50, 50);
    AddQuad({0, 0, 0}, {20, 20}, RED);
    // Only a camera with a target can be asked to render by itself.
    EXPECT_THROW(m_Camera->Render(), InvalidOperation);
    m_Camera->SetTarget(target);
    m_Camera->SetSize(25);
    // A disabled camera still renders on request. A size of 25 suits the 50 pixels of the target,
    // so its pixel (5, 25) is 20 units left of the middle and stays transparent.
    m_Camera->SetEnabled(false);
    m_Camera->Render();
    EXPECT_TRUE(IsNear(target->Pixels().At(25, 25), ToColor32(RED)));
    EXPECT_TRUE(IsNear(target->Pixels().At(5, 25), {0, 0, 0, 0}));
}

// Adds a content folder of the test's own, searched besides the built content. The process id in
// its name keeps test programs that run at the same time apart, and the destructor removes it
// before the next test uses the same path.
class TextureFiles : public DrawingTest {
protected:
    TextureFiles()
        : m_Folder(fs::temp_directory_path() / ("textures" + std::to_string(getpid()))) {
        fs::create_directories(m_Folder / "resources");
        Resources::SetFolders({m_Folder.string(), "build/content"});
    }
    ~TextureFiles() override { fs::remove_all(m_Folder); }
    std::string Path(const char* file) const { return (m_Folder / "resources" / file).string(); }
    fs::path m_Folder;
};

TEST_F(TextureFiles, TheTexturesDensitySuitsTheScreen) {
    // The two files differ in colour, so a look tells which density was drawn.
    Picture(40, 20, {255, 0, 0, 255}).Save(Path("Wall@1x.png"));
    Picture(80, 40, {0, 255, 0, 255}).Save(Path("Wall@2x.png"));
    const auto wall = Texture::LoadResource("Wall");
    ASSERT_TRUE(wall);
    EXPECT_EQ(Texture::LoadResource("Wall"), wall);
    EXPECT_EQ(Texture::LoadResource("Floor"), nullptr);
    auto& quad = AddQuad({0, 0, 0}, {40, 20}, {});
    quad.SetSharedMaterial(Material::LoadResource("Wall"));
    ExpectColor(0, 0, RED);
    // Only the window changes, not the quad or its material: the choice of the file follows the
    // screen while the texture is in use.
    Open(1400, 1000);
    ExpectColor(0, 0, GREEN);
    Open(4000, 3000); // there is no 4x: the largest
    ExpectColor(0, 0, GREEN);
    // To the game the texture keeps the size and pixels of the 1x file, whichever one is drawn.
    // Only asking for a density by its full name shows the real width of 80.
    EXPECT_EQ(wall->Width(), 40);
    EXPECT_TRUE(IsNear(wall->Pixels().At(0, 0), ToColor32(RED)));
    EXPECT_EQ(Texture::LoadResource("Wall@2x")->Width(), 80);
}

TEST_F(TextureFiles, BrokenFilesAreLoggedAndDrawNothing) {
    std::ofstream(Path("Bad.png")) << "no picture at all, but long enough to be read";
    EXPECT_EQ(Texture::LoadResource("Bad"), nullptr);

    Picture(64, 64, {255, 0, 0, 255}).Save(Path("Cut.png"));
    // The first 33 bytes of a PNG are its signature and header, so 60 bytes still tell the
    // picture's size, but its pixels can't be complete. The material loads, and the quad draws
    // nothing.
    fs::resize_file(Path("Cut.png"), 60);
    AddQuad({0, 0, 0}, {40, 20}, {}).SetSharedMaterial(Material::LoadResource("Cut"));
    ExpectColor(0, 0, BLACK);

    // A property that the shader doesn't have is an error, so a spelling mistake in a content file
    // doesn't go unnoticed.
    std::ofstream(Path("Odd.material.json")) << R"({"shader": "Shine", "_ShineWith": 1})";
    EXPECT_THROW(Material::LoadResource("Odd"), ContentError);
    std::ofstream(Path("Good.material.json"))
        << R"({"shader": "Shine", "_ShineWidth": 0.5, "_Color": "#00FF00"})";
    const auto good = Material::LoadResource("Good");
    EXPECT_EQ(good->GetFloat("_ShineWidth"), 0.5f);
    EXPECT_EQ(good->MainColor(), GREEN);
}

TEST_F(TextureFiles, ASceneIsDrawnAsItsFileSays) {
    Picture(40, 20, {255, 255, 255, 255}).Save(Path("Wall.png"));
    fs::create_directories(m_Folder / "scenes");
    std::ofstream(m_Folder / "scenes" / "Room.json") << R"({ "objects": [
        { "name": "Camera", "position": [0, 0, -10], "components": [
            { "type": "Camera", "m_IsMain": true, "m_Size": 50, "m_Layers": ["GUI"], "m_Order": 5 } ] },
        { "name": "Wall", "layer": "GUI", "components": [
            { "type": "MeshRenderer", "m_Mesh": "Quad 40x20", "m_Material": "Wall", "color": "#00FF00" } ] },
        { "name": "Plane", "layer": "GUI", "position": [0, -30, 0], "components": [
            { "type": "MeshRenderer", "m_Mesh": "Quad 200x20", "m_Material": "Sprite", "color": [0, 0, 1, 1] } ] },
        { "name": "Sign", "layer": "GUI", "position": [0, 45, 0], "components": [
            { "type": "TextMesh", "m_Text": "MMM", "m_Anchor": "UPPER_CENTER", "m_CharacterSize": 5 } ] } ] })";
    // Leaves the picture to the scene's own camera. That one has a size of 50 as well, so a unit
    // stays a pixel.
    m_Camera->SetEnabled(false);
    Scenes::Load("Room");
    EXPECT_EQ(Camera::Main()->Name(), "Camera");
    // The wall is 40x20 around the origin, so its corner is at (20, 10): 19 is just inside, 21
    // just outside.
    ExpectColor(19, 9, GREEN);
    ExpectColor(21, 9, BLACK);
    ExpectColor(90, -30, BLUE);
    EXPECT_GT(Scenes::FindObject("Sign")->FindComponent<MeshRenderer>()->WorldBounds().Size().x, 40);
}

// --- Without a display driver

TEST_F(DrawingTest, TheGameRunsWithoutAGraphicsContext) {
    Window::Close();
    // Has to follow the Close: the driver is chosen when a window is opened, and the next use
    // opens one.
    setenv("SDL_VIDEODRIVER", "dummy", 1); // which can't draw
    const auto canvas = RenderTexture::Create(4, 4);
    AddQuad({0, 0, 0}, {10, 10}, RED);
    EXPECT_FALSE(Window::CanDraw());
    EXPECT_TRUE(Drawing::Capture().IsEmpty());
    canvas->Clear(BLUE);
    // Four corners in the same place cover no area, so the canvas must keep its blue, which it has
    // to remember without a graphics context.
    canvas->DrawQuads(*Material::Create(), std::vector<QuadCorner>(4));
    EXPECT_EQ(canvas->Pixels().At(0, 0), ToColor32(BLUE));
    m_Runtime.Frames(2);
    // Later tests in this process need the real driver, so the variable goes and the window is
    // closed for a new start. The checks above are not fatal for that reason: an ASSERT would
    // return before this line.
    unsetenv("SDL_VIDEODRIVER");
    Window::Close();
    EXPECT_TRUE(Window::CanDraw());
}

} // namespace
