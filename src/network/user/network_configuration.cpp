/*
 * Fills the network's settings from JSON and hands out the mapping from Android packages to app
 * codes. Addresses that the JSON leaves out are built from the initializer's settings. The mapping
 * is one shared object: it starts with built-in pairs, loading adds pairs or replaces codes, and
 * PackageIdMap shows it only after a file with content was loaded.
 */
#include "network/user/network_configuration.h"

#include "network/user/network_service.h"
#include "persistence/json_file.h"

namespace Plumo::PlumoNetwork {

using PlumoStudios::Configurations::JSONFile;
using PlumoStudios::Configurations::Read;

engine::PerRun<PlumoStudiosAndroidPackageIds> PlumoStudiosAndroidPackageIds::DEFAULT_PACKAGE_MAPPING;

PlumoStudiosAndroidPackageIds::PlumoStudiosAndroidPackageIds()
    : PackageMap{{"com.plumo.ruzirerid", "RUZ"},
                 {"com.plumo.aaa", "AAA"},
                 {"com.plumo.bbb", "BBB"},
                 {"com.plumo.ccc", "CCC"}} {}

// A service's address with a path of its own; nothing while there is no address.
static std::string Under(const std::string& address, const char* path) {
    return address.empty() ? std::string() : address + path;
}

void PlumoNetworkConfiguration::LoadFromJsonFile(const JSONFile& file) {
    // A file without content changes nothing, so the values of an earlier load stay in force.
    if (!ContainsContent(&file)) return;
    const PlumoNetworkSettings* settings = PlumoNetworkInitializer::Settings();
    const std::string files = settings ? settings->m_ContentUrl : "",
                      api = settings ? settings->m_ApiUrl : "";

    Enabled = Read(file, "Enabled", true);
    ProviderToken = Read(file, "ProviderToken", "100001");
    BaseURI = Read(file, "BaseURI", Under(files, "/prod/{0}"));
    ResumeLaunchInterval = Read(file, "ResumeLaunchInterval", 3600.0);
    BaseAPIURL = Read(file, "BaseAPIProdURL", Under(api, "/live/v1/google-get-user-properties"));
    APIKey = Read(file, "ProdAPIKey", "");

    m_HasContent = true;
    // Merged into the pairs that are there: a package that the file does not list keeps its code.
    // Empty package names and codes that are empty or not text are skipped.
    for (const auto& [package, code] : Read(file, "PackageIdMap", engine::Table()))
        if (!package.empty() && code.IsText() && !code.Text().empty())
            PlumoStudiosAndroidPackageIds::DEFAULT_PACKAGE_MAPPING[package] = code.Text();
}

std::string PlumoNetworkConfiguration::ProjectID() {
    const PlumoNetworkSettings* settings = PlumoNetworkInitializer::Settings();
    return settings ? settings->m_ProjectID : std::string();
}
std::string PlumoNetworkConfiguration::CampaignTokenPrefix() { return "PLN_" + ProjectID(); }

const PackageMap& PlumoNetworkConfiguration::PackageIdMap() {
    // Static because callers get a reference, which must outlive the call.
    static const PackageMap NOTHING;
    return m_HasContent ? PlumoStudiosAndroidPackageIds::DEFAULT_PACKAGE_MAPPING : NOTHING;
}

} // namespace Plumo::PlumoNetwork
