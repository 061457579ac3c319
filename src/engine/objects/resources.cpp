/*
 * Looks content up in an ordered list of folders, reads it, and keeps what was made from it. A
 * lookup checks the path first, then tries the folders set by SetFolders, so nothing is found
 * before that call. Typed resources pass through FindCached and AddToCache, and leave the cache by
 * ReleaseUnusedSince; settings assets lie in a map of their own and stay until the reset hook. The
 * static containers have no lock, so calls must not overlap between threads.
 */
#include "engine/objects/resources.h"

#include "engine/objects/clock.h"
#include "engine/objects/content.h"
#include "engine/objects/runtime.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>

namespace engine {

namespace fs = std::filesystem;

static std::vector<std::string> s_Folders;
struct Cached {
    std::shared_ptr<void> Data;
    uint64_t LastRequest; // the frame of the last request
};
// The type half of the key is compared as a pointer, not as text: Cached<T> passes the address of
// TypeKey<T>, so one path can hold a sound and a sprite side by side.
static std::map<std::pair<const char*, std::string>, Cached> s_Cache; // by type and path
// Owns the assets to which LoadAsset gives out plain pointers. An entry goes only when its load
// throws or when ClearResources runs.
static std::map<std::string, std::shared_ptr<Asset>> s_Assets;

void Resources::SetFolders(std::vector<std::string> folders) { s_Folders = std::move(folders); }
const std::vector<std::string>& Resources::Folders() { return s_Folders; }

// Compares whole segments: "a/../b" is cut into "a" and "..", and fails there, while "a..b" is one
// segment and passes. A slash at the end leaves an empty last segment, which is allowed, as
// LoadTexts needs for folders.
bool Resources::IsSafePath(std::string_view path) {
    if (path.empty() || path.front() == '/') return false;
    if (path.find('\\') != std::string_view::npos || path.find('\0') != std::string_view::npos) return false;
    for (size_t begin = 0; begin <= path.size();) {
        // Without a further slash, find gives npos; min turns that into the end of the path, so
        // that the last segment is checked too and the loop ends.
        const size_t end = std::min(path.find('/', begin), path.size());
        if (path.substr(begin, end - begin) == "..") return false;
        begin = end + 1;
    }
    return true;
}

// The order of folders counts before that of extensions: a file made by hand replaces one made by the build, in any format.
static std::string Find(std::string_view path, std::initializer_list<std::string_view> extensions) {
    if (!Resources::IsSafePath(path)) return {};
    for (const std::string& folder : s_Folders)
        for (const std::string_view extension : extensions) {
            std::string file = folder + "/" + std::string(path) + std::string(extension);
            std::error_code ignored;
            // With an error code, a folder that is missing or can't be read counts as not having
            // the file, instead of throwing.
            if (fs::is_regular_file(file, ignored)) return file;
        }
    return {};
}

std::string Resources::FindFile(std::string_view path) { return Find(path, {""}); }

std::string Resources::FindResource(std::string_view path,
                                    std::initializer_list<std::string_view> extensions) {
    // Checked before the prefix is added: "/x" would become "resources//x", which no longer begins
    // with a slash and would pass the check in Find.
    return IsSafePath(path) ? Find("resources/" + std::string(path), extensions) : "";
}

std::optional<std::string> Resources::ReadFile(const std::string& file) {
    std::error_code error;
    if (!fs::is_regular_file(file, error)) return std::nullopt;
    const uintmax_t size = fs::file_size(file, error);
    std::ifstream stream(file, std::ios::binary);
    // The size is tested before memory is taken for it. A file of exactly MAX_BYTES is still read.
    if (error || size > MAX_BYTES || !stream) return std::nullopt;
    std::string text(size_t(size), '\0');
    stream.read(text.data(), std::streamsize(text.size()));
    // A read that comes up short, as when the file shrank meanwhile, sets the stream's fail bit
    // and gives nothing. An empty file gives an empty text, not nullopt.
    return stream ? std::optional(std::move(text)) : std::nullopt;
}

std::shared_ptr<void> Resources::FindCached(const char* type, const std::string& path) {
    const auto found = s_Cache.find({type, path});
    if (found == s_Cache.end()) return nullptr;
    // Each hit renews the frame, which is what keeps a resource alive in ReleaseUnusedSince
    // although nobody holds it at the moment.
    found->second.LastRequest = Clock::Frame();
    return found->second.Data;
}

void Resources::AddToCache(const char* type, const std::string& path, std::shared_ptr<void> data) {
    s_Cache[{type, path}] = {std::move(data), Clock::Frame()};
}

// The largest frame number: every earlier request lies before it, so only the use count decides.
void Resources::ReleaseUnused() { ReleaseUnusedSince(~uint64_t(0)); }
void Resources::ReleaseUnusedSince(uint64_t frame) {
    // Repeats until a pass removes nothing. If A holds B and B is visited first, B still has two
    // owners and stays; A goes, and the second pass takes B. Starting at size + 1 lets the first
    // pass run.
    for (size_t before = s_Cache.size() + 1; s_Cache.size() < before;) { // one resource may refer to others
        before = s_Cache.size();
        std::erase_if(s_Cache, [frame](const auto& entry) {
            return entry.second.Data.use_count() == 1 && entry.second.LastRequest < frame;
        });
    }
}

Asset* Resources::LoadAsset(const std::string& path) {
    if (const auto found = s_Assets.find(path); found != s_Assets.end()) return found->second.get();
    const std::string file = FindResource(path, {".json"});
    if (file.empty()) return nullptr;
    // Without a slash, rfind gives npos, and npos + 1 is 0: the whole path is the name.
    // "Configs/Shop" gives "Shop".
    const std::string name = path.substr(path.rfind('/') + 1);
    std::shared_ptr<Asset> asset;
    try {
        // Kept before its fields are read: assets may refer to each other in a circle.
        asset = ContentFile::ReadAsset(
            file, name, [&](std::shared_ptr<Asset> made) { s_Assets[path] = std::move(made); });
    } catch (...) {
        // Takes out the half-read asset, so that the next call reads the file again instead of
        // finding it in the map.
        s_Assets.erase(path);
        throw;
    }
    if (!asset) return nullptr;
    // Runs once, after the fields are read, since later calls return at the top. If it throws, the
    // error is logged and the asset is still returned.
    CatchAndLog(path, [&] { ContentFile::StartAsset(*asset); });
    return asset.get();
}

static const std::initializer_list<std::string_view> TEXT_EXTENSIONS = {".json", ".xml", ".txt"};

static std::shared_ptr<TextResource> ReadText(const std::string& file) {
    auto text = Resources::ReadFile(file);
    if (!text) return nullptr;
    // Drops the UTF-8 byte order mark, which would otherwise be part of the text.
    if (text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
    return std::make_shared<TextResource>(TextResource{fs::path(file).stem().string(), std::move(*text)});
}

std::shared_ptr<TextResource> TextResource::LoadResource(const std::string& path) {
    return Resources::Cached<TextResource>(path, [&]() -> std::shared_ptr<TextResource> {
        const std::string file = Resources::FindResource(path, TEXT_EXTENSIONS);
        return file.empty() ? nullptr : ReadText(file);
    });
}

std::vector<std::shared_ptr<TextResource>> Resources::LoadTexts(const std::string& path) {
    std::vector<std::shared_ptr<TextResource>> texts;
    // Without a slash at the end, a path may mean both: "Configs/Shop" gives the text of that name
    // first, then those below the folder.
    if (auto single = path.ends_with('/') ? nullptr : TextResource::LoadResource(path))
        texts.push_back(single);
    if (!IsSafePath(path)) return texts;
    std::map<std::string, std::string> files; // path inside the content → file; the first folder wins
    for (const std::string& folder : s_Folders) {
        const fs::path root = fs::path(folder) / "resources" / path;
        std::error_code error;
        for (fs::recursive_directory_iterator entry(root, error), end; !error && entry != end;
             entry.increment(error)) {
            const std::string extension = entry->path().extension().string();
            if (!entry->is_regular_file(error) ||
                std::ranges::find(TEXT_EXTENSIONS, extension) == std::end(TEXT_EXTENSIONS))
                continue;
            // emplace keeps the entry that is already there. The key includes the extension, so
            // Shop.json in one folder doesn't hide Shop.xml in another, unlike in FindResource.
            files.emplace(fs::relative(entry->path(), root, error).string(), entry->path().string());
        }
    }
    // These texts bypass the cache: each call reads the files again and makes new objects.
    for (const auto& [name, file] : files)
        if (auto text = ReadText(file)) texts.push_back(std::move(text));
    return texts;
}

bool Resources::Exists(const std::string& path) {
    if (!IsSafePath(path)) return false;
    for (const std::string& folder : s_Folders) {
        const fs::path wanted = fs::path(folder) / "resources" / path;
        std::error_code error;
        for (fs::directory_iterator entry(wanted.parent_path(), error), end; !error && entry != end;
             entry.increment(error)) {
            const std::string name = entry->path().filename().string(), stem = wanted.filename().string();
            // "rabbit" is found as rabbit.ogg and as rabbit@2x.png; only known separators end a name, for names hold dots.
            if (!entry->is_regular_file(error) || !name.starts_with(stem)) continue;
            const std::string rest = name.substr(stem.size());
            // For "rabbit", the rests ".ogg" and "@2x.png" count; "s.png" belongs to another name,
            // and ".old.png" to a resource called "rabbit.old".
            if (!rest.empty() &&
                (rest[0] == '@' || (rest[0] == '.' && rest.find('.', 1) == std::string::npos)))
                return true;
        }
    }
    return false;
}

static void ClearResources() {
    s_Cache.clear();
    // The map is cleared only after the loop, so all assets still exist while each is told to end.
    // If OnDisable throws, that asset's OnDestroy is skipped, but the others go on.
    for (const auto& [path, asset] : s_Assets)
        CatchAndLog(path, [&] {
            asset->OnDisable();
            asset->OnDestroy();
        });
    s_Assets.clear();
}
RESET_HOOK(ClearResources)

} // namespace engine
