#pragma once
// Requests to servers. They run on a thread of their own and end on the main thread, at the beginning of a frame;
// a routine can wait for one:
//
//     m_Request = HttpRequest::Make("https://...");       // a std::shared_ptr field
//     m_Request->Send();
//     const Ref<HttpRequest> done = m_Request.get();
//     co_await done;
//     if (m_Request->Status() == 200) ...
//
// Dropping a request ends it, and nobody is told. While one is open, virtual time keeps to real time. Six are under way
// at once, the others wait. Only https, but for servers on this device; logs and errors never hold what stands behind
// an address's "?", nor headers and bodies.
#include "engine/objects/event.h"
#include "engine/objects/routine.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// An address taken apart; nothing for a text that is none.
struct WebAddress {
    static std::optional<WebAddress> Parse(const std::string& text);
    std::string Text;         // as servers know it: the host in small letters, blanks escaped
    std::string Scheme, Host; // in small letters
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
    float Timeout = 60;       // seconds without any progress
    float LongestTime = 0;    // seconds for all of it; 0: however long it goes on
    size_t MostBytes = 64e6;  // of the answer, unpacked; a longer one is an error
    int MostRedirections = 0; // whoever sends ids or keys must not be led elsewhere
    std::string File; // below the data folder: takes the answer in place of Answer(); gone after an error
    // These two run on the other thread: they own what they use and touch no Object.
    // Judges the server's certificate (its DER bytes) in place of the system's check: for servers with a
    // known key.
    std::function<bool(std::string_view certificate)> AcceptsCertificate;
    // Works on the whole answer of a successful request (status below 400) before its end is told; File is written by
    // then. What it throws is the request's error.
    std::function<void(std::string_view answer)> Digest;
    Event<HttpRequest&> OnDone; // once, also after an abort

    void Send();  // at most once
    void Abort(); // ends with an error now

    // --- While it runs and after; all but the progress is known at the end
    bool IsWaiting() override { return IsSent() && !IsDone(); }
    bool IsSent() const { return m_State != eState::NEW; }
    bool IsDone() const { return m_State == eState::DONE; }
    int Status() const { return m_Status; }              // -1 without an answer
    const std::string& Error() const { return m_Error; } // why there is no whole answer; empty for any status
    bool IsNetworkError() const { return !m_Error.empty(); }
    bool IsHttpError() const { return m_Status >= 400; }
    const std::string& Answer() const { return m_Answer; }
    const HttpHeaders& AnswerHeaders() const { return m_AnswerHeaders; }
    float UploadProgress() const { return m_UploadProgress; } // 0..1
    float DownloadProgress() const { return m_DownloadProgress; }
    size_t ReceivedBytes() const { return m_ReceivedBytes; } // of the answer, unpacked

private:
    friend class HttpTransfers;
    struct Transfer;
    enum class eState { NEW, SENT, DONE };
    eState m_State = eState::NEW;
    int m_Status = -1;
    std::string m_Error, m_Answer;
    HttpHeaders m_AnswerHeaders;
    float m_UploadProgress = 0, m_DownloadProgress = 0;
    size_t m_ReceivedBytes = 0;
    std::shared_ptr<Transfer> m_Transfer; // while it is under way
};

} // namespace engine
