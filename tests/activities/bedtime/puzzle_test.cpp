// A jigsaw, solved by a finger in each of its four cuts: the pieces together show the plain picture.
#include "activities/bedtime/story/story_puzzle.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/window.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/game_definitions.h"
#include "notification_recorder.h"
#include "presentation/fingers.h"
#include "presentation/touch/touch_manager.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

namespace {

// Solves jigsaws with scripted fingers and compares what is seen with the picture they were cut
// from. The fixture writes a scene with six pieces in a row below the picture's place, loads it,
// and hands the puzzle data to the controller; its tests run once for each cut. A separate test
// builds a smaller scene of its own and follows the notifications from the last piece to the end
// of the end animation, also when a restart comes in between.
class Puzzle : public testing::TestWithParam<const char*> {
protected:
    Puzzle() {
        EXPECT_TRUE(Window::Open({.Width = 1024, .Height = 768, .IsVisible = false}));
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -100});
        // Half of the window's height of 768, so one unit of the scene is one pixel. The loop that
        // compares pixels relies on that.
        camera.AddComponent<Camera>().SetSize(384);
        TouchManager::Instance();

        std::string pieces, names;
        for (int i = 1; i <= 6; ++i) {
            const std::string mesh = "Puzzles/3x2x480x320/Piece" + std::to_string(i);
            // Three columns and two rows of 160 x 160. Piece 1 gets (160, -80) and so belongs at
            // the top left; piece 6 gets (-160, 80) and belongs at the bottom right.
            const int x = 160 - (i - 1) % 3 * 160,
                      y = -80 + (i - 1) / 3 * 160; // from its own middle to the picture's
            // The six pieces start at x = -440, -264 and so on up to 440, smaller than they are in
            // the picture.
            pieces += R"({ "template": "Prefabs/Story/Piece", "position": [)" +
                      std::to_string(-440 + 176 * (i - 1)) +
                      R"(, -290, -2], "scale": [0.84, 0.84], "set": { "Picture/Object.position": [)" +
                      std::to_string(x) + "," + std::to_string(y) +
                      R"(, 0], "Picture/MeshRenderer.m_Mesh": ")" + mesh + R"(" } },)";
        }
        // "Plain" has to stay the first object: a test switches it on as the scene's first root.
        // It is inactive until then, or it would show behind the pieces.
        m_Files.Write("scenes/Table.json", R"({ "objects": [
            { "name": "Plain", "active": false, "components": [
              { "type": "MeshRenderer", "m_Mesh": "Quad 480x320", "m_Material": "Backdrops/StoryTobik1" }] },
            { "name": "Data", "components": [
              { "type": "PuzzleData", "m_PuzzleTexturePath": "Backdrops/StoryTobik1", "m_Orientation": ")" +
                                               std::string(GetParam()) + R"(" }] },
            { "name": "Target", "id": "target", "layer": "Ignored", "components": [{ "type": "BoxCollider", "m_Size": [200, 200, 100] }] },
            { "name": "Puzzle", "components": [{ "type": "CustomPuzzleController", "m_Target": "target", "m_EasyPuzzle": "./Set" }],
              "children": [{ "name": "Set", "children": [)" +
                                               pieces + "] }] }] }");
        Scenes::Load("Table");
        m_Puzzle = Scenes::FindFirst<CustomPuzzleController>();
        m_Puzzle->SetPuzzleData(Scenes::FindFirst<PuzzleData>());
        m_Runtime.Frames(2);
    }
    ~Puzzle() override { Window::Close(); }

    // Writes one step for finger a: '+' presses, '>' moves. At('>', {30, -20, 0}) gives "a>30,-20
    // "; fractions are cut off, and the space separates it from the next step.
    static std::string At(char action, Vector3 position) {
        return std::string("a") + action + std::to_string(int(position.x)) + "," +
               std::to_string(int(position.y)) + " ";
    }
    // Grabs the piece in its middle, drags it near its place, and releases it.
    void Place(const PuzzlePiece& piece) {
        const Vector3 from = piece.Owner().Position();
        PlayFingers(m_Runtime, At('+', from) + At('>', {0, 0, 0}));
        m_Runtime.Frames(40); // lifted and straight
        // The picture's middle belongs at (0, 0), so the piece's home is its own position minus
        // the picture's. Held at (0, 0), piece 1 has the picture's middle at (160, -80), which
        // gives (-160, 80). Measured before the piece has its full size, the offset would be too
        // short: 0.84 of 160 is only 134.
        const Vector3 home = piece.Owner().Position() - piece.Render()->Position();
        // Let go 30 units to the right and 20 below, so the piece has to find the rest of the way
        // itself. The 50 frames give it time for that.
        PlayFingers(m_Runtime, At('>', home + Vector3(30, -20, 0)) + "a-");
        m_Runtime.Frames(50);
    }

    // Must stay above m_Runtime, whose initializer asks it for the folder. Members are built in
    // the order in which they are declared.
    TemporaryContent m_Files;
    Runtime m_Runtime{{.Content = {m_Files.Folder(), "content", "build/content"}, .Seed = 5}};
    Ref<CustomPuzzleController> m_Puzzle;
};

} // namespace

TEST_P(Puzzle, ShowsThePlainPictureWhenItIsSolved) {
    ASSERT_EQ(m_Puzzle->Pieces().size(), 6u);
    for (const auto& piece : m_Puzzle->Pieces()) {
        Place(*piece);
        EXPECT_TRUE(piece->IsInFinalPosition());
        // Wherever a piece lies in the picture, its own copy of the whole picture must now be
        // centred on (0, 0). Then the visible parts fit together.
        const Vector3 seen = piece->Render()->Position();
        EXPECT_NEAR(seen.x, 0, 0.01f);
        EXPECT_NEAR(seen.y, 0, 0.01f);
    }
    EXPECT_EQ(m_Puzzle->State(), PuzzleController::eState::ENDANIMPLAYING);
    const Picture solved = Drawing::Capture();
    // The solved puzzle is hidden before the whole picture is shown, so that the second capture
    // holds nothing of the pieces.
    m_Puzzle->Owner().SetActive(false);
    m_Puzzle->Owner().GetScene()->Roots()[0]->SetActive(true); // the whole picture
    const Picture plain = Drawing::Capture();
    // Two black captures would be equal as well. This makes sure that there is a picture to
    // compare.
    EXPECT_GT(plain.At(512, 300).b, 60) << "the sky of the picture";
    int different = 0;
    // The picture of 480 x 320 around (512, 384) covers x from 272 to 752 and y from 224 to 544.
    // Two pixels at each edge are left out, so only the inside is compared.
    for (int y = 226; y < 542; ++y)
        for (int x = 274; x < 750; ++x) {
            const Color32 a = solved.At(x, y), b = plain.At(x, y);
            // The differences of the three channels are added: 4 in each makes 12 and still
            // passes, 13 in all counts as a seam.
            if (std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 12) ++different;
        }
    EXPECT_EQ(different, 0) << "pixels that show a seam";
}

TEST_P(Puzzle, AHeldPieceLiesOverItsShadow) {
    const auto& piece = m_Puzzle->Pieces()[2];
    PlayFingers(m_Runtime, At('+', piece->Owner().Position()) + At('>', {0, 0, 0}));
    m_Runtime.Frames(40);
    const SceneObject& shadow = *piece->Render()->Child("Shadow");
    const Vector3 offset = shadow.Position() - piece->Render()->Position();
    EXPECT_TRUE(shadow.IsActiveSelf());
    // The camera stands at z = -100, so a greater z is farther away: the shadow is behind the
    // piece, and by the next check also below it.
    EXPECT_GT(offset.z, 0);
    EXPECT_LT(offset.y, 0);
    // Let go far above the picture's middle, where the piece doesn't belong, so it has to travel
    // back.
    PlayFingers(m_Runtime, At('>', {0, 300, 0}) + "a-");
    EXPECT_FALSE(shadow.IsActiveSelf());
    m_Runtime.Frames(5);
    EXPECT_LT(piece->Owner().Position().z, CustomPuzzlePiece::HOVER_LEVEL - 0.5f)
        << "it slips under the others";
    // The position is read anew, so the finger meets the piece on its way.
    PlayFingers(m_Runtime, At('+', piece->Owner().Position()) + "a-");
    m_Runtime.Frames(1);
    EXPECT_FALSE(shadow.IsActiveSelf()) << "a touch while it moves back, which doesn't grab it";
    m_Runtime.RunFor(1);
    EXPECT_FLOAT_EQ(piece->Owner().Position().z, CustomPuzzlePiece::HOVER_LEVEL);
}

// For example another child's finger, or the palm that holds the tablet.
TEST_P(Puzzle, ARestingFingerLocksNothing) {
    // Finger b goes down at (-480, 350), in the upper left corner and far from the row of pieces;
    // the minus belongs to the number. It stays down while finger a does all of Place, and is
    // lifted only at the end.
    PlayFingers(m_Runtime, "b+-480,350 ");
    const auto& piece = m_Puzzle->Pieces()[2];
    Place(*piece);
    EXPECT_TRUE(piece->IsInFinalPosition());
    PlayFingers(m_Runtime, "b-");
}

// The last argument makes the cut a part of the test's name, so each value must be unique and made
// of letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(Cuts, Puzzle,
                         testing::Values("DEFAULT", "FLIP_HORIZONTAL", "FLIP_VERTICAL", "FLIP_BOTH"),
                         [](const auto& info) { return std::string(info.param); });

// Two pieces, and a picture whose end animation plays twice. One of its sprites loops, one plays back and forth, one has no
// frames, and one ends after the picture's own clip.
TEST(PuzzleEnd, TheEndAnimationPlaysBeforeThePuzzleIsDone) {
    constexpr const char* CORNERS =
        R"("vertices": [[-9, 9], [9, 9], [-9, -9], [9, -9]], "uvs": [[0, 1], [1, 1], [0, 0], [1, 0]])";
    // Two frames at 2 a second, so one pass takes a second. The text ends with a comma, so another
    // object has to follow it in the list; "lost" does that below.
    const auto sprite = [](const std::string& id, const char* mode) {
        return R"({ "name": ")" + id + R"(", "id": ")" + id +
               R"(", "frames": [{ "m_ClipName": "a", "m_FPS": 2, "m_WrapMode": ")" + mode +
               R"(", "m_ClipFrames": ["Moon/new", "Moon/full"] }] },)";
    };
    const auto piece = [](const char* name, int x, float scale) {
        return std::string(R"({ "name": ")") + name + R"(", "position": [)" + std::to_string(x) +
               R"(, -200, -2], "scale": )" + std::to_string(scale) +
               R"(, "components": [{ "type": "BoxCollider", "m_Size": [160, 160, 10] },
                 { "type": "PuzzlePiece", "m_RotatitionAngle": -10 }] })";
    };
    const TemporaryContent files{
        {"resources/Atlases/Moon.json",
         std::string(R"({ "type": "PlumoSpriteAtlasData", "m_AtlasName": "Moon", "m_Sprites": ["new", "full"],
             "m_Resolutions": [{ "m_Scale": 1, "m_SpriteDataList": { "m_Keys": ["new", "full"], "m_Values": [
               { "name": "new", )") +
             CORNERS + R"(}, { "name": "full", )" + CORNERS + "}] } }] }"},
        {"scenes/Table.json",
         R"({ "objects": [
           { "name": "Camera", "position": [0, 0, -100], "components": [{ "type": "Camera" }] },
           { "name": "Picture", "components": [
             { "type": "ClipPlayer", "m_IsAutomatic": false, "m_Clip": { "name": "Rise", "length": 0.5,
               "curves": { "position.y": [[0, 0], [0.5, 50]] }, "events": [{ "time": 0.5, "method": "OnAnimOver" }] } },
             { "type": "PuzzleData", "m_NbOfTimeToPlayAnim": 2, "m_PuzzleBG": "./Pale",
               "m_SpriteAnim": ["round", "swing", "lost", "last"] }], "children": [
             { "name": "Pale", "components": [{ "type": "MeshRenderer", "m_Mesh": "Quad 20x10", "m_Material": "Sprite",
               "alpha": 0.25 }, { "type": "PuzzleBG" }] },)" +
             sprite("round", "LOOP") + sprite("swing", "PING_PONG") + sprite("last", "ONCE") +
             R"({ "name": "lost", "id": "lost", "components": [{ "type": "PlumoAnimatedSprite" }] }] },
           { "name": "Target", "id": "target", "components": [{ "type": "BoxCollider", "m_Size": [200, 200, 100] }] },
           { "name": "Puzzle", "components": [{ "type": "PuzzleController", "m_Target": "target", "m_EasyPuzzle": "./Easy",
             "m_HardPuzzle": "./Hard", "m_StartDifficulty": "HARD" }], "children": [
             { "name": "Easy", "children": [)" +
             piece("Whole", 0, 0.5f) + R"(] }, { "name": "Hard", "children": [)" + piece("Left", -300, 1) +
             "," + piece("Right", 300, 0.5f) + "] }] }] }"}};
    Runtime runtime({.Content = {files.Folder()}, .Seed = 2});
    TouchManager::Instance();
    Scenes::Load("Table");
    auto* puzzle = Scenes::FindFirst<PuzzleController>();
    puzzle->SetPuzzleData(Scenes::FindFirst<PuzzleData>());
    runtime.Frame();
    TouchManager::Instance().AddCamera(Camera::Main());
    NotificationRecorder listener;
    puzzle->RegisterObserver(&listener);
    const auto paleness = [] { return Scenes::FindObject("Pale")->FindComponent<Renderer>()->GetAlpha(); };
    // Drags each piece from where it lies to the target at (0, 0). One that has found its place is
    // then pulled towards (200, 100) and must not follow; one that hasn't is passed over, which
    // lets the same steps serve when the pieces can't be touched.
    const auto solve = [&] {
        for (const auto& piece : puzzle->Pieces()) {
            const Vector3 position = piece->Owner().Position();
            PlayFingers(runtime,
                        "a+" + std::to_string(int(position.x)) + "," + std::to_string(int(position.y)));
            runtime.Frames(60); // lifted
            PlayFingers(runtime, "a>0,0 a-");
            runtime.Frames(30);
            if (!piece->IsInFinalPosition()) continue;
            PlayFingers(runtime, "a+0,0 a>200,100 a-");
            EXPECT_EQ(piece->Owner().Position().x, 0) << "it stays where it belongs";
        }
    };

    ASSERT_EQ(puzzle->Pieces().size(), 2u);
    puzzle->SetPiecesActive(false);
    solve();
    EXPECT_EQ(puzzle->State(), PuzzleController::eState::PLACINGPIECE) << "the pieces weren't to be touched";
    puzzle->SetPiecesActive(true);
    EXPECT_NEAR(paleness(), 0.25f, 0.01f);
    solve();
    EXPECT_EQ(listener.Received, "ENDANIMPLAYING ");
    EXPECT_EQ(paleness(), 0) << "the pale copy makes room";
    EXPECT_FALSE(puzzle->Pieces()[0]->Owner().IsActive());
    // The picture's clip lasts 0.5 s but its sprites need a second, so two passes take about 2 s.
    // Since the last piece was let go, solve has already run 30 frames: here some 1.5 s are over,
    // and after the next wait some 2.7 s.
    runtime.RunFor(1);
    EXPECT_EQ(listener.Received, "ENDANIMPLAYING ") << "it plays twice, a second each";
    runtime.RunFor(1.2);
    EXPECT_EQ(listener.Received, "ENDANIMPLAYING PUZZLEDONE ");
    // Longer than a whole end animation, so a sprite that still loops would have time to report
    // the end again.
    runtime.RunFor(3);
    EXPECT_EQ(listener.Received, "ENDANIMPLAYING PUZZLEDONE ");

    listener.Received.clear();
    puzzle->SetDifficulty(PuzzleController::ePuzzleDifficulty::EASY, true);
    ASSERT_EQ(puzzle->Pieces().size(), 1u);
    solve();
    // The end animation has begun but has not reported its end. The 5 s that follow are more than
    // it would have needed, so a leftover of it would show.
    puzzle->Restart(true); // during the end animation
    EXPECT_NEAR(paleness(), 0.25f, 0.01f);
    runtime.RunFor(5);
    EXPECT_EQ(puzzle->State(), PuzzleController::eState::PLACINGPIECE)
        << "the old end finished the new puzzle";
    solve();
    runtime.RunFor(3);
    // The first ENDANIMPLAYING is from the round that was restarted, which never reported
    // PUZZLEDONE. The other two belong to the second round.
    EXPECT_EQ(listener.Received, "ENDANIMPLAYING ENDANIMPLAYING PUZZLEDONE ");
}
