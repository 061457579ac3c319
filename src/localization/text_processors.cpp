/*
 * Turns line-break marks in Japanese, Korean, Thai and Chinese texts into zero-width spaces.
 * Process doesn't look at the language, so callers ask IsSupported first.
 */
#include "localization/text_processors.h"

#include "core/texts/text.h"

namespace Plumo::Localization::Processors {

bool SegmentationProcessor::IsSupported(const Locales::Locale& locale) const {
    using enum Locales::Language::eAlpha2;
    const auto language = locale.GetLanguage().Alpha2;
    return language == JA || language == KO || language == TH || language == ZH;
}

std::string SegmentationProcessor::Process(std::string value) const {
    return ReplaceAll(std::move(value), SPACE_CONTROL, ZERO_WIDTH_SPACE);
}

} // namespace Plumo::Localization::Processors
