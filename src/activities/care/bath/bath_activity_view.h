#pragma once
// The bath: the child soaps the boy or his sister, rinses, and rubs dry. Only the tools of the present step
// can be used; they pulse until they are taken, and the step's line is said again every few seconds until the
// step is done.
#include "activities/care/grooming/grooming_controller.h"
#include "core/time/timer.h"
#include "flow/activity_view.h"

namespace Plumo {

class BathAimelessInteractions;
class CustomActivityShower;
class CustomSoap;
class CustomTowel;
class SingleAnimationWrapper;
struct sVOLine;

class BathActivityView : public ActivityView {
public:
    static constexpr float HINT_DELAY = 7.5f;

    static void Describe(engine::Type<BathActivityView>& type);

    void OnFrame() override { m_HintTimer.Update(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnGameBegin() override;
    void ToggleCharacter() override;

private:
    struct CharacterWords; // what is said at each step, for the one who bathes
    const CharacterWords& Words() const;

    void OnToolTouched(ISubject* tool, bool isTaken);
    void OnSoaped();
    void OnRinsed();
    void OnClean();

    void PlaySoapHints();
    void StopSoapHints();
    void PlayTowelHints();
    void StopTowelHints();
    void MoveBackAllSoapsExceptDragOne(const CustomSoap* dragged);
    void MoveBackAllTowelsExceptDragOne(const CustomTowel* dragged);

    void PlaySoapVO();
    void PlayRinseVO();
    void PlayTowelVO();
    void PlayStepVO(const sVOLine& line, void (BathActivityView::*again)());

    engine::Ref<GroomingActivityDirtController> m_TobikDirtController, m_MirraDirtController;
    std::vector<engine::Ref<CustomSoap>> m_Soaps;
    engine::Ref<CustomActivityShower> m_ShowerHead;
    std::vector<engine::Ref<CustomTowel>> m_Towels;
    engine::Ref<SingleAnimationWrapper> m_CompletionStars; // their end ends the activity
    std::vector<engine::Ref<BathAimelessInteractions>> m_Aimless;
    engine::Ref<GroomingActivityController> m_ActivityController;
    Timer m_HintTimer{HINT_DELAY};
};

} // namespace Plumo
