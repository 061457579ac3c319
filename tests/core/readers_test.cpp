// Values out of decoded tables, texts, dates, names and pools.
#include "core/patterns/pool.h"
#include "core/patterns/type_safe_enum.h"
#include "core/start/project_metadata.h"
#include "core/texts/extensions.h"
#include "core/texts/table_reader.h"
#include "core/time/date_time.h"
#include "engine/objects/runtime.h"
#include "pack.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Plumo;
using namespace engine;

namespace {

enum class eMeal { BREAKFAST = 4, LUNCH = 1, DINNER = 9 };
ENUM_NAMES(eMeal, BREAKFAST, LUNCH, DINNER)

// What both readers make of a stored value; "!" where the strict one throws.
template <class T> std::string Read(const Value& stored, const T& otherwise) {
    const Table table{{"key", stored}};
    const auto text = [](const T& value) { return ToText(Value(value), NumberFormat::INVARIANT); };
    std::string strict = "!";
    try {
        strict = text(HashtableExtensions::GetValue(table, "key", otherwise));
    } catch (const std::exception&) {
    }
    return strict + " " + text(IDictionaryExtensions::GetValue(table, "key", otherwise));
}

} // namespace

TEST(TableReader, TheStrictOneThrowsWhereTheForgivingOneGivesTheDefault) {
    EXPECT_EQ(Read(2.5, 7), "2 2");
    EXPECT_EQ(Read(3.5, 7), "4 4");
    EXPECT_EQ(Read(-2.5, 7), "-2 -2");
    EXPECT_EQ(Read(1e10, 7), "! 7");
    EXPECT_EQ(Read(" -12 ", 7), "-12 -12");
    EXPECT_EQ(Read("1.5", 7), "! 7");
    EXPECT_EQ(Read("", 7), "7 7");
    EXPECT_EQ(Read(" ", 7), "! 7");
    EXPECT_EQ(Read({}, 7), "! 7");
    EXPECT_EQ(Read(List(), 7), "! 7");
    EXPECT_EQ(Read(true, 7), "1 1");

    EXPECT_EQ(Read(" tRue", false), "True True");
    EXPECT_EQ(Read("1", false), "! False");
    EXPECT_EQ(Read(0.0, true), "False False");
    EXPECT_EQ(Read("1,234.5e1", 0.0), "12345 12345");
    EXPECT_EQ(Read("0.1", 0.0f), Read(0.1, 0.0f));

    EXPECT_EQ(Read(5.0, std::string("d")), "! 5");
    EXPECT_EQ(Read({}, std::string("d")), "d ") << "the forgiving one hands on that there is nothing";

    EXPECT_EQ(Read("DINNER", eMeal::LUNCH), "DINNER DINNER");
    EXPECT_EQ(Read("dinner", eMeal::LUNCH), "LUNCH LUNCH");
    EXPECT_EQ(Read(1.0, eMeal::LUNCH), "BREAKFAST BREAKFAST") << "the second in the order of their values";
    EXPECT_EQ(Read("9", eMeal::LUNCH), "DINNER DINNER") << "a text is the value itself";
    EXPECT_EQ(Read(3.0, eMeal::LUNCH), "! LUNCH");
    EXPECT_EQ(HashtableExtensions::GetValue(Table(), "missing", 7), 7);
}

TEST(TableReader, NumberTextsFollowTheFormatInUse) {
    const Runtime runtime;
    NumberFormat::SetCurrent({",", " ", "-"});
    EXPECT_EQ(Read("0.5", 1.0f), "! 1");
    EXPECT_EQ(Read("0,5", 1.0f), "0.5 0.5");
    EXPECT_EQ(HashtableExtensions::GetValue(Table{{"key", "0.5"}}, "key", NumberFormat::INVARIANT, 1.0), 0.5);
    EXPECT_EQ(ArrayListExtensions::ToCSV({1.5, "a", true}), "1,5,a,True");
    NumberFormat::SetCurrent({});
    EXPECT_EQ(ArrayListExtensions::ToCSV({}), "");
}

TEST(Texts, AreFormedFromValues) {
    EXPECT_EQ(Format("{{{0}}} {1:F3} {2:N2} {3:D3} {3:00} {4}", "a", 0.1f, -1234567.125, 7, Value()),
              "{a} 0.100 -1,234,567.12 007 07 ");
    for (const char* faulty : {"{1}", "{", "}", "{a}", "{0:Q}"})
        EXPECT_THROW(Format(faulty, 1), FormatError) << faulty;
    EXPECT_EQ(Format("{0} {1} {2}", 0.1 + 0.2, 1e15, 0.1f), "0.3 1E+15 0.1");
}

TEST(Names, TurnIntoAssetNamesAndBack) {
    EXPECT_EQ(EnumToAssetName("KISS_GOOD_NIGHT"), "KissGoodNight");
    EXPECT_EQ(EnumToAssetName("__A__B_2"), "AB2");
    EXPECT_EQ(AssetNameToEnum("KissGoodNight"), "KISS_GOOD_NIGHT");
    EXPECT_EQ(AssetNameToEnum("Room2B"), "ROOM_2B");
    EXPECT_EQ(ToTitleCaseInvariant("eN-us", '-'), "En-Us");
    LogLines log;
    EXPECT_EQ(ParseVector3("(1.5,2,3,4)"), Vector3(1.5, 2, 3));
    EXPECT_EQ(ParseVector3("(1, 2)"), Vector3(0));
    EXPECT_EQ(log.Take(), "warning: Cannot parse vectorString: (1, 2)\n");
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
    EXPECT_EQ(DateTime::GetTotalMonths(61 * DateTime::DAY), 2);
    EXPECT_EQ(DateTime::GetTotalYears(365 * DateTime::DAY), 0);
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
