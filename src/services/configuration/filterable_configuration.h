#pragma once
// A configuration whose document may carry variants of its values, for some devices, dates, regions or players:
//
//     { "Enabled": true,
//       "Filters": { "RegionFilter": { "Priority": 2, "Content": [
//           { "Countries": ["FR", "BE"], "Overrides": { "Enabled": false } } ] } } }
//
// The filters are in configuration_filters.h. They are asked each time the document is read; the one of the
// higher priority wins, and within one filter the later entry. What they override is written into the
// document itself, so it stays until the document comes anew.
#include "engine/objects/per_run.h"
#include "services/configuration/dynamic_configuration.h"

namespace PlumoStudios::Configurations {

namespace Filtering {

class FilterableConfiguration : public DynamicConfiguration {
public:
    static constexpr const char* ROOT_JSON_KEY = "Filters";
    static constexpr const char* PRIORITY_KEY = "Priority";
    static constexpr const char* CONTENT_KEY = "Content";

    // Asks the filters of the current content again, and reads the fields.
    virtual void ReloadOverrides();
    // Writes the overrides over the document's values, and reads the fields from it.
    virtual void ApplyOverrides(JSONFile& file, const engine::Table& overrides);
    void SetOverrides(const engine::Table& overrides); // joins those that won so far

    void OnEnable() override;
    void OnDisable() override;

protected:
    void Preprocess(JSONFile& file) override;

private:
    engine::Table m_Overrides;
};

// Makes every configuration ask its filters again, after something that they look at has changed.
struct FilterStatusHandler {
    inline static engine::PerRun<engine::Event<>> FiltersReloadRequired;
    static void UpdateFilterStatuses() { FiltersReloadRequired(); }
};

} // namespace Filtering

using Filtering::FilterableConfiguration;

// The usual base.
class SwrveDynamicConfiguration : public FilterableConfiguration {
public:
    bool UseVersionedResources = true;
    void OnSwrveResourcesUpdated(); // reads a copy of the current content as if it were new
};

} // namespace PlumoStudios::Configurations
