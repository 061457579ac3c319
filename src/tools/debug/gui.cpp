/*
 * Collects the rectangles and texts that components request during a frame and draws them with a
 * camera of its own. GuiScreen::OnFrame reads the newest touch, empties the list of shapes and
 * runs each OnGui, whose Gui calls append to the shared s_State. Draw then walks that list in the
 * order of the calls, so what was requested first is also added to the draw list first. Gui
 * coordinates grow downwards while the camera's grow upwards from the same corner, which is why y
 * is negated wherever a shape becomes geometry.
 */
#include "tools/debug/gui.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/draw_list.h"
#include "engine/host/device.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

using namespace engine;

namespace {

NAME_LAYER("Debug", 30)                // for canvases in developer scenes
constexpr int LAYER = 29;              // of this GUI
constexpr int ABOVE_ALL = 1000;        // the camera's order
constexpr float LINES_PER_SCREEN = 48; // with the default font size, on the shorter side

// A text with its layout, which is reused in the next frame if nothing has changed.
struct CachedText {
    std::string Text;
    GuiStyle Style;
    TextLayout Layout;
};

struct DrawnShape {
    Rect Bounds;
    Color32 Tint;
    int Text = -1; // index of the text; -1: a filled rectangle
};

// Shapes starts empty in each frame, whereas Texts keeps its entries and TextCount tells how many
// of them this frame uses. Origin is the corner of the current window; Pointer and PressedAt are
// in pixels of the whole screen, with y downwards.
struct State {
    std::vector<Ref<GuiBehaviour>> Behaviours;
    Ref<Component> Screen;
    std::vector<DrawnShape> Shapes;
    std::vector<CachedText> Texts;
    size_t TextCount = 0;
    Vector2 Origin{0}, Pointer{-1}, PressedAt{-1};
    bool IsReleased = false;
};
RuntimeScoped<State> s_State;

// Without fingers only IsReleased changes, so a release lasts one frame while the last position
// stays known. A finger's y is turned around here: on a screen 1080 pixels high, 1000 becomes 80.
void ReadPointer() {
    s_State.IsReleased = false;
    if (Input::Fingers().empty()) return;
    const Finger& finger = Input::Fingers().back(); // the newest one: others may just hold the device
    s_State.Pointer = {finger.Position.x, float(Screen::Height()) - finger.Position.y};
    if (finger.Phase == eFingerPhase::BEGAN) s_State.PressedAt = s_State.Pointer;
    s_State.IsReleased = finger.Phase == eFingerPhase::ENDED;
}

// Draws for a camera of its own, whose units are the screen's pixels.
class GuiScreen final : public Renderer {
public:
    static void Describe(Type<GuiScreen>& type) {
        type.Inherits<Renderer>();
        type.Order(-1010); // before the touch manager
    }

    void OnCreate() override {
        Owner().SetLayer(LAYER);
        m_Camera = &SceneObject::Create("GuiCamera", &Owner()).AddComponent<Camera>();
        m_Camera->SetLayers({LAYER});
        m_Camera->SetOrder(ABOVE_ALL);
        SetSharedMaterial(Material::Create());
    }

    void OnFrame() override {
        const float width = float(Screen::Width()), height = float(Screen::Height());
        // Puts the screen's upper left corner at the origin with one unit per pixel: for 1920 x
        // 1080 the camera stands at (960, -540) and sees 540 units up and down.
        m_Camera->Owner().SetLocalPosition({width / 2, -height / 2, -10});
        m_Camera->SetSize(height / 2);
        ReadPointer();
        s_State.Shapes.clear();
        s_State.TextCount = 0;
        // Goes by index and copies the reference, because an OnGui may enable or disable
        // behaviours and so change this vector. One that is added meanwhile still gets its turn in
        // this frame.
        for (size_t i = 0; i < s_State.Behaviours.size(); ++i) {
            const Ref<GuiBehaviour> behaviour = s_State.Behaviours[i];
            if (behaviour) CatchAndLog(behaviour->Name(), [&] { behaviour->OnGui(); });
        }
        // Has to follow the loop, as only then is it known whether this frame has any shapes.
        m_Camera->SetEnabled(!s_State.Shapes.empty());
    }

    // A fixed volume, far larger than a screen in pixels, so that the bounds needn't follow the
    // shapes from frame to frame.
    Bounds LocalBounds() const override { return Bounds::Around(Vector3(0), Vector3(1e5f)); }

    void Draw(DrawList& list) override {
        // The shapes are placed in this camera's units and would be misplaced in the picture of
        // another one.
        if (&list.GetCamera() != m_Camera.Get()) return;
        const Material& material = *SharedMaterial();
        for (const DrawnShape& shape : s_State.Shapes)
            shape.Text < 0 ? DrawRectangle(list, material, shape) : DrawText(list, material, shape);
    }

private:
    static void DrawRectangle(DrawList& list, const Material& material, const DrawnShape& shape) {
        const auto geometry = list.Add(material, nullptr, 4, 6);
        Gpu::Vertex* vertex = geometry.Vertices;
        for (const Vector2 corner : {Vector2(0, 0), Vector2(1, 0), Vector2(1, 1), Vector2(0, 1)})
            *vertex++ = {{shape.Bounds.x + corner.x * shape.Bounds.width,
                          -shape.Bounds.y - corner.y * shape.Bounds.height, 0},
                         corner,
                         corner,
                         shape.Tint};
        uint32_t* index = geometry.Indices;
        // Two triangles that share the diagonal from corner 0 to corner 2. The indices are offset
        // by First, since the list can already hold other vertices.
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) *index++ = geometry.First + corner;
    }
    static void DrawText(DrawList& list, const Material& material, const DrawnShape& shape) {
        const CachedText& cached = s_State.Texts[size_t(shape.Text)];
        // The anchor modulo 3 is its column, and half of that the alignment: 0 is left, 0.5
        // centred and 1 right. The layout's own measures are relative to the font size, which Em
        // supplies.
        cached.Layout.Draw(list, material, Matrix(1),
                           {.Em = cached.Style.m_FontSize,
                            .Corner = {shape.Bounds.x, -shape.Bounds.y},
                            .Width = shape.Bounds.width,
                            .Align = float(int(cached.Style.m_Anchor) % 3) / 2,
                            .Tint = shape.Tint,
                            .IsBold = cached.Style.m_IsBold});
    }

    Ref<Camera> m_Camera;
};
REGISTER_TYPE(GuiScreen)

const TextLayout& LayOutText(const std::string& text, const GuiStyle& style, float width) {
    // Texts are matched to their entries by the order of the calls alone. As this can move the
    // vector's contents, a returned layout is valid only until the next call.
    if (s_State.TextCount == s_State.Texts.size()) s_State.Texts.emplace_back();
    CachedText& cached = s_State.Texts[s_State.TextCount++];
    // The width isn't part of this comparison, so the wrapping below is repeated for each call,
    // even if the text is reused.
    if (cached.Text != text || cached.Style != style) {
        cached.Text = text;
        cached.Style = style;
        cached.Layout.SetText(text, Font::Default(), style.m_IsRichText);
    }
    // The limit is in multiples of the font size: 300 pixels at size 20 are 15.
    cached.Layout.Wrap(style.m_WrapsWords ? width / style.m_FontSize : TextLayout::NO_LIMIT);
    return cached.Layout;
}

} // namespace

// The first behaviour creates the screen, which then persists and serves later ones too. It has to
// be activated each time, because OnDisable switches it off with the last behaviour.
void GuiBehaviour::OnEnable() {
    s_State.Behaviours.push_back(this);
    if (!s_State.Screen) {
        SceneObject& object = SceneObject::Create("Gui");
        object.Persist();
        s_State.Screen = &object.AddComponent<GuiScreen>();
    }
    s_State.Screen->Owner().SetActive(true);
}

void GuiBehaviour::OnDisable() {
    std::erase(s_State.Behaviours, this);
    if (s_State.Behaviours.empty() && s_State.Screen) s_State.Screen->Owner().SetActive(false);
}

void Gui::Fill(const Rect& rect, const Color& color) {
    // A fully transparent colour adds no shape, so a label with the default style costs only its
    // text.
    if (color.a > 0)
        s_State.Shapes.push_back(
            {{s_State.Origin.x + rect.x, s_State.Origin.y + rect.y, rect.width, rect.height},
             ToColor32(color)});
}

void Gui::Text(const Rect& rect, const std::string& text, const GuiStyle& baseStyle) {
    GuiStyle style = baseStyle;
    // On a screen of 1920 x 1080 this is 1080 / 48 = 22.5, rounded to 23, and the margin below
    // becomes 12.
    if (style.m_FontSize <= 0)
        style.m_FontSize = std::round(float(std::min(Screen::Width(), Screen::Height())) / LINES_PER_SCREEN);
    const float margin = std::round(style.m_FontSize / 2);
    const TextLayout& layout = LayOutText(text, style, rect.width - margin * 2);
    const Vector2 size(layout.Width() * style.m_FontSize,
                       layout.LineHeight() * style.m_FontSize * float(layout.Lines().size()));
    // Negative if the text is larger than the rectangle. Both limits of the clamp are then half of
    // it, which centres the text whatever its anchor: -40 gives an inset of -20. With 100 to spare
    // and a margin of 12, the horizontal inset stays between 12 and 88.
    const Vector2 free = Vector2(rect.width, rect.height) - size;
    const auto alignment = Vector2(int(style.m_Anchor) % 3, int(style.m_Anchor) / 3) / 2.0f;
    // The box includes a margin beside the text, and has to stay inside the given rectangle.
    const Vector2 inset = glm::clamp(free * alignment, glm::min(Vector2(margin, 0), free / 2.0f),
                                     glm::max(free - Vector2(margin, 0), free / 2.0f));
    const Vector2 at = Vector2(rect.x, rect.y) + inset;
    // Comes before the text is added, so that the box lies behind it.
    Fill(style.m_StretchesHeight ? rect : Rect{at.x - margin, at.y, size.x + margin * 2, size.y},
         style.m_Background);
    s_State.Shapes.push_back({{s_State.Origin.x + at.x, s_State.Origin.y + at.y, size.x, size.y},
                              ToColor32(style.m_TextColor),
                              int(s_State.TextCount) - 1});
}

// Both the start and the end of the touch must lie on the button, so sliding off before letting go
// cancels it. PressedAt is in screen pixels and has to be moved into the window first, as Pointer
// does for the end.
bool Gui::Button(const Rect& rect, const std::string& text) {
    Text(rect, text, Skin.m_Button);
    return s_State.IsReleased && rect.Contains(s_State.PressedAt - s_State.Origin) &&
           rect.Contains(Pointer());
}

// Runs the content at once with a shifted origin. Windows can be nested: one at (100, 50) inside
// another at (20, 20) starts at (120, 70).
void Gui::Window(const Rect& rect, const std::function<void()>& content) {
    const Vector2 outer = s_State.Origin;
    s_State.Origin += Vector2(rect.x, rect.y);
    content();
    s_State.Origin = outer;
}

Vector2 Gui::Pointer() { return s_State.Pointer - s_State.Origin; }

} // namespace Plumo
