/*
 * Declares the icon's states, the two timers that drive its alpha, and the requests that start a
 * fade.
 */
#pragma once
// Fades an icon in from the dark, and out again. Observers are notified when a fade has ended.
#include "core/patterns/observer.h"
#include "core/time/timer.h"
#include "engine/objects/names.h"

namespace Plumo {

class IconStates final : public SubjectObserver {
public:
    enum class eIconStates { LIGHT, GOING_LIGHT, GOING_DARK, DARK };

    static void Describe(engine::Type<IconStates>& type);
    IconStates();

    eIconStates State() const { return m_CurrentState; }
    int Id() const { return m_Id; }
    // Only records the request: the timer starts in the next OnFrame, so State() gives GOING_LIGHT
    // until the fade is over.
    void GoToLight() { m_CurrentState = eIconStates::GOING_LIGHT; }
    void GoToDark() { m_CurrentState = eIconStates::GOING_DARK; }
    void SwapSprite(const std::string& name);

    void OnStart() override;
    void OnFrame() override;

private:
    void ShowReveal() { SetAlpha(m_Reveal.Ratio()); }
    // Runs the ratio backwards: at 0.2 the alpha is 0.8.
    void ShowDarken() { SetAlpha(1 - m_Darken.Ratio()); }
    void OnRevealed() { m_CurrentState = eIconStates::LIGHT; }
    void OnDarkened() { m_CurrentState = eIconStates::DARK; }
    void SetAlpha(float alpha);

    // m_PreviousState takes only settled states, LIGHT or DARK; a difference from it tells OnFrame
    // that a fade has ended.
    eIconStates m_CurrentState = eIconStates::DARK, m_PreviousState = eIconStates::DARK;
    int m_Id = 0;
    Timer m_Reveal{1.5f}, m_Darken{2.5f};
};
ENUM_NAMES(IconStates::eIconStates, LIGHT, GOING_LIGHT, GOING_DARK, DARK)

} // namespace Plumo
