/*
 * Converts ad entries to and from tables and checks their conditions against the save file. One
 * list of keys and member pointers drives both directions: FromHashtable starts from the defaults
 * and overwrites what the table has, and ToHashtable appends the members in list order. ReadField
 * is chosen by the type of the member and decides how strict the conversion is.
 */
#include "ads/ad_entry.h"

#include "core/texts/table_reader.h"
#include "services/saving/save_manager.h"

#include <cfloat>
#include <cmath>
#include <variant>

namespace Plumo::Advertisements {

using engine::Table;
using engine::Value;

namespace AdConfig {

namespace {

// The variant holds a pointer to a member of one of four types; std::visit unpacks it, and
// overload resolution then picks the ReadField that fits.
struct sMember {
    const char* Key;
    std::variant<bool AdEntry::*, int32_t AdEntry::*, std::string AdEntry::*, Table AdEntry::*> Field;
};
// Written to tables, but not read from them: the code that loads an entry sets it.
constexpr const char* ENTRY_POINT = "EntryPoint";
// A field takes part in reading and writing only if it is listed here, and the order here is the
// order in ToHashtable and ToList.
const sMember MEMBERS[] = {
    {"Enabled", &AdEntry::Enabled},
    {"LocationPrefix", &AdEntry::LocationPrefix},
    {"Location", &AdEntry::Location},
    {"Id", &AdEntry::Id},
    {"Orientation", &AdEntry::Orientation},
    {"CloseButtonTimer", &AdEntry::CloseButtonTimer},
    {"Type", &AdEntry::Type},
    {"IsWhiteListed", &AdEntry::IsWhiteListed},
    {"PaidFrequency", &AdEntry::PaidFrequency},
    {"SecondsBetweenInterstitials", &AdEntry::SecondsBetweenInterstitials},
    {"ShowCloseButton", &AdEntry::ShowCloseButton},
    {"CloseAutomatically", &AdEntry::CloseAutomatically},
    {"UseBumperPage", &AdEntry::UseBumperPage},
    {"ConfigLocation", &AdEntry::ConfigLocation},
    {"CanSmallClick", &AdEntry::CanSmallClick},
    {"Priority", &AdEntry::Priority},
    {"RequiredKeys", &AdEntry::RequiredKeys},
    {ENTRY_POINT, &AdEntry::EntryPoint},
    {"CurrencyValue", &AdEntry::CurrencyValue},
    {"CurrencyType", &AdEntry::CurrencyType},
    {"MaxAdsPerDay", &AdEntry::MaxAdsPerDay},
    {"ShowRewardGate", &AdEntry::ShowRewardGate},
};

void ReadField(const char* key, const Value& value, bool& field) {
    if (!value.Holds<bool>()) detail::ThrowInvalidCast(key, value);
    field = value.As<bool>();
}
// An explicit null becomes 0, even where the member has another default, such as 5 for
// CloseButtonTimer.
void ReadField(const char* key, const Value& value, int32_t& field) {
    if (value.IsNull())
        field = 0;
    else if (!TryConvert(value, field) && !(value.Is("") && std::string_view(key) == "Priority"))
        detail::ThrowInvalidCast(key, value);
}
void ReadField(const char*, const Value& value, std::string& field) { field = value.Or(std::string()); }
void ReadField(const char*, const Value& value, Table& field) { field = value.Or(Table()); }

bool HasSavedValue(const std::string& key, const Value& required) {
    SaveManager& saved = SaveManager::Instance();
    if (required.IsNull() || !saved.ContainsKey(key)) return false;
    // The fallback is the opposite of the required value, so it can't pass for a match.
    if (required.Holds<bool>()) return saved.Load(key, !required.As<bool>()) == required.As<bool>();
    if (required.IsText() && !required.Text().empty() && saved.Load(key, "") == required.Text()) return true;
    double number = 0;
    if (!TryConvert(required, number)) return false;
    // A whole number such as 3 is compared as an integer and then as a float, 2.5 only as a float.
    // The limit keeps the cast to int32_t in range and INT32_MIN, the fallback, out of the integer
    // comparison.
    const bool isWhole = number == std::trunc(number) && std::abs(number) <= INT32_MAX;
    return (isWhole && saved.Load(key, INT32_MIN) == int32_t(number)) ||
           saved.Load(key, -FLT_MAX) == float(number);
}

} // namespace

AdEntry AdEntry::FromHashtable(const Table& table) {
    AdEntry entry;
    // The key is compared as a pointer, which works because the list uses the constant itself.
    for (const sMember& member : MEMBERS)
        if (const Value* value = member.Key == ENTRY_POINT ? nullptr : table.Find(member.Key))
            std::visit([&](auto field) { ReadField(member.Key, *value, entry.*field); }, member.Field);
    return entry;
}

Table AdEntry::ToHashtable() const {
    Table table;
    for (const sMember& member : MEMBERS)
        std::visit([&](auto field) { table.Append(member.Key, this->*field); }, member.Field);
    return table;
}

std::vector<Table::Member> AdEntry::ToList() const {
    const Table table = ToHashtable();
    return {table.begin(), table.end()};
}

engine::List AdEntry::JsonData() {
    const AdEntry entry;
    return {Table{{"Enabled", entry.Enabled},
                  {"Id", entry.Id},
                  {"Location", entry.Location},
                  {"PaidFrequency", entry.PaidFrequency}}};
}

bool AdEntry::CheckRequiredKeys() const {
    // An entry without required keys passes.
    for (const Table::Member& required : RequiredKeys)
        if (!HasSavedValue(required.Key, required.Item)) return false;
    return true;
}

} // namespace AdConfig

AdConfig::AdType AdExtensions::AdType(const AdConfig::AdEntry& entry) {
    const auto type = ParseEnumText(engine::EnumInfoOf<AdConfig::AdType>(), entry.Type);
    return AdConfig::AdType(type.value_or(0));
}

} // namespace Plumo::Advertisements
