/*
 * Finds out whether the device is internal, by asking an IDevice about the device itself and a
 * NetworkFileRequest about the network around it. Device::UpdateStatus has NetworkProvider fill in
 * the hosts and the key, then sends the request; its routine ends in Device::OnRequestComplete,
 * which keeps the result in s_State and raises FileRequestComplete. Device::IsInternal combines
 * that result with the device's own answer, so it can change after each completed request.
 */
#include "platform/hardware_device.h"

#include "core/texts/digest.h"
#include "core/texts/dorizuv.h"
#include "core/texts/text.h"
#include "core/time/update_runner.h"
#include "engine/host/device.h"
#include "engine/objects/runtime.h"
#include "platform/utils.h"

#include <openssl/x509.h>

namespace Plumo::Hardware {

struct State {
    bool IsConnectedToInternalNetwork = false;
    // Set only while a request is under way, which is how UpdateStatus avoids starting a second
    // one.
    std::shared_ptr<NetworkFileRequest> FileRequest;
};
static engine::RuntimeScoped<State> s_State;

static const AndroidDevice s_Android;
// Device goes through the interface, so another kind of device can be put in here without changing
// its methods.
static const IDevice& s_Device = s_Android;

void NetworkFileRequest::Send() {
    const bool canSend = m_Network.m_Enabled && !m_Network.m_HostUrls.empty() &&
                         engine::Device::Profile().Reachability == engine::eReachability::LAN;
    // Raises the event before Send returns, and thus also FileRequestComplete before UpdateStatus
    // returns.
    if (!canSend) return RequestComplete(false);
    UpdateRunner::Instance().StartRoutine(Download());
}

engine::Routine NetworkFileRequest::Download() {
    bool success = false;
    for (size_t i = 0; i < m_Network.m_HostUrls.size() && !success; ++i) {
        m_Request = engine::HttpRequest::Make(m_Network.m_HostUrls[i]);
        // The key is copied into the callback, which then needs nothing from this object when the
        // certificate arrives.
        m_Request->AcceptsCertificate = [key = m_Network.m_PublicKey](std::string_view certificate) {
            return Device::HasPublicKey(certificate, key);
        };
        m_Request->Send();
        const engine::Ref<engine::HttpRequest> done = m_Request.get();
        co_await done;
        // Both conditions count: a 200 with a network error still moves on to the next host.
        success = m_Request->Status() == 200 && !m_Request->IsNetworkError();
    }
    RequestComplete(success);
}

bool AndroidDevice::IsInternal() const {
    // Lower-casing the name makes the search ignore case: "My PLUMO 3" matches. The file is looked
    // up only if the name doesn't match.
    return ToLower(Name()).find("plumo") != std::string::npos || HasPlumoGameFile("internaldevice.json");
}

std::string AndroidDevice::Name() const { return Utils::GetDeviceName(); }

void AndroidDevice::Log(const std::string& message) const { Dorizuv::Log("AndroidDevice", message); }

bool AndroidDevice::HasPlumoGameFile(const std::string& fileName) {
    return Utils::HasInternalFile(".PlumoGameFiles", fileName);
}

bool Device::IsInternal() { return s_Device.IsInternal() || s_State.IsConnectedToInternalNetwork; }

void Device::UpdateStatus() {
    LogStatus();
    if (s_State.FileRequest) return; // FileRequestComplete is raised at its end
    if (s_State.IsConnectedToInternalNetwork || !s_Device.UseNetworkValidation())
        return FileRequestComplete();
    sLocalNetwork network;
    // Asked again for each new request, so a changed network takes effect at the next UpdateStatus
    // that sends one. If nothing adds a host, Send completes with false.
    NetworkProvider(network);
    s_State.FileRequest = std::make_shared<NetworkFileRequest>(std::move(network));
    s_State.FileRequest->RequestComplete.Add(&Device::OnRequestComplete);
    const std::shared_ptr<NetworkFileRequest> request = s_State.FileRequest; // Send may release the member
    request->Send();
}

void Device::OnRequestComplete(bool success) {
    LogStatus();
    // Must precede the event, whose handlers may ask IsInternal.
    s_State.IsConnectedToInternalNetwork = success;
    // The request's routine is still running, so it is released later.
    engine::Post([request = std::exchange(s_State.FileRequest, nullptr)] {});
    FileRequestComplete();
}

void Device::LogStatus() {
    s_Device.Log(Format("Internal - Device: {0}, Network: {1}", s_Device.IsInternal(),
                        s_State.IsConnectedToInternalNetwork));
}

bool Device::HasPublicKey(std::string_view certificate, std::string_view key) {
    const auto* bytes = reinterpret_cast<const unsigned char*>(certificate.data());
    const std::unique_ptr<X509, decltype(&X509_free)> x509(
        d2i_X509(nullptr, &bytes, long(certificate.size())), X509_free);
    const ASN1_BIT_STRING* found = x509 ? X509_get0_pubkey_bitstr(x509.get()) : nullptr;
    // Refusing an empty key keeps a missing setting from matching an empty bit string.
    if (!found || key.empty()) return false;
    const auto* data = reinterpret_cast<const char*>(ASN1_STRING_get0_data(found));
    // The length is passed along because key bytes may contain zeros, which would end a C string
    // early.
    return ToHex({data, size_t(ASN1_STRING_length(found))}) == key;
}

} // namespace Plumo::Hardware
