#pragma once
// Reads content files: scenes, templates and settings assets.
//
//     { "objects": [
//       { "name": "Door 2", "id": "door2", "template": "Prefabs/Teddy/Door",
//         "set": { "TappableDoor.m_DoorId": 2, "toy/AppearAnimation.m_IsTeddy": true, "toy/Object.active": false } },
//       { "name": "Game", "position": [0, 0, 5], "components": [
//         { "type": "TeddyGameState", "m_Systems": ["door2"], "m_SubjectsList": ["door2:TappableDoor", "door2/toy"] } ] } ] }
//
// An object has name, id, active, layer, position, rotation, scale, template, set, components and children; a component
// has type, enabled and its fields. Any other key is the short form of a component, named in its type's Describe:
//
//     { "name": "Duck", "sprite": "Bath/Duck" },                                        its main field
//     { "name": "Fence", "sprite": { "sprite": "Sheep/Fence", "m_Color": "#dcd8f0" } }  with others
//
// On a copy of a template, the short form changes the component that is already there. Children are on their parent's layer,
// unless they name another. A reference field names an object by its id, by a path below an id ("door2/toy"), or relative to
// the object that the field belongs to ("." and "./toy"); ":Type" picks a component of it. A template file is one such object;
// a settings asset is { "type": ..., fields }.
//
// Everything is built and checked before anything runs: a faulty file throws ContentError, with file, object path and
// field, and leaves nothing behind.
#include "engine/objects/asset.h"
#include "engine/objects/scenes.h"
#include "engine/objects/value.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Reads a JSON text of a content file; comments and trailing commas are allowed. Throws ContentError with `file` and line.
Value ParseContent(const std::string& text, const std::string& file);

// Reads plain data without references to objects, such as clips and materials. `location` is the prefix of its error messages.
class DataReader final : public ContentReader {
public:
    explicit DataReader(std::string location)
        : m_Location(std::move(location)) {}
    Object* Find(const std::string& reference, bool (*accepts)(Object*)) override;
    Object* FindAsset(const std::string& path) override;

private:
    std::string Location() const override;
    std::string m_Location;
};

class ContentFile final : public ContentReader {
public:
    static std::vector<SceneObject*> ReadScene(const std::string& name); // built, not yet in the scene
    static std::shared_ptr<Template> ReadTemplate(const std::string& file);
    // Calls `made` with the new asset before its fields are read, so that assets may refer to each other.
    static std::shared_ptr<Asset> ReadAsset(const std::string& file, const std::string& name,
                                            const std::function<void(std::shared_ptr<Asset>)>& made);
    static std::shared_ptr<Asset> NewAsset(const TypeInfo& type, std::string name);
    static void StartAsset(Asset& asset);

    Object* Find(const std::string& reference, bool (*accepts)(Object*)) override;
    Object* FindAsset(const std::string& path) override;

private:
    explicit ContentFile(std::string file)
        : m_File(std::move(file)) {}
    ~ContentFile() override;
    std::string Location() const override;

    SceneObject* Build(const Value& description, SceneObject* parent);
    // Components that Type::Requires added. When the file describes one of them later, no second one is added.
    using Required = std::vector<Component*>;
    Component* AddComponent(SceneObject& object, const TypeInfo& type, Required& added);
    void AddRequired(SceneObject& object, const TypeInfo& type, Required& added);
    void BuildComponents(SceneObject& object, const Value& components, Required& added);
    bool BuildByKey(SceneObject& object, const std::string& key, const Value& value, Required& added);
    void ReadObjectField(SceneObject& object, std::string_view field, const Value& value);
    void ReadComponents();
    void ReadOverrides(SceneObject& object, const Table& overrides);
    const TypeInfo& FindType(std::string_view name);

    struct Pending {
        SceneObject* Object;
        Component* Target; // null: the object's "set"
        Value Fields;
    };

    std::string m_File;
    std::map<std::string, SceneObject*, std::less<>> m_Ids;
    std::vector<Pending> m_Pending;
    std::vector<SceneObject*> m_Roots;
    SceneObject* m_Current = nullptr; // the object whose fields are being read
};

} // namespace engine
