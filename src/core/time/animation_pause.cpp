/*
 * Stops clips and tweens during a pause, driven by PauseManager's two events. The clip handler
 * remembers the players it has disabled and enables just those again. The tween handler switches
 * all tweens at once and remembers nothing.
 */
#include "core/time/animation_pause.h"

#include "core/time/pause_manager.h"
#include "engine/animation/tween.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"

namespace Plumo {

LOAD_HOOK(-90, AnimationPauseHandler::Load)
LOAD_HOOK(-90, TweenPauseHandler::Load)

std::vector<engine::Ref<engine::ClipPlayer>> AnimationPauseHandler::m_Animations;

void AnimationPauseHandler::Load() {
    m_Animations.clear();
    PauseManager::Paused.Add(&AnimationPauseHandler::OnPaused);
    PauseManager::Resumed.Add(&AnimationPauseHandler::OnResumed);
}

// A repeated call adds no player twice, as long as those it has disabled stay disabled.
void AnimationPauseHandler::OnPaused() {
    for (engine::ClipPlayer* player : engine::Scenes::FindAll<engine::ClipPlayer>()) {
        // A player that other code has disabled still says that it is playing. OnResumed must not enable it.
        if (!player->IsPlaying() || !player->IsEnabled()) continue;
        player->SetEnabled(false);
        m_Animations.push_back(player);
    }
}

void AnimationPauseHandler::OnResumed() {
    // The list is emptied before the first player is enabled, so the next pause starts with a new
    // one.
    const auto animations = std::exchange(m_Animations, {});
    for (const auto& player : animations)
        if (player) player->SetEnabled(true);
}

void TweenPauseHandler::Load() {
    PauseManager::Paused.Add(&TweenPauseHandler::OnPaused);
    PauseManager::Resumed.Add(&TweenPauseHandler::OnResumed);
}

void TweenPauseHandler::OnPaused() { engine::Tweens::SetAllPaused(true); }
void TweenPauseHandler::OnResumed() { engine::Tweens::SetAllPaused(false); }

} // namespace Plumo
