/*
 * Keeps the device's package list as text and translates it into app codes with a given table. The
 * list is fetched by GetListOfInstalledApps, which must run before another table can be applied to
 * it.
 */
#include "user/installed_apps.h"

#include "core/texts/text.h"
#include "platform/utils.h"
#include "user/network_configuration.h"

namespace Plumo::PlumoNetwork {

std::string AppsQueryService::GetListOfInstalledApps() {
    m_Packages = Utils::GetInstalledApps();
    return QuerySchemeToAppAcronym(PlumoStudiosAndroidPackageIds::DEFAULT_PACKAGE_MAPPING);
}

std::string AppsQueryService::QuerySchemeToAppAcronym(const PackageMap& packageMap) const {
    std::vector<std::string_view> codes;
    std::string joined;
    for (const std::string_view package : Split(m_Packages, ",")) {
        const auto found = packageMap.find(package);
        // Packages without a code are skipped. Two packages may share a code, which is then listed
        // once.
        if (found == packageMap.end() || Contains(codes, found->second)) continue;
        codes.push_back(found->second);
        Join(joined, found->second);
    }
    return joined;
}

} // namespace Plumo::PlumoNetwork
