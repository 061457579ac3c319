/*
 * Links controls for key navigation and scrolls lists to the selected one. A shared search finds
 * the nearest control that passes a filter; NavigationGroup runs it four times per control and
 * stores the results as explicit links. NavigationLayout ties a derived class's link update to the
 * layout events of one canvas element. PLUIAutoScroller compares the selection with the last one
 * it handled on each frame, and starts a tween when a newly selected control below it is not well
 * in view.
 */
#include "ui/layout/navigation.h"

#include "engine/animation/tween.h"
#include "engine/canvas/event_system.h"
#include "ui/layout/screen.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>

namespace PlumoStudios::PlumoUI {

using engine::Navigation;
using engine::Vector2;
using engine::Vector3;

REGISTER_TYPE(NavigationGroup)
REGISTER_TYPE(PLUIAutoScroller)

// --- Nearest control

float SelectableExtensions::GetSignedAngle(Vector3 from, Vector3 to) {
    const Vector2 a(from), b(to);
    const float lengths = glm::length(a) * glm::length(b);
    // A zero vector has no direction. Returning 0 avoids dividing by zero and counts as straight
    // ahead for the cone test.
    if (lengths == 0) return 0;
    // Rounding can push the cosine slightly beyond 1, for which acos would give NaN.
    const float angle = glm::degrees(std::acos(std::clamp(glm::dot(a, b) / lengths, -1.0f, 1.0f)));
    // The sign comes from the cross product. From (0, 1) to (1, 0) it is 0 * 0 - 1 * 1 = -1, so
    // the result is +90, clockwise.
    return a.x * b.y - a.y * b.x < 0 ? angle : -angle;
}

static bool CanBeLinked(const Selectable* other, const Selectable& selectable) {
    return other && other != &selectable && other->Owner().IsActive() &&
           other->GetNavigation().m_Mode != Navigation::eMode::NONE;
}

template <class Filter> static Selectable* FindNearest(const Selectable& selectable,
                                                       SelectableExtensions::Candidates others, Filter isIn) {
    Selectable* best = nullptr;
    float bestDistance = std::numeric_limits<float>::max();
    for (Selectable* other : others) {
        // The order matters: CanBeLinked rejects null before the position is read.
        if (!CanBeLinked(other, selectable) || !isIn(other->Owner().Position())) continue;
        const float distance =
            glm::distance(Vector2(selectable.Owner().Position()), Vector2(other->Owner().Position()));
        // At equal distance the earlier candidate stays, so the order of the list decides ties.
        // Depth plays no part in the distance.
        if (distance >= bestDistance) continue;
        best = other;
        bestDistance = distance;
    }
    return best;
}

Selectable* SelectableExtensions::FindNearestSelectable(const Selectable& selectable, Candidates others) {
    return FindNearest(selectable, others, [](Vector3) { return true; });
}

Selectable* SelectableExtensions::FindNearestSelectable(const Selectable& selectable, Candidates others,
                                                        eDirection direction) {
    // The ends of the edge that faces the direction, seen in that direction: left, then right.
    static constexpr struct {
        // Indices into WorldCorners, which run from bottom left over top left and top right to
        // bottom right. The rows must stay in the order of eDirection, whose value selects one.
        int Left, Right;
        float X, Y;
    } QUADRANTS[] = {{1, 2, 0, 1}, {3, 0, 0, -1}, {0, 1, -1, 0}, {2, 3, 1, 0}};
    if (int(direction) < 0 || int(direction) > 3) return nullptr;
    const auto& quadrant = QUADRANTS[int(direction)];
    // The control must have a RectTransform; the result is not checked.
    const auto corners = selectable.FindComponent<engine::RectTransform>()->WorldCorners();
    const Vector3 forward(quadrant.X, quadrant.Y, 0), middle = selectable.Owner().Position();
    return FindNearest(selectable, others, [&](Vector3 position) {
        // A candidate must lie ahead of the middle and between two lines that fan out by 45
        // degrees from the ends of the edge. Take a control around (0, 0) with its upper corners
        // at (-50, 20) and (50, 20), looking up: (80, 60) is (30, 40) from the right corner, about
        // 37 degrees, and passes; (100, 60) is (50, 40) away, about 51 degrees, and fails.
        return std::abs(GetSignedAngle(forward, position - middle)) <= 90 &&
               GetSignedAngle(forward, position - corners[size_t(quadrant.Left)]) >= -45 &&
               GetSignedAngle(forward, position - corners[size_t(quadrant.Right)]) <= 45;
    });
}

// --- Groups

std::vector<Selectable*> NavigationGroup::Selectables() const {
    std::vector<Selectable*> alive;
    for (const auto& selectable : m_Selectables)
        if (selectable) alive.push_back(selectable.Get());
    return alive;
}

void NavigationGroup::UpdateChildSelectables() {
    const auto found = Owner().FindAllInChildren<Selectable>(true);
    m_Selectables.assign(found.begin(), found.end());
}

void NavigationGroup::UpdateNavigationLinks() {
    using SelectableExtensions::eDirection, SelectableExtensions::FindNearestSelectable;
    // Collected afresh first, so that controls added since the last update are linked too.
    UpdateChildSelectables();
    const auto all = Selectables();
    for (Selectable* selectable : all) {
        // A control without navigation keeps that setting; it is not chosen as a target either.
        if (selectable->GetNavigation().m_Mode == Navigation::eMode::NONE) continue;
        // Replaces whatever other mode and links the control had. Links need not be mutual: the
        // nearest control to the right may itself have a nearer one on its left.
        selectable->SetNavigation({Navigation::eMode::EXPLICIT,
                                   FindNearestSelectable(*selectable, all, eDirection::UP),
                                   FindNearestSelectable(*selectable, all, eDirection::DOWN),
                                   FindNearestSelectable(*selectable, all, eDirection::LEFT),
                                   FindNearestSelectable(*selectable, all, eDirection::RIGHT)});
    }
}

void NavigationLayout::Describe(engine::Type<NavigationLayout>& type) {
    type.Inherits<Component>();
    type.Field("m_CanvasElementEvents", &NavigationLayout::m_CanvasElementEvents);
}

void NavigationLayout::OnStart() {
    if (m_CanvasElementEvents) Initialize(m_CanvasElementEvents.Get());
}

void NavigationLayout::Initialize(CanvasElementEvents* canvasElementEvents) {
    // Must come before the reference is overwritten, as the old object could not be reached
    // afterwards. It also covers OnStart repeating an earlier call with the same object, which
    // could otherwise leave the handlers subscribed twice.
    ClearCanvasElementEvents();
    m_CanvasElementEvents = canvasElementEvents;
    // Runs even when the events object is null; the links are then built once and not updated by
    // events.
    UpdateNavigationLinks();
    if (!m_CanvasElementEvents) return;
    m_CanvasElementEvents->LayoutCompleted.Add(this, &NavigationLayout::UpdateNavigationLinks);
    m_CanvasElementEvents->Rebuilt.Add(this, &NavigationLayout::UpdateNavigationLinks);
}

void NavigationLayout::ClearCanvasElementEvents() {
    if (!m_CanvasElementEvents) return;
    m_CanvasElementEvents->LayoutCompleted.Remove(this, &NavigationLayout::UpdateNavigationLinks);
    m_CanvasElementEvents->Rebuilt.Remove(this, &NavigationLayout::UpdateNavigationLinks);
}

// --- Scrolling to the selected control

void PLUIAutoScroller::Describe(engine::Type<PLUIAutoScroller>& type) {
    type.Inherits<Component>();
    type.Field("m_EaseType", &PLUIAutoScroller::m_EaseType);
    type.Field("m_AnimationDuration", &PLUIAutoScroller::m_AnimationDuration);
    type.Field("m_EdgePadding", &PLUIAutoScroller::m_EdgePadding);
}

void PLUIAutoScroller::OnCreate() { m_Scroller = FindInChildren<engine::ScrollView>(); }

void PLUIAutoScroller::OnFrame() {
    const auto* events = engine::EventSystem::Current();
    engine::Control* selected = events ? events->Selected() : nullptr;
    if (selected == m_Selected.Get()) return;
    // Stored before the ancestor check, so a selection elsewhere is remembered too, and coming
    // back to the same control scrolls again.
    m_Selected = selected;
    const engine::SceneObject* ancestor = selected ? &selected->Owner() : nullptr;
    while (ancestor && ancestor != &Owner()) ancestor = ancestor->Parent();
    if (ancestor) OnElementSelected(*selected);
}

void PLUIAutoScroller::OnElementSelected(const engine::Control& control) {
    const float now = m_Scroller ? m_Scroller->NormalizedPosition().y : 0;
    // The negative padding shrinks the screen, so a control near its edge counts as hidden.
    // ClampToVisible returns the current position unchanged when the control already fits the
    // window, which makes the exact comparison valid.
    if (!ScreenUtility::IsPointOnScreen(control.Owner().Position(), -m_EdgePadding) ||
        ClampToVisible(control.Owner(), now) != now)
        ScrollToPosition(control.Owner());
}

// The position nearest to the given one at which the whole control is in the window, or its upper part if it is larger.
float PLUIAutoScroller::ClampToVisible(const engine::SceneObject& target, float position) const {
    const engine::RectTransform *content = m_Scroller ? m_Scroller->Content() : nullptr,
                                *rect = target.FindComponent<engine::RectTransform>();
    // Handing the position back unchanged also tells OnElementSelected that no scrolling is
    // needed.
    if (!content || !rect || !m_Scroller->CanScroll()) return position;
    const auto page = content->WorldCorners(), viewport = m_Scroller->Viewport().WorldCorners(),
               own = rect->WorldCorners();
    const float view = viewport[1].y - viewport[0].y, range = page[1].y - page[0].y - view;
    // Position 0 shows the bottom of the content and 1 its top. With a window of 400 on a page of
    // 1000 the range is 600. A control from 700 to 800 above the bottom gives highest 1.17 and
    // lowest 0.67, so a position of 0.5 moves to 0.67. If the control is taller than the window,
    // lowest exceeds highest and wins because it is applied last.
    const float highest = (own[0].y - page[0].y) / range, lowest = (own[1].y - page[0].y - view) / range;
    return std::clamp(std::max(std::min(position, highest), lowest), 0.0f, 1.0f);
}

void PLUIAutoScroller::ScrollToPosition(const engine::SceneObject& target) {
    if (!m_Scroller) return;
    // A scroll still running would otherwise keep writing the position against the new one.
    engine::Tweens::Kill(this);
    engine::Tweens::Number(m_Scroller->NormalizedPosition().y,
                           ClampToVisible(target, GetVerticalNormalizedPosition(target)), m_AnimationDuration,
                           {this, &PLUIAutoScroller::OnScrollUpdate})
        .Ease(m_EaseType);
}

float PLUIAutoScroller::GetVerticalNormalizedPosition(const engine::SceneObject& target) const {
    constexpr float SCROLLER_HEIGHT_SCALER = 0.75f;
    const engine::RectTransform* content = m_Scroller ? m_Scroller->Content() : nullptr;
    if (!content || content->Height() <= 0) return 0;
    const float above = target.Position().y - content->WorldCorners()[0].y;
    // Dividing by three quarters of the height reaches the top early: with a content height of
    // 1000, a target 600 above the bottom gives 0.8, and from 750 on the result is 1.
    // ScrollToPosition then corrects this estimate so that the control is visible.
    return std::clamp(above / (content->Height() * SCROLLER_HEIGHT_SCALER), 0.0f, 1.0f);
}

void PLUIAutoScroller::OnScrollUpdate(float ratio) {
    if (m_Scroller) m_Scroller->SetNormalizedPosition(engine::HEIGHT, ratio);
}

} // namespace PlumoStudios::PlumoUI
