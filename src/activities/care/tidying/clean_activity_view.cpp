/*
 * Runs tidying up from loading to the finish. Loading fills the anchors on the floor with items
 * and shuffles them; after that m_ItemsAnchor is the list of what is left to do, and the game ends
 * when it is empty. The items report their drags through OnNotify, which passes a pick-up to
 * OnPickedUp and a release to storing or to the wrong-box reply. Hints run beside this: first the
 * opening sequence, driven by its timer, then the reminder, which a release starts again. OnFrame
 * has to update these timers, or neither the hints nor the delayed line would come.
 */
#include "activities/care/tidying/clean_activity_view.h"

#include "activities/shared/shared_sounds.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/pulse_hint.h"

#include <algorithm>

namespace Plumo {

using engine::Value;
using enum DraggableItem::eState;

REGISTER_TYPE(CleanActivityView)

namespace {

// Before the shuffle, an anchor gets the item with the same index. With six anchors the three
// books would be missing, since they come last.
constexpr const char* ITEMS[] = {"Toy1",   "Toy2",  "Toy3",  "Cloth1", "Cloth2",
                                 "Cloth3", "Book1", "Book2", "Book3"};

// The two shortest lines: the next item is often picked up within a second.
constexpr std::array QUICK_PRAISE{VOConstants::CORRECT_ACTIONS[4], VOConstants::CORRECT_ACTIONS[0]};

struct Sounds {
    const char *PickUp, *Release;
    const sVOLine* Line; // says where the item belongs
};
constexpr Sounds SOUNDS[] = { // by eStoringType
    {SharedSounds::SNAP_SOLID_ITEM, SharedSounds::RELEASE_SOFT_ITEM, &VOConstants::CLEANUP_CLOTHE},
    {SharedSounds::SNAP_SOLID_ITEM, "Tobik_KT_SFX_Activity_CleanUp_ReleaseToyFloor",
     &VOConstants::CLEANUP_TOY},
    {"Tobik_KT_SFX_Activity_CleanUp_SnapBook", "Tobik_KT_SFX_Activity_CleanUp_ReleaseBookFloor",
     &VOConstants::CLEANUP_BOOK}};

} // namespace

void CleanActivityView::Describe(engine::Type<CleanActivityView>& type) {
    type.Inherits<ActivityView>();
    type.Field("m_ItemsAnchor", &CleanActivityView::m_ItemsAnchor);
    type.Field("m_BookAnchor", &CleanActivityView::m_BookAnchor);
    type.Field("m_OpenningHintSequence", &CleanActivityView::m_OpenningHintSequence);
    type.Field("m_ToyBox", &CleanActivityView::m_ToyBox);
    type.Field("m_Dresser", &CleanActivityView::m_Dresser);
    type.Field("m_BookShelf", &CleanActivityView::m_BookShelf);
    type.Field("m_PathToItems", &CleanActivityView::m_PathToItems);
    type.Field("m_OpenningAnimationLength", &CleanActivityView::m_OpenningAnimationLength);
    type.Field("m_HintSfx", &CleanActivityView::m_HintSfx);
}

CleanActivityView::CleanActivityView()
    : m_Reminder({.Seconds = INACTIVE_TIMER,
                  .Lines = Reminder::Line(VOConstants::CLEANUP_HINT),
                  .Every = HINT_ROTATION,
                  .First = 2}) {
    // The reminder decides when a hint is due, StartHint which item it shows. m_DragVOTimer says
    // where the item belongs when it has been held for 7 seconds.
    m_Reminder.m_OnRemind.Add(this, &CleanActivityView::StartHint);
    m_DragVOTimer.SetHandlingPauseManager(true);
    m_DragVOTimer.m_OnDone.Add(this, &CleanActivityView::PlayItemVO);
    m_OpenningTimer.m_OnDone.Add(this, &CleanActivityView::OpenningHintSequence);
}

// --- Placing the items

void CleanActivityView::OnViewLoaded(const engine::Table& parameters) {
    ActivityView::OnViewLoaded(parameters);
    ApplyItemsToAnchors();
    ShufflePieces();
}

CleanStoringBox& CleanActivityView::BoxOf(eStoringType type) const {
    if (type == eStoringType::DRESSER) return *m_Dresser;
    return type == eStoringType::TOYBOX ? *m_ToyBox : *m_BookShelf;
}

CleanStoringBox::eStoringType CleanActivityView::BoxTypeOf(const CleanDraggableItem& item) {
    switch (item.ItemType()) {
    case CleanDraggableItem::eType::TOY: return eStoringType::TOYBOX;
    case CleanDraggableItem::eType::CLOTH: return eStoringType::DRESSER;
    case CleanDraggableItem::eType::BOOK: break;
    }
    return eStoringType::BOOKSHELF;
}

void CleanActivityView::ApplyItemsToAnchors() {
    if (m_ItemsAnchor.size() > std::size(ITEMS)) m_ItemsAnchor.resize(std::size(ITEMS));
    for (size_t i = 0; i < m_ItemsAnchor.size(); ++i) {
        const auto original = engine::Resources::Load<engine::Template>(m_PathToItems + ITEMS[i]);
        if (!original) {
            engine::Log::Error("Can't load the item " + m_PathToItems + ITEMS[i]);
            continue;
        }
        auto* item = engine::Instantiate<CleanDraggableItem>(*original, m_ItemsAnchor[i].Get());
        item->SetBoxes(BoxOf(BoxTypeOf(*item)), {m_BookShelf.Get(), m_Dresser.Get(), m_ToyBox.Get()});
    }
    // An anchor whose item failed to load is dropped, because the shuffle, the hints and the check
    // for the end all take an anchor in this list as one item.
    std::erase_if(m_ItemsAnchor,
                  [](const auto& anchor) { return !anchor->template FindInChildren<CleanDraggableItem>(); });
}

// Gathers all items before moving the first, since an anchor can hold two while they change
// places. The two lists have equal length and no gaps because ApplyItemsToAnchors has removed the
// empty anchors, so it must run first.
void CleanActivityView::ShufflePieces() {
    std::vector<CleanDraggableItem*> items;
    for (const auto& anchor : m_ItemsAnchor) items.push_back(anchor->FindInChildren<CleanDraggableItem>());
    engine::Random::ShuffleCyclic(items);
    for (size_t i = 0; i < items.size(); ++i) {
        items[i]->Owner().SetParent(m_ItemsAnchor[i].Get(), false);
        items[i]->Owner().SetLocalPosition({0, 0, 0});
        // The hand of the hint comes from below. Near the screen's lower edge there is no room for it: it comes from the side.
        auto* hand = items[i]->Owner().Child("Shape/Hand");
        if (hand && hand->Position().y < -300) hand->SetLocalAngles({0, 0, 80});
        items[i]->RegisterObserver(this);
    }
}

// --- Hints

void CleanActivityView::OnGameBegin() {
    ActivityView::OnGameBegin();
    m_OpenningTimer.Start();
    // CheckIfClean runs only after an item is stored, so a room with no items has to finish here.
    if (m_ItemsAnchor.empty()) FinishGame();
}

void CleanActivityView::OnFrame() {
    m_Reminder.Update();
    m_DragVOTimer.Update();
    m_OpenningTimer.Update();
}

// Pulses the boxes one after the other, then the items.
void CleanActivityView::OpenningHintSequence() {
    StopHint();
    // m_CurrentHintItem counts through the boxes here and becomes an index of items once StartHint
    // has drawn one. With three boxes, calls 1 to 3 pulse boxes 0 to 2, and call 4 moves on to an
    // item.
    if (m_CurrentHintItem >= m_OpenningHintSequence.size()) {
        if (m_ItemsAnchor.empty()) return;
        StartHint();
        // Before the first idle time: it isn't one of the reminders that are counted.
        if (auto* hint = m_ItemsAnchor[m_CurrentHintItem]->FindInChildren<PulseHint>()) hint->StartHint(0);
        m_Reminder.Start();
        return;
    }
    m_OpenningHintSequence[m_CurrentHintItem++]->FindInChildren<PulseHint>()->StartHint(0);
    m_OpenningTimer.Start(m_OpenningAnimationLength);
}

void CleanActivityView::RandomHintSelection() {
    if (m_ItemsAnchor.empty()) return;
    // Avoids the same index twice running by taking the next one, wrapping at the end: with three
    // items left and item 2 shown last, drawing 2 gives (2 + 1) % 3 = 0. A single item is 0 again.
    const size_t next = engine::Random::Int(0, int(m_ItemsAnchor.size()));
    m_CurrentHintItem = next == m_CurrentHintItem ? (next + 1) % m_ItemsAnchor.size() : next;
}

void CleanActivityView::StartHint() {
    StopHint();
    RandomHintSelection();
    if (m_CurrentHintItem < m_ItemsAnchor.size())
        m_Reminder.Pulse(m_ItemsAnchor[m_CurrentHintItem]->FindInChildren<PulseHint>());
}

void CleanActivityView::StopHint() { m_Reminder.Pulse(nullptr); }

void CleanActivityView::PlayItemVO() {
    if (!m_CurrentDragItem) return;
    // Waits for the line that is playing, so that a quick child doesn't cut it off.
    VOController::Instance().PlayNextVO(*SOUNDS[size_t(BoxTypeOf(*m_CurrentDragItem))].Line);
}

// --- Dragging

void CleanActivityView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    auto* item = dynamic_cast<CleanDraggableItem*>(subject);
    if (!item) return;
    if (args.Is(DRAG_START)) return OnPickedUp(*item);
    const bool isReleased = args.Is(DRAG_ENDED_INSIDE_ZONE) || args.Is(DRAG_ENDED_INSIDE_OTHER_ZONE) ||
                            args.Is(DRAG_ENDED_OUTSIDE_ZONE);
    if (isReleased) {
        m_DragVOTimer.Stop();
        AudioManager::Instance().StopAllLoopingSFX();
        // Observers hear of the release first, so that for the last item it comes before
        // MINI_GAME_OVER.
        NotifyObservers(args);
    }
    if (args.Is(DRAG_ENDED_INSIDE_ZONE)) OnStored(*item);
    if (args.Is(DRAG_ENDED_INSIDE_OTHER_ZONE)) {
        // DragEndInWrongZone resets all the boxes, so the refusal of this one has to follow it.
        DragEndInWrongZone(*item);
        BoxOf(item->HoverOn()).DenyBox();
    }
    if (args.Is(DRAG_ENDED_OUTSIDE_ZONE)) DragEndInWrongZone(*item);
    if (!m_ItemsAnchor.empty()) m_Reminder.Start();
}

void CleanActivityView::OnPickedUp(CleanDraggableItem& item) {
    if (m_CurrentDragItem && m_CurrentDragItem->ItemType() != item.ItemType())
        m_CurrentDragItem->m_NumConsecutiveIncorrectTries = 0;
    m_CurrentDragItem = &item;
    // Ends the opening sequence for good: once the game has begun, its timer is started again only
    // by the sequence itself. Later hints come from the reminder.
    m_OpenningTimer.Stop();
    m_Reminder.Touched(true);
    ResetBoxes();
    m_DragVOTimer.Start();

    const bool isLost = item.m_NumConsecutiveIncorrectTries >= NUM_CONSECUTIVE_INCORRECT_TRIES_VO_FREQUENCY;
    // The exchange sets the flag and returns its old value, so the line is spoken at the first
    // touch of an item. Later it takes three wrong drops in a row: the fourth pick-up finds a
    // count of 3, speaks and sets it back to 0.
    if (!std::exchange(item.m_HasPlayedFirstTouchVO, true)) {
        PlayItemVO();
    } else if (isLost) {
        PlayItemVO();
        item.m_NumConsecutiveIncorrectTries = 0;
    }

    const eStoringType target = BoxTypeOf(item);
    AudioManager::Instance().PlaySFX(SOUNDS[size_t(target)].PickUp);
    BoxOf(target).HoverAcceptBox();
    AudioManager::Instance().RemoveLoopingSFX(STORAGE_HINT_SFX); // another finger may hold an item, too
    if (m_HintSfx) AudioManager::Instance().PlayLoopingSFX(STORAGE_HINT_SFX, m_HintSfx, 1, true);
    NotifyObservers(target);
}

void CleanActivityView::OnStored(CleanDraggableItem& item) {
    AudioManager::Instance().PlaySFX(SharedSounds::POUF);
    BoxOf(item.HoverOn()).AcceptBox();
    // Compares parents, so it must come before a book moves to its shelf anchor.
    std::erase_if(m_ItemsAnchor, [&](const auto& anchor) { return anchor.Get() == item.Owner().Parent(); });
    // Books fill the shelf anchors in the order they are stored, whichever book it is. Without a
    // free anchor a book stays where it was dropped.
    if (item.ItemType() == CleanDraggableItem::eType::BOOK && m_AnchorCounter < m_BookAnchor.size()) {
        item.Owner().SetParent(m_BookAnchor[m_AnchorCounter++].Get(), false);
        item.Owner().SetLocalPosition({0, 0, 0});
    }
    // Replaces a queued line that would still say where the item belongs.
    VOController::Instance().PlayNextVO(VOController::PickLine(QUICK_PRAISE));
    CheckIfClean();
}

void CleanActivityView::DragEndInWrongZone(const CleanDraggableItem& item) {
    AudioManager::Instance().PlaySFX(SOUNDS[size_t(item.HoverOn())].Release);
    ResetBoxes();
    if (m_CurrentDragItem) ++m_CurrentDragItem->m_NumConsecutiveIncorrectTries;
    VOController::Instance().PlayShuffledVO(VOConstants::CLEANUP_WRONG_FEEDBACK);
}

void CleanActivityView::ResetBoxes() const {
    for (const auto& box : {m_ToyBox, m_Dresser, m_BookShelf}) box->ResetAnimation();
}

void CleanActivityView::CheckIfClean() {
    if (!m_ItemsAnchor.empty()) return;
    m_Reminder.Stop();
    NotifyObservers(GameConstants::MINI_GAME_OVER);
    FinishGame();
}

void CleanActivityView::OnUnload() {
    ActivityView::OnUnload();
    // A release stops the loop in OnNotify; this covers a view that closes while an item is held.
    AudioManager::Instance().RemoveLoopingSFX(STORAGE_HINT_SFX);
}

} // namespace Plumo
