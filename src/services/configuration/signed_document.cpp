/*
 * Checks documents against an RSA public key. The constructor turns the key's XML form into an
 * OpenSSL key once, and VerifyData then splits a document at its first NUL, decodes the signature
 * behind it and checks it with SHA-256 over an ASCII form of the text before it. A key that can't
 * be built leaves m_Key null, which fails each later check.
 */
#include "services/configuration/signed_document.h"

#include "core/texts/digest.h"
#include "core/texts/text.h"

#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>

namespace PlumoStudios::DataServerClientModule {

// Finds the tags as plain text, so a tag with attributes isn't recognised. A missing element, a
// closing tag before the opening one or bad Base64 gives an empty string.
// "<Exponent>AQAB</Exponent>" gives the bytes 01 00 01.
static std::string NumberIn(std::string_view xml, const std::string& element) {
    const std::string opening = "<" + element + ">";
    const size_t begin = xml.find(opening), end = xml.find("</" + element + ">");
    if (begin == xml.npos || end == xml.npos || end < begin) return {};
    const size_t from = begin + opening.size();
    return Plumo::FromBase64(Plumo::Trimmed(xml.substr(from, end - from))).value_or("");
}

static BIGNUM* ToNumber(const std::string& bytes) {
    return BN_bin2bn(reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()), nullptr);
}

DocumentVerifier::DocumentVerifier(std::string_view publicKey) {
    const std::string modulus = NumberIn(publicKey, "Modulus"), exponent = NumberIn(publicKey, "Exponent");
    if (modulus.empty() || exponent.empty()) return;
    BIGNUM *n = ToNumber(modulus), *e = ToNumber(exponent);
    OSSL_PARAM_BLD* parts = OSSL_PARAM_BLD_new();
    // The builder keeps only pointers to n and e until OSSL_PARAM_BLD_to_param copies them, so
    // neither may be freed before that call.
    OSSL_PARAM_BLD_push_BN(parts, OSSL_PKEY_PARAM_RSA_N, n);
    OSSL_PARAM_BLD_push_BN(parts, OSSL_PKEY_PARAM_RSA_E, e);
    OSSL_PARAM* parameters = OSSL_PARAM_BLD_to_param(parts);
    EVP_PKEY_CTX* context = EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr);
    EVP_PKEY* key = nullptr;
    if (EVP_PKEY_fromdata_init(context) == 1 &&
        EVP_PKEY_fromdata(context, &key, EVP_PKEY_PUBLIC_KEY, parameters) == 1)
        m_Key = {key, EVP_PKEY_free};
    EVP_PKEY_CTX_free(context);
    OSSL_PARAM_free(parameters);
    OSSL_PARAM_BLD_free(parts);
    BN_free(n);
    BN_free(e);
}

// The server signs an ASCII text: every other character is replaced by "?", those beyond U+FFFF by two.
static std::string SignedText(std::string_view json) {
    std::string text;
    text.reserve(json.size());
    for (size_t at = 0; at < json.size();) {
        // UTF-8 bytes below 0x80 are whole characters. For longer sequences the loop relies on
        // ReadCodePoint to move the position on: "Zoë", four bytes, becomes "Zo?".
        if (uint8_t(json[at]) < 0x80)
            text += json[at++];
        else
            text += Plumo::ReadCodePoint(json, at) > 0xFFFF ? "??" : "?";
    }
    return text;
}

bool DocumentVerifier::VerifyData(std::string_view document) const {
    const size_t separator = document.find('\0');
    if (!m_Key || separator == document.npos) return false;
    const std::optional<std::string> signature = Plumo::FromBase64(document.substr(separator + 1));
    if (!signature || signature->empty()) return false;
    const std::string text = SignedText(document.substr(0, separator));
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // Only 1 means a match. OpenSSL reports some errors as negative numbers, which a plain truth
    // test would accept.
    return EVP_DigestVerifyInit(context.get(), nullptr, EVP_sha256(), nullptr, m_Key.get()) == 1 &&
           EVP_DigestVerify(context.get(), reinterpret_cast<const unsigned char*>(signature->data()),
                            signature->size(), reinterpret_cast<const unsigned char*>(text.data()),
                            text.size()) == 1;
}

} // namespace PlumoStudios::DataServerClientModule
