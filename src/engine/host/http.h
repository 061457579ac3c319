#pragma once
// HTTP requests. They run on a network thread and finish on the main thread, at the beginning of a frame; a routine
// can wait for one:
//
//     m_Request = HttpRequest::Make("https://...");       // a std::shared_ptr field
//     m_Request->Send();
//     const Ref<HttpRequest> done = m_Request.get();
//     co_await done;
//     if (m_Request->Status() == 200) ...
//
// Destroying a request cancels it without a callback. While a request is open, virtual time runs no faster than real time. Six
// connections are open at once, further requests wait. Only https is allowed, except for servers on this device. Query strings,
// headers and bodies never get into logs and error messages.
#include "engine/objects/event.h"
#include "engine/objects/routine.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// A parsed URL. Parse returns nothing for a text that is no URL.
struct ParsedUrl {
    static std::optional<ParsedUrl> Parse(const std::string& text);
    std::string Text;         // normalised: the host in lower case, blanks escaped
    std::string Scheme, Host; // in lower case
    std::string Path;         // unescaped, with a "/" at its beginning
};

struct IgnoreCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};
using HttpHeaders = std::map<std::string, std::string, IgnoreCase>;

class HttpRequest final : public Object, public IWaitable {
public:
    static std::shared_ptr<HttpRequest> Make(std::string url, std::string method = "GET",
                                             std::string body = {});
    ~HttpRequest() override;

    // --- Before it is sent
    std::string Url;
    std::string Method = "GET";
    HttpHeaders Headers;
    std::string Body;
    float IdleTimeout = 60; // seconds without any progress
    float Timeout = 0;      // seconds for the whole transfer; 0: no limit
    size_t MaxBytes = 64e6; // of the response, decompressed; a longer one is an error
    int MaxRedirects = 0;   // ids and keys must not be sent on to another server
    std::string File; // in the data folder: gets the response, in place of ResponseBody(); deleted on errors
    // These two run on the network thread: they must own what they use, and must not touch any Object.
    // For certificate pinning: checks the server's certificate (DER) in place of the system's check.
    std::function<bool(std::string_view certificate)> AcceptsCertificate;
    // Processes the whole response of a successful request (status below 400) before the request is done; File is written by
    // then. An exception becomes the request's error.
    std::function<void(std::string_view response)> ProcessResponse;
    Event<HttpRequest&> OnDone; // once, also after an abort

    void Send();  // at most once
    void Abort(); // ends with an error now

    // --- While it runs and after; only the progress is known before the end
    bool IsWaiting() override { return IsSent() && !IsDone(); }
    bool IsSent() const { return m_State != eState::NEW; }
    bool IsDone() const { return m_State == eState::DONE; }
    int Status() const { return m_Status; }              // -1 without a response
    const std::string& Error() const { return m_Error; } // why there is no response; empty for any status
    bool IsNetworkError() const { return !m_Error.empty(); }
    bool IsHttpError() const { return m_Status >= 400; }
    const std::string& ResponseBody() const { return m_ResponseBody; }
    const HttpHeaders& ResponseHeaders() const { return m_ResponseHeaders; }
    float UploadProgress() const { return m_UploadProgress; } // 0..1
    float DownloadProgress() const { return m_DownloadProgress; }
    size_t ReceivedBytes() const { return m_ReceivedBytes; } // of the response, decompressed

private:
    friend class HttpTransfers;
    struct Transfer;
    enum class eState { NEW, SENT, DONE };
    eState m_State = eState::NEW;
    int m_Status = -1;
    std::string m_Error, m_ResponseBody;
    HttpHeaders m_ResponseHeaders;
    float m_UploadProgress = 0, m_DownloadProgress = 0;
    size_t m_ReceivedBytes = 0;
    std::shared_ptr<Transfer> m_Transfer; // while it is under way
};

} // namespace engine
