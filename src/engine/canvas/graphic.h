#pragma once
// Images and texts on a canvas. They fill their rectangle.
//
//     "image": "Panels/Card"        "label": "Hello"        "label": { "m_Value": "Hello", "m_Size": 40 }
//
// A graphic's colour is its renderer's. It is multiplied by the tint, with which controls show their state. The tint fades in
// unscaled time, from its present value; of several calls in one frame the last one counts.
#include "engine/canvas/layout.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/sprite.h"
#include "engine/graphics/text_mesh.h"

#include <memory>
#include <string>

namespace engine {

class Graphic : public Renderer {
public:
    static void Describe(Type<Graphic>& type);

    // Whether touches hit it, instead of what lies below it. A transparent graphic is hit too, but not drawn.
    bool AcceptsTouches() const { return m_AcceptsTouches; }
    void SetAcceptsTouches(bool accepts) { m_AcceptsTouches = accepts; }

    void FadeTint(const Color& tint, float seconds);
    Color Tint() const; // at this moment

    RectTransform& GetRect() const;
    Bounds LocalBounds() const override;
    void Draw(DrawList& list) final;
    void OnEnable() override;

protected:
    std::shared_ptr<Material> DefaultMaterial() const override;
    virtual void Paint(DrawList& list, const Material& material, Color32 tint) = 0;
    void MarkChanged(); // for layout

private:
    bool m_AcceptsTouches = true;
    Color m_TintFrom, m_TintTo;
    double m_FadeBegin = 0;
    float m_FadeSeconds = 0;
    uint64_t m_FadeFrame = 0;
    bool m_IsDrawn = false;
    CachedComponent<RectTransform> m_Rect;
};

class Image : public Graphic, public IMeasured {
public:
    static void Describe(Type<Image>& type);

    const std::shared_ptr<Sprite>& GetSprite() const { return m_Sprite; } // null: plain colour
    void SetSprite(std::shared_ptr<Sprite> sprite);
    void SetPreservesAspect(bool preserves) { m_PreservesAspect = preserves; }

    SizeRequest Measure(eLayoutAxis axis) override;

protected:
    void Paint(DrawList& list, const Material& material, Color32 tint) override;

private:
    std::shared_ptr<Sprite> m_Sprite;
    bool m_PreservesAspect = false;
};

enum class eFontStyle { NORMAL, BOLD, ITALIC, BOLD_AND_ITALIC };
ENUM_NAMES(eFontStyle, NORMAL, BOLD, ITALIC, BOLD_AND_ITALIC)
enum class eOverflow { KEEP_WITHIN, OVERFLOW }; // wrapped, or cut off after the last line that fits
ENUM_NAMES(eOverflow, KEEP_WITHIN, OVERFLOW)

// How a text looks.
struct FontData {
    static void Describe(Type<FontData>& type) { DescribeFields(type); }
    template <class T> static void DescribeFields(Type<T>& type) {
        type.Field("m_Font", &T::m_Font);
        type.Field("m_Size", &T::m_Size);
        type.Field("m_BestFit", &T::m_BestFit);
        type.Field("m_Style", &T::m_Style);
        type.Field("m_Align", &T::m_Align);
        type.Field("m_IsRichText", &T::m_IsRichText);
        type.Field("m_Horizontal", &T::m_Horizontal);
        type.Field("m_Vertical", &T::m_Vertical);
        type.Field("m_LineSpacing", &T::m_LineSpacing);
    }
    bool operator==(const FontData&) const = default;
    bool IsBestFit() const { return m_BestFit.y > 0; }

    std::shared_ptr<Font> m_Font; // null: the default one
    float m_Size = 32;            // of an em, in canvas units
    // Smallest and largest size; 0 turns it off. The text takes the largest size at which it fits. Layout reserves the room
    // that the largest one needs.
    Vector2 m_BestFit{0};
    eFontStyle m_Style = eFontStyle::NORMAL;
    eTextAnchor m_Align = eTextAnchor::MIDDLE_CENTER;
    bool m_IsRichText = true;
    eOverflow m_Horizontal = eOverflow::KEEP_WITHIN, m_Vertical = eOverflow::OVERFLOW;
    float m_LineSpacing = 1;
};

class Text : public Graphic, public IMeasured, public FontData {
public:
    static void Describe(Type<Text>& type);

    const std::string& Value() const { return m_Value; }
    void SetValue(std::string value);
    const FontData& GetFontData() const { return *this; }
    void SetFontData(FontData font);

    float FittedSize(); // of an em, as it is drawn
    // With the line breaks that are drawn.
    const TextLayout& LaidOutText();

    SizeRequest Measure(eLayoutAxis axis) override;
    Bounds LocalBounds() const override; // with text that overflows the rectangle

protected:
    void Paint(DrawList& list, const Material& material, Color32 tint) override;

private:
    TextLayout& LaidOut(float width, float size);

    friend struct FontData;
    std::string m_Value;
    TextLayout m_Layout;
    bool m_IsTextSet = false; // in m_Layout
    float m_Fitted = 0;
    Vector2 m_FittedFor{-1};
};

} // namespace engine
