#pragma once
// The configuration "PlumoNetwork": the URLs of the maker's network, for its files and its API, and the list of the
// maker's apps. Missing URLs come from the module's settings. Without a URL no request is sent.
#include "engine/objects/runtime_scoped.h"
#include "services/configuration/filterable_configuration.h"
#include "user/installed_apps.h"

#include <string>

namespace Plumo::PlumoNetwork {

struct PlumoStudiosAndroidPackageIds : PackageMap {
    PlumoStudiosAndroidPackageIds();
    // Documents add to it, for the rest of the run.
    static engine::RuntimeScoped<PlumoStudiosAndroidPackageIds> DEFAULT_PACKAGE_MAPPING;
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
    std::string BaseURI;                // the URL of a file, with "{0}" for its name
    double ResumeLaunchInterval = 3600; // seconds in the background after which a return counts as a launch
    std::string BaseAPIURL;
    std::string APIKey;

private:
    inline static engine::RuntimeScoped<bool> m_HasContent;
};

} // namespace Plumo::PlumoNetwork
