// When reminders come for a child who does nothing, and which line they have. Times are whole seconds of the virtual clock.
#include "engine/animation/clip_player.h"
#include "engine/objects/clock.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/flow_buttons.h"
#include "flow/reminder.h"
#include "log_capture.h"
#include "media/audio_manager.h"
#include "media/sounds.h"
#include "media/vo_controller.h"
#include "presentation/animation/pulse_hint.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <map>

using namespace engine;
using namespace Plumo;

// Steps Reminder through virtual time, 60 frames to a second, and compares what it did with what
// was expected. The tests call Update themselves after each Runtime::Frame, so the clock has moved
// on before the reminder looks at it. Reminders are seen through m_OnRemind, and spoken lines
// through the log, where LogCapture::Take hands out the text since the last call. The first test
// runs a table of rules; the other two keep the home dialog open and check that reminders and
// lines wait for it instead of getting lost.
static constexpr sVOLine TWO_LINES[] = {{"one", eVOKind::PLAIN}, {"two", eVOKind::PLAIN}};
static constexpr sVOLine SOAP{"soap", eVOKind::QUEUED};

TEST(Reminders, FollowTheirRule) {
    struct Case {
        const char* Name;
        Reminder::sRule Rule;
        std::map<int, std::function<void(Reminder&)>> Calls; // before which second
        std::string Reminded;                                // the seconds of the reminders, and the lines
    };
    const auto start = [](Reminder& reminder) { reminder.Start(); };
    const auto stop = [](Reminder& reminder) { reminder.Stop(); };
    const auto tap = [](Reminder& reminder) { reminder.Touched(); };
    // Touched(true) stops the time until a plain Touched() ends the hold: held at 2 and let go at
    // 10, a 3-second rule first reminds at 10 + 3 = 13.
    const auto hold = [](Reminder& reminder) { reminder.Touched(true); };
    // The time counts anew from each start, tap or reminder: with 4 seconds, Start(1) gives 1,
    // then 5, 9 and 13. Every = 3 and First = 2 add the line to the second and the fifth reminder,
    // here at 4 and 10 seconds. Say speaks at once and starts the time as well, so a call before
    // second 9 gives "one" and then a reminder at 13.
    const Case cases[] = {
        {"repeats until it is stopped", {.Seconds = 3}, {{0, start}, {10, stop}, {11, tap}}, "3 6 9 "},
        {"a tap before the start doesn't start it", {.Seconds = 3}, {{1, tap}}, ""},
        {"a shorter time for the first reminder",
         {.Seconds = 4},
         {{0, [](Reminder& r) { r.Start(1); }}},
         "1 5 9 13 "},
        {"a tap restarts the time", {.Seconds = 5}, {{0, start}, {4, tap}, {8, tap}}, "13 "},
        {"none while a finger holds something", {.Seconds = 3}, {{0, start}, {2, hold}, {10, tap}}, "13 "},
        {"once after each touch",
         {.Seconds = 3, .Repeats = false},
         {{0, start}, {5, tap}, {11, stop}},
         "3 8 "},
        {"once per game",
         {.Seconds = 3, .Repeats = false, .OncePerGame = true},
         {{0, start}, {5, tap}, {9, start}},
         "3 12 "},
        {"a line with every third reminder, from the second on",
         {.Seconds = 2, .Lines = Reminder::Line(SOAP), .Every = 3, .First = 2},
         {{0, start}},
         "2 4 soap 6 8 10 soap 12 "},
        {"the line last set with Say",
         {.Seconds = 4},
         {{0, [](Reminder& r) { r.Say(SOAP); }}, {9, [](Reminder& r) { r.Say(TWO_LINES[0]); }}},
         "soap 4 soap 8 soap one 13 one "},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Name);
        LogCapture log;
        Runtime runtime;
        AudioManager::PrewarmInstance();
        VOController::Instance();
        std::string reminded;
        // Only the first voice line since the last Take is read, from behind the 7 characters of
        // "Voice: " to the end of its line. A second one within the same step would go unnoticed.
        const auto listen = [&] {
            const std::string said = log.Take();
            if (const size_t begin = said.find("Voice: "); begin != said.npos)
                reminded += said.substr(begin + 7, said.find('\n', begin) - begin - 7) + " ";
        };
        Reminder reminder(test.Rule);
        // The clock advances in fractions of a second, so its time is rounded to the nearest whole
        // one before it is written down.
        reminder.m_OnRemind.Add(&reminder,
                                [&] { reminded += std::to_string(int(std::lround(Clock::Now()))) + " "; });
        for (int frame = 0; frame < 14 * 60; ++frame) {
            // Calls come before the first frame of their second: key 4 belongs to frame 240.
            const auto call = test.Calls.find(frame / 60);
            if (frame % 60 == 0 && call != test.Calls.end()) call->second(reminder);
            // Collects what the call itself said, before the reminder of this frame can add its
            // second. After Update, the second is already written, so its line follows it, as in
            // "4 soap".
            listen();
            runtime.Frame();
            reminder.Update();
            listen();
        }
        EXPECT_EQ(reminded, test.Reminded);
    }
}

// Voice lines are only postponed, too, also one that was already queued.
TEST(Reminders, ArePostponedWhileTheHomeDialogIsOpen) {
    LogCapture log;
    TemporaryContent files;
    files.Write("resources/Home.json", R"({"name": "Home", "components": [
        {"type": "ConfirmationHomeButton", "m_Confirm": "./Panel"},
        {"type": "ClipPlayer", "m_IsAutomatic": false, "m_Clips": [{"name": "pulse", "length": 1, "wrap": "LOOP"}]},
        {"type": "PulseHint", "m_HintAnimation": ".", "m_HintAnimationName": "pulse"}],
        "children": [{"name": "Panel", "active": false}]})");
    files.Write("resources/Audio/VO/soap.wav", Wav(0.1));
    Runtime runtime({.Content = {files.Folder()}});
    AudioManager::PrewarmInstance();
    auto* home = Instantiate<ConfirmationHomeButton>(*Resources::Load<Template>("Home"));
    int reminded = 0;
    // With PausesWithGame off, it is the open dialog that has to hold this reminder back.
    Reminder reminder({.Seconds = 3, .PausesWithGame = false});
    reminder.m_OnRemind.Add(&reminder, [&] { ++reminded; });
    const auto play = [&](int seconds) {
        for (int frame = 0; frame < seconds * 60; ++frame) {
            runtime.Frame();
            reminder.Update();
        }
    };
    reminder.Start();
    home->HomeButtonClicked();
    // The hint is due after 2 seconds, well within the 10 for which the dialog stays open, so a
    // pulse clip that plays at the end of them would show that the hint didn't wait.
    home->FindComponent<PulseHint>()->StartHint(2);
    play(1);
    // Drops what was logged so far, so that the check for silence covers just the two lines played
    // next and the nine seconds after them.
    log.Take();
    VOController::Instance().PlayVO(TWO_LINES[0]);
    VOController::Instance().PlayVO(SOAP);
    play(9);
    EXPECT_EQ(reminded, 0);
    EXPECT_EQ(log.Take(), "");
    EXPECT_FALSE(home->FindComponent<ClipPlayer>()->IsPlaying());
    home->CloseButtonClicked();
    play(1);
    // In 10 seconds, a 3-second reminder would have come three times. Those don't pile up: one
    // comes after closing, and of the two lines only the queued one is still said.
    EXPECT_EQ(reminded, 1);
    EXPECT_EQ(log.Take(), "Voice: soap\n");
}

TEST(Reminders, KeepTheirLineWheneverTheHomeDialogCloses) {
    const TemporaryContent files{{"resources/Home.json", R"({"name": "Home", "components": [
            {"type": "ConfirmationHomeButton", "m_Confirm": "./Panel"}], "children": [{"name": "Panel"}]})"}};
    // Closing at frames 90 to 119 covers each position within that half second, so no moment of
    // closing can fall between two tries and lose the line.
    for (int frames = 0; frames < 30; ++frames) { // a reminder that is due tries again every half second
        LogCapture log;
        Runtime runtime({.Content = {files.Folder()}});
        AudioManager::PrewarmInstance();
        auto* home = Instantiate<ConfirmationHomeButton>(*Resources::Load<Template>("Home"));
        // Due after 60 frames, while the dialog is still there. As it doesn't repeat, a line that
        // is dropped then would not get a second chance.
        Reminder reminder({.Seconds = 1, .Lines = Reminder::Line(TWO_LINES[0]), .Repeats = false});
        reminder.Start();
        // Even after the latest closing, at frame 119, this leaves 81 frames, more than two
        // further tries.
        for (int frame = 0; frame < 200; ++frame) {
            if (frame == 90 + frames) home->CloseButtonClicked();
            runtime.Frame();
            reminder.Update();
        }
        EXPECT_NE(log.Take().find("Voice: one"), std::string::npos)
            << "the dialog was closed after " << 90 + frames << " frames";
    }
}
