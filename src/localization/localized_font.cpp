/*
 * Describes a font that stands in for others in some locales. It is read from content by field
 * name, or built in code from a font and its locales; the service then asks Replaces whether it
 * applies.
 */
#include "localization/localized_font.h"

#include "engine/graphics/font.h"
#include "engine/objects/errors.h"
#include "engine/objects/type.h"

#include <algorithm>

namespace Plumo::Localization::Assets {

void LocalizedFont::Describe(engine::Type<LocalizedFont>& type) {
    type.Field("m_Font", &LocalizedFont::m_Font);
    type.Field("m_Offset", &LocalizedFont::m_Offset);
    type.Field("m_Scale", &LocalizedFont::m_Scale);
    type.Field("m_Locales", &LocalizedFont::m_Locales);
    type.Field("m_ReplacedFonts", &LocalizedFont::m_ReplacedFonts);
    type.AfterRead<&LocalizedFont::ApplyDefaults>();
}

LocalizedFont::LocalizedFont(std::shared_ptr<engine::Font> font, std::vector<Locales::LocalePtr> locales)
    : m_Font(std::move(font))
    , m_Locales(std::move(locales)) {
    // Tests the member, because the parameter has been moved from.
    if (!m_Font) throw engine::ArgumentNull("font");
}

// Runs after reading: a scale of 0 would leave the characters without size.
void LocalizedFont::ApplyDefaults() {
    if (m_Scale == 0) m_Scale = 1;
}

// Without a list even a null font matches; with one, it must be the same font object.
bool LocalizedFont::Replaces(const std::shared_ptr<engine::Font>& font) const {
    return m_ReplacedFonts.empty() ||
           (font && std::find(m_ReplacedFonts.begin(), m_ReplacedFonts.end(), font) != m_ReplacedFonts.end());
}

std::string LocalizedFont::GetName() const {
    std::string ids, fonts;
    for (const auto& locale : m_Locales) ids += (ids.empty() ? "" : ", ") + locale->ID();
    for (const auto& font : m_ReplacedFonts)
        if (font) fonts += (fonts.empty() ? "" : ", ") + font->Name();
    // For "ja" without a list this gives "ja: * → Round".
    return (ids.empty() ? "" : ids + ": ") + (fonts.empty() ? "*" : fonts) + " " +
           (m_Font ? "→ " + m_Font->Name() : "");
}

} // namespace Plumo::Localization::Assets
