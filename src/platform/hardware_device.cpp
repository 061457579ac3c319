#include "platform/hardware_device.h"

#include "core/documents/json_file.h"
#include "core/texts/digest.h"
#include "core/texts/dorizuv.h"
#include "core/texts/text.h"
#include "core/time/update_runner.h"
#include "engine/host/device.h"
#include "engine/objects/runtime.h"
#include "platform/utils.h"
#include "services/configuration/filterable_configuration.h"

#include <openssl/x509.h>

namespace Plumo::Hardware {

using PlumoStudios::Configurations::FilterableConfiguration;
using PlumoStudios::Configurations::Read;

REGISTER_TYPE(LocalNetworkSettings)

void LocalNetworkSettings::Describe(engine::Type<LocalNetworkSettings>& type) {
    type.Inherits<ModuleSettings>();
    type.Field("m_PublicKey", &LocalNetworkSettings::m_PublicKey);
    type.Field("m_HostUrls", &LocalNetworkSettings::m_HostUrls);
}

namespace {

// Comes from the data server only.
class NetworkConfiguration final : public FilterableConfiguration {
public:
    NetworkConfiguration() {
        if (const auto* settings = FrameworkSettings::Find<LocalNetworkSettings>()) {
            m_OwnKey = Network.m_PublicKey = settings->m_PublicKey;
            Network.m_HostUrls = settings->m_HostUrls;
        }
    }
    std::string Key() const override { return "LocalNetwork"; }
    bool IsCacheEnabled() const override { return false; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override {
        Network.m_Enabled = Read(file, "Enabled", true);
        Network.m_PublicKey = Read(file, "PublicKey", m_OwnKey);
        Network.m_HostUrls = Read(file, "HostUrls", Network.m_HostUrls); // else those it had
    }
    sLocalNetwork Network;

private:
    std::string m_OwnKey;
};

struct State {
    std::shared_ptr<NetworkConfiguration> Configuration; // made when it is first needed
    bool IsConnectedToInternalNetwork = false;
    std::shared_ptr<NetworkFileRequest> FileRequest;
};
engine::PerRun<State> s;

NetworkConfiguration& Configuration() {
    if (!s.Configuration) {
        s.Configuration = engine::Asset::Create<NetworkConfiguration>();
        s.Configuration->Load();
        s.Configuration->Updated.Add(+[](PlumoStudios::Configurations::DynamicConfiguration&) { Device::UpdateStatus(); });
    }
    return *s.Configuration;
}

} // namespace

void NetworkFileRequest::Send() {
    const bool isAsked = m_Network.m_Enabled && !m_Network.m_HostUrls.empty() &&
                         engine::Device::Profile().Reachability == engine::eReachability::LAN;
    if (!isAsked) return RequestComplete(false);
    UpdateRunner::Instance().StartRoutine(Download());
}

engine::Routine NetworkFileRequest::Download() {
    bool success = false;
    for (size_t i = 0; i < m_Network.m_HostUrls.size() && !success; ++i) {
        m_Request = engine::HttpRequest::Make(m_Network.m_HostUrls[i]);
        m_Request->AcceptsCertificate = [key = m_Network.m_PublicKey](std::string_view certificate) {
            return Device::HasPublicKey(certificate, key);
        };
        m_Request->Send();
        const engine::Ref<engine::HttpRequest> done = m_Request.get();
        co_await done;
        success = m_Request->Status() == 200 && !m_Request->IsNetworkError();
    }
    RequestComplete(success);
}

bool Device::IsInternalByItself() {
    const bool isNamed = ToLower(Utils::GetDeviceName()).find("plumo") != std::string::npos;
    return isNamed || HasPlumoGameFile("internaldevice.json");
}

bool Device::IsInternal() { return IsInternalByItself() || s.IsConnectedToInternalNetwork; }

void Device::UpdateStatus() {
    LogStatus();
    if (s.FileRequest) return; // its end will tell
    if (s.IsConnectedToInternalNetwork) return FileRequestComplete();
    s.FileRequest = std::make_shared<NetworkFileRequest>(Configuration().Network);
    s.FileRequest->RequestComplete.Add(&Device::OnRequestComplete);
    const std::shared_ptr<NetworkFileRequest> request = s.FileRequest; // may end in the call
    request->Send();
}

void Device::OnRequestComplete(bool success) {
    LogStatus();
    s.IsConnectedToInternalNetwork = success;
    // The request is still at work: it goes when its routine has ended.
    engine::Post([request = std::exchange(s.FileRequest, nullptr)] {});
    FileRequestComplete();
}

bool Device::HasPlumoGameFile(const std::string& fileName) {
    return Utils::HasInternalFile(".PlumoGameFiles", fileName);
}

void Device::LogStatus() {
    Dorizuv::LogFormat("AndroidDevice", "Internal - Device: {0}, Network: {1}", IsInternalByItself(),
                       s.IsConnectedToInternalNetwork);
}

bool Device::HasPublicKey(std::string_view certificate, std::string_view key) {
    const auto* bytes = reinterpret_cast<const unsigned char*>(certificate.data());
    const std::unique_ptr<X509, decltype(&X509_free)> x509(
        d2i_X509(nullptr, &bytes, long(certificate.size())), X509_free);
    const ASN1_BIT_STRING* found = x509 ? X509_get0_pubkey_bitstr(x509.get()) : nullptr;
    if (!found || key.empty()) return false;
    const auto* data = reinterpret_cast<const char*>(ASN1_STRING_get0_data(found));
    return ToHex({data, size_t(ASN1_STRING_length(found))}) == key;
}

} // namespace Plumo::Hardware
