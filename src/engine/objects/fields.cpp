/*
 * Turns values from content into fields of plain types, with one ReadField overload for each type.
 * Whole numbers and floats go through ReadNumber, and vectors, rectangles, quaternions and colours
 * given as lists go through ReadNumbers, which builds on it. A value of an unsuitable kind or size
 * ends in ContentReader::Fail, which does not return, so the code after a check relies on it. The
 * functions in detail do the part of the header's templates that does not depend on the field's
 * type: enumerations, lists and tables.
 */
#include "engine/objects/fields.h"

#include "engine/objects/numbers.h"

#include <cmath>
#include <limits>

namespace engine {

static double ReadNumber(const Value& value, ContentReader& reader) {
    if (!value.IsNumber()) reader.Fail("a number is expected, not " + value.ToText());
    return value.Number();
}

// Compares as double, so 3.0 is accepted for a whole field while 2.5 is refused. NaN fails the
// first test because it differs from itself, and the infinities fail the range tests.
template <class T> static void ReadWhole(T& field, const Value& value, ContentReader& reader) {
    const double number = ReadNumber(value, reader);
    if (number != std::floor(number) || number < double(std::numeric_limits<T>::min()) ||
        number > double(std::numeric_limits<T>::max()))
        reader.Fail("a whole number in range is expected, not " + value.ToText());
    // An int64_t is converted directly, because a double holds whole numbers exactly only up to
    // 2^53 and would change larger ones.
    field = value.Holds<int64_t>() ? T(value.As<int64_t>()) : T(number);
}

void ReadField(bool& field, const Value& value, ContentReader& reader) {
    if (!value.Holds<bool>()) reader.Fail("true or false is expected, not " + value.ToText());
    field = value.As<bool>();
}
void ReadField(int32_t& field, const Value& value, ContentReader& reader) { ReadWhole(field, value, reader); }
void ReadField(uint32_t& field, const Value& value, ContentReader& reader) {
    ReadWhole(field, value, reader);
}
void ReadField(int64_t& field, const Value& value, ContentReader& reader) { ReadWhole(field, value, reader); }
void ReadField(float& field, const Value& value, ContentReader& reader) {
    field = float(ReadNumber(value, reader));
}
void ReadField(double& field, const Value& value, ContentReader& reader) {
    field = ReadNumber(value, reader);
}

void ReadField(std::string& field, const Value& value, ContentReader& reader) {
    // Null counts as an empty text. References and resources read their paths through this
    // overload, so null clears them, too.
    if (value.IsNull())
        field.clear();
    else if (value.IsText())
        field = value.Text();
    else
        reader.Fail("a text is expected, not " + value.ToText());
}

// Writes to consecutive floats from the given address on and returns how many the list had. Floats
// beyond that count keep their values, so a caller that allows fewer than max must fill the rest
// itself.
static int ReadNumbers(float* numbers, int min, int max, const Value& value, ContentReader& reader) {
    const List& items = detail::ReadList(value, reader);
    const int count = int(items.size());
    if (count < min || count > max)
        reader.Fail(std::to_string(max) + " numbers are expected, not " + std::to_string(count));
    for (int i = 0; i < count; ++i) numbers[i] = float(ReadNumber(items[size_t(i)], reader));
    return count;
}

void ReadField(Vector2& field, const Value& value, ContentReader& reader) {
    ReadNumbers(&field.x, 2, 2, value, reader);
}
void ReadField(Vector3& field, const Value& value, ContentReader& reader) {
    if (ReadNumbers(&field.x, 2, 3, value, reader) == 2) field.z = 0;
}
void ReadField(Vector4& field, const Value& value, ContentReader& reader) {
    ReadNumbers(&field.x, 4, 4, value, reader);
}
void ReadField(Rect& field, const Value& value, ContentReader& reader) {
    ReadNumbers(&field.x, 4, 4, value, reader);
}

// Three numbers are angles. Four are x, y, z, w, but the constructor takes w first: [0, 0, 0, 1]
// becomes Quaternion(1, 0, 0, 0).
void ReadField(Quaternion& field, const Value& value, ContentReader& reader) {
    float numbers[4];
    if (ReadNumbers(numbers, 3, 4, value, reader) == 3)
        field = FromAngles({numbers[0], numbers[1], numbers[2]});
    else
        field = Quaternion(numbers[3], numbers[0], numbers[1], numbers[2]);
}

void ReadField(Color32& field, const Value& value, ContentReader& reader) {
    if (!value.IsText()) {
        // The fourth 255 is the alpha of a list with three numbers. [255, 0, 51] becomes 1, 0, 0.2
        // and alpha 1 after the division.
        float numbers[4] = {255, 255, 255, 255};
        ReadNumbers(numbers, 3, 4, value, reader);
        for (float& number : numbers) number /= 255;
        field = ToColor32({numbers[0], numbers[1], numbers[2], numbers[3]});
        return;
    }
    if (!ReadColor(value.Text(), field)) reader.Fail("a colour is #RRGGBB or #RRGGBBAA, not " + value.Text());
}

void ReadField(Color& field, const Value& value, ContentReader& reader) {
    if (value.IsText()) {
        field = ToColor(ReadAs<Color32>(value, reader));
        return;
    }
    // Set before reading, since a list of three numbers leaves alpha untouched.
    field.a = 1;
    ReadNumbers(&field.r, 3, 4, value, reader);
}

void ReadField(Value& field, const Value& value, ContentReader&) { field = value; }

// Makes the end of an error message: ", only Red, Blue" for two members, and nothing for a type
// without members.
static std::string Members(const EnumInfo& type) {
    std::string members;
    for (const EnumName& member : type.Names)
        members += (members.empty() ? ", only " : ", ") + std::string(member.Name);
    return members;
}

// A whole number is taken as it is, without a search among the names. In a list, members 1 and 4
// combine to 5, and an empty list gives 0.
int64_t detail::ReadEnum(const EnumInfo& type, const Value& value, ContentReader& reader) {
    const auto member = [&](const Value& item) {
        if (item.Holds<int64_t>()) return item.As<int64_t>();
        const auto found = item.IsText() ? type.Parse(item.Text()) : std::nullopt;
        if (!found) reader.Fail(std::string(type.Type) + " has no member " + item.ToText() + Members(type));
        return *found;
    };
    if (!value.IsList()) return member(value);
    int64_t flags = 0; // a list is a set of flags
    for (const Value& item : value.Items()) flags |= member(item);
    return flags;
}

const List& detail::ReadList(const Value& value, ContentReader& reader) {
    if (!value.IsList()) reader.Fail("a list is expected, not " + value.ToText());
    return value.Items();
}

const Table& detail::ReadTable(const Value& value, ContentReader& reader) {
    if (!value.IsTable()) reader.Fail("a table is expected, not " + value.ToText());
    return value.Members();
}

} // namespace engine
