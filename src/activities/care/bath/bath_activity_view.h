#pragma once
// The bath: the child soaps the boy or his sister, rinses, and rubs dry. Only the tools of the current step can be used; they
// pulse until one is picked up, and the step's voice line is repeated every few seconds until the step is done.
#include "activities/care/grooming/grooming_controller.h"
#include "flow/activity_view.h"
#include "flow/reminder.h"

namespace Plumo {

class CustomActivityShower;
class CustomSoap;
class CustomTowel;
class SingleAnimationWrapper;

class BathActivityView : public ActivityView {
public:
    static constexpr float HINT_DELAY = 7.5f;

    static void Describe(engine::Type<BathActivityView>& type);

    void OnFrame() override { m_Reminder.Update(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnGameBegin() override;
    void ToggleCharacter() override;

private:
    struct StepLines; // for the character in the tub
    const StepLines& Lines() const;

    void OnToolTouched(const ISubject* tool);
    void OnSoaped();
    void OnRinsed();
    void OnClean();
    void PlayHints();

    engine::Ref<GroomingActivityDirtController> m_TobikDirtController, m_MirraDirtController;
    std::vector<engine::Ref<CustomSoap>> m_Soaps; // the tools below this object
    engine::Ref<CustomActivityShower> m_ShowerHead;
    std::vector<engine::Ref<CustomTowel>> m_Towels;
    engine::Ref<SingleAnimationWrapper> m_CompletionStars, m_Finale; // after a step, and at the end
    engine::Ref<GroomingActivityController> m_ActivityController;
    Reminder m_Reminder{{.Seconds = HINT_DELAY, .PausesWithGame = false}};
};

} // namespace Plumo
