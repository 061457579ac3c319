// Which voice lines play, and in which order. Each lasts half a second.
#include "engine/objects/clock.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "services/saving/test_installation.h"
#include "sounds.h"

#include <gtest/gtest.h>

#include <regex>
#include <sstream>

using namespace engine;
using namespace Plumo;

namespace {

// Requests voice lines from the controller at set times and compares a written record of what
// happened with the expected one. The text given to Ask is split into requests; the callback of a
// line notes its path when it starts, a refusal is noted at once, and the event for the end of the
// queue adds "end". The notes carry the time since the beginning of the case, so one string shows
// both order and timing. The fixture is itself an Object, as the callbacks must belong to one.
class Voices : public testing::Test, public Object {
protected:
    Voices() {
        for (const char* name : {"a", "b", "c", "d", "DINNER_END_1", "DINNER_END_2", "DINNER_END_3"})
            m_Installation.AddContent(std::string("resources/Audio/VO/") + name + ".wav", Wav(0.5));
        AudioManager::PrewarmInstance();
        VOController::Instance().m_OnQueuedVOsEnded.Add(static_cast<Object*>(this), [this] { Note("end"); });
    }
    void Note(const std::string& what) {
        std::ostringstream text;
        text << what << " " << std::round((Clock::Now() - m_Begin) * 10) / 10;
        m_Notes += (m_Notes.empty() ? "" : ", ") + text.str();
    }
    // "forced a, queued b": requests these lines in one frame, and notes those that are refused.
    void Ask(const std::string& lines) {
        static const std::regex LINE("(\\w+) (\\w+)");
        for (std::sregex_iterator match(lines.begin(), lines.end(), LINE), last; match != last; ++match) {
            const std::string kind = (*match)[1], name = (*match)[2];
            // The kind sets one property: waiting in the queue, replacing others, or a minimum of
            // 1 s between repetitions. A plain line has none of them.
            const sVOInfo line(name, kind == "queued", kind == "forced", kind == "rare" ? 1.0f : 0.0f,
                               {static_cast<Object*>(this), [this](const std::string& path) { Note(path); }});
            if (!VOController::Instance().PlayVO(line)) Note("no " + name);
        }
    }

    // Declared before the runtime, which takes its options from it.
    TestInstallation m_Installation;
    Runtime m_Runtime{m_Installation.Options()};
    double m_Begin = 0;
    std::string m_Notes;
};

} // namespace

TEST_F(Voices, OverTime) {
    const auto pause = [] { AudioManager::Instance().PauseVOSFX(); };
    const auto resume = [] { AudioManager::Instance().ResumeVOSFX(); };
    const auto stop = [] { VOController::Instance().StopVO(); };
    const auto ask = [this](const char* lines) { return [this, lines] { Ask(lines); }; };
    const auto holdThenAsk = [this](const char* lines) {
        return [this, lines] {
            // Suspending lasts for one frame, so it is repeated for 12 of them. Here the call
            // itself moves the time on by 0.2 s, and the rest of the case comes that much later.
            for (int frame = 0; frame < 12; ++frame) {
                VOController::Instance().SuspendThisFrame();
                m_Runtime.Frame();
            }
            Ask(lines);
        };
    };
    struct Case {
        const char* Name;
        std::vector<std::pair<int, std::function<void()>>> Calls; // at which tenth of a second
        const char* Expected;
    };
    // A forced line that already plays isn't started again, but the queue is still cleared: b is
    // never heard. In the case after it, the controller is held from 0.4 s to 0.6 s: a ends at 0.5
    // s, b can't start, and the forced a replaces it. The pause from 0.2 s to 0.8 s leaves 0.3 s
    // of a, so b starts at 1.1 s. With voices off, two lines lead to a single end and no start.
    const Case CASES[] = {
        {"queued lines follow each other",
         {{0, ask("queued a, queued b, queued c")}},
         "a 0, b 0.5, c 1, end 1.5"},
        {"a plain line is dropped while another plays",
         {{0, ask("plain a, plain b, queued c")}},
         "a 0, no b 0, c 0.5, end 1"},
        {"a forced line replaces all others",
         {{0, ask("queued a, queued b, queued c")}, {2, ask("forced d")}},
         "a 0, d 0.2, end 0.7"},
        {"a forced line doesn't interrupt itself",
         {{0, ask("forced a, queued b")}, {2, ask("forced a")}},
         "a 0, end 0.5"},
        {"a forced line can repeat while others are queued",
         {{0, ask("forced a, queued b")}, {4, holdThenAsk("forced a")}},
         "a 0, a 0.6, end 1.1"},
        {"a line that plays or is queued is refused",
         {{0, ask("queued a, queued a, queued b, queued b")}},
         "a 0, no a 0, no b 0, b 0.5, end 1"},
        {"a missing recording ends at once",
         {{0, ask("queued a, queued missing, queued b")}},
         "a 0, missing 0.5, b 0.5, end 1.1"}, // a frame later
        {"a line with a minimum time between repetitions",
         {{0, ask("rare a")}, {7, ask("rare a")}, {12, ask("rare a")}},
         "a 0, end 0.5, no a 0.7, a 1.2, end 1.7"},
        {"queued lines wait during a pause",
         {{0, ask("queued a, queued b")}, {2, pause}, {8, resume}},
         "a 0, b 1.1, end 1.6"},
        {"stopping ends the voice", {{0, ask("queued a, queued b")}, {2, stop}}, "a 0, end 0.2"},
        {"with voices off, lines end at once",
         {{0, [] { AudioManager::Instance().EnableVO(false); }},
          {1, ask("queued a, queued b")},
          {9, [] { AudioManager::Instance().EnableVO(true); }}},
         "end 0.1"},
    };
    for (const Case& c : CASES) {
        // The clock runs on through all cases, so the times are counted from here.
        m_Begin = Clock::Now();
        m_Notes.clear();
        for (int tenth = 0; tenth < 20; ++tenth) {
            for (const auto& [when, call] : c.Calls)
                if (when == tenth) call();
            m_Runtime.Frames(6);
        }
        EXPECT_EQ(m_Notes, c.Expected) << c.Name;
        // No line may be left over, or it would turn up in the notes of the next case.
        EXPECT_TRUE(VOController::Instance().CanPlayVO()) << c.Name;
    }
}

TEST_F(Voices, ShuffledLinesRepeatOnlyAfterAllHavePlayed) {
    LogCapture log;
    std::vector<std::string> heard;
    for (int i = 0; i < 6; ++i) {
        EXPECT_TRUE(VOController::Instance().PlayShuffledVO(VOConstants::DINNER_END));
        // Three frames are much shorter than a line, so the next request comes while one still
        // plays; it must be accepted nevertheless.
        m_Runtime.Frames(3);
        heard.push_back(log.Take());
    }
    for (auto round = heard.begin(); round != heard.end(); round += 3) {
        // The order within a round is random, so it is sorted first. The joined text then also
        // shows that each request has logged exactly one line.
        std::sort(round, round + 3);
        EXPECT_EQ(round[0] + round[1] + round[2],
                  "Voice: DINNER_END_1\nVoice: DINNER_END_2\nVoice: DINNER_END_3\n");
    }
    EXPECT_FALSE(VOController::Instance().PlayShuffledVO({}));
}

// Each recording that the catalogue names exists in the fallback language.
TEST(VoiceCatalogue, EveryLineHasARecording) {
    const Runtime runtime({.Content = {"content", "build/content"}});
    // The path is relative, so the test must run in the root of the source tree; if the file can't
    // be read, value() throws.
    const std::string catalogue = Resources::ReadFile("src/media/vo_constants.h").value();
    // Finds the entries in the source text: a quoted name after an opening brace, followed by a
    // comma and a capital letter. Another way of writing the entries would escape it.
    static const std::regex LINE("\\{\"([^\"]+)\", [A-Z]");
    int lines = 0;
    for (std::sregex_iterator match(catalogue.begin(), catalogue.end(), LINE), last; match != last;
         ++match, ++lines)
        EXPECT_TRUE(AudioManager::FindVO((*match)[1], false)) << (*match)[1];
    // If the pattern found nothing, the loop would check nothing and the test would pass; the
    // minimum rules that out.
    EXPECT_GT(lines, 111);
}
