#pragma once
// Scrolling with momentum: a released list moves on, slows down, and comes to rest.
#include "presentation/scrolling/scroll_behaviour.h"

namespace Plumo {

class MomentumScrollBehaviour : public ScrollBehaviour {
public:
    explicit MomentumScrollBehaviour(ScrollItemController& scrollItemController);

    bool IsScrollingMomentum() const { return m_IsScrollingMomentum; }
    float Decceleration() const { return m_Decceleration; }
    void SetDecceleration(float deceleration) { m_Decceleration = deceleration; }
    // Whether a slot that is released while the list still moves ignores the tap, even when the list has
    // hardly moved.
    bool IgnoreTapOnScrollingMomentum() const { return m_IgnoreTapOnScrollingMomentum; }
    void SetIgnoreTapOnScrollingMomentum(bool ignore) { m_IgnoreTapOnScrollingMomentum = ignore; }

    void ScrollAtMomemtumVelocity(float momentumVelocity); // signed, on the scroll axis
    virtual void Scroll360();                              // as far as the list is long

    void ResetScrollState() override;
    void ScrollTo(float velocity, int index, bool scrollToClosest, bool ignoreCurrentIndex) override;
    void OnScrollTouchEnd(ScrollTouchController& touch) override;
    void OnItemContainerTouchEnd(ItemContainer& itemContainer) override;

protected:
    virtual void StartScrollMomentum(const ScrollTouchController& touch);
    virtual void Deccelerate();
    void Scroll() override;
    void CheckScrollEnd() override;

private:
    bool m_IsScrollingMomentum = false, m_IsScrolling360 = false;
    bool m_HadMomentum = false; // before this step
    float m_Decceleration;      // units a second, each second
    bool m_IgnoreTapOnScrollingMomentum;
    float m_RemainingDistanceToAutoScroll = 0; // of a whole turn
};

} // namespace Plumo
