#pragma once
// A callback that a content file sets: a method of some component, by name. So a button needs no code to call it. The method
// must be registered in the component's Describe.
//
//     "m_Click": "hub:MoreApps.OnClosePressed"        of the component MoreApps on the object with the id "hub"
//     "m_Click": "./Panel.Close"                      of the first component there that describes such a method
//
// When button and component are copied together, the copied button calls the copied component.
#include "engine/objects/component.h"

namespace engine {

class BoundMethod {
public:
    static void Describe(Type<BoundMethod>& type) { type.Field("Target", &BoundMethod::m_Target); }

    explicit operator bool() const { return bool(m_Target); }
    // Does nothing when it is not set or its component is gone.
    void operator()(const Value& argument = {}) const {
        if (Component* target = m_Target.Get())
            m_Method->Call(*m_Method, m_Method->Owner->Cast(target), argument);
    }

private:
    friend void ReadField(BoundMethod& method, const Value& value, ContentReader& reader);
    Ref<Component> m_Target;
    const MethodInfo* m_Method = nullptr;
};
void ReadField(BoundMethod& method, const Value& value, ContentReader& reader);

} // namespace engine
