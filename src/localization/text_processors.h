#pragma once
// Text processors adapt a localized text to its script before it is returned.
#include "localization/locale.h"

namespace Plumo::Localization::Processors {

class ITextProcessor {
public:
    virtual ~ITextProcessor() = default;
    virtual bool IsSupported(const Locales::Locale& locale) const = 0;
    virtual std::string Process(std::string value) const = 0;
};

// For languages without spaces between words. Their string files mark possible line breaks with U+2420, a visible
// character, which becomes a zero-width space.
class SegmentationProcessor final : public ITextProcessor {
public:
    static constexpr std::string_view SPACE_CONTROL = "\xE2\x90\xA0";
    static constexpr std::string_view ZERO_WIDTH_SPACE = "\xE2\x80\x8B";
    bool IsSupported(const Locales::Locale& locale) const override;
    std::string Process(std::string value) const override;
};

} // namespace Plumo::Localization::Processors
