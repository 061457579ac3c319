#pragma once
// Country and currency of the account in the phone's app store: "XX" and "XXX" until the store has reported.
#include "engine/objects/event.h"
#include "engine/objects/runtime_scoped.h"

#include <string>

namespace Plumo {

struct StoreLocale {
    std::string CountryCode = "XX";
    std::string CurrencyCode = "XXX";
    bool operator==(const StoreLocale&) const = default;
};

// The account's country and currency, as the phone's app store reports them: once it is ready, first the country.
class AndroidLocalizationInterop {
public:
    static constexpr const char* UNKNOWN_CURRENCY_CODE = "XXX";

    inline static engine::RuntimeScoped<engine::Event<const std::string&>> CountryCodeChanged,
        CurrencyCodeChanged;
    static std::string GetCountryCode();  // empty while the store doesn't know it
    static std::string GetCurrencyCode(); // UNKNOWN_CURRENCY_CODE while the catalogue has none
    // For the app store: the currency of its catalogue, empty while that has none.
    static void SetCatalogueCurrency(const std::string& currencyCode) { m_CatalogueCurrency = currencyCode; }
    static void OnStoreReady();

private:
    inline static engine::RuntimeScoped<std::string> m_CatalogueCurrency;
};

class StoreLocalization {
public:
    static constexpr const char* UNKNOWN_COUNTRY_CODE = "XX";
    static constexpr const char* UNKNOWN_CURRENCY_CODE = AndroidLocalizationInterop::UNKNOWN_CURRENCY_CODE;

    inline static engine::RuntimeScoped<engine::Event<const StoreLocale&>> LocaleChanged;
    static const StoreLocale& Locale() { return m_Locale; }

    // For the app store: that it is ready, once, with the currency of its catalogue; and that its catalogue
    // was updated.
    static void OnStoreReady(const std::string& currencyCode);
    static void Refresh(const std::string& currencyCode);

    // A code as the store writes it; an empty one changes nothing.
    static void RefreshCountryCode(const std::string& countryCode);
    static void RefreshCurrencyCode(const std::string& currencyCode);

private:
    static void Update(std::string countryCode, std::string currencyCode);
    inline static engine::RuntimeScoped<StoreLocale> m_Locale;
};

} // namespace Plumo
