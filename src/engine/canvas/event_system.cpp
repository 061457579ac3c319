/*
 * Turns the state of the fingers into callbacks on controls, and key presses into selection
 * changes or scrolling. Once a frame it cancels presses whose control became unusable, passes each
 * finger on, erases finished presses and last reads the keys. A new touch is matched to a control
 * by the hit test and kept as a Press, on which the later phases act until it is marked as over.
 * Callbacks can disable this system in the middle of that, so state is set before a call or tested
 * again after it, and loops that call out go by index.
 */
#include "engine/canvas/event_system.h"

#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/scroll_view.h"
#include "engine/graphics/camera.h"
#include "engine/host/input.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace engine {

REGISTER_TYPE(EventSystem)

static RuntimeScoped<std::vector<Ref<EventSystem>>> s_Enabled;

void EventSystem::Describe(Type<EventSystem>& type) {
    type.Inherits<Component>();
    type.Order(-990); // after the touch manager, before everything that reacts to touches
    type.Field("m_DragThreshold", &EventSystem::m_DragThreshold);
}

EventSystem* EventSystem::Current() { return s_Enabled.empty() ? nullptr : s_Enabled.back().Get(); }

// Accepts null, so the result of a failed dynamic_cast can be passed straight in.
static bool CanBeSelected(const Selectable* control) {
    return control && control->IsActiveAndEnabled() && control->CanBeUsed() &&
           control->GetNavigation().m_Mode != Navigation::eMode::NONE &&
           CanvasGroup::AcceptsTouches(control->Owner());
}

void EventSystem::OnEnable() {
    s_Enabled.push_back(this);
    m_EnabledIn = Clock::Frame();
    m_EnabledAt = Clock::UnscaledNow();
    // A tap after the disabling means that the user has moved on. Disabled at 12.0 with the last
    // tap at 11.8, the selection returns; with a tap at 12.5 it does not.
    if (CanBeSelected(dynamic_cast<const Selectable*>(m_SelectedBefore.Get())) &&
        Input::TimeOfLastTap() <= m_DisabledAt)
        Select(m_SelectedBefore.Get());
}

void EventSystem::OnDisable() {
    // Leaves the list before any callback runs, so that Current no longer returns this system to
    // them.
    std::erase(s_Enabled, this);
    // Presses are only marked as over here, not erased: a callback may have disabled the system
    // while Handle or Begin still holds a reference to one. OnFrame erases them later.
    for (size_t i = 0; i < m_Presses.size(); ++i)
        if (!m_Presses[i]->IsOver) Cancel(*m_Presses[i]);
    // Has to be stored before Select(nullptr) clears it, or OnEnable would have nothing to
    // restore.
    m_SelectedBefore = m_Selected;
    m_DisabledAt = Clock::UnscaledNow();
    Select(nullptr);
}

// --- Hit test

static const RectMask* ClipRegionOf(const Graphic& graphic) {
    return dynamic_cast<const RectMask*>(graphic.ClipRegion());
}

// Tests each graphic under each camera and keeps the best so far. Camera order decides first, then
// the smaller depth, then the higher draw order. A canvas at depth 5 under a camera of order 1
// thus beats one at depth 2 under a camera of order 0. On a complete tie the first one found
// stays.
EventSystem::Hit EventSystem::Find(Vector2 position) {
    Hit best;
    float bestDepth = 0;
    for (const Camera* camera : Camera::All()) {
        // A camera that renders into a target of its own is left out, since its picture isn't at
        // this place on the screen.
        if (!camera->IsActiveAndEnabled() || camera->Target() || !camera->PixelRect().Contains(position))
            continue;
        const Vector3 point = camera->ScreenToWorld({position, 0});
        for (const GuiCanvas* canvas : GuiCanvas::All()) {
            if (!canvas->IsActiveAndEnabled()) continue;
            // The distance along the viewing direction, not the straight line. Canvases in one
            // plane facing the camera so get the same depth wherever their origins lie, and the
            // draw order can decide.
            const float depth =
                glm::dot(canvas->Owner().Position() - camera->Owner().Position(), camera->Forward());
            if (depth < camera->Near() || depth > camera->Far()) continue;
            for (const auto& reference : canvas->Graphics()) {
                Graphic* graphic = reference.Get();
                if (!graphic || !graphic->AcceptsTouches() || !graphic->IsActiveAndEnabled()) continue;
                if (!camera->Layers().Has(graphic->Owner().Layer()) || !graphic->GetRect().Contains(point))
                    continue;
                const bool isAbove =
                    !best.Found || camera->Order() > best.Camera->Order() ||
                    (camera->Order() == best.Camera->Order() &&
                     (depth < bestDepth ||
                      (depth == bestDepth && graphic->DrawOrder() > best.Found->DrawOrder())));
                const RectMask* clipRegion = ClipRegionOf(*graphic);
                // These checks come last, so they run only for a graphic that would win. One that
                // is refused leaves the best hit as it was, and what lies below can still be
                // found.
                if (!isAbove || (clipRegion && !clipRegion->Contains(point)) ||
                    !CanvasGroup::AcceptsTouches(graphic->Owner()))
                    continue;
                best = {graphic, camera};
                bestDepth = depth;
            }
        }
    }
    return best;
}

// The search starts at the object itself. A disabled component doesn't end it: the next one on the
// object or further up is taken.
template <class T> static T* FindAbove(const SceneObject& object) {
    for (const SceneObject* above = &object; above; above = above->Parent())
        for (T* found : above->FindComponents<T>())
            if (found->IsEnabled()) return found;
    return nullptr;
}

// --- Callbacks

void EventSystem::Deliver(Control& control, const std::function<void()>& call) {
    CatchAndLog(control.Name(), call);
}

// False when the control is destroyed, or about to be: then it gets no more calls.
bool EventSystem::Notify(Press& press, void (Control::*call)(const Pointer&)) {
    Control* control = press.Target.Get();
    if (!control || control->Owner().IsBeingDestroyed()) return false;
    // A copy, so that the callback keeps seeing the same values even if it causes this press to be
    // cancelled, which changes press.Touch.
    const Pointer pointer = press.Touch;
    Deliver(*control, [&] { (control->*call)(pointer); });
    return true;
}

void EventSystem::Begin(const Finger& finger) {
    const Hit hit = Find(finger.Position);
    if (!hit.Found) return;
    Control* target = FindAbove<Control>(hit.Found->Owner());
    auto* scroller = FindAbove<ScrollView>(hit.Found->Owner());
    // A view without room to scroll hands the drag on to the view around it, as with a short list
    // inside a long page.
    while (scroller && !scroller->CanScroll()) {
        const SceneObject* above = scroller->Owner().Parent();
        scroller = above ? FindAbove<ScrollView>(*above) : nullptr;
    }
    // A graphic without a control above it still swallows the touch, because Find returned it
    // instead of what lies below.
    if (!target) return;
    const auto holder = std::ranges::find_if(
        m_Presses, [&](const auto& press) { return !press->IsOver && press->Target == target; });
    // Keeps a control to one touch: a second finger is ignored unless the first has rested, in
    // which case the first is cancelled. A scroll view as its own target is exempt, and Move
    // settles which finger scrolls it.
    if (holder != m_Presses.end() && target != scroller) {
        if (!Input::HasRested((*holder)->Touch.Finger)) return;
        Cancel(**holder);
        if (!(*holder)->Target || !IsActiveAndEnabled()) return; // its callback has closed the screen
    }

    // Each press has its own allocation, so this reference stays valid when the vector grows.
    auto made = std::make_unique<Press>();
    Press& press = *made;
    press.Touch.Finger = finger.Id;
    press.Touch.Position = press.Touch.PressPosition = finger.Position;
    press.Touch.Camera = hit.Camera;
    press.Target = target;
    press.Scroller = scroller;
    press.WasUsable = target->CanBeUsed();
    m_Presses.push_back(std::move(made));
    if (scroller) {
        if (scroller->IsGliding()) press.Target = scroller; // the touch only stops the glide
        scroller->Stop();
    }
    if (press.Target == scroller) return; // scroll views get drag callbacks only
    press.IsInside = true;
    // IsOver is tested between the calls because a callback may disable this system, which cancels
    // the press; further callbacks would then follow its end.
    if (!Notify(press, &Control::OnPointerEnter) || press.IsOver || !Notify(press, &Control::OnPointerDown))
        return;
    // Such a control drags without any threshold. Since Move returns early for a dragging press, a
    // scroll view around the control can't take the touch over.
    if (!target->DragsAtOnce() || press.IsOver || !target->CanBeUsed()) return;
    press.IsDragging = press.Touch.IsDrag = true;
    if (Notify(press, &Control::OnBeginDrag) && !press.IsOver) Notify(press, &Control::OnDrag);
}

// A press that scrolls or drags stays so until it ends. Only an undecided one goes on to the
// threshold and the test for entering and leaving.
void EventSystem::Move(Press& press) {
    if (press.IsScrolling) {
        if (press.Scroller) press.Scroller->OnDrag(press.Touch);
        return;
    }
    if (press.IsDragging) {
        Notify(press, &Control::OnDrag);
        return;
    }
    const float distance = glm::distance(press.Touch.Position, press.Touch.PressPosition);
    const auto other = std::ranges::find_if(m_Presses, [&](const auto& other) {
        return other.get() != &press && other->IsScrolling && !other->IsOver &&
               other->Scroller == press.Scroller;
    });
    // Two fingers don't scroll one view together: the later one takes over only once the scrolling
    // one has rested.
    const bool isFree = other == m_Presses.end() || Input::HasRested((*other)->Touch.Finger);
    // Measured from where the touch began, not from the last frame. With a threshold of 10, a
    // press at (100, 100) scrolls once it reaches (106, 108). The minimum of 1 keeps a motionless
    // finger from scrolling when the threshold is 0.
    if (press.Scroller && isFree && distance >= float(std::max(m_DragThreshold, 1))) {
        if (other != m_Presses.end()) Cancel(**other);
        const bool startedOnView = press.Target == press.Scroller;
        if (!startedOnView) Cancel(press);
        if (!IsActiveAndEnabled()) return; // the control's callback has closed the screen
        // Cancel has ended the press for the control, and here it lives on for the scroll view.
        // This must come after the check above, or a press of a disabled system would be revived.
        press.IsOver = false;
        press.IsScrolling = true;
        press.Touch.IsDrag = true;
        if (press.Scroller) press.Scroller->OnBeginDrag(press.Touch);
        return;
    }
    if (press.Target == press.Scroller) return;
    const Hit hit = Find(press.Touch.Position);
    // Inside means that the hit test still leads to the same control. A finger over another
    // graphic that covers the control therefore counts as outside.
    const bool isInside = hit.Found && FindAbove<Control>(hit.Found->Owner()) == press.Target.Get();
    if (isInside == press.IsInside) return;
    press.IsInside = isInside;
    Notify(press, isInside ? &Control::OnPointerEnter : &Control::OnPointerExit);
}

// False when there is a control that still needs its callbacks for the end of the touch.
bool EventSystem::EndScrolling(Press& press) {
    press.IsOver = true; // first, so that callbacks that disable things don't cancel it again
    if (press.IsScrolling && press.Scroller) press.Scroller->OnEndDrag(press.Touch);
    return press.IsScrolling || press.Target == press.Scroller;
}

void EventSystem::End(Press& press) {
    if (EndScrolling(press)) return;
    // A lift inside gives up, click and exit. After a slide off the control only up is left, as
    // Move has sent the exit already. A drag gets its end instead of a click.
    const bool wasDragged = press.IsDragging, wasInside = press.IsInside;
    if (!Notify(press, &Control::OnPointerUp)) return;
    if (wasDragged) Notify(press, &Control::OnEndDrag);
    if (!wasInside) return;
    if (!wasDragged && !Notify(press, &Control::OnPointerClick)) return;
    Notify(press, &Control::OnPointerExit);
}

void EventSystem::Cancel(Press& press) {
    // Set before EndScrolling, so that the scroll view's last callback carries the mark as well as
    // the control's.
    press.Touch.IsDrag = true;
    if (EndScrolling(press)) return;
    if (press.IsInside && !Notify(press, &Control::OnPointerExit)) return;
    press.IsInside = false;
    Notify(press, &Control::OnPointerUp);
    if (press.IsDragging) Notify(press, &Control::OnEndDrag);
}

// --- A frame

void EventSystem::CancelUnusable() {
    for (size_t i = 0; i < m_Presses.size(); ++i) {
        Press& press = *m_Presses[i];
        // A scrolling press has already let go of its control, so the state of that control no
        // longer matters.
        if (press.IsOver || press.IsScrolling) continue;
        const Control* control = press.Target.Get();
        const bool isUnusable = !control || !control->IsActiveAndEnabled() || !control->CanBeUsed() ||
                                !CanvasGroup::AcceptsTouches(control->Owner());
        // A touch that began on an unusable control isn't cancelled, because it may still scroll the view.
        if (isUnusable && press.WasUsable) Cancel(press);
    }
}

void EventSystem::Handle(const Finger& finger) {
    if (finger.Phase == eFingerPhase::BEGAN) {
        // If the first tap came at 3.0 and this system was enabled at 3.0 or later, a touch with a
        // tap count of 2 belongs to the screen before.
        const bool isRestOfDoubleTap = finger.TapCount > 1 && Input::TimeOfLastTap() <= m_EnabledAt;
        // Only new touches need the current system. Presses that began here are still moved and
        // ended below after another system has become current.
        if (Current() == this && Clock::Frame() > m_EnabledIn && !isRestOfDoubleTap) Begin(finger);
        return;
    }
    for (size_t i = 0; i < m_Presses.size(); ++i) {
        Press& press = *m_Presses[i];
        if (press.IsOver || press.Touch.Finger != finger.Id) continue;
        const bool isMoved = press.Touch.Position != finger.Position;
        press.Touch.Position = finger.Position;
        // Worked out before Move, which may still turn a quick swipe into scrolling in the very
        // frame of its release.
        const bool isTap = finger.Phase == eFingerPhase::ENDED && !press.IsScrolling && !press.IsDragging;
        if (finger.Phase == eFingerPhase::CANCELED || (isTap && finger.Rest > Input::MAX_TAP_SECONDS))
            Cancel(press);
        else if (isMoved || isTap)
            Move(press); // also without a movement: another finger may have scrolled the control away
        // Tested again, since Move or Cancel may just have finished the press. Without this the
        // control could get a second up.
        if (finger.Phase == eFingerPhase::ENDED && !press.IsOver) End(press);
    }
}

void EventSystem::OnFrame() {
    CancelUnusable();
    for (const Finger& finger : Input::Fingers()) Handle(finger);
    // The one place where presses are erased, after the loops that hold references to them.
    std::erase_if(m_Presses, [](const auto& press) { return press->IsOver; });
    if (Current() == this && Clock::Frame() > m_EnabledIn) ReadKeys();
}

// --- Selection

void EventSystem::Select(Control* control) {
    if (control == m_Selected.Get()) return;
    const Ref<Control> before = m_Selected;
    // Set before the callbacks, so that one of them may select something else. If OnDeselect does,
    // the test below fails and the overtaken control gets no OnSelect.
    m_Selected = control;
    if (before && !before->Owner().IsBeingDestroyed()) Send(*before, &Control::OnDeselect);
    if (control && m_Selected == control) Send(*control, &Control::OnSelect);
}

// Climbs to the root, so keys reach the controls of the whole hierarchy and not just those below
// this object.
const SceneObject& EventSystem::ScreenObject() const {
    const SceneObject* screen = &Owner();
    while (screen->Parent()) screen = screen->Parent();
    return *screen;
}

// Tab order is the order in the hierarchy, from the last control back to the first.
void EventSystem::SelectNext() {
    auto controls = ScreenObject().FindAllInChildren<Selectable>();
    std::erase_if(controls, [](const Selectable* control) { return !CanBeSelected(control); });
    if (controls.empty()) return;
    // A selected control that can't be used was removed from the list, so it counts as no
    // selection and the order starts at the front. Of A, B and C, C is followed by A.
    const auto selected = std::ranges::find(controls, m_Selected.Get());
    if (selected == controls.end()) OnKeysBegin();
    Select(selected == controls.end() || selected + 1 == controls.end() ? controls.front() : selected[1]);
}

// Whether the next control is more than so many pages away. The key then scrolls, so that the text in between can be read.
static bool IsFarther(const Selectable& next, const Selectable& selected, float pages) {
    const auto* view = pages != 0 ? FindAbove<ScrollView>(next.Owner()) : nullptr;
    if (!view) return false;
    const auto corners = view->Viewport().WorldCorners();
    const float page = pages * (corners[1].y - corners[0].y), to = next.Owner().Position().y,
                from = selected.Owner().Position().y; // may lie outside of the viewport
    // Measured from the selected control or the viewport's edge, whichever lies further along.
    // With a viewport from 0 to 100, 0.7 pages and a selection at 50, a control at -60 is 60 below
    // the edge and gets selected. One at -80 exceeds 70, so the key scrolls.
    return pages > 0 ? std::min(corners[0].y, from) - to > page : std::max(corners[1].y, from) - to < page;
}

void EventSystem::Scroll(float pages) {
    const auto views = ScreenObject().FindAllInChildren<ScrollView>();
    const auto found = std::ranges::find_if(views, &ScrollView::CanScroll);
    // The sign gives the direction: 0.7 pages of a viewport 500 high glide by 350, and -0.7 by
    // -350.
    if (found != views.end()) (*found)->GlideBy(pages * (*found)->Viewport().Height());
}

void EventSystem::ReadKeys() {
    auto* selected = dynamic_cast<Selectable*>(m_Selected.Get());
    const bool isSelected = CanBeSelected(selected);
    constexpr float PAGE = 0.7f; // of the viewport's height, so that the last lines stay in sight
    // Return goes to the selected control alone and ends the key handling for this frame, as the
    // callback may have changed the screen.
    if (isSelected && Input::WasPressed(eKey::RETURN)) {
        Send(*selected, &Control::OnSubmit);
        return;
    }
    if (Input::WasPressed(eKey::TAB)) return SelectNext();
    // A selection that can't be used contributes no links, so an arrow key then starts anew
    // through SelectNext.
    const Navigation links = isSelected ? selected->GetNavigation() : Navigation();
    for (const auto& [key, next] : {std::pair(eKey::UP, links.m_SelectOnUp),
                                    {eKey::DOWN, links.m_SelectOnDown},
                                    {eKey::LEFT, links.m_SelectOnLeft},
                                    {eKey::RIGHT, links.m_SelectOnRight}}) {
        if (!Input::WasPressed(key)) continue;
        if (!isSelected) return SelectNext();
        const float pages = key == eKey::DOWN ? PAGE : key == eKey::UP ? -PAGE : 0;
        if (next && next->IsActiveAndEnabled() && !IsFarther(*next, *selected, pages))
            return Select(next.Get());
        // Reached when the link is missing, inactive or too far away. Left and right have 0 pages
        // and then do nothing.
        if (pages != 0) Scroll(pages);
    }
}

} // namespace engine
