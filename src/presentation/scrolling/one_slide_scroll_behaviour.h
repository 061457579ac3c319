#pragma once
// One entry for each swipe: a fast one, or a drag that is long enough, brings the next; anything less brings the list back.
#include "presentation/scrolling/scroll_behaviour.h"

#include <algorithm>

namespace Plumo {

class OneSlideScrollBehaviour : public ScrollBehaviour {
public:
    static constexpr float MAX_SCROLL_THRESHOLD = 0.5f, MIN_SCROLL_THRESHOLD = 0.01f;

    explicit OneSlideScrollBehaviour(ScrollItemController& scrollItemController);

    // If not, the list ends at its window's ends.
    bool AreLimitItemsCentered() const { return m_AreLimitItemsCentered; }
    void SetAreLimitItemsCentered(bool centered) { m_AreLimitItemsCentered = centered; }
    float VelocityThreshold() const { return m_VelocityThreshold; } // from which on a drag is a swipe
    void SetVelocityThreshold(float velocity) { m_VelocityThreshold = velocity; }
    // The fraction of an entry's space that a slow drag must cover.
    float ScrollThreshold() const { return m_ScrollThreshold; }
    void SetScrollThreshold(float fraction) {
        m_ScrollThreshold = std::clamp(fraction, MIN_SCROLL_THRESHOLD, MAX_SCROLL_THRESHOLD);
    }

    bool OnScrollTouchStart(ScrollTouchController& touch) override;
    void OnScrollTouchEnd(ScrollTouchController& touch) override;
    void StopScroll() override;

protected:
    float Overscroll(const ItemContainer& last, bool upwards) const override;

private:
    int m_StartItemIndex = 0; // selected when the touch began
    float m_DragStart = 0;
    bool m_AreLimitItemsCentered;
    float m_VelocityThreshold, m_ScrollThreshold;
};

} // namespace Plumo
