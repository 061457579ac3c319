#pragma once
// A localized text on a canvas:
//
//     "text": "QUIT_TITLE"                      by its key
//     "text": { "m_Value": "1.0" }              as it stands
//
// It updates when the language changes, takes the fonts that a language brings along, and is never bold or italic in
// Chinese, Japanese and Korean. Zero-width spaces of the string tables are places to break a line; they become spaces,
// or nothing in languages without spaces.
#include "engine/canvas/graphic.h"
#include "localization/localization_service.h"

#include <string>

namespace PlumoStudios::PlumoUI {

using engine::eFontStyle;

class PLUIText : public engine::Text {
public:
    static void Describe(engine::Type<PLUIText>& type);

    bool IsLocalized() const { return !m_LocalizationKey.empty(); }
    const std::string& LocalizationKey() const { return m_LocalizationKey; }
    void SetLocalizationKey(std::string key);
    void SetValue(std::string value); // as it stands
    eFontStyle FontStyle() const { return GetFontData().m_Style; }
    void SetStyle(eFontStyle style); // ignored in languages without bold and italic

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;

private:
    void UpdateLocalization();
    void OnLocaleUpdated(const Plumo::Localization::Services::LocalePtr&) { UpdateLocalization(); }

    std::string m_LocalizationKey;
    eFontStyle m_FontStyle = eFontStyle::NORMAL;
    std::string m_DefaultValue;
    std::shared_ptr<engine::Font> m_PreviousFont;
    bool m_HasPreviousFont = false;
    bool m_RequiresReformatting = false;
};

// Chinese texts: no line begins with a closing mark, such as a full stop. Breaks are put into the text itself.
namespace TextLineBreakFormatter {
void FormatText(engine::Text* text);
// One pass over lines that begin at these bytes; true when nothing had to change.
bool GenerateText(const std::vector<size_t>& lineBegins, std::string& content);
// Log how a text was laid out, and with which settings.
void PrintTextGenerator(engine::Text& text);
void PrintTextGenerationSettings(const engine::Text& text);
} // namespace TextLineBreakFormatter

} // namespace PlumoStudios::PlumoUI
