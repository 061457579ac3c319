// Joining dots with fingers, on three dots in a row.
#include "activities/bedtime/dots/dots_controller.h"
#include "core/time/pause_manager.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/picture/camera.h"
#include "engine/picture/renderer.h"
#include "pack.h"
#include "presentation/fingers.h"
#include "presentation/touch/touch_manager.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

namespace {

// Plays finger movements on a scene with three dots at x -200, 0 and 200 and checks when the lines
// count as finished. Open writes the dot's template and the scene into a temporary pack, loads it
// and counts the controller's onFinished calls. PlayFingers takes a script in which a letter names
// the finger, + puts it down, > moves it and - lifts it, so "a+-200,0" puts finger a on the left
// dot. Positions can be read as pixels, because the camera makes them equal to world units.
class Dots : public testing::Test {
protected:
    Dots() {
        SceneObject& eye = SceneObject::Create("Eye");
        eye.SetPosition({0, 0, -100});
        eye.AddComponent<Camera>(); // a world unit is a pixel
        TouchManager::Instance();
    }
    // The fields are further members of the controller and begin with a comma. A collider 60 wide
    // takes a finger up to 30 beside the centre of its dot.
    void Open(const std::string& fields) {
        m_Pack.Write("resources/Dot.json", R"({ "name": "Dot", "components": [
            { "type": "BoxCollider", "m_Size": [60, 60, 10] }, { "type": "Dot" }] })");
        m_Pack.Write("scenes/Sky.json", R"({ "objects": [
            { "template": "Dot", "id": "left", "position": [-200, 0] }, { "template": "Dot", "id": "middle" },
            { "template": "Dot", "id": "right", "position": [200, 0] },
            { "name": "Lines", "id": "lines", "components": [{ "type": "DotLineRendererContainer" }] },
            { "name": "Sky", "components": [{ "type": "DotsController", "m_Dots": ["left", "middle", "right"],
              "m_DotLineRendererContainer": "lines", "m_StartOnPlay": true)" +
                                            fields + " }] }] }");
        Scenes::Load("Sky");
        m_Runtime.Frames(2);
        m_Sky = Scenes::FindFirst<DotsController>();
        m_Sky->onFinished.Add({m_Sky.Get(), [this] { ++m_Finished; }});
    }
    float CursorX() const { return Scenes::FindFirst<DotCursor>()->Self().Position().x; }
    // A line that doesn't exist makes at() throw, which fails the test.
    float LineEnd(size_t line) const {
        return Scenes::FindObject("Lines")->FindAllInChildren<LineRenderer>().at(line)->Points().at(1).x;
    }

    // Declared before the runtime, which needs the folder when it is constructed.
    Pack m_Pack;
    Runtime m_Runtime{{.Content = {m_Pack.Folder()}}};
    Ref<DotsController> m_Sky;
    int m_Finished = 0;
};

} // namespace

TEST_F(Dots, AreJoinedInTheirOrderByOneDrag) {
    Open("");
    // The way over 0,200 passes far above the middle dot, so the right one is touched out of order
    // and doesn't count.
    PlayFingers(m_Runtime, "a+-200,0 a>-100,20 a>0,200 a>200,0"); // the last one can't be reached yet
    EXPECT_EQ(m_Finished, 0);
    EXPECT_FLOAT_EQ(LineEnd(0), 200) << "the open line follows the finger";
    // The finger is 10 beside the centre but within the collider. The line ends at the dot's
    // centre, not at the finger.
    PlayFingers(m_Runtime, "a>0,10 a>100,0");
    EXPECT_FLOAT_EQ(LineEnd(0), 0) << "pinned to the dot";
    // Moving on to 300 changes nothing, as the last line is already pinned at 200.
    PlayFingers(m_Runtime, "a>200,0 a>300,0 a-");
    EXPECT_EQ(m_Finished, 1);
    EXPECT_FALSE(m_Sky->IsGameStarted());
    EXPECT_FLOAT_EQ(LineEnd(1), 200);
}

TEST_F(Dots, AReleasedLineGlidesBackAndTakesAFingerAgainWhenItIsThere) {
    Open(R"(, "m_ReleaseBehaviour": "RETRACT")");
    PlayFingers(m_Runtime, "a+-200,0 a>0,0 a>100,0 a-");
    // Released at 100, the cursor glides back to the middle dot at 0. After 15 frames it is on its
    // way, and after 30 more it has arrived.
    m_Runtime.Frames(15);
    EXPECT_GT(CursorX(), 20);
    EXPECT_LT(CursorX(), 80);
    EXPECT_NEAR(LineEnd(1), CursorX(), 8);
    const float place = CursorX();
    // Touches the cursor where it is at this moment, so only the gliding can be the reason for the
    // refusal.
    PlayFingers(m_Runtime, "b+" + std::to_string(int(place)) + ",0 b>200,0 b-"); // too early
    EXPECT_EQ(m_Finished, 0);
    m_Runtime.Frames(30);
    EXPECT_FLOAT_EQ(CursorX(), 0);
    PlayFingers(m_Runtime, "b+0,0 b>200,0 b-");
    EXPECT_EQ(m_Finished, 1);
}

TEST_F(Dots, ALoopClosesOnItsFirstDot) {
    Open(R"(, "m_IsLooping": true)");
    PlayFingers(m_Runtime, "a+-200,0 a>0,0 a>200,0");
    EXPECT_EQ(m_Finished, 0);
    // The movement to the first dot would close the loop, but the drag has ended with the pause.
    m_Sky->Pause(); // lets the finger go
    PlayFingers(m_Runtime, "a>-200,0 a-");
    EXPECT_EQ(m_Finished, 0);
    m_Sky->Resume();
    // The new finger has to start on the right dot, the last one that was joined.
    PlayFingers(m_Runtime, "a+200,0 a>-200,0");
    EXPECT_EQ(m_Finished, 1);
    m_Sky->Reset(true); // again, without more lines than before
    PlayFingers(m_Runtime, "a- a+-200,0 a>0,0 a>200,0 a>-200,0 a-");
    EXPECT_EQ(m_Finished, 2);
    // Three dots in a loop need three lines, and the second round uses the same ones again.
    EXPECT_EQ(Scenes::FindObject("Lines")->FindAllInChildren<LineRenderer>().size(), 3u);
}
