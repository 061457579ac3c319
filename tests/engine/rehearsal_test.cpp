/*
 * Runs the whole game as a separate process that follows a written script, and judges it by its
 * exit code, its output and the files it leaves behind. Play writes the script into the test's
 * folder, starts the game on it and has pictures put into the same folder. Some tests add a data
 * folder, which carries state from one run to the next and may be used by one game at a time. The
 * program's start under several languages is checked without a script.
 */
#include "engine/data_folder.h"
#include "engine/graphics/picture.h"
#include "game_program.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>

using namespace engine;

class RehearsalTest : public DataFolder {
protected:
    GameRun Play(const std::string& script, const std::string& options = "") {
        // The temporary stream closes at the end of this statement, so the script is complete on
        // disk before the game starts.
        std::ofstream(Script) << script;
        return RunGame("--rehearse " + Script + " --pictures " + m_Folder + " " + options);
    }
    // Initialised while the fixture is constructed, so m_Folder must have its value by then; SetUp
    // would be too late.
    const std::string Script = m_Folder + "/script.txt";
};

TEST_F(RehearsalTest, AFailureNamesItsLineAndTheReason) {
    const struct {
        const char *Text, *Complaint;
    } CASES[] = {
        {"wait 0.1\n\n# nobody of that name\ntap Nobody",
         ":4: tap Nobody: there is no active object \"Nobody\""},
        {"wait 0.1\ntap Lamp\nexpect log the moon fell",
         ":3: expect log the moon fell: that text wasn't logged"},
        {"wait 0.1\ntapp Lamp", ":2: tapp Lamp: there is no such step"},
        {"hold Lamp", ":1: hold Lamp: it needs 2 words"},
        {"wait long", ":1: wait long: \"long\" is no number"},
        {"tap Tobik/Tail", ":1: tap Tobik/Tail: there is no active object"},
    };
    for (const auto& test : CASES) {
        const GameRun run = Play(test.Text, "--scene Workshop");
        EXPECT_EQ(run.ExitCode, 1) << run.Output;
        EXPECT_NE(run.Output.find(Script + test.Complaint), std::string::npos) << test.Complaint << "\n"
                                                                               << run.Output;
    }
    // A script that can't be found fails like a step that can't be done.
    EXPECT_EQ(RunGame("--rehearse " + m_Folder + "/missing.txt").ExitCode, 1);
}

TEST_F(RehearsalTest, ARestartGoesOnWithTheNextLineOnTheSameData) {
    // The lamp is switched off twice without being switched on between, which works because the
    // new process starts with a lit lamp.
    const GameRun run = Play("scene Workshop\n"
                             "tap Lamp\n"
                             "expect log the lamp is off\n"
                             "restart\n"
                             "tap Lamp # it is on again in a new process\n"
                             "expect log the lamp is off\n",
                             "--data " + m_Folder + "/data");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    EXPECT_TRUE(std::filesystem::is_directory(m_Folder + "/data")) << "a folder that was asked for stays";
}

TEST_F(RehearsalTest, FilmsAndRecordsInTheBackground) {
    const GameRun run = Play("scene Workshop\n"
                             "record all.wav\nfilm lamp 0.25\ntap Lamp\nwait 1\nfilm stop\n"
                             "record part.wav 0.5\nwait 1\nrecord rest.wav\nwait 2");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    // Works out the length from the file's size at 176400 bytes a second, so 88200 bytes are half
    // a second. The header is too small to matter.
    const auto seconds = [&](const std::string& name) {
        std::error_code missing;
        // With an error code a missing file doesn't throw; its size comes back as the largest
        // number, and the comparison fails.
        return double(std::filesystem::file_size(m_Folder + "/" + name, missing)) / (44100 * 4);
    };
    EXPECT_NEAR(seconds("all.wav"), 1.1, 0.1) << "it ends where another begins";
    EXPECT_NEAR(seconds("part.wav"), 0.5, 0.05);
    EXPECT_NEAR(seconds("rest.wav"), 2, 0.05) << "the script's end ends it";
    // One picture every 0.25 seconds during a wait of one second. The script goes on for three
    // more seconds, so the absent 0006 shows that "film stop" took effect.
    EXPECT_TRUE(std::filesystem::exists(m_Folder + "/lamp/0005.png"));
    EXPECT_FALSE(std::filesystem::exists(m_Folder + "/lamp/0006.png"));
}

// The same script, seed and data give the same log, and pictures without a visible difference.
TEST_F(RehearsalTest, TwoRunsAreIdentical) {
    const auto play = [&](const std::string& name, int seed) {
        GameRun run =
            Play("scene Workshop\nseed " + std::to_string(seed) + "\nfingers 5 8\npicture " + name + ".png");
        // The name of the picture appears in the output and differs from run to run, so it is cut
        // out before the logs are compared.
        for (size_t at; (at = run.Output.find(name)) != std::string::npos;) run.Output.erase(at, name.size());
        EXPECT_EQ(run.ExitCode, 0) << run.Output;
        return run.Output;
    };
    const std::string first = play("first", 3), second = play("second", 3), other = play("other", 4);
    EXPECT_EQ(first, second);
    EXPECT_NE(first, other) << "the seed has no effect";

    const Picture a = Picture::Load(m_Folder + "/first.png"), b = Picture::Load(m_Folder + "/second.png");
    // Has to hold before the loop, which uses one index for both pictures.
    ASSERT_EQ(a.Pixels.size(), b.Pixels.size());
    // Collects the largest difference of a single colour channel, not a sum, so one spot that is
    // clearly wrong is enough to fail.
    int difference = 0;
    for (size_t i = 0; i < a.Pixels.size(); ++i)
        difference =
            std::max({difference, std::abs(a.Pixels[i].r - b.Pixels[i].r),
                      std::abs(a.Pixels[i].g - b.Pixels[i].g), std::abs(a.Pixels[i].b - b.Pixels[i].b)});
    EXPECT_LE(difference, 2);
}

TEST(ProgramTest, StartsWhateverTheSystemsLanguageIsCalled) {
    for (const std::string language : {"C", "de_DE", "fr_FR.UTF-8", "ca_ES@valencia"}) {
        // Read after the language
        const GameRun run = RunGame("--profile missing.json", "LC_ALL=" + language);
        // The whole output is compared, so a warning about an unknown language would fail as well.
        EXPECT_EQ(run.Output, "No such file: missing.json\n") << language;
    }
}

// Two games would overwrite each other's data.
TEST_F(RehearsalTest, ALockedDataFolderIsRefused) {
    const std::string data = m_Folder + "/data", script = "scene Workshop\nwait 0.1";
    // Also creates the data folder with its lock file, which the open below doesn't create itself.
    EXPECT_EQ(Play(script, "--data " + data).ExitCode, 0);
    const int lock = open((data + "/lock").c_str(), O_RDWR);
    // From here on the test plays the part of a running game. LOCK_NB makes the call fail at once
    // instead of waiting if the lock is still held.
    ASSERT_EQ(flock(lock, LOCK_EX | LOCK_NB), 0) << "a game that ended holds nothing";
    const GameRun run = Play(script, "--data " + data);
    EXPECT_EQ(run.ExitCode, 1);
    EXPECT_NE(run.Output.find("open already"), std::string::npos) << run.Output;
    close(lock);
}
