#pragma once
// Replaces fonts for some locales. Listed in the module's settings.
#include "core/texts/text.h"
#include "engine/objects/vectors.h"
#include "localization/locale.h"

#include <algorithm>
#include <map>
#include <vector>

namespace engine {
class Font;
template <class T> class Type;
} // namespace engine

namespace Plumo::Localization::Assets {

struct LocalizedFont {
    static void Describe(engine::Type<LocalizedFont>& type);
    LocalizedFont() = default;
    LocalizedFont(std::shared_ptr<engine::Font> font, std::vector<Locales::LocalePtr> locales);

    std::string GetName() const; // "zh, ja: Title → Round"; "*" stands for every font
    bool Replaces(const std::shared_ptr<engine::Font>& font) const;

    std::shared_ptr<engine::Font> m_Font;
    engine::Vector3 m_Offset{1, 1, 1}; // added to a text's position
    float m_Scale = 1;                 // of its characters
    std::vector<Locales::LocalePtr> m_Locales;
    std::vector<std::shared_ptr<engine::Font>> m_ReplacedFonts; // none: every font

private:
    void ApplyDefaults();
};

// Values by the id of their locale, in any letter case.
template <class T> class Localized {
public:
    const T* Get(const Locales::Locale& locale) const {
        const auto found = m_Content.find(locale.ID());
        return found == m_Content.end() ? nullptr : &found->second;
    }
    void Set(const Locales::Locale& locale, T value) {
        m_Content.insert_or_assign(locale.ID(), std::move(value));
    }

private:
    struct IgnoringCase {
        bool operator()(const std::string& a, const std::string& b) const {
            return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(),
                                                [](char x, char y) { return ToLower(x) < ToLower(y); });
        }
    };
    std::map<std::string, T, IgnoringCase> m_Content;
};

} // namespace Plumo::Localization::Assets
