// The game's widgets, made from the templates of the content pack and pressed by scripted fingers.
#include "core/time/pause_manager.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/objects/scenes.h"
#include "engine/sound/audio_mixer.h"
#include "media/audio_manager.h"
#include "media/sounds.h"
#include "presentation/animation/aimless_interactions.h"
#include "presentation/fingers.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/touch/draggable_item.h"
#include "presentation/touch/touch_manager.h"
#include "presentation/widgets/toggle_internet.h"
#include "presentation/widgets/ui_button_effects.h"
#include "presentation/widgets/ui_button_variants.h"
#include "presentation/widgets/ui_panel.h"
#include "presentation/widgets/ui_slider.h"
#include "presentation/widgets/ui_toggle_button.h"
#include "services/saving/test_installation.h"
#include "services/telemetry/plumo_telemetry.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace engine;
using namespace Plumo;
using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::TelemetryContext;

namespace {

// Records the widgets' events.
class EventRecorder : public Object, public IObserver {
public:
    void OnNotify(ISubject*, const Value& args) override { Record(args.ToText()); }
    void OnEvent(std::string_view name, std::string_view) { Record("log " + std::string(name)); }

    void OnResponse() { Record("response"); }
    void OnPanel(bool isHidden) { Record(isHidden ? "hidden" : "shown"); }
    // Joins the events with ", " in the order they arrive, so one string shows both which events
    // came and their sequence.
    void Record(const std::string& what) { m_Events += (m_Events.empty() ? "" : ", ") + what; }
    // Returns the events since the last call and empties the list, so each expectation sees only
    // what happened after the previous one.
    std::string Take() { return std::exchange(m_Events, ""); }

private:
    std::string m_Events;
};

class WidgetTest : public testing::Test {
protected:
    // m_Runtime is built from m_Files.Folder(), so m_Files has to stay declared before it. The
    // members are constructed in the order of their declaration, not in the order of this list.
    WidgetTest()
        : m_Runtime({.Content = {m_Files.Folder(), "content", "build/content"}}) {
        // The main camera shows all layers but GUI and the second camera only GUI, so no layer is
        // drawn by both.
        AddCamera("MainCamera", ~LayerMask{Layers::GUI}).SetMain();
        Camera& gui = AddCamera("GUICamera", {Layers::GUI});
        TouchManager::Instance().AddCamera(&gui);
        AudioManager::PrewarmInstance();
        m_Runtime.Frame(); // skips the log messages of the first start
        // Added only after the frame above, or the messages of the first start would be recorded
        // too.
        PlumoTelemetry::EventReported.Add(&m_Recorder, &EventRecorder::OnEvent);
    }
    static Camera& AddCamera(const char* name, LayerMask layers) {
        SceneObject& object = SceneObject::Create(name);
        object.SetPosition({0, 0, -500});
        auto& camera = object.AddComponent<Camera>();
        camera.SetLayers({layers});
        return camera;
    }
    // Instantiates a widget template and returns its component T, which the template must contain,
    // because the search result is dereferenced unchecked. A T that is an ISubject is observed by
    // m_Recorder. One frame then runs, and the events up to there are dropped, so a test starts
    // with an empty list.
    template <class T> T& Make(const std::string& widget, Vector3 position = Vector3(0)) {
        const auto original = Template::LoadResource("Prefabs/Widgets/" + widget);
        T& made = *Instantiate(*original, position).FindInChildren<T>(true);
        if constexpr (std::is_base_of_v<ISubject, T>) made.RegisterObserver(&m_Recorder);
        m_Runtime.Frame();
        m_Recorder.Take();
        return made;
    }
    // A scene with these objects, before its first frame.
    Scene& Load(const std::string& objects) {
        // The objects are passed as the inside of a JSON array, separated by commas. Each call
        // overwrites the same file, so a test that loads twice unloads "Stage" in between.
        m_Files.Write("scenes/Stage.json", R"({"objects": [)" + objects + "]}");
        return Scenes::Load("Stage");
    }
    // Plays a script of fingers named by letters: "a+0,0" puts finger a down, "a>9,0" moves it,
    // "a-" lifts it, "ax" cancels it, and "&" joins the moves of two fingers into one step.
    // Fingers stay down between calls. The result is what was recorded since the last Take(), so
    // events raised by direct calls before Play() are included.
    std::string Play(const std::string& fingers) {
        PlayFingers(m_Runtime, fingers);
        return m_Recorder.Take();
    }

    TemporaryContent m_Files;
    const TestInstallation m_Installation; // with default sound settings
    Runtime m_Runtime;
    EventRecorder m_Recorder;
};

} // namespace

TEST_F(WidgetTest, ATapRaisesEvents) {
    auto& button = Make<UIButton>("HomeButton");
    // A reference to the sprite's current name, so the comparisons below read the name of that
    // moment without asking again.
    const auto& looks = button.FindComponent<PlumoSprite>()->CurrentSprite();
    button.ButtonFiredResponse.Add(&m_Recorder, &EventRecorder::OnResponse);
    // The context's name becomes the prefix of the logged event, here "MENU.". Without a context
    // the name starts with the object, as in the next test.
    PlumoTelemetry::StartContext(std::make_shared<TelemetryContext>("MENU"));
    EXPECT_EQ(Play("a+0,0"), "ButtonDown");
    EXPECT_EQ(looks, "HomeButtonDown");
    // The order matters: the tap is logged first, then ButtonFiredResponse is called, and the
    // observers hear ButtonFire last.
    EXPECT_EQ(Play("a-"), "log MENU.HomeButton(Clone)_Tapped, response, ButtonFire");
    EXPECT_EQ(looks, "HomeButtonUp");
    EXPECT_EQ(button.State(), UIButton::ButtonState::ButtonIdle);
    // Leaving the button raises ButtonUp, and lifting the finger out there raises ButtonCancel.
    // Nothing is fired or logged.
    EXPECT_EQ(Play("a+0,0 a>0,200 a-"), "ButtonDown, ButtonUp, ButtonCancel");

    Play("a+0,0");
    // Cancelling from code ends the press at once. The finger is still down, but its later move
    // and release raise nothing, even though both are over the button.
    button.CancelButton();
    EXPECT_EQ(m_Recorder.Take(), "ButtonCancel");
    EXPECT_EQ(Play("a>9,0 a-"), "");

    button.SetActive(false);
    EXPECT_EQ(Play("a+0,0 a-"), "");
}

TEST_F(WidgetTest, ADisabledButtonRefusesNewPresses) {
    auto& button = Make<UIButton>("PlayButton");
    const auto& looks = button.FindComponent<PlumoSprite>()->CurrentSprite();
    Play("a+0,0");
    button.SetEnabled(false);
    // The disabled look appears immediately, while the finger is still down.
    EXPECT_EQ(looks, "PlayButtonDisabled");
    EXPECT_EQ(Play("a-"), "log PlayButton(Clone)_Tapped, ButtonFire"); // a press under way still ends
    EXPECT_EQ(Play("a+0,0 a-"), "");
}

// The listener starts a transition, which switches input off while the end of the touch is still being delivered.
class Leaver : public Object {
public:
    // Called through ButtonFiredResponse, that is, from inside the delivery of the touch that it
    // switches off.
    void Leave() { TouchManager::Instance().SetIsHandlingTouches(false); }
};

TEST_F(WidgetTest, AFireEventThatDisablesTouchesIsDelivered) {
    auto& button = Make<UIButton>("PlayButton");
    Leaver leaver;
    // Three ButtonDown come first: one for each finger that lands, and one when b moves away while
    // a still presses. Lifting a logs the tap and calls Leave(), which cancels b, hence
    // ButtonCancel. ButtonFire must still follow, though touches are off by then.
    button.ButtonFiredResponse.Add(&leaver, &Leaver::Leave);
    // The second finger, which rests beside the button, is cancelled meanwhile.
    EXPECT_EQ(Play("a+0,0 b+9,0 b>0,300 a-"),
              "ButtonDown, ButtonDown, ButtonDown, log PlayButton(Clone)_Tapped, ButtonCancel, ButtonFire");
}

// A button with a sound for its press.
class Drum final : public UIButton {
public:
    static void Describe(Type<Drum>& type) { type.Inherits<UIButton>(); }
    Drum() { m_ButtonDownSFX = Level("press", 2, 0.25f); }
    void OnButtonFire() override { // as buttons do while the screen fades
        // A busy drum ends its press without the base class's firing, so the tests can see whether
        // the button is ready for the next press all the same.
        if (!m_IsBusy) UIButton::OnButtonFire();
    }
    bool m_IsBusy = false;
};
REGISTER_TYPE(Drum)

TEST_F(WidgetTest, APressSoundsOnceHoweverTheFingerMoves) {
    SceneObject& object = SceneObject::Create("Drum");
    // The box reaches 50 units to each side, so 9,0 and 3,3 are on the drum and 0,200 is beside
    // it.
    object.AddComponent<BoxCollider>().SetSize({100, 100, 1});
    auto& drum = object.AddComponent<Drum>();
    m_Runtime.Frame();
    AudioOutput::BeginRecording();
    // Plays the fingers and returns the highest sample recorded since the last TakeRecording(), or
    // 0 if nothing was recorded. Sounds that overlap add up, so the peak tells how many copies
    // play at once.
    const auto loudest = [&](const std::string& fingers) {
        Play(fingers);
        const std::vector<float> heard = AudioOutput::TakeRecording();
        return heard.empty() ? 0 : *std::ranges::max_element(heard);
    };
    const float once = loudest("a+0,0 a>3,0");
    EXPECT_GT(once, 0.1f);
    // The sound of the first press is still playing. Had the return of the finger started it
    // again, the two copies would give a higher peak than one.
    EXPECT_EQ(loudest("a>9,0 a>0,200 a>9,0 a>3,3 a-"), once);
    // This press overlaps the sound of the first one, so the peak must rise clearly above that of
    // a single copy.
    EXPECT_GT(loudest("a+0,0 a-"), once * 1.5f) << "the next press must play the sound again";
    // Lets the sounds run out and throws their recording away. Otherwise they would add to the
    // next peak, and the exact comparison with one copy would fail.
    m_Runtime.RunFor(3);
    AudioOutput::TakeRecording();
    drum.m_IsBusy = true;
    // This press ends without firing. Its sound is dropped below, so only the press after it is
    // measured.
    loudest("a+0,0 a-");
    m_Runtime.RunFor(3);
    AudioOutput::TakeRecording();
    EXPECT_EQ(loudest("a+0,0 a-"), once) << "after a press that fired nothing";
    AudioOutput::EndRecording();
}

TEST_F(WidgetTest, EffectsFollowTheButton) {
    auto& button = Make<UIButton>("Button");
    // A scale other than 1 shows that the effect restores the object's own scale and not a fixed
    // one.
    button.Owner().SetLocalScale({2, 2, 1});
    button.Owner().AddComponent<UIButtonScaleEffect>();
    Play("a+0,0");
    // The down scale replaces the scale of the object and isn't multiplied with it: a factor of 1
    // would have left 2, 2, 1.
    EXPECT_EQ(button.Owner().LocalScale(), Vector3(1)); // m_DownScale
    Play("a>0,300");
    EXPECT_EQ(button.Owner().LocalScale(), Vector3(2, 2, 1));
}

TEST_F(WidgetTest, AReleasedObjectReturnsToItsInitialPosition) {
    // The x that each timing takes as the initial position. The button wakes at 0 during Load(),
    // is moved to 10 before its first frame, and to 20 after it. AWAKE therefore keeps 0, START
    // keeps 10 and LATE_START keeps 20.
    const std::pair<const char*, float> CASES[] = {{"AWAKE", 0}, {"START", 10}, {"LATE_START", 20}};
    for (const auto& [timing, home] : CASES) {
        SceneObject& button = *Load(R"({"name": "Button", "layer": "GUI", "components": [
            {"type": "BoxCollider", "m_Size": [200, 200, 1]}, {"type": "UIButton"},
            {"type": "UIButtonScaleAndOffsetEffect", "m_Offset": [0, -5, 0], "m_UseScaleByFactor": true,
             "m_ScaleByFactor": 0.9, "m_SetupTiming": ")" +
                                    std::string(timing) + "\"}]}")
                                   .Roots()[0];
        button.SetLocalPosition({10, 0, 0}); // a layout puts it there
        m_Runtime.Frame();
        // Only LATE_START still sees this move. The collider is 200 wide, so a finger at 0,0 hits
        // the button at each of the three places.
        button.SetLocalPosition({20, 0, 0});
        m_Runtime.Frames(2);
        // A press can end by lifting, by cancellation, or by leaving the button first. All three
        // must restore position and scale.
        for (const char* end : {"a-", "ax", "a>0,300 a-"}) {
            Play("a+0,0");
            // The offset counts from the initial position and not from the present one. With AWAKE
            // a button that stands at x = 20 goes to 0, -5 when pressed.
            EXPECT_EQ(button.LocalPosition(), Vector3(home, -5, 0)) << timing;
            EXPECT_EQ(button.LocalScale(), Vector3(0.9f)) << timing;
            Play(end);
            EXPECT_EQ(button.LocalPosition(), Vector3(home, 0, 0)) << timing << end;
            EXPECT_EQ(button.LocalScale(), Vector3(1)) << timing << end;
        }
        // The scene is removed, and a frame passes, before the next round loads another one under
        // the same name.
        Scenes::Unload("Stage");
        m_Runtime.Frame();
    }
}

TEST_F(WidgetTest, AnEffectWorksInTheButtonsFirstFrame) {
    const SceneObject& button =
        *Load(R"({"name": "Button", "layer": "GUI", "position": [10, 0], "components": [
        {"type": "BoxCollider", "m_Size": [200, 200, 1]}, {"type": "UIButton"},
        {"type": "UIButtonScaleAndOffsetEffect", "m_Offset": [0, -5, 0], "m_SetupTiming": "LATE_START"}]})")
             .Roots()[0];
    // No frame has run since Load(), so the press arrives before the late setup had its turn. The
    // effect must know its initial position all the same.
    Play("a+0,0"); // in its first frame
    EXPECT_EQ(button.LocalPosition(), Vector3(10, -5, 0));
    m_Runtime.Frames(2);
    // The first script ends the press from above, the second is a complete new one. Had the late
    // setup stored the pressed position, the button would come to rest at y = -5.
    for (const char* fingers : {"a-", "a+0,0 a-"}) {
        Play(fingers);
        EXPECT_EQ(button.LocalPosition(), Vector3(10, 0, 0));
    }
}

TEST_F(WidgetTest, APunchButtonPulsesAtIntervals) {
    Load(
        R"({"name": "Star", "components": [{"type": "PunchButton", "m_Interval": 2, "m_PunchDuration": 0.5}]})");
    const SceneObject& star = *Scenes::FindObject("Star");
    // Runs the frames of this many seconds, at 60 per second, and returns the largest x scale
    // seen. A pulse is thus found wherever in the span it peaks.
    const auto largest = [&](double seconds) {
        float scale = 0;
        for (int frame = 0; frame < seconds * 60; ++frame) {
            m_Runtime.Frame();
            scale = std::max(scale, star.LocalScale().x);
        }
        return scale;
    };
    EXPECT_EQ(largest(1.9), 1);
    PauseManager::Instance().Pause();
    // The pause is longer than the time left to the first pulse, so a timer that ran on would show
    // here.
    EXPECT_EQ(largest(2), 1);
    PauseManager::Instance().Resume();
    // Times without the pause: the first round starts at 1.9 s and looks until 2.2, inside the
    // pulse from 2.0 to 2.5. It then skips to 2.6 and expects rest until 3.8. The second round
    // looks until 4.1, inside the pulse that starts at 4.0. The interval therefore runs from start
    // to start.
    for (int i = 0; i < 2; ++i) { // it repeats
        EXPECT_GT(largest(0.3), 1.2f);
        m_Runtime.RunFor(0.4);
        EXPECT_EQ(largest(1.2), 1);
    }
}

TEST_F(WidgetTest, ACameraButtonHasTwoPairsOfSprites) {
    Load(
        R"({"name": "Camera", "layer": "GUI", "sprite": "Widgets/HomeButtonUp", "components": [{"type": "BoxCollider"},
        {"type": "CameraButton", "m_ButtonUpSpriteName": "HomeButtonUp", "m_ButtonDownSpriteName": "HomeButtonDown",
         "m_AlternatePushUpButton": "PlayButtonUp", "m_AlternatePushDownButton": "PlayButtonDown"}]})");
    m_Runtime.Frame();
    const auto& looks = Scenes::FindObject("Camera")->FindComponent<PlumoSprite>()->CurrentSprite();
    // The swap at the end of each round shows in the next one. The third round checks that a
    // second swap brings the first pair back.
    for (const std::string pair : {"Home", "Play", "Home"}) {
        Play("a+0,0");
        EXPECT_EQ(looks, pair + "ButtonDown");
        Play("a-");
        EXPECT_EQ(looks, pair + "ButtonUp");
        SendMessage("Camera", "SwapAssets");
    }
}

TEST_F(WidgetTest, APadPressesTheButtonOfTheHalfUnderTheFinger) {
    Load(R"({"name": "Pad", "layer": "GUI", "components": [{"type": "BoxCollider", "m_Size": [200, 100, 1]},
            {"type": "UIDirectionalButton", "m_ButtonLeft": "left", "m_ButtonRight": "right"}]},
        {"name": "Left", "id": "left", "components": [{"type": "UIButton"}]},
        {"name": "Right", "id": "right", "components": [{"type": "UIButton"}]})");
    // The pad and both buttons share one recorder, so the expected texts also fix the order
    // between the three.
    for (auto* subject : Scenes::FindAll<BaseTouchable>()) subject->RegisterObserver(&m_Recorder);
    m_Runtime.Frame();
    // The rows build on each other: finger a stays down from the first row to "a-". Moving within
    // a half raises nothing, and x = 0 belongs to the right half. Leaving the pad cancels both
    // buttons, while lifting or cancelling the finger cancels only the pressed one. The buttons
    // never fire.
    const std::pair<const char*, const char*> CASES[] = {
        {"a+-50,0", "ButtonDown, ButtonCancel, LEFT"}, // the left button gets its event first
        {"a>-90,9", ""},
        {"a>0,0", "ButtonCancel, ButtonDown, RIGHT"},
        {"a>0,300", "ButtonCancel, ButtonCancel, NONE"},
        {"a>-50,0", "ButtonDown, ButtonCancel, LEFT"},
        {"a-", "ButtonCancel, NONE"},
        {"a+50,0 ax", "ButtonCancel, ButtonDown, RIGHT, ButtonCancel, NONE"},
    };
    for (const auto& [fingers, heard] : CASES) EXPECT_EQ(Play(fingers), heard) << fingers;
}

TEST_F(WidgetTest, TheTouchSettingsOfAButtonCanChange) {
    auto& top = Make<UIButton>("HomeButton");
    // Lies at the same place but 10 units farther from the camera, which stands at z = -500, so
    // the other button is hit first.
    auto& low = Make<UIButton>("HomeButton", {0, 0, 10});
    // From here on an observer's event in the record can only come from the upper button.
    low.UnregisterObserver(&m_Recorder);
    EXPECT_EQ(Play("a+0,0 a-").ends_with("ButtonFire"), true);
    low.SetTouchPriority(TouchHandler::Priority::Critical);
    // The lower button now goes first and swallows the touch. Its tap is still logged through the
    // telemetry, so the record isn't empty and only ButtonFire is looked for.
    EXPECT_EQ(Play("a+0,0 a-").find("ButtonFire"), std::string::npos);
    // Without swallowing, the touch passes on to the upper button, and both handle the same
    // finger.
    low.SetSwallowsTouches(false);
    top.SetCancelThreshold(20);
    // With a threshold of 20 the move to 15 keeps the upper button pressed and the move to 25
    // cancels it. The lower one has kept its own threshold, so its tap still goes through.
    EXPECT_EQ(Play("a+0,0 a>15,0 a>25,0 a-"), "ButtonDown, ButtonDown, ButtonCancel, ButtonUp, log "
                                              "HomeButton(Clone)_Tapped"); // the lower one's tap
}

TEST_F(WidgetTest, APressedToggleShowsItsNextState) {
    auto& toggle = Make<UIToggleButton>("Toggle");
    const auto& looks = toggle.FindComponent<PlumoSprite>()->CurrentSprite();
    Play("a+0,0");
    // The press only previews the next state. Leaving the button takes the picture back, and the
    // state changes when the button fires.
    EXPECT_EQ(looks, "ToggleOn");
    Play("a>0,200");
    EXPECT_EQ(looks, "ToggleOff");
    EXPECT_EQ(Play("a- a+0,0 a-"), "ButtonCancel, ButtonDown, ButtonFire");
    EXPECT_TRUE(toggle.IsButtonOn());
}

TEST_F(WidgetTest, AToggleCanPlayClips) {
    // The two animation ids are positions in the "frames" list: 0 is "off" and 1 is "on".
    Load(
        R"({"name": "Lamp", "layer": "GUI", "frames": [{"m_ClipName": "off", "m_ClipFrames": "Widgets/ToggleOff"},
            {"m_ClipName": "on", "m_ClipFrames": "Widgets/ToggleOn"}],
        "components": [{"type": "BoxCollider"}, {"type": "UIToggleButton", "m_ButtonOn": false,
            "m_ButtonOffAnimationId": 0, "m_ButtonOnAnimationId": 1}]})");
    m_Runtime.Frame();
    auto& toggle = *Scenes::FindFirst<UIToggleButton>();
    const auto& looks = toggle.FindComponent<PlumoSprite>()->CurrentSprite();
    toggle.RegisterObserver(&m_Recorder);
    Play("a+0,0");
    EXPECT_EQ(looks, "ToggleOn");
    toggle.CancelButton();
    EXPECT_EQ(looks, "ToggleOff");
    // The one ButtonCancel comes from the CancelButton() call above, recorded since the last
    // Play(). The finger's move and release add nothing.
    EXPECT_EQ(Play("a>9,0 a-"), "ButtonCancel"); // the finger is ignored from now on
    Play("a+0,0 a-");
    EXPECT_EQ(looks, "ToggleOn");
    EXPECT_TRUE(toggle.IsButtonOn());
}

TEST_F(WidgetTest, TheLastFiredToggleOfAGroupIsOn) {
    Scenes::Load("Gallery", eSceneMode::SINGLE);
    Scenes::FindObject("Panel")->FindComponent<UIPanel>()->Show();
    // The panel has to finish sliding in before the fingers can hit the toggles at their final
    // places.
    m_Runtime.RunFor(1);
    auto& group = *Scenes::FindObject("Toggles")->FindComponent<ToggleButtonGroup>();
    group.RegisterObserver(&m_Recorder);
    const auto isOn = [&](const char* name) {
        return group.Owner().Child(name)->FindComponent<UIToggleButton>()->IsButtonOn();
    };
    EXPECT_TRUE(isOn("First"));
    for (int i = 0; i < 2; ++i) { // the second tap leaves it on
        // Only the group is observed, and it reports the index of the fired toggle, counted from
        // 0. It does so even when that toggle was already on, where a toggle alone would switch
        // off.
        EXPECT_EQ(Play("a+0,40 a-"), "1");
        EXPECT_TRUE(isOn("Second"));
        EXPECT_FALSE(isOn("First") || isOn("Third"));
    }
}

TEST_F(WidgetTest, ASliderMapsPositionsToValues) {
    auto& slider = Make<UISlider>("Slider");
    EXPECT_EQ(slider.CurrentValue(), 0.5f);
    // The track runs from -160 to 160, so x = 80 gives (80 + 160) / 320 = 0.75. Beyond the end the
    // value stays at 1, the finger's y has no influence, and the release reports nothing.
    EXPECT_EQ(Play("a+80,20 a>400,0 a>-160,0 a-"), "0.75, 1, 0");
    slider.SetCurrentValue(0.25f);
    // The inverse mapping: -160 + 0.25 * 320 = -80. The knob moves within the call, with no frame
    // in between.
    EXPECT_NEAR(slider.Owner().Child("Knob")->Position().x, -80, 0.01f);
}

TEST_F(WidgetTest, ASlidersButtonsStepAsTheFingerMoves) {
    Load(R"({"name": "Less", "id": "less", "layer": "GUI", "position": [-300, 0], "components": [
            {"type": "BoxCollider", "m_Size": [80, 80, 1]}, {"type": "UIButton"}]},
        {"name": "More", "id": "more", "layer": "GUI", "position": [300, 0], "components": [
            {"type": "BoxCollider", "m_Size": [80, 80, 1]}, {"type": "UIButton"}]},
        {"template": "Prefabs/Widgets/Slider", "set": {"UISlider.m_MinButton": "less", "UISlider.m_MaxButton": "more",
            "UISlider.m_ValueVelocity": 6, "UISlider.m_MaxValue": 10}})");
    const auto& slider = *Scenes::FindFirst<UISlider>();
    m_Runtime.Frame();
    Play("a+300,0");
    // The finger rests for these frames, which must not change the value: a step needs a touch
    // event.
    m_Runtime.Frames(5);
    EXPECT_NEAR(slider.CurrentValue(), 6, 1e-4f);
    // Each event on a button is a step of 1: two moves on "More" raise 6 to 8, and the press on
    // "Less" brings it back to 7.
    Play("a>310,0 a>300,0 a- a+-300,0 a-");
    EXPECT_NEAR(slider.CurrentValue(), 7, 1e-4f);
    Play("a+300,0 a>310,0 a>300,0 a>310,0 a>300,0 a-");
    // The press and its four moves would lead from 7 to 12, but the value stops at m_MaxValue.
    // That makes the exact comparison possible here.
    EXPECT_EQ(slider.CurrentValue(), 10);
}

TEST_F(WidgetTest, APanelCanHideBeforeItsFirstFrame) {
    Load(R"({"name": "Shelf", "position": [10, 0], "children": [
        {"name": "Panel", "position": [50, 100], "components": [
            {"type": "UIPanel", "m_IsLocal": false, "m_HiddenPositionDiff": [0, 700]}]},
        {"name": "Drawer", "components": [{"type": "UIPanel", "m_HideOnStart": true, "m_HiddenPositionDiff": [-500, 0]}]}]})");
    auto& panel = *Scenes::FindObject("Panel")->FindComponent<UIPanel>();
    panel.HideImmediate(true);
    m_Runtime.Frame();
    // The shelf's 10 and the panel's 50 give x = 60. With m_IsLocal off the difference is added to
    // the world position, so y is 100 + 700.
    EXPECT_EQ(panel.Owner().Position(), Vector3(60, 800, 0));
    // The drawer hides by itself at the start, and its difference applies to the local position.
    EXPECT_EQ(Scenes::FindObject("Drawer")->LocalPosition(), Vector3(-500, 0, 0));
    panel.Show();
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(panel.Owner().Position(), Vector3(60, 100, 0));
}

TEST_F(WidgetTest, APanelCallsBackAfterEverySlide) {
    auto& panel = Make<UIPanel>("Panel", {0, 700, 0});
    panel.SetPanelAnimationComplete({&m_Recorder, &EventRecorder::OnPanel});
    EXPECT_TRUE(panel.IsHidden());
    panel.Toggle(true);
    // Stops in the middle of the slide, so that Hide() below interrupts a Show that is still
    // moving.
    m_Runtime.RunFor(0.15);
    EXPECT_GT(panel.Owner().Position().y, 0);
    EXPECT_LT(panel.Owner().Position().y, 700);
    panel.Hide(); // the interrupted Show reports "hidden", the panel's new target
    EXPECT_EQ(m_Recorder.Take(), "hidden");
    m_Runtime.RunFor(0.5);
    // This is the report of the Hide itself, which has now reached its end.
    EXPECT_EQ(m_Recorder.Take(), "hidden");
    EXPECT_EQ(panel.Owner().Position(), Vector3(0, 700, 0));
    panel.Show();
    PauseManager::Instance().Pause();
    m_Runtime.RunFor(1);
    // A slide started just before the pause must not move at all until the game resumes.
    EXPECT_EQ(panel.Owner().Position(), Vector3(0, 700, 0));
    PauseManager::Instance().Resume();
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(panel.Owner().Position(), Vector3(0));
    // A running slide is a child object of the panel. After it ended only the panel's own child
    // may be left.
    EXPECT_EQ(panel.Owner().Children().size(), 1u) << "an ended slide wasn't destroyed";
    m_Recorder.Take();

    panel.Owner().SetActive(false); // an inactive panel doesn't slide; the next slide ends this one
    panel.Hide();
    panel.Show();
    panel.Hide();
    // Show() ends the first Hide, which reports the new target "shown", and the second Hide() ends
    // that Show with "hidden". The last slide doesn't report, as it can't finish while the panel
    // is inactive.
    EXPECT_EQ(m_Recorder.Take(), "shown, hidden");
    m_Runtime.Frames(2);
    // The panel's own child and the one slide still waiting. The two that were replaced are gone.
    EXPECT_EQ(panel.Owner().Children().size(), 2u);
}

TEST_F(WidgetTest, ObjectsCanBeHiddenWithoutInternet) {
    SceneObject& cloud = SceneObject::Create("Cloud");
    cloud.AddComponent<ToggleInternet>();
    // Each state comes twice, so the component must also hear the message while its own object is
    // inactive, or the cloud would never come back.
    for (const bool isReachable : {false, true, false, true}) {
        SendMessage("PlumoInternetReachability", "InternetIsReachableCallback",
                    isReachable ? "true" : "false");
        EXPECT_EQ(cloud.IsActive(), isReachable);
    }
}

// --- Toys

TEST_F(WidgetTest, ATapTogglesTheIdleClipOfAProp) {
    Load(R"({"name": "Lamp", "components": [{"type": "BoxCollider", "m_Size": [100, 100, 1]},
        {"type": "ClipPlayer", "m_IsAutomatic": false, "m_Clips": [{"name": "dark", "length": 1}, {"name": "lit", "length": 1},
            {"name": "press", "length": 0.2}, {"name": "hold", "length": 0.5}, {"name": "click", "length": 0.2}]},
        {"type": "ToggleTappableAimelessInteractions", "m_Animation": ".", "m_IdleAnimationName": "dark",
         "m_AlternateIdleAnimationName": "lit", "m_DownStartAnimationName": "press", "m_DownAnimationName": "hold",
         "m_TapAnimationName": "click", "m_TappedSFX": "Audio/SFX/Tap", "m_LoopedSFX": "Audio/SFX/Drink",
         "m_EndSFX": "Audio/SFX/Lamp"}]})");
    const auto& player = *Scenes::FindFirst<ClipPlayer>();
    const auto& audio = AudioManager::Instance();
    // Sums up the moment in one string: the current clip, then those of the two single sounds that
    // play, then " loop" if the looping sound does.
    const auto now = [&] {
        std::string all = player.Current() ? player.Current()->GetClip()->Name : "nothing";
        for (const char* sound : {"Tap", "Lamp"})
            if (audio.IsSFXPlaying(sound)) all += std::string(" ") + sound;
        return all +
               (audio.IsLoopingSFXPlaying(TappableAimelessInteractions::LOOPABLE_SFX_TAG) ? " loop" : "");
    };
    m_Runtime.Frame();
    EXPECT_EQ(now(), "dark");
    // The prop starts with "dark", and each tap swaps the idle clip. In between come the press
    // clip with its sound, the looping hold, and the click with the end sound. The waits of 2
    // seconds outlast the short clips.
    for (const char* idle : {"lit", "dark", "lit"}) {
        Play("a+0,0");
        EXPECT_EQ(now(), "press Tap");
        m_Runtime.RunFor(2);
        EXPECT_EQ(now(), "hold loop");
        Play("a-");
        EXPECT_EQ(now(), "click Lamp");
        m_Runtime.RunFor(2);
        EXPECT_EQ(now(), idle);
    }
}

TEST_F(WidgetTest, EveryTapSwitchesALamp) {
    const SceneObject& lamp = Instantiate(*Template::LoadResource("Prefabs/Shared/RoomLamp"));
    m_Runtime.Frame();
    // The states add up over the rows, starting from a lit lamp. Two quick taps flip it twice and
    // leave it off, whereas two fingers at once flip it only once.
    const std::pair<const char*, bool> STEPS[] = {{"a+0,0 a-", false},
                                                  {"a+0,0 a- a+0,0 a-", false}, // quickly
                                                  {"a+0,0 a-", true},
                                                  {"a+0,0 b+9,0 a- b-", false}, // two fingers are one tap
                                                  {"a+0,0 a-", true}};
    for (const auto& [fingers, isLit] : STEPS) {
        Play(fingers);
        m_Runtime.RunFor(1);
        EXPECT_EQ(lamp.Child("Light")->IsActiveSelf(), isLit) << fingers;
    }
}

// The same lamp is a separate object in each scene of an activity.
TEST_F(WidgetTest, APropKeepsItsStateBetweenScenes) {
    // Builds the same components for both lamps. The rest is inserted into the last one, and must
    // start with a comma unless it is empty.
    const auto lamp = [](const std::string& rest) {
        return R"("components": [{"type": "BoxCollider", "m_Size": [100, 100, 1]},
            {"type": "ClipPlayer", "m_IsAutomatic": false, "m_Clips": [{"name": "lit", "length": 1}, {"name": "dark", "length": 1}]},
            {"type": "ToggleTappableAimelessInteractions", "m_Animation": ".", "m_IdleAnimationName": "lit",
             "m_AlternateIdleAnimationName": "dark")" +
               rest + "}]";
    };
    Load(R"({"name": "Room", "children": [{"name": "First", "id": "first", )" + lamp("") +
         R"(}, {"name": "Second", "active": false, )" + lamp(R"(, "m_PreviousProp": "first")") + "}]}");
    m_Runtime.Frame();
    Play("a+0,0");
    Play("a-");
    m_Runtime.RunFor(2);
    SceneObject& second = *Scenes::FindObject("Room")->Child("Second");
    // The second lamp wakes only now, after the tap on the first. It must take over "dark" from
    // m_PreviousProp instead of starting with its own idle clip "lit".
    second.SetActive(true);
    m_Runtime.RunFor(0.1);
    EXPECT_TRUE(second.FindComponent<ClipPlayer>()->IsPlaying("dark"));
}

TEST_F(WidgetTest, ATappedCharacterGiggles) {
    Load(R"({"name": "Tobik", "components": [{"type": "BoxCollider", "m_Size": [100, 100, 1]},
        {"type": "CustomTappableAimlessInteration"}]})");
    m_Runtime.RunFor(0.1);
    EXPECT_FALSE(AudioManager::Instance().IsVOSFXPlaying());
    Play("a+0,0");
    // The voice starts when the finger lands, without waiting for the release.
    EXPECT_TRUE(AudioManager::Instance().IsVOSFXPlaying());
}

class ToyTest : public WidgetTest {
protected:
    ToyTest() {
        Zone("Basket", {200, 0, 0});
        Zone("Puddle", {-200, 0, 0});
        Zone("Both", {200, 0, 0}); // another object's zone that overlaps the right one
        SceneObject::Create("Floor").SetPosition({0, -200, 0});
    }
    static void Zone(const char* name, Vector3 position) {
        SceneObject& object = SceneObject::Create(name);
        object.SetPosition(position);
        object.AddComponent<BoxCollider2D>().SetBox({0, 0}, {100, 100});
    }
    // A toy as a scene describes it.
    DraggableItem& MakeToy(Vector3 position, bool useGravity) {
        SceneObject& object = SceneObject::Create("Toy");
        object.SetPosition(position);
        object.AddComponent<BoxCollider2D>().SetBox({0, 0}, {60, 60});
        // The object is inactive while the component is added, so the toy starts only after Wire()
        // has set its zones and floor, as it would with the fields from a scene file.
        object.SetActive(false);
        auto& toy = object.AddComponent<Toy>();
        toy.Wire(useGravity);
        object.SetActive(true);
        toy.RegisterObserver(&m_Recorder);
        m_Runtime.Frame();
        return toy;
    }
    // Derives from DraggableItem to reach the fields that a scene would fill in.
    class Toy : public DraggableItem {
    public:
        static void Describe(Type<Toy>& type) { type.Inherits<DraggableItem>(); }
        void Wire(bool useGravity) {
            const auto zone = [](const char* name) {
                return Scenes::FindObject(name)->FindComponent<Collider2D>();
            };
            m_TargetZone = zone("Basket");
            m_IncorrectTargetZone = {zone("Puddle"), zone("Both")};
            m_FloorLine = Scenes::FindObject("Floor");
            m_UseGravity = useGravity;
        }
    };
};

TEST_F(ToyTest, AToysZoneDecidesWhereItLands) {
    // The target zone wins where a wrong one overlaps it, as in the first row. A toy dropped in a
    // wrong zone returns to its start, with or without gravity. Dropped outside, it returns
    // without gravity, and with gravity it falls straight down, keeping its x. A cancelled touch
    // counts as a drop.
    const struct {
        bool UseGravity;
        const char* Fingers;
        const char* Last; // the last notification
        Vector3 After;    // where it comes to rest
    } cases[] = {
        {false, "a+0,100 a>200,0 a-", "DRAG_ENDED_INSIDE_ZONE", {200, 0, -20}},
        {false, "a+0,100 a>-200,0 a-", "DRAG_ENDED_INSIDE_OTHER_ZONE", {0, 100, 5}},
        {false, "a+0,100 a>0,300 a-", "DRAG_ENDED_OUTSIDE_ZONE", {0, 100, 5}},
        {true, "a+0,100 a>-200,20 a-", "DRAG_ENDED_INSIDE_OTHER_ZONE", {0, 100, 5}},
        {true, "a+0,100 a>50,300 a-", "DRAG_ENDED_OUTSIDE_ZONE", {50, 100, -20}}, // at its first height
        {false, "a+0,100 a>0,300 ax", "DRAG_ENDED_OUTSIDE_ZONE", {0, 100, 5}},
    };
    for (const auto& c : cases) {
        DraggableItem& toy = MakeToy({0, 100, 5}, c.UseGravity);
        PlayFingers(m_Runtime, c.Fingers);
        const std::string heard = m_Recorder.Take();
        EXPECT_NE(heard.find(c.Last), std::string::npos) << c.Fingers << ": " << heard;
        m_Runtime.RunFor(2);
        EXPECT_LT(glm::distance(toy.Owner().Position(), c.After), 0.01f)
            << c.Fingers << ": " << toy.Owner().Position().x << " " << toy.Owner().Position().y;
        // Drops the notifications of the way back, so they don't count for the next case.
        m_Recorder.Take();
        DestroyNow(&toy.Owner());
    }
}

TEST_F(ToyTest, AFallPausesWithTheGameAndEndsOnTheFloor) {
    DraggableItem& toy = MakeToy({0, -300, 0}, true); // lies below the floor line
    PlayFingers(m_Runtime, "a+0,-300 a>0,200 a-");
    m_Runtime.Frames(5);
    const float height = toy.Owner().Position().y;
    EXPECT_LT(height, 200);
    PauseManager::Instance().Pause();
    m_Runtime.Frames(20);
    EXPECT_EQ(toy.Owner().Position().y, height);
    PauseManager::Instance().Resume();
    m_Runtime.RunFor(2);
    // The fall ends at the higher of the floor line and the first height: here -200 instead of
    // -300, while the toy of the test above stops at its first height of 100.
    EXPECT_EQ(toy.Owner().Position().y, -200);
    EXPECT_EQ(toy.InitialPosition().y, -200); // its new start position
}

// It is held as long as a finger is on it. A finger that rests at its old place neither holds it nor pulls it back.
TEST_F(ToyTest, AToyIsDroppedByItsLastFinger) {
    DraggableItem& toy = MakeToy({0, 0, 0}, false);
    // The finger that moves last leads the toy. When b lifts, a still holds it at 30. In the
    // fourth row c carries it to 180, away from a, so a's move to 61 doesn't pull it back and
    // lifting c drops it. Finger a then passes over the toy without picking it up again.
    const struct {
        const char* Fingers;
        float X;
        const char* Last; // the last notification
    } steps[] = {{"a+0,0 a>9,0 b+20,0 b>30,0", 30, "DRAG_MOVED_OUTSIDE_ZONE"},
                 {"b-", 30, ""},
                 {"a>60,0 b+70,0 b-", 60, "DRAG_MOVED_OUTSIDE_ZONE"},
                 {"c+60,0 c>70,0 c>180,0 a>61,0", 180, "DRAG_MOVED_INSIDE_ZONE"},
                 {"c-", 180, "DRAG_ENDED_INSIDE_ZONE"},
                 {"a>90,0 a>180,0 a-", 180, ""}};
    for (const auto& step : steps) {
        m_Recorder.Take();
        PlayFingers(m_Runtime, step.Fingers);
        const std::string heard = m_Recorder.Take();
        EXPECT_EQ(toy.Owner().Position().x, step.X) << step.Fingers;
        // An empty text means that the step must raise no notification at all.
        EXPECT_TRUE(*step.Last ? heard.find(step.Last) != heard.npos : heard.empty())
            << step.Fingers << ": " << heard;
    }
}

// A resting finger trembles by a pixel.
TEST_F(ToyTest, AThumbThatRestsOnAToyDoesNotBlockIt) {
    const DraggableItem& toy = MakeToy({0, 0, 0}, false);
    PlayFingers(m_Runtime, "a+0,0");
    m_Runtime.RunFor(0.6);
    // In each joined step a trembles by one pixel while b moves on. The toy must end under b at 75
    // and not jump back to a.
    PlayFingers(m_Runtime, "b+9,0 a>1,0&b>25,0 a>0,0&b>50,0 a>1,0&b>75,0");
    EXPECT_EQ(toy.Owner().Position().x, 75);
}

TEST_F(ToyTest, ATouchInterruptsTheReturnToTheStart) {
    DraggableItem& toy = MakeToy({0, 0, 0}, false);
    PlayFingers(m_Runtime, "a+0,0 a>0,300 a-");
    m_Runtime.Frames(6);
    const Vector3 there = toy.Owner().Position();
    PlayFingers(m_Runtime, "a+0," + std::to_string(there.y));
    // Taken after the touch, because the toy may still have moved in the frame that delivered it.
    // From here on it has to stand still.
    const Vector3 caught = toy.Owner().Position();
    m_Runtime.Frames(10);
    EXPECT_EQ(toy.Owner().Position(), caught);
}
