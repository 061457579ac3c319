// The framework's screens without touch: arrows move the selection, the return key presses.
#include "engine/host/input.h"
#include "ui/controls/plui_toggle.h"
#include "ui/layout/canvas_element_events.h"
#include "ui/layout/expandable.h"
#include "ui/layout/navigation.h"
#include "ui/layout/scene_parts.h"
#include "ui/ui_test.h"

using namespace engine;
using namespace PlumoStudios::PlumoUI;

// The tests show small scenes written in JSON, move the one selection of the current EventSystem,
// mostly by keys, and check which control has it. Find takes a control's path in the scene, such
// as "Top/b".
class Keys : public UiTest {
protected:
    // The key is down for one frame and up for the next, so that the same arrow pressed again
    // counts as a new press.
    void Press(eKey key) {
        Input::Key(key, true);
        m_Runtime.Frame();
        Input::Key(key, false);
        m_Runtime.Frame();
    }
    // Presses arrow keys ("^v<>"), beginning at a control; returns the names of the controls that were selected.
    std::string Walk(const char* from, const char* arrows) {
        EventSystem::Current()->Select(&Find<Selectable>(from));
        std::string way;
        for (; *arrows; ++arrows) {
            Press(*arrows == '^'   ? eKey::UP
                  : *arrows == 'v' ? eKey::DOWN
                  : *arrows == '<' ? eKey::LEFT
                                   : eKey::RIGHT);
            // The names follow each other without a gap. An arrow that leads nowhere leaves the
            // selection where it is and so repeats its name: "bXbaa" ends with such a step.
            way += EventSystem::Current()->Selected()->Name();
        }
        return way;
    }
};

// a b     X    A dialog links one row with its cross, a gate each of its keypads; the settings lead from row to row, and
// c d          at their sides to the controls beside them.
TEST_F(Keys, MoveTheSelectionInEveryLayout) {
    // The dialog case goes to b, X, b and a, then stays at a, since the row below isn't in its
    // group. In the age gate, up from c leads to X, not to a. In the settings a leads down to c,
    // then to d, b and at last X.
    const struct {
        const char *Layout, *From, *Arrows, *Way;
    } CASES[] = {
        {R"("DialogNavigationLayout", "m_ButtonNavigationGroup": "top", "m_CloseButton": "cross")", "Top/a",
         ">^v<v", "bXbaa"},
        {R"("AgeGateNavigationLayout", "m_NavigationGroups": ["top", "low"], "m_CloseButton": "cross")",
         "Low/c", "^v<^", "XdcX"},
        {R"("PlumoSettingsNavigationLayout", "m_NavigationGroups": ["top", "low"], "m_RightNavigationSelectable": "cross")",
         "Top/a", "v>^>", "cdbX"},
    };
    for (const auto& c : CASES) {
        const auto button = [](const char* name, const char* place) {
            return R"({ "name": ")" + std::string(name) + R"(", "rect": ["center", 40, 40, )" + place +
                   R"(], "components": [{ "type": "Button" }] })";
        };
        Show(
            R"({ "name": "Events", "id": "events", "rect": ["center"], "components": [{ "type": "CanvasElementEvents" }] },
            { "name": "Layout", "components": [{ "m_CanvasElementEvents": "events", "type": )" +
            std::string(c.Layout) + R"( }] },
            { "name": "X", "id": "cross", "rect": ["center", 40, 40, 200, 200], "components": [{ "type": "Button" }] },
            { "name": "Top", "id": "top", "rect": ["center"], "components": [{ "type": "NavigationGroup" }], "children": [)" +
            button("a", "-50, 50") + "," + button("b", "50, 50") + R"(] },
            { "name": "Low", "id": "low", "rect": ["center"], "components": [{ "type": "NavigationGroup" }], "children": [)" +
            button("c", "-50, -50") + "," + button("d", "50, -50") + "] }");
        EXPECT_EQ(Walk(c.From, c.Arrows), c.Way) << c.Layout;

        // A control that has moved is found at its new place after the next layout.
        Find<RectTransform>("Top/b").SetAnchoredPosition({-150, 50});
        // At -150, b is now to the left of a at -50. The rebuild must renew the links, or the left
        // arrow would follow the old places.
        Find<CanvasElementEvents>("Events").ForceRebuild();
        m_Runtime.Frames(2);
        EXPECT_EQ(Walk("Top/a", "<"), "b") << c.Layout;
    }
}

// Controls that can't be used or have no navigation are skipped.
TEST_F(Keys, SelectTheFirstControl) {
    // The first two can't be selected and stand before the others, so that simply taking the first
    // control would fail.
    Show(
        R"({ "name": "Outside", "rect": ["center"], "components": [{ "type": "Button", "m_Navigation": { "m_Mode": "NONE" } }] },
        { "name": "Off", "rect": ["center"], "components": [{ "type": "Button", "m_IsInteractable": false }] },
        { "name": "Yes", "rect": ["center", 100, 40], "components": [{ "type": "PLUIButton" }, { "type": "ShakeButtonEffect" }] },
        { "name": "No", "rect": ["center", 100, 40], "components": [{ "type": "Button" }] })");
    // With nothing selected, even the up arrow takes the first usable control. TAB then goes to
    // the next and, from the last one, round to the first.
    for (const auto& [key, name] : {std::pair(eKey::UP, "Yes"), {eKey::TAB, "No"}, {eKey::TAB, "Yes"}}) {
        Press(key);
        ASSERT_TRUE(EventSystem::Current()->Selected());
        EXPECT_EQ(EventSystem::Current()->Selected()->Name(), name);
    }
    const Vector3 place = Find<Selectable>("Yes").Owner().LocalPosition();
    m_Runtime.RunFor(0.2);
    EXPECT_NE(Find<Selectable>("Yes").Owner().LocalPosition(), place); // the selected button wobbles
}

TEST_F(Keys, ReachExpandedSections) {
    Show(R"({ "name": "Layout", "rect": ["center"], "components": [
        { "type": "PlumoSettingsNavigationLayout", "m_NavigationGroups": ["head", "words"] }], "children": [
        { "name": "Head", "id": "head", "rect": ["center", 40, 40, 0, 50], "components": [{ "type": "NavigationGroup" }, { "type": "Button" }] },
        { "name": "Body", "components": [{ "type": "PLUIExpandableLayoutElement", "m_OpenedHeight": 100, "m_ToggleObjects": ["words"] }],
          "children": [{ "name": "Words", "id": "words", "active": false, "components": [{ "type": "NavigationGroup" }], "children": [
            { "name": "More", "rect": ["center", 40, 40, 0, -50], "components": [{ "type": "Button" }] }] }] }] })");
    // The links are made while Words is inactive, so down from Head finds nothing and the
    // selection stays.
    Find<NavigationLayout>("Layout").Initialize(nullptr);
    EXPECT_EQ(Walk("Layout/Head", "v"), "Head");
    // Opening activates Words, which is in m_ToggleObjects. Initialize isn't called again: the
    // layout has to take in the new controls by itself during the second that follows.
    Find<PLUIExpandableLayoutElement>("Layout/Body").Open();
    m_Runtime.RunFor(1);
    EXPECT_EQ(Walk("Layout/Head", "v"), "More");
}

TEST_F(Keys, PressToggles) {
    Show(
        R"({ "name": "Toggle", "rect": ["center", 100, 60], "image": {}, "components": [{ "type": "PLUIToggleButton" }] })");
    auto& toggle = Find<PLUIToggleButton>("Toggle");
    // Listening starts before the selection, so that m_Events covers everything from there to the
    // frame after the component is added.
    Listen(toggle);
    EventSystem::Current()->Select(&toggle);
    Press(eKey::RETURN);
    EXPECT_TRUE(toggle.IsOn());
    EventSystem::Current()
        ->Owner()
        .AddComponent<InitializeFirstSelected>(); // for screens that begin without one
    m_Runtime.Frame();
    EXPECT_EQ(m_Events, "sRd");
}

// Twenty rows, of which seven are in the window.
TEST_F(Keys, ScrollToTheSelectedControl) {
    std::string rows;
    for (int i = 0; i < 20; ++i)
        rows += (i ? "," : "") + (R"({ "name": "Row)" + std::to_string(i)) +
                R"(", "layout": [300, 100], "components": [{ "type": "PLUIButton" }] })";
    Show(
        R"({ "name": "List", "rect": ["center", 300, 700], "components": [{ "type": "PLUIAutoScroller" }], "children": [
        { "name": "View", "rect": ["center"], "components": [{ "type": "PLUIScrollRect", "m_Content": "rows" }], "children": [
          { "name": "Rows", "id": "rows", "rect": ["top", -1, 100], "column": 0, "components": [{ "type": "SizeFitter" }, { "type": "NavigationGroup" }], "children": [)" +
        rows + "] }] }] }");
    // This scene has no navigation layout that would link the rows, so the test asks the group to
    // do it.
    Find<NavigationGroup>("List/View/Rows").UpdateNavigationLinks();
    const auto height = [&](const char* row) { return Find<PLUIButton>(row).Owner().Position().y; };
    const float first = height("List/View/Rows/Row0");
    EXPECT_EQ(Walk("List/View/Rows/Row0", "vvv"), "Row1Row2Row3");
    m_Runtime.RunFor(1);
    EXPECT_EQ(height("List/View/Rows/Row0"), first); // these rows are visible without scrolling
    Walk("List/View/Rows/Row3", "vvvvvvvvvvvvvvvv");
    m_Runtime.RunFor(1);
    // The window reaches 350 units down from the centre and half a row is 50, so the last row is
    // wholly visible when its middle is at -300 or higher. The half unit allows for rounding.
    EXPECT_GE(height("List/View/Rows/Row19"), -300.5f) << "the last row is only partly visible";
    Walk("List/View/Rows/Row19", "^^^^^^^^^^^^^^^^^^^");
    m_Runtime.RunFor(1);
    EXPECT_LE(height("List/View/Rows/Row0"), 300.5f);
}

// A text of 2000 units in a window of 400, between two buttons; the cross beside it knows no way but the arrows' own.
TEST_F(Keys, ScrollThroughALongText) {
    Show(R"({ "name": "Layout", "rect": ["center"], "components": [
        { "type": "DialogNavigationLayout", "m_ButtonNavigationGroup": "rows", "m_CloseButton": "cross" }], "children": [
      { "name": "X", "id": "cross", "rect": ["center", 40, 40, 300, 250], "components": [{ "type": "Button" }] },
      { "name": "View", "rect": ["center", 300, 400], "components": [{ "type": "PLUIScrollRect", "m_Content": "rows" }, { "type": "PLUIAutoScroller" }], "children": [
        { "name": "Rows", "id": "rows", "rect": ["top", -1, 100], "column": 0, "components": [{ "type": "SizeFitter" }, { "type": "NavigationGroup" }], "children": [
          { "name": "Head", "layout": [300, 100], "components": [{ "type": "Button" }] },
          { "name": "Text", "layout": [300, 2000] },
          { "name": "Next", "layout": [300, 100], "components": [{ "type": "Button" }] },
          { "name": "Rest", "layout": [300, 900] }] }] }] })");
    Find<NavigationLayout>("Layout").Initialize(nullptr);
    const auto& view = Find<ScrollView>("Layout/View");
    EventSystem::Current()->Select(&Find<Selectable>("Layout/View/Rows/Head"));
    float before = view.NormalizedPosition().y;
    const auto press = [&](eKey key) { // the scrolled distance, as a fraction of the window
        Press(key);
        m_Runtime.RunFor(2);
        // Positions run from 1 at the top to 0 at the end. The rows are 3100 units high in a
        // window of 400, which leaves 2700 to scroll: a step from 1 to 0.9 is 270 units, or 0.675
        // of the window.
        const float now = view.NormalizedPosition().y, way = (before - now) * (3100 - 400) / 400;
        before = now;
        return way;
    };
    int pages = 0;
    // Head keeps the selection while the text passes. Each step must be shorter than the window,
    // so that no line is passed unseen; the limit of ten presses ends the loop if the selection
    // never moves on.
    while (EventSystem::Current()->Selected()->Name() == "Head" && pages < 10) {
        EXPECT_LT(press(eKey::DOWN), 1) << "a key press skipped a part of the text";
        ++pages;
    }
    EXPECT_EQ(EventSystem::Current()->Selected()->Name(), "Next");
    // Below Next are 900 units without a control, so further presses can only scroll. The loop
    // ends with a press that moves the view by no more than a hundredth of the window, 4 units.
    while (press(eKey::DOWN) > 0.01f) {
    }
    EXPECT_NEAR(view.NormalizedPosition().y, 0, 0.001f) << "the end of the text wasn't reached";
}

// A dialog has the selection while it is open. When a touch closes it, nothing is selected.
TEST_F(Keys, RestoreTheSelection) {
    Show(R"({ "name": "a", "rect": ["center", 40, 40], "components": [{ "type": "Button" }] },
        { "name": "b", "rect": ["center", 40, 40, 100, 0], "components": [{ "type": "Button" }] })");
    EventSystem& events = *EventSystem::Current();
    // Disabling the event system stands for a dialog that takes the selection: b is given up at
    // once and, without a touch in between, must return when the system is enabled again.
    const auto leave = [&](bool comesBackByFinger) {
        events.Select(&Find<Selectable>("b"));
        events.SetEnabled(false);
        EXPECT_FALSE(events.Selected());
        m_Runtime.Frames(3);
        if (comesBackByFinger) {
            // The touch is in a corner, away from both buttons, and happens while the system is
            // disabled. Even so it must keep b from being selected again.
            Input::Touch(1, Input::eTouch::DOWN, {5, 5});
            m_Runtime.Frames(2);
            Input::Touch(1, Input::eTouch::UP, {5, 5});
            m_Runtime.Frames(2);
        }
        events.SetEnabled(true);
        m_Runtime.Frames(2);
        return events.Selected();
    };
    EXPECT_EQ(leave(false), &Find<Selectable>("b"));
    EXPECT_EQ(leave(true), nullptr);
}
