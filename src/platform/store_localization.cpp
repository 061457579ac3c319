#include "platform/store_localization.h"

#include "core/texts/text.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/runtime.h"

namespace Plumo {

static std::string CountryOfStore() {
    return engine::CallPlatform("com.PlumoIAP.PurchasingExtensions", "GetCountryCode").Or<std::string>({});
}

static std::string Large(const std::string& code, const char* unknown) {
    return code.empty() ? unknown : ToUpper(code);
}

void StoreLocalization::Update(std::string countryCode, std::string currencyCode) {
    const StoreLocale locale{std::move(countryCode), std::move(currencyCode)};
    if (locale == m_Locale) return;
    m_Locale = locale;
    LocaleChanged(locale);
}

// Codes as the store writes them; an empty one changes nothing. The country is announced before the currency.
void StoreLocalization::OnStoreReady(const std::string& currencyCode) {
    const std::string country = CountryOfStore();
    Update(country.empty() ? m_Locale.CountryCode : country, m_Locale.CurrencyCode);
    Update(m_Locale.CountryCode, currencyCode.empty() ? m_Locale.CurrencyCode : currencyCode);
}

void StoreLocalization::Refresh(const std::string& currencyCode) {
    Update(Large(CountryOfStore(), UNKNOWN_COUNTRY_CODE), Large(currencyCode, UNKNOWN_CURRENCY_CODE));
}

} // namespace Plumo
