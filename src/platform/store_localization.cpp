/*
 * Keeps the country and currency of the store account and tells listeners when they change.
 * OnStoreReady gets them through the events of AndroidLocalizationInterop, while Refresh reads
 * them directly; both ways end in Update, which stays silent when nothing differs.
 */
#include "platform/store_localization.h"

#include "core/texts/text.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/runtime.h"

namespace Plumo {

std::string AndroidLocalizationInterop::GetCountryCode() {
    return engine::CallPlatform("com.PlumoIAP.PurchasingExtensions", "GetCountryCode").Or<std::string>({});
}

std::string AndroidLocalizationInterop::GetCurrencyCode() {
    const std::string& currency = m_CatalogueCurrency;
    return currency.empty() ? std::string(UNKNOWN_CURRENCY_CODE) : currency;
}

void AndroidLocalizationInterop::OnStoreReady() {
    CountryCodeChanged(GetCountryCode());
    CurrencyCodeChanged(GetCurrencyCode());
}

void StoreLocalization::Update(std::string countryCode, std::string currencyCode) {
    const StoreLocale locale{std::move(countryCode), std::move(currencyCode)};
    if (locale == m_Locale) return;
    // Stored before the event, so that a listener who asks Locale() gets the new value.
    m_Locale = locale;
    LocaleChanged(locale);
}

void StoreLocalization::RefreshCountryCode(const std::string& countryCode) {
    if (!countryCode.empty()) Update(countryCode, m_Locale.CurrencyCode);
}

void StoreLocalization::RefreshCurrencyCode(const std::string& currencyCode) {
    if (!currencyCode.empty()) Update(m_Locale.CountryCode, currencyCode);
}

void StoreLocalization::OnStoreReady(const std::string& currencyCode) {
    using Store = AndroidLocalizationInterop;
    // Has to come first, because the currency event and GetCurrencyCode read this value.
    Store::SetCatalogueCurrency(currencyCode);
    Store::CountryCodeChanged.Listen(true, &StoreLocalization::RefreshCountryCode);
    Store::CurrencyCodeChanged.Listen(true, &StoreLocalization::RefreshCurrencyCode);
    // Raises two events, so the locale can change in two steps: with DE and EUR, from XX/XXX to
    // DE/XXX and then to DE/EUR.
    Store::OnStoreReady();
}

void StoreLocalization::Refresh(const std::string& currencyCode) {
    using Store = AndroidLocalizationInterop;
    Store::SetCatalogueCurrency(currencyCode);
    const std::string country = Store::GetCountryCode();
    // An empty country resets the locale to XX here, whereas RefreshCountryCode would keep the old
    // one.
    Update(country.empty() ? UNKNOWN_COUNTRY_CODE : ToUpper(country), ToUpper(Store::GetCurrencyCode()));
}

} // namespace Plumo
