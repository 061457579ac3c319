#include "localization/text_processors.h"

namespace Plumo::Localization::Processors {

bool SegmentationProcessor::IsSupported(const Locales::Locale& locale) const {
    using enum Locales::Language::eAlpha2;
    const auto language = locale.GetLanguage().Alpha2;
    return language == JA || language == KO || language == TH || language == ZH;
}

std::string SegmentationProcessor::Process(std::string value) const {
    for (size_t at = 0; (at = value.find(SPACE_CONTROL, at)) != std::string::npos;)
        value.replace(at, SPACE_CONTROL.size(), ZERO_WIDTH_SPACE);
    return value;
}

} // namespace Plumo::Localization::Processors
