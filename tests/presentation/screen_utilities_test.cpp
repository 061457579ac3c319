// Textures and shaders of surfaces, allowed orientations, and pictures taken by cameras.
#include "core/time/pause_manager.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "presentation/screen/image_manager.h"
#include "presentation/screen/screen_fit.h"
#include "presentation/screen/screen_utilities.h"
#include "presentation/sprites/object_hierarchy.h"
#include "temporary_content.h"

#include <SDL_hints.h>
#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

// The expected scale is the size divided by its longer side: 4 x 2 gives 1 x 0.5, and 1 x 2 gives
// 0.5 x 1. The longer side shows the whole width or height of the texture and the shorter one a
// part of it, so nothing is distorted.
TEST(ScreenUtilities, ATextureKeepsItsProportions) {
    const std::pair<Vector2, Vector2> CASES[] = {{{4, 2}, {1, 0.5f}}, {{3, 3}, {1, 1}}, {{1, 2}, {0.5f, 1}}};
    const Runtime runtime;
    for (const auto& [size, scale] : CASES) {
        auto& surface = SceneObject::Create("Surface").AddComponent<MeshRenderer>();
        surface.SetSharedMesh(Mesh::CreateQuad(size));
        surface.SetSharedMaterial(Material::Create());
        // The mesh and the material have to be set before this component is added, because the
        // scale is checked right afterwards, without a frame in between.
        surface.Owner().AddComponent<RendererRatioToUV>();
        EXPECT_EQ(surface.SharedMaterial()->TextureScale(), scale) << size.x;
    }
}

TEST(SceneObjects, CanBeScaledInWorldSpaceAndReset) {
    const Runtime runtime;
    SceneObject &room = SceneObject::Create("room"), &lamp = SceneObject::Create("lamp", &room);
    room.SetLocalScale(Vector3(2));
    // The wanted scale in the world is divided by that of the parent: 1, 2, 3 in a room scaled by
    // 2 gives the local scale 0.5, 1, 1.5.
    SetLossyScale(lamp, {1, 2, 3});
    EXPECT_EQ(lamp.LocalScale(), Vector3(0.5f, 1, 1.5f));
    ResetLocalValues(lamp);
    EXPECT_EQ(lamp.LocalScale(), Vector3(1));
    // The call on the room has to reach the lamp, its child. A layer name that doesn't exist
    // throws instead of choosing some other layer.
    ChangeLayersRecursively(room, "GUI");
    EXPECT_EQ(lamp.Layer(), Layers::GUI);
    EXPECT_THROW(ChangeLayersRecursively(room, "Attic"), ArgumentError);
}

TEST(ScreenUtilities, AShaderSwitcherRestoresItsShader) {
    TemporaryContent files({{"scenes/Room.json", R"({"objects": [{"name": "Wall", "components": [
        {"type": "MeshRenderer", "m_Mesh": "Quad", "m_Material": "Sprite"},
        {"type": "ShaderSwitcher", "m_OriginalShaderName": "Sprite", "m_NewShaderName": "Unlit/Transparent",
         "m_MainColor": "#ff0000"}]}]})"}});
    Runtime runtime({.Content = {files.Folder()}});
    Scenes::Load("Room");
    runtime.Frame();
    auto& wall = *Scenes::FindFirst<MeshRenderer>();
    EXPECT_EQ(wall.SharedMaterial()->ShaderName(), "Unlit/Transparent");
    // Shader and colour are changed behind the switcher's back. The next frame has to put back
    // both, so it isn't enough for the component to act once when the scene starts.
    wall.OwnMaterial()->SetShader("Sprite");
    wall.SetColor({0, 1, 0, 1});
    runtime.Frame();
    EXPECT_EQ(wall.SharedMaterial()->ShaderName(), "Unlit/Transparent");
    EXPECT_EQ(wall.GetColor(), Color(1, 0, 0, 1));
}

TEST(ScreenUtilities, TheScreenTurnsOnlyToAllowedOrientations) {
    const Runtime runtime;
    auto& setup = SceneObject::Create("Setup").AddComponent<OrientationSetup>();
    // Adding the component is enough to pass its default orientations to SDL; no frame has run
    // yet.
    EXPECT_STREQ(SDL_GetHint(SDL_HINT_ORIENTATIONS), "LandscapeLeft LandscapeRight");
    Screen::Resize(1024, 768);
    // The screen is wider than high, which the checks read as 3. Turning it would make it
    // portrait, so the request must have no effect.
    Screen::Rotate();
    EXPECT_EQ(OrientationSetup::GetScreenOrientation(), 3) << "portrait isn't allowed";
    setup.SetAllowedOrientation(OrientationSetup::Orientation::Portrait);
    EXPECT_STREQ(SDL_GetHint(SDL_HINT_ORIENTATIONS), "Portrait");
    EXPECT_EQ(OrientationSetup::GetScreenOrientation(), 1) << "the new orientation must apply at once";
    // Allowing more orientations doesn't turn the screen by itself. It is still upright here, and
    // the rotation that follows brings it back to 3.
    setup.SetAllowedOrientation(OrientationSetup::Orientation::All);
    Screen::Rotate();
    EXPECT_EQ(OrientationSetup::GetScreenOrientation(), 3);
}

TEST(ScreenUtilities, ACamerasPictureCanBeSaved) {
    TemporaryContent data;
    Files::SetFolder(data.Folder());
    {
        const Runtime runtime;
        ASSERT_TRUE(Window::Open({.IsVisible = false}));
        auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
        camera.Owner().SetPosition({0, 0, -10});
        camera.SetSize(1);
        auto& wall = SceneObject::Create("Wall").AddComponent<MeshRenderer>();
        wall.SetSharedMesh(Mesh::CreateQuad({2, 1}));
        wall.SetSharedMaterial(Material::Create());
        wall.SetColor({0, 1, 0, 1});

        // A camera of size 1 sees 2 units in height, and at 64 x 32 pixels therefore 4 in width,
        // which is 16 pixels per unit. The wall of 2 x 1 units covers the pixels 16 to 48 across
        // and 8 to 24 down: 32, 16 lies on it, and 2, 16 lies beside it, where the picture stays
        // transparent.
        const Picture seen = ImageManager::RenderToTexture({&camera}, 64, 32);
        EXPECT_EQ(camera.Aspect(), 2);
        EXPECT_EQ(seen.At(32, 16), Color32(0, 255, 0, 255));
        EXPECT_EQ(seen.At(2, 16), Color32(0, 0, 0, 0));

        ImageManager::SaveTextureToDisk("pictures", "wall.png", seen);
        ImageManager::RenameFileFromDisk("pictures", "wall.png", "pictures", "room.png");
        // Loading a file that is gone gives an empty result and doesn't throw, unlike saving to a
        // folder outside of the data folder below.
        EXPECT_FALSE(ImageManager::LoadTextureFromDisk("pictures", "wall.png"));
        EXPECT_EQ(ImageManager::LoadTextureFromDisk("pictures", "room.png")->Pixels, seen.Pixels);
        EXPECT_THROW(ImageManager::SaveTextureToDisk("../pictures", "wall.png", seen), std::runtime_error);
        ImageManager::DeleteFileFromDisk("pictures", "room.png");
        EXPECT_FALSE(Files::Exists("pictures/room.png"));
    }
    // The data folder was set with a static call, so leaving the runtime's scope doesn't undo it.
    // It is replaced while the temporary folder still exists.
    Files::SetFolder("");
}

// --- Repeated, stretched and clipped textures

// A picture of 200 x 200 pixels, one per world unit, centred on 0, 0; and a texture "cloth", red on the left and green on the
// right.
class Surfaces : public testing::Test {
protected:
    // The members are ready before this body runs, so the window and the camera already belong to
    // the running runtime. The camera isn't part of the scene Room and stays when Load replaces
    // that scene.
    Surfaces() {
        Window::Open({.Width = 200, .Height = 200, .IsVisible = false});
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -100});
        // Size 100 is half of the visible height: 200 units on 200 pixels, hence one pixel per
        // unit. Colours depends on this when it turns a place into a pixel.
        camera.AddComponent<Camera>().SetSize(100);
        // The three cloths differ in their proportions: square, twice as wide as high, and twice
        // as high as wide.
        SaveCloth("Cloth", 8, 8);
        SaveCloth("Scarf", 8, 4);
        SaveCloth("Towel", 4, 8);
    }
    void SaveCloth(const std::string& name, int width, int height) {
        Picture cloth(width, height);
        for (int x = 0; x < width; ++x)
            for (int y = 0; y < height; ++y)
                cloth.Edit(x, y) = x < width / 2 ? Color32{255, 0, 0, 255} : Color32{0, 255, 0, 255};
        m_Files.Write("resources/" + name + ".png", ""); // creates the folder
        cloth.Save(m_Files.Folder() + "/resources/" + name + ".png");
    }
    void Load(const std::string& objects) {
        m_Files.Write("scenes/Room.json", R"({"objects": [)" + objects + "]}");
        // The frame after unloading lets the scene of the call before go away, so that a search by
        // type or name finds the new objects. No frame follows the loading, so callers can change
        // a component before its first frame.
        Scenes::Unload("Room");
        m_Runtime.Frame();
        Scenes::Load("Room");
    }
    // The colours from left to right: r, g, b and w, and "-" where nothing is drawn.
    std::string Colours(float from, float to, float step) {
        // Draws the current state first, then samples the middle row of the picture. The place 0
        // is pixel 100, so -72.5 is read at pixel 27. A channel counts as lit above 128.
        m_Runtime.Frame();
        const Picture seen = Drawing::Capture();
        std::string colours;
        for (float x = from; x <= to; x += step) {
            const Color32 c = seen.At(int(100 + x), 100);
            colours += c.r > 128 ? c.g > 128 ? 'w' : 'r' : c.g > 128 ? 'g' : c.b > 128 ? 'b' : '-';
        }
        return colours;
    }

    // The files must be declared before the runtime, which takes their folder as its content when
    // it is constructed.
    TemporaryContent m_Files;
    Runtime m_Runtime{{.Content = {m_Files.Folder()}}};
};

TEST_F(Surfaces, AScalableBoxRepeatsItsMiddle) {
    // Ends of 20 units, blue and white; between them the cloth, repeated every 10 units.
    const auto load = [this](const char* settings) -> ScalableBox& {
        Load(R"({"name": "Left", "id": "left", "position": [-60, 0], "components": [
                {"type": "MeshRenderer", "m_Mesh": "Quad 20x10", "m_Material": "Sprite", "color": "#0000FF"}]},
            {"name": "Middle", "id": "middle", "position": [-50, 0], "children": [{"name": "End", "id": "end", "position": [10, 0]},
                {"position": [5, 0], "components": [{"type": "MeshRenderer", "m_Mesh": "Quad 10x10", "m_Material": "Cloth"}]}]},
            {"name": "Right", "id": "right", "position": [-40, 0], "children": [{"position": [10, 0], "components": [
                {"type": "MeshRenderer", "m_Mesh": "Quad 20x10", "m_Material": "Sprite"}]}]},
            {"name": "Box", "components": [{"type": "ScalableBox", "m_LeftPiece": "left", "m_MiddlePiece": "middle",
                "m_RightPiece": "right", "m_ExpendAnchor": "end")" +
             std::string(settings) + "}]}");
        return *Scenes::FindFirst<ScalableBox>();
    };
    load(R"(, "m_DefaultSize": 50)");
    // Starting at -72.5 in steps of 5, each sample lies in the middle of a stretch of 5 units.
    // Four b are the 20 units of the left end, each rg is one copy of the cloth, 10 units wide,
    // and four w are the right end.
    EXPECT_EQ(Colours(-72.5f, 7.5f, 5), "-bbbbrgrgwwww----");
    // The size may be set before the component's first frame or after it. Beginning must not
    // overwrite a size that was set earlier, and shrinking must remove the copies that the larger
    // size needed.
    for (const bool hasBegun : {false, true}) {
        ScalableBox& box = load("");
        if (hasBegun) m_Runtime.Frame();
        box.UpdateBoxSize(100);
        EXPECT_EQ(Colours(-72.5f, 52.5f, 5), "-bbbbrgrgrgrgrgrgrgrgwwww-");
        box.UpdateBoxSize(20); // room for the ends only
        EXPECT_EQ(Colours(-72.5f, -7.5f, 5), "-bbbbwwww-----");
    }
    load(R"(, "m_StretchTexture": true)").UpdateBoxSize(50);
    // One cloth now fills the 20 units that two copies filled above, so each of its halves is two
    // samples wide.
    EXPECT_EQ(Colours(-72.5f, 7.5f, 5), "-bbbbrrggwwww----");
}

TEST_F(Surfaces, ATileKeepsItsSize) {
    Load(R"({"name": "Wall", "scale": [80, 40], "components": [
        {"type": "MeshRenderer", "m_Mesh": "Quad", "m_Material": "Cloth"}, {"type": "TilingBackground", "m_TileSize": 40}]})");
    // The wall reaches from -40 to 40 and holds two tiles of 40 units. Each is red for 20 units
    // and green for 20, so the samples at -30, -10, 10 and 30 alternate; a single stretched cloth
    // would give rrgg.
    EXPECT_EQ(Colours(-50, 50, 20), "-rgrg-");
}

TEST_F(Surfaces, CanBeClippedBetweenTwoObjects) {
    m_Files.Write("resources/Curtain.material.json",
                  R"({"shader": "Plumo Studios/Clip Width Alpha", "_MainTex": "Cloth"})");
    Load(
        R"({"name": "From", "id": "from", "position": [-20, 0]}, {"name": "To", "id": "to", "position": [40, 0]},
        {"name": "Curtain", "components": [{"type": "MeshRenderer", "m_Mesh": "Quad 120x10", "m_Material": "Curtain"},
            {"type": "WorldWidthClip", "m_ClipLeftTransform": "from", "m_ClipRightTransform": "to"}]})");
    // The curtain reaches from -60 to 60 and changes from red to green at 0. Cut to -20 to 40, it
    // keeps the samples at -10, 10 and 30.
    EXPECT_EQ(Colours(-70, 70, 20), "---rgg--");
    Scenes::FindObject("From")->SetPosition({-200, 0, 0});
    PauseManager::Instance().Pause();
    // Colours runs a frame, but the clip doesn't follow its moved object while the game is paused.
    // After resuming, the left edge is free up to the curtain's own end at -60.
    EXPECT_EQ(Colours(-70, 70, 20), "---rgg--");
    PauseManager::Instance().Resume();
    EXPECT_EQ(Colours(-70, 70, 20), "-rrrgg--");
}

// A flat picture lies in x and z, and y is left alone. The side that is too long for the texture
// is shortened: the scarf, 8 x 4, turns 4 by 4 into 4 by 2, and the towel, 4 x 8, turns it into 2
// by 4. A scale that fits already stays.
TEST_F(Surfaces, AFlatPictureHasTheAspectRatioOfItsTexture) {
    const struct {
        const char* Texture;
        Vector3 Scale, Expected;
    } CASES[] = {{"Scarf", {4, 1, 4}, {4, 1, 2}},
                 {"Towel", {4, 1, 4}, {2, 1, 4}},
                 {"Cloth", {4, 1, 4}, {4, 1, 4}},
                 {"Scarf", {4, 1, 2}, {4, 1, 2}}};
    for (const auto& c : CASES) {
        Load(
            R"({"name": "Picture", "components": [{"type": "MeshRenderer", "m_Mesh": "Quad", "m_Material": ")" +
            std::string(c.Texture) + R"("}, {"type": "ScaleToRatio"}]})");
        SceneObject& picture = *Scenes::FindObject("Picture");
        picture.SetLocalScale(c.Scale);
        m_Runtime.Frame();
        EXPECT_EQ(picture.LocalScale(), c.Expected) << c.Texture;
    }
}
