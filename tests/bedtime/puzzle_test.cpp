// A jigsaw, solved by a finger in each of its four cuts: the pieces together show the plain picture.
#include "activities/bedtime/story/story_puzzle.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/picture/camera.h"
#include "engine/picture/drawing.h"
#include "engine/picture/window.h"
#include "flow/game_definitions.h"
#include "pack.h"
#include "presentation/fingers.h"
#include "presentation/touch/touch_manager.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

namespace {

// Solves a six-piece jigsaw with simulated touches and compares the result, pixel by pixel, with
// the plain picture. The constructor writes a scene that carries the cut under test, loads it and
// hands the puzzle its data. The test then carries the pieces home one after another, captures the
// window, swaps the puzzle for the plain picture and captures again. Both captures share one
// camera and one window, so what differs comes from the pieces.
class Puzzle : public testing::TestWithParam<const char*> {
protected:
    Puzzle() {
        EXPECT_TRUE(Window::Open({.Width = 1024, .Height = 768, .IsVisible = false}));
        SceneObject& eye = SceneObject::Create("Eye");
        eye.SetPosition({0, 0, -100});
        // Half the window's height, 768 / 2, so one unit of the scene is one pixel; the pixel loop
        // in the test counts on that.
        eye.AddComponent<Camera>().SetSize(384);
        TouchManager::Instance();

        std::string pieces, names;
        for (int i = 1; i <= 6; ++i) {
            const std::string mesh = "Puzzles/3x2x480x320/Piece" + std::to_string(i);
            // Piece 1 gets (160, -80) and piece 6 gets (-160, 80) in a 3x2 grid of 160-unit cells.
            const int x = 160 - (i - 1) % 3 * 160,
                      y = -80 + (i - 1) / 3 * 160; // from its own middle to the picture's
            pieces += R"({ "template": "Prefabs/Story/Piece", "position": [)" +
                      std::to_string(-440 + 176 * (i - 1)) +
                      R"(, -290, -2], "set": { "Picture/Object.position": [)" + std::to_string(x) + "," +
                      std::to_string(y) + R"(, 0], "Picture/MeshRenderer.m_Mesh": ")" + mesh + R"(" } },)";
        }
        // "Plain" has to stay the first object, because the test reaches it as root 0. It starts
        // inactive so that it can't show behind the pieces.
        m_Pack.Write("scenes/Table.json", R"({ "objects": [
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

    static std::string At(char what, Vector3 place) {
        return std::string("a") + what + std::to_string(int(place.x)) + "," + std::to_string(int(place.y)) +
               " ";
    }
    // Taken in its middle, carried near its own place, and let go.
    void Place(const PuzzlePiece& piece) {
        const Vector3 from = piece.Self().Position();
        PlayFingers(m_Runtime, At('+', from) + At('>', {0, 0, 0}));
        m_Runtime.Frames(40); // lifted and straight
        // Piece minus picture is where the piece belongs once the picture's middle lies at the
        // origin: an offset of (160, -80) gives (-160, 80). It is measured after the wait, since a
        // tilted piece would turn the offset too.
        const Vector3 home = piece.Self().Position() - piece.Render()->Position();
        // Let go 30 units right and 20 below, so the piece must cover the rest by itself.
        PlayFingers(m_Runtime, At('>', home + Vector3(30, -20, 0)) + "a-");
        m_Runtime.Frames(50);
    }

    // The runtime's content list uses this folder, so the pack must be declared, and thus built,
    // before the runtime.
    Pack m_Pack;
    Runtime m_Runtime{{.Content = {m_Pack.Folder(), "content", "build/content"}, .Seed = 5}};
    Ref<CustomPuzzleController> m_Puzzle;
};

} // namespace

TEST_P(Puzzle, ShowsThePlainPictureWhenItIsSolved) {
    ASSERT_EQ(m_Puzzle->Pieces().size(), 6u);
    for (const auto& piece : m_Puzzle->Pieces()) {
        Place(*piece);
        EXPECT_TRUE(piece->IsInFinalPosition());
        // The pieces rest in different cells; what they share when solved is a picture centred on
        // the origin.
        const Vector3 seen = piece->Render()->Position();
        EXPECT_NEAR(seen.x, 0, 0.01f);
        EXPECT_NEAR(seen.y, 0, 0.01f);
    }
    EXPECT_EQ(m_Puzzle->State(), PuzzleController::eState::ENDANIMPLAYING);
    const Picture solved = Drawing::Capture();
    // No frame runs between the two captures, so nothing else has time to move.
    m_Puzzle->Self().SetActive(false);
    m_Puzzle->Self().GetScene()->Roots()[0]->SetActive(true); // the whole picture
    const Picture plain = Drawing::Capture();
    // Two empty captures would agree everywhere; this makes sure that there is a picture to
    // compare.
    EXPECT_GT(plain.At(512, 300).b, 60) << "the sky of the picture";
    int different = 0;
    // The picture covers x 272 to 752 and y 224 to 544 around the window's middle; the loop stays
    // two pixels inside each edge.
    for (int y = 226; y < 542; ++y)
        for (int x = 274; x < 750; ++x) {
            const Color32 a = solved.At(x, y), b = plain.At(x, y);
            // The three channels share one allowance: 4 off in each makes 12 and passes, 13 in
            // total counts.
            if (std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 12) ++different;
        }
    EXPECT_EQ(different, 0) << "pixels that show a seam";
}

// The cut doubles as the test's name suffix, so it must be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Cuts, Puzzle,
                         testing::Values("DEFAULT", "FLIP_HORIZONTAL", "FLIP_VERTICAL", "FLIP_BOTH"),
                         [](const auto& info) { return std::string(info.param); });
