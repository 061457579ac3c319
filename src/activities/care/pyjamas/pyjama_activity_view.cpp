/*
 * Shows on the boy what happens to the garments: a clip while one is dragged, and its anchor once
 * it is dropped in the zone. Garments and the drawer controller both report to OnNotify, which
 * also restarts the wait for the next hint each time. The controller's GAME_FINISH leads to the
 * closing line and FinishGame. What he wears is kept in m_Worn, one anchor name per kind, and
 * decides which line is spoken.
 */
#include "activities/care/pyjamas/pyjama_activity_view.h"

#include "activities/care/grooming/anchors_finder.h"
#include "activities/care/pyjamas/pyjama_sfx_constant.h"
#include "engine/animation/clip_player.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"

#include <algorithm>

namespace Plumo {

using engine::Value;

REGISTER_TYPE(PyjamaActivityView)

namespace {

// For each kind of garment: the boy's day clothes, and his clips while one is dragged to him.
struct Kind {
    const char *DayAnchor, *Start, *Hold, *End;
};
// Indexed by eType, so the rows must stay in the order HAT, TOP, PANTS.
constexpr Kind KINDS[] = {{"", "hint_hat", "HintHatHold", "HintHatBack"},
                          {"TobikTop", "hint_shirt", "HintShirtHold", "HintShirtBack"},
                          {"TobikPants", "hint_pants", "HintPantsHold", "HintPantsBack"}};
constexpr const char* TOBIK_IDLE_ANIMATION = "idle_fixe";
// Looked for within the garments' anchor names, in exactly this spelling.
constexpr const char* SETS[] = {"Red", "Green", "Lightning", "Lion"};

} // namespace

void PyjamaActivityView::Describe(engine::Type<PyjamaActivityView>& type) {
    type.Inherits<ActivityView>();
    type.Field("m_DrawerController", &PyjamaActivityView::m_DrawerController);
    type.Field("m_TobikAnchors", &PyjamaActivityView::m_TobikAnchors);
    type.Field("m_StarAnimation", &PyjamaActivityView::m_StarAnimation);
    type.Field("m_TobikAnimation", &PyjamaActivityView::m_TobikAnimation);
}

// --- Lifecycle

// The view observes the garments before the controller does, so that the last one is worn when the outfit is praised.
void PyjamaActivityView::OnStart() {
    ActivityView::OnStart();
    if (!m_DrawerController) return;
    m_DrawerController->ObserveItems(this);
    m_DrawerController->RegisterObserver(this);
}

void PyjamaActivityView::OnViewLoaded(const engine::Table& parameters) {
    ActivityView::OnViewLoaded(parameters);
    // Clears m_Worn, hides the anchors of all garments and shows the day clothes, whatever the
    // scene had visible.
    for (const eType type : {eType::HAT, eType::TOP, eType::PANTS}) Wear(type, "");
}

void PyjamaActivityView::OnGameBegin() {
    // Connected only now, so that a timer started by an earlier notification doesn't reach the
    // controller's PlayHint.
    if (m_DrawerController) m_HintTimer.m_OnRemind.Add(m_DrawerController.Get(), &DrawerController::PlayHint);
    m_HintTimer.Start();
    if (m_TobikAnimation) m_TobikAnimation->Play(TOBIK_IDLE_ANIMATION);
    ActivityView::OnGameBegin();
}

void PyjamaActivityView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    // A garment's own report is handled here, apart from the controller's, which arrives as a
    // separate call with the controller as its subject.
    if (const auto* item = dynamic_cast<DrawerItem*>(subject)) OnItemMoved(*item, args);
    m_HintTimer.Start();
    if (subject == static_cast<ISubject*>(m_DrawerController.Get()) && args.Is(DrawerController::GAME_FINISH))
        OnDressed();
}

// --- What he wears

void PyjamaActivityView::OnItemMoved(const DrawerItem& item, const Value& state) {
    using enum DraggableItem::eState;
    const Kind& kind = KINDS[size_t(item.ClothingType())];
    if (state.Is(DRAG_START)) {
        PlayClip(kind.Start, kind.Hold);
        AudioManager::Instance().PlaySFX(PyjamaSFXConstant::SNAP_SOFT_ITEM);
    }
    // Dressing him depends on the drop alone; the clip that leads back to idle plays wherever the
    // garment was let go.
    if (state.Is(DRAG_ENDED_INSIDE_ZONE)) Wear(item.ClothingType(), item.TobikAnchorName());
    if (state.Is(DRAG_ENDED_INSIDE_ZONE) || state.Is(DRAG_ENDED_OUTSIDE_ZONE))
        PlayClip(kind.End, TOBIK_IDLE_ANIMATION);
}

void PyjamaActivityView::PlayClip(const char* clip, const char* next) {
    // When the clip already plays, it is neither started afresh nor is its successor queued a
    // second time.
    if (!m_TobikAnimation || m_TobikAnimation->IsPlaying(clip)) return;
    m_TobikAnimation->CrossFade(clip);
    m_TobikAnimation->Queue(next);
}

void PyjamaActivityView::Wear(eType type, const std::string& name) {
    // Stored before the test for anchors, because IsMatchingSet needs the name even if there is
    // nothing to show.
    m_Worn[size_t(type)] = name;
    if (!m_TobikAnchors) return;
    // Goes through every garment of the kind, so that showing the new one also hides the one worn
    // before. With an empty name, the garments' anchors are hidden and the day clothes come back.
    if (m_DrawerController)
        for (const auto& drawer : m_DrawerController->Drawers())
            for (const auto& item : drawer->Items())
                if (item->ClothingType() == type)
                    ShowAnchor(item->TobikAnchorName(), item->TobikAnchorName() == name);
    // A kind without day clothes has nothing to switch here.
    if (*KINDS[size_t(type)].DayAnchor) ShowAnchor(KINDS[size_t(type)].DayAnchor, name.empty());
}

void PyjamaActivityView::ShowAnchor(std::string_view anchor, bool isWorn) const {
    // One anchor can stand for several objects, which are switched together. A null result is
    // passed over.
    if (const auto* objects = m_TobikAnchors->GetAnchor(anchor))
        for (const auto& object : *objects) object->SetActive(isWorn);
}

bool PyjamaActivityView::IsMatchingSet() const {
    // All three names must contain the same word: names with "Lion" in each make a set, but two
    // with "Lion" and one with "Red" don't. An empty name contains none of the words, so a kind
    // not yet worn rules out a set.
    return std::ranges::any_of(SETS, [this](const char* set) {
        return std::ranges::all_of(
            m_Worn, [set](const std::string& name) { return name.find(set) != std::string::npos; });
    });
}

void PyjamaActivityView::OnDressed() {
    using namespace VOConstants;
    m_HintTimer.Stop();
    // If no line can be played now, it is left out rather than queued, and the game finishes all
    // the same.
    if (VOController::Instance().CanPlayVO())
        VOController::Instance().PlayVO(IsMatchingSet() ? PYJAMA_END_SPECIAL : PYJAMA_END);
    FinishGame(m_StarAnimation.Get(), 1);
}

} // namespace Plumo
