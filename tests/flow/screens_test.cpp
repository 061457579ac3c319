// Loading screens, fades, icons and buttons, idle characters, the shared background, state machines, game events.
#include "core/time/pause_manager.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/window.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/fade_controller.h"
#include "flow/flow_buttons.h"
#include "flow/game_events.h"
#include "flow/icon_states.h"
#include "flow/loading_screen.h"
#include "flow/state_machine.h"
#include "log_capture.h"
#include "presentation/animation/idle_character.h"
#include "presentation/screen/camera_manager.h"
#include "temporary_content.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Plumo;
using namespace engine;

namespace {

// Builds small objects from JSON, lets virtual time pass and checks what can be seen or heard of
// them: alpha values, captured pixels, playing clips, notifications and log texts. Make writes the
// JSON into the test's temporary folder and instantiates it, so a Runtime that has this folder as
// content must exist before the call. It uses the same file each time, and a later call overwrites
// the earlier template. The tests for state machines and game events share the trace s_Steps,
// which they clear before each part they compare.
SceneObject& Make(TemporaryContent& files, const std::string& json) {
    files.Write("resources/Thing.json", json);
    return Instantiate(*Resources::Load<Template>("Thing"));
}

} // namespace

TEST(LoadingScreens, HideAfterACompleteLoop) {
    TemporaryContent files;
    Runtime runtime({.Content = {files.Folder()}});
    SceneObject& object = Make(files, R"({"name": "Loading", "components": [
        {"type": "AnimatedLoadingScreen", "m_MinimumLoops": 2}, {"type": "ClipPlayer", "m_IsAutomatic": false, "m_Clips": [
          {"name": "Start", "length": 0.5, "curves": {}}, {"name": "Cycle", "wrap": "LOOP", "length": 1, "curves": {}},
          {"name": "End", "length": 0.5, "curves": {}}]}]})");
    auto& screen = *object.FindComponent<AnimatedLoadingScreen>();
    std::string told;
    // The start clip lasts until 0.5 s, so the screen is still busy at 0.4 s and has been shown by
    // 0.6 s, where Hide is called.
    screen.Show({&screen, [&] { told += "shown "; }}, {});
    runtime.RunFor(0.4);
    EXPECT_TRUE(screen.IsBusy());
    runtime.RunFor(0.2);
    EXPECT_FALSE(screen.IsBusy());
    screen.Hide({&screen, [&] { told += "hidden"; }});
    runtime.RunFor(2.2); // until 2.8 s: start clip, two loops, and part of the end clip
    EXPECT_TRUE(screen.IsBusy());
    EXPECT_EQ(told, "shown ");
    // Hide at 0.6 s doesn't cut the loops short: 0.5 s of start, two loops of 1 s and 0.5 s of end
    // make 3 s. At 3.2 s the screen is done and has switched its object off.
    runtime.RunFor(0.4);
    EXPECT_FALSE(screen.IsBusy());
    EXPECT_FALSE(object.IsActiveSelf());
    EXPECT_EQ(told, "shown hidden");
}

// A picture of the old view covers the screen while the view behind it changes, then fades out.
TEST(LoadingScreens, CrossFadeFromTheLastView) {
    const char* camera =
        R"({"name": "Camera", "position": [0, 0, -100], "components": [{"type": "Camera", "m_Size": 50, "m_Clear": "COLOR"}]})";
    TemporaryContent files{{"resources/Prefabs/Cameras/MainCamera.json", camera},
                           {"resources/Prefabs/Cameras/GUICamera.json", camera}};
    ASSERT_TRUE(Window::Open({.Width = 100, .Height = 100, .IsVisible = false}));
    {
        // Lives in a block of its own, so that the runtime is gone before the window is closed.
        Runtime runtime({.Content = {files.Folder()}});
        CameraManager::Instance().GUICamera()->SetEnabled(
            false); // the main camera sees everything in this test
        Renderer& wall = *Make(files, R"({"name": "Wall", "components": [
            {"type": "MeshRenderer", "m_Mesh": "Quad 100x100", "m_Material": "Sprite", "color": "#ff0000"}]})")
                              .FindComponent<Renderer>();
        // Stands at -50, between the camera at -100 and the wall at 0, so the picture of the old
        // view covers the wall.
        files.Write("resources/Screen.json", R"({"name": "Screen", "position": [0, 0, -50], "components": [
            {"type": "MeshRenderer", "m_Mesh": "Quad"}, {"type": "ScreenBufferLoadingScreen", "m_FadeDuration": 1}]})");
        auto& screen = *Instantiate<ScreenBufferLoadingScreen>(*Resources::Load<Template>("Screen"));
        const auto middle = [] { return Drawing::Capture().At(50, 50); };
        EXPECT_EQ(middle(), (Color32{255, 0, 0, 255}));
        screen.Show(nullptr, {});
        // The wall turns blue only after Show has taken its picture. Red in the middle thus comes
        // from the picture, not from the wall.
        wall.SetColor({0, 0, 1, 1});
        runtime.Frames(3);
        EXPECT_EQ(middle(), (Color32{255, 0, 0, 255}));
        screen.Hide(nullptr);
        runtime.RunFor(0.5);
        // Halfway through the fade of 1 s, red and blue each have half of 255. One frame changes
        // them by about 4, so the tolerance of 6 allows for a frame more or less.
        EXPECT_NEAR(middle().r, 128, 6);
        EXPECT_NEAR(middle().b, 128, 6);
        runtime.RunFor(0.6);
        EXPECT_FALSE(screen.IsBusy());
        EXPECT_EQ(middle(), (Color32{0, 0, 255, 255}));

        // The CAMERA mode gets by without a mesh. It keeps the old blue on the screen while the
        // wall is already red again.
        files.Write("resources/Held.json", R"({"name": "Held", "components": [
            {"type": "MeshRenderer"}, {"type": "ScreenBufferLoadingScreen", "m_Mode": "CAMERA", "m_FadeDuration": 1}]})");
        auto& held = *Instantiate<ScreenBufferLoadingScreen>(*Resources::Load<Template>("Held"));
        held.Show(nullptr, {});
        wall.SetColor({1, 0, 0, 1});
        runtime.Frames(3);
        EXPECT_EQ(middle(), (Color32{0, 0, 255, 255}));
        held.Hide(nullptr);
        // Two frames after Hide the new view is there in full, although m_FadeDuration is 1: this
        // mode ends without a fade.
        runtime.Frames(2);
        EXPECT_EQ(middle(), (Color32{255, 0, 0, 255}));
    }
    Window::Close();
}

TEST(Fades, EndExactlyAndNotifyListeners) {
    TemporaryContent files;
    Runtime runtime({.Content = {files.Folder()}});
    // The renderer sits on a child, while the fade is given the parent, so the fade has to find
    // the renderers below its target.
    SceneObject& star = Make(files, R"({"name": "Star", "children": [{"name": "Picture", "components": [
        {"type": "MeshRenderer", "m_Mesh": "Quad 10x10", "m_Material": "Sprite"}]}]})");
    FadeController& fades = FadeController::Instance();
    std::string faded;
    fades.m_FadeToComplete.Add({&fades, [&](SceneObject* object) { faded += object->Name(); }});
    const Renderer& picture = *star.FindInChildren<MeshRenderer>();
    EXPECT_TRUE(fades.FadeToColor(FadeController::WHITE, 1, &star, 0.6f, 0));
    runtime.RunFor(0.5);
    // The alpha rises from 0 to 0.6 within 1 s, so half the time gives 0.3.
    EXPECT_NEAR(picture.GetAlpha(), 0.3, 0.02);
    runtime.RunFor(0.6);
    // Compared without a tolerance: the last step has to set the target value itself and not a sum
    // of small steps that comes close to it.
    EXPECT_EQ(picture.GetAlpha(), 0.6f);
    // Listeners get the object that the fade was asked for, not the child with the renderer, and
    // they get it once.
    EXPECT_EQ(faded, "Star(Clone)");
    LogCapture log;
    // Without any renderer there is nothing to fade. The call says so with false and a log line
    // that names the object.
    EXPECT_FALSE(fades.FadeToColor(FadeController::WHITE, 1, &SceneObject::Create("Nothing"), 1, 0));
    EXPECT_THAT(log.Take(), testing::HasSubstr("Renderer is NULL on Target: Nothing"));
}

TEST(Icons, NotifyWhenTheyAreLitAndWhenDark) {
    TemporaryContent files;
    Runtime runtime({.Content = {files.Folder()}});
    SceneObject& lamp = Make(files, R"({"name": "Lamp", "components": [
        {"type": "MeshRenderer", "m_Mesh": "Quad 10x10", "m_Material": "Sprite"}, {"type": "IconStates"}]})");
    auto& icon = *lamp.FindComponent<IconStates>();
    const Renderer& picture = *lamp.FindComponent<Renderer>();
    struct final : Object, IObserver {
        void OnNotify(ISubject*, const Value&) override { ++Told; }
        int Told = 0;
    } listener;
    icon.RegisterObserver(&listener);
    runtime.Frame();
    EXPECT_EQ(picture.GetAlpha(), 0);
    icon.GoToLight();
    runtime.RunFor(0.75);
    // Half lit after 0.75 s, so lighting up takes 1.5 s in all, and the next check at 1.75 s is
    // past its end.
    EXPECT_NEAR(picture.GetAlpha(), 0.5, 0.03);
    EXPECT_EQ(listener.Told, 0);
    runtime.RunFor(1);
    EXPECT_EQ(picture.GetAlpha(), 1);
    icon.GoToDark();
    runtime.RunFor(2.6);
    EXPECT_EQ(picture.GetAlpha(), 0);
    // One notice for each finished change, lit and dark. None came halfway, as the check for 0
    // above shows.
    EXPECT_EQ(listener.Told, 2);
}

// Writes down each notice as text with a space behind it, so that a test can check both which
// notices came and their order.
class ButtonListener final : public Object, public IObserver {
public:
    void OnNotify(ISubject*, const Value& args) override { Told += args.ToText() + " "; }
    std::string Told;
};

TEST(CustomButtons, IgnoreTouchesWhileTheScreenFades) {
    Runtime runtime({.Content = {"content", "build/content"}});
    auto& button = SceneObject::Create("Button").AddComponent<CustomUIButton>();
    runtime.Frame();
    ButtonListener listener;
    button.RegisterObserver(&listener);
    // A whole touch, from finger down to fire. The record is cleared first, so the result holds
    // only the notices of this touch.
    const auto tap = [&] {
        listener.Told.clear();
        button.OnButtonDown();
        button.OnButtonUp();
        button.OnButtonFire();
        return listener.Told;
    };
    // No target is given, so this fades the screen and not an object. The fade takes 1 s: the
    // first touch falls into its middle, the second comes 0.1 s after its end.
    ASSERT_TRUE(FadeController::Instance().FadeToColor(FadeController::WHITE, 1, nullptr, 1, 0));
    runtime.RunFor(0.5);
    // During the fade, the button still tells that it is pressed, but firing is swallowed.
    EXPECT_THAT(tap(),
                testing::AllOf(testing::StartsWith("DOWN "), testing::Not(testing::HasSubstr("FIRE"))));
    runtime.RunFor(0.6);
    EXPECT_THAT(tap(), testing::HasSubstr(" FIRE ButtonFire "));
}

// The clip that plays at each half second, without and with a static clip.
TEST(IdleCharacters, PlayClipsAtIntervals) {
    // With equal minimum and maximum the pause is always 2 s, so the pattern is fixed. Without a
    // static clip it begins with the wave of 1 s, two samples, and then four samples of nothing;
    // with one, it begins with 2 s of sitting. The extra text lands inside the component's JSON
    // and therefore brings its own comma.
    const std::pair<const char*, const char*> CASES[] = {
        {"", "wave wave - - - - wave wave - - - "},
        {R"("m_StaticCharacterAnimationName": "sit", )", "sit sit sit sit wave wave sit sit sit sit wave "}};
    for (const auto& [rest, expected] : CASES) {
        TemporaryContent files;
        Runtime runtime({.Content = {files.Folder()}});
        auto& player =
            *Make(files, std::string(R"({"name": "Cat", "components": [{"type": "ClipPlayer", "m_Clips": [
            {"name": "sit", "wrap": "LOOP", "length": 1}, {"name": "wave", "length": 1}]}, {"type": "IdleCharacter", )") +
                             rest + R"("m_Animation": ".", "m_DynamicCharacterAnimationName": "wave",
            "m_MinimumStaticTime": 2, "m_MaximumStaticTime": 2}]})")
                 .FindComponent<ClipPlayer>();
        // Shifts the samples to the middle of each half second, away from the whole seconds at
        // which clips change.
        runtime.RunFor(0.25);
        std::string seen;
        for (int i = 0; i < 11; ++i) {
            seen += player.IsPlaying("wave") ? "wave " : player.IsPlaying("sit") ? "sit " : "- ";
            runtime.RunFor(0.5);
        }
        EXPECT_EQ(seen, expected);
        player.FindComponent<IdleCharacter>()->Stop();
        // A wave and a pause together take 3 s. After 4 s, another wave would have had to begin if
        // Stop had only ended the current clip.
        runtime.RunFor(4);
        EXPECT_FALSE(player.IsPlaying());
    }
}

TEST(Backgrounds, StayWhileAViewShowsThem) {
    TemporaryContent files{{"resources/Prefabs/PersistentBackground.json", R"({"name": "Sky", "components": [
        {"type": "PersistentBackground"}, {"type": "MeshRenderer", "m_Mesh": "Quad", "m_Material": "Sprite"}]})"}};
    Runtime runtime({.Content = {files.Folder()}});
    PersistentBackground& sky = *PersistentBackground::Instance();
    const Renderer& picture = *sky.FindComponent<Renderer>();
    // Calls to Show are counted, so two views need two calls of Hide before the picture goes. The
    // depth isn't stacked: the last Show decides, here 10.
    sky.Show(20);
    sky.Show(10);
    EXPECT_EQ(sky.Owner().Position().z, 10);
    sky.Hide();
    EXPECT_TRUE(picture.IsEnabled());
    sky.Hide();
    EXPECT_FALSE(picture.IsEnabled());
    sky.Hide(); // one call too many changes nothing
    sky.Show(0);
    sky.Hide();
    EXPECT_FALSE(picture.IsEnabled());
}

// --- State machines

namespace {

// Shared by the states, the listener and the ear below, so that the order of their steps among
// each other can be read from one text.
std::string s_Steps;

class TracedState final : public CustomState {
public:
    static void Describe(Type<TracedState>& type) {
        type.Inherits<CustomState>();
        type.Field("m_Next", &TracedState::m_Next);
        type.Field("m_Frames", &TracedState::m_Frames);
    }
    // The id is the name of the object, which is why the test can ask for "A" and "B".
    void OnCreate() override { SetStateId(Name()); }
    void OnBegin() override {
        CustomState::OnBegin();
        s_Steps += Name() + "+ ";
    }
    void OnEnd() override {
        CustomState::OnEnd();
        s_Steps += Name() + "- ";
    }
    // Counts down and is done on reaching exactly 0: with 2 frames, the first update leaves 1 and
    // the second ends the state. B has no m_Frames and goes from 0 to -1, so it doesn't end by
    // itself.
    void UpdateState() override { m_IsDone = --m_Frames == 0; }
    std::string GetNextStateId() const override { return m_Next; }

private:
    std::string m_Next;
    int m_Frames = 0;
};
REGISTER_TYPE(TracedState)

class Listener final : public SubjectObserver {
public:
    void OnNotify(ISubject*, const Value& args) override {
        const auto* state = args.As<CustomState*>();
        // Tells the two kinds of notice apart only by the state's own done flag, so a state that
        // is ended from outside is written down as "begins".
        s_Steps += "(" + state->StateId() + (state->IsDone() ? " done) " : " begins) ");
    }
};
REGISTER_TYPE(Listener)

} // namespace

TEST(StateMachines, FollowTheirNextStateIds) {
    TemporaryContent files;
    Runtime runtime({.Content = {files.Folder()}});
    SceneObject& object = Make(files, R"({"name": "Machine", "components": [
        {"type": "CustomContext", "m_States": ["./A", "./B"]}, {"type": "Listener"}], "children": [
          {"name": "A", "components": [{"type": "TracedState", "m_Next": "B", "m_Frames": 2}]},
          {"name": "B", "components": [{"type": "TracedState"}]}]})");
    auto& machine = *object.FindComponent<CustomContext>();
    machine.RegisterObserver(object.FindComponent<Listener>());
    s_Steps.clear();
    // Starting a state this way runs its OnBegin but sends no notice: the trace has "A+" without
    // "(A begins)" after it.
    machine.SetCurrentState("A");
    runtime.Frames(1);
    EXPECT_EQ(s_Steps, "A+ ");
    PauseManager::Instance().Pause();
    // A needs only two updates, so five frames would have finished it if the pause didn't hold the
    // machine.
    runtime.Frames(5);
    EXPECT_EQ(s_Steps, "A+ ") << "the machine ran while the game was paused";
    PauseManager::Instance().Resume();
    runtime.Frames(2);
    // OnEnd comes before the notice that A is done, and OnBegin of B before the notice that B
    // begins. Observers thus find the change already made.
    EXPECT_EQ(s_Steps, "A+ A- (A done) B+ (B begins) ");
    s_Steps.clear();
    machine.GetState("A")->SetDone(true); // marking any state as done ends the current one
    // A carries the done flag, not B. B ends all the same, and since its own flag is unset, the
    // listener writes "begins" for it.
    EXPECT_EQ(s_Steps, "B- (B begins) ");
    EXPECT_EQ(machine.CurrentState(), nullptr);
    machine.SetCurrentState("B");
    // An unknown id doesn't keep the old state: B is left, and the machine has none.
    machine.SetCurrentState("nobody");
    EXPECT_EQ(machine.CurrentState(), nullptr);
}

// --- Game events

namespace {
class Ear final : public Component {
public:
    // The method is registered under the name of the event, which is how a fired event finds it.
    static void Describe(Type<Ear>& type) { type.Method("OnGameEventExample1", &Ear::OnGameEventExample1); }
    void OnGameEventExample1(List what) { s_Steps += Value(what).ToText() + " "; }
};
REGISTER_TYPE(Ear)
} // namespace

TEST(GameEventsOfTheGame, CallMatchingMethods) {
    Runtime runtime;
    Component& ear = SceneObject::Create("Ear").AddComponent<Ear>();
    // Listener serves here as a component without a method for the event. Registering it leaves a
    // log line that names its object.
    Component& deaf = SceneObject::Create("Deaf").AddComponent<Listener>();
    LogCapture log;
    GameEvents::Register(GameEvent::OnGameEventExample1, &ear);
    GameEvents::Register(GameEvent::OnGameEventExample1, &deaf);
    EXPECT_THAT(log.Take(), testing::HasSubstr("Deaf doesn't handle the game event OnGameEventExample1"));
    s_Steps.clear();
    GameEvents::Fire(GameEvent::OnGameEventExample1, "sender", {3});
    // The sender and the arguments arrive together in the one list that the method takes.
    EXPECT_THAT(s_Steps, testing::AllOf(testing::HasSubstr("sender"), testing::HasSubstr("3")));
    GameEvents::Unregister(GameEvent::OnGameEventExample1, &ear);
    s_Steps.clear();
    // Fired without arguments this time. After Unregister, nothing may reach the ear, so the trace
    // stays empty.
    GameEvents::Fire(GameEvent::OnGameEventExample1, "sender");
    EXPECT_EQ(s_Steps, "");
}
