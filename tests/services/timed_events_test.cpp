// Timed events on the virtual clock, in one run and across restarts.
#include "core/time/pause_manager.h"
#include "engine/objects/clock.h"
#include "log_capture.h"
#include "services/saving/test_installation.h"
#include "services/telemetry/timed_events.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace PlumoStudios::Telemetry::TimedEvents;

namespace {

// Owns a manager of timed events and turns its reports into text that a test can compare. Ids are
// kept apart because they can't be predicted.
class Stopwatch : public engine::Object {
public:
    // Times is a member and complete before this body runs, so reports made during its
    // construction don't reach these handlers and have to be read from the table.
    Stopwatch() {
        Times.OnEventEnded.Add(this, &Stopwatch::OnEnded);
        Times.OnLoadValidationFailed.Add(this, &Stopwatch::OnFailed);
    }
    void OnFailed() { m_Reports += "invalid, "; }
    void OnEnded(const TelemetryTimer& timer) {
        m_Ids.push_back(timer.EventId);
        m_Reports += timer.EventName + " " + std::to_string(std::lround(timer.AccumulatedTime)) + ", ";
    }
    std::string Take() { return std::exchange(m_Reports, {}); }
    const std::vector<std::string>& Ids() const { return m_Ids; }

    TimedEventsManager Times{"Times.save"};

private:
    std::string m_Reports;
    std::vector<std::string> m_Ids;
};

class TimedEvents : public testing::Test {
protected:
    // The stopwatch goes out of scope without ending its timers, so one still running is left for
    // the next run to find in the saves.
    void Run(const std::function<void(Stopwatch&)>& play) {
        engine::Runtime runtime(m_Installation.Options());
        m_Runtime = &runtime;
        runtime.Frame();
        Stopwatch watch;
        play(watch);
    }
    // 4 seconds with the usual frame are 16 frames. The frame length stays set for later frames.
    void RunFor(double seconds, double frame = 0.25) {
        engine::Clock::SetFrameLength(frame);
        m_Runtime->Frames(int(std::lround(seconds / frame)));
    }
    TestInstallation m_Installation;
    engine::Runtime* m_Runtime = nullptr; // the one that is running
};

constexpr const char* TABLE = "Times.csv";

} // namespace

TEST_F(TimedEvents, AreReportedWithTheirDuration) {
    Run([&](Stopwatch& watch) {
        watch.Times.StartTimedEvent("Bath", {{"b", "2"}, {"a", "1"}});
        RunFor(4);
        watch.Times.StartTimedEvent("Bath");
        EXPECT_EQ(watch.Take(), "Bath 4, ") << "a second start ends the first";
        // One frame of 1.5 seconds is left out, and the two of exactly 1 second that follow it
        // count, which gives 2.
        RunFor(1.5, 1.5);
        EXPECT_EQ(watch.Times.IsPaused, false);
        RunFor(2, 1);
        watch.Times.EndTimedEvent("Bath");
        EXPECT_EQ(watch.Take(), "Bath 2, ") << "frames longer than a second aren't counted";
        EXPECT_NE(watch.Ids()[0], watch.Ids()[1]);
        watch.Times.EndTimedEvent("Bath");
        watch.Times.StartTimedEvent("");
        EXPECT_EQ(watch.Take(), "");
        const std::string table = engine::Files::Read(TABLE).value_or("");
        EXPECT_NE(table.find("\"Bath\",\"4\",\"" + watch.Ids()[0] + "\",\"a: 1; b: 2\"\n"), table.npos)
            << table;

        // With this flag set, the 5 seconds under PauseManager don't count, so 1 remains.
        watch.Times.IsHandlingPauseManager = true;
        watch.Times.StartTimedEvent("Tea");
        Plumo::PauseManager::Instance().Pause();
        RunFor(5);
        Plumo::PauseManager::Instance().Resume();
        RunFor(1);
        watch.Times.EndTimedEvent("Tea");
        EXPECT_EQ(watch.Take(), "Tea 1, ");
    });
}

TEST_F(TimedEvents, ShortOnesAreKeptAndLongOnesReportedInParts) {
    LogCapture log;
    Run([&](Stopwatch& watch) {
        watch.Times.FlushThreshold = 10;
        watch.Times.IsDebugEnabled = true;
        // The timer stops at 4, below the threshold of 10, and resumes there after 20 uncounted
        // seconds. With quarter-second frames the first value above 10 is 10.25, so the 4 + 18
        // seconds give two parts of 10.25, and the last 1.5 stay unreported.
        watch.Times.StartTimedEvent("Story");
        RunFor(4);
        watch.Times.EndTimedEvent("Story");
        RunFor(20);
        EXPECT_EQ(watch.Take(), "") << "too short";
        watch.Times.StartTimedEvent("Story");
        RunFor(18);
        watch.Times.EndTimedEvent("Story");
        EXPECT_EQ(watch.Take(), "Story 10, Story 10, ") << "continued from 4";
    });
    const std::string lines = log.Take();
    for (const char* line :
         {"[Times.save] Started timed event \"Story\" (EVENT_ID: ",
          "[Times.save] Ended timed event \"Story\" without flush (below threshold: 4.000000 / 10.000000).",
          "[Times.save] Resumed timed event \"Story\" (4.000000)...",
          "[Times.save] Flushed timed event \"Story\" (10.250000).", "[Times.save] Saved 1 timed events."})
        EXPECT_NE(lines.find(line), lines.npos) << line << " in\n" << lines;
}

TEST_F(TimedEvents, TimersOfAKilledProgramAreReportedOnceUnlessTamperedWith) {
    for (const bool isChanged : {false, true}) {
        Run([&](Stopwatch& watch) {
            watch.Times.StartTimedEvent("Sleep");
            // A running timer is saved from time to time, not in each frame. Of the 12 seconds
            // 9.75 had been saved last, and the rest is lost with the program.
            RunFor(12);
        });
        engine::Files::Delete(TABLE);
        if (isChanged) {
            engine::Runtime runtime(m_Installation.Options());
            auto& saved = Plumo::SaveManager::Instance();
            // One added space makes the saved text fail its validation. No stopwatch exists in
            // this run, so no manager of the test writes the timers again.
            saved.Save("Times.save", saved.Load("Times.save", "") + " ");
            runtime.Frame();
        }
        Run([&](Stopwatch&) {});
        const std::string table = engine::Files::Read(TABLE).value_or("");
        EXPECT_EQ(table.find("\"Sleep\",\"9.75\"") != table.npos, !isChanged) << table;
        Run([&](Stopwatch& watch) {
            auto& saved = Plumo::SaveManager::Instance();
            if (isChanged) saved.Save("Times.save", saved.Load("Times.save", "") + " ");
            watch.Times.FlushSavedTimers();
            EXPECT_EQ(watch.Take(), isChanged ? "invalid, " : "");
        });
        engine::Files::Delete(TABLE);
        Run([&](Stopwatch&) {});
        EXPECT_FALSE(engine::Files::Exists(TABLE)) << "once";
    }
}

TEST_F(TimedEvents, TimersOverTheCutoffAreDropped) {
    m_Installation.AddContent("resources/Configs/Telemetry.json", R"({"TimerCutoff": 20})");
    Run([&](Stopwatch& watch) {
        watch.Times.StartTimedEvent("Story");
        // 21 seconds exceed the cutoff of 20, so neither the end nor the saved copy is reported.
        RunFor(21);
        watch.Times.EndTimedEvent("Story");
        watch.Times.FlushSavedTimers(); // it was saved while it ran
        EXPECT_EQ(watch.Take(), "");
    });
}

// Timers that were saved, then reported or removed, aren't reported again by the next run.
TEST_F(TimedEvents, AreReportedOnce) {
    Run([&](Stopwatch& watch) {
        // A running timer is reported after 8 seconds: Tea has run 6 + 3 = 9, so one part of 8
        // goes out and the last second is dropped by ClearTimers. Bath is reported at its end with
        // 6, and Dream is removed without a report.
        watch.Times.AutoFlushInterval = 8;
        for (const char* name : {"Bath", "Tea", "Dream"}) watch.Times.StartTimedEvent(name);
        RunFor(6); // they are saved
        watch.Times.EndTimedEvent("Bath");
        watch.Times.RemoveTimedEvent("Dream");
        EXPECT_EQ(watch.Take(), "Bath 6, ");
        RunFor(3);
        EXPECT_EQ(watch.Take(), "Tea 8, ");
        watch.Times.ClearTimers();
        RunFor(9);
        EXPECT_EQ(watch.Take(), "");
        // The table is deleted, so one that exists after the next run could only come from timers
        // left in the saves.
        watch.Times.Logger().DeleteLogFile();
        EXPECT_FALSE(engine::Files::Exists(TABLE));
    });
    Run([&](Stopwatch&) {});
    EXPECT_FALSE(engine::Files::Exists(TABLE)) << "nothing was left";
}
