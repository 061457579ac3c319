/*
 * Turns a text such as "hub:MoreApps.OnClosePressed" into a component and one of its described
 * methods; an empty text leaves the callback unset.
 */
#include "engine/objects/bound_method.h"

namespace engine {

void ReadField(BoundMethod& method, const Value& value, ContentReader& reader) {
    method = {};
    const auto text = ReadAs<std::string>(value, reader);
    if (text.empty()) return;
    // The last dot separates the method: "./Panel.Close" gives "./Panel" and "Close".
    const size_t dot = text.rfind('.');
    if (dot == std::string::npos || dot == 0) reader.Fail("\"object:Type.Method\" is expected, not " + text);
    const std::string name = text.substr(dot + 1);
    Object* found = reader.Find(text.substr(0, dot), [](Object*) { return true; });
    const auto bind = [&](Component* component) {
        method.m_Method = component->GetType().FindMethod(name);
        // Set only together with a method, since a call checks the target but not m_Method.
        if (method.m_Method) method.m_Target = component;
        return method.m_Method != nullptr;
    };
    if (auto* component = dynamic_cast<Component*>(found)) {
        if (!bind(component)) reader.Fail(component->GetType().FullName + " describes no method " + name);
    } else if (auto* object = dynamic_cast<SceneObject*>(found)) {
        for (Component* each : object->Components())
            if (bind(each)) return;
        reader.Fail("no component of " + object->Name() + " describes a method " + name);
    }
}

} // namespace engine
