#pragma once
// Gives the fingers to the controls on canvases. It runs right after the touches of the sprites' world; the two hear every
// finger, each for itself. Of several event systems the one enabled last rules, and takes new fingers from the next frame on.
//
// A finger belongs to the control on which it comes down, and a control has one finger at a time. One that rests gives
// way to the next, and taps nothing when it is lifted.
//
//     taps                        enter, down; up, click, exit
//     slides off and lifts        enter, down, exit, up
//     slides off and back, lifts  enter, down, exit, enter, up, click, exit
//     drags a scroll view         enter, down, exit, up marked as drag; the view: begin drag, drag, end drag
//     moves a slider              enter, down, begin drag, drag, up marked as drag, end drag, exit
//     is cancelled                exit, up marked as drag
//
// Who taps twice where one tap would do opens a screen with the first; the second one is nobody's.
//
// Before each call the control is looked at again. One that is dead or going with its screen hears nothing more; for one that
// was switched off, or can't be used any longer, the finger is cancelled.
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

    // By keys and code; touches never select. The old one hears of it before the new one. Where none is selected, an arrow
    // selects the screen's first control that can be used; Tab goes from each to the next. Where no control is left up or down,
    // or only behind a long text, these keys scroll. A screen that comes back selects again what was selected, unless a finger
    // has touched the glass since.
    Control* Selected() const { return m_Selected.Get(); }
    void Select(Control* control);

    int DragThreshold() const { return m_DragThreshold; } // pixels from which on a finger drags a scroll view
    void SetDragThreshold(int pixels) { m_DragThreshold = pixels; }

    // Hands one call to one control, past all tests: EventSystem::Send(button, &Control::OnSubmit).
    template <class... Args>
    static void Send(Control& control, void (Control::*call)(Args...), Args... args) {
        Deliver(control, [&] { (control.*call)(args...); });
    }

    // The topmost graphic under a point of the screen that takes fingers, and the camera that shows it.
    struct Hit {
        Graphic* Found = nullptr;
        const Camera* Eye = nullptr;
    };
    static Hit Find(Vector2 position);

    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

protected:
    virtual void OnKeysBegin() {} // a key is about to select where none was selected

private:
    struct Press {
        Ref<Control> Target;
        Ref<ScrollView> Scroller;
        Pointer At;
        bool WasUsable = false, IsInside = false, IsDragging = false, IsScrolling = false, IsOver = false;
    };
    static void Deliver(Control& control, const std::function<void()>& call);
    bool Tell(Press& press, void (Control::*call)(const Pointer&));

    void Handle(const Finger& finger);
    void Begin(const Finger& finger);
    void Move(Press& press);
    static bool EndScrolling(Press& press);
    void End(Press& press);
    void Cancel(Press& press);
    void CancelLost();
    void ReadKeys();
    const SceneObject& ScreenObject() const;
    void SelectNext();
    void Scroll(float pages);

    std::vector<std::unique_ptr<Press>> m_Presses;
    Ref<Control> m_Selected, m_SelectedBefore; // before it was switched off
    int m_DragThreshold = DEFAULT_DRAG_THRESHOLD;
    uint64_t m_EnabledIn = 0; // frame
    double m_EnabledAt = 0, m_DisabledAt = 0;
};

} // namespace engine
