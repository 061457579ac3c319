/*
 * Turns raw touches on the collider into Begin, stroke, rest and End notifications. Several
 * fingers may touch at once, but they share one reference point and one record of which finger
 * stroked last.
 */
#include "activities/care/cat/scrubbing.h"

#include "engine/graphics/collider.h"

namespace Plumo {

REGISTER_TYPE(Scrubbing)

void Scrubbing::Describe(engine::Type<Scrubbing>& type) {
    type.Inherits<Subject>();
    type.Requires<engine::BoxCollider2D>();
    type.Field("m_TouchPriority", &Scrubbing::m_TouchPriority);
}

void Scrubbing::OnCreate() {
    m_Collider = FindComponent<engine::Collider2D>();
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = true});
}

bool Scrubbing::OnTouchBegan(const TouchEvent&) {
    NotifyObservers(eTouchScrubEvent::Begin);
    return true;
}

void Scrubbing::OnTouchMoved(const TouchEvent& evt) {
    const engine::Vector2 position(evt.WorldPoint());
    // The reference point moves only when a stroke counts, so slow movement adds up: steps of 2
    // units reach 2, 4 and then 6, and the third one exceeds 5.
    const bool isStroke =
        m_Collider->Contains(position) && glm::distance(position, m_PreviousPosition) > MIN_STROKE_LENGTH;
    if (isStroke) {
        m_PreviousPosition = position;
        m_StrokingFinger = evt.fingerId;
    }
    // Without this, a second finger at rest would report NotSrubbing and interrupt the first one's
    // stroke.
    if (evt.fingerId != m_StrokingFinger) return; // another one, beside the cat
    NotifyObservers(isStroke ? eTouchScrubEvent::Srubbing : eTouchScrubEvent::NotSrubbing);
}

void Scrubbing::OnTouchEnded(const TouchEvent&) { NotifyObservers(eTouchScrubEvent::End); }

} // namespace Plumo
