// Answers to the gates' questions, and the state after a gate. The scripts in tests/evening play every type of gate.
#include "engine/graphics/text_mesh.h"
#include "engine/host/input.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "services/saving/test_installation.h"
#include "services/telemetry/plumo_telemetry.h"
#include "shell/gates/access_code.h"
#include "shell/gates/age_gate_builder.h"
#include "shell/gates/age_gate_view.h"
#include "shell/gates/gate_results.h"
#include "shell/gates/legacy_gates.h"
#include "shell/gates/typed_challenges.h"
#include "temporary_content.h"
#include "ui/game_screens.h"
#include "ui/views/dialog_builder.h"

#include <gtest/gtest.h>

#include <chrono>

using namespace PlumoStudios::AgeGates;
using eResponse = AgeGateChallenge::eResponse;

// Only the calendar year counts, so the result doesn't depend on the month. The year is read at
// each call in UTC, which keeps the tests from going stale. A negative number gives a year in the
// future: in 2030, -2 gives "2032".
static std::string BornYearsAgo(int years) {
    const auto today = std::chrono::floor<std::chrono::days>(std::chrono::system_clock::now());
    return std::to_string(int(std::chrono::year_month_day(today).year()) - years);
}

// The cases lie on both sides of the accepted range: ages 16 and 112 pass, while 12, 116 and a
// year in the future ask again. Three digits are an unfinished year, so "198" must leave the
// response at NONE.
TEST(Gates, AcceptOnlyTheBirthYearOfAnAdult) {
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
        // NONE is also the starting value, so an attempt that never calls the listener passes the
        // "198" case and fails the others.
        eResponse response = eResponse::NONE;
        challenge.Attempt(c.Typed, [&](eResponse told) { response = told; });
        EXPECT_EQ(response, c.Response) << c.Typed;
    }
}

// Reset asks a new question but must not forget the earlier mistake. If it also cleared the count
// of attempts, the second wrong answer would give RETRY again instead of FAIL.
TEST(Gates, FailAfterTwoWrongAnswers) {
    engine::Runtime runtime;
    MultiplicationChallenge challenge;
    std::vector<eResponse> told;
    const auto listen = [&](eResponse response) { told.push_back(response); };
    const auto answerWrongly = [&] { // as many digits as the right answer; 9 and 99 are never right
        int a = 0, b = 0;
        // Reads the factors back from the question itself, so the test doesn't depend on which
        // numbers were drawn. For "6 x 7" the product is 42, and the answer given is "99". A
        // failed ASSERT leaves only this lambda, not the test.
        ASSERT_EQ(std::sscanf(challenge.Prompt.c_str(), "%d x %d", &a, &b), 2);
        challenge.Attempt(a * b < 10 ? "9" : a * b < 100 ? "99" : "999", listen);
    };
    challenge.Reset();
    const std::string first = challenge.Prompt;
    answerWrongly();
    challenge.Reset();
    // The second question has to differ from the first, or the player could simply go through the
    // answers to the same one.
    EXPECT_NE(challenge.Prompt, first);
    answerWrongly();
    // The whole list is compared, so an extra or a missing call of the listener fails the test as
    // well.
    EXPECT_EQ(told, (std::vector{eResponse::RETRY, eResponse::FAIL}));
}

// A gate accepts one finger only, and doesn't change the game's random numbers.
TEST(Gates, RestoreInputAndRandomState) {
    // The gate goes away in two ways: closed first and then destroyed, or destroyed without having
    // been closed. Input and random numbers must be restored in both.
    for (const bool isClosedProperly : {true, false}) {
        engine::Runtime runtime({.Content = {"content", "build/content"}, .Seed = 7});
        // Puts two fingers down, runs a frame so that the input takes them in, and counts the ones
        // that were accepted. They are lifted again before it returns, and two more frames pass,
        // so that the next call starts without fingers.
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
        // Looks ahead at the next random number and then puts the state back, so the game would
        // still draw the same number. After the gate is gone, the next draw must equal it. A gate
        // that used up numbers from the game's sequence would shift it.
        const auto chance = engine::Random::Save();
        const uint64_t next = engine::Random::Bits();
        engine::Random::Restore(chance);

        engine::Scenes::Load("AgeGate");
        auto* view = engine::Scenes::FindObject("AgeGate")->FindComponent<AgeGateView>();
        // The scene is loaded directly here, so the test itself hands the view its parameters, and
        // below tells it about the closing.
        view->OnViewLoaded({{"CHALLENGE_TYPE", "SHAPE"}});
        EXPECT_EQ(fingers(), 1u);
        // Skipped in the second pass, where destroying the view has to be enough to undo its
        // changes.
        if (isClosedProperly) view->OnViewClosed();
        // Destroyed at once and not at the end of a frame, because the next line already expects
        // the restored state.
        engine::DestroyNow(&view->Owner());
        EXPECT_EQ(engine::Random::Bits(), next);
        EXPECT_EQ(fingers(), 2u);
    }
}

// The older panel, with sprites. Derived classes get the result.
class SpriteGate final : public Legacy::BirthYearAgeGateView {
public:
    // Results are appended, so a gate that reports twice, or reports both outcomes, shows up in
    // the comparison.
    std::string Heard;

private:
    void OnSuccess() override { Heard += "success "; }
    void OnFailed() override { Heard += "failed "; }
};
// Content files name the component by this type, both in the template below and in the scene of
// PlayedSprites.
REGISTER_TYPE(SpriteGate)

TEST(Gates, WorkWithSpritePanels) {
    // The panel has just four keys. Their order in m_NumberPadButtons matters, because the test
    // presses them by their place in that list and not by their digit.
    TemporaryContent files{{"resources/Gate.json",
                            R"({"name": "Gate", "components": [{"type": "SpriteGate", "m_InputText": "input",
        "m_NumberPadButtons": ["one", "five", "eight", "nine"]}], "children": [
        {"name": "Input", "id": "input", "components": [{"type": "MeshRenderer"}, {"type": "TextMesh"}]},
        {"name": "1", "id": "one", "components": [{"type": "BoxCollider"}, {"type": "UIButton", "m_UIButtonID": 1}]},
        {"name": "5", "id": "five", "components": [{"type": "BoxCollider"}, {"type": "UIButton", "m_UIButtonID": 5}]},
        {"name": "8", "id": "eight", "components": [{"type": "BoxCollider"}, {"type": "UIButton", "m_UIButtonID": 8}]},
        {"name": "9", "id": "nine", "components": [{"type": "BoxCollider"}, {"type": "UIButton", "m_UIButtonID": 9}]}]})"}};
    engine::Runtime runtime({.Content = {files.Folder()}});
    // Plays a fresh gate with the given keys and returns the text that it showed and the results
    // that it told. Each letter is a place in m_NumberPadButtons: a is 1, b is 5, c is 8 and d is
    // 9, so "adcb" types 1985.
    const auto type = [&](const char* keys) {
        auto& gate = *engine::Instantiate<SpriteGate>(*engine::Resources::Load<engine::Template>("Gate"));
        runtime.Frame();
        for (; *keys; ++keys) {
            gate.FindComponent<Legacy::LegacyAgeGateKeypad>()->PressButton(size_t(*keys - 'a'));
            runtime.Frame();
        }
        // The text is read right after the last key, but the result only after another 1.5
        // seconds, so that a result told with a delay is still heard.
        const std::string shown = gate.FindInChildren<engine::TextMesh>(true)->Text();
        runtime.RunFor(1.5);
        // Copied before the gate is destroyed, as the string belongs to it. The frame after
        // Destroy lets the old gate go before the next one is made.
        const std::string heard = gate.Heard;
        engine::Destroy(&gate.Owner());
        runtime.Frame();
        return shown + ": " + heard;
    };
    // Three digits are no complete year, so the panel still shows them and no result comes, even
    // after the wait.
    EXPECT_EQ(type("adc"), "198: ");
    EXPECT_EQ(type("adcb"), "AGEGATE_VALID: success ");
    EXPECT_EQ(type("dddd"), "AGEGATE_FAIL: failed "); // fails after one wrong answer

    // The template is added while the runtime is already running, and is loaded by name like the
    // first one.
    files.Write("resources/Six.json",
                R"({"name": "Six", "components": [{"type": "SequenceAgeGateView", "m_InputLength": 6}]})");
    const auto& six = engine::Instantiate(*engine::Resources::Load<engine::Template>("Six"));
    const std::string& digits = six.FindComponent<AgeGate>()->Challenge()->Prompt;
    // The prompt separates its items with commas, so a sequence of six has five of them.
    EXPECT_EQ(std::ranges::count(digits, ','), 5) << digits;
}

// Panels with sprites also support other questions that are answered with digits.
TEST(Gates, WithSpritesAcceptProductsAndAges) {
    // Builds ten keys for the template. The ids keep their JSON quotes, so the same text serves as
    // name, id and entry in the list of buttons. Key n stands at place n in that list, which is
    // why a digit can be used directly as the index for PressButton.
    std::string keys, ids;
    for (int i = 0; i < 10; ++i) {
        const std::string id = "\"key" + std::to_string(i) + "\"";
        ids += (i ? ", " : "") + id;
        keys += (i ? ", " : "") + ("{\"name\": " + id + ", \"id\": " + id) +
                R"(, "components": [{"type": "BoxCollider"}, {"type": "UIButton", "m_UIButtonID": )" +
                std::to_string(i) + "}]}";
    }
    // Works out the right answer from the question: "6 x 7" gives "42".
    const auto product = [](const std::string& question) {
        int a = 0, b = 0;
        std::sscanf(question.c_str(), "%d x %d", &a, &b);
        return std::to_string(a * b);
    };
    const struct {
        // A piece of JSON that follows "type": in the component. It starts with the quoted type
        // name and may go on with further fields, such as m_MinimumAge.
        std::string Gate;
        // Gets the question and returns the digits to type. The wrong product is made of as many
        // zeros as the right one has digits, "00" for 42, so that the input is complete and gets
        // judged.
        std::function<std::string(const std::string&)> Answer;
        eResult Result;
        eChallengeType Other = eChallengeType::DEFAULT; // replaces the view's own type
    } CASES[] = {
        {R"("MultiplicationAgeGateView")", product, eResult::SUCCESS},
        {R"("MultiplicationAgeGateView")",
         [&](const std::string& question) { return std::string(product(question).size(), '0'); },
         eResult::FAILED},
        {R"("YearsAgeOldGateView", "m_MinimumAge": 18)", [](const std::string&) { return "34"; },
         eResult::SUCCESS},
        {R"("YearsAgeOldGateView", "m_MinimumAge": 18)", [](const std::string&) { return "17"; },
         eResult::FAILED},
        {R"("MultiplicationAgeGateView")", [](const std::string&) { return "34"; }, eResult::SUCCESS,
         eChallengeType::AGE},
    };
    // Every case gets its own content and runtime, so no template or gate is left over from the
    // previous one.
    for (const auto& c : CASES) {
        TemporaryContent files{
            {"resources/Gate.json", R"({"name": "Gate", "components": [{"m_NumberPadButtons": [)" + ids +
                                        R"(], "type": )" + c.Gate + R"(}], "children": [)" + keys + "]}"}};
        engine::Runtime runtime({.Content = {files.Folder()}});
        auto& gate = engine::Instantiate(*engine::Resources::Load<engine::Template>("Gate"));
        auto& panel = *gate.FindComponent<AgeGate>();
        std::string heard;
        // Names are appended, so a result that is told twice would not match the single name
        // expected below.
        panel.ResultReceived.Add(
            engine::Callback<eResult>(&panel, [&](eResult result) { heard += engine::NameOf(result); }));
        runtime.Frame();
        // The type has to change before the question is read, because the answer must fit the new
        // challenge. The last case turns a multiplication panel into one that takes an age, where
        // "34" succeeds.
        if (c.Other != eChallengeType::DEFAULT) panel.SetChallengeType(c.Other);
        for (const char digit : c.Answer(panel.Challenge()->Prompt))
            gate.FindComponent<Legacy::LegacyAgeGateKeypad>()->PressButton(size_t(digit - '0'));
        // The result is awaited here too, as it need not come with the last digit.
        runtime.RunFor(1.5);
        EXPECT_EQ(heard, engine::NameOf(c.Result)) << c.Gate;
    }
}

// The first successful AGE result also sends the two MixedGate events. An identical second call
// leaves them out, so the first one must have been remembered. Cancelling the SHAPE gate before
// doesn't use up that first time.
TEST(Gates, ReportTheFirstAgeOnce) {
    TestInstallation installation;
    installation.Run([](Plumo::SaveManager&) {
        std::string events;
        using PlumoStudios::Telemetry::PlumoTelemetry;
        // Owns the handler below. EventReported is static and outlives this test, while the
        // handler writes to a local string. The owner is declared after that string and is
        // therefore destroyed before it.
        const auto owner = std::make_shared<engine::Object>();
        PlumoTelemetry::EventReported.Add({owner.get(), [&](std::string_view event, std::string_view) {
                                               events += std::string(event) + " ";
                                           }});
        TelemetryEvents::LogResult("AgeGate", "", eChallengeType::SHAPE, eResult::CANCELLED, 0);
        // Takes the events and empties the string in one step, so each check sees only what a
        // single LogResult call sent.
        EXPECT_EQ(std::exchange(events, ""), "AgeGate.SHAPE.Closed AgeGate ");
        TelemetryEvents::LogResult("Shop", "", eChallengeType::AGE, eResult::SUCCESS, 1, "Menu");
        // The location "Menu" goes in front of the gate's event. The call above had none, and its
        // event starts with AgeGate.
        EXPECT_EQ(std::exchange(events, ""), "Menu.AgeGate.AGE.Success Shop MixedGate.UnderAge MixedGate ");
        TelemetryEvents::LogResult("Shop", "", eChallengeType::AGE, eResult::SUCCESS, 1, "Menu");
        EXPECT_EQ(events, "Menu.AgeGate.AGE.Success Shop ");
    });
}

// Panels may have controls that the game's panel lacks: backgrounds in the style's colours, and a title in four parts.
TEST(Gates, FillPanelsWithMoreControls) {
    // The components find each other by id, and "panel" stands for the root object, which carries
    // the gate, the keypad, the view and the title together. The style gives #ff8000 as its base
    // colour, which the checks on the pictures look for.
    TemporaryContent files{
        {"resources/UI/PLUIStyle.json", R"({"type": "PLUIStyle", "m_StyleResource": "Dusk"})"},
        {"resources/Dusk.json", R"({"type": "PLUIStyleResource", "m_GrayscaleShader": "Grayscale",
                  "m_GrayscaleColors": {"m_BaseColor": "#ff8000"}})"},
        {"resources/Panel.json", R"({"name": "Panel", "id": "panel", "canvas": "WORLD", "components": [
            {"type": "AgeGate", "m_AgeGateViewUI": "panel"}, {"type": "AgeGateKeypad", "m_Buttons": ["shirt"]},
            {"type": "AgeGateViewUI", "m_Keypad": "panel", "m_BackgroundGrayscaleImage": "back", "m_KeypadBackground": "pad", "m_ExitGateTitleText": "panel"},
            {"type": "ExitGateTitleText", "m_FirstPartText": "a", "m_AppName": "b", "m_MiddlePart": "c", "m_EndPart": "d"}], "children": [
            {"name": "Back", "id": "back", "components": [{"type": "PLUIGrayscaleImage"}]}, {"name": "Pad", "id": "pad", "components": [{"type": "PLUIGrayscaleImage"}]},
            {"name": "A", "id": "a", "text": {}}, {"name": "B", "id": "b", "text": {}}, {"name": "C", "id": "c", "text": {}}, {"name": "D", "id": "d", "text": {}},
            {"name": "Shirt", "id": "shirt", "components": [{"type": "PLUIButton"}]}]})"}};
    engine::Runtime runtime({.Content = {files.Folder()}});
    const auto& panel = engine::Instantiate(*engine::Resources::Load<engine::Template>("Panel"));
    // The pictures get the style from the test before the challenge is set, so that the keypad's
    // background has a colour to show.
    for (auto* picture : panel.FindAllInChildren<PlumoStudios::PlumoUI::PLUIGrayscaleImage>())
        picture->SetStyle(PlumoStudios::PlumoUI::PLUIStyle::Style());
    auto& gate = *panel.FindComponent<AgeGate>();
    gate.SetChallengeType(eChallengeType::SHAPE_IMAGE);
    // Reads the colour from the picture's own material and converts it to bytes, so it can be
    // compared exactly.
    const auto color = [&](const char* name) {
        return ToColor32(
            panel.Child(name)->FindComponent<PLUIImage>()->OwnMaterial()->GetColor("_GrayscaleBaseColor"));
    };
    // With this challenge the large background stays white, and only the one behind the keypad
    // takes the style's colour: #ff8000 is 255, 128, 0.
    EXPECT_EQ(color("Back"), (engine::Color32{255, 255, 255, 255}));
    EXPECT_EQ(color("Pad"), (engine::Color32{255, 128, 0, 255}));

    // The name has to be there before the type changes, because the exit gate's title contains it.
    gate.SetChallengeParameters({{"APP_NAME", "Kites"}});
    gate.SetChallengeType(eChallengeType::EXIT_SHAPE_IMAGE);
    const auto text = [&](const char* name) {
        return panel.Child(name)->FindComponent<engine::Text>()->Value();
    };
    // The folder holds no translations, so the parts are compared with the text keys themselves.
    // Only the application's name is real text.
    EXPECT_EQ(text("A") + " " + text("B") + " " + text("C"),
              "EXIT_GATE_TO_DOWNLOAD Kites EXIT_GATE_TAP_THE_BLURB");
    // Just the beginning of the last part is compared. The whole value is printed if it doesn't
    // match.
    EXPECT_TRUE(text("D").starts_with("EXIT_GATE_WITH")) << text("D");
}

// --- Played over the game

namespace {

// Plays gates inside the game's screens, with a known access code and configuration. Shop has a
// challenge of its own. The entry for Shelf names no type and the last entry is empty, so the
// configuration must also cope with incomplete overrides.
class PlayedGates : public GameScreens {
protected:
    // A derived fixture can pass one more content file, as PlayedSprites does to replace the
    // gate's scene. The default is an empty text file that changes nothing in the gates.
    explicit PlayedGates(const std::pair<const char*, std::string>& more = {"resources/None.txt", ""})
        : GameScreens({more,
                       {"resources/Security/AccessCodeAgeGate.json",
                        R"({"type": "AccessCodeAgeGate", "m_AccessCode": "40417"})"},
                       {"resources/Configs/AgeGate.json", R"({"AgeEnteredDelay": 1, "AgeGateOverrides": [
            {"Location": "Shop", "OverrideChallengeType": "MULTIPLICATION"}, {"Location": "Shelf"}, {}]})"}}) {
    }
    // Shows the gate and waits until its view is open. Results of an earlier gate are dropped
    // first, so one test can open several in turn. The builder must outlive the gate's use in the
    // test, as the handlers are added to it.
    void Open(AgeGateBuilder& gate, const char* view = "AGE_GATE") {
        m_Results.clear();
        ASSERT_TRUE(gate.ShowAgeGate());
        WaitFor(view);
        gate.OnSucceeded([this] { m_Results += "success"; }); // handlers that are added later are called, too
        gate.OnFailed([this] { m_Results += "failed"; });
        gate.OnCancelled([this] { m_Results += "cancelled"; });
    }
    // Taps the keys on the screen, named Key0 to Key9, so the input takes the same way as a
    // player's.
    void Type(const std::string& digits) {
        for (const char digit : digits) Tap("Key" + std::string(1, digit));
    }
    // Collects the outcomes of the current gate without separators. A gate that reports success
    // twice would give "successsuccess" and fail the comparison.
    std::string m_Results;
};

} // namespace

TEST_F(PlayedGates, AcceptTheAccessCode) {
    int asked = 0;
    AccessCodeAgeGate::Show([&] { ++asked; });
    WaitFor("AGE_GATE");
    Type("40417");
    WaitFor("MAIN_MENU");
    EXPECT_EQ(asked, 1);
    // The first pair fixes the type of the list, so the second can be written with plain braces.
    for (const auto& [code, result] : {std::pair("40417", "success"), {"40418", "failed"}}) {
        AgeGateBuilder gate;
        gate.ChallengeType = eChallengeType::ACCESS_CODE; // has no second attempt
        // The location becomes part of the key under which successes are counted, in capitals:
        // Office is counted in AGE_GATE_SUCCESSES_OFFICE.
        gate.FlowParameters["AGE_GATE_FIRING_LOCATION"] = "Office";
        Open(gate);
        Type(code);
        WaitFor("MAIN_MENU");
        EXPECT_EQ(m_Results, result) << code;
    }
    // One of the two gates at this location failed, and the gate opened by Show had no such
    // location, so exactly one success is counted.
    EXPECT_EQ(Plumo::SaveManager::Instance().Load("AGE_GATE_SUCCESSES_OFFICE", 0), 1);
}

// An age is judged only after Ok, so the digits can still be cleared. The saved year must come
// from the second entry, 34, and not from the 91 that was typed first.
TEST_F(PlayedGates, AllowCorrectingTheAge) {
    AgeGateBuilder gate;
    gate.ChallengeType = eChallengeType::AGE;
    Open(gate);
    Type("91");
    Tap("Reset");
    EXPECT_EQ(TextOf("Input"), "");
    Type("34");
    Tap("Ok");
    WaitFor("MAIN_MENU");
    EXPECT_EQ(m_Results, "success");
    // Without a saved year Load returns 0, which no birth year matches.
    EXPECT_EQ(std::to_string(Plumo::SaveManager::Instance().Load("BIRTHYEAR", 0)), BornYearsAgo(34));
}

// The check mark lights up after a pause in the input, and turns off when the input is empty.
TEST_F(PlayedGates, SaveTheAgeInMixedAudienceGates) {
    AgeGateBuilder builder;
    builder.FlowAction = "GO_TO_MIXED_AUDIENCE_AGE_GATE";
    builder.SaveBirthYear = true;
    Open(builder, "MIXED_AUDIENCE_AGE_GATE");
    auto& gate = *engine::Scenes::FindFirst<MixedAudienceAgeGate>();
    // The mark counts as lit only at full opacity, so a half faded one is still off.
    const auto isLit = [] { return Find("Check")->FindComponent<PLUIImage>()->GetColor().a == 1; };
    Type("3");
    EXPECT_FALSE(isLit());
    // Slightly longer than the AgeEnteredDelay of 1 in the fixture's configuration.
    m_Runtime.RunFor(1.1);
    EXPECT_TRUE(isLit());
    // Sent to the gate as a message, without a tap on a key. It removes the only digit, so the
    // mark has to go out as well.
    gate.Owner().SendMessage("Backspace");
    EXPECT_EQ(TextOf("Input"), "");
    EXPECT_FALSE(isLit());
    Type("1234"); // at most three digits
    EXPECT_EQ(TextOf("Input"), "123");
    // No pause is run here: with three digits the mark is expected to be lit already, unlike after
    // the single 3 above.
    EXPECT_TRUE(isLit());
    Tap("Clear");
    EXPECT_EQ(TextOf("Input"), "");
    EXPECT_FALSE(isLit());
    // One digit comes from the keypad directly and one from a tap. Both must end up in the same
    // input, in order.
    gate.FindInChildren<AgeGateKeypad>(true)->PressButton(3);
    Type("4");
    EXPECT_EQ(TextOf("Input"), "34");
    Tap("Validate");
    WaitFor("MAIN_MENU");
    EXPECT_EQ(m_Results, "success");
    Plumo::SaveManager& saved = Plumo::SaveManager::Instance();
    EXPECT_TRUE(saved.Load("PASSED_MIXED_AUDIENCE_AGE_GATE", false));
    EXPECT_EQ(std::to_string(saved.Load("BIRTHYEAR", 0)), BornYearsAgo(34));
}

// The location is given as "shop" and configured as "Shop", so capitals must not matter. The first
// gate follows the fixture's configuration and the second the one loaded in between.
TEST_F(PlayedGates, UseTheChallengeOfTheLocation) {
    for (const auto kind : {eChallengeType::MULTIPLICATION, eChallengeType::SHAPE}) {
        AgeGateBuilder gate;
        gate.FlowParameters["AGE_GATE_FIRING_LOCATION"] = "shop";
        Open(gate);
        EXPECT_EQ(engine::Scenes::FindFirst<AgeGate>()->ChallengeType(), kind);
        // The new configuration must not disturb the open gate, which can still be closed and
        // tells its result. It takes effect with the gate of the next pass, which asks for a
        // shape.
        AgeGateInitializer::Configuration()->LoadFromJsonString( // the server's, while the gate is open
            R"({"AgeGateOverrides": [{"Location": "Shop", "OverrideChallengeType": "SHAPE"}]})");
        Tap("CloseButton");
        WaitFor("MAIN_MENU");
        EXPECT_EQ(m_Results, "cancelled");
    }
}

// Controls that the caller hides stay hidden for every question. Pictures are shown if the caller provides one.
TEST_F(PlayedGates, HideControlsAsRequested) {
    // Wrapped in a value, as challenge parameters can hold different kinds of data. In the cases
    // below, an empty value and the number 5 both count as no picture.
    const auto picture = engine::Value::Record(engine::Texture::Create({8, 8}));
    const struct {
        eChallengeType Kind;
        engine::Value Picture;
        bool HasPicture;
    } CASES[] = {{eChallengeType::MULTIPLICATION, {}, false},
                 {eChallengeType::SHAPE_IMAGE, picture, true},
                 {eChallengeType::SHAPE_IMAGE, {}, false},
                 {eChallengeType::EXIT_SHAPE_IMAGE, picture, true},
                 {eChallengeType::EXIT_SHAPE_IMAGE, 5, false}};
    for (const auto& c : CASES) {
        AgeGateBuilder gate;
        gate.ChallengeType = c.Kind;
        gate.ChallengeParameters = {{"IMAGE_SHAPE_GATE", c.Picture}};
        gate.ShowCloseButton = gate.ShowTitle = gate.ShowChallengeMessage = false;
        Open(gate);
        const std::string kind(engine::NameOf(c.Kind));
        // Find gives nothing for a control that is hidden, which the checks here rely on.
        EXPECT_FALSE(Find("CloseButton")) << kind;
        EXPECT_FALSE(Find("Title")) << kind;
        EXPECT_FALSE(Find("Prompt")) << kind;
        const bool isExit = c.Kind == eChallengeType::EXIT_SHAPE_IMAGE;
        // The exit gate shows its picture inside AppFrame and the other gates in Picture, so the
        // object to look for depends on the kind.
        const engine::SceneObject* shown = Find(isExit ? "AppFrame" : "Picture");
        EXPECT_EQ(shown != nullptr, c.HasPicture) << kind;
        // The close button is hidden in these gates, so the view is closed through the flow
        // instead.
        PlumoStudios::PlumoUI::TriggerCloseFlowAction();
        WaitFor("MAIN_MENU");
    }
}

// Before a web page, the picture of the application is hidden. A wrong T-shirt shakes the panel.
TEST_F(PlayedGates, AskForATShirtBeforeAWebPage) {
    AgeGateBuilder gate;
    gate.ChallengeType = eChallengeType::EXIT_SHAPE_IMAGE;
    gate.ChallengeParameters = {{"APP_NAME", "Kites"},
                                {"IMAGE_SHAPE_GATE", engine::Value::Record(engine::Texture::Create({1, 1}))},
                                {"EXTERNAL_URL", "https://example.com"}};
    Open(gate);
    EXPECT_FALSE(Find("App")->FindComponent<PLUIImage>()->IsEnabled());
    // Taps the first active shirt whose text does, or doesn't, match the end of the question. The
    // question is read anew at each call, as it may have changed after a mistake. Returning with
    // the tap makes sure that only one shirt is chosen.
    const auto answer = [&](bool isRight) {
        const std::string question = TextOf("Words");
        EXPECT_NE(question.find("Kites"), question.npos) << question;
        for (const auto& shirt : engine::Scenes::FindFirst<AgeGateKeypad>()->Buttons())
            if (shirt->Owner().IsActive() &&
                question.ends_with(GetLocalizedText("EXIT_GATE_" + shirt->Text()->Value())) == isRight)
                return Tap(shirt->Name());
    };
    const engine::SceneObject& card = *Find("Card");
    // A copy of the position before the shake. The card has moved away from it after 0.1 seconds,
    // and must be back at exactly the same place 2 seconds later.
    const engine::Vector3 place = card.Position();
    answer(false);
    m_Runtime.RunFor(0.1);
    EXPECT_NE(card.Position(), place);
    m_Runtime.RunFor(2);
    EXPECT_EQ(card.Position(), place);
    answer(true);
    WaitFor("MAIN_MENU");
    EXPECT_EQ(m_Results, "success");
}

// An older panel in place of the game's. One of its two close buttons fills the screen and can be disabled.
class PlayedSprites : public PlayedGates {
protected:
    // Describes a button made from the game's template. The name is also its id, by which the
    // gate's fields refer to it, and the place is a JSON array. The method is static because the
    // constructor calls it before the base class exists.
    static std::string Button(const char* name, const char* place) {
        return R"({"template": "Prefabs/Widgets/Button", "name": ")" + std::string(name) + R"(", "id": ")" +
               name + R"(", "position": )" + place + "}";
    }
    // The two buttons stand 400 units apart, so that a tap on one doesn't reach the other.
    PlayedSprites()
        : PlayedGates(
              {"scenes/AgeGate.json", R"({"objects": [{"name": "AgeGate", "layer": "GUI", "components": [
            {"type": "SpriteGate", "m_CloseButton": "Cross", "m_FullScreenCloseButton": "Outside", "m_LeavingNote": "note"}],
            "children": [{"name": "Note", "id": "note"}, )" +
                                          Button("Cross", "[-200, 0, -5]") + "," +
                                          Button("Outside", "[200, 0, -5]") + "]}]}"}) {}
};

TEST_F(PlayedSprites, CloseWithTheirCloseButtons) {
    for (const bool isOutsideOpen : {true, false}) {
        AgeGateBuilder gate;
        // Both options change together: the first pass has the note and a working outer button,
        // the second has neither.
        gate.FullScreenCloseButtonEnabled = gate.ShowLeavingAgeGate = isOutsideOpen;
        Open(gate);
        EXPECT_EQ(Find("Note") != nullptr, isOutsideOpen);
        Tap("Outside");
        // Enough time for the gate to close if the tap had an effect. In the second pass the menu
        // must still not be open, and the gate is then closed with Cross.
        m_Runtime.RunFor(1);
        EXPECT_EQ(IsOpen("MAIN_MENU"), isOutsideOpen);
        if (!isOutsideOpen) Tap("Cross");
        WaitFor("MAIN_MENU");
        EXPECT_EQ(m_Results, "cancelled");
    }
}
