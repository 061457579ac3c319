#pragma once
// Requests to the network's API about a user.
//
//     m_Api.Completed.Add(this, &Shop::OnUserProperties);
//     m_Api.RequestUserProperty(properties, user.PlumoNetworkID(), projectID);
//
// Each raises Completed once: with the decoded response, the text of an error, null for a response that isn't JSON, or
// "{}" when no request could be sent.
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

    // Sends a JSON text to the network, with the limits for time and size that all its requests have.
    static std::shared_ptr<engine::HttpRequest> Post(std::string url, std::string json,
                                                     engine::HttpHeaders headers = {});

private:
    void LogAPIError(const char* errorMessage);
    void OnRequestCompleted(engine::HttpRequest& request);
    std::vector<std::shared_ptr<engine::HttpRequest>> m_Requests;
};

} // namespace Plumo::PlumoNetwork
