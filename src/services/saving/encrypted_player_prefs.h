#pragma once
// Where values that matter live while there is no save file: among the preferences, with neither their key
// nor their text to be read there. Both depend on the device, so that entries of another one are not found. A
// changed entry isn't noticed.
#include <optional>
#include <string>
#include <string_view>

namespace Plumo::EncryptedPlayerPrefs {

void SetValue(std::string_view key, std::string_view value);
// Nothing for a key that was never set, and for an entry that can't be deciphered.
std::optional<std::string> GetValue(std::string_view key);
void RemoveKey(std::string_view key);

std::string GetHashString(std::string_view key);           // the entry's name: 40 hexadecimal digits
std::optional<std::string> Encrypt(std::string_view text); // Base64; nothing without the cipher
std::optional<std::string> Decrypt(std::string_view text);

} // namespace Plumo::EncryptedPlayerPrefs
