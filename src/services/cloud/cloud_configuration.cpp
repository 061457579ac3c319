/*
 * Fills the settings of cloud saving from a JSON file and describes the fields of the key lists,
 * so that they can be loaded as an asset. A missing field gets the default given here.
 */
#include "services/cloud/cloud_configuration.h"

#include "core/documents/json_file.h"

#include <algorithm>

namespace com::plumo::saving::cloud {

REGISTER_TYPE(CloudKeys)

void CloudConfiguration::LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) {
    using PlumoStudios::Configurations::Read;
    m_Enabled = Read(file, "Enabled", false);
    m_DistributeNewIDs = Read(file, "DistributeNewIDs", false);
    // The lower bounds keep the batch timer from firing with almost no pause and the limit from
    // being reached by an empty queue; 0 becomes 1 in both.
    m_BatchTime = std::max(1.0f, Read(file, "BatchTime", 30.0f));
    m_BatchLimit = std::max(1, Read(file, "BatchLimit", 5));
    m_TargetUrl = Read(file, "Url", m_DefaultUrl);
    m_TargetStagingUrl = Read(file, "StagingUrl", "");
    m_AccountTable = Read(file, "AccountTable", "PlumoAccountIDs");
}

void ICloudKey::Describe(engine::Type<ICloudKey>& type) {
    type.Field("m_KeyName", &ICloudKey::m_KeyName);
    type.Field("m_IsEncrypted", &ICloudKey::m_IsEncrypted);
}

bool CloudKeys::IsICloudKey(std::string_view name) const {
    return std::ranges::find(m_ICloudKeys, name, &ICloudKey::m_KeyName) != m_ICloudKeys.end();
}

void CloudKeys::Describe(engine::Type<CloudKeys>& type) {
    type.Inherits<engine::Asset>();
    type.Field("m_TableKeys", &CloudKeys::m_TableKeys);
    type.Field("m_ICloudKeys", &CloudKeys::m_ICloudKeys);
}

} // namespace com::plumo::saving::cloud
