#pragma once
#include "engine/objects/value.h"

#include <string_view>

namespace engine {
class Component;
}

namespace Plumo::MethodInvoker {

// Calls every reflected method whose name contains that text: first the class's own, then those of its bases.
void CallMethodWithNameContaining(engine::Component& instance, std::string_view methodName,
                                  const engine::Value& parameter = {});

} // namespace Plumo::MethodInvoker
