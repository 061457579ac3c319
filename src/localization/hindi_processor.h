#pragma once
// Converts Devanagari for fonts with an old typewriter layout: to the keys of the typewriter, as code points from 0xD000
// on. The game's fonts shape Devanagari themselves, so the localisation service doesn't use this class.
//
//     क → d        कि → fd, the short i comes first        कर्मा → dekZ, the r of a cluster comes last
#include "localization/text_processors.h"

namespace Plumo::Localization::Processors {

class HindiProcessor final : public ITextProcessor {
public:
    static constexpr char32_t OFFSET = 0xD000;
    bool IsSupported(const Locales::Locale& locale) const override;
    // Latin letters, ASCII digits and placeholders such as {0} stay.
    std::string Process(std::string value) const override;
    // Back to Devanagari, but for the order of short i and leading r.
    std::string Revert(const std::string& value) const;
};

} // namespace Plumo::Localization::Processors
