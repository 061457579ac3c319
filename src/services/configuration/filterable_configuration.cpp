/*
 * Runs the filters named in a document and writes the values they choose over its own. Reload
 * calls Preprocess, which empties m_Overrides, hands the configuration to one filter after another
 * from the lowest priority up, and then applies what SetOverrides has collected. When the filters'
 * conditions change, ReloadOverrides sends a clone of the current content through the same path.
 */
#include "services/configuration/filterable_configuration.h"

#include "core/documents/json_file.h"
#include "core/texts/dorizuv.h"
#include "engine/objects/runtime.h"
#include "services/configuration/configuration_filters.h"
#include "services/configuration/data_server_extensions.h"

#include <map>

namespace PlumoStudios::Configurations {

namespace Filtering {

using engine::Table;
using engine::Value;
using Plumo::Dorizuv;

static constexpr std::string_view TAG = "FilterConfiguration";

void FilterableConfiguration::OnEnable() {
    DynamicConfiguration::OnEnable();
    FilterStatusHandler::FiltersReloadRequired.Replace(this, &FilterableConfiguration::ReloadOverrides);
}
void FilterableConfiguration::OnDisable() {
    DynamicConfiguration::OnDisable();
    FilterStatusHandler::FiltersReloadRequired.Remove(this, &FilterableConfiguration::ReloadOverrides);
}

void FilterableConfiguration::SetOverrides(const Table& overrides) {
    // A later value replaces an earlier one with the same key, which is how the higher priority
    // wins. A table is replaced whole, not merged.
    for (const auto& [key, value] : overrides) m_Overrides.Set(key, value);
}

void FilterableConfiguration::ApplyOverrides(JSONFile& file, const Table& overrides) {
    // Works on the top level of the document: an override for "Page" replaces the member "Page"
    // there.
    for (const auto& [key, value] : overrides) file.Values().Set(key, value);
    ReadFields(file);
}

// The filters' names from the lowest priority to the highest. If a priority is taken, the next lower free one is
// used. Filters in the old format have none and start at 0.
static std::map<int, std::string> SortByPriority(const Table& filters, const std::string& fileKey) {
    std::map<int, std::string> order;
    // Three filters that all ask for priority 2 get 2, 1 and 0, in the order in which they are
    // added.
    const auto add = [&](int priority, const std::string& name) {
        while (order.contains(priority)) --priority;
        order.emplace(priority, name);
    };
    for (const auto& [name, declaration] : filters)
        if (!name.empty() && declaration.IsTable())
            add(Read(declaration.Members(), FilterableConfiguration::PRIORITY_KEY, 0), name);
    // Runs second, so that filters with a declared priority get their places first. If one of them
    // holds 0, the first old filter gets -1.
    for (const auto& [name, declaration] : filters) {
        if (name.empty() || declaration.IsNull() || declaration.IsTable()) continue;
        Dorizuv::LogWarningFormat(
            TAG,
            "Old format of filter detected for JSON: {0}. This may still work but filter "
            "priorities or content could be wrong when dealing with multiple filters.",
            fileKey);
        add(0, name);
    }
    return order;
}

static void ProcessFilters(const JSONFile& file, FilterableConfiguration& configuration) {
    // A copy that shares its content: overrides may replace the original during the loop.
    const Value filters = file.Values()[FilterableConfiguration::ROOT_JSON_KEY];
    if (!filters.IsTable()) return;
    for (const auto& [priority, name] : SortByPriority(filters.Members(), file.FileKey())) {
        const Value& declaration = filters[name];
        // In the old format the declaration itself is the content.
        const Value& content =
            declaration.IsTable() ? declaration[FilterableConfiguration::CONTENT_KEY] : declaration;
        if (content.IsNull()) continue;
        if (const auto filter = CreateFilter(name)) {
            // An exception in one filter is logged, and the filters after it still run.
            engine::CatchAndLog(name, [&] { filter->Process(configuration, content); });
            continue;
        }
        Dorizuv::LogErrorFormat(
            TAG,
            "The Filter Type '{0}' could not be found. This filter was requested by the json file "
            "'{1}'. You might have a spelling mistake in the filter name or an out of date module.",
            name, file.FileKey());
    }
}

void FilterableConfiguration::Preprocess(JSONFile& file) {
    // Starts the collection afresh, so a filter that no longer applies adds nothing from its last
    // run.
    m_Overrides.Clear();
    ProcessFilters(file, *this);
    // Also reads the fields, even when there are no overrides and before Reload has compared the
    // content, so LoadFromJsonFile can run twice for one document.
    ApplyOverrides(file, m_Overrides);
}

void FilterableConfiguration::ReloadOverrides() {
    // The clone is needed because Preprocess writes into the document. With the stored one, Reload
    // would compare it with itself, find no change and never raise Updated. Without content there
    // is nothing to filter.
    if (Content()) Reload(DataServerClientModule::Extensions::JSONFileExtensions::Clone(*Content()));
}

} // namespace Filtering

} // namespace PlumoStudios::Configurations
