// Rehearsal steps for gates. They read the question and tap the answer.
//
//     gate SHAPE 1          opens a gate of that type with that many attempts; its result is logged as "Gate: SUCCESS"
//     answer right          or wrong: taps a right or a wrong answer
#include "core/texts/text.h"
#include "engine/graphics/camera.h"
#include "engine/objects/log.h"
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "flow/activity_steps.h"
#include "shell/gates/age_gate.h"
#include "shell/gates/age_gate_builder.h"

namespace PlumoStudios::AgeGates {

using engine::RehearsalStep;

// Finishes as soon as the gate has been shown. The result comes later, through the handler, which
// captures nothing and so doesn't depend on the step or on this local builder.
static bool OpenGate(RehearsalStep& step) {
    AgeGateBuilder gate;
    const auto type = engine::ParseEnum<eChallengeType>(step.Word(0));
    if (!type) step.Fail("there is no such type of gate");
    gate.ChallengeType = *type;
    gate.MaxAttempts = int(step.Number(1, 2));
    gate.OnClosed([](eResult result) { engine::Log::Info("Gate: " + std::string(engine::NameOf(result))); });
    gate.ShowAgeGate();
    return true;
}
REHEARSAL_STEP("gate", OpenGate)

// The digits that answer the question on the panel; empty if a picture has to be tapped.
static std::string ReadDigits(const AgeGate& gate) {
    const AgeGateChallenge& challenge = *gate.Challenge();
    std::string digits;
    // These two types get a fixed adult answer, without a look at the prompt.
    if (gate.ChallengeType() == eChallengeType::BIRTH_YEAR) return "1985";
    if (gate.ChallengeType() == eChallengeType::AGE) return "34";
    if (gate.ChallengeType() == eChallengeType::MULTIPLICATION) {
        // "7 x 8" gives "56". If the prompt doesn't have this form, b stays 0 and the answer is
        // "0".
        int a = 0, b = 0;
        std::sscanf(challenge.Prompt.c_str(), "%d x %d", &a, &b);
        return std::to_string(a * b);
    }
    if (gate.ChallengeType() != eChallengeType::SEQUENCE) return "";
    // The prompt lists digits as words in the game's language. From "three, one" the first round
    // takes "three" and removes 7 of the 10 characters; the second takes "one", where the limit of
    // std::min matters, since removing 5 characters from 3 is undefined. A word that matches no
    // digit's text adds nothing.
    for (std::string_view rest = challenge.Prompt; !rest.empty();) {
        const std::string_view word = rest.substr(0, rest.find(", "));
        rest.remove_prefix(std::min(rest.size(), word.size() + 2));
        for (int digit = 0; digit < 10; ++digit)
            if (GetLocalizedText("AGEGATE_" + std::to_string(digit)) == word) digits += std::to_string(digit);
    }
    return digits;
}

// Returns the buttons in the order in which to tap them: one for each digit, or a single picture.
// The result is empty if no visible picture fits.
static std::vector<const PLUIButton*> FindAnswerButtons(const AgeGate& gate, bool isRight) {
    std::vector<const PLUIButton*> presses;
    const auto* keypad = gate.FindInChildren<AgeGateKeypad>(true);
    std::string digits = ReadDigits(gate);
    // A wrong answer keeps its length and differs in the first digit: "56" becomes "16", "12"
    // becomes "22". An age would turn from 34 into 14, which can still be old enough, so it gets
    // "999" instead.
    if (!isRight && !digits.empty())
        digits = gate.ChallengeType() == eChallengeType::AGE
                     ? "999"
                     : (digits[0] == '1' ? "2" : "1") + digits.substr(1);
    // The outer loop runs over the digits, so a digit that occurs twice puts its key in the list
    // twice, in the right places.
    for (const char digit : digits)
        for (const auto& button : keypad->Buttons())
            if (const auto* key = dynamic_cast<const AgeGateKeypadButton*>(button.Get()))
                if (key->ButtonNumber() == digit - '0') presses.push_back(key);
    if (!digits.empty()) return presses;
    const auto* exitTitle = gate.FindInChildren<ExitGateTitleText>();
    const std::string title = exitTitle ? exitTitle->Text() : gate.Challenge()->Title; // has the question
    for (const auto& button : keypad->Buttons()) {
        // The keypad's list also holds the pictures of other types of gates; only those on display
        // may be tapped.
        if (!button || !button->Owner().IsActive()) continue;
        const std::string name = button->Text()->Value();
        // The button's own text completes the key of a localised text. Shape and T-shirt questions
        // must equal that text, whereas the exit gate's question only has to end with it.
        const bool isCorrect = GetLocalizedText("AGEGATE_SHAPE_" + name) == title ||
                               GetLocalizedText("AGEGATE_SHAPE_" + name + "_2") == title ||
                               GetLocalizedText("AGEGATE_TSHIRT_" + name) == title ||
                               (exitTitle && title.ends_with(GetLocalizedText("EXIT_GATE_" + name)));
        if (isCorrect == isRight) return {button.Get()};
    }
    return {};
}

// Works in small steps over several calls: one call presses a button, the next releases it. The
// progress therefore lives in the step's state and not in local variables.
static bool AnswerGate(RehearsalStep& step) {
    struct Progress {
        Plumo::SimulatedTap Tap;
        std::vector<const PLUIButton*> Presses;
        size_t Next = 0;
    };
    auto& [tap, presses, next] = step.State<Progress>();
    // next was advanced when the button was pressed, so it equals the size once the last button
    // has been released. For "34" with an Ok button that is after three taps.
    if (tap.Release()) return next == presses.size();
    step.FailAfter(10, "there is no question to answer");
    const auto* gate = engine::Scenes::FindFirst<AgeGate>();
    const auto* keypad = gate ? gate->FindInChildren<AgeGateKeypad>(true) : nullptr;
    if (!keypad || !keypad->Buttons().front()->Interactable())
        return false; // the last answer's message is still shown
    // The list is built once for each answer, so that all taps belong to the same question.
    if (presses.empty()) {
        presses = FindAnswerButtons(*gate, step.Word(0) == "right");
        if (gate->Challenge()->EnableOkButton())
            if (const auto* ok = engine::Scenes::FindObject("Ok"))
                presses.push_back(ok->FindComponent<PLUIButton>());
    }
    // Nothing to tap was found yet, so the next call looks again.
    if (presses.empty()) return false;
    const engine::Camera* camera = engine::Camera::ForLayer(gate->Owner().Layer());
    tap.Press(engine::Vector2(camera->WorldToScreen(presses[next++]->Owner().Position())));
    return false;
}
REHEARSAL_STEP("answer", AnswerGate)

} // namespace PlumoStudios::AgeGates
