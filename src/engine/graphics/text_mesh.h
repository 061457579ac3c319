#pragma once
// Text in a scene, drawn by the mesh renderer beside it: "_Color" of that renderer's material is multiplied with the
// text's own. Without a material it takes the plain one; the glyphs are its main texture, whatever the material says.
//
// A character size of 1 makes an em 4 world units high. The renderer's bounds are the glyphs' advances by the
// height of the lines, trailing spaces included, and right as soon as the text is set, for inactive objects too.
#include "engine/graphics/renderer.h"
#include "engine/graphics/text_layout.h"
#include "engine/objects/component.h"

#include <string>

namespace engine {

enum class eTextAnchor {
    UPPER_LEFT,
    UPPER_CENTER,
    UPPER_RIGHT,
    MIDDLE_LEFT,
    MIDDLE_CENTER,
    MIDDLE_RIGHT,
    LOWER_LEFT,
    LOWER_CENTER,
    LOWER_RIGHT
};
ENUM_NAMES(eTextAnchor, UPPER_LEFT, UPPER_CENTER, UPPER_RIGHT, MIDDLE_LEFT, MIDDLE_CENTER, MIDDLE_RIGHT,
           LOWER_LEFT, LOWER_CENTER, LOWER_RIGHT)
enum class eTextAlignment { LEFT, CENTER, RIGHT };
ENUM_NAMES(eTextAlignment, LEFT, CENTER, RIGHT)

class TextMesh : public Component, public IMeshSource {
public:
    static constexpr float UNITS_PER_EM = 4;
    static void Describe(Type<TextMesh>& type);

    const std::string& Text() const { return m_Text; }
    void SetText(std::string text) { Change(m_Text, std::move(text)); }
    const std::shared_ptr<Font>& GetFont() const { return m_Font; } // null: the default font
    void SetFont(std::shared_ptr<Font> font) { Change(m_Font, std::move(font)); }
    float CharacterSize() const { return m_CharacterSize; }
    void SetCharacterSize(float size) { Change(m_CharacterSize, size); }
    const Color& TextColor() const { return m_Color; }
    void SetTextColor(const Color& color) { Change(m_Color, color); }
    bool IsRichText() const { return m_IsRichText; }
    void SetRichText(bool isRich) { Change(m_IsRichText, isRich); }
    eTextAnchor Anchor() const { return m_Anchor; }
    void SetAnchor(eTextAnchor anchor) { Change(m_Anchor, anchor); }
    eTextAlignment Alignment() const { return m_Alignment; }
    void SetAlignment(eTextAlignment alignment) { Change(m_Alignment, alignment); }
    float LineSpacing() const { return m_LineSpacing; }
    void SetLineSpacing(float factor) { Change(m_LineSpacing, factor); }

    Bounds LocalBounds() override;
    void Draw(DrawList& list, const Material& material, const Matrix& world) override;

private:
    TextLayout& GetLayout();
    template <class T> void Change(T& field, T value) {
        if (field == value) return;
        field = std::move(value);
        m_IsLaidOut = false;
    }

    std::string m_Text;
    std::shared_ptr<Font> m_Font;
    float m_CharacterSize = 1, m_LineSpacing = 1;
    Color m_Color;
    bool m_IsRichText = true;
    eTextAnchor m_Anchor = eTextAnchor::UPPER_LEFT;
    eTextAlignment m_Alignment = eTextAlignment::LEFT;
    TextLayout m_Layout;
    bool m_IsLaidOut = false;
};

} // namespace engine
