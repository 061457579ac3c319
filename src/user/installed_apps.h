#pragma once
// Which of the maker's apps are on the device: their codes, joined by ",".
#include <map>
#include <string>

namespace Plumo::PlumoNetwork {

// Codes of the maker's apps by their Android package.
using PackageMap = std::map<std::string, std::string, std::less<>>;

class AppsQueryService {
public:
    std::string GetListOfInstalledApps(); // asks the device
    // Converts the device's last list of packages with another table of codes.
    std::string QuerySchemeToAppAcronym(const PackageMap& packageMap) const;
    bool CheckAppInstalled(const std::string&) const { return false; } // not available on Android

private:
    std::string m_Packages;
};

} // namespace Plumo::PlumoNetwork
