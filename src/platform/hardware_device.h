#pragma once
// Whether this is one of the maker's own test devices: its name contains the maker's name, its storage has a marker
// file, or it is in the maker's own network, where a known host answers over HTTPS with a certificate for a known key.
// Such devices may show diagnostics, test configurations and developer labels, but no other users' data.
#include "engine/host/http.h"
#include "engine/objects/event.h"
#include "engine/objects/routine.h"
#include "engine/objects/runtime_scoped.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Plumo::Hardware {

// How the maker's own network is recognised. Without hosts no request is sent.
struct sLocalNetwork {
    bool m_Enabled = true;
    std::string m_PublicKey; // the bytes of the certificate's public key, in upper-case hexadecimal digits
    std::vector<std::string> m_HostUrls;
};

// Sends a request to one host after the other, until one responds with status 200 and the known key.
class NetworkFileRequest final : public engine::Object {
public:
    explicit NetworkFileRequest(sLocalNetwork network)
        : m_Network(std::move(network)) {}
    engine::Event<bool> RequestComplete;
    void Send(); // completes at once without hosts or outside a local network

private:
    engine::Routine Download();
    sLocalNetwork m_Network;
    std::shared_ptr<engine::HttpRequest> m_Request;
};

class IDevice {
public:
    virtual ~IDevice() = default;
    virtual bool IsInternal() const = 0;           // as far as the device itself can tell
    virtual bool UseNetworkValidation() const = 0; // whether to look for the maker's network, too
    virtual std::string Name() const = 0;
    virtual void Log(const std::string& message) const = 0;
};

class AndroidDevice final : public IDevice {
public:
    bool IsInternal() const override; // by its name or its marker file
    bool UseNetworkValidation() const override { return true; }
    std::string Name() const override;
    void Log(const std::string& message) const override;
    static bool HasPlumoGameFile(const std::string& fileName);
};

class Device {
public:
    static bool IsInternal(); // checks the name and the marker file at each call
    // Looks for the maker's network, unless it was found before. Raises FileRequestComplete when that is done.
    static void UpdateStatus();
    inline static engine::RuntimeScoped<engine::Event<>> FileRequestComplete;
    // Asks a handler to fill in the network (local_network.cpp). Call UpdateStatus when the network has changed.
    inline static engine::RuntimeScoped<engine::Event<sLocalNetwork&>> NetworkProvider;

    // Whether a certificate (DER) carries that key.
    static bool HasPublicKey(std::string_view certificate, std::string_view key);

private:
    static void OnRequestComplete(bool success);
    static void LogStatus();
};

} // namespace Plumo::Hardware
