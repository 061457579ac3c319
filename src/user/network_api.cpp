/*
 * Posts a user's properties to the network's API and turns each outcome into a Completed event.
 * RequestUserProperty checks its input and the configuration, then sends through Post and keeps
 * the request in m_Requests. OnRequestCompleted translates the result, drops the request and
 * raises the event.
 */
#include "user/network_api.h"

#include "core/documents/json.h"
#include "core/texts/digest.h"
#include "core/texts/dorizuv.h"
#include "engine/objects/runtime.h"
#include "platform/hardware_device.h"
#include "user/network_configuration.h"
#include "user/network_service.h"

namespace Plumo::PlumoNetwork {

using engine::HttpRequest;
using engine::Value;

bool PlumoNetworkAPI::IsInternalDevice() { return Hardware::Device::IsInternal(); }

std::shared_ptr<HttpRequest> PlumoNetworkAPI::Post(std::string url, std::string json,
                                                   engine::HttpHeaders headers) {
    const auto request = HttpRequest::Make(std::move(url), "POST", std::move(json));
    request->Headers = std::move(headers);
    request->Headers["Content-Type"] = "application/json";
    request->MaxBytes = 65536;
    request->Timeout = 30;
    request->Send();
    return request;
}

void PlumoNetworkAPI::RequestUserProperty(engine::Table& userProperty, const std::string& plumoID,
                                          const std::string& appName) {
    // A failed check raises Completed before this method returns, so listeners must be added
    // before the call.
    if (plumoID.empty()) return LogAPIError("Plumo ID not assigned");
    if (appName.empty()) return LogAPIError("AppName not assigned");
    // This changes the caller's own table, and does so even when one of the checks below stops the
    // request.
    userProperty.Set("is_dev", IsInternalDevice() ? "true" : "false");
    const PlumoNetworkConfiguration* configuration = PlumoNetworkService::Configuration();
    if (!configuration || configuration->BaseAPIURL.empty()) return LogAPIError("url unassigned");
    if (configuration->APIKey.empty()) return LogAPIError("apiKey unassigned");
    // Both values are percent-encoded because a character such as "&" would otherwise split the
    // query. The list holds a share of the request until it is done.
    m_Requests.push_back(Post(Format("{0}?app={1}&id={2}", configuration->BaseAPIURL, PercentEncoded(appName),
                                     PercentEncoded(plumoID)),
                              PlumoStudios::JsonUtilities::JsonConvert::Serialize(userProperty),
                              {{"x-api-key", configuration->APIKey}}));
    m_Requests.back()->OnDone.Add(this, &PlumoNetworkAPI::OnRequestCompleted);
}

void PlumoNetworkAPI::LogAPIError(const char* errorMessage) {
    Dorizuv::LogError("PLNW", errorMessage);
    Completed("{}");
}

void PlumoNetworkAPI::OnRequestCompleted(HttpRequest& request) {
    // Stays null when decoding throws, since CatchAndLog ends the exception there. Completed is
    // still raised.
    Value response;
    if (request.IsNetworkError())
        response = request.Error();
    else if (request.IsHttpError())
        response = "HTTP " + std::to_string(request.Status());
    else
        engine::CatchAndLog("response of the network", [&] {
            response = PlumoStudios::JsonUtilities::PlumoJson::jsonDecode(request.ResponseBody());
        });
    // Gives up this object's share of the request, so whatever is needed from it has to be read
    // above. Doing it before Completed also lets a listener start another request while the list
    // is up to date.
    std::erase_if(m_Requests, [&](const auto& one) { return one.get() == &request; });
    Completed(response);
}

} // namespace Plumo::PlumoNetwork
