/*
 * Turns numbers and values into texts and back, with the small text helpers that both directions
 * use. For general notation DigitsOf takes a number apart into digits and an exponent and
 * FormatDigits puts them together; fixed notation goes through FormatFixed. FormatValues splits a
 * format at its placeholders and sends each value through FormatValue, which picks the notation.
 * ParseDouble and ParseInt strip white space and one sign with StripSign before they check the
 * digits.
 */
#include "core/texts/text.h"

#include "engine/objects/errors.h"
#include "engine/objects/numbers.h"

#include <unicode/ucol.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>

namespace Plumo {

namespace {

// The digits of a number without sign and the exponent of the first one.
struct Digits {
    char Text[24];
    int Count = 0;
    int Exponent = 0;
};

// Lets to_chars round and takes its text apart: 1500 at precision 15 is 1.50000000000000e+03,
// which leaves the digits 15 and the exponent 3. The number must be finite and without a sign.
Digits DigitsOf(double number, int precision) { // precision 0: as few as read back the same
    char text[40];
    const auto end =
        precision
            ? std::to_chars(text, text + sizeof(text), number, std::chars_format::scientific, precision - 1)
                  .ptr
            : std::to_chars(text, text + sizeof(text), number, std::chars_format::scientific).ptr;
    Digits digits;
    const char* at = text;
    for (; at < end && *at != 'e'; ++at)
        if (*at != '.') digits.Text[digits.Count++] = *at;
    ++at; // 'e'
    // from_chars takes a minus but no plus.
    if (*at == '+') ++at;
    std::from_chars(at, end, digits.Exponent);
    while (digits.Count > 1 && digits.Text[digits.Count - 1] == '0') --digits.Count;
    return digits;
}

// The number gives only its sign. Exponents from -4 to precision - 1 are written out, others with
// an E: 0.0001 stays as it is, 0.00001 becomes 1E-05.
std::string FormatDigits(double number, const Digits& digits, int precision) {
    std::string text;
    if (std::signbit(number)) text += '-';
    const int exponent = digits.Exponent;
    if (exponent <= -5 || exponent >= precision) {
        text += digits.Text[0];
        if (digits.Count > 1) text.append(".").append(digits.Text + 1, size_t(digits.Count - 1));
        char tail[16];
        std::snprintf(tail, sizeof(tail), "E%c%02d", exponent < 0 ? '-' : '+', std::abs(exponent));
        return text + tail;
    }
    if (exponent < 0) {
        // 0.00012 has the exponent -4, so three zeros follow the point before the digits 12.
        text.append("0").append(".").append(size_t(-exponent - 1), '0');
        return text.append(digits.Text, size_t(digits.Count));
    }
    for (int i = 0; i <= exponent; ++i) text += i < digits.Count ? digits.Text[i] : '0';
    if (digits.Count > exponent + 1)
        text.append(".").append(digits.Text + exponent + 1, size_t(digits.Count - exponent - 1));
    return text;
}

// NaN is tested first: it isn't greater than 0 and would pass for -Infinity.
const char* NonFinite(double number) {
    return std::isnan(number) ? "NaN" : number > 0 ? "Infinity" : "-Infinity";
}

std::string FormatFixed(double number, int decimals, bool grouped) {
    if (!std::isfinite(number)) return NonFinite(number);
    char digits[400];
    const auto end =
        std::to_chars(digits, digits + sizeof(digits), std::fabs(number), std::chars_format::fixed, decimals)
            .ptr;
    const std::string_view all(digits, size_t(end - digits));
    const size_t point = std::min(all.find('.'), all.size());
    // Decided on the rounded digits, so that -0.001 with two decimals is 0.00 and not -0.00.
    const bool isZero = all.find_first_not_of("0.") == std::string_view::npos;

    std::string text;
    if (std::signbit(number) && !isZero) text += '-';
    for (size_t i = 0; i < point; ++i) {
        // A comma goes where a multiple of three digits remains: 1234567 gets one at i = 1 and at
        // i = 4.
        if (grouped && i > 0 && (point - i) % 3 == 0) text += ',';
        text += all[i];
    }
    if (point < all.size()) text.append(".").append(all.substr(point + 1));
    return text;
}

// Pads the rounded number without its sign, so the minus doesn't count as a digit: -7 with three
// digits is -007.
std::string FormatInteger(double number, int digits) {
    std::string text = FormatFixed(std::fabs(number), 0, false);
    if (int(text.size()) < digits) text.insert(0, size_t(digits) - text.size(), '0');
    return number < 0 ? "-" + text : text;
}

// A value that isn't a number ignores its format. Zeros alone give the digit count by their
// length: 000 means three. F and N without a count have two decimals, D one digit.
std::string FormatValue(const engine::Value& value, std::string_view spec) {
    if (spec.empty() || !value.IsNumber()) return ToText(value);
    if (spec.find_first_not_of('0') == std::string_view::npos)
        return FormatInteger(value.Number(), int(spec.size()));
    int digits = spec.size() == 1 ? (spec[0] == 'D' ? 1 : 2) : 0;
    if (spec.size() > 1 &&
        std::from_chars(spec.data() + 1, spec.data() + spec.size(), digits).ptr != spec.end())
        throw engine::FormatError("Unknown number format: " + std::string(spec));
    switch (spec[0]) {
    case 'F': return FormatFixed(value.Number(), digits, false);
    case 'N': return FormatFixed(value.Number(), digits, true);
    case 'D': return FormatInteger(value.Number(), digits);
    case 'R': return RoundTripText(value.Number());
    }
    throw engine::FormatError("Unknown number format: " + std::string(spec));
}

bool IsSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

// Strips white space, and one sign from either end.
std::string_view StripSign(std::string_view text, bool& isNegative) {
    text = Trimmed(text);
    const auto strip = [&](char sign) {
        if (text.starts_with(sign))
            text.remove_prefix(1);
        else if (text.ends_with(sign))
            text.remove_suffix(1);
        else
            return false;
        return true;
    };
    // At most one sign goes. A second one, as in --5, stays and makes the callers refuse the text,
    // and so does a space after the sign.
    isNegative = strip('-');
    if (!isNegative) strip('+');
    return text;
}

[[noreturn]] void ThrowNotANumber(std::string_view text) {
    throw engine::FormatError("Not a number: \"" + std::string(text.substr(0, 40)) + "\"");
}

} // namespace

// 0.1 needs one digit and stays 0.1, while 0.1 + 0.2 needs more than 15 and becomes
// 0.30000000000000004. The sign of -0 is kept.
std::string RoundTripText(double number) {
    if (!std::isfinite(number)) return NonFinite(number);
    const Digits shortest = DigitsOf(std::fabs(number), 0);
    if (shortest.Count <= 15) return FormatDigits(number, shortest, 15);
    return FormatDigits(number, DigitsOf(std::fabs(number), 17), 17);
}

static std::string GeneralText(double number, int digits) {
    if (!std::isfinite(number)) return NonFinite(number);
    // Replaces -0 by 0, because FormatDigits would write its sign.
    return FormatDigits(number == 0 ? 0 : number, DigitsOf(std::fabs(number), digits), digits);
}
std::string GeneralText(double number) { return GeneralText(number, 15); }
std::string GeneralText(float number) { return GeneralText(number, 7); }

std::string ToText(const engine::Value& value) {
    if (value.IsNull()) return {};
    return value.GetKind() == engine::Value::Kind::Double ? GeneralText(value.Number()) : value.ToText();
}

// Goes through the float's shortest text: 0.1f becomes the double 0.1. Plain widening would show
// as 0.100000001490116 at 15 digits.
engine::Value detail::AsValue(float number) {
    char text[32];
    const auto end = std::to_chars(text, text + sizeof(text), number).ptr;
    double same = number;
    engine::ReadNumber({text, size_t(end - text)}, same);
    return same;
}

std::string FormatValues(std::string_view format, std::initializer_list<engine::Value> values) {
    const auto fail = [&] {
        throw engine::FormatError("Its placeholders don't match: \"" + std::string(format) + "\"");
    };
    std::string text;
    for (size_t at = 0; at < format.size(); ++at) {
        const char c = format[at];
        if (c != '{' && c != '}') {
            text += c;
            continue;
        }
        // This comes before the search for a placeholder, because the first brace of {{ would
        // otherwise open one.
        if (at + 1 < format.size() && format[at + 1] == c) {
            text += c;
            ++at;
            continue;
        }
        const size_t close = format.find('}', at);
        if (c == '}' || close == std::string_view::npos) fail();
        const std::string_view field = format.substr(at + 1, close - at - 1);
        size_t index = 0;
        // For 0:F2 this stops at the colon, with the index 0. An empty field has no number and
        // fails; values that no placeholder uses are ignored.
        const auto [end, error] = std::from_chars(field.data(), field.data() + field.size(), index);
        const bool hasSpec = end != field.data() + field.size();
        if (error != std::errc() || index >= values.size() || (hasSpec && *end != ':')) fail();
        text +=
            FormatValue(values.begin()[index], hasSpec ? field.substr(size_t(end - field.data()) + 1) : "");
        at = close;
    }
    return text;
}

double ParseDouble(std::string_view text) {
    const std::string_view whole = Trimmed(text);
    // The text between the parentheses may have its own sign, so (-5) is 5.
    if (whole.starts_with('(') && whole.ends_with(')') && whole.size() > 2 && whole[1] != '(')
        return -ParseDouble(whole.substr(1, whole.size() - 2)); // (5) is -5, as in accounts
    bool isNegative = false;
    std::string plain(StripSign(text, isNegative));
    // Keeps out words and a second sign before ReadNumber sees them.
    if (plain.empty() || !(plain[0] == '.' || (plain[0] >= '0' && plain[0] <= '9'))) ThrowNotANumber(text);
    const auto integral = plain.begin() + ptrdiff_t(std::min(plain.find('.'), plain.size()));
    // Only commas before the point are group separators, and their distance isn't checked: 1,234.5
    // becomes 1234.5 and 1,2 becomes 12.
    plain.erase(std::remove(plain.begin(), integral, ','), integral);

    double number = 0;
    if (!engine::ReadNumber(plain, number)) {
        // The number started at 0, so an infinite one comes from ReadNumber and means an overflow.
        if (!std::isinf(number)) ThrowNotANumber(text);
        throw engine::OverflowError("Too large a number: \"" + std::string(text.substr(0, 40)) + "\"");
    }
    return isNegative ? -number : number;
}

int32_t ParseInt(std::string_view text) {
    bool isNegative = false;
    const std::string_view digits = StripSign(text, isNegative);
    // from_chars would accept another minus here, so everything but digits is refused first.
    if (digits.empty() || digits.find_first_not_of("0123456789") != std::string_view::npos)
        ThrowNotANumber(text);
    int64_t number = 0;
    const auto error = std::from_chars(digits.data(), digits.data() + digits.size(), number).ec;
    // Negated before the range check, because -2147483648 fits and 2147483648 doesn't.
    if (isNegative) number = -number;
    if (error != std::errc() || number < INT32_MIN || number > INT32_MAX)
        throw engine::OverflowError("Too large an integer: \"" + std::string(text.substr(0, 40)) + "\"");
    return int32_t(number);
}

bool ParseBool(std::string_view text) {
    const std::string_view word = Trimmed(text);
    if (EqualsIgnoringCase(word, "true")) return true;
    if (EqualsIgnoringCase(word, "false")) return false;
    throw engine::FormatError("Neither True nor False: \"" + std::string(text.substr(0, 40)) + "\"");
}

// There must be a byte at `at`, because the macro reads it without looking at the length. Invalid
// bytes also move the position, so a loop over the text ends.
uint32_t ReadCodePoint(std::string_view text, size_t& at) {
    auto next = int32_t(at);
    UChar32 code = 0;
    U8_NEXT_OR_FFFD(text.data(), next, int32_t(text.size()), code);
    at = size_t(next);
    return uint32_t(code);
}

void AppendCodePoint(std::string& text, uint32_t code) {
    char bytes[U8_MAX_LENGTH];
    int32_t length = 0;
    U8_APPEND_UNSAFE(bytes, length, code);
    text.append(bytes, size_t(length));
}

// The result points into the given text and mustn't outlive it.
std::string_view Trimmed(std::string_view text) {
    while (!text.empty() && IsSpace(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsSpace(text.back())) text.remove_suffix(1);
    return text;
}

std::vector<std::string_view> Split(std::string_view text, std::string_view separators) {
    std::vector<std::string_view> parts;
    if (text.empty()) return parts;
    for (size_t end; (end = text.find_first_of(separators)) != text.npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    // What follows the last separator is a part too, even if it is empty: "a," gives two parts.
    parts.push_back(text);
    return parts;
}

void Join(std::string& text, std::string_view part, std::string_view separator) {
    if (!text.empty()) text += separator;
    text += part;
}

std::string ReplaceAll(std::string text, std::string_view from, std::string_view to) {
    // Moves past the inserted text, so a replacement that contains the searched text isn't
    // replaced again. The searched text mustn't be empty, because that is found everywhere.
    for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
        text.replace(at, from.size(), to);
    return text;
}

std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = ToLower(c);
    return lower;
}

std::string ToUpper(std::string_view text) {
    std::string upper(text);
    for (char& c : upper) c = ToUpper(c);
    return upper;
}

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return ToLower(x) == ToLower(y); });
}

int CompareNames(std::string_view a, std::string_view b) {
    UErrorCode error = U_ZERO_ERROR;
    // A comparison of bytes would put B before a and É after f. The collator is opened on the
    // first call and shared by all later ones.
    static UCollator* const order = ucol_open("", &error); // for the whole run
    return ucol_strcollUTF8(order, a.data(), int32_t(a.size()), b.data(), int32_t(b.size()), &error);
}

} // namespace Plumo
