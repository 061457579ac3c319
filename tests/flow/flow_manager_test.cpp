// Transitions between views: which callbacks each view gets, in which order, and which views are on the stack afterwards.
#include "engine/host/input.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "flow/loading_screen.h"
#include "flow/view.h"
#include "log_capture.h"
#include "presentation/touch/touch_manager.h"
#include "temporary_content.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

using namespace Plumo;
using namespace engine;

namespace {

// Shared by all tracing views, so that it shows the order of callbacks across views and not just
// within one.
std::string s_Trace;

// Logs its callbacks. The one with the key THROWS also throws.
class TracingView final : public View {
public:
    static void Describe(Type<TracingView>& type) { type.Inherits<View>(); }
    // The marks are + for loaded, (X) for opened from X, ^X for focus gained from X, v for focus
    // lost, - for closing and !X for an action handled by the view itself. "A- B+ B(A)" reads: A
    // closes, B is loaded, B opens from A.
    void Trace(const std::string& event) const { s_Trace += (s_Trace.empty() ? "" : " ") + Key() + event; }

    void OnViewLoaded(const Table& parameters) override {
        View::OnViewLoaded(parameters);
        Trace("+");
    }
    void OpenView(const Table& parameters) override {
        // Traced before the base class is called, so the entry is there even if the call leads to
        // other callbacks or throws.
        Trace("(" + parameters["FROM"].ToText() + ")");
        View::OpenView(parameters);
        // Throws after the base class has opened the view, whereas CloseView throws before the
        // base class is reached. The flow has to go on in both cases.
        if (Key() == "THROWS") throw InvalidOperation("it can't open");
    }
    void GainFocus(const Table& parameters) override {
        Trace("^" + parameters["FROM"].ToText());
        View::GainFocus(parameters);
    }
    void LoseFocus(const Table& parameters) override {
        Trace("v");
        View::LoseFocus(parameters);
    }
    void CloseView(const Table& parameters) override {
        Trace("-");
        if (Key() == "THROWS") throw InvalidOperation("it can't close");
        // Without the call to the base class the view doesn't finish closing, which leaves the
        // transition hanging.
        if (!s_IsStuck) View::CloseView(parameters);
    }
    inline static bool s_IsStuck = false; // never finishes closing
    void HandleAction(const std::string& action, const Table& parameters) override { Trace("!" + action); }
    // Returning false vetoes an action before any transition begins. The graph does define
    // REFUSED, so the veto is what stops it.
    bool OnTriggerAction(const std::string& action, Table& parameters) override {
        return action != "REFUSED";
    }
};
// Makes the class known by name, as the scene files written by the fixture refer to it as
// "TracingView".
REGISTER_TYPE(TracingView)

constexpr const char* GRAPH = R"(<flow>
  <action key="A" view="A"/> <action key="B" view="B"/> <action key="LOST" view="LOST"/> <action key="LOST_LOADING" view="LOST" loading="true"/>
  <action key="LOST_ABOVE" view="LOST" popup="true"/> <action key="THROWS" view="THROWS"/>
  <action key="B_LATER" view="B" queue="true"/>
  <action key="A_AGAIN" view="A" reload="true"/>
  <action key="P" view="P" popup="true"/> <action key="Q" view="Q" popup="true" overlay="false"/>
  <action key="Q_ALONE" view="Q" popup="true" unstackAllPopup="true"/>
  <action key="Q_FOR_P" view="Q" popup="true" unstackPreviousPopup="true"/>
  <action key="A_LOADING" view="A" loading="true"/> <action key="B_LOADING" view="B" loading="true"/>
  <action key="P_AS_SCREEN" view="P"/> <action key="FILM" view="FILM"/> <action key="CLOSE"/> <action key="REFUSED" view="B"/> <action key="NOWHERE" view="NONE"/>
  <view key="A" name="A" exitsOnBack="true"/>
  <view key="B" name="B" defaultAction="BACK"> <action key="BACK" view="A"/> </view>
  <view key="P" name="P" defaultAction="CLOSE"/> <view key="Q" name="Q"/>
  <view key="FILM" name="Q" trackTelemetry="false"/> <view key="LOST" name="Lost"/> <view key="THROWS" name="Throws"/>
</flow>)";

// A template with a short fade, so a transition that uses it spans several frames. One test loads
// the same file as plain text, just to have a resource to watch.
constexpr const char* SCREEN = R"({"name": "Screen", "components": [
  {"type": "MeshRenderer", "m_Mesh": "Quad"}, {"type": "ScreenBufferLoadingScreen", "m_FadeDuration": 0.2}]})";

class Flow : public testing::Test {
protected:
    // The scene files are written before anything is loaded from them, and the runtime has to
    // exist before the first scene is created. Each test then begins with view A open and its
    // trace already containing A's callbacks.
    Flow() {
        for (const char* name : {"A", "B", "P", "Q", "Throws"})
            m_Files.Write("scenes/" + std::string(name) + ".json",
                          R"({"objects": [{"name": ")" + std::string(name) +
                              R"(", "components": [{"type": "TracingView"}]}]})");
        // This scene loads but contains no view, which is how the LOST actions fail.
        m_Files.Write("scenes/Lost.json", R"({"objects": [{"name": "Another"}]})");
        m_Runtime = std::make_unique<Runtime>(RuntimeOptions{.Content = {m_Files.Folder()}});
        Scenes::Create(FlowManager::INITIALIZATION_SCENE);
        EXPECT_TRUE(Manager().Initialize("XML/Flow", "A"));
        Manager().LaunchFromScene(*Scenes::Find(FlowManager::INITIALIZATION_SCENE));
        Settle();
    }

    static FlowManager& Manager() { return FlowManager::Instance(); }

    void Settle() {
        // Runs at least four frames, so that work which begins a little later is included, and at
        // most twenty, so that a transition that hangs fails the test instead of blocking it.
        for (int i = 0; i < 20 && (Manager().IsBusy() || i < 4); ++i) m_Runtime->Frame();
        EXPECT_FALSE(Manager().IsBusy());
        EXPECT_TRUE(TouchManager::Instance().IsHandlingTouches())
            << "the transition has left touches switched off";
    }
    void Go(const std::string& action) {
        Manager().TriggerAction(action);
        Settle();
    }

    // Keys and depths of the views, from the bottom up.
    static std::string Stack() {
        std::string stack;
        // The order of the result comes from this list, not from the depths. It matches the stack
        // because the tests open P before Q and both above A or B.
        for (const char* key : {"A", "B", "P", "Q", "LOST", "THROWS"}) {
            // A view can exist in a loaded scene without being on the stack, so both are checked.
            if (!Manager().IsViewOnTheStack(key)) continue;
            for (const View* view : Scenes::FindAll<View>())
                if (view->Key() == key)
                    stack += (stack.empty() ? "" : " ") + view->Key() +
                             std::to_string(int(view->Owner().LocalPosition().z));
        }
        return stack;
    }

    // The key is held for one frame and released for another, so that the runtime sees both
    // changes.
    void PressBack() {
        Input::Key(eKey::ESCAPE, true);
        m_Runtime->Frame();
        Input::Key(eKey::ESCAPE, false);
        m_Runtime->Frame();
        Settle();
    }

    // Declared before the runtime, so the files exist when it starts and are deleted after it is
    // gone.
    TemporaryContent m_Files{{"resources/XML/Flow.xml", GRAPH}, {"resources/Screen.json", SCREEN}};
    std::unique_ptr<Runtime> m_Runtime;
};

} // namespace

TEST_F(Flow, ResourcesOfTheLastViewAreReleased) {
    for (const char* action : {"A_LOADING", "B_LOADING"}) { // back to the view below, and on to a new one
        Go("P");
        // The shared pointer returned by Load is dropped at once. That the text hasn't expired
        // shows that the resources themselves hold it until the transition.
        const std::weak_ptr<TextResource> text = Resources::Load<TextResource>("Screen");
        EXPECT_FALSE(text.expired());
        Go(action);
        EXPECT_TRUE(text.expired()) << action;
    }
}

TEST_F(Flow, CallsTheLifecycleOfEachView) {
    struct Case {
        std::vector<std::string> Before;
        const char *Action, *Trace, *Stack;
    };
    // Before lists the actions that prepare the stack, and the trace covers the last action alone.
    // With P open, Q gives "Pv Q+ Q(P)": P loses focus, then Q is loaded and opened. Screens lie
    // at depth 0, the first pop-up at -4 and the next at -5. Going back to a view that is still
    // below gives it focus instead of opening it again.
    const Case cases[] = {
        {{}, "B", "A- B+ B(A)", "B0"},
        {{}, "A", "A!A", "A0"},
        {{}, "A_AGAIN", "A- A+ A(A)", "A0"},
        {{}, "P", "Av P+ P(A)", "A0 P-4"},
        {{"P"}, "Q", "Pv Q+ Q(P)", "A0 P-4 Q-5"},
        {{"P"}, "CLOSE", "P- A^P", "A0"},
        {{"P", "Q"}, "CLOSE", "Q- P^Q", "A0 P-4"},
        {{"P", "Q"}, "A", "P- Q- A^Q", "A0"},
        {{"P", "Q"}, "B", "B+ B(Q)", "B0"}, // views that are removed together get no callbacks
        {{"P"}, "Q_ALONE", "P- Q+ Q(P)", "A0 Q-4"},
        {{"P"}, "Q_FOR_P", "P- Q+ Q(P)", "A0 Q-4"},
        {{}, "Q_FOR_P", "Av Q+ Q(A)", "A0 Q-4"}, // there is no pop-up to remove
        {{"P", "Q"}, "Q_ALONE", "Q!Q_ALONE", "A0 P-4 Q-5"},
        {{"P", "Q"}, "P_AS_SCREEN", "Q- P^Q", "A0 P-4"},
        {{}, "B_LOADING", "A- B+ B(A)", "B0"},
        {{}, "REFUSED", "", "A0"},
        {{}, "NOWHERE", "", "A0"},
        {{}, "UNHEARD_OF", "", "A0"},
        {{}, "BACK", "", "A0"}, // an action of view B
        {{"B"}, "BACK", "B- A+ A(B)", "A0"},
        {{}, "THROWS", "A- THROWS+ THROWS(A)", "THROWS0"},
        {{"THROWS"}, "A", "THROWS- A+ A(THROWS)", "A0"},
    };
    for (const Case& c : cases) {
        // Brings back a fresh A whatever the previous case left open. The callbacks of this and of
        // the preparation are cleared below.
        Go("A_AGAIN");
        for (const std::string& action : c.Before) Go(action);
        s_Trace.clear();
        Go(c.Action);
        SCOPED_TRACE(testing::PrintToString(c.Before) + " then " + c.Action);
        EXPECT_EQ(s_Trace, c.Trace);
        EXPECT_EQ(Stack(), c.Stack);
    }
}

TEST_F(Flow, ReturnsWhenAViewCantBeShown) {
    // The rows build on each other: P in the third is opened above the B that the second returned
    // to. When a screen fails to open from P, the flow returns to B without its pop-up, while a
    // failed pop-up leaves P in place.
    for (const auto& [before, action, stack] : {std::tuple{"B", "LOST", "B0"},
                                                {"B", "LOST_LOADING", "B0"},
                                                {"P", "LOST_ABOVE", "B0 P-4"},
                                                {"P", "LOST", "B0"},
                                                {"FILM", "LOST", "A0"}}) { // the flow never returns to a film
        SCOPED_TRACE(std::string(before) + " then " + action);
        Go(before);
        LogCapture log;
        Go(action);
        // Taken from a capture that began after the preparation, so the message belongs to this
        // action.
        EXPECT_THAT(log.Take(), testing::HasSubstr("No view named \"Lost\""));
        EXPECT_EQ(Stack(), stack);
        EXPECT_EQ(Manager().CurrentView()->State(), View::eStateId::OPENED);
        // The scene had been loaded before the view was found to be missing, so it has to be
        // unloaded again.
        EXPECT_FALSE(Scenes::Find("Lost"));
    }
}

TEST_F(Flow, IsBusyUntilTheViewOpens) {
    // With a loading screen the transition lasts longer, which gives the loop below frames in
    // which to try other actions.
    Manager().SetLoadingScreenPrefab(Resources::Load<Template>("Screen"));
    Manager().TriggerAction("B_LOADING");
    // Ends when B is open, not merely current: a view becomes current before it has finished
    // opening. There may be no current view in between, hence the null check, and 120 frames are
    // the limit.
    for (int i = 0; i < 120 && !(Manager().CurrentView() && Manager().CurrentView()->Key() == "B" &&
                                 Manager().CurrentView()->State() == View::eStateId::OPENED);
         ++i) {
        EXPECT_FALSE(Manager().TriggerAction("A")) << "frame " << i;
        m_Runtime->Frame();
    }
    Settle();
    EXPECT_EQ(Stack(), "B0");
    // A Ref tests false once its object is destroyed, so it can tell below whether the replaced
    // screen is gone.
    const Ref<LoadingScreen> first = Manager().GetLoadingScreen();
    ASSERT_TRUE(first);
    const LogCapture log;
    Manager().SetLoadingScreen(Instantiate<LoadingScreen>(*Resources::Load<Template>("Screen")));
    m_Runtime->Frames(2);
    EXPECT_FALSE(first) << "the old loading screen still exists";
}

TEST_F(Flow, QueuesActionsOnlyWhenTheGraphAllowsIt) {
    EXPECT_TRUE(Manager().TriggerAction("P"));
    EXPECT_FALSE(Manager().TriggerAction("Q"));
    // The result is false although the action is queued, as the stack shows afterwards. Q, which
    // the graph doesn't mark with queue, is dropped.
    EXPECT_FALSE(Manager().TriggerAction("B_LATER"));
    Settle();
    EXPECT_EQ(Stack(), "B0");
}

TEST_F(Flow, TheBackKeyTriggersTheViewsAction) {
    Go("B");
    // The back key triggers the view's defaultAction: BACK in B leads to A, and CLOSE in P removes
    // the pop-up.
    PressBack();
    EXPECT_EQ(Stack(), "A0");
    Go("P");
    TouchManager::Instance().SetIsHandlingTouches(false);
    Input::Key(eKey::ESCAPE, true);
    m_Runtime->Frame();
    Input::Key(eKey::ESCAPE, false);
    // Doesn't call Settle, because that expects touches to be on.
    m_Runtime->Frames(3);
    EXPECT_EQ(Stack(), "A0 P-4") << "the back key worked while touches were off";
    TouchManager::Instance().SetIsHandlingTouches(true);
    PressBack();
    EXPECT_EQ(Stack(), "A0");
}

TEST_F(Flow, ASceneOpenedByItselfBecomesItsView) {
    // SINGLE replaces the scenes that are open, so the view of B is the one view left and the flow
    // has to adopt it instead of loading a second.
    Scene& scene = Scenes::Load("B", eSceneMode::SINGLE);
    Manager().LaunchFromScene(scene);
    Settle();
    EXPECT_TRUE(Manager().IsViewOnTheStack("B"));
    EXPECT_EQ(Scenes::FindAll<View>().size(), 1u);
}

TEST_F(Flow, CanRelaunchWithAnotherGraphAtAnyMoment) {
    m_Files.Write("resources/XML/Other.xml", R"(<flow><action key="ON" view="Q"/>
        <view key="P" name="P"/><view key="Q" name="Q"/></flow>)");
    struct Listener : Object {
        // Records the stack at the moment of the call, which shows that P was on display before
        // the action ON led on to Q.
        void OnDisplayed() { Heard = Stack(); }
        std::string Heard;
    };
    // States in which the old graph may be when the new launch comes. None of them waits for the
    // transition it begins.
    const std::pair<const char*, std::function<void()>> MOMENTS[] = {
        {"no transition", [] {}},
        {"popups are open",
         [this] {
             Go("P");
             Go("Q");
         }},
        {"a view is loading", [] { Manager().TriggerAction("B"); }},
        {"a view never finishes closing",
         [] {
             // The flag is static and would affect every tracing view, so it is reset right after
             // the launch.
             TracingView::s_IsStuck = true;
             Manager().TriggerAction("B");
         }},
    };
    for (const auto& [name, begin] : MOMENTS) {
        SCOPED_TRACE(name);
        begin();
        // New for each moment, so Heard starts empty and tells whether this launch has called
        // back.
        Listener listener;
        Manager().LaunchWithAction("XML/Other", "P", true, {&listener, &Listener::OnDisplayed}, "ON",
                                   {{"FROM", "LAUNCH"}});
        TracingView::s_IsStuck = false;
        for (int i = 0; i < 30; ++i) {
            m_Runtime->Frame();
            // Once P has been shown, the flow is busy with the action ON, and touches must stay
            // off until Q is open.
            if (!listener.Heard.empty() && Manager().IsBusy()) {
                EXPECT_FALSE(TouchManager::Instance().IsHandlingTouches()) << "during a transition";
            }
        }
        Settle();
        EXPECT_EQ(listener.Heard, "P0");
        EXPECT_EQ(Stack(), "Q0");
        EXPECT_EQ(Scenes::FindAll<View>().size(), 1u);

        // Returns to the first graph, as the next moment triggers actions that the other one
        // doesn't have.
        Manager().Launch("XML/Flow", "A");
        Settle();
        EXPECT_EQ(Stack(), "A0");
    }
}

TEST_F(Flow, HandlesPlatformMessages) {
    using enum FlowManager::eOrientation;
    std::vector<FlowManager::eOrientation> heard;
    Manager().SetOnOrientationChanged(
        {&Manager(), [&](FlowManager::eOrientation turned) { heard.push_back(turned); }});
    // The message carries a plain string. "LANDSCAPE" doesn't say which side is up and is taken as
    // LANDSCAPE_LEFT.
    for (const char* orientation : {"PORTRAIT", "LANDSCAPE"})
        Manager().Owner().SendMessage("OnOrientationChange", std::string(orientation));
    EXPECT_EQ(heard, (std::vector{PORTRAIT, LANDSCAPE_LEFT}));

    Go("B");
    // Fails if it is called at all: this button has to trigger B's own BACK action without being
    // reported as the ordinary back button.
    Manager().SetOnBackButtonPressed({&Manager(), [] { FAIL() << "the wrong button was reported"; }});
    Manager().OnAppleTVBackButton();
    Settle();
    EXPECT_EQ(Stack(), "A0");
}

TEST_F(Flow, NewObjectsBelongToTheActiveScene) {
    // Creates an object each time it is called and names the scene the object landed in.
    const auto scene = [] { return SceneObject::Create("New").GetScene()->Name(); };
    Manager().SetActiveScene(*Manager().CurrentView());
    EXPECT_EQ(scene(), "A");
    Manager().ResetActiveScene();
    EXPECT_EQ(scene(), FlowManager::INITIALIZATION_SCENE);
}

// --- The graph

TEST(FlowGraphs, InheritMissingAttributes) {
    // The views are listed from grandchild to parent, so a base has to be found even when it comes
    // later in the file. The duplicates and the orphan each have to cause a message without
    // spoiling the rest.
    TemporaryContent files{{"resources/Graph.xml", R"(<flow popupDepth="-2">
        <view key="GRANDCHILD" base="CHILD"/>
        <view key="CHILD" base="PARENT" name="Child" overlayOffset="2"> <action key="GO" view="OWN"/> </view>
        <view key="PARENT" name="Parent" exitsOnBack="true" overlayOffset="3" trackTelemetry="False">
          <action key="GO" view="OTHER"/> <action key="STAY"/>
          <parameter key="int" type="int"> 12 </parameter> <parameter key="float" type="float">1,000.5</parameter>
          <parameter key="bool" type="bool">TRUE</parameter> <parameter key="double" type="double">1</parameter>
        </view>
        <view key="PARENT" name="Second"/> <view key="ORPHAN" base="NOBODY"/>
        <action key="ASK" view="PARENT"><parameter key="a" type="int">1</parameter><parameter key="a" type="int">2</parameter></action>
        <action key="ASK" view="CHILD"/>
      </flow>)"}};
    Runtime runtime({.Content = {files.Folder()}});
    FlowDefaults defaults;
    LogCapture log;
    const FlowGraph graph = FlowGraph::Load("Graph", defaults);
    EXPECT_THAT(log.Take(), testing::AllOf(testing::HasSubstr("A view with the key PARENT already exists"),
                                           testing::HasSubstr(
                                               "A parameter with the key a already exists in the action ASK"),
                                           testing::HasSubstr("error: There are remaining views")));
    // The first definition wins, both for the action ASK and for its parameter a.
    EXPECT_EQ(graph.FindAction("ASK")->View, "PARENT");
    EXPECT_EQ(graph.FindAction("ASK")->Parameters["a"].As<int>(), 1);
    // GRANDCHILD, CHILD and the first PARENT remain; the second PARENT and the orphan are left
    // out.
    ASSERT_EQ(graph.Views.size(), 3u);
    EXPECT_EQ(defaults.PopupDepth, -2);
    const auto node = graph.FindView("GRANDCHILD");
    // Comes from the nearest ancestor that has it: CHILD says "Child", which hides "Parent".
    EXPECT_EQ(node->Name, "Child");
    EXPECT_EQ(node->ContextName, "Child");
    EXPECT_TRUE(node->ExitsOnBack);
    // These two are not inherited: the offset is 1 although the ancestors say 2 and 3, and
    // telemetry is on although PARENT turns it off.
    EXPECT_EQ(node->OverlayOffset, 1);
    EXPECT_TRUE(node->TrackTelemetry);
    // Actions are merged by key. GO from CHILD replaces the one of PARENT, while STAY is passed
    // down unchanged.
    EXPECT_EQ(node->GetAction("GO")->View, "OWN");
    EXPECT_TRUE(node->GetAction("STAY")->View.empty());
    // Spaces around a number are ignored, a comma may separate thousands, and TRUE may be in
    // capitals.
    EXPECT_EQ(node->Parameters["int"].As<int>(), 12);
    EXPECT_EQ(node->Parameters["float"].As<double>(), 1000.5);
    EXPECT_EQ(node->Parameters["bool"].As<bool>(), true);
    // For the type "double" the key is kept but its value is null.
    EXPECT_TRUE(node->Parameters.Contains("double") && node->Parameters["double"].IsNull());
}

TEST(FlowGraphs, InvalidOnesAreRejected) {
    // In order: XML that breaks off, a view without a key, an action without a key, a popup value
    // that is no boolean, and a depth that is no number.
    for (const char* graph :
         {"<flow><view", R"(<flow><view name="A"/></flow>)", R"(<flow><action view="A"/></flow>)",
          R"(<flow><action key="A" popup="yes"/></flow>)", R"(<flow popupDepth="deep"/>)"}) {
        TemporaryContent files{{"resources/XML/Flow.xml", graph}};
        // A runtime of its own for each graph, so that nothing carries over from the one rejected
        // before.
        Runtime runtime({.Content = {files.Folder()}});
        LogCapture log;
        EXPECT_FALSE(FlowManager::Instance().Initialize("XML/Flow", "A")) << graph;
        EXPECT_THAT(log.Take(), testing::HasSubstr("error: ")) << graph;
    }
}
