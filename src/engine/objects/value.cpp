/*
 * Manages by hand the lifetime of whatever a tagged union holds, and stores ordered text keys in
 * blocks with a lazily built hash index. m_Kind tells which union member is alive, so storage is
 * filled with placement new and emptied through Destroy, and kind and storage must change
 * together. Copies share list and table data until an Edit method separates them and marks the
 * value as handed out. Table lookups go through IndexOf, which yields a position that At turns
 * into a member; Append and Remove keep or drop the index that IndexOf relies on.
 */
#include "engine/objects/value.h"

#include <algorithm>
#include <charconv>
#include <utility>

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace engine {

#ifdef __GLIBC__
// Dropping a large document frees some hundred thousand small blocks. glibc first collects such blocks in its "fast bins"
// and then walks all of them again and again; without those bins reading and dropping 5 MB takes half the time. The
// per-thread cache, which serves nearly all small blocks, stays.
[[maybe_unused]] static const int s_NoFastBins = mallopt(M_MXFAST, 0);
#endif

Value::Value(List list)
    : m_Kind(Kind::List) {
    new (&m_List) std::shared_ptr<List>(std::make_shared<List>(std::move(list)));
}

Value::Value(Table table)
    : m_Kind(Kind::Table) {
    new (&m_Table) std::shared_ptr<Table>(std::make_shared<Table>(std::move(table)));
}

// m_IsHandedOut is not copied: the new value starts with data nobody holds a reference to, so its
// own copies may share again. The duplicate made for a handed-out list or table is one level deep,
// as nested values pass through this same constructor and share or duplicate by their own flag.
Value::Value(const Value& other)
    : m_Kind(other.m_Kind)
    , m_Dimensions(other.m_Dimensions) {
    switch (m_Kind) {
    case Kind::Null: break;
    case Kind::Bool: m_Bool = other.m_Bool; break;
    case Kind::Int: m_Int = other.m_Int; break;
    case Kind::Double: m_Double = other.m_Double; break;
    case Kind::Text: new (&m_Text) std::string(other.m_Text); break;
    case Kind::Vector: new (&m_Vector) Vector4(other.m_Vector); break;
    case Kind::List:
        new (&m_List) auto(other.m_IsHandedOut ? std::make_shared<List>(*other.m_List) : other.m_List);
        break;
    case Kind::Table:
        new (&m_Table) auto(other.m_IsHandedOut ? std::make_shared<Table>(*other.m_Table) : other.m_Table);
        break;
    case Kind::Enum: m_Enum = other.m_Enum; break;
    case Kind::Object: new (&m_Object) Ref<Object>(other.m_Object); break;
    case Kind::Record: new (&m_Record) RecordData(other.m_Record); break;
    }
}

// Expects m_Kind to equal other's kind already and the union to hold nothing alive. The move
// constructor calls it only for kinds from Text on; plain kinds are copied there as m_Int, so the
// order of the Kind enumerators matters.
void Value::Take(Value& other) noexcept {
    switch (m_Kind) {
    case Kind::Text: new (&m_Text) std::string(std::move(other.m_Text)); break;
    case Kind::Vector: new (&m_Vector) Vector4(other.m_Vector); break;
    case Kind::List: new (&m_List) std::shared_ptr<List>(std::move(other.m_List)); break;
    case Kind::Table: new (&m_Table) std::shared_ptr<Table>(std::move(other.m_Table)); break;
    case Kind::Enum: m_Enum = other.m_Enum; break;
    case Kind::Object: new (&m_Object) Ref<Object>(other.m_Object); break;
    case Kind::Record: new (&m_Record) RecordData(std::move(other.m_Record)); break;
    default: break;
    }
    // A moved-from value must be null, not a list or table without its data.
    other.Destroy();
    other.m_Kind = Kind::Null;
}

Value& Value::operator=(const Value& other) {
    // The full copy comes first, so an exception while copying leaves the old value intact, and
    // `other` may be an item of the very list that is being replaced.
    if (this != &other) *this = Value(other);
    return *this;
}

Value& Value::Replace(Value& other) noexcept {
    if (this == &other) return *this;
    Value taken(std::move(other)); // `other` may live inside what is destroyed here
    if (m_Kind >= Kind::Text) Destroy();
    // Constructing anew also resets m_Dimensions and m_IsHandedOut, which belonged to the old
    // content.
    new (this) Value(std::move(taken));
    return *this;
}

// Leaves m_Kind as it was. Unless the value itself is ending, the caller must set a new kind or
// construct again, or the destructor would release the same member twice.
void Value::Destroy() {
    switch (m_Kind) {
    case Kind::Text: m_Text.~basic_string(); break;
    case Kind::List: m_List.~shared_ptr(); break;
    case Kind::Table: m_Table.~shared_ptr(); break;
    case Kind::Record: m_Record.~RecordData(); break;
    default: break;
    }
}

// Indexed by the number of the Kind, so the order must follow the enumeration.
static constexpr std::string_view KIND_NAMES[] = {"null",        "bool",   "whole number", "real number",
                                                  "text",        "vector", "list",         "table",
                                                  "enumeration", "object", "record"};

void Value::ThrowInvalidCast(std::string_view wanted) const {
    throw InvalidCast("a " + std::string(KIND_NAMES[int(m_Kind)]) + " is no " + std::string(wanted));
}

// Reads m_Int without looking at the kind; As calls it after Holds has confirmed a whole number.
// As<uint8_t>() on 300 arrives here with the range 0 to 255 and throws.
int64_t Value::Integer(int64_t min, int64_t max) const {
    if (m_Int < min || m_Int > max) throw OverflowError(std::to_string(m_Int) + " is out of range");
    return m_Int;
}

double Value::Number() const {
    if (m_Kind == Kind::Int) return double(m_Int);
    if (m_Kind != Kind::Double) ThrowInvalidCast("number");
    return m_Double;
}

const std::string& Value::Text() const {
    if (m_Kind != Kind::Text) ThrowInvalidCast("text");
    return m_Text;
}

const List& Value::Items() const {
    if (m_Kind != Kind::List) ThrowInvalidCast("list");
    return *m_List;
}

const Table& Value::Members() const {
    if (m_Kind != Kind::Table) ThrowInvalidCast("table");
    return *m_Table;
}

// Needs no handed-out mark, since copying a value always copies its text.
std::string& Value::EditText() {
    if (m_Kind == Kind::Null) {
        new (&m_Text) std::string();
        m_Kind = Kind::Text;
    }
    if (m_Kind != Kind::Text) ThrowInvalidCast("text");
    return m_Text;
}

List& Value::EditItems() {
    if (m_Kind == Kind::Null) {
        new (&m_List) std::shared_ptr<List>(std::make_shared<List>());
        // Set only after the list exists: if the allocation throws, the value is still a proper
        // null.
        m_Kind = Kind::List;
    }
    if (m_Kind != Kind::List) ThrowInvalidCast("list");
    // Separates from other holders before the reference goes out, so that changes through it do
    // not show up in earlier copies. The mark set next covers later copies, which would otherwise
    // share a list the caller can still change.
    if (m_List.use_count() > 1) m_List = std::make_shared<List>(*m_List);
    m_IsHandedOut = true;
    return *m_List;
}

Table& Value::EditMembers() {
    if (m_Kind == Kind::Null) {
        new (&m_Table) std::shared_ptr<Table>(std::make_shared<Table>());
        m_Kind = Kind::Table;
    }
    if (m_Kind != Kind::Table) ThrowInvalidCast("table");
    if (m_Table.use_count() > 1) m_Table = std::make_shared<Table>(*m_Table);
    m_IsHandedOut = true;
    return *m_Table;
}

static const Value NOTHING;

const Value& Value::operator[](std::string_view key) const {
    const Value* member = m_Kind == Kind::Table ? m_Table->Find(key) : nullptr;
    // A shared null instead of an exception lets lookups be chained: value["a"]["b"] is null even
    // when "a" is missing.
    return member ? *member : NOTHING;
}

static std::string NumberText(double number) {
    char buffer[32];
    // Without a precision, to_chars writes the shortest digits that read back as the same double,
    // at most 24 characters. The real number 1.0 thus prints as "1", like the whole number.
    const auto end = std::to_chars(buffer, buffer + sizeof(buffer), number).ptr;
    return std::string(buffer, end);
}

std::string Value::ToText() const {
    switch (m_Kind) {
    case Kind::Null: return "null";
    case Kind::Bool: return m_Bool ? "True" : "False";
    case Kind::Int: return std::to_string(m_Int);
    case Kind::Double: return NumberText(m_Double);
    case Kind::Text: return m_Text;
    case Kind::Vector: {
        std::string text = "(";
        for (int i = 0; i < m_Dimensions; ++i) text += (i ? ", " : "") + NumberText(m_Vector[i]);
        return text + ")";
    }
    case Kind::List: {
        std::string text = "[";
        for (const Value& item : *m_List) text += (text.size() > 1 ? ", " : "") + item.ToText();
        return text + "]";
    }
    case Kind::Table: {
        std::string text = "{";
        for (const auto& member : *m_Table)
            text += (text.size() > 1 ? ", " : "") + member.Key + ": " + member.Item.ToText();
        return text + "}";
    }
    case Kind::Enum: {
        const std::string_view name = m_Enum.Type->Find(m_Enum.Value);
        // A number without a named enumerator is printed as digits.
        return name.empty() ? std::to_string(m_Enum.Value) : std::string(name);
    }
    case Kind::Object: return m_Object ? "object" : "null";
    case Kind::Record: return "record";
    }
    return {};
}

bool operator==(const Value& a, const Value& b) {
    // No conversion between kinds: whole 1 and real 1.0 differ. The one exception is an empty
    // object reference, which equals null.
    if (a.m_Kind != b.m_Kind) return a.IsNull() && b.IsNull();
    switch (a.m_Kind) {
    case Value::Kind::Null: return true;
    case Value::Kind::Bool: return a.m_Bool == b.m_Bool;
    case Value::Kind::Int: return a.m_Int == b.m_Int;
    case Value::Kind::Double: return a.m_Double == b.m_Double;
    case Value::Kind::Text: return a.m_Text == b.m_Text;
    // Unused components are stored as zero, so without comparing dimensions a Vector2 (1, 2) would
    // equal the Vector4 (1, 2, 0, 0).
    case Value::Kind::Vector: return a.m_Dimensions == b.m_Dimensions && a.m_Vector == b.m_Vector;
    case Value::Kind::List: return a.m_List == b.m_List || *a.m_List == *b.m_List;
    case Value::Kind::Table: return a.m_Table == b.m_Table || *a.m_Table == *b.m_Table;
    case Value::Kind::Enum: return a.m_Enum.Value == b.m_Enum.Value && a.m_Enum.Type == b.m_Enum.Type;
    case Value::Kind::Object: return a.m_Object == b.m_Object;
    // Records compare by identity: copies of one record are equal, two separately made ones with
    // the same content are not.
    case Value::Kind::Record: return a.m_Record.Data == b.m_Record.Data;
    }
    return false;
}

Table::Table(std::initializer_list<Member> members) {
    // Set overwrites, so a repeated key keeps its first position and its last value.
    for (const Member& member : members) Set(member.Key, member.Item);
}

// The index must be below Size(), as the walk has no end check. With blocks of 4, 4 and 8 members,
// index 9 becomes 5 after the first block and 1 after the second, giving the second member of the
// third.
const Table::Member& Table::At(size_t index) const {
    if (index < m_First.size()) return m_First[index];
    index -= m_First.size();
    auto block = m_More.begin();
    for (; index >= block->size(); ++block) index -= block->size();
    return (*block)[index];
}

// Linear probing from the hash. The mask needs a power of two as slot count, and the loop ends
// only because free slots, marked UINT32_MAX, remain.
void Table::AddToIndex(std::string_view key, size_t i) const {
    const size_t mask = m_Index.size() - 1;
    size_t slot = std::hash<std::string_view>()(key) & mask;
    while (m_Index[slot] != UINT32_MAX) slot = (slot + 1) & mask;
    m_Index[slot] = uint32_t(i);
}

void Table::BuildIndex() const {
    // At least two slots per member keep probe chains short: 40 members need 80, so 64 doubles to
    // 128.
    size_t slots = 64;
    while (slots < Size() * 2) slots *= 2;
    m_Index.assign(slots, UINT32_MAX);
    size_t i = 0;
    for (const Member& member : *this) AddToIndex(member.Key, i++);
}

size_t Table::IndexOf(std::string_view key) const {
    const size_t size = Size();
    if (size < INDEX_FROM) {
        // A quick test first: most keys differ in length or first letter.
        const char first = key.empty() ? '\0' : key[0];
        size_t i = 0;
        for (size_t block = 0; block < BlockCount(); ++block)
            for (const Member& member : BlockAt(block)) {
                const std::string& other = member.Key;
                // Reading other[0] of an empty key is valid and gives '\0', which matches `first`
                // for an empty search key.
                if (other.size() == key.size() && other[0] == first && other == key) return i;
                ++i;
            }
        return i;
    }
    // Also true for a cleared index, so even a const search may write m_Index here.
    if (m_Index.size() < size * 2) BuildIndex();
    const size_t mask = m_Index.size() - 1;
    for (size_t slot = std::hash<std::string_view>()(key) & mask; m_Index[slot] != UINT32_MAX;
         slot = (slot + 1) & mask)
        if (At(m_Index[slot]).Key == key) return m_Index[slot];
    return size;
}

const Value* Table::Find(std::string_view key) const {
    const size_t i = IndexOf(key);
    return i < Size() ? &At(i).Item : nullptr;
}

Value* Table::Find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }

Value& Table::operator[](std::string_view key) {
    if (Value* item = Find(key)) return *item;
    return Append(std::string(key));
}

const Value& Table::operator[](std::string_view key) const {
    const Value* item = Find(key);
    return item ? *item : NOTHING;
}

Value& Table::Append(std::string key, Value value) {
    Block* last = &BlockAt(m_More.size());
    if (last->size() == last->capacity()) {
        const size_t size = Size();
        // A full block is left alone and a new one opened, as growing it would move its members.
        // Reserving the current size doubles the total: 4, 4, 8, 16. Should m_More itself
        // reallocate, the blocks are moved and their members stay in place.
        if (size > 0) last = &m_More.emplace_back();
        last->reserve(std::max<size_t>(4, size));
    }
    Member& member = last->emplace_back(std::move(key), std::move(value));
    // 64 slots serve up to 32 members; the 33rd drops the index.
    if (m_Index.size() < Size() * 2)
        m_Index.clear(); // too small: built again by the next search
    else
        AddToIndex(member.Key, Size() - 1);
    return member.Item;
}

bool Table::Remove(std::string_view key) {
    size_t i = IndexOf(key);
    if (i == Size()) return false;
    size_t block = 0;
    for (; i >= BlockAt(block).size(); ++block) i -= BlockAt(block).size();
    // Later members of this block move down by one, so pointers to them no longer fit; other
    // blocks are untouched. Positions after the gap change too, hence the index is dropped.
    BlockAt(block).erase(BlockAt(block).begin() + ptrdiff_t(i));
    m_Index.clear();
    return true;
}

void Table::Clear() { *this = Table(); }

bool operator==(const Table& a, const Table& b) {
    if (a.Size() != b.Size()) return false;
    // With equal sizes and unique keys, finding each member of `a` in `b` is enough; no second
    // pass is needed.
    for (const Table::Member& member : a) {
        const Value* other = b.Find(member.Key);
        if (!other || !(*other == member.Item)) return false;
    }
    return true;
}

} // namespace engine
