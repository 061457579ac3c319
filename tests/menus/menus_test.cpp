// The title and the house map in their real scenes.
#include "core/time/pause_manager.h"
#include "engine/data_folder.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/text_mesh.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/sound/audio_source.h"
#include "flow/activity_manager.h"
#include "flow/flow_manager.h"
#include "flow/game_definitions.h"
#include "log_capture.h"
#include "media/sounds.h"
#include "menus/play_menu.h"
#include "menus/star_ceremony.h"
#include "presentation/animation/hover.h"
#include "presentation/fingers.h"
#include "presentation/screen/camera_manager.h"
#include "services/saving/save_manager.h"
#include "shell/message_boxes.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

// Runs the title, the ceremony, message boxes and the question on leaving an activity, with real
// content and a fixed seed. A test first prepares what a scene will find, such as saved stars,
// recordings or replaced files, then loads the scene and lets the runtime play until the views
// have opened. Results are read from the scene objects, from the current view of the flow or from
// the log. The base class provides the folder in which the recorded wishes lie.
class Menus : public DataFolder {
protected:
    // Built before the runtime, which lists this folder first among its content, ahead of the real
    // one.
    TemporaryContent m_Files;
    Runtime m_Runtime{{.Content = {m_Files.Folder(), "content", "build/content"}, .Seed = 3}};
};

// A pending star starts the ceremony. Its seven stars fade in once: none is visible before and disappears again.
TEST_F(Menus, TheStarsOfTheCeremonyFadeInOnce) {
    ActivityManager::SetStarPending(true);
    Scenes::Load("MainMenu"); // the flow opens its view
    float shown = 0;
    int frames = 0;
    // At most 20 seconds of 60 frames. If the ceremony takes longer, the expectation after the
    // loop fails.
    for (int i = 0; i < 20 * 60 && ActivityManager::IsStarPending(); ++i) {
        m_Runtime.Frame();
        // During the first frames there may be no flow or no open view yet, and then there is
        // nothing to measure.
        if (FlowManager::IsInstanceNull() || !FlowManager::Instance().CurrentView()) continue;
        const auto stars = Scenes::FindAll<MainMenuStar>();
        if (stars.empty()) continue;
        const float alpha = stars.front()->FindInChildren<MeshRenderer>()->GetAlpha();
        // The opacity may stay the same from one frame to the next but never fall, which is how a
        // star that flashes up early would show.
        ASSERT_GE(alpha, shown) << "frame " << frames;
        if (++frames == 1) {
            EXPECT_EQ(alpha, 0);
        }
        shown = alpha;
    }
    EXPECT_FALSE(ActivityManager::IsStarPending());
    // Also fails when no star was ever found, as the value then is still 0.
    EXPECT_EQ(shown, 1);
}

TEST_F(Menus, IconsHoldStillWhileTheGameIsPaused) {
    auto& icon = SceneObject::Create("icon").AddComponent<Hover>();
    m_Runtime.RunFor(0.5);
    const Vector3 place = icon.Owner().LocalPosition();
    m_Runtime.RunFor(0.5);
    // Proves that the icon moves at all. Without this the comparison after the pause would also
    // pass for an icon that never hovers.
    EXPECT_NE(icon.Owner().LocalPosition(), place);
    PauseManager::Instance().Pause();
    const Vector3 held = icon.Owner().LocalPosition();
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(icon.Owner().LocalPosition(), held);
}

// A lit star plays the wish that an older version has recorded. Another tap doesn't restart it.
TEST_F(Menus, LitStarsPlayTheirRecordedWishes) {
    // An ofstream doesn't create folders, so the files below would silently not be written.
    std::filesystem::create_directories(m_Folder + "/MainMenuWishes");
    const auto file = [&](int star) {
        return m_Folder + "/MainMenuWishes/Main_Menu_Wish_" + std::to_string(star) + ".wav";
    };
    for (const int star : {1, 2}) std::ofstream(file(star)) << Wav(1);
    std::ofstream(file(3)) << "no sound";
    // Leaves four different stars: 1 has a recording but isn't lit, 2 has both, 3 is lit with a
    // file that is no sound, and 4 is lit without a file. Only 2 may be heard.
    for (const int star : {2, 3, 4})
        SaveManager::Instance().Save("Main_Menu_Star_" + std::to_string(star) + "_On", true);
    Scenes::Load("MainMenu");
    m_Runtime.RunFor(5);
    const std::pair<int, bool> CASES[] = {{1, false}, {2, true}, {3, false}, {4, false}};
    for (const auto& [index, isHeard] : CASES) {
        const SceneObject& star = *Scenes::FindObject("Star" + std::to_string(index));
        const Vector3 place = star.Position();
        // The script of the fingers takes whole numbers, so the place is cut to integers.
        const std::string at = std::to_string(int(place.x)) + "," + std::to_string(int(place.y));
        const auto* voice = star.FindComponent<AudioSource>();
        PlayFingers(m_Runtime, "a+" + at + " a-");
        m_Runtime.RunFor(0.5);
        EXPECT_EQ(voice->IsPlaying(), isHeard) << index;
        PlayFingers(m_Runtime, "a+" + at + " a-"); // doesn't interrupt it
        // The two waits add up to 1.1 seconds, by which time the wish must be over. Had the second
        // tap restarted it, it would end about half a second later and still be playing here.
        m_Runtime.RunFor(0.6);
        EXPECT_FALSE(voice->IsPlaying()) << index;
    }
    // Resetting a star also deletes its recording.
    Scenes::FindObject("Star2")->FindComponent<MainMenuStar>()->Reset();
    EXPECT_FALSE(std::filesystem::exists(file(2)));
}

TEST_F(Menus, TheMicrophoneLeavesTheScreen) {
    const Camera& camera = *CameraManager::Instance().MainCamera();
    m_Files.Write("scenes/Wish.json", R"({"objects": [{"name": "Ceremony", "components": [
        {"type": "WishState", "m_Microphone": "./Microphone"}], "children": [{"name": "Microphone",
          "components": [{"type": "ShootingStarMicrophone"}], "children": [
          {"name": "Head", "components": [{"type": "MeshRenderer", "m_Mesh": "Quad 50x300"}]}]}]}]})");
    Scenes::Load("Wish");
    Scenes::FindFirst<WishState>()->OnMicrophoneDenied();
    m_Runtime.RunFor(1.6);
    // The upper edge of the head has to arrive at the lower edge of the view, so that nothing of
    // its 300 units remains visible.
    EXPECT_NEAR(Scenes::FindObject("Head")->FindComponent<MeshRenderer>()->WorldBounds().Max.y,
                -camera.Size(), 0.1);
}

// Message boxes open over the title with localised texts. The one about photos is a native alert.
TEST_F(Menus, MessageBoxesOpenAboveThem) {
    Scenes::Load("MainMenu");
    m_Runtime.RunFor(5);
    using namespace GenericFunctions;
    const std::pair<std::function<void()>, const char*> CASES[] = {
        {[] { ShowMessageBox("Sleep well"); }, "Sleep well"},
        {ShowNoWifiPopup, "The internet is asleep"},
        {[] { ShowMicrophoneRestrictionPopUp("PHOTOS_RESTRICTION_TEXT"); }, "To keep your picture"},
    };
    for (const auto& [show, text] : CASES) {
        show();
        m_Runtime.RunFor(1);
        // Stops the test if the box isn't open, since the closing action below would otherwise go
        // to another view.
        ASSERT_EQ(FlowManager::Instance().CurrentView()->Key(), "MESSAGE_BOX") << text;
        const SceneObject* message = Scenes::FindObject("SingleMessage");
        EXPECT_TRUE(message->FindComponent<TextMesh>()->Text().starts_with(text)) << text;
        FlowManager::Instance().TriggerAction("CLOSE");
        m_Runtime.RunFor(1);
        EXPECT_EQ(FlowManager::Instance().CurrentView()->Key(), "MAIN_MENU") << text;
    }
    // Starts after the boxes, so that their output can't be mistaken for the alert.
    LogCapture log;
    ShowPhotoRestrictionPopup();
    m_Runtime.Frames(2);
    EXPECT_NE(log.Take().find("alert: \"\" \"To keep your picture"), std::string::npos);
}

// The question opens over the activity.
TEST_F(Menus, AnActivityIsLeftWhenTheAnswerIsYes) {
    std::stringstream flow;
    flow << std::ifstream("content/resources/XML/Flow.xml").rdbuf();
    std::string graph = flow.str();
    // Goes in front of the last closing tag to stay inside the root element. If that tag were
    // missing, insert would throw. The changed graph is written to the temporary folder and the
    // real file stays as it is.
    m_Files.Write("resources/XML/Flow.xml", graph.insert(graph.rfind("</flow>"), R"(
        <action key="ASK" view="MENU_VALIDATION_POPUP" popup="true"/>
        <view key="MENU_VALIDATION_POPUP" name="Ask"><action key="OK"/><action key="NO"/></view>)"));
    m_Files.Write("scenes/Ask.json", R"({"objects": [{"name": "Ask", "components": [{"type": "View"}]}]})");
    Scenes::Load("Teddy");
    m_Runtime.RunFor(5);
    // NO has to come first: it returns to the activity, from which the question can be asked
    // again, while OK leaves it.
    for (const auto& [answer, view] : {std::pair{"NO", "TEDDY"}, {"OK", "PLAY_MENU"}}) {
        for (const char* action : {"ASK", answer}) {
            ASSERT_TRUE(FlowManager::Instance().TriggerAction(action)) << action;
            m_Runtime.RunFor(3);
        }
        EXPECT_EQ(FlowManager::Instance().CurrentView()->Key(), view);
    }
}
