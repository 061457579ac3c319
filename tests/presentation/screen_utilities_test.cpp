// How surfaces look, which way the screen may be held, and pictures of what cameras see.
#include "engine/host/files.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/picture/camera.h"
#include "engine/picture/renderer.h"
#include "engine/picture/window.h"
#include "pack.h"
#include "presentation/screen/image_manager.h"
#include "presentation/screen/screen_utilities.h"

#include <SDL_hints.h>
#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

TEST(ScreenUtilities, ATextureKeepsItsProportions) {
    const std::pair<Vector2, Vector2> CASES[] = {{{4, 2}, {1, 0.5f}}, {{3, 3}, {1, 1}}, {{1, 2}, {0.5f, 1}}};
    const Runtime runtime;
    for (const auto& [size, scale] : CASES) {
        auto& surface = SceneObject::Create("Surface").AddComponent<MeshRenderer>();
        surface.SetSharedMesh(Mesh::CreateQuad(size));
        surface.SetSharedMaterial(Material::Create());
        surface.Self().AddComponent<RendererRatioToUV>();
        EXPECT_EQ(surface.SharedMaterial()->TextureScale(), scale) << size.x;
    }
}

TEST(ScreenUtilities, AShaderStays) {
    Pack pack({{"scenes/Room.json", R"({"objects": [{"name": "Wall", "components": [
        {"type": "MeshRenderer", "m_Mesh": "Quad", "m_Material": "Sprite"},
        {"type": "ShaderSwitcher", "m_OriginalShaderName": "Sprite", "m_NewShaderName": "Unlit/Transparent",
         "m_MainColor": "#ff0000"}]}]})"}});
    Runtime runtime({.Content = {pack.Folder()}});
    Scenes::Load("Room");
    runtime.Frame();
    auto& wall = *Scenes::FindFirst<MeshRenderer>();
    EXPECT_EQ(wall.SharedMaterial()->ShaderName(), "Unlit/Transparent");
    wall.OwnMaterial()->SetShader("Sprite");
    wall.SetColor({0, 1, 0, 1});
    runtime.Frame();
    EXPECT_EQ(wall.SharedMaterial()->ShaderName(), "Unlit/Transparent");
    EXPECT_EQ(wall.GetColor(), Color(1, 0, 0, 1));
}

TEST(ScreenUtilities, TheScreenTurnsOnlyWhereItMay) {
    const Runtime runtime;
    auto& setup = SceneObject::Create("Setup").AddComponent<OrientationSetup>();
    EXPECT_STREQ(SDL_GetHint(SDL_HINT_ORIENTATIONS), "LandscapeLeft LandscapeRight");
    setup.SetAllowedOrientation(OrientationSetup::Orientation::Portrait);
    EXPECT_STREQ(SDL_GetHint(SDL_HINT_ORIENTATIONS), "Portrait");
    EXPECT_EQ(OrientationSetup::GetScreenOrientation(), 3);
}

TEST(ScreenUtilities, WhatACameraSeesBecomesAFile) {
    Pack data;
    Files::SetFolder(data.Folder());
    {
        const Runtime runtime;
        ASSERT_TRUE(Window::Open({.IsVisible = false}));
        auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
        camera.Self().SetPosition({0, 0, -10});
        camera.SetSize(1);
        auto& wall = SceneObject::Create("Wall").AddComponent<MeshRenderer>();
        wall.SetSharedMesh(Mesh::CreateQuad({2, 1}));
        wall.SetSharedMaterial(Material::Create());
        wall.SetColor({0, 1, 0, 1});

        const Picture seen = ImageManager::RenderToTexture({&camera}, 64, 32);
        EXPECT_EQ(camera.Aspect(), 2);
        EXPECT_EQ(seen.At(32, 16), Color32(0, 255, 0, 255));
        EXPECT_EQ(seen.At(2, 16), Color32(0, 0, 0, 0));

        ImageManager::SaveTextureToDisk("pictures", "wall.png", seen);
        ImageManager::RenameFileFromDisk("pictures", "wall.png", "pictures", "room.png");
        EXPECT_FALSE(ImageManager::LoadTextureFromDisk("pictures", "wall.png"));
        EXPECT_EQ(ImageManager::LoadTextureFromDisk("pictures", "room.png")->Pixels, seen.Pixels);
        EXPECT_THROW(ImageManager::SaveTextureToDisk("../pictures", "wall.png", seen), std::runtime_error);
        ImageManager::DeleteFileFromDisk("pictures", "room.png");
        EXPECT_FALSE(Files::Exists("pictures/room.png"));
    }
    Files::SetFolder("");
}
