#pragma once
// The phone's current audio output. The platform sends a message to the object of this name each time it
// changes.
#include "core/patterns/singleton.h"

#include <string>

namespace Plumo {

class AudioRouteListener final : public SingletonComponent<AudioRouteListener> {
public:
    static constexpr const char* SPEAKER_ROUTE = "Speaker";
    static constexpr const char* HEADPHONES_ROUTE = "Headphones";
    static constexpr const char* AIRPLAY_ROUTE = "Airplay";

    static void Describe(engine::Type<AudioRouteListener>& type);

    engine::Event<const std::string&> m_OnAudioRouteChanged;
    const std::string& CurrentAudioRoute() const { return m_CurrentAudioRoute; }
    void AudioRouteChangedCallback(const std::string& newAudioRoute); // a message of the platform

private:
    std::string m_CurrentAudioRoute = "Unknown";
};

} // namespace Plumo
