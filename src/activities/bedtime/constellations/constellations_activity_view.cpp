/*
 * Ties the activity's flow to its states: the game begins with the joining of the stars, and a
 * state that is done either completes the activity or ends the game.
 */
#include "activities/bedtime/constellations/constellations_activity_view.h"

#include "activities/bedtime/constellations/constellation_states.h"
#include "media/audio_manager.h"

namespace Plumo {

REGISTER_TYPE(ConstellationsActivityView)

// The background music stops: the stars play their own.
void ConstellationsActivityView::OnViewLoaded(const engine::Table& parameters) {
    ActivityView::OnViewLoaded(parameters);
    AudioManager::Instance().StopMusic();
}

void ConstellationsActivityView::OnGameBegin() {
    if (m_MiniGameContext) m_MiniGameContext->SetCurrentState(ConstellationsStates::CONSTELLATION);
    ActivityView::OnGameBegin();
}

void ConstellationsActivityView::OnNotify(ISubject* subject, const engine::Value& args) {
    ActivityView::OnNotify(subject, args);
    const auto* state = args.As<CustomState*>();
    // Other messages carry no CustomState and are dropped here, as are those of other subjects.
    if (!state || !state->IsDone() || subject != static_cast<ISubject*>(m_MiniGameContext.Get())) return;
    // Joining the stars completes the activity, but the game goes on until the picture's state is
    // done as well.
    if (state->StateId() == ConstellationsStates::CONSTELLATION) Complete();
    if (state->StateId() == ConstellationsStates::REVEAL) GameEnd();
}

} // namespace Plumo
