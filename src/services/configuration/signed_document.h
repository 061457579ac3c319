#pragma once
// A signed document of the data server: a JSON text, a NUL, and the text's signature in Base64. Documents are parsed
// only after their signature has been verified, whether they come from the network or from the cache.
//
// May be used on any thread.
#include <memory>
#include <string>
#include <string_view>

struct evp_pkey_st;

namespace PlumoStudios::DataServerClientModule {

class DocumentVerifier {
public:
    DocumentVerifier() = default; // without a key no document is valid
    // An RSA key as <RSAKeyValue><Modulus>...</Modulus><Exponent>...</Exponent></RSAKeyValue>, the numbers in Base64.
    // With an unreadable key no document is valid.
    explicit DocumentVerifier(std::string_view publicKey);

    bool HasKey() const { return m_Key != nullptr; }
    bool VerifyData(std::string_view document) const;

private:
    std::shared_ptr<evp_pkey_st> m_Key;
};

} // namespace PlumoStudios::DataServerClientModule
