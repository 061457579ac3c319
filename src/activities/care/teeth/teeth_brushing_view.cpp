/*
 * Opens the activity at the choice of brush and paste, and closes it in two stages around the
 * film. OnTeethClean empties the glass, counts a step and marks the activity complete before the
 * film; OnRinsed then brings back the music, plays the finale and ends the game. GainFocus joins
 * the two when the film player hands back control.
 */
#include "activities/care/teeth/teeth_brushing_view.h"

#include "activities/care/teeth/teeth_brushing_states.h"
#include "media/audio_manager.h"
#include "presentation/animation/animation_components.h"
#include "presentation/sprites/plumo_sprite.h"

namespace Plumo {

REGISTER_TYPE(TeethBrushingView)

void TeethBrushingView::Describe(engine::Type<TeethBrushingView>& type) {
    type.Inherits<ActivityView>();
    type.Field("m_WaterGlass", &TeethBrushingView::m_WaterGlass);
    type.Field("m_Finale", &TeethBrushingView::m_Finale);
}

void TeethBrushingView::OnGameBegin() {
    // Without a state machine the base class still begins the game.
    if (m_MiniGameContext) m_MiniGameContext->SetCurrentState(TeethBrushingStates::SELECTION);
    ActivityView::OnGameBegin();
}

void TeethBrushingView::OnTeethClean() {
    if (m_WaterGlass) m_WaterGlass->SwitchSprite(EMPTY_GLASS_SPRITE_NAME);
    IncrementNumberOfStepsCompeted();
    Complete();
}

// Other pop-ups lead back here too.
void TeethBrushingView::GainFocus(const engine::Table& parameters) {
    ActivityView::GainFocus(parameters);
    if (parameters["FROM"].Is("NATIVE_MOVIE_PLAYER")) OnRinsed();
}

void TeethBrushingView::OnRinsed() {
    if (m_WaterGlass) m_WaterGlass->SwitchSprite(EMPTY_GLASS_SPRITE_NAME);
    AudioManager::Instance().PlayMusic(GenericFunctions::GetRandomInGameMusic()); // the film had its own
    SingleAnimationWrapper::PlayOrSkip(m_Finale);
    PlayEndVO();
    GameEnd();
}

} // namespace Plumo
