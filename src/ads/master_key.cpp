/*
 * Reads a list of ids and their expected digest from a JSON resource, then computes the digest of
 * the ids with a salt from the caller. SecuritySignMatch compares the two, so it is false until
 * Load has run.
 */
#include "ads/master_key.h"

#include "core/documents/json.h"
#include "core/texts/digest.h"
#include "core/texts/table_reader.h"
#include "core/texts/text.h"
#include "engine/objects/resources.h"

namespace Plumo::Advertisements {

MasterKey::MasterKey(const std::string& path) {
    const auto resource = path.empty() ? nullptr : engine::Resources::Load<engine::TextResource>(path);
    if (!resource) return;
    const engine::Table keys = PlumoStudios::JsonUtilities::hashtableFromJson(resource->Text);
    m_IsSupported = true;
    m_Ids = Read(keys, "ids", m_Ids);
    m_Hash = Read(keys, "hash", "");
}

void MasterKey::Load(const std::string& salt) {
    std::string ids;
    // Joined in file order without separators: "a" and "b" with the salt "s" are hashed as "abs".
    for (const std::string& id : m_Ids) ids += id;
    if (m_IsSupported) m_ComputedHash = AdKeyEncryption::SHA1HashStringForUTF8String(salt, ids);
}

std::string AdKeyEncryption::SHA1HashStringForUTF8String(const std::string& salt, const std::string& data) {
    return ToLower(ToHex(Sha512(data + salt)));
}

} // namespace Plumo::Advertisements
