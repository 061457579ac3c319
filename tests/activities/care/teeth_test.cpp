// Brushing teeth with scripted fingers. A rehearsal plays the whole activity.
#include "activities/care/activity_test.h"
#include "activities/care/teeth/finger_print_touch_zone.h"
#include "activities/care/teeth/teeth_brushing_canvas.h"
#include "activities/care/teeth/teeth_brushing_draggable_item.h"
#include "activities/care/teeth/teeth_brushing_view.h"
#include "media/audio_manager.h"
#include "presentation/sprites/plumo_sprite.h"

#include <algorithm>

using namespace engine;
using namespace Plumo;

namespace {

class TeethTest : public ActivityTest {
protected:
    // Only valid while the teeth activity is the current view: for another one the cast gives
    // null, which is dereferenced here.
    TeethBrushingView& View() { return *dynamic_cast<TeethBrushingView*>(CurrentView()); }
    SceneObject& Find(const char* path) { return *CurrentView()->Owner().Child(path); }
    // Drags an item onto a palm in four steps. The move to the palm is played twice, so the finger
    // already rests there before it is lifted. Both places are read when the script is built, so
    // the item is grasped where it lies at that moment.
    void Choose(const char* item, const char* palm) {
        const auto toText = [](const SceneObject& object) {
            const Vector3 at = object.Position();
            return std::to_string(int(at.x)) + "," + std::to_string(int(at.y)) + " ";
        };
        const std::string to = toText(Find(palm));
        Play("a+" + toText(Find(item)) + "a>" + to + "a>" + to + "a-");
    }
};

} // namespace

TEST_F(TeethTest, TheLastChosenBrushIsUsed) {
    Open("TEETH_BRUSHING");
    Choose("Selection/BrushYellow", "Selection/LeftPalm");
    m_Runtime->Frames(30);
    Choose("Selection/BrushRed", "Selection/LeftPalm");
    m_Runtime->Frames(60);
    // The yellow brush has to give up the palm to the red one and be back in its place within
    // these 60 frames.
    EXPECT_TRUE(Find("Selection/BrushYellow").FindComponent<TeethBrushingDraggableItem>()->IsAtStart());
    Choose("Selection/TubeGreen", "Selection/RightPalm");
    EXPECT_EQ(View().m_CurrenToothBrush, eToothBrushId::RED);
    EXPECT_EQ(View().m_CurrenToothPaste, eToothPasteId::GREEN);
    // The loop stops as soon as the next step appears and gives up after 15 taps.
    for (int i = 0; i < 15 && !Find("Reveal").IsActive(); ++i) { // however often it is tapped meanwhile
        Play("a+-172,-14 a-");
        m_Runtime->Frames(28);
    }
    EXPECT_TRUE(Find("Reveal").IsActive());
    // The many taps together may complete only one step.
    EXPECT_EQ(View().NumberOfStepsCompleted(), 1);
}

// No finger lies quite still.
TEST_F(TeethTest, ARestingThumbDoesNotTakeTheBrush) {
    Open("TEETH_BRUSHING");
    // The step is switched on directly, without choosing a brush and a paste first.
    Find("Brushing").SetActive(true);
    std::string fingers = "a+-400,-200";
    for (int i = 0; i < 60; ++i) {
        // The thumb trembles between x = -400 and -401, so it moves in each step without going
        // anywhere.
        fingers += " a>-40" + std::to_string(i % 2) + ",-200";
        // From step 40 on a second finger joins in at the origin and goes 5 units to the right per
        // step. In the last one, 59, it is at 5 * 19 = 95, and that is where the brush has to be.
        if (i >= 40) fingers += (i == 40 ? "&b+" : "&b>") + std::to_string(5 * (i - 40)) + ",0";
    }
    Play(fingers);
    EXPECT_NEAR(Find("Brushing/Brush").Position().x, 95, 1);
}

TEST_F(TeethTest, MissingPicturesAndFilmsDoNotBlockTheActivity) {
    const TemporaryContent files{
        {"resources/Materials/PasteLight.material.json", R"({ "shader": "Bitten" })"},
        {"resources/Materials/TeethClean.material.json", R"({ "shader": "Painted Over" })"},
        {"resources/Videos/ToothbrushSc4Outro.json",
         R"({ "type": "StreamingAssetsVideoResource", "m_VideoFileName": "Nowhere" })"}};
    Open("TEETH_BRUSHING", {}, &files);
    Choose("Selection/BrushBlue", "Selection/LeftPalm");
    Choose("Selection/TubeWhite", "Selection/RightPalm");
    // The limit keeps a blocked activity from running for ever; the assertion after it then ends
    // the test.
    for (int i = 0; i < 1800 && !Find("Water").IsActive(); ++i) m_Runtime->Frame();
    ASSERT_TRUE(Find("Water").IsActive());
    m_Runtime->Frames(90); // white
    Play("a+250,-190 a-");
    WaitFor("PLAY_MENU", 40);
}

TEST_F(TeethTest, TheMirrorHasRoomForTenFingerPrintsSideBySide) {
    Open("TEETH_BRUSHING");
    Find("Water").SetActive(true);
    auto& mist = *Find("Water/Mist").FindComponent<FingerPrintTouchZone>();
    // The mirror is asked first, and a print is added only if there is room for it.
    const auto press = [&](Vector2 position) {
        return mist.CanAddFingerPrint(position) && mist.AddFingerPrint(position);
    };
    EXPECT_TRUE(press({-400, 100}));
    // This is about 14 units from the first print and is refused, while the 80 units between the
    // next ones are enough.
    EXPECT_FALSE(press({-390, 110})) << "on another print";
    for (int i = 1; i < 10; ++i) EXPECT_TRUE(press({-400 + i * 80, 100}));
    // The place itself is free, 150 units above the row, so only the number of prints can be the
    // reason. The same place is accepted once the prints are removed.
    EXPECT_FALSE(press({0, 250})) << "the eleventh";
    mist.RemoveAllFingerPrints();
    EXPECT_TRUE(press({0, 250}));
}

TEST_F(TeethTest, TheRubbingSoundLastsUntilTheLastFingerIsLifted) {
    Open("TEETH_BRUSHING");
    Find("Reveal").SetActive(true);
    m_Runtime->Frame();
    const auto isHeard = [] {
        return AudioManager::Instance().IsLoopingSFXPlaying(TeethBrushingSFXConstants::TOOTHPASTE_REVEAL);
    };
    // The first finger is lifted while the second goes on rubbing: the sound must not end with the
    // first.
    Play("a+-300,0 b+-200,0 a- b>-180,0");
    EXPECT_TRUE(isHeard());
    Play("b-");
    EXPECT_FALSE(isHeard());
}
