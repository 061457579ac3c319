// Scripted fingers on a small scene, and the touch events that its objects get.
//
// The stage (smaller z is nearer): "top" over "low" at x 0, "glass" (lets touches through) over "floor" at x 200, "alone"
// (wants to be the only finger) at x -200, two buttons at x 400 and -400; "far" takes fingers that are moved 30 pixels.
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/render_texture.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "presentation/fingers.h"
#include "presentation/touch/touch_blocker.h"
#include "presentation/touch/touch_components.h"
#include "presentation/touch/touch_manager.h"

#include <gtest/gtest.h>

#include <functional>

using namespace engine;
using namespace Plumo;

namespace {

std::string s_Events;

class Probe : public Component, public ITouchable, public IButton {
public:
    static void Describe(Type<Probe>& type) { type.Inherits<Component>(); }

    bool OnTouchBegan(const TouchEvent& evt) override {
        Record("began", evt);
        return m_Accepts;
    }
    void OnTouchMoved(const TouchEvent& evt) override { Record("moved", evt); }
    void OnTouchEnded(const TouchEvent& evt) override {
        Record(evt.phase == TouchPhase::Ended ? "ended" : "lost", evt);
    }
    bool OnButtonDown() override {
        Say("down");
        return m_Accepts;
    }
    void OnButtonUp() override { Say("up"); }
    void OnButtonFire() override { Say("fire"); }
    void OnButtonCancel() override { Say("cancel"); }

    void Record(const char* what, const TouchEvent& evt) { Say(what + std::to_string(evt.fingerId)); }
    void Say(const std::string& what) {
        s_Events += (s_Events.empty() ? "" : " ") + Name() + ":" + what;
        if (m_React) m_React(what);
    }

    std::unique_ptr<BaseTouchComponent> m_Touch;
    bool m_Accepts = true;
    std::function<void(const std::string&)> m_React;
};
REGISTER_TYPE(Probe)

class TouchTest : public testing::Test {
protected:
    TouchTest() {
        s_Events.clear();
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -500});
        camera.AddComponent<Camera>(); // a world unit is a pixel
        TouchManager::Instance();
        Touchable("low", {0, 0, 0}, TouchHandler::Priority::Lowest);
        Touchable("top", {0, 0, 10}, TouchHandler::Priority::Interface6);
        Touchable("floor", {200, 0, 0}, TouchHandler::Priority::Lowest);
        Touchable("glass", {200, 0, -10}, TouchHandler::Priority::Lowest)
            .m_Touch->getTouchHandler()
            .m_swallowsTouches = false;
        Touchable("alone", {-200, 0, 0}, TouchHandler::Priority::Lowest)
            .m_Touch->getTouchHandler()
            .m_HandleMultipleTouch = false;
        Button("near", 400, 0);
        Button("far", -400, 30);
    }

    Probe& Make(const std::string& name, Vector3 position) {
        SceneObject& object = SceneObject::Create(name);
        object.SetPosition(position);
        object.AddComponent<BoxCollider>().SetBox({0, 0, 0}, {100, 100, 1});
        return object.AddComponent<Probe>();
    }
    Probe& Touchable(const std::string& name, Vector3 position, TouchHandler::Priority priority) {
        Probe& probe = Make(name, position);
        probe.m_Touch = std::make_unique<TouchableComponent>(probe, true);
        probe.m_Touch->getTouchHandler().m_HandleMultipleTouch = true;
        probe.m_Touch->RegisterTouchComponent(priority);
        return probe;
    }
    Probe& Button(const std::string& name, float x, float threshold) {
        Probe& probe = Make(name, {x, 0, 0});
        auto button = std::make_unique<ButtonComponent>(probe);
        button->m_CancelThreshold = threshold;
        button->getTouchHandler().m_HandleMultipleTouch = true;
        probe.m_Touch = std::move(button);
        probe.m_Touch->RegisterTouchComponent();
        return probe;
    }
    static Probe& Find(const char* name) { return *Scenes::FindObject(name)->FindComponent<Probe>(); }

    // Fingers, and words that switch the touch manager.
    std::string Play(const std::string& script) {
        s_Events.clear();
        PlayFingers(m_Runtime, script, [](const std::string& word) {
            auto& manager = TouchManager::Instance();
            if (word == "off" || word == "on")
                manager.SetIsHandlingTouches(word == "on");
            else if (word == "hold" || word == "resume")
                manager.SetEnabled(word == "resume");
            else if (word != "wait")
                DoFinger(word);
        });
        return s_Events;
    }

    Runtime m_Runtime;
};

struct Script {
    const char* Fingers;
    const char* Events;
};

} // namespace

TEST_F(TouchTest, TouchesReachTheHandlerThatClaimedThem) {
    const Script scripts[] = {
        // Priority goes before distance, and only one handler gets a touch.
        {"a+0,0 a>9,0 a-", "top:began0 top:moved0 top:ended0"},
        // A movement in the frame of the end is delivered, too.
        {"a+0,0 a>9,0&a-", "top:began0 top:moved0 top:ended0"},
        // A touch that begins on nothing goes to no handler.
        {"a+0,200 a>0,0 a-", ""},
        {"a+2000,0 a>0,0 a-", ""},
        // Claims follow the finger, not the collider.
        {"a+0,0 a>0,200 a-", "top:began0 top:moved0 top:ended0"},
        // A handler that doesn't swallow touches shares the finger; the latest claim gets events first.
        {"a+200,0 a>209,0 a-",
         "glass:began0 floor:began0 floor:moved0 glass:moved0 floor:ended0 glass:ended0"},
        // "alone" takes only a single finger, also in the frame in which another one is lifted.
        {"a+0,200 b+-200,0 b- a-", ""},
        {"a+0,200 a-&b+-200,0 b-", "alone:began1 alone:ended1"},
        // A button gets an event when the finger leaves it or returns, and fires if it is lifted over the button.
        {"a+400,0 a-", "near:down near:fire"},
        {"a+400,0 a>400,9 a>400,90 a>400,0 a-", "near:down near:down near:up near:down near:fire"},
        {"a+400,0 a>400,90 a-", "near:down near:up near:cancel"},
        {"a+400,0 ax", "near:down near:cancel"},
        // Two fingers on a button: the last one that is lifted decides.
        {"a+400,0 b+410,0 a- b-", "near:down near:down near:fire"},
        {"a+400,0 b+410,0 a- b>410,90 b-", "near:down near:down near:up near:cancel"},
        // A press is cancelled when the finger moves too far.
        {"a+-400,0 a>-371,0 a-", "far:down far:down far:fire"},
        {"a+-400,0 a>-370,0 a>-380,0 a-", "far:down far:cancel far:up"},
        // Each of two fingers has its own end, lifted or cancelled.
        {"a+0,0 b+9,0 a- bx", "top:began0 top:began1 top:ended0 top:lost1"},
        // Switching input off cancels every touch once; fingers that are down then are ignored.
        {"a+0,0 a>9,0 off a>0,0 on a>9,0 a-", "top:began0 top:moved0 top:lost0"},
        {"off a+0,0 on a>9,0 a-", ""},
        // A disabled manager only suspends the fingers ...
        {"a+0,0 hold a>9,0 resume a>0,0 a-", "top:began0 top:moved0 top:ended0"},
        // ... and one that left meanwhile is not mistaken for the next.
        {"a+0,0 hold a- b+200,200 resume b>0,0 b-", "top:began0 top:lost0"},
    };
    for (const Script& script : scripts) EXPECT_EQ(Play(script.Fingers), script.Events) << script.Fingers;
}

TEST_F(TouchTest, AHandThatRestsOnAButtonNeitherBlocksNorFiresIt) {
    Play("a+400,0");
    m_Runtime.RunFor(0.6);
    EXPECT_EQ(Play("b+410,0 b- a-"), "near:down near:fire");
    Play("a+400,0");
    m_Runtime.RunFor(2.5);
    EXPECT_EQ(Play("a-"), "near:fire") << "a long press must fire without a second finger";
    Play("a+400,0");
    m_Runtime.RunFor(3.1);
    EXPECT_EQ(Play("a-"), "near:cancel");
}

TEST_F(TouchTest, ARejectedTouchGoesToTheNextHandler) {
    Find("top").m_Accepts = false;
    EXPECT_EQ(Play("a+0,0 a-"), "top:began0 low:began0 low:ended0");
    Find("top").m_Touch->getTouchHandler().m_IsEnabled = false;
    EXPECT_EQ(Play("a+0,0 a-"), "low:began0 low:ended0");
}

TEST_F(TouchTest, ASliderFollowsOneFinger) {
    Probe& knob = Make("knob", {0, 0, -20});
    knob.m_Touch = std::make_unique<SliderComponent>(knob);
    knob.m_Touch->getTouchHandler().m_HandleMultipleTouch = true;
    knob.m_Touch->RegisterTouchComponent(TouchHandler::HIGHEST_PRIORITY);
    EXPECT_EQ(Play("a+0,0 b+9,0 a>0,9 b- ax"), "knob:began0 top:began1 knob:moved0 top:ended1 knob:lost0");
    EXPECT_EQ(sTouchHit({&knob.Owner(), 12.5f, 3}).ToString(), "[sTouchHit: CT=knob, D=12.5, FId=3]");
}

TEST_F(TouchTest, ANewTouchCanCancelThePreviousOne) {
    Probe& top = Find("top");
    top.m_Touch->getTouchHandler().m_CancelPreviousTouches = true;
    EXPECT_EQ(Play("a+0,0 b+9,0 a- b-"), "top:began0 top:lost0 top:began1 top:ended1");
}

TEST_F(TouchTest, DisablingTouchesInAFireEventKeepsTheEvent) {
    Find("near").m_React = [](const std::string& what) {
        if (what == "fire") TouchManager::Instance().SetIsHandlingTouches(false);
    };
    EXPECT_EQ(Play("a+400,0 b+0,0 a- b-"), "near:down top:began1 near:fire top:lost1");
    EXPECT_TRUE(Find("near").m_Touch->getTouchHandler().m_ClaimedTouches.empty());
    EXPECT_EQ(Play("on a+400,0 a-"), "near:down near:fire");
}

TEST_F(TouchTest, AHiddenButtonDoesNotFire) {
    Play("a+400,0");
    Find("near").Owner().SetActive(false);
    EXPECT_EQ(Play("a-"), "near:cancel");
}

TEST_F(TouchTest, DisablingTouchesWhenOneBeginsCancelsIt) {
    Find("top").m_React = [](const std::string& what) {
        if (what == "began0") TouchManager::Instance().SetIsHandlingTouches(false);
    };
    EXPECT_EQ(Play("a+0,0 a- on a+400,0 a-"), "top:began0 top:lost0 near:down near:fire");
}

TEST_F(TouchTest, HandlersCanBeDestroyedInTheirOwnCallbacks) {
    for (const std::string when : {"began0", "moved0", "ended0"}) {
        Probe& toy = Touchable("toy", {0, -200, 0}, TouchHandler::Priority::Lowest);
        toy.m_React = [&](const std::string& what) {
            if (what == when) DestroyNow(&toy.Owner());
        };
        EXPECT_TRUE(Play("a+0,-200 a>9,-200 a- a+0,-200 a-").ends_with(when)) << s_Events;
    }
    // A handler that throws keeps no events from others, and doesn't hold its finger forever.
    Find("top").m_React = [](const std::string& what) {
        if (what == "ended0") throw std::runtime_error("a broken toy");
    };
    const LogCapture silent;
    EXPECT_EQ(Play("a+0,0 b+400,0 a-&b-"), "top:began0 near:down top:ended0 near:fire");
    m_Runtime.Frame();
    EXPECT_TRUE(Find("top").m_Touch->getTouchHandler().m_ClaimedTouches.empty());
}

// An object frees its touch component, or is destroyed, in a callback of that component.
TEST_F(TouchTest, TouchComponentsCanBeDeletedInTheirOwnCallbacks) {
    const struct {
        bool IsButton;
        const char *Fingers, *Last;
    } cases[] = {
        {false, "a+0,200 a>9,200 a-", "began0"},    {false, "a+0,200 a>9,200 a-", "moved0"},
        {false, "a+0,200 b+9,200 a-&b-", "ended0"}, {false, "a+0,200 b+9,200 off on a-&b-", "lost0"},
        {true, "a+0,200 a>9,200 a-", "down"},       {true, "a+0,200 a>0,300 a>0,200 a-", "up"},
        {true, "a+0,200 a- a+0,200 a-", "fire"},    {true, "a+0,200 b+9,200 a>0,240 a-&b-", "cancel"},
    };
    for (const auto& c : cases)
        for (const bool dropsAll : {false, true}) {
            Probe& toy = c.IsButton ? Button("toy", 0, 30) : Touchable("toy", {}, {});
            toy.Owner().SetPosition({0, 200, 0});
            toy.m_React = [&](const std::string& what) {
                if (what != c.Last) return;
                dropsAll ? DestroyNow(&toy.Owner()) : toy.m_Touch.reset();
            };
            const Ref<Probe> left = &toy;
            EXPECT_TRUE(Play(c.Fingers).ends_with(std::string("toy:") + c.Last))
                << c.Fingers << ", " << c.Last << ", " << dropsAll << ": " << s_Events;
            if (left) DestroyNow(&left->Owner());
        }
    Probe& toy = Make("toy", {0, 200, 0});
    toy.m_Touch = std::make_unique<DraggableComponent>(toy);
    toy.m_Touch->RegisterTouchComponent();
    toy.m_React = [&](const std::string&) { DestroyNow(&toy.Owner()); };
    EXPECT_EQ(Play("a+0,200 a>9,200 a-"), "toy:began0");
}

TEST_F(TouchTest, ANewManagerKeepsTheHandlers) {
    DestroyNow(&TouchManager::Instance().Owner());
    TouchManager::Instance();
    Find("top").m_Touch->RegisterTouchComponent(TouchHandler::Priority::Interface6);
    EXPECT_EQ(Play("a+0,0 a-"), "top:began0 top:ended0");
}

TEST_F(TouchTest, AnObjectHasOneHandler) {
    Probe& top = Find("top");
    LogCapture log;
    TouchableComponent second(top, true);
    second.RegisterTouchComponent();
    const std::string warning = log.Take();
    EXPECT_NE(warning.find("\"top\" because it was already registered"), std::string::npos) << warning;

    // A handler that is unregistered loses its finger, unless it is registered again in the same frame.
    EXPECT_EQ(Play("a+0,0"), "top:began0");
    top.m_Touch->UnregisterTouchComponent();
    top.m_Touch->RegisterTouchComponent();
    EXPECT_EQ(Play("a>9,0"), "top:moved0");
    top.m_Touch->UnregisterTouchComponent();
    EXPECT_EQ(Play("a>0,0 a- a+0,0 a-"), "low:began0 low:ended0");

    // Registering again applies the new settings.
    std::unique_ptr<TouchableComponent> touch;
    RegisterTouches(touch, top, TouchHandler::Priority::Interface6);
    RegisterTouches(touch, top, TouchHandler::Priority::Interface6, {.Swallows = false});
    EXPECT_EQ(Play("a+0,0 a-"), "top:began0 low:began0 low:ended0 top:ended0");
}

TEST_F(TouchTest, ABlockerStopsTouchesBelowIt) {
    SceneObject& blocker = SceneObject::Create("Blocker");
    blocker.AddComponent<BoxCollider>().SetBox({400, 0, 0}, {300, 300, 1});
    blocker.AddComponent<TouchBlocker>();
    EXPECT_EQ(Play("wait a+400,0 a- b+0,0 b-"), "top:began0 top:ended0");
    blocker.SetActive(false);
    EXPECT_EQ(Play("a+400,0 a-"), "near:down near:fire");
}

TEST_F(TouchTest, OnlyAllowedHandlersGetTouches) {
    auto& manager = TouchManager::Instance();
    TouchHandler &low = Find("low").m_Touch->getTouchHandler(),
                 &near = Find("near").m_Touch->getTouchHandler();
    manager.AddToAllowableTouches({&low, &near, &low});
    EXPECT_EQ(Play("a+0,0 a- a+400,0 a- a+200,0 a-"), "low:began0 low:ended0 near:down near:fire");
    manager.RemoveFromAllowableTouches({&low});
    EXPECT_EQ(Play("a+0,0 a- a+400,0 a-"), "near:down near:fire");
    DestroyNow(&Find("near").Owner()); // the last allowed handler
    m_Runtime.Frame();
    EXPECT_EQ(Play("a+0,0 a-"), "top:began0 top:ended0");
}

TEST_F(TouchTest, HitsCanBeSortedInAnotherOrder) {
    struct : Object, ITouchManagerSorter {
        std::vector<sTouchHit> SortTouchHitsToBeProcessed(std::vector<sTouchHit> hits) override {
            return {hits.rbegin(), hits.rend()};
        }
    } sorter;
    TouchManager::Instance().SetTouchManagerSorter(&sorter);
    EXPECT_EQ(Play("a+0,0 a-"), "low:began0 low:ended0");
}

TEST_F(TouchTest, ARenderTexturesCameraGetsTouchesOfTheWholeScreen) {
    Touchable("puppet", {5000, 50, 0}, TouchHandler::Priority::Lowest);
    SceneObject& theatre = SceneObject::Create("Theatre");
    theatre.SetPosition({5000, 0, -500});
    auto& camera = theatre.AddComponent<Camera>();
    camera.SetSize(100); // half of the screen's height
    camera.SetTarget(RenderTexture::Create(64, 48));
    TouchManager::Instance().AddCamera(&camera);
    EXPECT_EQ(Play("a+0,192 a- a+0,-192 a- a+250,192 a-"), "puppet:began0 puppet:ended0");
    camera.SetOrthographic(false);
    EXPECT_EQ(Play("a+0,192 a-"), "");
}

TEST_F(TouchTest, ADraggedObjectFollowsOnItsAxes) {
    Probe& toy = Make("toy", {-20, 200, 7});
    toy.m_Touch = std::make_unique<DraggableComponent>(toy);
    toy.m_Touch->RegisterTouchComponent({}, {.Multiple = true});
    Play("a+0,200 a>50,250");
    EXPECT_LT(glm::distance(toy.Owner().Position(), {30, 250, 7}), 0.01f); // in the frame of the move
    EXPECT_EQ(Play("b+30,250"), "");                                       // one finger at a time
    m_Runtime.RunFor(0.6);
    EXPECT_EQ(Play("c+30,250 a>0,0 c>130,250 a-"),
              "toy:moved2"); // a resting finger is replaced by the next one
    EXPECT_LT(glm::distance(toy.Owner().Position(), {130, 250, 7}), 0.01f);
    Play("c>30,250 c- b-");
    static_cast<DraggableComponent&>(*toy.m_Touch).SetAxis(DraggableComponent::eDragAxis::X_AXIS);
    Play("a+30,250 a>-50,300 a-");
    EXPECT_LT(glm::distance(toy.Owner().Position(), {-50, 250, 7}), 0.01f);
}

TEST_F(TouchTest, OwnersMustImplementTheInterface) {
    auto& camera = *Camera::Main();
    EXPECT_THROW(TouchableComponent(camera, true), ArgumentError);
    EXPECT_THROW(ButtonComponent{camera}, ArgumentError);
    EXPECT_THROW(TappableComponent{camera}, ArgumentError);
}
