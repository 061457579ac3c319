/*
 * Switches a lamp on and off by touch. A tap flips m_IsOn, plays the click and calls Shine, which
 * fades the light and the night in opposite directions.
 */
#include "tools/galleries/lamp.h"

#include "engine/animation/tween.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/log.h"
#include "engine/sound/audio_source.h"

namespace Plumo {

REGISTER_TYPE(Lamp)

void Lamp::Describe(engine::Type<Lamp>& type) {
    type.Inherits<Component>();
    type.Requires<engine::AudioSource>(); // its clip is the switch's click
    type.Field("m_IsOn", &Lamp::m_IsOn);
    type.Field("m_Darkness", &Lamp::m_Darkness);
    type.Field("m_Light", &Lamp::m_Light);
    type.Field("m_Night", &Lamp::m_Night);
}

void Lamp::OnStart() {
    RegisterTouches(m_Touch, *this, TouchHandler::DEFAULT_PRIORITY, {.Multiple = true});
    // Takes no time, so the scene starts in the state of m_IsOn without a visible fade.
    Shine(0);
}

bool Lamp::OnTapped(const TouchEvent&) {
    m_IsOn = !m_IsOn;
    engine::Log::Info(m_IsOn ? "the lamp is on" : "the lamp is off");
    FindComponent<engine::AudioSource>()->Play();
    Shine(0.35f);
    return true;
}

void Lamp::Shine(float seconds) {
    const auto fade = [seconds](const auto& renderers, float alpha) {
        for (const auto& renderer : renderers) {
            if (!renderer) continue;
            // Ends a fade that is still running, or after quick taps two of them would pull at the
            // same alpha.
            engine::Tweens::Kill(renderer.Get());
            engine::Tweens::Fade(*renderer, alpha, seconds);
        }
    };
    fade(m_Light, m_IsOn ? 1 : 0);
    fade(m_Night, m_IsOn ? 0 : m_Darkness);
}

} // namespace Plumo
