/*
 * Makes assets in memory: a new asset is wrapped so that its end runs its callbacks, gets its
 * fields if it is a copy, and is then started.
 */
#include "engine/objects/asset.h"

#include "engine/objects/content.h"
#include "engine/objects/runtime.h"

namespace engine {

Asset::~Asset() = default;

// An asset made in memory gets its OnDisable and OnDestroy when its last shared_ptr is dropped.
static std::shared_ptr<Asset> Owned(std::shared_ptr<Asset> asset) {
    Asset* target = asset.get();
    // The deleter holds the owning pointer, so the object is still whole during both callbacks and
    // is let go by the reset after them.
    return std::shared_ptr<Asset>(target, [asset = std::move(asset)](Asset* ended) mutable {
        CatchAndLog(ended->Name(), [&] { ended->OnDisable(); });
        CatchAndLog(ended->Name(), [&] { ended->OnDestroy(); });
        asset.reset();
    });
}

std::shared_ptr<Asset> Asset::Create(const TypeInfo& type, std::string name) {
    auto asset = Owned(ContentFile::NewAsset(type, std::move(name)));
    ContentFile::StartAsset(*asset);
    return asset;
}

std::shared_ptr<Asset> Asset::Copy(const Asset& original) {
    auto asset = Owned(ContentFile::NewAsset(original.GetType(), original.Name()));
    Copier copier;
    // Before StartAsset, so that OnCreate finds the copied fields.
    original.GetType().CopyFields(*asset, original, copier);
    ContentFile::StartAsset(*asset);
    return asset;
}

} // namespace engine
