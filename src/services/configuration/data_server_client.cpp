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
        ProductionURL = Configurations::Read(file, "ProductionURL", ProductionURL);
    }
    std::string ProductionURL;
};

// --- Start and end

static const DataServerClientSettings* Settings() {
    return Plumo::FrameworkSettings::Find<DataServerClientSettings>();
}

// Creates the client early, so that the first configurations can already use cached copies.
static void OfferCopies() {
    const DataServerClientSettings* settings = Settings();
    if (settings && settings->IsEnabled() && !settings->m_Url.empty()) DataServerClient::CreateInstance();
}
LOAD_HOOK(5, OfferCopies)

void DataServerClientInitializer::InitializeModule() {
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

void DataServerClient::Initialize() {
    SingletonComponent::Initialize();
    if (const DataServerClientSettings* settings = Settings())
        m_Verifier = DocumentVerifier(settings->m_PublicKey);
    Plumo::CoreServices::Set<IConfigurationSource>(this);
}

void DataServerClient::Initialize(const DataServerClientSettings& settings,
                                  eDataServerCallbackMode callbackMode) {
    if (m_IsInitialized) return;
    m_CallbackMode = callbackMode;
    if (!m_Verifier.HasKey())
        Dorizuv::LogWarning(TAG, settings.m_PublicKey.empty()
                                     ? "Without the server's public key its documents can't be verified."
                                     : "The server's public key can't be read, so its documents can't be "
                                       "verified. It is an RSA key as <RSAKeyValue>, not PEM.");
    m_Configuration = Configurations::DynamicConfiguration::Create<DataServerClientConfiguration>();
    m_Configuration->ProductionURL = m_ServerUrl = settings.m_Url;
    m_Configuration->Updated.Add(this, &DataServerClient::OnConfigurationUpdated);
    m_Configuration->Load();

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
    DataServerClientCache::Instance().Delete();
    engine::Preferences::SetText(CONFIG_VERSION, version);
}

void DataServerClient::Clear() {
    if (!PlumoInternetReachability::IsInstanceNull())
        PlumoInternetReachability::Instance().UnRegisterCallback(this,
                                                                 &DataServerClient::InternetStatusChange);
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
    m_Copies.erase(key);
    std::string data = DataServerClientCache::Instance().Read(key);
    if (data.empty()) return nullptr;
    if (!m_Verifier.VerifyData(data)) {
        Dorizuv::LogWarningFormat(TAG, "The cached copy of \"{0}\" has no valid signature, and is ignored.",
                                  key);
        return nullptr;
    }
    auto file = engine::Asset::Create<JSONFile>();
    file->SetFileKey(key);
    engine::CatchAndLog("copy of \"" + key + "\"", [&] { file->ParseFromString(data); });
    if (file->Values().IsEmpty()) return nullptr;
    m_Copies[key] = {std::move(data), file->GetHash()};
    return file;
}

bool DataServerClient::IsGdprComplianceRequired(const std::string& key) {
    std::vector<std::string> codes = DataServerClientCache::Instance().GetUsedCountryCodes(key);
    codes.push_back(ClientCountryCode());
    return DataServerClientLocale::IsUnknownCountryCode(codes.back()) ||
           DataServerClientLocale::IsGdprComplianceRequired(codes);
}

// --- Requests

void DataServerClient::Request(const std::string& key, engine::Callback<const DataServerRequest&> onAnswer) {
    std::erase_if(m_Requests, [](const Question& question) {
        return std::ranges::none_of(question.OnAnswer, [](const auto& asker) { return asker.IsAlive(); });
    });
    const auto queued = std::ranges::find(m_Requests, key, &Question::Key);
    const bool isQueued = queued != m_Requests.end(),
               joins = m_CallbackMode == eDataServerCallbackMode::Additive;
    if (!isQueued)
        m_Requests.push_back({key, {onAnswer}});
    else if (joins)
        queued->OnAnswer.push_back(onAnswer);
    if (m_IsInitialized && HasUnsent()) m_DispatchTime = Clock::Now() + BATCH_TIME;
    if (isQueued && !joins)
        onAnswer({key, "", "DataServerClient: Duplicate Request Already in Queue: " + key,
                  eRequestError::DUPLICATE});
}

void DataServerClient::Question::Answer(const DataServerRequest& request) const {
    for (const auto& asker : OnAnswer)
        if (asker.IsAlive()) engine::CatchAndLog(Key, [&] { asker(request); });
}

bool DataServerClient::HasUnsent() const {
    return std::ranges::any_of(m_Requests, [](const Question& question) { return !question.IsSent; });
}

void DataServerClient::OnFrame() {
    if (!m_Answers.empty()) {
        const DataServerReply::Answer answer = std::move(m_Answers.front());
        m_Answers.pop_front();
        Apply(answer);
    }
    if (m_WaitingForRequests > 0 && Clock::Now() > m_TimeoutTime)
        HandleSendingError(eRequestError::UNKNOWN,
                           Plumo::Format("DataServerClient: Request timeout:{0}", REQUEST_TIMEOUT));
    if (m_DispatchTime > 0 && Clock::Now() >= m_DispatchTime) {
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
    if (!m_Answers.empty()) return;

    std::vector<std::string> names;
    for (Question& question : m_Requests) {
        if (question.IsSent || names.size() == BATCH_REQUEST_SIZE) continue;
        question.IsSent = true;
        const auto copy = m_Copies.find(question.Key);
        const bool hasHash = copy != m_Copies.end() && !copy->second.Hash.empty();
        names.push_back(hasHash ? question.Key + ":" + copy->second.Hash : question.Key);
    }
    RequestDataForKeys(names);
}

std::string DataServerClient::QueryAddress(const std::vector<std::string>& names) const {
    std::string list =
        JsonUtilities::PlumoJson::jsonEncode(engine::List(names.begin(), names.end())).value_or("[]");
    std::erase(list, ' ');
    std::string address = m_ServerUrl + (m_ServerUrl.ends_with('/') ? "" : "/") + m_FixedParameters +
                          "&s=" + Plumo::PercentEncoded(list);
    const std::string details = ABTests::ABTest::ParameterURIContent();
    if (!details.empty()) address += std::string("&") + ABTests::ABTest::PARAMETER_URI + "=" + details;
    return address + "&uuid=" + Plumo::PercentEncoded(Plumo::HardwareManager::Instance().UUID());
}

void DataServerClient::RequestDataForKeys(const std::vector<std::string>& names) {
    const auto reply = std::make_shared<DataServerReply>();
    const auto http = engine::HttpRequest::Make(QueryAddress(names));
    http->Timeout = 60;
    http->MaxBytes = 4'000'000;
    std::vector<std::string> keys; // without their hashes
    for (const std::string& name : names) keys.push_back(name.substr(0, name.find(':')));
    http->ProcessResponse = [reply, verifier = m_Verifier, keys = std::move(keys)](std::string_view body) {
        *reply = DataServerReply::Parse(body, verifier, keys);
    };
    http->OnDone.Add(this, &DataServerClient::OnQueryDone);
    m_Queries.push_back({http, reply});
    ++m_WaitingForRequests;
    m_TimeoutTime = Clock::Now() + REQUEST_TIMEOUT;
    http->Send();
}

// --- Answers

void DataServerClient::OnQueryDone(engine::HttpRequest& http) {
    const auto found =
        std::ranges::find_if(m_Queries, [&](const Query& query) { return query.Http.get() == &http; });
    const Query query = std::move(*found);
    m_Queries.erase(found);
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
    TakeLocation(*query.Reply);
    for (DataServerReply::Answer& answer : query.Reply->Answers) m_Answers.push_back(std::move(answer));
}

// Reports the error to all waiting callbacks. Their requests stay in the queue and are sent again with the next
// batch.
void DataServerClient::HandleSendingError(eRequestError type, const std::string& message) {
    Dorizuv::Log(TAG, message);
    m_WaitingForRequests = 0;
    for (Question& question : m_Requests) question.IsSent = false;
    for (const Question& question : std::vector(m_Requests)) // a copy: callbacks may add requests
        question.Answer({question.Key, "", message, type});
}

void DataServerClient::TakeLocation(const DataServerReply& reply) {
    const std::pair before(ClientCountryCode(), ClientRegionCode());
    if (!reply.CountryCode.empty()) {
        DataServerClientLocale::Instance().SetCountryCode(reply.CountryCode);
        DataServerClientLocale::Instance().SetRegionCode(reply.RegionCode);
    }
    if (before != std::pair(ClientCountryCode(), ClientRegionCode()))
        Configurations::Filtering::FilterStatusHandler::UpdateFilterStatuses();
    PlumoTelemetry::SetUserProperty("DATA_SERVER_COUNTRY", ClientCountryCode());
    PlumoTelemetry::SetUserProperty("DATA_SERVER_REGION", ClientRegionCode());
}

void DataServerClient::Apply(const DataServerReply::Answer& answer) {
    const auto found = std::ranges::find_if(
        m_Requests, [&](const Question& question) { return question.Key == answer.Key; });
    if (found == m_Requests.end()) return; // not requested
    const Question question = std::move(*found);
    m_Requests.erase(found);
    const DataServerRequest request = Resolve(answer);
    m_Copies.erase(answer.Key);
    if (request.ErrorType == eRequestError::VERIFICATION_ERROR)
        Dorizuv::LogWarning(TAG, request.ErrorMessage);
    question.Answer(request);
}

DataServerRequest DataServerClient::Resolve(const DataServerReply::Answer& answer) {
    DataServerRequest request{answer.Key, answer.Data, answer.ErrorMessage, answer.ErrorType};
    auto& cache = DataServerClientCache::Instance();
    if (answer.IsSame) {
        const auto copy = m_Copies.find(answer.Key);
        if (copy != m_Copies.end()) {
            request.Data = copy->second.Data;
        } else {
            request.ErrorType = eRequestError::INVALID;
            request.ErrorMessage = "DataServerClient: There is no copy for Key: " + answer.Key;
        }
    }
    // An unchanged copy is written again if the device's region, and with it the path, has changed.
    const bool isOnDisk = answer.IsSame && engine::Files::Exists(cache.GetFilePath(answer.Key));
    if (!request.DidError() && !isOnDisk) cache.Write(answer.Key, request.Data);
    request.IsGdprComplianceRequired = IsGdprComplianceRequired(answer.Key);
    return request;
}

} // namespace PlumoStudios::DataServerClientModule
