#pragma once
// An immediate-mode GUI for developers, drawn over everything else:
//
//     void Greeting::OnGui() {
//         Gui::Label({10, 10, 300, 20}, "Hello");
//         if (Gui::Button({10, 40, 200, 50}, "Good night")) Sleep();
//     }
//
// OnGui is called every frame and draws everything anew. Positions are in pixels from the upper left corner of the screen, or
// of the current window. Without an active GuiBehaviour nothing runs and no camera draws.
#include "engine/graphics/text_mesh.h"
#include "engine/objects/component.h"
#include "engine/objects/runtime_scoped.h"
#include "engine/objects/vectors.h"

#include <functional>
#include <string>

namespace Plumo {

// Base class of components with an OnGui, which runs before touches are processed, so it can still block them for the game.
class GuiBehaviour : public engine::Component {
public:
    void OnEnable() override;
    void OnDisable() override;
    virtual void OnGui() = 0;
};

struct GuiStyle {
    engine::Color m_TextColor;
    engine::Color m_Background{0, 0, 0, 0.6f}; // of the box behind the text
    float m_FontSize = 0;                      // pixels; 0: depends on the screen's size
    engine::eTextAnchor m_Anchor = engine::eTextAnchor::MIDDLE_CENTER;
    bool m_IsBold = false, m_IsRichText = false, m_WrapsWords = false;
    bool m_StretchesHeight = false; // the box fills the given height, not only that of the text
    bool operator==(const GuiStyle&) const = default;
};

// The default styles, shared by all of this GUI.
struct GuiSkin {
    GuiStyle m_Box;
    GuiStyle m_Button{.m_Background = {0.16f, 0.2f, 0.45f, 0.85f}, .m_StretchesHeight = true};
    GuiStyle m_Label{.m_Background = {0, 0, 0, 0}, .m_Anchor = engine::eTextAnchor::UPPER_LEFT};
};

class Gui {
public:
    inline static engine::RuntimeScoped<GuiSkin> Skin;

    static void Fill(const engine::Rect& rect, const engine::Color& color);
    static void Text(const engine::Rect& rect, const std::string& text, const GuiStyle& style);
    static void Label(const engine::Rect& rect, const std::string& text) { Text(rect, text, Skin.m_Label); }
    // True in the frame in which a touch that began on the button ends on it.
    static bool Button(const engine::Rect& rect, const std::string& text);
    static void Window(const engine::Rect& rect, const std::function<void()>& content);

    static engine::Vector2 Pointer(); // the current or last touch; off the screen before the first one
};

} // namespace Plumo
