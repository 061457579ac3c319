/*
 * Keeps the last route name it was sent and raises m_OnAudioRouteChanged only for a different one;
 * the field changes first, so handlers reading CurrentAudioRoute() get the new name.
 */
#include "media/audio_route_listener.h"

namespace Plumo {

REGISTER_TYPE(AudioRouteListener)

void AudioRouteListener::Describe(engine::Type<AudioRouteListener>& type) {
    type.Inherits<SubjectObserver>();
    type.Method("AudioRouteChangedCallback", &AudioRouteListener::AudioRouteChangedCallback);
}

void AudioRouteListener::AudioRouteChangedCallback(const std::string& newAudioRoute) {
    if (newAudioRoute == m_CurrentAudioRoute) return;
    m_CurrentAudioRoute = newAudioRoute;
    m_OnAudioRouteChanged(m_CurrentAudioRoute);
}

} // namespace Plumo
