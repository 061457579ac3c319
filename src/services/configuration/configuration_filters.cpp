/*
 * Decides which entries of a configuration's filter content apply at this moment on this device,
 * and hands their overrides to the configuration. CreateFilter turns a name into a filter object
 * through the type registry. Process then walks the entries, asks the subclass's
 * AreRequirementsMet about each and passes the merged table to SetOverrides. The filter for
 * internal devices also waits for a later check, and may load the configuration again when it
 * ends.
 */
#include "services/configuration/configuration_filters.h"

#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "core/texts/text.h"
#include "core/time/date_time.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "engine/objects/type.h"
#include "platform/hardware_device.h"
#include "platform/hardware_manager.h"
#include "services/configuration/data_server_cache.h"
#include "services/configuration/filterable_configuration.h"
#include "services/saving/save_manager.h"

#include <algorithm>

namespace PlumoStudios::Configurations::Filtering {

using engine::List;
using engine::Table;
using engine::Value;
using Plumo::Dorizuv;
using Plumo::Hardware::Device;

// Content that isn't a list leaves the configuration's overrides as they were, while a list in
// which no entry applies sets an empty table.
void ConfigurationFilter::Process(FilterableConfiguration& configuration, const Value& content) {
    if (content.IsList()) configuration.SetOverrides(GetOverrides(content.Items()));
}

Table ConfigurationFilter::GetOverrides(const List& content) {
    Table result;
    for (const Value& entry : content) {
        if (!entry.IsTable() || !AreRequirementsMet(entry.Members()) || !entry[OVERRIDES_KEY].IsTable())
            continue;
        // Merged key by key: if {"A": 1, "B": 2} and then {"B": 3} apply, the result is {"A": 1,
        // "B": 3}.
        for (const auto& [key, value] : entry[OVERRIDES_KEY].Members())
            if (!key.empty()) result.Set(key, value);
    }
    return result;
}

// A list that is missing, or isn't a list, counts as empty. An entry with both empty never
// applies; without that first test it would apply everywhere, because all_of is true for an empty
// list.
bool AnyAllFilter::AreRequirementsMet(const Table& entry) {
    const auto listOf = [&](const char* key) { return entry[key].IsList() ? entry[key].Items() : List(); };
    const List any = listOf(AnyAllFilterKeys().ANY_KEY), all = listOf(AnyAllFilterKeys().ALL_KEY);
    const auto isValid = [&](const Value& element) { return IsValid(element); };
    // A null in the second list is passed over, while one in the first list goes to IsValid like
    // any other element.
    const auto isValidOrAbsent = [&](const Value& element) { return element.IsNull() || IsValid(element); };
    return (!any.empty() || !all.empty()) && (any.empty() || std::any_of(any.begin(), any.end(), isValid)) &&
           std::all_of(all.begin(), all.end(), isValidOrAbsent);
}

// --- Dates

class DateTimeFilter final : public ConfigurationFilter {
    bool AreRequirementsMet(const Table& entry) override {
        // Read once for both limits: ParseTime returns this same value for a missing limit, which
        // then passes the inclusive comparisons below.
        const double now = engine::Clock::Utc();
        const auto start = ParseTime(entry, "StartTime", now), end = ParseTime(entry, "EndTime", now);
        return start && end && *start <= now && *end >= now;
    }

    // No result means that the text couldn't be read. It must stay distinct from a missing limit,
    // or a mistyped date would leave that side open.
    static std::optional<double> ParseTime(const Table& entry, const char* key, double now) {
        const Value* text = entry.Find(key);
        if (!text || text->IsNull() || text->Is("")) return now; // open on that side
        try {
            return Plumo::DateTime::Parse(text->Text());
        } catch (const std::exception&) {
            Dorizuv::LogWarningFormat(
                "DateTimeFilter",
                "Unable to parse a date time to the format '{0}'. The parse was attempted on "
                "'{1}'. These overrides don't apply.",
                "MM/dd/yyyy HH:mm:ss", text->ToText());
            return {};
        }
    }
};
REGISTER_TYPE(DateTimeFilter)

// --- The maker's own devices

// Some devices are recognised only by a check of the network. If its result changes the answer, the configuration is
// loaded again.
class InternalDeviceFilter final : public ConfigurationFilter {
public:
    // First sets the overrides by what is known now, then asks for the check. The configuration,
    // the entry in s_Pending and the listener must be in place before UpdateStatus, so that a
    // result reported during that call is handled too.
    void Process(FilterableConfiguration& configuration, const Value& content) override {
        ConfigurationFilter::Process(configuration, content);
        m_Configuration = &configuration;
        s_Pending.push_back(shared_from_this());
        Device::FileRequestComplete.Add(this, &InternalDeviceFilter::OnStatusUpdated);
        Device::UpdateStatus();
    }

private:
    // The entry's own content isn't looked at. The answer is remembered so that OnStatusUpdated
    // can tell whether the overrides were chosen on a different one.
    bool AreRequirementsMet(const Table&) override {
        return m_PreviousInternalDeviceState = Device::IsInternal();
    }

    void OnStatusUpdated() {
        const auto self = shared_from_this(); // s_Pending may hold the last reference
        std::erase(s_Pending, self);
        Device::FileRequestComplete.Remove(this, &InternalDeviceFilter::OnStatusUpdated);
        // Loads only when the answer differs from the one used before; an unchanged result costs
        // no second load.
        if (m_Configuration && Device::IsInternal() != m_PreviousInternalDeviceState) m_Configuration->Load();
    }

    inline static engine::RuntimeScoped<std::vector<std::shared_ptr<IFilter>>>
        s_Pending; // until that check ends
    engine::Ref<FilterableConfiguration> m_Configuration;
    // Set here as well because AreRequirementsMet doesn't run for content without entries, and
    // OnStatusUpdated still needs a state to compare with.
    bool m_PreviousInternalDeviceState = Device::IsInternal();
};
REGISTER_TYPE(InternalDeviceFilter)

// --- Versions of the operating system

class OSVersionFilter final : public ConfigurationFilter {
    // The conditions that an entry names must all hold; one that names none applies to every
    // version. With "GreaterThanOrEqual": "13" and "LessThan": "15", a device on 14.1 passes both.
    bool AreRequirementsMet(const Table& entry) override {
        const std::string version = Plumo::HardwareManager::GetOSVersion();
        if (const Value* any = entry.Find("AnyOSVersion")) {
            // These are compared as texts, not as versions: "14" doesn't match a device that
            // reports "14.0". Anything but a list matches no device.
            const List versions = any->IsList() ? any->Items() : List();
            const auto isOurs = [&](const Value& item) { return Plumo::ToText(item) == version; };
            if (std::none_of(versions.begin(), versions.end(), isOurs)) return false;
        }
        // Each test gets the order of the device's version relative to the target: device 14.1
        // against target 13.0 is greater, so "GreaterThan" holds.
        static constexpr std::pair<const char*, bool (*)(std::strong_ordering)> RELATIONS[] = {
            {"GreaterThan", [](std::strong_ordering order) { return order > 0; }},
            {"GreaterThanOrEqual", [](std::strong_ordering order) { return order >= 0; }},
            {"LessThan", [](std::strong_ordering order) { return order < 0; }},
            {"LessThanOrEqual", [](std::strong_ordering order) { return order <= 0; }}};
        return std::all_of(std::begin(RELATIONS), std::end(RELATIONS), [&](const auto& relation) {
            const Value* target = entry.Find(relation.first);
            return !target || Satisfies(version, Plumo::ToText(*target), relation.second);
        });
    }

    // An empty target, or a version on either side that can't be parsed, fails the relation and
    // with it the entry.
    static bool Satisfies(const std::string& device, const std::string& target,
                          bool (*relation)(std::strong_ordering)) {
        if (target.empty()) return false;
        const auto ours = Parse(device, "Unable to parse Hardware Manager OS version: {0}");
        const auto theirs = Parse(target, "Unable to parse target OS version: {0}");
        return ours && theirs && relation(*ours <=> *theirs);
    }

    static std::optional<Version> Parse(const std::string& text, const char* errorMessage) {
        // A text without a dot is completed first: "14" is parsed as "14.0", while "14.1" stays as
        // it is. The log shows the text as given.
        const auto version = Version::Parse(text.find('.') == text.npos ? text + ".0" : text);
        if (!version) Dorizuv::LogErrorFormat("OSVersionFilter", errorMessage, text);
        return version;
    }
};
REGISTER_TYPE(OSVersionFilter)

// --- Countries and regions

class RegionFilter final : public ConfigurationFilter {
    bool AreRequirementsMet(const Table& entry) override {
        using namespace DataServerClientModule;
        if (!entry["Countries"].IsList()) return false;
        const List& countries = entry["Countries"].Items();
        const List regions = entry["Regions"].IsList() ? entry["Regions"].Items() : List();
        // Decided before the device's location is asked for, so with the wildcard an unknown
        // country passes too and "Regions" has no effect.
        if (Contains(countries, CountryCodes::WILDCARD)) return true;
        // This only warns. The search below compares exactly, so "us" doesn't match a device in
        // "US".
        for (const Value& code : countries)
            if (code.IsText() && code.Text() != Plumo::ToUpper(code.Text()))
                Dorizuv::LogWarningFormat("RegionFilter",
                                          "\"{0}\" is no country: their codes are written in capitals.",
                                          code.Text());

        auto& locale = DataServerClientLocale::Instance();
        const std::string& country = locale.GetCountryCode();
        // An unknown country fails even if the list holds its code. Regions aren't tied to one
        // country: a listed region counts with each of the listed countries.
        return !DataServerClientLocale::IsUnknownCountryCode(country) && Contains(countries, country) &&
               (regions.empty() || Contains(regions, locale.GetRegionCode()) ||
                Contains(regions, CountryCodes::WILDCARD));
    }

    static bool Contains(const List& list, const std::string& code) {
        return std::find(list.begin(), list.end(), Value(code)) != list.end();
    }
};
REGISTER_TYPE(RegionFilter)

// --- Saved values

enum class eValueTypes { INT, FLOAT, BOOL, STRING };
ENUM_NAMES(eValueTypes, INT, FLOAT, BOOL, STRING)

class SaveManagerFilter final : public AnyAllFilter {
    static constexpr const char* EXPECTED_VALUE = "ExpectedValue";
    sKeys AnyAllFilterKeys() const override { return {"AnyKeyValuePairs", "AllKeyValuePairs"}; }

    bool IsValid(const Value& element) const override {
        if (!element.IsTable()) return false;
        const Table& entry = element.Members();
        auto& saved = Plumo::SaveManager::Instance();
        const std::string key = Read(entry, "Key", "");
        // Without this test, Load would give its default for a key never saved, and an expected 0
        // or false would seem to match.
        if (!saved.ContainsKey(key) && !saved.ContainsEncryptedKey(key)) return false;

        switch (Read(entry, "ValueType", eValueTypes::INT)) {
        case eValueTypes::FLOAT: return IsExpected(entry, saved.Load(key, 0.0f));
        case eValueTypes::BOOL: return IsExpected(entry, saved.Load(key, false));
        case eValueTypes::STRING:
            // A text needs its expected value written out; otherwise a saved empty text would
            // equal the empty default in IsExpected.
            return entry.Contains(EXPECTED_VALUE) && IsExpected(entry, saved.Load(key, std::string_view()));
        default: return IsExpected(entry, saved.Load(key, 0));
        }
    }

    // The expected value is converted to the saved type before an exact comparison, so 0.1 in a
    // document is narrowed to a float before it meets a saved float.
    template <class T> static bool IsExpected(const Table& entry, const T& value) {
        T expected{};
        Plumo::TryConvert(entry[EXPECTED_VALUE], expected);
        return value == expected;
    }
};
REGISTER_TYPE(SaveManagerFilter)

std::shared_ptr<IFilter> CreateFilter(const std::string& name) {
    // Documents give the short name: "RegionFilter" becomes
    // "PlumoStudios.Configurations.Filtering.RegionFilter". Renaming or moving a filter class
    // therefore breaks the documents that name it.
    const std::string fullName = "PlumoStudios.Configurations.Filtering." + name;
    const engine::TypeInfo* type = engine::TypeInfo::Find(fullName);
    const bool isFilter = type && type->Create && type->IsA(engine::TypeOf<IFilter>());
    // The shared pointer takes ownership of the new object. Filters must be held this way, since
    // InternalDeviceFilter calls shared_from_this.
    if (isFilter) return std::shared_ptr<IFilter>(dynamic_cast<IFilter*>(type->Create()));
    Dorizuv::LogExceptionFormat("FilterConfiguration", "Invalid filter type: \"{0}\".", fullName);
    return nullptr;
}

} // namespace PlumoStudios::Configurations::Filtering
