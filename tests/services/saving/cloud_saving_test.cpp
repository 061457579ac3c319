// Cloud saving over real connections to a fake account service.
#include "log_capture.h"
#include "services/cloud/cloud_saving.h"

#include "core/start/core_services.h"
#include "engine/objects/clock.h"
#include "game_program.h"
#include "platform/desktop_platform.h"
#include "servers/account_server.h"
#include "servers/document_server.h"
#include "services/cloud/cloud_initializer.h"
#include "services/cloud/cloud_request.h"
#include "services/data_server.h"
#include "services/saving/persistent_data.h"
#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

using namespace com::plumo::saving::cloud;
using eFault = AccountServer::eFault;
using Plumo::SaveManager;

namespace {

// A device with the game on it, started as often as a test needs.
class Device {
public:
    // The first start only prepares the saves: it switches cloud saving on and, if an `id` is
    // given, makes the device a member of that account. Without one, an account appears at the
    // service during a later Run. `accounts` is kept by reference and has to outlive the device.
    explicit Device(AccountServer& accounts, std::string id = {})
        : m_Accounts(accounts) {
        // Of the keys in the table, only `name` lacks "CancelRead": false, so saving it before the
        // first read cancels that read. `Toy_*` names no single key: Toy_Bear is mirrored because
        // it matches the pattern.
        m_Installation.AddContent("resources/CloudSaving/CloudSaveKeys.json", R"({
            "type": "CloudKeys", "m_TableKeys": [{ "TableName": "RuziRerid", "SaveKeys": [
                { "KeyName": "star1", "IsEncrypted": true, "CancelRead": false },
                { "KeyName": "star2", "IsEncrypted": true, "CancelRead": false },
                { "KeyName": "star3", "IsEncrypted": true, "CancelRead": false },
                { "KeyName": "volume", "Type": "FLOAT", "CancelRead": false },
                { "KeyName": "name", "Type": "STRING" },
                { "KeyName": "MusicEnabled", "Type": "INT", "CancelRead": false },
                { "KeyName": "Toy_*", "IsWildcard": true, "CancelRead": false } ] }],
            "m_ICloudKeys": [{ "m_KeyName": "moon", "m_IsEncrypted": true }] })");
        m_Installation.Run([&](SaveManager& saved) {
            saved.Save(CloudSaving::CLOUD_SAVING_ACTIVE_SAVE_KEY, true);
            if (!id.empty()) saved.Save(PersistentData::PUBLIC_SAVE_KEY, id);
        });
    }

    // `before` is played until the configuration has come, `play` after it.
    void Run(const std::function<void(SaveManager&)>& before, const std::function<void(SaveManager&)>& play) {
        // Each call is a complete start of the game on the same installation: the runtime and the
        // module are new, while the saves of earlier calls are still there.
        engine::Runtime runtime(m_Installation.Options());
        m_Runtime = &runtime;
        // The id is changed once the runtime exists and before the save manager is asked for, so
        // that the saves are loaded under the new phone's id.
        if (!HardwareId.empty()) engine::Device::Edit().Id = HardwareId;
        SaveManager& saved = SaveManager::Instance();
        for (const char* star : {"star1", "star2", "star3"}) saved.AddEncryptedKey(star);
        DataServer documents;
        const auto module = engine::Asset::Create<CloudInitializer>();
        module->Initialize();
        runtime.Frame(); // the phone reports that the internet is reachable
        // The documents start only afterwards, so on a first start the module doesn't know the
        // service's address yet. What is saved here is a change made before the first login and
        // read.
        before(saved);
        runtime.Frame();
        documents.Start();
        documents.Answer("CloudSaving",
                         R"({"Enabled": true, "DistributeNewIDs": true, "BatchTime": 20, "Url": ")" +
                             m_Accounts.Url() + "\"}");
        // Speeds up game time, so that several batch times fit into a few hundred frames.
        engine::Clock::SetScale(20);
        play(saved);
        // Follows the last action of `play` with one more frame while the module and the document
        // server still exist, which matters when `play` ends with a Save.
        runtime.Frame();
    }
    void Run(const std::function<void(SaveManager&)>& play) {
        Run([](SaveManager&) {}, play);
    }
    // Plays up to 600 frames and stops as soon as the condition holds; if it holds at the start,
    // no frame is played. The condition is asked once more for the result, so it must have no side
    // effects.
    template <class Condition> bool Await(Condition condition) {
        for (int frame = 0; frame < 600 && !condition(); ++frame) m_Runtime->Frame();
        return condition();
    }
    void Frames(int count) { m_Runtime->Frames(count); }

    // While this is empty, the runtime's own device id stays in place. Setting it between two Runs
    // moves the installation to another phone.
    std::string HardwareId;

private:
    AccountServer& m_Accounts;
    TestInstallation m_Installation;
    // Points to a local variable of Run, so Await and Frames may be called only from the functions
    // given to Run.
    engine::Runtime* m_Runtime = nullptr;
};

// Fills the account "family" of the fake service and returns its id. Values are texts beside a
// type name, such as "0.25" with "FLOAT", and the tests compare them as texts too.
std::string FamilyWith(AccountServer& accounts, std::initializer_list<std::array<const char*, 3>> values) {
    for (const auto& [key, type, value] : values) accounts.SetValue("family", key, type, value);
    return "family";
}

} // namespace

TEST(CloudSavingTest, ASecondDeviceContinuesWithTheFirstOnesValues) {
    AccountServer accounts;
    LogCapture log;
    std::string id, privateId;
    {
        Device first(accounts);
        first.Run([](SaveManager& saved) { saved.Save("star1", 1); },
                  [&](SaveManager& saved) {
                      // A failed ASSERT leaves only this lambda, not the test: the second device
                      // would then start with an empty `id`, and further failures below would
                      // follow from this one.
                      ASSERT_TRUE(first.Await([&] { return !accounts.Ids().empty(); }));
                      id = accounts.Ids()[0];
                      saved.Save("name", "Mirra é 😀");
                      saved.Save("Toy_Bear", 3);
                      // Toy_Bear is saved last. Once it has arrived, star1, which was saved before
                      // the configuration came, must have arrived too.
                      EXPECT_TRUE(first.Await([&] { return accounts.Value(id, "Toy_Bear") == "3"; }));
                      EXPECT_EQ(accounts.Value(id, "star1"), "1");
                      EXPECT_EQ(accounts.Value(id, "star2"), "") << "never saved, so never sent";
                      privateId = PersistentData::PrivateId();
                  });
    }
    Device second(accounts, id);
    second.Run([&](SaveManager& saved) {
        int calls = 0;
        engine::Object owner;
        // The values are compared only after this event, because until then Load could simply
        // return its fallbacks, 0 and "".
        CloudSaving::ReadComplete.Add({&owner, [&] { ++calls; }});
        EXPECT_TRUE(second.Await([&] { return calls == 1; }));
        EXPECT_EQ(saved.Load("star1", 0), 1);
        EXPECT_EQ(saved.Load("name", ""), "Mirra é 😀");
        EXPECT_EQ(saved.Load("Toy_Bear", 0), 3);
    });
    // The first read was completed in the previous start and must not be repeated, so only two
    // operations may be added to this number.
    const size_t operations = accounts.Operations().size();
    second.Run([&](SaveManager& saved) { // what matched a pattern is known at the next start
        saved.Save("Toy_Bear", 4);
        EXPECT_TRUE(second.Await([&] { return accounts.Value(id, "Toy_Bear") == "4"; }));
    });
    EXPECT_EQ(accounts.Operations().size(), operations + 2) << "login and update";
    const std::string lines = log.Take();
    // The account's id and the private id belong to the login, so neither may appear in the log.
    for (const std::string& secret : {id, privateId})
        EXPECT_EQ(lines.find(secret), std::string::npos) << lines;
    EXPECT_EQ(lines.find("exception"), std::string::npos) << lines;
}

// Each key stands for one way to settle a difference. With the device's value first, star1 is 1
// against 0 and star2, saved just before the read, is 1 against 0: both stay 1 and are sent. star3
// is missing against 1 and is taken over. volume is 0.5 against 0.25 and wins because it was
// changed in this start. MusicEnabled is 1 against 0 but comes from the older release, so the
// service's 0 wins.
TEST(CloudSavingTest, LocalProgressIsNotOverwritten) {
    AccountServer accounts;
    const std::string id = FamilyWith(accounts, {{"star1", "INT", "0"},
                                                 {"star2", "INT", "0"},
                                                 {"star3", "INT", "1"},
                                                 {"volume", "FLOAT", "0.25"},
                                                 {"MusicEnabled", "INT", "0"},
                                                 {"FirstLaunch", "INT", "1"}});
    Device device(accounts, id);
    { // saved by an older release without cloud saving
        engine::Runtime runtime;
        SaveManager::Instance().AddEncryptedKey("star1");
        SaveManager::Instance().Save("star1", 1);
        SaveManager::Instance().Save("name", "Tobik");
        SaveManager::Instance().Save("MusicEnabled", 1);
        runtime.Frame();
    }
    device.Run(
        [](SaveManager& saved) {
            saved.Save("star2", 1);
            saved.Save("volume", 0.5f);
        },
        [&](SaveManager& saved) {
            EXPECT_TRUE(device.Await([&] { return accounts.Value(id, "volume") == "0.5"; }));
            for (const char* star : {"star1", "star2", "star3"}) {
                EXPECT_EQ(saved.Load(star, 0), 1) << star;
                EXPECT_EQ(accounts.Value(id, star), "1") << star;
            }
            EXPECT_EQ(accounts.Value(id, "name"), "Tobik") << "the service didn't know it";
            EXPECT_EQ(saved.Load("MusicEnabled", 1), 0) << "switched off on the family's other device";
            // The fallback is true and the service has 1, so false shows that the device's own
            // value was left alone.
            EXPECT_FALSE(saved.Load("FirstLaunch", true)) << "not one of the mirrored keys";
        });
}

// The phone's own backup brings all files to the next phone, where the save file isn't trusted.
TEST(CloudSavingTest, StarsAreRestoredWhenTheSaveFileIsLost) {
    AccountServer accounts;
    const std::string id = FamilyWith(accounts, {{"star1", "INT", "1"}, {"star2", "INT", "1"}});
    Device device(accounts, id);
    device.Run([&](SaveManager& saved) {
        ASSERT_TRUE(device.Await([] { return CloudSaving::IsReadComplete(); }));
        saved.Save("star2", 1);
        // Saving star2 again brings the service nothing new, so the single fault is left for the
        // update with star3.
        accounts.InjectFault(eFault::BUSY, 1);
        saved.Save("star3", 1); // never arrives
        device.Frames(100);
    });
    // The files stay but the device id changes, so the stars in the save file are lost and the
    // read has to happen again, although it was completed before. star3 isn't asked about below,
    // as the service never received it.
    device.HardwareId = "the next phone";
    const LogCapture silent;
    device.Run([&](SaveManager& saved) {
        ASSERT_TRUE(device.Await([] { return CloudSaving::IsReadComplete(); }));
        device.Frames(100);
        // Checks both directions: the stars come back to the device, and their absence from its
        // save file doesn't reach the service as a zero.
        for (const char* star : {"star1", "star2"}) {
            EXPECT_EQ(saved.Load(star, 0), 1) << star;
            EXPECT_EQ(accounts.Value(id, star), "1") << star;
        }
    });
}

// After some faults an update is repeated in the same start, after others the changes wait for the
// next one. Either way the service must have the last value of every key in the end, without being
// flooded with requests.
TEST(CloudSavingTest, TheServiceEndsUpWithTheLatestValues) {
    const struct {
        eFault Fault;
        bool IsTriedAgain; // in the same run
    } CASES[] = {{eFault::TRUNCATED, true}, {eFault::DROPS_CONNECTION, true},
                 {eFault::ENDLESS, true},   {eFault::NOT_FOUND, true},
                 {eFault::TOO_LARGE, true}, {eFault::NO_JSON, false},
                 {eFault::EMPTY, false},    {eFault::BUSY, false}};
    for (const auto& test : CASES) {
        SCOPED_TRACE(int(test.Fault));
        AccountServer accounts;
        const std::string id = FamilyWith(accounts, {{"star1", "INT", "0"}});
        Device device(accounts, id);
        device.Run([&](SaveManager& saved) {
            ASSERT_TRUE(device.Await([] { return CloudSaving::IsReadComplete(); }));
            // Two requests fail, so where an update is tried again, the first repetition can fail
            // as well.
            accounts.InjectFault(test.Fault, 2);
            const size_t before = accounts.Operations().size();
            const auto updates = [&] { return accounts.Operations().size() - before; };
            saved.Save("star1", 1);
            // Together with star1 these are five changes, enough for an update to be sent.
            for (int i = 1; i < 5; ++i) saved.Save("Toy_" + std::to_string(i), i); // a full batch
            EXPECT_TRUE(device.Await([&] { return updates() == 1; }));
            // The request under way carries Toy_1 as 1, so neither its end nor its repetition may
            // count the 7 as sent. star1 gets the value it already has, which must not make the
            // module forget that the service still lacks it.
            saved.Save("Toy_1", 7); // while that request is in flight, or has just failed
            saved.Save("star1", 1);
            device.Frames(400); // six more batches, in game time
            if (test.IsTriedAgain) {
                EXPECT_EQ(accounts.Value(id, "Toy_1"), "7");
                EXPECT_EQ(accounts.Value(id, "star1"), "1");
            }
            // Counts failed requests too, so repetitions have to be spaced out even though time
            // for six more batches has passed.
            EXPECT_LE(updates(), 4u);
        });
        // Nothing is saved in this start, so what the service lacks must come from what the device
        // has kept. Toy_4 was saved only once, in the first batch, so its arrival shows that a
        // failed batch isn't lost.
        device.Run([&](SaveManager&) {
            EXPECT_TRUE(device.Await([&] {
                return accounts.Value(id, "star1") == "1" && accounts.Value(id, "Toy_1") == "7" &&
                       accounts.Value(id, "Toy_4") == "4";
            }));
        });
    }
}

TEST(CloudSavingTest, RequestsStopAfterRepeatedErrors) {
    AccountServer accounts;
    const std::string id = FamilyWith(accounts, {{"star1", "INT", "0"}});
    Device device(accounts, id);
    device.Run([&](SaveManager& saved) {
        ASSERT_TRUE(device.Await([] { return CloudSaving::IsReadComplete(); }));
        // Without a number the fault stays for all later requests, so no repetition can succeed.
        accounts.InjectFault(eFault::NOT_FOUND);
        saved.Save("star1", 1);
        device.Frames(2000); // more than half an hour of game time
        // The first 2 are the login and the read, answered before the fault began; the 13 are
        // failed attempts to send star1. An exact number holds only because the module gives up
        // before the 2000 frames are over.
        EXPECT_EQ(accounts.Operations().size(), 2u + 13u);
    });
}

TEST(CloudSavingTest, InvalidResponsesAreIgnored) {
    for (const eFault fault : {eFault::NO_VALUES, eFault::WRONG_TYPE, eFault::NO_JSON, eFault::TRUNCATED,
                               eFault::BUSY, eFault::ENDLESS}) {
        SCOPED_TRACE(int(fault));
        AccountServer accounts;
        const std::string id = FamilyWith(accounts, {{"star1", "INT", "1"}, {"name", "STRING", "Tobik"}});
        Device device(accounts, id);
        // Set before the first start, so the fault meets the login as well. No broken answer may
        // change a local value or cost the device its id.
        accounts.InjectFault(fault);
        device.Run([&](SaveManager& saved) {
            device.Frames(50);
            EXPECT_EQ(saved.Load("star1", 0), 0);
            // The fallback "none" tells a name that was never saved from one saved as an empty
            // text.
            EXPECT_EQ(saved.Load("name", "none"), "none");
            EXPECT_EQ(PersistentData::PublicId(), id);
        });
        if (fault == eFault::NO_VALUES || fault == eFault::WRONG_TYPE) continue; // the read is complete
        accounts.InjectFault(eFault::NONE);
        device.Run([&](SaveManager& saved) {
            EXPECT_TRUE(device.Await([&] { return saved.Load("star1", 0) == 1; }))
                << "the next run reads them";
        });
    }
}

// What is repeated for a read differs from what is repeated for an update: after TOO_LARGE an
// update is sent again in the same start, while the first read waits for the next one.
TEST(CloudSavingTest, AFailedFirstReadIsRepeated) {
    const struct {
        eFault Fault;
        bool IsTriedAgain; // in the same run
    } CASES[] = {{eFault::TRUNCATED, true},
                 {eFault::NOT_FOUND, true},
                 {eFault::TOO_LARGE, false},
                 {eFault::BUSY, false}};
    for (const auto& test : CASES) {
        SCOPED_TRACE(int(test.Fault));
        AccountServer accounts;
        const std::string id = FamilyWith(accounts, {{"star1", "INT", "1"}});
        Device device(accounts, id);
        // The first number is how many requests fail, the second how many are answered normally
        // before that. With 1 and 1 the login succeeds and the read fails.
        accounts.InjectFault(test.Fault, 1, 1); // the login is answered
        const LogCapture silent;
        device.Run([&](SaveManager& saved) {
            // Where no repetition is expected, Await plays all of its 600 frames, so a late one
            // would be noticed too.
            EXPECT_EQ(device.Await([&] { return saved.Load("star1", 0) == 1; }), test.IsTriedAgain);
        });
        device.Run([&](SaveManager& saved) {
            EXPECT_TRUE(device.Await([&] { return saved.Load("star1", 0) == 1; }));
        });
    }
}

TEST(CloudSavingTest, AReadContinuesWhenTheConnectionReturns) {
    AccountServer accounts;
    const std::string id = FamilyWith(accounts, {{"star1", "INT", "1"}});
    Device device(accounts, id);
    accounts.InjectFault(eFault::DROPS_CONNECTION, 1, 1);
    device.Run([&](SaveManager& saved) {
        // The two operations are the login and the read that was dropped. The fault is used up by
        // then, so during the next 300 frames only the missing connection holds the repetition
        // back.
        EXPECT_TRUE(device.Await([&] { return accounts.Operations().size() == 2; }));
        Plumo::SetReachability(engine::eReachability::NONE);
        device.Frames(300);
        EXPECT_EQ(saved.Load("star1", 0), 0);
        Plumo::SetReachability(engine::eReachability::LAN);
        EXPECT_TRUE(device.Await([&] { return saved.Load("star1", 0) == 1; }));
    });
}

TEST(CloudSavingTest, EqualValuesAreNotSent) {
    AccountServer accounts;
    const std::string id = FamilyWith(accounts, {{"star1", "INT", "1"}, {"volume", "FLOAT", "0.25"}});
    Device device(accounts, id);
    device.Run([](SaveManager& saved) { saved.Save("star1", 1); },
               [&](SaveManager& saved) {
                   ASSERT_TRUE(device.Await([] { return CloudSaving::IsReadComplete(); }));
                   device.Frames(200);
                   EXPECT_EQ(saved.Load("volume", 1.0f), 0.25f);
                   // star1 was saved before the read but equals the service's 1, and volume came
                   // from the service and must not be sent back as a change. An update for either
                   // would be a third operation.
                   EXPECT_EQ(accounts.Operations(), (std::vector<std::string>{"validate", "read"}));
                   bool isKnown = false;
                   engine::Object owner;
                   // No frame is played before the check, so the result of the login has to be
                   // passed on within this call.
                   Plumo::CoreServices::Get<ICloudSaving>()->ValidateUser(
                       {&owner, [&](bool known) { isKnown = known; }});
                   EXPECT_TRUE(isKnown) << "at once";
               });
}

// A grown-up tries the switch of the music.
TEST(CloudSavingTest, AValueThatChangesBackIsNotForgotten) {
    AccountServer accounts;
    const std::string id = FamilyWith(accounts, {{"MusicEnabled", "INT", "1"}});
    Device device(accounts, id);
    const auto arrives = [&](const char* value) {
        return device.Await([&] { return accounts.Value(id, "MusicEnabled") == value; });
    };
    device.Run(
        [](SaveManager& saved) {
            // Ends at 0 while the service has 1. The 1 in between equals the service's value and
            // must not cancel the change that follows.
            for (const int isOn : {0, 1, 0}) saved.Save("MusicEnabled", isOn);
        },
        [&](SaveManager& saved) {
            EXPECT_TRUE(arrives("0")) << "changed before the first read";
            EXPECT_EQ(saved.Load("MusicEnabled", 1), 0);
            accounts.InjectFault(eFault::BUSY, 1);
            saved.Save("MusicEnabled", 1);
            // The flag shows that the update was refused and that the next start has to send the
            // local values. Only then do the further changes begin, so they can't slip into the
            // failed request.
            ASSERT_TRUE(
                device.Await([&] { return saved.Load(CloudSaving::SEND_LOCAL_DATA_ON_LAUNCH_KEY, false); }));
            // The service still has 0, because the 1 was refused. Going to 0 and back to 1 must
            // not pass for no change at all: the next start has to deliver the 1 without another
            // Save.
            for (const int isOn : {0, 1}) saved.Save("MusicEnabled", isOn);
        });
    device.Run([&](SaveManager&) { EXPECT_TRUE(arrives("1")) << "changed after a failed update"; });
}

TEST(CloudSavingTest, AfterAServerErrorTheReadKeepsLocalValues) {
    AccountServer accounts;
    const std::string id = FamilyWith(accounts, {{"Toy_Bear", "INT", "1"}, {"volume", "FLOAT", "0.25"}});
    Device device(accounts, id);
    { // saved by an older release without cloud saving
        engine::Runtime runtime;
        SaveManager::Instance().Save("Toy_Bear", 2);
        SaveManager::Instance().Save("volume", 0.5f);
        runtime.Frame();
    }
    // Meets the login, so the flag is set before the device has seen any value of the service.
    accounts.InjectFault(eFault::BUSY, 1);
    device.Run([&](SaveManager& saved) {
        EXPECT_TRUE(
            device.Await([&] { return saved.Load(CloudSaving::SEND_LOCAL_DATA_ON_LAUNCH_KEY, false); }));
    });
    // Now the local values win, 0.5 over 0.25 and 2 over 1, although an older release saved them.
    // Without the error before it, a read can prefer the service's value, as it does for
    // MusicEnabled in LocalProgressIsNotOverwritten.
    device.Run([&](SaveManager& saved) {
        EXPECT_TRUE(device.Await([&] { return accounts.Value(id, "volume") == "0.5"; }));
        EXPECT_EQ(accounts.Value(id, "Toy_Bear"), "2") << "known only by its pattern";
        EXPECT_EQ(saved.Load("Toy_Bear", 0), 2);
    });
}

TEST(CloudSavingTest, ARefusedLoginIsReportedAndNotRepeated) {
    AccountServer accounts;
    accounts.InjectFault(eFault::EMPTY);
    Device device(accounts);
    device.Run([&](SaveManager& saved) {
        std::string result;
        engine::Object owner;
        const auto ask = [&] {
            Plumo::CoreServices::Get<ICloudSaving>()->ValidateUser(
                {&owner, [&](bool isKnown) { result += isKnown ? "known " : "unknown "; }});
        };
        ask();
        EXPECT_TRUE(device.Await([&] { return !result.empty(); }));
        // Neither a new change nor the time after it may start another login. The single operation
        // counted below is the first one.
        saved.Save("star1", 1);
        device.Frames(200);
        // The second answer has to come within the call, as no frame is played before the
        // comparison.
        ask();
        EXPECT_EQ(result, "unknown unknown ");
        EXPECT_EQ(accounts.Operations().size(), 1u);
    });
}

TEST(CloudSavingTest, OfflineNoRequestIsSentUntilTheConnectionReturns) {
    AccountServer accounts;
    const std::string id = FamilyWith(accounts, {{"star1", "INT", "1"}});
    Device device(accounts, id);
    // Run has already played a frame with the internet reachable. The connection goes away here,
    // before the service's address is known.
    device.Run([](SaveManager&) { Plumo::SetReachability(engine::eReachability::NONE); },
               [&](SaveManager& saved) {
                   device.Frames(200);
                   EXPECT_TRUE(accounts.Operations().empty());
                   Plumo::SetReachability(engine::eReachability::LAN);
                   EXPECT_TRUE(device.Await([&] { return saved.Load("star1", 0) == 1; }));
                   // Run registers only the three stars as encrypted. moon can be encrypted only
                   // because the module took it from "m_ICloudKeys" in its key document.
                   saved.Save("moon", 1);
                   EXPECT_TRUE(saved.ContainsEncryptedKey("moon"))
                       << "a key of the platform's own cloud storage";

                   Plumo::SetReachability(engine::eReachability::NONE);
                   // Saved offline, so it has to wait on the device. The service returns an empty
                   // text for a key it doesn't have.
                   saved.Save("star2", 1);
                   device.Frames(200);
                   EXPECT_EQ(accounts.Value(id, "star2"), "");
                   Plumo::SetReachability(engine::eReachability::LAN);
                   EXPECT_TRUE(device.Await([&] { return accounts.Value(id, "star2") == "1"; }));
               });
}

TEST(CloudSavingTest, WithoutItsKeysTheModuleFails) {
    // Unlike a Device, this installation gets no CloudSaveKeys.json.
    TestInstallation installation;
    installation.Run([](SaveManager&) {
        DataServer documents;
        const auto module = engine::Asset::Create<CloudInitializer>();
        bool hasFailed = false;
        engine::Object owner;
        // Added before Initialize, because the failure is reported during that call.
        module->Failed.Add({&owner, [&](Plumo::ScriptableInitializer&) { hasFailed = true; }});
        const LogCapture silent;
        module->Initialize();
        EXPECT_TRUE(hasFailed);
        EXPECT_FALSE(module->IsInitialized());
    });
}

TEST(CloudSavingTest, AChangeThatCancelsTheReadOverwritesTheServicesValue) {
    for (const eFault fault : {eFault::NONE, eFault::BUSY}) {
        SCOPED_TRACE(int(fault));
        AccountServer accounts;
        const std::string id = FamilyWith(accounts, {{"name", "STRING", "Tobik"}, {"star1", "INT", "1"}});
        Device device(accounts, id);
        accounts.InjectFault(fault, 1, 1); // fails for the request after the login
        const LogCapture silent;
        // name may cancel the read, so "Mirra" replaces the service's "Tobik" instead of being
        // replaced by it.
        device.Run([](SaveManager& saved) { saved.Save("name", "Mirra"); },
                   [&](SaveManager&) {
                       EXPECT_TRUE(device.Await([&] { return accounts.Value(id, "name") == "Mirra"; }));
                       // Leaves time for a mistaken update. The device has no star1, and sending
                       // its own values must not clear the service's 1.
                       device.Frames(100);
                       EXPECT_EQ(accounts.Value(id, "star1"), "1") << "the device never had it";
                   });
    }
}

TEST(CloudRequestTest, ReportsWhetherAnIdExists) {
    AccountServer accounts;
    FamilyWith(accounts, {{"star1", "INT", "1"}});
    engine::Runtime runtime;
    engine::Object owner;
    std::string result;
    for (const char* id : {"family", "a stranger", ""}) {
        result.clear();
        CloudRequest::DoesIdExist(accounts.Url(), id, "PlumoAccountIDs", false,
                                  {&owner, [&](bool exists) { result = exists ? "yes" : "no"; }},
                                  {&owner, [&](const CloudRequestError&) { result = "error"; }});
        for (int frame = 0; frame < 300 && result.empty(); ++frame) runtime.Frame();
        // The first character selects the expectation: 'f' is the known family, any other
        // character the stranger, and the terminating zero the empty id, which is an error rather
        // than a "no".
        EXPECT_EQ(result, *id == 'f' ? "yes" : *id ? "no" : "error") << id;
    }
    // The empty braces take the place of the callback for the result. The error has to be reported
    // during the call, since no frame follows; until then `result` still holds "error" from the
    // loop.
    CloudRequest::DoesIdExist(accounts.Url(), "family", "PlumoAccountIDs", {},
                              {&owner, [&](const CloudRequestError& error) { result = error.ErrorMessage; }});
    EXPECT_TRUE(result.ends_with("You must listen for a response from the server."))
        << "no callback for the result";
}

namespace {

// The real program with its own content. Served documents switch cloud saving on.
class CloudSavingGame : public testing::Test {
protected:
    // The program gets its settings from served documents, but the address of the fake account
    // service comes from the profile.
    CloudSavingGame() {
        m_Documents.Write("CloudSaving.json",
                          R"({"Enabled": true, "DistributeNewIDs": true, "BatchTime": 5})");
        m_Documents.Write("SaveManager.json",
                          R"({"SaveManagerOverrides": {"com.plumo.saving.cloud.CloudSavingActive": true}})");
        m_Files.Write("profile.json", m_Server.Profile({{"CloudSettings.m_Url", m_Accounts.Url()}}));
    }
    // The device's name is its data folder, so playing the same name again continues with its
    // saves. The ids are fetched after the run, which includes an account created during it.
    void Play(const std::string& device, const std::string& script) {
        m_Files.Write("script.txt", script);
        const GameRun run =
            RunGame("--data " + m_Files.Folder() + "/" + device + " --profile " + m_Files.Folder() +
                    "/profile.json --rehearse " + m_Files.Folder() + "/script.txt");
        EXPECT_EQ(run.ExitCode, 0) << run.Output;
        for (const std::string& id : m_Accounts.Ids())
            EXPECT_EQ(run.Output.find(id), std::string::npos) << run.Output;
    }
    // Asks the first account only and throws if there is none yet. A star that was never sent
    // gives an empty text.
    std::string Star(int number) {
        return m_Accounts.Value(m_Accounts.Ids().at(0), "Main_Menu_Star_" + std::to_string(number) + "_On");
    }

    AccountServer m_Accounts;
    TemporaryContent m_Documents, m_Files;
    // Must stay below m_Documents: members are initialized in the order of their declaration, and
    // this one needs that folder.
    DocumentServer m_Server{m_Documents.Folder()};
};

} // namespace

TEST_F(CloudSavingGame, AFamilyPlaysOnTwoDevicesDespiteServerErrors) {
    std::atomic<bool> isPlaying = true;
    std::thread trouble([&] {
        for (int i = 0; isPlaying; ++i) {
            // Runs through the fault numbers 0 to 10 again and again, each for one request, while
            // the game plays in the main thread.
            m_Accounts.InjectFault(eFault(i % 11), 1);
            std::this_thread::sleep_for(std::chrono::milliseconds(40));
        }
    });
    Play("first", "seed 7\nview LANDING_PAGE 30\nevening\nwait 40\nrestart\nevening\nwait 40\n");
    isPlaying = false;
    // The thread has to end before the fault is cleared, or it could set another one afterwards.
    trouble.join();
    m_Accounts.InjectFault(eFault::NONE);
    Play("first", "view LANDING_PAGE 30\nwait 40\nexpect saved Main_Menu_Star_2_On true\n");
    // The three texts are joined, and a star that was never sent adds nothing. "11" therefore
    // means that two stars are on and the third is unknown to the service, whichever it is.
    EXPECT_EQ(Star(1) + Star(2) + Star(3), "11");

    // The next device begins with the family's id.
    m_Files.Write("second/preferences", "text\tCloudSaveId\t" + m_Accounts.Ids().at(0) + "\n");
    // The star expected before this device's first evening can come only from the service. Its own
    // evening then adds the last one, which turns "11" into "111".
    Play("second", "seed 8\nview LANDING_PAGE 30\nexpect saved Main_Menu_Star_2_On true\nevening\nwait 40\n");
    EXPECT_EQ(Star(1) + Star(2) + Star(3), "111");
}
