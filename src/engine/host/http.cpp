// One network thread runs all transfers: a TLS handshake alone takes longer than a frame may. A transfer belongs to
// that thread once it is sent; until IsDone, the main thread reads only its atomic members.
#include "engine/host/http.h"

#include "engine/host/files.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"

#include <curl/curl.h>
#include <openssl/ssl.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <deque>
#include <filesystem>
#include <mutex>
#include <thread>

#include <fcntl.h>
#include <strings.h>
#include <unistd.h>

namespace engine {

// Compares the common length first, without regard to case, and then puts the shorter text first:
// "Accept" comes before "Accept-Encoding" because their first 6 characters match and 6 < 15. As a
// map's order, it makes "content-type" and "Content-Type" the same key.
bool IgnoreCase::operator()(std::string_view a, std::string_view b) const {
    const int order = strncasecmp(a.data(), b.data(), std::min(a.size(), b.size()));
    return order != 0 ? order < 0 : a.size() < b.size();
}

std::optional<ParsedUrl> ParsedUrl::Parse(const std::string& text) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
    // curl reads the text up to its first null character, so a text with one inside would be
    // judged by its beginning alone; the search refuses it.
    if (curl_url_set(url.get(), CURLUPART_URL, text.c_str(), CURLU_URLENCODE | CURLU_NON_SUPPORT_SCHEME) !=
            CURLUE_OK ||
        text.find('\0') != text.npos)
        return {};
    // curl allocates the string it returns, so it is copied and given back with curl_free. A part
    // that is missing or can't be decoded yields nothing.
    const auto part = [&](CURLUPart which, unsigned flags) -> std::optional<std::string> {
        char* found = nullptr;
        if (curl_url_get(url.get(), which, &found, flags) != CURLUE_OK) return {};
        std::string copy = found;
        curl_free(found);
        return copy;
    };
    std::string host = part(CURLUPART_HOST, 0).value_or("");
    std::transform(host.begin(), host.end(), host.begin(), ::tolower);
    // The lowered host goes back into the handle so that the whole URL read next contains it too.
    // That URL also loses a port that is its scheme's default, such as 443 for https.
    curl_url_set(url.get(), CURLUPART_HOST, host.c_str(), 0);
    auto whole = part(CURLUPART_URL, CURLU_NO_DEFAULT_PORT), scheme = part(CURLUPART_SCHEME, 0);
    auto path = part(CURLUPART_PATH, CURLU_URLDECODE); // fails when control characters are in it
    if (host.empty() || !whole || !path) return {};
    return ParsedUrl{std::move(*whole), std::move(*scheme), std::move(host), std::move(*path)};
}

// The part of a URL that may be logged.
static std::string WithoutQuery(const std::string& url) { return url.substr(0, url.find_first_of("?#")); }

// Holds its own copy of the request's settings, so the network thread needs nothing from the
// HttpRequest, which may be destroyed meanwhile. The request, the queue and the list of running
// transfers share ownership.
struct HttpRequest::Transfer {
    explicit Transfer(const HttpRequest& request)
        : Url(request.Url)
        , Method(request.Method)
        , Body(request.Body)
        , Headers(request.Headers)
        , IdleTimeout(request.IdleTimeout)
        , Timeout(request.Timeout)
        , MaxBytes(request.MaxBytes)
        , MaxRedirects(request.MaxRedirects)
        , HasFile(!request.File.empty())
        , FilePath(HasFile ? Files::ResolvePath(request.File) : "")
        , AcceptsCertificate(request.AcceptsCertificate)
        , ProcessResponse(request.ProcessResponse) {}
    // curl keeps the addresses of this object and of its Detail buffer, so it must stay where it
    // was made.
    Transfer(const Transfer&) = delete;
    // A transfer that has been added to the multi handle must be removed from it before this runs.
    // Output is still open only when End wasn't reached. Handle is null when the transfer never
    // began, which curl_easy_cleanup accepts.
    ~Transfer() {
        if (Output >= 0) DeleteFile(); // cancelled while it was running
        curl_slist_free_all(HeaderLines);
        curl_easy_cleanup(Handle);
    }

    bool Begin(CURLM* multi); // false when it has failed already
    void Remove(CURLM* multi) { curl_multi_remove_handle(multi, Handle); }
    void End(CURLcode code);

    // The request
    const std::string Url, Method, Body;
    const HttpHeaders Headers;
    const float IdleTimeout, Timeout;
    const size_t MaxBytes;
    const int MaxRedirects;
    // Kept apart from FilePath: when a file was asked for and its path comes out empty, Prepare
    // reports an error instead of collecting the response in memory.
    const bool HasFile;         // takes the response
    const std::string FilePath; // of the file
    const std::function<bool(std::string_view)> AcceptsCertificate;
    const std::function<void(std::string_view)> ProcessResponse;

    // The response
    int Status = -1;
    std::string Error, ResponseBody;
    HttpHeaders ResponseHeaders;

    std::atomic<float> Uploaded = 0, Downloaded = 0;
    std::atomic<size_t> Received = 0;
    // Set after the other results are written. This atomic store is what makes the plain fields
    // above visible to the main thread.
    std::atomic<bool> IsDone = false;
    std::atomic<bool> IsCancelled = false; // the main thread no longer needs it

private:
    std::string Prepare(); // returns what is wrong with the request; empty when it is fine
    const char* AllowedProtocols() const;
    static size_t OnHeader(const char* bytes, size_t, size_t size, Transfer* transfer);
    static size_t OnBody(const char* bytes, size_t, size_t size, Transfer* transfer);
    static int OnProgress(Transfer* transfer, curl_off_t total, curl_off_t now, curl_off_t upTotal,
                          curl_off_t upNow);
    bool BeginFile();
    void EndFile();
    void DeleteFile();
    static CURLcode PrepareTls(CURL*, void* context, void* transfer);
    static int VerifyCertificate(X509_STORE_CTX* store, void* transfer);

    CURL* Handle = nullptr;
    // curl doesn't copy this list, so it has to live as long as the transfer.
    curl_slist* HeaderLines = nullptr;
    int Output = -1; // the file, while it is written
    char Detail[CURL_ERROR_SIZE] = {};
};

// --- On the network thread

bool HttpRequest::Transfer::Begin(CURLM* multi) {
    Handle = curl_easy_init();
    Error = Prepare();
    if (Error.empty())
        if (const CURLMcode code = curl_multi_add_handle(multi, Handle)) Error = curl_multi_strerror(code);
    // A transfer that fails here never enters m_Running and gets no End, so it must be marked as
    // done here for the main thread to collect its error.
    IsDone = !Error.empty();
    return !IsDone;
}

void HttpRequest::Transfer::End(CURLcode code) {
    // An error set by a callback stays, such as "the response is too long"; curl itself would
    // report a mere write error for it.
    if (code != CURLE_OK && Error.empty()) Error = *Detail ? Detail : curl_easy_strerror(code);
    // Comes before ProcessResponse, which may rely on the file. A failed sync sets Error and so
    // prevents the processing.
    if (Output >= 0) EndFile();
    if (Error.empty() && Status < 400 && ProcessResponse && !IsCancelled) {
        try {
            ProcessResponse(ResponseBody);
        } catch (const std::exception& error) {
            Error = error.what();
        }
    }
    // The page that a server sends with a 404, for example, must not remain as if it were the
    // wanted file.
    if (!FilePath.empty() && (!Error.empty() || Status >= 400)) unlink(FilePath.c_str());
    // Must stay last: from here on the main thread may move the results away.
    IsDone = true;
}

bool HttpRequest::Transfer::BeginFile() {
    // After a redirection, the file of the previous response is still open. It is closed here, and
    // O_TRUNC below empties it for the new response.
    if (Output >= 0) close(Output);
    // A failure here needs no report of its own, since open then fails and sets errno for the
    // caller.
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(FilePath).parent_path(), ignored);
    // O_NONBLOCK keeps open from waiting for a reader if the path is a pipe, which would hold up
    // the other transfers on this thread.
    Output = open(FilePath.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC | O_NONBLOCK, 0644);
    return Output >= 0;
}

void HttpRequest::Transfer::EndFile() {
    // After an error the file is about to be deleted, so it isn't worth waiting for the disk.
    if (Error.empty() && fdatasync(Output) != 0) Error = std::string("the file: ") + std::strerror(errno);
    // Output becomes -1, which tells the destructor that no unfinished file is left to delete.
    close(std::exchange(Output, -1));
}

void HttpRequest::Transfer::DeleteFile() {
    close(std::exchange(Output, -1));
    unlink(FilePath.c_str());
}

// Unencrypted http is allowed for servers on this device only.
const char* HttpRequest::Transfer::AllowedProtocols() const {
    // The parsed host is in lower case and compared as a whole, so "LOCALHOST" counts as local,
    // but a longer name that starts with it doesn't. A URL that can't be parsed gets the strict
    // list.
    const std::optional<ParsedUrl> url = ParsedUrl::Parse(Url);
    const bool isLocal =
        url && (url->Host == "127.0.0.1" || url->Host == "localhost" || url->Host == "[::1]");
    return isLocal ? "https,http" : "https";
}

// IdleTimeout is used twice: in milliseconds for connecting, and in whole seconds for a transfer
// slower than 1 byte per second. The latter is at least 1, because 0 would switch the check off:
// 0.5 gives 500 ms and 1 s.
std::string HttpRequest::Transfer::Prepare() {
    if (FilePath.empty() && HasFile) return "the response's file would lie outside the data folder";
    // curl_easy_setopt is variadic and reads the type that the option prescribes, without
    // converting. Numbers must therefore arrive as long or curl_off_t, hence the casts below.
    const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(Handle, option, value); };
    // Redirections get the same list, so a server elsewhere can't lead an https request on to
    // plain http.
    const char* protocols = AllowedProtocols();
    set(CURLOPT_PRIVATE, this);
    set(CURLOPT_ERRORBUFFER, Detail);
    set(CURLOPT_URL, Url.c_str());
    set(CURLOPT_PROTOCOLS_STR, protocols);
    set(CURLOPT_REDIR_PROTOCOLS_STR, protocols);
    set(CURLOPT_FOLLOWLOCATION, long(MaxRedirects > 0));
    set(CURLOPT_MAXREDIRS, long(MaxRedirects));
    set(CURLOPT_ACCEPT_ENCODING, ""); // whatever curl can unpack
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L); // the program can end during a DNS lookup
    set(CURLOPT_CONNECTTIMEOUT_MS, long(IdleTimeout * 1000));
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, std::max(1L, long(IdleTimeout)));
    set(CURLOPT_TIMEOUT_MS, long(Timeout * 1000));

    // Other methods with or without a body, such as PUT, use the POST set-up and get their name
    // below. curl doesn't copy the body but reads it from Body, which lives as long as the handle.
    if (Method == "HEAD") {
        set(CURLOPT_NOBODY, 1L);
    } else if (Method != "GET" || !Body.empty()) {
        set(CURLOPT_POST, 1L);
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(Body.size()));
        set(CURLOPT_POSTFIELDS, Body.c_str());
    }
    if (Method != "GET" && Method != "HEAD" && Method != "POST") set(CURLOPT_CUSTOMREQUEST, Method.c_str());

    // Without these two, curl adds a Content-Type of its own, and "Expect: 100-continue" before a large body.
    HeaderLines = curl_slist_append(HeaderLines, "Expect:");
    // The lookup ignores case, so a "content-type" set by the caller counts as well.
    if (!Headers.contains("Content-Type")) HeaderLines = curl_slist_append(HeaderLines, "Content-Type:");
    for (const auto& [name, value] : Headers) {
        // In curl's notation, "Name:" without a value removes a header, while "Name;" sends it
        // empty.
        const std::string line = name + (value.empty() ? ";" : ": " + value);
        // A line break in a value would let it add header lines of its own. The length 3 is needed
        // because the null character would otherwise end the set.
        if (line.find_first_of(std::string_view("\r\n\0", 3)) != line.npos)
            return "the header " + name + " holds a line break";
        HeaderLines = curl_slist_append(HeaderLines, line.c_str());
    }
    set(CURLOPT_HTTPHEADER, HeaderLines);

    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_HEADERFUNCTION, &OnHeader);
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_WRITEFUNCTION, &OnBody);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFODATA, this);
    set(CURLOPT_XFERINFOFUNCTION, &OnProgress);

    if (AcceptsCertificate) set(CURLOPT_SSL_VERIFYHOST, 0L); // the pinned key identifies the server
    set(CURLOPT_SSL_CTX_DATA, this);
    // This fails when curl's TLS library has no such hook. Without AcceptsCertificate the system's
    // check still applies and the transfer may go on; with it, the host check is already off and
    // nothing would check the pinned key.
    if (curl_easy_setopt(Handle, CURLOPT_SSL_CTX_FUNCTION, &PrepareTls) != CURLE_OK && AcceptsCertificate)
        return "certificates can't be verified on this system";
    return {};
}

// curl passes one complete header line per call. Returning anything but its size ends the
// transfer.
size_t HttpRequest::Transfer::OnHeader(const char* bytes, size_t, size_t size, Transfer* transfer) {
    std::string_view line(bytes, size);
    while (!line.empty() && (line.back() == '\n' || line.back() == '\r')) line.remove_suffix(1);
    // Starting afresh leaves only the last response's headers and body, and MaxBytes counts for
    // each response alone.
    if (line.starts_with("HTTP/")) { // a response begins, also the one after a redirection
        transfer->ResponseHeaders.clear();
        transfer->ResponseBody.clear();
        transfer->Received = 0;
        long status = 0;
        curl_easy_getinfo(transfer->Handle, CURLINFO_RESPONSE_CODE, &status);
        transfer->Status = int(status);
        if (!transfer->FilePath.empty() && !transfer->BeginFile()) {
            transfer->Error = std::string("the file: ") + std::strerror(errno);
            return 0; // ends the transfer
        }
    } else if (const size_t colon = line.find(':'); colon != line.npos) {
        const size_t begin = line.find_first_not_of(" \t", colon + 1);
        const std::string_view value = begin == line.npos ? std::string_view() : line.substr(begin);
        // Repeated headers are joined under the first spelling: "Vary: a" and then "vary: b" give
        // "a, b".
        std::string& header = transfer->ResponseHeaders[std::string(line.substr(0, colon))];
        if (!header.empty()) header += ", ";
        header += value;
    }
    return size;
}

size_t HttpRequest::Transfer::OnBody(const char* bytes, size_t, size_t size, Transfer* transfer) {
    // With MaxBytes 100 and 90 bytes received, a piece of 10 still passes and one of 11 ends the
    // transfer. The bytes are already unpacked, so a small compressed response can't grow past the
    // limit.
    if (transfer->Received + size > transfer->MaxBytes) {
        transfer->Error = "the response is too long";
        return 0;
    }
    transfer->Received += size;
    if (transfer->Output < 0) {
        transfer->ResponseBody.append(bytes, size);
    } else if (write(transfer->Output, bytes, size) != ssize_t(size)) { // a part of it: the disk is full
        transfer->Error = std::string("the file: ") + std::strerror(errno);
        return 0;
    }
    return size;
}

int HttpRequest::Transfer::OnProgress(Transfer* transfer, curl_off_t total, curl_off_t now,
                                      curl_off_t upTotal, curl_off_t upNow) {
    // The total is 0 while the server hasn't told the length; the progress then keeps its last
    // value.
    if (total > 0) transfer->Downloaded = float(double(now) / double(total));
    if (upTotal > 0) transfer->Uploaded = float(double(upNow) / double(upTotal));
    return transfer->IsCancelled; // ends it
}

// Protects against servers that send TLS handshake records without end. OpenSSL reads on as long as records arrive, all within
// one curl_multi_perform, where neither a timeout nor an abort can stop it. Honest servers never come near the limit.
static int s_Records = 0; // in this curl_multi_perform

// OpenSSL calls this before and after an operation. The call before a read gets -1, which prevents
// the read and makes the connection fail; the call after it carries an extra flag, so it doesn't
// match and passes the result through.
static long BlockReads(BIO*, int operation, const char*, size_t, int, long, int result, size_t*) {
    return operation == BIO_CB_READ ? -1 : result;
}

static void OnRecord(int, int, int, const void*, size_t, SSL* connection, void*) {
    constexpr int MAX_RECORDS = 10'000;
    // The first 9,999 calls return here; the 10,000th blocks the connection it came from.
    if (++s_Records < MAX_RECORDS) return;
    BIO_set_callback_ex(SSL_get_rbio(connection), &BlockReads);
    s_Records = 0; // the other connections go on
}

CURLcode HttpRequest::Transfer::PrepareTls(CURL*, void* data, void* transfer) {
    auto* context = static_cast<SSL_CTX*>(data);
    SSL_CTX_set_msg_callback(context, &OnRecord);
    // The callback replaces OpenSSL's whole check of the chain, so it is set only when the request
    // brings its own.
    if (static_cast<Transfer*>(transfer)->AcceptsCertificate)
        SSL_CTX_set_cert_verify_callback(context, &VerifyCertificate, transfer);
    return CURLE_OK;
}

int HttpRequest::Transfer::VerifyCertificate(X509_STORE_CTX* store, void* data) {
    const auto* transfer = static_cast<Transfer*>(data);
    unsigned char* bytes = nullptr;
    // With a null pointer, i2d_X509 allocates the buffer, which is freed below. A negative size
    // means failure and leaves the certificate rejected, as does an exception from the callback.
    const int size = i2d_X509(X509_STORE_CTX_get0_cert(store), &bytes);
    bool isAccepted = false;
    if (size > 0) {
        CatchAndLog("certificate of " + WithoutQuery(transfer->Url), [&] {
            isAccepted = transfer->AcceptsCertificate({reinterpret_cast<char*>(bytes), size_t(size)});
        });
    }
    OPENSSL_free(bytes);
    X509_STORE_CTX_set_error(store, isAccepted ? X509_V_OK : X509_V_ERR_CERT_REJECTED);
    return isAccepted;
}

// --- Between the two threads

class HttpTransfers {
public:
    using Transfer = HttpRequest::Transfer;

    static void Begin(HttpRequest& request) {
        request.m_Transfer = std::make_shared<Transfer>(request);
        request.m_State = HttpRequest::eState::SENT;
        s_Open.push_back(&request);
        // Close takes this back with -1, so the two must stay paired for each request.
        Clock::LimitToRealTime(1);
        if (!s_Thread) s_Thread = new Thread;
        s_Thread->Add(request.m_Transfer);
    }

    static void Close(HttpRequest& request) {
        // Moving the pointer out makes a second call return at once, for example from the
        // destructor after Finish, so the clock's limit is taken back once.
        const std::shared_ptr<Transfer> transfer = std::move(request.m_Transfer);
        if (!transfer) return;
        transfer->IsCancelled = true;
        // Without this, the network thread could sleep for up to a minute before it drops the
        // transfer.
        if (!transfer->IsDone) s_Thread->Wake();
        std::erase_if(s_Open, [&](const Ref<HttpRequest>& open) { return !open || open == &request; });
        Clock::LimitToRealTime(-1);
    }

    static void Finish(HttpRequest& request, std::string error) {
        // The request is closed and its state complete before OnDone runs, so the handler sees the
        // final result. Nothing may use the request after the handler.
        Close(request);
        request.m_Error = std::move(error);
        if (request.m_Error.empty()) request.m_UploadProgress = request.m_DownloadProgress = 1;
        request.m_State = HttpRequest::eState::DONE;
        const std::string url = WithoutQuery(request.Url); // a handler may destroy the request
        CatchAndLog(url, [&] { request.OnDone(request); });
    }

    static void Update() {
        if (s_Open.empty()) return;
        // Works on a copy, because Finish erases from s_Open and a handler may send further
        // requests.
        for (const Ref<HttpRequest>& request : std::vector(s_Open)) {
            if (!request || !request->m_Transfer) continue; // an earlier one's handler destroyed it
            Transfer& transfer = *request->m_Transfer;
            request->m_UploadProgress = transfer.Uploaded;
            request->m_DownloadProgress = transfer.Downloaded;
            request->m_ReceivedBytes = transfer.Received;
            // The plain fields below may be read only after this check.
            if (!transfer.IsDone) continue;
            request->m_Status = transfer.Status;
            request->m_ResponseBody = std::move(transfer.ResponseBody);
            request->m_ResponseHeaders = std::move(transfer.ResponseHeaders);
            // The error is moved into the parameter before Finish closes the request, which may
            // free the transfer.
            Finish(*request, std::move(transfer.Error));
        }
    }

    static void Reset() {
        // Closes without calling OnDone. The thread must still exist here, as Close wakes it.
        for (const Ref<HttpRequest>& request : std::vector(s_Open))
            if (request) Close(*request);
        s_Open.clear();
        delete std::exchange(s_Thread, nullptr);
    }

private:
    // The network thread. Started by the first request; sleeps while there is none.
    class Thread {
    public:
        Thread() {
            // Being static, this runs once in the program, even when a reset leads to a new
            // thread.
            static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
            if (ready == CURLE_OK) m_Multi = curl_multi_init();
            // Started last, since Run uses the other members at once.
            m_Thread = std::thread([this] { Run(); });
        }
        ~Thread() {
            // The flag must be set before the wake-up, or Run could go back to sleep. The multi
            // handle is cleaned up after the join because Run uses it to its end.
            m_IsEnding = true;
            Wake();
            m_Thread.join();
            curl_multi_cleanup(m_Multi);
        }
        void Add(std::shared_ptr<Transfer> transfer) {
            {
                const std::scoped_lock lock(m_Mutex);
                m_Queued.push_back(std::move(transfer));
            }
            Wake();
        }
        // curl allows this call from any thread. If no poll is under way, the next one returns at
        // once, so a wake-up isn't lost.
        void Wake() { curl_multi_wakeup(m_Multi); }

    private:
        // Further requests wait in m_Queued: curl 8 counts the time in its own queue against a request's timeout.
        static constexpr size_t MAX_PARALLEL = 6;

        void Run();
        void StartQueued();
        void Remove(const std::shared_ptr<Transfer>& transfer);

        CURLM* m_Multi = nullptr;
        std::atomic<bool> m_IsEnding = false;
        // Guards m_Queued, the one container that both threads use.
        std::mutex m_Mutex;
        std::deque<std::shared_ptr<Transfer>> m_Queued;
        std::vector<std::shared_ptr<Transfer>> m_Running; // used by the network thread only
        std::thread m_Thread;
    };

    inline static Thread* s_Thread = nullptr;
    inline static std::vector<Ref<HttpRequest>> s_Open;
};

void HttpTransfers::Thread::Run() {
    sigset_t hangUp; // writing to a connection that the server has closed would kill the program
    sigemptyset(&hangUp);
    sigaddset(&hangUp, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &hangUp, nullptr);
    while (!m_IsEnding) {
        // Iterates over a copy because Remove erases from m_Running.
        for (const auto& transfer : std::vector(m_Running))
            if (transfer->IsCancelled) Remove(transfer);
        StartQueued();
        int running = 0;
        s_Records = 0;
        curl_multi_perform(m_Multi, &running);
        int left = 0;
        bool hasEnded = false;
        while (const CURLMsg* message = curl_multi_info_read(m_Multi, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            Transfer* ended = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &ended);
            const CURLcode result = message->data.result; // the message is gone when the handle is removed
            const auto found = std::find_if(m_Running.begin(), m_Running.end(),
                                            [&](const auto& transfer) { return transfer.get() == ended; });
            // Keeps the transfer alive for End, after Remove has erased it from the list.
            const std::shared_ptr<Transfer> transfer = *found;
            Remove(transfer);
            transfer->End(result);
            hasEnded = true;
        }
        if (hasEnded) continue; // a waiting request may begin

        constexpr int LONG = 60'000; // milliseconds; network traffic and Wake() end the wait
        curl_multi_poll(m_Multi, nullptr, 0, LONG, nullptr);
    }
    for (const auto& transfer : std::vector(m_Running)) Remove(transfer);
}

// A cancelled transfer, or one that fails in Begin, takes no place, and the loop goes on to the
// next. The lock is released before Begin so that Send doesn't wait for it on the main thread.
void HttpTransfers::Thread::StartQueued() {
    while (m_Running.size() < MAX_PARALLEL) {
        std::shared_ptr<Transfer> next;
        {
            const std::scoped_lock lock(m_Mutex);
            if (m_Queued.empty()) return;
            next = std::move(m_Queued.front());
            m_Queued.pop_front();
        }
        if (!next->IsCancelled && next->Begin(m_Multi)) m_Running.push_back(std::move(next));
    }
}

void HttpTransfers::Thread::Remove(const std::shared_ptr<Transfer>& transfer) {
    transfer->Remove(m_Multi);
    // The copy matters if the argument refers to an element of m_Running, which would change while
    // the list is being erased.
    std::erase(m_Running, std::shared_ptr(transfer));
}

FRAME_HOOK(INPUT, HttpTransfers::Update)
RESET_HOOK(HttpTransfers::Reset)

std::shared_ptr<HttpRequest> HttpRequest::Make(std::string url, std::string method, std::string body) {
    auto request = std::make_shared<HttpRequest>();
    request->Url = std::move(url);
    request->Method = std::move(method);
    request->Body = std::move(body);
    return request;
}

HttpRequest::~HttpRequest() { HttpTransfers::Close(*this); }

void HttpRequest::Send() {
    // Also true once the request is done, so repeating a request takes a new object.
    if (IsSent()) throw InvalidOperation("a request is sent once");
    HttpTransfers::Begin(*this);
}

void HttpRequest::Abort() {
    // Does nothing before Send or after the end. Otherwise OnDone runs within this call, and a
    // response that has arrived but wasn't collected by Update is dropped.
    if (IsWaiting()) HttpTransfers::Finish(*this, "aborted");
}

} // namespace engine
