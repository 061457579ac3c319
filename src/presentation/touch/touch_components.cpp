/*
 * Turns finger events from the touch manager into calls on the interface that the owner
 * implements. A component is the delegate of its own TouchHandler, and both share that handler's
 * map of claimed fingers: the manager adds a claim after FingerBegin has returned true and erases
 * it after the end or cancel callback, while components read the map and sometimes clear it.
 * Constructors throw when the owner lacks the interface, and registration is a separate, later
 * step. Deletion has two stages, unregistering at once and freeing at the end of the frame.
 */
#include "presentation/touch/touch_components.h"

#include "engine/graphics/camera.h"
#include "engine/host/input.h"
#include "engine/objects/component.h"
#include "engine/objects/runtime.h"
#include "presentation/touch/touch_manager.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Plumo {

// --- BaseTouchComponent

BaseTouchComponent::BaseTouchComponent(engine::Component& owner)
    : m_Owner(&owner) {
    // The manager reaches the owner through this delegate, and refuses a handler whose delegate
    // gives no owner.
    m_TouchHandler.m_delegate = this;
}

// After a `delete` this unregisters a second time, which does nothing because the handler's owner
// id is already 0.
BaseTouchComponent::~BaseTouchComponent() { UnregisterTouchComponent(); }

static std::vector<BaseTouchComponent*> s_ToDestroy;

// A destroying delete receives the object before its destructor has run, so a callback further up
// the stack can go on using the members.
void BaseTouchComponent::operator delete(BaseTouchComponent* released, std::destroying_delete_t) {
    released->UnregisterTouchComponent();
    // Without a delegate the handler refuses new fingers and drops later events, even those of a
    // dispatch that is under way.
    released->m_TouchHandler.m_delegate = nullptr;
    released->m_Owner = nullptr;
    s_ToDestroy.push_back(released);
}

// The exchange empties the list before the loop, so a destructor that deletes another touch
// component adds it to the fresh list, not to the one being iterated. That one waits for the next
// run.
static void DestroyReleased() {
    for (BaseTouchComponent* released : std::exchange(s_ToDestroy, {})) {
        // Gives the start of the complete object, which is what the global operator delete must
        // get. It has to come before the destructor call, because the cast needs a living object.
        void* memory = dynamic_cast<void*>(released);
        released->~BaseTouchComponent();
        ::operator delete(memory);
    }
}
FRAME_HOOK(END, DestroyReleased)
RESET_HOOK(DestroyReleased)

engine::SceneObject* BaseTouchComponent::Owner() const {
    const engine::Component* owner = m_Owner.Get();
    return owner ? &owner->Owner() : nullptr;
}

// Leaves the flags as the constructor set them. Hit tests read the priority from the handler, so
// it must be set before the handler is added.
void BaseTouchComponent::RegisterTouchComponent(TouchHandler::Priority priority) {
    m_TouchHandler.m_Priority = priority;
    if (!TouchManager::IsInstanceNull()) TouchManager::Instance().AddTouchHandler(m_TouchHandler);
}

// Replaces all three flags, including those that a constructor chose: a BlockingComponent
// registered this way with default flags would no longer accept several fingers.
void BaseTouchComponent::RegisterTouchComponent(TouchHandler::Priority priority, const TouchFlags& flags) {
    m_TouchHandler.m_swallowsTouches = flags.Swallows;
    m_TouchHandler.m_HandleMultipleTouch = flags.Multiple;
    m_TouchHandler.m_CancelPreviousTouches = flags.CancelsPrevious;
    RegisterTouchComponent(priority);
}

void BaseTouchComponent::UnregisterTouchComponent() {
    if (!TouchManager::IsInstanceNull()) TouchManager::Instance().RemoveTouchHandler(m_TouchHandler);
}

// A hit names the object that carries the collider, so a collider on a child object doesn't count
// for the owner.
static bool IsHit(const engine::SceneObject* owner, const std::vector<sTouchHit>& hits) {
    return std::any_of(hits.begin(), hits.end(),
                       [&](const sTouchHit& hit) { return hit.m_ColliderTransform == owner; });
}

// Reads the hits that the manager stored at the finger's last begin or move. They include objects
// that lie beneath others, so this can be true for a covered object.
bool BaseTouchComponent::IsOver(int fingerId) const {
    const engine::SceneObject* owner = Owner();
    if (!owner || !owner->IsActive() || TouchManager::IsInstanceNull()) return false;
    return IsHit(owner, TouchManager::Instance().GetRaycastHitsList(fingerId));
}

// The interface need not be related to Component: the cast looks at the owner's actual class,
// which may inherit from both.
template <class Interface> static Interface* Require(engine::Component& owner, const std::string& message) {
    Interface* found = dynamic_cast<Interface*>(&owner);
    if (!found) throw engine::ArgumentError(message);
    return found;
}

static std::string TextOf(const engine::Component& owner) {
    return owner.Name() + " (" + std::string(owner.GetType().Name) + ")";
}

// --- TouchableComponent

TouchableComponent::TouchableComponent(engine::Component& owner, bool swallowsTouches)
    : BaseTouchComponent(owner)
    , m_DraggableObj(Require<ITouchable>(
          owner, "The object must implement a DraggableInterface to use a TouchableComponent. For: " +
                     TextOf(owner))) {
    m_TouchHandler.m_swallowsTouches = swallowsTouches;
}

// With a single holder, a further finger is claimed without telling the owner. The claim lets it
// take over later, in FingerMove or when the holder is lifted.
bool TouchableComponent::FingerBegin(const TouchEvent& evt) {
    m_TouchComponentState = TouchableComponentState::TouchBegan;
    if (m_HasSingleHolder && IsHeld()) return true;
    m_Holder = evt.fingerId;
    return m_DraggableObj && m_DraggableObj->OnTouchBegan(evt);
}

// Tests the current finger positions afresh, because stored hits may be out of date if the object
// has moved since. The lifted finger is still claimed at this point and must be skipped.
int TouchableComponent::NextHolder(const TouchEvent& lifted) const {
    if (lifted.phase != TouchPhase::Ended || TouchManager::IsInstanceNull()) return NONE;
    std::vector<sTouchHit> hits;
    for (const engine::Finger& finger : engine::Input::Fingers()) {
        if (finger.Id == lifted.fingerId || !m_TouchHandler.Claims(finger.Id)) continue;
        TouchManager::Instance().GetTouchHits({.fingerId = finger.Id, .position = finger.Position}, hits);
        if (IsHit(Owner(), hits)) return finger.Id;
    }
    return NONE;
}

// Whether the finger moves on its own: fingers of one hand move together, with small differences.
static bool IsFaster(const TouchEvent& evt, int holder) {
    // If the holder moved 5 pixels in this frame, another finger must have moved more than 7 to
    // count as faster.
    constexpr float PIXELS = 2;
    return std::ranges::any_of(engine::Input::Fingers(), [&](const engine::Finger& finger) {
        return finger.Id == holder && glm::length(evt.deltaPosition) > glm::length(finger.Movement) + PIXELS;
    });
}

void TouchableComponent::FingerMove(const TouchEvent& evt) {
    if (!IsFollowed(evt)) {
        if (!IsHeld() || !IsFaster(evt, m_Holder) || engine::Input::HasRested(evt.fingerId) ||
            !IsOver(evt.fingerId))
            return;
        // A takeover is silent: the owner gets no end or begin, just moves with another finger id.
        m_Holder = evt.fingerId;
    }
    m_TouchComponentState = TouchableComponentState::TouchMoved;
    if (m_DraggableObj) m_DraggableObj->OnTouchMoved(evt);
}

void TouchableComponent::FingerEnd(const TouchEvent& evt) {
    if (!IsFollowed(evt)) return;
    // When a successor is found, the owner isn't told that the first finger was lifted. Without a
    // single holder, every lifted finger ends on its own.
    m_Holder = m_HasSingleHolder ? NextHolder(evt) : NONE;
    if (m_Holder != NONE) return;
    m_TouchComponentState = TouchableComponentState::TouchEnded;
    if (m_DraggableObj) m_DraggableObj->OnTouchEnded(evt);
}

// Looks for no successor: other claimed fingers stay silent until a new finger becomes the holder.
void TouchableComponent::FingerCancel(const TouchEvent& evt) {
    if (!IsFollowed(evt)) return;
    m_Holder = NONE;
    m_TouchComponentState = TouchableComponentState::TouchCancel;
    if (m_DraggableObj) m_DraggableObj->OnTouchEnded(evt);
}

// --- ButtonComponent

ButtonComponent::ButtonComponent(engine::Component& owner)
    : BaseTouchComponent(owner)
    , m_ButtonObj(Require<IButton>(
          owner, "The object must implement IButton to use a ButtonComponent. For: " + TextOf(owner))) {
    m_TouchHandler.m_swallowsTouches = true;
}

bool ButtonComponent::FingerBegin(const TouchEvent& evt) {
    m_FingerBeginPosition = evt.position;
    return m_ButtonObj && m_ButtonObj->OnButtonDown();
}

void ButtonComponent::FingerMove(const TouchEvent& evt) {
    // With a threshold of 20, a press at (100, 100) that moves to (112, 116) is exactly 20 away
    // and is cancelled. This empties the claims, so OnButtonUp follows the cancel below.
    if (m_CancelThreshold > 0 && glm::distance(m_FingerBeginPosition, evt.position) >= m_CancelThreshold)
        m_TouchHandler.CancelAllTouches();
    // The cancel callback may have destroyed the owner.
    if (!m_ButtonObj || !Owner()) return;
    const auto& claims = m_TouchHandler.m_ClaimedTouches;
    // One finger that slides off doesn't release the button while another claimed finger is still
    // over it.
    if (std::any_of(claims.begin(), claims.end(), [this](const auto& claim) { return IsOver(claim.first); }))
        m_ButtonObj->OnButtonDown();
    else
        m_ButtonObj->OnButtonUp();
}

void ButtonComponent::FingerEnd(const TouchEvent& evt) {
    auto& claims = m_TouchHandler.m_ClaimedTouches;
    // Resting fingers lose their claim here, so they neither hold the button back nor get an end
    // of their own later.
    std::erase_if(claims, [&](const auto& claim) {
        return claim.first != evt.fingerId && engine::Input::HasRested(claim.first);
    });
    for (const auto& [finger, began] : claims)
        if (finger != evt.fingerId && IsOver(finger)) return; // still held
    if (!m_ButtonObj) return;
    // A finger that moved before it was lifted has had a last move delivered, so IsOver refers to
    // the place where it was lifted.
    if (IsOver(evt.fingerId) && !engine::Input::HasRested(evt.fingerId, engine::Input::MAX_TAP_SECONDS))
        m_ButtonObj->OnButtonFire();
    else
        m_ButtonObj->OnButtonCancel();
}

void ButtonComponent::Cancel() {
    // Clearing the claims first gives the owner one cancel in all, where the handler's
    // CancelAllTouches would give one for each finger.
    m_TouchHandler.m_ClaimedTouches.clear();
    if (m_ButtonObj) m_ButtonObj->OnButtonCancel();
}

// The base class would treat a cancel as an end, which could fire the button.
void ButtonComponent::FingerCancel(const TouchEvent&) {
    if (m_ButtonObj) m_ButtonObj->OnButtonCancel();
}

// --- SliderComponent

SliderComponent::SliderComponent(engine::Component& owner)
    : BaseTouchComponent(owner)
    , m_DraggableObj(Require<ITouchable>(
          owner, "The object must implement a DraggableInterface to use a DraggableComponent.")) {
    m_TouchHandler.m_swallowsTouches = true;
}

bool SliderComponent::FingerBegin(const TouchEvent& evt) {
    // The first finger finds the map empty because its own claim is added after this returns.
    return m_TouchHandler.m_ClaimedTouches.empty() && m_DraggableObj && m_DraggableObj->OnTouchBegan(evt);
}

void SliderComponent::FingerMove(const TouchEvent& evt) {
    if (m_DraggableObj) m_DraggableObj->OnTouchMoved(evt);
}

void SliderComponent::FingerEnd(const TouchEvent& evt) {
    if (m_DraggableObj) m_DraggableObj->OnTouchEnded(evt);
}

// --- DraggableComponent

DraggableComponent::DraggableComponent(engine::Component& owner)
    : DraggableComponent(owner, engine::Camera::Main()) {}

DraggableComponent::DraggableComponent(engine::Component& owner, engine::Camera* camera)
    : BaseTouchComponent(owner)
    , m_AssignedCamera(camera)
    , m_DraggableObj(Require<ITouchable>(
          owner, "The object must implement ITouchable to use a DraggableComponent. For: " + TextOf(owner))) {
    m_TouchHandler.m_swallowsTouches = true;
}

// Which of x, y and z follow the finger.
static glm::bvec3 DraggedAxes(DraggableComponent::eDragAxis axis) {
    using enum DraggableComponent::eDragAxis;
    // XZ_AXIS gives (true, false, true): x and z follow the finger and y stays.
    return {axis == X_AXIS || axis == XY_AXIS || axis == XZ_AXIS || axis == ALL_AXIS,
            axis == Y_AXIS || axis == XY_AXIS || axis == YZ_AXIS || axis == ALL_AXIS,
            axis == Z_AXIS || axis == XZ_AXIS || axis == YZ_AXIS || axis == ALL_AXIS};
}

// Uses the depth that the object had when the finger landed, so the finger's pixels map to a plane
// through the object.
engine::Vector3 DraggableComponent::WorldPoint(const TouchEvent& evt) const {
    return m_AssignedCamera->ScreenToWorld({evt.position, screenPoint.z});
}

bool DraggableComponent::FingerBegin(const TouchEvent& evt) {
    if (!m_DraggableObj || !m_AssignedCamera) return false;
    auto& claims = m_TouchHandler.m_ClaimedTouches;
    const bool isHeld = !claims.empty();
    // The owner is asked just for the first finger. A later one needs the holder to have rested,
    // and takes over without a second OnTouchBegan.
    if (isHeld ? !engine::Input::HasRested(claims.begin()->first) : !m_DraggableObj->OnTouchBegan(evt))
        return false;
    if (isHeld) claims.clear(); // the new finger takes the object over
    const engine::SceneObject* owner = Owner();
    if (!owner) return false; // OnTouchBegan has destroyed it
    const engine::Vector3 position = owner->Position();
    screenPoint = m_AssignedCamera->WorldToScreen(position);
    // mix picks the second value where the axis is dragged. With the object at x = 5 and the
    // finger at x = 3 the offset is 2, so a finger at x = 7 puts the object at 9. An axis that
    // isn't dragged stores the position itself.
    offSet = glm::mix(position, position - WorldPoint(evt), DraggedAxes(m_Axis));
    return true;
}

void DraggableComponent::FingerMove(const TouchEvent& evt) {
    engine::SceneObject* owner = Owner();
    if (!owner || !m_DraggableObj || !m_AssignedCamera) return;
    // The position is set before the callback, so the owner can correct it, for example to snap
    // it. The next move starts from the offset again, so corrections don't add up.
    owner->SetPosition(glm::mix(offSet, offSet + WorldPoint(evt), DraggedAxes(m_Axis)));
    m_DraggableObj->OnTouchMoved(evt);
}

void DraggableComponent::FingerEnd(const TouchEvent& evt) {
    if (m_DraggableObj) m_DraggableObj->OnTouchEnded(evt);
}

// --- TappableComponent and BlockingComponent

TappableComponent::TappableComponent(engine::Component& owner)
    : BaseTouchComponent(owner)
    , m_TappableObj(Require<ITappable>(
          owner, "The object must implement a TappableInterface to use a TappableComponent.")) {
    m_TouchHandler.m_swallowsTouches = true;
}

bool TappableComponent::FingerBegin(const TouchEvent& evt) {
    return m_TappableObj && m_TappableObj->OnTapped(evt);
}

BlockingComponent::BlockingComponent(engine::Component& owner)
    : BaseTouchComponent(owner) {
    m_TouchHandler.m_swallowsTouches = true;
    // Without this, a second finger would be refused here and offered to what lies below.
    m_TouchHandler.m_HandleMultipleTouch = true;
}

} // namespace Plumo
