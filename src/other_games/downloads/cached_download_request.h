#pragma once
// One picture or film from the maker's content server: read from the disk cache, else downloaded.
//
// The path in the cache is the URL's, without host and query: "https://cdn/prod/AAA_Icon.png" is saved as
// "PlumoNetwork/prod/AAA_Icon.png" below the data folder. A URL whose path leads out of that folder fails. A download goes to
// a temporary file, which SaveToCache moves into the cache, so cached files are always complete. They never expire.
#include "engine/objects/event.h"
#include "user/network_utilities.h"

#include <memory>
#include <string>

namespace engine {
class HttpRequest;
}

namespace Plumo::PlumoNetwork {

class CachedDownloadRequest final : public engine::Object,
                                    public std::enable_shared_from_this<CachedDownloadRequest> {
public:
    static constexpr const char* CACHE_PATH = "PlumoNetwork";
    static constexpr const char* TEMPORARY_PATH = "PlumoNetwork/.arriving"; // deleted after a batch
    static constexpr size_t MAX_PICTURE_BYTES = 8'000'000, MAX_FILM_BYTES = 64'000'000;

    // The cache path of a URL, relative to the data folder; empty when the URL has none.
    static std::string CachePathOf(const std::string& uri, std::string_view cachePath = CACHE_PATH);

    explicit CachedDownloadRequest(const std::string& uri, std::string_view cachePath = CACHE_PATH);
    ~CachedDownloadRequest() override;

    // One of the two is raised once; for a cached file, Send raises it.
    engine::Event<CachedDownloadRequest&> Completed, Failed;
    void Send();
    bool SaveToCache(); // moves the temporary file

    const std::string& RemoteUri() const { return m_RemoteUri; } // normalised
    const std::string& LocalUri() const { return m_LocalUri; }
    bool LoadedFromCache() const { return m_LoadedFromCache; }
    size_t DownloadedBytes() const { return m_DownloadedBytes; } // 0 for a cached file
    const std::string& Error() const { return m_Error; }
    int64_t ResponseCode() const { return m_ResponseCode; } // -1 without a response
    bool IsHttpError() const { return m_ResponseCode >= 400; }
    bool IsNetworkError() const { return !m_Error.empty() && !IsHttpError(); }

    // For telemetry. Times are whole milliseconds since Send, the speed is in whole kilobytes per second.
    uint64_t KBsDownloaded() const { return m_DownloadedBytes / 1024; }
    double ResponseTime() const { return m_ResponseTime; } // until the first bytes arrived; 0 if unknown
    double DownloadTime() const { return m_DownloadTime; }
    double DataTransferSpeed() const { return m_DataTransferSpeed; }
    const std::string& SeverInfo() const { return m_SeverInfo; }

    // Saves a time for a URL. The game itself doesn't use this.
    static void Save(const std::string& key, double time);
    static double Load(const std::string& key, double defaultValue);

private:
    void OnFrame();
    void OnDone(engine::HttpRequest& http);

    std::string m_RemoteUri, m_LocalUri, m_TemporaryPath;
    std::shared_ptr<engine::HttpRequest> m_Http;
    bool m_LoadedFromCache = false;
    size_t m_DownloadedBytes = 0;
    std::string m_Error;
    int64_t m_ResponseCode = -1;
    DurationTracker m_Download, m_Response;
    double m_ResponseTime = 0, m_DownloadTime = 0, m_DataTransferSpeed = 0;
    std::string m_SeverInfo = "NA";
};

} // namespace Plumo::PlumoNetwork
