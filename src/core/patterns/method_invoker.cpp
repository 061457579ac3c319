/*
 * Searches the type information of a component, from its own class up through the bases, and calls
 * the methods whose names contain a text. An empty text matches every name.
 */
#include "core/patterns/method_invoker.h"

#include "engine/objects/component.h"

namespace Plumo {

void MethodInvoker::CallMethodWithNameContaining(engine::Component& instance, std::string_view methodName,
                                                 const engine::Value& parameter) {
    // A called method may destroy the component. The reference is then null, and the remaining
    // methods are skipped.
    const engine::Ref<engine::Component> alive(&instance);
    for (const engine::TypeInfo* type = &instance.GetType(); type; type = type->Base)
        for (const engine::MethodInfo& method : type->Methods)
            if (alive && method.Name.find(methodName) != std::string_view::npos)
                method.Call(method, type->Cast(&instance), parameter);
}

} // namespace Plumo
