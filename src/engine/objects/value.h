#pragma once
// Value is a variant type for the arguments of notifications, flow parameters and documents: null, bool, integer,
// floating-point number, text, vector, list, table (in the order of insertion), enumeration member with its type, a
// reference to an object, or any other copyable record.
//
//     NotifyObservers("MINI_GAME_OVER");                     // text
//     if (args.Is("MINI_GAME_OVER")) ...                     // kind and value
//     if (auto* soap = args.As<CustomSoap*>()) ...           // run-time class, bases and interfaces included
//     parameters["FROM"] = viewKey;                          // a table
//
// Lists and tables are copied on write, so that copying a document costs nothing. After EditItems or EditMembers, which
// hand out a reference for changes, copies of the value no longer share its data.
#include "engine/objects/names.h"
#include "engine/objects/object.h"
#include "engine/objects/vectors.h"

#include <concepts>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace engine {

class Table;
class Value;
using List = std::vector<Value>;

// Its address identifies the type of a record, without run-time type information.
template <class T> inline constexpr char TypeKey = 0;

class Value {
public:
    enum class Kind : uint8_t { Null, Bool, Int, Double, Text, Vector, List, Table, Enum, Object, Record };

    Value() noexcept
        : m_Kind(Kind::Null)
        , m_Int(0) {}
    Value(std::nullptr_t) noexcept
        : Value() {}
    template <std::same_as<bool> T> // never a pointer
    Value(T value) noexcept
        : m_Kind(Kind::Bool)
        , m_Int(0) {
        m_Bool = value;
    }
    template <class T>
        requires(std::is_integral_v<T> && !std::is_same_v<T, bool>)
    Value(T value) noexcept
        : m_Kind(Kind::Int) {
        m_Int = int64_t(value);
    }
    Value(double value) noexcept
        : m_Kind(Kind::Double) {
        m_Double = value;
    }
    Value(float value) noexcept
        : Value(double(value)) {}
    Value(const char* text)
        : m_Kind(text ? Kind::Text : Kind::Null) {
        if (text) new (&m_Text) std::string(text);
    }
    Value(std::string_view text)
        : m_Kind(Kind::Text) {
        new (&m_Text) std::string(text);
    }
    Value(std::string text) noexcept
        : m_Kind(Kind::Text) {
        new (&m_Text) std::string(std::move(text));
    }
    Value(Vector2 v) noexcept
        : Value(Vector4(v, 0, 0), 2) {}
    Value(Vector3 v) noexcept
        : Value(Vector4(v, 0), 3) {}
    Value(Vector4 v) noexcept
        : Value(v, 4) {}
    Value(List list);
    Value(Table table);
    template <class E>
        requires std::is_enum_v<E>
    Value(E value) noexcept
        : m_Kind(Kind::Enum) {
        m_Enum = {int64_t(value), &EnumInfoOf<E>()};
    }
    template <class T>
        requires std::is_class_v<T>
    Value(T* object)
        : m_Kind(Kind::Object) {
        new (&m_Object) Ref<Object>(ToObject(object));
    }
    template <class T> Value(const Ref<T>& object)
        : m_Kind(Kind::Object) {
        new (&m_Object) Ref<Object>(object.GetObject());
    }
    // Any other copyable record (a touch event, a callback), read back by its own type.
    template <class T> static Value Record(T record) {
        Value value;
        value.m_Kind = Kind::Record;
        new (&value.m_Record) RecordData{std::make_shared<const T>(std::move(record)), &TypeKey<T>};
        return value;
    }

    Value(const Value& other);
    Value(Value&& other) noexcept
        : m_Kind(other.m_Kind)
        , m_Dimensions(other.m_Dimensions) {
        if (m_Kind >= Kind::Text) {
            Take(other);
        } else {
            m_Int = other.m_Int; // holds any of the plain kinds
            other.m_Kind = Kind::Null;
        }
    }
    Value& operator=(const Value& other);
    Value& operator=(Value&& other) noexcept {
        if (m_Kind >= Kind::Text || other.m_Kind >= Kind::Text) return Replace(other);
        m_Int = other.m_Int;
        m_Kind = std::exchange(other.m_Kind, Kind::Null);
        return *this;
    }
    ~Value() {
        if (m_Kind >= Kind::Text) Destroy();
    }

    Kind GetKind() const { return m_Kind; }
    bool IsNull() const { return m_Kind == Kind::Null || (m_Kind == Kind::Object && !m_Object); }
    bool IsText() const { return m_Kind == Kind::Text; }
    bool IsNumber() const { return m_Kind == Kind::Int || m_Kind == Kind::Double; }
    bool IsList() const { return m_Kind == Kind::List; }
    bool IsTable() const { return m_Kind == Kind::Table; }

    // The same kind and the same value.
    bool Is(const Value& other) const { return *this == other; }
    bool Is(const char* text) const { return m_Kind == Kind::Text && m_Text == text; }

    // Whether As<T>() would return a value.
    template <class T> bool Holds() const;

    // The value as a T; a value of another kind throws InvalidCast, a whole number out of T's range OverflowError.
    // T: bool, whole numbers, float and double (whole numbers too), std::string, std::string_view, vectors,
    // enumerations, records. For pointers to objects and records: null when it is something else.
    template <class T> T As() const;
    // The same, or the given default when it is something else.
    template <class T> T Or(T defaultValue) const { return Holds<T>() ? As<T>() : defaultValue; }

    double Number() const;           // a whole or real number; else InvalidCast
    const std::string& Text() const; // a text; else InvalidCast
    const List& Items() const;       // a list; else InvalidCast
    const Table& Members() const;    // a table; else InvalidCast
    std::string& EditText();         // makes a null value an empty text
    List& EditItems();               // makes a null value an empty list
    Table& EditMembers();            // makes a null value an empty table
    const EnumInfo* EnumType() const { return m_Kind == Kind::Enum ? m_Enum.Type : nullptr; }
    int64_t EnumValue() const { return m_Enum.Value; }
    Object* GetObject() const { return m_Kind == Kind::Object ? m_Object.Get() : nullptr; }

    // A table's member or null; null for anything that is no table.
    const Value& operator[](std::string_view key) const;
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }

    // For logs: texts as they are, tables and lists in a short form.
    std::string ToText() const;

    friend bool operator==(const Value& a, const Value& b);

private:
    Value(Vector4 v, uint8_t dimensions) noexcept
        : m_Kind(Kind::Vector)
        , m_Dimensions(dimensions) {
        new (&m_Vector) Vector4(v);
    }
    template <class T> static Object* ToObject(T* object) {
        if constexpr (std::is_convertible_v<T*, const Object*>)
            return const_cast<Object*>(static_cast<const Object*>(object));
        else
            return const_cast<Object*>(dynamic_cast<const Object*>(object));
    }
    [[noreturn]] void ThrowInvalidCast(std::string_view wanted) const;
    int64_t Integer(int64_t min, int64_t max) const;
    void Take(Value& other) noexcept; // leaves `other` null
    Value& Replace(Value& other) noexcept;
    void Destroy();

    struct RecordData {
        std::shared_ptr<const void> Data;
        const char* Type;
    };
    struct EnumData {
        int64_t Value;
        const EnumInfo* Type;
    };

    Kind m_Kind;
    uint8_t m_Dimensions = 0;
    bool m_IsHandedOut = false; // EditItems or EditMembers gave out a reference: copies must not share
    union {
        bool m_Bool;
        int64_t m_Int;
        double m_Double;
        std::string m_Text;
        Vector4 m_Vector;
        std::shared_ptr<List> m_List;
        std::shared_ptr<Table> m_Table;
        EnumData m_Enum;
        Ref<Object> m_Object;
        RecordData m_Record;
    };
};

// Text keys in the order of insertion. Small tables are searched in order; large ones keep an index. Members stay where
// they are when others are added.
class Table {
public:
    struct Member {
        std::string Key;
        Value Item;
        bool operator==(const Member&) const = default;
    };

    Table() = default;
    Table(std::initializer_list<Member> members);

    const Value* Find(std::string_view key) const;
    Value* Find(std::string_view key);
    bool Contains(std::string_view key) const { return Find(key) != nullptr; }
    // The member, made null at the end when there is none.
    Value& operator[](std::string_view key);
    const Value& operator[](std::string_view key) const; // null when there is none
    void Set(std::string_view key, Value value) { (*this)[key] = std::move(value); }
    // Allocates memory for the expected number of members.
    void Reserve(size_t size) {
        if (IsEmpty()) m_First.reserve(size);
    }
    // Faster than []: the key must not exist yet.
    Value& Append(std::string key, Value value = {});
    bool Remove(std::string_view key);
    void Clear();

    size_t Size() const {
        size_t size = m_First.size();
        for (const Block& block : m_More) size += block.size();
        return size;
    }
    bool IsEmpty() const { return Size() == 0; }
    auto begin() const { return Iterator<const Table, const Member>(*this, 0); }
    auto end() const { return Iterator<const Table, const Member>(*this, BlockCount()); }
    auto begin() { return Iterator<Table, Member>(*this, 0); } // members may change, keys may not
    auto end() { return Iterator<Table, Member>(*this, BlockCount()); }

    // The same members, in any order.
    friend bool operator==(const Table& a, const Table& b);

private:
    using Block = std::vector<Member>;
    // Over all blocks, from the beginning of one on.
    template <class Owner, class Item> class Iterator {
    public:
        using value_type = Member;
        using difference_type = ptrdiff_t;
        Iterator() = default;
        Iterator(Owner& table, size_t block)
            : m_Table(&table) {
            Enter(block);
        }
        Item& operator*() const { return *m_At; }
        Item* operator->() const { return m_At; }
        Iterator& operator++() {
            if (++m_At == m_End) Enter(m_Block + 1);
            return *this;
        }
        Iterator operator++(int) {
            const Iterator before = *this;
            ++*this;
            return before;
        }
        bool operator==(const Iterator& other) const { return m_At == other.m_At; }

    private:
        void Enter(size_t block) {
            m_At = m_End = nullptr;
            for (m_Block = block; !m_At && m_Block < m_Table->BlockCount(); ++m_Block) {
                auto& members = m_Table->BlockAt(m_Block);
                if (members.empty()) continue;
                m_At = members.data();
                m_End = m_At + members.size();
                return;
            }
        }
        Owner* m_Table = nullptr;
        size_t m_Block = 0;
        Item *m_At = nullptr, *m_End = nullptr;
    };

    static constexpr size_t INDEX_FROM = 16;
    size_t BlockCount() const { return 1 + m_More.size(); }
    const Block& BlockAt(size_t i) const { return i == 0 ? m_First : m_More[i - 1]; }
    Block& BlockAt(size_t i) { return i == 0 ? m_First : m_More[i - 1]; }
    const Member& At(size_t index) const;
    size_t IndexOf(std::string_view key) const; // the size when there is none
    void BuildIndex() const;
    void AddToIndex(std::string_view key, size_t i) const;

    // Blocks never grow beyond their first capacity, so that members never move in memory. Most tables have one block.
    Block m_First;
    std::vector<Block> m_More;
    mutable std::vector<uint32_t> m_Index; // open addressing; empty when it has to be built again
};

template <class T> bool Value::Holds() const {
    using U = std::remove_cvref_t<T>;
    if constexpr (std::is_same_v<U, bool>)
        return m_Kind == Kind::Bool;
    else if constexpr (std::is_integral_v<U>)
        return m_Kind == Kind::Int;
    else if constexpr (std::is_floating_point_v<U>)
        return IsNumber();
    else if constexpr (std::is_same_v<U, std::string> || std::is_same_v<U, std::string_view>)
        return IsText();
    else if constexpr (std::is_same_v<U, Vector2>)
        return m_Kind == Kind::Vector && m_Dimensions == 2;
    else if constexpr (std::is_same_v<U, Vector3>)
        return m_Kind == Kind::Vector && m_Dimensions == 3;
    else if constexpr (std::is_same_v<U, Vector4>)
        return m_Kind == Kind::Vector && m_Dimensions == 4;
    else if constexpr (std::is_same_v<U, List>)
        return IsList();
    else if constexpr (std::is_same_v<U, Table>)
        return IsTable();
    else if constexpr (std::is_enum_v<U>)
        return m_Kind == Kind::Enum && m_Enum.Type == &EnumInfoOf<U>();
    else if constexpr (std::is_pointer_v<U>)
        return As<U>() != nullptr;
    else
        return m_Kind == Kind::Record && m_Record.Type == &TypeKey<U>;
}

template <class T> T Value::As() const {
    using U = std::remove_cvref_t<T>;
    if constexpr (std::is_pointer_v<U>) {
        using Target = std::remove_pointer_t<U>;
        if (m_Kind == Kind::Object) {
            if constexpr (std::is_polymorphic_v<Target>)
                return dynamic_cast<U>(m_Object.Get());
            else
                return nullptr;
        }
        if (m_Kind != Kind::Record || m_Record.Type != &TypeKey<std::remove_const_t<Target>>) return nullptr;
        if constexpr (std::is_const_v<Target>)
            return static_cast<U>(m_Record.Data.get());
        else
            return nullptr; // records are shared: ask for a pointer to const
    } else {
        if (!Holds<U>()) ThrowInvalidCast(ShortTypeName<U>());
        if constexpr (std::is_same_v<U, bool>)
            return m_Bool;
        else if constexpr (std::is_integral_v<U>)
            return U(Integer(int64_t(std::numeric_limits<U>::min()),
                             sizeof(U) < 8 ? int64_t(std::numeric_limits<U>::max()) : INT64_MAX));
        else if constexpr (std::is_floating_point_v<U>)
            return U(Number());
        else if constexpr (std::is_same_v<U, std::string> || std::is_same_v<U, std::string_view>)
            return m_Text;
        else if constexpr (std::is_same_v<U, Vector2>)
            return Vector2(m_Vector);
        else if constexpr (std::is_same_v<U, Vector3>)
            return Vector3(m_Vector);
        else if constexpr (std::is_same_v<U, Vector4>)
            return m_Vector;
        else if constexpr (std::is_same_v<U, List>)
            return Items();
        else if constexpr (std::is_same_v<U, Table>)
            return Members();
        else if constexpr (std::is_enum_v<U>)
            return U(m_Enum.Value);
        else
            return *static_cast<const U*>(m_Record.Data.get());
    }
}

} // namespace engine
