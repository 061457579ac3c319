/*
 * Walks through an archive in a coroutine and writes its entries to the disk in small blocks, with
 * frames of the game in between. Archive wraps libzip: Next opens an entry, and Read takes blocks
 * from it until none is left. A failure is thrown as an exception, which ends the coroutine before
 * the archive is deleted and before onUnzipComplete is raised; files written until then stay in
 * the folder.
 */
#include "platform/plumo_unzipper.h"

#include "core/texts/dorizuv.h"
#include "core/time/stoppable_coroutine.h"
#include "engine/host/files.h"
#include "engine/objects/resources.h"
#include "platform/utils.h"

#include <zip.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace Plumo {

using engine::Files;
namespace fs = std::filesystem;

REGISTER_TYPE(PlumoUnzipper)

namespace {

struct Close {
    // Unlike zip_close, zip_discard never tries to write changes back, and it has no failure to
    // handle.
    void operator()(zip_t* archive) const { zip_discard(archive); }
    void operator()(zip_file_t* entry) const { zip_fclose(entry); }
};

// An archive's entries one after another, each read in pieces.
class Archive {
public:
    explicit Archive(const std::string& path)
        : m_Path(path) {
        const std::string fullPath = Files::ResolvePath(path);
        m_Archive.reset(fullPath.empty() ? nullptr : zip_open(fullPath.c_str(), ZIP_RDONLY, nullptr));
        if (!m_Archive) Fail("it can't be opened");
    }
    // The next one's name; empty after the last.
    std::string Next() {
        const char* name = zip_get_name(m_Archive.get(), m_Index, 0);
        m_Entry.reset(name ? zip_fopen_index(m_Archive.get(), m_Index, 0) : nullptr);
        ++m_Index;
        // A name without an opened entry means that the entry exists but can't be read. Only a
        // missing name is the end of the archive.
        if (name && !m_Entry) Fail(zip_strerror(m_Archive.get()));
        return name ? name : "";
    }
    // Less than the size only at the entry's end.
    std::string Read(int size) {
        std::string bytes(size_t(size), '\0');
        const zip_int64_t read = zip_fread(m_Entry.get(), bytes.data(), bytes.size());
        if (read < 0) Fail(zip_file_strerror(m_Entry.get()));
        bytes.resize(size_t(read));
        return bytes;
    }
    [[noreturn]] void Fail(const std::string& reason) const {
        throw std::runtime_error("the archive \"" + m_Path + "\": " + reason);
    }

private:
    std::string m_Path;
    std::unique_ptr<zip_t, Close> m_Archive;
    // Declared after m_Archive and so destroyed before it, while the archive that it reads from is
    // still open.
    std::unique_ptr<zip_file_t, Close> m_Entry;
    zip_uint64_t m_Index = 0;
};

bool ContainsHiddenFolders(const fs::path& folder) {
    return std::ranges::any_of(folder, [](const fs::path& part) { return part.string().starts_with('.'); });
}

} // namespace

void PlumoUnzipper::Unzip(std::string filePath, std::string id) {
    StartStoppableCoroutine(this, Extract(std::move(filePath), std::move(id)), false);
}

// Compares only the first two bytes. A shorter file leaves zeros in the buffer and is therefore no
// zip file.
bool PlumoUnzipper::IsZipFile(const std::string& filePath) {
    std::ifstream file(Files::ResolvePath(filePath), std::ios::binary);
    if (!file) throw std::runtime_error("there is no file \"" + filePath + "\"");
    char begin[2] = {};
    file.read(begin, sizeof(begin));
    return std::string_view(begin, 2) == "PK";
}

// The strings are taken by value because the coroutine goes on after Unzip has returned, when
// references to its parameters would dangle.
engine::Routine PlumoUnzipper::Extract(std::string filePath, std::string id) {
    constexpr int64_t BLOCK = 4096; // the least that an entry takes on the disk
    Archive archive(filePath);
    const std::string name = fs::path(filePath).stem(), folder = fs::path(filePath).replace_extension();
    if (!Files::MakeFolder(folder)) archive.Fail("its folder can't be created");
    // At least 1 each: with a buffer of 0 bytes the first Read would look like the end of the
    // entry, and each file would stay empty.
    const int size = std::max(1, BufferSize), writes = std::max(1, NumTimesToWriteBeforeYielding);
    int64_t remainingBytes = Utils::GetAvailableFreeSpace() / 2;
    for (;;) {
        std::string entry = archive.Next();
        if (entry.empty()) break;
        co_await engine::NextFrame();
        // An archive often holds one folder with its own name. Cutting it turns "Toys/a.png" from
        // Toys.zip into "a.png", which avoids files/Toys/Toys/a.png. The path check has to come
        // after this, because it must see the path that is really used: "Toys//x" becomes "/x"
        // here.
        if (entry.starts_with(name + "/")) entry.erase(0, name.size() + 1);
        if (entry.empty()) continue; // that folder itself
        if (!engine::Resources::IsSafePath(entry)) {
            Dorizuv::LogWarningFormat("PlumoUnzipper", "\"{0}\" leads out of the archive's folder.", entry);
            continue;
        }
        // Only the folders count: "a/.b/c" is skipped, but "a/.c" is unpacked.
        if (ContainsHiddenFolders(fs::path(entry).parent_path())) continue;
        const std::string path = folder + "/" + entry;
        // Each entry is charged a block besides its bytes, so a file of 10 bytes takes 4106 from
        // the budget.
        remainingBytes -= BLOCK;
        if (entry.ends_with('/')) {
            Files::MakeFolder(path);
            continue;
        }
        // The blocks below are only appended, so the file has to start out empty. An entry without
        // content gets its file here too.
        if (!Files::Write(path, "")) archive.Fail("\"" + entry + "\" can't be written");
        int countdown = writes;
        for (;;) {
            const std::string bytes = archive.Read(size);
            if (bytes.empty()) break;
            // With 4 writes, blocks 1 to 4 go into the first frame; block 5 waits for the next
            // frame, which takes blocks 5 to 9.
            if (--countdown < 0) {
                co_await engine::NextFrame();
                countdown = writes;
            }
            remainingBytes -= int64_t(bytes.size());
            // Checked before the block is appended, so the one that exceeds the budget is never
            // written.
            if (remainingBytes < 0) archive.Fail("it holds more than the disk has room for");
            if (!Files::Append(path, bytes)) archive.Fail("\"" + entry + "\" can't be written");
        }
    }
    Files::Delete(folder + "/__MACOSX");
    // The archive is deleted only when its files are on the disk, where a power failure can't lose them.
    if (!Files::SyncFolder(folder)) archive.Fail("its files can't be written to the disk");
    Files::Delete(filePath);
    // Listeners are called last: the files are complete by now, and the path they get names the
    // archive that was just deleted.
    onUnzipComplete(filePath, id);
}

} // namespace Plumo
