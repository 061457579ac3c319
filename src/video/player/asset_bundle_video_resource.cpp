/*
 * Finds a film file named by a bundle path, loads it on first use and shares the bundle between
 * resources. GetVideoClip first looks for a bundle that another resource still holds, then
 * searches the disk and the streaming assets. The shared list has only weak references, so a
 * bundle lives as long as some resource keeps it.
 */
#include "video/player/asset_bundle_video_resource.h"

#include "core/start/project_metadata.h"
#include "core/texts/dorizuv.h"
#include "engine/host/files.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime_scoped.h"

#include <filesystem>

namespace PlumoStudios::Videos::VideoResources {

using namespace engine;

REGISTER_TYPE(AssetBundleVideoResource)

static RuntimeScoped<std::vector<std::weak_ptr<AssetBundle>>> s_LoadedBundles;

std::shared_ptr<Film> AssetBundle::LoadClip(const std::string& key) const {
    auto clip = Film::LoadFile(File);
    // The key only names the film; it does not choose among several, since the whole file is one
    // film.
    if (clip && !key.empty()) clip->SetName(key);
    return clip;
}

void AssetBundleVideoResource::Describe(Type<AssetBundleVideoResource>& type) {
    type.Inherits<VideoResource>();
    type.Field("m_AssetBundlePath", &AssetBundleVideoResource::m_AssetBundlePath);
    type.Field("m_AssetKey", &AssetBundleVideoResource::m_AssetKey);
}

std::shared_ptr<Film> AssetBundleVideoResource::GetVideoClip() {
    // Both steps are skipped once they have succeeded. After a failure the members stay null, so
    // the next call tries again.
    if (!m_AssetBundle && !m_AssetBundlePath.empty()) {
        // Bundles are matched by file name alone: "a/Intro" and "b/intro" count as the same one,
        // so names must differ across directories.
        const std::string name = std::filesystem::path(m_AssetBundlePath).filename();
        m_AssetBundle = GetLoadedAssetBundle(name);
        const std::string file = m_AssetBundle ? "" : GetAssetBundlePath(m_AssetBundlePath);
        if (!file.empty()) {
            m_AssetBundle = std::make_shared<AssetBundle>(AssetBundle{name, file});
            s_LoadedBundles.push_back(m_AssetBundle);
        }
    }
    if (m_AssetBundle && !m_VideoClip) m_VideoClip = m_AssetBundle->LoadClip(m_AssetKey);
    return m_VideoClip;
}

void AssetBundleVideoResource::Dispose() {
    Unload();
    m_AssetBundle = nullptr;
}

std::shared_ptr<AssetBundle> AssetBundleVideoResource::GetLoadedAssetBundle(std::string_view name) {
    // Has to run before the loop, which uses the result of lock() without a null test.
    std::erase_if(s_LoadedBundles, [](const auto& bundle) { return bundle.expired(); });
    for (const auto& bundle : s_LoadedBundles)
        if (const auto loaded = bundle.lock(); Plumo::EqualsIgnoringCase(loaded->Name, name)) return loaded;
    return nullptr;
}

std::string AssetBundleVideoResource::GetAssetBundlePath(const std::string& relativePath) {
    const std::string path =
        Plumo::ReplaceAll(relativePath, PLATFORM_TOKEN, Plumo::PlatformDirectoryResolver::GetPlatformName());
    // A file on the disk wins over one of the same path in the streaming assets. An empty result
    // means that neither exists.
    if (Files::Exists(path)) return Files::ResolvePath(path);
    return FileExistsInStreamingAssets(path) ? Resources::FindFile("streaming/" + path) : "";
}

bool AssetBundleVideoResource::FileExistsInStreamingAssets(const std::string& uri) {
    try {
        return CallPlatform("com.plumo.videos.Videos", "fileExistsInStreamingAssets", {uri}).As<bool>();
    } catch (const std::exception& error) {
        // A failed platform call is logged and treated as a missing file, so GetVideoClip returns
        // null instead of throwing.
        Plumo::Dorizuv::LogException(error);
        return false;
    }
}

} // namespace PlumoStudios::Videos::VideoResources
