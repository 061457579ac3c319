#pragma once
// Inside the engine: the started routines, stepped in the order in which they began.
#include "engine/objects/component.h"
#include "engine/objects/routine.h"

namespace engine {

class Routines {
public:
    static Ref<RunningRoutine> Start(Component& owner, std::shared_ptr<IRoutine> routine);
    static void StopAll(Component& owner);
    static void Step(); // those whose wait is over
    static void StepEndOfFrame();
    static void Clear();

private:
    static void StepOne(RunningRoutine& running);
    static void StepAll(bool atEndOfFrame);
    static bool IsReady(RunningRoutine& running, bool atEndOfFrame);
};

} // namespace engine
