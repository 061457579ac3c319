#pragma once
#include "engine/objects/scene_object.h"

namespace Plumo {

// Every component of a kind on an object and below it, inactive ones too, without making a list of them: slots of a
// carousel change what they show while it moves.
template <class T, class Call> void ForEachInChildren(const engine::SceneObject& object, const Call& call) {
    for (engine::Component* component : object.Components())
        if (T* found = dynamic_cast<T*>(component)) call(*found);
    for (const engine::SceneObject* child : object.Children()) ForEachInChildren<T>(*child, call);
}

} // namespace Plumo
