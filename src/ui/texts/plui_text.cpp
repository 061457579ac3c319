/*
 * Shows a text in the current language: it looks the value up by its key, chooses a font and a
 * style for the locale, and corrects the line breaks. OnCreate stores the original value and
 * style, which UpdateLocalization falls back on when the text is enabled or gets a new key. For
 * Chinese, SetValue marks the text, and OnLateFrame then has TextLineBreakFormatter insert
 * newlines so that closing marks don't begin a line. The debug functions at the end print the
 * layout and its settings to the log.
 */
#include "ui/texts/plui_text.h"

#include "core/start/core_services.h"
#include "core/texts/text.h"
#include "engine/canvas/gui_canvas.h"
#include "engine/objects/log.h"
#include "localization/localized_text_utility.h"
#include "presentation/texts/line_breaks.h"

#include <algorithm>

namespace PlumoStudios::PlumoUI {

using Plumo::ILocalizationService;
using Plumo::LocalizedTextUtility::ZERO_WIDTH_SPACE;

REGISTER_TYPE(PLUIText)

void PLUIText::Describe(engine::Type<PLUIText>& type) {
    type.Inherits<Text>();
    type.Field("m_LocalizationKey", &PLUIText::m_LocalizationKey);
    type.Key("text", "m_LocalizationKey");
}

// --- Values

static bool HasNoSpaces(const ILocalizationService* localization) {
    // Compares whole locale IDs, unlike HasNoStyles, which goes by the language tag and also
    // covers Japanese and Korean. No service or no locale counts as a language with spaces.
    const auto locale = localization ? localization->GetLocale() : nullptr;
    return locale && (locale->ID() == "zh" || locale->ID() == "zh-Hant");
}

void PLUIText::SetValue(std::string value) {
    if (!value.empty()) {
        const bool hasNoSpaces = HasNoSpaces(Plumo::CoreServices::Get<ILocalizationService>());
        // With a zero-width space between them, a and b become "ab" in Chinese and "a b"
        // elsewhere.
        value = Plumo::ReplaceAll(std::move(value), ZERO_WIDTH_SPACE, hasNoSpaces ? "" : " ");
        m_RequiresReformatting |= hasNoSpaces;
    }
    Text::SetValue(std::move(value));
}

static bool HasNoStyles(const ILocalizationService* localization) {
    const auto locale = localization ? localization->GetLocale() : nullptr;
    const std::string language = locale ? Plumo::ToLower(locale->GetLanguage().GetTag()) : "";
    return language == "zh" || language == "ja" || language == "ko";
}

void PLUIText::SetStyle(eFontStyle style) {
    // The wanted style is kept even where NORMAL is shown, so that UpdateLocalization can bring it
    // back in another language.
    m_FontStyle = style;
    engine::FontData font = GetFontData();
    font.m_Style = HasNoStyles(Plumo::CoreServices::Get<ILocalizationService>()) ? eFontStyle::NORMAL : style;
    SetFontData(std::move(font));
}

// --- Language

void PLUIText::SetLocalizationKey(std::string key) {
    // Stored first, because UpdateLocalization looks the text up by it.
    m_LocalizationKey = std::move(key);
    ILocalizationService::LocaleUpdated.Listen(IsLocalized(), {this, &PLUIText::OnLocaleUpdated});
    UpdateLocalization();
}

void PLUIText::UpdateLocalization() {
    if (IsLocalized()) {
        std::string text = Plumo::LocalizedTextUtility::GetLocalizedText(m_LocalizationKey, "");
        // An empty result leaves the shown text alone. A result equal to the key counts as
        // untranslated, and the value from OnCreate is shown instead.
        if (!text.empty()) SetValue(text == m_LocalizationKey ? m_DefaultValue : std::move(text));
    }
    const auto* localization = Plumo::CoreServices::Get<ILocalizationService>();
    if (!localization) return;
    const auto& locale = localization->GetLocale();
    engine::FontData font = GetFontData();
    font.m_Style = HasNoStyles(localization) ? eFontStyle::NORMAL : m_FontStyle;
    // Starts from the original font, not from the last replacement. If A was replaced by B, the
    // next locale looks up A again, and shows A itself if it has no replacement.
    if (m_HasPreviousFont) font.m_Font = m_PreviousFont;
    const auto* replacement = locale ? localization->GetFont(locale, font.m_Font) : nullptr;
    if (replacement && replacement->m_Font && replacement->m_Font != font.m_Font) {
        m_PreviousFont = font.m_Font;
        // A separate flag, because the original font may itself be null.
        m_HasPreviousFont = true;
        font.m_Font = replacement->m_Font;
    }
    SetFontData(std::move(font));
}

void PLUIText::OnCreate() {
    // Both must be stored before the first UpdateLocalization, which may overwrite them on the
    // text.
    m_FontStyle = FontStyle();
    m_DefaultValue = Value();
}

void PLUIText::OnEnable() {
    Text::OnEnable();
    if (IsLocalized()) ILocalizationService::LocaleUpdated.Replace(this, &PLUIText::OnLocaleUpdated);
    // The locale may have changed while the text was disabled and not listening.
    UpdateLocalization();
}

void PLUIText::OnDisable() { ILocalizationService::LocaleUpdated.Remove(this, &PLUIText::OnLocaleUpdated); }

void PLUIText::OnLateFrame() {
    if (!m_RequiresReformatting) return;
    // Waiting until here means that several values set in one frame are formatted once.
    m_RequiresReformatting = false;
    TextLineBreakFormatter::FormatText(this);
}

// --- Lines that don't begin with a closing mark

static bool MayNotBeginLine(std::string_view content, size_t at) {
    constexpr std::u32string_view OTHERS = U"＞－"; // signs that stand for a bracket and a dash
    // A line that begins at the very end of the text has no character to check.
    if (at >= content.size()) return false;
    const auto character = char32_t(Plumo::ReadCodePoint(content, at));
    return !engine::MayBeginLine(character) || OTHERS.find(character) != OTHERS.npos;
}

static size_t PreviousCharacter(std::string_view content, size_t at) {
    // The offset must be above 0, or it wraps around. The loop skips UTF-8 continuation bytes
    // (10xxxxxx): from 6, behind a three-byte character, it stops at 3.
    do --at;
    while (at > 0 && (uint8_t(content[at]) & 0xC0) == 0x80);
    return at;
}

// Moves a bad break back to the nearest character that may begin a line. If "AB。" wraps at 2, the
// mark there may not begin a line but B at 1 may, so the result is "A", a newline and "B。".
// Returns true if nothing was inserted.
bool TextLineBreakFormatter::GenerateText(const std::vector<size_t>& lineBegins, std::string& content) {
    bool isUnchanged = true;
    size_t added = 0;
    for (const size_t lineBegin : lineBegins) {
        // The begins are byte offsets from before the insertions and must ascend. Each newline
        // moves the later ones by a byte, so after one insertion 5 becomes 6.
        const size_t begin = lineBegin + added;
        if (!MayNotBeginLine(content, begin)) continue;
        // The last character before it that may begin a line; the marks behind that one go along.
        size_t breakAt = begin;
        while (breakAt > 0 && content[breakAt - 1] != '\n' && MayNotBeginLine(content, breakAt))
            breakAt = PreviousCharacter(content, breakAt);
        const bool isLineStart = breakAt == 0 || content[breakAt - 1] == '\n';
        // The search has reached the start of the line. A newline here would leave an empty line
        // and the mark where it was, and the next pass would meet the same case again.
        if (isLineStart || MayNotBeginLine(content, breakAt)) continue; // there is no better place
        content.insert(breakAt, 1, '\n');
        ++added;
        isUnchanged = false;
    }
    return isUnchanged;
}

void TextLineBreakFormatter::FormatText(engine::Text* text) {
    if (!text) {
        engine::Log::Warning("Cannot find text to reformat.");
        return;
    }
    // The rectangles must be up to date before the lines are read, because their width decides
    // where the text wraps.
    engine::GuiCanvas::UpdateAll();
    std::string content = text->Value();
    // A newline can shift the wraps behind it, so the text is laid out and checked again until a
    // pass inserts nothing.
    for (size_t pass = 0; pass <= content.size(); ++pass) {
        std::vector<size_t> begins;
        for (const auto& line : text->LaidOutText().Lines()) begins.push_back(line.Begin);
        const bool isUnchanged = GenerateText(begins, content);
        // The qualified call bypasses PLUIText::SetValue, which in Chinese would request
        // reformatting again, and so in each frame.
        text->engine::Text::SetValue(content);
        if (isUnchanged) return;
    }
}

// --- Debug output

static void Print(std::string_view title, const std::vector<std::pair<const char*, engine::Value>>& lines) {
    engine::Log::Info(Plumo::Format("<color=yellow>==={0}===</color>", std::string(title)));
    for (const auto& [name, value] : lines) engine::Log::Info(name + Plumo::ToText(value));
}

void TextLineBreakFormatter::PrintTextGenerator(engine::Text& text) {
    const engine::TextLayout& layout = text.LaidOutText();
    const std::string& value = text.Value();
    // A character is counted by its first byte, and spaces and control characters aren't visible.
    // "A 你" has 5 bytes, 3 characters and 2 visible ones, which gives 2 * 4 = 8 vertices.
    const auto isVisible = [&](char byte) { return (uint8_t(byte) & 0xC0) != 0x80 && uint8_t(byte) > ' '; };
    const auto characters =
        int(std::ranges::count_if(value, [](char byte) { return (uint8_t(byte) & 0xC0) != 0x80; }));
    const auto visible = int(std::ranges::count_if(value, isVisible)), lines = int(layout.Lines().size());
    const engine::Vector2 size(layout.Width() * text.FittedSize(),
                               layout.LineHeight() * text.FittedSize() * float(lines));
    Print("PRINTING TEXT GENERATOR INFO", {{"Character Count: ", characters},
                                           {"Character count visible: ", visible},
                                           {"Characters: A list with the count of ", characters},
                                           {"Font size used for best fit: ", text.FittedSize()},
                                           {"Line count: ", lines},
                                           {"Lines: A list with the count of ", lines},
                                           {"Rect extents: ", Plumo::Format("{0} x {1}", size.x, size.y)},
                                           {"Vertex count: ", visible * 4},
                                           {"Verts: ", visible * 4}});
}

void TextLineBreakFormatter::PrintTextGenerationSettings(const engine::Text& text) {
    const engine::FontData& font = text.GetFontData();
    const engine::Vector2 extents = text.GetRect().Size(), pivot = text.GetRect().Pivot();
    const engine::Color32 color = ToColor32(text.GetColor());
    const auto name = [](auto value) { return std::string(engine::NameOf(value)); };
    // The scale factor, the alignment by geometry, the update of bounds and the generation out of
    // bounds are constants here, not read from the text.
    Print("PRINTING TEXT GENERATOR SETTINGS INFO",
          {{"Font: ", font.m_Font ? font.m_Font->Name() : std::string("default")},
           {"Color: ",
            Plumo::Format("{0}, {1}, {2}, {3}", int(color.r), int(color.g), int(color.b), int(color.a))},
           {"Font size: ", font.m_Size},
           {"Line spacing: ", font.m_LineSpacing},
           {"Rich text: ", font.m_IsRichText},
           {"Scale factor: ", 1},
           {"Font style: ", name(font.m_Style)},
           {"Text anchor: ", name(font.m_Align)},
           {"Align by geometry: ", false},
           {"Resize for best fit: ", font.IsBestFit()},
           {"Resize min size: ", font.m_BestFit.x},
           {"Resize max size: ", font.m_BestFit.y},
           {"Update bounds: ", false},
           {"Vertical overflow: ", name(font.m_Vertical)},
           {"Horizontal overflow: ", name(font.m_Horizontal)},
           {"Generation extents: ", Plumo::Format("{0} x {1}", extents.x, extents.y)},
           {"Pivot: ", Plumo::Format("{0}, {1}", pivot.x, pivot.y)},
           {"Generate out of bounds: ", false}});
}

} // namespace PlumoStudios::PlumoUI
