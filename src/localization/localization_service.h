#pragma once
// Everything the game says, in the language that it speaks now:
//
//     if (auto* localization = CoreServices::Get<ILocalizationService>())
//         title = localization->GetText("APP_TITLE", "Good night");
//
// Without the service nothing is localized, and everybody shows what they have. Who shows texts or loads
// something for a language follows LocaleUpdated; files for a locale are looked up along GetFallbacks.
// To change the language, call SetLocale, then SetPreferredLocale, which remembers it.
#include "engine/objects/event.h"
#include "engine/objects/per_run.h"
#include "localization/locale.h"
#include "localization/localized_font.h"

#include <string>
#include <string_view>
#include <vector>

namespace Plumo::Localization::Services {

using Assets::LocalizedFont;
using Locales::Locale;
using Locales::LocalePtr;

class ILocalizationService {
public:
    virtual ~ILocalizationService() = default;

    // Told of each choice, also when it is the same again. There before the service, so that what was shown
    // earlier follows too.
    inline static engine::PerRun<engine::Event<const LocalePtr&>> LocaleUpdated;

    virtual const LocalePtr& GetLocale() const = 0; // null until there is one
    // One that isn't supported gives way to the nearest one that is; without any, nothing changes.
    virtual void SetLocale(const LocalePtr& locale) = 0;
    virtual void SetPreferredLocale(const LocalePtr& locale) = 0; // the user's choice, for the next start too
    virtual LocalePtr DefaultLocale() const = 0;
    virtual const std::vector<LocalePtr>& SupportedLocales() const = 0; // null for an id that is none
    virtual LocalePtr SystemLocale() const = 0;                         // of the device

    virtual std::string FormatCurrency(const LocalePtr& locale, double value) const = 0;
    virtual std::vector<LocalePtr> GetFallbacks(const LocalePtr& locale) const = 0; // itself first
    // The font to draw with instead of `font`; null when that one will do.
    virtual const LocalizedFont* GetFont(const LocalePtr& locale,
                                         const std::shared_ptr<engine::Font>& font) const = 0;
    virtual std::string GetText(std::string_view key, std::string_view defaultValue) const = 0;
    // In another language; reads its files on every call.
    virtual std::string GetText(std::string_view key, const LocalePtr& locale,
                                std::string_view defaultValue) const = 0;
};

} // namespace Plumo::Localization::Services

namespace Plumo {
using Localization::Services::ILocalizationService;
}
