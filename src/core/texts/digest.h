#pragma once
// Digests, and bytes as text. Bytes travel in strings.
#include <optional>
#include <string>
#include <string_view>

namespace Plumo {

std::string Md5(std::string_view bytes);    // 16 bytes; tells accidents apart, never attacks
std::string Sha1(std::string_view bytes);   // 20 bytes
std::string Sha256(std::string_view bytes); // 32 bytes
std::string Sha512(std::string_view bytes); // 64 bytes

std::string ToHex(std::string_view bytes); // two large digits a byte

// The standard alphabet, with padding. Anything that ToBase64 would not have written reads as nothing.
std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text);

// For a value in an address: all but letters, digits and "-._~" as "%20".
std::string PercentEncoded(std::string_view text);

} // namespace Plumo
