#pragma once
// Pyjamas: the child takes a hat, a top and trousers out of three drawers and brings them to the boy, who wears them. He
// may change as often as he likes; once he has had one of each, the outfit is praised and he is ready for bed.
#include "activities/care/pyjamas/drawer_controller.h"
#include "flow/activity_view.h"
#include "flow/reminder.h"

#include <array>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class AnchorsFinder;

class PyjamaActivityView final : public ActivityView {
public:
    static constexpr float HINT_TIMER_DURATION = 5; // seconds without anything happening

    static void Describe(engine::Type<PyjamaActivityView>& type);

    void OnStart() override;
    void OnFrame() override { m_HintTimer.Update(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnGameBegin() override;

private:
    using eType = DrawerItem::eType;

    void Wear(eType type, const std::string& name); // empty name: his day clothes
    void ShowAnchor(std::string_view anchor, bool isWorn) const;
    bool IsMatchingSet() const;
    void OnItemMoved(const DrawerItem& item, const engine::Value& state);
    void PlayClip(const char* clip, const char* next);
    void OnDressed();

    engine::Ref<DrawerController> m_DrawerController;
    engine::Ref<AnchorsFinder> m_TobikAnchors; // what he can wear, by the garments' anchor names
    engine::Ref<SingleAnimationWrapper> m_StarAnimation;
    engine::Ref<engine::ClipPlayer> m_TobikAnimation;
    std::array<std::string, 3> m_Worn; // by kind; empty: none
    Reminder m_HintTimer{{.Seconds = HINT_TIMER_DURATION}};
};

} // namespace Plumo
