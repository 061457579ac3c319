// Steps of rehearsals:
//
//     expect saved FREE_LOOP_COMPLETED_KEY true     that value is saved; waits for it up to 5 s. Never saved
//     is false
#include "engine/rehearsal.h"
#include "persistence/save_manager.h"
#include "persistence/stored_value.h"

namespace Plumo {

static bool IsSaved(const engine::Value& found, const std::string& expected) {
    int32_t whole = 0;
    if (expected == "true" || expected == "false")
        return (ReadAs(found, whole) && whole > 0) == (expected == "true");
    float number = 0, expectedNumber = 0;
    if (found.IsNumber() && ReadAs(expected, expectedNumber))
        return ReadAs(found, number) && number == expectedNumber;
    return found.Is(engine::Value(expected));
}

static bool ExpectSaved(engine::RehearsalStep& step) {
    const std::string& key = step.Word(0);
    step.Word(1); // there must be one
    const engine::Value found = SaveManager::Instance().Find(key);
    if (IsSaved(found, step.Rest(1))) return true;
    step.FailAfter(5, found.IsNull() ? "nothing is saved there" : "it is \"" + found.ToText() + "\"");
    return false;
}
REHEARSAL_STEP("expect saved", ExpectSaved)

} // namespace Plumo
