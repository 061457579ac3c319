/*
 * Passes a component's requests on: a change of its enabled flag goes to Lifecycle, and routines
 * go to the scheduler together with the component they run for.
 */
#include "engine/objects/component.h"

#include "engine/objects/lifecycle.h"
#include "engine/objects/routine_scheduler.h"

namespace engine {

Component::~Component() = default;

const std::string& Component::Name() const { return m_Owner->Name(); }

void Component::SetEnabled(bool enabled) {
    if (m_IsEnabled == enabled) return;
    m_IsEnabled = enabled;
    // After the flag is set, so that Lifecycle sees the new state.
    Lifecycle::RefreshEnabled(*this);
}

// Also false while there is no owner, whereas Name needs one.
bool Component::IsActiveAndEnabled() const { return m_IsEnabled && m_Owner && m_Owner->IsActive(); }

Ref<RunningRoutine> Component::StartRoutine(Routine routine) {
    return Routines::Start(*this, std::make_shared<Routine>(std::move(routine)));
}

Ref<RunningRoutine> Component::StartRoutine(std::shared_ptr<IRoutine> routine) {
    return Routines::Start(*this, std::move(routine));
}

void Component::StopAllRoutines() { Routines::StopAll(*this); }

} // namespace engine
