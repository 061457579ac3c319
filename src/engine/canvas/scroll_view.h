#pragma once
// Shows a part of larger content, which a finger scrolls. The content glides on, springs back from its ends and stops at a
// touch. Scrolling moves only the content's transform. Give the view an image (a transparent one will do): otherwise touches
// on gaps in the content hit nothing, and can't scroll.
#include "engine/canvas/selectable.h"

namespace engine {

class ScrollView : public Control {
public:
    static void Describe(Type<ScrollView>& type);

    RectTransform* Content() const { return m_Content.Get(); }
    void SetContent(RectTransform* content) { m_Content = content; }
    RectTransform& Viewport() const;

    // 0 is left or bottom, 1 the other end. Where there is nothing to scroll, x is 0 and y is 1.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(eLayoutAxis axis, float position);
    Event<Vector2> ValueChanged;

    bool CanScroll() const;                                          // content is larger than the viewport
    bool IsGliding() const { return glm::length(m_Velocity) > 100; } // visibly
    bool IsDragged() const { return m_IsDragged; }
    void Stop() { m_Velocity = Vector2(0); }
    // Scrolls smoothly down by a distance in the viewport's units. Adds to what is left of earlier calls.
    void GlideBy(float height);

    void OnEnable() override;
    void OnLateFrame() override;
    void OnBeginDrag(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;
    void OnEndDrag(const Pointer& pointer) override;

private:
    Vector2 ScrollRange() const; // by how much the content is larger
    Vector2 Overscroll() const;  // how far it was pulled past its ends
    Vector2 PointOf(const Pointer& pointer) const;
    void MoveBy(Vector2 delta);
    void ShowBar();
    void OnBarMoved(float value);

    Ref<RectTransform> m_Content, m_Viewport; // its own rectangle when no viewport is given
    Ref<Scrollbar> m_Scrollbar;
    bool m_IsHorizontal = false, m_IsVertical = true;

    Vector2 m_Last{0}, m_Velocity{0}, m_Shown{-1}, m_SeenRange{-1};
    bool m_IsDragged = false;
};

} // namespace engine
