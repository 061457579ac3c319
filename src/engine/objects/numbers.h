#pragma once
#include "engine/objects/vectors.h"

#include <charconv>
#include <concepts>
#include <string_view>

namespace engine {

// Parses a text that is a number and nothing else: no blanks, no plus; the device's language doesn't matter. Otherwise false.
template <std::integral T> bool ReadNumber(std::string_view text, T& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}
// The same for floating-point numbers. Too small ones become 0; too large ones become infinite and give false.
bool ReadNumber(std::string_view text, double& number);
bool ReadNumber(std::string_view text, float& number);

// "#RRGGBB" or "#RRGGBBAA" and nothing else.
inline bool ReadColor(std::string_view text, Color32& color) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return false;
    uint32_t bits = 0;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data() + 1, end, bits, 16).ptr != end) return false;
    if (text.size() == 7) bits = bits << 8 | 0xFF;
    color = {uint8_t(bits >> 24), uint8_t(bits >> 16), uint8_t(bits >> 8), uint8_t(bits)};
    return true;
}

} // namespace engine
