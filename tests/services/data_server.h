/*
 * Keeps the first callback for a key in a map until Answer or Fail calls it, so a test decides
 * when and how a request ends. The object registers itself as the configuration source in its
 * constructor, and Start sets the running flag before it raises Started. An entry outlives its
 * response, so a key can be answered again but not requested again until Forget removes it.
 */
#pragma once
// A fake data server: the test sends the responses.
#include "core/documents/json_file.h"
#include "core/start/core_services.h"
#include "services/configuration/configuration_source.h"

#include <map>

using PlumoStudios::DataServerClientModule::DataServerRequest;
using PlumoStudios::DataServerClientModule::eRequestError;

class DataServer : public engine::Object, public PlumoStudios::DataServerClientModule::IConfigurationSource {
public:
    DataServer() { Plumo::CoreServices::Set<IConfigurationSource>(this); }
    ~DataServer() override { Plumo::CoreServices::Set<IConfigurationSource>(static_cast<Object*>(nullptr)); }

    bool IsRunning() const override { return m_IsRunning; }
    std::shared_ptr<PlumoStudios::JsonUtilities::JSONFile> CachedCopy(const std::string&) override {
        return nullptr;
    }
    bool IsGdprComplianceRequired(const std::string&) override { return false; }
    void Request(const std::string& key, engine::Callback<const DataServerRequest&> onResult) override {
        // Only the first request for a key gets a response.
        if (!m_Requests.emplace(key, onResult).second)
            onResult({key, "", "asked before", eRequestError::DUPLICATE});
    }

    void Start() {
        m_IsRunning = true;
        Started();
    }
    void Forget(const std::string& key) { m_Requests.erase(key); } // the next request for it is accepted
    bool IsRequested(const std::string& key) const { return m_Requests.contains(key); }
    // The map's at throws std::out_of_range for a key without a request, so a test that answers
    // too early fails here.
    void Answer(const std::string& key, const std::string& document) { m_Requests.at(key)({key, document}); }
    void Fail(const std::string& key) {
        m_Requests.at(key)({key, "", "the server is down", eRequestError::SERVER_ERROR});
    }

private:
    bool m_IsRunning = false;
    std::map<std::string, engine::Callback<const DataServerRequest&>> m_Requests;
};
