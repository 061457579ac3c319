/*
 * Keeps the app store's currency code in the save data and tells listeners once it is stored.
 * Initialize subscribes to the store's locale and handles the present one as well, while
 * GetStoreLocation prefers the saved code over the current one. The telemetry service manager
 * listens to InfoChanged and then resends the user properties.
 */
#include "services/telemetry/telemetry_location_info.h"

#include "engine/objects/runtime.h"
#include "platform/store_localization.h"
#include "services/game_language.h"
#include "services/saving/save_manager.h"

namespace PlumoStudios::Telemetry {

using Plumo::SaveManager;
using Plumo::StoreLocale;
using Plumo::StoreLocalization;

static constexpr const char* STORE_LOCATION_PRE_PURCHASE = "TelemetryLocationInfo_StoreLocation_PrePurchase";

static void OnStoreLocaleChanged(const StoreLocale& locale) {
    // An unknown currency must not overwrite a code saved earlier.
    if (locale.CurrencyCode.empty() || locale.CurrencyCode == StoreLocalization::UNKNOWN_CURRENCY_CODE)
        return;
    SaveManager::Instance().Save(STORE_LOCATION_PRE_PURCHASE, locale.CurrencyCode);
    SaveManager::Instance().Save();
    // Raised after saving, so a listener that calls GetStoreLocation gets the new code.
    TelemetryLocationInfo::InfoChanged();
}

void TelemetryLocationInfo::Initialize() {
    const engine::Callback<const StoreLocale&> handler(&OnStoreLocaleChanged);
    // Removing first keeps a single registration when Initialize runs again.
    StoreLocalization::LocaleChanged.Remove(handler);
    StoreLocalization::LocaleChanged.Add(handler);
    OnStoreLocaleChanged(StoreLocalization::Locale());
}

std::string TelemetryLocationInfo::GetNativeCountryCode() {
    const std::string region = GameLanguage::SystemRegion;
    return region.empty() ? "Unknown" : region;
}

std::string TelemetryLocationInfo::GetStoreLocation() {
    const std::string saved = SaveManager::Instance().Load(STORE_LOCATION_PRE_PURCHASE, "");
    return saved.empty() ? StoreLocalization::Locale().CurrencyCode : saved;
}

} // namespace PlumoStudios::Telemetry
