#pragma once
// The texts of the game in its current language:
//
//     if (auto* localization = CoreServices::Get<ILocalizationService>())
//         title = localization->GetText("APP_TITLE", "Good night");
//
// Without the service nothing is localized: views keep the texts that they have. Code that shows texts or loads files
// for a language subscribes to LocaleUpdated; it looks for files in the order of GetFallbacks. To change the
// language, call SetLocale, then SetPreferredLocale, which saves it.
#include "engine/objects/event.h"
#include "engine/objects/runtime_scoped.h"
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

    // Raised each time a locale is chosen, even if it is the same one. Static, so that views can subscribe before
    // there is a service.
    inline static engine::RuntimeScoped<engine::Event<const LocalePtr&>> LocaleUpdated;

    virtual const LocalePtr& GetLocale() const = 0; // null until there is one
    // An unsupported locale is replaced by its nearest supported fallback; without one nothing changes.
    virtual void SetLocale(const LocalePtr& locale) = 0;
    virtual void SetPreferredLocale(const LocalePtr& locale) = 0; // the user's choice, for the next start too
    virtual LocalePtr DefaultLocale() const = 0;
    virtual const std::vector<LocalePtr>& SupportedLocales() const = 0; // null for an id that is none
    virtual LocalePtr SystemLocale() const = 0;                         // of the device

    virtual std::string FormatCurrency(const LocalePtr& locale, double value) const = 0;
    virtual std::vector<LocalePtr> GetFallbacks(const LocalePtr& locale) const = 0; // itself first
    // The font that replaces `font` for a locale; null to keep `font`.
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
