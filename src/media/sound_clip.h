#pragma once
// A sound as scenes give it to those who play it through the AudioManager.
#include <memory>

namespace engine {
class AudioClip;
}

namespace Plumo {

using SoundClip = std::shared_ptr<engine::AudioClip>;

} // namespace Plumo
