/*
 * Checks how a camera's picture is fitted to the screen, first as plain arithmetic and then
 * through the running camera manager. The first test feeds screen sizes to the calculation, which
 * needs no runtime. The second loads a view's settings and a scene from temporary files, so these
 * files must exist before the runtime that reads them, and the screen is resized between its
 * checks.
 */
#include "presentation/screen/camera_manager.h"

#include "engine/graphics/camera.h"
#include "engine/host/device.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace Plumo;

// The picture fills the screen if the aspect ratio is in the supported range; otherwise there are bars.
TEST(CameraFits, EveryAspectRatio) {
    using enum CameraAspect::eDimension;
    struct Case {
        CameraAspect::eDimension FitTo;
        float Width, Height, Aspect, Size; // size 0: as it is
        engine::Rect ViewPort;
    };
    // The range runs from 3:4 to 16:9. 1600 x 800 has aspect 2, so the picture takes 1.7778 / 2 =
    // 0.8889 of the width and leaves 0.0556 on both sides. 900 x 1600 has 0.5625, so it takes
    // 0.5625 / 0.75 = 0.75 of the height, with size 384 / 0.75 = 512.
    const Case cases[] = {
        {WIDTH, 1024, 768, 4 / 3.f, 288, {0, 0, 1, 1}},
        {WIDTH, 800, 800, 1, 384, {0, 0, 1, 1}},
        {WIDTH, 1600, 800, 16 / 9.f, 0, {0.0556f, 0, 0.8889f, 1}},
        {WIDTH, 900, 1600, 0.75f, 512, {0, 0.125f, 1, 0.75f}},
        {HEIGHT, 1024, 768, 4 / 3.f, 0, {0, 0, 1, 1}},
        {HEIGHT, 1600, 800, 16 / 9.f, 0, {0.0556f, 0, 0.8889f, 1}},
        {HEIGHT, 900, 1600, 0.75f, 512, {0, 0.125f, 1, 0.75f}},
    };
    for (const Case& c : cases) {
        CameraAspect aspect;
        aspect.m_ScreenSizeTallest = {3, 4};
        aspect.m_ScreenSizeWidest = {16, 9};
        aspect.m_FitTo = c.FitTo;
        const CameraFit fit = CameraFit::Calculate(aspect, c.Width, c.Height);
        SCOPED_TRACE(testing::Message() << c.Width << " x " << c.Height << " by " << engine::NameOf(c.FitTo));
        EXPECT_NEAR(fit.AspectRatio, c.Aspect, 1e-3);
        // A fit without a size of its own counts as 0 here.
        EXPECT_NEAR(fit.OrthographicSize.value_or(0), c.Size, 0.1);
        EXPECT_NEAR(fit.ViewPort.x, c.ViewPort.x, 1e-3);
        EXPECT_NEAR(fit.ViewPort.y, c.ViewPort.y, 1e-3);
        EXPECT_NEAR(fit.ViewPort.width, c.ViewPort.width, 1e-3);
        EXPECT_NEAR(fit.ViewPort.height, c.ViewPort.height, 1e-3);
    }
}

// Some views have a smaller orthographic size, but not on a tablet's screen. A scene's own camera is fitted like the two
// standard ones as long as it exists.
TEST(CameraFits, SettingsOfViewsAndScenes) {
    TemporaryContent files{
        {"resources/Prefabs/Cameras/SceneCameraSetup.json",
         R"({ "type": "SceneCameraSetup", "m_OrthographicSize": 300, "m_SceneKeys": ["BATH"] })"},
        {"scenes/Mirror.json", R"({ "objects": [{ "name": "Mirror", "components": [
                  { "type": "Camera" }, { "type": "ManagedCamera", "m_CameraName": "Mirror" }] }] })"}};
    engine::Runtime runtime({.Content = {files.Folder(), "content"}});
    auto& manager = CameraManager::Instance();
    const auto size = [&](const char* view) {
        manager.RefreshCamerasForScene(view);
        EXPECT_EQ(manager.MainCamera()->Size(), manager.GUICamera()->Size());
        return manager.MainCamera()->Size();
    };
    EXPECT_EQ(size("BATH"), 384);
    // Aspect 2 instead of 4:3, so the 300 for BATH now applies, while STORY has no setup and keeps
    // 384.
    engine::Screen::Resize(1536, 768);
    EXPECT_EQ(size("BATH"), 300);
    EXPECT_EQ(size("STORY"), 384);

    engine::Scenes::Load("Mirror");
    EXPECT_FLOAT_EQ(manager.Find("Mirror")->Aspect(), 2);
    engine::Scenes::Unload("Mirror");
    runtime.Frame();
    // Two keys remain, so the scene's camera left the registry with its scene.
    EXPECT_EQ(manager.RegisteredKeys().size(), 2u);
}
