#pragma once
// The application's ids at an ad network, from a text resource that also has a digest of them:
//
//     {"ids": ["a", "b"], "hash": "..."}
#include <string>
#include <vector>

namespace Plumo::Advertisements {

class MasterKey {
public:
    explicit MasterKey(const std::string& path);
    void Load(const std::string& salt); // computes the digest
    bool IsSupported() const { return m_IsSupported; }
    const std::vector<std::string>& AppKeys() const { return m_Ids; }
    bool SecuritySignMatch() const { return !m_Hash.empty() && m_ComputedHash == m_Hash; }

private:
    bool m_IsSupported = false; // the resource exists
    std::vector<std::string> m_Ids;
    std::string m_Hash, m_ComputedHash;
};

namespace AdKeyEncryption {
// SHA-512 (not SHA-1, as the name says) of data + salt, in lower-case hexadecimal digits.
std::string SHA1HashStringForUTF8String(const std::string& salt, const std::string& data);
} // namespace AdKeyEncryption

} // namespace Plumo::Advertisements
