#pragma once
// A receiver of touches as the touch manager knows it: a priority, a few flags, and the fingers that it has
// claimed. Each touch component owns one and is its delegate.
#include "engine/objects/object.h"
#include "presentation/touch/touch_event.h"

#include <map>
#include <string>
#include <vector>

namespace engine {
class SceneObject;
}

namespace Plumo {

class ITouchHandler {
public:
    virtual ~ITouchHandler() = default;
    virtual bool FingerBegin(const TouchEvent& evt) = 0; // true: the handler claims the finger
    virtual void FingerMove(const TouchEvent& evt) = 0;
    virtual void FingerEnd(const TouchEvent& evt) = 0;
    virtual void FingerCancel(const TouchEvent& evt) = 0;
    virtual engine::SceneObject* Owner() const = 0; // null once the owner is gone
};

class TouchHandler final : public engine::Object {
public:
    // A finger is offered to lower values first.
    enum class Priority {
        Critical,
        Interface1,
        Interface2,
        Interface3,
        Interface4,
        Interface5,
        Interface6,
        High,
        High2,
        Medium,
        Low,
        Low2,
        Lowest
    };
    static constexpr Priority DEFAULT_PRIORITY = Priority::Lowest;
    static constexpr Priority HIGHEST_PRIORITY = Priority::Critical;

    bool m_swallowsTouches = false; // a claimed finger is not offered to what lies below
    bool m_IsEnabled = true;        // a disabled handler refuses new fingers
    engine::Ref<ITouchHandler> m_delegate;
    bool m_HandleMultipleTouch = false; // false: takes a finger only when it is alone on the screen
    // With multiple touches: a new finger first cancels the claimed ones.
    bool m_CancelPreviousTouches = false;
    Priority m_Priority = DEFAULT_PRIORITY;
    // Each finger with the event that began it; may be emptied by the owner.
    std::map<int, TouchEvent> m_ClaimedTouches;

    bool TouchBegan(const TouchEvent& evt);
    void TouchMoved(const TouchEvent& evt);
    void TouchEnded(const TouchEvent& evt);
    void TouchCanceled(const TouchEvent& evt);

    // Cancels every claimed finger except one whose end is being delivered: the owner gets one end for each
    // finger, not two.
    void CancelAllTouches();
    void CancelPreviousTouches(const TouchEvent& current);
    void CancelTouch(int fingerId);

    bool Claims(int fingerId) const { return m_ClaimedTouches.contains(fingerId); }
    std::string ToString() const;

private:
    friend class TouchManager;
    class DeliveryGuard;
    bool IsEnding(int finger) const;
    template <class Condition> void CancelIf(Condition condition);

    std::vector<int> m_EndingFingers; // whose end or cancel is being delivered right now
    uint64_t m_OwnerId = 0;           // while registered
    uint64_t m_Registration = 0;      // grows with each one
};
ENUM_NAMES(TouchHandler::Priority, Critical, Interface1, Interface2, Interface3, Interface4, Interface5,
           Interface6, High, High2, Medium, Low, Low2, Lowest)

} // namespace Plumo
