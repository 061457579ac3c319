#pragma once
#include <charconv>
#include <string_view>

namespace engine {

// A text that is a number and nothing else, whatever the device's language: no blanks, no plus. False for any other.
template <class T> bool ReadNumber(std::string_view text, T& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

} // namespace engine
