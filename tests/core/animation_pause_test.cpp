/*
 * Checks that a pause freezes the clips and tweens under way, and that resuming carries on only
 * what the pause had stopped. Five clip players in different states and a rolling ball run for
 * some frames, stand still for 30, then go on. The clips and the ball move 60 units a second, one
 * per frame, so their positions count the frames that reached them.
 */
#include "core/time/animation_pause.h"
#include "core/time/pause_manager.h"
#include "engine/animation/tween.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scene_object.h"

#include <gtest/gtest.h>

using namespace engine;
using Plumo::PauseManager;

static std::shared_ptr<Clip> Sliding() {
    auto clip = std::make_shared<Clip>();
    clip->Name = "slide";
    clip->Tracks.push_back({.Field = "position", .Channel = 0, .Curves = {Curve::Linear(0, 0, 1, 60)}});
    clip->Complete();
    return clip;
}

TEST(AnimationPause, StopsPlayingClipsAndResumesThem) {
    Runtime runtime;
    std::vector<ClipPlayer*> players;
    for (const char* name : {"playing", "held by its owner", "idle", "gone before the end", "hidden"}) {
        auto& player = SceneObject::Create(name).AddComponent<ClipPlayer>();
        player.AddClip(Sliding());
        // The size is the index of the player being made: number 2, "idle", gets its clip but does
        // not start it.
        if (players.size() != 2) player.Play("slide");
        players.push_back(&player);
    }
    // Disabled before the pause, so resuming must leave it disabled.
    players[1]->SetEnabled(false);
    players[4]->Owner().SetActive(false);
    SceneObject& ball = SceneObject::Create("ball");
    Tweens::MoveLocal(ball, {60, 0, 0}, 1).Ease(eEase::LINEAR);
    runtime.Frames(11); // the first picture shows the clips' beginning
    EXPECT_NEAR(players[0]->Owner().LocalPosition().x, 10, 0.01);
    const float rolled = ball.LocalPosition().x;

    PauseManager::Instance().Pause();
    // The pause has seen this player. Resuming must cope with its absence.
    DestroyNow(&players[3]->Owner());
    SceneObject& late = SceneObject::Create("late");
    // 0.1 s are 6 frames, so the 30 frames of the pause are ample.
    Tweens::MoveLocal(late, {60, 0, 0}, 0.1f);
    runtime.Frames(30);
    EXPECT_NEAR(players[0]->Owner().LocalPosition().x, 10, 0.01);
    EXPECT_EQ(ball.LocalPosition().x, rolled);
    EXPECT_EQ(late.LocalPosition().x, 60) << "tweens that start during the pause run";
    EXPECT_TRUE(players[0]->IsPlaying());
    EXPECT_TRUE(players[2]->IsEnabled()) << "an idle player stays enabled";

    PauseManager::Instance().Resume();
    runtime.Frames(10);
    // 10 units before the pause and 10 after it. Had the clip's time run on, the 30 paused frames
    // would show here.
    EXPECT_NEAR(players[0]->Owner().LocalPosition().x, 20, 0.01);
    EXPECT_NEAR(ball.LocalPosition().x, rolled + 10, 0.01);
    EXPECT_FALSE(players[1]->IsEnabled());
    EXPECT_TRUE(players[4]->IsEnabled());
}
