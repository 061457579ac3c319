// An entry's text is the key's length in digits, the value and the device's identifier, encrypted with RC2 (80 bits, CBC)
// and encoded as Base64. The cipher's key is the identifier's beginning; the initialisation vector comes from its end.
#include "services/saving/encrypted_player_prefs.h"

#include "core/texts/digest.h"
#include "engine/host/device.h"
#include "engine/host/preferences.h"
#include "engine/objects/log.h"

#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/provider.h>

#include <algorithm>
#include <memory>

namespace Plumo::EncryptedPlayerPrefs {

using engine::Preferences;

namespace {

constexpr size_t KEY_SIZE = 10;
// Part of the hash that names an entry. Never change them: existing entries couldn't be found any more.
constexpr const char *NAME_PREFIX = "u8W80VQMH7b6QSL0", *NAME_SUFFIX = "cpc8hNNtxw5EbN0o";

// OpenSSL has this old cipher in its "legacy" provider, which gets a library context of its own: loaded into the
// common one, it would switch off the default provider.
const EVP_CIPHER* Cipher() {
    static EVP_CIPHER* const CIPHER = [] {
        OSSL_LIB_CTX* library = OSSL_LIB_CTX_new();
        OSSL_PROVIDER_load(library, "legacy");
        return EVP_CIPHER_fetch(library, "RC2-CBC", nullptr);
    }();
    return CIPHER;
}

std::optional<std::string> RunCipher(std::string_view bytes, bool encrypt) {
    const std::string device = engine::Device::Id();
    if (device.size() < KEY_SIZE || !Cipher()) {
        engine::Log::Once(engine::eLogLevel::ERROR,
                          "values can't be encrypted on this device and are not saved");
        return {};
    }
    const auto* key = reinterpret_cast<const unsigned char*>(device.data());
    const auto* vector = key + device.size() - KEY_SIZE;

    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  EVP_CIPHER_CTX_free);
    size_t bits = KEY_SIZE * 8;
    const OSSL_PARAM parameters[] = {OSSL_PARAM_construct_size_t(OSSL_CIPHER_PARAM_RC2_KEYBITS, &bits),
                                     OSSL_PARAM_construct_end()};
    std::string result(bytes.size() + 8, '\0');
    auto* out = reinterpret_cast<unsigned char*>(result.data());
    int size = 0, rest = 0;
    const bool isDone =
        EVP_CipherInit_ex2(context.get(), Cipher(), nullptr, nullptr, encrypt, nullptr) &&
        EVP_CIPHER_CTX_set_key_length(context.get(), int(KEY_SIZE)) &&
        EVP_CIPHER_CTX_set_params(context.get(), parameters) &&
        EVP_CipherInit_ex2(context.get(), nullptr, key, vector, encrypt, nullptr) &&
        EVP_CipherUpdate(context.get(), out, &size, reinterpret_cast<const unsigned char*>(bytes.data()),
                         int(bytes.size())) &&
        EVP_CipherFinal_ex(context.get(), out + size, &rest);
    if (!isDone) return {};
    result.resize(size_t(size + rest));
    return result;
}

// The key's length in characters.
std::string LengthOf(std::string_view key) {
    return std::to_string(std::ranges::count_if(key, [](char c) { return (uint8_t(c) & 0xC0) != 0x80; }));
}

} // namespace

std::string GetHashString(std::string_view key) {
    return ToHex(Sha1(NAME_PREFIX + engine::Device::Id() + std::string(key) + NAME_SUFFIX));
}

std::optional<std::string> Encrypt(std::string_view text) {
    const std::optional<std::string> bytes = RunCipher(text, true);
    return bytes ? std::optional(ToBase64(*bytes)) : std::nullopt;
}

std::optional<std::string> Decrypt(std::string_view text) {
    const std::optional<std::string> bytes = FromBase64(text);
    return bytes ? RunCipher(*bytes, false) : std::nullopt;
}

void SetValue(std::string_view key, std::string_view value) {
    const std::optional<std::string> text = Encrypt(LengthOf(key).append(value) + engine::Device::Id());
    if (text) Preferences::SetText(GetHashString(key), *text);
}

std::optional<std::string> GetValue(std::string_view key) {
    const std::string name = GetHashString(key);
    if (!Preferences::Has(name)) return {};
    const std::optional<std::string> text = Decrypt(Preferences::GetText(name));
    const size_t before = LengthOf(key).size(), behind = engine::Device::Id().size();
    if (!text || text->size() < before + behind) return {};
    return text->substr(before, text->size() - before - behind);
}

void RemoveKey(std::string_view key) { Preferences::Delete(GetHashString(key)); }

} // namespace Plumo::EncryptedPlayerPrefs
