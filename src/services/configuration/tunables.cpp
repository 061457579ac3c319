#include "services/configuration/tunables.h"

#include "services/configuration/configuration_manager.h"

namespace Plumo {

using PlumoStudios::Configurations::ConfigurationManager;

// A configuration may say much, but a fade that lasts for ever is a slip, and so are no kisses at all.
template <class T> static T Usable(const GameConstants::Tunable<T>& tunable, T value) {
    return value >= tunable.Least && value <= 10 * tunable.Default ? value : tunable.Default;
}
float GameConstants::Get(const Tunable<float>& tunable) {
    return Usable(tunable, ConfigurationManager::Instance().GetFloatValue(tunable.Key, tunable.Default));
}
int GameConstants::Get(const Tunable<int>& tunable) {
    return Usable(tunable, ConfigurationManager::Instance().GetIntValue(tunable.Key, tunable.Default));
}

} // namespace Plumo
