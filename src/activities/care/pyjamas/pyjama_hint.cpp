/*
 * Shows a tapping hand at the next drawer to open when the child pauses. A single timer drives it:
 * OnStart and each notification start it, and when it runs out ShowHint shows the hand, waits for
 * the voice or gives up. A shown hand starts the timer again, so it repeats until something is
 * reported. While a garment is dragged, m_HintReady holds it back.
 */
#include "activities/care/pyjamas/pyjama_hint.h"

#include "engine/animation/clip_player.h"
#include "media/vo_controller.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(PyjamaHint)

void PyjamaHint::Describe(engine::Type<PyjamaHint>& type) {
    type.Inherits<Observer>();
    type.Field("m_DrawerController", &PyjamaHint::m_DrawerController);
    type.Field("m_DrawerAnchor", &PyjamaHint::m_DrawerAnchor);
    type.Field("m_TapAnimation", &PyjamaHint::m_TapAnimation);
    type.Field("m_AnimationName", &PyjamaHint::m_AnimationName);
}

// Connected in the constructor, so that it is in place before OnStart starts the timer.
PyjamaHint::PyjamaHint() { m_InactiveTimer.m_OnDone.Add(this, &PyjamaHint::ShowHint); }

void PyjamaHint::OnStart() {
    Observer::OnStart();
    m_DrawerController->ObserveItems(this);
    m_InactiveTimer.Start();
}

void PyjamaHint::OnNotify(ISubject* subject, const engine::Value& args) {
    using enum DraggableItem::eState;
    const bool isWorn = args.Is(DRAG_ENDED_INSIDE_ZONE);
    if (args.Is(DRAG_START)) m_HintReady = false;
    if (isWorn || args.Is(DRAG_ENDED_OUTSIDE_ZONE)) m_HintReady = true;
    m_TapAnimation->Owner().SetActive(false);
    // After a press on a drawer's icon the hand appears at once, if there is a next drawer.
    const auto* icon = dynamic_cast<DrawerIcon*>(subject);
    const bool isIconPressed = icon && icon->IsFired(subject, args);
    // An icon press takes precedence with no wait at all. After a garment is put on, the wait is
    // the one for the voice, as praise may follow.
    m_InactiveTimer.Start(isIconPressed ? 0 : isWorn ? WAIT_FOR_END_VO : INACTIVE_TIME);
}

const engine::SceneObject* PyjamaHint::NextDrawer() const {
    const auto& drawers = m_DrawerController->Drawers();
    const Drawer* open = m_DrawerController->OpenDrawer();
    // In this drawer a garment still waits to be dragged, so no other one should be tapped.
    if (open && !m_DrawerController->HasItemBeenSet(*open)) return nullptr;
    // The first drawer in the list whose kind he doesn't wear. Its index also picks the anchor, so
    // m_DrawerAnchor must be listed in the order of the drawers: if only the first is done, both
    // use index 1.
    const auto next = std::ranges::find_if_not(
        drawers, [&](const auto& d) { return m_DrawerController->HasItemBeenSet(*d); });
    return next == drawers.end() ? nullptr : m_DrawerAnchor[next - drawers.begin()].Get();
}

void PyjamaHint::ShowHint() {
    const engine::SceneObject* anchor = m_HintReady ? NextDrawer() : nullptr;
    if (!anchor) return; // the next notification restarts the timer
    const VOController& voice = VOController::Instance();
    if (voice.CanPlayVO() && !voice.IsSuspended())
        StartAnimation(*anchor);
    else
        m_InactiveTimer.Start(WAIT_FOR_END_VO);
}

void PyjamaHint::StartAnimation(const engine::SceneObject& anchor) {
    engine::SceneObject& hand = m_TapAnimation->Owner();
    // Keeps its own z, so the hand stays at its depth in the scene.
    hand.SetPosition({anchor.Position().x, anchor.Position().y, hand.Position().z});
    hand.SetActive(true);
    // The hand may have been hidden in the middle of its clip.
    m_TapAnimation->Rewind();
    m_TapAnimation->Play(m_AnimationName);
    // The pause counts from the end of the clip: one of 2 seconds returns after INACTIVE_TIME + 2.
    m_InactiveTimer.Start((*m_TapAnimation)[m_AnimationName].Length() + INACTIVE_TIME);
    // The count wraps at HINT_ROTATION, so the line is spoken at most once a round, not with every
    // tap.
    if (m_HintCount == 1) VOController::Instance().PlayVO(VOConstants::PYJAMA_DRAWER_HINT);
    m_HintCount = (m_HintCount + 1) % HINT_ROTATION;
}

} // namespace Plumo
