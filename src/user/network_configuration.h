#pragma once
// The configuration "PlumoNetwork": where the maker's network keeps its files and takes questions, and which apps are
// the maker's. Addresses that it doesn't name are those of the module's settings; without an address there is no request.
#include "engine/objects/per_run.h"
#include "services/configuration/filterable_configuration.h"
#include "user/installed_apps.h"

#include <string>

namespace Plumo::PlumoNetwork {

struct PlumoStudiosAndroidPackageIds : PackageMap {
    PlumoStudiosAndroidPackageIds();
    // Documents add to it, for the rest of the run.
    static engine::PerRun<PlumoStudiosAndroidPackageIds> DEFAULT_PACKAGE_MAPPING;
};

class PlumoNetworkConfiguration final : public PlumoStudios::Configurations::FilterableConfiguration {
public:
    std::string Key() const override { return "PlumoNetwork"; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;

    static std::string ProjectID();
    static std::string CampaignTokenPrefix(); // "PLN_XYZ"
    static const PackageMap& PackageIdMap();  // empty until the first content

    bool Enabled = false;
    std::string ProviderToken;
    std::string BaseURI;                // of each file, with "{0}" for its name
    double ResumeLaunchInterval = 3600; // seconds in the background after which a return counts as a launch
    std::string BaseAPIURL;
    std::string APIKey;

private:
    inline static engine::PerRun<bool> m_HasContent;
};

} // namespace Plumo::PlumoNetwork
