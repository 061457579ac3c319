#pragma once
// Common base of the game's touchable widgets: observed by others, switched on and off, known by keys.
#include "core/patterns/observer.h"

namespace Plumo {

class BaseTouchable : public Subject {
public:
    enum class BaseTouchableState { isActive, isDeactive };

    static void Describe(engine::Type<BaseTouchable>& type);

    // Whether the widget reacts. While the override is on, SetActive changes nothing.
    bool IsActive() const { return m_IsActive; }
    void SetActive(bool active) {
        if (!m_activeStateOverride) m_IsActive = active;
    }
    bool IsActiveStateOverride() const { return m_activeStateOverride; }
    void SetActiveStateOverride(bool on) { m_activeStateOverride = on; }

    int GetObjKey() const { return m_objKey; }
    void SetObjKey(int key) { m_objKey = key; }
    int GetGroupKey() const { return m_groupKey; }
    void SetGroupKey(int key) { m_groupKey = key; }

    bool IsTouchLocked() const { return isTouchLocked; }
    void SetIsTouchLocked(bool locked) { isTouchLocked = locked; }

protected:
    bool m_IsActive = true;
    bool m_activeStateOverride = false;
    int m_objKey = -1;
    int m_groupKey = -1;
    BaseTouchableState m_State = BaseTouchableState::isActive;
    bool isTouchLocked = false;
};

} // namespace Plumo
