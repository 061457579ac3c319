// Carousels under scripted fingers, on a screen of 1024 x 768 whose middle is 0, 0.
#include "core/time/pause_manager.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"
#include "engine/objects/scenes.h"
#include "engine/sound/audio_source.h"
#include "log_capture.h"
#include "media/audio_manager.h"
#include "media/sounds.h"
#include "presentation/fingers.h"
#include "presentation/scrolling/item_container.h"
#include "presentation/scrolling/item_manager.h"
#include "presentation/scrolling/momentum_scroll_behaviour.h"
#include "presentation/scrolling/scroll_data.h"
#include "presentation/scrolling/scroll_item_controller.h"
#include "presentation/scrolling/scroll_touch_controller.h"
#include "presentation/widgets/ui_button.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <sstream>

using namespace engine;
using namespace Plumo;

namespace {

// The padding is written into the scene and used again by the checks of gaps, so both change
// together. MOST itself isn't reached by the sizes.
constexpr float PADDING = 20, LEAST = 90, MOST = 150; // of entries
// In world units. Places are sums of many float steps, so most of them are compared with this
// tolerance.
constexpr float CLOSE = 0.05f;

// A scene with one carousel from side to side (or from bottom to top) and a list of numbered entries, each with a button.
// The touch area (strip) covers the screen; or it is narrow, and a finger that leaves it no longer scrolls.
std::string CarouselScene(int items, const std::string& settings, bool isNarrow) {
    // The settings are pasted behind the controller's other fields, so a text that isn't empty
    // must begin with a comma. The direction is recognised by the mere mention of m_IsVertical. A
    // vertical list then begins at y 380 and runs down to -380.
    std::ostringstream scene;
    const bool isVertical = settings.find("m_IsVertical") != std::string::npos;
    const char *begin = isVertical ? "[0, 380]" : "[-380, 0]", *end = isVertical ? "[0, -380]" : "[380, 0]";
    scene << R"({"objects": [
        {"name": "Camera", "id": "camera", "position": [0, 0, -500], "components": [{"type": "Camera"}]},
        {"name": "TouchManager", "components": [{"type": "TouchManager", "m_Cameras": ["camera"]}]},
        {"name": "Begin", "id": "begin", "position": )"
          << begin << R"(}, {"name": "End", "id": "end", "position": )" << end << R"(},
        {"name": "List", "id": "list", "components": [{"type": "ScrollData"}], "children": [)";
    for (int i = 0; i < items; ++i) {
        // Sizes differ from entry to entry, so that a mistake in adding them up shows: 90, 127,
        // 104, 141, 118 and so on, from 90 to 149, repeating after 60 entries.
        const float size = LEAST + float(i * 37 % int(MOST - LEAST));
        // The list sorts its entries by name. Counting from 100 gives names of equal length up to
        // entry 899, so the order of the names is the order of the numbers; Entry10 would come
        // before Entry2.
        scene
            << (i ? ", " : "") << R"({"name": "Entry)" << 100 + i
            << R"(", "components": [{"type": "ScrollDataItem", "m_ItemId": ")" << i
            << R"(", "m_ToBeDisplayed": "./Look"}], "children": [{"name": "Look", "components": [{"type": "BoxCollider", "m_Size": [)"
            << size << ", " << size << R"(, 1]}], "children": [{"name": "Button)" << i
            << R"(", "components": [
                {"type": "BoxCollider", "m_Size": [60, 60, 1]}, {"type": "UIButton", "m_TouchPriority": "Interface6"}]}]}]})";
    }
    // The strip stands nearer to the camera than the entries, at z -50, and covers them. The
    // buttons get a touch priority of their own so that they can still be hit through it.
    scene << R"(]},
        {"name": "Carousel", "id": "carousel", "components": [{"type": "ScrollItemController", "m_InitialScrollData": "list",
          "m_BeginClippingPoint": "begin", "m_EndClippingPoint": "end", "m_FixedPadding": )"
          << PADDING << R"(, "m_DetectsButtonsInItemContainer": true, "m_MaxScrollableAngleInDegrees": 60)"
          << settings << R"(}]},
        {"name": "Strip", "position": [0, 0, -50], "components": [{"type": "BoxCollider", "m_Size": )"
          << (isNarrow ? "[200, 200, 1]" : "[1024, 768, 1]") << R"(},
          {"type": "ScrollTouchController", "m_ScrollItemController": "carousel", "m_DraggingOutsideCancels": )"
          << (isNarrow ? "true" : "false") << R"(}]},
        {"name": "Screen", "components": [{"type": "EventRecorder", "m_SubjectsList": ["carousel"]}]}]})";
    return scene.str();
}

// Observes the carousel and writes down its callbacks as text, in the order in which they arrive,
// so that a test can compare a whole sequence with one string.
class EventRecorder : public ItemManager {
public:
    // Reading empties the record, so each check sees what has happened since the one before.
    std::string Take() { return std::exchange(m_Events, ""); }

protected:
    void OnItemTouchTap(ItemContainer& container) override { Record("tap " + container.ItemId()); }
    void OnItemTouchDrag(ItemContainer& container) override { Record("drag " + container.ItemId()); }
    void OnItemTouchDrop(ItemContainer& container) override { Record("drop " + container.ItemId()); }
    void OnButtonFire(UIButton& button) override { Record("fire " + button.Name()); }
    void OnScrollSelectItem(ScrollDataItem* item) override {
        // A selection may be empty, so the pointer is tested here, whereas a snap is expected to
        // name an entry.
        Record("select " + (item ? item->ItemId() : "nothing"));
    }
    void OnItemSnap(ScrollDataItem* item) override { Record("snap " + item->ItemId()); }
    void OnScrollStarted(ScrollDataItem*) override { Record("start"); }
    void OnScrollFinished() override { Record("finish"); }

private:
    void Record(const std::string& what) {
        m_Events += (m_Events.empty() ? "" : ", ") + what;
        // The event is recorded before the carousel is destroyed. Comparing the beginning lets
        // "select" match "select 3". The test for an empty m_Ends is needed because every text
        // starts with an empty one, and the first event would then destroy the carousel.
        if (!m_Ends.empty() && what.starts_with(m_Ends)) Destroy(Scenes::FindObject("Carousel"));
    }
    std::string m_Events;

public:
    std::string m_Ends; // the event at which it destroys the carousel
};
REGISTER_TYPE(EventRecorder)

class ScrollingTest : public testing::Test {
protected:
    void Load(int items, const std::string& settings, bool isNarrow = false) {
        Open(CarouselScene(items, settings, isNarrow));
    }
    // Loads the usual scene of 25 entries with another class in place of the carousel's. The class
    // must derive from ScrollItemController, or Open doesn't find it. The quotes belong to the
    // searched text so that the property m_ScrollItemController can't match.
    void LoadAs(const std::string& kind, const std::string& settings) {
        const std::string type = "\"ScrollItemController\"";
        std::string scene = CarouselScene(25, settings, false);
        Open(scene.replace(scene.find(type), type.size(), '"' + kind + '"'));
    }
    void Open(const std::string& scene) {
        m_Files.Write("scenes/List.json", scene);
        Scenes::Load("List", eSceneMode::SINGLE);
        // Lets the components begin and the carousel lay out its entries before anything is looked
        // up. The events of this phase are thrown away below, so tests start with an empty record.
        m_Runtime.Frames(2);
        m_Carousel = Scenes::FindObject("Carousel")->FindComponent<ScrollItemController>();
        m_Recorder = Scenes::FindObject("Screen")->FindComponent<EventRecorder>();
        m_Recorder->Take();
        // Entries that aren't shown are inactive, and their buttons must be counted too once they
        // scroll into view; hence the search includes inactive objects.
        for (UIButton* button : Scenes::FindAll<UIButton>(true))
            button->ButtonFiredResponse.Add(Callback<>(button, [this] { ++m_Fires; }));
    }
    // In the script, a+ puts finger a down at a place, a> moves it there and a- lifts it; b is a
    // second finger. It returns the events since the last reading, or nothing in scenes that were
    // loaded without Open and have no recorder.
    std::string Play(const std::string& fingers) {
        PlayFingers(m_Runtime, fingers);
        return m_Recorder ? m_Recorder->Take() : "";
    }
    // The entry's place along the direction of scrolling. Slots are reused for other entries, so
    // the slot is looked up anew each time. The entry must be in a slot at that moment.
    float PlaceOf(int item) const {
        const int index = m_Carousel->GetItemContainerIndex(item);
        return m_Carousel->Along(m_Carousel->Container(index)->Owner().Position());
    }
    // True if a list without a loop rests against one of its ends, where the nearest entry can't
    // reach the middle. An end is reached when the outermost entry is one padding away from the
    // edge. The id 24 fits the list of 25 entries, the one without a loop in the random games.
    bool IsAtEnd() const {
        const auto window = m_Carousel->Clipping();
        if (m_Carousel->IsLoopable()) return false;
        for (const auto& container : m_Carousel->ItemContainers()) {
            const auto extent = m_Carousel->ExtentOf(*container);
            if (container->ItemId() == "0" && std::abs(extent.Begin - PADDING - window.Begin) < CLOSE)
                return true;
            if (container->ItemId() == "24" && std::abs(extent.End + PADDING - window.End) < CLOSE)
                return true;
        }
        return false;
    }
    // Checks the visible entries: consecutive, from edge to edge, none twice, none beyond the list's ends. Returns the error.
    std::string Fault() const {
        // Recycling moves slots from one end to the other, so their index says nothing about their
        // place. They are sorted by where they begin, and then neighbours can be compared.
        std::vector<int> order(size_t(m_Carousel->ContainerCount()));
        for (size_t i = 0; i < order.size(); ++i) order[i] = int(i);
        const auto extent = [&](int i) { return m_Carousel->ExtentOf(*m_Carousel->Container(i)); };
        std::ranges::sort(order, {}, [&](int i) { return extent(i).Begin; });
        const auto window = m_Carousel->Clipping();
        const int items = m_Carousel->ScrollData()->Count();
        const float padding = m_Carousel->PaddingPerItem();
        for (size_t i = 0; i < order.size(); ++i) {
            const ItemContainer& container = *m_Carousel->Container(order[i]);
            const int item = m_Carousel->ScrollItemReferenceIndex(order[i]);
            if (container.ItemId() != std::to_string(item) || !container.HoldsItem() ||
                !container.Item()->IsActive())
                return "an empty slot for " + std::to_string(item);
            if (i == 0) continue;
            // The remainder lets a looping list continue from its last entry to the first: with 25
            // entries, 24 is followed by 0.
            if (item != (m_Carousel->ScrollItemReferenceIndex(order[i - 1]) + 1) % items)
                return "entries in the wrong order";
            if (std::abs(extent(order[i]).Begin - extent(order[i - 1]).End - padding) > CLOSE) return "a gap";
        }
        // The padding outside of the outermost entries counts as covered. With an edge at -380 and
        // a padding of 20, the first entry may begin at -360 at most, which is also where the
        // first entry of a list at rest at its beginning stands.
        if (extent(order.front()).Begin - padding > window.Begin + CLOSE) return "a gap at the beginning";
        if (extent(order.back()).End + padding < window.End - CLOSE) return "a gap at the end";
        return {};
    }

    // The order matters here as well: the runtime reads the folder of the files when it is
    // constructed.
    TemporaryContent m_Files;
    Runtime m_Runtime{{.Content = {m_Files.Folder()}}};
    // These references become empty when their objects are destroyed, which the tests that close
    // the carousel rely on.
    Ref<ScrollItemController> m_Carousel;
    Ref<EventRecorder> m_Recorder;
    int m_Fires = 0; // of buttons in entries
};

} // namespace

// A thousand short games with all kinds of lists: drags, flicks and jumps at any frame rate, with slow frames among them.
class RandomTouchesTest : public ScrollingTest {
protected:
    void Step() {
        // 60 stands twice and is therefore picked twice as often as the others. At 4 frames a
        // second a single frame lasts a quarter of a second, in which a list can pass several
        // entries at once.
        const std::vector<int> rates{4, 30, 60, 60, 120};
        Clock::SetFrameLength(1.0 / Random::Pick(rates));
        m_Runtime.Frame();
        // The list is checked after every frame, even in the middle of a drag. An exception ends
        // the game from any depth, and the test prints it together with the story.
        if (const std::string fault = Fault(); !fault.empty()) throw std::runtime_error(fault);
    }
    // Does one random thing and adds it to the story: 0 jumps to an entry, 1 scrolls to one, 2 and
    // 3 lift the finger if it is down, and anything else moves it, up to 1000 pixels each way
    // below 6 and up to 90 from 6 on.
    void Act() {
        const int chance = Random::Int(0, 12), item = Random::Int(0, m_Carousel->ScrollData()->Count());
        if (chance == 0) {
            m_Story += " at " + std::to_string(item);
            m_Carousel->SnapToItem(item);
        } else if (chance == 1) {
            m_Story += " to " + std::to_string(item);
            m_Carousel->ScrollTo(Random::Float(100, 4000), item, true, false);
        } else if (m_IsDown && chance < 4) {
            Lift();
        } else {
            const float reach = chance < 6 ? 1000 : 90;
            const Vector2 way(Random::Float(-reach, reach), Random::Float(-reach, reach));
            // Keeps the finger on the screen of 1024 x 768, since a long move could lead far
            // beyond it.
            m_Finger = glm::clamp(m_Finger + way, Vector2(0), Vector2(1023, 767));
            m_Story += " " + std::to_string(int(m_Finger.x)) + "," + std::to_string(int(m_Finger.y));
            // The first touch must put the finger down before it can move, which m_IsDown decides.
            Input::Touch(1, m_IsDown ? Input::eTouch::MOVE : Input::eTouch::DOWN, m_Finger);
            m_IsDown = true;
        }
    }
    void Lift() {
        // Does nothing if the finger is up already, so the end of a game can call it in any case.
        if (!std::exchange(m_IsDown, false)) return;
        m_Story += " up";
        Input::Touch(1, Input::eTouch::UP, m_Finger);
    }
    void PlayShortGame() {
        // The story starts afresh, but the list isn't loaded again: a game begins where the one
        // before ended, which matters when a failure is replayed by hand.
        m_Story.clear();
        for (int i = 0; i < 12; ++i) {
            Act();
            Step();
        }
        Lift();
        Step();
        // A list that never comes to rest would hang the test, so it has to stop within 2000
        // frames. The finger is up by now and nothing else drives it.
        for (int i = 0; m_Carousel->IsScrolling(); ++i) {
            if (i > 2000) throw std::runtime_error("no rest");
            Step();
        }
        const float away = std::abs(m_Carousel->FromCenter(m_Carousel->SelectedIndex()));
        // With snapping, the selected entry must stand in the middle, except at the ends of a list
        // without a loop.
        if (m_Carousel->SnapItems() && away > CLOSE && !IsAtEnd())
            throw std::runtime_error("the list doesn't rest on an entry");
    }
    // The frame length belongs to the clock and not to this fixture, so the last random one would
    // carry over into the tests that follow.
    ~RandomTouchesTest() override { Clock::SetFrameLength(0); }

    std::string m_Story;
    Vector2 m_Finger{512, 384};
    bool m_IsDown = false;
};

// Combines three behaviours, three ways of resting and three lists to 27 carousels with 38 games
// each, 1026 in all. Every second carousel is vertical. The fixed seed repeats the same games in
// each run, so a failure can be found again.
TEST_F(RandomTouchesTest, KeepTheListConsistent) {
    const std::string kinds[] = {"", R"(, "m_ScrollBehaviourType": "MOMENTUM", "m_Decceleration": 2000)",
                                 R"(, "m_ScrollBehaviourType": "ONESLIDE")"};
    const std::string rests[] = {"", R"(, "m_SnapItems": true, "m_FirstItemAtBegin": false)",
                                 R"(, "m_SnapItems": true, "m_FirstItemAtBegin": false, "m_SnapSpeed": 700)"};
    const std::pair<int, std::string> lists[] = {
        {25, ""},
        {25, R"(, "m_IsLoopable": true)"},
        {6, R"(, "m_IsLoopable": true)"}}; // the last one hardly scrolls
    Random::Seed(3);
    int list = 0;
    for (const auto& kind : kinds)
        for (const auto& rest : rests)
            for (const auto& [entries, end] : lists) {
                const std::string settings =
                    kind + rest + end + (list++ % 2 ? R"(, "m_IsVertical": true)" : "");
                Load(entries, settings);
                for (int game = 0; game < 38; ++game)
                    ASSERT_NO_THROW(PlayShortGame()) << m_Story << " in " << entries << settings;
            }
}

// The same flick at 30, 60 and 120 frames a second.
TEST_F(ScrollingTest, AFlickRunsEquallyFarAtAnyFrameRate) {
    // With a constant deceleration the list runs on for the square of the speed divided by twice
    // the deceleration: 1500 * 1500 / 4000 = 562.5 units, whatever the frame rate.
    constexpr float SPEED = 1500, SLOWER = 2000;
    Load(1000, R"(, "m_ScrollBehaviourType": "MOMENTUM", "m_Decceleration": 2000)");
    for (const int rate : {30, 60, 120}) {
        m_Carousel->SnapToItem(500);
        Clock::SetFrameLength(1.0 / rate);
        // Entry 502 is watched because it stays in view during the drag. One step is 50 units at
        // 30 frames a second, 25 at 60 and 12.5 at 120.
        const float before = PlaceOf(502), step = SPEED / float(rate);
        float finger = 800;
        Input::Touch(1, Input::eTouch::DOWN, {finger, 384});
        m_Runtime.Frame();
        // A fifth of a second: 6, 12 or 24 steps, which in each case move the finger by 300, from
        // 800 to 500.
        for (int i = 0; i < rate / 5; ++i) {
            Input::Touch(1, Input::eTouch::MOVE, {finger -= step, 384});
            m_Runtime.Frame();
            EXPECT_NEAR(PlaceOf(502) - before, finger - 800, CLOSE) << "the entry isn't under the finger";
        }
        Input::Touch(1, Input::eTouch::UP, {finger, 384});
        std::vector<float> steps;
        do {
            const float from = m_Carousel->FromCenter(m_Carousel->SelectedIndex());
            // The selection passes on to another slot as the list moves. The slot is remembered
            // before the frame, so that both distances belong to the same one and their difference
            // is the way of this frame.
            const int watched = m_Carousel->SelectedIndex();
            m_Runtime.Frame();
            steps.push_back(from - m_Carousel->FromCenter(watched));
        } while (m_Carousel->IsScrolling());
        // The first frame after the lift has to continue at nearly the finger's speed; otherwise
        // the list would visibly jerk.
        EXPECT_NEAR(steps.front(), step, step * 0.05f) << "the speed changes when the finger is lifted";
        const float way = std::accumulate(steps.begin(), steps.end(), 0.0f);
        EXPECT_NEAR(way, SPEED * SPEED / 2 / SLOWER, 10) << rate;
    }
    Clock::SetFrameLength(0);
}

TEST_F(ScrollingTest, OnlyATapOnAListAtRestIsATap) {
    Load(25, R"(, "m_ScrollBehaviourType": "MOMENTUM", "m_Decceleration": 1000)");
    // Tells whether a button fired during these moves, and resets the counter for the next
    // question.
    const auto fires = [&](const std::string& fingers) {
        Play(fingers);
        return std::exchange(m_Fires, 0) > 0;
    };
    const float first = PlaceOf(1);
    const std::string at = std::to_string(int(first)) + ",0";
    // A finger trembles a little during a tap: 5 units aside and 3 up still count as one, but 30
    // units don't, even though the list stands at its beginning and can't follow the finger.
    EXPECT_TRUE(fires("a+" + at + " a>" + std::to_string(int(first) + 5) + ",3 a-"));
    EXPECT_FALSE(fires("a+" + at + " a>" + std::to_string(int(first) + 30) + ",0 a-"))
        << "a drag at the end of the list was a tap";
    EXPECT_FALSE(fires("a+0,0 a>-60,0 a-")) << "a flick was a tap";
    ASSERT_TRUE(m_Carousel->IsScrollingMomentum());
    m_Runtime.Frame();
    // A finger stops the moving list over the middle of an entry: it stops in this frame, and no button fires.
    const int caught = m_Carousel->SelectedIndex();
    // Follows the slot and not the entry, and compares exactly below: a list that is held must not
    // creep by even a fraction.
    const auto where = [&] { return m_Carousel->Along(m_Carousel->Container(caught)->Owner().Position()); };
    const float before = where();
    EXPECT_FALSE(fires("a+" + std::to_string(int(before)) + ",0"));
    EXPECT_EQ(where(), before);
    EXPECT_FALSE(fires("a-"));
    m_Runtime.Frames(30);
    EXPECT_EQ(where(), before);
    // The list is at rest now, so the same touch that merely stopped it before is a tap.
    EXPECT_TRUE(fires("a+" + std::to_string(int(before)) + ",0 a-"));
}

// --- The list

TEST_F(ScrollingTest, EntriesAreSortedByName) {
    m_Files.Write("scenes/Names.json",
                  R"({"objects": [{"name": "List", "components": [{"type": "ScrollData"}], "children": [
        {"name": "B", "components": [{"type": "ScrollDataItem", "m_ItemId": "b", "m_ToBeDisplayed": "./Look", "m_HighlightItem": "./Light"}],
         "children": [{"name": "Look"}, {"name": "Light"}]},
        {"name": "a", "components": [{"type": "ScrollDataItem", "m_ItemId": "a"}]},
        {"name": "Éva", "components": [{"type": "ScrollDataItem", "m_ItemId": "eva"}]},
        {"name": "C", "components": [{"type": "ScrollDataItem", "m_ItemId": "c"}]}, {"name": "f", "components": [{"type": "ScrollDataItem", "m_ItemId": "f"}]}]}]})");
    Scenes::Load("Names", eSceneMode::SINGLE);
    auto& list = *Scenes::FindObject("List")->FindComponent<ScrollData>();
    const auto order = [&] {
        std::string ids;
        for (const auto& item : list.ComponentList()) ids += item->ItemId() + " ";
        return ids;
    };
    const auto item = [&](const char* id) { return list.GetScrollDataItemItemByItemId(id); };
    // Case and accents don't count: B comes after a, and Éva is sorted like eva. A comparison of
    // bytes would put the capitals first and Éva last.
    EXPECT_EQ(order(), "a b c eva f ");
    // The first argument is moved and the second is the neighbour it is moved to. From a b c eva
    // f, f goes before b, then a goes after c, which leaves f b c a eva. Without a neighbour the
    // entry goes to the end.
    list.InsertBefore(item("f"), item("b")); // a move keeps the entry
    list.InsertAfter(item("a"), item("c"));
    EXPECT_EQ(order(), "f b c a eva ");
    list.InsertBefore(item("f"), nullptr);
    EXPECT_EQ(order(), "b c a eva f ");

    SceneObject& look = *item("b")->m_ToBeDisplayed;
    EXPECT_FALSE(look.IsActive());
    // A highlight set on a hidden entry is remembered, and its light goes on when the entry
    // becomes visible.
    list.HighlightItem("b"); // not shown yet
    list.SetComponentVisible(item("b"), true);
    EXPECT_TRUE(item("b")->GetHighlightItem()->IsActive());
    // At most one entry is highlighted, so choosing another one takes the highlight from b. Entry
    // a has no light of its own, which must not matter.
    list.HighlightItem("a");
    EXPECT_FALSE(item("b")->ItemIsHighlighted());
    list.HighlightItem("b");
    EXPECT_TRUE(item("b")->ItemIsHighlighted());
    list.UnHighlightItem();
    EXPECT_FALSE(item("b")->GetHighlightItem()->IsActive());
}

TEST_F(ScrollingTest, ACarouselHasAsManySlotsAsItNeeds) {
    // Three entries of 90, 127 and 104 units with their paddings need about 400 of the 760 between
    // the two points, so the list has no reason to scroll.
    Load(3, "");
    EXPECT_EQ(m_Carousel->ContainerCount(), 3);
    EXPECT_FALSE(m_Carousel->IsScrollable());
    // A short list is spread evenly from edge to edge.
    const auto first = m_Carousel->ExtentOf(*m_Carousel->Container(0)),
               last = m_Carousel->ExtentOf(*m_Carousel->Container(2));
    EXPECT_NEAR(first.Begin - m_Carousel->Clipping().Begin, m_Carousel->Clipping().End - last.End, CLOSE);
    const float place = PlaceOf(0);
    // Neither a jump, nor a scroll, nor a drag may move a list that fits.
    m_Carousel->SnapToItem(2);
    m_Carousel->ScrollTo(500, 2, true, false);
    Play("a+0,0 a>200,0 a- a+0,300");
    EXPECT_EQ(PlaceOf(0), place);

    Load(12, R"(, "m_IsLoopable": true)");
    m_Carousel->SnapToItem(10);
    EXPECT_EQ(m_Carousel->ContainerCount(), 10);
    // The entries continue round the end of the list: 10, 11, 0, 1, so the slot with index 3 holds
    // entry 1.
    EXPECT_EQ(m_Carousel->ScrollItemReferenceIndex(3), 1);
    // A new number of slots is followed by a reset, which fills and places them again before the
    // list is checked.
    m_Carousel->AdjustNbItemContainer(12);
    m_Carousel->ResetScrollController();
    EXPECT_EQ(m_Carousel->ContainerCount(), 12);
    EXPECT_EQ(Fault(), "");
    LogCapture log;
    // An unknown id is reported as a warning and leaves the list as it is; it isn't an error that
    // stops the game.
    m_Carousel->ScrollTo(500, "nobody", true, false);
    m_Carousel->SnapToItem("nobody");
    EXPECT_EQ(log.Take(), "warning: Invalid index to scroll to\n"
                          "warning: SnapToItem: Invalid index to snap to, requested name was: nobody\n");
}

TEST_F(ScrollingTest, ADragNotifiesObserversInOrder) {
    Load(25, R"(, "m_SnapItems": true, "m_SnapSpeed": 900, "m_IsLoopable": true)");
    // At y 300 the finger touches nothing but the strip, since the entries reach at most 75 units
    // from the middle line. What the drag itself reports is read here and dropped.
    Play("a+0,300 a>-150,300");
    EXPECT_EQ(Play("a-"), "start");
    m_Runtime.RunFor(1);
    EXPECT_EQ(m_Recorder->Take(), "snap 3, finish");
    m_Carousel->ScrollToNext();
    m_Runtime.RunFor(1);
    // Scrolling to the next entry selects it on the way, before it snaps.
    EXPECT_EQ(m_Recorder->Take(), "start, select 4, snap 4, finish");
    m_Carousel->ScrollTo(900, 4, true, false); // is selected already
    EXPECT_EQ(m_Recorder->Take(), "");
}

// A view may close in any callback.
TEST_F(ScrollingTest, ACarouselCanBeDestroyedInItsOwnCallbacks) {
    // Each of these events occurs in the script below. The remaining moves then reach a strip
    // whose carousel is gone, and the recorder's own callback must return without trouble. No
    // warning may be logged, and the reference must be empty.
    for (const char* end : {"select", "start", "snap", "finish"}) {
        Load(25, R"(, "m_SnapItems": true, "m_SnapSpeed": 900, "m_IsLoopable": true)");
        LogCapture log(eLogLevel::WARNING);
        m_Recorder->m_Ends = end;
        PlayFingers(m_Runtime, "a+0,300 a>-150,300 a>-160,300 a-");
        m_Runtime.RunFor(1);
        EXPECT_EQ(log.Take(), "") << end;
        EXPECT_FALSE(m_Carousel) << end;
    }
}

TEST_F(ScrollingTest, AListCanBeClearedOrDestroyedDuringADrag) {
    for (const bool isGone : {false, true}) {
        Load(25, R"(, "m_ScrollBehaviourType": "MOMENTUM", "m_IsLoopable": true)");
        LogCapture log(eLogLevel::WARNING);
        SceneObject& list = *Scenes::FindObject("List");
        // The list is already moving by itself when the finger takes hold of it, so both the loop
        // and the drag are under way when the entries vanish.
        m_Carousel->ScrollLoop(500, true);
        Play("a+0,300 a>-150,300");
        // Either the list goes with its entries, or it stays and is empty; the carousel has to
        // cope with both.
        if (isGone)
            DestroyNow(&list);
        else
            while (!list.Children().empty()) DestroyNow(list.Children().front());
        Play("a>-200,300 a-");
        // Calls that other code may still make later. With nothing to show they must do nothing,
        // and without a warning.
        m_Carousel->ResetScrollController();
        m_Carousel->ScrollLoop(500, true);
        m_Carousel->ScrollToNext();
        Play("a+0,300 a>-150,300 a-");
        EXPECT_EQ(log.Take(), "") << isGone;
        EXPECT_TRUE(m_Carousel->Owner().FindAllInChildren<UIButton>(true).empty())
            << "it still contains buttons of destroyed entries";
    }
}

// A swipe of any length moves by one entry; at the ends the list comes back.
TEST_F(ScrollingTest, ASwipeMovesByOneEntry) {
    Load(
        8,
        R"(, "m_ScrollBehaviourType": "ONESLIDE", "m_AreLimitItemsCentered": true, "m_SnapItems": true, "m_FirstItemAtBegin": false)");
    // The cases build on each other, as the carousel isn't loaded again. The second moves from 0
    // to 1. The third is short and ends slowly, by one unit a frame, so the list falls back to 1.
    // The fourth returns to 0, and the first and the last pull at the beginning, where there is
    // nothing to move to.
    const struct {
        const char* Fingers;
        int Selected;
    } cases[] = {{"a+0,300 a>60,300 a-", 0},
                 {"a+0,300 a>-60,300 a-", 1},
                 {"a+0,300 a>-20,300 a>-21,300 a>-22,300 a>-23,300 a-", 1},
                 {"a+0,300 a>60,300 a-", 0},
                 {"a+0,300 a>70,300 a>71,300 a>72,300 a>73,300 a-", 0}};
    for (const auto& c : cases) {
        Play(c.Fingers);
        m_Runtime.RunFor(1);
        EXPECT_EQ(m_Carousel->GetSelectedComponentIndex(), c.Selected) << c.Fingers;
        // The entries at the ends can be centred too because of m_AreLimitItemsCentered; without a
        // loop they would otherwise rest near the edge.
        EXPECT_NEAR(m_Carousel->FromCenter(m_Carousel->SelectedIndex()), 0, CLOSE) << c.Fingers;
    }
}

// Settings change how an existing list moves next. Speeds have no direction.
TEST_F(ScrollingTest, SettingsTakeEffectImmediately) {
    Load(25, R"(, "m_IsLoopable": true, "m_SnapItems": true, "m_FirstItemAtBegin": false)");
    // The sign is dropped: 300 units a second make 30 in a tenth of a second, to the left for the
    // next entry and to the right for the previous one.
    m_Carousel->SetScrollVelocity(-300);
    for (const float way : {-30.0f, 30.0f}) {
        const float before = PlaceOf(0);
        way < 0 ? m_Carousel->ScrollToNext() : m_Carousel->ScrollToPrevious();
        m_Runtime.RunFor(0.1);
        EXPECT_NEAR(PlaceOf(0) - before, way, CLOSE);
        m_Runtime.RunFor(1);
    }
    EXPECT_EQ(m_Carousel->GetSelectedComponentIndex(), 0);
    m_Carousel->SetSnapSpeed(200);
    Play("a+0,300 a>-30,300 a-");
    // At 200 units a second, the list makes 20 of its 30 units back in a tenth of a second and
    // stands at -10. The tolerance of 4 covers one frame, which is 3.3 units.
    m_Runtime.RunFor(0.1);
    EXPECT_NEAR(PlaceOf(0), -10, 4) << "it should return gradually";
    m_Runtime.RunFor(1);
    // With this value the list doesn't glide: it is back in the frame in which the finger is
    // lifted.
    m_Carousel->SetSnapSpeed(-1);
    Play("a+0,300 a>-30,300 a-");
    EXPECT_NEAR(PlaceOf(0), 0, CLOSE) << "it should return at once";

    Load(1000, R"(, "m_ScrollBehaviourType": "MOMENTUM")");
    for (const float slower : {-20000.0f, 10000.0f}) {
        m_Carousel->SnapToItem(500);
        m_Carousel->SetDecceleration(slower);
        // The last move covers 30 units in one frame, 1800 a second at 60 frames. The list then
        // runs on for 1800 * 1800 / 40000 = 81 units, or 162 with the weaker deceleration.
        Play("a+0,300 a>-20,300 a>-50,300");
        const float before = PlaceOf(502);
        Play("a-");
        m_Runtime.RunFor(1);
        EXPECT_NEAR(before - PlaceOf(502), 1800 * 1800 / 2 / std::abs(slower), 10);
    }

    const struct {
        float Velocity, Share; // the thresholds of a swipe
        int Selected;
    } cases[] = {{-1000, 0.9f, 1}, {9000, 0.9f, 0}, {9000, 0.001f, 1}};
    // The finger moves 40 units in one frame, 2400 a second. That exceeds 1000, whatever its sign,
    // so the first swipe counts by its speed. 9000 isn't reached, so the second would need the
    // distance, which is too short for 0.9. The third passes by distance alone, as one of the two
    // thresholds is enough.
    for (const auto& c : cases) {
        Load(
            8,
            R"(, "m_ScrollBehaviourType": "ONESLIDE", "m_AreLimitItemsCentered": true, "m_SnapItems": true, "m_FirstItemAtBegin": false)");
        m_Carousel->SetVelocityThreshold(c.Velocity);
        m_Carousel->SetScrollThreshold(c.Share);
        Play("a+0,300 a>-40,300 a-");
        m_Runtime.RunFor(1);
        EXPECT_EQ(m_Carousel->GetSelectedComponentIndex(), c.Selected) << c.Velocity << " " << c.Share;
    }
}

// The list settles as after any other drag, and ignores the finger's further moves.
TEST_F(ScrollingTest, LeavingTheTouchAreaEndsTheDrag) {
    for (const std::string kind : {"STANDARD", "MOMENTUM", "ONESLIDE"})
        for (const bool isVertical : {false, true}) {
            Load(
                25,
                R"(, "m_SnapItems": true, "m_FirstItemAtBegin": false, "m_IsLoopable": true, "m_ScrollBehaviourType": ")" +
                    kind + '"' + (isVertical ? R"(, "m_IsVertical": true)" : ""),
                true);
            // Writes one step of the script in terms of the list: along it and across it. In a
            // vertical list, along is downwards, hence the minus sign.
            const auto move = [&](const char* what, int along, int across) {
                return what + std::to_string(isVertical ? across : along) + "," +
                       std::to_string(isVertical ? -along : across);
            };
            // The narrow strip reaches 100 units from the middle in each direction, so 50 along
            // and 60 across is still inside and drags the list as usual, while 150 across is
            // outside.
            Play(move("a+", 0, 0) + " " + move("a>", -50, 60));
            const float place = PlaceOf(0);
            EXPECT_NEAR(place, -50, CLOSE) << kind;
            Play(move("a>", -90, 150) + " " + move("a>", -400, 150) + " " + move("a>", -400, 0));
            EXPECT_EQ(PlaceOf(0), place) << kind;
            Play("a-");
            m_Runtime.RunFor(1);
            EXPECT_EQ(PlaceOf(0), place)
                << "the list moved after the finger had left it: " << kind << isVertical;
        }
}

TEST_F(ScrollingTest, AListSettlesWhenItsTouchesAreCancelled) {
    Load(25, R"(, "m_SnapItems": true, "m_FirstItemAtBegin": false, "m_IsLoopable": true)");
    Play("a+0,300 a>-50,300");
    // The finger is still down, but its touch no longer counts, and the move to -300 has no
    // effect. The list was dragged by 50, and the next entry's middle is 128.5 away from that of
    // entry 0, so 0 is still the nearest.
    Scenes::FindObject("Strip")->FindComponent<ScrollTouchController>()->CancelTouches();
    EXPECT_EQ(Play("a>-300,300 a-"), "snap 0, finish");
    EXPECT_NEAR(PlaceOf(0), 0, CLOSE);
}

TEST_F(ScrollingTest, ATouchAreaCanBeRegisteredTwice) {
    Load(25, "");
    auto& strip = *Scenes::FindObject("Strip")->FindComponent<ScrollTouchController>();
    const float place = PlaceOf(0);
    // The strip has registered itself already. If it were then called twice for each move, the
    // list would go 100 units instead of 50.
    strip.RegisterTouchComponent();
    Play("a+0,300 a>-50,300");
    EXPECT_NEAR(PlaceOf(0), place - 50, CLOSE);
    Play("a-");
    m_Runtime.RunFor(2);
    const float rest = PlaceOf(0);
    // One call is enough, although it was registered twice.
    strip.UnregisterTouchComponent();
    Play("a+0,300 a>-50,300 a-");
    EXPECT_EQ(PlaceOf(0), rest) << "an unregistered touch area moved the list";
}

TEST_F(ScrollingTest, AStoppedListSnapsToAnEntry) {
    for (const std::string kind : {"STANDARD", "MOMENTUM", "ONESLIDE"}) {
        Load(
            25,
            R"(, "m_SnapItems": true, "m_SnapSpeed": 400, "m_IsLoopable": true, "m_ScrollBehaviourType": ")" +
                kind + '"');
        m_Carousel->ScrollLoop(0, true);
        m_Runtime.RunFor(1.23);
        m_Carousel->StopScroll();
        // The middle of some entry is at most 85 units away, half of the largest entry with its
        // padding. At 400 units a second half a second is ample.
        m_Runtime.RunFor(0.5);
        EXPECT_FALSE(m_Carousel->IsScrolling()) << kind;
        EXPECT_NEAR(m_Carousel->FromCenter(m_Carousel->SelectedIndex()), 0, CLOSE) << kind;
    }
    Load(25, R"(, "m_IsLoopable": true)");
    Play("a+0,300 a>-33,300 a-");
    // This list doesn't snap by itself, so the nearest entry has to be asked for.
    m_Carousel->ScrollToNearest();
    m_Runtime.RunFor(0.5);
    EXPECT_LT(std::abs(m_Carousel->FromCenter(m_Carousel->SelectedIndex())), 10) << "it isn't centred";
}

// A custom behaviour takes over a list that is laid out already.
TEST_F(ScrollingTest, ABehaviourMayBeReplaced) {
    struct Slow : ScrollBehaviour {
        using ScrollBehaviour::ScrollBehaviour;
        // Halves every move, so that its effect can be told from that of the built-in behaviours.
        float Displacement() const override { return ScrollBehaviour::Displacement() / 2; }
    };
    Load(3, R"(, "m_EvenlySpaceNonScrollable": false)");
    const float place = PlaceOf(0);
    m_Carousel->SetScrollBehaviour(std::make_shared<Slow>(*m_Carousel));
    Play("a+0,300 a>-100,300 a-");
    EXPECT_EQ(PlaceOf(0), place) << "a short list has moved";

    Load(25, R"(, "m_IsLoopable": true)");
    m_Carousel->SnapToItem(7);
    Play("a+0,300 a>-300,300 a-"); // slots have been recycled
    const float before = PlaceOf(12);
    // The new behaviour has to continue from slots that no longer stand in the order of their
    // index.
    m_Carousel->SetScrollBehaviour(std::make_shared<Slow>(*m_Carousel));
    m_Carousel->ScrollLoop(-400, true);
    m_Runtime.RunFor(0.5);
    // Half a second at -400 would be -200 units, and the behaviour halves it.
    EXPECT_NEAR(PlaceOf(12) - before, -100, CLOSE);
    m_Carousel->StopScroll();
    for (int i = 0; i < 50; ++i) {
        Play("a+0,300 a>-90,300 a-");
        ASSERT_EQ(Fault(), "");
    }
}

TEST_F(ScrollingTest, ATapInTheFrameOfASpinStopsIt) {
    for (const bool isIgnored : {true, false}) {
        Load(25, R"(, "m_ScrollBehaviourType": "MOMENTUM", "m_IsLoopable": true, "m_SnapItems": true)");
        m_Carousel->SetIgnoreTapOnScrollingMomentum(isIgnored);
        const std::string tapped = m_Carousel->Container(4)->ItemId();
        // 40 units beside the middle hits the entry, which reaches at least 45 to each side, but
        // misses its button, which reaches 30. So no button fires, and the tap is the one event
        // that can come.
        Play("a+" + std::to_string(int(PlaceOf(4)) + 40) + ",0");
        const float before = PlaceOf(4);
        // The spin begins while the finger is already down, and the lift follows in the next step.
        // The list must not have moved in either case; the setting decides whether the lift still
        // counts as a tap.
        m_Carousel->Scroll360Momentum();
        EXPECT_EQ(Play("a-"), isIgnored ? "" : "tap " + tapped);
        m_Runtime.RunFor(1);
        EXPECT_EQ(PlaceOf(4), before);
    }
}

TEST_F(ScrollingTest, ASpinMakesOneTurnAndPausesWithTheGame) {
    Load(25, R"(, "m_ScrollBehaviourType": "MOMENTUM", "m_Decceleration": 3000, "m_IsLoopable": true)");
    // Without this the spin isn't told to heed the pause; the setting belongs to the behaviour and
    // not to the carousel.
    m_Carousel->ScrollBehaviour()->SetIsHandlingPauseManager(true);
    const int before = m_Carousel->CurrentDataItemIndex();
    m_Carousel->Scroll360Momentum();
    m_Runtime.RunFor(0.5);
    PauseManager::Instance().Pause();
    const int paused = m_Carousel->CurrentDataItemIndex();
    m_Runtime.RunFor(1);
    EXPECT_EQ(m_Carousel->CurrentDataItemIndex(), paused);
    // Makes sure that the spin was under way when the game was paused, since a list that never
    // moved would pass the check above.
    EXPECT_NE(paused, before);
    PauseManager::Instance().Resume();
    m_Runtime.RunFor(3);
    EXPECT_FALSE(m_Carousel->IsScrolling());
    EXPECT_EQ(m_Carousel->CurrentDataItemIndex(), before);
}

TEST_F(ScrollingTest, EntriesCanBeLoadedFromTemplates) {
    m_Files.Write("resources/Toys/Car.json", R"({"name": "Car"})");
    m_Files.Write("scenes/Toys.json", R"({"objects": [{"name": "Maker", "components": [
        {"type": "ScrollItemAssetManager", "m_PrefabPath": "Toys"}]}]})");
    Scenes::Load("Toys", eSceneMode::SINGLE);
    const auto make = [](const char* id) { return ScrollItemAssetManager::Instance()->LoadDropItem(id); };
    EXPECT_EQ(make("Car")->Name(), "Car(Clone)");
    // Ids without a template in the folder give null, and so does a path that leads out of the
    // folder and back in, although that file exists.
    for (const char* id : {"Bus", "", "../Toys/Car"}) EXPECT_EQ(make(id), nullptr) << id;
}

// Where entries stand: between the two points, and across the list.
TEST_F(ScrollingTest, SpacingAndAlignmentOfEntries) {
    Load(4, R"(, "m_UseFixedSpacing": false)");
    const auto window = m_Carousel->Clipping();
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(PlaceOf(i), window.Begin + (window.End - window.Begin) * float(i + 1) / 5, 1) << i;

    using enum ScrollDataItem::eAlignment;
    for (const bool isVertical : {false, true}) {
        Load(4, isVertical ? R"(, "m_IsVertical": true)" : "");
        const ScrollData& list = *m_Carousel->ScrollData();
        const auto alignments = {CENTER, LEFT_OR_BOTTOM, RIGHT_OR_TOP};
        for (int i = 0; const auto alignment : alignments) {
            list.At(i)->m_Alignment = alignment;
            list.At(i++)->m_AlignmentPadding = 15;
        }
        list.At(3)->SetShowInTray(false);
        // The fields were changed directly, which the carousel doesn't notice until it lays out
        // its entries again.
        m_Carousel->ResetScrollController();
        const auto edges = [&](int i) {
            const Bounds& bounds = m_Carousel->Container(i)->Bounds();
            // Alignment works across the direction of scrolling: in x for a vertical list and in y
            // for a horizontal one.
            const int across = isVertical ? 0 : 1;
            return std::pair(bounds.Min[across], bounds.Max[across]);
        };
        // The padding of 15 was set for this entry too, but a centred one ignores it. The others
        // keep their lower or upper edge 15 units away from the middle line.
        EXPECT_NEAR(edges(0).first, -edges(0).second, CLOSE);
        EXPECT_NEAR(edges(1).first, 15, CLOSE);
        EXPECT_NEAR(edges(2).second, -15, CLOSE);
        EXPECT_EQ(m_Carousel->GetVisibleCount(), 3);
        EXPECT_FALSE(list.At(3)->m_ToBeDisplayed->IsActive());
        // The hidden entry keeps its slot, with no length, so the indices of slots and entries
        // still agree.
        const auto hidden = m_Carousel->ExtentOf(*m_Carousel->Container(3));
        EXPECT_EQ(hidden.Begin, hidden.End) << "a hidden entry takes room";
    }
}

TEST_F(ScrollingTest, SlotsKnowTheirNeighbours) {
    for (const bool isVertical : {false, true}) {
        Load(4, isVertical ? R"(, "m_IsVertical": true)" : "");
        const Vector3 place = m_Carousel->Container(2)->Owner().Position();
        const auto id = [](const ItemContainer* slot) { return slot ? slot->ItemId() : "none"; };
        // The second argument is the id of an entry to pass over. From slot 2 backwards that is 1,
        // or 0 if 1 is passed over; forwards nothing is left after 3, and the result is null.
        EXPECT_EQ(id(m_Carousel->GetItemContainerBefore(place, "")), "1");
        EXPECT_EQ(id(m_Carousel->GetItemContainerBefore(place, "1")), "0");
        EXPECT_EQ(id(m_Carousel->GetItemContainerAfter(place, "")), "3");
        EXPECT_EQ(id(m_Carousel->GetItemContainerAfter(place, "3")), "none");
    }
    EXPECT_EQ(m_Carousel->GetItemIndexByItemId("2"), 2);
    // An unknown id gives 0, the same as the first entry, so a caller can't tell the two apart by
    // the result.
    EXPECT_EQ(m_Carousel->GetItemIndexByItemId("nobody"), 0);
    EXPECT_EQ(m_Carousel->GetItemIndexByScrollDataItem(m_Carousel->ScrollData()->At(3)), 3);
}

TEST_F(ScrollingTest, ASlotMayBeReplaced) {
    Load(25, "");
    // Taken before the replacement, because Container(1) returns the new slot afterwards.
    SceneObject& old = m_Carousel->Container(1)->Owner();
    auto& slot =
        SceneObject::Create("Other", &m_Carousel->ItemContainersParent()).AddComponent<ItemContainer>();
    slot.SetScrollController(m_Carousel.Get());
    // The new slot comes first and the one it replaces second. The old one may be destroyed only
    // after this call and the reset, when the carousel no longer refers to it.
    m_Carousel->UpdateItemContainersList(slot, *m_Carousel->Container(1));
    m_Carousel->ResetScrollController();
    Destroy(&old);
    m_Runtime.Frames(2);
    EXPECT_EQ(Fault(), "");
    EXPECT_EQ(slot.ItemId(), "1");
    m_Recorder->Take();
    // A tap on the middle of the entry reaches both its button and the slot, in this order. The
    // long drag below then recycles slots, the new one among them.
    EXPECT_EQ(Play("a+" + std::to_string(int(PlaceOf(1))) + ",0 a-"), "fire Button1, tap 1");
    Play("a+0,300 a>-900,300 a-");
    EXPECT_EQ(Fault(), "");
}

// --- Trays that derive from the carousels

namespace {

// A tray whose slots don't move, one above the other.
class Shelf final : public BaseItemController {
public:
    static void Describe(Type<Shelf>& type) { type.Inherits<BaseItemController>(); }

protected:
    // Replaces the layout of the base class: slot 0 stands at the shelf's origin, slot 1 100 units
    // above it, and so on.
    void AdjustItemContainerPosition() override {
        for (int i = 0; i < ContainerCount(); ++i) Container(i)->Owner().SetLocalPosition({0, 100 * i, 0});
    }
};
REGISTER_TYPE(Shelf)

// A tray whose entries can be dragged out.
class ToyBox final : public ScrollItemController {
public:
    static void Describe(Type<ToyBox>& type) { type.Inherits<ScrollItemController>(); }

protected:
    // The carousel calls this for each slot it needs. It is defined below, after the class of the
    // slots that it creates.
    ItemContainer& CreateItemContainer(const std::string& name) override;
};
REGISTER_TYPE(ToyBox)

class Toy final : public ItemContainer {
public:
    static void Describe(Type<Toy>& type) { type.Inherits<ItemContainer>(); }
    void OnTouchMoved(const TouchEvent& evt) override {
        ItemContainer::OnTouchMoved(evt);
        // The base class decides first whether the finger has moved far enough; until then the
        // touch may still become a tap, and the slot stays in place.
        if (m_TouchState != TouchStates::TouchMove) return;
        m_TouchSubState = TouchSubStates::TouchDrag;
        // The slot jumps to the finger and keeps its depth. The observers are told last, so they
        // see the new place and the state of a drag.
        Owner().SetPosition({Vector2(CurrentTouchedPosition()), Owner().Position().z});
        NotifyObservers();
    }
};
REGISTER_TYPE(Toy)

ItemContainer& ToyBox::CreateItemContainer(const std::string& name) {
    auto& toy = SceneObject::Create(name, &ItemContainersParent()).AddComponent<Toy>();
    // A slot needs the shared parent and its controller, as in the test that replaces a slot by
    // hand.
    toy.SetScrollController(this);
    toy.SetMoveThreshold(0.02f);
    return toy;
}

class TickingCarousel final : public ScrollItemController {
public:
    static void Describe(Type<TickingCarousel>& type) { type.Inherits<ScrollItemController>(); }
    // Opens a member of the base class to the test, which sets the sound after loading.
    void SetTick(const SoundClip& tick) { m_SFXSelectionItems = {tick}; }
};
REGISTER_TYPE(TickingCarousel)

} // namespace

TEST_F(ScrollingTest, AShelfShowsItsFirstEntries) {
    m_Files.Write("scenes/Shelf.json", R"({"objects": [
        {"name": "List", "id": "list", "components": [{"type": "ScrollData"}], "children": [
          {"name": "0", "components": [{"type": "ScrollDataItem", "m_ItemId": "cup", "m_ToBeDisplayed": "./Cup"}], "children": [
            {"name": "Cup", "children": [{"name": "Handle", "components": [{"type": "Polygon", "m_Vertices": [[0, 0], [20, 0], [20, 50]]}]}]}]},
          {"name": "1", "components": [{"type": "ScrollDataItem", "m_ItemId": "box", "m_ToBeDisplayed": "./Box"}], "children": [
            {"name": "Box", "components": [{"type": "BoxCollider", "m_Size": [30, 40, 1]}]}]},
          {"name": "2", "components": [{"type": "ScrollDataItem", "m_ItemId": "hat", "m_ToBeDisplayed": "./Hat"}], "children": [{"name": "Hat"}]}]},
        {"name": "Shelf", "components": [{"type": "Shelf", "m_InitialScrollData": "list", "m_NbItemContainer": 2, "m_FixedColliderSize": [0, 70]}]}]})");
    Scenes::Load("Shelf", eSceneMode::SINGLE);
    auto& shelf = *Scenes::FindObject("Shelf")->FindComponent<Shelf>();
    EXPECT_EQ(shelf.ContainerCount(), 2);
    EXPECT_EQ(shelf.GetSelectedComponent()->ItemId(), "cup");
    EXPECT_EQ(Scenes::FindObject("Box")->Position(), Vector3(0, 100, 0));
    // The first width comes from the polygon of a child, 20 units. A fixed size of 0 keeps the
    // content's own, and 70 replaces the height of 50. The box likewise keeps its 30 and gets 70
    // instead of 40.
    EXPECT_EQ(Vector2(shelf.Container(0)->Bounds().Size()), Vector2(20, 70));
    EXPECT_EQ(shelf.Container(1)->Bounds().Size(), Vector3(30, 70, 1));
    // There are two slots, so the third entry isn't shown and its object can't be found by name.
    EXPECT_FALSE(Scenes::FindObject("Hat"));
    shelf.SetLayerMask("Default");
    EXPECT_EQ(shelf.Container(1)->Owner().Layer(), Layers::Index("Default"));
}

// The list doesn't scroll while an entry is dragged out.
TEST_F(ScrollingTest, AnEntryCanBeDraggedOut) {
    LoadAs("ToyBox", "");
    const std::string at = std::to_string(int(PlaceOf(2)));
    const float other = PlaceOf(3);
    // The finger starts at y 40, above the button and still on the entry. A move of 10 units is a
    // tap; 60 units, in the next script, begin a drag.
    EXPECT_EQ(Play("a+" + at + ",40 a>" + at + ",50 a-"), "tap 2");
    EXPECT_EQ(Play("a+" + at + ",40 a>" + at + ",100 a>" + at + ",200"), "drag 2, drag 2");
    EXPECT_NEAR(m_Carousel->Container(2)->Owner().Position().y, 200, CLOSE);
    // A second finger on the strip would scroll the list, but the first one still holds an entry.
    // After the drop the same swipe works again.
    EXPECT_EQ(Play("b+0,-300 b>-200,-300 b-"), "");
    EXPECT_EQ(PlaceOf(3), other);
    EXPECT_EQ(Play("a-"), "drop 2");
    Play("b+0,-300 b>-200,-300 b-");
    EXPECT_LT(PlaceOf(3), other);
}

TEST_F(ScrollingTest, EachNewSelectionPlaysASound) {
    LoadAs("TickingCarousel", R"(, "m_SnapItems": true, "m_FirstItemAtBegin": false)");
    m_Carousel->SnapToItem(5);
    // Set after the jump to entry 5. The second that follows brings no new selection and must stay
    // silent.
    m_Carousel->FindComponent<TickingCarousel>()->SetTick(Level("tick", 0.1));
    m_Runtime.RunFor(1);
    EXPECT_FALSE(AudioSource::IsAnyPlaying("tick"));
    int ticks = 0;
    for (int frame = 0; frame < 90; ++frame) {
        // Every 30 frames one step to the next entry. The sound is short enough to end before the
        // next step, so each beginning can be counted as a change from silence to sound.
        if (frame % 30 == 0) m_Carousel->ScrollToNext();
        const bool wasPlaying = AudioSource::IsAnyPlaying("tick");
        m_Runtime.Frame();
        ticks += AudioSource::IsAnyPlaying("tick") && !wasPlaying;
    }
    EXPECT_EQ(ticks, 3);
}

// --- ScrollableView

TEST_F(ScrollingTest, AScrollableViewShowsAllItsContent) {
    m_Files.Write(
        "scenes/Window.json",
        R"({"objects": [{"name": "Camera", "id": "camera", "position": [0, 0, -500], "components": [{"type": "Camera"}]},
        {"name": "TouchManager", "components": [{"type": "TouchManager", "m_Cameras": ["camera"]}]},
        {"name": "Window", "components": [{"type": "BoxCollider", "m_Size": [400, 400, 1]},
          {"type": "ScrollableView", "m_ScrollingObject": "column", "m_ButtonsToCancelOnMove": ["button"]}]},
        {"name": "Column", "id": "column", "components": [{"type": "BoxCollider", "m_Center": [0, 50, 0], "m_Size": [400, 1000, 1]}], "children": [
          {"name": "Button", "id": "button", "position": [0, 200], "components": [{"type": "BoxCollider", "m_Size": [80, 80, 1]}, {"type": "UIButton"}]}]}]})");
    Scenes::Load("Window", eSceneMode::SINGLE);
    m_Runtime.Frames(2);
    SceneObject& column = *Scenes::FindObject("Column");
    const auto y = [&] { return column.Position().y; };
    int fires = 0;
    column.FindInChildren<UIButton>()->ButtonFiredResponse.Add(Callback<>(&column, [&] { ++fires; }));
    // The window reaches from -200 to 200, and the column from 450 below its own origin to 550
    // above it. Their upper edges meet at 200 - 550 = -350 and the lower ones at -200 + 450 = 250.
    constexpr float TOP = -350, BOTTOM = 250;
    EXPECT_EQ(y(), TOP);
    // The button is 200 above the column's origin, which stands at -350, so it is seen at -150.
    Play("a+0,-150 a-");
    EXPECT_EQ(fires, 1);
    Play("a+0,-150 a>0,-130 a>0,-20"); // the first step only begins the drag
    EXPECT_NEAR(y(), TOP + 110, CLOSE);
    Play("a>0,-300");
    EXPECT_EQ(y(), TOP);
    // The column was held at its top while the finger went on to -300. Its way counts from there,
    // not from where the column stopped, so 100 units up move it by 100.
    Play("a>0,-200");
    m_Runtime.Frames(10); // a finger that has rested starts no momentum
    Play("a-");
    m_Runtime.RunFor(1);
    EXPECT_NEAR(y(), TOP + 100, CLOSE);
    EXPECT_EQ(fires, 1);
    for (const int rate : {30, 60, 120}) {
        Clock::SetFrameLength(1.0 / rate);
        const float before = y();
        Play("a+0,-100 a>0,-80 a>0,-60 a-");
        m_Runtime.RunFor(1);
        // The second step moves the column by 20, and the rest is the way after the lift, which
        // has to be alike at the three frame rates.
        EXPECT_NEAR(y() - before, 20 + 112.5f, 0.1f) << rate;
    }
    Play("a+0,-100 a>0,-80 a>0,-20 a- a+0,100 a-"); // a finger stops the list, above the button
    EXPECT_EQ(fires, 1);
    Play("a+0,-180 a>0,-160 a>0,350 a-");
    EXPECT_EQ(y(), BOTTOM);
    Play("a+0,300"); // the button doesn't react outside of the window
    Play("a-");
    EXPECT_EQ(fires, 1);
    column.FindComponent<BoxCollider>()->SetBox({0, 0, 0}, {400, 300, 1}); // fits now, and stays at the top
    m_Runtime.Frames(2);
    // The box is now 300 high around the column's origin, and its upper edge meets that of the
    // window at 200 - 150 = 50.
    EXPECT_EQ(y(), 50);
    Play("a+0,0 a>0,-50 a>0,-90 a-");
    EXPECT_EQ(y(), 50);
    // The clock keeps the last rate of the loop above otherwise, and later tests would run with
    // it.
    Clock::SetFrameLength(0);
}

TEST_F(ScrollingTest, AScrollableViewIsClippedToTheScreen) {
    m_Files.Write(
        "scenes/High.json",
        R"({"objects": [{"name": "Camera", "position": [0, 0, -500], "components": [{"type": "Camera"}]},
        {"name": "Window", "position": [0, 200], "components": [{"type": "BoxCollider", "m_Size": [400, 600, 1]},
          {"type": "ScrollableView", "m_ScrollingObject": "column", "m_IsClipBoxToScreen": true}]},
        {"name": "Column", "id": "column", "components": [{"type": "BoxCollider", "m_Size": [400, 900, 1]}]}]})");
    Scenes::Load("High", eSceneMode::SINGLE);
    m_Runtime.Frames(3);
    const Bounds& window = Scenes::FindObject("Window")->FindComponent<BoxCollider>()->WorldBounds();
    // The window would reach from -100 to 500, but the screen ends at 384. The upper edge is cut
    // there and the lower one stays. The column then aligns itself with the cut edge, so its
    // beginning isn't hidden above the screen.
    EXPECT_EQ(window.Max.y, 384);
    EXPECT_EQ(window.Min.y, -100);
    EXPECT_EQ(Scenes::FindObject("Column")->FindComponent<BoxCollider>()->WorldBounds().Max.y, 384);
}
