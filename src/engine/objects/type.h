#pragma once
// Reflection: a class lists its fields and methods in Describe, next to its members:
//
//     class Meal : public SubjectObserver {
//     public:
//         static void Describe(Type<Meal>& type) {
//             type.Inherits<SubjectObserver>();
//             type.Requires<MeshRenderer>();                       // a component added with it
//             type.Field("m_PlateAnchor", &Meal::m_PlateAnchor);
//             type.Method("OnAnimationEvent", &Meal::OnAnimationEvent);
//         }
//
// and in its .cpp: REGISTER_TYPE(Meal). A class that adds nothing to its base needs no Describe of its own.
//
// Content files, copies of live objects and animation curves use the fields; clip events and messages call the methods by name.
// type.Key("plate", "m_PlateAnchor") gives the component a short form in content files. Records (plain structs in fields) are
// described the same way, without Inherits and without registration.
#include "engine/objects/event.h"
#include "engine/objects/fields.h"
#include "engine/objects/names.h"
#include "engine/objects/registered.h"
#include "engine/objects/value.h"

#include <bit>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

class Asset;
class Collider;
class Component;
class TypeInfo;

// A field that is read and written through a getter and a setter, such as a colour that is stored in a material.
class Property {
public:
    virtual ~Property() = default;
    virtual void Read(void* owner, const Value& value, ContentReader& reader) const = 0;
    virtual void Copy(void* to, const void* from, Copier& copier) const = 0;
    virtual int ChannelCount() const = 0;
    virtual float GetChannel(const void* owner, int channel) const = 0;
    virtual void SetChannel(void* owner, int channel, float number) const = 0;
};

struct FieldInfo {
    std::string_view Name;
    const FieldKind* Kind = nullptr; // null for a property
    ptrdiff_t Offset = 0;            // from the start of the class that describes it
    std::shared_ptr<const Property> Access;
    const TypeInfo* Owner = nullptr;

    // `owner` is the described object as Owner->Cast gives it.
    void Read(void* owner, const Value& value, ContentReader& reader) const;
    void Copy(void* to, const void* from, Copier& copier) const;
    // How many numbers an animation curve can write: 1 for a float, 4 for a colour, 0 for a text.
    int ChannelCount() const { return Access ? Access->ChannelCount() : Kind->ChannelCount; }
    float GetChannel(const void* owner, int channel) const;
    void SetChannel(void* owner, int channel, float number) const;
};

struct MethodInfo {
    std::string_view Name;
    void (*Call)(const MethodInfo& method, void* owner, const Value& argument) = nullptr;
    unsigned char Method[16] = {};
    const TypeInfo* Owner = nullptr;
};

class TypeInfo {
public:
    std::string_view Name; // "Meal"
    std::string FullName;  // "Plumo.Localization.Locale", dots between namespaces
    const TypeInfo* Base = nullptr;
    std::vector<FieldInfo> Fields;   // its own; FindField looks in the bases too
    std::vector<MethodInfo> Methods; // its own
    std::vector<const TypeInfo& (*)()> RequiredTypes;
    std::string_view Key; // its short form in content files, if it has one
    FieldInfo Main;       // the field that a plain value after the key sets
    int Order = 0;
    bool HasFrame = false, HasLateFrame = false, HasStart = false, HasOverlap = false,
         HasHierarchyChanged = false;

    Object* (*Create)() = nullptr;    // null for an abstract type or a record
    void* (*Cast)(Object*) = nullptr; // to a pointer to the described class; null for a record
    bool IsComponent = false, IsAsset = false;
    void (*AfterRead)(void* owner) = nullptr;

    const FieldInfo* FindField(std::string_view name) const; // the short key finds the main field
    const MethodInfo* FindMethod(std::string_view name) const;
    bool IsA(const TypeInfo& type) const;

    // Copies every described field, bases first.
    void CopyFields(Object& to, const Object& from, Copier& copier) const;

    // By short name, or by full name where two types share the short one. Null when there is none; a short name that two
    // types share throws ContentError.
    static const TypeInfo* Find(std::string_view name);
    static const TypeInfo* FindByKey(std::string_view key); // null when no component has that short key
    static std::vector<const TypeInfo*> All();
};

template <class T> const TypeInfo& TypeOf();

template <class T> class Type {
public:
    explicit Type(TypeInfo& info)
        : m_Info(info) {}

    template <class Base> void Inherits() {
        static_assert(std::is_base_of_v<Base, T>);
        const TypeInfo& base = TypeOf<Base>();
        m_Info.Base = &base;
        m_Info.Order = base.Order;
        if (!m_Info.AfterRead) m_Info.AfterRead = base.AfterRead;
    }
    // A component that is added to the same object, before this one, unless the object has it.
    template <class Required> void Requires() { m_Info.RequiredTypes.push_back(&TypeOf<Required>); }
    // Components of types with a smaller order get OnStart, OnFrame and OnLateFrame first; it is 0 unless set.
    void Order(int order) { m_Info.Order = order; }

    template <class Member, class Class> void Field(std::string_view name, Member Class::* member) {
        static_assert(std::is_base_of_v<Class, T>);
        // A pointer to a data member is its offset, by the C++ ABI of every platform we build for.
        Member T::* own = member;
        m_Info.Fields.push_back({name, &KindOf<Member>(), std::bit_cast<ptrdiff_t>(own), nullptr, &m_Info});
    }
    template <class Getter, class Setter> void Property(std::string_view name, Getter getter, Setter setter);

    // The component's short form: `"text": "HELLO"` in an object's description is this component, with that value in its
    // main field, and `"text": { "m_Size": 40 }` the component with those fields. Describe the field first.
    void Key(std::string_view key, std::string_view mainField) {
        const FieldInfo* main = m_Info.FindField(mainField);
        if (!main) throw ArgumentError("no field " + std::string(mainField) + " is described");
        m_Info.Main = *main;
        m_Info.Key = key;
    }
    // The same, with a method that parses the value: void Read(const Value& value, ContentReader& reader).
    template <class Class>
    void Key(std::string_view key, void (Class::*read)(const Value& value, ContentReader& reader));

    // A method without parameter, or with one that a Value converts to.
    template <class Result, class Class, class... Args>
    void Method(std::string_view name, Result (Class::*method)(Args...)) {
        static_assert(sizeof...(Args) <= 1 && std::is_base_of_v<Class, T>);
        using Pointer = Result (T::*)(Args...);
        MethodInfo info{name, &CallMethod<Pointer, Args...>, {}, &m_Info};
        const Pointer own = method;
        static_assert(sizeof(own) <= sizeof(info.Method));
        std::memcpy(info.Method, &own, sizeof(own));
        m_Info.Methods.push_back(info);
    }
    // Runs on each object that was read from content, after its fields are set.
    template <void (T::*Method)()> void AfterRead() {
        m_Info.AfterRead = [](void* owner) { (static_cast<T*>(owner)->*Method)(); };
    }

private:
    template <class Pointer, class... Args>
    static void CallMethod(const MethodInfo& method, void* owner, const Value& argument) {
        Pointer pointer;
        std::memcpy(&pointer, method.Method, sizeof(pointer));
        if constexpr (sizeof...(Args) == 0)
            (static_cast<T*>(owner)->*pointer)();
        else
            (static_cast<T*>(owner)->*pointer)(argument.Or<std::remove_cvref_t<Args>>({})...);
    }

    TypeInfo& m_Info;
};

template <class T, class Getter, class Setter> class MethodProperty final : public Property {
    using Data = std::remove_cvref_t<std::invoke_result_t<Getter, const T&>>;

public:
    MethodProperty(Getter getter, Setter setter)
        : m_Getter(getter)
        , m_Setter(setter) {}
    void Read(void* owner, const Value& value, ContentReader& reader) const override {
        Data data = (static_cast<const T*>(owner)->*m_Getter)();
        KindOf<Data>().Read(&data, value, reader);
        (static_cast<T*>(owner)->*m_Setter)(data);
    }
    void Copy(void* to, const void* from, Copier& copier) const override {
        Data data = (static_cast<const T*>(from)->*m_Getter)();
        if (auto remap = KindOf<Data>().Remap) remap(&data, copier);
        (static_cast<T*>(to)->*m_Setter)(data);
    }
    int ChannelCount() const override { return KindOf<Data>().ChannelCount; }
    float GetChannel(const void* owner, int channel) const override {
        const Data data = (static_cast<const T*>(owner)->*m_Getter)();
        return KindOf<Data>().GetChannel(&data, channel);
    }
    void SetChannel(void* owner, int channel, float number) const override {
        Data data = (static_cast<const T*>(owner)->*m_Getter)();
        KindOf<Data>().SetChannel(&data, channel, number);
        (static_cast<T*>(owner)->*m_Setter)(data);
    }

private:
    Getter m_Getter;
    Setter m_Setter;
};

template <class T> template <class Getter, class Setter>
void Type<T>::Property(std::string_view name, Getter getter, Setter setter) {
    m_Info.Fields.push_back(
        {name, nullptr, 0, std::make_shared<MethodProperty<T, Getter, Setter>>(getter, setter), &m_Info});
}

// A write-only property: a method sets several fields from one value. Copies take the fields themselves.
template <class T> class ReadingProperty final : public Property {
public:
    using Method = void (T::*)(const Value& value, ContentReader& reader);
    explicit ReadingProperty(Method method)
        : m_Method(method) {}
    void Read(void* owner, const Value& value, ContentReader& reader) const override {
        (static_cast<T*>(owner)->*m_Method)(value, reader);
    }
    void Copy(void*, const void*, Copier&) const override {}
    int ChannelCount() const override { return 0; }
    float GetChannel(const void*, int) const override { return 0; }
    void SetChannel(void*, int, float) const override {}

private:
    Method m_Method;
};

template <class T> template <class Class>
void Type<T>::Key(std::string_view key, void (Class::*read)(const Value& value, ContentReader& reader)) {
    m_Info.Main = {key, nullptr, 0, std::make_shared<ReadingProperty<T>>(read), &m_Info};
    m_Info.Key = key;
}

namespace detail {

std::string DottedName(std::string_view name);

template <class Function> struct DescribeParameter;
template <class T> struct DescribeParameter<void (*)(Type<T>&)> {
    using Class = T;
};
// The class that defines T::Describe: T itself or its nearest base with one.
template <class T> using DescribedClass = typename DescribeParameter<decltype(&T::Describe)>::Class;

// Whether T or a class between it and Component overrides a callback. Where the compiler can't tell (an overload, a private
// method) the answer is yes.
#define ENGINE_OVERRIDES(T, METHOD, SIGNATURE)                                                               \
    (!requires { requires std::is_same_v<decltype(&T::METHOD), SIGNATURE>; })

template <class T> TypeInfo BuildType() {
    TypeInfo info;
    info.Name = ShortTypeName<T>();
    info.FullName = DottedName(FullTypeName<T>());
    return info;
}

template <class T> void FillType(TypeInfo& info) {
    Type<T> type(info);
    if constexpr (std::is_base_of_v<Object, T>) {
        info.Cast = [](Object* object) -> void* { return static_cast<T*>(object); };
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
            info.Create = []() -> Object* { return new T; };
        info.IsAsset = std::is_base_of_v<Asset, T>;
        if constexpr (std::is_base_of_v<Component, T>) {
            info.IsComponent = true;
            info.HasStart = ENGINE_OVERRIDES(T, OnStart, void(Component::*)());
            info.HasFrame = ENGINE_OVERRIDES(T, OnFrame, void(Component::*)());
            info.HasLateFrame = ENGINE_OVERRIDES(T, OnLateFrame, void(Component::*)());
            info.HasHierarchyChanged = ENGINE_OVERRIDES(T, OnHierarchyChanged, void(Component::*)());
            info.HasOverlap = ENGINE_OVERRIDES(T, OnOverlap, void(Component::*)(Collider&));
        }
    }
    if constexpr (std::is_same_v<DescribedClass<T>, T>)
        T::Describe(type);
    else
        type.template Inherits<DescribedClass<T>>();
}

} // namespace detail

template <class T> const TypeInfo& TypeOf() {
    static TypeInfo* info = [] {
        auto* made = new TypeInfo(detail::BuildType<T>()); // types live for the whole run
        detail::FillType<T>(*made);
        return made;
    }();
    return *info;
}

// Registers a type's name for content files. Describe runs only when the type is first used.
struct TypeRegistration : Registered<TypeRegistration> {
    TypeRegistration(std::string_view name, std::string_view fullName, const TypeInfo& (*type)())
        : Name(name)
        , FullName(fullName)
        , GetType(type) {}
    std::string_view Name, FullName;
    const TypeInfo& (*GetType)();
};

#define REGISTER_TYPE(...)                                                                                   \
    static const ::engine::TypeRegistration ENGINE_UNIQUE_NAME(::engine::ShortTypeName<__VA_ARGS__>(),       \
                                                               ::engine::FullTypeName<__VA_ARGS__>(),        \
                                                               &::engine::TypeOf<__VA_ARGS__>);

} // namespace engine
