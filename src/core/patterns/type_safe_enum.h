#pragma once
// Enumerations whose members are objects with a text, so that content can name them:
//
//     struct eTeddyStateId : TypeSafeEnum<eTeddyStateId> {
//         using TypeSafeEnum::TypeSafeEnum;
//         static const eTeddyStateId INTRO_STATE, GAME_STATE;
//     };
//     const eTeddyStateId eTeddyStateId::INTRO_STATE{"INTRO_STATE"}, eTeddyStateId::GAME_STATE{"GAME_STATE"};
//
// Members are compared by identity, not by text. Look texts up with GetValue of the type: many types have an
// INTRO_STATE.
#include "engine/objects/errors.h"

#include <string>
#include <string_view>
#include <vector>

namespace Plumo {

// A member of any type.
class TypeSafeEnumMember {
public:
    TypeSafeEnumMember(const TypeSafeEnumMember&) = delete;
    const std::string& Value() const { return m_Value; }

    // The member with this text, of whatever type; of several the one defined last.
    static const TypeSafeEnumMember& ImplicitOperator(std::string_view text) {
        const std::vector<const TypeSafeEnumMember*>& members = OfAllTypes();
        for (auto member = members.rbegin(); member != members.rend(); ++member)
            if ((*member)->m_Value == text) return **member;
        throw engine::InvalidCast("No such member: " + std::string(text));
    }

protected:
    explicit TypeSafeEnumMember(std::string name)
        : m_Value(std::move(name)) {
        OfAllTypes().push_back(this);
    }
    virtual ~TypeSafeEnumMember() = default; // so that dynamic_cast works

    std::string m_Value;

private:
    static std::vector<const TypeSafeEnumMember*>& OfAllTypes() {
        static std::vector<const TypeSafeEnumMember*> members;
        return members;
    }
};

template <class T> class TypeSafeEnum : public TypeSafeEnumMember {
public:
    explicit TypeSafeEnum(std::string name)
        : TypeSafeEnumMember(std::move(name)) {
        All().push_back(this); // this isn't a T before its constructor has ended
    }

    operator const std::string&() const { return m_Value; }
    bool operator==(const TypeSafeEnum& other) const { return this == &other; }
    bool operator==(std::string_view text) const { return m_Value == text; }

    static std::vector<const T*> Values() { // in the order of their definitions
        std::vector<const T*> members;
        for (const TypeSafeEnum* member : All()) members.push_back(static_cast<const T*>(member));
        return members;
    }
    static const T* TryGetValue(std::string_view text) { // null when there is none
        for (const TypeSafeEnum* member : All())
            if (member->m_Value == text) return static_cast<const T*>(member);
        return nullptr;
    }
    static const T& GetValue(std::string_view text) {
        if (const T* member = TryGetValue(text)) return *member;
        throw engine::InvalidCast("No such member: " + std::string(text));
    }

private:
    static std::vector<const TypeSafeEnum*>& All() {
        static std::vector<const TypeSafeEnum*> members;
        return members;
    }
};

} // namespace Plumo
