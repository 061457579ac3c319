// Values out of decoded tables, texts, dates, names and pools.
#include "core/math/ranges.h"
#include "core/math/vectors.h"
#include "core/patterns/pool.h"
#include "core/patterns/serializable_dictionary.h"
#include "core/patterns/type_safe_enum.h"
#include "core/start/project_metadata.h"
#include "core/texts/names.h"
#include "core/texts/table_reader.h"
#include "core/texts/text.h"
#include "core/texts/version.h"
#include "core/time/date_time.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Plumo;
using namespace engine;

namespace {

// Feeds the readers, parsers and containers good, odd and faulty input and compares the outcome,
// mostly as text. Converted folds two paths into one string: Read, which falls back to the
// default, and GetValue, which throws; a table test then needs one expected text per value. Tests
// with content write their files to a temporary folder first and start a Runtime on it before
// loading. eMeal lists its names out of the order of their values, so place and value can be told
// apart.
enum class eMeal { BREAKFAST = 4, LUNCH = 1, DINNER = 9 };
ENUM_NAMES(eMeal, BREAKFAST, LUNCH, DINNER)

// The value as Read converts it; "!" if it can't: then Read logs a warning and gives the default, and GetValue throws.
template <class T> std::string Converted(const Value& stored, const T& defaultValue) {
    const Table table{{"key", stored}};
    LogCapture log;
    const std::string read = ToText(Value(Read(table, "key", defaultValue)));
    try {
        EXPECT_EQ(ToText(Value(HashtableExtensions::GetValue(table, "key", defaultValue))), read);
    } catch (const InvalidCast&) {
        EXPECT_EQ(read, ToText(Value(defaultValue)));
        // A fallback without a warning gives a mark that no case expects, so it fails the test.
        return log.Take().empty() ? "?" : "!";
    }
    return read;
}

} // namespace

TEST(TableReader, ValuesAreConvertedToTheTypeOfTheirDefault) {
    // Halves go to the even neighbour: 2.5 gives 2, 3.5 gives 4. An empty text gives the default
    // 7, but a blank one or a null can't be converted, nor can 1e10, which is beyond an int.
    const std::pair<Value, const char*> whole[] = {
        {2.5, "2"},   {3.5, "4"}, {-2.5, "-2"}, {299.7, "300"}, {1e10, "!"}, {" -12 ", "-12"},
        {"2.7", "!"}, {"", "7"},  {" ", "!"},   {true, "1"},    {{}, "!"},   {List(), "!"}};
    for (const auto& [stored, expected] : whole) EXPECT_EQ(Converted(stored, 7), expected) << stored.ToText();

    // A text must spell the word, though case and a leading blank don't matter, so "1" fails; the
    // number 2 is true and 0 is false.
    const std::pair<Value, const char*> truth[] = {
        {" tRue", "True"}, {"1", "!"}, {0.0, "False"}, {2.0, "True"}};
    for (const auto& [stored, expected] : truth)
        EXPECT_EQ(Converted(stored, true), expected) << stored.ToText();

    // Commas are skipped before the point, so 1,234.5e1 is 1234.5 * 10, but not after it. A
    // trailing minus or brackets make a number negative, and one too small becomes 0.
    const std::pair<Value, const char*> numbers[] = {
        {"1,234.5e1", "12345"}, {"1.5,3", "!"}, {"12-", "-12"}, {"(1.5)", "-1.5"}, {"--5", "!"},
        {"1e-999", "0"},        {"NaN", "!"},   {"inf", "!"},   {1e300, "1E+300"}, {"0x10", "!"}};
    for (const auto& [stored, expected] : numbers)
        EXPECT_EQ(Converted(stored, 0.5), expected) << stored.ToText();
    EXPECT_EQ(Converted(1e300, 0.5f), "!");
    EXPECT_EQ(Converted("0.1", 0.0f), Converted(0.1, 0.0f));

    EXPECT_EQ(Converted(5.0, std::string("d")), "!");
    EXPECT_EQ(Converted({}, std::string("d")), "d");

    // A number is an index: sorted by value the names are LUNCH 1, BREAKFAST 4, DINNER 9, so 1 is
    // BREAKFAST and 3 is out of range. A text in the wrong case gives the default LUNCH without an
    // error.
    const std::pair<Value, const char*> meals[] = {
        {"DINNER", "DINNER"},
        {"dinner", "LUNCH"},
        {3.0, "!"},
        {1.0, "BREAKFAST"}, // the second in the order of their values
        {"9", "DINNER"}};   // a text is the value itself
    for (const auto& [stored, expected] : meals)
        EXPECT_EQ(Converted(stored, eMeal::LUNCH), expected) << stored.ToText();

    LogCapture log;
    const Table table{{"list", List{"a", 1, "b"}}};
    // The member of the wrong type is left out with a warning and the others are kept.
    EXPECT_EQ(Read(table, "list", std::vector<std::string>()), (std::vector<std::string>{"a", "b"}));
    EXPECT_NE(log.Take().find("1 is no text"), std::string::npos);
    EXPECT_EQ(Read(table, "missing", 7), 7);
}

TEST(TableReader, ListsAndTablesAreConverted) {
    EXPECT_EQ(ArrayListExtensions::ToCSV({1, "a", true}), "1,a,True");
    EXPECT_EQ(ArrayListExtensions::ToCSV({}), "");
    EXPECT_EQ(ArrayListExtensions::ToList<std::string>({"a", {}}), (std::vector<std::string>{"a", ""}));
    EXPECT_THROW(ArrayListExtensions::ToList<std::string>({"a", 1}), InvalidCast);
    Table table{{"b", 1}};
    // Members are added in order until b is found to exist, so a stays and c never gets in.
    EXPECT_THROW(IDictionaryExtensions::AddRange(table, {{"a", 2}, {"b", 3}, {"c", 4}}, false),
                 ArgumentError);
    EXPECT_TRUE(table.Contains("a") && !table.Contains("c")) << "members before the duplicate are added";
    IDictionaryExtensions::AddRange(table, {{"b", 3}}, true);
    EXPECT_EQ(table["b"], Value(3));

    const Table mixed{{"one", 1.0}, {"list", List{1, 2}}, {"odd", List{1, "x"}}, {"none", {}}};
    EXPECT_EQ((HashtableExtensions::ToDictionary<std::string>(
                   mixed, [](const Value& value) { return value.ToText(); })
                   .size()),
              4u);
    EXPECT_EQ(IDictionaryExtensions::GetArray<int>(mixed, "list", {7}), (std::vector<int>{1, 2}));
    // The fallback replaces the whole array: one wrong member, a value that is no list and an
    // unknown key all give it.
    for (const char* key : {"odd", "one", "missing"})
        EXPECT_EQ(IDictionaryExtensions::GetArray<int>(mixed, key, {7}), std::vector<int>{7}) << key;
    EXPECT_EQ(DictionaryExtensions::GetOrNull<double>(mixed, "one"), 1.0);
    EXPECT_FALSE(DictionaryExtensions::GetOrNull<std::string>(mixed, "one"));
    int whole = 5;
    EXPECT_TRUE(DictionaryExtensions::TryGetValue(mixed, "one", whole) && whole == 1);
    EXPECT_FALSE(DictionaryExtensions::TryGetValue(mixed, "list", whole) || whole != 1);
    EXPECT_TRUE(DictionaryExtensions::ValueEquals(mixed, "one", 1.0));
    // The int 1 doesn't equal the stored 1.0, and a null counts as no value, so comparing it with
    // null is false too.
    for (const auto& [key, value] : {std::pair<const char*, Value>("one", 1), {"none", {}}, {"missing", {}}})
        EXPECT_FALSE(DictionaryExtensions::ValueEquals(mixed, key, value)) << key;
}

namespace {
struct Styles : Component {
    static void Describe(Type<Styles>& type) {
        // The texts given to Field are the keys used in the content below and must match them.
        type.Field("m_Masks", &Styles::m_Masks);
        type.Field("m_Doors", &Styles::m_Doors);
        type.Field("m_Counts", &Styles::m_Counts);
        type.Field("m_Names", &Styles::m_Names);
    }
    SerializableList<std::string> m_Names;
    EditableSerializableDictionary<std::string, int> m_Masks;
    StringGameObjectDictionary m_Doors;
    SerializableDictionary<std::string, int> m_Counts;
};
REGISTER_TYPE(Styles)
} // namespace

TEST(SerializableDictionaries, KeepTheFirstRecordOfAKey) {
    TemporaryContent files{
        {"scenes/Room.json", R"({"objects": [{"name": "a", "components": [{"type": "Styles", "m_Masks": {
        "m_KeyValuePairList": [{"Key": "A", "Value": 1}, {"Key": "B", "Value": 2}, {"Key": "A", "Value": 3}]}}]}]})"}};
    Runtime runtime{{.Content = {files.Folder()}}};
    auto& masks = Scenes::Load("Room").Roots()[0]->FindComponent<Styles>()->m_Masks;
    EXPECT_EQ(masks.Pairs().size(), 2u);
    EXPECT_EQ(*masks.Find("A"), 1);
    EXPECT_THROW(masks.Add("B", 4), ArgumentError);
    masks["C"] = 5;
    EXPECT_TRUE(masks.Remove("A") && !masks.Remove("A"));
    EXPECT_EQ(masks.Count(), 2u);
    EXPECT_EQ(masks["C"], 5);
}

TEST(SerializableDictionaries, NumberDuplicateNamesAndPairKeysWithValues) {
    // The object has the id a, so that m_Doors can refer to it from within its own fields.
    const auto room = [](const std::string& fields) {
        return R"({"objects": [{"name": "a", "id": "a", "components": [{"type": "Styles", )" + fields +
               "}]}]}";
    };
    const std::string records =
        R"("m_Doors": {"m_KeyValuePairList": [{"Key": "", "Value": "a"}, {"Key": "Door"},)";
    TemporaryContent files{
        {"scenes/Room.json",
         room(
             records +
             R"({"Key": "Door"}]}, "m_Counts": {"keys": ["A", "B"], "values": [1, 2]}, "m_Names": {"elements": ["b", "a", "b"]})")},
        {"scenes/Twice.json", room(records + R"({"Key": "Door3"}, {"Key": "Door"}]})")},
        {"scenes/Odd.json", room(R"("m_Counts": {"keys": ["A", "B"], "values": [1, 2, 3]})")}};
    Runtime runtime{{.Content = {files.Folder()}}};
    const Styles& styles = *Scenes::Load("Room").Roots()[0]->FindComponent<Styles>();
    EXPECT_EQ(*styles.m_Doors.Find("0"), &styles.Owner());
    // An empty or repeated key gets its place in the list as a suffix: the empty key at 0 becomes
    // 0, the second Door at 2 becomes Door2.
    EXPECT_TRUE(styles.m_Doors.ContainsKey("Door") && styles.m_Doors.ContainsKey("Door2"));
    EXPECT_EQ(styles.m_Counts.m_Dictionary, (std::map<std::string, int>{{"A", 1}, {"B", 2}}));
    EXPECT_EQ(static_cast<const std::vector<std::string>&>(styles.m_Names),
              (std::vector<std::string>{"b", "a", "b"}));
    // The last Door stands at 3, but Door3 is taken already, so loading fails. In the other file
    // two keys face three values.
    EXPECT_ANY_THROW(Scenes::Load("Twice"));
    EXPECT_ANY_THROW(Scenes::Load("Odd"));
}

TEST(Texts, AreFormattedWithValues) {
    // Doubled braces stand for one. -1234567.125 lies exactly between two results and goes to the
    // even .12; a null gives no text.
    EXPECT_EQ(Format("{{{0}}} {1:F3} {2:N2} {3:D3} {3:00} {4}", "a", 0.1f, -1234567.125, 7, Value()),
              "{a} 0.100 -1,234,567.12 007 07 ");
    for (const char* faulty : {"{1}", "{", "}", "{a}", "{0:Q}"})
        EXPECT_THROW(Format(faulty, 1), FormatError) << faulty;
    EXPECT_EQ(Format("{0} {1} {2}", 0.1 + 0.2, 1e15, 0.1f), "0.3 1E+15 0.1");
}

TEST(Names, AreConvertedToAssetNamesAndBack) {
    EXPECT_EQ(EnumToAssetName("KISS_GOOD_NIGHT"), "KissGoodNight");
    EXPECT_EQ(EnumToAssetName("__A__B_2"), "AB2");
    // An underscore goes before each later capital and before a number, except for a capital right
    // after a digit, as in ROOM_2B.
    for (const auto& [asset, name] :
         std::initializer_list<std::pair<const char*, const char*>>{{"KissGoodNight", "KISS_GOOD_NIGHT"},
                                                                    {"Level2", "LEVEL_2"},
                                                                    {"Room2B", "ROOM_2B"},
                                                                    {"ABC", "A_B_C"}})
        EXPECT_EQ(AssetNameToEnum(asset), name);
    EXPECT_EQ(ToTitleCaseInvariant("eN-us", '-'), "En-Us");
    EXPECT_TRUE(StartsWithAnyOf("Drawer", {"x", "dra"}, true) && !StartsWithAnyOf("Drawer", {"x", "dra"}));
    EXPECT_TRUE(EndsWithAnyOf("Drawer", {"er"}) && ContainsAnyOf("Drawer", {"AWE"}, true));
}

TEST(Vectors, AreWrittenAndRead) {
    LogCapture log;
    EXPECT_EQ(ToInvariantString({1, 2.5f, -3}), "(1, 2.5, -3)");
    // Numbers after the third are ignored, while fewer than three give zero and a warning.
    // ParseVector2Int below is stricter and wants exactly two.
    EXPECT_EQ(ParseVector3("(1.5,2,3,4)"), Vector3(1.5, 2, 3));
    EXPECT_EQ(ParseVector3("(1, 2)"), Vector3(0));
    EXPECT_EQ(log.Take(), "warning: Cannot parse vectorString: (1, 2)\n");
    EXPECT_EQ(ToInvariantString(Vector2(1 / 3.0f, 2.5f)), "(0.3333333, 2.5)");
    EXPECT_EQ(ParseVector2Int("(+3, -4)"), glm::ivec2(3, -4));
    for (const char* text : {"(3)", "(3, 4, 5)", "(3, x)"})
        EXPECT_EQ(ParseVector2Int(text), glm::ivec2(0)) << text;
    // A right angle still counts as the same direction; the second pair has a dot product of -1.
    EXPECT_TRUE(IsSameDirection({1, 0, 0}, {0, 1, 0}) && !IsSameDirection({1, 0, 0}, {-1, 0.1f, 0}));
    EXPECT_FALSE(IsValid(Quaternion(0, 0, 0, 0)));
    EXPECT_TRUE(IsInfinity(Vector2(1, 1) / Vector2(1, 0)) && !IsInfinity(Vector2(1, 0)));
}

TEST(Lists, AreJoinedAndSearched) {
    std::vector<int> list{1, 2};
    // Source and target are the same list, so the two members present at the start are what gets
    // added, not those appended meanwhile.
    AddRangeReverse(list, list);
    EXPECT_EQ(list, (std::vector<int>{1, 2, 2, 1}));
    // The end belongs to the range: the 1 is found at index 3.
    EXPECT_TRUE(ContainsWithin(list, 2, 1, 3) && ContainsWithin(list, 1, 1, 3));
    // Bad ranges find nothing: a negative start, an end past index 3, a reversed pair, and also a
    // start equal to its end, though index 2 holds a 2.
    for (const auto& [start, end] : {std::pair{-1, 2}, {2, 2}, {1, 4}, {2, 1}})
        EXPECT_FALSE(ContainsWithin(list, 2, start, end));
    EXPECT_EQ(PathHelper::Combine({"a", "", "b/", "c"}), "a/b/c");
    EXPECT_EQ(PathHelper::Combine({"a", "/b", "c"}), "/b/c");
}

TEST(Dates, AreConvertedToTextAndBack) {
    const double time = DateTime::FromDate({2024, 1, 31, 13, 5, 9});
    EXPECT_EQ(time, 1706706309);
    // The fraction is cut off and not rounded, so 0.9 leaves the seconds at 9.
    EXPECT_EQ(DateTime::ToInvariantText(time + 0.9), "01/31/2024 13:05:09");
    EXPECT_EQ(DateTime::Parse("01/31/2024 13:05:09"), time);
    EXPECT_EQ(DateTime::Parse(DateTime::ToInvariantText(DateTime::MIN_TIME)), DateTime::MIN_TIME);
    for (const char* faulty :
         {"", "02/30/2024 00:00:00", "01/31/2024", "01/31/2024 13:05:09 x", "01/31/2024 24:00:00"})
        EXPECT_THROW(DateTime::Parse(faulty), FormatError) << faulty;
    EXPECT_EQ(DateTime::GetTotalMonths(61 * DateTime::DAY), 2);
    EXPECT_EQ(DateTime::GetTotalYears(365 * DateTime::DAY), 0);
}

namespace {
struct eLampId : TypeSafeEnum<eLampId> {
    using TypeSafeEnum::TypeSafeEnum;
    static const eLampId INTRO_STATE, LIT_STATE;
};
const eLampId eLampId::INTRO_STATE{"INTRO_STATE"}, eLampId::LIT_STATE{"LIT_STATE"};
struct eDoorId : TypeSafeEnum<eDoorId> {
    using TypeSafeEnum::TypeSafeEnum;
    static const eDoorId INTRO_STATE;
};
// Defined after the lamp's member of the same text; within a file such objects are initialised in
// order, and the lookup across all types gives this later one.
const eDoorId eDoorId::INTRO_STATE{"INTRO_STATE"};
} // namespace

TEST(TypeSafeEnums, AreFoundByTheirText) {
    EXPECT_EQ(eLampId::TryGetValue("LIT_STATE"), &eLampId::LIT_STATE);
    EXPECT_EQ(eLampId::TryGetValue("OUT"), nullptr);
    EXPECT_THROW(eLampId::GetValue("OUT"), InvalidCast);
    EXPECT_EQ(&eLampId::ImplicitOperator("INTRO_STATE"), &eDoorId::INTRO_STATE) << "among all types";
    EXPECT_THROW(eLampId::ImplicitOperator("OUT"), InvalidCast);
    EXPECT_TRUE(eLampId::INTRO_STATE == "INTRO_STATE" && !(eLampId::INTRO_STATE == eLampId::LIT_STATE));
}

TEST(Pools, ReuseReleasedObjectsAndFillOverTime) {
    // The template's position is not zero, so the check on LocalPosition shows that Get resets it.
    TemporaryContent files{{"resources/Star.json", R"({ "name": "Star", "position": [5, 5] })"}};
    Runtime runtime{{.Content = {files.Folder()}}};
    auto& pool = SceneObject::Create("pool").AddComponent<GameObjectPool>();
    pool.SetPrefab(Template::LoadResource("Star"));
    auto& stars = pool.Objects();

    const auto star = stars.Get();
    EXPECT_EQ(star->Name(), "Star");
    EXPECT_TRUE(star->IsActive() && !star->Parent());
    EXPECT_EQ(star->LocalPosition(), Vector3(0));
    star->FindComponent<GameObjectPoolTag>()->Release();
    EXPECT_FALSE(star->IsActive());
    EXPECT_EQ(star->Parent(), pool.Container());
    EXPECT_THROW(stars.Release(star), InvalidOperation);
    // Fills up to a total of three, with the released star among them.
    stars.Fill(3);
    EXPECT_EQ(stars.CountAll(), 3);
    EXPECT_EQ(stars.CountInactive(), 3);

    const auto kept = stars.Get();
    pool.Clear();
    // Destruction takes effect with the frame. Clear reaches just the inactive objects, so kept,
    // which is in use, lives on.
    runtime.Frame();
    EXPECT_FALSE(star);
    EXPECT_TRUE(kept->IsActive());
    EXPECT_EQ(stars.CountInactive(), 0);

    pool.TemporalFill(5, 0.1f);
    runtime.RunFor(0.15);
    // One and a half intervals have passed, so the fill is still under way; it then stops at a
    // total of five.
    EXPECT_EQ(stars.CountAll(), 4);
    runtime.RunFor(1);
    EXPECT_EQ(stars.CountAll(), 5);
}

TEST(Versions, AreComparedPartByPart) {
    // Parts are compared as numbers, so 10 is above 9. A part that isn't there counts as 0, and an
    // underscore separates like a point.
    const struct {
        const char *A, *B;
        int Expected;
    } CASES[] = {{"1.2", "1.2.0", 0},  {"1.10", "1.9", 1}, {"2_1", "2.1", 0},
                 {"1.0.1", "1.1", -1}, {"", "0.0", 0},     {"1", "1.0.1", -1}};
    for (const auto& test : CASES)
        EXPECT_EQ(CompareVersion(test.A, test.B), test.Expected) << test.A << " " << test.B;
    EXPECT_TRUE(ModuleVersion("1.10") > "1.9" && ModuleVersion("2.0") == "2" &&
                "1.2" < ModuleVersion("1.2.1"));
    LogCapture log;
    EXPECT_EQ(CompareVersion("1.a", "1.b"), 0);
    EXPECT_NE(log.Take().find("Failure to parse subset of versionA: a"), std::string::npos);
}

TEST(Versions, OfModulesComeFromTheProjectsMetadata) {
    TemporaryContent files{
        {"resources/Metadata/ProjectMetadata.json", R"({ "type": "ProjectMetadata", "m_ModulesMetadata": [
        { "m_Name": "SaveManager", "m_Version": { "m_Value": "2.1", "m_IsDev": true } },
        { "m_Name": "Metrix", "m_Version": { "m_Value": "3.0" }, "m_SdkVersion": { "m_Value": "5.2" } }] })"}};
    const Runtime runtime{{.Content = {files.Folder()}}};
    const ProjectMetadata& project = *ProjectMetadata::Instance();
    EXPECT_EQ(project.GetModuleMetadata("SAVEMANAGER")->m_Version.ToText(), "2.1-dev");
    EXPECT_EQ(project.GetModuleMetadata("Metrix")->m_SdkVersion->m_Value, "5.2");
    EXPECT_EQ(project.GetModuleMetadata("Other"), nullptr);
    EXPECT_EQ(UniqueProjectIdentifier::GlobalIdentifier(), "");
}

TEST(Versions, AreReadFromTheModulesFiles) {
    // A lone 7 isn't taken as a version, while 7_beta gives 7.0; behind an underscore 4.5 wins
    // over 2.0.1, and the zero in 02 is lost.
    const std::pair<const char*, const char*> texts[] = {
        {"1.2.3-dev", "1.2.3-dev"}, {"7", "0.0"},    {"7_beta", "7.0"},
        {"2.0.1_4.5", "4.5"},       {"1.02", "1.2"}, {"", "0.0"}};
    for (const auto& [text, version] : texts)
        EXPECT_EQ(SerializableVersion::Parse(text).ToText(), version) << text;

    TemporaryContent files{
        {"a/version.xml", R"(<?xml version="1.0"?><module name="AgeGate" version="2.1"/>)"},
        {"b/c/version.xml", R"(<module name="Metrix" version="3.0" sdk_version="5.2"><notes/></module>)"}};
    const auto modules = ProjectMetadata::GetModulesMetadata(files.Folder());
    // ASSERT ends the test here, as the indexing below needs both entries.
    ASSERT_EQ(modules.size(), 2u);
    EXPECT_EQ(modules[0].m_Name + modules[0].m_Version.m_Value, "AgeGate2.1");
    EXPECT_EQ(modules[1].m_SdkVersion->m_Value, "5.2");
    VersionXmlFile file;
    file.Load(files.Folder() + "/a/version.xml");
    file.SetVersion("2.2");
    file.SetSdkVersion("1"); // it has none
    file.Save(files.Folder() + "/a/version.xml");
    file.Load(files.Folder() + "/a/version.xml");
    EXPECT_EQ(file.Version(), "2.2");
    EXPECT_FALSE(file.SdkVersion());
    // One file that isn't there throws, while a folder that isn't there gives an empty list and a
    // log entry.
    EXPECT_THROW(file.Load(files.Folder() + "/none.xml"), FileNotFound);
    LogCapture log;
    EXPECT_TRUE(ProjectMetadata::GetModulesMetadata(files.Folder() + "/none").empty());
    EXPECT_NE(log.Take(), "");
}
