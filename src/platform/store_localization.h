#pragma once
// Country and currency of the account in the phone's app store: "XX" and "XXX" until the store has reported.
#include "engine/objects/event.h"
#include "engine/objects/per_run.h"

#include <string>

namespace Plumo {

struct StoreLocale {
    std::string CountryCode = "XX";
    std::string CurrencyCode = "XXX";
    bool operator==(const StoreLocale&) const = default;
};

class StoreLocalization {
public:
    static constexpr const char* UNKNOWN_COUNTRY_CODE = "XX";
    static constexpr const char* UNKNOWN_CURRENCY_CODE = "XXX";

    inline static engine::PerRun<engine::Event<const StoreLocale&>> LocaleChanged;
    static const StoreLocale& Locale() { return m_Locale; }

    // For the app store: that it is ready, once, with the currency of its catalogue; and that its catalogue
    // was updated.
    static void OnStoreReady(const std::string& currencyCode);
    static void Refresh(const std::string& currencyCode);

private:
    static void Update(std::string countryCode, std::string currencyCode);
    inline static engine::PerRun<StoreLocale> m_Locale;
};

} // namespace Plumo
