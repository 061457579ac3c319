// All requests share one curl "multi" handle that is turned once a frame, on the main thread: no locks, and
// whatever a request's end starts runs where the game runs. Names are looked up on a thread of curl's own.
#include "engine/host/http.h"

#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"

#include <curl/curl.h>
#include <openssl/ssl.h>

#include <algorithm>
#include <strings.h>

namespace engine {

bool IgnoreCase::operator()(std::string_view a, std::string_view b) const {
    const int order = strncasecmp(a.data(), b.data(), std::min(a.size(), b.size()));
    return order != 0 ? order < 0 : a.size() < b.size();
}

class HttpTransfers {
public:
    struct Transfer {
        CURL* Handle = curl_easy_init();
        curl_slist* Headers = nullptr;
        char Error[CURL_ERROR_SIZE] = {};
        std::string Refusal; // an error found before anything was sent

        ~Transfer() {
            curl_slist_free_all(Headers);
            curl_easy_cleanup(Handle);
        }
    };

    static void Begin(HttpRequest& request) {
        auto* transfer = new Transfer;
        request.m_Transfer = transfer;
        request.m_State = HttpRequest::eState::SENT;
        s_Open.push_back(&request);
        Clock::HoldToRealTime(1);
        transfer->Refusal = Prepare(request, *transfer);
        if (transfer->Refusal.empty()) curl_multi_add_handle(Multi(), transfer->Handle);
    }

    static void Close(HttpRequest& request) {
        auto* transfer = static_cast<Transfer*>(std::exchange(request.m_Transfer, nullptr));
        if (!transfer) return;
        curl_multi_remove_handle(Multi(), transfer->Handle);
        delete transfer;
        std::erase_if(s_Open, [&](const Ref<HttpRequest>& open) { return !open || open == &request; });
        Clock::HoldToRealTime(-1);
    }

    static void Finish(HttpRequest& request, std::string error) {
        Close(request);
        request.m_Error = std::move(error);
        if (request.m_Error.empty()) request.m_UploadProgress = request.m_DownloadProgress = 1;
        request.m_State = HttpRequest::eState::DONE;
        const std::string url = request.Url; // a handler may drop the request
        Guarded(url, [&] { request.OnDone(request); });
    }

    static void Frame() {
        if (s_Open.empty()) return;
        int running = 0;
        curl_multi_perform(Multi(), &running);

        std::vector<std::pair<Ref<HttpRequest>, std::string>> ended;
        for (const Ref<HttpRequest>& request : s_Open) {
            const auto* transfer = request ? static_cast<Transfer*>(request->m_Transfer) : nullptr;
            if (transfer && !transfer->Refusal.empty()) ended.emplace_back(request, transfer->Refusal);
        }
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(Multi(), &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            HttpRequest* request = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
            ended.emplace_back(request, ErrorOf(*request, message->data.result));
        }
        for (auto& [request, error] : ended)
            if (request && request->m_Transfer) Finish(*request, std::move(error));
    }

    static void Reset() {
        for (const Ref<HttpRequest>& request : std::vector(s_Open))
            if (request) Close(*request);
        s_Open.clear();
        if (s_Multi) curl_multi_cleanup(std::exchange(s_Multi, nullptr));
    }

private:
    static CURLM* Multi() {
        static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
        if (ready == CURLE_OK && !s_Multi) s_Multi = curl_multi_init();
        return s_Multi;
    }

    static std::string ErrorOf(const HttpRequest& request, CURLcode code) {
        if (code == CURLE_OK) return {};
        const char* detail = static_cast<Transfer*>(request.m_Transfer)->Error;
        return *detail ? detail : curl_easy_strerror(code);
    }

    // Tells what is wrong with the request, if anything.
    static std::string Prepare(HttpRequest& request, Transfer& transfer) {
        CURL* curl = transfer.Handle;
        const auto set = [curl](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
        set(CURLOPT_PRIVATE, &request);
        set(CURLOPT_ERRORBUFFER, transfer.Error);
        set(CURLOPT_URL, request.Url.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 10L);
        set(CURLOPT_ACCEPT_ENCODING, ""); // whatever curl can unpack
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_CONNECTTIMEOUT_MS, long(request.Timeout * 1000));
        set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        set(CURLOPT_LOW_SPEED_TIME, std::max(1L, long(request.Timeout)));

        if (request.Method == "HEAD") {
            set(CURLOPT_NOBODY, 1L);
        } else if (request.Method != "GET" || !request.Body.empty()) {
            set(CURLOPT_POST, 1L);
            set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.Body.size()));
            set(CURLOPT_POSTFIELDS, request.Body.c_str());
        }
        if (request.Method != "GET" && request.Method != "HEAD" && request.Method != "POST")
            set(CURLOPT_CUSTOMREQUEST, request.Method.c_str());

        // Without these two curl would name a type of its own and ask before it sends a large body.
        transfer.Headers = curl_slist_append(transfer.Headers, "Expect:");
        if (!request.Headers.contains("Content-Type"))
            transfer.Headers = curl_slist_append(transfer.Headers, "Content-Type:");
        for (const auto& [name, value] : request.Headers) {
            const std::string line = name + (value.empty() ? ";" : ": " + value);
            if (line.find_first_of(std::string_view("\r\n\0", 3)) != line.npos)
                return "the header " + name + " holds a line break";
            transfer.Headers = curl_slist_append(transfer.Headers, line.c_str());
        }
        set(CURLOPT_HTTPHEADER, transfer.Headers);

        set(CURLOPT_HEADERDATA, &request);
        set(CURLOPT_HEADERFUNCTION, &TakeHeader);
        set(CURLOPT_WRITEDATA, &request);
        set(CURLOPT_WRITEFUNCTION, &TakeBytes);
        set(CURLOPT_NOPROGRESS, 0L);
        set(CURLOPT_XFERINFODATA, &request);
        set(CURLOPT_XFERINFOFUNCTION, &TakeProgress);

        if (request.AcceptsCertificate) {
            set(CURLOPT_SSL_VERIFYHOST, 0L); // the key says who it is
            set(CURLOPT_SSL_CTX_DATA, &request);
            if (curl_easy_setopt(curl, CURLOPT_SSL_CTX_FUNCTION, &PrepareCertificateCheck) != CURLE_OK)
                return "certificates can't be judged on this system";
        }
        return {};
    }

    static size_t TakeHeader(const char* bytes, size_t, size_t size, HttpRequest* request) {
        std::string_view line(bytes, size);
        while (!line.empty() && (line.back() == '\n' || line.back() == '\r')) line.remove_suffix(1);
        if (line.starts_with("HTTP/")) { // also the answer after a redirection
            request->m_AnswerHeaders.clear();
            request->m_Answer.clear();
            long status = 0;
            curl_easy_getinfo(static_cast<Transfer*>(request->m_Transfer)->Handle, CURLINFO_RESPONSE_CODE,
                              &status);
            request->m_Status = int(status);
        } else if (const size_t colon = line.find(':'); colon != line.npos) {
            const size_t begin = line.find_first_not_of(" \t", colon + 1);
            const std::string_view value = begin == line.npos ? std::string_view() : line.substr(begin);
            std::string& header = request->m_AnswerHeaders[std::string(line.substr(0, colon))];
            if (!header.empty()) header += ", ";
            header += value;
        }
        return size;
    }

    static size_t TakeBytes(const char* bytes, size_t, size_t size, HttpRequest* request) {
        request->m_Answer.append(bytes, size);
        return size;
    }

    static int TakeProgress(HttpRequest* request, curl_off_t total, curl_off_t now, curl_off_t upTotal,
                            curl_off_t upNow) {
        if (total > 0) request->m_DownloadProgress = float(double(now) / double(total));
        if (upTotal > 0) request->m_UploadProgress = float(double(upNow) / double(upTotal));
        return 0;
    }

    static CURLcode PrepareCertificateCheck(CURL*, void* context, void* request) {
        SSL_CTX_set_cert_verify_callback(static_cast<SSL_CTX*>(context), &JudgeCertificate, request);
        return CURLE_OK;
    }

    static int JudgeCertificate(X509_STORE_CTX* store, void* data) {
        const auto* request = static_cast<HttpRequest*>(data);
        unsigned char* bytes = nullptr;
        const int size = i2d_X509(X509_STORE_CTX_get0_cert(store), &bytes);
        bool isAccepted = false;
        if (size > 0) {
            Guarded("certificate of " + request->Url, [&] {
                isAccepted = request->AcceptsCertificate({reinterpret_cast<char*>(bytes), size_t(size)});
            });
        }
        OPENSSL_free(bytes);
        X509_STORE_CTX_set_error(store, isAccepted ? X509_V_OK : X509_V_ERR_CERT_REJECTED);
        return isAccepted;
    }

    inline static CURLM* s_Multi = nullptr;
    inline static std::vector<Ref<HttpRequest>> s_Open;
};

static void TurnTransfers() { HttpTransfers::Frame(); }
static void EndTransfers() { HttpTransfers::Reset(); }
FRAME_HOOK(INPUT, TurnTransfers)
RESET_HOOK(EndTransfers)

std::shared_ptr<HttpRequest> HttpRequest::Make(std::string url, std::string method, std::string body) {
    auto request = std::make_shared<HttpRequest>();
    request->Url = std::move(url);
    request->Method = std::move(method);
    request->Body = std::move(body);
    return request;
}

HttpRequest::~HttpRequest() { HttpTransfers::Close(*this); }

void HttpRequest::Send() {
    if (IsSent()) throw InvalidOperation("a request is sent once");
    HttpTransfers::Begin(*this);
}

void HttpRequest::Abort() {
    if (IsWaiting()) HttpTransfers::Finish(*this, "aborted");
}

} // namespace engine
