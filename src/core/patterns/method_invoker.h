#pragma once
#include "engine/objects/value.h"

#include <string_view>

namespace engine {
class Component;
}

namespace Plumo::MethodInvoker {

// Calls every described method whose name contains the text, the class's own before its bases'.
void CallMethodWithNameContaining(engine::Component& instance, std::string_view methodName,
                                  const engine::Value& parameter = {});

} // namespace Plumo::MethodInvoker
