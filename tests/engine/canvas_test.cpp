// Canvases: their layout, touches on their controls, masks, and the cost of a canvas that doesn't change. A unit is a pixel;
// the canvas's middle is 0, 0.
#include "engine/canvas/event_system.h"
#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/layout_element.h"
#include "engine/canvas/scroll_view.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "presentation/fingers.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

using namespace engine;

namespace {

// A log of "name:callback" entries parted by spaces, such as "one:enter one:down". Tests compare
// it as a whole, so a missing, extra or reordered callback fails alike. It is global because the
// controls that write to it are made from scene text and can't be handed a log of their own.
std::string s_Calls;
// Runs inside a control's callback, so a test can unload, destroy or switch off things while the
// event system is still in the middle of its work.
std::function<void(const std::string&)> s_OnCall;

// Logs before it calls the hook, so the callback that triggers a destruction is itself in the log.
// After the hook nothing here touches the control, which may be gone by then; the text passed on
// is a local copy.
void Record(const Component& control, const std::string& callback) {
    const std::string call = control.Name() + ":" + callback;
    s_Calls += (s_Calls.empty() ? "" : " ") + call;
    if (s_OnCall) s_OnCall(call);
}

// A control that records its callbacks.
template <class Base> class Recording : public Base {
public:
    // The scenes below set fields of Base on these types, such as m_IsInteractable and m_Content,
    // so the type description has to build on that of Base.
    static void Describe(Type<Recording>& type) { type.template Inherits<Base>(); }
    // Base does its work first and the log follows, so a hook sees the control as Base left it.
    // Only OnPointerClick turns this round.
    void OnPointerEnter(const Pointer& pointer) override {
        Base::OnPointerEnter(pointer);
        Record(*this, "enter");
    }
    void OnPointerExit(const Pointer& pointer) override {
        Base::OnPointerExit(pointer);
        Record(*this, "exit");
    }
    void OnPointerDown(const Pointer& pointer) override {
        Base::OnPointerDown(pointer);
        Record(*this, "down");
    }
    void OnPointerUp(const Pointer& pointer) override {
        Base::OnPointerUp(pointer);
        // A release that counts as no tap arrives with IsDrag set, and not only after a drag: a
        // cancelled finger ("ax" below) gives "lost" too.
        Record(*this, pointer.IsDrag ? "lost" : "up");
    }
    void OnPointerClick(const Pointer& pointer) override {
        // Recorded before Base handles the click, so CanBeUsed tells the state in which the click
        // arrived, not what the click's listeners made of it. A button that isn't interactable
        // still gets the call and logs "nothing".
        Record(*this, this->CanBeUsed() ? "click" : "nothing");
        Base::OnPointerClick(pointer);
    }
    void OnBeginDrag(const Pointer& pointer) override {
        Base::OnBeginDrag(pointer);
        Record(*this, "begin");
    }
    void OnDrag(const Pointer& pointer) override {
        Base::OnDrag(pointer);
        Record(*this, "drag");
    }
    void OnEndDrag(const Pointer& pointer) override {
        Base::OnEndDrag(pointer);
        Record(*this, "end");
    }
};
using RecordingButton = Recording<Button>;
using RecordingSlider = Recording<Slider>;
using RecordingScrollView = Recording<ScrollView>;
// Scene text names these types by the spelling given here, "Recording<Button>", not by the aliases
// above.
REGISTER_TYPE(Recording<Button>)
REGISTER_TYPE(Recording<Slider>)
REGISTER_TYPE(Recording<ScrollView>)

class CanvasTest : public testing::Test {
protected:
    CanvasTest() {
        // Log and hook outlive a test, and a hook left behind could refer to locals of a test that
        // has ended.
        s_Calls.clear();
        s_OnCall = nullptr;
        // The temporary folder receives the stage that Show writes. The second path is relative,
        // so the tests depend on the working directory.
        Resources::SetFolders({m_Files.Folder(), "build/content"}); // fonts
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -500});
        camera.AddComponent<Camera>();
    }
    // A canvas with these objects on it.
    void Show(const std::string& children) {
        // The children are pasted into the array as they stand: objects parted by commas, without
        // brackets around them. Each call overwrites the same scene file, so a test that shows
        // several stages unloads one before it shows the next.
        m_Files.Write("scenes/Stage.json",
                      R"({ "objects": [{ "name": "Canvas", "canvas": "WORLD", "components": [
            { "type": "CanvasGroup" }, { "type": "EventSystem" }], "children": [)" +
                          children + "] }] }");
        Scenes::Load("Stage");
        // Callers measure and touch things as soon as this returns, so the new objects get their
        // frames here.
        m_Runtime.Frames(2);
    }
    // Takes a path below the canvas, such as "Group/a". The result isn't checked: a wrong name
    // crashes the test instead of failing an expectation.
    SceneObject& Find(const char* name) { return *Scenes::FindObject("Canvas")->Child(name); }

    // Declared before the runtime, so the folder exists before the runtime starts and goes only
    // after it has ended.
    TemporaryContent m_Files;
    Runtime m_Runtime;
};

// Gives "x,y WxH" from two opposite corners, lower left and upper right, in whole pixels. Adding
// 0.0f turns a negative zero into a plain one, which would otherwise print as "-0".
std::string Placed(const SceneObject& object) {
    const auto corners = object.FindComponent<RectTransform>()->WorldCorners();
    char text[80];
    std::snprintf(text, sizeof(text), "%.0f,%.0f %.0fx%.0f", corners[0].x + 0.0f, corners[0].y + 0.0f,
                  corners[2].x - corners[0].x, corners[2].y - corners[0].y);
    return text;
}

} // namespace

// A "rect" holds an anchor, a size and an offset. The canvas reaches from -512 to 512 and from
// -384 to 384, so "top right" with 96 x 50 and -4, -2 begins at 512 - 4 - 96 = 412 and 384 - 2 -
// 50 = 332. A size of 0 or less is relative to the parent: -24 gives 1024 - 24 = 1000.
TEST_F(CanvasTest, LayoutPlacesRectangles) {
    // In the flexible row, 400 less 20 of padding and 10 of spacing leaves 370; "a" prefers 100,
    // and the other 270 are split 1 : 2, giving 190 and 180. In the short column, 130 less two
    // gaps leaves 110 for a wanted 220, so each gets half: 50, 50 and 10. The fitted box shrinks
    // from 300 to 80, as its inactive child takes no space.
    const struct {
        const char *Objects, *Places; // of a, b and c: lower left corner and size
    } CASES[] = {
        {R"({ "name": "a", "rect": ["top right", 96, 50, -4, -2] }, { "name": "b", "rect": ["center", -24, 100] },
            { "name": "c", "layout": {} })",
         "412,332 96x50 / -500,-50 1000x100 / -512,-384 1024x768"},
        {R"({ "name": "Row", "rect": ["left", 400, 100], "row": 10, "children": [
            { "name": "a", "layout": [100, 20] }, { "name": "b", "layout": [50, 20] }, { "name": "c", "layout": [30, 20] }] })",
         "-412,-50 100x100 / -302,-50 50x100 / -242,-50 30x100"},
        // Flexible children share the space that is left over; one with a "rect" ignores layout.
        {R"({ "name": "Row", "rect": ["left", 400, 100], "row": { "m_Spacing": 10, "m_Padding": [20, 0, 0, 10] }, "children": [
            { "name": "a", "layout": { "m_Preferred": [100, 20], "m_Flex": [1, 0] } },
            { "name": "b", "rect": ["right", 10, 10] }, { "name": "c", "layout": { "m_Flex": [2, 0] } }] })",
         "-492,-40 190x90 / -122,-5 10x10 / -292,-40 180x90"},
        // Where space is short, all shrink alike.
        {R"({ "name": "Column", "rect": ["center", 100, 130], "column": 10, "children": [
            { "name": "a", "layout": [0, 100] }, { "name": "b", "layout": [0, 100] }, { "name": "c", "layout": [0, 20] }] })",
         "-50,15 100x50 / -50,-45 100x50 / -50,-65 100x10"},
        {R"({ "name": "Grid", "rect": ["center", 230, 200], "grid": { "m_CellSize": [100, 50], "m_Gaps": [10, 10],
            "m_Align": "UPPER_LEFT" }, "children": [{ "name": "a", "layout": {} }, { "name": "b", "layout": {} }, { "name": "c", "layout": {} }] })",
         "-115,50 100x50 / -5,50 100x50 / -115,-10 100x50"},
        {R"({ "name": "Box", "rect": ["center", 300, 300], "column": 0, "components": [{ "type": "SizeFitter" }], "children": [
            { "name": "a", "layout": [0, 40] }, { "name": "b", "layout": [0, 40] },
            { "name": "c", "active": false, "layout": [0, 40] }] })",
         "-150,0 300x40 / -150,-40 300x40 / -150,-40 300x80"},
    };
    for (const auto& c : CASES) {
        Show(c.Objects);
        std::string places;
        for (const char* name : {"a", "b", "c"}) {
            // Searched through all rectangles, inactive ones included, since the three may be
            // children of a row, column or box and one is switched off. A case must contain all
            // three names, or this stays null and is dereferenced below.
            const SceneObject* found = nullptr;
            for (const auto* rect : Scenes::FindAll<RectTransform>(true))
                if (rect->Name() == name) found = &rect->Owner();
            places += (places.empty() ? "" : " / ") + Placed(*found);
        }
        EXPECT_EQ(places, c.Places) << c.Objects;
        // The next case uses the same names, and the search above would find these objects too if
        // they were still there.
        Scenes::Unload("Stage");
        m_Runtime.Frame();
    }
}

TEST_F(CanvasTest, AMovedRectangleKeepsItsOffset) {
    Show(R"({ "name": "Box", "rect": ["right", 100, 100, -10, 0] })");
    SceneObject& box = Find("Box");
    // The position is that of the box's right edge, where it is anchored: 512 - 10 = 502.
    EXPECT_EQ(box.LocalPosition().x, 502);
    // This makes the offset from the canvas's edge 490 - 512 = -22. After the resize the edge is
    // at 683, so the box belongs at 683 - 22 = 661; y and z stay as set.
    box.SetLocalPosition({490, 7, 3});
    Screen::Resize(1366, 768); // the room grows by 171 on either side
    m_Runtime.Frames(2);
    EXPECT_NEAR(box.LocalPosition().x, 661, 0.01f);
    EXPECT_EQ(Vector2(box.LocalPosition().y, box.LocalPosition().z), Vector2(7, 3));
    // The other tests count on a canvas of 1024 x 768.
    Screen::Resize(1024, 768);
}

// "one" comes after "low" and so lies above it where they overlap, from y -20 to 50; below that
// only "low" can be hit. The view shows y -100 to 100 of a content that reaches from 100 down to
// -500: "row" fills the upper half, "deep" lies at -500 to -400, outside the mask. Between them
// only the view's own transparent image takes the touch.
static const char* const STAGE = R"(
    { "name": "low", "rect": ["center", 200, 100, -300, 0], "image": {}, "components": [{ "type": "Recording<Button>" }] },
    { "name": "one", "rect": ["center", 200, 100, -300, 30], "image": {}, "components": [{ "type": "Recording<Button>" }] },
    { "name": "off", "rect": ["center", 100, 100, -100, 0], "image": {}, "components": [
        { "type": "Recording<Button>", "m_IsInteractable": false }] },
    { "name": "slide", "rect": ["center", 100, 40, 50, 0], "image": {}, "components": [{ "type": "Recording<Slider>" }] },
    { "name": "view", "id": "view", "rect": ["center", 200, 200, 300, 0], "image": { "alpha": 0 }, "components": [
        { "type": "Recording<ScrollView>", "m_Content": "content" }, { "type": "RectMask" }], "children": [
        { "name": "content", "id": "content", "rect": ["top", 0, 600], "children": [
            { "name": "row", "rect": ["top", 0, 100], "image": {}, "components": [{ "type": "Recording<Button>" }] },
            { "name": "deep", "rect": ["bottom", 0, 100], "image": {}, "components": [{ "type": "Recording<Button>" }] }] }] })";

// In the finger scripts "a+" puts finger a down at a place, "a>" moves it, "a-" lifts it and "ax"
// cancels it; a space begins the next step and "&" joins actions in one step. A row moved by 5 is
// still tapped, while one moved by 20 loses the finger to the view that scrolls it. "one" has no
// such view around it, so a finger may wander 180 across it and still click. The slider begins its
// drag with the touch itself.
TEST_F(CanvasTest, TouchesCallControls) {
    const struct {
        const char *Fingers, *Heard;
    } CASES[] = {
        {"a+-300,30 a-", "one:enter one:down one:up one:click one:exit"},
        {"a+-300,-45 a-", "low:enter low:down low:up low:click low:exit"}, // beside the upper one
        {"a+-300,30 a>-300,200 a-", "one:enter one:down one:exit one:up"},
        {"a+-300,30 a>-300,200 a>-350,30 a-",
         "one:enter one:down one:exit one:enter one:up one:click one:exit"},
        {"a+-390,30 a>-210,60 a-", "one:enter one:down one:up one:click one:exit"},    // far, but still on it
        {"a+-300,30 b+-310,30 b- a-", "one:enter one:down one:up one:click one:exit"}, // one finger at a time
        {"a+-300,30&b+-300,-45 a-&b-",
         "one:enter one:down low:enter low:down one:up one:click one:exit low:up low:click low:exit"},
        {"a+-300,30 ax", "one:enter one:down one:exit one:lost"},
        {"a+-100,0 a-",
         "off:enter off:down off:up off:nothing off:exit"}, // it keeps the finger from what lies beneath
        {"a+0,0 a>100,0 a-",
         "slide:enter slide:down slide:begin slide:drag slide:drag slide:lost slide:end slide:exit"},
        {"a+300,50 a>300,55 a-", "row:enter row:down row:up row:click row:exit"},
        {"a+300,50 a>300,70 a>300,80 a-",
         "row:enter row:down row:exit row:lost view:begin view:drag view:end"},
        {"a+300,-90 a>300,-60 a-", "view:begin view:end"}, // a gap between rows
        {"a+300,-250 a-", ""},                             // "deep" is cut off
        {"a+300,50 b+300,-90 b>300,-60 b>300,0 b- a-",     // another finger drags the row away
         "row:enter row:down view:begin view:drag view:end row:exit row:up"},
    };
    for (const auto& c : CASES) {
        Show(STAGE);
        s_Calls.clear();
        PlayFingers(m_Runtime, c.Fingers);
        m_Runtime.Frame();
        EXPECT_EQ(s_Calls, c.Heard) << c.Fingers;
        Scenes::Unload("Stage");
        m_Runtime.RunFor(0.5); // the next case begins with a tap of its own
    }

    // A double tap whose first tap was on another screen.
    PlayFingers(m_Runtime, "a+-300,30 a-");
    Show(STAGE);
    s_Calls.clear();
    PlayFingers(m_Runtime, "a+-300,30 a-");
    // The tap before this stage was shown makes this one the second half of a double tap, which
    // must not press a button that has only just appeared. The third tap is heard again. This is
    // also why the loop above waits half a second between cases.
    EXPECT_EQ(s_Calls, "");
    PlayFingers(m_Runtime, "a+-300,30 a-");
    EXPECT_NE(s_Calls, "");
}

// A resting finger may only be holding the device.
TEST_F(CanvasTest, ARestingFingerGivesWayAndItsReleaseIsNoTap) {
    Show(STAGE);
    // Clears the log after the rest, so the result holds only what the second script causes,
    // including the callbacks that take the resting finger off its control.
    const auto rest = [&](const char* before, double seconds, const char* after) {
        PlayFingers(m_Runtime, before);
        m_Runtime.RunFor(seconds);
        s_Calls.clear();
        PlayFingers(m_Runtime, after);
        return s_Calls;
    };
    // The new finger first ends the old one's press with exit and lost, then taps for itself. The
    // later "a-" adds nothing.
    EXPECT_EQ(rest("a+-300,30", 0.6, "b+-310,30 b- a-"),
              "one:exit one:lost one:enter one:down one:up one:click one:exit");
    EXPECT_EQ(rest("a+-300,30", 3.1, "a-"), "one:exit one:lost");
    // The same in the middle of a drag: the view's drag ends for the resting finger and begins
    // anew for the other, and further moves of the first go unheard.
    EXPECT_EQ(rest("a+300,-90 a>300,-60 a>300,-50", 0.6, "b+310,-90 b>310,-60 b>310,-50 b- a>300,0 a-"),
              "view:end view:begin view:drag view:end");
    // Switches the event system off during the handover itself. The new finger, already on its way
    // in, must then not press anything.
    s_OnCall = [](const std::string& call) {
        if (call == "one:lost") Scenes::FindFirst<EventSystem>()->SetEnabled(false);
    };
    EXPECT_EQ(rest("a+-300,30", 0.6, "b+-310,30 b- a-"), "one:exit one:lost");
}

// Two hands on "yes" and "no", a screen that closes itself in its own call, a control that is switched off by its own up.
TEST_F(CanvasTest, DestroyedAndDisabledControlsGetNoMoreCallbacks) {
    // Do runs inside the callback named by When, and Heard is the whole log, up to and after that
    // point. Switching off the event system ends what is under way: a pressed control gets its
    // exit and lost, a dragged one its end as well, each once. Destroying or unloading gives no
    // closing callbacks at all; deactivating the object does. Where only the button component is
    // switched off, click and exit still come.
    const struct {
        const char *When, *Fingers, *Heard;
        std::function<void()> Do;
    } CASES[] = {
        {"one:click", "a+-300,30&b+-300,-45 a-&b-", "one:enter one:down low:enter low:down one:up one:click",
         [] { Scenes::Unload("Stage"); }},
        {"one:up", "a+-300,30 a-", "one:enter one:down one:up", [] { Destroy(Scenes::FindObject("one")); }},
        {"one:up", "a+-300,30 a-", "one:enter one:down one:up one:click one:exit",
         [] {
             // Goes by way of the parent, so the first recording button found has to be a sibling
             // of "one", directly on the canvas.
             Scenes::FindFirst<RecordingButton>()
                 ->Owner()
                 .Parent()
                 ->Child("one")
                 ->FindComponent<Button>()
                 ->SetEnabled(false);
         }},
        {"one:down", "a+-300,30 a-", "one:enter one:down one:exit one:lost",
         [] { Scenes::FindObject("one")->SetActive(false); }},
        {"one:enter", "a+-300,30 a-", "one:enter one:exit one:lost",
         [] { Scenes::FindFirst<EventSystem>()->SetEnabled(false); }},
        {"slide:begin", "a+0,0 a-", "slide:enter slide:down slide:begin slide:exit slide:lost slide:end",
         [] { Scenes::FindFirst<EventSystem>()->SetEnabled(false); }},
        {"row:exit", "a+300,50 a>300,70 a>300,80 a-", "row:enter row:down row:exit row:lost",
         [] { Scenes::FindFirst<EventSystem>()->SetEnabled(false); }},
        {"one:click", "a+-300,30&b+-300,-45 a- b-",
         "one:enter one:down low:enter low:down one:up one:click low:exit low:lost one:exit",
         [] { Scenes::FindFirst<EventSystem>()->SetEnabled(false); }},
    };
    for (const auto& c : CASES) {
        Show(STAGE);
        s_Calls.clear();
        // Holds a reference to this round's case, so it is dropped before the round ends.
        s_OnCall = [&](const std::string& call) {
            if (call == c.When) c.Do();
        };
        PlayFingers(m_Runtime, c.Fingers);
        // Further frames after the last finger action, so that a late callback would show up in
        // the log.
        m_Runtime.Frames(2);
        EXPECT_EQ(s_Calls, c.Heard) << c.When;
        s_OnCall = nullptr;
        Scenes::Unload("Stage");
        m_Runtime.RunFor(0.5);
    }
}

TEST_F(CanvasTest, ScrollingGlidesSpringsBackAndStopsUnderAFinger) {
    Show(STAGE);
    auto& view = *Find("view").FindComponent<ScrollView>();
    // 1 is the top of the content and 0 its end, so scrolling down lowers the value.
    EXPECT_EQ(view.NormalizedPosition().y, 1);
    // Lifted while still moving, the finger leaves the view gliding.
    PlayFingers(m_Runtime, "a+300,-50 a>300,-30 a>300,0 a>300,30 a>300,60 a-");
    EXPECT_TRUE(view.IsGliding());
    const float before = view.NormalizedPosition().y;
    m_Runtime.Frames(5);
    EXPECT_LT(view.NormalizedPosition().y, before);
    s_Calls.clear();
    // The touch only stops the glide: whatever control lies beneath hears nothing of it.
    PlayFingers(m_Runtime, "a+300,-50 a-"); // whatever lies there
    EXPECT_EQ(s_Calls, "");
    EXPECT_FALSE(view.IsGliding());

    // Only 600 - 200 = 400 can be scrolled, and this finger travels 1590. The three seconds let
    // the view spring back to its end.
    PlayFingers(m_Runtime, "a+300,-90 a>300,-60 a>300,900 a>300,1500 a-"); // beyond its end
    m_Runtime.RunFor(3);
    EXPECT_NEAR(view.NormalizedPosition().y, 0, 0.001f);
    PlayFingers(m_Runtime, "a+300,-50 a-");
    // With the content at its end, "deep" fills the lower half of the view, so a tap at -50
    // reaches it. The last nine characters are just the length of "deep:exit"; substr throws if
    // the log is shorter.
    EXPECT_EQ(s_Calls.substr(s_Calls.size() - 9), "deep:exit");
}

TEST_F(CanvasTest, AToggleGroupHasAtMostOneOn) {
    Show(R"({ "name": "Group", "id": "group", "components": [{ "type": "ToggleGroup" }], "children": [
        { "name": "a", "components": [{ "type": "Toggle", "m_Group": "group" }] },
        { "name": "b", "components": [{ "type": "Toggle", "m_Group": "group" }] }] })");
    auto& a = *Find("Group/a").FindComponent<Toggle>();
    auto& b = *Find("Group/b").FindComponent<Toggle>();
    std::string told;
    const auto tell = [&](const char* name, Toggle& toggle) {
        // The name is copied because it is a parameter that is gone once tell returns; the log and
        // b outlive the listeners' calls.
        toggle.ValueChanged.Add(Callback<bool>(&toggle, [&, name](bool isOn) {
            // Notes as well whether b is on at the moment of the call. "a-(b)" thus shows that
            // when a hears it was switched off, b is already on, and no listener sees a group with
            // nothing chosen in between.
            told += std::string(name) + (isOn ? "+" : "-") + (b.IsOn() ? "(b) " : " ");
        }));
    };
    tell("a", a);
    tell("b", b);
    EXPECT_FALSE(a.IsOn() || b.IsOn()); // it switches none on by itself
    a.SetIsOn(true);
    b.SetIsOn(true);
    // The refusal is silent: b stays on and no listener is told, so the log ends with "b+(b)".
    b.SetIsOn(false); // not by a tap on the chosen one
    EXPECT_EQ(told, "a+ a-(b) b+(b) ");
    for (Toggle* toggle : {&a, &b}) { // as on a dialog that is prepared before it is shown
        toggle->Owner().SetActive(false);
        // Registered by hand while the objects are inactive. The group must still switch b off
        // when a goes on, though neither is on screen.
        Find("Group").FindComponent<ToggleGroup>()->Register(*toggle);
    }
    a.SetIsOn(true);
    EXPECT_FALSE(b.IsOn());
}

TEST_F(CanvasTest, ARectMaskClipsItsChildren) {
    // The test reads drawn pixels, so it needs a real window, if a hidden one.
    ASSERT_TRUE(Window::Open({.Width = 1024, .Height = 768, .IsVisible = false}));
    // Nested masks cut to what they share: 100 x 100 and 60 x 200 leave 60 x 100. So 28, 48 is
    // red, 32, 0 falls outside the inner mask and 0, 52 outside the outer one. "Beside" shows that
    // the cut ends with the masks' children.
    Show(
        R"({ "name": "Window", "rect": ["center", 100, 100], "components": [{ "type": "RectMask" }], "children": [
        { "name": "Inner", "rect": ["center", 60, 200], "components": [{ "type": "RectMask" }], "children": [
            { "name": "Large", "rect": ["center", 300, 300], "image": { "color": "#ff0000" } }] }] },
        { "name": "Beside", "rect": ["center", 20, 20, 200, 0], "image": { "color": "#00ff00" } })");
    // The picture is captured once, when the lambda is made; each look then only shifts canvas
    // coordinates to pixels, with the middle at 512, 384.
    const auto look = [picture = Drawing::Capture()](int x, int y) { return picture.At(512 + x, 384 + y); };
    const Color32 red{255, 0, 0, 255}, black{0, 0, 0, 255};
    for (const auto& [x, y, expected] : {std::tuple(0, 0, red),
                                         {28, 48, red},
                                         {-29, -49, red},
                                         {32, 0, black},
                                         {0, 52, black},
                                         {200, 0, Color32{0, 255, 0, 255}}})
        EXPECT_EQ(look(x, y), expected) << x << ", " << y;
    EXPECT_EQ(Drawing::Statistics().Calls, 1); // cut or not, they are drawn together
    Window::Close();
}

// A round picture of 64 x 68 with its middle 2 above 0; in it a smaller one to the right; and something beside both.
TEST_F(CanvasTest, AMaskClipsItsChildrenToItsShape) {
    ASSERT_TRUE(Window::Open({.Width = 1024, .Height = 768, .IsVisible = false}));
    // The point -50, 50 lies inside Round's rectangle but about 71 from the middle of a circle
    // with radius 64, so it must be black. The point 70, 0 is inside Smaller and outside Round:
    // the inner mask must not draw beyond the outer one.
    Show(
        R"({ "name": "Round", "rect": ["center", 128, 136], "image": "Screens/SwitchKnob", "components": [{ "type": "Mask" }], "children": [
        { "name": "Red", "rect": ["center", 300, 300], "image": { "color": "#ff0000" } },
        { "name": "Smaller", "rect": ["center", 64, 68, 50, 0], "image": { "m_Sprite": "Screens/SwitchKnob", "color": "#0000ff" },
          "components": [{ "type": "Mask" }], "children": [
            { "name": "Green", "rect": ["center", 300, 300], "image": { "color": "#00ff00" } }] }] },
        { "name": "Beside", "rect": ["center", 20, 20, 200, 0], "image": { "color": "#00ff00" } })");
    const Color32 red{255, 0, 0, 255}, green{0, 255, 0, 255}, black{0, 0, 0, 255};
    // Captured twice, since a mask's leftovers from one drawing could spoil the next.
    for (int i = 0; i < 2; ++i) {
        const Picture picture = Drawing::Capture();
        for (const auto& [x, y, expected] : {std::tuple(0, 0, red),
                                             {-40, 20, red},
                                             {-50, 50, black},
                                             {40, 0, green},
                                             {70, 0, black},
                                             {200, 0, green}})
            EXPECT_EQ(picture.At(512 + x, 384 + y), expected) << x << ", " << y;
    }
    Window::Close();
}

// Whatever a line is wide, words stay whole and no line begins with a closing mark; the lines together are the text.
TEST_F(CanvasTest, LineBreaksFollowTheRulesOfTheScript) {
    // Width is a sample text whose advance gives the line's width, and "/" in Lines marks a break.
    // Seven characters fit in the Japanese case, but the eighth is a comma that may not begin a
    // line, so the seventh moves down with it. A word longer than the line is cut where it is
    // full, and tags take up no width.
    const struct {
        const char *Text, *Width, *Lines;
    } CASES[] = {
        {"Good night, little star", "Good night, l", "Good night, /little star"},
        {"Good night, little star", "night, ", "Good /night, /little /star"},
        {"one\n\ntwo", "one two", "one\n/\n/two"},
        {"晚安，小星星。再见！", "晚安，小星星", "晚安，小/星星。再见！"},
        {"おやすみなさい、ミラ。", "おやすみなさい", "おやすみなさ/い、ミラ。"},
        {"Donaudampfschiff", "Donaud", "Donaud/ampfsc/hiff"},
        {"a <b>bold</b> word", "a bold.", "a <b>bold</b> /word"},
        {"", "x", ""},
    };
    for (const auto& c : CASES) {
        TextLayout layout;
        layout.SetText(c.Text, Font::Default(), true);
        // The small extra keeps rounding from breaking a line that is exactly as wide as the
        // sample.
        layout.Wrap(Font::Default()->Advance(c.Width) + 0.01f);
        std::string lines, text = c.Text;
        for (size_t i = 0; i < layout.Lines().size(); ++i) {
            // A line knows only where it begins in the original text, tags included. It ends where
            // the next one begins, or at the end of the text, so the pieces joined give the whole
            // text back.
            const size_t begin = layout.Lines()[i].Begin;
            const size_t end = i + 1 < layout.Lines().size() ? layout.Lines()[i + 1].Begin : text.size();
            lines += (i ? "/" : "") + text.substr(begin, end - begin);
        }
        EXPECT_EQ(lines, c.Lines) << c.Text;
    }
}

TEST_F(CanvasTest, ATextTakesTheLargestSizeThatFits) {
    Show(
        R"({ "name": "Label", "rect": ["center", 300, 100], "label": { "m_Value": "Good night, dear little star", "m_BestFit": [10, 90] } })");
    auto& label = *Find("Label").FindComponent<Text>();
    const float size = label.FittedSize();
    // Lays the text out afresh, apart from the label's own fitting. The layout measures in
    // multiples of the font size, so 300 pixels are 300 / em wide, 6 at size 50, and the height is
    // scaled back to pixels.
    const auto height = [&](float em) {
        TextLayout layout;
        layout.SetText(label.Value(), Font::Default(), true);
        layout.Wrap(300 / em);
        return float(layout.Lines().size()) * layout.LineHeight() * em;
    };
    EXPECT_LE(height(size), 100);
    // One size larger no longer fits into the height of 100, so the label didn't settle for less
    // than it could have.
    EXPECT_GT(height(size + 1), 100);
}
