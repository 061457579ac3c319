/*
 * Declares a layout element that moves between a closed and an opened size, a section component
 * that pairs it with a toggle button, and an overlay that holds one colour next to a list of
 * images. The element stores a width and a height for each state, and its sizing takes a fraction
 * instead of fixed dimensions, so one routine can serve both directions. Progress is reported
 * through events to which other code can subscribe.
 */
#pragma once
// Sections that open and close: a header toggle, and a body whose size grows within the layout around it.
#include "engine/canvas/layout_element.h"
#include "ui/controls/plui_toggle.h"
#include "ui/layout/canvas_element_events.h"

namespace PlumoStudios::PlumoUI {

class PLUILayoutElement : public engine::LayoutElement {
public:
    static void Describe(engine::Type<PLUILayoutElement>& type) { type.Inherits<LayoutElement>(); }
};

class PLUIExpandableLayoutElement : public PLUILayoutElement {
public:
    static constexpr int RAM_THRESHOLD_FOR_ANIMATIONS = 1024; // megabytes; with less, sections just open
    static void Describe(engine::Type<PLUIExpandableLayoutElement>& type);

    engine::Event<> OpenStarted, Opened;
    engine::Event<> Closed; // also after layout cycles while it is closed
    void Open();
    void Close();
    bool IsOpen() const;
    bool IsClosed() const;
    void UpdateConstraints(); // measures its content

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;

private:
    void SetToggleObjectsActive(bool isActive);
    // Only sets a flag; nothing is resized and no event is raised inside the layout callback
    // itself.
    void OnLayoutCompleted() { m_WasLayoutRebuilt = true; }
    void UpdateSize(float fraction);
    // The completion is a member function without arguments, a shape that both OnOpened and
    // OnClosed fit.
    void Animate(float from, float to, float seconds, engine::eEase ease,
                 void (PLUIExpandableLayoutElement::*completed)());
    void OnOpened() { Opened(); }
    void OnClosed();

    bool m_MatchContentWidth = false, m_MatchContentHeight = false;
    engine::eEase m_CloseEaseType = engine::eEase::IN_QUAD, m_OpenEaseType = engine::eEase::OUT_QUAD;
    float m_CloseDuration = 0.25f, m_OpenDuration = 0.25f;
    // With these defaults the closed size is 300 by 0 and the opened one 300 by 300, so the two
    // states differ in height alone.
    float m_ClosedHeight = 0, m_ClosedWidth = 300, m_OpenedWidth = 300, m_OpenedHeight = 300;
    std::vector<engine::Ref<engine::SceneObject>> m_ToggleObjects; // active only while it is open or opening
    engine::Ref<CanvasElementEvents> m_CanvasElementEvents;
    bool m_WasLayoutRebuilt = false;
};

class PLUIExpandableSectionOverlay : public engine::Component, public IPLUIStylable {
public:
    static void Describe(engine::Type<PLUIExpandableSectionOverlay>& type);
    const Color& GetColor() const { return m_Color; }
    void SetColor(const Color& color);
    void SetStyle(PLUIStyleResource* style) override;

private:
    std::vector<engine::Ref<PLUIImage>> m_Images;
    Color m_Color;
};

class PLUIExpandableSection : public engine::Component {
public:
    static void Describe(engine::Type<PLUIExpandableSection>& type);
    void OnEnable() override;
    void OnDisable() override;

protected:
    void OnToggleValueChanged(bool isOn);

    engine::Ref<PLUIExpandableLayoutElement> m_Expandable;
    engine::Ref<PLUIExpandableSectionOverlay> m_ContentOverlay;
    engine::Ref<PLUIToggleButton> m_Toggle;
    engine::Ref<SpriteSwapper> m_StateIndicator;
};

} // namespace PlumoStudios::PlumoUI
