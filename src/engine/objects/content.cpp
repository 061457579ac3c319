/*
 * Turns JSON text into a tree of values, and that tree into scene objects, templates and settings
 * assets. The work on a scene or template has two passes over one shared reader state. The first
 * creates the whole object tree with its components, collects ids and queues the component fields
 * and template changes; the second works through that queue, when any id in the file can already
 * be resolved. The reader owns the root objects until a finished file hands them over, so an
 * exception on the way deletes them. Along the way it tracks the current object and field path,
 * which serve error messages and relative references alike.
 */
#include "engine/objects/content.h"

#include "engine/objects/lifecycle.h"
#include "engine/objects/log.h"
#include "engine/objects/numbers.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"

#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <algorithm>

namespace engine {

// --- JSON to Value

namespace {

// Receives the reader's events and keeps the containers that are still open on a stack. A finished
// value goes into the innermost open container, or becomes Result when none is open. A handler
// that returns false ends the parse, which ParseContent turns into a ContentError.
class ValueBuilder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, ValueBuilder> {
public:
    Value Result;

    bool Null() { return Put(Value()); }
    bool Bool(bool value) { return Put(value); }
    // Numbers are parsed here, because the JSON reader gets some zeros wrong, such as 0e40.
    bool RawNumber(const char* text, rapidjson::SizeType length, bool) {
        // The integer reading comes first, so a number that fits int64_t keeps all its digits; a
        // double is exact only up to 2^53.
        int64_t whole = 0;
        double number = 0;
        if (ReadNumber({text, length}, whole)) return Put(whole);
        return ReadNumber({text, length}, number) && Put(number);
    }
    bool String(const char* text, rapidjson::SizeType length, bool) {
        return Put(std::string_view(text, length));
    }
    bool Key(const char* text, rapidjson::SizeType length, bool) {
        m_Keys.back().assign(text, length);
        return true;
    }
    bool StartObject() { return Open(Table()); }
    bool EndObject(rapidjson::SizeType) { return Close(); }
    bool StartArray() { return Open(List()); }
    bool EndArray(rapidjson::SizeType) { return Close(); }

private:
    static constexpr size_t MAX_DEPTH = 512; // values are destroyed recursively, on the stack

    // The key slot is pushed for lists too, where it stays unused, so that both stacks have the
    // same height. With 512 containers open, the next one is refused and the parse fails.
    bool Open(Value container) {
        if (m_Open.size() >= MAX_DEPTH) return false;
        m_Open.push_back(std::move(container));
        m_Keys.emplace_back();
        return true;
    }
    // Both stacks are popped before Put, so the closed container lands in its parent under the
    // parent's pending key. In {"a": [1]}, Key stores "a" in the table's slot, the list opens with
    // a slot of its own and takes 1, and closing it uncovers "a" again for the Append.
    bool Close() {
        Value closed = std::move(m_Open.back());
        m_Open.pop_back();
        m_Keys.pop_back();
        return Put(std::move(closed));
    }
    bool Put(Value value) {
        if (m_Open.empty())
            Result = std::move(value);
        else if (m_Open.back().IsList())
            m_Open.back().EditItems().push_back(std::move(value));
        else
            m_Open.back().EditMembers().Append(std::move(m_Keys.back()), std::move(value));
        return true;
    }

    std::vector<Value> m_Open;
    // One slot for each entry of m_Open: the key read last in that table, moved out when its value
    // arrives.
    std::vector<std::string> m_Keys;
};

} // namespace

Value ParseContent(const std::string& text, const std::string& file) {
    // The iterative parser keeps its state on the heap, so deep nesting can't exhaust the call
    // stack while reading. Numbers as strings is what makes the reader call RawNumber.
    constexpr unsigned FLAGS = rapidjson::kParseCommentsFlag | rapidjson::kParseTrailingCommasFlag |
                               rapidjson::kParseIterativeFlag | rapidjson::kParseNumbersAsStringsFlag;
    rapidjson::StringStream stream(text.c_str());
    rapidjson::Reader reader;
    ValueBuilder builder;
    const auto result = reader.Parse<FLAGS>(stream, builder);
    if (!result) {
        // The line is one more than the newlines before the error: with two of them in front, the
        // message begins "file:3:". The offset is capped at the text's size to keep the iterator
        // in range.
        const auto end = text.begin() + ptrdiff_t(std::min(result.Offset(), text.size()));
        throw ContentError(file + ":" + std::to_string(1 + std::count(text.begin(), end, '\n')) + ": " +
                           rapidjson::GetParseError_En(result.Code()));
    }
    // A member of a local isn't moved implicitly on return; without the move the whole tree would
    // be copied.
    return std::move(builder.Result);
}

static Value ReadDocument(const std::string& file) {
    const auto text = Resources::ReadFile(file);
    if (!text) throw ContentError(file + ": can't be read");
    return ParseContent(*text, file);
}

// --- Messages

void ContentReader::Fail(const std::string& message) const {
    throw ContentError(Location() + ": " + message);
}
void ContentReader::Warn(const std::string& message) const { Log::Warning(Location() + ": " + message); }

std::string DataReader::Location() const {
    std::string location = m_Location;
    for (const std::string& name : FieldPath) location += ": " + name;
    return location;
}
Object* DataReader::Find(const std::string& reference, bool (*)(Object*)) {
    Fail("\"" + reference + "\" can't be referred to from here");
}
Object* DataReader::FindAsset(const std::string& path) { return Resources::LoadAsset(path); }

std::string ContentFile::Location() const {
    // Gives, for example, "scenes/a.json: Room/Door: Lamp.color": the names from the root down to
    // m_Current, then the field path. Without a current object, that part is left out.
    std::string location = m_File;
    std::string path;
    for (const SceneObject* object = m_Current; object; object = object->Parent())
        path = object->Name() + (path.empty() ? "" : "/") + path;
    // Comparing addresses, not texts, finds the first element, even when a later field has the
    // same name.
    if (!path.empty()) location += ": " + path;
    for (const std::string& name : FieldPath) location += (&name == &FieldPath.front() ? ": " : ".") + name;
    return location;
}

// --- Objects

const TypeInfo& ContentFile::FindType(std::string_view name) {
    const TypeInfo* type = TypeInfo::Find(name);
    if (!type) Fail("unknown type \"" + std::string(name) + "\"");
    return *type;
}

void ContentFile::ReadObjectField(SceneObject& object, std::string_view field, const Value& value) {
    // Popped again only on success. When a read fails, the entry must still be there as the
    // message is composed.
    FieldPath.emplace_back(field);
    if (field == "name") {
        object.SetName(ReadAs<std::string>(value, *this));
    } else if (field == "active") {
        Lifecycle::SetActiveRaw(object, ReadAs<bool>(value, *this));
    } else if (field == "layer") {
        const auto name = ReadAs<std::string>(value, *this);
        const int layer = Layers::Index(name);
        if (layer < 0) Fail("unknown layer \"" + name + "\"");
        object.SetLayer(layer, true);
    } else if (field == "position") {
        object.SetLocalPosition(ReadAs<Vector3>(value, *this));
    } else if (field == "rotation") { // a number rotates about z
        object.SetLocalAngles(value.IsNumber() ? Vector3(0, 0, value.Number())
                                               : ReadAs<Vector3>(value, *this));
    } else if (field == "scale") { // a number scales all axes
        Vector3 scale = value.IsNumber() ? Vector3(value.Number()) : ReadAs<Vector3>(value, *this);
        // Two numbers leave z unchanged in size: [2, 3] scales by (2, 3, 1).
        if (value.IsList() && value.Items().size() == 2) scale.z = 1;
        object.SetLocalScale(scale);
    } else {
        Fail("an object has no such field");
    }
    FieldPath.pop_back();
}

// Creates one object with its components and, recursively, its children. Of the fields, only the
// object's own are read here; component fields and "set" are queued for ReadComponents. Until the
// object has its name, errors are reported at the parent. Each call sets m_Current anew, since
// building a child leaves it pointing further down.
SceneObject* ContentFile::Build(const Value& description, SceneObject* parent) {
    m_Current = parent;
    if (!description.IsTable()) Fail("an object is described by a table");
    const Table& members = description.Members();
    SceneObject* object = nullptr;
    if (const Value* path = members.Find("template")) {
        const std::string name = path->IsText() ? path->Text() : std::string();
        const auto original = Template::LoadResource(name);
        if (!original) Fail("missing template \"" + name + "\"");
        object = Lifecycle::CopyTree(original->Original());
    } else {
        object = Lifecycle::NewObject("Object");
    }
    if (parent)
        Lifecycle::AttachRaw(*object, *parent);
    else
        m_Roots.push_back(object); // owned from here on, whatever fails later
    // Done before the keys are read, so that a "layer" of the object's own wins. Under a parent on
    // the default layer, a copy keeps the layers of its template.
    if (parent && parent->Layer() != Layers::DEFAULT) object->SetLayer(parent->Layer(), true);
    if (const Value* name = members.Find("name")) ReadObjectField(*object, "name", *name);
    m_Current = object;

    // Put off until all other keys are read: children take over the parent's layer, which may be
    // written after them in the file.
    const Value* children = nullptr;
    Required added;
    for (const auto& [key, value] : members) {
        if (key == "name" || key == "template" || key == "comment") continue;
        if (key == "components") {
            BuildComponents(*object, value, added);
        } else if (key == "children") {
            children = &value;
        } else if (key == "id") {
            // Ids are unique within one ContentFile. A template is read by another one, so its ids
            // neither clash with those of the scene nor can be used there.
            if (!value.IsText() || !m_Ids.emplace(value.Text(), object).second)
                Fail("id is no text, or used twice");
        } else if (key == "set") {
            if (!value.IsTable()) Fail("\"set\" is a table of changes");
            m_Pending.push_back({object, nullptr, value});
        } else if (!BuildByKey(*object, key, value, added)) {
            ReadObjectField(*object, key, value);
        }
    }
    if (children) {
        if (!children->IsList()) Fail("\"children\" is a list");
        for (const Value& child : children->Items()) Build(child, object);
    }
    return object;
}

// Adds what the type and its bases require and the object lacks, depth first: if A requires B and
// B requires C, the components end up in the order C, B, A. A required type that can't be created,
// such as an interface, must already be met by a component on the object.
void ContentFile::AddRequired(SceneObject& object, const TypeInfo& type, Required& added) {
    for (const TypeInfo* level = &type; level; level = level->Base)
        for (const auto& required : level->RequiredTypes) {
            const TypeInfo& wanted = required();
            if (object.FindComponent(wanted)) continue;
            AddRequired(object, wanted, added);
            if (!wanted.Create) Fail(type.FullName + " needs a " + wanted.FullName + " beside it");
            added.push_back(&Lifecycle::AddRaw(object, wanted));
        }
}

// Takes over a component that was added only as a requirement, if it has exactly this type. Say A
// requires B and the file lists A, B, B: A brings a B along, the first B entry claims it and
// removes it from `added`, and the second B entry adds another one.
Component* ContentFile::AddComponent(SceneObject& object, const TypeInfo& type, Required& added) {
    if (!type.IsComponent || !type.Create)
        Fail("\"" + std::string(type.Name) + "\" is no component that can be added");
    AddRequired(object, type, added);
    const auto waiting = std::find_if(
        added.begin(), added.end(), [&](const Component* required) { return &required->GetType() == &type; });
    if (waiting == added.end()) return &Lifecycle::AddRaw(object, type);
    Component* component = *waiting;
    added.erase(waiting);
    return component;
}

void ContentFile::BuildComponents(SceneObject& object, const Value& components, Required& added) {
    if (!components.IsList()) Fail("\"components\" is a list");
    for (const Value& description : components.Items()) {
        const std::string* name = description["type"].IsText() ? &description["type"].Text() : nullptr;
        if (!name) Fail("a component needs its \"type\"");
        m_Pending.push_back({&object, AddComponent(object, FindType(*name), added), description});
    }
}

// Returns false when no component type has this key; Build then tries it as a field of the object.
bool ContentFile::BuildByKey(SceneObject& object, const std::string& key, const Value& value,
                             Required& added) {
    const TypeInfo* type = TypeInfo::FindByKey(key);
    if (!type) return false;
    Component* component = object.FindComponent(*type);
    if (!component) component = AddComponent(object, *type, added);
    // A value that is no table becomes the field named like the key: "sprite": "Bath/Duck" is
    // queued as { "sprite": "Bath/Duck" }. A main field whose own value is a table therefore needs
    // the long form.
    Value fields = value;
    if (!value.IsTable()) {
        fields = Table();
        fields.EditMembers().Append(key, value);
    }
    m_Pending.push_back({&object, component, std::move(fields)});
    return true;
}

// --- Fields, once every object and component is there

void ContentReader::ReadRecord(const TypeInfo& type, void* record, const Value& value) {
    if (!value.IsTable()) Fail("a table of fields is expected");
    for (const auto& [key, item] : value.Members()) {
        FieldPath.push_back(key);
        const FieldInfo* field = type.FindField(key);
        if (!field) Fail("unknown field");
        field->Read(record, item, *this);
        FieldPath.pop_back();
    }
    // Runs after the last field, so it sees the record complete.
    if (type.AfterRead) type.AfterRead(record);
}

// Shared by components and settings assets. The skipped keys are no fields: "type" has chosen the
// class already, and ReadComponents handles "enabled".
static void ReadFields(ContentReader& reader, Object& object, const TypeInfo& type, const Value& fields) {
    for (const auto& [key, value] : fields.Members()) {
        if (key == "type" || key == "enabled" || key == "comment") continue;
        reader.FieldPath.push_back(key);
        const FieldInfo* field = type.FindField(key);
        if (!field) reader.Fail("unknown field of " + type.FullName);
        // The field may be declared in a base class, whose part of the object can lie at another
        // address; hence the cast to the field's owner.
        field->Read(field->Owner->Cast(&object), value, reader);
        reader.FieldPath.pop_back();
    }
    if (type.AfterRead) type.AfterRead(type.Cast(&object));
}

void ContentFile::ReadOverrides(SceneObject& object, const Table& overrides) {
    for (const auto& [key, value] : overrides) { // "toy/AppearAnimation.m_IsTeddy"
        // Set back for each change, because the one before may have moved it to a target further
        // down, and paths start at this object.
        m_Current = &object;
        FieldPath.assign(1, key);
        const size_t dot = key.rfind('.');
        // The slash is searched backwards from the last dot. "toy/AppearAnimation.m_IsTeddy"
        // splits into path "toy", type "AppearAnimation" and field "m_IsTeddy"; without a slash
        // the change is for the object itself.
        const size_t slash = key.rfind('/', dot);
        if (dot == std::string::npos) Fail("a change names PATH/Type.field");
        SceneObject* target =
            slash == std::string::npos ? &object : object.Child(std::string_view(key).substr(0, slash));
        if (!target) Fail("no such object below this one");
        const size_t begin = slash == std::string::npos ? 0 : slash + 1;
        const std::string typeName = key.substr(begin, dot - begin), fieldName = key.substr(dot + 1);
        // From here on, "." in a reference means the target, and errors name it.
        m_Current = target;
        if (typeName == "Object") {
            FieldPath.clear();
            ReadObjectField(*target, fieldName, value);
            continue;
        }
        const TypeInfo& type = FindType(typeName);
        Component* component = target->FindComponent(type);
        if (!component) Fail("the object has no such component");
        if (fieldName == "enabled") {
            Lifecycle::SetEnabledRaw(*component, ReadAs<bool>(value, *this));
            continue;
        }
        // Looks in the component's actual type, so a change may name a base type and still reach a
        // field of the derived one.
        const FieldInfo* field = component->GetType().FindField(fieldName);
        if (!field) Fail("unknown field");
        field->Read(field->Owner->Cast(component), value, *this);
    }
    FieldPath.clear();
}

// Needs all objects of the file built, since a field may refer to an object described further
// down. The queue has the order of the file, so of two entries that write the same field, the
// later one wins.
void ContentFile::ReadComponents() {
    for (const Pending& pending : m_Pending) {
        m_Current = pending.Object;
        FieldPath.clear();
        if (!pending.Target) {
            ReadOverrides(*pending.Object, pending.Fields.Members());
            continue;
        }
        const TypeInfo& type = pending.Target->GetType();
        FieldPath.assign(1, std::string(type.Name));
        if (const Value* enabled = pending.Fields.Members().Find("enabled"))
            Lifecycle::SetEnabledRaw(*pending.Target, ReadAs<bool>(*enabled, *this));
        ReadFields(*this, *pending.Target, type, pending.Fields);
    }
    m_Current = nullptr;
    FieldPath.clear();
}

// Two children of one name make a path below them ambiguous.
static SceneObject* FindOnly(SceneObject& object, std::string_view path, bool& isAmbiguous) {
    // Follows the path one name at a time through direct children. The search goes on after a
    // match to notice a second one; the flag is only ever set, so an ambiguity at any level
    // reaches the caller.
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    SceneObject* found = nullptr;
    for (SceneObject* child : object.Children()) {
        if (child->Name() != name) continue;
        isAmbiguous |= found != nullptr;
        found = child;
    }
    return found && slash != std::string_view::npos ? FindOnly(*found, path.substr(slash + 1), isAmbiguous)
                                                    : found;
}

// Splits "door2/toy:Sprite" into id "door2", path "toy" and type "Sprite". `accepts` tells whether
// the field can hold a candidate: without a type, the object itself is tried first, then its
// components in list order; with a type, only components that are of it.
Object* ContentFile::Find(const std::string& reference, bool (*accepts)(Object*)) {
    std::string_view path = reference;
    const TypeInfo* type = nullptr;
    if (const size_t colon = path.rfind(':'); colon != std::string_view::npos) {
        type = &FindType(path.substr(colon + 1));
        path = path.substr(0, colon);
    }
    const size_t slash = path.find('/');
    const std::string_view id = path.substr(0, slash);
    const auto known = m_Ids.find(id);
    // While a settings asset is read, there are neither ids nor a current object, so a reference
    // to an object always fails.
    SceneObject* object = id == "." ? m_Current : known == m_Ids.end() ? nullptr : known->second;
    bool isAmbiguous = false;
    if (object && slash != std::string_view::npos)
        object = FindOnly(*object, path.substr(slash + 1), isAmbiguous);
    if (isAmbiguous) Fail("\"" + reference + "\" fits more than one object");
    if (!object) Fail("\"" + reference + "\" leads nowhere");
    if (!type && accepts(object)) return object;
    for (Component* component : object->Components())
        if ((!type || component->GetType().IsA(*type)) && accepts(component)) return component;
    Fail("\"" + reference + "\" has no component that fits here");
}

// A missing asset is only a warning and yields null, unlike a reference that leads nowhere.
Object* ContentFile::FindAsset(const std::string& path) {
    Asset* asset = Resources::LoadAsset(path);
    if (!asset) Warn("missing settings asset \"" + path + "\"");
    return asset;
}

// --- Files

ContentFile::~ContentFile() {
    for (SceneObject* root : m_Roots) Lifecycle::DeleteTree(root); // left over from a faulty file
}

std::vector<SceneObject*> ContentFile::ReadScene(const std::string& name) {
    const std::string path = "scenes/" + name + ".json";
    const std::string found = Resources::FindFile(path);
    if (found.empty()) throw ContentError(path + ": there is no such scene");
    ContentFile file(path);
    const Value document = ReadDocument(found);
    const Value& objects = document["objects"];
    if (!objects.IsList()) file.Fail("a scene is { \"objects\": [...] }");
    for (const Value& object : objects.Items()) file.Build(object, nullptr);
    file.ReadComponents();
    // Empties m_Roots before the destructor of `file` runs, which would otherwise delete the
    // objects being returned.
    return std::exchange(file.m_Roots, {});
}

std::shared_ptr<Template> ContentFile::ReadTemplate(const std::string& path) {
    ContentFile file(path);
    const Value document = ReadDocument(path);
    file.Build(document, nullptr);
    file.ReadComponents();
    // Allocated while the file still owns the root, so that an exception here leaks nothing.
    // Building with no parent has put exactly one object into m_Roots.
    auto made = std::make_shared<Template>();
    made->m_Root = file.m_Roots.front();
    file.m_Roots.clear();
    return made;
}

std::shared_ptr<Template> Template::LoadResource(const std::string& path) {
    return Resources::Cached<Template>(path, [&]() -> std::shared_ptr<Template> {
        // An unknown path gives null, not an exception; Build reports it with the place where the
        // template was named.
        const std::string file = Resources::FindResource(path, {".json"});
        return file.empty() ? nullptr : ContentFile::ReadTemplate(file);
    });
}

std::shared_ptr<Asset> ContentFile::NewAsset(const TypeInfo& type, std::string name) {
    // Must come before the cast, which is valid only for types derived from Asset.
    if (!type.IsAsset || !type.Create) throw ArgumentError(type.FullName + " is no settings asset");
    std::shared_ptr<Asset> asset(static_cast<Asset*>(type.Create()));
    asset->m_Type = &type;
    asset->m_Name = std::move(name);
    return asset;
}

// Neither NewAsset nor ReadAsset calls this, so a caller can wait until the fields are read.
void ContentFile::StartAsset(Asset& asset) {
    asset.OnCreate();
    asset.OnEnable();
}

std::shared_ptr<Asset> ContentFile::ReadAsset(const std::string& path, const std::string& name,
                                              const std::function<void(std::shared_ptr<Asset>)>& made) {
    ContentFile file(path);
    const Value document = ReadDocument(path);
    if (!document["type"].IsText()) return nullptr; // a document or a template, which is no asset
    const TypeInfo& type = file.FindType(document["type"].Text());
    // NewAsset checks the same, but its message couldn't name the file.
    if (!type.IsAsset || !type.Create) file.Fail("\"" + type.FullName + "\" is no settings asset");
    const std::shared_ptr<Asset> asset = NewAsset(type, name);
    // If a field fails afterwards, the exception reaches a caller that has already been given the
    // asset.
    made(asset);
    ReadFields(file, *asset, type, document);
    return asset;
}

} // namespace engine
