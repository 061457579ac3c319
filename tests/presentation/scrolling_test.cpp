// Carousels under scripted fingers, on a screen of 1024 x 768 whose middle is 0, 0.
#include "engine/objects/clock.h"
#include "engine/objects/random.h"
#include "engine/objects/scenes.h"
#include "engine/picture/camera.h"
#include "pack.h"
#include "presentation/fingers.h"
#include "presentation/scrolling/item_container.h"
#include "presentation/scrolling/item_manager.h"
#include "presentation/scrolling/momentum_scroll_behaviour.h"
#include "presentation/scrolling/scroll_data.h"
#include "presentation/scrolling/scroll_item_controller.h"
#include "presentation/widgets/ui_button.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

using namespace engine;
using namespace Plumo;

namespace {

constexpr float PADDING = 20, LEAST = 90, MOST = 150; // of entries
constexpr float CLOSE = 0.05f;

// A scene with one carousel from side to side (or from bottom to top) and a list of numbered entries, each with a button.
std::string Scene(int items, const std::string& settings) {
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
        const float size = LEAST + float(i * 37 % int(MOST - LEAST));
        scene
            << (i ? ", " : "") << R"({"name": "Entry)" << 100 + i
            << R"(", "components": [{"type": "ScrollDataItem", "m_ItemId": ")" << i
            << R"(", "m_ToBeDisplayed": "./Look"}], "children": [{"name": "Look", "components": [{"type": "BoxCollider", "m_Size": [)"
            << size << ", " << size << R"(, 1]}], "children": [{"name": "Button)" << i
            << R"(", "components": [
                {"type": "BoxCollider", "m_Size": [60, 60, 1]}, {"type": "UIButton", "m_TouchPriority": "Interface6"}]}]}]})";
    }
    scene << R"(]},
        {"name": "Carousel", "id": "carousel", "components": [{"type": "ScrollItemController", "m_InitialScrollData": "list",
          "m_BeginClippingPoint": "begin", "m_EndClippingPoint": "end", "m_FixedPadding": )"
          << PADDING << R"(, "m_DetectsButtonsInItemContainer": true, "m_MaxScrollableAngleInDegrees": 60)"
          << settings << R"(}]},
        {"name": "Strip", "position": [0, 0, -50], "components": [{"type": "BoxCollider", "m_Size": [1024, 768, 1]},
          {"type": "ScrollTouchController", "m_ScrollItemController": "carousel", "m_DraggingOutsideCancels": false}]},
        {"name": "Screen", "components": [{"type": "Witness", "m_SubjectsList": ["carousel"]}]}]})";
    return scene.str();
}

class Witness : public ItemManager {
public:
    std::string Take() { return std::exchange(m_Heard, ""); }

protected:
    void OnItemTouchTap(ItemContainer& container) override { Hear("tap " + container.ItemId()); }
    void OnButtonFire(UIButton& button) override { Hear("fire " + button.Name()); }
    void OnScrollSelectItem(ScrollDataItem* item) override { Hear("select " + item->ItemId()); }
    void OnItemSnap(ScrollDataItem* item) override { Hear("snap " + item->ItemId()); }
    void OnScrollStarted(ScrollDataItem*) override { Hear("start"); }
    void OnScrollFinished() override { Hear("finish"); }

private:
    void Hear(const std::string& what) { m_Heard += (m_Heard.empty() ? "" : ", ") + what; }
    std::string m_Heard;
};
REGISTER_TYPE(Witness)

class ScrollingTest : public testing::Test {
protected:
    void Load(int items, const std::string& settings) {
        m_Pack.Write("scenes/List.json", Scene(items, settings));
        Scenes::Load("List", eSceneMode::SINGLE);
        m_Runtime.Frames(2);
        m_Carousel = Scenes::FindObject("Carousel")->FindComponent<ScrollItemController>();
        m_Witness = Scenes::FindObject("Screen")->FindComponent<Witness>();
        m_Witness->Take();
    }
    std::string Play(const std::string& fingers) {
        PlayFingers(m_Runtime, fingers);
        return m_Witness->Take();
    }
    float PlaceOf(int item) const {
        const int index = m_Carousel->GetItemContainerIndex(item);
        return m_Carousel->Along(m_Carousel->Container(index)->Self().Position());
    }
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
    // What a child would see: one entry after the other from edge to edge, none twice, none beyond the list's ends.
    std::string Fault() const {
        std::vector<int> order(size_t(m_Carousel->ContainerCount()));
        for (size_t i = 0; i < order.size(); ++i) order[i] = int(i);
        const auto extent = [&](int i) { return m_Carousel->ExtentOf(*m_Carousel->Container(i)); };
        std::ranges::sort(order, {}, [&](int i) { return extent(i).Begin; });
        const auto window = m_Carousel->Clipping();
        const int items = m_Carousel->ScrollData()->Count();
        for (size_t i = 0; i < order.size(); ++i) {
            const ItemContainer& container = *m_Carousel->Container(order[i]);
            const int item = m_Carousel->ScrollItemReferenceIndex(order[i]);
            if (container.ItemId() != std::to_string(item) || !container.HoldsItem() ||
                !container.Item()->IsActive())
                return "an empty place for " + std::to_string(item);
            if (i == 0) continue;
            if (item != (m_Carousel->ScrollItemReferenceIndex(order[i - 1]) + 1) % items)
                return "a wrong neighbour";
            if (std::abs(extent(order[i]).Begin - extent(order[i - 1]).End - PADDING) > CLOSE) return "a gap";
        }
        if (extent(order.front()).Begin - PADDING > window.Begin + CLOSE) return "nothing at the begin";
        if (extent(order.back()).End + PADDING < window.End - CLOSE) return "nothing at the end";
        return {};
    }

    Pack m_Pack;
    Runtime m_Runtime{{.Content = {m_Pack.Folder()}}};
    Ref<ScrollItemController> m_Carousel;
    Ref<Witness> m_Witness;
};

} // namespace

// A thousand short games with each kind of list: drags, flicks and jumps at any frame rate, with slow frames among them.
TEST_F(ScrollingTest, WhateverFingersDoTheListStaysWhole) {
    const std::string kinds[] = {"", R"(, "m_ScrollBehaviourType": "MOMENTUM", "m_Decceleration": 2000)",
                                 R"(, "m_ScrollBehaviourType": "ONESLIDE")"};
    const std::string ends[] = {"", R"(, "m_IsLoopable": true)"};
    const std::string rests[] = {"", R"(, "m_SnapItems": true, "m_FirstItemAtBegin": false)",
                                 R"(, "m_SnapItems": true, "m_FirstItemAtBegin": false, "m_SnapSpeed": 700)"};
    Random::Seed(3);
    int game = 0;
    for (const auto& kind : kinds)
        for (const auto& end : ends)
            for (const auto& rest : rests) {
                const std::string settings =
                    kind + end + rest + (game % 2 ? R"(, "m_IsVertical": true)" : "");
                Load(25, settings);
                for (int run = 0; run < 56; ++run, ++game) {
                    std::string story;
                    bool isDown = false;
                    Vector2 finger(512, 384);
                    const auto step = [&] {
                        const std::vector<int> frames{4, 30, 60, 60, 120};
                        Clock::SetFrameLength(1.0 / Random::Pick(frames));
                        m_Runtime.Frame();
                        const std::string fault = Fault();
                        if (!fault.empty())
                            ADD_FAILURE() << fault << " after" << story << ", game " << game << settings;
                        return fault.empty();
                    };
                    for (int i = 0; i < 12; ++i) {
                        const int chance = Random::Int(0, 12);
                        if (chance == 0) {
                            const int item = Random::Int(0, 25);
                            story += " snap " + std::to_string(item);
                            m_Carousel->SnapToItem(item);
                        } else if (chance == 1) {
                            const int item = Random::Int(0, 25);
                            story += " to " + std::to_string(item);
                            m_Carousel->ScrollTo(Random::Float(100, 4000), item, true, false);
                        } else if (isDown && chance < 4) {
                            story += " up";
                            Input::Touch(1, Input::eTouch::UP, finger);
                            isDown = false;
                        } else {
                            const float reach = chance < 6 ? 1000 : 90;
                            finger = glm::clamp(
                                finger + Vector2(Random::Float(-reach, reach), Random::Float(-reach, reach)),
                                Vector2(0), Vector2(1023, 767));
                            story +=
                                " " + std::to_string(int(finger.x)) + "," + std::to_string(int(finger.y));
                            Input::Touch(1, isDown ? Input::eTouch::MOVE : Input::eTouch::DOWN, finger);
                            isDown = true;
                        }
                        if (!step()) return;
                    }
                    if (isDown) Input::Touch(1, Input::eTouch::UP, finger);
                    for (int i = 0; i < 2 || m_Carousel->IsScrolling(); ++i) {
                        ASSERT_LT(i, 2000) << "no rest after" << story << settings;
                        if (!step()) return;
                    }
                    if (rest.empty()) continue;
                    const float away = std::abs(m_Carousel->FromCenter(m_Carousel->SelectedIndex()));
                    ASSERT_TRUE(away < CLOSE || IsAtEnd())
                        << away << " beside an entry after" << story << settings;
                }
            }
    Clock::SetFrameLength(0);
}

// The same flick at 30, 60 and 120 frames a second.
TEST_F(ScrollingTest, AFlickRunsEquallyFarAtAnyFrameRate) {
    Load(1000, R"(, "m_ScrollBehaviourType": "MOMENTUM", "m_Decceleration": 2000)");
    std::vector<float> ways;
    for (const int rate : {30, 60, 120}) {
        m_Carousel->SnapToItem(500);
        Clock::SetFrameLength(1.0 / rate);
        const float before = PlaceOf(502);
        Input::Touch(1, Input::eTouch::DOWN, {800, 384});
        m_Runtime.Frame();
        float finger = 800;
        for (int i = 0; i < rate / 5; ++i) { // 1500 units a second
            Input::Touch(1, Input::eTouch::MOVE, {finger -= 1500.0f / float(rate), 384});
            m_Runtime.Frame();
            EXPECT_NEAR(PlaceOf(502) - before, finger - 800, CLOSE) << "it must stay under the finger";
        }
        Input::Touch(1, Input::eTouch::UP, {finger, 384});
        m_Runtime.Frame();
        m_Runtime.RunFor(1);
        EXPECT_FALSE(m_Carousel->IsScrolling());
        ways.push_back(m_Carousel->CurrentDataItemIndex());
    }
    Clock::SetFrameLength(0);
    EXPECT_GT(ways[0], 503);
    EXPECT_EQ(ways[0], ways[1]);
    EXPECT_EQ(ways[1], ways[2]);
}

TEST_F(ScrollingTest, OnlyATapOnAListAtRestIsATap) {
    Load(25, R"(, "m_ScrollBehaviourType": "MOMENTUM", "m_Decceleration": 1000)");
    const auto fires = [&](const std::string& fingers) {
        return Play(fingers).find("fire") != std::string::npos;
    };
    const float first = PlaceOf(1);
    const std::string at = std::to_string(int(first)) + ",0";
    EXPECT_TRUE(fires("a+" + at + " a>" + std::to_string(int(first) + 5) + ",3 a-"));
    EXPECT_FALSE(fires("a+" + at + " a>" + std::to_string(int(first) + 30) + ",0 a-"))
        << "dragged against the end";
    EXPECT_FALSE(fires("a+0,0 a>-60,0 a-")) << "flicked";
    ASSERT_TRUE(m_Carousel->IsScrollingMomentum());
    m_Runtime.Frame();
    // Caught over the middle of an entry: it stops in this frame, and nothing is pressed.
    const int caught = m_Carousel->SelectedIndex();
    const auto where = [&] { return m_Carousel->Along(m_Carousel->Container(caught)->Self().Position()); };
    const float before = where();
    EXPECT_FALSE(fires("a+" + std::to_string(int(before)) + ",0"));
    EXPECT_EQ(where(), before);
    EXPECT_FALSE(fires("a-"));
    m_Runtime.Frames(30);
    EXPECT_EQ(where(), before);
    EXPECT_TRUE(fires("a+" + std::to_string(int(before)) + ",0 a-"));
}
