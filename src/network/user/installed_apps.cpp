/*
 * Turns the comma-separated package names of the installed apps into a comma-separated list of app
 * codes, with each code listed once and unknown packages left out.
 */
#include "network/user/installed_apps.h"

#include "network/user/network_configuration.h"
#include "platform/utils.h"

#include <algorithm>
#include <vector>

namespace Plumo::PlumoNetwork {

std::string AppsQueryService::GetListOfInstalledApps() {
    m_Packages = Utils::GetInstalledApps();
    return QuerySchemeToAppAcronym(PlumoStudiosAndroidPackageIds::DEFAULT_PACKAGE_MAPPING);
}

std::string AppsQueryService::QuerySchemeToAppAcronym(const PackageMap& packageMap) const {
    std::vector<std::string_view> codes;
    std::string joined;
    for (size_t begin = 0; begin < m_Packages.size();) {
        // Without a further comma, end is the length of the text, so the last package is still
        // read and begin then ends the loop.
        const size_t end = std::min(m_Packages.find(',', begin), m_Packages.size());
        const auto found = packageMap.find(std::string_view(m_Packages).substr(begin, end - begin));
        begin = end + 1;
        if (found == packageMap.end() || std::ranges::find(codes, found->second) != codes.end()) continue;
        codes.push_back(found->second);
        joined += (joined.empty() ? "" : ",") + found->second;
    }
    return joined;
}

} // namespace Plumo::PlumoNetwork
