#pragma once
// The files that the program writes, all below one data folder.
//
//     DATA/preferences      DATA/files/...  (what the phone calls internal files)      DATA/external/...
//
// Writing is atomic: a program killed at any moment leaves the old file or the new one. A loss of power can damage only files
// that aren't flushed to the disk yet. A background thread flushes them, because that may take longer than a frame; Sync waits
// for it.
//
// A path is relative to the data folder, or absolute and inside it. Parts of paths may come from downloaded
// texts, so a path that leaves the folder is refused like a file that can't be opened: reading gives nothing,
// writing gives false, and the log has a warning.
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Files {
public:
    // Chosen by the host before the engine runs; made when it is missing. Without a choice, or with
    // an empty one, it is a temporary folder of this process alone.
    static void SetFolder(const std::string& folder);
    static const std::string& Folder();  // absolute, without a slash at the end
    static std::string InternalFolder(); // DATA/files
    static std::string ExternalFolder(); // DATA/external
    // For the host: false when another program has locked the folder. Held until this one ends.
    static bool LockFolder();

    // The absolute path on disk; empty when it leaves the data folder.
    static std::string ResolvePath(std::string_view path);

    static bool Exists(std::string_view path); // files and folders
    static std::optional<std::string> Read(std::string_view path);
    // Writes a temporary file and renames it over the old one; makes missing folders. The old file stays when anything fails.
    static bool Write(std::string_view path, std::string_view bytes);
    static bool Append(std::string_view path, std::string_view bytes);
    static bool Copy(std::string_view from, std::string_view to); // replaces; both are flushed first
    static bool Move(std::string_view from, std::string_view to); // replaces
    static bool Delete(std::string_view path); // a folder with all that is in it; missing is fine
    static bool MakeFolder(std::string_view path);
    // Files below a folder, subfolders included, sorted; relative to the data folder.
    static std::vector<std::string> List(std::string_view folder, std::string_view ending = {});

    // Waits until everything that Write wrote is flushed to the disk. For moments after which the program may be killed, or
    // the battery run out.
    static void Sync();
    // The same for every file below a folder, however it was written.
    static bool SyncFolder(std::string_view folder);

    static int64_t FreeBytes(); // on the data folder's disk
    static int64_t TotalBytes();
};

} // namespace engine
