// Fingers on the things of a scene and on the controls of a canvas, while these are switched off and on: every touch that
// begins also ends, and afterwards all things work as before.
#include "random/model.h"

#include "core/time/pause_manager.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/scroll_view.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/scenes.h"
#include "presentation/animation/pulse_hint.h"
#include "presentation/fingers.h"
#include "presentation/touch/touch_manager.h"
#include "ui/controls/plui_toggle.h"

#include <set>

using namespace engine;
using namespace Plumo;
using namespace PlumoStudios::PlumoUI;

namespace {

// Four things stand side by side, at -300, -100, 100 and 300.
class Touches : public Model {
protected:
    // The stage is JSON text that follows the camera in the list of objects, and things names
    // those that the steps may switch. The scene is loaded here, in the base, so the members of
    // the derived classes can already look up its objects when they are initialised.
    Touches(unsigned seed, const std::string& stage, std::initializer_list<const char*> things)
        : Model(seed) {
        const std::string camera = R"({ "name": "Camera", "position": [0, 0, -500], "components": [
            { "type": "Camera", "m_IsMain": true }, { "type": "TouchManager" }] })";
        m_Installation.AddContent("scenes/Stage.json", R"({ "objects": [)" + camera + ", " + stage + "] }");
        m_Runtime.emplace(m_Installation.Options());
        m_Runtime->Frame();
        // The game's folders join after the first frame and before the stage is loaded, whose
        // templates are looked up then.
        Resources::SetFolders({m_Installation.Options().Content[0], "content", "build/content"});
        Scenes::Load("Stage");
        m_Runtime->Frames(2);
        // Plain pointers are enough, because the steps switch things off and on but never destroy
        // them.
        for (const char* thing : things) m_Things.push_back(Scenes::FindObject(thing));

        for (const std::string finger : {"a", "b"}) {
            Step("put down or move finger " + finger, [this, finger] {
                // Roll(4) gives 0 to 3, so x is -300, -100, 100 or 300, the places of the things.
                // With y at 60 the finger is just beyond the controls that are 100 high.
                const int x = Roll(4) * 200 - 300, y = Roll(2) * 60; // on a thing or at its edge
                const std::string place = std::to_string(x) + "," + std::to_string(y);
                Tell("to " + place);
                // The insertion succeeds if the finger was up, which makes it "a+100,60". A finger
                // that is already down moves instead, as in "a>100,60".
                DoFinger(finger + (m_Fingers.insert(finger).second ? "+" : ">") + place);
            });
            // Also sent for a finger that isn't down.
            Step("lift finger " + finger,
                 [this, finger] { m_Fingers.erase(finger), DoFinger(finger + "-"); });
        }
        // The set is cleared along with the input, or the next step would move a finger that is no
        // longer there.
        Step("the system takes the fingers away", [this] { Input::CancelAll(), m_Fingers.clear(); });
        Step("switch an object or a component off or on", [this] {
            SceneObject* thing = Pick(m_Things);
            const auto components = thing->Components();
            Component* part = Pick(components);
            const bool isObject = Roll(2) > 0;
            // Told before the switch, since switching may end touches, whose callbacks add their
            // own steps to the story.
            Tell(thing->Name() + (isObject ? "" : "'s " + std::string(part->GetType().Name)));
            isObject ? thing->SetActive(!thing->IsActiveSelf()) : part->SetEnabled(!part->IsEnabled());
        });
    }
    // A thing tells that a touch of it begins or ends.
    void Touched(const std::string& how, bool begins) {
        // The name is inserted only when a touch begins, and a name that is still in the set means
        // that the last touch never ended. Called comes last, so a step that it plays finds the
        // set up to date.
        Expect(!begins || m_Touched.insert(how).second, "a touch ends before the next one begins", how);
        if (!begins) m_Touched.erase(how);
        Called(how + (begins ? " begins" : " ends"));
    }
    // End has dropped the waiting step before this, so no callback can play one that changes
    // m_Fingers during the loop.
    void Finish() override {
        for (const std::string& finger : m_Fingers) DoFinger(finger + "-");
        for (SceneObject* thing : m_Things) {
            thing->SetActive(true);
            for (Component* component : thing->Components()) component->SetEnabled(true);
        }
        m_Runtime->RunFor(1.5);
        Expect(m_Touched.empty(), "every touch ends");
    }
    // Takes the state before and after the fingers have played and expects a difference, not a
    // certain value, so it works from whatever the sequence left behind.
    void ExpectChange(const char* fingers, const std::string& what, const auto& state) {
        const auto before = state();
        PlayFingers(*m_Runtime, fingers);
        m_Runtime->RunFor(0.6);
        Expect(state() != before, what);
    }

    std::set<std::string> m_Touched; // the touches that go on

private:
    std::vector<SceneObject*> m_Things;
    std::set<std::string> m_Fingers;
};

// Watches things that announce their touches as events. It registers with each Subject of the
// scene, and OnNotify turns the events into the begins and ends that Touched checks.
class SceneTouches final : public Touches, public Object, public IObserver {
public:
    // The picture is a child of the toy and can't be picked on its own. Nothing stands at 300, so
    // the last check of Finish can drag the toy there.
    explicit SceneTouches(unsigned seed)
        : Touches(seed, R"(
            { "template": "Prefabs/Shared/RoomLamp", "name": "lamp", "position": [-300, 0] },
            { "template": "Prefabs/Widgets/Button", "name": "button", "position": [-100, 0],
                "set": { "UIButton.m_TelemetryEnabled": false } },
            { "name": "toy", "position": [100, 0], "components": [
                { "type": "BoxCollider", "m_Size": [116, 104, 10] }, { "type": "DraggableItem" }], "children": [
                { "template": "Prefabs/Shared/Draggable", "name": "picture" }] })",
                  {"lamp", "button", "toy"}) {
        for (Subject* subject : Scenes::FindAll<Subject>()) subject->RegisterObserver(this);
        Step("switch the touch manager off or on", [this] { m_Input.SetEnabled(!m_Input.IsEnabled()); });
        Step("ignore touches or not", [this] { m_Input.SetIsHandlingTouches(!m_Input.IsHandlingTouches()); });
        Step("pause the game or go on", [this] { m_Pause.IsPaused() ? m_Pause.Resume() : m_Pause.Pause(); });
        Step("start or end a hint", [this] { m_Hint.IsStarted() ? m_Hint.StopHint() : m_Hint.StartHint(0); });
    }

private:
    void OnNotify(ISubject*, const Value& args) override {
        const std::string event = args.ToText();
        m_Fires += event == "ButtonFire";
        if (event == "ButtonDown") m_Touched.erase("press"); // it is repeated while the finger moves
        // Any event other than the two that begin a touch counts as an end. The names don't say
        // which thing was touched, so a second drag that begins during the first one fails too.
        Touched(event.starts_with("DRAG") ? "drag" : "press", event == "DRAG_START" || event == "ButtonDown");
    }
    // The first check needs the state in which the steps left the touch manager, so it comes
    // before touches are handled again. The manager sits on the camera, which is not among the
    // things, so the base doesn't switch it on.
    void Finish() override {
        m_Runtime->Frame();
        Expect(m_Input.IsHandlingTouches() || m_Touched.empty(),
               "no touch goes on while touches are ignored");
        m_Input.SetEnabled(true);
        m_Input.SetIsHandlingTouches(true);
        m_Pause.Resume();
        m_Hint.StopHint();
        Touches::Finish();
        // The hint and the toy must be back exactly where they began: the hand invisible, no
        // rotation left, and x at the 100 that the stage gives.
        const SceneObject &toy = m_Hint.Owner(), &light = *Scenes::FindObject("lamp")->Child("Light");
        const bool isHandHidden = toy.Child("Hand")->FindComponent<Renderer>()->GetAlpha() == 0;
        Expect(isHandHidden && toy.LocalAngles() == Vector3(0), "nothing is left of the hint");
        Expect(toy.Position().x == 100, "the toy returns");
        ExpectChange("a+-300,0 a-", "a tap switches the lamp", [&] { return light.IsActive(); });
        ExpectChange("a+-100,0 a-", "a tap fires the button", [&] { return m_Fires; });
        // Stays the last check, as the finger is not lifted and the toy is away from its place.
        ExpectChange("a+100,0 a>300,0", "the toy follows the finger", [&] { return toy.Position().x; });
    }

    TouchManager& m_Input = TouchManager::Instance();
    PauseManager& m_Pause = PauseManager::Instance();
    // Found in the stage that the base has loaded. The reference stays valid, since no step
    // destroys objects.
    PulseHint& m_Hint = *Scenes::FindFirst<PulseHint>();
    int m_Fires = 0;
};

// Leads from the controls, which the scene creates without knowing the model, to the model that is
// playing. Each CanvasTouches sets it anew, and it must be set before a pointer reaches a control,
// because calling an empty function throws.
std::function<void(const std::string& how, bool begins)> s_OnTouched;

// A control that reports its callbacks.
template <class Base> class Watched final : public Base {
public:
    static void Describe(Type<Watched>& type) { type.template Inherits<Base>(); }
    // In each of these the control handles the event first. The report may play a step that
    // switches this very control off, and that must come after its own work.
    void OnPointerEnter(const Pointer& at) override { Base::OnPointerEnter(at), Report("touch", true); }
    void OnPointerExit(const Pointer& at) override { Base::OnPointerExit(at), Report("touch", false); }
    void OnPointerDown(const Pointer& at) override { Base::OnPointerDown(at), Report("press", true); }
    void OnPointerUp(const Pointer& at) override { Base::OnPointerUp(at), Report("press", false); }
    void OnBeginDrag(const Pointer& at) override { Base::OnBeginDrag(at), Report("drag", true); }
    void OnEndDrag(const Pointer& at) override { Base::OnEndDrag(at), Report("drag", false); }
    // The control's name is part of the touch, as in "row's press", so touches of different
    // controls may overlap.
    void Report(const char* how, bool begins) { s_OnTouched(this->Name() + "'s " + how, begins); }
};

// Does the same for a canvas: its controls are Watched versions that are added to plain objects of
// the stage, and report through s_OnTouched.
class CanvasTouches final : public Touches {
public:
    // The row is 900 high in a list of 300, which leaves 600 to scroll.
    explicit CanvasTouches(unsigned seed)
        : Touches(seed, R"({ "name": "canvas", "canvas": "WORLD", "components": [
            { "type": "CanvasGroup" }, { "type": "PLUIEventSystem", "m_Canvas": "." }], "children": [
                { "name": "toggle", "rect": ["center", 100, 100, -100, 0], "image": {} },
                { "name": "slider", "rect": ["center", 100, 100, 100, 0], "image": {} },
                { "name": "list", "rect": ["center", 100, 300, 300, 0], "image": {}, "children": [
                    { "name": "row", "rect": ["top", 0, 900], "image": {} }] }] })",
                  {"canvas", "toggle", "slider", "list", "row"}) {
        m_List.SetContent(m_Row.FindComponent<RectTransform>());
        m_Row.Released.Add(Callback<IPLUIButton&>(&m_Row, [this](IPLUIButton&) { ++m_Releases; }));
        s_OnTouched = [this](const std::string& how, bool begins) { Touched(how, begins); };
        Step("switch the event system off or on", [this] { m_Events.SetEnabled(!m_Events.IsEnabled()); });
        Step("forbid or allow the controls", [this] { m_Group.SetInteractable(!m_Group.IsInteractable()); });
    }

private:
    // Returns the control as its plain type, so the rest of the model needn't know that it is
    // watched.
    template <class Control> Control& Add(const char* name) {
        return Scenes::FindObject(name)->AddComponent<Watched<Control>>();
    }
    // The event system needs no line of its own: it is a component of the canvas, which is among
    // the things that the base switches on.
    void Finish() override {
        m_Group.SetInteractable(true);
        Touches::Finish();
        // The steps may have left the slider where the tap will put it, or the list where it can't
        // scroll further. Known starting values make sure that both can change. The toggle needs
        // none, as a tap changes it from either state.
        m_Slider.SetValue(0);
        m_List.SetNormalizedPosition(HEIGHT, 1);
        ExpectChange("a+-100,0 a-", "a tap switches the toggle", [&] { return m_Toggle.IsOn(); });
        ExpectChange("a+100,0 a-", "a tap moves the slider", [&] { return m_Slider.Value(); });
        ExpectChange("a+300,0 a-", "a tap releases the row", [&] { return m_Releases; });
        ExpectChange("a+300,0 a>300,90 a>300,150 a-", "a finger scrolls",
                     [&] { return m_Row.Owner().Position().y; });
    }

    // These run after the base has loaded the stage and before the constructor's body, which ties
    // the row to the list.
    PLUIButton& m_Row = Add<PLUIButton>("row");
    Toggle& m_Toggle = Add<PLUIToggleButton>("toggle");
    Slider& m_Slider = Add<Slider>("slider");
    ScrollView& m_List = Add<ScrollView>("list");
    EventSystem& m_Events = *Scenes::FindFirst<EventSystem>();
    CanvasGroup& m_Group = *Scenes::FindFirst<CanvasGroup>();
    int m_Releases = 0;
};

} // namespace

TEST(Random, SceneTouches) { PlaySequences<SceneTouches>(80, 12); }
TEST(Random, CanvasTouches) { PlaySequences<CanvasTouches>(100, 12); }
