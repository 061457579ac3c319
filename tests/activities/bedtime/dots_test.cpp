// Joining dots with fingers, on three dots in a row.
#include "activities/bedtime/dots/dot_hints.h"
#include "activities/bedtime/dots/dots_controller.h"
#include "core/time/pause_manager.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/text_mesh.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "media/vo_controller.h"
#include "presentation/fingers.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/touch/touch_manager.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

namespace {

// Opens a small scene with dots at x -200, 0 and 200 and plays finger scripts on it. In a script a
// letter names the finger, + puts it down, > moves it and - lifts it: "a+-200,0 a>0,0 a-" drags
// from the first dot to the middle one.
class Dots : public testing::Test {
protected:
    Dots() {
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -100});
        camera.AddComponent<Camera>(); // a world unit is a pixel
        TouchManager::Instance();
    }
    // The fields are pasted into the controller's JSON behind m_StartOnPlay, so they must begin
    // with a comma; an empty text keeps the defaults.
    void Open(const std::string& fields) {
        // 60 wide, so a finger reaches a dot up to 30 from its centre.
        m_Files.Write("resources/Dot.json", R"({ "name": "Dot", "components": [
            { "type": "BoxCollider", "m_Size": [60, 60, 10] }, { "type": "Dot" }] })");
        m_Files.Write("scenes/Sky.json", R"({ "objects": [
            { "template": "Dot", "id": "left", "position": [-200, 0] }, { "template": "Dot", "id": "middle" },
            { "template": "Dot", "id": "right", "position": [200, 0] },
            { "name": "Lines", "id": "lines", "components": [{ "type": "DotLineRendererContainer" }] },
            { "name": "Sky", "components": [{ "type": "DotsController", "m_Dots": ["left", "middle", "right"],
              "m_DotLineRendererContainer": "lines", "m_StartOnPlay": true)" +
                                             fields + " }] }] }");
        Scenes::Load("Sky");
        m_Runtime.Frames(2);
        m_Controller = Scenes::FindFirst<DotsController>();
        // Counts finished games over the whole test; a Reset of the controller doesn't set it
        // back.
        m_Controller->onFinished.Add({m_Controller.Get(), [this] { ++m_Finished; }});
    }
    float CursorX() const { return Scenes::FindFirst<DotCursor>()->Owner().Position().x; }
    float LineEnd(size_t line) const {
        return Scenes::FindObject("Lines")->FindAllInChildren<LineRenderer>().at(line)->Points().at(1).x;
    }

    // Declared before m_Runtime, which takes its folder. Open can still add files later, as they
    // are read when a scene or template is loaded.
    TemporaryContent m_Files;
    Runtime m_Runtime{{.Content = {m_Files.Folder()}}};
    Ref<DotsController> m_Controller;
    int m_Finished = 0;
};

} // namespace

TEST_F(Dots, AreJoinedInTheirOrderByOneDrag) {
    Open("");
    // The way over 0,200 goes round the middle dot, so the finger arrives at the last dot while
    // the middle one is still due.
    PlayFingers(m_Runtime, "a+-200,0 a>-100,20 a>0,200 a>200,0"); // the last one can't be reached yet
    EXPECT_EQ(m_Finished, 0);
    EXPECT_FLOAT_EQ(LineEnd(0), 200) << "the open line follows the finger";
    PlayFingers(m_Runtime, "a>0,10 a>100,0");
    EXPECT_FLOAT_EQ(LineEnd(0), 0) << "pinned to the dot";
    PlayFingers(m_Runtime, "a>200,0 a>300,0 a-");
    EXPECT_EQ(m_Finished, 1);
    EXPECT_FALSE(m_Controller->IsGameStarted());
    // The finger went on to 300 after the last dot, and the finished line must not follow it.
    EXPECT_FLOAT_EQ(LineEnd(1), 200);
}

TEST_F(Dots, AReleasedLineMovesBackBeforeItAcceptsAFingerAgain) {
    Open(R"(, "m_ReleaseBehaviour": "RETRACT")");
    PlayFingers(m_Runtime, "a+-200,0 a>0,0 a>100,0 a-");
    // A quarter of a second after the release at 100 the cursor is still on its way back to the
    // middle dot at 0.
    m_Runtime.Frames(15);
    EXPECT_GT(CursorX(), 20);
    EXPECT_LT(CursorX(), 80);
    EXPECT_NEAR(LineEnd(1), CursorX(), 8);
    const float position = CursorX();
    // Finger b is put down right on the moving cursor, so a miss can't be why it is refused.
    PlayFingers(m_Runtime, "b+" + std::to_string(int(position)) + ",0 b>200,0 b-"); // too early
    EXPECT_EQ(m_Finished, 0);
    m_Runtime.Frames(30);
    EXPECT_FLOAT_EQ(CursorX(), 0);
    PlayFingers(m_Runtime, "b+0,0 b>200,0 b-");
    EXPECT_EQ(m_Finished, 1);

    // The second reset comes straight after the release, with the way back just begun. The cursor
    // must stay on the first dot for the next second, not be pulled to 0 by the old movement.
    m_Controller->Reset(true);
    PlayFingers(m_Runtime, "a+-200,0 a>0,0 a>100,0 a-");
    m_Controller->Reset(true);
    m_Runtime.Frames(60);
    EXPECT_FLOAT_EQ(CursorX(), -200) << "it still went back to where it was released from";
}

TEST_F(Dots, ALoopClosesOnItsFirstDot) {
    Open(R"(, "m_IsLooping": true)");
    PlayFingers(m_Runtime, "a+-200,0 a>0,0 a>200,0");
    EXPECT_EQ(m_Finished, 0);
    // Finger a stays down during the pause, but moving it to the first dot must not close the
    // loop. After Resume a new touch has to begin at 200, the last dot reached.
    m_Controller->Pause(); // lets the finger go
    PlayFingers(m_Runtime, "a>-200,0 a-");
    EXPECT_EQ(m_Finished, 0);
    m_Controller->Resume();
    PlayFingers(m_Runtime, "a+200,0 a>-200,0");
    EXPECT_EQ(m_Finished, 1);
    m_Controller->Reset(true); // again, without more lines than before
    // Begins by lifting finger a, which is still down from the game before.
    PlayFingers(m_Runtime, "a- a+-200,0 a>0,0 a>200,0 a>-200,0 a-");
    EXPECT_EQ(m_Finished, 2);
    // Three dots in a loop need three lines, and the second game has to use those of the first.
    EXPECT_EQ(Scenes::FindObject("Lines")->FindAllInChildren<LineRenderer>().size(), 3u);
}

TEST_F(Dots, AResetLeavesNoLineOfTheGameBefore) {
    Open(R"(, "m_ReleaseBehaviour": "RETRACT")");
    PlayFingers(m_Runtime, "a+-200,0 a>0,0 a>100,0 a-");
    m_Controller->Reset(false); // while the open line moves back
    // Before the reset the lines ended at 0 and near 100. A second is long enough for a retraction
    // that is still running to pull one of them away from the first dot again.
    m_Runtime.Frames(60);
    EXPECT_FLOAT_EQ(LineEnd(0), -200);
    EXPECT_FLOAT_EQ(LineEnd(1), -200);
}

TEST_F(Dots, ALayoutTakesThePlaceOfTheDotsThatWereThere) {
    m_Files.Write("resources/Layout.json", R"({ "name": "Layout", "components": [
        { "type": "DotsData", "m_DotsLocation": ["./A", "./B"] }], "children": [
        { "name": "A", "template": "Dot", "position": [0, -100] }, { "name": "B", "template": "Dot", "position": [0, 100] }] })");
    Open(R"(, "m_DotsPath": "Layout", "m_IsLooping": true)");
    // The second round shows that a reset neither adds the layout's dots again nor brings back the
    // three of the scene.
    for (int game = 1; game <= 2; ++game) {
        EXPECT_EQ(Scenes::FindAll<Dot>().size(), 2u);
        PlayFingers(m_Runtime, "a+0,-100 a>0,100");
        // In a loop of two, the second dot is not the end; the finger has to return to the first.
        EXPECT_EQ(m_Finished, game - 1);
        PlayFingers(m_Runtime, "a>0,-100 a-");
        EXPECT_EQ(m_Finished, game);
        m_Controller->Reset(true);
    }
}

TEST_F(Dots, EditingToolsLayOutANewChain) {
    m_Files.Write("resources/Number.json", R"({ "name": "Number", "components": [{ "type": "TextMesh" }] })");
    Open(R"(, "m_DotPath": "Dot", "m_textMeshPath": "Number")");
    m_Controller->ClearAllDots();
    // There is no dot left at this point, so the pause has to manage without one.
    m_Controller->Pause(); // would release the cursor to the last dot reached
    EXPECT_FALSE(m_Controller->IsGameStarted());
    for (int i = 0; i < 2; ++i) m_Controller->AddDot();
    m_Controller->ResizeColliders({80, 80, 10});
    // Indexing twice must replace the numbers: one TextMesh is expected below, not two.
    for (int i = 0; i < 2; ++i) m_Controller->IndexDots(); // the first numbers go
    // Names count from 0 and the shown numbers from 1, so "Dot_1" carries "2".
    const SceneObject* second = Scenes::FindObject("Dot_1");
    ASSERT_TRUE(second);
    EXPECT_EQ(second->FindComponent<BoxCollider>()->Size().x, 80);
    ASSERT_EQ(second->FindAllInChildren<TextMesh>().size(), 1u);
    EXPECT_EQ(second->FindAllInChildren<TextMesh>()[0]->Text(), "2");
}

TEST_F(Dots, AStoppedGameReleasesTheFingerAndAcceptsNone) {
    Open("");
    PlayFingers(m_Runtime, "a+-200,0 a>-100,0");
    m_Controller->StopTouches(); // only the finger is let go
    PlayFingers(m_Runtime, "a>0,0 a-");
    // Without RETRACT the open line stays where the finger was let go, and the same finger can't
    // draw it further until it is put down anew.
    EXPECT_FLOAT_EQ(LineEnd(0), -100);
    EXPECT_TRUE(m_Controller->IsGameStarted());

    m_Controller->Reset(true);
    PlayFingers(m_Runtime, "a+-200,0 a>0,0 a>100,0");
    m_Controller->Stop();
    EXPECT_FLOAT_EQ(CursorX(), 0) << "back on the last dot";
    // Tries both the finger that was already down and a fresh touch on the last dot; a stopped
    // game takes neither.
    PlayFingers(m_Runtime, "a>200,0 a- a+0,0 a>200,0 a-");
    EXPECT_EQ(m_Finished, 0);
    m_Controller->Resume();
    PlayFingers(m_Runtime, "a+0,0 a>200,0 a-");
    EXPECT_EQ(m_Finished, 0) << "a stopped game isn't a paused one";
    // Unlike Resume, this starts a stopped game again, from the first dot.
    m_Controller->Reset(true);
    PlayFingers(m_Runtime, "a+-200,0 a>0,0 a>200,0 a-");
    EXPECT_EQ(m_Finished, 1);
}

TEST_F(Dots, ASpriteDotPulsesAndFlashesUntilItIsReached) {
    m_Files.Write("resources/Atlases/Stars.json", R"({ "type": "PlumoSpriteAtlasData", "m_AtlasName": "Stars",
        "m_Sprites": ["dark", "lit"], "m_Resolutions": [{ "m_Scale": 1,
        "m_SpriteDataList": { "m_Keys": ["dark", "lit"], "m_Values": [
            { "name": "dark", "vertices": [[-9, 9], [9, 9], [-9, -9], [9, -9]], "uvs": [[0, 1], [1, 1], [0, 0], [1, 0]] },
            { "name": "lit", "vertices": [[-9, 9], [9, 9], [-9, -9], [9, -9]], "uvs": [[0, 1], [1, 1], [0, 0], [1, 0]] }]
            } }] })");
    m_Files.Write("scenes/Star.json", R"({ "objects": [
        { "name": "Star", "sprite": "Stars/dark", "scale": 2, "components": [{ "type": "SpriteDot" }] }] })");
    Scenes::Load("Star");
    m_Runtime.Frames(2);
    auto* star = Scenes::FindFirst<SpriteDot>();
    const auto scale = [&] { return star->Owner().LocalScale().x; };
    const auto picture = [&] { return star->FindComponent<PlumoSprite>()->CurrentSprite(); };
    int finished = 0;
    star->OnHintFinished.Add({star, [&] { ++finished; }});

    // The star every quarter of a second: * for lit, . for dark.
    const auto watch = [&](int quarters) {
        std::string seen;
        for (int i = 0; i < quarters; ++i) {
            // Looks 7 frames into each quarter of 15, away from the moments when the picture
            // changes.
            m_Runtime.Frames(7);
            seen += picture() == "lit" ? '*' : '.';
            m_Runtime.Frames(8);
        }
        return seen;
    };
    star->TriggerHint();
    // 18 frames are 0.3 s. The star's own scale is 2, so the pulse makes it a quarter larger and
    // doesn't start from 1.
    m_Runtime.Frames(18);
    EXPECT_NEAR(scale(), 2.5f, 0.05f) << "large after 0.3 seconds";
    PauseManager::Instance().Pause();
    m_Runtime.RunFor(10);
    EXPECT_NEAR(scale(), 2.5f, 0.05f);
    PauseManager::Instance().Resume();
    // 0.3 and 1.4 make 1.7 s of hint, not yet the end; 0.3 more make 2.0, by which it must be
    // over. The ten paused seconds don't count.
    m_Runtime.RunFor(1.4);
    EXPECT_EQ(finished, 0);
    m_Runtime.RunFor(0.3);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(scale(), 2);
    EXPECT_EQ(watch(4), "....");

    star->TriggerHint();
    EXPECT_EQ(watch(4), "*.*.");
    star->OnTouched();
    EXPECT_EQ(scale(), 2);
    EXPECT_EQ(watch(4), "****") << "reached";
    star->TriggerHint();
    // On a star already reached the flashing begins with dark, the opposite of the picture it
    // rests on; stopping the hint gives the lit one back.
    EXPECT_EQ(watch(2), ".*");
    star->StopHint();
    EXPECT_EQ(watch(4), "****");
    star->TriggerHint();
    star->Reset();
    EXPECT_EQ(watch(4), "....");
    // Still one: hints cut short by a touch, a stop or a reset don't report that they finished.
    EXPECT_EQ(finished, 1);
}

TEST_F(Dots, ADotPulsesAfterAWhileWithoutActivity) {
    auto& dot = SceneObject::Create("Dot").AddComponent<DotHint>();
    const auto scale = [&] { return dot.Owner().LocalScale().x; };
    dot.StartHints();
    m_Runtime.RunFor(4.5);
    // Begins the wait anew. Nine seconds after StartHints the dot is still at rest, but 5.4 s
    // after this call it pulses.
    dot.OnActivity();
    m_Runtime.RunFor(4.5);
    EXPECT_EQ(scale(), 1);
    m_Runtime.RunFor(0.9);
    EXPECT_GT(scale(), 1.1f);
    dot.OnActivity();
    // Activity during a pulse puts the size back at once, without waiting for a frame.
    EXPECT_EQ(scale(), 1);
    m_Runtime.RunFor(4.5);
    EXPECT_EQ(scale(), 1);
}

TEST_F(Dots, ADotPulsesTheSameOnEveryDisplay) {
    auto& dot = SceneObject::Create("Dot").AddComponent<DotHint>();
    dot.StartHints();
    // Lets the wait pass first, so that the loop below sees pulses and not a dot at rest.
    m_Runtime.RunFor(DotHint::INACTIVE_TIME);
    for (const int framesPerSecond : {60, 120}) {
        Clock::SetFrameLength(1.0 / framesPerSecond);
        // Both start outside the expected range of 1 to 1.3, so the first frame replaces them.
        float smallest = 2, largest = 0;
        // Ten seconds at either rate: 600 frames, then 1200.
        for (int frame = 0; frame < 10 * framesPerSecond; ++frame) {
            m_Runtime.Frame();
            smallest = std::min(smallest, dot.Owner().LocalScale().x);
            largest = std::max(largest, dot.Owner().LocalScale().x);
        }
        EXPECT_NEAR(smallest, 1, 0.011f) << framesPerSecond;
        EXPECT_NEAR(largest, 1.3f, 0.011f) << framesPerSecond;
    }
}

TEST_F(Dots, TheDragHintWaitsForTheHomeDialog) {
    const Ref<SceneObject> hand = &SceneObject::Create("Hand");
    hand->AddComponent<DragHint>().StartDragging({{0, 0, 0}, {100, 0, 0}});
    for (int frame = 0; frame < 180; ++frame) {
        // Holds for one frame, so it is repeated before each of the 180 frames. In these three
        // seconds the hand must not move at all.
        VOController::Instance().SuspendThisFrame(); // as the open question does
        m_Runtime.Frame();
    }
    ASSERT_TRUE(hand);
    EXPECT_EQ(hand->Position().x, 0);
    m_Runtime.RunFor(1);
    ASSERT_TRUE(hand);
    // Once nothing suspends it, the hand covers more than half of its way to 100 within a second.
    EXPECT_GT(hand->Position().x, 50);
}
