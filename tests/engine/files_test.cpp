/*
 * Checks file access inside the data folder, and that preferences survive restarts, damaged files,
 * a refused write and a killed process. A `Runtime` stands for one run of the program: changed
 * preferences are written at the end of a frame or at the end of the runtime, so a block around
 * one plays a restart. Tests damage the files between two runs through plain streams, which go
 * around the engine's own writing.
 */
#include "engine/data_folder.h"
#include "engine/host/preferences.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"

#include <csignal>
#include <fstream>
#include <mutex>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

// Replaces the system's function, to record which files were synced to the disk, and what the file `s_Watched` held then.
static std::mutex s_Mutex;
// File names in the order of their syncs, each followed by " while " and the watched file's first
// line if it had one.
static std::vector<std::string> s_Synced;
static std::string s_Watched;
extern "C" int fdatasync(int file) {
    std::error_code error;
    // The link under /proc leads from the open descriptor back to its path. With `error` passed
    // in, a failure gives an empty name and not an exception.
    const auto name =
        std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file), error).filename();
    std::string before;
    if (!s_Watched.empty()) std::getline(std::ifstream(s_Watched), before);
    const std::scoped_lock lock(s_Mutex);
    s_Synced.push_back(name.string() + (before.empty() ? "" : " while " + before));
    // Calls the kernel directly, as a call of `fdatasync` by name would end up here again.
    return int(syscall(SYS_fdatasync, file));
}

class FilesTest : public DataFolder {};
class PreferencesTest : public DataFolder {};

TEST_F(FilesTest, PathsThatLeaveTheFolderAreRefused) {
    // Begins with the same characters as the folder itself, so a check that merely compares the
    // beginnings of paths would let it through.
    const std::string beside = m_Folder + "-beside";
    for (const std::string& path :
         {std::string("../secret"), std::string("a/../../secret"), std::string("/etc/passwd"), beside + "/x",
          std::string("a\\b"), std::string("a\0b", 3), m_Folder + "/../x"}) {
        EXPECT_EQ(Files::ResolvePath(path), "") << path;
        EXPECT_FALSE(Files::Write(path, "x")) << path;
        EXPECT_FALSE(Files::Delete(path)) << path;
        EXPECT_FALSE(Files::Read(path)) << path;
    }
    // Two dots within a name are no step upwards.
    EXPECT_EQ(Files::ResolvePath("a/b..c"), m_Folder + "/a/b..c");
    EXPECT_EQ(Files::ResolvePath(m_Folder + "/a"), m_Folder + "/a");
}

TEST_F(FilesTest, FilesAreWrittenListedMovedAndDeleted) {
    // The length is given because a zero byte stands in the middle: 3 + 1 + 3 + 1 = 8.
    const std::string bytes("one\0two\n", 8);
    ASSERT_TRUE(Files::Write("cache/b/2.json", bytes));
    ASSERT_TRUE(Files::Append("cache/1.json", "a"));
    ASSERT_TRUE(Files::Append("cache/1.json", "b"));
    ASSERT_TRUE(Files::Copy("cache/b/2.json", "cache/copy.txt"));
    EXPECT_EQ(Files::Read("cache/copy.txt"), bytes);
    EXPECT_EQ(Files::Read("cache/1.json"), "ab");
    // The list goes into subfolders, leaves out copy.txt for its ending, and gives paths that
    // start at the data folder.
    EXPECT_EQ(Files::List("cache", ".json"), (std::vector<std::string>{"cache/1.json", "cache/b/2.json"}));
    ASSERT_TRUE(Files::Move("cache/b/2.json", "cache/1.json"));
    EXPECT_EQ(Files::Read("cache/1.json"), bytes);
    EXPECT_FALSE(Files::Copy("missing", "cache/1.json"));
    EXPECT_EQ(Files::Read("cache/1.json"), bytes) << "a failed copy keeps the old file";
    EXPECT_TRUE(Files::Delete("cache"));
    // Deleting what is already gone counts as a success.
    EXPECT_TRUE(Files::Delete("cache"));
    EXPECT_TRUE(Files::List("").empty()) << "nothing is left beside the files";
}

// A device may lose its power at any moment: the older copy stays until the newer file is on the disk itself.
TEST_F(FilesTest, ACopyReplacesTheOlderOneWhenAllIsOnTheDisk) {
    ASSERT_TRUE(Files::Write("copy", "old"));
    // Gets the sync of the first write over with, so that it can't appear in the list cleared
    // next.
    Files::Sync();
    s_Synced.clear();
    s_Watched = m_Folder + "/copy";
    ASSERT_TRUE(Files::Write("save", "new"));
    ASSERT_TRUE(Files::Copy("save", "copy"));
    s_Watched.clear();
    ASSERT_EQ(s_Synced.size(), 2u);
    EXPECT_TRUE(s_Synced[0].starts_with("save") && s_Synced[0].ends_with(" while old")) << s_Synced[0];
    // The copy is synced under a temporary name while "copy" still holds "old"; the new content
    // takes the real name after that.
    EXPECT_EQ(s_Synced[1], "copy.new while old");
    EXPECT_EQ(Files::Read("copy"), "new");
}

TEST_F(FilesTest, PipesAndHugeFilesDoNotBlock) {
    // Opening a pipe that has no other end would normally wait for one, so a mistake here shows as
    // a test that hangs.
    ASSERT_EQ(mkfifo((m_Folder + "/pipe").c_str(), 0600), 0);
    EXPECT_FALSE(Files::Append("pipe", "x"));
    EXPECT_FALSE(Resources::ReadFile(m_Folder + "/pipe"));
    EXPECT_FALSE(Resources::ReadFile(m_Folder));
    // The line is valid: a result of 3 would mean that the file was read in spite of its size.
    std::ofstream(m_Folder + "/preferences") << "int\tstars\t3\n";
    std::filesystem::resize_file(m_Folder + "/preferences", 20'000'000'000); // takes no room on the disk
    {
        Runtime runtime;
        EXPECT_EQ(Preferences::GetInt("stars", 5), 5) << "nothing of ours is that large";
    }
    EXPECT_FALSE(Files::Exists("preferences.backup")) << "nor copied";
}

TEST_F(PreferencesTest, ValuesKeepTheirKindOverARestart) {
    // Holds a tab, a real line break and a backslash followed by an n. The file separates its
    // fields and lines by the first two, and the third must not come back as a line break.
    const std::string text = "tab\t, break\n, \\n and ü";
    {
        Runtime runtime;
        Preferences::SetInt("whole", -7);
        Preferences::SetFloat("number", 0.1f);
        Preferences::SetText("a key\twith a tab", text);
        Preferences::SetText("gone", "x");
        Preferences::Delete("gone");
        runtime.Frame();
        EXPECT_TRUE(Files::Exists("preferences")) << "written at the end of the frame";
        Preferences::SetInt("last", 1); // no frame follows
    }
    Runtime runtime;
    EXPECT_EQ(Preferences::GetInt("whole"), -7);
    EXPECT_EQ(Preferences::GetFloat("number"), 0.1f);
    EXPECT_EQ(Preferences::GetText("a key\twith a tab"), text);
    EXPECT_FALSE(Preferences::Has("gone"));
    EXPECT_EQ(Preferences::GetInt("last"), 1);

    EXPECT_EQ(Preferences::GetInt("number", 5), 5) << "another kind gives the default";
    EXPECT_EQ(Preferences::GetFloat("whole", 5), 5);
    EXPECT_EQ(Preferences::GetText("whole", "none"), "none");
}

TEST_F(PreferencesTest, AChangeThatAFullDiskRefusedIsWrittenAtTheEnd) {
    {
        Runtime runtime;
        // A folder with something in it stands where the new file would be written, so the save at
        // the end of the frame fails.
        Files::MakeFolder("preferences.new/full");
        Preferences::SetInt("stars", 3);
        runtime.Frame();
        EXPECT_FALSE(Files::Exists("preferences"));
        // The way is free again, and the end of the runtime must write the change that is still
        // waiting.
        Files::Delete("preferences.new");
    }
    Runtime runtime;
    EXPECT_EQ(Preferences::GetInt("stars"), 3);
}

TEST_F(PreferencesTest, ReadableLinesOfADamagedFileAreKept) {
    std::ofstream(m_Folder + "/preferences")
        << "int\tgood\t3\nint\tbad\t3x\n\xFF\xFE\x01garbage\nfloat\talso good\t2.5\nint\tcut o";
    Runtime runtime;
    EXPECT_EQ(Preferences::GetInt("good"), 3);
    EXPECT_EQ(Preferences::GetFloat("also good"), 2.5f);
    EXPECT_FALSE(Preferences::Has("bad"));
    EXPECT_FALSE(Preferences::Has("cut o"));
}

// A device that loses its power may keep a file's length and none of its bytes, or only the first ones.
TEST_F(PreferencesTest, ValuesLostWithThePowerComeFromTheBackup) {
    // One run of the program: checks what the run before it left, then stores the language and a
    // count one higher.
    const auto play = [](const char* language, int launches) {
        Runtime runtime;
        EXPECT_EQ(Preferences::GetText("language"), language);
        EXPECT_EQ(Preferences::GetInt("launches"), launches);
        Preferences::SetText("language", "fr");
        Preferences::SetInt("launches", launches + 1);
    };
    play("", 0);
    play("fr", 1);
    std::ofstream(m_Folder + "/preferences") << std::string(1880, '\0');
    // Two runs have counted to 2. The file now holds zero bytes alone, so both values must come
    // from the backup.
    play("fr", 2);
    std::ofstream(m_Folder + "/preferences") << "int\tlaunches\t7\nte";
    // The count comes from the readable line, the language from the backup, as its line was cut
    // off.
    play("fr", 7);
    {
        Runtime runtime;
        // Must empty the backup as well, or the language would return once the main file is
        // removed.
        Preferences::DeleteAll();
    }
    std::filesystem::remove(m_Folder + "/preferences");
    play("", 0);
}

// The child writes states in which all values are the same number; whenever it is killed, the file holds one
// such state.
TEST_F(PreferencesTest, AProgramKilledWhileWritingLeavesAWholeState) {
    constexpr int KEYS = 300, ROUNDS = 150;
    int last = 0, advances = 0;
    int lifetime = 1000; // of the child, in microseconds; it grows where a busy machine lets it write nothing
    Files::Sync();       // a fork has no other thread
    for (int round = 0; round < ROUNDS; ++round) {
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0) {
            // The child does not leave this loop by itself. Starting above `last` makes each state
            // it saves newer than those seen before.
            for (int state = last + 1;; ++state) {
                for (int key = 0; key < KEYS; ++key) Preferences::SetInt("key" + std::to_string(key), state);
                Preferences::Save();
            }
        }
        // Spreads the moment of the kill over 4000 microseconds: round 1 adds 3919, round 2 adds
        // 3838.
        usleep(useconds_t(lifetime + round * 7919 % 4000));
        kill(child, SIGKILL);
        // Waits until the child is really gone, so that it can't write while its file is read.
        waitpid(child, nullptr, 0);

        const Runtime runtime;
        const int state = Preferences::GetInt("key0", -1);
        for (int key = 0; key < KEYS && state >= 0; ++key)
            ASSERT_EQ(Preferences::GetInt("key" + std::to_string(key), -1), state) << "round " << round;
        // Until a first state was seen there may be none, read as -1; from then on an older state
        // is a failure.
        ASSERT_GE(state, last == 0 ? -1 : last) << "round " << round;
        advances += state > last;
        // Halves after a round with progress and doubles after one without, within 1000 and
        // 200,000 microseconds.
        lifetime = state > last ? std::max(1000, lifetime / 2) : std::min(lifetime * 2, 200'000);
        last = std::max(last, state);
    }
    EXPECT_GT(advances, ROUNDS / 4) << "the child hardly ever got to write";
}
