#pragma once
// A film that comes in a file of its own, downloaded or with the application, and is opened when it is first asked for.
#include "video/player/video_resource.h"

namespace PlumoStudios::Videos::VideoResources {

// Shared by all its users.
struct AssetBundle {
    std::string Name; // the file's
    std::string File;
    std::shared_ptr<engine::Film> LoadClip(const std::string& key) const;
};

class AssetBundleVideoResource final : public VideoResource {
public:
    static constexpr std::string_view PLATFORM_TOKEN = "${Application.platform}";
    static void Describe(engine::Type<AssetBundleVideoResource>& type);

    // Null while there is no such file; each call looks for it again.
    std::shared_ptr<engine::Film> GetVideoClip() override;
    void Unload() { m_VideoClip = nullptr; }
    void Dispose(); // releases the bundle, too

    // Finds the name in any letter case; may be null.
    static std::shared_ptr<AssetBundle> GetLoadedAssetBundle(std::string_view name);
    // Below the data folder, else among the streaming assets; empty when it is in neither.
    static std::string GetAssetBundlePath(const std::string& relativePath);
    static bool FileExistsInStreamingAssets(const std::string& uri);

private:
    std::string m_AssetBundlePath, m_AssetKey;
    std::shared_ptr<AssetBundle> m_AssetBundle;
    std::shared_ptr<engine::Film> m_VideoClip;
};

} // namespace PlumoStudios::Videos::VideoResources
