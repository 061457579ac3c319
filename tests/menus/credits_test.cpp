// The credits: the order of their lines, dragging and flinging.
#include "engine/graphics/renderer.h"
#include "engine/graphics/text_mesh.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "menus/credits.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <set>

using namespace Plumo;

// Rolls small credits documents through a running scene and checks which lines exist, where they
// stand and how they answer to a finger. Start loads a scene and hands the callback to its
// credits; from then on a test advances the runtime and reads the lines back through Lines and
// TextOf. Touches go straight to the component, so time passes between them only when the test
// runs frames. The counter of endings is static and outlives a test, so a test that reads it sets
// it to zero first.
static int s_Overs = 0;
static void OnOver() { ++s_Overs; }

class CreditsTest : public testing::Test {
protected:
    void Start(const char* scene, const engine::Callback<>& over = nullptr) {
        engine::Scenes::Load(scene);
        m_Credits = engine::Scenes::FindFirst<Credits>();
        m_Credits->StartCredits(over);
    }
    static TouchEvent At(float y) { return {.position = {512, y}}; }
    // The existing lines, from the top.
    std::vector<engine::SceneObject*> Lines() const {
        std::vector<engine::SceneObject*> lines;
        // A line that is about to be destroyed can still be found in the tree, so it is skipped
        // here and doesn't count as shown.
        for (const auto* text : m_Credits->Owner().FindAllInChildren<engine::TextMesh>())
            if (!text->Owner().IsBeingDestroyed()) lines.push_back(&text->Owner());
        return lines;
    }
    static std::string TextOf(const engine::SceneObject* line) {
        return line->FindComponent<engine::TextMesh>()->Text();
    }

    // Has to stay above the runtime: members are built in this order and the runtime takes the
    // folder in its options. On the way out the runtime goes first, while the folder still exists.
    TemporaryContent m_Files{
        {"resources/XML/Credits/EN/Thanks.xml",
         R"(<credits><section><text type="heading">Voices</text><text>Ada</text></section>
            <other><section><text>Bo</text><note>no line</note><text type="copyright">2026</text><text>Cleo</text></section></other></credits>)"},
        {"resources/Line.json",
         R"({ "name": "Line", "components": [{ "type": "MeshRenderer" }, { "type": "TextMesh" }] })"},
        {"scenes/Roll.json", R"({ "objects": [
            { "name": "Roll", "components": [{ "type": "BoxCollider", "m_Size": [800, 700, 1] },
              { "type": "Credits", "m_FileName": "Thanks", "m_CreditsTextLineObj": "Line", "m_TopLimitTransform": "top",
                "m_BottomLimitTransform": "bottom", "m_IsAutoScroll": true, "m_NumLinesToScroll": 3, "m_ScrollSpeed": 200 }] },
            { "name": "Top", "id": "top", "position": [0, 100, 0] }, { "name": "Bottom", "id": "bottom", "position": [0, -100, 0] }] })"}};
    engine::Runtime m_Runtime{{.Content = {m_Files.Folder(), "content", "build/content"}}};
    engine::Ref<Credits> m_Credits;
};

TEST_F(CreditsTest, ShowTheirLinesInOrderAndEnd) {
    s_Overs = 0;
    Start("Roll", engine::Callback<>(&OnOver));
    std::string order;
    std::set<std::string> seen;
    // The limit of 600 frames turns credits that never end into a failure instead of an endless
    // loop.
    for (int frame = 0; frame < 600 && s_Overs == 0; ++frame) {
        const auto lines = Lines();
        EXPECT_LE(lines.size(), 3u);
        // A line stays for many frames, so its text is added only when it is first seen. This
        // needs texts that differ from each other. The note isn't expected, as it is no text
        // element.
        for (const auto* line : lines)
            if (seen.insert(TextOf(line)).second) order += TextOf(line) + " ";
        for (size_t i = 1; i < lines.size(); ++i)
            EXPECT_LT(lines[i]->Position().y, lines[i - 1]->Position().y);
        m_Runtime.Frame();
    }
    EXPECT_EQ(order, "Voices Ada Bo 2026 Cleo ");
    EXPECT_EQ(s_Overs, 1);
    // More frames after the end must neither bring lines back nor call the callback again.
    m_Runtime.Frames(5);
    EXPECT_TRUE(Lines().empty());
    EXPECT_EQ(s_Overs, 1);
}

TEST_F(CreditsTest, CanBeDraggedAndFlung) {
    Start("Roll");
    m_Runtime.Frame();
    const engine::Ref<engine::SceneObject> first = Lines().front();
    const float before = first->Position().y;
    m_Credits->OnTouchBegan(At(100));
    m_Credits->OnTouchMoved(At(105)); // too short for a drag
    m_Runtime.Frames(3);
    EXPECT_EQ(first->Position().y, before);
    m_Credits->OnTouchMoved(At(120)); // the drag begins
    m_Runtime.Frame();
    m_Credits->OnTouchMoved(At(320));
    // The way counts from 120, where the drag began, and not from the first touch at 100: 320 -
    // 120 = 200.
    EXPECT_NEAR(first->Position().y - before, 200, 0.1);
    m_Credits->OnTouchEnded(At(320));
    m_Runtime.Frames(30); // from 300 units a second, 400 slower each second
    // 30 frames are half a second, so the fling adds 150 - 50 = 100 to the 200 of the drag.
    EXPECT_NEAR(first->Position().y - before, 200 + 300 * 0.5 - 0.5 * 400 * 0.25, 8);
}

// If the finger rests before the release there is no fling: the credits continue to scroll from there.
TEST_F(CreditsTest, ScrollOnAfterADrag) {
    Start("Roll");
    m_Runtime.Frame();
    const engine::Ref<engine::SceneObject> first = Lines().front();
    // Pulls the lines down by 180 and leaves the finger on the screen, so that the caller decides
    // when it is lifted.
    const auto drag = [&] {
        m_Credits->OnTouchBegan(At(300));
        m_Credits->OnTouchMoved(At(280));
        m_Runtime.Frame();
        m_Credits->OnTouchMoved(At(100));
    };
    drag();
    m_Runtime.Frames(12);
    const float held = first->Position().y;
    m_Credits->OnTouchEnded(At(100));
    m_Runtime.RunFor(0.5);
    // Half a second at the scroll speed of 200 gives 100 units, upwards again although the drag
    // went down.
    EXPECT_NEAR(first->Position().y - held, 100, 5);
    drag();
    m_Credits->OnTouchEnded(At(100));
    // 300 units a second, slowed by 400 each second, come to rest after 0.75 seconds.
    m_Runtime.RunFor(0.8); // the fling has ended
    const float stopped = first->Position().y;
    m_Runtime.RunFor(0.5);
    EXPECT_NEAR(first->Position().y - stopped, 100, 5);
}

TEST_F(CreditsTest, LoopWithImages) {
    m_Files.Write(
        "resources/XML/Credits/EN/Round.xml",
        R"(<credits><text type="sectionTitle">Drawn by</text><text type="image">1</text></credits>)");
    for (const char* name : {"Moon", "Cat"})
        m_Files.Write(
            "resources/" + std::string(name) + ".json",
            R"({ "name": ")" + std::string(name) +
                R"(", "components": [{ "type": "MeshRenderer", "m_Mesh": "Quad 60x40", "m_Material": "Backdrops/Sparkle" }] })");
    m_Files.Write("scenes/Round.json",
                  R"({ "objects": [{ "name": "Roll", "components": [{ "type": "BoxCollider" },
        { "type": "Credits", "m_FileName": "Round", "m_CreditsTextLineObj": "Line", "m_ImageObjects": ["Moon", "Cat"],
          "m_TopLimitTransform": "top", "m_BottomLimitTransform": "bottom", "m_TopClipLimitTransform": "top",
          "m_BottomClipLimitTransform": "bottom", "m_IsAutoScroll": true, "m_IsLooping": true, "m_ScrollSpeed": 400 }] },
        { "name": "Top", "id": "top", "position": [0, 100] }, { "name": "Bottom", "id": "bottom", "position": [0, -100] }] })");
    s_Overs = 0;
    Start("Round", engine::Callback<>(&OnOver));
    const engine::SceneObject* cat = engine::Scenes::FindObject("Cat(Clone)");
    ASSERT_TRUE(cat);
    // The text of an image line is an index from zero into m_ImageObjects: 1 is the cat, so no
    // moon may be created.
    EXPECT_FALSE(engine::Scenes::FindObject("Moon(Clone)"));
    EXPECT_LT(cat->Position().y, Lines().front()->Position().y);
    const auto& material = *cat->FindComponent<engine::MeshRenderer>()->OwnMaterial();
    // The clip limits reach the material as the heights of the two limit objects.
    EXPECT_EQ(material.GetFloat("_PositionTop"), 100);
    EXPECT_EQ(material.GetFloat("_PositionBottom"), -100);
    m_Runtime.RunFor(3);
    // Three seconds at 400 units a second are 1200 units, several times the 200 between the
    // limits. A looping roll reports the end of each round.
    EXPECT_GE(s_Overs, 2);
    EXPECT_TRUE(engine::Scenes::FindObject("Cat(Clone)"));
    LogCapture log;
    m_Credits->ConsoleLog();
    EXPECT_NE(log.Take().find("|----- Type: SectionTitle\n|------- Text : Drawn by\n"), std::string::npos);
}
