/*
 * Turns a stored value into the kind its reader wants, and reports failure as false instead of an
 * exception. Conversions use the invariant number format.
 */
#include "persistence/stored_value.h"

#include "core/texts/table_reader.h"

#include <cmath>

namespace Plumo {

using engine::Value;

template <class T> static bool Converted(const Value& value, T& result) {
    try {
        // If the conversion throws, nothing has been assigned, so the caller's default survives.
        result = detail::Convert<T>(value, NumberFormat::INVARIANT);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

bool ReadAs(const Value& value, bool& result) { return Converted(value, result); }
bool ReadAs(const Value& value, int32_t& result) { return Converted(value, result); }
bool ReadAs(const Value& value, double& result) {
    // Texts of these three are matched by their spelling, before the ordinary conversion.
    for (const double odd : {double(NAN), double(INFINITY), -double(INFINITY)}) {
        if (!value.IsText() || value.Text() != RoundTripText(odd)) continue;
        result = odd;
        return true;
    }
    return Converted(value, result);
}
// Goes through double, so it accepts the same special texts.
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
