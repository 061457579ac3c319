#include "services/configuration/tunables.h"

#include "engine/objects/log.h"
#include "services/configuration/configuration_manager.h"

namespace Plumo {

using PlumoStudios::Configurations::ConfigurationManager;

// A configuration may say much, but a fade that lasts for ever is a slip, and so are no kisses at all.
template <class T> static T Usable(const GameConstants::Tunable<T>& tunable, T value) {
    if (value >= tunable.Least && value <= tunable.Most) return value;
    const auto text = [](T number) { return engine::Value(number).ToText(); };
    engine::Log::Once(engine::eLogLevel::WARNING, "The configuration's " + std::string(tunable.Key) + " can't be " +
                                                      text(value) + ", so " + text(tunable.Default) + " holds");
    return tunable.Default;
}
float GameConstants::Get(const Tunable<float>& tunable) {
    return Usable(tunable, ConfigurationManager::Instance().GetFloatValue(tunable.Key, tunable.Default));
}
int GameConstants::Get(const Tunable<int>& tunable) {
    return Usable(tunable, ConfigurationManager::Instance().GetIntValue(tunable.Key, tunable.Default));
}

} // namespace Plumo
