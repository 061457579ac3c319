#pragma once
// Put on an object with a collider: it keeps touches from everything below it that has a lower priority.
#include "engine/objects/component.h"
#include "presentation/touch/touch_components.h"

#include <memory>

namespace Plumo {

class TouchBlocker : public engine::Component {
public:
    static void Describe(engine::Type<TouchBlocker>& type);
    void OnStart() override;

private:
    std::unique_ptr<BlockingComponent> blockingComponent;
    TouchHandler::Priority m_Priority = TouchHandler::Priority::Interface6;
};

} // namespace Plumo
