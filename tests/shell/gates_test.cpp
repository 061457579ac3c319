// What a gate takes for an answer, and what it leaves behind. The evenings' scripts play every kind by fingers.
#include "engine/host/input.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "shell/gates/age_gate_view.h"
#include "shell/gates/challenges.h"

#include <gtest/gtest.h>

#include <chrono>

using namespace PlumoStudios::AgeGates;
using eResponse = AgeGateChallenge::eResponse;

static std::string BornYearsAgo(int years) {
    const auto today = std::chrono::floor<std::chrono::days>(std::chrono::system_clock::now());
    return std::to_string(int(std::chrono::year_month_day(today).year()) - years);
}

TEST(Gates, TheYearOfBirthIsAGrownUps) {
    engine::Runtime runtime;
    const struct {
        std::string Typed;
        eResponse Response;
    } CASES[] = {
        {BornYearsAgo(16), eResponse::SUCCESS},
        {BornYearsAgo(112), eResponse::SUCCESS},
        {BornYearsAgo(12), eResponse::RETRY},
        {BornYearsAgo(116), eResponse::RETRY},
        {BornYearsAgo(-2), eResponse::RETRY},
        {"0000", eResponse::RETRY},
        {"198", eResponse::NONE},
    };
    for (const auto& c : CASES) {
        BirthYearChallenge challenge(nullptr);
        challenge.Reset();
        eResponse response = eResponse::NONE;
        challenge.Attempt(c.Typed, [&](eResponse told) { response = told; });
        EXPECT_EQ(response, c.Response) << c.Typed;
    }
}

TEST(Gates, CantBeLearnedByTrying) {
    engine::Runtime runtime;
    MultiplicationChallenge challenge;
    std::vector<eResponse> told;
    const auto listen = [&](eResponse response) { told.push_back(response); };
    const auto answerWrongly = [&] { // as long as the right answer; 9 and 99 are none
        int a = 0, b = 0;
        ASSERT_EQ(std::sscanf(challenge.Prompt.c_str(), "%d x %d", &a, &b), 2);
        challenge.Attempt(a * b < 10 ? "9" : a * b < 100 ? "99" : "999", listen);
    };
    challenge.Reset();
    const std::string first = challenge.Prompt;
    answerWrongly();
    challenge.Reset();
    EXPECT_NE(challenge.Prompt, first);
    answerWrongly();
    EXPECT_EQ(told, (std::vector{eResponse::RETRY, eResponse::FAIL}));
}

// The screen takes one finger and makes its questions from a chance of its own.
TEST(Gates, LeaveFingersAndChanceAsTheyWere) {
    for (const bool isClosedProperly : {true, false}) {
        engine::Runtime runtime({.Content = {"content", "build/content"}, .Seed = 7});
        const auto fingers = [&] {
            for (const uint64_t finger : {1, 2})
                engine::Input::Touch(finger, engine::Input::eTouch::DOWN, {100 * finger, 100});
            runtime.Frame();
            const size_t count = engine::Input::Fingers().size();
            for (const uint64_t finger : {1, 2})
                engine::Input::Touch(finger, engine::Input::eTouch::UP, {100 * finger, 100});
            runtime.Frames(2);
            return count;
        };
        EXPECT_EQ(fingers(), 2u);
        const auto chance = engine::Random::Save();
        const uint64_t next = engine::Random::Bits();
        engine::Random::Restore(chance);

        engine::Scenes::Load("AgeGate");
        auto* view = engine::Scenes::FindObject("AgeGate")->FindComponent<AgeGateView>();
        view->OnViewLoaded({{"CHALLENGE_TYPE", "SHAPE"}});
        EXPECT_EQ(fingers(), 1u);
        if (isClosedProperly) view->OnViewClosed();
        engine::DestroyNow(&view->Self());
        EXPECT_EQ(engine::Random::Bits(), next);
        EXPECT_EQ(fingers(), 2u);
    }
}
