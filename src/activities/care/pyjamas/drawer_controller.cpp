/*
 * Turns what icons and garments report into drawer movements and a record of the kinds worn. Each
 * notification first ends the hints, then toggles a drawer or marks a kind as worn, and is at last
 * passed on to the controller's own observers without arguments. GAME_FINISH goes to them
 * separately, from within the handling of a placed garment. PlayHint chooses between the hand and
 * a shaking drawer by whether one is open.
 */
#include "activities/care/pyjamas/drawer_controller.h"

#include "activities/shared/drag_hint_hand.h"
#include "engine/objects/random.h"
#include "media/vo_controller.h"

#include <algorithm>

namespace Plumo {

using engine::Value;
using eState = Drawer::eState;

REGISTER_TYPE(DrawerController)

void DrawerController::Describe(engine::Type<DrawerController>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Drawers", &DrawerController::m_Drawers);
    type.Field("m_HandHintAnimation", &DrawerController::m_HandHintAnimation);
    type.Field("m_TobikPosition", &DrawerController::m_TobikPosition);
}

void DrawerController::OnStart() {
    SubjectObserver::OnStart();
    ObserveItems(this);
}

void DrawerController::ObserveItems(IObserver* observer) const {
    // Drawers without listed garments collect them in OnCreate, so this has to be called later, as
    // from an OnStart.
    for (const auto& drawer : m_Drawers)
        for (const auto& item : drawer->Items()) item->RegisterObserver(observer);
}

// --- The drawers

Drawer* DrawerController::OpenDrawer() const {
    // A drawer counts as open from the moment it starts to slide out, since Move sets the state
    // first. A shaking one doesn't count.
    const auto open =
        std::ranges::find(m_Drawers, eState::OPEN, [](const auto& d) { return d->CurrentState(); });
    return open == m_Drawers.end() ? nullptr : open->Get();
}

bool DrawerController::CanOpenOrCloseDrawers() const {
    // One garment out of its place, dragged or sliding back, locks every drawer and not just its
    // own. Hidden garments count as in their drawer.
    return std::ranges::all_of(m_Drawers, [](const auto& drawer) { return drawer->AllItemsInDrawer(); });
}

void DrawerController::Toggle(Drawer& drawer) {
    // The others close first, which keeps at most one open. Those already closed make no sound.
    CloseAllExcept(drawer);
    if (drawer.CurrentState() == eState::OPEN)
        drawer.Close();
    else
        drawer.Open();
}

void DrawerController::CloseAllExcept(const Drawer& drawer) {
    for (const auto& other : m_Drawers)
        if (other.Get() != &drawer) other->Close();
}

void DrawerController::OnNotify(ISubject* subject, const Value& args) {
    // Even an icon press that CanOpenOrCloseDrawers then refuses ends the hints.
    StopHint();
    if (auto* icon = dynamic_cast<DrawerIcon*>(subject)) {
        if (icon->IsFired(subject, args) && CanOpenOrCloseDrawers()) Toggle(*icon->GetDrawer());
    } else if (auto* item = dynamic_cast<DrawerItem*>(subject)) {
        if (args.Is(DraggableItem::eState::DRAG_ENDED_INSIDE_ZONE)) OnClothingItemPlaced(*item);
    }
    NotifyObservers();
}

// --- What the boy wears

void DrawerController::OnClothingItemPlaced(const DrawerItem& item) {
    // The order must be that of eType: TOP is 1 and sets m_HasTop. A flag is not cleared again,
    // because a garment is replaced only by another of its kind.
    bool* const has[] = {&m_HasHat, &m_HasTop, &m_HasPants}; // by eType
    *has[size_t(item.ClothingType())] = true;
    CheckActivityCompletion();
}

void DrawerController::CheckActivityCompletion() {
    // The last missing kind gets no praise here; that is left to whoever receives GAME_FINISH.
    if (m_HasHat && m_HasTop && m_HasPants) return NotifyObservers(GAME_FINISH);
    // Queued, because the introduction may still be playing.
    VOController::Instance().PlayVO(VOController::PickLine(VOConstants::PYJAMA_POSITIVE_FEEDBACK).Queued());
}

bool DrawerController::HasItemBeenSet(const Drawer& drawer) const {
    const bool has[] = {m_HasHat, m_HasTop, m_HasPants}; // by eType
    // The first garment speaks for the whole drawer, so a drawer must hold a single kind. An empty
    // drawer counts as not set.
    return !drawer.Items().empty() && has[size_t(drawer.Items().front()->ClothingType())];
}

// --- Hints

void DrawerController::PlayHint() {
    if (const Drawer* open = OpenDrawer())
        PlayOpenDrawerHint(*open);
    else
        PlayCloseDrawerHint();
}

void DrawerController::PlayOpenDrawerHint(const Drawer& drawer) {
    // Once he wears something of this kind, the open drawer needs no hand.
    if (!m_HandHintAnimation || HasItemBeenSet(drawer)) return;
    // The count goes 0, 1, 0, 1, so the line comes with the first hand, the third and so on, while
    // the hand itself is shown each time.
    if (m_HintCount == 0) VOController::Instance().PlayVO(VOConstants::PYJAMA_PART_HINT);
    m_HintCount = (m_HintCount + 1) % HINT_ROTATION;
    m_HandHintAnimation->Show(drawer.HintStart(), m_TobikPosition->Position());
}

void DrawerController::PlayCloseDrawerHint() {
    // Any drawer may shake, even one whose kind he already wears.
    if (!m_Drawers.empty()) engine::Random::Pick(m_Drawers)->PlayHint();
}

void DrawerController::StopHint() {
    for (const auto& drawer : m_Drawers) drawer->StopHint();
    if (m_HandHintAnimation) m_HandHintAnimation->Hide();
}

} // namespace Plumo
