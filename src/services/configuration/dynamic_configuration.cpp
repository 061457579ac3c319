/*
 * Brings a document from the cache, the game's files or the data server into the typed fields of a
 * configuration. Load reads the local copy and sends a request; the answer arrives in
 * OnDataServerResponse and goes through LoadFromJsonString. Both ways end in Reload, which ignores
 * empty or unchanged content, and otherwise stores the document, reads metadata and fields, and
 * raises Updated. The location must be set before Reload, which reports it.
 */
#include "services/configuration/dynamic_configuration.h"

#include "core/documents/json_file.h"
#include "core/start/core_services.h"
#include "core/texts/dorizuv.h"
#include "engine/objects/runtime.h"
#include "platform/hardware_device.h"
#include "services/ab_tests/ab_test.h"
#include "services/configuration/configuration_source.h"
#include "services/configuration/data_server_cache.h"
#include "services/configuration/data_server_extensions.h"
#include "services/telemetry/plumo_telemetry.h"

namespace PlumoStudios {

using DataServerClientModule::DataServerClientCache;
using DataServerClientModule::IConfigurationSource;
using Plumo::Dorizuv;

namespace Configurations {

namespace JSONFileExtensions = DataServerClientModule::Extensions::JSONFileExtensions;

static constexpr std::string_view DEBUG_TAG = "DynamicConfiguration";

void DynamicConfiguration::Describe(engine::Type<DynamicConfiguration>& type) {
    type.Inherits<engine::Asset>();
}

bool DynamicConfiguration::IsInternalDevice() { return Plumo::Hardware::Device::IsInternal(); }

void DynamicConfiguration::OnEnable() {
    // Lets a configuration that was loaded before the client ran send its request once the client
    // starts.
    IConfigurationSource::Started.Replace(this, &DynamicConfiguration::OnDataServerClientInitialized);
    m_Metadata.VersionChanged.Replace(this, &DynamicConfiguration::OnVersionChanged);
}

void DynamicConfiguration::OnDisable() {
    m_Metadata.VersionChanged.Remove(this, &DynamicConfiguration::OnVersionChanged);
    IConfigurationSource::Started.Remove(this, &DynamicConfiguration::OnDataServerClientInitialized);
}

void DynamicConfiguration::SetLocation(eLocation location) {
    // The two remote sources add up instead of replacing each other: Swrve (4) after DataServer
    // (2) gives SwrveAndDataServer (6), while Local after DataServer gives Local.
    const bool isBoth = (location == eLocation::DataServer && m_Location == eLocation::Swrve) ||
                        (location == eLocation::Swrve && m_Location == eLocation::DataServer);
    m_Location = isBoth ? eLocation::SwrveAndDataServer : location;
}

// --- Content

std::shared_ptr<JSONFile> DynamicConfiguration::BundledDocument(const std::string& key) {
    const std::string path = JSONFile::DefaultPathWithKey(key, true);
    // Created outside the guarded call, so a failure still returns a file, not null. Reload
    // ignores it if it is empty.
    auto file = engine::Asset::Create<JSONFile>();
    engine::CatchAndLog(path, [&] { file->Initialize(path); });
    return file;
}

static std::shared_ptr<JSONFile> LocalDocument(const std::string& key) {
    if (auto* source = Plumo::CoreServices::Get<IConfigurationSource>())
        if (auto copy = source->CachedCopy(key)) return copy;
    return DynamicConfiguration::BundledDocument(key);
}

void DynamicConfiguration::Load(const std::string& key) {
    // Without a cache the stored copy is deleted and the local document stays null. Reload then
    // does nothing, and the fields keep their values until the server answers.
    if (!IsCacheEnabled()) DataServerClientCache::Instance().Delete(key);
    const auto* source = Plumo::CoreServices::Get<IConfigurationSource>();
    const std::shared_ptr<JSONFile> local = IsCacheEnabled() ? LocalDocument(key) : nullptr;
    if (source && source->IsRunning())
        OnDataServerClientInitialized(); // else the document is requested when its client starts
    Reload(local);
}

void DynamicConfiguration::OnDataServerClientInitialized() {
    auto* source = Plumo::CoreServices::Get<IConfigurationSource>();
    if (!source) return;
    // A first value for the time until the response, which brings its own.
    m_IsGdprComplianceRequired = source->IsGdprComplianceRequired(Key());
    source->Request(Key(), {this, &DynamicConfiguration::OnDataServerResponse});
}

void DynamicConfiguration::OnDataServerResponse(const DataServerRequest& request) {
    m_DidReceiveServerResponse = true;
    m_IsGdprComplianceRequired = request.IsGdprComplianceRequired;
    // An error leaves location and content as they are and doesn't raise ServerResponseReceived,
    // though the flags above are already set.
    if (request.DidError()) return OnServerResponseError(request);
    m_Location = m_Location == eLocation::Swrve ? eLocation::SwrveAndDataServer : eLocation::DataServer;
    LoadFromJsonString(request.Data);
    ServerResponseReceived(*this);
}

void DynamicConfiguration::LoadFromJsonString(std::string_view text) {
    if (text.empty()) return;
    const auto file = engine::Asset::Create<JSONFile>();
    // Messages about the document's filters name it by this key.
    file->SetFileKey(Key());
    engine::CatchAndLog("document \"" + Key() + "\"", [&] { file->ParseFromString(text); });
    Reload(file);
}

bool DynamicConfiguration::ContainsContent(const JSONFile* file) { return file && !file->Values().IsEmpty(); }

void DynamicConfiguration::Reload(std::shared_ptr<JSONFile> file) {
    if (!ContainsContent(file.get())) return;
    // Must come before the comparison: the stored document already has its overrides written in,
    // so a fresh one without them would look changed each time.
    Preprocess(*file);
    // Done before the comparison, so that a new source is reported even if it sent the same
    // content.
    UpdateUserProperties();
    if (JSONFileExtensions::IsEqualByValue(file.get(), m_Configuration.get())) return;
    // Stored before metadata and fields are read, so that code called from there finds the new
    // document in Content().
    m_Configuration = file;
    m_Metadata.Load(file->Values());
    ReadFields(*file);
    Dorizuv::LogFormat(DEBUG_TAG, "Updated configuration: \"{0}\".", Key());
    if (IsInternalDevice())
        JSONFileExtensions::WriteFile(*file, DataServerClientCache::Instance().GetDebugFilePath(Key()));
    // Comes last, so handlers see the new document, metadata and fields together.
    Updated(*this);
}

void DynamicConfiguration::ReadFields(const JSONFile& file) {
    // If reading throws halfway, the fields set so far keep their new values and the others their
    // old ones, and Reload still goes on to raise Updated.
    engine::CatchAndLog("configuration \"" + Key() + "\"", [&] { LoadFromJsonFile(file); });
}

static const char* ReportedName(eLocation location) {
    switch (location) {
    case eLocation::Local: return "local";
    case eLocation::DataServer: return "dataServer";
    case eLocation::Swrve: return "swrveOnly";
    case eLocation::SwrveAndDataServer: return "dataServerAndSwrve";
    case eLocation::ABTest: return "abTest";
    case eLocation::None: break;
    }
    return "";
}

void DynamicConfiguration::UpdateUserProperties() {
    // The previous location starts as None, so the first content is reported even when it is
    // Local.
    if (m_Location == m_PreviousLocation) return;
    m_PreviousLocation = m_Location;
    const auto* tests = ABTests::ABTest::Configuration();
    // A test that affects this key changes only the reported name; m_Location stays as it is.
    const bool isTested = tests && tests->Affects(Key());
    Telemetry::PlumoTelemetry::SetUserProperty("CONFIG_" + Key(),
                                               ReportedName(isTested ? eLocation::ABTest : m_Location));
}

// Lets the Read templates in the header reach the values while JSONFile is only declared there.
const engine::Table& MembersOf(const JSONFile& file) { return file.Values(); }

} // namespace Configurations
} // namespace PlumoStudios
