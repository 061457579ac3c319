#pragma once
// Questions to the network's interface about a user.
//
//     m_Api.Completed.Add(this, &Shop::OnUserProperties);
//     m_Api.RequestUserProperty(properties, user.PlumoNetworkID(), projectID);
//
// Each ends with one call of Completed: the decoded answer, the text of an error, null for an answer that is no JSON, or
// "{}" when it couldn't be asked at all.
#include "engine/host/http.h"
#include "engine/objects/value.h"

#include <memory>
#include <string>
#include <vector>

namespace Plumo::PlumoNetwork {

class PlumoNetworkAPI final : public engine::Object {
public:
    engine::Event<const engine::Value&> Completed;

    // Adds to the properties whether this is one of the maker's own devices.
    void RequestUserProperty(engine::Table& userProperty, const std::string& plumoID,
                             const std::string& appName);
    static bool IsInternalDevice();
    static bool IsDeviceAuthenticated() { return false; }

    // A JSON text on its way to the network, within the limits that hold for all of them.
    static std::shared_ptr<engine::HttpRequest> Post(std::string url, std::string json,
                                                     engine::HttpHeaders headers = {});

private:
    void LogAPIError(const char* errorMessage);
    void OnRequestCompleted(engine::HttpRequest& request);
    std::vector<std::shared_ptr<engine::HttpRequest>> m_Requests;
};

} // namespace Plumo::PlumoNetwork
