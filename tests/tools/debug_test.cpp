// The developer tools over the game. In these tests a world unit is a pixel, and the origin is the middle of the picture.
#include "ads/advertisement_helper.h"
#include "ads/fake_ad_network.h"
#include "core/time/pause_manager.h"
#include "engine/canvas/event_system.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/host/preferences.h"
#include "engine/objects/clock.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "presentation/fingers.h"
#include "presentation/touch/touch_manager.h"
#include "temporary_content.h"
#include "tools/debug/advertisement_console.h"
#include "tools/debug/debug_displays.h"
#include "tools/debug/gizmos.h"
#include "tools/debug/greyscale_effect.h"
#include "tools/debug/pool_test_bench.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace engine;
using namespace Plumo;
using Advertisements::AdvertisementHelper;
using Advertisements::Debugging::AdvertisementConsole;
using PlumoStudios::Cameras::DebugTools::GrayscaleContrast::GrayscaleContrastRendering;

namespace {

constexpr Color32 NIGHT{0, 0, 64, 255}, RED{255, 0, 0, 255};

// The folders are set before the window is opened and the camera is created. The window is closed
// in the destructor's body, when the members, and with them the runtime, still exist. The camera
// clears to NIGHT, so a pixel on which no tool has drawn reads as NIGHT.
class DebugTest : public testing::Test {
protected:
    DebugTest() {
        Resources::SetFolders({m_Files.Folder(), "build/content"}); // fonts
        Window::Open({.Width = 1024, .Height = 768, .IsVisible = false});
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -500});
        m_Camera = &camera.AddComponent<Camera>();
        m_Camera->SetClearMode(eClear::COLOR);
        m_Camera->SetClearColor(ToColor(NIGHT));
    }
    ~DebugTest() override { Window::Close(); }

    template <class T> T& Add(const char* name = "Tool") {
        return SceneObject::Create(name).AddComponent<T>();
    }
    // Each call overwrites the same scene file, so a test can load several scenes in turn. The
    // objects are given without the list around them, separated by commas. Two frames run before
    // it returns, which gives the tools time to start.
    void Load(const std::string& objects) {
        m_Files.Write("scenes/Tools.json", R"({ "objects": [)" + objects + "] }");
        Scenes::Load("Tools");
        m_Runtime.Frames(2);
    }
    static Color32 At(float x, float y) { // from the middle
        const Picture picture = Drawing::Capture();
        // Rows are counted along growing y. At(100, 50) reads row 434, column 612, which is pixel
        // 434 * 1024 + 612 = 445028. Nothing checks the index, so x must stay within -512 to 511
        // and y within -384 to 383.
        return picture.Pixels[size_t(384 + y) * 1024 + size_t(512 + x)];
    }

    // Declared before the runtime, so it is destroyed after it: the folder exists as long as
    // anything can load from it.
    TemporaryContent m_Files;
    Runtime m_Runtime;
    Ref<Camera> m_Camera;
};

} // namespace

TEST_F(DebugTest, TheFrameRateIsUpdatedTwiceASecond) {
    auto& rate = Add<ShowFPS>();
    // At 60 frames a second, 20 frames take a third of a second, less than the half second between
    // updates. The next 20 pass that mark.
    m_Runtime.Frames(20);
    EXPECT_EQ(rate.OutputText(), "");
    m_Runtime.Frames(20);
    EXPECT_EQ(rate.OutputText(), "60.00 fps 60.00 avg fps");
    Clock::SetFrameLength(1 / 20.0);
    m_Runtime.Frames(30);
    EXPECT_EQ(rate.OutputText().substr(0, 9), "20.00 fps");
    // The text is "20.00 fps", a space and then the average, which begins at character 10. The
    // average still contains the faster frames from before, so it has to differ from the current
    // rate.
    EXPECT_NE(rate.OutputText().substr(10, 5), "20.00");
    Clock::SetScale(0);
    // The game's time stands still here, yet the text changes, so the updates can't be waiting for
    // scaled time.
    m_Runtime.Frames(60);
    EXPECT_EQ(rate.OutputText().substr(0, 8), "0.00 fps");
}

TEST_F(DebugTest, OnlyInternalDevicesAreLabelled) {
    const std::string note = R"({ "name": "Note", "id": "note", "text": { "m_Value": "?" }, "components": [
        { "type": "InternalDeviceText", "m_Text": "note" }] })";
    Load(note);
    // On an ordinary device the whole object is gone, not only its text.
    EXPECT_EQ(Scenes::FindObject("Note"), nullptr);
    Device::Edit().DeviceName = "Plumo 7";
    Load(note);
    ASSERT_NE(Scenes::FindObject("Note"), nullptr);
    EXPECT_EQ(Scenes::FindObject("Note")->FindComponent<Text>()->Value(), "This is an internal device");
}

// --- Shapes

TEST_F(DebugTest, GizmosHideAndDestroyThemselves) {
    Load(
        R"({ "name": "Dot", "components": [{ "type": "GizmoDot", "m_Color": "#ff0000", "m_Position": [100, 50], "m_Radius": 8 }] },
        { "name": "Stay", "components": [{ "type": "GizmoLine", "m_Color": "#ff0000", "m_IsAutoDestroy": false,
          "m_BeginPosition": [-50, -50], "m_EndPosition": [50, -50] }] })");
    EXPECT_EQ(At(100, 50), RED);
    // The radius is 8 around x = 100, so 106 lies inside the dot and 110 outside.
    EXPECT_EQ(At(106, 50), RED);
    EXPECT_EQ(At(110, 50), NIGHT);
    EXPECT_EQ(At(0, -50), RED);

    auto& line = *Scenes::FindObject("Stay")->FindComponent<Gizmo>();
    // Times from here on: the line is hidden for 2 seconds, and the dot lives for 1. After 0.5 s
    // both are still pending, and the 5 paused seconds don't count. After 0.7 s more, at 1.2 s,
    // the dot is gone and the line is still hidden. At 2.2 s the line is back.
    line.Hide(2);
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(At(0, -50), NIGHT);
    PauseManager::Instance().Pause();
    m_Runtime.RunFor(5);
    EXPECT_NE(Scenes::FindObject("Dot"), nullptr) << "its second has not passed";
    PauseManager::Instance().Resume();
    m_Runtime.RunFor(0.7);
    EXPECT_EQ(Scenes::FindObject("Dot"), nullptr);
    EXPECT_EQ(At(0, -50), NIGHT);
    m_Runtime.RunFor(1);
    EXPECT_EQ(At(0, -50), RED);

    // No frame is run before the next look: the list is consulted whenever a picture is drawn, so
    // a change shows at once.
    Gizmo::IgnoredCameras.push_back(m_Camera.Get());
    EXPECT_EQ(At(0, -50), NIGHT);
}

TEST_F(DebugTest, OutlinesFollowTheirCollider) {
    Load(R"({ "name": "Collider", "id": "collider", "position": [100, 50], "scale": [3, 3], "components": [
          { "type": "PolygonCollider2D", "m_Points": [[0, 0], [40, 0], [40, 40], [0, 40]] }] },
        { "name": "Outline", "components": [{ "type": "GizmoPolygon", "m_Color": "#ff0000", "m_Pollygon2D": "collider" }] })");
    // The middles of the four sides of a square from (100, 50) to (140, 90). The outline takes the
    // collider's position but not its scale of 3, with which the right side would be at x = 220.
    for (const Vector2 middle : {Vector2(120, 50), Vector2(140, 70), Vector2(120, 90), Vector2(100, 70)})
        EXPECT_EQ(At(middle.x, middle.y), RED) << middle.x << ", " << middle.y;
    EXPECT_EQ(At(120, 70), NIGHT);
    EXPECT_EQ(&GizmoManager::Instance(), &GizmoManager::Instance());
    // The result can be null, as it is here, so callers have to check it before they use the
    // shape.
    EXPECT_EQ(GizmoManager::Instance().DrawGizmoDot({}, {}, 1, true, 1), nullptr);
}

TEST_F(DebugTest, TheGreyscaleEffectCanBeToggled) {
    Resources::SetFolders({"content"});
    GrayscaleContrastRendering::Toggle();
    m_Runtime.Frame();
    const Color32 grey = At(0, 0);
    // Blue adds little to brightness: with the common weight of 0.11, a blue of 64 becomes a grey
    // of about 7. The test accepts a range, so it doesn't depend on the exact weights or contrast.
    EXPECT_TRUE(grey.r == grey.g && grey.g == grey.b && grey.r > 0 && grey.r < 20) << int(grey.r);
    GrayscaleContrastRendering::Toggle();
    m_Runtime.Frame();
    EXPECT_EQ(At(0, 0), NIGHT);
}

// --- The console

// A console with a toggle for each level, "All" and "Clear".
static std::string ConsoleScene(const std::string& more = "") {
    // Each toggle's text begins with a comma because it is appended after the Clear button in the
    // list of children. The ids are separated by commas only, as they fill a list of their own.
    std::string toggles, ids;
    for (const std::string name : {"All", "SUCCESS", "INFO", "WARNING", "ERROR"}) {
        toggles += R"(, { "name": ")" + name + R"(", "id": ")" + name +
                   R"(", "rect": ["top", 10, 10], "components": [{ "type": "Toggle" }] })";
        ids += (ids.empty() ? "\"" : ", \"") + name + "\"";
    }
    // Two objects without a list around them, as Load expects. The text in "more" is put before
    // the console among the canvas's components, so it must end with a comma.
    return R"({ "name": "Touches", "components": [{ "type": "TouchManager" }, { "type": "EventSystem" }] },
        { "name": "Canvas", "canvas": "WORLD", "components": [)" +
           more + R"({ "type": "AdvertisementConsole", "m_GridTemplate": "row",
          "m_GridParent": "rows", "m_ConsoleScrollRect": "log", "m_ClearButton": "clear", "m_Toggles": [)" +
           ids + R"(] }], "children": [
          { "name": "Log", "id": "log", "rect": ["center", 300, 100], "components": [{ "type": "ScrollView", "m_Content": "rows" }], "children": [
            { "name": "Rows", "id": "rows", "rect": ["top", 300, 10], "column": 0, "components": [{ "type": "SizeFitter" }], "children": [
              { "name": "Row", "id": "row", "active": false, "label": "" }] }] },
          { "name": "Clear", "id": "clear", "rect": ["top", 10, 10], "components": [{ "type": "Button" }] })" +
           toggles + "] }";
}

// Joins the texts of the visible rows from first to last. The template row and the rows that a
// filter hides are inactive and are left out.
static std::string Rows(const char* after = "") {
    std::string rows;
    for (const SceneObject* row : Scenes::FindObject("Rows")->Children())
        if (row->IsActive()) rows += row->FindComponent<Text>()->Value() + after;
    return rows;
}

class ConsoleTest : public DebugTest {
protected:
    void SetUp() override { Load(ConsoleScene()); }
    static Toggle& Find(const char* name) { return *Scenes::FindObject(name)->FindComponent<Toggle>(); }
};

TEST_F(ConsoleTest, FiltersByLevel) {
    using enum AdvertisementConsole::eLevel;
    // Neither of these two messages appears in the rows below, as nothing is kept until recording
    // is on.
    AdvertisementConsole::LogMessage(ERROR, "before recording starts");
    AdvertisementConsole::LogServiceResponse(ERROR, "never");
    AdvertisementConsole::SetRecording(true);
    for (const auto& [level, text] :
         {std::pair(SUCCESS, "s"), {INFO, "i"}, {WARNING, "w"}, {ERROR, "e"}, {INFO, "j"}})
        AdvertisementConsole::LogMessage(level, text);
    EXPECT_EQ(Rows(), "siwej");

    // The steps build on each other, and the toggle that was changed last decides alone: INFO
    // shows i and j without w, although no step has turned WARNING off by then.
    const struct {
        const char* Name;
        bool IsOn;
        const char* Rows;
    } STEPS[] = {{"WARNING", true, "w"},
                 {"INFO", true, "ij"},
                 {"WARNING", false, ""},
                 {"All", true, "siwej"},
                 {"All", false, ""}};
    for (const auto& step : STEPS) {
        Find(step.Name).SetIsOn(step.IsOn);
        EXPECT_EQ(Rows(), step.Rows) << step.Name;
    }
    Scenes::FindObject("Clear")->FindComponent<Button>()->Clicked();
    // The rows leave their parent only with the next frame, so the children can't be counted
    // earlier.
    m_Runtime.Frame();
    EXPECT_EQ(Scenes::FindObject("Rows")->Children().size(), 1u) << "the template alone";

    // Every message is one character, so the length of Rows is the number of visible rows. New
    // rows are visible whatever the toggles were set to before. 200 is the limit: the next message
    // empties the list and isn't kept itself.
    for (int i = 0; i < 200; ++i) AdvertisementConsole::LogMessage(INFO, ".");
    EXPECT_EQ(Rows().size(), 200u);
    AdvertisementConsole::LogMessage(INFO, "one too many");
    m_Runtime.Frame();
    EXPECT_EQ(Rows(), "");

    AdvertisementConsole::LogMessage(INFO, "kept");
    // Messages belong to the class and not to the console in the scene, so they outlive it. "kept"
    // stands alone afterwards, which also shows that the 201 messages before it are really gone.
    Scenes::Unload("Tools");
    m_Runtime.Frame();
    SetUp(); // the next console shows it
    EXPECT_EQ(Rows(), "kept");
}

TEST_F(ConsoleTest, BlocksTheGamesTouchesOnlyWhileTouched) {
    const auto hasTouches = [] {
        return TouchManager::Instance().IsHandlingTouches() && EventSystem::Current();
    };
    // The finger stays down until "a-", so the console is opened below a touch that has already
    // begun.
    PlayFingers(m_Runtime, "a+0,0");
    EXPECT_TRUE(hasTouches()) << "it isn't shown";
    AdvertisementConsole::ToggleGUIConsole(true);
    m_Runtime.Frames(2);
    EXPECT_FALSE(TouchManager::Instance().IsHandlingTouches());
    EXPECT_FALSE(EventSystem::Current());
    EXPECT_LT(At(0, 0).b, 30) << "it darkens the game";
    PlayFingers(m_Runtime, "a-");
    m_Runtime.Frame();
    EXPECT_TRUE(hasTouches()) << "the next touch isn't blocked, wherever it begins";
    // The log is 300 wide and reaches from -150 to 150, so this finger is beside it and belongs to
    // the game.
    PlayFingers(m_Runtime, "a+500,0");
    EXPECT_TRUE(hasTouches());
    PlayFingers(m_Runtime, "a- a+0,0");
    EXPECT_FALSE(hasTouches());
    // The finger is still down. Hiding the console gives the touches back at once, without waiting
    // for a frame.
    AdvertisementConsole::ToggleGUIConsole(false);
    EXPECT_TRUE(hasTouches());
    AdvertisementConsole::ToggleGUIConsole(true);
    m_Runtime.Frames(2);
    EXPECT_FALSE(hasTouches());
    // A console that is destroyed while it is touched must also give the touches back, or the game
    // would stay without input.
    Destroy(Scenes::FindObject("Canvas"));
    m_Runtime.Frame();
    EXPECT_TRUE(hasTouches());
}

// Built on the fixture for advertisements instead of DebugTest, so the scene is added to its
// installation and loaded here by hand.
class AdvertisementReportsTest : public Advertising {};

TEST_F(AdvertisementReportsTest, AreShownInTheConsole) {
    m_Installation.AddContent("scenes/Tools.json",
                              "{ \"objects\": [" + ConsoleScene(R"({ "type": "AdvertisementReports" }, )") +
                                  "] }");
    Scenes::Load("Tools");
    Start(R"("Enabled": true, "ListOfAdServices": ["Colour"], "CooldownIntervals": {"0": 0})",
          R"("Enabled": true, "InterstitialsFirstRun": true, "Locations": [)" + Entry("a") + "]");
    AdvertisementHelper::PreloadAdvertisement("Payoff");
    m_Runtime.Frame();
    AdvertisementHelper::PreloadAdvertisement("Nowhere");
    AdvertisementHelper::ShowAdvertisement("Payoff"); // over no view
    // The first preload has succeeded, so the fake network must also forget that advertisement
    // before a failure can be seen.
    fake_ads::s_Network.Loading = fake_ads::eBehaviour::FAILS_DELAYED;
    fake_ads::s_Network.IsLoaded = false;
    AdvertisementHelper::PreloadAdvertisement("Payoff");
    m_Runtime.RunFor(2);
    // In the order of the calls: three lines for the first preload, one for Nowhere and one for
    // the show that had no view. The last four belong to the failing preload: two requests, the
    // failure, which comes during the 2 seconds, and a new request after it.
    EXPECT_EQ(Rows("\n"), "COLOUR: AD_CACHE_REQUESTED\nCOLOUR: AD_CACHE_REQUESTED\nloaded for Payoff\n"
                          "nothing to load for Nowhere\nnothing was shown\n"
                          "COLOUR: AD_CACHE_REQUESTED\nCOLOUR: AD_CACHE_REQUESTED\nCOLOUR: AD_CACHE_FAILED\n"
                          "COLOUR: AD_CACHE_REQUESTED\n");
}

// --- The pool's test bench

TEST_F(DebugTest, ThePoolTestBenchFillsAndEmptiesItsPool) {
    auto& bench = Add<PlumoStudios::Patterns::Pooling::Tests::GameObjectPoolTest>("Bench");
    auto& pool = Scenes::FindObject("Bench")->FindComponent<GameObjectPool>()->Objects();
    EXPECT_NE(Scenes::FindObject("TestPool"), nullptr);
    m_Runtime.RunFor(2.1);
    // The bench fills its pool by itself as time passes.
    EXPECT_EQ(pool.CountInactive(), 4);
    // Active objects after each command: 5, 10, 11, 12, 11, 12. The commands are sent by name, so
    // they must match the names under which the bench's methods can be called.
    for (const char* command : {"GetFive", "GetFive", "Get", "Get", "Release", "Get"})
        bench.Owner().SendMessage(command);
    EXPECT_EQ(pool.CountActive(), 12);
    bench.ReturnFive();
    // ReturnFive gives back all twelve, not five.
    EXPECT_EQ(pool.CountActive(), 0);
    bench.FillFive();
    bench.Release(); // nothing to give back
    // Twelve were given back and twelve are free, so FillFive adds nothing to a pool that already
    // has more than it asks for.
    EXPECT_EQ(pool.CountInactive(), 12);
    bench.Owner().SendMessage("Clear");
    EXPECT_EQ(pool.CountInactive(), 0);
}
