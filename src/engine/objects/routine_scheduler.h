#pragma once
// Internal to the engine: the scheduler of routines. Steps them in the order in which they were started.
#include "engine/objects/component.h"
#include "engine/objects/routine.h"

namespace engine {

class Routines {
public:
    static Ref<RunningRoutine> Start(Component& owner, std::shared_ptr<IRoutine> routine);
    static void StopAll(Component& owner);
    static void Step(); // steps those whose wait is over
    static void StepEndOfFrame();
    static void EndDead(); // ends those of dead components, before the components' memory is freed
    static void Clear();

private:
    static void StepOne(RunningRoutine& running);
    static void StepAll(bool atEndOfFrame);
    static void RemoveEnded();
    static bool IsReady(RunningRoutine& running, bool atEndOfFrame);
};

} // namespace engine
