// The framework's controls, used by fingers and keys, on a canvas with one pixel per unit.
#include "engine/canvas/layout_element.h"
#include "engine/graphics/collider.h"
#include "log_capture.h"
#include "presentation/fingers.h"
#include "services/telemetry/plumo_telemetry.h"
#include "ui/controls/button_effects.h"
#include "ui/controls/plui_toggle.h"
#include "ui/layout/expandable.h"
#include "ui/layout/layout_parts.h"
#include "ui/layout/navigation.h"
#include "ui/layout/scene_parts.h"
#include "ui/texts/text_content.h"
#include "ui/ui_test.h"

using namespace engine;
using namespace PlumoStudios::PlumoUI;

// A quarter of an inch is 16 pixels here.
TEST_F(UiTest, ATapRaisesReleasedOnce) {
    Show(
        R"({ "name": "Button", "rect": ["center", 200, 100], "image": {}, "components": [{ "type": "PLUIButton" }] })");
    auto& button = Find<PLUIButton>("Button");
    // The cases with 15 and 16 pixels lie just below and at this threshold, so they mean nothing
    // if it differs.
    ASSERT_EQ(EventSystem::Current()->DragThreshold(), 16);
    Listen(button);
    // The button reaches from -100 to 100, so 300 is outside. A finger that leaves ends the
    // selection, and lifting it there gives no R. One that comes back gives a second s and an R,
    // but no second P. A cancelled touch, "ax", never gives an R.
    const struct {
        const char *Fingers, *Events;
    } CASES[] = {
        {"a+0,0 a-", "sPRd"},        {"a+0,0 a>15,0 a-", "sPRd"},
        {"a+0,0 a>16,0 a-", "sPRd"}, // raised by OnPointerClick, still once
        {"a+0,0 a>300,0 a-", "sPd"}, {"a+0,0 a>300,0 a>16,0 a-", "sPdsRd"},
        {"a+0,0 ax", "sPd"},         {"a+0,0 a- a+0,0 a-", "sPRdsPRd"},
    };
    for (const auto& c : CASES) {
        m_Events.clear();
        PlayFingers(m_Runtime, c.Fingers);
        EXPECT_EQ(m_Events, c.Events) << c.Fingers;
    }
    m_Events.clear();
    // A key needs a selected button. It gives an R without a P, and the tap on the disabled button
    // adds nothing.
    EventSystem::Current()->Select(&button);
    Input::Key(eKey::RETURN, true);
    m_Runtime.Frame();
    Input::Key(eKey::RETURN, false);
    button.SetInteractable(false);
    PlayFingers(m_Runtime, "a+0,0 a-");
    EXPECT_EQ(m_Events, "sR");
}

TEST_F(UiTest, EffectsLastWhileTheButtonIsPressed) {
    // All effects sit on the button's own object and refer to it by its id, so they change the
    // same image and must not disturb each other when they restore it.
    Show(R"({ "name": "Button", "id": "button", "rect": ["center", 200, 100], "components": [
        { "type": "PLUIImage" }, { "type": "PLUIButton" }, { "type": "ShakeButtonEffect" },
        { "type": "PressedButtonEffect", "m_PLUIImage": "button" },
        { "type": "PressedImageButtonEffect", "m_Image": "button", "m_PressedImage": "Backdrops/Landing" }] })");
    SceneObject& button = Find<PLUIButton>("Button").Owner();
    auto& image = *button.FindComponent<PLUIImage>();
    // Black makes the effect visible: the pressed button is lightened to 53 in each channel, and
    // black has to come back exactly.
    image.SetColor({0, 0, 0, 1});
    const Vector3 place = button.LocalPosition();
    button.FindComponent<ShakeButtonEffect>()->SetEnabled(true); // it is disabled in scenes
    PlayFingers(m_Runtime, "a+0,0");
    m_Runtime.RunFor(0.1);
    EXPECT_EQ(ToColor32(image.GetColor()), (Color32{53, 53, 53, 255}));
    EXPECT_NE(button.LocalPosition(), place);
    // The image had no picture of its own, so the pressed one is the effect's work. The check must
    // end the test on failure, since the next line uses the sprite.
    ASSERT_TRUE(image.GetSprite());
    EXPECT_EQ(image.GetSprite()->Image->Name(), "Backdrops/Landing");
    PlayFingers(m_Runtime, "a-");
    // The effects undo their changes in the frame after the finger is lifted: picture, colour and
    // place are as before the touch.
    m_Runtime.Frame();
    EXPECT_FALSE(image.GetSprite());
    EXPECT_EQ(ToColor32(image.GetColor()), (Color32{0, 0, 0, 255}));
    EXPECT_EQ(button.LocalPosition(), place);
}

TEST_F(UiTest, ASwitchRaisesEventsAndMovesItsKnob) {
    Show(R"({ "name": "Switch", "rect": ["center", 100, 60], "image": {}, "components": [
        { "type": "PLUIToggleSwitch", "m_StateIndicator": "knob", "m_OffPositionAnchor": "off", "m_OnPositionAnchor": "on" }], "children": [
        { "name": "Off", "id": "off", "rect": ["center", 1, 1, -20, 0] }, { "name": "On", "id": "on", "rect": ["center", 1, 1, 20, 0] },
        { "name": "Knob", "id": "knob", "rect": ["center", 40, 40] }] })");
    auto& toggle = Find<PLUIToggleSwitch>("Switch");
    // Reads the place in the world. The switch is in the middle of the canvas, so the anchors are
    // at -20 and 20.
    const auto knob = [&] { return Find<RectTransform>("Switch/Knob").Owner().Position().x; };
    EXPECT_EQ(knob(), -20);
    std::string told;
    toggle.ValueChanged.Add(Callback<bool>(&toggle, [&](bool isOn) { told += isOn ? "+" : "-"; }));
    PlayFingers(m_Runtime, "a+0,0 a-");
    // After 0.1 s the knob is still on its way, and 0.3 s later it has arrived. A much faster or
    // slower animation would fail here.
    m_Runtime.RunFor(0.1);
    EXPECT_GT(knob(), -20);
    EXPECT_LT(knob(), 20);
    m_Runtime.RunFor(0.3);
    EXPECT_EQ(knob(), 20);
    // A change by code raises the event just like a tap.
    toggle.SetIsOn(false);
    EXPECT_EQ(told, "+-");
    toggle.Owner().SetActive(false);
    // The switch is turned on while its object is inactive. The knob must still reach the right
    // side once the object is shown, though it missed the moment of the change.
    toggle.SetIsOn(true); // as on a dialog that is prepared before it is shown
    toggle.Owner().SetActive(true);
    m_Runtime.RunFor(0.3);
    EXPECT_EQ(knob(), 20);
}

// A switch that code turns on before its first frame isn't animated: its knob is in place at once, also after the next change.
TEST_F(UiTest, ASwitchStartsWithItsKnobInPlace) {
    Show(R"({ "name": "Switch", "rect": ["center", 100, 60], "image": {}, "components": [
        { "type": "PLUIToggleSwitch", "m_StateIndicator": "knob", "m_OffPositionAnchor": "off", "m_OnPositionAnchor": "on",
          "m_BackgroundColorInactive": "#808080" }], "children": [
        { "name": "Off", "id": "off", "rect": ["center", 1, 1, -20, 0] }, { "name": "On", "id": "on", "rect": ["center", 1, 1, 20, 0] },
        { "name": "Knob", "id": "knob", "rect": ["center", 40, 40] }] })");
    SceneObject& first = Find<PLUIToggleSwitch>("Switch").Owner();
    // No frame runs between this line and SetIsOn, so the copy is in the state of a switch before
    // its first frame. Its knob and anchors must be its own children, not those of the first
    // switch, which is destroyed at once.
    SceneObject& copy = Instantiate(first, first.Parent());
    DestroyNow(&first);
    const auto knob = [&] { return copy.Child("Knob")->Position().x; };
    copy.FindComponent<PLUIToggleSwitch>()->SetIsOn(true);
    EXPECT_EQ(knob(), 20);
    m_Runtime.Frames(2);
    // The tap turns the switch off, and the knob is looked at without letting any time pass for an
    // animation.
    PlayFingers(m_Runtime, "a+0,0 a-");
    EXPECT_EQ(knob(), -20);
    // The inactive colour #808080 is 128 in each channel, and the highlighted colour is made half
    // as bright, 64. Its alpha stays at 255.
    copy.FindComponent<PLUIToggleSwitch>()->DarkenHighlightedStates();
    EXPECT_EQ(ToColor32(copy.FindComponent<Toggle>()->Colors().m_HighlightedColor),
              (Color32{64, 64, 64, 255}));
}

TEST_F(UiTest, AButtonReportsTheConfiguredTelemetryEvents) {
    Show(
        R"({ "name": "Button", "rect": ["center", 200, 100], "image": {}, "components": [{ "type": "PLUIButton" },
        { "type": "TelemetryButtonEffect", "m_EventName": "Lamp", "m_LogSelectedEvent": true, "m_LogPressedEvent": true,
          "m_LogReleasedEvent": true, "m_LogDeselectedEvent": true }] })");
    std::string events;
    // The event is shared by the whole program, so the callback is tied to the button of this
    // test.
    PlumoStudios::Telemetry::PlumoTelemetry::EventReported.Add(
        {&Find<PLUIButton>("Button"),
         [&](std::string_view event, std::string_view) { events += std::string(event) + " "; }});
    PlayFingers(m_Runtime, "a+0,0 a-");
    // The configured name comes before each suffix. A press is reported as Tapped, and the order
    // is that of a simple tap.
    EXPECT_EQ(events, "Lamp_Selected Lamp_Tapped Lamp_Released Lamp_Deselected ");
}

// b stands above a and to its right, by less than 45 degrees from a's corner; c by more; d is hidden.
TEST_F(UiTest, KeysLeadToTheNearestControlInTheirDirection) {
    Show(
        R"({ "name": "Group", "rect": ["center"], "components": [{ "type": "NavigationGroup" }], "children": [
        { "name": "a", "rect": ["center", 40, 40], "components": [{ "type": "Button" }] },
        { "name": "b", "rect": ["center", 40, 40, 60, 100], "components": [{ "type": "Button" }] },
        { "name": "c", "rect": ["center", 40, 40, 120, 50], "components": [{ "type": "Button" }] },
        { "name": "d", "active": false, "rect": ["center", 40, 40, -50, 0], "components": [{ "type": "Button" }] }] })");
    auto& group = Find<NavigationGroup>("Group");
    group.UpdateNavigationLinks();
    const Navigation& links = Find<Button>("Group/a").GetNavigation();
    const auto name = [](const Ref<Selectable>& link) { return link ? link->Name() : ""; };
    // In the order up, right, left, down. From a's corner at (20, 20) it is 40 to the right and 80
    // up to b's middle, so b is the link upwards. To c it is 100 to the right and 30 up, so c is
    // the link to the right. Only d lies to the left, and it is hidden, so that link stays empty,
    // as does the one downwards.
    EXPECT_EQ(name(links.m_SelectOnUp) + name(links.m_SelectOnRight) + name(links.m_SelectOnLeft) +
                  name(links.m_SelectOnDown),
              "bc");
}

TEST_F(UiTest, AnExpandedSectionFitsItsContent) {
    Show(
        R"({ "name": "Column", "rect": ["top", 300, 600], "column": { "m_Align": "UPPER_LEFT" }, "children": [
        { "name": "Body", "column": 0, "components": [{ "type": "CanvasElementEvents" },
            { "type": "PLUIExpandableLayoutElement", "m_Preferred": [-1, 0], "m_MatchContentHeight": true, "m_ToggleObjects": ["words"] }],
          "children": [{ "name": "Words", "id": "words", "layout": [0, 120] }] },
        { "name": "Below", "layout": [0, 50] }] })");
    auto& body = Find<PLUIExpandableLayoutElement>("Column/Body");
    // The upper edge of the object below the section shows the section's height. The column begins
    // at the canvas's top, 384, so a closed section of height 0 leaves Below there.
    const auto top = [&] { return Find<RectTransform>("Column/Below").WorldCorners()[1].y; };
    m_Runtime.Frames(2);
    EXPECT_FALSE(
        Find<RectTransform>("Column/Body/Words").Owner().IsActive()); // a closed section hides its content
    EXPECT_EQ(top(), 384);
    body.Open();
    // The section opens gradually: Below has begun to move down but has not arrived. At the end it
    // is at 384 - 120 = 264.
    m_Runtime.RunFor(0.1);
    EXPECT_LT(top(), 384);
    m_Runtime.RunFor(0.3);
    EXPECT_TRUE(body.IsOpen());
    EXPECT_EQ(top(), 264);
    Find<LayoutElement>("Column/Body/Words").SetPreferred(HEIGHT, 160); // as in another language
    // Needed after the content of an open section has changed its height. The new place is 384 -
    // 160 = 224.
    body.UpdateConstraints();
    m_Runtime.Frames(2);
    EXPECT_FLOAT_EQ(top(), 224);
    body.Close();
    // Closing takes time as well, and it ends at the height of 0 whatever the content's height is
    // by then.
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(top(), 384);
}

TEST_F(UiTest, AGridsCellsFillItsParent) {
    Show(R"({ "name": "Parent", "id": "parent", "rect": ["center", 300, 300], "children": [
        { "name": "Grid", "rect": ["center", 0, 0], "grid": { "m_CellSize": [100, 100], "m_Gaps": [10, 10], "m_Constraint": "COLUMNS", "m_Count": 3 },
          "components": [{ "type": "GridLayoutGroupScaler", "m_ParentRectTransform": "parent" }] }] })");
    auto& grid = Find<Grid>("Parent/Grid");
    // Three cells of 100 and two gaps of 10 would need 320, more than the parent's 300. Cells of
    // 85 need 275. They stay square.
    EXPECT_EQ(grid.CellSize(), Vector2(85));
    Find<GridLayoutGroupScaler>("Parent/Grid").SetEnabled(false);
    EXPECT_EQ(grid.CellSize(), Vector2(100)); // the original size
}

// The picture is half as high as it is wide. A side that is alone has the whole width.
TEST_F(UiTest, ASplitLayoutDividesItsWidth) {
    Show(R"({ "name": "Parent", "id": "parent", "rect": ["center", 410, 300], "children": [
        { "name": "Row", "rect": ["center", 410, 100], "components": [
            { "type": "SplitLayoutGroup", "m_Spacing": 10, "m_DefaultInverseRatio": 0.5, "m_ParentRectTransform": "parent",
              "m_LeftTransform": "left", "m_RightTransform": "right", "m_LeftChildren": ["picture"], "m_RightChildren": ["words"] }],
          "children": [
            { "name": "Left", "id": "left", "rect": ["center"], "children": [{ "name": "Picture", "id": "picture", "rect": ["center"] }] },
            { "name": "Right", "id": "right", "rect": ["center"], "children": [{ "name": "Words", "id": "words", "rect": ["center"] }] }] }] })");
    const auto sizes = [&] {
        // A change of the children reaches the layout in later frames, so the sizes are read after
        // two of them.
        m_Runtime.Frames(2);
        return std::pair(Find<RectTransform>("Parent/Row/Left").Size(),
                         Find<RectTransform>("Parent/Row/Right").Size());
    };
    // The spacing of 10 leaves 400 of the 410, which become 300 and 100. The height is half of the
    // left side's width, 150, and both sides get it.
    EXPECT_EQ(sizes(), std::pair(Vector2(300, 150), Vector2(100, 150)));
    Find<RectTransform>("Parent/Row/Right/Words").Owner().SetActive(false);
    // With its only child hidden, the right side has no width and the left one takes all 410,
    // spacing included. The height is 200, half of 400 and not of 410.
    EXPECT_EQ(sizes(), std::pair(Vector2(410, 200), Vector2(0, 200)));
}

TEST_F(UiTest, AFinalizedLayoutStays) {
    Show(
        R"({ "name": "Row", "rect": ["center", 300, 100], "row": { "m_Align": "MIDDLE_LEFT" }, "components": [{ "type": "LayoutFinalizer" }],
        "children": [{ "name": "A", "layout": [100, 50] }, { "name": "B", "layout": [100, 50] }] })");
    const auto place = [&] { return Find<RectTransform>("Row/B").Owner().Position().x; };
    const float first = place();
    EXPECT_NE(first, Find<RectTransform>("Row/A").Owner().Position().x);
    // The finalizer has switched the row off after it placed its children, so nothing moves them
    // any more.
    EXPECT_FALSE(Find<LayoutGroup>("Row").IsEnabled());
    EXPECT_TRUE(Find<LayoutElement>("Row/A").IsEnabled()); // disables only the components on its own object
    // A row that still worked would move B to the left, into the 100 units that A leaves.
    Find<RectTransform>("Row/A").Owner().SetActive(false);
    m_Runtime.Frames(2);
    EXPECT_EQ(place(), first);
}

TEST_F(UiTest, ALongTextUsesPooledLines) {
    // Both pools and the content are on one object, so lines and pictures from the two pools
    // become children of the same column and can alternate there.
    Show(R"({ "name": "Content", "id": "content", "rect": ["center", 400, 400], "column": 0, "components": [
            { "type": "PLUITextPool", "m_FillCount": 1 }, { "type": "PLUIImagePool" },
            { "type": "PLUITextContent", "m_TextPool": "content", "m_ImagePool": "content" }] })");
    auto& content = Find<PLUITextContent>("Content");
    const auto shown = [&] {
        std::string text;
        // The order of the children is the order on the screen. Texts are written in square
        // brackets and pictures in angle brackets. Children without a pool's tag don't belong to
        // the content.
        for (const SceneObject* child : content.Owner().Children()) {
            if (!child->IsActive() || !child->FindComponent<Plumo::GameObjectPoolTag>())
                continue; // free elements of the pools
            const auto* words = child->FindComponent<PLUIText>();
            text += words ? "[" + words->Value() + "]" : "<" + child->Name() + ">";
        }
        return text;
    };
    // A line with a picture becomes the picture alone: "to" and "all" are dropped. The tag may be
    // in capitals and its source in either kind of quotes. The second picture leaves no element at
    // all, not even an empty line.
    content.SetContent(
        "Thanks\n\nto <IMG SRC='Backdrops/Landing.png' /> all\n<img src=\"../../etc/passwd\"/>\nbye");
    EXPECT_EQ(shown(), "[Thanks][ ]<Landing>[bye]"); // an empty line has the height of others
    const int made = Find<PLUITextPool>("Content").Objects().CountAll();
    content.SetContent("one\ntwo");
    EXPECT_EQ(shown(), "[one][two]");
    // The first text needed three lines and this one needs two, so the pool can serve it with
    // elements that it already has.
    EXPECT_EQ(Find<PLUITextPool>("Content").Objects().CountAll(), made);
    content.SetContent("");
    EXPECT_EQ(shown(), "");
}

// Given the bytes at which lines begin: the result has a break where a line would have begun with a mark.
TEST(ChineseLines, BeginWithoutClosingMarks) {
    // Begins counts bytes, and each of these characters takes three in UTF-8. In the first case
    // the second line would begin at byte 6 with a comma, so the break is put at byte 3 and the
    // character before the comma moves down with it. In the last case there are only marks, so
    // going back finds no place for a break and the text stays.
    const struct {
        std::vector<size_t> Begins;
        const char *Text, *Formatted;
        bool IsWell;
    } CASES[] = {
        {{0, 6}, "晚安，星", "晚\n安，星", false},
        {{0, 9}, "晚安，。星", "晚\n安，。星", false}, // the mark before it moves, too
        {{0, 6}, "晚安星", "晚安星", true},
        {{0}, "，晚安", "，晚安", true},        // there is nothing before it
        {{0, 4}, "晚\n。安", "晚\n。安", true}, // nor on the same line
        {{0, 6}, "，。，。", "，。，。", true},
    };
    for (const auto& c : CASES) {
        std::string text = c.Text;
        // The text is changed in place. The result is true if no break had to be added.
        EXPECT_EQ(TextLineBreakFormatter::GenerateText(c.Begins, text), c.IsWell) << c.Text;
        EXPECT_EQ(text, c.Formatted);
    }
}

TEST(Styles, AreGeneratedFromThePrimaryColor) {
    // Must exist while assets are created and used, though nothing refers to it again.
    Runtime runtime;
    const auto style = Asset::Create<PLUIStyleResource>();
    style->GenerateColorSchemeFromPrimaryColor();
    const auto is = [](const Color& color, Color32 expected) { return ToColor32(color) == expected; };
    EXPECT_EQ(style->TextColor(), (Color32{0, 0, 0, 255}));
    EXPECT_TRUE(is(style->ButtonColors().m_PressedColor, {230, 230, 230, 255}));
    EXPECT_TRUE(is(style->ToggleSwitchColors().m_NormalColor, {57, 185, 126, 255}));
    // Half of the normal colour: 57, 185 and 126 become 28.5, 92.5 and 63, without the fractions.
    // Blue may end just below 63 in floating point, so 62 is accepted too.
    EXPECT_TRUE(is(style->ToggleSwitchColors().m_HighlightedColor, {28, 92, 63, 255}) ||
                is(style->ToggleSwitchColors().m_HighlightedColor, {28, 92, 62, 255}));
    EXPECT_EQ(style->ButtonColors().m_FadeDuration, 0.1f); // a scheme changes colours only
}

// Otherwise touches at the edges of a full-screen panel reach the game below.
TEST_F(UiTest, ATouchBlockerCoversTheCamerasView) {
    Show(
        R"({ "name": "Shade", "image": {}, "components": [{ "type": "BoxCollider" }, { "type": "PLUITouchBlocker" }] })");
    // A reference, so the later call reads the collider's new size.
    const auto& box = Find<BoxCollider>("Shade");
    const float width = box.Size().x;
    // With a width of 0 the comparison at the end would hold without any resizing.
    EXPECT_GT(width, 0);
    // The blocker has to notice a change of the camera while it is shown, not only measure the
    // view when it starts.
    Camera::Main()->SetSize(Camera::Main()->Size() * 2);
    m_Runtime.Frames(2);
    EXPECT_FLOAT_EQ(box.Size().x, width * 2);
}

TEST_F(UiTest, ATextsLayoutCanBePrinted) {
    Show(
        R"({ "name": "Text", "rect": ["center", 130, 90], "text": { "m_Value": "Good night", "m_Size": 32, "m_Style": "BOLD" } })");
    // Must exist before anything is printed, as the printed lines are taken from the log.
    LogCapture log(eLogLevel::INFO);
    TextLineBreakFormatter::PrintTextGenerator(Find<PLUIText>("Text"));
    TextLineBreakFormatter::PrintTextGenerationSettings(Find<PLUIText>("Text"));
    const std::string told = log.Take();
    // "Good night" has 10 characters with its space, but only its 9 letters are drawn, each with 4
    // corners, which makes 36. In bold at size 32 it is too long for a width of 130, so it takes
    // two lines.
    for (const char* line : {"<color=yellow>===PRINTING TEXT GENERATOR INFO===</color>",
                             "Character Count: 10\n", "Line count: 2\n", "Verts: 36\n",
                             "<color=yellow>===PRINTING TEXT GENERATOR SETTINGS INFO===</color>",
                             "Font size: 32\n", "Font style: BOLD\n", "Generation extents: 130 x 90\n"})
        EXPECT_NE(told.find(line), told.npos) << line << told;
}

// A little longer than its letters, but never than the rectangle.
TEST_F(UiTest, AnUnderlineFollowsItsWords) {
    Show(
        R"({ "name": "Link", "id": "link", "rect": ["center", 400, 50], "text": { "m_Value": "read more", "m_Size": 30 },
        "components": [{ "type": "UnderlineResizer", "m_Text": "link", "m_UnderlineRenderer": "line" }], "children": [
        { "name": "Line", "id": "line", "components": [{ "type": "LineRenderer" }] }] })");
    auto& text = Find<PLUIText>("Link");
    const auto length = [&] {
        const auto& points = Find<LineRenderer>("Link/Line").Points();
        // The line runs from left to right between its first two points. Without points its length
        // counts as 0, so the first comparison fails instead of reading past the end.
        return points.empty() ? 0 : points[1].x - points[0].x;
    };
    // The laid out width is measured for a font size of 1, so it is multiplied by the size in use.
    EXPECT_GT(length(), text.LaidOutText().Width() * text.FittedSize());
    EXPECT_LT(length(), 400);
    // The rectangle is now narrower than the words, so the underline ends at its width.
    Find<RectTransform>("Link").SetSizeDelta({60, 50});
    m_Runtime.Frames(2);
    EXPECT_EQ(length(), 60);
}

TEST_F(UiTest, AListLeavesRoomForItsSibling) {
    Show(
        R"({ "name": "Alone", "children": [{ "name": "List", "id": "a", "rect": ["center", 100, 100], "components": [
            { "type": "UIResizeScrollRect", "m_ScrollRect": "a" }] }] },
        { "name": "Beside", "children": [{ "name": "List", "id": "b", "rect": ["center", 100, 100], "components": [
            { "type": "UIResizeScrollRect", "m_ScrollRect": "b" }] }, { "name": "Button" }] })");
    const auto reach = [&](const char* path) {
        const auto corners = Find<RectTransform>(path).WorldCorners();
        // The corner at index 0 is at the bottom and the one at index 1 at the top.
        return Vector2(corners[0].y, corners[1].y);
    };
    EXPECT_EQ(reach("Alone/List"), Vector2(-50, 50));
    // With a sibling the upper edge stays at 50 and only the lower one moves, from -50 to -275.
    // The sibling is a bare object, so its presence alone makes the difference.
    EXPECT_EQ(reach("Beside/List"), Vector2(-275, 50));
}

TEST_F(UiTest, ACanvasIsDrawnByTheCameraThatItNames) {
    // The cameras are written as small prefabs of the test, so the canvas finds them under the
    // names that it asks for.
    for (const char* name : {"MainCamera", "GUICamera"})
        m_Files.Write("resources/Prefabs/Cameras/" + std::string(name) + ".json",
                      R"({"name": ")" + std::string(name) + R"(", "components": [{"type": "Camera"}]})");
    for (const auto& [camera, name] : {std::pair("MAIN", "MainCamera"), {"GUI", "GUICamera"}}) {
        m_Files.Write("resources/Board.json", R"({"name": "Board", "canvas": "WORLD", "components": [
            {"type": "PlumoUICanvasSetup", "m_CameraToAttachTo": ")" +
                                                  std::string(camera) + "\"}]}");
        // Board.json is rewritten in each round. Without this the second round could get the
        // template of the first one, which names the other camera.
        Resources::ReleaseUnused();
        const auto& canvas = *Instantiate<GuiCanvas>(*Resources::Load<Template>("Board"));
        // Only the beginning is compared, so a suffix on the name of an instance does no harm.
        EXPECT_TRUE(canvas.GetCamera()->Name().starts_with(name)) << canvas.GetCamera()->Name();
    }
}
