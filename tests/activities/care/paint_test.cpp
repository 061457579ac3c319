// Painting with scripted fingers on a small canvas: a unit of the world is a pixel of the screen and of the canvas.
#include "activities/care/paint/zone_canvas.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/window.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "notification_recorder.h"
#include "presentation/fingers.h"
#include "presentation/touch/touch_manager.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

using namespace engine;
using namespace Plumo;

namespace {

// 200 x 100 around the world's origin. The brush is a square of 2 x 2; the shape to cover a bar of 100 x 10.
constexpr const char* STAGE = R"({ "objects": [
  { "name": "Camera", "position": [0, 0, -100], "components": [{ "type": "Camera" }] },
  { "name": "Canvas", "id": "canvas", "components": [
    { "type": "MeshRenderer", "m_Mesh": "Quad 200x100", "m_Material": "Sprite" },
    { "type": "BoxCollider", "m_Size": [300, 200, 1] },
    { "type": "ZoneCanvas", "m_Renderer": ".", "m_CanvasSize": 200, "m_Height": 100, "m_CanvasColor": "#000000",
      "m_BrushTexture": "Dot", "m_BrushColor": "#ffffff", "m_CancelPreviousTouches": false }] },
  { "name": "Shape", "position": [0, 0, 5], "components": [
    { "type": "MeshRenderer", "m_Mesh": "Quad 100x10", "m_Material": "Bar" },
    { "type": "CanvasEvaluation", "m_Canvas": "canvas", "m_TextureRenderer": "." },
    { "type": "CanvasProgressionHelper", "m_AutofillCanvas": "filled" }] },
  { "name": "Filled", "id": "filled", "position": [0, 2000, 0], "components": [
    { "type": "MeshRenderer", "m_Mesh": "Quad 200x100", "m_Material": "Sprite" },
    { "type": "Canvas", "m_Renderer": ".", "m_BrushTexture": "Dot", "m_BrushScale": 10, "m_BrushColor": "#ffffff" }] },
  { "name": "ColouringBook", "position": [0, 1000, 0], "components": [
    { "type": "MeshRenderer", "m_Mesh": "Quad 200x100", "m_Material": "Sprite" },
    { "type": "ZoneCanvas", "m_Renderer": ".", "m_CanvasSize": 200, "m_Height": 100, "m_CanvasColor": "#000000",
      "m_CustomBrush": "Plumo Studios/Drawing Brushes/Zones", "m_Zones": "Zones" }] }] })";

// A page to colour in: a left and a right zone below a black sky, and a copy of it that fills itself.
constexpr const char* COLOURING_BOOK = R"({ "objects": [
  { "name": "Camera", "position": [0, 0, -100], "components": [{ "type": "Camera" }] },
  { "name": "Book", "id": "book", "components": [
    { "type": "MeshRenderer", "m_Mesh": "Quad 200x100", "m_Material": "Sprite" },
    { "type": "BoxCollider", "m_Size": [200, 100, 1] },
    { "type": "ZoneCanvas", "m_Renderer": ".", "m_CanvasSize": 200, "m_Height": 100, "m_CanvasColor": "#000000",
      "m_CustomBrush": "ZoneBrush", "m_BrushTexture": "Dot", "m_UseSmoothLine": false, "m_Zones": "Page",
      "m_ZonesRenderer": "./Lines", "m_OutlineShader": "Sprite" }], "children": [
    { "name": "Lines", "position": [0, 0, -1], "components": [{ "type": "MeshRenderer", "m_Mesh": "Quad 200x100" }] }] },
  { "name": "Page", "position": [0, 0, 5], "components": [
    { "type": "MeshRenderer", "m_Mesh": "Quad 200x100", "m_Material": "Page" },
    { "type": "ZoneCanvasEvaluation", "m_Canvas": "book", "m_TextureRenderer": ".", "m_CompleteRatio": 1 },
    { "type": "ZoneCanvasProgressionHelper", "m_AutofillCanvas": "filled" }] },
  { "name": "Filled", "id": "filled", "position": [0, 2000, 0], "components": [
    { "type": "MeshRenderer", "m_Mesh": "Quad 200x100", "m_Material": "Sprite" },
    { "type": "ZoneCanvas", "m_Renderer": ".", "m_CustomBrush": "ZoneBrush", "m_BrushTexture": "Dot",
      "m_BrushScale": 10, "m_CreateCanvasTexture": false }] }] })";

// Shapes that are not pictures: two boxes, and three drawn things of which two lie over each other.
constexpr const char* SHAPES = R"({ "objects": [
  { "name": "Camera", "position": [0, 0, -100], "components": [{ "type": "Camera" }] },
  { "name": "Shapes", "components": [{ "type": "CustomCanvasEvaluation", "m_IsGeneratePointsAtStart": false,
    "m_ConfigurationManagerKey": "EnoughPaint" }], "children": [
    { "name": "Box", "components": [{ "type": "BoxCollider", "m_Size": [20, 10, 1] }] },
    { "name": "Box", "position": [5, 0, 0], "components": [{ "type": "BoxCollider", "m_Size": [20, 10, 1] }] },
    { "name": "Drawn", "components": [{ "type": "MeshRenderer", "m_Mesh": "Quad 20x10" }] },
    { "name": "Same", "components": [{ "type": "MeshRenderer", "m_Mesh": "Quad 20x10" }] },
    { "name": "Ignored", "layer": "Ignored", "position": [100, 0, 0], "components": [
      { "type": "MeshRenderer", "m_Mesh": "Quad 10x10" }] }] }] })";

// Each test gets a fresh stage: pictures are drawn in code, saved to a temporary folder and loaded
// from there by name. With the camera over the origin, the tests can give world positions to the
// fingers and count pixels on the canvas.
class PaintTest : public testing::Test {
protected:
    PaintTest()
        : m_Files({{"scenes/Stage.json", STAGE}})
        , m_Runtime({.Content = {m_Files.Folder()}}) {
        Window::Open({.Width = 1024, .Height = 768, .IsVisible = false});
        // The folder has to exist before the first picture is saved, and all the pictures before
        // the scene that names them is loaded.
        std::filesystem::create_directories(m_Files.Folder() + "/resources");
        Picture(2, 2, {255, 255, 255, 255}).Save(m_Files.Folder() + "/resources/Dot.png");
        Picture bar(100, 10, {255, 0, 0, 255});
        // Checkpoints lie 10 units apart, from the left edge at -50 to the right one at 50 and in
        // the rows -5 and 5. That makes 11 columns by 2 rows, of which the clear pixels leave 10
        // points in the lower row.
        for (int x = 95; x < 100; ++x) // the last column of checkpoints lies outside the shape
            for (int y = 0; y < 10; ++y) bar.Edit(x, y) = {0, 0, 0, 0};
        for (int x = 0; x < 100; ++x) bar.Edit(x, 9) = {0, 0, 0, 0}; // and so does the upper row
        bar.Save(m_Files.Folder() + "/resources/Bar.png");
        Picture zones(32, 32, {0, 100, 0, 255});
        // The border lies at 20 of 32 columns, which is 125 of the 200 pixels of a canvas, since
        // 20 / 32 * 200 = 125.
        for (int x = 20; x < 32; ++x)
            for (int y = 0; y < 32; ++y) zones.Edit(x, y).g = 200;
        zones.Save(m_Files.Folder() + "/resources/Zones.png");
        Scenes::Load("Stage");
        m_Runtime.Frame();
        // The stage holds more than one canvas; the first one, called Canvas, is the one under the
        // fingers.
        m_Canvas = Scenes::FindFirst<TouchableCanvas>();
        m_Evaluation = Scenes::FindFirst<CanvasEvaluation>();
    }

    // Whether the canvas is painted there, from its middle, or on a pixel beside it: stamps have gaps.
    bool IsPainted(int x, int y) const {
        // World and canvas differ only by their origin: (0, 0) in the world is pixel (100, 50), so
        // (-50, 20) is pixel (50, 70). The neighbours to the left and below are read too, so x
        // should stay within -99 to 99 and y within -49 to 49.
        const Picture& picture = m_Canvas->CanvasTexture()->Pixels();
        for (const Vector2 by : {Vector2(0, 0), Vector2(1, 0), Vector2(0, 1), Vector2(1, 1)})
            if (picture.At(100 + x - int(by.x), 50 + y - int(by.y)).r > 127) return true;
        return false;
    }
    // Only the red channel is looked at. That fits white paint on black, but a pure green or blue
    // would count as unpainted.
    int CountPainted() const {
        return int(std::ranges::count_if(m_Canvas->CanvasTexture()->Pixels().Pixels,
                                         [](Color32 pixel) { return pixel.r > 127; }));
    }
    // In a script a letter names a finger: + puts it down, > moves it and - lifts it. Steps are
    // divided by spaces, and & joins what several fingers do in the same step.
    void Play(const std::string& script) { PlayFingers(m_Runtime, script); }

    // The order of these two matters: the runtime is given the folder of the files when it is
    // made, and members are destroyed in reverse, so the folder outlives the runtime.
    TemporaryContent m_Files;
    Runtime m_Runtime;
    TouchableCanvas* m_Canvas = nullptr;
    CanvasEvaluation* m_Evaluation = nullptr;
};

} // namespace

// A line is cut into equal parts and a stamp is set at the beginning of each. From 10 to 19 there
// are three parts of 3, with stamps at 10, 13 and 16; from 10 to 14 there are two parts of 2, at
// 10 and 12. The end gets no stamp, as the next piece of a stroke begins there and would paint it
// twice. A line without length still leaves one stamp.
TEST_F(PaintTest, AStrokeIsARowOfStampsWithoutItsEnd) {
    struct {
        Vector2 From, To;
        std::vector<int> Stamps; // columns in which one begins
    } cases[] = {
        {{10, 20}, {10, 20}, {10}}, {{10, 20}, {19, 20}, {10, 13, 16}}, {{10, 20}, {14, 20}, {10, 12}}};
    for (const auto& [from, to, stamps] : cases) {
        m_Canvas->Clear();
        m_Canvas->RenderLine(from, to);
        // A stamp covers 2 x 2 pixels and none of these overlap, so three stamps make 12 painted
        // pixels.
        EXPECT_EQ(CountPainted(), int(stamps.size()) * 4);
        for (const int x : stamps) EXPECT_TRUE(IsPainted(x - 100, 20 - 50)) << x;
    }
    m_Canvas->Clear();
    m_Canvas->SwitchBrushMode(Canvas::eBrushMode::BLEND);
    m_Canvas->RenderLine({10, 50}, {190, 50});
    m_Canvas->SwitchBrushMode(Canvas::eBrushMode::ERASE);
    // Erasing along the same line must set its stamps exactly where painting did, or single pixels
    // would be left over.
    m_Canvas->RenderLine({10, 50}, {190, 50});
    EXPECT_EQ(CountPainted(), 0);
}

// A piece is bent only if it is long enough and turns neither too little nor almost right round.
// The short piece turns by the same 45 degrees as the first case but is only about 10 pixels long
// instead of 25.
TEST_F(PaintTest, OnlyRealTurnsOfLongPiecesAreBent) {
    constexpr float DIAGONAL = 17.678f; // 25 pixels
    struct {
        const char* Name;
        Vector2 Piece;
        bool IsBent;
    } cases[] = {{"a turn", {DIAGONAL, DIAGONAL}, true},
                 {"straight on", {25, 0}, false},
                 {"back", {-25, 5}, false},
                 {"a short piece", {7, 7}, false}};
    for (const auto& [name, piece, isBent] : cases) {
        // The directions carry the stroke from one piece to the next, so each case needs new ones;
        // otherwise the first piece would itself be a turn from the case before.
        StrokeDirections directions;
        // This piece gives the stroke its heading to the right, from which the second one turns.
        m_Canvas->RenderSmoothLine({60, 50}, {80, 50}, directions);
        m_Canvas->RenderSmoothLine({80, 50}, Vector2(80, 50) + piece, directions);
        const Vector2 heading = glm::normalize(piece);
        // Both are directions of length 1, so a distance of 0.1 is an angle of nearly 6 degrees. A
        // bent piece leaves its curve in another direction than the straight way to its end.
        EXPECT_EQ(glm::distance(directions.m_BezierLastDirection, heading) > 0.1f, isBent) << name;
        // Bent or not, this direction is that of the straight piece.
        EXPECT_NEAR(glm::distance(directions.m_LastDirection, heading), 0, 1e-4) << name;
    }
}

TEST_F(PaintTest, EachFingerPaintsUnderItselfInItsOwnFrame) {
    Play("a+-50,20&b+50,-20");
    EXPECT_TRUE(IsPainted(-50, 20) && IsPainted(50, -20));
    // Finger a is lifted while b goes on, so the next step shows that b still continues its own
    // stroke.
    Play("a>-40,20&b>50,-10 a-");
    Play("b>50,0");
    EXPECT_TRUE(IsPainted(-45, 20) && IsPainted(50, -15) && IsPainted(50, -5));
    // The origin is the middle between the two places where the fingers came down; a stroke from
    // one to the other would run through it.
    EXPECT_FALSE(IsPainted(0, 0)) << "two strokes are joined";
    // Finger b has to be up before the canvas is cleared and the next part begins with a alone.
    Play("b-");

    m_Canvas->Clear();
    // The surface ends at y = 50, the collider at y = 100. A touch at 80 is therefore noticed and
    // remembered, but leaves no paint.
    Play("a+0,80 a>10,80"); // beside the surface, within the collider
    EXPECT_EQ(CountPainted(), 0);
    EXPECT_NEAR(m_Canvas->LastTouchPositionOfSelectedCamera().y, 80, 0.01);
    // Finger a is still down from the line before. Its way in is painted from near the edge, at
    // 48, and its way out from 30 upwards, at 31.
    Play("a>10,30 a>10,80"); // in from the edge, and out to it
    EXPECT_TRUE(IsPainted(10, 48) && IsPainted(10, 31));

    NotificationRecorder listener;
    m_Canvas->RegisterObserver(&listener);
    // Finger a is still down, so refusing touches ends its touch at once. The recorder's text
    // grows with each notification; that it stays the same afterwards shows that neither the late
    // lifting nor a new tap is reported.
    m_Canvas->SetAcceptsTouches(false);
    EXPECT_EQ(listener.Received, "TouchEnded ");
    Play("a- a+0,0 a-");
    EXPECT_EQ(listener.Received, "TouchEnded ");
    EXPECT_FALSE(IsPainted(0, 0));
}

TEST_F(PaintTest, TheShapeIsDoneWhenEnoughOfItIsHit) {
    ASSERT_EQ(m_Evaluation->CheckPointCount(), 10u);
    NotificationRecorder listener;
    m_Evaluation->RegisterObserver(&listener);
    // These are the points from -50 to 10. A line without length hits the point on which it lies.
    for (int i = 0; i < 7; ++i) EXPECT_TRUE(m_Evaluation->TestHits({-50 + i * 10, -5}, {-50 + i * 10, -5}));
    EXPECT_FALSE(m_Evaluation->TestHits({-50, -5}, {-50, -5})) << "hit again";
    // Eight of the ten points are enough, and the percentage is measured against those eight: 7 /
    // 8 = 0.875.
    EXPECT_FLOAT_EQ(m_Evaluation->Percentage(), 0.875f);
    EXPECT_FALSE(m_Evaluation->IsCompleted());
    // As with stamps, the end of the line is left out: 20 and 30 are hit, 40 is not. That makes 9
    // hits, one more than needed, and the percentage stops at 1.
    m_Evaluation->TestHits({20, -5}, {40, -5}); // two more
    EXPECT_TRUE(m_Evaluation->IsCompleted());
    EXPECT_EQ(m_Evaluation->HitCount(), 9);
    EXPECT_FLOAT_EQ(m_Evaluation->Percentage(), 1);

    listener.Received.clear();
    // The point at 40 is still free, but once the shape is completed a new hit is refused and no
    // observer hears of it.
    EXPECT_FALSE(m_Evaluation->TestHits({40, -5}, {40, -5}));
    EXPECT_EQ(listener.Received, "") << "a completed shape notifies nobody";
    // Erasing takes back all nine hits but not the completion; only Reset does that.
    m_Evaluation->ReverseHits({-50, -5}, {50, -5});
    EXPECT_EQ(m_Evaluation->HitCount(), 0);
    EXPECT_TRUE(m_Evaluation->IsCompleted());
    m_Evaluation->Reset();
    EXPECT_FALSE(m_Evaluation->IsCompleted());

    // Given hits count for nothing, and erasing them takes nothing away.
    m_Evaluation->SetForcedEvaluationCheckpointPointID("red");
    m_Evaluation->ReverseHits({-50, -5}, {-30, -5});
    EXPECT_EQ(m_Evaluation->HitCount(), 0);
    // The five points from 0 to 40 take the new value, which then wins over the given one.
    m_Evaluation->TestHits({0, -5}, {50, -5}, "blue");
    EXPECT_EQ(m_Evaluation->GetHighestPointValue().first, Value("blue"));
}

TEST_F(PaintTest, ThePictureSurvivesALostContext) {
    Play("a+0,0 a-");
    // The order is that of a real loss: the runtime is paused while the old window still exists,
    // and goes on only when there is a new one.
    m_Runtime.Pause(true);
    Window::Close(); // the system discards the textures
    Window::Open({.Width = 1024, .Height = 768, .IsVisible = false});
    m_Runtime.Pause(false);
    Play("a+20,0 a-");
    // The first stamp shows that the old picture came back, the second that it can still be
    // painted on.
    EXPECT_TRUE(IsPainted(0, 0) && IsPainted(20, 0));
}

TEST_F(PaintTest, APictureIsFinishedForTheChild) {
    auto* helper = Scenes::FindFirst<CanvasProgressionHelper>();
    helper->Initialize({0, 0, 0, 0}, true);
    // The scene gives this canvas no size of its own, hence the check of its width. It is filled
    // completely at once and only then fades in, from under half to full within 0.3 seconds.
    helper->InitiateCanvasAutofill();
    const Canvas& filled = *helper->AutofillCanvas();
    EXPECT_EQ(filled.CanvasTexture()->Width(), 200) << "as large as the one that was painted on";
    EXPECT_TRUE(
        std::ranges::all_of(filled.CanvasTexture()->Pixels().Pixels, [](Color32 c) { return c.a == 255; }));
    EXPECT_LT(filled.Surface()->GetAlpha(), 0.5f);
    m_Runtime.RunFor(0.3);
    EXPECT_EQ(filled.Surface()->GetAlpha(), 1);
}

TEST_F(PaintTest, PaintStaysInItsZoneAndLeavesNoHairlines) {
    // The colouring book is the last zone canvas of the stage. The fixture's helpers look at the
    // first canvas, so the painted pixels are counted here separately.
    ZoneCanvas* book = Scenes::FindAll<ZoneCanvas>().back();
    book->SetBrushTexture(Texture::LoadResource("Dot"));
    book->SetBrushScale(300); // covers everything
    const auto painted = [&] {
        return std::ranges::count_if(book->CanvasTexture()->Pixels().Pixels,
                                     [](Color32 pixel) { return pixel.r > 127; });
    };
    // A zone is known by the green of its pixels in the zones' picture, given as a part of 1.
    book->SetCurrentZoneGreenValue(100.0f / 255);
    book->RenderLine({100, 50}, {100, 50});
    // The count has to be exact. If the enlarged picture had greens between 100 and 200 at the
    // border, those pixels would belong to neither zone and stay black as a thin line.
    EXPECT_EQ(painted(), 125 * 100);
    book->SetCurrentZoneGreenValue(200.0f / 255);
    book->RenderLine({100, 50}, {100, 50});
    // The second stamp adds the other 75 columns to the 125 that are painted already, so nothing
    // is left between them.
    EXPECT_EQ(painted(), 200 * 100);
}

TEST_F(PaintTest, APageIsColouredInZoneAfterZone) {
    Picture page(40, 20, {0, 100, 0, 255});
    // A pixel of this picture covers 5 x 5 units of the page. The sky begins at row 15 of 20,
    // which is y = 25 in the world, and the zones meet at x = 0.
    for (int x = 0; x < 40; ++x)
        for (int y = 0; y < 20; ++y) page.Edit(x, y).g = y >= 15 ? 0 : x < 20 ? 100 : 200;
    page.Save(m_Files.Folder() + "/resources/Page.png");
    // The scene names this material as the brush of both books, so it has to be written before the
    // scene is loaded.
    m_Files.Write("resources/ZoneBrush.material.json",
                  R"({ "shader": "Plumo Studios/Drawing Brushes/Zones", "_MainTex": "Dot" })");
    m_Files.Write("scenes/ColouringBook.json", COLOURING_BOOK);
    Scenes::Load("ColouringBook", eSceneMode::SINGLE);
    m_Runtime.Frame();
    // The new scene has its own camera, which the touch manager is given before the first finger
    // is played.
    TouchManager::Instance().AddCamera(Camera::Main());
    // The fixture's pointer belongs to the stage that has just been replaced; IsPainted and
    // CountPainted need the canvas of the page.
    m_Canvas = Scenes::FindFirst<TouchableCanvas>();
    auto* evaluation = Scenes::FindFirst<ZoneCanvasEvaluation>();
    // Points lie every 10 units from edge to edge. The left zone has the 10 columns from -100 to
    // -10, the right one the 11 from 0 to 100, and the 8 rows from -50 to 20 are below the sky.
    EXPECT_EQ(evaluation->CheckPointCount(), (10u + 11) * 8) << "none in the sky";
    // The scene gives the Lines no material; the book gives them one that shows the picture of its
    // zones.
    EXPECT_EQ(Scenes::FindObject("Lines")->FindComponent<Renderer>()->SharedMaterial()->MainTexture(),
              Texture::LoadResource("Page"));
    EXPECT_EQ(evaluation->AllZoneGreenValues(), (std::vector{100 / 255.0f, 200 / 255.0f}));

    // The zone in which the finger comes down holds for the whole stroke, so the part beyond x = 0
    // leaves no paint.
    Play("a+-50,0 a>50,0 a-");
    EXPECT_TRUE(IsPainted(-50, 0) && IsPainted(-10, 0));
    EXPECT_FALSE(IsPainted(10, 0)) << "painted over the border";
    evaluation->TestHits({-50, 0}, {50, 0});
    // The five are -50, -40, -30, -20 and -10; the point at 0 already belongs to the right zone.
    EXPECT_EQ(evaluation->HitCount(), 5) << "beyond the border nothing is hit";
    evaluation->SetHits("Tobik");
    EXPECT_EQ(evaluation->HitCount(), 10 * 8) << "the whole zone";
    // This page asks for a ratio of 1, so all 168 points are needed and the 80 of the left zone
    // are not enough.
    EXPECT_FALSE(evaluation->IsCompleted());
    // The tap makes the right zone the current one, which the next SetHits then fills.
    Play("a+50,0 a-");
    evaluation->SetHits("Mirra");
    EXPECT_TRUE(evaluation->IsCompleted());
    // The right zone has 11 * 8 = 88 points against 80 in the left one.
    EXPECT_EQ(evaluation->GetHighestPointValue().first, Value("Mirra")) << "the larger half";

    const int before = CountPainted();
    Play("a+0,40 a>20,45 a-");
    EXPECT_EQ(CountPainted(), before) << "the sky belongs to no zone";

    auto* helper = Scenes::FindFirst<CanvasProgressionHelper>();
    helper->AutofillCanvas()->RenderLine({0, 0}, {9, 9}); // nothing to paint on yet
    // The ratio given here replaces the one from the scene, which was 1.
    helper->Initialize({0, 0, 0, 0}, 0.4f, true, false);
    EXPECT_EQ(evaluation->CompleteRatio(), 0.4f);
    EXPECT_TRUE(evaluation->ForceTestHits());
    helper->InitiateCanvasAutofill();
    const Picture& filled = helper->AutofillCanvas()->CanvasTexture()->Pixels();
    // The filling keeps to the zones as well: 15 of 20 rows are 75 of 100 pixels in height, and
    // the sky stays free.
    EXPECT_EQ(std::ranges::count_if(filled.Pixels, [](Color32 pixel) { return pixel.a == 255; }), 200 * 75);

    // What doesn't lie on the page belongs to the zone of its corner.
    evaluation->GenerateDynamicCheckpoints(evaluation->Owner());
    EXPECT_EQ(evaluation->AllZoneGreenValues(), std::vector{100 / 255.0f});
}

TEST_F(PaintTest, ShapesAreMadeOfBoxesAndOfWhatIsDrawn) {
    m_Files.Write("scenes/Shapes.json", SHAPES);
    m_Files.Write("resources/Configs/Configurations.json", R"({ "EnoughPaint": 0.25 })");
    Scenes::Load("Shapes", eSceneMode::SINGLE);
    m_Runtime.Frame();
    auto* shapes = Scenes::FindFirst<CanvasEvaluation>();
    // The scene turns off the making of points at the start, so there are none until the test asks
    // for them.
    EXPECT_EQ(shapes->CheckPointCount(), 0u);
    EXPECT_EQ(shapes->CompleteRatio(), 0.25f) << "as it is configured";
    shapes->GenerateCheckpoints();
    // A box of 20 x 10 has points in 3 columns and 2 rows. The two boxes overlap, but their points
    // are not merged.
    EXPECT_EQ(shapes->CheckPointCount(), 2u * 6) << "each box has its own";
    shapes->GenerateDynamicCheckpoints(shapes->Owner());
    // The new points replace those of the boxes. Drawn and Same cover each other and share 6, and
    // the square of 10 x 10 adds its 4 corners.
    EXPECT_EQ(shapes->CheckPointCount(), 6u + 4) << "what lies over each other shares them";
    // Despite its name, the given layer is the one that is kept: only the square lies on it, which
    // leaves 4 points.
    shapes->GenerateDynamicCheckpoints(shapes->Owner(), Scenes::FindObject("Ignored")->Layer());
    EXPECT_EQ(shapes->CheckPointCount(), 4u);
}

TEST_F(PaintTest, ASmallerShapeKeepsTheHitsThatStillHaveAPlace) {
    m_Evaluation->TestHits({-50, -5}, {20, -5});
    EXPECT_EQ(m_Evaluation->HitCount(), 7);
    // At half its width the bar reaches from -25 to 25, which has room for six columns of points,
    // the last of them again outside the shape.
    m_Evaluation->Owner().SetLocalScale({0.5f, 1, 1});
    const auto* shape = m_Evaluation->FindComponent<Renderer>();
    // Called in this way the hits are kept, as far as there are points for them: of 7 hits 5
    // remain. The call without arguments below drops them.
    m_Evaluation->GenerateReadableTextureCheckpoints(shape, std::string(Material::MAIN_TEXTURE), false,
                                                     false);
    EXPECT_EQ(m_Evaluation->CheckPointCount(), 5u);
    EXPECT_EQ(m_Evaluation->HitCount(), 5);
    EXPECT_EQ(m_Evaluation->Checkpoints()[0].Position, Vector2(-25, -5));
    m_Evaluation->GenerateReadableTextureCheckpoints();
    EXPECT_EQ(m_Evaluation->HitCount(), 0) << "a new shape begins unpainted";
}

TEST_F(PaintTest, AGlitteringBrushMixesItsColoursByThePartsOfItsPicture) {
    Picture glitter(3, 1, {0, 0, 0, 255});
    // The picture has one pixel of pure red, one of pure green and one of pure blue: a part for
    // each of the three colours of the brush.
    glitter.Edit(0, 0).r = glitter.Edit(1, 0).g = glitter.Edit(2, 0).b = 255;
    glitter.Save(m_Files.Folder() + "/resources/Glitter.png");
    m_Canvas->SetBrushTexture(Texture::LoadResource("Glitter"));
    // The three pixels become a stamp of 60 x 20, wide enough for each part to keep pixels of its
    // full colour even if the borders blend.
    m_Canvas->SetBrushScale(20);
    const Color highlight(1, 1, 0, 1), base(1, 0, 0, 1), outline(0, 0, 1, 1);
    const auto colours = [&] {
        std::set<std::tuple<int, int, int>> seen;
        // The black ground is collected too, so a comparison with the whole set has to name it.
        for (const Color32 c : m_Canvas->CanvasTexture()->Pixels().Pixels) seen.insert({c.r, c.g, c.b});
        return seen;
    };
    m_Canvas->SetBrushColor(highlight, base, outline);
    m_Canvas->RenderLine({100, 50}, {100, 50});
    // Yellow does not occur in the picture itself, so it can only come from the colours given to
    // the brush. Which part takes which colour is left open here.
    EXPECT_TRUE(colours().contains({255, 255, 0}) && colours().contains({255, 0, 0}) &&
                colours().contains({0, 0, 255}));
    m_Canvas->Clear();
    m_Canvas->SetBrushTexture(Texture::LoadResource("Dot"));
    m_Canvas->SetBrushColor({0, 1, 0, 1});
    m_Canvas->RenderLine({100, 50}, {100, 50});
    // Comparing the whole set also rules out mixed shades and any remains of the three colours.
    EXPECT_EQ(colours(), (std::set<std::tuple<int, int, int>>{{0, 0, 0}, {0, 255, 0}})) << "one colour again";
}
