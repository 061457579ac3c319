/*
 * Carries the hand from one place to the other by moving its parent with a tween, while clips on
 * the child show the gesture; after the last clip the parent stays active until Hide.
 */
#include "activities/shared/drag_hint_hand.h"

#include "engine/animation/clip_player.h"
#include "engine/animation/tween.h"

namespace Plumo {

using engine::Vector3;

REGISTER_TYPE(DragHintHand)

engine::ClipPlayer& DragHintHand::Hand() const { return *FindInChildren<engine::ClipPlayer>(true); }

void DragHintHand::OnCreate() { Hide(); }

void DragHintHand::Show(Vector3 from, Vector3 to) {
    const float depth = Owner().Position().z;
    // Ends a hint that is still running, so its tween can't move the parent as well.
    Hide();
    Owner().SetActive(true);
    Hand().Play("HandAppear");
    Hand().Queue("HandHold");
    Owner().SetPosition({from.x, from.y, depth});
    engine::Tweens::Move(Owner(), {to.x, to.y, depth}, engine::PerSecond(HAND_HINT_SPEED))
        .Ease(engine::eEase::IN_OUT_QUAD)
        .OnComplete({this, &DragHintHand::OnArrived});
}

void DragHintHand::OnArrived() { Hand().Play("HandOut"); }

void DragHintHand::Hide() {
    engine::Tweens::Kill(&Owner());
    Hand().Stop();
    Owner().SetActive(false);
}

} // namespace Plumo
