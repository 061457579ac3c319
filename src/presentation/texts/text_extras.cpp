/*
 * Draws a line beneath one text mesh and writes formatted values into another. UnderlineText looks
 * up its two components in OnStart, which must run before OnFrame; from then on each frame
 * compares the shown string with the one last underlined. DataInfoTextView keeps no value and
 * passes what it is given through FormatData to its mesh.
 */
#include "presentation/texts/text_extras.h"

#include "core/texts/text.h"
#include "engine/graphics/text_mesh.h"

namespace Plumo {

REGISTER_TYPE(UnderlineText)

void UnderlineText::Describe(engine::Type<UnderlineText>& type) {
    type.Inherits<Component>();
    type.Requires<engine::TextMesh>();
    type.Requires<engine::LineRenderer>();
    type.Field("m_LineColor", &UnderlineText::m_LineColor);
    type.Field("m_SpaceBetweenLineAndText", &UnderlineText::m_SpaceBetweenLineAndText);
    type.Field("m_LineWidth", &UnderlineText::m_LineWidth);
}

void UnderlineText::OnStart() {
    m_Text = FindComponent<engine::TextMesh>();
    m_LineRenderer = FindComponent<engine::LineRenderer>();
    m_LineRenderer->SetSharedMaterial(engine::Material::Create("Plumo Studios/Unlit Transparent"));
    // The points are then taken in the object's own space, the same as LocalBounds in DrawLine.
    m_LineRenderer->SetInWorld(false);
    DrawLine();
}

void UnderlineText::OnFrame() {
    // Only a different string redraws the line; a new colour or width alone doesn't.
    if (m_Text->Text() != m_CurrentText) DrawLine();
}

void UnderlineText::DrawLine() {
    m_CurrentText = m_Text->Text();
    const engine::Bounds bounds = m_Text->LocalBounds();
    // With the text's lower edge at -10 and a space of 3, the line runs at -13.
    const float y = bounds.Min.y - m_SpaceBetweenLineAndText;
    m_LineRenderer->SetColor(m_LineColor);
    m_LineRenderer->SetWidth(m_LineWidth, m_LineWidth);
    m_LineRenderer->SetPoints({{bounds.Min.x, y, bounds.Min.z}, {bounds.Max.x, y, bounds.Max.z}});
}

void DataInfoTextView::Describe(engine::Type<DataInfoTextView>& type) {
    type.Inherits<Component>();
    type.Field("m_TextMesh", &DataInfoTextView::m_TextMesh);
}

void DataInfoTextView::UpdateView(int value) { m_TextMesh->SetText(FormatData(value)); }
void DataInfoTextView::UpdateView(const std::string& value) { m_TextMesh->SetText(FormatData(value)); }
void DataInfoTextView::UpdateView(float value) { m_TextMesh->SetText(FormatData(value)); }

std::string DataInfoTextView::FormatData(int value) const { return std::to_string(value); }
std::string DataInfoTextView::FormatData(float value) const { return GeneralText(value); }

} // namespace Plumo
