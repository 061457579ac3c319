#pragma once
// The cache of the data server's client: its last verified documents, and the country and region that the server
// reported for this device.
//
//     DataServerClient/1.4.0/ABTest/CA/Ontario/ABTest.json    application version / key / country / region / key
//
// Each key has a copy for each of the last few regions.
// Disk errors are logged, not thrown: a failing cache behaves like an empty one.
#include <string>
#include <string_view>
#include <vector>

namespace PlumoStudios::DataServerClientModule {

namespace CountryCodes {
inline constexpr const char* UNKNOWN = "XX";
inline constexpr const char* WILDCARD = "*";
} // namespace CountryCodes

// Country and region, saved between runs; "XX" until they are known.
class DataServerClientLocale {
public:
    static DataServerClientLocale& Instance(); // the device's

    const std::string& GetCountryCode();
    void SetCountryCode(std::string code);
    const std::string& GetRegionCode();
    void SetRegionCode(std::string code);

    static bool IsGdprComplianceRequired(std::string_view countryCode);
    static bool IsGdprComplianceRequired(const std::vector<std::string>& countryCodes); // in any of them
    static bool IsUnknownCountryCode(std::string_view code) { return code == CountryCodes::UNKNOWN; }

private:
    std::string m_CountryCode, m_RegionCode;
};

class DataServerClientCache {
public:
    static constexpr const char* CACHE_PATH = "DataServerClient";
    static DataServerClientCache& Instance();

    // An empty path throws ArgumentError. Makes the folder.
    DataServerClientCache(std::string path, DataServerClientLocale& locale);

    std::string GetFilePath(const std::string& key) const; // empty for an empty key
    std::string GetDebugFilePath(const std::string& key) const;
    std::vector<std::string> GetAllFilePaths(const std::string& key) const; // of every country and region
    std::vector<std::string> GetUsedCountryCodes(const std::string& key) const;

    std::string Read(const std::string& key) const; // as received; empty without a copy
    void Write(const std::string& key, std::string_view text);
    void Delete(const std::string& key);
    void Delete(); // everything

private:
    std::string GetLegacyFilePath(const std::string& key) const { return m_Path + "/" + key; }
    std::string GetFolder(const std::string& key) const;
    void DeleteLegacyFile(const std::string& key);
    void EvictOldRegions(const std::string& key) const;

    std::string m_Path;
    DataServerClientLocale& m_Locale;
};

} // namespace PlumoStudios::DataServerClientModule
