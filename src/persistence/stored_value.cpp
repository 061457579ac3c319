#include "persistence/stored_value.h"

#include "core/text.h"
#include "engine/errors.h"

#include <cmath>

namespace Plumo {

using engine::Value;

template <class T> static bool Parsed(const std::string& text, T& result, T (*parse)(std::string_view)) {
    try {
        result = parse(text);
        return true;
    } catch (const engine::FormatError&) {
        return false;
    } catch (const engine::OverflowError&) {
        return false;
    }
}

bool ReadAs(const Value& value, bool& result) {
    if (value.IsText()) return Parsed(value.Text(), result, ParseBool);
    const bool isNumber = value.IsNumber();
    if (isNumber) result = value.Number() != 0;
    else if (value.Holds<bool>()) result = value.As<bool>();
    return isNumber || value.Holds<bool>();
}

bool ReadAs(const Value& value, int32_t& result) {
    if (value.IsText())
        return Parsed<int32_t>(value.Text(), result, [](auto text) { return ParseInt(text, NumberFormat::INVARIANT); });
    double number = 0;
    if (!ReadAs(value, number)) return false;
    number = std::nearbyint(number);
    if (!(number >= INT32_MIN && number <= INT32_MAX)) return false;
    result = int32_t(number);
    return true;
}

bool ReadAs(const Value& value, double& result) {
    if (value.IsNumber()) result = value.Number();
    else if (value.Holds<bool>()) result = value.As<bool>();
    else if (value.Is("NaN")) result = NAN;
    else if (value.Is("Infinity")) result = INFINITY;
    else if (value.Is("-Infinity")) result = -INFINITY;
    else if (value.IsText())
        return Parsed<double>(value.Text(), result, [](auto text) { return ParseDouble(text, NumberFormat::INVARIANT); });
    else return false;
    return true;
}

bool ReadAs(const Value& value, float& result) {
    double number = 0;
    if (!ReadAs(value, number)) return false;
    result = float(number);
    return true;
}

bool ReadAs(const Value& value, std::string& result) {
    if (value.IsList() || value.IsTable()) return false;
    result = ToText(value, NumberFormat::INVARIANT);
    return true;
}

} // namespace Plumo
