#pragma once
// The pictures and films from the maker's content server: downloaded once, then read from the disk cache.
//
//     PlumoNetworkContentProvider::Download(addresses, {this, &Hub::OnDownloadComplete}, false);
//     ...
//     m_Icon = PlumoNetworkContentProvider::GetTextureForUri("AAA_Icon_256x256.png");
//
// Batches are downloaded one after another, the files of a batch in parallel. At the end of a batch its files are moved into
// the cache, unless the disk is full; then its callback is called. A file that fails doesn't affect the others.
//
// Clean-up: each module that uses files calls RequiresCachedAssetCleanup once, and later QueueCachedAssetsCleanup with the
// files that it still needs. When all have done so, the other files are deleted. Nothing outside
// CachedDownloadRequest::CACHE_PATH is touched.
#include "engine/objects/event.h"
#include "engine/objects/runtime_scoped.h"
#include "other_games/downloads/cached_download_request.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class Texture;
}

namespace Plumo::PlumoNetwork {

class PlumoNetworkContentProvider {
public:
    static constexpr int64_t MIN_REQUIRED_SPACE = 1'000'000; // bytes

    static void Download(std::vector<std::string> uris, engine::Callback<> callback, bool queueCleanup);
    static int ActiveRequestsCount();
    static int TextureCount(); // number of files that were downloaded or found in the cache in this run
    inline static engine::RuntimeScoped<engine::Event<CachedDownloadRequest&>> DownloadCompleted,
        DownloadFailed;

    static void RequiresCachedAssetCleanup();
    static void QueueCachedAssetsCleanup(const std::vector<std::string>& uris);

    // By a file's name on the content server, or by its whole URL. Null for a missing file. A texture that is still in use is
    // returned again.
    static bool HasFile(const std::string& assetUri);
    static std::shared_ptr<engine::Texture> GetTextureForUri(const std::string& assetUri);
    static std::shared_ptr<engine::Texture> GetTextureForRemoteURI(const std::string& assetUri);
    // The texture is decoded in the background. It is empty for a missing or broken file.
    static std::shared_ptr<engine::Texture> LoadTexture(const std::string& filePath);
};

} // namespace Plumo::PlumoNetwork
