/*
 * Reads the current locale's id and the region of the phone's setting from the localisation
 * service, asking it again on each call and giving an empty text when the service or the locale is
 * missing.
 */
#include "services/game_language.h"

#include "core/start/core_services.h"
#include "localization/localization_service.h"

namespace PlumoStudios::GameLanguage {

using Plumo::CoreServices, Plumo::ILocalizationService;

std::string LocaleId() {
    const auto* localization = CoreServices::Get<ILocalizationService>();
    return localization && localization->GetLocale() ? localization->GetLocale()->ID() : "";
}

std::string SystemRegion() {
    const auto* localization = CoreServices::Get<ILocalizationService>();
    const auto locale = localization ? localization->SystemLocale() : nullptr;
    return locale ? locale->GetRegion().GetTag() : "";
}

} // namespace PlumoStudios::GameLanguage
