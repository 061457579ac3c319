/*
 * Draws images and texts into their rectangles and tells layout how much room they need. Draw
 * works out the tint of the moment and, unless the result is fully transparent, calls Paint, which
 * adds the geometry to the draw list. Measure answers for one axis at a time. Setters mark the
 * rectangle as changed when a new value can alter the layout. A text keeps a single TextLayout for
 * measuring and drawing, so it has to be wrapped again for the width and size at hand before its
 * lines are read.
 */
#include "engine/canvas/graphic.h"

#include "engine/graphics/draw_list.h"
#include "engine/objects/clock.h"

#include <algorithm>
#include <cmath>

namespace engine {

REGISTER_TYPE(Image)
REGISTER_TYPE(Text)

void Graphic::Describe(Type<Graphic>& type) {
    type.Inherits<Renderer>();
    type.Requires<RectTransform>();
    type.Field("m_AcceptsTouches", &Graphic::m_AcceptsTouches);
}

std::shared_ptr<Material> Graphic::DefaultMaterial() const {
    // Allocated and never deleted, so no destructor runs at exit and the reference stays valid for
    // graphics destroyed late.
    static const auto& plain = *new std::shared_ptr<Material>(Material::Create());
    return plain;
}

// Relies on the RectTransform that Describe requires. MarkChanged, in contrast, puts up with its
// absence.
RectTransform& Graphic::GetRect() const { return *m_Rect.Find(*this); }

Bounds Graphic::LocalBounds() const {
    const Rect rect = GetRect().LocalRect();
    return {{rect.x, rect.y, 0}, {rect.x + rect.width, rect.y + rect.height, 0}};
}

void Graphic::MarkChanged() {
    if (auto* rect = m_Rect.Find(*this)) rect->MarkChanged();
}

void Graphic::OnEnable() { MarkChanged(); }

Color Graphic::Tint() const {
    const double passed = Clock::UnscaledNow() - m_FadeBegin;
    // A duration of 0 means finished and avoids a division by zero. With a fade of 0.5 seconds,
    // 0.2 seconds after its start gives 0.4.
    const float t = m_FadeSeconds > 0 ? float(passed) / m_FadeSeconds : 1;
    return Lerp(m_TintFrom, m_TintTo, t);
}

void Graphic::FadeTint(const Color& tint, float seconds) {
    // Has to come first, because Tint reads the old start, duration and goal that the next lines
    // overwrite.
    if (m_FadeFrame != Clock::Frame()) m_TintFrom = Tint(); // else the earlier call was never drawn
    m_FadeFrame = Clock::Frame();
    m_FadeBegin = Clock::UnscaledNow();
    m_FadeSeconds = m_IsDrawn ? seconds : 0; // what was never drawn doesn't fade
    m_TintTo = tint;
}

void Graphic::Draw(DrawList& list) {
    // Set before the early returns, so that a graphic which is still transparent counts as drawn
    // and can fade in.
    m_IsDrawn = true;
    const Material* material = SharedMaterial().get();
    if (!material) return;
    const Color32 tint = ToColor32(Tint());
    if (Multiply(tint, ToColor32(material->MainColor())).a > 0) Paint(list, *material, tint);
}

// --- Images

void Image::Describe(Type<Image>& type) {
    type.Inherits<Graphic>();
    type.Property("m_Sprite", &Image::GetSprite, &Image::SetSprite);
    type.Field("m_PreservesAspect", &Image::m_PreservesAspect);
    type.Key("image", "m_Sprite");
}

void Image::SetSprite(std::shared_ptr<Sprite> sprite) {
    if (sprite == m_Sprite) return;
    const Vector2 before = m_Sprite ? m_Sprite->Size : Vector2(0);
    m_Sprite = std::move(sprite);
    // Swapping pictures of equal size costs no layout. An inactive image needs no mark, as
    // OnEnable makes one.
    if (m_Sprite && m_Sprite->Size != before && Owner().IsActive()) MarkChanged();
}

SizeRequest Image::Measure(eLayoutAxis axis) {
    if (!m_Sprite) return {};
    const Vector4& borders = m_Sprite->Borders;
    // The borders are the least size, so that the corners needn't be squeezed: two side borders of
    // 12 ask for 24.
    const float min = axis == WIDTH ? borders.x + borders.y : borders.z + borders.w;
    return {min, m_Sprite->Size[axis], 0};
}

void Image::Paint(DrawList& list, const Material& material, Color32 tint) {
    Rect rect = GetRect().LocalRect();
    if (rect.width <= 0 || rect.height <= 0) return;
    const Sprite* sprite = m_Sprite.get();
    // Without a sprite the material's own texture fills the rectangle, whole and without borders.
    Texture* picture = sprite ? sprite->Image.get() : material.MainTexture().get();
    if (sprite && m_PreservesAspect && sprite->Size.x > 0 && sprite->Size.y > 0) {
        // The smaller ratio makes the whole sprite fit, and the rest is split evenly. A sprite of
        // 200 by 100 in a square of 100 gets scale 0.5, so it is 100 by 50 and moves in by 25.
        const float scale = std::min(rect.width / sprite->Size.x, rect.height / sprite->Size.y);
        const Vector2 size = sprite->Size * scale;
        rect = {rect.x + (rect.width - size.x) / 2, rect.y + (rect.height - size.y) / 2, size.x, size.y};
    }
    const Vector4 borders = sprite ? sprite->Borders : Vector4(0);
    const Vector2 low = sprite ? sprite->Low : Vector2(0), high = sprite ? sprite->High : Vector2(1);
    // The lower limit keeps the divisions in slice finite for a sprite without size.
    const Vector2 size = sprite ? glm::max(sprite->Size, Vector2(1e-6f)) : Vector2(1);

    // Nine-slice scaling: up to four grid lines an axis, at the edges and where the borders end.
    struct GridLines {
        float Positions[4], Uvs[4]; // in the rectangle, and in the texture
        int Count = 0;
        void Add(float position, float uv) {
            Positions[Count] = position;
            Uvs[Count++] = uv;
        }
    };
    const auto slice = [&](int axis, float begin, float length, float before, float after) {
        GridLines lines;
        // Borders that don't fit shrink in proportion: 30 and 30 in a length of 40 become 20 each.
        // Only positions are squeezed. The texture coordinates still span the full borders, so no
        // part of the picture is lost.
        const float squeeze = before + after > length ? length / (before + after) : 1;
        const float span = high[axis] - low[axis];
        lines.Add(begin, low[axis]);
        // A border of 0 adds no line, which would only make cells without area. So an axis has 2
        // to 4 lines.
        if (before > 0) lines.Add(begin + before * squeeze, low[axis] + span * before / size[axis]);
        if (after > 0) lines.Add(begin + length - after * squeeze, high[axis] - span * after / size[axis]);
        lines.Add(begin + length, high[axis]);
        return lines;
    };
    const GridLines columns = slice(WIDTH, rect.x, rect.width, borders.x, borders.y);
    // Rows run from rect.y upwards, so the border at that edge, w, comes before z.
    const GridLines rows = slice(HEIGHT, rect.y, rect.height, borders.w, borders.z);

    const Matrix& world = Owner().WorldMatrix();
    const Vector3 x(world[0]), y(world[1]), origin(world[3]);
    const Color32 color = Multiply(tint, ToColor32(material.MainColor()));
    const int width = columns.Count, height = rows.Count;
    // The counts must match what the loops below write. All four borders give 4 by 4 lines, so 16
    // vertices and 9 cells with 54 indices; a plain image needs 4 and 6.
    const auto geometry =
        list.Add(material, picture, size_t(width * height), size_t((width - 1) * (height - 1) * 6));
    Gpu::Vertex* vertex = geometry.Vertices;
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column) {
            const Vector2 at(columns.Positions[column], rows.Positions[row]);
            *vertex++ = {origin + x * at.x + y * at.y,
                         {columns.Uvs[column], rows.Uvs[row]},
                         {(at.x - rect.x) / rect.width, (at.y - rect.y) / rect.height},
                         color};
        }
    uint32_t* index = geometry.Indices;
    for (int row = 0; row + 1 < height; ++row)
        for (int column = 0; column + 1 < width; ++column) {
            // Vertices lie row by row. In a grid 4 wide, row 1 and column 2 give First + 6, with
            // First + 10 above it.
            const uint32_t corner = geometry.First + uint32_t(row * width + column),
                           above = corner + uint32_t(width);
            for (const uint32_t i : {corner, above, above + 1, corner, above + 1, corner + 1}) *index++ = i;
        }
}

// --- Texts

void Text::Describe(Type<Text>& type) {
    type.Inherits<Graphic>();
    type.Property("m_Value", &Text::Value, &Text::SetValue);
    DescribeFields(type);
    type.Key("label", "m_Value");
}

void Text::SetValue(std::string value) {
    if (value == m_Value) return;
    m_Value = std::move(value);
    m_IsTextSet = false;
    // No real rectangle has a negative size, so this makes FittedSize calculate anew.
    m_FittedFor = Vector2(-1);
    MarkChanged();
}

void Text::SetFontData(FontData font) {
    if (font == GetFontData()) return;
    // Assigns the font part alone; the string and the cached layout of this object stay as they
    // are.
    static_cast<FontData&>(*this) = std::move(font);
    m_IsTextSet = false;
    m_FittedFor = Vector2(-1);
    MarkChanged();
}

// The layout works in ems, so a width of 320 at size 32 wraps at 10. The text is set only after a
// change, but wrapped on every call, because measuring and drawing use different widths. The
// result holds until the next call.
TextLayout& Text::LaidOut(float width, float size) {
    if (!m_IsTextSet)
        m_Layout.SetText(m_Value, m_Font ? m_Font : Font::Default(), m_IsRichText, (int(m_Style) & 1) != 0);
    m_IsTextSet = true;
    m_Layout.Wrap(m_Horizontal == eOverflow::KEEP_WITHIN && size > 0 ? width / size : TextLayout::NO_LIMIT,
                  int(m_Align) % 3 == 1);
    return m_Layout;
}

float Text::FittedSize() {
    if (!IsBestFit()) return m_Size;
    const Vector2 box = GetRect().Size();
    // The search for a size runs once for each new box. Changes of text or font reset the key,
    // others don't.
    if (box == m_FittedFor) return m_Fitted;
    m_FittedFor = box;
    return m_Fitted = LaidOut(box.x, m_BestFit.y).FitSize(box, m_BestFit.x, m_BestFit.y, m_LineSpacing);
}

const TextLayout& Text::LaidOutText() { return LaidOut(GetRect().Width(), FittedSize()); }

// The width is that of the unwrapped text. The height depends on the line breaks, so the rectangle
// must already have its final width when it is asked for.
SizeRequest Text::Measure(eLayoutAxis axis) {
    if (m_Value.empty()) return {};
    const float size = IsBestFit() ? m_BestFit.y : m_Size;
    const TextLayout& layout = LaidOut(axis == WIDTH ? TextLayout::NO_LIMIT : GetRect().Width(), size);
    if (axis == WIDTH) return {0, std::ceil(layout.Width() * size), 0};
    return {0, layout.LineHeight() * m_LineSpacing * size * float(layout.Lines().size()), 0};
}

Bounds Text::LocalBounds() const {
    Bounds bounds = Graphic::LocalBounds();
    // This is const and can't lay out, so it uses the size and line breaks that the last layout
    // left behind.
    const float size = IsBestFit() ? m_Fitted : m_Size;
    const Vector2 text(m_Layout.Width() * size,
                       m_Layout.LineHeight() * m_LineSpacing * size * float(m_Layout.Lines().size()));
    // On both sides: the alignment decides where it overflows.
    const Vector2 more = glm::max(text - Vector2(bounds.Size()), Vector2(0));
    // A text 300 wide in a rectangle of 200 adds 100 on the left and on the right, which covers
    // each alignment.
    return {bounds.Min - Vector3(more, 0), bounds.Max + Vector3(more, 0)};
}

void Text::Paint(DrawList& list, const Material& material, Color32 tint) {
    if (m_Value.empty()) return;
    const Rect rect = GetRect().LocalRect();
    const float size = FittedSize(), spacing = m_LineSpacing;
    // Wrapped again after FittedSize, whose search may leave the line breaks of another size.
    const TextLayout& layout = LaidOut(rect.width, size);
    const float line = layout.LineHeight() * spacing * size;
    size_t count = layout.Lines().size();
    if (m_Vertical == eOverflow::KEEP_WITHIN && line > 0)
        count = std::min(count, size_t(std::max(rect.height / line + 0.01f, 1.0f)));
    const int align = int(m_Align), style = int(m_Style);
    // The height that remains free. With 100 and two lines of 40 it is 20, so a vertically centred
    // text starts 10 below the top edge. It turns negative when lines overflow, and a centred text
    // then sticks out equally at both ends.
    const float left = rect.height - line * float(count);
    const Vector2 corner(rect.x, rect.y + rect.height - left * float(align / 3) / 2);
    layout.Draw(list, material, Owner().WorldMatrix(),
                {size, corner, rect.width, float(align % 3) / 2, spacing, tint, (style & 1) != 0,
                 (style & 2) != 0, count});
}

} // namespace engine
