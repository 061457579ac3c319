#pragma once
// Texts with values in them, and numbers as texts.
//
//     Format("Missing GameInitializer (\"Resources/{0}\").", path)
//
// A placeholder is {index}, or {index:format} with one of the formats F2 (fixed decimals), N2 (the same with group
// separators), D3 (an integer with at least that many digits), 00 (the same); "{{" and "}}" are braces. A
// placeholder without its value throws FormatError. Numbers are written and read as 1,234.5 whatever the device's
// language, because documents and other programs use that form.
#include "engine/objects/value.h"

#include <algorithm>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace Plumo {

// The shortest text of at most 15 digits that reads back as the same number, else 17 digits; "1E+15" from there on.
std::string RoundTripText(double number);
// At most 15 digits, as people read it.
std::string GeneralText(double number);
std::string GeneralText(float number); // at most 7 digits: 0.1f is "0.1"
// The value as part of a text: null is empty, a boolean is "True" or "False".
std::string ToText(const engine::Value& value);

std::string FormatValues(std::string_view format, std::initializer_list<engine::Value> values);

namespace detail {
engine::Value AsValue(float number); // written with a float's few digits
template <class T> engine::Value AsValue(const T& value) { return value; }
} // namespace detail

template <class... Values> std::string Format(std::string_view format, const Values&... values) {
    return FormatValues(format, {detail::AsValue(values)...});
}

// A decimal number as people write it: white space around it, a sign before or after, group separators, a
// fraction, an exponent. Anything else throws FormatError; what a double can't hold throws OverflowError.
double ParseDouble(std::string_view text);
// White space and one sign around digits; else FormatError or OverflowError.
int32_t ParseInt(std::string_view text);
// "True" or "False" in any letter case, white space around it; else FormatError.
bool ParseBool(std::string_view text);

// UTF-8. Reads the character at `at` and moves past it; U+FFFD for invalid bytes.
uint32_t ReadCodePoint(std::string_view text, size_t& at);
void AppendCodePoint(std::string& text, uint32_t code);

std::string_view Trimmed(std::string_view text); // without white space at both ends
// The parts between any of the separators, empty ones included. An empty text has none.
std::vector<std::string_view> Split(std::string_view text, std::string_view separators);
// Appends a part, after a separator if it isn't the first.
void Join(std::string& text, std::string_view part, std::string_view separator = ",");
// Whether one of them is that text.
template <class Texts> bool Contains(const Texts& texts, std::string_view text) {
    return std::find(std::begin(texts), std::end(texts), text) != std::end(texts);
}
std::string ReplaceAll(std::string text, std::string_view from, std::string_view to);

// Letter case, of ASCII letters only: for codes and names, whatever the device's language.
constexpr char ToLower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
constexpr char ToUpper(char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; }
std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

// Below, at or above 0, in the order in which people look names up: a, B, c, É, f.
int CompareNames(std::string_view a, std::string_view b);

} // namespace Plumo
