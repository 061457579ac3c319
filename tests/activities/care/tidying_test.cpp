// The tidying activity: where its items begin, and fingers that disturb each other.
#include "activities/care/tidying/clean_activity_view.h"
#include "engine/graphics/camera.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "presentation/animation/pulse_hint.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

using namespace engine;
using namespace Plumo;

namespace {

// Runs the real activity from the program's content. The seed decides how the items are shuffled,
// so the same seed gives the same room again.
class Room {
public:
    explicit Room(uint64_t seed)
        : m_Runtime({.Content = {"content", "build/content"}, .Seed = seed}) {
        Scenes::Load("TidyingActivity");
        // Frames are run until the view is open, but no more than 600, so that a view that never
        // opens cannot hang the tests.
        for (int i = 0; i < 600 && !IsOpen(); ++i) m_Runtime.Frame();
    }
    void RunFor(double seconds) {
        // A frame counts as a sixtieth of a second, and a part of a frame is rounded up to a whole
        // one.
        for (int i = 0; i < seconds * 60; ++i) m_Runtime.Frame();
    }
    CleanDraggableItem& Thing(const std::string& name) {
        // Items are copies made at run time and bear the ending of a copy in their names. A wrong
        // name throws instead of giving null.
        for (auto* item : Scenes::FindAll<CleanDraggableItem>())
            if (item->Name() == name + "(Clone)") return *item;
        throw std::runtime_error("no " + name);
    }
    void Touch(uint64_t finger, Input::eTouch touch, Vector3 position) {
        // Positions are given in the world and turned into those of the screen. The frame after
        // each touch lets it take effect before the next one.
        Input::Touch(finger, touch, Vector2(Camera::Main()->WorldToScreen(position)));
        m_Runtime.Frame();
    }

private:
    static bool IsOpen() {
        // In the first frames there may be no flow manager yet, so this is asked before its
        // instance is used.
        const View* view = FlowManager::IsInstanceNull() ? nullptr : FlowManager::Instance().CurrentView();
        return view && view->State() == View::eStateId::OPENED;
    }
    Runtime m_Runtime;
};

} // namespace

TEST(Tidying, ShufflingMovesEveryItem) {
    static constexpr const char* MADE[] = {"Toy1",   "Toy2",  "Toy3",  "Cloth1", "Cloth2",
                                           "Cloth3", "Book1", "Book2", "Book3"};
    std::set<std::string> arrangements;
    for (uint64_t seed = 1; seed <= 4; ++seed) {
        Room room(seed);
        std::string arrangement;
        for (int i = 0; i < 9; ++i) {
            const std::string floor = "Floor" + std::to_string(i + 1);
            // The names are listed in the order of the floor places: Toy1 belongs to Floor1, Book3
            // to Floor9. No item may be left on its own place.
            EXPECT_NE(room.Thing(MADE[i]).Owner().Parent()->Name(), floor) << MADE[i];
            arrangement += room.Thing(MADE[i]).Owner().Parent()->Name();
        }
        arrangements.insert(arrangement);
    }
    // At least three of the four seeds have to give different arrangements.
    EXPECT_GT(arrangements.size(), 2u);
}

TEST(Tidying, AHintLeavesTheThingsAsTheyLay) {
    Room room(7);
    for (auto* item : Scenes::FindAll<CleanDraggableItem>()) {
        auto& hint = *item->FindInChildren<PulseHint>();
        const SceneObject& picture = hint.Owner();
        // Both are noted before the hint begins and compared exactly afterwards, since small
        // remains would add up with each hint.
        const Vector3 scale = picture.LocalScale(), position = picture.LocalPosition();
        hint.StartHint(0);
        room.RunFor(hint.Length() + 0.5);
        EXPECT_EQ(picture.LocalScale(), scale) << item->Name();
        EXPECT_EQ(picture.LocalPosition(), position) << item->Name();
    }
}

TEST(Tidying, ASecondFingerDoesNotMoveAStoredItem) {
    Room room(7);
    CleanDraggableItem& book = room.Thing("Book1");
    // Both places are read before the book is moved; afterwards its position would be that on the
    // shelf.
    const Vector3 floor = book.Owner().Position(), shelf = book.TargetBox().Opening();
    room.Touch(1, Input::eTouch::DOWN, floor);
    // Both fingers hold the book when the first one carries it away and stores it.
    room.Touch(2, Input::eTouch::DOWN, floor);
    room.Touch(1, Input::eTouch::MOVE, shelf);
    room.Touch(1, Input::eTouch::UP, shelf);
    room.RunFor(0.1);
    ASSERT_EQ(book.Owner().Parent()->Name(), "Book1") << "the first place on the shelf";
    // The position is relative to the place on the shelf, so it changes if the second finger still
    // drags the book.
    const Vector3 stored = book.Owner().LocalPosition();
    room.Touch(2, Input::eTouch::MOVE, {300, -300, 0});
    room.Touch(2, Input::eTouch::UP, {300, -300, 0});
    // A whole second gives a belated movement time to show.
    room.RunFor(1);
    EXPECT_EQ(book.Owner().LocalPosition(), stored);
}
