#pragma once
// What the data server signs: a JSON text, a NUL, and the signature of the text in Base64. Nothing of a document
// is read before its signature was found good, whether it comes from the net or from the disk.
//
// May be used on any thread.
#include <memory>
#include <string>
#include <string_view>

struct evp_pkey_st;

namespace PlumoStudios::DataServerClientModule {

class DocumentVerifier {
public:
    DocumentVerifier() = default; // believes nothing
    // An RSA key as <RSAKeyValue><Modulus>...</Modulus><Exponent>...</Exponent></RSAKeyValue>, the numbers in
    // Base64. One that can't be read believes nothing.
    explicit DocumentVerifier(std::string_view publicKey);

    bool HasKey() const { return m_Key != nullptr; }
    bool VerifyData(std::string_view document) const;

private:
    std::shared_ptr<evp_pkey_st> m_Key;
};

} // namespace PlumoStudios::DataServerClientModule
