/*
 * Fetches the install referrer through a platform plugin, keeps its JSON text in a preference and
 * logs it as the event InstallReferral. GooglePlayTelemetry subscribes to DetailsReceived and then
 * asks for the details. Known ones are delivered at once; otherwise the client connects, reads
 * them in OnServiceConnected and disconnects. The last part registers a plugin under the same
 * name, which answers these calls from the device's profile.
 */
#include "services/telemetry/install_referrer.h"

#include "core/documents/json.h"
#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "engine/host/device.h"
#include "engine/host/platform_calls.h"
#include "engine/host/preferences.h"
#include "engine/objects/runtime.h"
#include "engine/objects/runtime_scoped.h"
#include "services/telemetry/plumo_telemetry.h"

namespace Plumo::Telemetry::GooglePlay {

using engine::Preferences;
using engine::Value;
using PlumoStudios::JsonUtilities::PlumoJson;
using PlumoStudios::Telemetry::PlumoTelemetry;

static constexpr const char* TAG = "GooglePlay";

// No result for a text that isn't a JSON object. Ignores the letter case of member names.
static std::optional<GooglePlayInstallReferrerDetails> Decode(const std::string& json) {
    const Value value = json.empty() ? Value() : PlumoJson::jsonDecode(json);
    if (!value.IsTable()) return {};
    GooglePlayInstallReferrerDetails details;
    for (const auto& [name, member] : value.Members()) {
        // Timestamps are read as a double and cut to whole seconds, so 1735689600.75 becomes
        // 1735689600. One that can't be converted leaves the struct's 0.
        double seconds = 0;
        if (EqualsIgnoringCase(name, "GooglePlayInstant")) TryConvert(member, details.GooglePlayInstant);
        if (EqualsIgnoringCase(name, "InstallReferrer")) TryConvert(member, details.InstallReferrer);
        if (EqualsIgnoringCase(name, "InstallBeginTimestampSeconds") && TryConvert(member, seconds))
            details.InstallBeginTimestampSeconds = int64_t(seconds);
        if (EqualsIgnoringCase(name, "ReferrerClickTimestampSeconds") && TryConvert(member, seconds))
            details.ReferrerClickTimestampSeconds = int64_t(seconds);
    }
    return details;
}

// With a usable text from an earlier run m_Details is filled here, and RequestDetails then needs
// no connection. The empty default makes Decode return no result.
GooglePlayInstallReferrerClient::GooglePlayInstallReferrerClient() {
    engine::CatchAndLog("install referrer",
                        [this] { m_Details = Decode(Preferences::GetText(REFERRER_DETAILS_JSON, "")); });
}

bool GooglePlayInstallReferrerClient::IsConnected() const {
    return engine::CallPlatform(PLUGIN, "isConnected").Or(false);
}

void GooglePlayInstallReferrerClient::RequestDetails() {
    if (m_Details) return DetailsReceived(*m_Details);
    if (m_IsConnecting || IsConnected()) return; // the open connection will deliver the details
    // Set before the call, so that a callback made during connect would still be the last to
    // change it. Until one of the five callbacks arrives, further requests return early.
    m_IsConnecting = true;
    engine::CallPlatform(PLUGIN, "connect", {this});
}

void GooglePlayInstallReferrerClient::OnServiceConnected() {
    m_IsConnecting = false;
    Dorizuv::Log(TAG, "InstallReferrerClient.InstallReferrerResponse.OK");
    // Has to come before the disconnect, because RefreshReferrerDetails reads nothing once the
    // connection is closed. Handlers of DetailsReceived therefore run while it is still open.
    RefreshReferrerDetails();
    if (IsConnected()) engine::CallPlatform(PLUGIN, "disconnect");
}

void GooglePlayInstallReferrerClient::RefreshReferrerDetails() {
    const std::string json =
        IsConnected() ? engine::CallPlatform(PLUGIN, "getReferrerDetailsJSON").Or<std::string>({}) : "";
    if (json.empty()) return;
    // The raw text is stored before it is decoded. If it can't be decoded, a client created from
    // it later has no details and connects again.
    Preferences::SetText(REFERRER_DETAILS_JSON, json);
    engine::CatchAndLog("install referrer", [&] { m_Details = Decode(json); });
    if (m_Details) DetailsReceived(*m_Details);
}

void GooglePlayInstallReferrerClient::OnServiceDisconnected() {
    m_IsConnecting = false;
    Dorizuv::Log(TAG, "InstallReferrerClient.InstallReferrerResponse.SERVICE_DISCONNECTED");
}
void GooglePlayInstallReferrerClient::OnServiceUnavailable() {
    m_IsConnecting = false;
    Dorizuv::LogWarning(TAG, "InstallReferrerClient.InstallReferrerResponse.SERVICE_UNAVAILABLE");
}
void GooglePlayInstallReferrerClient::OnFeatureUnsupported() {
    m_IsConnecting = false;
    Dorizuv::Log(TAG, "InstallReferrerClient.InstallReferrerResponse.FEATURE_NOT_SUPPORTED");
}
void GooglePlayInstallReferrerClient::OnDeveloperError() {
    m_IsConnecting = false;
    Dorizuv::LogError(TAG, "InstallReferrerClient.InstallReferrerResponse.DEVELOPER_ERROR");
}

void GooglePlayTelemetry::LogInstallReferrerDetails() {
    // Subscribes before the request, as known details are delivered inside RequestDetails and a
    // later handler would miss them.
    m_InstallReferrerClient.DetailsReceived.Replace(this,
                                                    &GooglePlayTelemetry::OnInstallReferrerDetailsReceived);
    m_InstallReferrerClient.RequestDetails();
}

void GooglePlayTelemetry::OnInstallReferrerDetailsReceived(const GooglePlayInstallReferrerDetails& details) {
    // Members absent from the JSON are sent with their defaults: a text with only InstallReferrer
    // gives "0" for both timestamps.
    PlumoTelemetry::LogEvent(
        "InstallReferral",
        {{"InstallBeginTimestampSeconds", std::to_string(details.InstallBeginTimestampSeconds)},
         {"ReferrerClickTimestampSeconds", std::to_string(details.ReferrerClickTimestampSeconds)},
         {"InstallReferrer", details.InstallReferrer}});
}

// On a desktop the device's profile stands in for the store.
static engine::RuntimeScoped<bool> s_IsConnected;

static Value Connect(const engine::List& arguments) {
    const engine::Ref<GooglePlayInstallReferrerClientProxy> client =
        arguments.at(0).As<GooglePlayInstallReferrerClientProxy*>();
    // The answer is posted rather than given inside connect. The flag is set first, because
    // OnServiceConnected reads the details only if isConnected already returns true.
    engine::Post([client] {
        s_IsConnected = !engine::Device::Profile().InstallReferrer.empty();
        if (client) s_IsConnected ? client->OnServiceConnected() : client->OnFeatureUnsupported();
    });
    return {};
}

// Each method name here has to match the one that the client passes to CallPlatform.
static const engine::PlatformClass s_Plugin(
    GooglePlayInstallReferrerClient::PLUGIN,
    {{"connect", &Connect},
     {"disconnect",
      [](const engine::List&) {
          s_IsConnected = false;
          return Value();
      }},
     {"isConnected", [](const engine::List&) { return Value(bool(s_IsConnected)); }},
     {"getReferrerDetailsJSON", [](const engine::List&) {
          return Value(PlumoJson::jsonEncode(
                           engine::Table{{"InstallReferrer", engine::Device::Profile().InstallReferrer}})
                           .value_or(""));
      }}});

} // namespace Plumo::Telemetry::GooglePlay
