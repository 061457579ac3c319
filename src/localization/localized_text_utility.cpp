/*
 * Asks for the localization service anew on every call, so a lookup may run before one is
 * registered and uses it as soon as it exists.
 */
#include "localization/localized_text_utility.h"

#include "core/start/core_services.h"
#include "localization/localization_service.h"

std::string Plumo::LocalizedTextUtility::GetLocalizedText(std::string_view key,
                                                          std::string_view defaultValue) {
    const auto* localization = CoreServices::Get<ILocalizationService>();
    return localization ? localization->GetText(key, defaultValue) : std::string(defaultValue);
}
