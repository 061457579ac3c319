/*
 * Computes digests of byte strings through OpenSSL and writes bytes as hexadecimal, Base64 or
 * percent-encoded text. The four hash functions differ only in the algorithm they hand to one
 * helper. Decoding Base64 runs the encoder again to check its own result, and percent-encoding
 * takes its digits from the hexadecimal function.
 */
#include "core/texts/digest.h"

#include <openssl/evp.h>

#include <cstdint>
#include <stdexcept>

namespace Plumo {

static std::string Digest(std::string_view bytes, const EVP_MD* kind) {
    // Room for the longest digest; the call below reports how much of it was used.
    std::string digest(EVP_MAX_MD_SIZE, '\0');
    unsigned size = 0;
    auto* begin = reinterpret_cast<unsigned char*>(digest.data());
    if (!EVP_Digest(bytes.data(), bytes.size(), begin, &size, kind, nullptr))
        throw std::runtime_error("the cryptographic library can't compute the digest");
    // Without the cut, an MD5 digest would carry zero bytes behind its 16.
    digest.resize(size);
    return digest;
}

std::string Md5(std::string_view bytes) { return Digest(bytes, EVP_md5()); }
std::string Sha1(std::string_view bytes) { return Digest(bytes, EVP_sha1()); }
std::string Sha256(std::string_view bytes) { return Digest(bytes, EVP_sha256()); }
std::string Sha512(std::string_view bytes) { return Digest(bytes, EVP_sha512()); }

std::string ToHex(std::string_view bytes) {
    constexpr char DIGITS[] = "0123456789ABCDEF";
    std::string text;
    text.reserve(bytes.size() * 2);
    // The casts matter where char is signed: a byte from 0x80 up would give a negative index. 0xAF
    // gives 10 and 15, so "AF".
    for (const char c : bytes) text += {DIGITS[uint8_t(c) >> 4], DIGITS[uint8_t(c) & 15]};
    return text;
}

std::string ToBase64(std::string_view bytes) {
    // Four characters for each three bytes begun: 5 bytes give (5 + 2) / 3 * 4 = 8, plus the NUL.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // the library writes a NUL after it
    const int size = EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                     reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()));
    text.resize(size_t(size));
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    if (text.size() % 4 != 0) return {};
    if (text.empty()) return std::string();
    std::string bytes(text.size() / 4 * 3, '\0');
    const int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                     reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
    // The library decodes padding as zero bytes: "TQ==" gives 3 bytes, of which 1 is real.
    const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    // Invalid text gives -1, which must be caught before the cast to size_t.
    if (size < int(padding)) return {};
    bytes.resize(size_t(size) - padding);
    // The library accepts white space around the text, and unused bits after its end.
    if (ToBase64(bytes) != text) return {};
    return bytes;
}

std::string PercentEncoded(std::string_view text) {
    std::string encoded;
    for (const char& c : text) {
        // Plain ranges don't depend on the locale. Each byte of a UTF-8 character is encoded by
        // itself: "é" becomes "%C3%A9".
        const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
        if (isLetter || (c >= '0' && c <= '9') || std::string_view("-._~").find(c) != std::string_view::npos)
            encoded += c;
        else
            encoded += "%" + ToHex({&c, 1});
    }
    return encoded;
}

} // namespace Plumo
