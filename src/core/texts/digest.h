#pragma once
// Hashes, and text encodings of binary data. Binary data is a std::string, too.
#include <optional>
#include <string>
#include <string_view>

namespace Plumo {

std::string Md5(std::string_view bytes);    // 16 bytes; detects accidental changes, not attacks
std::string Sha1(std::string_view bytes);   // 20 bytes
std::string Sha256(std::string_view bytes); // 32 bytes
std::string Sha512(std::string_view bytes); // 64 bytes

std::string ToHex(std::string_view bytes); // two upper-case digits a byte

// The standard alphabet, with padding. FromBase64 gives no result for a text that ToBase64 wouldn't have written.
std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text);

// For a value in a URL: all but letters, digits and "-._~" as "%20".
std::string PercentEncoded(std::string_view text);

} // namespace Plumo
