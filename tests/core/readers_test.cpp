// Values out of decoded tables, texts, dates, names and pools.
#include "core/patterns/pool.h"
#include "core/patterns/serializable_dictionary.h"
#include "core/patterns/type_safe_enum.h"
#include "core/start/project_metadata.h"
#include "core/texts/extensions.h"
#include "core/texts/table_reader.h"
#include "core/texts/text.h"
#include "core/time/date_time.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "pack.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Plumo;
using namespace engine;

namespace {

enum class eMeal { BREAKFAST = 4, LUNCH = 1, DINNER = 9 };
ENUM_NAMES(eMeal, BREAKFAST, LUNCH, DINNER)

// What reading gives; "!" where a value of another kind costs it, which the log tells and the strict reader throws.
template <class T> std::string Taken(const Value& stored, const T& otherwise) {
    const Table table{{"key", stored}};
    LogLines log;
    const std::string read = ToText(Value(Read(table, "key", otherwise)));
    try {
        EXPECT_EQ(ToText(Value(HashtableExtensions::GetValue(table, "key", otherwise))), read);
    } catch (const InvalidCast&) {
        EXPECT_EQ(read, ToText(Value(otherwise)));
        return log.Take().empty() ? "?" : "!";
    }
    return read;
}

} // namespace

TEST(TableReader, ValuesBecomeTheKindOfTheirDefault) {
    const std::pair<Value, const char*> whole[] = {
        {2.5, "2"},   {3.5, "4"}, {-2.5, "-2"}, {299.7, "300"}, {1e10, "!"}, {" -12 ", "-12"},
        {"2.7", "!"}, {"", "7"},  {" ", "!"},   {true, "1"},    {{}, "!"},   {List(), "!"}};
    for (const auto& [stored, expected] : whole) EXPECT_EQ(Taken(stored, 7), expected) << stored.ToText();

    const std::pair<Value, const char*> truth[] = {
        {" tRue", "True"}, {"1", "!"}, {0.0, "False"}, {2.0, "True"}};
    for (const auto& [stored, expected] : truth) EXPECT_EQ(Taken(stored, true), expected) << stored.ToText();

    const std::pair<Value, const char*> numbers[] = {{"1,234.5e1", "12345"}, {"1.5,3", "!"},   {"12-", "-12"},
                                                     {"--5", "!"},           {"1e-999", "0"},  {"NaN", "!"},
                                                     {"inf", "!"},           {1e300, "1E+300"}};
    for (const auto& [stored, expected] : numbers) EXPECT_EQ(Taken(stored, 0.5), expected) << stored.ToText();
    EXPECT_EQ(Taken(1e300, 0.5f), "!");
    EXPECT_EQ(Taken("0.1", 0.0f), Taken(0.1, 0.0f));

    EXPECT_EQ(Taken(5.0, std::string("d")), "!");
    EXPECT_EQ(Taken({}, std::string("d")), "d");

    const std::pair<Value, const char*> meals[] = {
        {"DINNER", "DINNER"},
        {"dinner", "LUNCH"},
        {3.0, "!"},
        {1.0, "BREAKFAST"}, // the second in the order of their values
        {"9", "DINNER"}};   // a text is the value itself
    for (const auto& [stored, expected] : meals)
        EXPECT_EQ(Taken(stored, eMeal::LUNCH), expected) << stored.ToText();

    LogLines log;
    const Table table{{"list", List{"a", 1, "b"}}};
    EXPECT_EQ(Read(table, "list", std::vector<std::string>()), (std::vector<std::string>{"a", "b"}));
    EXPECT_NE(log.Take().find("1 is no text"), std::string::npos);
    EXPECT_EQ(Read(table, "missing", 7), 7);
}

namespace {
struct Styles : Component {
    static void Describe(Type<Styles>& type) { type.Field("m_Masks", &Styles::m_Masks); }
    EditableSerializableDictionary<std::string, int> m_Masks;
};
REGISTER_TYPE(Styles)
} // namespace

TEST(SerializableDictionaries, KeepTheFirstRecordOfAKey) {
    Pack pack{
        {"scenes/Room.json", R"({"objects": [{"name": "a", "components": [{"type": "Styles", "m_Masks": {
        "m_KeyValuePairList": [{"Key": "A", "Value": 1}, {"Key": "B", "Value": 2}, {"Key": "A", "Value": 3}]}}]}]})"}};
    Runtime runtime{{.Content = {pack.Folder()}}};
    auto& masks = Scenes::Load("Room").Roots()[0]->FindComponent<Styles>()->m_Masks;
    EXPECT_EQ(masks.Pairs().size(), 2u);
    EXPECT_EQ(*masks.Find("A"), 1);
    EXPECT_THROW(masks.Add("B", 4), ArgumentError);
}

TEST(Texts, AreFormedFromValues) {
    EXPECT_EQ(Format("{{{0}}} {1:F3} {2:N2} {3:D3} {3:00} {4}", "a", 0.1f, -1234567.125, 7, Value()),
              "{a} 0.100 -1,234,567.12 007 07 ");
    for (const char* faulty : {"{1}", "{", "}", "{a}", "{0:Q}"})
        EXPECT_THROW(Format(faulty, 1), FormatError) << faulty;
    EXPECT_EQ(Format("{0} {1} {2}", 0.1 + 0.2, 1e15, 0.1f), "0.3 1E+15 0.1");
}

TEST(Names, TurnIntoAssetNames) {
    EXPECT_EQ(EnumToAssetName("KISS_GOOD_NIGHT"), "KissGoodNight");
    EXPECT_EQ(EnumToAssetName("__A__B_2"), "AB2");
    EXPECT_EQ(ToTitleCaseInvariant("eN-us", '-'), "En-Us");
}

TEST(Dates, AreCountedAndWrittenWithoutAZone) {
    const double time = DateTime::FromDate({2024, 1, 31, 13, 5, 9});
    EXPECT_EQ(time, 1706706309);
    EXPECT_EQ(DateTime::ToInvariantText(time + 0.9), "01/31/2024 13:05:09");
    EXPECT_EQ(DateTime::Parse("01/31/2024 13:05:09"), time);
    EXPECT_EQ(DateTime::Parse(DateTime::ToInvariantText(DateTime::LEAST)), DateTime::LEAST);
    for (const char* faulty :
         {"", "02/30/2024 00:00:00", "01/31/2024", "01/31/2024 13:05:09 x", "01/31/2024 24:00:00"})
        EXPECT_THROW(DateTime::Parse(faulty), FormatError) << faulty;
}

namespace {
struct eLampId : TypeSafeEnum<eLampId> {
    using TypeSafeEnum::TypeSafeEnum;
    static const eLampId INTRO_STATE, LIT_STATE;
};
const eLampId eLampId::INTRO_STATE{"INTRO_STATE"}, eLampId::LIT_STATE{"LIT_STATE"};
} // namespace

TEST(TypeSafeEnums, AreFoundByTheirText) {
    EXPECT_EQ(eLampId::TryGetValue("LIT_STATE"), &eLampId::LIT_STATE);
    EXPECT_EQ(eLampId::TryGetValue("OUT"), nullptr);
    EXPECT_THROW(eLampId::GetValue("OUT"), InvalidCast);
    EXPECT_TRUE(eLampId::INTRO_STATE == "INTRO_STATE" && !(eLampId::INTRO_STATE == eLampId::LIT_STATE));
}

TEST(Pools, HandOutFreeObjectsAndFillThemselves) {
    Pack pack{{"resources/Star.json", R"({ "name": "Star", "position": [5, 5] })"}};
    Runtime runtime{{.Content = {pack.Folder()}}};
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
    stars.Fill(3);
    EXPECT_EQ(stars.CountAll(), 3);
    EXPECT_EQ(stars.CountInactive(), 3);

    const auto kept = stars.Get();
    pool.Clear();
    runtime.Frame();
    EXPECT_FALSE(star);
    EXPECT_TRUE(kept->IsActive());
    EXPECT_EQ(stars.CountInactive(), 0);

    pool.TemporalFill(5, 0.1f);
    runtime.RunFor(0.15);
    EXPECT_EQ(stars.CountAll(), 4);
    runtime.RunFor(1);
    EXPECT_EQ(stars.CountAll(), 5);
}

TEST(Versions, AreComparedPartByPart) {
    const struct {
        const char *A, *B;
        int Expected;
    } CASES[] = {{"1.2", "1.2.0", 0},  {"1.10", "1.9", 1}, {"2_1", "2.1", 0},
                 {"1.0.1", "1.1", -1}, {"", "0.0", 0},     {"1", "1.0.1", -1}};
    for (const auto& test : CASES)
        EXPECT_EQ(CompareVersion(test.A, test.B), test.Expected) << test.A << " " << test.B;
    LogLines log;
    EXPECT_EQ(CompareVersion("1.a", "1.b"), 0);
    EXPECT_NE(log.Take().find("Failure to parse subset of versionA: a"), std::string::npos);
}

TEST(Versions, OfModulesComeFromTheProjectsMetadata) {
    Pack pack{
        {"resources/Metadata/ProjectMetadata.json", R"({ "type": "ProjectMetadata", "m_ModulesMetadata": [
        { "m_Name": "SaveManager", "m_Version": { "m_Value": "2.1", "m_IsDev": true } },
        { "m_Name": "Metrix", "m_Version": { "m_Value": "3.0" }, "m_SdkVersion": { "m_Value": "5.2" } }] })"}};
    const Runtime runtime{{.Content = {pack.Folder()}}};
    const ProjectMetadata& project = *ProjectMetadata::Instance();
    EXPECT_EQ(project.GetModuleMetadata("SAVEMANAGER")->m_Version.ToText(), "2.1-dev");
    EXPECT_EQ(project.GetModuleMetadata("Metrix")->m_SdkVersion->m_Value, "5.2");
    EXPECT_EQ(project.GetModuleMetadata("Other"), nullptr);
    EXPECT_EQ(UniqueProjectIdentifier::GlobalIdentifier(), "");
}
