#pragma once
// Turns Devanagari into the glyphs of an old typewriter layout, for fonts that draw it no other way: the keys
// of the typewriter, moved up by 0xD000. Our fonts shape Devanagari themselves, so the service does without.
//
//     क → d        कि → fd, the short i stands first        कर्मा → dekZ, the r of a cluster stands last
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
