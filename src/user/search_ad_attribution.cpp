/*
 * Receives the phone plugin's messages about search advertising and turns them into user
 * properties. When the server's configuration arrives, placeholders are set first, so that the
 * properties exist before the plugin has answered. The attribution details are decoded, stripped
 * of blank attributes and sent as properties, and Result is raised if an advertisement was tapped.
 * The token takes its own path: it is posted at once when there is a network user, and otherwise
 * waits for OnUserReady.
 */
#include "user/search_ad_attribution.h"

#include "core/documents/json.h"
#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/telemetry_module.h"
#include "user/network_service.h"
#include "user/network_telemetry.h"

namespace Plumo::PlumoNetwork::Telemetry {

using engine::Table;
using engine::Value;
using PlumoStudios::Configurations::DynamicConfiguration;
using PlumoStudios::JsonUtilities::PlumoJson;
using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::StoredParameters;

REGISTER_TYPE(SearchAdAttributionDetailsListener)

static constexpr const char* TAG = "AdServices";
static constexpr const char* DEFAULT_USER_PROPERTIES_SET = "DefaultUserPropertiesSet";
static constexpr const char* ATTRIBUTES_VERSION = "iad-attributes-version";
// Only the placeholders are limited to these names. AdAttributionDetailsJson passes on whatever
// attribute names the plugin sends.
static constexpr const char* USER_PROPERTIES[] = {
    "iad-adgroup-id",     "iad-adgroup-name",    "iad-attributes-version",
    "iad-attribution",    "iad-campaign-id",     "iad-campaign-name",
    "iad-click-date",     "iad-conversion-date", "iad-creative-id",
    "iad-creative-name",  "iad-keyword",         "iad-lineitem-id",
    "iad-lineitem-name",  "iad-org-name",        "iad-country-or-region",
    "iad-conversion-type"};

static StoredParameters CreateUserProperties(const char* defaultValue) {
    StoredParameters properties;
    for (const char* property : USER_PROPERTIES) properties.Set(property, defaultValue);
    return properties;
}

// Collects the keys first and leaves the removal to RemoveKeys, so that the table isn't changed
// while it is being iterated.
static std::vector<std::string> GetKeysForValue(const Table& dictionary, const Value& value) {
    std::vector<std::string> keys;
    for (const auto& [key, item] : dictionary)
        if (item.Is(value)) keys.push_back(key);
    return keys;
}

static void RemoveKeys(Table& dictionary, const std::vector<std::string>& keys) {
    for (const std::string& key : keys) dictionary.Remove(key);
}

// The plugin addresses the methods by these strings, so they must stay as they are even if a C++
// method is renamed.
void SearchAdAttributionDetailsListener::Describe(engine::Type<SearchAdAttributionDetailsListener>& type) {
    using Listener = SearchAdAttributionDetailsListener;
    type.Inherits<SubjectObserver>();
    type.Method("AttributionTokenReceived", &Listener::AttributionTokenReceived);
    type.Method("AdAttributionDetailsJson", &Listener::AdAttributionDetailsJson);
    type.Method("UserLimitedAdTracking", &Listener::UserLimitedAdTracking);
}

// The server's response may have come before this object existed. The event wouldn't report it
// again, so the handler is then called directly.
void SearchAdAttributionDetailsListener::Initialize() {
    SingletonComponent::Initialize();
    auto& configuration = PlumoTelemetry::Configuration();
    configuration.ServerResponseReceived.Replace(
        this, &SearchAdAttributionDetailsListener::OnServerResponseReceived);
    if (configuration.DidReceiveServerResponse()) OnServerResponseReceived(configuration);
}

// Sets the properties to "Unknown" until the plugin reports them; once an installation.
void SearchAdAttributionDetailsListener::OnServerResponseReceived(DynamicConfiguration& configuration) {
    // Unsubscribes before the checks, so that later responses in this run don't come here,
    // whichever way the method returns.
    configuration.ServerResponseReceived.Remove(
        this, &SearchAdAttributionDetailsListener::OnServerResponseReceived);
    // Once the token has been sent or the placeholders were set, writing "Unknown" again could
    // overwrite values that the plugin has already reported. The saved flag carries this over to
    // later runs.
    SaveManager& saved = SaveManager::Instance();
    if (!PlumoTelemetry::Configuration().IsSearchAdAttributesEnabled ||
        saved.Load(PlumoNetworkTelemetry::ATTRIBUTION_TOKEN_SENT, false) ||
        saved.Load(DEFAULT_USER_PROPERTIES_SET, false))
        return;
    PlumoTelemetry::SetUserProperties(CreateUserProperties("Unknown"));
    saved.Save(DEFAULT_USER_PROPERTIES_SET, true);
}

void SearchAdAttributionDetailsListener::AttributionTokenReceived(std::string token) {
    if (PlumoNetworkService::User())
        PlumoNetworkTelemetry::PostAttributionTokenEvent(token);
    else
        m_PendingToken = std::move(token);
}

// The pending token is emptied before the call. If there is still no user,
// AttributionTokenReceived simply stores it again, so it isn't lost.
void SearchAdAttributionDetailsListener::OnUserReady() {
    if (!m_PendingToken.empty()) AttributionTokenReceived(std::exchange(m_PendingToken, {}));
}

void SearchAdAttributionDetailsListener::AdAttributionDetailsJson(std::string attributionJson) {
    if (attributionJson.empty() || !PlumoTelemetry::Configuration().IsSearchAdAttributesEnabled)
        return Dorizuv::Log(TAG, "Attribution Details were null!");
    const Value details = PlumoJson::jsonDecode(attributionJson);
    if (!details.IsTable()) return Dorizuv::Log(TAG, "Could not decode attributionJason data");
    // The expected shape is one outer key, the version, whose value is the table of attributes,
    // such as {"v": {"iad-attribution": "true"}}. Two outer keys, or none, are logged and dropped.
    if (details.Members().Size() != 1)
        return Dorizuv::Log(TAG, "Unknown Search Ad Attribution Data format: " + attributionJson);
    const auto& [version, data] = *details.Members().begin();
    if (!data.IsTable()) return Dorizuv::Log(TAG, "Attribution Data is null!");

    // A copy, because the attributes are changed below while the decoded document is const.
    Table attributes = data.Members();
    for (const Value& empty : {Value(), Value("")})
        RemoveKeys(attributes, GetKeysForValue(attributes, empty));
    StoredParameters properties;
    for (const auto& [name, value] : attributes) properties.Set(name, ToText(value));
    // The outer key, not an attribute, supplies the version: "v" in the example above.
    properties.Set(ATTRIBUTES_VERSION, version);
    PlumoTelemetry::SetUserProperties(properties);
    bool wasTapped = false;
    // Raised after the properties are set, and only if the attribution converts to a bool and is
    // true.
    if (TryConvert(attributes["iad-attribution"], wasTapped) && wasTapped) Result(attributes, true);
}

void SearchAdAttributionDetailsListener::UserLimitedAdTracking(std::string adTrackingLimited) {
    PlumoTelemetry::SetUserProperty("iad-adtracking-limited", adTrackingLimited);
    Dorizuv::Log(TAG, "SearchAdAttributionDetailsListener: User has limited ad tracking.");
}

} // namespace Plumo::PlumoNetwork::Telemetry
