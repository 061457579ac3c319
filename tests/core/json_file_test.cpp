/*
 * Checks how JSON files are found by a key, read from text, queried by type and overwritten in
 * place. Finding a file needs an installation with content, so that test runs inside one and adds
 * files as it goes; the others work on a bare asset or table. Together they fix when a wrong or
 * missing input gives a default, leaves the old values, empties the file or throws.
 */
#include "core/documents/json_file.h"

#include "core/texts/table_reader.h"
#include "engine/objects/errors.h"
#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

using engine::List;
using engine::Value;
using Plumo::SaveManager;
using PlumoStudios::JsonUtilities::JSONFile;
using PlumoStudios::JsonUtilities::Table;

TEST(JSONFile, IsFoundByItsKey) {
    TestInstallation installation;
    installation.AddContent("resources/Configs/Settings.json", R"({"from": "all"})");
    installation.AddContent("resources/Configs/Settings_GooglePlay.json", R"({"from": "platform"})");
    installation.AddContent("resources/Configs/Ads.json", R"({"from": "ads"})");
    installation.Run([&](SaveManager&) {
        // True asks for the platform's variant first. Ads has none and falls back to the plain
        // file, and a key without any file gives an empty path.
        EXPECT_EQ(JSONFile::DefaultPathWithKey("Settings", true), "Configs/Settings_GooglePlay");
        EXPECT_EQ(JSONFile::DefaultPathWithKey("Settings", false), "Configs/Settings");
        EXPECT_EQ(JSONFile::DefaultPathWithKey("Ads", true), "Configs/Ads");
        EXPECT_EQ(JSONFile::DefaultPathWithKey("Missing", true), "");
        // From here on the project has an identifier. The variant then needs it in its name too,
        // so Settings_GooglePlay no longer matches and the plain file wins until the longer name
        // exists.
        installation.AddContent("resources/ProjectNaming/UniqueProjectIdentifier.json",
                                R"({"type": "UniqueProjectIdentifier", "m_UniqueIdentifier": "night"})");
        EXPECT_EQ(JSONFile::DefaultPathWithKey("Settings", true), "Configs/Settings");
        installation.AddContent("resources/Configs/Settings_GooglePlay_night.json", "{}");
        EXPECT_EQ(JSONFile::DefaultPathWithKey("Settings", true), "Configs/Settings_GooglePlay_night");

        const auto file = engine::Asset::Create<JSONFile>();
        // Before anything is read the text is empty, unlike the "{}" of an emptied file below.
        EXPECT_EQ(file->ToJson(false), "");
        file->Initialize("Configs/Settings_GooglePlay");
        // The key is the name without its suffix: the platform here, "abc" for the cached file
        // below.
        EXPECT_EQ(file->FileKey(), "Settings");
        EXPECT_EQ(Plumo::Read(file->Values(), "from", ""), "platform");
        // The three bytes in front are the UTF-8 byte order mark, which the reader has to skip.
        engine::Files::Write("files/cache/Ads_abc.json", "\xEF\xBB\xBF{\":hash\":\"h\"}");
        file->Initialize(engine::Files::InternalFolder() + "/cache/Ads_abc.json");
        EXPECT_EQ(file->FileKey(), "Ads");
        EXPECT_EQ(file->GetHash(), "h");
        // Neither a missing file nor an empty text replaces the values, so the hash of the cached
        // file remains. Malformed text, further down, does empty them.
        file->Initialize("Configs/Missing");
        file->ParseFromString("");
        EXPECT_EQ(file->GetHash(), "h");
        file->ParseFromString("{\"a\" 1}");
        EXPECT_EQ(file->ToJson(false), "{}");
    });
}

TEST(JSONFile, DecodesCharacterReferences) {
    const auto file = engine::Asset::Create<JSONFile>();
    // 55357 and 56832 are the surrogates D83D and DE00, which join to the one character U+1F600.
    // References that are no number, or too large for a character, stay as they were written.
    file->ParseFromString(R"({"t": "x&#233;&#x41;&#55357;&#56832;&#zz;&#99999999999;"})");
    EXPECT_EQ(Plumo::Read(file->Values(), "t", ""), "xéA😀&#zz;&#99999999999;");
}

TEST(JSONFile, MembersOfAnotherTypeThrow) {
    const auto file = engine::Asset::Create<JSONFile>();
    EXPECT_EQ(file->GetIntValue("n", 7), 7);
    file->ParseFromString(R"({"n": 2.9, "m": -2.9, "t": "x", "b": true, "0": null})");
    // Fractions are cut towards zero: -2.9 gives -2, where rounding down would give -3.
    EXPECT_EQ(file->GetIntValue("n", 0), 2);
    EXPECT_EQ(file->GetIntValue("m", 0), -2);
    EXPECT_EQ(file->GetFloatValue("n", 0), 2.9f);
    EXPECT_TRUE(file->GetBoolValue("b", false));
    // The default is for missing members only: one that is there but null reads as empty text.
    EXPECT_EQ(file->GetStringValue("0", "default"), "");
    // A number is not turned into text, nor text into a number, and the default does not hide the
    // mismatch.
    EXPECT_THROW(file->GetStringValue("n", ""), engine::InvalidCast);
    EXPECT_THROW(file->GetIntValue("t", 0), engine::InvalidCast);
    EXPECT_EQ(file->GetAllKeys().size(), 5u);
}

TEST(JSONFile, OverwritingANestedValueKeepsItsType) {
    // A path without an index reaches into every item of a list, so "a.b" changes both tables. The
    // new value takes the type of the old one: the text "5.5" becomes a number, and "x,y" a list
    // of two texts.
    const struct {
        const char* Path;
        Value New;
        // Null means that the table must stay as it was: the index or member does not exist, the
        // path is empty, or the value does not fit.
        Value Expected;
    } CASES[] = {
        {"a.b", 5, Table{{"a", List{Table{{"b", 5.0}}, Table{{"b", 5.0}}}}}},
        {"a[1].b", "5.5", Table{{"a", List{Table{{"b", 1.0}}, Table{{"b", 5.5}}}}}},
        {"a[2].b", 5, {}},
        {"a.c", 5, {}},
        {"a.b", "no number", {}},
        {"a", "x,y", Table{{"a", List{"x", "y"}}}},
        {"a", "ArrayList[2]", {}},
        {"", 5, {}},
    };
    for (const auto& test : CASES) {
        const Table before{{"a", List{Table{{"b", 1.0}}, Table{{"b", 1.0}}}}};
        Table table = before;
        JSONFile::SetNestedValue(test.Path, table, test.New);
        EXPECT_EQ(Value(table), test.Expected.IsNull() ? Value(before) : test.Expected) << test.Path;
    }
}
