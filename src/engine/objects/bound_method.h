#pragma once
// A described method of some component, named in a content file: what a button does, without code between the two.
//
//     "m_Click": "hub:MoreApps.OnClosePressed"        of the component MoreApps on the object with the id "hub"
//     "m_Click": "./Panel.Close"                      of the first component there that describes such a method
//
// A copy's method belongs to the copy, when what it names was copied too.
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
