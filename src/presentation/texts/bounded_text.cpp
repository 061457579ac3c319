/*
 * Wraps and shrinks the text of a text mesh until it suits the box, and does so again when the
 * text changes. Initialize has to run first, since it finds the mesh and notes the starting size.
 * Later fits go back to that size before Refresh, which only shrinks. Refresh keeps the raw text,
 * wraps it, shrinks it, balances the lines and notes the result, with which OnLateFrame compares
 * the mesh to notice text set from outside.
 */
#include "presentation/texts/bounded_text.h"

#include "engine/graphics/collider.h"
#include "engine/graphics/text_mesh.h"
#include "presentation/texts/line_breaks.h"

#include <algorithm>
#include <limits>

namespace Plumo {

REGISTER_TYPE(BoundedText)

void BoundedText::Describe(engine::Type<BoundedText>& type) {
    type.Inherits<Component>();
    type.Requires<engine::TextMesh>();
    type.Field("m_IsMultiline", &BoundedText::m_IsMultiline);
    type.Field("m_CharacterSizeMin", &BoundedText::m_CharacterSizeMin);
    type.Field("m_MultilineCharacterSizeStep", &BoundedText::m_MultilineCharacterSizeStep);
    type.Field("m_TextColor", &BoundedText::m_TextColor);
    type.Field("m_IgnoreTextColor", &BoundedText::m_IgnoreTextColor);
}

// --- Measuring

float TextSizeCalculator::Width() const {
    return m_TextMesh->LocalBounds().Size().x * m_TextMesh->Owner().Scale().x;
}

float TextSizeCalculator::Height() const {
    return m_TextMesh->LocalBounds().Size().y * m_TextMesh->Owner().Scale().y;
}

float TextSizeCalculator::GetTextWidth(const std::string& text) const {
    // A separate layout leaves the mesh's text alone. The result depends on the mesh's present
    // character size, so a text has to be wrapped anew after a change of size.
    engine::TextLayout layout;
    const auto& font = m_TextMesh->GetFont();
    layout.SetText(text, font ? font : engine::Font::Default(), m_TextMesh->IsRichText());
    layout.Wrap();
    const float em = m_TextMesh->CharacterSize() * engine::TextMesh::UNITS_PER_EM;
    return layout.Width() * em * m_TextMesh->Owner().Scale().x;
}

// --- Fitting

void BoundedText::Initialize() {
    if (m_IsInitialized) return;
    // Set before the work is done, because SetTextColor below calls Initialize again.
    m_IsInitialized = true;
    m_TextMesh = FindComponent<engine::TextMesh>();
    m_DefaultCharacterSize = m_TextMesh->CharacterSize();
    m_TextSizeCalculator.emplace(*m_TextMesh);
    Refresh();
    if (!m_IgnoreTextColor) SetTextColor(m_TextColor);
}

void BoundedText::SetWrappedText(const std::string& text, float width) {
    if (!m_IsMultiline) width = std::numeric_limits<float>::max(); // a break would become a space
    std::string wrapped = LocalizedTextUtility::FormatMultiline(
        text, width, [this](const std::string& part) { return m_TextSizeCalculator->GetTextWidth(part); });
    // Breaks that the text itself held are still there: "Hot\nSoup" becomes "Hot Soup".
    if (!m_IsMultiline) std::replace(wrapped.begin(), wrapped.end(), '\n', ' ');
    m_TextMesh->SetText(std::move(wrapped));
}

// Makes lines as short as possible without adding one, so that no last word stands alone.
void BoundedText::BalanceLines(float width) {
    const auto countLines = [this] { return std::ranges::count(m_TextMesh->Text(), '\n'); };
    const auto lines = countLines();
    // A single line has nothing to balance, and a text with breaks of its own keeps its shape.
    if (lines == 0 || m_UnwrappedText.find('\n') != m_UnwrappedText.npos) return;
    const auto holds = [&](float column) {
        SetWrappedText(m_UnwrappedText, column);
        // The width is checked too, since a word wider than the column stays whole and need not
        // change the count.
        return countLines() == lines && m_TextSizeCalculator->Width() <= column;
    };
    // The trials leave the mesh wrapped at whichever column was tried last, so the text is wrapped
    // once more at the one chosen.
    SetWrappedText(m_UnwrappedText, engine::NarrowestColumn(width, size_t(lines) + 1, holds));
}

void BoundedText::Refresh() {
    if (!m_TextMesh) return;
    m_UnwrappedText = m_TextMesh->Text();
    if (const auto* collider = FindComponent<engine::BoxCollider>()) {
        // Along the text's own axis, whatever its rotation.
        const engine::Vector3 box = collider->Size() * Owner().Scale();
        SetWrappedText(m_UnwrappedText, box.x);
        while (m_IsMultiline && box.y < m_TextSizeCalculator->Height() &&
               m_TextMesh->CharacterSize() > m_CharacterSizeMin) {
            const float step = m_MultilineCharacterSizeStep;
            // From size 2, with a step of 0.5 and a minimum of 0.8, the sizes are 1.5, 1 and 0.8.
            const float smaller = step > 0 ? m_TextMesh->CharacterSize() - step : m_CharacterSizeMin;
            m_TextMesh->SetCharacterSize(std::max(smaller, m_CharacterSizeMin));
            SetWrappedText(m_UnwrappedText, box.x);
        }
        if (m_IsMultiline && m_TextMesh->Alignment() == engine::eTextAlignment::CENTER) BalanceLines(box.x);
        const float size = m_TextMesh->CharacterSize(), width = m_TextSizeCalculator->Width();
        // This also serves several lines, when one long word is wider than the box. A width of 8
        // in a box of 6 turns size 1 into 0.75. The outer min keeps a large m_CharacterSizeMin
        // from enlarging the text.
        if (box.x < width)
            m_TextMesh->SetCharacterSize(std::min(size, std::max(size * box.x / width, m_CharacterSizeMin)));
    }
    // Noted before the event is raised, so that listeners find the new text in CurrentText.
    m_CurrentText = m_TextMesh->Text();
    OnTextRefreshed();
}

void BoundedText::UpdateText(const std::string& text) {
    Initialize();
    if (!m_TextMesh || text == m_TextMesh->Text()) return;
    m_TextMesh->SetCharacterSize(m_DefaultCharacterSize);
    m_TextMesh->SetText(text);
    Refresh();
}

void BoundedText::ForceRefresh() {
    Initialize();
    if (!m_TextMesh) return;
    // Breaks from the last fit must not be taken for the text's own. If other code has set a new
    // text meanwhile, that one is fitted instead.
    if (m_TextMesh->Text() == m_CurrentText) m_TextMesh->SetText(m_UnwrappedText);
    m_TextMesh->SetCharacterSize(m_DefaultCharacterSize);
    Refresh();
}

void BoundedText::OnLateFrame() {
    if (!m_TextMesh || m_TextMesh->Text() == m_CurrentText) return;
    m_TextMesh->SetCharacterSize(m_DefaultCharacterSize);
    Refresh();
}

void BoundedText::SetTextColor(const engine::Color& color, bool useMaterialColor) {
    Initialize();
    m_TextColor = color;
    if (!useMaterialColor)
        m_TextMesh->SetTextColor(color);
    else if (auto* renderer = FindComponent<engine::Renderer>())
        renderer->SetColor(color);
}

} // namespace Plumo
