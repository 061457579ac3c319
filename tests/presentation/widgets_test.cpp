// The game's widgets, made from the templates of the content pack and pressed by scripted fingers.
#include "core/time/pause_manager.h"
#include "engine/objects/scenes.h"
#include "engine/picture/camera.h"
#include "engine/picture/collider.h"
#include "engine/sound/audio_mixer.h"
#include "media/audio_manager.h"
#include "media/sounds.h"
#include "persistence/installation.h"
#include "presentation/fingers.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/touch/draggable_item.h"
#include "presentation/touch/touch_manager.h"
#include "presentation/widgets/toggle_internet.h"
#include "presentation/widgets/ui_button_effects.h"
#include "presentation/widgets/ui_button_kinds.h"
#include "presentation/widgets/ui_panel.h"
#include "presentation/widgets/ui_slider.h"
#include "presentation/widgets/ui_toggle_button.h"
#include "services/telemetry/plumo_telemetry.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace engine;
using namespace Plumo;
using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::TelemetryContext;

namespace {

// Hears what widgets do.
class Witness : public Object, public IObserver {
public:
    void OnNotify(ISubject*, const Value& args) override { Hear(args.ToText()); }
    void OnEvent(std::string_view name, std::string_view) { Hear("log " + std::string(name)); }

    void OnResponse() { Hear("response"); }
    void OnPanel(bool isHidden) { Hear(isHidden ? "hidden" : "shown"); }
    void Hear(const std::string& what) { m_Heard += (m_Heard.empty() ? "" : ", ") + what; }
    std::string Take() { return std::exchange(m_Heard, ""); }

private:
    std::string m_Heard;
};

class WidgetTest : public testing::Test {
protected:
    WidgetTest()
        : m_Runtime({.Content = {"content", "build/content"}}) {
        AddCamera("MainCamera", ~LayerMask{Layers::GUI}).SetMain();
        Camera& gui = AddCamera("GUICamera", {Layers::GUI});
        TouchManager::Instance().AddCamera(&gui);
        AudioManager::PrewarmInstance();
        m_Runtime.Frame(); // what a first start reports is no widget's
        PlumoTelemetry::EventReported.Add(&m_Witness, &Witness::OnEvent);
    }
    static Camera& AddCamera(const char* name, LayerMask layers) {
        SceneObject& object = SceneObject::Create(name);
        object.SetPosition({0, 0, -500});
        auto& camera = object.AddComponent<Camera>();
        camera.SetLayers({layers});
        return camera;
    }
    template <class T> T& Make(const std::string& widget, Vector3 position = Vector3(0)) {
        const auto original = Template::LoadResource("Prefabs/Widgets/" + widget);
        T& made = *Instantiate(*original, position).FindInChildren<T>(true);
        if constexpr (std::is_base_of_v<ISubject, T>) made.RegisterObserver(&m_Witness);
        m_Runtime.Frame();
        m_Witness.Take();
        return made;
    }
    std::string Play(const std::string& fingers) {
        PlayFingers(m_Runtime, fingers);
        return m_Witness.Take();
    }

    const Installation m_Installation; // of its own: widgets are heard as the user wants
    Runtime m_Runtime;
    Witness m_Witness;
};

} // namespace

TEST_F(WidgetTest, AButtonTellsItsTap) {
    auto& button = Make<UIButton>("HomeButton");
    const auto& looks = button.FindComponent<PlumoSprite>()->CurrentSprite();
    button.ButtonFiredResponse.Add(&m_Witness, &Witness::OnResponse);
    PlumoTelemetry::StartContext(std::make_shared<TelemetryContext>("MENU"));
    EXPECT_EQ(Play("a+0,0"), "ButtonDown");
    EXPECT_EQ(looks, "HomeButtonDown");
    EXPECT_EQ(Play("a-"), "log MENU.HomeButton(Clone)_Tapped, response, ButtonFire");
    EXPECT_EQ(looks, "HomeButtonUp");
    EXPECT_EQ(button.State(), UIButton::ButtonState::ButtonIdle);
    EXPECT_EQ(Play("a+0,0 a>0,200 a-"), "ButtonDown, ButtonUp, ButtonCancel");

    Play("a+0,0");
    button.CancelButton();
    EXPECT_EQ(m_Witness.Take(), "ButtonCancel");
    EXPECT_EQ(Play("a>9,0 a-"), "");

    button.SetActive(false);
    EXPECT_EQ(Play("a+0,0 a-"), "");
}

TEST_F(WidgetTest, ADisabledButtonRefusesNewPresses) {
    auto& button = Make<UIButton>("PlayButton");
    const auto& looks = button.FindComponent<PlumoSprite>()->CurrentSprite();
    Play("a+0,0");
    button.SetEnabled(false);
    EXPECT_EQ(looks, "PlayButtonDisabled");
    EXPECT_EQ(Play("a-"), "log PlayButton(Clone)_Tapped, ButtonFire"); // a press under way still ends
    EXPECT_EQ(Play("a+0,0 a-"), "");
}

// The listener starts a change of screens, which switches input off while the finger's end is still being told.
class Leaver : public Object {
public:
    void Leave() { TouchManager::Instance().SetIsHandlingTouches(false); }
};

TEST_F(WidgetTest, AFireThatSwitchesInputOffIsNotLost) {
    auto& button = Make<UIButton>("PlayButton");
    Leaver leaver;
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
};
REGISTER_TYPE(Drum)

TEST_F(WidgetTest, APressSoundsOnceHoweverTheFingerMoves) {
    SceneObject& object = SceneObject::Create("Drum");
    object.AddComponent<BoxCollider>().SetSize({100, 100, 1});
    object.AddComponent<Drum>();
    m_Runtime.Frame();
    AudioOutput::BeginRecording();
    const auto loudest = [&](const std::string& fingers) {
        Play(fingers);
        const std::vector<float> heard = AudioOutput::TakeRecording();
        return heard.empty() ? 0 : *std::ranges::max_element(heard);
    };
    const float once = loudest("a+0,0 a>3,0");
    EXPECT_GT(once, 0.1f);
    EXPECT_EQ(loudest("a>9,0 a>0,200 a>9,0 a>3,3 a-"), once);
    EXPECT_GT(loudest("a+0,0 a-"), once * 1.5f) << "the next press";
    AudioOutput::EndRecording();
}

TEST_F(WidgetTest, EffectsFollowTheButton) {
    auto& button = Make<UIButton>("Button");
    button.Self().SetLocalScale({2, 2, 1});
    button.Self().AddComponent<UIButtonScaleEffect>();
    Play("a+0,0");
    EXPECT_EQ(button.Self().LocalScale(), Vector3(1)); // m_DownScale
    Play("a>0,300");
    EXPECT_EQ(button.Self().LocalScale(), Vector3(2, 2, 1));
}

TEST_F(WidgetTest, AToggleShowsWhatAPressWouldBring) {
    auto& toggle = Make<UIToggleButton>("Toggle");
    const auto& looks = toggle.FindComponent<PlumoSprite>()->CurrentSprite();
    Play("a+0,0");
    EXPECT_EQ(looks, "ToggleOn");
    Play("a>0,200");
    EXPECT_EQ(looks, "ToggleOff");
    EXPECT_EQ(Play("a- a+0,0 a-"), "ButtonCancel, ButtonDown, ButtonFire");
    EXPECT_TRUE(toggle.IsButtonOn());
}

TEST_F(WidgetTest, TheLastFiredToggleOfAGroupIsOn) {
    Scenes::Load("Gallery", eSceneMode::SINGLE);
    Scenes::FindObject("Panel")->FindComponent<UIPanel>()->Show();
    m_Runtime.RunFor(1);
    auto& group = *Scenes::FindObject("Toggles")->FindComponent<ToggleButtonGroup>();
    group.RegisterObserver(&m_Witness);
    const auto isOn = [&](const char* name) {
        return group.Self().Child(name)->FindComponent<UIToggleButton>()->IsButtonOn();
    };
    EXPECT_TRUE(isOn("First"));
    for (int i = 0; i < 2; ++i) { // the second tap leaves it on
        EXPECT_EQ(Play("a+0,40 a-"), "1");
        EXPECT_TRUE(isOn("Second"));
        EXPECT_FALSE(isOn("First") || isOn("Third"));
    }
}

TEST_F(WidgetTest, ASliderMapsItsLength) {
    auto& slider = Make<UISlider>("Slider");
    EXPECT_EQ(slider.CurrentValue(), 0.5f);
    EXPECT_EQ(Play("a+80,20 a>400,0 a>-160,0 a-"), "0.75, 1, 0");
    slider.SetCurrentValue(0.25f);
    EXPECT_NEAR(slider.Self().Child("Knob")->Position().x, -80, 0.01f);
}

TEST_F(WidgetTest, APanelTellsEverySlide) {
    auto& panel = Make<UIPanel>("Panel", {0, 700, 0});
    panel.SetPanelAnimationComplete({&m_Witness, &Witness::OnPanel});
    EXPECT_TRUE(panel.IsHidden());
    panel.Toggle(true);
    m_Runtime.RunFor(0.15);
    EXPECT_GT(panel.Self().Position().y, 0);
    EXPECT_LT(panel.Self().Position().y, 700);
    panel.Hide(); // the show is told as hidden: that is where it goes now
    EXPECT_EQ(m_Witness.Take(), "hidden");
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(m_Witness.Take(), "hidden");
    EXPECT_EQ(panel.Self().Position(), Vector3(0, 700, 0));
    panel.Show();
    PauseManager::Instance().Pause();
    m_Runtime.RunFor(1);
    EXPECT_EQ(panel.Self().Position(), Vector3(0, 700, 0));
    PauseManager::Instance().Resume();
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(panel.Self().Position(), Vector3(0));
    EXPECT_EQ(panel.Self().Children().size(), 1u) << "a slide left something behind";
    m_Witness.Take();

    panel.Self().SetActive(false); // nothing slides, and the next one ends it
    panel.Hide();
    panel.Show();
    panel.Hide();
    EXPECT_EQ(m_Witness.Take(), "shown, hidden");
    m_Runtime.Frames(2);
    EXPECT_EQ(panel.Self().Children().size(), 2u);
}

TEST_F(WidgetTest, SomeThingsAreThereOnlyWithTheInternet) {
    SceneObject& cloud = SceneObject::Create("Cloud");
    cloud.AddComponent<ToggleInternet>();
    for (const bool isReachable : {false, true, false, true}) {
        SendMessage("PlumoInternetReachability", "InternetIsReachableCallback",
                    isReachable ? "true" : "false");
        EXPECT_EQ(cloud.IsActive(), isReachable);
    }
}

// --- Toys

class ToyTest : public WidgetTest {
protected:
    ToyTest() {
        Zone("Basket", {200, 0, 0});
        Zone("Puddle", {-200, 0, 0});
        Zone("Both", {200, 0, 0}); // wrong, but the basket lies there too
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
        object.SetActive(false);
        auto& toy = object.AddComponent<Toy>();
        toy.Wire(useGravity);
        object.SetActive(true);
        toy.RegisterObserver(&m_Witness);
        m_Runtime.Frame();
        return toy;
    }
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

TEST_F(ToyTest, WhereAToyIsDroppedDecides) {
    const struct {
        bool UseGravity;
        const char* Fingers;
        const char* Last; // what observers hear at the drop
        Vector3 After;    // where it comes to rest
    } cases[] = {
        {false, "a+0,100 a>200,0 a-", "DRAG_ENDED_INSIDE_ZONE", {200, 0, -20}},
        {false, "a+0,100 a>-200,0 a-", "DRAG_ENDED_INSIDE_OTHER_ZONE", {0, 100, 5}},
        {false, "a+0,100 a>0,300 a-", "DRAG_ENDED_OUTSIDE_ZONE", {0, 100, 5}},
        {true, "a+0,100 a>-200,20 a-", "DRAG_ENDED_INSIDE_OTHER_ZONE", {0, 100, 5}},
        {true, "a+0,100 a>50,300 a-", "DRAG_ENDED_OUTSIDE_ZONE", {50, 100, -20}}, // on its first height
        {false, "a+0,100 a>0,300 ax", "DRAG_ENDED_OUTSIDE_ZONE", {0, 100, 5}},
    };
    for (const auto& c : cases) {
        DraggableItem& toy = MakeToy({0, 100, 5}, c.UseGravity);
        PlayFingers(m_Runtime, c.Fingers);
        const std::string heard = m_Witness.Take();
        EXPECT_NE(heard.find(c.Last), std::string::npos) << c.Fingers << ": " << heard;
        m_Runtime.RunFor(2);
        EXPECT_LT(glm::distance(toy.Self().Position(), c.After), 0.01f)
            << c.Fingers << ": " << toy.Self().Position().x << " " << toy.Self().Position().y;
        m_Witness.Take();
        DestroyNow(&toy.Self());
    }
}

TEST_F(ToyTest, AFallWaitsForThePauseAndEndsOnTheFloor) {
    DraggableItem& toy = MakeToy({0, -300, 0}, true); // lies below the floor line
    PlayFingers(m_Runtime, "a+0,-300 a>0,200 a-");
    m_Runtime.Frames(5);
    const float height = toy.Self().Position().y;
    EXPECT_LT(height, 200);
    PauseManager::Instance().Pause();
    m_Runtime.Frames(20);
    EXPECT_EQ(toy.Self().Position().y, height);
    PauseManager::Instance().Resume();
    m_Runtime.RunFor(2);
    EXPECT_EQ(toy.Self().Position().y, -200);
    EXPECT_EQ(toy.InitialPosition().y, -200); // its home from now on
}

TEST_F(ToyTest, ATouchStopsTheWayHome) {
    DraggableItem& toy = MakeToy({0, 0, 0}, false);
    PlayFingers(m_Runtime, "a+0,0 a>0,300 a-");
    m_Runtime.Frames(6);
    const Vector3 there = toy.Self().Position();
    PlayFingers(m_Runtime, "a+0," + std::to_string(there.y));
    const Vector3 caught = toy.Self().Position();
    m_Runtime.Frames(10);
    EXPECT_EQ(toy.Self().Position(), caught);
}
