/*
 * Fetches documents from the data server in batches and passes them to the callbacks that asked
 * for them. Request only queues a key; OnFrame sends a batch when its time has come, OnQueryDone
 * collects the parsed results, and OnFrame then applies one of them per frame. A failed query
 * leaves its requests in the queue for a later batch. CachedCopy belongs before Request: it keeps
 * the copy's hash, which goes out with the key, and the data, which is used if the server reports
 * no change.
 */
#include "services/configuration/data_server_client.h"

#include "core/documents/json_file.h"
#include "core/start/core_services.h"
#include "core/start/project_metadata.h"
#include "core/texts/digest.h"
#include "core/texts/dorizuv.h"
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/host/http.h"
#include "engine/host/preferences.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "platform/hardware_manager.h"
#include "platform/internet_reachability.h"
#include "services/ab_tests/ab_test.h"
#include "services/configuration/data_server_cache.h"
#include "services/configuration/filterable_configuration.h"
#include "services/telemetry/plumo_telemetry.h"

namespace PlumoStudios::DataServerClientModule {

using engine::Clock;
using JsonUtilities::JSONFile;
using Plumo::Dorizuv;
using Plumo::PlumoInternetReachability;
using Telemetry::PlumoTelemetry;

REGISTER_TYPE(DataServerClientSettings)
REGISTER_TYPE(DataServerClient)
REGISTER_TYPE(DataServerClientInitializer)

static constexpr std::string_view TAG = "DataServerClient";

void DataServerClientSettings::Describe(engine::Type<DataServerClientSettings>& type) {
    type.Inherits<Plumo::ModuleSettings>();
    type.Field("m_Url", &DataServerClientSettings::m_Url);
    type.Field("m_PublicKey", &DataServerClientSettings::m_PublicKey);
    type.Field("m_BrandName", &DataServerClientSettings::m_BrandName);
    type.Field("m_AppName", &DataServerClientSettings::m_AppName);
}

// The server's URL, which this document can change if the server moves.
class DataServerClientConfiguration final : public Configurations::SwrveDynamicConfiguration {
public:
    std::string Key() const override { return "DataServerClient"; }
    bool IsCacheEnabled() const override { return false; }
    void LoadFromJsonFile(const JSONFile& file) override {
        // The present URL is the fallback, so a document without this member leaves it as it is.
        ProductionURL = Configurations::Read(file, "ProductionURL", ProductionURL);
    }
    std::string ProductionURL;
};

// --- Start and end

static const DataServerClientSettings* Settings() {
    return Plumo::FrameworkSettings::Find<DataServerClientSettings>();
}

// Creates the client early, so that the first configurations can already use cached copies.
static void CreateEarly() {
    const DataServerClientSettings* settings = Settings();
    if (settings && settings->IsEnabled() && !settings->m_Url.empty()) DataServerClient::CreateInstance();
}
LOAD_HOOK(5, CreateEarly)

void DataServerClientInitializer::InitializeModule() {
    // Tested before the app keys, because a game without a data server needs none and still counts
    // as started.
    if (m_Settings->m_Url.empty()) {
        Dorizuv::Log(TAG, "There is no data server: the game uses its own documents.");
        return OnSuccess();
    }
    if (!m_Settings->HasAppKeys()) {
        Dorizuv::LogError("DataServerClient: No app keys for the current platform exist. Make sure that the "
                          "client's settings asset holds the app keys of the current platform.");
        return OnFailure();
    }
    DataServerClient::Instance().Initialize(*m_Settings);
    OnSuccess();
}

// The first of two stages, after which CachedCopy can verify and return copies. Requests can be
// queued from then on, but none is sent until the second stage has set m_IsInitialized.
void DataServerClient::Initialize() {
    SingletonComponent::Initialize();
    if (const DataServerClientSettings* settings = Settings())
        m_Verifier = DocumentVerifier(settings->m_PublicKey);
    Plumo::CoreServices::Set<IConfigurationSource>(this);
}

void DataServerClient::Initialize(const DataServerClientSettings& settings,
                                  eDataServerCallbackMode callbackMode) {
    // A repeated call is ignored as a whole, even with another callback mode, until Clear resets
    // the flag.
    if (m_IsInitialized) return;
    m_CallbackMode = callbackMode;
    if (!m_Verifier.HasKey())
        Dorizuv::LogWarning(TAG, settings.m_PublicKey.empty()
                                     ? "Without the server's public key its documents can't be verified."
                                     : "The server's public key can't be read, so its documents can't be "
                                       "verified. It is an RSA key as <RSAKeyValue>, not PEM.");
    m_Configuration = Configurations::DynamicConfiguration::Create<DataServerClientConfiguration>();
    // The URL from the settings must be in place before Load, since LoadFromJsonFile falls back on
    // the value it finds. The handler is added before Load as well, so that an update during
    // loading reaches m_ServerUrl.
    m_Configuration->ProductionURL = m_ServerUrl = settings.m_Url;
    m_Configuration->Updated.Add(this, &DataServerClient::OnConfigurationUpdated);
    m_Configuration->Load();

    // Encoded once and reused by each query. QueryUrl puts the server's URL in front and adds the
    // names, the test details and the device's UUID.
    m_FixedParameters =
        "query?v=" + Plumo::PercentEncoded(engine::Device::Profile().Version) +
        "&b=" + Plumo::PercentEncoded(settings.m_BrandName) +
        "&a=" + Plumo::PercentEncoded(settings.m_AppName) +
        "&p=" + Plumo::PercentEncoded("GooglePlay" + Plumo::UniqueProjectIdentifier::GlobalIdentifier());
    PlumoInternetReachability::Instance().RegisterCallback(this, &DataServerClient::InternetStatusChange);
    CheckConfigVersion();
    m_IsInitialized = true;
    Started();
}

void DataServerClient::OnConfigurationUpdated(Configurations::DynamicConfiguration&) {
    m_ServerUrl = m_Configuration->ProductionURL;
}

// Copies for another version of the application are of no use any more.
void DataServerClient::CheckConfigVersion() {
    static constexpr const char* CONFIG_VERSION = "CONFIG_VERSION";
    const std::string& version = engine::Device::Profile().Version;
    if (engine::Preferences::GetText(CONFIG_VERSION) == version) return;
    // The version is part of each copy's path, so old copies would not be read anyway, but they
    // would take up space. It is stored only after the deletion, so a run that ends between the
    // two steps deletes again next time.
    DataServerClientCache::Instance().Delete();
    engine::Preferences::SetText(CONFIG_VERSION, version);
}

void DataServerClient::Clear() {
    if (!PlumoInternetReachability::IsInstanceNull())
        PlumoInternetReachability::Instance().UnRegisterCallback(this,
                                                                 &DataServerClient::InternetStatusChange);
    // Callbacks that still wait are dropped without being called.
    m_Queries.clear();
    m_Requests.clear();
    m_IsInitialized = false;
    SingletonComponent::Clear();
}

const std::string& DataServerClient::ClientCountryCode() {
    return DataServerClientLocale::Instance().GetCountryCode();
}
const std::string& DataServerClient::ClientRegionCode() {
    return DataServerClientLocale::Instance().GetRegionCode();
}

// --- Cached copies

std::shared_ptr<JSONFile> DataServerClient::CachedCopy(const std::string& key) {
    // The old entry goes first, so that a copy which turns out missing, unverified or empty leaves
    // no hash behind. Otherwise the next request would offer the server a copy that the caller
    // never got.
    m_CachedDocuments.erase(key);
    std::string data = DataServerClientCache::Instance().Read(key);
    if (data.empty()) return nullptr;
    // Checked at each load and before parsing, since the file can have changed on disk after it
    // was written.
    if (!m_Verifier.VerifyData(data)) {
        Dorizuv::LogWarningFormat(TAG, "The cached copy of \"{0}\" has no valid signature, and is ignored.",
                                  key);
        return nullptr;
    }
    auto file = engine::Asset::Create<JSONFile>();
    file->SetFileKey(key);
    // An exception from the parser ends here, and the test for empty values below decides whether
    // there is a usable copy.
    engine::CatchAndLog("copy of \"" + key + "\"", [&] { file->ParseFromString(data); });
    if (file->Values().IsEmpty()) return nullptr;
    // The text is kept besides the hash because Resolve returns it when the server reports the
    // document as unchanged.
    m_CachedDocuments[key] = {std::move(data), file->GetHash()};
    return file;
}

bool DataServerClient::IsGdprComplianceRequired(const std::string& key) {
    // Countries with a stored copy count as well as the current one: a device that is now in the
    // US but still has a copy under FR gets true. The current code is added last, which is why
    // codes.back() is the one tested for being unknown. An unknown country also gives true.
    std::vector<std::string> codes = DataServerClientCache::Instance().GetUsedCountryCodes(key);
    codes.push_back(ClientCountryCode());
    return DataServerClientLocale::IsUnknownCountryCode(codes.back()) ||
           DataServerClientLocale::IsGdprComplianceRequired(codes);
}

// --- Requests

void DataServerClient::Request(const std::string& key, engine::Callback<const DataServerRequest&> onResult) {
    // Requests without a living callback are dropped first, so that their key can be queued afresh
    // instead of counting as a duplicate. If a result for a dropped request still arrives, Apply
    // ignores it.
    std::erase_if(m_Requests, [](const PendingRequest& pending) {
        return std::ranges::none_of(pending.Callbacks, [](const auto& call) { return call.IsAlive(); });
    });
    const auto queued = std::ranges::find(m_Requests, key, &PendingRequest::Key);
    const bool isQueued = queued != m_Requests.end(),
               joins = m_CallbackMode == eDataServerCallbackMode::Additive;
    if (!isQueued)
        m_Requests.push_back({key, {onResult}});
    else if (joins)
        queued->Callbacks.push_back(onResult);
    // Each call moves the time back, so a burst of requests is gathered and goes out BATCH_TIME
    // after the last one.
    if (m_IsInitialized && HasUnsent()) m_DispatchTime = Clock::Now() + BATCH_TIME;
    // Without Additive mode the second caller gets the error before Request returns, and the first
    // callback stays queued. This comes last because the callback may itself call Request.
    if (isQueued && !joins)
        onResult({key, "", "DataServerClient: Duplicate Request Already in Queue: " + key,
                  eRequestError::DUPLICATE});
}

void DataServerClient::PendingRequest::Complete(const DataServerRequest& request) const {
    // IsAlive is tested right before each call, since one callback can destroy the owner of the
    // next. Exceptions are caught one by one, so that the remaining callbacks still run.
    for (const auto& call : Callbacks)
        if (call.IsAlive()) engine::CatchAndLog(Key, [&] { call(request); });
}

bool DataServerClient::HasUnsent() const {
    return std::ranges::any_of(m_Requests, [](const PendingRequest& pending) { return !pending.IsSent; });
}

void DataServerClient::OnFrame() {
    if (!m_Results.empty()) {
        const DataServerReply::Result result = std::move(m_Results.front());
        m_Results.pop_front();
        Apply(result);
    }
    // Each query sets m_TimeoutTime anew, so the time counts from the latest one.
    // HandleSendingError sets the count to 0, which keeps this from firing again in the next
    // frame.
    if (m_WaitingForRequests > 0 && Clock::Now() > m_TimeoutTime)
        HandleSendingError(eRequestError::UNKNOWN,
                           Plumo::Format("DataServerClient: Request timeout:{0}", REQUEST_TIMEOUT));
    if (m_DispatchTime > 0 && Clock::Now() >= m_DispatchTime) {
        // The next round is scheduled before this one is sent. Keys beyond BATCH_REQUEST_SIZE thus
        // follow after another BATCH_TIME, and so does a batch that had to wait for the A/B tests
        // or for earlier results. A time of 0 means that nothing is scheduled.
        m_DispatchTime = Clock::Now() + BATCH_TIME;
        DispatchQueuedRequests();
        if (!HasUnsent()) m_DispatchTime = 0;
    }
}

void DataServerClient::InternetStatusChange(bool isReachable) {
    if (isReachable && HasUnsent()) m_DispatchTime = Clock::Now(); // in this frame
}

void DataServerClient::DispatchQueuedRequests() {
    if (!HasUnsent()) return;
    if (!PlumoInternetReachability::Instance().IsInternetReachable()) {
        HandleSendingError(eRequestError::NO_INTERNET, "DataServerClient: No Internet");
        m_Queries.clear();
        m_DispatchTime = 0; // InternetStatusChange sets it again
        return;
    }
    if (!ABTests::ABTest::IsInitialized())
        return engine::Log::Once(engine::eLogLevel::INFO,
                                 "No document is requested before the A/B tests have started.");
    // Results that still wait may belong to requests which an error has marked as unsent. Sending
    // now would ask for those documents again.
    if (!m_Results.empty()) return;

    std::vector<std::string> names;
    for (PendingRequest& pending : m_Requests) {
        if (pending.IsSent || names.size() == BATCH_REQUEST_SIZE) continue;
        pending.IsSent = true;
        const auto cached = m_CachedDocuments.find(pending.Key);
        const bool hasHash = cached != m_CachedDocuments.end() && !cached->second.Hash.empty();
        // A name such as ABTest:1a2b tells the server which copy is here, so that it can report
        // the document as unchanged.
        names.push_back(hasHash ? pending.Key + ":" + cached->second.Hash : pending.Key);
    }
    RequestDataForKeys(names);
}

std::string DataServerClient::QueryUrl(const std::vector<std::string>& names) const {
    std::string list =
        JsonUtilities::PlumoJson::jsonEncode(engine::List(names.begin(), names.end())).value_or("[]");
    std::erase(list, ' ');
    // The slash is added only where it is missing, so a URL ending in api or in api/ leads to
    // api/query?v=1.4.0 either way.
    std::string url = m_ServerUrl + (m_ServerUrl.ends_with('/') ? "" : "/") + m_FixedParameters +
                      "&s=" + Plumo::PercentEncoded(list);
    // Appended without encoding, unlike the other values.
    const std::string details = ABTests::ABTest::ParameterURIContent();
    if (!details.empty()) url += std::string("&") + ABTests::ABTest::PARAMETER_URI + "=" + details;
    return url + "&uuid=" + Plumo::PercentEncoded(Plumo::HardwareManager::Instance().UUID());
}

void DataServerClient::RequestDataForKeys(const std::vector<std::string>& names) {
    const auto reply = std::make_shared<DataServerReply>();
    const auto http = engine::HttpRequest::Make(QueryUrl(names));
    http->Timeout = 60;
    http->MaxBytes = 4'000'000;
    std::vector<std::string> keys; // without their hashes
    // ABTest:1a2b gives ABTest. Without a colon, find returns npos and substr takes the whole
    // name.
    for (const std::string& name : names) keys.push_back(name.substr(0, name.find(':')));
    // The handler owns copies of the verifier and the keys and shares the reply with the query, so
    // it touches nothing of the client. OnQueryDone reads the reply afterwards.
    http->ProcessResponse = [reply, verifier = m_Verifier, keys = std::move(keys)](std::string_view body) {
        *reply = DataServerReply::Parse(body, verifier, keys);
    };
    http->OnDone.Add(this, &DataServerClient::OnQueryDone);
    // Stored before Send, because OnQueryDone looks the query up in this list.
    m_Queries.push_back({http, reply});
    ++m_WaitingForRequests;
    m_TimeoutTime = Clock::Now() + REQUEST_TIMEOUT;
    http->Send();
}

// --- Responses

void DataServerClient::OnQueryDone(engine::HttpRequest& http) {
    const auto found =
        std::ranges::find_if(m_Queries, [&](const Query& query) { return query.Http.get() == &http; });
    // Taken out of the list before any callback runs, since callbacks can change the list. The
    // local copy keeps the request and its reply alive until the end of this method.
    const Query query = std::move(*found);
    m_Queries.erase(found);
    // A timeout may have set the count to 0 while this query was still under way, hence the lower
    // bound.
    m_WaitingForRequests = std::max(0, m_WaitingForRequests - 1);

    const std::string error = http.IsNetworkError() ? http.Error()
                              : http.IsHttpError()  ? Plumo::Format("HTTP {0}", http.Status())
                                                    : "";
    if (!error.empty())
        return HandleSendingError(eRequestError::SERVER_ERROR,
                                  "DataServerClient: Received error response from Data Server: " + error);
    if (!query.Reply->IsValid)
        return HandleSendingError(eRequestError::SERVER_ERROR,
                                  "DataServerClient: Invalid data received from server");
    for (DataServerReply::Result& result : query.Reply->Results) m_Results.push_back(std::move(result));
    UpdateLocation(*query.Reply); // last: an exception in a document's handler must not lose the results
}

// Reports the error to all waiting callbacks. Their requests stay in the queue and are sent again with the next
// batch.
void DataServerClient::HandleSendingError(eRequestError type, const std::string& message) {
    Dorizuv::Log(TAG, message);
    m_WaitingForRequests = 0;
    // This covers the requests of other running queries too. It sets no dispatch time by itself;
    // the next Request or the return of the internet does.
    for (PendingRequest& pending : m_Requests) pending.IsSent = false;
    for (const PendingRequest& pending : std::vector(m_Requests)) // a copy: callbacks may add requests
        pending.Complete({pending.Key, "", message, type});
}

void DataServerClient::UpdateLocation(const DataServerReply& reply) {
    // The pair holds copies, as it must: the getters return references to the very texts that the
    // setters change.
    const std::pair before(ClientCountryCode(), ClientRegionCode());
    // A reply without a country leaves both codes alone. One with a country but no region sets the
    // region to "XX".
    if (!reply.CountryCode.empty()) {
        DataServerClientLocale::Instance().SetCountryCode(reply.CountryCode);
        DataServerClientLocale::Instance().SetRegionCode(reply.RegionCode);
    }
    if (before != std::pair(ClientCountryCode(), ClientRegionCode()))
        Configurations::Filtering::FilterStatusHandler::UpdateFilterStatuses();
    PlumoTelemetry::SetUserProperty("DATA_SERVER_COUNTRY", ClientCountryCode());
    PlumoTelemetry::SetUserProperty("DATA_SERVER_REGION", ClientRegionCode());
}

void DataServerClient::Apply(const DataServerReply::Result& result) {
    const auto found = std::ranges::find_if(
        m_Requests, [&](const PendingRequest& pending) { return pending.Key == result.Key; });
    if (found == m_Requests.end()) return; // not requested
    // The request leaves the queue before its callbacks run, so that a callback can ask for the
    // same key again without being a duplicate.
    const PendingRequest pending = std::move(*found);
    m_Requests.erase(found);
    const DataServerRequest request = Resolve(result);
    // Only now, because Resolve may need the kept copy. Until CachedCopy loads the key again,
    // requests for it go out without a hash.
    m_CachedDocuments.erase(result.Key);
    if (request.ErrorType == eRequestError::VERIFICATION_ERROR)
        Dorizuv::LogWarning(TAG, request.ErrorMessage);
    pending.Complete(request);
}

DataServerRequest DataServerClient::Resolve(const DataServerReply::Result& result) {
    DataServerRequest request{result.Key, result.Data, result.ErrorMessage, result.ErrorType};
    auto& cache = DataServerClientCache::Instance();
    if (result.IsNotModified) {
        const auto cached = m_CachedDocuments.find(result.Key);
        if (cached != m_CachedDocuments.end()) {
            request.Data = cached->second.Data;
        } else {
            request.ErrorType = eRequestError::INVALID;
            request.ErrorMessage = "DataServerClient: There is no copy for Key: " + result.Key;
        }
    }
    // An unchanged copy is written again if the device's region, and with it the path, has changed.
    const bool isOnDisk = result.IsNotModified && engine::Files::Exists(cache.GetFilePath(result.Key));
    // A result with an error isn't written, so the last good copy stays on disk.
    if (!request.DidError() && !isOnDisk) cache.Write(result.Key, request.Data);
    request.IsGdprComplianceRequired = IsGdprComplianceRequired(result.Key);
    return request;
}

} // namespace PlumoStudios::DataServerClientModule
