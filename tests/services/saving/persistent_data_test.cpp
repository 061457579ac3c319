/*
 * Checks how values are saved, found again at the next start and passed on to the cloud services.
 * Most tests play on a temporary installation, where each Run hands over a save manager and a
 * later Run finds what an earlier one saved. Two fakes stand at the ends of the path: Account
 * writes down the saves reported to the account service, and Store keeps the keys mirrored to the
 * platform's storage in a table that the test can read. Many results are checked without playing a
 * frame, so those calls have to finish their work before they return.
 */
#include "core/documents/json_file.h"
#include "core/start/core_services.h"
#include "core/texts/table_reader.h"
#include "engine/host/platform_calls.h"
#include "engine/host/preferences.h"
#include "engine/objects/errors.h"
#include "log_capture.h"
#include "services/cloud/cloud_saving.h"
#include "services/cloud/table_key.h"
#include "services/saving/android_file_storage.h"
#include "services/saving/persistent_data.h"
#include "services/saving/save_manager_initializer.h"
#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

#include <regex>

using namespace com::plumo::saving::cloud;
using engine::List;
using engine::Value;
using Plumo::SaveManager;
using PlumoStudios::JsonUtilities::JSONFile;
using PlumoStudios::JsonUtilities::Table;

TEST(PersistentData, TheUserKeepsTheId) {
    // Loads twice, because a second call must report to its handler as well, even though the data
    // is there already. Both reports have to come before LoadData returns.
    const auto id = [](SaveManager&) {
        int calls = 0;
        engine::Object owner;
        PersistentData::LoadData({&owner, [&] { ++calls; }});
        PersistentData::LoadData({&owner, [&] { ++calls; }});
        EXPECT_EQ(calls, 2);
        return PersistentData::PrivateId();
    };
    // An id may be left in several places: among the preferences, in the encrypted file or inside
    // the network's JSON. JSON without an id, or JSON that can't be parsed such as 7.7.7, must
    // lead to a new id and not to an error.
    const struct {
        const char* Key;
        const char* Value;
        bool IsSecure;
        const char* Expected; // none: a new id
    } CASES[] = {
        {"other", "", false, nullptr},
        {"PLUMO_UNIQUE_USER_ID", "kept among preferences", false, "kept among preferences"},
        {"PLUMO_UNIQUE_USER_ID", "kept in the file", true, "kept in the file"},
        {"PlumoNetwork", "{\"PlumoID\":\"kept by the network\"}", false, "kept by the network"},
        {"PlumoNetwork", "{}", false, nullptr},
        {"PlumoNetwork", "{\"PlumoID\":7.7.7}", false, nullptr},
    };
    for (const auto& test : CASES) {
        SCOPED_TRACE(test.Value);
        TestInstallation installation;
        installation.Run([&](SaveManager& saved) {
            if (test.IsSecure) saved.AddEncryptedKey(test.Key);
            saved.Save(test.Key, test.Value);
        });
        std::string first;
        LogCapture log;
        // The id is looked for in a new start, as after an update of the game. Wherever it was
        // found, its key must not be an encrypted one afterwards, not even if it began as one.
        installation.Run([&](SaveManager& saved) {
            first = id(saved);
            EXPECT_EQ(PersistentData::NewPrivateId(), !test.Expected);
            EXPECT_FALSE(saved.ContainsEncryptedKey("PLUMO_UNIQUE_USER_ID"));
        });
        if (test.Expected)
            EXPECT_EQ(first, test.Expected);
        else
            EXPECT_TRUE(std::regex_match(first, std::regex("[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}")))
                << first;
        // An id created in the start before is now an old one: it stays the same and is no longer
        // reported as new.
        installation.Run([&](SaveManager& saved) {
            EXPECT_EQ(id(saved), first);
            EXPECT_FALSE(PersistentData::NewPrivateId());
        });
        // An empty id would fail here as well, because searching for an empty text finds it at
        // position 0.
        EXPECT_EQ(log.Take().find(first), std::string::npos); // it is half of a login
    }
}

TEST(PersistentData, SavesTexts) {
    TestInstallation installation;
    installation.Run([](SaveManager& saved) {
        // Differs from the empty text expected first, so that check also proves that the handler
        // was called for a key that doesn't exist.
        std::string read = "nothing yet";
        engine::Object owner;
        const auto load = [&] {
            PersistentData::LoadString("Friend", {&owner, [&](const std::string& text) { read = text; }});
            return read;
        };
        EXPECT_EQ(load(), "");
        PersistentData::SaveString("Friend", "Tibbet");
        EXPECT_EQ(load(), "Tibbet");
        EXPECT_EQ(saved.Load("Friend", ""), "Tibbet");
        PersistentData::Remove("Friend");
        EXPECT_EQ(load(), "");
        EXPECT_FALSE(PersistentData::IsLoadInProgress());
    });
}

TEST(PhonesFolders, AreEmptyWhenThePlatformCallFails) {
    using namespace Plumo::AndroidFileStorage;
    TestInstallation installation;
    installation.Run([](SaveManager&) {
        EXPECT_EQ(PreferredFilesPath(), InternalFilesPath());
        engine::Files::Write(PreferredFilesPath() + "/note", "x");
        EXPECT_TRUE(FileExists(PreferredFilesPath() + "/note"));
        EXPECT_FALSE(FileExists(PreferredFilesPath() + "/nothing"));
        EXPECT_TRUE(IsExternalStorageWritable());
        // Without the permission the external storage counts as not writable, although no platform
        // call fails yet.
        engine::Device::Edit().GrantsPermissions = false;
        EXPECT_FALSE(IsExternalStorageWritable());

        const auto fail = [](const engine::List&) -> engine::Value {
            throw engine::PlatformError("no answer");
        };
        // From here on both platform calls throw. The functions have to turn that into an empty
        // path or a refusal and log the message, so callers need no handler of their own.
        engine::OverridePlatformCall("com.SaveManager.AndroidFileStorage", "getFilesDir", fail);
        engine::OverridePlatformCall("androidx.core.content.ContextCompat", "checkSelfPermission", fail);
        LogCapture log;
        EXPECT_EQ(PreferredFilesPath(), "");
        EXPECT_FALSE(IsPermissionGranted("android.permission.CAMERA"));
        EXPECT_NE(log.Take().find("no answer"), std::string::npos);
    });
}

// A star at the end compares the beginning of the key, one at the start compares its end, and a
// star alone takes every key. A pattern without a star matches nothing, not even the same text, so
// plain keys can't be looked up this way.
TEST(TableKey, PatternsMatchKeys) {
    const struct {
        const char *Pattern, *Key;
        bool Matches;
    } CASES[] = {{"Wish_*", "Wish_Moon", true}, {"Wish_*", "A_Wish_", false}, {"*_On", "Star_On", true},
                 {"*_On", "Star_On_2", false},  {"*", "anything", true},      {"Wish", "Wish", false}};
    for (const auto& test : CASES)
        EXPECT_EQ(TableKey::IsKeyWildcardValid(test.Pattern, test.Key), test.Matches)
            << test.Pattern << " " << test.Key;
    const TableKey table{"Family",
                         {{.KeyName = "star", .Value = "1", .IsEncrypted = true},
                          {.KeyName = "name", .Type = TableKey::eType::STRING, .Value = "Mirra"}}};
    // The value of an encrypted key appears as "...", here instead of "1", while the plain name
    // stays readable. A key with no type given counts as "INT".
    EXPECT_EQ(table.ToText(), R"("Table": "Family", "Keys": , "star", "INT", "...", "IsEncrypted": "True", )"
                              R"("name", "STRING", "Mirra", "IsEncrypted": "False")");
    // A broken document gives an empty result and throws nothing.
    EXPECT_FALSE(TableKey::FromJson("{\"TableName\": 1.2.3}"));
}

TEST(CloudSaving, HandlersOfTheFirstReadAreCalledOnce) {
    TestInstallation installation;
    int calls = 0;
    engine::Object owner;
    installation.Run([&](SaveManager& saved) {
        const engine::Callback<> count(&owner, [&] { ++calls; });
        CloudSaving::ReadComplete.Add(count);
        EXPECT_EQ(calls, 0);
        // Saved before the event is raised, because a handler added later is called at once when
        // the read has already occurred. The handler added earlier is called for the first event
        // only, which makes 1 call and then 2.
        saved.Save(CloudSaving::READ_HAS_OCCURRED_SAVE_KEY, true);
        CloudSaving::ReadComplete();
        CloudSaving::ReadComplete();
        EXPECT_EQ(calls, 1);
        CloudSaving::ReadComplete.Add(count);
        EXPECT_EQ(calls, 2);
    });
}

// Notes each save as one word: the key, a letter for the overload that was called, and the value.
// Texts of encrypted keys get a "!"; the numeric overloads ignore that flag.
class Account final : public engine::Object, public ICloudSaving {
public:
    void Save(const std::string& key, int32_t value, bool) override {
        Saved += key + "=i" + std::to_string(value) + " ";
    }
    void Save(const std::string& key, float value, bool) override {
        Saved += key + "=f" + std::to_string(int(value)) + " ";
    }
    void Save(const std::string& key, const std::string& value, bool isSecure) override {
        Saved += key + "=t" + value + (isSecure ? "! " : " ");
    }
    void ValidateUser(engine::Callback<bool>) override {}
    std::string Saved;
};

TEST(CloudSaving, TheServiceIsNotifiedOfEverySave) {
    TestInstallation installation;
    installation.Run([&](SaveManager& saved) {
        Account account;
        Plumo::CoreServices::Set<ICloudSaving>(&account);
        // c must be registered before it is saved, or its text would be reported as not secure.
        // The bool of a arrives through the integer overload as 1.
        saved.AddEncryptedKey("c");
        saved.Save("a", true);
        saved.Save("b", 2.f);
        saved.Save("c", "three");
        EXPECT_EQ(account.Saved, "a=i1 b=f2 c=tthree! ");
    });
}

TEST(SaveManagerInitializer, StartsTheSaveManager) {
    TestInstallation installation;
    // Starts the runtime directly, because Run would hand over a save manager that already exists,
    // and here the module has to create it.
    engine::Runtime runtime(installation.Options());
    const auto module = engine::Asset::Create<Plumo::SaveManagerInitializer>();
    EXPECT_FALSE(module->IsInitialized());
    module->Initialize();
    EXPECT_TRUE(module->IsInitialized());
    EXPECT_FALSE(SaveManager::IsInstanceNull());
}

// A fake cloud storage of the platform; Android has none.
class Store final : public Plumo::ICloudStorageService {
public:
    explicit Store(Table& values)
        : m_Values(values) {}
    void Init() override {
        // Opening the storage a second time fails the test.
        EXPECT_FALSE(m_IsOpen) << "once";
        m_IsOpen = true;
    }
    bool IsCloudAvailable() const override { return m_IsOpen; }
    bool Sync() override { return m_IsOpen; }
    bool ContainsKey(std::string_view key) const override { return m_Values.Contains(key); }
    void Save(std::string_view key, const Value& value) override { m_Values.Set(key, value); }
    // The fallback is ignored. as_const selects the reading operator[], since the reference itself
    // leads to a table that may be changed even in a const method.
    Value Load(std::string_view key, const Value&) const override { return std::as_const(m_Values)[key]; }
    void ClearCloudAccount() override { m_Values.Clear(); }

private:
    Table& m_Values;
    bool m_IsOpen = false;
};

TEST(CloudStorage, IsOpenedByTheNextLoad) {
    TestInstallation installation;
    engine::Runtime runtime(installation.Options());
    Table values{{"far", 7}};
    SaveManager saved; // nothing is loaded yet
    // Handing the storage over doesn't open it; that is left to Load.
    saved.SetCloudStorage(std::make_unique<Store>(values));
    EXPECT_FALSE(saved.iCloudEnabled());
    saved.Load();
    EXPECT_TRUE(saved.iCloudEnabled());
}

TEST(CloudStorage, MirrorsItsKeys) {
    TestInstallation installation;
    Table values{{"far", 7}};
    installation.Run([&](SaveManager& saved) {
        // near is saved while there is nothing to mirror it to. Adding the key again once the
        // store exists doesn't send the old value either, so near is still missing from the table
        // compared below.
        saved.AddCloudKey("near", false); // there is no store yet
        saved.Save("near", 1);
        saved.SetCloudStorage(std::make_unique<Store>(values));
        for (const char* key : {"near", "far", "text"}) saved.AddCloudKey(key, false);
        // The value exists only in the store. Loading it also copies it to the preferences, where
        // it can be found without the store.
        EXPECT_EQ(saved.Load("far", 0), 7);
        EXPECT_EQ(engine::Preferences::GetInt("far"), 7);
        saved.Save("text", "x");
        EXPECT_EQ(values, (Table{{"far", 7}, {"text", "x"}}));

        auto& flow = engine::SceneObject::Create("FlowManager").AddComponent<Plumo::Subject>();
        saved.RegisterCloudSync();
        saved.SetAllowPushCloudValues(true);
        // Called by hand because no frame is played between here and the notifications.
        saved.Owner().FindComponent<Plumo::CloudSyncListener>()->OnStart(); // as the next frame does
        flow.NotifyObservers("something else");
        EXPECT_FALSE(values.Contains("near"));
        // Only this message, sent on leaving the play menu, pushes the values that the store
        // lacks; the other one before it left near out.
        flow.NotifyObservers(Table{{"FROM", "PLAY_MENU"}});
        EXPECT_EQ(values, (Table{{"far", 7}, {"text", "x"}, {"near", 1}}));
    });
}
