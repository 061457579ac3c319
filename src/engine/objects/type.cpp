/*
 * Looks up registered types by name or short key, and reads, copies and animates their fields
 * through the descriptions in TypeInfo. Lookups of fields and methods climb from a type to its
 * bases, so the most derived match wins. A field is reached either through its property or as a
 * kind at a byte offset, and that offset counts from the class that described it.
 */
#include "engine/objects/type.h"

#include <algorithm>
#include <map>
#include <unordered_map>

namespace engine {

std::string detail::DottedName(std::string_view name) {
    std::string dotted;
    for (size_t i = 0; i < name.size(); ++i) {
        dotted += name[i] == ':' ? '.' : name[i];
        // Skips the second colon of a pair, so "A::B" becomes "A.B".
        if (name[i] == ':') ++i;
    }
    return dotted;
}

const TypeInfo* TypeInfo::Find(std::string_view name) {
    // Built once, at the first call, so types registered later are not found.
    static const auto types = [] {
        std::unordered_multimap<std::string, const TypeRegistration*> all;
        for (const TypeRegistration* type : TypeRegistration::All()) {
            const std::string full = detail::DottedName(type->FullName);
            all.emplace(full, type);
            // A type outside any namespace has equal names; entering it twice would make it look
            // ambiguous with itself.
            if (full != type->Name) all.emplace(std::string(type->Name), type);
        }
        return all;
    }();
    const auto [begin, end] = types.equal_range(std::string(name));
    if (begin == end) return nullptr;
    if (std::next(begin) != end)
        throw ContentError("the type name \"" + std::string(name) + "\" is shared by " +
                           detail::DottedName(begin->second->FullName) + " and " +
                           detail::DottedName(std::next(begin)->second->FullName) + ": write it in full");
    // The type is built only here, so looking up one name does not run Describe for all the
    // others.
    return &begin->second->GetType();
}

const TypeInfo* TypeInfo::FindByKey(std::string_view key) {
    // Keys are known only after Describe, so the first call builds every registered type. If a
    // shared key throws, the map is not kept and the next call tries again.
    static const auto types = [] {
        std::map<std::string_view, const TypeInfo*> all;
        for (const TypeInfo* type : All())
            if (!type->Key.empty() && !all.emplace(type->Key, type).second)
                throw ContentError("the short key \"" + std::string(type->Key) + "\" is shared by " +
                                   all[type->Key]->FullName + " and " + type->FullName);
        return all;
    }();
    const auto found = types.find(key);
    return found == types.end() ? nullptr : found->second;
}

std::vector<const TypeInfo*> TypeInfo::All() {
    std::vector<const TypeInfo*> all;
    for (const TypeRegistration* type : TypeRegistration::All()) all.push_back(&type->GetType());
    // Sorting by full name makes the result independent of the order in which the registrations
    // ran.
    std::sort(all.begin(), all.end(),
              [](const TypeInfo* a, const TypeInfo* b) { return a->FullName < b->FullName; });
    return all;
}

const FieldInfo* TypeInfo::FindField(std::string_view name) const {
    for (const TypeInfo* type = this; type; type = type->Base) {
        for (const FieldInfo& field : type->Fields)
            if (field.Name == name) return &field;
        // Checked after the fields of the same level, so a field named like the key wins over the
        // main field.
        if (!type->Key.empty() && type->Key == name) return &type->Main;
    }
    return nullptr;
}

const MethodInfo* TypeInfo::FindMethod(std::string_view name) const {
    for (const TypeInfo* type = this; type; type = type->Base)
        for (const MethodInfo& method : type->Methods)
            if (method.Name == name) return &method;
    return nullptr;
}

bool TypeInfo::IsA(const TypeInfo& type) const {
    for (const TypeInfo* level = this; level; level = level->Base)
        if (level == &type) return true;
    return false;
}

void TypeInfo::CopyFields(Object& to, const Object& from, Copier& copier) const {
    // The base gets the uncast objects, since each level must cast to its own class before its
    // offsets apply.
    if (Base) Base->CopyFields(to, from, copier);
    if (Fields.empty()) return;
    void* target = Cast(&to);
    // Cast takes only a mutable object; the source is still only read, through a const pointer.
    const void* source = Cast(const_cast<Object*>(&from));
    for (const FieldInfo& field : Fields) field.Copy(target, source, copier);
}

static char* At(void* owner, ptrdiff_t offset) { return static_cast<char*>(owner) + offset; }
static const char* At(const void* owner, ptrdiff_t offset) {
    return static_cast<const char*>(owner) + offset;
}

void FieldInfo::Read(void* owner, const Value& value, ContentReader& reader) const {
    if (Access)
        Access->Read(owner, value, reader);
    else
        Kind->Read(At(owner, Offset), value, reader);
}

void FieldInfo::Copy(void* to, const void* from, Copier& copier) const {
    // A property has no Kind, so it has to return before the lines below use it.
    if (Access) return Access->Copy(to, from, copier);
    Kind->Assign(At(to, Offset), At(from, Offset));
    // The assigned value may still refer to originals; Remap, where the kind has one, works on the
    // target after the assignment, never on the source.
    if (Kind->Remap) Kind->Remap(At(to, Offset), copier);
}

float FieldInfo::GetChannel(const void* owner, int channel) const {
    return Access ? Access->GetChannel(owner, channel) : Kind->GetChannel(At(owner, Offset), channel);
}

void FieldInfo::SetChannel(void* owner, int channel, float number) const {
    if (Access)
        Access->SetChannel(owner, channel, number);
    else
        Kind->SetChannel(At(owner, Offset), channel, number);
}

void detail::RemapRecord(const TypeInfo& type, void* record, Copier& copier) {
    for (const TypeInfo* level = &type; level; level = level->Base)
        for (const FieldInfo& field : level->Fields)
            if (field.Kind && field.Kind->Remap) field.Kind->Remap(At(record, field.Offset), copier);
}

// The link to the copy is stored in the original itself, so finding it needs no map.
Object* Copier::CopyOf(Object* original) { return original->m_Copy; }
void Copier::SetCopy(Object& original, Object* copy) { original.m_Copy = copy; }

} // namespace engine
