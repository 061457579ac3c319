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
    static void EndDead(); // those of dead components, before the memory of these is freed
    static void Clear();

private:
    static void StepOne(RunningRoutine& running);
    static void StepAll(bool atEndOfFrame);
    static void TidyUp(); // drops those that have ended
    static bool IsReady(RunningRoutine& running, bool atEndOfFrame);
};

} // namespace engine
