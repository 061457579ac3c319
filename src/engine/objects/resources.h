#pragma once
// Loads content files by path. The content lies in several folders with the same structure: files made by hand, and files
// made by the build. A file in an earlier folder hides the same file in a later one.
//
// Resources are found below "resources/" by type and by path without extension. They are cached: loading a path twice gives
// the same object. Missing ones are null, and looked for again the next time. Paths may come from downloaded texts:
// absolute ones and those with "..", a backslash or a NUL are treated as missing.
#include "engine/objects/asset.h"
#include "engine/objects/object.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A text resource: .json, .xml or .txt.
struct TextResource {
    std::string Name; // without folders and extension
    std::string Text;
    static std::shared_ptr<TextResource> LoadResource(const std::string& path);
};

class Resources {
public:
    static void SetFolders(std::vector<std::string> folders);
    static const std::vector<std::string>& Folders();
    static bool IsSafePath(std::string_view path);

    // A content file, such as "scenes/Workshop.json" or "streaming/Intro.mp4": its place on disk, or empty.
    static std::string FindFile(std::string_view path);
    // A resource file: path without extension and the extensions it may have, in order of preference.
    static std::string FindResource(std::string_view path,
                                    std::initializer_list<std::string_view> extensions);
    // Any file's bytes; nothing for a folder, a pipe, or a file above the limit.
    static constexpr uintmax_t MAX_BYTES = 256 << 20;
    static std::optional<std::string> ReadFile(const std::string& file);

    // Shared data such as sprites and sounds. T has `static std::shared_ptr<T> LoadResource(const std::string& path)`,
    // which calls Cached<T>(path, make), so that each path is loaded only once.
    template <class T> static std::shared_ptr<T> Load(const std::string& path) {
        return T::LoadResource(path);
    }
    template <class T> static std::shared_ptr<T> Cached(const std::string& path, auto make) {
        if (auto found = FindCached(&TypeKey<T>, path)) return std::static_pointer_cast<T>(found);
        std::shared_ptr<T> made = make();
        if (made) AddToCache(&TypeKey<T>, path, made);
        return made;
    }
    // Settings assets; null when missing or of another type.
    static Asset* LoadAsset(const std::string& path);
    template <class T> static T* LoadAsset(const std::string& path) {
        return dynamic_cast<T*>(LoadAsset(path));
    }

    // All texts below a folder ("Configs/Localization/en/") or the one of that path, sorted by path.
    static std::vector<std::shared_ptr<TextResource>> LoadTexts(const std::string& path);
    // Whether a resource of any kind has that path.
    static bool Exists(const std::string& path);

    // Drops resources that only the cache still refers to; ReleaseUnusedSince keeps those that were requested in that frame or
    // later. Settings assets stay.
    static void ReleaseUnused();
    static void ReleaseUnusedSince(uint64_t frame);

private:
    static std::shared_ptr<void> FindCached(const char* type, const std::string& path);
    static void AddToCache(const char* type, const std::string& path, std::shared_ptr<void> data);
};

} // namespace engine
