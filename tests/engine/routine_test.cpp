// Routines that run over many frames, as coroutines.
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// Every routine leaves its marks here, so the text shows which steps ran and in what order.
std::string s_Steps;

class Walker : public Component {
public:
    // Walk(3) writes "1" in the call that starts it, "2" and "3" in the next two frames and "!" in
    // the third.
    Routine Walk(int steps) {
        for (int i = 1; i <= steps; ++i) {
            s_Steps += std::to_string(i);
            co_await NextFrame();
        }
        s_Steps += "!";
    }
    Routine Sleep(float seconds) {
        s_Steps += "z";
        co_await Seconds(seconds);
        s_Steps += "w";
    }
    // The wait ends when the other routine is over, whether it finished or was stopped.
    Routine Follow(Ref<RunningRoutine> other) {
        co_await other;
        s_Steps += "f";
    }
    Routine StopOneself() {
        StopAllRoutines();
        s_Steps += "s"; // the step goes on
        co_await NextFrame();
        s_Steps += "never";
    }
    Routine EndOneself() {
        // Destroys the component whose coroutine is running. The code after it touches only a
        // global variable, and the next wait never returns.
        DestroyNow(&Owner());
        s_Steps += "e";
        co_await NextFrame();
        s_Steps += "never";
    }
    Routine Fail() {
        co_await NextFrame();
        throw ArgumentError("tired");
    }
    // Its scope guard writes into the component, however the routine ends.
    Routine Shine() {
        const struct Lit {
            Walker& Of;
            // Writes through a reference to the component, so the coroutine's variables have to be
            // destroyed while the component still exists.
            ~Lit() { Of.m_IsLit = false; }
        } lit{*this};
        m_IsLit = true;
        co_await Seconds(9);
    }
    // Tells whether the guard in Shine had run by now: "lit" would mean that the coroutine
    // outlived its component.
    ~Walker() override { s_Steps += m_IsLit ? "lit" : "dark"; }
    bool m_IsLit = false;

    Routine DrawnThen() {
        co_await EndOfFrame();
        s_Steps += "d";
    }
};

// Wraps another routine and can pause it.
class PausableRoutine final : public IRoutine {
public:
    explicit PausableRoutine(std::shared_ptr<IRoutine> inner)
        : m_Inner(std::move(inner)) {}
    // True means that the routine isn't finished, so a paused one reports that it goes on without
    // touching the inner one.
    bool Step() override { return m_IsPaused || m_Inner->Step(); }
    // During a pause this returns the same wait again and again, even when its time is long over.
    Wait Current() const override { return m_Inner->Current(); }
    bool m_IsPaused = false;

private:
    std::shared_ptr<IRoutine> m_Inner;
};

class Routines : public testing::Test {
protected:
    // The walker of the test before added its "dark" after that test had ended.
    void SetUp() override { s_Steps.clear(); }
    Runtime m_Runtime;
    // Declared after m_Runtime, because members are initialised in this order and the object needs
    // a runtime.
    Walker& m_Walker = SceneObject::Create("walker").AddComponent<Walker>();
};

} // namespace

TEST_F(Routines, TheFirstStepRunsInTheCallAndOneAFrameAfterIt) {
    m_Walker.StartRoutine(m_Walker.Walk(3));
    EXPECT_EQ(s_Steps, "1");
    m_Runtime.Frame();
    EXPECT_EQ(s_Steps, "12");
    // Deactivating the object doesn't stop its routines.
    m_Walker.Owner().SetActive(false); // goes on
    m_Runtime.Frames(5);
    EXPECT_EQ(s_Steps, "123!");
}

TEST_F(Routines, WaitsEndWithTimeWithOthersAndWithTheFrame) {
    const auto sleep = m_Walker.StartRoutine(m_Walker.Sleep(0.5f));
    m_Walker.StartRoutine(m_Walker.Follow(sleep));
    m_Runtime.RunFor(0.45);
    EXPECT_EQ(s_Steps, "z");
    m_Runtime.RunFor(0.1);
    // Now 0.55 seconds have passed. The sleeper and the one that follows it both end in this
    // stretch, in that order.
    EXPECT_EQ(s_Steps, "zwf");
    const auto stopped = m_Walker.StartRoutine(m_Walker.Sleep(100));
    m_Walker.StartRoutine(m_Walker.Follow(stopped));
    stopped->Stop();
    m_Runtime.Frames(2);
    // The stopped sleeper wrote its "z" but never its "w"; its follower goes on all the same.
    EXPECT_EQ(s_Steps, "zwfzf");
    m_Walker.StartRoutine(m_Walker.DrawnThen());
    m_Runtime.Frame();
    EXPECT_EQ(s_Steps, "zwfzfd");
}

TEST_F(Routines, OneThatStopsItselfFinishesItsStep) {
    m_Walker.StartRoutine(m_Walker.StopOneself());
    m_Runtime.Frames(2);
    EXPECT_EQ(s_Steps, "s");
    m_Walker.StartRoutine(m_Walker.EndOneself());
    m_Runtime.Frames(2);
    // "e" is written before "dark": the component is freed only after the step that destroyed it.
    EXPECT_EQ(s_Steps, "sedark");
}

TEST_F(Routines, LocalVariablesAreDestroyedBeforeTheComponent) {
    m_Walker.StartRoutine(m_Walker.Shine());
    // The routine still has most of its nine seconds to wait, so it is ended from outside and not
    // by its own return.
    Destroy(&m_Walker.Owner());
    m_Runtime.Frames(2);
    EXPECT_EQ(s_Steps, "dark");
}

TEST_F(Routines, AWaitReturnedAgainEndsAtOnceWhenItsTimeIsOver) {
    const auto pausable = std::make_shared<PausableRoutine>(std::make_shared<Routine>(m_Walker.Sleep(0.2f)));
    m_Walker.StartRoutine(pausable);
    pausable->m_IsPaused = true;
    // Five times the 0.2 seconds of the sleep pass in the pause, so a single frame is enough
    // afterwards.
    m_Runtime.RunFor(1);
    EXPECT_EQ(s_Steps, "z");
    pausable->m_IsPaused = false;
    m_Runtime.Frame();
    EXPECT_EQ(s_Steps, "zw");
}

TEST_F(Routines, AnErrorEndsItAndIsLogged) {
    LogCapture log;
    const auto failing = m_Walker.StartRoutine(m_Walker.Fail());
    m_Runtime.Frames(3);
    // Logged once in three frames, under the name of the object that ran the routine.
    EXPECT_EQ(log.Take(), "exception: walker: tired\n");
    EXPECT_FALSE(failing);
}
