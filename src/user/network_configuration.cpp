/*
 * Fills the network's configuration from a document and keeps the shared table of package codes. A
 * value missing from the document falls back to one built from the module's settings, or to a
 * constant. The table starts with built-in codes and grows with what documents add, and
 * PackageIdMap hides it until a document with content has been read.
 */
#include "user/network_configuration.h"

#include "core/documents/json_file.h"
#include "core/texts/text.h"
#include "user/network_service.h"

namespace Plumo::PlumoNetwork {

using PlumoStudios::Configurations::JSONFile;
using PlumoStudios::Configurations::Read;

engine::RuntimeScoped<PlumoStudiosAndroidPackageIds> PlumoStudiosAndroidPackageIds::DEFAULT_PACKAGE_MAPPING;

// The maker's other apps. Their packages end with their codes; documents name those that don't.
static constexpr std::string_view CODES[] = {
    "AAA", "BBB", "CCC", "KVX", "DDD", "EEE", "FFF", "GGG", "HHH", "III", "JJJ", "KKK", "LLL",
    "MMM", "NNN", "OOO", "PPP", "QQQ", "RRR", "SSS", "TTT", "UUU", "VVV", "WWW", "XXX", "YYY",
    "ZZZ", "ABC", "BCD", "CDE", "DEF", "EFG", "FGH", "GHI", "HIJ", "IJK", "JKL", "KLM", "LMN",
    "MNO", "NOP", "OPQ", "PQR", "QRS", "RST", "STU", "TUV", "UVW", "VWX", "WXY", "XYZ", "YZA"};

// This package doesn't end with its code, so it can't be built by the loop and is given in full.
PlumoStudiosAndroidPackageIds::PlumoStudiosAndroidPackageIds()
    : PackageMap{{"com.plumo.ruzirerid", "RUZ"}} {
    // The package is the code in lower case behind a common prefix: "KVX" becomes "com.plumo.kvx".
    for (const std::string_view code : CODES) emplace("com.plumo." + ToLower(code), code);
}

// Appends a path to a service's URL; empty without a URL.
static std::string AppendPath(const std::string& address, const char* path) {
    // A path alone would not be empty, and the check for an unassigned URL in RequestUserProperty
    // would let it through.
    return address.empty() ? std::string() : address + path;
}

void PlumoNetworkConfiguration::LoadFromJsonFile(const JSONFile& file) {
    // Without content the fields keep their values, and m_HasContent isn't set.
    if (!ContainsContent(&file)) return;
    const PlumoNetworkSettings* settings = PlumoNetworkInitializer::Settings();
    const std::string files = settings ? settings->m_ContentUrl : "",
                      api = settings ? settings->m_ApiUrl : "";

    Enabled = Read(file, "Enabled", true);
    ProviderToken = Read(file, "ProviderToken", "100001");
    // "{0}" stays in the text here; it is filled in when a file's name is known.
    BaseURI = Read(file, "BaseURI", AppendPath(files, "/prod/{0}"));
    ResumeLaunchInterval = Read(file, "ResumeLaunchInterval", 3600.0);
    BaseAPIURL = Read(file, "BaseAPIProdURL", AppendPath(api, "/live/v1/google-get-user-properties"));
    APIKey = Read(file, "ProdAPIKey", "");

    m_HasContent = true;
    // Adds packages and overwrites the codes of known ones. Leaving a package out doesn't remove
    // it, and empty names or codes are ignored.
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
    // Static because the method returns a reference, which must outlive the call.
    static const PackageMap EMPTY;
    return m_HasContent ? PlumoStudiosAndroidPackageIds::DEFAULT_PACKAGE_MAPPING : EMPTY;
}

} // namespace Plumo::PlumoNetwork
