/*
 * Opens an app's page in the store of the device and decides whether an app may be offered in the
 * user's country. Each store builds its address from the caller's parameters, and a missing one
 * throws before anything opens. Availability comes from a configuration that maps apps to brands
 * and brands to blocked countries. LoadConfiguration creates and loads it; until then
 * IsAppAvailable lets every app through.
 */
#include "user/store_pages.h"

#include "core/documents/json_file.h"
#include "core/texts/digest.h"
#include "core/texts/text.h"
#include "platform/utils.h"
#include "services/configuration/data_server_client.h"
#include "services/telemetry/plumo_telemetry.h"
#include "user/network_configuration.h"
#include "user/network_service.h"

namespace Plumo::PlumoNetwork {

using engine::Table;
using PlumoStudios::Configurations::DynamicConfiguration;
using PlumoStudios::Configurations::JSONFile;
using PlumoStudios::Configurations::Read;
using PlumoStudios::DataServerClientModule::DataServerClient;
using PlumoStudios::Telemetry::PlumoTelemetry;

// --- Stores

static std::string ValueOf(const Table& parameters, const char* key) {
    // A missing parameter is the caller's mistake and throws. The value is percent-encoded so that
    // it can't break up the address: "a&b" becomes "a%26b" instead of starting a new parameter.
    const engine::Value* value = parameters.Find(key);
    if (!value) throw engine::KeyNotFound(key);
    return PercentEncoded(ToText(*value));
}

static void RequireApp(const std::string& appIdentifier) {
    if (appIdentifier.empty()) throw engine::ArgumentNull("appIdentifier");
}

// All three utm parameters are required, and they are read before the address is logged or opened.
void GooglePlay::OpenProductPage(const std::string& appIdentifier, Table& parameters) {
    RequireApp(appIdentifier);
    const std::string url = Format("https://play.google.com/store/apps/details?id={0}&utm_campaign={1}"
                                   "&utm_medium={2}&utm_source={3}",
                                   PercentEncoded(appIdentifier), ValueOf(parameters, "utm_campaign"),
                                   ValueOf(parameters, "utm_medium"), ValueOf(parameters, "utm_source"));
    PlumoTelemetry::LogDebug("DEBUG", {{"url", url}});
    Utils::OpenGoogleStore(url);
}

void AppleAppStore::PreloadProductPage(const std::string&, Table& parameters) {
    const PlumoNetworkConfiguration* configuration = PlumoNetworkService::Configuration();
    parameters.Set("mt", "8");
    parameters.Set("pt", configuration ? configuration->ProviderToken : "");
}

// The preload step comes first because it writes "mt" and "pt" into the caller's table. They are
// there even if the missing "id" then throws.
void AppleAppStore::OpenProductPage(const std::string& appIdentifier, Table& parameters) {
    PreloadProductPage(appIdentifier, parameters);
    Utils::OpenUrl("https://apps.apple.com/app/id" + ValueOf(parameters, "id"));
}

// Its application isn't there on this platform: nothing opens.
void AmazonAppStore::OpenProductPage(const std::string& appIdentifier, Table&) { RequireApp(appIdentifier); }

// --- Brands and countries

void PlumoNetworkDistributionConfiguration::LoadFromJsonFile(const JSONFile& file) {
    // Each part is replaced only if the file has its key. A file with only "BRAND_BLOCKED"
    // therefore keeps the brands loaded earlier.
    if (!ContainsContent(&file)) return;
    const Table& members = PlumoStudios::Configurations::MembersOf(file);
    if (members.Contains("APP_BRANDS")) {
        m_Brands.clear();
        for (const auto& [app, brand] : Read(members, "APP_BRANDS", Table()))
            m_Brands[app] = brand.Or(std::string());
    }
    if (members.Contains("BRAND_BLOCKED")) {
        m_Blocked.clear();
        const Table blocked = Read(members, "BRAND_BLOCKED", Table());
        for (const auto& [brand, _] : blocked) {
            const auto countries = Read(blocked, brand, std::vector<std::string>());
            m_Blocked[brand] = {countries.begin(), countries.end()};
        }
    }
}

// Only a known brand with a block on the country makes an app unavailable. If "AAA" belongs to
// "Boats" and "Boats" is blocked in "US", the answer is false for "US" and true for "FR"; an app
// without a brand is available everywhere.
bool PlumoNetworkDistributionConfiguration::IsAppAvailable(std::string_view appCode,
                                                           const std::string& countryCode) const {
    const auto brand = m_Brands.find(appCode);
    if (brand == m_Brands.end()) return true;
    const auto blocked = m_Blocked.find(brand->second);
    return blocked == m_Blocked.end() || !blocked->second.contains(countryCode);
}

static engine::RuntimeScoped<std::shared_ptr<PlumoNetworkDistributionConfiguration>> s_Configuration;

void PlumoNetworkDistributionUtility::LoadConfiguration(const Handler& callback) {
    // A later call returns here, and its callback is not added.
    if (s_Configuration) return;
    s_Configuration = DynamicConfiguration::Create<PlumoNetworkDistributionConfiguration>();
    // The handlers are added before Load, so that none of them misses what loading reports.
    s_Configuration->Updated.Add(s_Configuration.get(), [](DynamicConfiguration&) { AvailabilityChanged(); });
    s_Configuration->ServerResponseReceived.Add(callback);
    s_Configuration->OnDataServerError.Add(callback);
    s_Configuration->Load();
}

bool PlumoNetworkDistributionUtility::HasResponse() {
    return s_Configuration && s_Configuration->DidReceiveServerResponse();
}

bool PlumoNetworkDistributionUtility::IsAppAvailable(std::string_view appCode) {
    return !s_Configuration ||
           s_Configuration->IsAppAvailable(appCode, DataServerClient::ClientCountryCode());
}

} // namespace Plumo::PlumoNetwork
