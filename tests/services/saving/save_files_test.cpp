/*
 * Checks how save files and encrypted preferences are stored, by comparing the stored text with an
 * expected one and by reading values back. Each body runs inside TestInstallation::Run and ignores
 * the manager it gets, since it works on the file classes or the preferences directly. Save(key,
 * value) sets one value and Save() without arguments writes the file; Load() reads it and
 * Load(key, fallback) gets one value. Most file tests therefore write with one object and check
 * with a second one on the same path, which knows only what was stored.
 */
#include "core/documents/json.h"
#include "core/texts/digest.h"
#include "core/texts/text.h"
#include "engine/host/preferences.h"
#include "services/saving/encrypted_player_prefs.h"
#include "services/saving/encrypted_save_file.h"
#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

using namespace Plumo;
using engine::Files;
using engine::Table;
using engine::Value;

// Computes the signature independently, over these texts in this order.
TEST(SignedSaveFile, SignsKeysAndValuesInOrder) {
    TestInstallation installation;
    installation.Run([](SaveManager&) {
        SignedSaveFile file("made/deep/file", {"device", "", "more"});
        // A new object isn't trusted. It becomes so here through its own successful Save(), which
        // signs the values.
        EXPECT_FALSE(file.IsTrusted());
        file.Load(); // there is none
        file.Save("b", 2);
        file.Save("a", "x");
        file.Save("c", 0.1f);
        EXPECT_TRUE(file.Save());
        EXPECT_TRUE(file.IsTrusted());
        // The signed input is sorted by key, although the document keeps the order of saving.
        // After the prefix come the 2 that is also the document's Version, then a with x, b with 2
        // and c with its number, then the extra texts, of which the empty one adds nothing. 0.1f
        // appears with the digits it has as a double.
        std::string input(SignedSaveFile::SALT_PREFIX);
        input.append("2axb2c0.10000000149011612devicemore").append(SignedSaveFile::SALT_SUFFIX);
        const std::string signature = ToBase64(Sha256(input));
        EXPECT_EQ(*Files::Read("made/deep/file"), "\xEF\xBB\xBF{\"Signed\":{\"Data\":{\"b\":2, \"a\":\"x\", "
                                                  "\"c\":0.10000000149011612}, \"Version\":2}, "
                                                  "\"Signature\":\"" +
                                                      signature + "\"}");
    });
}

// One value that reads back differently would break the signature, and all others would be lost.
TEST(SignedSaveFile, AnySavedValueKeepsTheSignatureValid) {
    TestInstallation installation;
    installation.Run([](SaveManager&) {
        std::mt19937 random(3);
        // Gives 0 to 11 characters. About two thirds are ASCII, control characters included, and
        // the rest can be any byte, so many texts are not valid UTF-8.
        const auto bytes = [&] {
            std::string text;
            for (int i = int(random() % 12); i > 0; --i)
                text += char(random() % 3 ? random() % 128 : random());
            return text;
        };
        for (int round = 0; round < 300; ++round) {
            SignedSaveFile file("odd", {"device"});
            // Any bit pattern can occur, so this also gives subnormal numbers, infinities and NaN.
            const float number = std::bit_cast<float>(uint32_t(random()));
            file.Save("number", number);
            for (const float odd : {NAN, INFINITY, -INFINITY, -0.f}) file.Save(std::to_string(odd), odd);
            for (int i = 0; i < 20; ++i) file.Save(bytes(), bytes());
            file.Save();
            SignedSaveFile again("odd", {"device"});
            ASSERT_NO_THROW(again.Load());
            ASSERT_TRUE(again.IsTrusted());
            // NaN isn't equal to itself, so a random NaN can't be compared this way; the fixed one
            // below is checked with isnan.
            if (!std::isnan(number)) {
                ASSERT_EQ(again.Load("number", 0.f), number);
            }
            ASSERT_TRUE(std::isnan(again.Load("nan", 0.f)));
            ASSERT_EQ(again.Load("-inf", 0.f), -INFINITY);
        }
    });
}

TEST(SignedSaveFile, FilesOfTheFirstVersionAreConverted) {
    TestInstallation installation;
    installation.Run([](SaveManager&) {
        // Only the first text is converted: it has Version 1, and its values are a number and
        // null. A text as value, a Version 2 without signature and a document without "Signed"
        // must each end in the exception.
        const struct {
            const char* Text;
            bool IsConverted;
        } CASES[] = {{R"({"Signed":{"Data":{"a":1.5, "b":null}, "Version":1}, "Signature":"old"})", true},
                     {R"({"Signed":{"Data":{"a":"1.5"}, "Version":1}, "Signature":"old"})", false},
                     {R"({"Signed":{"Data":{"a":1.5}, "Version":2}})", false},
                     {R"({"Data":{"a":1.5}})", false}};
        for (const auto& test : CASES) {
            Files::Write("old", test.Text);
            SignedSaveFile file("old", {"device"});
            if (!test.IsConverted) {
                EXPECT_THROW(file.Load(), InvalidSignatureException) << test.Text;
                // After the exception the refused 1.5 must not be visible, so the fallback comes
                // back.
                EXPECT_EQ(file.Load("a", 0.f), 0);
                continue;
            }
            file.Load();
            EXPECT_TRUE(file.IsTrusted());
            SignedSaveFile again("old", {"device"});
            again.Load();
            EXPECT_EQ(again.Version(), 2);
            EXPECT_EQ(again.Load("a", 0.f), 1.5f);
        }
    });
}

// Today's file and that of the first releases.
TEST(SaveFiles, KeepTheirValues) {
    TestInstallation installation;
    installation.Run([](SaveManager&) {
        // Each call opens a new object on the same path, so what again and last contain can only
        // come from the disk.
        const std::function<std::unique_ptr<ISaveFile>()> KINDS[] = {
            [] {
                return std::make_unique<SignedSaveFile>("new/file.ssf", std::vector<std::string>{"device"});
            },
            [] { return std::make_unique<EncryptedSaveFile>("old/file"); }};
        for (const auto& open : KINDS) {
            const auto file = open();
            SCOPED_TRACE(file->FilePath());
            file->Save("stars", 3);
            file->Save("volume", 0.25f);
            file->Save("name", "Mirra");
            EXPECT_TRUE(file->Save());
            const auto again = open();
            again->Load();
            EXPECT_EQ(again->Load("stars", 0), 3);
            EXPECT_EQ(again->Load("volume", 1.0f), 0.25f);
            EXPECT_EQ(again->Load("name", ""), "Mirra");
            EXPECT_EQ(again->Load("name", 7), 7) << "a name is no number";
            EXPECT_EQ(again->Load("moon", "none"), "none");
            // Saving after each removal takes the file down to no values step by step.
            for (const char* key : {"stars", "volume", "name"}) {
                EXPECT_TRUE(again->ContainsKey(key));
                again->Remove(key);
                again->Save();
            }
            const auto last = open();
            // No file may be left once the last value is gone. An object that has read nothing
            // must not contain the keys either.
            if (Files::Exists(last->FilePath())) last->Load();
            for (const char* key : {"stars", "volume", "name"}) EXPECT_FALSE(last->ContainsKey(key)) << key;
        }
    });
}

TEST(EncryptedSaveFile, HashesDependOnTheText) {
    TestInstallation installation;
    installation.Run([](SaveManager&) {
        const EncryptedSaveFile file("old/file");
        EXPECT_EQ(file.ReadHashData(), std::nullopt);
        EXPECT_TRUE(file.WriteHashData("{\"a\":1}"));
        // Compares the stored hash with a fresh one of the given text. The two texts below differ
        // in a single digit.
        const auto isThatOf = [&](const char* text) {
            return EncryptedSaveFile::HashesAreEqual(file.ReadHashData(),
                                                     EncryptedSaveFile::CreateHashFromString(text));
        };
        EXPECT_TRUE(isThatOf("{\"a\":1}"));
        EXPECT_FALSE(isThatOf("{\"a\":2}"));
        EXPECT_EQ(EncryptedSaveFile::BytesToString("\x0A\xFF"), "0A FF");
    });
}

TEST(SignedSaveFile, ReplacesAllValuesAndDescribesAnInvalidFile) {
    TestInstallation installation;
    installation.Run([](SaveManager&) {
        SignedSaveFile file("whole", {"device"});
        file.Save("old", 1);
        // Replaces the whole table, so "old" disappears without being removed by name. NaN has no
        // JSON number and is stored as the text "NaN", as the message at the end shows.
        file.SetSignedData({{"stars", 2}, {"odd", NAN}});
        file.Save();
        SignedSaveFile again("whole", {"device"});
        again.Load();
        EXPECT_FALSE(again.ContainsKey("old"));
        EXPECT_EQ(again.Load("stars", 0), 2);
        // Without a Save() this changes only the object: foreign still finds two keys in the file
        // below.
        again.Clear();
        EXPECT_TRUE(again.IsChanged());
        EXPECT_FALSE(again.ContainsKey("stars"));

        // The extra text is part of the signature, so the same file doesn't fit another one.
        SignedSaveFile foreign("whole", {"another device"});
        try {
            foreign.Load();
            ADD_FAILURE() << "it belongs to another device";
        } catch (const InvalidSignatureException& failure) {
            EXPECT_EQ(failure.KeyCount, 2u);
            EXPECT_EQ(failure.ToText(), "Signature=\"" + ToBase64(failure.Signature) + "\", Expected=\"" +
                                            ToBase64(*failure.ExpectedSignature) +
                                            "\", SignedData=\"{\"stars\":2, \"odd\":\"NaN\"}\"");
        }
    });
}

TEST(EncryptedPlayerPrefs, EncryptsTextsForThisDevice) {
    TestInstallation installation;
    // The name and the encrypted text depend on this, so it must be set before the run starts for
    // the fixed text below to match.
    installation.DeviceId = "0123456789abcdefghij";
    std::string name;
    installation.Run([&](SaveManager&) {
        for (const char* text : {"", "7", "Tobik und Mirra", "lüne 月 😀"}) {
            EncryptedPlayerPrefs::SetValue("twelve chars", text);
            EXPECT_EQ(EncryptedPlayerPrefs::GetValue("twelve chars"), text);
        }
        EXPECT_EQ(EncryptedPlayerPrefs::GetValue("never"), std::nullopt);
        // The hash is the name under which the preferences keep the value, as GetText(name) below
        // relies on. It is kept outside the run to be compared with another device's.
        name = EncryptedPlayerPrefs::GetHashString("twelve chars");
        EXPECT_EQ(name.size(), 40u);
        EXPECT_EQ(name.find_first_not_of("0123456789ABCDEF"), std::string::npos);

        // Encrypted by another program with the same key, initialisation vector and effective key length.
        EncryptedPlayerPrefs::SetValue("twelve chars", "moon");
        EXPECT_EQ(engine::Preferences::GetText(name), "eFtcwCAEAhlcG5MZF5cSvg+qTyPtVId4ubDH5vhPs9A=");
        // Empty text, text that isn't Base64, and Base64 of too few bytes must all read as no
        // value instead of throwing.
        for (const char* broken : {"", "no base64!", "AAAA", "AAAAAAAAAAA="}) {
            engine::Preferences::SetText(name, broken);
            EXPECT_EQ(EncryptedPlayerPrefs::GetValue("twelve chars"), std::nullopt) << broken;
        }
    });
    installation.DeviceId = "another device";
    installation.Run(
        [&](SaveManager&) { EXPECT_NE(EncryptedPlayerPrefs::GetHashString("twelve chars"), name); });
}
