// Configurations: the sources of their content, filters, and invalid documents.
#include "core/time/date_time.h"
#include "engine/objects/clock.h"
#include "engine/objects/errors.h"
#include "log_capture.h"
#include "services/configuration/active_items.h"
#include "services/configuration/configuration_filters.h"
#include "services/configuration/configuration_manager.h"
#include "services/configuration/configuration_urls.h"
#include "services/configuration/data_server_cache.h"
#include "services/configuration/data_server_extensions.h"
#include "services/configuration/data_server_reply.h"
#include "services/configuration/tunables.h"
#include "services/data_server.h"
#include "services/saving/test_installation.h"
#include "services/telemetry/metrix.h"
#include "services/telemetry/telemetry_module.h"
#include "services/telemetry/telemetry_service.h"
#include "services/validated_time_configuration.h"

#include <gtest/gtest.h>

#include <thread>

using namespace PlumoStudios::Configurations;
using namespace PlumoStudios::DataServerClientModule;
using engine::Device;
using PlumoStudios::Telemetry::Services::TelemetryServiceManager;

namespace {

// A small configuration that writes down what happens to it, so tests can compare the order of
// reads and events as one text such as "read red, updated".
class LampConfiguration final : public SwrveDynamicConfiguration {
public:
    std::string Key() const override { return "Lamp"; }
    void LoadFromJsonFile(const JSONFile& file) override {
        // A key that the document lacks gives the default here, so a lamp without a colour is
        // white with 40 watts.
        Color = Read(file, "Color", "white");
        Watts = Read(file, "Watts", 40);
        Note("read " + Color);
    }
    void OnUpdated(DynamicConfiguration&) { Note("updated"); }
    void OnAnswered(DynamicConfiguration&) { Note("answered"); }
    void OnVersionChanged(Version from, Version to) override { Note(from.ToText() + "->" + to.ToText()); }
    void Note(const std::string& what) { m_Trace += (m_Trace.empty() ? "" : ", ") + what; }
    // Empties the trace as well, so each check sees only what happened since the last one.
    std::string Take() { return std::exchange(m_Trace, {}); }

    std::string Color;
    int Watts = 0;

private:
    std::string m_Trace;
};

std::shared_ptr<LampConfiguration> MakeLamp() {
    const auto lamp = DynamicConfiguration::Create<LampConfiguration>();
    // The lamp listens to its own events, which puts them into the same trace as its reads.
    lamp->Updated.Add(lamp.get(), &LampConfiguration::OnUpdated);
    lamp->ServerResponseReceived.Add(lamp.get(), &LampConfiguration::OnAnswered);
    return lamp;
}

} // namespace

TEST(Configurations, EventsOfANewDocumentComeInOrder) {
    TestInstallation installation;
    installation.AddContent("resources/Configs/Lamp.json",
                            R"({"Metadata": {"Version": "1.2"}, "Color": "red"})");
    installation.Run([](Plumo::SaveManager&) {
        DataServer server;
        const auto lamp = MakeLamp();
        const auto source = [] { return TelemetryServiceManager::GetUserProperty("CONFIG_LAMP"); };
        lamp->Load();
        // A document whose content differs from the one before is read twice and then reported as
        // updated. One with the same content is read once, without that event, as the later checks
        // show.
        EXPECT_EQ(lamp->Take(), "read red, read red, updated");
        EXPECT_EQ(source(), "local");
        EXPECT_FALSE(server.IsRequested("Lamp")) << "its client hasn't started";
        server.Start();
        EXPECT_EQ(lamp->Take(), "") << "the local document isn't read again";

        // A failed request counts as a response, but raises no event and leaves the content alone.
        server.Fail("Lamp");
        EXPECT_EQ(lamp->Take(), "");
        EXPECT_TRUE(lamp->DidReceiveServerResponse());
        // Version and colour are the same as in the local document, so only the source changes.
        server.Answer("Lamp", R"({"Metadata": {"Version": "1.2"}, "Color": "red", ":hash": "a1"})");
        EXPECT_EQ(lamp->Take(), "read red, answered") << "the hash isn't part of the content";
        EXPECT_EQ(source(), "dataServer");
        // Appended as a char, because a zero byte within the literal would end the string there.
        // What follows it is the signature, not part of the JSON.
        server.Answer("Lamp", std::string(R"({"Metadata": {"Version": "1.3"}, "Color": "blue"})") + '\0' +
                                  "signature");
        // The change of version is reported between the two reads, so at that moment the new
        // values have been read once already.
        EXPECT_EQ(lamp->Take(), "read blue, 1.2->1.3, read blue, updated, answered");
        // An empty text, an empty object, a list, a web page and a malformed number: each is
        // reported as answered, and the last good content stays.
        for (const char* nothing : {"", "{}", "[1]", "<html>", R"({"Color": 7.7.7})"})
            server.Answer("Lamp", nothing);
        EXPECT_EQ(lamp->Take(), "answered, answered, answered, answered, answered");
        EXPECT_EQ(lamp->Color, "blue");
    });
}

TEST(Configurations, FiltersOverrideValues) {
    constexpr const char* RED = R"("Overrides": {"Color": "red"})";
    constexpr const char* BLUE = R"("Overrides": {"Color": "blue"})";
    // Builds a filter with one entry that turns the lamp red. With "OSVersionFilter" and
    // "GreaterThan": "10" it gives "OSVersionFilter": {"Content": [{"GreaterThan": "10",
    // "Overrides": {"Color": "red"}}]}. The last argument goes before the content and holds
    // settings of the filter itself, such as its priority.
    const auto one = [](const std::string& filter, const std::string& needs, const std::string& more = "") {
        return "\"" + filter + "\": {" + more + "\"Content\": [{" + needs + (needs.empty() ? "" : ", ") +
               RED + "}]}";
    };
    // White is the document's own colour, so it means that the filter didn't apply. The cases
    // count on the state set below: system version 10, Ontario in CA, a clock at exactly 18:00:00
    // and four saved values. A condition that can't be read, such as "eleven" or "Christmas",
    // keeps a filter from applying, while an empty or null time is no limit. Where two overrides
    // compete, the loser is blue.
    const struct {
        std::string Filters;
        const char* Color;
    } CASES[] = {
        {one("RegionFilter", R"("Countries": ["FR", "CA"])"), "red"},
        {one("RegionFilter", R"("Countries": ["ca"])"), "white"},
        {one("RegionFilter", R"("Countries": ["*"], "Regions": ["Berlin"])"), "red"},
        {one("RegionFilter", R"("Countries": ["CA"], "Regions": ["Ontario"])"), "red"},
        {one("RegionFilter", R"("Countries": ["CA"], "Regions": ["Quebec"])"), "white"},
        {one("RegionFilter", R"("Countries": "CA")"), "white"},
        {one("OSVersionFilter", R"("GreaterThanOrEqual": "10", "LessThan": "10.0.0")"), "red"},
        {one("OSVersionFilter", R"("GreaterThan": "9.9.9")"), "red"},
        {one("OSVersionFilter", R"("GreaterThan": "10")"), "white"},
        {one("OSVersionFilter", R"("AnyOSVersion": ["9", 10])"), "red"},
        {one("OSVersionFilter", R"("LessThan": "eleven")"), "white"},
        {one("DateTimeFilter", R"("StartTime": "12/24/2024 18:00:00")"), "red"},
        {one("DateTimeFilter", R"("StartTime": "12/24/2024 18:00:01")"), "white"},
        {one("DateTimeFilter", R"("EndTime": "12/24/2024 17:59:59")"), "white"},
        {one("DateTimeFilter", R"("StartTime": "Christmas")"), "white"},
        {one("DateTimeFilter", R"("StartTime": "", "EndTime": null)"), "red"},
        {one("InternalDeviceFilter", ""), "white"},
        {one("SaveManagerFilter", R"("AllKeyValuePairs": [{"Key": "stars", "ExpectedValue": 3}, null])"),
         "red"},
        {one("SaveManagerFilter", R"("AllKeyValuePairs": [{"Key": "stars", "ExpectedValue": 4}])"), "white"},
        {one("SaveManagerFilter", R"("AllKeyValuePairs": [])"), "white"},
        {one("SaveManagerFilter", R"("AnyKeyValuePairs": [{"Key": "none"},
            {"Key": "cat", "ValueType": "STRING", "ExpectedValue": "Tibbet"}])"),
         "red"},
        {one("SaveManagerFilter", R"("AnyKeyValuePairs": [{"Key": "cat", "ValueType": 3}])"), "white"},
        {one("SaveManagerFilter",
             R"("AllKeyValuePairs": [{"Key": "ratio", "ValueType": "FLOAT", "ExpectedValue": 0.5},
            {"Key": "night", "ValueType": "BOOL", "ExpectedValue": true}])"),
         "red"},
        {one("SaveManagerFilter",
             R"("AllKeyValuePairs": [{"Key": "night", "ValueType": "BOOL", "ExpectedValue": false}])"),
         "white"},
        // The filter with the higher priority wins; of two with the same priority the first one; of entries the last.
        {one("OSVersionFilter", "", R"("Priority": 2, )") + R"(, "RegionFilter": {"Priority": 1, "Content": [
            {"Countries": ["*"], )" +
             BLUE + "}]}",
         "red"},
        {one("OSVersionFilter", "", R"("Priority": 5, )") + R"(, "RegionFilter": {"Priority": 5, "Content": [
            {"Countries": ["*"], )" +
             BLUE + "}]}",
         "red"},
        {std::string(R"("OSVersionFilter": {"Content": [{)") + BLUE + "}, {" + RED + "}]}", "red"},
        {std::string(R"("OSVersionFilter": [{)") + BLUE + "}], " +
             one("RegionFilter", R"("Countries": ["*"])"),
         "red"},
        // Invalid filters are skipped.
        {R"("MoonFilter": {"Content": [{}]}, "AnyAllFilter": {"Content": [{}]}, "RegionFilter": 7, )" +
             one("OSVersionFilter", "", R"("Priority": "high", )"),
         "red"},
    };
    TestInstallation installation;
    installation.Run([&](Plumo::SaveManager& saved) {
        // One value for each type that the filters compare: a number, a text, a fraction and a
        // truth value. 0.5 is exact in binary, so the comparison with the document's number can't
        // fail by rounding.
        saved.Save("stars", 3);
        saved.Save("cat", "Tibbet");
        saved.Save("ratio", 0.5f);
        saved.Save("night", true);
        // The second matters: a start at 18:00:00 has come, one at 18:00:01 hasn't, and an end at
        // 17:59:59 is over.
        engine::Clock::SetUtc(Plumo::DateTime::Parse("12/24/2024 18:00:00"));
        // The filter has to find the 10 within this text. It counts as less than 10.0.0, because a
        // version with fewer parts comes first.
        Device::Edit().OperatingSystem = "Android OS 10 / API-29";
        DataServerClientLocale::Instance().SetCountryCode("CA");
        DataServerClientLocale::Instance().SetRegionCode("Ontario");
        for (const auto& test : CASES) {
            // A new lamp for each case, so no colour or event is left over from the one before.
            const auto lamp = MakeLamp();
            lamp->LoadFromJsonString("{\"Color\": \"white\", \"Filters\": {" + test.Filters + "}}");
            EXPECT_EQ(lamp->Color, test.Color) << test.Filters;
        }
    });
}

TEST(Configurations, FiltersRunAgainWhenTheirConditionsChange) {
    TestInstallation installation;
    installation.Run([](Plumo::SaveManager& saved) {
        const auto lamp = MakeLamp();
        // The document has no colour of its own, so the lamp is white until a filter applies. The
        // two filters set different keys, so both can take effect together.
        lamp->LoadFromJsonString(R"({"Filters": {
            "SaveManagerFilter": {"Content": [{"AllKeyValuePairs": [{"Key": "night", "ExpectedValue": 1}],
                                               "Overrides": {"Color": "blue"}}]},
            "InternalDeviceFilter": {"Content": [{"Overrides": {"Watts": 5}}]}}})");
        saved.Save("night", 1);
        // A name like this makes the device an internal one, which the second filter asks for.
        Device::Edit().DeviceName = "plumo tablet";
        // Saving a value or renaming the device doesn't run the filters. That takes the call
        // below.
        EXPECT_EQ(lamp->Color, "white");
        // Drops the events of loading, so the next check sees those of the filters alone.
        lamp->Take();
        Filtering::FilterStatusHandler::UpdateFilterStatuses();
        EXPECT_EQ(lamp->Take(), "read blue, read blue, updated") << "its owner has to know";
        EXPECT_EQ(lamp->Watts, 5);
        Filtering::FilterStatusHandler::UpdateFilterStatuses();
        // The filters run again and the values are read, but the result is the same, so there is
        // no second read and no event.
        EXPECT_EQ(lamp->Take(), "read blue") << "nothing has changed";
    });
}

TEST(Configurations, ReportTheirSource) {
    using enum eLocation;
    // The order in which sources are added doesn't matter for the name. An A/B test hides the
    // Swrve source, and without a source the document counts as local.
    const struct {
        std::vector<eLocation> Sources;
        const char* Reported;
    } CASES[] = {{{Swrve}, "swrveOnly"},
                 {{Swrve, DataServer}, "dataServerAndSwrve"},
                 {{DataServer, Swrve}, "dataServerAndSwrve"},
                 {{Swrve, ABTest}, "abTest"},
                 {{}, "local"}};
    TestInstallation installation;
    installation.Run([&](Plumo::SaveManager& saved) {
        for (const auto& test : CASES) {
            const auto lamp = MakeLamp();
            for (const eLocation location : test.Sources) lamp->SetLocation(location);
            // The value "night" isn't 1 yet, so the lamp starts out red and can turn blue below.
            lamp->LoadFromJsonString(R"({"Color": "red", "Filters": {"SaveManagerFilter": {"Content": [
                {"AllKeyValuePairs": [{"Key": "night", "ExpectedValue": 1}], "Overrides": {"Color": "blue"}}]}}})");
            EXPECT_EQ(TelemetryServiceManager::GetUserProperty("CONFIG_LAMP"), test.Reported);
            saved.Save("night", 1);
            // Loading has left events of its own, which aren't part of the check.
            lamp->Take();
            lamp->OnSwrveResourcesUpdated();
            EXPECT_EQ(lamp->Take(), "read blue, read blue, updated") << "like a new document";
            // Without this the next lamp would be blue from the start, and the update would change
            // nothing and be read only once.
            saved.Save("night", 0);
        }
        // A debug file shows the maker's developers the content that is in use.
        const std::string copy = DataServerClientCache::Instance().GetDebugFilePath("Lamp");
        // Documents were loaded above, but the device wasn't an internal one, so no copy was
        // written.
        EXPECT_FALSE(engine::Files::Exists(copy));
        Device::Edit().DeviceName = "plumo tablet";
        MakeLamp()->LoadFromJsonString(R"({"Color": "green"})");
        // If the file is missing, value_or gives an empty text, and the check fails instead of
        // reading an empty optional.
        EXPECT_NE(engine::Files::Read(copy).value_or("").find("green"), std::string::npos);
    });
}

namespace {
struct Counter : engine::Object {
    void Count() { ++Times; }
    int Times = 0;
};
} // namespace

TEST(Configurations, ADeveloperCanReplaceTheGamesValues) {
    TestInstallation installation;
    installation.AddContent("resources/Configs/Configurations.json",
                            R"({"Fade": 0.5, "Kisses": 2.7, "Text": "12", "Odd": {"a": 1}, "Yes": true})");
    installation.Run([](Plumo::SaveManager&) {
        DataServer server;
        auto& numbers = ConfigurationManager::Instance();
        Counter changes;
        // Added before the first value is read, so the single call expected below covers
        // everything from here to the server's answer.
        ConfigurationManager::OnConfigManagerInitialized.Add(&changes, &Counter::Count);
        EXPECT_EQ(numbers.GetFloatValue("Fade", 2), 0.5f);
        // Rounded to the nearest number, as cutting off 2.7 would give 2.
        EXPECT_EQ(numbers.GetIntValue("Kisses", 10), 3);
        // A text that holds a number is converted, but an object isn't, so "Odd" gives the default
        // of 10.
        EXPECT_EQ(numbers.GetIntValue("Text", 10), 12);
        EXPECT_EQ(numbers.GetIntValue("Odd", 10), 10);
        EXPECT_EQ(numbers.GetObjectValue("Odd", 0)["a"].Number(), 1);
        EXPECT_EQ(numbers.GetStringValue("None", "x"), "x");
        // The default is the opposite of the stored value, so a value that wasn't found would
        // show.
        EXPECT_TRUE(numbers.GetBoolValue("Yes", false));

        numbers.UseCustomConfigFile(true);
        EXPECT_EQ(numbers.GetFloatValue("Fade", 2), 0.5f) << "it starts as a copy";
        // Replaces the copy, and the server's document below has yet another number, so 0.5, 9 and
        // 1 tell the three sources apart.
        numbers.UpdateCustomFile(R"({"Fade": 9})");
        EXPECT_EQ(numbers.GetFloatValue("Fade", 2), 9);
        server.Start();
        // A new document from the server ends the use of the custom file, though nobody switched
        // it off.
        server.Answer("Configurations", R"({"Fade": 1})");
        EXPECT_FALSE(numbers.IsUsingCustomFile());
        EXPECT_EQ(changes.Times, 1);
        EXPECT_EQ(numbers.GetFloatValue("Fade", 2), 1) << "the server's document is used again";
        // The server's document holds only "Fade", so 2.7 still comes from the game's own document
        // and is rounded to 3.
        EXPECT_EQ(numbers.GetIntValue("Kisses", 10), 3) << "missing keys keep the game's own values";
        numbers.UseCustomConfigFile(true);
        // The custom file is copied anew from the values in use, so the 9 written earlier is gone.
        EXPECT_EQ(numbers.GetFloatValue("Fade", 2), 1);
    });
}

TEST(Configurations, ValuesOutOfRangeAreLoggedOnceAndIgnored) {
    using namespace Plumo::GameConstants;
    TestInstallation installation;
    // One valid value and two invalid ones. The zero appears twice on purpose: it's a proper
    // duration, but no proper number of kisses, so each constant has a range of its own.
    installation.AddContent(
        "resources/Configs/Configurations.json",
        R"({"ScenesFadeDuration": 0, "ItemMoveBackSpeed": 8.5, "KissRuziReridActivityKissNumbers": 0})");
    installation.Run([](Plumo::SaveManager&) {
        LogCapture log(engine::eLogLevel::WARNING);
        // Three rounds of reading, as a game does in each frame, must leave one warning for each
        // bad value instead of three.
        for (int frame = 0; frame < 3; ++frame) {
            EXPECT_EQ(Get(SCENES_FADE_DURATION), 0) << "0 is a valid duration";
            EXPECT_EQ(Get(ITEM_MOVE_BACK_SPEED), 800);
            EXPECT_EQ(Get(KISS_RUZI_RERID_KISS_NUMBER), 10);
        }
        // The warnings come in the order in which the values were first read, and the valid 0
        // isn't mentioned.
        EXPECT_EQ(
            log.Take(),
            "warning: The configuration's ItemMoveBackSpeed can't be 8.5, so 800 is used\n"
            "warning: The configuration's KissRuziReridActivityKissNumbers can't be 0, so 10 is used\n");
    });
}

// Documents name filters by their types.
TEST(Configurations, FilterTypesAreRegistered) {
    using namespace PlumoStudios::DataServerClientModule::Extensions;
    // A filter that isn't registered can't be found by its name, and its part of a document is
    // skipped like the "MoonFilter" above. A new type of filter has to be added to this list,
    // which is sorted by name.
    std::string names;
    for (const auto* type : TypeExtensions::GetSubclassTypes(
             engine::TypeOf<PlumoStudios::Configurations::Filtering::IFilter>(), false))
        names += std::string(type->Name) + " ";
    EXPECT_EQ(names, "DateTimeFilter InternalDeviceFilter OSVersionFilter RegionFilter SaveManagerFilter ");
}

TEST(Configurations, TheGamesDocumentsAreReadWithoutWarnings) {
    // Reads the game's real content instead of a test's, by a path relative to the working
    // directory.
    const engine::Runtime runtime({.Content = {"content"}});
    // Begins after the runtime has started, so the log holds what reading the documents causes.
    // Each check below makes another service use its document.
    LogCapture log;
    EXPECT_EQ(ConfigurationManager::Instance().GetIntValue("KissRuziReridActivityKissNumbers", 0), 10);
    EXPECT_FALSE(ActiveItemManager::Instance().IsInactive("Bath"));
    EXPECT_EQ(PlumoStudios::Telemetry::PlumoTelemetry::Configuration().TimerCutoff, 5184000);
    EXPECT_TRUE(Plumo::Telemetry::Metrix::MetrixWrapper::Configuration().m_TelemetryEnabled);
    const std::string lines = log.Take();
    // Prints the whole log on failure, which names the document at fault.
    EXPECT_EQ(lines.find("warning"), lines.npos) << lines;
}

TEST(Configurations, UrlsDependOnTheStore) {
    // The store here is Google Play. Its entry is empty, so the default is taken, and the one for
    // IOS is passed over.
    const engine::Table urls{{"DEFAULT", "a"}, {"GOOGLEPLAY", ""}, {"IOS", "b"}};
    EXPECT_EQ(JSON::PlatformSpecificUrl(urls).GetUrl(), "a") << "an empty URL is ignored";
    // The store's own URL comes first, and a default that isn't a text does no harm.
    EXPECT_EQ(JSON::PlatformSpecificUrl({{"GOOGLEPLAY", "c"}, {"DEFAULT", 7}}).GetUrl(), "c");
    // With neither an entry for this store nor a default the URL is empty, rather than that of
    // another store.
    EXPECT_EQ(JSON::PlatformSpecificUrl({{"IOS", "b"}}).GetUrl(), "");
    const JSON::TitledList list(engine::Table{{"Name", "Games"}, {"Entries", engine::List{"a", 2}}});
    // The number among the entries is kept, so the count is 2.
    EXPECT_EQ(list.Name + " " + std::to_string(list.Entries.size()), "Games 2");
}

TEST(Configurations, VersionsHaveTwoToFourParts) {
    // An empty text stands for a version that is refused. That holds for one or five parts, empty
    // parts, signs, and trailing spaces or letters, and for 99999999999, which doesn't fit into 32
    // bits.
    const struct {
        const char *Text, *Parsed;
    } CASES[] = {{"1.2", "1.2"}, {"1.2.3.4", "1.2.3.4"}, {"1", ""},       {"1.2.3.4.5", ""},
                 {"1..2", ""},   {"1.2.", ""},           {"-1.2", ""},    {"1.-2", ""},
                 {"", ""},       {"1.2 ", ""},           {"1.2beta", ""}, {"99999999999.0", ""}};
    for (const auto& test : CASES) {
        const auto version = Version::Parse(test.Text);
        EXPECT_EQ(version ? version->ToText() : "", test.Parsed) << test.Text;
    }
    // Missing parts don't count as zero: the version with fewer parts is the smaller one.
    EXPECT_LT(*Version::Parse("10.0"), *Version::Parse("10.0.0"));
    EXPECT_EQ(Metadata::GetModuleName(engine::TypeOf<ConfigurationManagerConfiguration>()), "Configuration");
    // A type that belongs to no module is an error of the caller and throws, unlike a module that
    // the metadata doesn't list, which gets version 0 below.
    EXPECT_THROW(Metadata::GetModuleName(engine::TypeOf<JSONFile>()), engine::ArgumentError);

    TestInstallation installation;
    // Lists two modules, of which only the second has an SDK version. The first one's table must
    // then leave out that key instead of holding an empty one.
    installation.AddContent("resources/Metadata/ProjectMetadata.json",
                            R"({ "type": "ProjectMetadata", "m_ModulesMetadata": [
        { "m_Name": "Configuration", "m_Version": { "m_Value": "2.1" } },
        { "m_Name": "Metrix", "m_Version": { "m_Value": "3.0" }, "m_SdkVersion": { "m_Value": "5.2" } }] })");
    installation.Run([](Plumo::SaveManager&) {
        using PlumoStudios::JsonUtilities::toJson;
        EXPECT_EQ(toJson(Metadata::CreateHashtable(engine::TypeOf<ConfigurationManagerConfiguration>())),
                  R"({"Version":"2.1"})");
        EXPECT_EQ(toJson(Metadata::CreateHashtable(
                      engine::TypeOf<Plumo::Telemetry::Metrix::MetrixConfiguration>())),
                  R"({"SdkVersion":"5.2", "Version":"3.0"})");
        // Its module isn't in the list above, so the version falls back to "0".
        EXPECT_EQ(toJson(Metadata::CreateHashtable(engine::TypeOf<Plumo::ValidatedTimeConfiguration>())),
                  R"({"Version":"0"})");
    });
}

TEST(ServerReplies, SkipInvalidParts) {
    // Parts that make no sense are skipped: the number 7 among the names, repeated names and one
    // that wasn't requested. B has no entry in the body and still gets a result. The reply as a
    // whole is invalid only if its JSON can't be read, as with a number too large for a double or
    // a broken escape.
    const struct {
        const char* Body;
        bool IsValid;
        size_t Results;
    } CASES[] = {
        {R"({"query": {"s": ["A", 7, "B"]}, "A": {"error": "gone"}})", true, 2},
        {R"({"query": {"s": ["B", "A", "A", "not requested", "A"]}, "A": {"error": "gone"}})", true, 2},
        {R"({"query": {"s": "A"}})", true, 0},
        {"[1]", true, 0},
        {R"({"A": 1e999999})", false, 0},
        {R"({"A": "\uZZZZ"})", false, 0}};
    for (const auto& test : CASES) {
        const auto reply = DataServerReply::Parse(test.Body, DocumentVerifier(), {"A", "B"});
        EXPECT_EQ(reply.IsValid, test.IsValid) << test.Body;
        // An assertion that ends the test, because the access to the first result below needs the
        // right size.
        ASSERT_EQ(reply.Results.size(), test.Results) << test.Body;
        if (test.Results == 2) {
            // The first result is A's in both cases, although the second body lists B first. The
            // order of the names in the reply thus doesn't decide that of the results.
            EXPECT_EQ(reply.Results[0].ErrorMessage, "gone");
        }
    }
}

TEST(ServerCopies, AreCachedByCountryAndRegion) {
    TestInstallation installation;
    installation.Run([](Plumo::SaveManager&) {
        auto& cache = DataServerClientCache::Instance();
        auto& locale = DataServerClientLocale::Instance();
        // The folders are the application's version, the document's name, the country and the
        // region. XX stands for a country or region that isn't known yet.
        EXPECT_EQ(cache.GetFilePath("Lamp"), "DataServerClient/1.0/Lamp/XX/XX/Lamp.json");
        // A file where the current layout has none. Writing copies has to clear it away, as
        // checked below.
        engine::Files::Write("DataServerClient/Lamp", "of an earlier version");
        cache.Write("Lamp", "here");
        locale.SetCountryCode("CA");
        locale.SetRegionCode("Ontario");
        EXPECT_EQ(cache.Read("Lamp"), "") << "each region has its own copy";
        cache.Write("Lamp", "there");
        // The codes come sorted, although XX was written first.
        EXPECT_EQ(cache.GetUsedCountryCodes("Lamp"), (std::vector<std::string>{"CA", "XX"}));
        EXPECT_FALSE(engine::Files::Exists("DataServerClient/Lamp"));

        using Codes = std::vector<std::string>;
        EXPECT_TRUE(DataServerClientLocale::IsGdprComplianceRequired(Codes{"CA", "FR"})) << "one is enough";
        EXPECT_FALSE(DataServerClientLocale::IsGdprComplianceRequired(Codes{"CA", "XX"}));

        locale.SetRegionCode("../../../../..");
        cache.Write("Lamp", "outside?");
        EXPECT_EQ(cache.Read("Lamp"), "outside?");
        // The three are XX/XX, CA with Ontario, and CA with the odd region. If that one had led
        // elsewhere, the folder would hold only two.
        EXPECT_EQ(cache.GetAllFilePaths("Lamp").size(), 3u) << "a region can't lead out of the folder";
        // FR is the oldest of these eight, so it's the one that would be dropped by age alone.
        for (const char* country : {"FR", "A", "B", "C", "D", "E", "F", "G"}) {
            locale.SetCountryCode(country);
            cache.Write("Lamp", country);
            // Copies are dropped by age, and with equal file times it would be open which of them
            // is the oldest.
            std::this_thread::sleep_for(std::chrono::milliseconds(10)); // file times are coarse
        }
        // The five latest are C to G. XX, CA, A and B are gone, and FR stays in addition, because
        // the use of a country under the GDPR has to stay known.
        EXPECT_EQ(cache.GetUsedCountryCodes("Lamp"), (Codes{"C", "D", "E", "F", "FR", "G"}))
            << "the last regions, and countries under the GDPR";
        EXPECT_FALSE(engine::Files::Exists("DataServerClient/1.0/Lamp/CA"));
        locale.SetCountryCode("CA");
        cache.Delete();
        EXPECT_EQ(cache.Read("Lamp"), "");
        // The region is still the odd one from above, and the second run expects this one.
        locale.SetRegionCode("Ontario");
    });
    // A second run of the same installation acts like a restart: the codes have to come from what
    // the first run saved.
    installation.Run([](Plumo::SaveManager&) {
        EXPECT_EQ(DataServerClientLocale::Instance().GetCountryCode(), "CA") << "remembered";
        EXPECT_EQ(DataServerClientLocale::Instance().GetRegionCode(), "Ontario");
    });
}
