#pragma once
// The music of a constellation: each star that is reached adds a short phrase to those that may play, and the end adds all
// that are left. Phrases are played one after the other.
#include "core/patterns/observer.h"

#include <string>
#include <vector>

namespace engine {
class AudioSource;
}

namespace Plumo {

class ConstellationSong final : public Observer {
public:
    static constexpr float LENGTH_OF_SEGEMENT = 0.521f; // seconds of each phrase

    struct ConstellationMusic {
        static void Describe(engine::Type<ConstellationMusic>& type);
        std::string m_ConstellationName;
        std::vector<float> m_NoteTiming; // where each phrase begins in the clip, in seconds
    };

    static void Describe(engine::Type<ConstellationSong>& type);
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnStart() override;
    void OnFrame() override;

private:
    std::vector<ConstellationMusic> m_Music;
    engine::Ref<engine::AudioSource> m_MusicPlayer;
    const std::vector<float>* m_NoteTiming = nullptr; // of this evening's constellation, in m_Music
    size_t m_PlayToIndex = 0;                         // the last phrase that may play
    size_t m_CurrentIndex = 0;                        // the next phrase to play
    bool m_ReadyToPlay = true;                        // no phrase is playing
};

} // namespace Plumo
