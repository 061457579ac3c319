/*
 * Runs the fades as a small state machine. A request sets a GOING state, OnFrame starts the
 * matching timer, and the timer's events set the alpha and finally the settled state. OnFrame sees
 * that state on a later frame, and only then notifies the observers.
 */
#include "flow/icon_states.h"

#include "engine/graphics/renderer.h"
#include "presentation/sprites/plumo_sprite.h"

namespace Plumo {

using namespace engine;

REGISTER_TYPE(IconStates)

void IconStates::Describe(Type<IconStates>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Id", &IconStates::m_Id);
}

IconStates::IconStates() {
    m_Reveal.m_OnUpdate.Add(this, &IconStates::ShowReveal);
    m_Reveal.m_OnDone.Add(this, &IconStates::ShowReveal);
    m_Reveal.m_OnDone.Add(this, &IconStates::OnRevealed);
    m_Darken.m_OnUpdate.Add(this, &IconStates::ShowDarken);
    m_Darken.m_OnDone.Add(this, &IconStates::ShowDarken);
    m_Darken.m_OnDone.Add(this, &IconStates::OnDarkened);
}

void IconStates::SetAlpha(float alpha) {
    if (auto* renderer = FindComponent<Renderer>()) renderer->SetAlpha(alpha);
}

void IconStates::SwapSprite(const std::string& name) {
    if (auto* sprite = FindComponent<PlumoSprite>()) sprite->SwitchSprite(name);
}

void IconStates::OnStart() {
    SubjectObserver::OnStart();
    // Matches the initial state DARK.
    SetAlpha(0);
}

void IconStates::OnFrame() {
    if (m_CurrentState == eIconStates::GOING_LIGHT) {
        // The state stays GOING_LIGHT for many frames, so the check keeps the timer from being
        // started anew on each of them.
        if (!m_Reveal.IsStarted()) m_Reveal.Start();
    } else if (m_CurrentState == eIconStates::GOING_DARK) {
        if (!m_Darken.IsStarted()) m_Darken.Start();
    } else if (m_CurrentState != m_PreviousState) {
        m_PreviousState = m_CurrentState;
        // Both timers are stopped, so the next request finds them not started.
        m_Reveal.Stop();
        m_Darken.Stop();
        NotifyObservers();
    }
    m_Reveal.Update();
    m_Darken.Update();
}

} // namespace Plumo
