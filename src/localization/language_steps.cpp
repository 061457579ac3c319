// Steps of rehearsals:
//
//     language zh-Hant        chooses it, as the settings do; waits up to 5 s for the service
#include "core/start/core_services.h"
#include "engine/rehearsal.h"
#include "localization/localization_service.h"

namespace Plumo {

static bool ChooseLanguage(engine::RehearsalStep& step) {
    auto* localization = CoreServices::Get<ILocalizationService>();
    if (!localization) {
        step.FailAfter(5, "there is no localisation service");
        return false;
    }
    const auto locale = Localization::Locales::Locale::Parse(step.Word(0));
    if (!locale) step.Fail("that isn't a language");
    localization->SetLocale(locale);
    localization->SetPreferredLocale(locale);
    if (localization->GetLocale()->ID() != locale->ID())
        step.Fail("the game speaks \"" + localization->GetLocale()->ID() + "\" instead");
    return true;
}
REHEARSAL_STEP("language", ChooseLanguage)

} // namespace Plumo
