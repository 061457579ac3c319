#pragma once
// Digests, and bytes as text. Bytes travel in strings.
#include <optional>
#include <string>
#include <string_view>

namespace Plumo {

std::string Sha1(std::string_view bytes);   // 20 bytes
std::string Sha256(std::string_view bytes); // 32 bytes

std::string ToHex(std::string_view bytes); // two large digits a byte

// The standard alphabet, with padding. Anything that ToBase64 would not have written reads as nothing.
std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text);

} // namespace Plumo
