#pragma once
// Templates are trees of objects that are copied into scenes: Instantiate(*Template::LoadResource("Prefabs/Bath/Drop")).
#include "engine/objects/scene_object.h"

#include <memory>
#include <string>

namespace engine {

class Template {
public:
    static std::shared_ptr<Template> LoadResource(const std::string& path); // null when missing
    ~Template();

    // The original, which never runs: to read a component's fields before a copy is made.
    const SceneObject& Original() const { return *m_Root; }
    template <class T> const T* Find() const { return m_Root->FindInChildren<T>(true); }

private:
    friend class ContentFile;
    SceneObject* m_Root = nullptr;
};

// Copies a template or a live object with everything below it; references inside lead to the copy; "(Clone)" is appended
// to the name. OnCreate has run when this returns. Below a parent the copy keeps its local place.
SceneObject& Instantiate(const Template& original, SceneObject* parent = nullptr);
SceneObject& Instantiate(const SceneObject& original, SceneObject* parent = nullptr);
// The position is in the world.
SceneObject& Instantiate(const Template& original, Vector3 position, SceneObject* parent = nullptr);
template <class T> T* Instantiate(const Template& original, SceneObject* parent = nullptr) {
    return Instantiate(original, parent).FindInChildren<T>(true);
}

} // namespace engine
