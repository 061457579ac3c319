/*
 * Downloads batches of files and hands out textures from the disk cache. Download queues a batch,
 * StartNext creates and sends its requests, and OnCompleted or OnFailed passes each result to
 * Finish. The last result of a batch saves the files, and EndBatch calls the callback and starts
 * the next batch. The texture functions look only at the cache, so a newly downloaded file can't
 * be found until its batch is saved. All of this shares one Provider, created on first use.
 */
#include "other_games/downloads/content_provider.h"

#include "core/texts/dorizuv.h"
#include "engine/graphics/texture.h"
#include "engine/host/files.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "platform/utils.h"
#include "services/telemetry/plumo_telemetry.h"
#include "user/network_configuration.h"
#include "user/network_service.h"
#include "user/network_utilities.h"

#include <deque>
#include <filesystem>
#include <map>
#include <optional>
#include <set>

namespace Plumo::PlumoNetwork {

using engine::Files;
using engine::Texture;
using PlumoStudios::Telemetry::PlumoTelemetry;
using Request = std::shared_ptr<CachedDownloadRequest>;

namespace {

struct Batch {
    std::vector<std::string> Uris;
    engine::Callback<> DownloadCompleted;
};

// The state of all downloads. An object, so that requests can call its methods.
struct Provider final : engine::Object {
    void StartNext();
    void OnCompleted(CachedDownloadRequest& request);
    void OnFailed(CachedDownloadRequest& request);
    void Finish(const CachedDownloadRequest& request);
    void EndBatch();
    void CheckSpace(const CachedDownloadRequest& last);
    void CleanUp() const;

    std::deque<Batch> Queue;
    // Has a value from the start of a batch until its callback has returned; Download starts a
    // batch itself only while this is empty.
    std::optional<Batch> Current;
    // Counts failures as well as successes of the current batch.
    size_t Finished = 0;
    // Active keeps the running requests alive, and Downloaded those whose temporary files still
    // have to be saved.
    std::vector<Request> Active, Downloaded;                // Downloaded: of the current batch
    std::set<std::string> KnownUrls;                        // found in this run
    // Weak pointers, so a texture is freed once its last user drops it.
    std::map<std::string, std::weak_ptr<Texture>> Textures; // by path
    bool CanSave = true;

    std::set<std::string> KeptFiles; // only grows
    int CleanupsRequired = 0, CleanupsReceived = 0;
};

engine::RuntimeScoped<std::shared_ptr<Provider>> s_Provider;

Provider& GetProvider() {
    if (!s_Provider) s_Provider = std::make_shared<Provider>();
    return *s_Provider;
}

} // namespace

// --- Batches

void PlumoNetworkContentProvider::Download(std::vector<std::string> uris, engine::Callback<> callback,
                                           bool queueCleanup) {
    // Must come before the loop, which moves the strings out of uris.
    if (queueCleanup) QueueCachedAssetsCleanup(uris);
    Provider& provider = GetProvider();
    std::vector<std::string> unique; // several apps may share a picture
    for (std::string& uri : uris)
        if (!Contains(unique, uri)) unique.push_back(std::move(uri));
    provider.Queue.push_back({std::move(unique), std::move(callback)});
    // While a batch is running, EndBatch starts this one later. If all files are cached, the
    // callback is called before Download returns.
    if (!provider.Current) provider.StartNext();
}

void Provider::StartNext() {
    if (Queue.empty()) return;
    Current = std::move(Queue.front());
    Queue.pop_front();
    Finished = 0;
    // A separate list, because a cached file finishes inside Send: that changes Active, and the
    // last one may replace Current while the loop below is still running.
    std::vector<Request> requests;
    for (const std::string& uri : Current->Uris) {
        const Request& request = requests.emplace_back(std::make_shared<CachedDownloadRequest>(uri));
        request->Completed.Add(this, &Provider::OnCompleted);
        request->Failed.Add(this, &Provider::OnFailed);
    }
    Active.insert(Active.end(), requests.begin(), requests.end());
    // Without requests nothing would call Finish, so the batch is ended here and its callback
    // still runs.
    if (requests.empty()) return EndBatch();
    for (const Request& request : requests) request->Send(); // the last one may already start the next batch
}

void Provider::OnCompleted(CachedDownloadRequest& request) {
    // Finish removes the request from Active, which may hold the last other reference, while the
    // request is still used below.
    const Request keepAlive = request.shared_from_this();
    KnownUrls.insert(request.RemoteUri());
    // Must come before Finish, which saves the files in Downloaded if this was the last request.
    if (request.DownloadedBytes() > 0) Downloaded.push_back(keepAlive);
    Finish(request);
    // Raised after Finish, so for the last file of a batch listeners hear of it after the batch's
    // callback.
    PlumoNetworkContentProvider::DownloadCompleted(request);
}

void Provider::OnFailed(CachedDownloadRequest& request) {
    const Request keepAlive = request.shared_from_this();
    Finish(request);
    PlumoTelemetry::LogDebug("PlumoNetworkHubImageDownloadFailed",
                             {{"Error", request.Error()},
                              {"ErrorCode", std::to_string(request.ResponseCode())},
                              {"Filename", request.RemoteUri()}});
    PlumoNetworkContentProvider::DownloadFailed(request);
}

void Provider::Finish(const CachedDownloadRequest& request) {
    std::erase_if(Active, [&](const Request& active) { return active.get() == &request; });
    // In a batch of three with one failure, the first two results return here and the third goes
    // on to save the two good files.
    if (++Finished < Current->Uris.size()) return;
    CheckSpace(request);
    if (CanSave) {
        for (const Request& downloaded : Downloaded)
            if (!downloaded->SaveToCache()) Dorizuv::LogError("Can't save " + downloaded->LocalUri());
    }
    // Has to be empty before EndBatch, which may start a batch that adds its own requests.
    Downloaded.clear();
    EndBatch();
}

void Provider::EndBatch() {
    // Runs after the files were moved out and before StartNext, whose requests write to the same
    // folder. Files that weren't saved are lost here.
    Files::Delete(CachedDownloadRequest::TEMPORARY_PATH); // also deletes the files of an interrupted run
    // An exception in the callback is logged, so it doesn't stop the queue. Current is still set,
    // so a Download from the callback is only queued and gets its turn in StartNext below.
    if (Current->DownloadCompleted.IsAlive())
        engine::CatchAndLog("the callback of a download", [this] { Current->DownloadCompleted(); });
    Current.reset();
    StartNext();
}

void Provider::CheckSpace(const CachedDownloadRequest& last) {
    // Exactly 1,000,000 free bytes already count as full. The check of CanSave keeps the telemetry
    // to one event per run.
    if (!CanSave || Utils::GetAvailableFreeSpace() > PlumoNetworkContentProvider::MIN_REQUIRED_SPACE) return;
    PlumoTelemetry::LogDebug("PlumoNetworkHubImageDiskWriteFail",
                             {{"Error", "DiskFull"}, {"Filename", last.RemoteUri()}});
    CanSave = false; // for the rest of the run
}

int PlumoNetworkContentProvider::ActiveRequestsCount() {
    return s_Provider ? int(s_Provider->Active.size()) : 0;
}
int PlumoNetworkContentProvider::TextureCount() { return s_Provider ? int(s_Provider->KnownUrls.size()) : 0; }

// --- Textures

std::shared_ptr<Texture> PlumoNetworkContentProvider::GetTextureForUri(const std::string& assetUri) {
    return assetUri.empty() ? nullptr : GetTextureForRemoteURI(URIExtensions::BuildAssetURI(assetUri));
}

// The file may be from an earlier run. If the disk was full it is missing, although its URL is in KnownUrls.
static std::string FindCachedFile(const std::string& address) {
    std::string path = CachedDownloadRequest::CachePathOf(address);
    return !path.empty() && Files::Exists(path) ? path : "";
}

bool PlumoNetworkContentProvider::HasFile(const std::string& assetUri) {
    return !FindCachedFile(URIExtensions::BuildAssetURI(assetUri)).empty();
}

std::shared_ptr<Texture> PlumoNetworkContentProvider::GetTextureForRemoteURI(const std::string& assetUri) {
    if (const std::string file = FindCachedFile(assetUri); !file.empty()) return LoadTexture(file);
    // A URL that is known but has no file gives null without this error, as its download did work.
    if (!assetUri.empty() && !GetProvider().KnownUrls.contains(assetUri))
        engine::Log::Once(engine::eLogLevel::ERROR, "No picture was downloaded from " + assetUri);
    return nullptr;
}

std::shared_ptr<Texture> PlumoNetworkContentProvider::LoadTexture(const std::string& filePath) {
    if (filePath.empty()) throw engine::ArgumentNull("filePath");
    // Adding other entries to a std::map leaves this reference valid.
    std::weak_ptr<Texture>& cached = GetProvider().Textures[filePath];
    if (auto texture = cached.lock()) return texture;
    auto texture = Texture::LoadExternal(Files::ResolvePath(filePath));
    // The empty texture isn't remembered, so the next call tries to load the file again.
    if (!texture) return Texture::Create({}, filePath);
    cached = texture;
    return texture;
}

// --- Clean-up

void PlumoNetworkContentProvider::RequiresCachedAssetCleanup() { ++GetProvider().CleanupsRequired; }

void PlumoNetworkContentProvider::QueueCachedAssetsCleanup(const std::vector<std::string>& uris) {
    Provider& provider = GetProvider();
    for (const std::string& uri : uris) provider.KeptFiles.insert(CachedDownloadRequest::CachePathOf(uri));
    // With two modules registered, the first call only counts and the second deletes. All modules
    // must register before the first one calls this, else 1 of 1 would start the clean-up without
    // the others' files. Later calls clean up again.
    if (++provider.CleanupsReceived >= provider.CleanupsRequired) provider.CleanUp();
}

// Deletes only files directly in the network's folder, not in its subfolders.
void Provider::CleanUp() const {
    const PlumoNetworkConfiguration* configuration = PlumoNetworkService::Configuration();
    const std::string path = CachedDownloadRequest::CachePathOf(configuration ? configuration->BaseURI : "");
    // The parent of the base address's cache path: "PlumoNetwork/a/b" gives "PlumoNetwork/a".
    // Without a usable address it is empty and nothing is deleted.
    const std::string folder = std::filesystem::path(path).parent_path().string();
    if (folder.empty()) return;
    for (const std::string& file : Files::List(folder))
        if (std::filesystem::path(file).parent_path() == folder && !KeptFiles.contains(file))
            Files::Delete(file);
}

} // namespace Plumo::PlumoNetwork
