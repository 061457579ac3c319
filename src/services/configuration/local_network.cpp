// How the maker's own network is recognised: by the module's settings, until the data server has sent others.
#include "core/start/module_initializer.h"
#include "engine/objects/runtime.h"
#include "platform/hardware_device.h"
#include "services/configuration/filterable_configuration.h"

namespace PlumoStudios::Configurations {

using Plumo::Hardware::Device;
using Plumo::Hardware::sLocalNetwork;

// The values that NetworkConfiguration starts with, before a document from the data server
// replaces them.
class LocalNetworkSettings final : public Plumo::ModuleSettings {
public:
    static void Describe(engine::Type<LocalNetworkSettings>& type) {
        type.Inherits<ModuleSettings>();
        type.Field("m_PublicKey", &LocalNetworkSettings::m_PublicKey);
        type.Field("m_HostUrls", &LocalNetworkSettings::m_HostUrls);
    }
    std::string m_PublicKey;
    std::vector<std::string> m_HostUrls;
};
REGISTER_TYPE(LocalNetworkSettings)

class NetworkConfiguration final : public FilterableConfiguration {
public:
    NetworkConfiguration() {
        if (const auto* settings = Plumo::FrameworkSettings::Find<LocalNetworkSettings>()) {
            // The key is kept twice: Network holds the current one, which documents overwrite, and
            // m_DefaultKey the one from the settings.
            m_DefaultKey = Network.m_PublicKey = settings->m_PublicKey;
            Network.m_HostUrls = settings->m_HostUrls;
        }
    }
    std::string Key() const override { return "LocalNetwork"; }
    // Load therefore reads no local document, and the values from the constructor hold until the
    // server answers.
    bool IsCacheEnabled() const override { return false; }
    void LoadFromJsonFile(const JSONFile& file) override {
        Network.m_Enabled = Read(file, "Enabled", true);
        // Falls back to the key of the settings, not the last one: after a document with a key of
        // its own, one without "PublicKey" brings back the first key.
        Network.m_PublicKey = Read(file, "PublicKey", m_DefaultKey);
        Network.m_HostUrls = Read(file, "HostUrls", Network.m_HostUrls); // else those it had
    }
    sLocalNetwork Network;

private:
    std::string m_DefaultKey;
};

static engine::RuntimeScoped<std::shared_ptr<NetworkConfiguration>>
    s_Configuration; // made when it is first needed

static void ProvideNetwork(sLocalNetwork& network) {
    if (!s_Configuration) {
        // Assigned before Load, so that a nested call during loading finds this configuration
        // instead of making a second one.
        s_Configuration = engine::Asset::Create<NetworkConfiguration>();
        s_Configuration->Load();
        // Later documents change Network after the device has taken its copy, so the device has to
        // work out its status again.
        s_Configuration->Updated.Add(+[](DynamicConfiguration&) { Device::UpdateStatus(); });
    }
    network = s_Configuration->Network;
}

// Registers the function only; the configuration is made at the first call, when the device asks
// for the network.
static void RegisterProvider() { Device::NetworkProvider.Add(&ProvideNetwork); }
LOAD_HOOK(0, RegisterProvider)

} // namespace PlumoStudios::Configurations
