#pragma once
// Reflection of fields: how each type of field is read from content, copied with its references, and written by animation
// curves.
//
// Types: bool, whole numbers, floats, text, enumerations and flag sets, vectors, quaternions (as angles or x, y, z, w),
// rectangles, colours, lists, dictionaries, nested records, optional values, references to objects, components and
// settings assets (Ref<T>), resources (std::shared_ptr<T>), Value. Another plain type joins by a function
//     void ReadField(MyType& field, const engine::Value& value, engine::ContentReader& reader);
// in its own namespace, declared with the type.
#include "engine/objects/value.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

namespace engine {

class Asset;
class SceneObject;
class TypeInfo;
template <class T> class Type;
template <class T> const TypeInfo& TypeOf();

// Resolves references in a content file, and reports errors with the place in the file.
class ContentReader {
public:
    virtual ~ContentReader() = default;
    // Throws ContentError with file, object path and field.
    [[noreturn]] void Fail(const std::string& message) const;
    // Logs something that is missing but not necessary, such as a sound; the game goes on.
    void Warn(const std::string& message) const;

    // "door2", "door2/toy", "door2/toy:ToyAnimation" → the object, or its first component that `accepts` takes.
    virtual Object* Find(const std::string& reference, bool (*accepts)(Object*)) = 0;
    virtual Object* FindAsset(const std::string& path) = 0;
    // Reads the members of a table into a record's described fields.
    void ReadRecord(const TypeInfo& type, void* record, const Value& value);

    std::vector<std::string> FieldPath; // names of the fields being read, outermost first

private:
    virtual std::string Location() const = 0; // the place in the file, for messages
};

// Corrects the references in a copied subtree: those to objects inside it lead to the copies, others stay.
class Copier {
public:
    static Object* CopyOf(Object* original);
    static void SetCopy(Object& original, Object* copy);
    template <class T> void RemapReference(Ref<T>& reference) {
        Object* original = reference.GetObject();
        Object* copy = original ? CopyOf(original) : nullptr;
        if (!copy) return;
        // Original and copy are of the same class, so the base that the reference points to has the same offset in both.
        const ptrdiff_t distance =
            reinterpret_cast<const char*>(reference.m_Target) - reinterpret_cast<char*>(original);
        reference.m_Target = reinterpret_cast<T*>(reinterpret_cast<char*>(copy) + distance);
        reference.Bind(copy);
    }
};

struct FieldKind {
    void (*Read)(void* field, const Value& value, ContentReader& reader);
    void (*Assign)(void* to, const void* from);
    void (*Remap)(void* field, Copier& copier); // null when no reference can be inside
    int ChannelCount;                           // how many numbers a curve can write
    float (*GetChannel)(const void* field, int i);
    void (*SetChannel)(void* field, int i, float number);
};

template <class T> const FieldKind& KindOf();

void ReadField(bool& field, const Value& value, ContentReader& reader);
void ReadField(int32_t& field, const Value& value, ContentReader& reader);
void ReadField(uint32_t& field, const Value& value, ContentReader& reader);
void ReadField(int64_t& field, const Value& value, ContentReader& reader);
void ReadField(float& field, const Value& value, ContentReader& reader);
void ReadField(double& field, const Value& value, ContentReader& reader);
void ReadField(std::string& field, const Value& value, ContentReader& reader);
void ReadField(Vector2& field, const Value& value, ContentReader& reader);
void ReadField(Vector3& field, const Value& value, ContentReader& reader); // two numbers: z stays 0
void ReadField(Vector4& field, const Value& value, ContentReader& reader);
void ReadField(Quaternion& field, const Value& value, ContentReader& reader);
void ReadField(Rect& field, const Value& value, ContentReader& reader);
void ReadField(Color& field, const Value& value, ContentReader& reader);   // [r, g, b, a] or "#RRGGBB[AA]"
void ReadField(Color32& field, const Value& value, ContentReader& reader); // the same, 0..255 in the list
void ReadField(Value& field, const Value& value, ContentReader& reader);

template <class T> T ReadAs(const Value& value, ContentReader& reader) {
    T data{};
    ReadField(data, value, reader);
    return data;
}

namespace detail {

int64_t ReadEnum(const EnumInfo& type, const Value& value, ContentReader& reader);
const List& ReadList(const Value& value, ContentReader& reader);
const Table& ReadTable(const Value& value, ContentReader& reader);

template <class T> struct IsRef : std::false_type {};
template <class T> struct IsRef<Ref<T>> : std::true_type {
    using Target = T;
};
template <class T> struct IsShared : std::false_type {};
template <class T> struct IsShared<std::shared_ptr<T>> : std::true_type {
    using Target = T;
};
template <class T> struct IsVector : std::false_type {};
template <class T> struct IsVector<std::vector<T>> : std::true_type {};
template <class T> struct IsOptional : std::false_type {};
template <class T> struct IsOptional<std::optional<T>> : std::true_type {};
template <class T> struct IsMap : std::false_type {};
template <class K, class V> struct IsMap<std::map<K, V>> : std::true_type {};
template <class K, class V> struct IsMap<std::unordered_map<K, V>> : std::true_type {};

template <class T>
concept Described = requires(Type<T>& type) { T::Describe(type); };
template <class T>
concept ReadByFunction =
    requires(T& field, const Value& value, ContentReader& reader) { ReadField(field, value, reader); };

template <class T> constexpr bool HoldsReferences() {
    if constexpr (IsRef<T>::value)
        return true;
    else if constexpr (IsVector<T>::value || IsOptional<T>::value)
        return HoldsReferences<typename T::value_type>();
    else if constexpr (IsMap<T>::value)
        return HoldsReferences<typename T::mapped_type>();
    else
        return Described<T>;
}

void RemapRecord(const TypeInfo& type, void* record, Copier& copier);

template <class T> void Remap(void* field, Copier& copier) {
    T& data = *static_cast<T*>(field);
    if constexpr (IsRef<T>::value)
        copier.RemapReference(data);
    else if constexpr (IsVector<T>::value) {
        for (auto& item : data) Remap<typename T::value_type>(&item, copier);
    } else if constexpr (IsOptional<T>::value) {
        if (data) Remap<typename T::value_type>(&*data, copier);
    } else if constexpr (IsMap<T>::value) {
        for (auto& item : data) Remap<typename T::mapped_type>(&item.second, copier);
    } else {
        RemapRecord(TypeOf<T>(), field, copier);
    }
}

template <class T> void ReadInto(T& field, const Value& value, ContentReader& reader);

template <class T> void ReadReference(Ref<T>& field, const Value& value, ContentReader& reader) {
    const std::string path = ReadAs<std::string>(value, reader);
    field = nullptr;
    if (path.empty()) return;
    if constexpr (std::is_base_of_v<Asset, T>) {
        field = dynamic_cast<T*>(reader.FindAsset(path));
        if (!field) reader.Fail("\"" + path + "\" is no " + std::string(ShortTypeName<T>()));
    } else {
        Object* object = reader.Find(path, [](Object* found) { return dynamic_cast<T*>(found) != nullptr; });
        field = dynamic_cast<T*>(object);
    }
}

template <class T> void ReadInto(T& field, const Value& value, ContentReader& reader) {
    if constexpr (ReadByFunction<T>) {
        ReadField(field, value, reader);
    } else if constexpr (std::is_enum_v<T>) {
        field = T(ReadEnum(EnumInfoOf<T>(), value, reader));
    } else if constexpr (IsRef<T>::value) {
        ReadReference(field, value, reader);
    } else if constexpr (IsShared<T>::value) {
        const std::string path = ReadAs<std::string>(value, reader);
        field = path.empty() ? nullptr : IsShared<T>::Target::LoadResource(path);
        if (!path.empty() && !field)
            reader.Warn("missing " + std::string(ShortTypeName<typename IsShared<T>::Target>()) + " \"" +
                        path + "\"");
    } else if constexpr (IsVector<T>::value) {
        const List& items = ReadList(value, reader);
        field.clear();
        field.reserve(items.size());
        for (const Value& item : items) {
            typename T::value_type element{};
            ReadInto(element, item, reader);
            field.push_back(std::move(element));
        }
    } else if constexpr (IsOptional<T>::value) {
        field.reset();
        if (!value.IsNull()) ReadInto(field.emplace(), value, reader);
    } else if constexpr (IsMap<T>::value) {
        field.clear();
        for (const auto& member : ReadTable(value, reader)) {
            typename T::key_type key{};
            ReadInto(key, Value(member.Key), reader);
            ReadInto(field[key], member.Item, reader);
        }
    } else {
        static_assert(Described<T>, "this field's type needs ENUM_NAMES, Describe or ReadField");
        reader.ReadRecord(TypeOf<T>(), &field, value);
    }
}

template <class T> constexpr int ChannelsIn() {
    if constexpr (std::is_same_v<T, Color32>)
        return 4;
    else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
        return 1;
    else if constexpr (std::is_same_v<T, Vector2>)
        return 2;
    else if constexpr (std::is_same_v<T, Vector3>)
        return 3;
    else if constexpr (std::is_same_v<T, Vector4> || std::is_same_v<T, Color> || std::is_same_v<T, Rect>)
        return 4;
    else
        return 0;
}

template <class T> float GetChannel(const void* field, int i) {
    if constexpr (std::is_same_v<T, Color32>)
        return static_cast<const uint8_t*>(field)[i] / 255.0f;
    else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
        return float(*static_cast<const T*>(field));
    else
        return static_cast<const float*>(field)[i];
}

template <class T> void SetChannel(void* field, int i, float number) {
    if constexpr (std::is_same_v<T, Color32>)
        static_cast<uint8_t*>(field)[i] = uint8_t((number < 0 ? 0 : number > 1 ? 1 : number) * 255 + 0.5f);
    else if constexpr (std::is_same_v<T, bool>)
        *static_cast<bool*>(field) = number >= 0.5f;
    else if constexpr (std::is_floating_point_v<T>)
        *static_cast<T*>(field) = T(number);
    else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
        *static_cast<T*>(field) = T(int64_t(number < 0 ? number - 0.5f : number + 0.5f));
    else
        static_cast<float*>(field)[i] = number;
}

} // namespace detail

template <class T> const FieldKind& KindOf() {
    static constexpr int CHANNELS = detail::ChannelsIn<T>();
    static constexpr FieldKind kind = {
        [](void* field, const Value& value, ContentReader& reader) {
            detail::ReadInto(*static_cast<T*>(field), value, reader);
        },
        [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); },
        [] {
            if constexpr (detail::HoldsReferences<T>())
                return &detail::Remap<T>;
            else
                return static_cast<void (*)(void*, Copier&)>(nullptr);
        }(),
        CHANNELS,
        [] {
            if constexpr (CHANNELS > 0)
                return &detail::GetChannel<T>;
            else
                return static_cast<float (*)(const void*, int)>(nullptr);
        }(),
        [] {
            if constexpr (CHANNELS > 0)
                return &detail::SetChannel<T>;
            else
                return static_cast<void (*)(void*, int, float)>(nullptr);
        }()};
    return kind;
}

} // namespace engine
