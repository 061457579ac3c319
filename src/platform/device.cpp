/*
 * Decides whether the device counts as internal, from its name, a marker file or the answer of a
 * configured host. Device::UpdateStatus reads the configuration when it has none, then creates and
 * sends one NetworkFileRequest at a time. The request tries its hosts in a routine and reports
 * through RequestComplete. Device::OnRequestComplete stores the outcome in the shared state s,
 * which IsInternal reads, and then raises FileRequestComplete. Before a request has succeeded,
 * IsInternal can only go by the name and the marker file.
 */
#include "platform/device.h"

#include "core/dorizuv.h"
#include "core/table_reader.h"
#include "core/update_runner.h"
#include "engine/device.h"
#include "engine/runtime.h"
#include "persistence/json_file.h"
#include "platform/utils.h"

#include <openssl/x509.h>

#include <optional>

namespace Plumo::Hardware {

using PlumoStudios::JsonUtilities::JSONFile;

namespace {

struct State {
    std::optional<NetworkConfiguration> Configuration; // read when it is first needed
    bool IsConnectedToInternalNetwork = false;
    std::shared_ptr<NetworkFileRequest> FileRequest;
};
State s;

// Dropping the state also drops the configuration, so the next UpdateStatus reads the file again.
// The event lives outside State and has to be cleared separately.
void Forget() {
    s = {};
    Device::FileRequestComplete.Clear();
}
RESET_HOOK(Forget)

} // namespace

engine::Event<> Device::FileRequestComplete;

void NetworkConfiguration::LoadFromJsonFile(const JSONFile& file) {
    const engine::Table& values = file.Values();
    // The member's current value is handed over as the fallback for a key that the file lacks.
    m_Enabled = HashtableExtensions::GetValue(values, "Enabled", m_Enabled);
    m_PublicKey = HashtableExtensions::GetValue(values, "PublicKey", m_PublicKey);
    m_HostUrls = IDictionaryExtensions::GetArray(values, "HostUrls", m_HostUrls);
}

void NetworkFileRequest::Send() {
    const bool isAsked = m_Configuration.m_Enabled && !m_Configuration.m_HostUrls.empty() &&
                         engine::Device::Profile().Reachability == engine::eReachability::LAN;
    // Completes inside Send, so the handlers run before the caller gets control back.
    if (!isAsked) return RequestComplete(false);
    UpdateRunner::Instance().StartRoutine(Download());
}

engine::Routine NetworkFileRequest::Download() {
    bool success = false;
    // A host that fails, with a 404 for example, leads to the next one; the first success ends the
    // loop.
    for (size_t i = 0; i < m_Configuration.m_HostUrls.size() && !success; ++i) {
        m_Request = engine::HttpRequest::Make(m_Configuration.m_HostUrls[i]);
        m_Request->AcceptsCertificate = [key = m_Configuration.m_PublicKey](std::string_view certificate) {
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
    constexpr std::string_view WORD = "plumo";
    const std::string name = Utils::GetDeviceName();
    // Adding to i instead of subtracting from the size keeps the unsigned arithmetic from wrapping
    // for names under five characters: "abc" gives 0 + 5 <= 3, so nothing is compared. "My-PLUMO"
    // matches at i = 3.
    for (size_t i = 0; i + WORD.size() <= name.size(); ++i)
        if (EqualsIgnoringCase(std::string_view(name).substr(i, WORD.size()), WORD)) return true;
    return HasPlumoGameFile("internaldevice.json");
}

bool Device::IsInternal() { return IsInternalByItself() || s.IsConnectedToInternalNetwork; }

void Device::UpdateStatus() {
    LogStatus();
    if (s.FileRequest) return; // its end will tell
    if (s.IsConnectedToInternalNetwork) return FileRequestComplete();
    if (!s.Configuration) {
        const auto file = engine::Asset::Create<JSONFile>();
        file->Initialize(JSONFile::DefaultPathWithKey(NetworkConfiguration::CONFIG_FILENAME, true));
        s.Configuration.emplace().LoadFromJsonFile(*file);
    }
    s.FileRequest = std::make_shared<NetworkFileRequest>(*s.Configuration);
    s.FileRequest->RequestComplete.Add(&Device::OnRequestComplete);
    const std::shared_ptr<NetworkFileRequest> request = s.FileRequest; // may end in the call
    request->Send();
}

void Device::OnRequestComplete(bool success) {
    LogStatus();
    // The result is stored and the request taken out of s before the event is raised, so a handler
    // already sees the new IsInternal and may call UpdateStatus again.
    s.IsConnectedToInternalNetwork = success;
    // The request is still at work: it goes when its routine has ended.
    engine::Post([request = std::exchange(s.FileRequest, nullptr)] {});
    FileRequestComplete();
}

// A configuration set before the first UpdateStatus keeps the file from being read.
void Device::Configure(NetworkConfiguration configuration) { s.Configuration = std::move(configuration); }

bool Device::HasPlumoGameFile(const std::string& fileName) {
    return Utils::HasInternalFile(".PlumoGameFiles", fileName);
}

void Device::LogStatus() {
    Dorizuv::LogFormat("AndroidDevice", "Internal - Device: {0}, Network: {1}", IsInternalByItself(),
                       s.IsConnectedToInternalNetwork);
}

bool Device::HasPublicKey(std::string_view certificate, std::string_view key) {
    const auto* bytes = reinterpret_cast<const unsigned char*>(certificate.data());
    // d2i_X509 moves the pointer it is given, hence the separate variable bytes. It returns null
    // for data that it can't parse, which ends in false below.
    const std::unique_ptr<X509, decltype(&X509_free)> x509(
        d2i_X509(nullptr, &bytes, long(certificate.size())), X509_free);
    // Points into x509 and must not be freed or outlive it.
    const ASN1_BIT_STRING* found = x509 ? X509_get0_pubkey_bitstr(x509.get()) : nullptr;
    if (!found || key.empty()) return false;
    std::string digits;
    for (int i = 0; i < ASN1_STRING_length(found); ++i) {
        const unsigned char byte = ASN1_STRING_get0_data(found)[i];
        // High half first: 0x3A becomes "3A". The key must therefore be in upper case and without
        // separators.
        digits += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    }
    return digits == key;
}

} // namespace Plumo::Hardware
