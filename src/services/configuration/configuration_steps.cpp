// A step of rehearsals:
//
//     expect value ScenesFadeDuration 0.5     the game's tunable value of that key; waits for it up to 20 s
#include "core/texts/text.h"
#include "engine/rehearsal.h"
#include "services/configuration/configuration_manager.h"

namespace PlumoStudios::Configurations {

static bool ExpectValue(engine::RehearsalStep& step) {
    const std::string value =
        Plumo::ToText(ConfigurationManager::Instance().GetObjectValue(step.Word(0), engine::Value()));
    if (value == step.Rest(1)) return true;
    step.FailAfter(20, "it is \"" + value + "\"");
    return false;
}
REHEARSAL_STEP("expect value", ExpectValue)

} // namespace PlumoStudios::Configurations
