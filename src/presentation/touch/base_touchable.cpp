/*
 * Registers the widget base and names the two flags and two keys that data can set; m_State and
 * isTouchLocked are not among them.
 */
#include "presentation/touch/base_touchable.h"

namespace Plumo {

REGISTER_TYPE(BaseTouchable)

void BaseTouchable::Describe(engine::Type<BaseTouchable>& type) {
    type.Inherits<Subject>();
    type.Field("m_IsActive", &BaseTouchable::m_IsActive);
    type.Field("m_activeStateOverride", &BaseTouchable::m_activeStateOverride);
    type.Field("m_objKey", &BaseTouchable::m_objKey);
    type.Field("m_groupKey", &BaseTouchable::m_groupKey);
}

} // namespace Plumo
