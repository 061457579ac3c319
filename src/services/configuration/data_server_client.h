#pragma once
// Asks the maker's data server for newer documents, by key, for all configurations.
//
// Requests made within a second are sent as one query, with the hashes of cached copies. After an error they stay in
// the queue and are sent again with the next request, or when the device is online again. Responses are parsed and
// verified on another thread, and applied on the main thread, one a frame.
//
// Without a URL in its settings there is no client, and configurations use the game's own documents. With one, the
// client exists from the beginning, to provide cached copies; it sends requests after the first view has been shown.
#include "core/patterns/singleton.h"
#include "core/start/module_initializer.h"
#include "services/configuration/data_server_reply.h"

#include <deque>
#include <map>

namespace engine {
class HttpRequest;
}

namespace PlumoStudios::Configurations {
class DynamicConfiguration;
}

namespace PlumoStudios::DataServerClientModule {

class DataServerClientConfiguration;

// What happens to a request for a key that is already in the queue.
enum class eDataServerCallbackMode {
    Single,  // it fails
    Additive // it gets the response to the first
};

class DataServerClientSettings final : public Plumo::ModuleSettings {
public:
    static void Describe(engine::Type<DataServerClientSettings>& type);
    bool HasAppKeys() const { return !m_BrandName.empty() && !m_AppName.empty(); }

    std::string m_Url;       // of the server
    std::string m_PublicKey; // see DocumentVerifier; without it no document is valid
    std::string m_BrandName, m_AppName;
};

class DataServerClient final : public Plumo::SingletonComponent<DataServerClient>,
                               public IConfigurationSource {
public:
    static constexpr float BATCH_TIME = 1;       // seconds after the last request
    static constexpr float REQUEST_TIMEOUT = 10; // seconds; a later response still counts
    static constexpr size_t BATCH_REQUEST_SIZE = 200;

    static const std::string& ClientCountryCode();
    static const std::string& ClientRegionCode();

    void Initialize() override;
    void Initialize(const DataServerClientSettings& settings, // starts to send requests
                    eDataServerCallbackMode callbackMode = eDataServerCallbackMode::Single);
    void Clear() override;
    void OnFrame() override;

    bool IsRunning() const override { return m_IsInitialized; }
    std::shared_ptr<JsonUtilities::JSONFile> CachedCopy(const std::string& key) override;
    bool IsGdprComplianceRequired(const std::string& key) override;
    // A request for a key that is already in the queue fails at once, unless the callback mode is Additive.
    void Request(const std::string& key, engine::Callback<const DataServerRequest&> onResult) override;

private:
    struct PendingRequest {
        std::string Key;
        std::vector<engine::Callback<const DataServerRequest&>> Callbacks;
        bool IsSent = false;
        void Complete(const DataServerRequest& request) const; // calls those whose owners still exist
    };
    struct CachedDocument {
        std::string Data, Hash;
    };
    struct Query {
        std::shared_ptr<engine::HttpRequest> Http;
        std::shared_ptr<DataServerReply> Reply; // written by the request's thread until it has ended
    };

    void OnConfigurationUpdated(Configurations::DynamicConfiguration& configuration);
    void CheckConfigVersion();
    void InternetStatusChange(bool isReachable);

    void DispatchQueuedRequests();
    void RequestDataForKeys(const std::vector<std::string>& names);
    std::string QueryUrl(const std::vector<std::string>& names) const;
    void OnQueryDone(engine::HttpRequest& http);
    void HandleSendingError(eRequestError type, const std::string& message);

    void UpdateLocation(const DataServerReply& reply);
    void Apply(const DataServerReply::Result& result);
    DataServerRequest Resolve(const DataServerReply::Result& result);
    bool HasUnsent() const;

    DocumentVerifier m_Verifier;
    std::shared_ptr<DataServerClientConfiguration> m_Configuration;
    std::string m_ServerUrl, m_FixedParameters;
    bool m_IsInitialized = false;
    eDataServerCallbackMode m_CallbackMode = eDataServerCallbackMode::Single;

    std::vector<PendingRequest> m_Requests;                  // in the order of the requests
    std::map<std::string, CachedDocument> m_CachedDocuments; // verified; until the server has answered
    double m_DispatchTime = 0;                               // of the next batch; 0: there is none
    std::vector<Query> m_Queries;
    int m_WaitingForRequests = 0;                  // queries that haven't timed out
    double m_TimeoutTime = 0;                      // of the newest
    std::deque<DataServerReply::Result> m_Results; // not yet applied
};

class DataServerClientInitializer final : public Plumo::ModuleInitializerOf<DataServerClientSettings> {
protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override { return !DataServerClient::IsInstanceNull(); }
};

} // namespace PlumoStudios::DataServerClientModule
