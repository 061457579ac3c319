#include "services/configuration/tunables.h"

#include "core/texts/text.h"
#include "engine/objects/log.h"
#include "services/configuration/configuration_manager.h"

namespace Plumo {

using PlumoStudios::Configurations::ConfigurationManager;

// A value outside the range is treated as a mistake (an endless fade, or no kisses at all), and the default is used.
template <class T> static T OrDefault(const GameConstants::Tunable<T>& tunable, T value) {
    if (value >= tunable.Min && value <= tunable.Max) return value;
    engine::Log::Once(
        engine::eLogLevel::WARNING,
        Format("The configuration's {0} can't be {1}, so {2} is used", tunable.Key, value, tunable.Default));
    return tunable.Default;
}
float GameConstants::Get(const Tunable<float>& tunable) {
    return OrDefault(tunable, ConfigurationManager::Instance().GetFloatValue(tunable.Key, tunable.Default));
}
int GameConstants::Get(const Tunable<int>& tunable) {
    return OrDefault(tunable, ConfigurationManager::Instance().GetIntValue(tunable.Key, tunable.Default));
}

} // namespace Plumo
