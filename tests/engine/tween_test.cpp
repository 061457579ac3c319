/*
 * Runs tweens through whole frames of a fixed quarter of a second and compares the values they
 * leave behind. A fixture owns the runtime, one object to move and a listener for callbacks. A
 * test starts tweens, steps the runtime, then reads the object or the listener, because a tween
 * changes nothing until a frame runs. The cases cover timing, easing, pausing and killing, and
 * callbacks that destroy objects, start more tweens or throw in the middle of an update.
 */
#include "engine/animation/tween.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scene_object.h"
#include "log_capture.h"

#include <gtest/gtest.h>

#include <functional>

using namespace engine;

namespace {

class Listener : public Object {
public:
    // Counts before it runs m_Do, so a call is still recorded when the action throws.
    void Hear() {
        ++m_Heard;
        if (m_Do) m_Do();
    }
    void Take(float number) { m_Numbers.push_back(number); }
    int m_Heard = 0;
    std::function<void()> m_Do;
    std::vector<float> m_Numbers;
};

// A quarter of a second has an exact binary form, so most positions can be compared with
// EXPECT_EQ: 8 units in one second are 2 per frame, with no rounding.
class Tweening : public testing::Test {
protected:
    Tweening()
        : m_Object(SceneObject::Create("toy")) {
        Clock::SetFrameLength(0.25);
    }
    // The clock's setting is static and outlives the fixture, so it is put back for the tests that
    // follow.
    ~Tweening() override { Clock::SetFrameLength(0); }

    // Reads the position after each frame, so the first entry is the state after one frame and not
    // the starting point.
    std::vector<float> Xs(int frames) {
        std::vector<float> xs;
        while (frames-- > 0) {
            m_Runtime.Frame();
            xs.push_back(m_Object.LocalPosition().x);
        }
        return xs;
    }

    // Must stay the first member: members are initialised in this order, and the constructor
    // creates the toy right after it. It is also destroyed last, after the listener.
    Runtime m_Runtime;
    SceneObject& m_Object;
    Listener m_Listener;
};

using Floats = std::vector<float>;

} // namespace

TEST_F(Tweening, MovesOverTime) {
    // Each row lists x after successive frames. By speed, 8 units at 16 per second take 0.5 s,
    // which is two frames: 4, 8. With no distance or no speed there is no duration to work out,
    // and the tween ends in its first frame. Three loops of two frames jump back to 0 at the end
    // of the first and second loop, but stay at 8 after the third.
    const struct {
        const char* Name;
        std::function<Tween()> Start;
        Floats Xs;
        int CompletedAfter; // frames; 0 for never
    } cases[] = {
        {"by time", [&] { return Tweens::Move(m_Object, {8, 0, 0}, 1); }, {2, 4, 6, 8, 8}, 4},
        {"by speed", [&] { return Tweens::Move(m_Object, {8, 0, 0}, PerSecond(16)); }, {4, 8, 8}, 2},
        {"over no distance", [&] { return Tweens::Move(m_Object, {0, 0, 0}, PerSecond(16)); }, {0, 0}, 1},
        {"without speed", [&] { return Tweens::Move(m_Object, {8, 0, 0}, PerSecond(0)); }, {8}, 1},
        {"delayed", [&] { return Tweens::Move(m_Object, {8, 0, 0}, 0.5f).Delay(0.5f); }, {0, 0, 4, 8}, 4},
        {"from where it then is",
         [&] { return Tweens::MoveLocal(m_Object, {8, 0, 0}, 0.5f).Relative(); },
         {4, 8},
         2},
        {"three times",
         [&] { return Tweens::Move(m_Object, {8, 0, 0}, 0.5f).Loops(3); },
         {4, 0, 4, 0, 4, 8},
         6},
        {"back and forth",
         [&] { return Tweens::Move(m_Object, {8, 0, 0}, 0.5f).PingPong(2); },
         {4, 8, 4, 0},
         4},
        {"for ever", [&] { return Tweens::Move(m_Object, {8, 0, 0}, 0.5f).Loops(-1); }, {4, 0, 4, 0, 4}, 0},
    };
    for (const auto& [name, start, xs, completedAfter] : cases) {
        // The rows share one object and one listener, so tweens, position and count are reset
        // before each.
        Tweens::KillAll();
        m_Object.SetLocalPosition(Vector3(0));
        m_Listener.m_Heard = 0;
        int frame = 0, completed = 0;
        // Stores the frame in which the callback comes, since frame is captured by reference and
        // read at the time of the call.
        m_Listener.m_Do = [&] { completed = frame; };
        Tween tween = start().Ease(eEase::LINEAR).OnComplete({&m_Listener, &Listener::Hear});
        EXPECT_EQ(m_Object.LocalPosition().x, 0) << name << ": nothing happens inside the call";
        for (const float x : xs) {
            ++frame;
            EXPECT_EQ(Xs(1)[0], x) << name << ", frame " << frame;
        }
        // Two more frames give a finished tween the chance to move on or to complete again.
        Xs(2);
        EXPECT_EQ(completed, completedAfter) << name;
        // The bool converts to 1 or 0, so this asks for exactly one completion, or none for the
        // endless tween.
        EXPECT_EQ(m_Listener.m_Heard, completedAfter > 0) << name;
        EXPECT_EQ(tween.IsRunning(), completedAfter == 0) << name;
    }
}

TEST_F(Tweening, ATweenStartedWithinAFrameShowsItsStartFirst) {
    // Post defers the start into the next frame. That frame must still show 0, and the half second
    // then takes the two frames after it.
    Post([&] { Tweens::Move(m_Object, {8, 0, 0}, 0.5f).Ease(eEase::LINEAR); });
    EXPECT_EQ(Xs(3), (Floats{0, 4, 8}));
}

TEST_F(Tweening, TurnsTheShortWayAndEndsAtTheAnglesAsked) {
    m_Object.SetLocalAngles({0, 0, 350});
    // From 350 to 10 the short way is 20 degrees forward, which takes 0.5 s at 40 degrees per
    // second.
    Tweens::RotateLocal(m_Object, {0, 0, 10}, PerSecond(40)).Ease(eEase::LINEAR);
    m_Runtime.Frame();
    // Halfway is 360 degrees, which may also be stored as 0. The remainder maps both to 0.
    EXPECT_NEAR(std::remainder(m_Object.LocalAngles().z, 360), 0, 1e-3);
    m_Runtime.Frame();
    // The end must be the 10 that was asked for, not the equivalent 370.
    EXPECT_EQ(m_Object.LocalAngles(), Vector3(0, 0, 10));
}

TEST_F(Tweening, APunchSpringsBackToWhereItBegan) {
    m_Object.SetLocalScale({2, 2, 1});
    Tweens::PunchScale(m_Object, {1, 1, 0}, 2, 4, 0.5f).OnStep({&m_Listener, &Listener::Hear});
    // Both start outside the range the scale reaches, so the first frame replaces them.
    float max = 0, min = 9;
    for (int i = 0; i < 8; ++i) {
        m_Runtime.Frame();
        max = std::max(max, m_Object.LocalScale().x);
        min = std::min(min, m_Object.LocalScale().x);
    }
    EXPECT_GT(max, 2.7f);
    EXPECT_LT(min, 1.8f);
    EXPECT_EQ(m_Object.LocalScale(), Vector3(2, 2, 1));
    // Two seconds are eight frames, with one step reported in each.
    EXPECT_EQ(m_Listener.m_Heard, 8);
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(Tweening, PunchesOverEachOtherSpringBackToWhereTheFirstBegan) {
    Tweens::PunchScale(m_Object, {1, 1, 0}, 2, 4, 0.5f);
    m_Runtime.Frame();
    EXPECT_NE(m_Object.LocalScale().x, 1);
    // Starts while the first punch has the scale displaced. If it took that scale as its resting
    // point, the object would end away from 1.
    Tweens::PunchScale(m_Object, {1, 1, 0}, 2, 4, 0.5f);
    m_Runtime.RunFor(5);
    EXPECT_EQ(m_Object.LocalScale(), Vector3(1));
}

TEST_F(Tweening, FadesItsOwnMaterialOnly) {
    const auto paint = Material::Create();
    auto& renderer = m_Object.AddComponent<MeshRenderer>();
    renderer.SetSharedMaterial(paint);
    Tweens::Fade(renderer, 0, 1).Ease(eEase::LINEAR);
    m_Runtime.Frame();
    EXPECT_EQ(renderer.GetAlpha(), 0.75f);
    EXPECT_EQ(paint->Alpha(), 1);
    // The fade is found through the renderer's own material, so that is the target to pause and
    // kill. Had it gone on running, the next frame would give 0.5.
    Tweens::TogglePaused(renderer.OwnMaterial());
    m_Runtime.Frame();
    EXPECT_EQ(renderer.GetAlpha(), 0.75f);
    Tweens::Kill(renderer.OwnMaterial());
    EXPECT_EQ(Tweens::Count(), 0);
    Tweens::Fade(paint, 0.5f, 0.25f);
    m_Runtime.Frame();
    EXPECT_EQ(paint->Alpha(), 0.5f);
}

TEST_F(Tweening, EasesAndWritesNumbers) {
    // Every ease begins at 0 and ends at 1, without a jump.
    for (int i = 0; i <= int(eEase::IN_OUT_BACK); ++i) {
        EXPECT_EQ(Eased(eEase(i), 0), 0);
        EXPECT_EQ(Eased(eEase(i), 1), 1);
        EXPECT_NEAR(Eased(eEase(i), 0.999f), 1, 0.01f) << NameOf(eEase(i));
    }
    EXPECT_FLOAT_EQ(Eased(eEase::OUT_QUAD, 0.25f), 0.4375f);
    EXPECT_FLOAT_EQ(Eased(eEase::IN_OUT_CUBIC, 0.25f), 0.0625f);
    Tweens::Number(1, 3, 0.5f, {&m_Listener, &Listener::Take}).Ease(eEase::LINEAR);
    // The tween needs two frames. The other three show that no number is written after the end.
    m_Runtime.Frames(5);
    EXPECT_EQ(m_Listener.m_Numbers, (Floats{2, 3}));
}

TEST_F(Tweening, KilledAndPausedTweensCallNoCallbacks) {
    SceneObject& other = SceneObject::Create("other");
    const auto start = [&](SceneObject& object) {
        return Tweens::Move(object, {8, 0, 0}, 0.5f)
            .Ease(eEase::LINEAR)
            .OnComplete({&m_Listener, &Listener::Hear});
    };
    start(m_Object);
    start(other).Id("shake");
    start(other);
    m_Runtime.Frame();
    // Removes one of the two tweens on the other object; the one without the id goes on and
    // supplies the single completion counted below.
    Tweens::KillId("shake");
    EXPECT_EQ(Tweens::Count(), 2);
    Tweens::Kill(&m_Object);
    m_Runtime.Frames(3);
    EXPECT_EQ(m_Object.LocalPosition().x, 4) << "where it was";
    EXPECT_EQ(other.LocalPosition().x, 8);
    EXPECT_EQ(m_Listener.m_Heard, 1);

    start(other);
    // Pauses the tweens that exist now, so the one started next completes and raises the count to
    // 2 while the other waits.
    Tweens::SetAllPaused(true);
    start(m_Object); // later ones run
    m_Runtime.Frames(4);
    EXPECT_EQ(m_Listener.m_Heard, 2);
    // A paused tween still counts as running.
    EXPECT_TRUE(Tweens::IsRunning(&other));
    Tweens::TogglePaused(&other);
    m_Runtime.Frames(4);
    EXPECT_EQ(m_Listener.m_Heard, 3);
}

TEST_F(Tweening, CallbacksMayDoAnything) {
    const auto move = [&](SceneObject& object) { return Tweens::Move(object, {8, 0, 0}, 0.25f); };
    SceneObject* toy = nullptr;
    const std::pair<const char*, std::function<void()>> acts[] = {
        {"destroy the target", [&] { Destroy(toy); }},
        {"destroy it now", [&] { DestroyNow(toy); }},
        {"kill all", [&] { Tweens::KillAll(); }},
        {"start another on the same target", [&] { move(*toy).OnStep({&m_Listener, &Listener::Hear}); }},
        {"start many",
         [&] {
             for (int i = 0; i < 100; ++i) move(*toy);
         }},
        {"throw", [&] { throw std::runtime_error("oops"); }},
    };
    const LogCapture silent;
    // Every act runs at three moments: at the start, at a step and on completion. Some acts
    // destroy the toy, so each run creates a new one.
    for (const auto& [name, act] : acts) {
        for (int when = 0; when < 3; ++when) {
            SCOPED_TRACE(name);
            Tweens::KillAll();
            toy = &SceneObject::Create("toy");
            bool hasActed = false;
            m_Listener.m_Do = [&] {
                // Acts once per run. The act that starts another tween hooks it to this same
                // listener, so without the flag each new tween would start the next.
                if (!std::exchange(hasActed, true)) act();
            };
            const Callback<> callback(&m_Listener, &Listener::Hear);
            Tween tween = move(*toy);
            when == 0   ? tween.OnStart(callback)
            : when == 1 ? tween.OnStep(callback)
                        : tween.OnComplete(callback);
            // A second tween on the same target is still waiting its turn when the callback acts,
            // so the update has to cope with its disappearance too.
            move(*toy);
            m_Runtime.Frames(4);
            EXPECT_TRUE(hasActed);
            EXPECT_EQ(Tweens::Count(), 0);
        }
    }

    // The owner of the callback, or the target, may be destroyed first.
    auto gone = std::make_unique<Listener>();
    Tweens::Number(0, 1, 0.25f, {gone.get(), &Listener::Take});
    move(m_Object).OnComplete({gone.get(), &Listener::Hear});
    gone.reset();
    // The number tween must end without calling the destroyed listener, while the move still
    // reaches its target.
    m_Runtime.Frames(3);
    EXPECT_EQ(Tweens::Count(), 0);
    EXPECT_EQ(m_Object.LocalPosition().x, 8);
}
