#pragma once
// Pause clips and tweens during the game-wide pause. Both handlers subscribe when the application loads. Clips and
// tweens that start during the pause keep running.
#include "engine/animation/clip_player.h"

#include <vector>

namespace Plumo {

class AnimationPauseHandler {
public:
    static void Load();
    static void OnPaused();
    static void OnResumed();

private:
    static std::vector<engine::Ref<engine::ClipPlayer>> m_Animations; // those that this class disabled
};

class TweenPauseHandler {
public:
    static void Load();
    static void OnPaused();
    static void OnResumed(); // all tweens, also those that other code had paused
};

} // namespace Plumo
