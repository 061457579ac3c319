// The Android project's plugin descriptors, build scripts and icon sizes.
#include "builds/android/adaptive_icons.h"
#include "builds/android/gradle_file.h"
#include "builds/android/plugin.h"
#include "engine/objects/errors.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "game_program.h"
#include "log_capture.h"
#include "temporary_content.h"

#include <gmock/gmock.h>

#include <algorithm>

using namespace Plumo::Builds::Android;
using Gradle::GradleFile;
using testing::ElementsAre;
using testing::Pair;

namespace {

// Checks the Android build tools from three sides: descriptors are read into plugin records,
// Gradle scripts are parsed, changed and written, and the finished program is run on real files.
// Inputs are written to temporary folders and results are compared as exact text, down to tabs and
// line ends. Failures are checked through their messages, which name file and line. Where a change
// is refused, the tests also read the file again to see that it stayed as it was.
std::string ReadAll(const std::string& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// What it throws, or nothing.
std::string ErrorOf(auto function) {
    try {
        function();
        // An empty text stands for "nothing was thrown", so comparing with a reason also fails
        // when no error comes.
        return "";
    } catch (const std::exception& error) {
        return error.what();
    }
}

} // namespace

// --- Descriptors

class AndroidPluginTest : public testing::Test {
protected:
    // Writes the descriptor over the last one and loads it from disk. Errors pass through to the
    // caller, which is how the error tests get their messages. Without a predicate, no element is
    // filtered out.
    Plugins::Plugin Load(const std::string& descriptor, Plugins::Plugin::NodePredicate predicate = nullptr) {
        m_Files.Write("Sharing.plugin", descriptor);
        Plugins::Plugin plugin(File(), std::move(predicate));
        plugin.Load();
        return plugin;
    }
    std::string File() const { return m_Files.Folder() + "/Sharing.plugin"; }
    TemporaryContent m_Files;
};

TEST_F(AndroidPluginTest, EveryKindOfElementIsRead) {
    // Sources are looked up in the "Android" folder beside the descriptor, not beside the
    // descriptor itself.
    m_Files.Write("Android/extra.xml", "<queries/>");
    m_Files.Write("Android/empty.xml", "");
    // Must exist before the load, which reports the absent none.xml to the log instead of
    // throwing.
    LogCapture log;
    Plugins::Plugin plugin = Load(R"(<?xml version="1.0" encoding="utf-8"?>
<root><plugin>
  <platform name="iOS"><permission name="never"/></platform>
  <platform><permission name="never"/></platform>
  <platform name="Android">
    <activity name="Plain"/>
    <group><activity name="Share" android:exported="true"><intent-filter label="shared"/></activity></group>
    <service name="Sync" android:enabled="false"/>
    <append_to_manifest source="extra.xml"/><append_to_manifest source="empty.xml"/><append_to_manifest source="none.xml"/>
    <insert_into_host_player_activity insertTag="onCreate" source="start.java"/>
    <meta_data name="key" value="1"/><meta_data name="words">good <b>night</b></meta_data><meta_data name="nothing"/>
    <provider name="Files" authorities="com.example.files"/>
    <copy_file file="a" sourceFolder="from" targetFolder="to"/>
    <move_file file="b" sourceFolder="from" targetFolder="to"/>
    <remove_file file="c" targetFolder="to"/>
    <file_inserts file="d" key="k" value="v"/>
    <permission name="INTERNET" maxSdkVersion="28"/>
    <mavenurl name="https://example.com/maven"/>
    <dependence name="group:artifact:" version="2.1"/><dependence name="g:a:" version="1" configuration="implementation"/>
    <compile_file name="libs/ads-lib.aar"/><compile_file name="bare"/>
    <custom-permission name="OWN" protectionLevel="signature"/>
    <replace_text file="f" oldValue="old" newValue="new"/>
    <target_sdk_version value="33"/><target_sdk_version value="newest"/>
    <receiver name="Late"/><receiver name="Odd" priority="high"/>
    <receiver name="Boot" priority="1000"><intent-filter action-name="BOOT" action-permission="RECEIVE"/><intent-filter action-name="QUIET"/></receiver>
    <library sourceFolder="core" name="sdk"/><library sourceFolder="core" name="my.ZIPPED" jarPath="x.jar"/>
    <property key="color" value="blue"/>
    <feature name="touchscreen" required="false"/>
  </platform>
  <platform name="GooglePlay"><permission name="BILLING"/></platform>
</plugin></root>)");

    // The second activity sits inside a group, so elements are found at any depth the descriptor
    // uses, not just directly under the platform.
    ASSERT_EQ(plugin.Activities.size(), 2u);
    // An element with nothing but its name has no attribute map at all, rather than an empty one;
    // test it before dereferencing.
    EXPECT_FALSE(plugin.Activities[0].Attributes);
    EXPECT_THAT(*plugin.Activities[1].Attributes, ElementsAre(Pair("android:exported", "true")));
    EXPECT_THAT(*plugin.Services.at(0).Attributes, ElementsAre(Pair("android:enabled", "false")));
    // One entry from three sources: the empty file adds nothing, and the absent one is logged and
    // skipped.
    EXPECT_THAT(plugin.AppendsToManifest, ElementsAre("<queries/>"));
    EXPECT_THAT(log.Take(),
                testing::HasSubstr("Couldn't append the following file to the Android manifest: " +
                                   m_Files.Folder() + "/Android/none.xml"));
    EXPECT_THAT(plugin.InsertsIntoHostPlayerActivity, ElementsAre(Pair("onCreate", "start.java")));
    EXPECT_EQ(plugin.MetaDatas.at(0).DataValue, "1");
    // Without a value attribute the element's text is used, with nested tags dropped: "good " and
    // "night" are joined.
    EXPECT_EQ(plugin.MetaDatas.at(1).DataValue, "good night");
    EXPECT_EQ(plugin.MetaDatas.at(2).DataValue, "");
    EXPECT_EQ(plugin.Providers.at(0).Authorities, "com.example.files");
    // Two fields are joined in one check: "to" from the copy and "from" from the move.
    EXPECT_EQ(plugin.FileCopies.at(0).TargetFolder + plugin.FileMoves.at(0).SourceFolder, "tofrom");
    EXPECT_EQ(plugin.FileRemoves.at(0).FileName + plugin.FileInserts.at(0).Value, "cv");
    EXPECT_EQ(plugin.ManifestPermissions.at(0).MaxSdkVersion, "28");
    EXPECT_FALSE(plugin.ManifestPermissions.at(0).Label);
    EXPECT_EQ(plugin.ManifestPermissions.at(1).Name, "BILLING");
    // INTERNET and BILLING: the GooglePlay platform is read along with Android, while iOS and the
    // platform without a name are passed over.
    EXPECT_EQ(plugin.ManifestPermissions.size(), 2u);
    EXPECT_EQ(plugin.CustomManifestPermissions.at(0).ProtectionLevel, "signature");
    EXPECT_EQ(plugin.ManifestRepositories.at(0).ToString(), "url 'https://example.com/maven'");
    // The name already ends in a colon, so the version is simply appended; "api" stands in when no
    // configuration is given.
    EXPECT_EQ(plugin.ManifestDependencies.at(0).ToString(), "api 'group:artifact:2.1'");
    EXPECT_EQ(plugin.ManifestDependencies.at(1).ToString(), "implementation 'g:a:1'");
    // The folder is cut off and the extension split away: "libs/ads-lib.aar" becomes "ads-lib" and
    // "aar". A bare name keeps an empty extension.
    EXPECT_EQ(plugin.CompileFileDependencies.at(0).ToString(), "compile(name: 'ads-lib', ext:'aar')");
    EXPECT_EQ(plugin.CompileFileDependencies.at(1).ToString(), "compile(name: 'bare', ext:'')");
    EXPECT_EQ(plugin.ReplaceTexts.at(0).NewValue, "new");
    EXPECT_EQ(plugin.TargetSdkVersions.at(0).Value, 33);
    // A version that isn't a number becomes 0 and doesn't stop the load.
    EXPECT_EQ(plugin.TargetSdkVersions.at(1).Value, 0);
    std::ranges::sort(plugin.Receivers);
    // The descriptor lists Late, Odd, Boot. Sorted, the receiver without a priority comes last,
    // after 1000, and the one with the unreadable priority "high" comes first.
    EXPECT_EQ(plugin.Receivers.at(0).Name + plugin.Receivers.at(1).Name + plugin.Receivers.at(2).Name,
              "OddBootLate");
    // Index 1 is Boot because of the sort above. An action without a permission keeps an empty
    // optional, not an empty text.
    EXPECT_THAT(plugin.Receivers[1].IntentFilterActions,
                ElementsAre(Pair("BOOT", "RECEIVE"), Pair("QUIET", std::nullopt)));
    // "sdk" gets ".zip" appended, while "my.ZIPPED" keeps its name as written.
    EXPECT_EQ(plugin.Libraries.at(0).PathName, m_Files.Folder() + "/Android/core/.library/sdk.zip");
    EXPECT_EQ(plugin.Libraries.at(1).PathName, m_Files.Folder() + "/Android/core/.library/my.ZIPPED");
    EXPECT_THAT(plugin.Properties, ElementsAre(Pair("color", "blue")));
    EXPECT_EQ(plugin.Features.at(0).IsRequired, "false");
    // Only the activity's filter is listed here; those of the receiver went into its own actions.
    ASSERT_EQ(plugin.IntentFilters.size(), 1u);
    // The filter is still read as an XML node after the plugin was returned by value, so the
    // document behind it has to live on with the plugin.
    EXPECT_STREQ(plugin.IntentFilters[0].attribute("label").value(), "shared");

    EXPECT_THAT(ErrorOf([&] { plugin.Load(); }),
                testing::HasSubstr("a second time")); // a second Load adds the same elements
}

TEST_F(AndroidPluginTest, ElementsRefusedByThePredicateAreSkipped) {
    const char* descriptor = R"(<plugin><platform name="Android"><feature name="a" required="1" flag="no"/>
        <feature name="b" required="1"/></platform></plugin>)";
    // True means keep. An absent attribute counts as false in pugixml, so nodes without "flag"
    // pass, the enclosing ones included.
    const auto flagged = [](const pugi::xml_node& node) { return !node.attribute("flag"); };
    EXPECT_EQ(Load(descriptor, flagged).Features.at(0).Name, "b");
    const auto nothing = [](const pugi::xml_node& node) { return false; };
    EXPECT_TRUE(Load(descriptor, nothing).Features.empty());
}

TEST_F(AndroidPluginTest, ErrorsNameFileAndLine) {
    // The last case isn't well-formed XML; the parser's own message has to come out in the same
    // form as the other reasons.
    const struct {
        const char *Elements, *Reason;
    } CASES[] = {
        {"<feature name='a'/>", "<feature> needs \"required\""},
        {"<property key='a' value='1'/><property key='a' value='2'/>",
         "<property> comes a second time with \"a\""},
        {"<receiver name='a'><intent-filter/></receiver>", "<intent-filter> needs \"action-name\""},
        {"<feature>", "Start-end tags mismatch"},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(ErrorOf([&] {
                      Load("<plugin>\n<platform name='Android'>\n" + std::string(c.Elements) +
                           "</platform></plugin>");
                  }),
                  File() + ":3: " + c.Reason);
    EXPECT_THROW(Plugins::Plugin("/nowhere/Some.plugin").Load(), engine::FileNotFound);
    // An empty path is refused by the constructor already, whereas a path to nowhere is noticed on
    // loading.
    EXPECT_THROW(Plugins::Plugin(""), engine::ArgumentNull);
}

// --- Build scripts

static const std::string SCRIPT =
    "android {\n    compileSdkVersion 28\n\n    defaultConfig { minSdkVersion 16 }\n}\n";

TEST(GradleFileTest, IsFormattedOrKeptAsItWas) {
    // Each script is written out in two ways. The tidied form indents with tabs, gives braces
    // their own line ends and drops blank lines inside a scope as well as the generated header.
    // Spaces within a line stay, hence the odd "\t\t minSdkVersion 16 ".
    const struct {
        std::string Script, Tidied;
    } CASES[] = {
        {SCRIPT, "android {\n\tcompileSdkVersion 28\n\tdefaultConfig {\n\t\t minSdkVersion 16 \n\t}\n}"},
        {"\n\na\n\n\nb {}\n\n", "a\n\n\nb {\n}"},
        {"// GENERATED BY THE EXPORT. REMOVE THIS LINE TO KEEP YOUR CHANGES.\napply", "apply"},
        {"a { b }.c", "a {\n\t b \n}\n.c"},
        {"a {\r\n  b\r\n}\r\n", "a {\n\tb\r\n}"},
        {"", ""},
    };
    for (const auto& c : CASES) {
        GradleFile script;
        script.Parse(c.Script);
        EXPECT_EQ(script.ToString(), c.Tidied);
        // Nothing was changed, so the patched form must give back the input byte for byte, line
        // ends and header included.
        EXPECT_EQ(script.Patched(), c.Script);
    }
}

TEST(GradleFileTest, ValuesAreFoundAndSet) {
    GradleFile script;
    script.Parse("android {\n  sdk 28\n  versionCode 3\n  versionCodeOffset 4\n  inner {\n    sdk 1\n  "
                 "}\n}\ninner { }");
    // The path chooses between equal names: "sdk 1" in the inner scope, not "sdk 28" above it.
    EXPECT_EQ(script.GetNodeByPath("android.inner.sdk")->Lines().front(), "sdk 1\n");
    // A gap further down the path gives null, but an unknown first name throws.
    EXPECT_EQ(script.GetNodeByPath("android.other.sdk"), nullptr);
    EXPECT_THROW(script.GetNodeByPath("other.sdk"), engine::KeyNotFound);
    EXPECT_THROW(script.SetValueForKey("android", "", "1"), engine::ArgumentError);

    script.SetValueForKey("android", "sdk", "33");
    // The key is matched as a beginning, so "versionCodeOffset 4" is overwritten too, and
    // "versionCode 5" stands there twice.
    script.SetValueForKey("android", "versionCode", "5"); // every line that begins so
    // A key that isn't there yet is added at the end of its scope.
    script.SetValueForKey("android.inner", "debuggable", "true");
    // "android.sdk" is a line of text and not a scope, so the call changes nothing and doesn't
    // throw.
    script.SetValueForKey("android.sdk", "a", "text holds nothing");
    // The cast to a reference throws if "android" isn't a scope, so the test can't go on with a
    // wrong node.
    auto& android = dynamic_cast<Gradle::ScopeNode&>(*script["android"]);
    android.AppendText("");
    const auto added = std::make_shared<Gradle::ScopeNode>("lint");
    added->AppendText("abort false");
    android.AppendNode(added);
    // Means the scope at the top level; the "inner" within "android" is reached by its full path
    // alone.
    script.SetValueForKey("inner", "first", "1");
    const std::string changed =
        "android {\n  sdk 33\n  versionCode 5\n  versionCode 5\n  inner {\n    sdk 1\n"
        "    debuggable true\n  }\n  lint {\n  \tabort false\n  }\n}\ninner {\n\tfirst 1\n}";
    // Untouched lines keep their two-space layout. New ones take over the indentation around them,
    // and a new scope adds a tab for its own content: "  \tabort false".
    EXPECT_EQ(script.Patched(), changed);
    // Removing goes by the beginning as well, so both versionCode lines disappear in one call.
    android.RemoveNode("version");
    android.RemoveNode("lint");
    EXPECT_THAT(android.Lines(), ElementsAre("android {\n", "\tsdk 33\n", "\tinner {\n", "\t\tsdk 1\n",
                                             "\t\tdebuggable true\n", "\t}\n", "}\n"));
    // Setting a node under a name in use adds a second one and leaves the first in the text.
    // Looking it up then gives the later one, which has two lines, where the first has three.
    script.SetNode("inner", std::make_shared<Gradle::ScopeNode>("inner"));
    EXPECT_TRUE(script.ToString().ends_with("inner {\n\tfirst 1\n}\ninner {\n}"));
    EXPECT_EQ(script["inner"]->Lines().size(), 2u);
}

TEST(GradleFileTest, UnsupportedScriptsAreRefused) {
    const struct {
        const char *Script, *Reason;
    } CASES[] = {
        {"a {\n}\n}", ":3: a \"}\" without its \"{\""},
        {"\na {\n b {\n}", ":2: a \"{\" without its \"}\""},
        {"c {\na\n{\n}\n}", ":3: a brace on a line of its own"},
        {"a\nb \"x:${y}\"", ":2: a brace in a text"},
        {"a \"it's\" // {b}", ":1: a brace in a comment"},
    };
    const TemporaryContent files;
    const std::string file = files.Folder() + "/build.gradle";
    for (const auto& c : CASES) {
        // The stream is a temporary and closes at the end of this statement, so the script is on
        // disk before it is read.
        std::ofstream(file) << c.Script;
        EXPECT_EQ(ErrorOf([&] {
                      GradleFile script;
                      script.Read(file);
                      script.Write(file);
                  }),
                  file + c.Reason);
        // A refused script must never be written back, not even in part.
        EXPECT_EQ(ReadAll(file), c.Script);
    }
}

// --- The program

TEST(AndroidProgramTest, SetsOneValueAndKeepsAllElse) {
    const TemporaryContent files;
    const std::string file = files.Folder() + "/build.gradle";
    // Holds braces in a comment and in a text, which GradleFile refuses; the program must still
    // change one value here. The line ends and the blank line show whether the rest is kept.
    const std::string script =
        "// { kept }\r\nandroid {\r\n\r\n    sdk  28\r\n    name \"a${b}\"\r\n    codeOffset 4\r\n}\r\n";
    std::ofstream(file) << script;
    // A mode set on purpose, so that the check after the change shows whether it survived the
    // writing.
    std::filesystem::permissions(file, std::filesystem::perms::owner_all);
    const auto run = [&](const std::string& options) { return RunProgram(ANDROID_PROGRAM " " + options); };

    EXPECT_EQ(run("set " + file + " android sdk 33").ExitCode, 0);
    std::string changed = script;
    // The whole line content is replaced, so the two spaces of "sdk  28" become one.
    changed.replace(changed.find("sdk  28"), 7, "sdk 33");
    EXPECT_EQ(ReadAll(file), changed);
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms::owner_all);
    // The line comes out without its indentation but with its own line end.
    EXPECT_EQ(run("get " + file + " android.sdk").Output, "sdk 33\r\n");

    const GameRun refused = run("set " + file + " android code 5");
    EXPECT_EQ(refused.ExitCode, 1);
    EXPECT_EQ(refused.Output, file + ":6: this line begins with \"code\" too and would be lost\n");
    EXPECT_EQ(run("set " + file + " android.none code 5").ExitCode, 1);
    EXPECT_EQ(ReadAll(file), changed);

    // The sizes are multiples of 108 at mdpi: 4, 3, 2 and 1.5 times above it, and 0.75 times, 81,
    // below.
    EXPECT_EQ(run("icons").Output, "xxxhdpi  432x432\nxxhdpi   324x324\nxhdpi    216x216\nhdpi     162x162\n"
                                   "mdpi     108x108\nldpi     81x81\n");
    EXPECT_EQ(run("--help").ExitCode, 0);
    EXPECT_EQ(run("plugin").ExitCode, 1);
}

TEST(AndroidFiles, AreReplacedAtomically) {
    TemporaryContent files{{"build.gradle", "old"}, {"folder/inside", ""}};
    Gradle::ReplaceFile(files.Folder() + "/build.gradle", "new");
    EXPECT_EQ(ReadAll(files.Folder() + "/build.gradle"), "new");
    // A folder with something in it can't be replaced by a file, which makes the last step fail
    // after the new text was prepared.
    EXPECT_NE(ErrorOf([&] { Gradle::ReplaceFile(files.Folder() + "/folder", "new"); }), "");
    // The side file must be cleared away after the failure.
    EXPECT_FALSE(std::filesystem::exists(files.Folder() + "/folder.new"));
    EXPECT_TRUE(std::filesystem::exists(files.Folder() + "/folder/inside"));
}

TEST(AdaptiveIcons, HaveASizeForEachDensity) {
    TemporaryContent files{
        {"resources/Usual.json", R"({"type": "AdaptiveIconSettings", "m_IsEnabled": true})"},
        {"resources/Own.json",
         R"({"type": "AdaptiveIconSettings", "m_Icons": [{"m_Name": "tvdpi", "m_Size": [144, 143]}]})"}};
    const engine::Runtime runtime({.Content = {files.Folder()}});
    const auto *usual = engine::Resources::LoadAsset<AdaptiveIconSettings>("Usual"),
               *own = engine::Resources::LoadAsset<AdaptiveIconSettings>("Own");
    // A record without icons keeps the six built-in ones; the fifth is 108 in both directions,
    // like mdpi in the program's list.
    EXPECT_EQ(usual->m_Icons.size(), 6u);
    EXPECT_EQ(usual->m_Icons[4].m_Size, engine::Vector2(108));
    // Icons in the record replace the built-in ones instead of being added to them.
    ASSERT_EQ(own->m_Icons.size(), 1u);
    EXPECT_EQ(own->m_Icons[0].m_Name, "tvdpi");
    EXPECT_EQ(own->m_Icons[0].m_Size, engine::Vector2(144, 143));
}
