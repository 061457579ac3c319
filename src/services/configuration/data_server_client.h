#pragma once
// Asks the maker's data server for newer documents, by key, for all configurations.
//
// What is asked within a second travels in one query, which also tells which copies are here already. An error ends
// nothing: what was asked stays in the queue, and goes out again with the next question or the next connection.
// Answers are taken apart and verified beside the game, and applied one a frame.
//
// Without an address among its settings there is no client, and nobody misses it. With one it is there from the
// beginning, for the copies on the disk; it begins to ask after the first view has been shown.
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

// What a second question for a key that is in the queue already does.
enum class eDataServerCallbackMode {
    Single,  // it is refused
    Additive // it joins the first
};

class DataServerClientSettings final : public Plumo::ModuleSettings {
public:
    static void Describe(engine::Type<DataServerClientSettings>& type);
    bool HasAppKeys() const { return !m_BrandName.empty() && !m_AppName.empty(); }

    std::string m_Url;       // of the server
    std::string m_PublicKey; // see DocumentVerifier; without it no document is believed
    std::string m_BrandName, m_AppName;
};

class DataServerClient final : public Plumo::SingletonComponent<DataServerClient>,
                               public IConfigurationSource {
public:
    static constexpr float BATCH_TIME = 1;       // seconds after the last question
    static constexpr float REQUEST_TIMEOUT = 10; // then everybody is told; a later answer still counts
    static constexpr size_t BATCH_REQUEST_SIZE = 200;

    static const std::string& ClientCountryCode();
    static const std::string& ClientRegionCode();

    void Initialize() override;
    void Initialize(const DataServerClientSettings& settings, // begins to ask
                    eDataServerCallbackMode callbackMode = eDataServerCallbackMode::Single);
    void Clear() override;
    void OnFrame() override;

    bool IsRunning() const override { return m_IsInitialized; }
    std::shared_ptr<JsonUtilities::JSONFile> CachedCopy(const std::string& key) override;
    bool IsGdprComplianceRequired(const std::string& key) override;
    // A key that is in the queue already is refused at once, unless the mode says otherwise.
    void Request(const std::string& key, engine::Callback<const DataServerRequest&> onAnswer) override;

private:
    struct Question {
        std::string Key;
        std::vector<engine::Callback<const DataServerRequest&>> OnAnswer;
        bool IsSent = false;
        void Answer(const DataServerRequest& request) const; // to all who still wait
    };
    struct Copy {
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
    std::string QueryAddress(const std::vector<std::string>& names) const;
    void OnQueryDone(engine::HttpRequest& http);
    void HandleSendingError(eRequestError type, const std::string& message);

    void TakeLocation(const DataServerReply& reply);
    void Apply(const DataServerReply::Answer& answer);
    DataServerRequest Resolve(const DataServerReply::Answer& answer);
    bool HasUnsent() const;

    DocumentVerifier m_Verifier;
    std::shared_ptr<DataServerClientConfiguration> m_Configuration;
    std::string m_ServerUrl, m_FixedParameters;
    bool m_IsInitialized = false;
    eDataServerCallbackMode m_CallbackMode = eDataServerCallbackMode::Single;

    std::vector<Question> m_Requests;     // in the order asked
    std::map<std::string, Copy> m_Copies; // verified ones from the disk, until the server has answered
    double m_DispatchTime = 0;            // of the next batch; 0: there is none
    std::vector<Query> m_Queries;
    int m_WaitingForRequests = 0;                  // queries that are not yet late
    double m_TimeoutTime = 0;                      // of the newest
    std::deque<DataServerReply::Answer> m_Answers; // not yet applied
};

class DataServerClientInitializer final : public Plumo::ModuleInitializerOf<DataServerClientSettings> {
protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override { return !DataServerClient::IsInstanceNull(); }
};

} // namespace PlumoStudios::DataServerClientModule
