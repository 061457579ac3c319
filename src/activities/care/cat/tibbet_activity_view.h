#pragma once
// The cat: the child strokes Tibbet until he sleeps. The cat and everything that falls asleep with him are one
// template; several poses take turns from evening to evening.
#include "flow/activity_view.h"
#include "flow/character_item.h"
#include "flow/reminder.h"
#include "presentation/animation/pulse_hint.h"

namespace Plumo {

class TibbetActivityView final : public ActivityView {
public:
    static constexpr float INACTIVE_TIME = 10, FIRST_HINT_DELAY = 1, STAR_ANIMATION_DELAY = 0.5f; // seconds

    static void Describe(engine::Type<TibbetActivityView>& type);
    TibbetActivityView();

    void OnStart() override;
    void OnFrame() override { m_Reminder.Update(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnGameBegin() override;

private:
    void SetupTibbet();
    void ShowHint();
    void OnStroked(bool isStroked);
    void OnAsleep();
    void OnStarAnimationEnd(const engine::Value&);

    engine::Ref<PulseHint> m_Hint;
    std::string m_PathToTibbet; // the folder of the poses, with its "/"
    engine::Ref<SingleAnimationWrapper> m_StarsAnimation;
    std::vector<CharacterItem> m_CharacterItems{{"TibbetPose1", "TibbetPose1"}};
    Reminder m_Reminder;
    bool m_IsStroked = false, m_HasCat = false, m_HasPrompted = false;
};

} // namespace Plumo
