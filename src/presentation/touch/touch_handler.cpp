/*
 * Decides whether a component may be offered a finger, passes events on to it, and cancels claimed
 * fingers on request. The touch manager calls the Touch methods and records the claims; owners and
 * the manager may both ask for cancels, even from inside a callback. The list of ending fingers
 * therefore keeps a nested cancel from ending the same finger twice.
 */
#include "presentation/touch/touch_handler.h"

#include "core/texts/text.h"
#include "engine/host/input.h"
#include "engine/objects/scene_object.h"

#include <algorithm>

namespace Plumo {

// Alone on the screen, or taking the place of a finger that leaves in this very frame.
static bool IsOnlyFinger() {
    const auto fingers = engine::Input::Fingers();
    // Three or more fingers fail at once; two pass only as a pair of one that begins and one that
    // leaves.
    if (fingers.size() != 2) return fingers.size() < 2;
    const auto begins = [](const engine::Finger& finger) {
        return finger.Phase == engine::eFingerPhase::BEGAN;
    };
    const auto leaves = [](const engine::Finger& finger) {
        return finger.Phase == engine::eFingerPhase::ENDED || finger.Phase == engine::eFingerPhase::CANCELED;
    };
    return (begins(fingers[0]) && leaves(fingers[1])) || (leaves(fingers[0]) && begins(fingers[1]));
}

bool TouchHandler::TouchBegan(const TouchEvent& evt) {
    if (!m_IsEnabled || !m_delegate) return false;
    if (!m_HandleMultipleTouch && !IsOnlyFinger()) return false;
    // Earlier fingers are cancelled before the new one is offered, and stay cancelled even if the
    // delegate then refuses it.
    if (m_HandleMultipleTouch && m_CancelPreviousTouches) CancelPreviousTouches(evt);
    return m_delegate->FingerBegin(evt);
}

void TouchHandler::TouchMoved(const TouchEvent& evt) {
    if (m_delegate) m_delegate->FingerMove(evt);
}

// Marks a finger while its end is being delivered, so that it gets no second end, whatever the owner does in
// that callback.
class TouchHandler::DeliveryGuard {
public:
    // Guards nest when an end callback cancels other fingers, so the last entry is the guard's own
    // when it is destroyed, also after an exception.
    DeliveryGuard(TouchHandler& handler, int finger)
        : m_Fingers(handler.m_EndingFingers) {
        m_Fingers.push_back(finger);
    }
    ~DeliveryGuard() { m_Fingers.pop_back(); }

private:
    std::vector<int>& m_Fingers;
};

void TouchHandler::TouchEnded(const TouchEvent& evt) {
    const DeliveryGuard guard(*this, evt.fingerId);
    if (m_delegate) m_delegate->FingerEnd(evt);
}

void TouchHandler::TouchCanceled(const TouchEvent& evt) {
    const DeliveryGuard guard(*this, evt.fingerId);
    if (m_delegate) m_delegate->FingerCancel(evt);
}

bool TouchHandler::IsEnding(int finger) const {
    return std::find(m_EndingFingers.begin(), m_EndingFingers.end(), finger) != m_EndingFingers.end();
}

// Collects the fingers first, because callbacks may change the map. Their claims are erased after
// the callbacks, so Claims is still true inside them unless the owner has cleared the map.
template <class Condition> void TouchHandler::CancelIf(Condition condition) {
    std::vector<int> fingers;
    for (const auto& [finger, began] : m_ClaimedTouches)
        if (!IsEnding(finger) && condition(finger)) fingers.push_back(finger);
    for (const int finger : fingers) {
        const auto claim = m_ClaimedTouches.find(finger);
        if (claim == m_ClaimedTouches.end()) continue; // an earlier callback has released it
        // A copy, since the callback may erase the claim. It carries the position where the finger
        // began, not its latest one.
        TouchEvent evt = claim->second;
        evt.phase = TouchPhase::Canceled;
        TouchCanceled(evt);
    }
    for (const int finger : fingers) m_ClaimedTouches.erase(finger);
}

void TouchHandler::CancelAllTouches() {
    CancelIf([](int) { return true; });
}

void TouchHandler::CancelPreviousTouches(const TouchEvent& current) {
    CancelIf([&](int finger) { return finger != current.fingerId; });
}

void TouchHandler::CancelTouch(int fingerId) {
    CancelIf([&](int finger) { return finger == fingerId; });
}

std::string TouchHandler::ToString() const {
    const engine::SceneObject* owner = m_delegate ? m_delegate->Owner() : nullptr;
    return "[TouchHandler: priority=" + std::string(engine::NameOf(m_Priority)) +
           ", owner=" + (owner ? owner->Name() : "NULL") +
           ", depth=" + (owner ? GeneralText(owner->Position().z) : "NaN") + "]";
}

} // namespace Plumo
