#pragma once
// Templates (prefabs) are object trees to copy into scenes: Instantiate(*Template::LoadResource("Prefabs/Bath/Drop")).
#include "engine/objects/scene_object.h"

#include <memory>
#include <string>

namespace engine {

class Template {
public:
    static std::shared_ptr<Template> LoadResource(const std::string& path); // null when missing
    ~Template();

    // The original, which gets no callbacks. For reading a component's fields before a copy is made.
    const SceneObject& Original() const { return *m_Root; }
    template <class T> const T* Find() const { return m_Root->FindInChildren<T>(true); }

private:
    friend class ContentFile;
    SceneObject* m_Root = nullptr;
};

// Copies a template or a live object with all its children. References between copied objects lead to the copies. "(Clone)" is
// appended to the name. OnCreate has run when this returns. The local transform stays the same below any parent.
SceneObject& Instantiate(const Template& original, SceneObject* parent = nullptr);
SceneObject& Instantiate(const SceneObject& original, SceneObject* parent = nullptr);
// The position is in the world.
SceneObject& Instantiate(const Template& original, Vector3 position, SceneObject* parent = nullptr);
template <class T> T* Instantiate(const Template& original, SceneObject* parent = nullptr) {
    return Instantiate(original, parent).FindInChildren<T>(true);
}

} // namespace engine
