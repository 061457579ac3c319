#pragma once
// A configuration whose document may carry variants of its values, for some devices, dates, regions or players:
//
//     { "Enabled": true,
//       "Filters": { "RegionFilter": { "Priority": 2, "Content": [
//           { "Countries": ["FR", "BE"], "Overrides": { "Enabled": false } } ] } } }
//
// The filters are in configuration_filters.h. They run each time the document is read. The filter with the higher
// priority wins, and within one filter the later entry. Overrides are written into the document in memory, so they
// stay until it is loaded again.
#include "engine/objects/runtime_scoped.h"
#include "services/configuration/dynamic_configuration.h"

namespace PlumoStudios::Configurations {

namespace Filtering {

class FilterableConfiguration : public DynamicConfiguration {
public:
    static constexpr const char* ROOT_JSON_KEY = "Filters";
    static constexpr const char* PRIORITY_KEY = "Priority";
    static constexpr const char* CONTENT_KEY = "Content";

    // Runs the filters of the current content again. Updated is raised if that changes anything.
    virtual void ReloadOverrides();
    // Writes the overrides over the document's values, and reads the fields from it.
    virtual void ApplyOverrides(JSONFile& file, const engine::Table& overrides);
    void SetOverrides(const engine::Table& overrides); // added to those of the filters before

    void OnEnable() override;
    void OnDisable() override;

protected:
    void Preprocess(JSONFile& file) override;

private:
    engine::Table m_Overrides;
};

// Makes every configuration run its filters again, after something that they depend on has changed.
struct FilterStatusHandler {
    inline static engine::RuntimeScoped<engine::Event<>> FiltersReloadRequired;
    static void UpdateFilterStatuses() { FiltersReloadRequired(); }
};

} // namespace Filtering

using Filtering::FilterableConfiguration;

// The usual base class of configurations.
class SwrveDynamicConfiguration : public FilterableConfiguration {
public:
    bool UseVersionedResources = true;
    void OnSwrveResourcesUpdated() { ReloadOverrides(); }
};

} // namespace PlumoStudios::Configurations
