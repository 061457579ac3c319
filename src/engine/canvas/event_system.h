#pragma once
// Sends touches and keys to the controls on canvases. It runs right after the touch manager, which serves colliders;
// both see every touch. Of several event systems the one enabled last is current; it takes new touches from the next frame on.
//
// A touch belongs to the control on which it began, and a control has one touch at a time. A finger that rests on it gives way
// to the next one, and its release is no tap.
//
//     taps                        enter, down; up, click, exit
//     slides off and lifts        enter, down, exit, up
//     slides off and back, lifts  enter, down, exit, enter, up, click, exit
//     drags a scroll view         enter, down, exit, up marked as drag; the view: begin drag, drag, end drag
//     moves a slider              enter, down, begin drag, drag, up marked as drag, end drag, exit
//     is cancelled                exit, up marked as drag
//
// Where the first tap of a double tap opened this event system's screen, the second tap is ignored.
//
// Callbacks may destroy and disable controls. So each call checks its control again: one that is destroyed, or about to be,
// gets no more calls. One that was disabled, or can't be used any longer, gets its touch cancelled.
#include "engine/canvas/selectable.h"

#include <functional>
#include <memory>
#include <vector>

namespace engine {

class ScrollView;
struct Finger;

class EventSystem : public Component {
public:
    static constexpr int DEFAULT_DRAG_THRESHOLD = 10;
    static void Describe(Type<EventSystem>& type);

    static EventSystem* Current(); // may be null

    // Keyboard focus: keys and code set it, touches never do. OnDeselect of the old control comes before OnSelect of the new
    // one. Without a selection an arrow key selects the screen's first usable control; Tab goes on to the next. Up and down
    // scroll where no control follows, or only one behind a long text. A screen that is enabled again restores its selection,
    // unless there was a tap since.
    Control* Selected() const { return m_Selected.Get(); }
    void Select(Control* control);

    int DragThreshold() const { return m_DragThreshold; } // pixels that a finger moves before it scrolls
    void SetDragThreshold(int pixels) { m_DragThreshold = pixels; }

    // Calls one control's callback without the usual checks: EventSystem::Send(button, &Control::OnSubmit).
    template <class... Args>
    static void Send(Control& control, void (Control::*call)(Args...), Args... args) {
        Deliver(control, [&] { (control.*call)(args...); });
    }

    // Hit test: the topmost graphic at a screen point that takes touches, and the camera that shows it.
    struct Hit {
        Graphic* Found = nullptr;
        const engine::Camera* Camera = nullptr;
    };
    static Hit Find(Vector2 position);

    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

protected:
    virtual void OnKeysBegin() {} // before a key selects a control while none is selected

private:
    struct Press {
        Ref<Control> Target;
        Ref<ScrollView> Scroller;
        Pointer Touch;
        bool WasUsable = false, IsInside = false, IsDragging = false, IsScrolling = false, IsOver = false;
    };
    static void Deliver(Control& control, const std::function<void()>& call);
    bool Notify(Press& press, void (Control::*call)(const Pointer&));

    void Handle(const Finger& finger);
    void Begin(const Finger& finger);
    void Move(Press& press);
    static bool EndScrolling(Press& press);
    void End(Press& press);
    void Cancel(Press& press);
    void CancelUnusable();
    void ReadKeys();
    const SceneObject& ScreenObject() const;
    void SelectNext();
    void Scroll(float pages);

    std::vector<std::unique_ptr<Press>> m_Presses;
    Ref<Control> m_Selected, m_SelectedBefore; // when this was disabled
    int m_DragThreshold = DEFAULT_DRAG_THRESHOLD;
    uint64_t m_EnabledIn = 0; // frame
    double m_EnabledAt = 0, m_DisabledAt = 0;
};

} // namespace engine
