/*
 * Registers a component that, once started, claims fingers through a BlockingComponent on its own
 * object, at a priority exposed as a field.
 */
#include "presentation/touch/touch_blocker.h"

namespace Plumo {

REGISTER_TYPE(TouchBlocker)

void TouchBlocker::Describe(engine::Type<TouchBlocker>& type) {
    type.Inherits<engine::Component>();
    type.Field("m_Priority", &TouchBlocker::m_Priority);
}

void TouchBlocker::OnStart() {
    blockingComponent = std::make_unique<BlockingComponent>(*this);
    blockingComponent->RegisterTouchComponent(m_Priority);
}

} // namespace Plumo
