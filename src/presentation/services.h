#pragma once
// What widgets ask of others, as services: whoever offers one registers it in CoreServices under its
// interface. Widgets work without them; a button is then silent.
#include <memory>
#include <string>
#include <string_view>

namespace engine {
class AudioClip;
}

namespace Plumo {

using SoundClip = std::shared_ptr<engine::AudioClip>;

class ISoundEffects {
public:
    virtual ~ISoundEffects() = default;
    virtual void PlaySFX(const SoundClip& clip, float delay = 0) = 0;
    virtual void PlayUISFX(const SoundClip& clip, bool playOneShot) = 0; // on the channel of the interface
    virtual bool IsSFXPlaying(const SoundClip& clip) const = 0;
    virtual void PlayLoopingSFX(const std::string& tag, const SoundClip& clip, float volume, bool fadeIn) = 0;
    virtual bool IsLoopingSFXPlaying(const std::string& tag) const = 0;
    virtual void StopLoopingSFX(const std::string& tag, bool fadeOut) = 0;
};

class IVoiceOver {
public:
    virtual ~IVoiceOver() = default;
    // A forced line ends the one that is spoken and those that wait.
    virtual bool PlayVO(std::string_view path, bool forced) = 0;
};

} // namespace Plumo
