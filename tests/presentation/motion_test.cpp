// Interpolations, the three stages of cycle animations, and one-shot animations.
#include "core/time/pause_manager.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "presentation/animation/aimless_interactions.h"
#include "presentation/animation/animation_components.h"
#include "presentation/animation/cycle_animation.h"
#include "presentation/animation/interpolation_animation.h"
#include "presentation/animation/pulse_hint.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;
using enum InterpolationAnimation::EaseInOutType;

namespace {

// Receives the callbacks and notifications of the animations and writes them down in order, a
// blank after each. Tests compare this text, so a call that is missing, doubled or out of order
// shows up.
class Watcher : public Object, public IObserver {
public:
    void OnNotify(ISubject*, const Value& args) override { m_Events += args.ToText() + " "; }
    void OnMoved(SceneObject& object) { m_Events += object.Name() + " "; }
    void OnEnded(const Value& parameter) { m_Events += "ended:" + parameter.ToText() + " "; }
    void OnReached(const Value&) { m_Events += "event "; }
    void OnOver() { m_Events += "over "; }
    // Empties the record as well, so each check sees only what happened since the one before.
    std::string Take() { return std::exchange(m_Events, ""); }
    std::string m_Events;
};

// A clip without curves or events: only its name, length and wrapping matter to the tests that use
// it.
std::shared_ptr<Clip> MakeClip(const char* name, float length, eWrap wrap) {
    auto clip = std::make_shared<Clip>();
    clip->Name = name;
    clip->Length = length;
    clip->Wrap = wrap;
    return clip;
}

class MotionTest : public testing::Test {
protected:
    Runtime m_Runtime;
    Watcher m_Watcher;
};

} // namespace

TEST_F(MotionTest, RatiosAndAngles) {
    // Halfway, Expo gives 0.5 squared, Cubique 0.5 cubed and QuadEaseOut 1 - 0.5 squared. Quad
    // follows a cosine: at a quarter of the way (1 - cos 45°) / 2 = 0.1464. Values outside the
    // span are held at 0 and 1, and a span of length 0 counts as finished, which avoids a division
    // by zero.
    const struct {
        float End, Current;
        InterpolationAnimation::EaseInOutType Type;
        float Ratio;
    } ratios[] = {{2, 1, Linear, 0.5f},    {2, 1, Quad, 0.5f},          {2, 1, Expo, 0.25f},
                  {2, 1, Cubique, 0.125f}, {2, 1, QuadEaseOut, 0.75f},  {2, 3, Quad, 1},
                  {2, -1, Expo, 0},        {2, 0.5f, Quad, 0.1464466f}, {0, 1, Linear, 1}};
    for (const auto& r : ratios)
        EXPECT_NEAR(InterpolationAnimation::GetInterpolationRatio(0, r.End, r.Current, r.Type), r.Ratio,
                    1e-6f)
            << r.Current;
    // The first angle is replaced by the equal one that is nearest to the second: 350 seen from 10
    // is -10, and 10 seen from 350 is 370. Interpolating from there takes the shorter way.
    const float angles[][3] = {{350, 10, -10}, {10, 350, 370}, {90, 100, 90}, {-30, 300, 330}, {400, 50, 40}};
    for (const auto& [current, other, nearest] : angles)
        EXPECT_EQ(InterpolationAnimation::GetUniversalAngle(current, other), nearest)
            << current << " " << other;
    // This one brings each angle into the range from 0 to 360 without regard to a target.
    EXPECT_EQ(InterpolationAnimation::GetUniversalAngles({-20, 0, 370}), Vector3(340, 0, 10));
}

// Three runs of the same movement: one that a pause holds, one that ignores the pause, and one
// that is stopped halfway.
TEST_F(MotionTest, AnObjectReachesItsTargetExactly) {
    SceneObject& boat = SceneObject::Create("boat");
    boat.SetLocalAngles({0, 0, 350});
    // Puts the boat back and prepares a movement of one second, but leaves the start to the
    // caller. Its angle goes from 350 to 10, so halfway it has to be near 0 and not near 180.
    const auto sail = [&](bool canPause) -> InterpolationAnimation& {
        boat.SetLocalPosition({0, 0, 0});
        return InterpolationAnimation::InterpolateObject(boat, {100, 0, 0}, {0, 0, 10}, {2, 2, 2}, 1, Linear,
                                                         {&m_Watcher, &Watcher::OnMoved}, canPause);
    };
    sail(true).StartAnimation();
    m_Runtime.RunFor(0.5);
    // Time advances in whole frames, so the middle is only met approximately. The end values below
    // are compared exactly.
    EXPECT_NEAR(boat.LocalPosition().x, 50, 4);
    EXPECT_NEAR(boat.LocalAngles().z, 0, 1) << "it didn't take the shorter rotation";
    PauseManager::Instance().Pause();
    const Vector3 held = boat.LocalPosition();
    m_Runtime.RunFor(1);
    EXPECT_EQ(boat.LocalPosition(), held);
    PauseManager::Instance().Resume();
    // Together with the first half second this is 1.1, past the end, provided that the paused
    // second didn't count.
    m_Runtime.RunFor(0.6);
    EXPECT_EQ(boat.LocalPosition(), Vector3(100, 0, 0));
    EXPECT_EQ(boat.LocalScale(), Vector3(2));
    EXPECT_EQ(m_Watcher.Take(), "boat ");
    // Nothing that the animation may have attached to the boat is left behind.
    EXPECT_TRUE(boat.Children().empty());

    sail(false).StartAnimation();
    PauseManager::Instance().Pause();
    m_Runtime.RunFor(1.1);
    EXPECT_EQ(m_Watcher.Take(), "boat ");
    PauseManager::Instance().Resume();

    auto& stopped = sail(true);
    stopped.StartAnimation();
    m_Runtime.RunFor(0.5);
    // Stopping twice must do no harm. The boat stays where it is, and a stopped animation doesn't
    // report an arrival.
    stopped.StopAnimation(false);
    stopped.StopAnimation();
    const Vector3 left = boat.LocalPosition();
    m_Runtime.RunFor(1);
    EXPECT_EQ(boat.LocalPosition(), left);
    EXPECT_EQ(m_Watcher.Take(), "");
}

TEST_F(MotionTest, ACameraZooms) {
    auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    InterpolationAnimation::InterpolateCamera(camera, {10, 0, 0}, {0, 0, 0}, 100, 0.5f, Quad,
                                              {&m_Watcher, &Watcher::OnMoved})
        .StartAnimation();
    // 0.3 of 0.5 seconds: the size must be on its way between 384 and 100. After another 0.3 it
    // must be exactly 100.
    m_Runtime.RunFor(0.3);
    EXPECT_LT(camera.Size(), 384);
    EXPECT_GT(camera.Size(), 100);
    m_Runtime.RunFor(0.3);
    EXPECT_EQ(camera.Size(), 100);
    EXPECT_EQ(camera.FieldOfView(), 100);
    EXPECT_EQ(m_Watcher.Take(), "Camera ");
}

TEST_F(MotionTest, ACycleGoesThroughItsStages) {
    SceneObject& wind = SceneObject::Create("wind");
    auto& player = wind.AddComponent<ClipPlayer>();
    player.SetAutomatic(false);
    // The cycle sits on an object of its own, because the animated one is inactive after the last
    // stage and has to be activated again by the next Play.
    SceneObject& switchboard = SceneObject::Create("switch");
    auto& cycle = switchboard.AddComponent<CurveCycleAnimation>();
    cycle.m_AnimationObj = &wind;
    cycle.RegisterObserver(&m_Watcher);

    cycle.Play(); // without clips every stage ends at once
    EXPECT_EQ(m_Watcher.Take(), "INTRO_COMPLETED CYCLE_COMPLETED END_COMPLETED ");
    EXPECT_FALSE(wind.IsActive());

    // There is an intro and a loop but no clip for the end, so Stop finishes the cycle and the end
    // stage in the same call.
    player.AddClip(MakeClip("start", 0.2f, eWrap::ONCE));
    player.AddClip(MakeClip("cycle", 0.2f, eWrap::LOOP));
    cycle.Play();
    EXPECT_TRUE(wind.IsActive());
    m_Runtime.RunFor(0.1);
    EXPECT_EQ(m_Watcher.Take(), "");
    // Ten times the length of the loop: it goes on without an event until Stop is called.
    m_Runtime.RunFor(2);
    EXPECT_EQ(m_Watcher.Take(), "INTRO_COMPLETED ");
    cycle.Stop();
    EXPECT_EQ(m_Watcher.Take(), "CYCLE_COMPLETED END_COMPLETED ");
    EXPECT_FALSE(wind.IsActive());
}

TEST_F(MotionTest, AOneShotCallsBackAfterTheDelay) {
    Resources::SetFolders({"content", "build/content"});
    Scenes::Load("Gallery");
    auto& wrapper = *Scenes::FindObject("Gallery")->FindComponent<SingleAnimationWrapper>();
    EXPECT_EQ(Scenes::FindObject("StarBurst"), nullptr); // hidden from the start
    wrapper.Play({&m_Watcher, &Watcher::OnEnded}, nullptr, "first", 0.5f);
    // Replaces the first call while it is still running, so only "soap" may be reported later.
    wrapper.Play({&m_Watcher, &Watcher::OnEnded}, nullptr, "soap", 0.5f);
    // Can be looked up only now, since FindObject doesn't return the object while it is hidden.
    // The reference remains usable after it is hidden again.
    const auto& stars = *Scenes::FindObject("StarBurst");
    const float length = stars.FindComponent<ClipPlayer>()->DefaultClip()->Length;
    m_Runtime.RunFor(length - 0.1);
    EXPECT_TRUE(stars.IsActive());
    // Now 0.3 seconds past the end of the clip: the stars are hidden, but 0.2 of the delay of 0.5
    // are left. After the pause another 0.3 are enough for the callback.
    m_Runtime.RunFor(0.4);
    EXPECT_FALSE(stars.IsActive());
    PauseManager::Instance().Pause();
    m_Runtime.RunFor(3);
    EXPECT_EQ(m_Watcher.Take(), ""); // the delay stops during a pause
    PauseManager::Instance().Resume();
    m_Runtime.RunFor(0.3);
    EXPECT_EQ(m_Watcher.Take(), "ended:soap ");
    m_Runtime.RunFor(3);
    EXPECT_EQ(m_Watcher.Take(), "");

    // With a wrapper the animation has to play first, so nothing is reported yet.
    SingleAnimationWrapper::PlayOrSkip(&wrapper, {&m_Watcher, &Watcher::OnEnded});
    EXPECT_EQ(m_Watcher.Take(), "");
    SingleAnimationWrapper::PlayOrSkip(nullptr, {&m_Watcher, &Watcher::OnEnded}); // calls back at once
    EXPECT_EQ(m_Watcher.Take(), "ended:" + Value().ToText() + " ");
}

// A pulsing picture that is tapped at its edge, where it can't be taken, shakes, and its hint disappears.
TEST_F(MotionTest, ATapLeavesNothingOfAHint) {
    Resources::SetFolders({"content", "build/content"});
    SceneObject& soap = Instantiate(*Template::LoadResource("Prefabs/Shared/Draggable"));
    const Renderer& hand = *soap.Child("Hand")->FindComponent<Renderer>();
    auto& hint = *soap.FindComponent<PulseHint>();
    // The tap alone must remove the hint, and so must a tap followed by StopHint during the
    // shaking. The second round also shows that a hint can start again after a tap.
    for (const bool isStopped : {false, true}) {
        hint.StartHint(0);
        m_Runtime.RunFor(1);
        EXPECT_GT(hand.GetAlpha(), 0.9f);
        soap.FindComponent<TappableAimelessInteractions>()->OnTouchBegan({});
        m_Runtime.RunFor(0.1);
        if (isStopped) hint.StopHint();
        EXPECT_TRUE(soap.FindComponent<ClipPlayer>()->IsPlaying("NotYet"));
        // The shaking is over by now. Position and angles must be exactly 0, or the picture would
        // drift a little with each tap.
        m_Runtime.RunFor(0.6);
        EXPECT_EQ(hand.GetAlpha(), 0);
        EXPECT_EQ(soap.LocalPosition(), Vector3(0));
        EXPECT_EQ(soap.LocalAngles(), Vector3(0));
    }
    // A hint that begins while the picture still shakes.
    soap.FindComponent<TappableAimelessInteractions>()->OnTouchBegan({});
    m_Runtime.RunFor(0.1);
    hint.StartHint(0);
    m_Runtime.RunFor(0.5);
    hint.StopHint();
    // Checked directly after StopHint, without another frame: the hint mustn't bring back a tilt
    // that it found when it began.
    EXPECT_EQ(soap.LocalAngles(), Vector3(0));
}

// --- Components that clips control

const Shader::Data SHADERS[] = {{"Mist", "float _WorldDepth", "color = v_Tint * _WorldDepth;"}};

TEST_F(MotionTest, AClipHidesObjectsAndNotifies) {
    // The curve falls from 1 to 0 within a second, and the events lie at 0.25 and at the end. The
    // checks at about 0.2, 0.4, 0.6 and 1.1 seconds fall between these points.
    const TemporaryContent files{{"resources/Mist.material.json", R"({"shader": "Mist"})"},
                                 {"scenes/Stage.json", R"({"objects": [
        {"name": "Rabbit", "id": "rabbit", "position": [0, 0, 7], "components": [
            {"type": "FlatParticleSystem", "m_Materials": ["Mist", "Sprite"]}]},
        {"name": "Magician", "components": [
            {"type": "MeshRenderer"}, {"type": "AnimationCurveRendererEnabled"},
            {"type": "AnimationObserver", "m_ItemToDisappear": "rabbit"},
            {"type": "ClipPlayer", "m_Clip": {"name": "trick", "length": 1,
                "curves": {"m_IsRendererEnabled": ["linear", [0, 1], [0.5, 0.5], [1, 0]]},
                "events": [{"time": 0.25, "method": "ItemDisappear"}, {"time": 1, "method": "AnimationEnded"}]}}]}]})"}};
    Resources::SetFolders({files.Folder()});
    Scenes::Load("Stage");
    SceneObject &rabbit = *Scenes::FindObject("Rabbit"), &magician = *Scenes::FindObject("Magician");
    const Renderer& renderer = *magician.FindComponent<Renderer>();
    magician.FindComponent<AnimationObserver>()->RegisterObserver(&m_Watcher);
    m_Runtime.Frame();
    // Reads the value from the loaded material, so this only works if the particle system writes
    // to the same shared material and not to a copy.
    const auto depth = [] { return Material::LoadResource("Mist")->GetFloat("_WorldDepth"); };
    EXPECT_EQ(depth(), 7);
    rabbit.SetPosition({0, 0, 3});
    m_Runtime.RunFor(0.2);
    EXPECT_EQ(depth(), 3);
    EXPECT_TRUE(rabbit.IsActive());
    m_Runtime.RunFor(0.2);
    EXPECT_FALSE(rabbit.IsActive());
    // At 0.4 seconds the curve is at 0.6 and the renderer is still on. At 0.6 it is at 0.4 and the
    // renderer is off.
    EXPECT_TRUE(renderer.IsEnabled());
    m_Runtime.RunFor(0.2);
    EXPECT_FALSE(renderer.IsEnabled());
    EXPECT_EQ(m_Watcher.Take(), "");
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(m_Watcher.Take(), "AnimationOver ");
}

TEST_F(MotionTest, StarsBurstAgainAndAgain) {
    // The component refers to the other object by its id, "stars", not by its name.
    const TemporaryContent files{{"scenes/Night.json", R"({"objects": [
        {"name": "Sky", "components": [{"type": "StarsAnimation", "m_StarsAnimation": "stars"}]},
        {"name": "Stars", "id": "stars", "components": [{"type": "ClipPlayer", "m_Clip": {"name": "burst", "length": 1}}]}]})"}};
    Resources::SetFolders({files.Folder()});
    Scenes::Load("Night");
    const SceneObject& stars = *Scenes::FindObject("Stars");
    auto& sky = *Scenes::FindObject("Sky")->FindComponent<StarsAnimation>();
    // The stars are visible when loaded and are hidden by the first frame, so they are looked up
    // before it.
    m_Runtime.Frame();
    EXPECT_FALSE(stars.IsActive());
    // The second round shows that the end of a burst leaves everything ready for the next. The
    // clip lasts 1 second, so the stars are still there at 0.9, and the callback comes once per
    // Play.
    for (int i = 0; i < 2; ++i) {
        sky.Play({&m_Watcher, &Watcher::OnOver});
        m_Runtime.RunFor(0.9);
        EXPECT_TRUE(stars.IsActive());
        EXPECT_EQ(m_Watcher.Take(), "");
        m_Runtime.RunFor(2);
        EXPECT_FALSE(stars.IsActive());
        EXPECT_EQ(m_Watcher.Take(), "over ");
    }
}
