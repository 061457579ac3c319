#pragma once
// The pictures and films of the maker's network: fetched once, then read from the disk at every start.
//
//     PlumoNetworkContentProvider::Download(addresses, {this, &Hub::OnDownloadComplete}, false);
//     ...
//     m_Icon = PlumoNetworkContentProvider::GetTextureForUri("AAA_Icon_256x256.png");
//
// Batches come one after another, the files of a batch side by side. At the end of a batch its files are put in their
// places, all together, unless the disk is full; then its callback is called. A file that fails costs itself only.
//
// Clean-up: whoever owns files says so once (RequiresCachedAssetCleanup) and later names those that it still needs. When
// all have done so, the others go. Everything happens below CachedDownloadRequest::CACHE_PATH and nowhere else.
#include "engine/objects/event.h"
#include "engine/objects/per_run.h"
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
    static int TextureCount(); // files that are known in this run
    inline static engine::PerRun<engine::Event<CachedDownloadRequest&>> DownloadCompleted, DownloadFailed;

    static void RequiresCachedAssetCleanup();
    static void QueueCachedAssetsCleanup(const std::vector<std::string>& uris);

    // By a file's name in the network, and by its whole address. Null for a file that isn't there. Who asks twice
    // gets the same texture while somebody holds it.
    static bool HasFile(const std::string& assetUri);
    static std::shared_ptr<engine::Texture> GetTextureForUri(const std::string& assetUri);
    static std::shared_ptr<engine::Texture> GetTextureForRemoteURI(const std::string& assetUri);
    // Decoded aside; an empty one for a missing or broken file.
    static std::shared_ptr<engine::Texture> LoadTexture(const std::string& filePath);
};

} // namespace Plumo::PlumoNetwork
