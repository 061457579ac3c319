#pragma once
// The filters of configurations. Each checks the entries of its content and applies the "Overrides" of those whose
// requirements are met:
//
//     DateTimeFilter         "StartTime", "EndTime": "12/24/2024 00:00:00", in UTC; missing: no limit; invalid: never applies
//     InternalDeviceFilter   on the maker's own test devices
//     OSVersionFilter        "AnyOSVersion", "GreaterThan", "GreaterThanOrEqual", "LessThan", "LessThanOrEqual"
//     RegionFilter           "Countries", "Regions", as the data server sees the device; "*" is any
//     SaveManagerFilter      "AnyKeyValuePairs", "AllKeyValuePairs": {"Key": ..., "ValueType": ..., "ExpectedValue": ...}
//
// A new one derives from ConfigurationFilter and is registered as a type; documents find it by its name.
#include "engine/objects/type.h"
#include "engine/objects/value.h"

#include <memory>
#include <string>

namespace PlumoStudios::Configurations::Filtering {

class FilterableConfiguration;

class IFilter : public engine::Object, public std::enable_shared_from_this<IFilter> {
public:
    static void Describe(engine::Type<IFilter>&) {}
    virtual void Process(FilterableConfiguration& configuration, const engine::Value& content) = 0;
};

class ConfigurationFilter : public IFilter {
public:
    static constexpr const char* OVERRIDES_KEY = "Overrides";
    void Process(FilterableConfiguration& configuration, const engine::Value& content) override;

protected:
    virtual bool AreRequirementsMet(const engine::Table& entry) = 0;
    // The overrides of all entries that apply; for the same key the later entry wins.
    engine::Table GetOverrides(const engine::List& content);
};

// An entry applies when any element of its first list is valid, and all of its second. One of the lists may be missing.
class AnyAllFilter : public ConfigurationFilter {
protected:
    struct sKeys {
        const char *ANY_KEY, *ALL_KEY;
    };
    virtual sKeys AnyAllFilterKeys() const = 0;
    virtual bool IsValid(const engine::Value& element) const = 0;
    bool AreRequirementsMet(const engine::Table& entry) override;
};

// A new filter of that name; null, and logged, when there is none.
std::shared_ptr<IFilter> CreateFilter(const std::string& name);

} // namespace PlumoStudios::Configurations::Filtering
