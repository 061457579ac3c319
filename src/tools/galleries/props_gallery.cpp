/*
 * Scrolls the toys by the arrows, hands out the selected toy and swaps the assets of a button.
 * Giving a toy is a routine that spans many frames, so a second one can start while the first
 * still waits; m_Given holds the latest toy and lets the new routine end the old one.
 */
#include "tools/galleries/props_gallery.h"

#include "engine/animation/tween.h"
#include "engine/objects/log.h"
#include "engine/objects/scenes.h"
#include "flow/flow_buttons.h"
#include "presentation/animation/animation_components.h"
#include "presentation/animation/bezier_path.h"
#include "presentation/scrolling/scroll_data.h"
#include "presentation/scrolling/scroll_item_controller.h"
#include "presentation/widgets/ui_button_variants.h"

namespace Plumo {

REGISTER_TYPE(PropsGallery)

void PropsGallery::Describe(engine::Type<PropsGallery>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Arrows", &PropsGallery::m_Arrows);
    type.Field("m_Toys", &PropsGallery::m_Toys);
    type.Field("m_GiveButton", &PropsGallery::m_GiveButton);
    type.Field("m_Path", &PropsGallery::m_Path);
    type.Field("m_Stars", &PropsGallery::m_Stars);
    type.Field("m_SwapButton", &PropsGallery::m_SwapButton);
    type.Field("m_Bubble", &PropsGallery::m_Bubble);
}

void PropsGallery::RegisterSubjectsList() {
    m_SubjectsList = {m_Arrows, m_GiveButton, m_SwapButton, m_Bubble};
    SubjectObserver::RegisterSubjectsList();
}

void PropsGallery::OnNotify(ISubject* subject, const engine::Value& args) {
    // The arrows are recognised by the direction in the value, not by the subject.
    if (args.Is(UIDirectionalButton::eDirection::LEFT)) m_Toys->ScrollToPrevious();
    if (args.Is(UIDirectionalButton::eDirection::RIGHT)) m_Toys->ScrollToNext();
    if (m_GiveButton->IsFired(subject, args)) StartRoutine(GiveToy());
    if (m_SwapButton->IsFired(subject, args)) m_SwapButton->SwapAssets();
    if (subject == m_Bubble.Get()) engine::Log::Info("the bubble: " + args.ToText());
}

engine::Routine PropsGallery::GiveToy() {
    constexpr float STEP = 0.3f;
    const ScrollDataItem* chosen = m_Toys->GetSelectedComponent();
    engine::Ref<engine::SceneObject> toy;
    if (chosen) toy = ScrollItemAssetManager::Instance()->LoadDropItem(chosen->ItemId());
    // Without a selection or a loaded toy the routine ends here, before the earlier toy is
    // destroyed.
    if (!toy) co_return;
    // This also stops a routine that still moves the old toy: its own reference then tests as
    // empty after the wait.
    if (m_Given) engine::Destroy(m_Given.Get());
    m_Given = toy;
    const std::vector<engine::Vector3> path = m_Path->GetWorldSpaceNodes();
    // Needs a path with at least one node.
    toy->SetPosition(path.front());
    // The toy already stands on the first node, so the first step is a pause of 0.3 seconds; four
    // nodes take 1.2 seconds in all.
    for (const engine::Vector3& position : path) {
        if (!toy) co_return; // replaced by the next one
        engine::Tweens::Move(*toy, position, STEP).Ease(engine::eEase::LINEAR);
        co_await engine::Seconds(STEP);
    }
    // The toy can also be replaced during the last wait, which the check in the loop no longer
    // sees.
    if (!toy) co_return;
    engine::Log::Info("given: " + toy->Name());
    m_Stars->Play({this, &PropsGallery::OnStarsEnded});
}

void PropsGallery::OnStarsEnded() { engine::Log::Info("the stars are over"); }

} // namespace Plumo
