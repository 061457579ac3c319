#pragma once
// The older interface for HTTP requests, for code that was written for it. Creating the object starts the request:
//
//     m_Page = std::make_shared<WWW>("https://...");
//     const Ref<WWW> page = m_Page.get();
//     co_await page;
//     if (m_Page->error().empty()) Show(m_Page->text());
//
// The response can be read when the request is done.
#include "engine/host/http.h"

#include <array>
#include <optional>

namespace engine {
class AudioClip;
class Texture;
} // namespace engine

namespace PlumoStudios::Core::Compatibility::LegacyWrappers {

using HttpHeaderList = std::vector<std::string>;

// Fields to send, as a page's form does.
class WWWForm {
public:
    void AddField(std::string_view name, std::string_view value);
    const std::string& data() const { return m_Data; }
    engine::HttpHeaders headers() const { return {{"Content-Type", "application/x-www-form-urlencoded"}}; }

private:
    std::string m_Data; // "name=value&..."
};

class WWW final : public engine::Object, public engine::IWaitable {
public:
    // Silently left out of requests: the connection sets them itself.
    static constexpr std::array<std::string_view, 21> forbiddenHeaderKeys = {"Accept-Charset",
                                                                             "Accept-Encoding",
                                                                             "Access-Control-Request-Headers",
                                                                             "Access-Control-Request-Method",
                                                                             "Connection",
                                                                             "Content-Length",
                                                                             "Cookie",
                                                                             "Cookie2",
                                                                             "Date",
                                                                             "DNT",
                                                                             "Expect",
                                                                             "Host",
                                                                             "Keep-Alive",
                                                                             "Origin",
                                                                             "Referer",
                                                                             "TE",
                                                                             "Trailer",
                                                                             "Transfer-Encoding",
                                                                             "Upgrade",
                                                                             "User-Agent",
                                                                             "Via"};

    // A POST request with the data, or a GET request without any.
    explicit WWW(std::string url, std::optional<std::string> postData = {},
                 const engine::HttpHeaders& headers = {}) {
        InitWWW(std::move(url), std::move(postData), FlattenedHeadersFrom(headers));
    }
    WWW(std::string url, const WWWForm& form)
        : WWW(std::move(url), form.data(), form.headers()) {}

    // Starts another request.
    void InitWWW(std::string url, std::optional<std::string> postData, const HttpHeaderList& headers);

    // Nothing is cached: every call sends a request.
    static std::shared_ptr<WWW> LoadFromCacheOrDownload(const std::string& url, int version) {
        return std::make_shared<WWW>(url);
    }
    static std::shared_ptr<engine::Texture> GetTextureFromURL(const std::string& url) {
        return WWW(url).GetTexture();
    }
    // Name, value, name, value...
    static HttpHeaderList FlattenedHeadersFrom(const engine::HttpHeaders& headers);
    // Of headers with the same name the last one is used
    static engine::HttpHeaders ExpandHeaders(const HttpHeaderList& headers);

    int threadPriority = 0; // has no effect
    bool IsWaiting() override { return !isDone(); }
    bool isDone() const { return !m_Request || m_Request->IsDone(); }
    float progress() const { return m_Request ? m_Request->DownloadProgress() : 0; }
    float uploadProgress() const { return m_Request ? m_Request->UploadProgress() : 0; }
    std::string url() const { return m_Request ? m_Request->Url : ""; }
    std::string error() const { return m_Request ? m_Request->Error() : ""; }

    std::string bytes() const { return m_Request && isDone() ? m_Request->ResponseBody() : ""; }
    size_t size() const { return m_Request && isDone() ? m_Request->ResponseBody().size() : 0; }
    size_t bytesDownloaded() const { return m_Request ? m_Request->ReceivedBytes() : 0; }
    // These two throw InvalidOperation before it is done.
    std::string text() const; // in UTF-8, whatever the server sent
    engine::HttpHeaders responseHeaders() const;
    std::string responseHeadersString() const; // "A: 1,B: 2"
    // Null before there is a response; throws when that isn't a picture.
    std::shared_ptr<engine::Texture> GetTexture() const;
    void LoadImageIntoTexture(engine::Texture* texture) const; // in place of its picture, when it is done
    // Sounds can't be downloaded this way: these throw NotSupported.
    std::shared_ptr<engine::AudioClip> audioClip() const { return GetAudioClip(); }
    std::shared_ptr<engine::AudioClip> GetAudioClip(bool threeD = false, bool stream = false) const;
    std::shared_ptr<engine::AudioClip> GetAudioClipCompressed(bool threeD = false) const {
        return GetAudioClip(threeD);
    }
    void Dispose() { m_Request.reset(); } // ends the request

    // An unknown encoding throws ArgumentError.
    static std::string EscapeURL(std::string_view text, const std::string& encoding = "UTF-8");
    static std::string UnEscapeURL(std::string_view text, const std::string& encoding = "UTF-8");
    // Headers from a block of lines. The status line is stored as "STATUS".
    static engine::HttpHeaders ParseHTTPHeaderString(std::string_view input);
    static bool IsForbiddenHeader(std::string_view name); // in exactly this spelling
    // Throws ArgumentError for a header that must not be sent.
    static void CheckSecurityOnHeaders(const engine::HttpHeaders& headers);

private:
    std::shared_ptr<engine::HttpRequest> m_Request;
};

} // namespace PlumoStudios::Core::Compatibility::LegacyWrappers
