/*
 * Keeps the data server's documents on disk, with a file for each key, country and region, and
 * remembers the two codes that choose the file. The cache asks the locale for them whenever it
 * builds a path, so a new country or region redirects later reads and writes at once, while older
 * copies stay until they are evicted or deleted. Texts are stored and returned as they are:
 * checking their signature is up to the caller.
 */
#include "services/configuration/data_server_cache.h"

#include "core/texts/digest.h"
#include "core/texts/dorizuv.h"
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/host/preferences.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "platform/utils.h"
#include "services/saving/save_manager.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <memory>
#include <optional>

namespace PlumoStudios::DataServerClientModule {

using engine::Files;
using Plumo::Dorizuv;
using Plumo::SaveManager;

static constexpr std::string_view TAG = "DataServerClientCache";

// The cache holds a reference to the locale in here, so the locale must outlive it.
static engine::RuntimeScoped<std::optional<DataServerClientLocale>> s_Locale;
static engine::RuntimeScoped<std::unique_ptr<DataServerClientCache>> s_Cache;

// --- Locale

DataServerClientLocale& DataServerClientLocale::Instance() {
    return s_Locale ? *s_Locale : s_Locale.emplace();
}

// The first configurations are loaded before there is a save manager. Then the codes are read from the preferences,
// where it keeps them.
static const std::string& GetCode(std::string& code, const char* savedKey) {
    // A known code is served from memory. An unknown one is looked up again at each call, so a
    // code that has been saved in the meantime is picked up.
    if (!code.empty() && code != CountryCodes::UNKNOWN) return code;
    code = SaveManager::IsInstanceNull() ? engine::Preferences::GetText(savedKey)
                                         : SaveManager::Instance().Load(savedKey, "");
    if (code.empty()) code = CountryCodes::UNKNOWN;
    return code;
}

static void SetCode(std::string& code, std::string newCode, const char* savedKey) {
    if (newCode.empty()) newCode = CountryCodes::UNKNOWN;
    // Must come before the assignment below, after which the two codes would no longer differ.
    // Without a save manager the new code is held in memory only.
    if (newCode != code && !SaveManager::IsInstanceNull()) SaveManager::Instance().Save(savedKey, newCode);
    code = std::move(newCode);
}

static constexpr const char* LAST_KNOWN_COUNTRY_CODE = "LastKnownCountryCode";
static constexpr const char* LAST_KNOWN_REGION_CODE = "LastKnownRegionCode";

const std::string& DataServerClientLocale::GetCountryCode() {
    return GetCode(m_CountryCode, LAST_KNOWN_COUNTRY_CODE);
}
const std::string& DataServerClientLocale::GetRegionCode() {
    return GetCode(m_RegionCode, LAST_KNOWN_REGION_CODE);
}
void DataServerClientLocale::SetCountryCode(std::string code) {
    SetCode(m_CountryCode, std::move(code), LAST_KNOWN_COUNTRY_CODE);
}
void DataServerClientLocale::SetRegionCode(std::string code) {
    SetCode(m_RegionCode, std::move(code), LAST_KNOWN_REGION_CODE);
}

bool DataServerClientLocale::IsGdprComplianceRequired(std::string_view countryCode) {
    static constexpr std::string_view GDPR[] = {
        "AT", "BE", "BG", "CY", "CZ", "DE", "DK", "EE", "ES", "FI", "FR", "GB", "GR", "HR", "HU", "IE", "IT",
        "LT", "LU", "LV", "MT", "NL", "PL", "PT", "RO", "SE", "SI", "SK", "GF", "GP", "ME", "MF", "MQ", "RE",
        "YT", "AX", "GI", "AI", "AW", "BL", "BM", "CW", "FK", "GL", "GS", "IO", "KY", "MS", "NC", "PF", "PM",
        "PN", "SH", "SX", "TC", "TF", "VG", "WF", "AD", "LI", "MC", "SM", "VA", "GG", "JE"};
    // The match is exact: "FR" is found, but "fr" and the unknown country "XX" are not. The client
    // therefore tests for an unknown country separately.
    return std::find(std::begin(GDPR), std::end(GDPR), countryCode) != std::end(GDPR);
}
bool DataServerClientLocale::IsGdprComplianceRequired(const std::vector<std::string>& countryCodes) {
    return std::any_of(countryCodes.begin(), countryCodes.end(),
                       [](const std::string& code) { return IsGdprComplianceRequired(code); });
}

// --- Cache

DataServerClientCache& DataServerClientCache::Instance() {
    if (!s_Cache)
        s_Cache = std::make_unique<DataServerClientCache>(CACHE_PATH, DataServerClientLocale::Instance());
    return *s_Cache;
}

DataServerClientCache::DataServerClientCache(std::string path, DataServerClientLocale& locale)
    : m_Path(std::move(path))
    , m_Locale(locale) {
    if (m_Path.empty()) throw engine::ArgumentError("Path cannot be null/empty.");
    // A failure is only logged, and the constructor still completes. The message names the free
    // space when it is 5 MB or less.
    if (Files::MakeFolder(m_Path)) return;
    constexpr double MIN_REQUIRED_DISK_SPACE = 5; // megabytes
    const double space = Plumo::Utils::ConvertBytesToMegabytes(Plumo::Utils::GetAvailableFreeSpace());
    std::string message = "Could not create new directory.";
    if (space <= MIN_REQUIRED_DISK_SPACE)
        message += Plumo::Format(" Available disk space: {0} MB.", int(space));
    Dorizuv::LogException(TAG, message);
}

// Country and region come from an unsigned response. Codes that would lead to another folder (path traversal) are
// percent-encoded.
static std::string AsFolderName(const std::string& code) {
    // The view needs its explicit length of 3 because a plain literal would end at the null
    // character. A region such as "New York" counts as a name and keeps its space.
    const bool isName = !code.empty() && code != "." && code != ".." &&
                        code.find_first_of(std::string_view("/\\\0", 3)) == std::string::npos;
    if (isName) return code;
    std::string name;
    for (const char& c : code)
        if (std::isalnum(uint8_t(c)))
            name += c;
        else
            name += "%" + Plumo::ToHex({&c, 1});
    return name;
}

std::string DataServerClientCache::GetFolder(const std::string& key) const {
    return m_Path + "/" + engine::Device::Profile().Version + "/" + key;
}

std::string DataServerClientCache::GetFilePath(const std::string& key) const {
    if (key.empty()) return {};
    return GetFolder(key) + "/" + AsFolderName(m_Locale.GetCountryCode()) + "/" +
           AsFolderName(m_Locale.GetRegionCode()) + "/" + key + ".json";
}

// Only the last extension is replaced: ABTest.json becomes ABTest.debug.json in the same folder.
std::string DataServerClientCache::GetDebugFilePath(const std::string& key) const {
    return key.empty() ? ""
                       : std::filesystem::path(GetFilePath(key)).replace_extension(".debug.json").string();
}

std::vector<std::string> DataServerClientCache::GetAllFilePaths(const std::string& key) const {
    return Files::List(GetFolder(key), ".json");
}

std::vector<std::string> DataServerClientCache::GetUsedCountryCodes(const std::string& key) const {
    std::vector<std::string> codes;
    // A country with copies for two regions appears twice. A code that had to be encoded comes
    // back in its encoded form.
    for (const std::string& path : GetAllFilePaths(key)) // .../country/region/file
        codes.push_back(std::filesystem::path(path).parent_path().parent_path().filename().string());
    return codes;
}

std::string DataServerClientCache::Read(const std::string& key) const {
    const std::string path = GetFilePath(key);
    // A missing copy is an ordinary case and isn't logged, unlike a file that exists but can't be
    // read. The caller gets an empty text for both.
    if (path.empty() || !Files::Exists(path)) return {};
    std::optional<std::string> text = Files::Read(path);
    if (!text) Dorizuv::LogExceptionFormat(TAG, "Unable to read config from disk: {0}", path);
    return text ? std::move(*text) : std::string();
}

void DataServerClientCache::Write(const std::string& key, std::string_view text) {
    DeleteLegacyFile(key);
    const std::string path = GetFilePath(key);
    if (path.empty() || !Files::Write(path, text))
        return Dorizuv::LogExceptionFormat(TAG, "Unable to save config to disk: {0}", path);
    EvictOldRegions(key);
}

// Deletes the copies of all but the last few regions: a server that names a new region each time would fill the disk.
void DataServerClientCache::EvictOldRegions(const std::string& key) const {
    constexpr size_t MAX_REGIONS = 5;
    namespace fs = std::filesystem;
    // This path and the start of the iteration below both go through ResolvePath, so that the
    // region just written compares equal and is left out of the candidates.
    const fs::path current = fs::path(Files::ResolvePath(GetFilePath(key))).parent_path();
    std::vector<std::pair<fs::file_time_type, fs::path>> others; // the folders of regions
    std::error_code error;
    // Countries are at depth 0, regions at depth 1 and files at depth 2. With the error code the
    // iterator doesn't throw, and a failed step ends the loop.
    for (fs::recursive_directory_iterator at(Files::ResolvePath(GetFolder(key)), error), end;
         !error && at != end; at.increment(error))
        if (at.depth() == 1 && at->path() != current)
            others.emplace_back(at->last_write_time(error), at->path());
    // Pairs compare by time first, so the most recently changed folders come to the front.
    std::ranges::sort(others, std::greater());
    // The current region takes one of the five places, which leaves four for the others. With
    // seven others, i runs through 6, 5 and 4, the oldest first; with four or fewer the body
    // doesn't run.
    for (size_t i = others.size(); i-- > MAX_REGIONS - 1;) {
        const fs::path country = others[i].second.parent_path();
        // Counted anew each time, because removing one region can make another the last of its
        // country. The whole country folder goes with its last region, so no empty one is left
        // behind.
        const bool isLastThere = std::distance(fs::directory_iterator(country, error), {}) == 1;
        // Countries under the GDPR stay: GetUsedCountryCodes learns from these folders that its rules apply.
        if (isLastThere && DataServerClientLocale::IsGdprComplianceRequired(country.filename().string()))
            continue;
        fs::remove_all(isLastThere ? country : others[i].second, error);
    }
}

// Removes the copy for the current country and region; the copies for other regions stay.
void DataServerClientCache::Delete(const std::string& key) {
    if (key.empty()) return engine::Log::Error("Unable to delete config from disk. Key: " + key);
    DeleteLegacyFile(key);
    if (!Files::Delete(GetFilePath(key)))
        Dorizuv::LogExceptionFormat(TAG, "Unable to delete config from disk: {0}", GetFilePath(key));
}

void DataServerClientCache::Delete() {
    // Takes the copies of all application versions with it, since the version folders lie below
    // m_Path.
    if (!Files::Delete(m_Path)) engine::Log::Error("Unable to delete " + m_Path);
}

// Earlier versions kept a key's copy in a file whose path is now a folder.
void DataServerClientCache::DeleteLegacyFile(const std::string& key) {
    const std::string path = Files::ResolvePath(GetLegacyFilePath(key));
    // Files::Delete is also used on folders, so the test for a regular file keeps a folder at this
    // path from being deleted.
    if (!key.empty() && std::filesystem::is_regular_file(path)) Files::Delete(path);
}

} // namespace PlumoStudios::DataServerClientModule
