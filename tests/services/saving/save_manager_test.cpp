/*
 * Plays whole runs of the game on one data folder and checks which values the next run finds. A
 * run is either a callback of TestInstallation::Run or an engine::Runtime made by the test, with
 * SaveManager::Instance() fetched after it, where frames or the end of the run must be controlled.
 * Keys declared with AddEncryptedKey belong in the save file, which has a backup, while others go
 * to the preferences; declarations have to be repeated in each run. Between runs the tests damage,
 * swap or delete these files, and a folder named like a file plus ".new" makes writing that file
 * fail.
 */
#include "log_capture.h"
#include "services/saving/save_manager.h"

#include "engine/host/platform_calls.h"
#include "engine/host/preferences.h"
#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

#include <csignal>
#include <map>
#include <random>
#include <thread>

#include <sys/wait.h>

using namespace Plumo;
using engine::Files;

TEST(SaveManager, EveryTypeSurvivesARestart) {
    TestInstallation installation;
    // Only these four names are declared. The same names with "plain " in front stay undeclared,
    // so each type is tested on both ways of saving.
    const auto declare = [](SaveManager& saved) {
        for (const char* key : {"stars", "volume", "name", "seen"}) saved.AddEncryptedKey(key);
    };
    installation.Run([&](SaveManager& saved) {
        EXPECT_TRUE(saved.IsFirstLaunch());
        declare(saved);
        for (const std::string secure : {"", "plain "}) {
            saved.Save(secure + "stars", -7);
            saved.Save(secure + "volume", 0.1f);
            saved.Save(secure + "name", "Mirra 😀\n\"é\"");
            saved.Save(secure + "seen", true);
        }
    });
    // A preferences line has tabs between type, name and value, so this finds only the exact name.
    // "plain stars" has a space before "stars" and doesn't match.
    EXPECT_EQ(Files::Read("preferences")->find("\tstars\t"), std::string::npos);
    installation.Run([&](SaveManager& saved) {
        EXPECT_FALSE(saved.IsFirstLaunch());
        declare(saved);
        for (const std::string secure : {"", "plain "}) {
            EXPECT_EQ(saved.Load(secure + "stars", 0), -7);
            EXPECT_EQ(saved.Load(secure + "volume", 0.f), 0.1f);
            EXPECT_EQ(saved.Load(secure + "name", ""), "Mirra 😀\n\"é\"");
            EXPECT_TRUE(saved.Load(secure + "seen", false));
        }
        EXPECT_EQ(saved.Load("never", "default"), "default");
        saved.Remove("stars");
        saved.Remove("plain stars");
        // Both must give the fallback: 3 + 3 = 6. A value of -7 left in one place would make it
        // -4.
        EXPECT_EQ(saved.Load("stars", 3) + saved.Load("plain stars", 3), 6);
    });
}

TEST(SaveManager, DamagedFilesNeverStopTheGame) {
    TestInstallation installation;
    // Starts the game once, which must find expected and then saves 5 for the next start. The log
    // must contain line; an empty line is found in any log and so checks nothing.
    const auto start = [&](int expected, const char* line) {
        LogCapture log;
        installation.Run([&](SaveManager& saved) {
            saved.AddEncryptedKey("stars");
            EXPECT_EQ(saved.Load("stars", -1), expected);
            saved.Save("stars", 5);
            EXPECT_EQ(saved.Load("stars", -1), 5);
            // Declares a second key after values were already saved, which must work in whatever
            // state the files are.
            saved.AddEncryptedKey("volume");
            saved.Save("volume", 0.1f);
            EXPECT_EQ(saved.Load("volume", 1.0f), 0.1f);
        });
        EXPECT_NE(log.Take().find(line), std::string::npos) << line;
    };
    start(-1, "");
    const std::string good = *Files::Read(TestInstallation::FILE);
    std::string edited = good;
    // Replaces nine characters by nine, so the document still parses and only its signature no
    // longer fits.
    edited.replace(edited.find("\"stars\":5"), 9, "\"stars\":9");
    // The first five texts can't be read as a JSON object, the fifth because of about a million
    // nested brackets, and are reported as damaged. The last three parse but have no matching
    // signature, and are reported as changed.
    const struct {
        std::string Text;
        const char* Line;
    } CASES[] = {
        {"", "damaged"},
        {good.substr(0, good.size() / 2), "damaged"},
        {"[1, 2]", "damaged"},
        {"{\"Signed\":{\"Data\":{\"stars\":1.2.3}}}", "damaged"},
        {std::string(1 << 20, '['), "damaged"},
        {edited, "changed since ("},
        {"{\"Signed\":[], \"Signature\":7}", "changed since"},
        {"{\"Signed\":{\"Data\":\"x\", \"Version\":\"y\"}, \"Signature\":\"AAAA\"}", "changed since"},
    };
    for (const auto& test : CASES) {
        SCOPED_TRACE(test.Text.substr(0, 60));
        Files::Write(TestInstallation::FILE, test.Text);
        start(5, test.Line); // the backup
    }
    Files::Delete(TestInstallation::FILE);
    start(5, "backup");

    // If both files are invalid, values are saved in the preferences.
    Files::Write(TestInstallation::FILE, edited);
    Files::Write(TestInstallation::BACKUP, edited);
    start(-1, "No save file can be used");
    start(5, "No save file can be used");
    // They are imported when there is a valid file again.
    Files::Write(TestInstallation::FILE, good);
    Files::Delete(TestInstallation::BACKUP);
    start(5, "");
}

// Damages each file of the data folder in each of these ways.
TEST(SaveManager, NoStarIsLostWithADamagedFile) {
    TestInstallation installation;
    // One run that must find stars and leaves next. "language" isn't declared, so the preferences
    // are written as well.
    const auto play = [&](int stars, int next) {
        installation.Run([&](SaveManager& saved) {
            saved.AddEncryptedKey("stars");
            EXPECT_EQ(saved.Load("stars", 0), stars);
            saved.Save("stars", next);
            saved.Save("language", "fr");
        });
    };
    play(0, 3);
    // Plays once more with the same value, so the snapshot comes from an installation that has
    // already been restarted.
    play(3, 3);
    std::map<std::string, std::string> good;
    for (const std::string& file : Files::List("")) good[file] = *Files::Read(file);
    ASSERT_TRUE(good.contains("device-id") && good.contains("preferences") &&
                good.contains(TestInstallation::FILE));

    // Each entry changes a file's text; the null function stands for deleting the file. The last
    // one writes a 5 in the middle, or a 6 if a 5 is there, so the text surely differs.
    const std::pair<const char*, std::function<void(std::string&)>> DAMAGES[] = {
        {"missing", nullptr},
        {"empty", [](std::string& text) { text.clear(); }},
        {"zeros", [](std::string& text) { text.assign(text.size(), '\0'); }},
        {"cut", [](std::string& text) { text.resize(text.size() / 2); }},
        {"one character changed",
         [](std::string& text) { text[text.size() / 2] = text[text.size() / 2] == '5' ? '6' : '5'; }}};
    const LogCapture silent;
    for (const auto& [file, text] : good)
        for (const auto& [name, damage] : DAMAGES) {
            SCOPED_TRACE(file + ": " + name);
            // Restores the whole snapshot first, so exactly one file is damaged in each round.
            Files::Delete("");
            for (const auto& [path, bytes] : good) Files::Write(path, bytes);
            std::string damaged = text;
            if (damage) damage(damaged);
            damage ? Files::Write(file, damaged) : Files::Delete(file);
            // The first start must get 3 from the other files. The second must get the new 4, so
            // the damaged file or an older copy may not win later.
            play(3, 4);
            play(4, 4);
        }

    // Only the preferences are copied to another device.
    Files::Delete("");
    // The empty folder is the other device, which starts at 0 and saves 1.
    play(0, 1);
    // These preferences come from the runs that saved 3. The star saved on this device must still
    // be 1.
    Files::Write("preferences", good["preferences"]);
    play(1, 1);
}

// One of the two files can't be written, as on a full disk.
TEST(SaveManager, AStarIsSavedIfOneOfTwoFilesCanBeWritten) {
    for (const std::string refused : {"preferences", TestInstallation::FILE}) {
        SCOPED_TRACE(refused);
        TestInstallation installation;
        const LogCapture silent;
        // The folder stands where the new content has to be written, and "full" keeps it from
        // being empty. It stays for all three runs.
        Files::MakeFolder(refused + ".new/full");
        // Each run expects what the one before saved: 0, then 3, then 6.
        for (const int stars : {0, 3, 6})
            installation.Run([&](SaveManager& saved) {
                saved.AddEncryptedKey("stars");
                EXPECT_EQ(saved.Load("stars", 0), stars);
                saved.Save("language", "fr");
                // Removing a name without a value must not disturb the other keys while a write
                // fails.
                saved.Remove("a name of older versions");
                saved.Save("stars", stars + 3);
            });
    }
}

// On a nearly full disk, now one file can't be written, now another. The second key isn't declared in every run.
TEST(SaveManager, TheNewestValueIsUsedWhicheverFileHasIt) {
    const std::string file = TestInstallation::FILE, backup = file + "backup", preferences = "preferences",
                      none = "none";
    // There are 14 runs. With 2, the second key is left out in runs 2, 4 and so on to 14; with 3,
    // in runs 3, 6, 9 and 12; with 99, in none.
    for (const size_t interval : {2, 3, 99}) { // between runs that don't declare it
        SCOPED_TRACE(interval);
        TestInstallation installation;
        const LogCapture silent;
        // Holds the last number saved for each key, starting at 0. For a key left out in some
        // runs, this stays what its last declaring run saved.
        std::map<std::string, int> stars;
        size_t run = 0;
        for (const std::string& refused : {file, backup, none, file, preferences, none, file, none,
                                           preferences, none, file, backup, file, none}) {
            ++run;
            // For "none" this makes a folder that is in no file's way, so that run can write
            // everything.
            Files::MakeFolder(refused + ".new/full");
            installation.Run([&](SaveManager& saved) {
                for (const std::string star : {"first", "second"}) {
                    if (star == "second" && run % interval == 0) continue;
                    saved.AddEncryptedKey(star);
                    EXPECT_EQ(saved.Load(star, 0), stars[star]) << star << " in run " << run;
                    saved.Save(star, ++stars[star]);
                }
            });
            // Only the refusal of this run ends here, so the next one meets a different file that
            // can't be written.
            Files::Delete(refused + ".new");
        }
    }
}

// Random runs on such a disk. Values are also removed from the save file, and half of the runs write nothing when they end,
// as if the process had been killed.
TEST(SaveManager, NoValueIsOutdatedAfterWriteErrors) {
    const std::string file = TestInstallation::FILE, preferences = "preferences",
                      names[] = {file, file + "backup", preferences};
    const LogCapture silent;
    // The history is the seed, so a failure reported with its number can be repeated.
    for (unsigned history = 0; history < 5; ++history) {
        TestInstallation installation;
        std::mt19937 random(history);
        std::map<std::string, int> stars{{"first", 0}, {"second", 0}, {"third", 0}}; // at least
        for (int run = 0, newest = 0; run < 8; ++run) {
            // Each file is blocked with a chance of one in three; otherwise a block left from the
            // run before is removed.
            for (const std::string& name : names)
                random() % 3 ? Files::Delete(name + ".new") : Files::MakeFolder(name + ".new/full");
            // Read from the folders before the game starts. The backup is left out, because the
            // expectation below doesn't count on it.
            const bool hasFile = !Files::Exists(file + ".new"),
                       hasPreferences = !Files::Exists(preferences + ".new");
            engine::Runtime runtime(installation.Options());
            SaveManager& saved = SaveManager::Instance();
            for (auto& [key, least] : stars) {
                saved.AddEncryptedKey(key);
                const int found = saved.Load(key, 0);
                // A larger number is fine: a value may have been stored although it wasn't
                // certain. A smaller one is an outdated value that came back, which is why all
                // keys share one rising counter.
                ASSERT_GE(found, least) << key << " in run " << run << " of history " << history;
                const bool isLeaving = random() % 4 == 0;
                if (isLeaving) saved.Remove(key);
                saved.Save(key, ++newest);
                // The new value is certain if the preferences can be written, or if the save file
                // can and the key wasn't just removed from it. Otherwise only the found value is.
                // With just the save file writable, a key found at 4 and then removed keeps 4 as
                // its minimum.
                least = hasPreferences || (hasFile && !isLeaving) ? newest : found;
                runtime.Frame();
            }
            // Blocks all files before the runtime's destructor runs, so only what Frame() has
            // written counts.
            if (random() % 2)
                for (const std::string& name : names) Files::MakeFolder(name + ".new/full");
        }
    }
}

// The preferences can't delete them in the run that takes them over. All of this happens twice, with a reset in between.
TEST(SaveManager, ValuesSavedWithoutASaveFileAreTakenOverOnce) {
    TestInstallation installation;
    const LogCapture silent;
    // One run that expects a value and saves the next. Without a folder, the platform reports an
    // empty data path, so the save file can't be reached. The override needs the runtime and has
    // to come before the manager is fetched.
    const auto play = [&](int expected, int next, bool hasFolder = true) {
        engine::Runtime runtime(installation.Options());
        if (!hasFolder)
            engine::OverridePlatformCall("android.content.pm.ApplicationInfo", "dataDir",
                                         [](const engine::List&) { return engine::Value(""); });
        SaveManager& saved = SaveManager::Instance();
        saved.AddEncryptedKey("stars");
        EXPECT_EQ(saved.Load("stars", 0), expected);
        saved.Save("stars", next);
        runtime.Frame();
    };
    play(0, 1);
    // In the first round, the run without a folder finds 0 and leaves 2. The next run takes over 2
    // and saves 3 while the preferences can't drop their 2, so the third must find 3 and not 2
    // again. The second round does the same with 5, 6 and 7.
    for (const int stars : {2, 5}) {
        play(0, stars, false);
        Files::MakeFolder("preferences.new/full");
        play(stars, stars + 1);
        Files::Delete("preferences.new");
        play(stars + 1, stars + 2);
        // Clears the preferences, so the next round without a folder starts at 0 again.
        installation.Run([](SaveManager& saved) { saved.Reset(); });
    }
}

TEST(SaveManager, AResetDeletesOnlyThePreferences) {
    TestInstallation installation;
    installation.Run([](SaveManager& saved) {
        saved.AddEncryptedKey("stars");
        saved.Save("stars", 3);
        saved.Save("language", "de");
        saved.Reset();
        // "language" was in the preferences and is gone, while "stars" stays because it is in the
        // save file.
        EXPECT_EQ(saved.Load("language", ""), "");
        EXPECT_EQ(saved.Load("stars", 0), 3);
    });
}

TEST(SaveManager, AFailedWriteIsRepeated) {
    TestInstallation installation;
    // One runtime for the whole test: the repeated write must come from its later frames, not from
    // a restart.
    engine::Runtime runtime(installation.Options());
    SaveManager& saved = SaveManager::Instance();
    saved.AddEncryptedKey("stars");
    const std::string blockingFolder = std::string(TestInstallation::FILE) + ".new";
    Files::MakeFolder(blockingFolder + "/full");
    LogCapture log;
    saved.Save("stars", 3);
    runtime.RunFor(5);
    const std::string lines = log.Take();
    const size_t first = lines.find("Failed to write content to file");
    ASSERT_NE(first, std::string::npos) << lines;
    // The search starts at the message itself, so a prefix in front of it isn't counted and a
    // match would be a second warning.
    EXPECT_EQ(lines.find("warning: SignedSaveFile: ", first), std::string::npos)
        << "once, not in every frame";
    // The value is available in the running game although it isn't on the disk yet.
    EXPECT_EQ(saved.Load("stars", 0), 3);
    Files::Delete(blockingFolder);
    // Nothing is saved again here, so the frames alone must repeat the write once the path is
    // free.
    runtime.RunFor(6);
    EXPECT_NE(Files::Read(TestInstallation::FILE).value_or("").find("\"stars\":3"), std::string::npos);
}

// As the first release wrote them: whoever played then keeps the stars.
TEST(SaveManager, FilesOfTheFirstReleaseStillLoad) {
    TestInstallation installation;
    // The signature and the encrypted preferences below were made for this id, so it must be set
    // before the first run.
    installation.DeviceId = "rehearsal-device";
    Files::Write(TestInstallation::FILE,
                 "\xEF\xBB\xBF{\"Signed\":{\"Data\":{\"LaunchCount\":1, \"Main_Menu_Star_1_On\":1, "
                 "\"Main_Menu_Star_2_On\":1}, \"Version\":2}, "
                 "\"Signature\":\"2PczRG+xOZCdhFvPc/KCpdNu8qJs9NdNHRREa/Byys0=\"}");
    installation.Run([](SaveManager& saved) { EXPECT_TRUE(saved.Load("Main_Menu_Star_2_On", false)); });

    // While its file couldn't be used.
    for (const char* file : {TestInstallation::FILE, TestInstallation::BACKUP})
        Files::Write(file, R"({"Signed":{"Data":{}, "Version":2}, "Signature":"AAAA"})");
    Files::Write("preferences",
                 "text\tA6CA60871E04D88359A42EC9CEB563B9A2C8CEEF\t++nOb4C19QikBcE6vfScCciL0Zw28yky\n"
                 "int\tSaveFileCopy\t1\n"); // by a later one
    const LogCapture silent;
    // Both files have signatures that don't fit, so the 1 can only come from the preferences.
    const auto play = [](SaveManager& saved) {
        saved.AddEncryptedKey("LaunchCount");
        EXPECT_EQ(saved.Load("LaunchCount", 0), 1);
    };
    installation.Run(play);
    // Writes a valid file that says 0, bypassing the manager. The next run must still prefer the
    // 1.
    SignedSaveFile older(TestInstallation::FILE, {installation.DeviceId}); // can be used again
    older.Save("LaunchCount", 0);
    older.Save("SaveFileCopy", 1);
    older.Save();
    installation.Run(play);

    // Signed in the oldest way, on a disk that takes nothing.
    Files::Write(TestInstallation::FILE,
                 R"({"Signed":{"Data":{"Main_Menu_Star_3_On":1}, "Version":1}, "Signature":"AAAA"})");
    // The file can't be rewritten in the current version, but its value must be there in this run
    // all the same.
    Files::MakeFolder(std::string(TestInstallation::FILE) + ".new/full");
    installation.Run([](SaveManager& saved) { EXPECT_TRUE(saved.Load("Main_Menu_Star_3_On", false)); });
}

// An earlier version that couldn't write the save file kept its values one by one in the preferences, with a number that the
// next save file got, too. Here the second star was lit while the file couldn't be written.
TEST(SaveManager, AnUpdateFindsTheNewerOfFileAndPreferences) {
    // SaveFileCopy decides. In the first case the preferences have 11 and the file has none, so
    // the second star comes from the preferences although the file says 0. In the second case the
    // file has 12 and the preferences 3, so the file's 1 is used. A star stored as the text "1"
    // must also read as true.
    const struct {
        const char* Name;
        std::string File, Preferences;
    } CASES[] = {
        {"the preferences are newer",
         R"({"Signed":{"Data":{"Main_Menu_Star_1_On":1, "Main_Menu_Star_2_On":0, )"
         R"("SecondsSinceServerResponse":"300"}, "Version":2}, )"
         R"("Signature":"KULJOD6wr1kOtQ5wJ5qrffnmXAac9LbaZQ+12QBzg2Y="})",
         "text\t300B7390F3595DDD5CAA2EEE6A289D5D6E1D27D8\tmGTwm0rQt/huQ65a4FNgZxYbI3Vb3Hvl\n"
         "int\tSaveFileCopy\t11\n"},
        {"the file is newer",
         R"({"Signed":{"Data":{"Main_Menu_Star_1_On":"1", "Main_Menu_Star_2_On":1, )"
         R"("SecondsSinceServerResponse":"1200", "SaveFileCopy":12}, "Version":2}, )"
         R"("Signature":"bxJuzqmDt60LYo30oqPgcSJLawGY2LnLjMPZBHfK38k="})",
         "text\t300B7390F3595DDD5CAA2EEE6A289D5D6E1D27D8\tBoSvLDaHneTnLlyoYvHSmfTvvrCFiQqg\n"
         "int\tSaveFileCopy\t3\n"},
    };
    const LogCapture silent;
    for (const auto& test : CASES)
        for (const std::string refused :
             {"none", TestInstallation::FILE, "preferences"}) { // at the first start
            SCOPED_TRACE(std::string(test.Name) + ", refused: " + refused);
            TestInstallation installation;
            installation.DeviceId = "rehearsal-device";
            Files::Write(TestInstallation::FILE, test.File);
            Files::Write("preferences", test.Preferences);
            Files::MakeFolder(refused + ".new/full");
            // The refusal ends after the first start. The second start must not bring back the
            // older side, whatever the first could or couldn't write.
            for (int start = 1; start <= 2; ++start) {
                installation.Run([](SaveManager& saved) {
                    for (const char* star : {"Main_Menu_Star_1_On", "Main_Menu_Star_2_On"}) {
                        saved.AddEncryptedKey(star);
                        EXPECT_TRUE(saved.Load(star, false)) << star;
                    }
                });
                Files::Delete(refused + ".new");
            }
        }
}

TEST(SaveManager, AnOldInstallationsFileIsImportedOnce) {
    for (const std::string folder : {"files", "external"}) {
        SCOPED_TRACE(folder);
        TestInstallation installation;
        const std::string old = folder + "/SaveManager/appSaveFile.psesf",
                          hash = folder + "/SaveManager/appSaveFile.sfh";
        // These values exist before the old file appears. The import must add only "stars" and
        // keep 5 and 6, although the old file has 1 for both.
        installation.Run([](SaveManager& saved) {
            saved.AddEncryptedKey("newer");
            saved.Save("newer", 5);
            saved.Save("plain", 6);
        });
        LogCapture log;
        const auto start = [&](int stars) {
            installation.Run([&](SaveManager& saved) {
                EXPECT_EQ(saved.Load("stars", 0), stars);
                EXPECT_EQ(saved.Load("newer", 0), 5);
                EXPECT_EQ(saved.Load("plain", 0), 6);
            });
        };
        // One text is cut off and the other is no object. Neither may be imported, and the file
        // must stay.
        for (const char* damaged : {"{\"stars\": 3, \"newer\"", "[3]"}) {
            Files::Write(old, damaged);
            start(0);
            EXPECT_TRUE(Files::Exists(old)) << "it isn't deleted unread";
        }
        Files::Write(old, R"({"stars": 3, "newer": 1, "plain": 1})");
        // The unfitting hash file doesn't stop the import, and it has to disappear together with
        // the old file.
        Files::Write(hash, "?");
        const std::string blockingFolder = std::string(TestInstallation::FILE) + ".new";
        Files::MakeFolder(blockingFolder + "/full"); // the disk refuses
        // The imported value is usable at once, but the old file is still its only lasting copy
        // and must stay until a write succeeds.
        start(3);
        EXPECT_TRUE(Files::Exists(old));
        Files::Delete(blockingFolder);
        // Drops the messages so far, so the check at the end covers only the starts from here on.
        log.Take();
        start(3);
        EXPECT_FALSE(Files::Exists(old) || Files::Exists(hash));
        // The old file is gone by now, so 3 must come from what the import stored.
        start(3);
        EXPECT_EQ(log.Take().find("MODULE_UPDATE_FAILURE"), std::string::npos);
    }
}

TEST(SaveManager, AValidBackupSurvivesADamagedFileOnAFullDisk) {
    TestInstallation installation;
    const auto play = [&](const std::function<void(SaveManager&)>& then) {
        installation.Run([&](SaveManager& saved) {
            saved.AddEncryptedKey("stars");
            then(saved);
        });
    };
    play([](SaveManager& saved) { saved.Save("stars", 3); });
    // Only the main file is damaged; the backup still has the 3.
    Files::Write(TestInstallation::FILE, std::string(500, '\0'));
    const std::string blockingFolder = std::string(TestInstallation::FILE) + ".new";
    Files::MakeFolder(blockingFolder + "/full");
    const LogCapture silent;
    play([&](SaveManager& saved) {
        EXPECT_EQ(saved.Load("stars", 0), 3);
        // Pausing happens while the file can't be replaced, and the end of the run when it can.
        // Neither may put the damaged file in the place of the valid backup.
        saved.OnPause(true);
        Files::Delete(blockingFolder); // there is room again
    });
    play([](SaveManager& saved) { EXPECT_EQ(saved.Load("stars", 0), 3); });
}

TEST(SaveManager, RemovedValuesStayRemoved) {
    TestInstallation installation;
    installation.Run([&](SaveManager& saved) {
        const LogCapture silent;
        // "id" isn't declared yet, so this value goes to the preferences.
        saved.Save("id", "old");
        const std::string blockingFolder = std::string(TestInstallation::FILE) + ".new";
        Files::MakeFolder(blockingFolder + "/full");
        saved.AddEncryptedKey("id"); // moves, but the disk refuses
        // The old value may still be in the preferences because its move couldn't be written.
        // Removing must cover both places, or "old" could come back.
        saved.Remove("id");
        saved.Save("id", "new");
        Files::Delete(blockingFolder);
        saved.Save();
        EXPECT_EQ(saved.Load("id", ""), "new");
        saved.AddEncryptedKey("stars");
        saved.Save("stars", 3);
    });
    installation.Run([&](SaveManager& saved) {
        EXPECT_EQ(saved.Load("id", ""), "new");
        // The value is in the save file, so removing must reach it there even for an undeclared
        // key.
        saved.Remove("stars"); // not declared in this run
        EXPECT_EQ(saved.Load("stars", 0), 0);
    });
}

TEST(SaveManager, AFileBelongsToItsDevice) {
    TestInstallation installation;
    const auto play = [&](const char* device, int expected, int saved) {
        installation.DeviceId = device;
        installation.Run([&](SaveManager& manager) {
            manager.AddEncryptedKey("stars");
            EXPECT_EQ(manager.Load("stars", 0), expected);
            manager.Save("stars", saved);
        });
    };
    // Each device finds only its own values: the other one starts at 0, then finds its 2, and the
    // first still gets 1 after the other has saved 2 and 3 in the same folder.
    play("the first device", 0, 1);
    play("another device", 0, 2);
    play("another device", 2, 3);
    play("the first device", 1, 4);
}

TEST(SaveManager, ValuesMoveIntoTheFileUnchanged) {
    TestInstallation installation;
    installation.Run([&](SaveManager& saved) {
        // A float can't hold this number exactly and would round it up, so a move through the
        // wrong type would show.
        saved.Save("largest", INT32_MAX);
        saved.Save("number", 2.5f);
        // A text that looks like a number must stay a text.
        saved.Save("text", "7");
        for (const char* key : {"largest", "number", "text"}) {
            saved.AddEncryptedKey(key);
            // Declaring the key moves its value at once, so the preferences must no longer have
            // it.
            EXPECT_FALSE(engine::Preferences::Has(key));
        }
        EXPECT_EQ(saved.Load("largest", 0), INT32_MAX);
        EXPECT_EQ(saved.Load("number", 0.f), 2.5f);
        EXPECT_EQ(saved.Load("text", ""), "7");
    });
    // Without a declaration in the next run, the file's value is still used and updated.
    installation.Run([&](SaveManager& saved) { saved.Save("largest", saved.Load("largest", 0) - 1); });
    installation.Run([&](SaveManager& saved) { EXPECT_EQ(saved.Load("largest", 0), INT32_MAX - 1); });
}

TEST(SaveManager, TheConfigurationOverridesSavedValues) {
    TestInstallation installation;
    // The overrides cover a false first launch on a new installation, an empty name, a number as
    // text, a text that is no number, and a fraction.
    installation.AddContent(
        "resources/Configs/SaveManager.json",
        R"({"SaveManagerOverrides": {"FirstLaunch": false, "": 1, "speed": "2", "odd": "x", "half": 2.5}})");
    LogCapture log;
    installation.Run([&](SaveManager& saved) {
        EXPECT_FALSE(saved.IsFirstLaunch());
        saved.Save("speed", 7);
        saved.Save("odd", 7);
        // The override wins over the saved 7, and its text "2" is read as a number. The 2.5 below
        // loses its fraction as an integer but keeps it as a text, and "x" gives way to the saved
        // 7 with a message in the log.
        EXPECT_EQ(saved.Load("speed", 0), 2);
        EXPECT_EQ(saved.Load("half", 0), 2);
        EXPECT_EQ(saved.Load("half", ""), "2.5");
        EXPECT_EQ(saved.Load("odd", 0), 7);
    });
    EXPECT_NE(log.Take().find("Override odd is invalid!"), std::string::npos);
}

TEST(SaveManager, ValuesOfOtherThreadsAreSavedOneEachFrame) {
    TestInstallation installation;
    installation.Run([](SaveManager& saved) {
        // The thread is joined before the first frame, so the queue holds a, b, c and d in this
        // order.
        std::thread([&] {
            saved.SaveThreadSafe("a", 1);
            saved.SaveThreadSafe("b", {});
            saved.SaveThreadSafe("c", 0.5);
            saved.SaveThreadSafe("d", true);
        }).join();
        saved.OnFrame();
        EXPECT_EQ(saved.Load("a", 0), 1);
        saved.OnFrame();
        // The second frame was spent on b, whose value is empty, so c must still be waiting.
        EXPECT_FALSE(saved.ContainsKey("c"));
        saved.OnFrame();
        EXPECT_EQ(saved.Load("c", 0.f), 0.5f);
        saved.OnFrame();
        EXPECT_TRUE(saved.Load("d", false));
        // No frame follows in this callback, so all three are still queued when the run ends.
        saved.SaveThreadSafe("e", 1);
        saved.SaveThreadSafe("f", 2);
        saved.SaveThreadSafe("g", 3);
    });
    installation.Run(
        [](SaveManager& saved) { EXPECT_EQ(saved.Load("g", 0), 3) << "quitting saves the whole queue"; });
}

// The game runs in a process of its own, saves the number of each round in both files, and reports it through a pipe.
// After a kill, the values must be at least those of the last reported round, and all of the same round.
TEST(SaveManager, AProgramKilledAtAnyMomentLosesNothing) {
    constexpr int KILLS = 300, KEYS = 150;
    TestInstallation installation;
    std::mt19937 random(11);
    const auto name = [](int i) { return "key " + std::to_string(i); };
    // least is the last round known to be saved; seenInTheMiddle counts kills that came between
    // saving a round and reporting it.
    int least = 0, seenInTheMiddle = 0;
    for (int kill = 0; kill < KILLS; ++kill) {
        int pipe[2];
        ASSERT_EQ(::pipe(pipe), 0);
        const pid_t game = fork();
        if (game == 0) {
            engine::Runtime runtime(installation.Options());
            SaveManager& saved = SaveManager::Instance();
            for (int i = 0; i < KEYS; ++i) saved.AddEncryptedKey(name(i));
            // Goes on after the round it finds, so numbers keep rising over all kills. The loop
            // ends only with the kill or a failed report.
            for (int round = saved.Load(name(0), 0) + 1;; ++round) {
                for (int i = 0; i < KEYS; ++i) saved.Save(name(i), round);
                saved.Save("plain", round);
                runtime.Frame();
                // Reports only after the frame that saves the round, so a reported number is a
                // promise. _exit keeps the child from running the test program's cleanup.
                if (write(pipe[1], &round, sizeof(round)) != sizeof(round)) _exit(1);
            }
        }
        // The parent must close its own writing end, or the reading loop below would wait forever
        // after the kill.
        close(pipe[1]);
        int round = 0;
        ASSERT_EQ(read(pipe[0], &round, sizeof(round)), ssize_t(sizeof(round))); // it plays
        // Waits up to 3 milliseconds, so the kill hits the game at varying points of a round.
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 3000));
        ASSERT_EQ(::kill(game, SIGKILL), 0);
        // Waits until the process is gone, so it no longer writes when the parent opens the same
        // folder.
        waitpid(game, nullptr, 0);
        // Starts with the round already read, then takes the reports left in the pipe until its
        // end.
        do least = std::max(least, round);
        while (read(pipe[0], &round, sizeof(round)) == ssize_t(sizeof(round)));
        close(pipe[0]);

        installation.Run([&](SaveManager& saved) {
            const int found = saved.Load(name(0), 0);
            for (int i = 0; i < KEYS; ++i) ASSERT_EQ(saved.Load(name(i), 0), found) << name(i);
            ASSERT_GE(found, least);
            // At most one round can be saved without being reported, as each report comes before
            // the next round starts.
            ASSERT_LE(found, least + 1);
            // "plain" is in the other file, which may be one round ahead or behind, so it is
            // compared only with the reported round.
            ASSERT_GE(saved.Load("plain", 0), least);
            seenInTheMiddle += found > least || saved.Load("plain", 0) > least;
            least = found;
        });
        // A failed ASSERT leaves only the callback, so the loop has to be ended here.
        if (HasFatalFailure()) return;
    }
    // Recorded without a limit, because how many kills land there depends on timing.
    RecordProperty("killed during a save", seenInTheMiddle);
}
