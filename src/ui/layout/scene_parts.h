#pragma once
// Small components of the game's own canvases, and markers without behaviour that scenes may contain.
#include "engine/canvas/event_system.h"
#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/scroll_view.h"
#include "engine/graphics/renderer.h"
#include "ui/texts/plui_text.h"

namespace PlumoStudios::PlumoUI {

// Clears the selection at the start. Belongs on the event system's object.
class InitializeFirstSelected : public engine::Component {
public:
    void OnStart() override;
};

// A line below a text, a little longer than its letters, within its rectangle.
class UnderlineResizer : public engine::Component, public engine::ISizeListener {
public:
    static void Describe(engine::Type<UnderlineResizer>& type);
    void OnSizeChanged() override;

private:
    engine::Ref<PLUIText> m_Text;
    engine::Ref<engine::LineRenderer> m_UnderlineRenderer;
};

// Leaves room below a scrolled list when it has a sibling.
class UIResizeScrollRect : public engine::Component {
public:
    static void Describe(engine::Type<UIResizeScrollRect>& type);
    void OnStart() override;

private:
    engine::Ref<engine::RectTransform> m_ScrollRect;
};

// Chooses which of the two cameras draws its canvas.
class PlumoUICanvasSetup : public engine::Component {
public:
    enum class eCameraTypes { MAIN, GUI };
    static void Describe(engine::Type<PlumoUICanvasSetup>& type);
    void OnEnable() override;

private:
    eCameraTypes m_CameraToAttachTo = eCameraTypes::MAIN;
};
ENUM_NAMES(PlumoUICanvasSetup::eCameraTypes, MAIN, GUI)

class AutoSelectCloseButton : public engine::Component {};
class AutoSelectScrollBar : public engine::Component {};
class AppleTVHighlightedColor : public engine::Component {};
class AppleTVScrollBar : public engine::Scrollbar {};

class ScrollInputModifier : public engine::Component {
public:
    static void Describe(engine::Type<ScrollInputModifier>& type);

private:
    float m_ScrollActionsPerSecond = 100, m_ScrollRepeatDelay = 0.5f;
};

} // namespace PlumoStudios::PlumoUI
