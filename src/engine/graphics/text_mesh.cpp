/*
 * Measures a text in a scene and hands it on to be drawn. Changing a property only marks the
 * layout as stale; it is made again when the bounds or the drawing next need it. The layout is in
 * ems and has no width limit, and is scaled to world units here.
 */
#include "engine/graphics/text_mesh.h"

namespace engine {

REGISTER_TYPE(TextMesh)

void TextMesh::Describe(Type<TextMesh>& type) {
    type.Inherits<Component>();
    type.Requires<MeshRenderer>();
    type.Property("m_Text", &TextMesh::Text, &TextMesh::SetText);
    type.Property("m_Font", &TextMesh::GetFont, &TextMesh::SetFont);
    type.Property("m_CharacterSize", &TextMesh::CharacterSize, &TextMesh::SetCharacterSize);
    type.Property("m_Color", &TextMesh::TextColor, &TextMesh::SetTextColor);
    type.Property("m_IsRichText", &TextMesh::IsRichText, &TextMesh::SetRichText);
    type.Property("m_Anchor", &TextMesh::Anchor, &TextMesh::SetAnchor);
    type.Property("m_Alignment", &TextMesh::Alignment, &TextMesh::SetAlignment);
    type.Property("m_LineSpacing", &TextMesh::LineSpacing, &TextMesh::SetLineSpacing);
}

TextLayout& TextMesh::GetLayout() {
    if (m_IsLaidOut) return m_Layout;
    m_IsLaidOut = true;
    m_Layout.SetText(m_Text, m_Text.empty() ? nullptr : m_Font ? m_Font : Font::Default(), m_IsRichText);
    m_Layout.Wrap();
    return m_Layout;
}

// The anchor is the point of the box that lies on the object's position. On each axis 0 is left or top, 1 the middle, 2 the
// other end.
Bounds TextMesh::LocalBounds() {
    const TextLayout& layout = GetLayout();
    const float em = m_CharacterSize * UNITS_PER_EM, width = layout.Width() * em;
    const float height = layout.LineHeight() * m_LineSpacing * em * float(layout.Lines().size());
    // MIDDLE_RIGHT is 5, so a box 8 wide and 4 high has 5 % 3 = 2 and 5 / 3 = 1: its corner is
    // (-8, 2), and it spans x from -8 to 0 and y from -2 to 2.
    const Vector2 corner(-width * float(int(m_Anchor) % 3) / 2, height * float(int(m_Anchor) / 3) / 2);
    return {Vector3(corner.x, corner.y - height, 0), Vector3(corner.x + width, corner.y, 0)};
}

void TextMesh::Draw(DrawList& list, const Material& material, const Matrix& world) {
    // This also brings m_Layout up to date, so it has to come before the draw.
    const Bounds box = LocalBounds();
    m_Layout.Draw(list, material, world,
                  {m_CharacterSize * UNITS_PER_EM, Vector2(box.Min.x, box.Max.y), box.Size().x,
                   float(int(m_Alignment)) / 2, m_LineSpacing, ToColor32(m_Color)});
}

} // namespace engine
