#pragma once
// Opens an app's page in the device's store, with parameters that tell the store where the tap came from:
//
//     engine::Table parameters{{"utm_campaign", token}, {"utm_medium", "Ico"}, {"utm_source", "Hub"}};
//     PlumoNetworkService::Distributer()->OpenProductPage("com.plumo.aaa", parameters);
//
// Whether an app may be offered at all depends on its brand and the country: IsAppAvailable.
#include "engine/objects/event.h"
#include "engine/objects/runtime_scoped.h"
#include "engine/objects/value.h"
#include "services/configuration/filterable_configuration.h"

#include <map>
#include <set>
#include <string>

namespace Plumo::PlumoNetwork {

class IAppDistributor {
public:
    virtual ~IAppDistributor() = default;
    virtual void OpenProductPage(const std::string& appIdentifier, engine::Table& parameters) = 0;
    virtual void OpenPreloadedProductPage(const std::string& appIdentifier, engine::Table& parameters) = 0;
    virtual void PreloadProductPage(const std::string& appIdentifier, engine::Table& parameters) = 0;
    virtual bool StoreViewActive() const = 0; // a page is shown inside the game
    virtual engine::Event<bool>& StoreViewOpened() = 0;
};

// No store of this platform shows its pages inside the game.
class AppDistributor : public IAppDistributor {
public:
    void OpenPreloadedProductPage(const std::string& appIdentifier, engine::Table& parameters) override {
        OpenProductPage(appIdentifier, parameters);
    }
    void PreloadProductPage(const std::string&, engine::Table&) override {}
    bool StoreViewActive() const override { return false; }
    engine::Event<bool>& StoreViewOpened() override { return s_StoreViewOpened; }

private:
    inline static engine::RuntimeScoped<engine::Event<bool>> s_StoreViewOpened; // of all distributors
};

class GooglePlay final : public AppDistributor {
public:
    void OpenProductPage(const std::string& appIdentifier, engine::Table& parameters) override;
};

// Takes the app from the parameter "id", and leaves "mt" and "pt" in the table.
class AppleAppStore final : public AppDistributor {
public:
    void OpenProductPage(const std::string& appIdentifier, engine::Table& parameters) override;
    void PreloadProductPage(const std::string& appIdentifier, engine::Table& parameters) override;
};

class AmazonAppStore final : public AppDistributor {
public:
    void OpenProductPage(const std::string& appIdentifier, engine::Table& parameters) override;
};

// {"APP_BRANDS": {"AAA": "Boats"}, "BRAND_BLOCKED": {"Boats": ["US", "CA"]}}
class PlumoNetworkDistributionConfiguration final
    : public PlumoStudios::Configurations::FilterableConfiguration {
public:
    std::string Key() const override { return "PlumoNetworkDistribution"; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;
    bool IsAppAvailable(std::string_view appCode, const std::string& countryCode) const;

    engine::Event<DynamicConfiguration&> OnDataServerError;

protected:
    void OnServerResponseError(const PlumoStudios::Configurations::DataServerRequest&) override {
        OnDataServerError(*this);
    }

private:
    std::map<std::string, std::string, std::less<>> m_Brands; // by app
    std::map<std::string, std::set<std::string>> m_Blocked;   // countries by brand
};

class PlumoNetworkDistributionUtility {
public:
    using Handler = engine::Callback<PlumoStudios::Configurations::DynamicConfiguration&>;
    // Once a run. The handler is called for every response and every error.
    static void LoadConfiguration(const Handler& callback);
    static bool HasResponse(); // or has failed
    static bool IsAppAvailable(std::string_view appCode);
    // The set of available apps may have changed: choose apps again.
    inline static engine::RuntimeScoped<engine::Event<>> AvailabilityChanged;
};

} // namespace Plumo::PlumoNetwork
