#pragma once
// Settings of cloud saving: the configuration "CloudSaving", which comes only from the data server, and the asset
// that lists the keys to mirror.
#include "engine/objects/asset.h"
#include "services/cloud/table_key.h"
#include "services/configuration/filterable_configuration.h"

namespace com::plumo::saving::cloud {

class CloudConfiguration final : public PlumoStudios::Configurations::FilterableConfiguration {
public:
    static constexpr const char* CONFIG_FILENAME = "CloudSaving";

    std::string Key() const override { return CONFIG_FILENAME; }
    bool IsCacheEnabled() const override { return false; } // off until the server has answered
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;
    void SetDefaultUrl(std::string url) { m_TargetUrl = m_DefaultUrl = std::move(url); }

    bool Enabled() const { return m_Enabled; }
    bool DistributeNewIDs() const { return m_DistributeNewIDs; } // to a device that has none
    float BatchTime() const { return m_BatchTime; }
    int BatchLimit() const { return m_BatchLimit; }
    const std::string& TargetUrl() const { return m_TargetUrl; }
    const std::string& AccountTable() const { return m_AccountTable; }

private:
    bool m_Enabled = false, m_DistributeNewIDs = false;
    float m_BatchTime = 30; // seconds
    int m_BatchLimit = 5;   // that many changes are sent without waiting for BatchTime
    std::string m_DefaultUrl, m_TargetUrl, m_TargetStagingUrl, m_AccountTable = "PlumoAccountIDs";
};

struct ICloudKey {
    static void Describe(engine::Type<ICloudKey>& type);
    std::string m_KeyName;
    bool m_IsEncrypted = false;
};

class CloudKeys final : public engine::Asset {
public:
    static void Describe(engine::Type<CloudKeys>& type);
    const std::vector<TableKey>& Keys() const { return m_TableKeys; }
    const std::vector<ICloudKey>& ICloudKeys() const { return m_ICloudKeys; } // for the platform's own store
    bool IsICloudKey(std::string_view name) const;

private:
    std::vector<TableKey> m_TableKeys;
    std::vector<ICloudKey> m_ICloudKeys;
};

} // namespace com::plumo::saving::cloud
