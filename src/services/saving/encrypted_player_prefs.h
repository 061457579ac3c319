#pragma once
// Keeps secure values in the preferences while there is no usable save file. Keys are hashed and values encrypted.
// Both depend on the device's id, so another device's entries aren't found. Tampering isn't detected.
#include <optional>
#include <string>
#include <string_view>

namespace Plumo::EncryptedPlayerPrefs {

void SetValue(std::string_view key, std::string_view value);
// Nothing for a key that was never set, and for an entry that can't be decrypted.
std::optional<std::string> GetValue(std::string_view key);
void RemoveKey(std::string_view key);

std::string GetHashString(std::string_view key);           // the entry's name: 40 hexadecimal digits
std::optional<std::string> Encrypt(std::string_view text); // Base64; nothing without the cipher
std::optional<std::string> Decrypt(std::string_view text);

} // namespace Plumo::EncryptedPlayerPrefs
