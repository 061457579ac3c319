#pragma once
// Soap, rinse, dry: the sequence that washing a child, or a pair of hands, goes through. It observes the dirt and notifies
// its own observers of SOAPED, RINSED and CLEAN, each once and in this order, until ResetGroomingSequence. The activity
// decides which tools can be used when.
//
// The controller observes every tool below its object, and those in its list of subjects. A tool that is grabbed gets the
// character's dirt controller.
#include "activities/care/grooming/grooming_dirt.h"

namespace Plumo {

class GroomingActivityHairdryer;
class GroomingActivityShampoo;
class GroomingActivityShower;
class GroomingActivityTool;
class GroomingToolBounds;

class GroomingActivityController : public SubjectObserver {
public:
    enum class eState { SOAPED, RINSED, CLEAN };
    enum class eTools { NONE, SHOWER, SHAMPOO, DRYER };
    enum class eMode {
        SNAP, // tools are driven by the touch area alone
        FREE  // each tool is dragged itself
    };

    static void Describe(engine::Type<GroomingActivityController>& type);

    GroomingActivityDirtController* DirtController() const { return m_DirtController.Get(); }
    void SetDirtController(GroomingActivityDirtController* dirt); // not null
    virtual bool SetTool(eTools type,
                         GroomingActivityTool* tool); // whether it is of another type than the last one
    virtual void ResetGroomingSequence();
    void SetAllRinsed();

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    virtual void OnCharacterAllSoaped();
    virtual void OnCharacterAllShowered();
    virtual void OnCharacterAllDryed();
    virtual void RemoveAllDrops();

private:
    std::vector<GroomingActivityTool*> Tools() const; // those that are set
    void ObserveDirt();
    void AssignDirt();
    void VerifySequenceCompleted();

    eMode m_ToolMode = eMode::FREE;
    engine::Ref<GroomingToolBounds> m_GroomingToolBounds; // may be missing
    engine::Ref<GroomingActivityShampoo> m_Shampoo;
    engine::Ref<GroomingActivityShower> m_Shower;
    engine::Ref<GroomingActivityHairdryer> m_HairDryer;
    // The clips that fade dirt and wet marks in and out.
    std::shared_ptr<engine::Clip> m_DirtFadeInAnimation, m_DirtFadeOutAnimation;
    std::shared_ptr<engine::Clip> m_WaterFadeInAnimation, m_WaterFadeOutAnimation;
    eTools m_CurrentTool = eTools::NONE;
    engine::Ref<GroomingActivityDirtController> m_DirtController;
    bool m_IsSequenceDirtCleaned = false, m_IsSoaped = false, m_IsShowered = false; // already notified
};
ENUM_NAMES(GroomingActivityController::eState, SOAPED, RINSED, CLEAN)
ENUM_NAMES(GroomingActivityController::eTools, NONE, SHOWER, SHAMPOO, DRYER)
ENUM_NAMES(GroomingActivityController::eMode, SNAP, FREE)

} // namespace Plumo
