#pragma once
// What the platform knows about locales.
#include "localization/locale.h"

namespace Plumo::Localization::Interop {

class IInterop {
public:
    virtual ~IInterop() = default;
    virtual Locales::LocalePtr CurrentLocale() const = 0; // of the device; null when it says nothing useful
    virtual std::string FormatCurrency(const Locales::Locale& locale, double value) const = 0; // a price
};

class AndroidInterop final : public IInterop {
public:
    Locales::LocalePtr CurrentLocale() const override;
    std::string FormatCurrency(const Locales::Locale& locale, double value) const override;
};

} // namespace Plumo::Localization::Interop
