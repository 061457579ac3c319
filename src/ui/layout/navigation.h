#pragma once
// Keyboard navigation: keys move the selection from control to control. The links follow from the controls' positions:
// in each direction the nearest one within a cone that widens from the control's edge.
#include "engine/animation/tween.h"
#include "engine/canvas/selectable.h"
#include "ui/controls/images.h"
#include "ui/controls/plui_button.h"
#include "ui/layout/canvas_element_events.h"

#include <span>
#include <vector>

namespace PlumoStudios::PlumoUI {

using engine::Selectable;

namespace SelectableExtensions {
enum class eDirection { UP, DOWN, LEFT, RIGHT };
using Candidates = std::span<Selectable* const>;

// Null when there is none. Hidden controls and those without navigation are ignored.
Selectable* FindNearestSelectable(const Selectable& selectable, Candidates others, eDirection direction);
Selectable* FindNearestSelectable(const Selectable& selectable, Candidates others); // in any direction
// -180..180 degrees in x and y, clockwise is positive.
float GetSignedAngle(engine::Vector3 from, engine::Vector3 to);
} // namespace SelectableExtensions

// Links all controls below it with each other.
class NavigationGroup : public engine::Component {
public:
    std::vector<Selectable*> Selectables() const;
    void UpdateChildSelectables();
    void UpdateNavigationLinks();
    void OnCreate() override { UpdateChildSelectables(); }

private:
    std::vector<engine::Ref<Selectable>> m_Selectables;
};

// Updates a screen's links whenever its layout changes.
class NavigationLayout : public engine::Component {
public:
    static void Describe(engine::Type<NavigationLayout>& type);
    virtual void UpdateNavigationLinks() = 0;
    virtual void Initialize(CanvasElementEvents* canvasElementEvents);
    void ClearCanvasElementEvents();
    void OnStart() override; // with the events object that content names
    void OnDestroy() override { ClearCanvasElementEvents(); }

protected:
    engine::Ref<CanvasElementEvents> m_CanvasElementEvents;
};

// Scrolls to a selected control below its object, also to one that was added later.
class PLUIAutoScroller : public engine::Component {
public:
    static void Describe(engine::Type<PLUIAutoScroller>& type);
    void ScrollToPosition(const engine::SceneObject& target);
    float GetVerticalNormalizedPosition(const engine::SceneObject& target) const;
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnElementSelected(const engine::Control& control);
    float ClampToVisible(const engine::SceneObject& target, float position) const;
    void OnScrollUpdate(float ratio);

    engine::eEase m_EaseType = engine::eEase::OUT_QUAD;
    float m_AnimationDuration = 0.5f;
    float m_EdgePadding = 100; // a control counts as visible so far inside the screen
    engine::Ref<engine::ScrollView> m_Scroller;
    engine::Ref<engine::Control> m_Selected; // the last selection that it has handled
};

} // namespace PlumoStudios::PlumoUI
