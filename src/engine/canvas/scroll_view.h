#pragma once
// A window on something larger that a finger drags. It glides on, springs back from its ends, and a touch stops it.
// Scrolling moves one transform. Give the view a picture (a clear one will do), or gaps in its content can't be dragged.
#include "engine/canvas/selectable.h"

namespace engine {

class ScrollView : public Control {
public:
    static void Describe(Type<ScrollView>& type);

    RectTransform* Content() const { return m_Content.Get(); }
    void SetContent(RectTransform* content) { m_Content = content; }
    RectTransform& Viewport() const;

    // 0 left or bottom, 1 the other end; 1 where nothing is to scroll upwards, 0 sideways.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(eExtent axis, float position);
    Event<Vector2> ValueChanged;

    bool CanScroll() const;                                          // there is more than is seen
    bool IsGliding() const { return glm::length(m_Velocity) > 100; } // so fast that one sees it
    bool IsDragged() const { return m_IsDragged; }
    void Stop() { m_Velocity = Vector2(0); }
    // Farther down, in the viewport's units; adds to a way that it still has to go
    void GlideBy(float height);

    void OnEnable() override;
    void OnLateFrame() override;
    void OnBeginDrag(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;
    void OnEndDrag(const Pointer& pointer) override;

private:
    Vector2 Hidden() const; // by how much the content is larger
    Vector2 Beyond() const; // how far it was pulled past its ends
    Vector2 PointOf(const Pointer& pointer) const;
    void MoveBy(Vector2 way);
    void ShowBar();
    void OnBarMoved(float value);

    Ref<RectTransform> m_Content, m_Viewport; // its own rectangle when no viewport is given
    Ref<Scrollbar> m_Scrollbar;
    bool m_IsHorizontal = false, m_IsVertical = true;

    Vector2 m_Last{0}, m_Velocity{0}, m_Shown{-1}, m_SeenHidden{-1};
    bool m_IsDragged = false;
};

} // namespace engine
