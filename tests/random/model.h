#pragma once
// Random sequences of calls and outside events, for the cases that nobody thinks of. A model declares the steps that a sequence
// may have, and what must hold after any of them:
//
//     struct Lamps final : Model {
//         explicit Lamps(unsigned seed) : Model(seed) {
//             m_Runtime.emplace(m_Installation.Options());
//             Step("switch the lamp", [this] { m_Lamp.Switch(), m_IsOn = !m_IsOn; });
//         }
//         void Finish() override { Expect(m_Lamp.IsOn() == m_IsOn, "the lamp follows its switch"); }
//     };
//     TEST(Random, Lamps) { PlaySequences<Lamps>(300, 12); } // 300 sequences of up to 12 steps
//
// A sequence that fails is shortened: steps are left out as long as the same expectation fails. Its steps are printed, also
// when the program crashes. Others are played by `build/asan/tests/test_random SEED COUNT`.
#include "log_capture.h"
#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <functional>
#include <optional>
#include <random>
#include <string>
#include <vector>

class Model {
public:
    explicit Model(unsigned seed)
        : m_Random(seed) {
        s_Story.clear();
    }
    virtual ~Model() = default;

    // Plays a step, now or in the next callback, and some frames. Its number alone decides about it: others may be left out.
    void Play(unsigned step) {
        m_Random.seed(~step);
        const bool isInCallback = Roll(5) == 0;
        const int frames = Roll(2) * Roll(Roll(2) ? 5 : 80);
        if (isInCallback)
            m_InCallback = step;
        else
            PlayStep(step, "");
        if (frames > 0) s_Story += "  " + std::to_string(frames) + " frames\n";
        m_Runtime->Frames(frames);
    }
    // Returns the first expectation that failed, or nothing.
    std::string End() {
        m_InCallback.reset();
        s_Story += "  the end\n";
        Finish();
        m_Runtime.reset();
        const std::string errors = m_Log.Take();
        Expect(errors.empty(), "no errors are logged", errors);
        return m_Fault;
    }

    inline static std::string s_Story; // the steps so far

protected:
    virtual void Finish() = 0; // ends what goes on, and checks what must hold then
    // A step may be played in a callback, if the model has some, and then must not run frames.
    void Step(std::string name, std::function<void()> play) { m_Steps.emplace_back(name, play); }
    void Called(const std::string& callback) { // the game calls back
        if (const auto step = std::exchange(m_InCallback, {})) PlayStep(*step, "in " + callback + ": ");
    }
    int Roll(int end) { return int(m_Random() % unsigned(end)); } // from 0 to end - 1
    template <class List> auto& Pick(List& list) { return list[size_t(Roll(int(std::size(list))))]; }
    void Tell(const std::string& detail) { s_Story += "    " + detail + "\n"; }
    void Expect(bool holds, const std::string& what, const std::string& detail = "") {
        if (holds) return;
        if (m_Fault.empty()) m_Fault = what;
        s_Story += "  FALSE: " + what + "; " + detail + "\n";
    }

    TestInstallation m_Installation;
    LogCapture m_Log{engine::eLogLevel::ERROR};
    std::optional<engine::Runtime> m_Runtime;

private:
    void PlayStep(unsigned step, const std::string& when) {
        const auto random = std::exchange(m_Random, std::mt19937(step));
        const auto& [name, play] = Pick(m_Steps);
        s_Story += "  " + when + name + "\n";
        play();
        m_Random = random;
    }

    std::mt19937 m_Random;
    std::vector<std::pair<std::string, std::function<void()>>> m_Steps;
    std::optional<unsigned> m_InCallback; // the step that waits for the next callback
    std::string m_Fault;
};

extern std::vector<std::string> g_Arguments; // of the program
extern "C" void __sanitizer_set_death_callback(void (*)()) __attribute__((weak));

template <class M> void PlaySequences(int count, int maxLength) {
    const auto play = [](unsigned seed, const std::vector<unsigned>& steps) {
        M model(seed);
        for (const unsigned step : steps) model.Play(step);
        return model.End();
    };
    const auto printAtCrash = [](void (*print)()) {
        if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(print);
    };
    printAtCrash([] { std::fputs(Model::s_Story.c_str(), stderr); });
    setenv("TMPDIR", "/dev/shm", false); // each sequence writes files
    const unsigned first = g_Arguments.size() > 0 ? unsigned(std::stoul(g_Arguments[0])) : 1;
    if (g_Arguments.size() > 1) count = std::stoi(g_Arguments[1]);
    std::string failure;
    for (unsigned seed = first; seed < first + unsigned(count) && failure.empty(); ++seed) {
        std::mt19937 random(seed);
        std::vector<unsigned> steps(1 + random() % unsigned(maxLength));
        std::ranges::generate(steps, std::ref(random));
        const std::string fault = play(seed, steps);
        if (fault.empty()) continue;
        for (size_t i = steps.size(); i-- > 0;) {
            std::vector<unsigned> fewer = steps;
            fewer.erase(fewer.begin() + ptrdiff_t(i));
            if (play(seed, fewer) == fault) steps = fewer;
        }
        play(seed, steps);
        failure = "sequence " + std::to_string(seed) + ":\n" + Model::s_Story;
    }
    printAtCrash(nullptr);
    EXPECT_TRUE(failure.empty()) << failure;
}
