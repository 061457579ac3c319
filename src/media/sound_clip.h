#pragma once
// The type of sounds that scenes give to components, which play them through the AudioManager.
#include <memory>

namespace engine {
class AudioClip;
}

namespace Plumo {

using SoundClip = std::shared_ptr<engine::AudioClip>;

} // namespace Plumo
