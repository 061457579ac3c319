#pragma once
// Text in a scene, drawn by the mesh renderer beside it: "_Color" of that renderer's material is multiplied with the text's
// own. Without a material it takes the plain one; the glyphs are its main texture, whatever the material says.
//
// A character size of 1 makes an em 4 world units high. The renderer's bounds are the glyphs' advances by the height of the
// lines, blanks included, and right as soon as the text is set, for inactive objects too.
//
// Rich text knows <b>, <i>, <color=#RRGGBB> and <size=N>; other tags show as they are.
#include "engine/component.h"
#include "engine/font.h"
#include "engine/renderer.h"

#include <string>

namespace engine {

enum class eTextAnchor {
    UPPER_LEFT, UPPER_CENTER, UPPER_RIGHT,
    MIDDLE_LEFT, MIDDLE_CENTER, MIDDLE_RIGHT,
    LOWER_LEFT, LOWER_CENTER, LOWER_RIGHT
};
ENUM_NAMES(eTextAnchor, UPPER_LEFT, UPPER_CENTER, UPPER_RIGHT, MIDDLE_LEFT, MIDDLE_CENTER, MIDDLE_RIGHT, LOWER_LEFT,
           LOWER_CENTER, LOWER_RIGHT)
enum class eTextAlignment { LEFT, CENTER, RIGHT };
ENUM_NAMES(eTextAlignment, LEFT, CENTER, RIGHT)

class TextMesh : public Component, public IMeshSource {
public:
    static constexpr float UNITS_PER_EM = 4;
    static void Describe(Type<TextMesh>& type);
    TextMesh();
    ~TextMesh() override;

    const std::string& Text() const { return m_Text; }
    void SetText(std::string text);
    const std::shared_ptr<Font>& GetFont() const { return m_Font; } // null: the default font
    void SetFont(std::shared_ptr<Font> font);
    float CharacterSize() const { return m_CharacterSize; }
    void SetCharacterSize(float size);
    const Color& TextColor() const { return m_Color; }
    void SetTextColor(const Color& color);
    bool IsRichText() const { return m_IsRichText; }
    void SetRichText(bool isRich);
    eTextAnchor Anchor() const { return m_Anchor; }
    void SetAnchor(eTextAnchor anchor);
    eTextAlignment Alignment() const { return m_Alignment; }
    void SetAlignment(eTextAlignment alignment);
    float LineSpacing() const { return m_LineSpacing; }
    void SetLineSpacing(float factor);

    Bounds LocalBounds() override;

private:
    void Draw(DrawList& list, const Material& material) override;
    struct Layout;
    const Layout& GetLayout();

    std::string m_Text;
    std::shared_ptr<Font> m_Font;
    float m_CharacterSize = 1, m_LineSpacing = 1;
    Color m_Color;
    bool m_IsRichText = true;
    eTextAnchor m_Anchor = eTextAnchor::UPPER_LEFT;
    eTextAlignment m_Alignment = eTextAlignment::LEFT;
    std::unique_ptr<Layout> m_Layout; // null after a change
};

} // namespace engine
