/*
 * Reads and writes the program's files below one data folder. Paths from callers go through
 * ResolvePath, which gives an absolute path, or an empty one that makes the caller give up. Write
 * and Copy fill a temporary file that Replace renames over the target, while Append extends the
 * file in place. Write leaves its open file to DiskQueue, whose thread flushes and closes it; Sync
 * waits for that thread. The helpers pass the cause of a failure on in errno, from which the
 * warnings are made.
 */
#include "engine/host/files.h"

#include "engine/objects/log.h"
#include "engine/objects/resources.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <filesystem>
#include <mutex>
#include <thread>
#include <utility>

namespace engine {

namespace fs = std::filesystem;

namespace {

std::string s_Folder;

// The temporary data folder of a program that chose none; deleted when the program ends.
struct TemporaryFolder {
    std::string Path = (fs::temp_directory_path() / "game-XXXXXX").string();
    pid_t Owner = getpid(); // a forked process doesn't delete it

    TemporaryFolder() {
        if (!mkdtemp(Path.data()))
            Log::Error("no folder for temporary data: " + std::string(std::strerror(errno)));
    }
    ~TemporaryFolder() {
        std::error_code error;
        if (getpid() == Owner) fs::remove_all(Path, error);
    }
};

bool Fail(std::string_view path, const std::string& why) {
    Log::Warning("file \"" + std::string(path) + "\": " + why);
    return false;
}

bool WriteAll(int file, std::string_view bytes) {
    // write may take only a part of the bytes, so the loop goes on with the rest; a signal in
    // between just repeats the call. Empty input succeeds without a write.
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes.remove_prefix(size_t(written));
    }
    return true;
}

// Flushes written files to the disk and closes them, on a thread that ends when its queue is empty.
class DiskQueue {
public:
    // Destroying a std::thread that wasn't joined would end the program at once.
    ~DiskQueue() { Wait(); }
    // Takes over the descriptor: Work closes it, not the caller. When 64 files are queued the
    // caller has to wait, which bounds the number of open files.
    void Add(int file) {
        std::unique_lock lock(m_Mutex);
        m_HasChanged.wait(lock, [this] { return m_Files.size() < MAX_QUEUED; });
        m_Files.push_back(file);
        // A working thread will take the new file too: it sees the empty queue and clears
        // m_IsWorking under the same lock, so no file slips in between.
        if (std::exchange(m_IsWorking, true)) return;
        // The old thread has released the mutex for the last time, so joining it with the lock
        // held can't deadlock. Without the join, assigning a new thread over it would end the
        // program.
        if (m_Thread.joinable()) m_Thread.join();
        m_Thread = std::thread([this] { Work(); });
    }
    // For a file that was written through another descriptor: the flush concerns the file, so one
    // opened for reading will do.
    bool Add(const std::string& target) {
        const int file = open(target.c_str(), O_RDONLY | O_CLOEXEC);
        if (file >= 0) Add(file);
        return file >= 0;
    }
    void Wait() {
        std::unique_lock lock(m_Mutex);
        // An empty queue wouldn't be enough, because the last file has already left it while it is
        // being flushed.
        m_HasChanged.wait(lock, [this] { return !m_IsWorking; });
        if (m_Thread.joinable()) m_Thread.join();
    }

private:
    static constexpr size_t MAX_QUEUED = 64;

    void Work() {
        std::unique_lock lock(m_Mutex);
        while (!m_Files.empty()) {
            const int file = m_Files.front();
            m_Files.pop_front();
            // The flush may be slow, so it runs without the lock and Add can queue more files
            // meanwhile.
            lock.unlock();
            fdatasync(file);
            close(file);
            lock.lock();
            m_HasChanged.notify_all();
        }
        m_IsWorking = false;
        m_HasChanged.notify_all();
    }

    std::mutex m_Mutex;
    std::condition_variable m_HasChanged;
    std::deque<int> m_Files;
    std::thread m_Thread;
    bool m_IsWorking = false;
};

DiskQueue& Disk() {
    static DiskQueue disk;
    return disk;
}

bool WriteTo(const std::string& target, int flags, std::string_view bytes) {
    // Without O_NONBLOCK, opening a named pipe in place of the file would block the game for ever.
    const int file = open(target.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | O_NONBLOCK | flags, 0644);
    if (file < 0) return false;
    if (WriteAll(file, bytes)) {
        // Appended text isn't flushed here but by the system, some time later; the older part of the file is safe.
        if (flags & O_APPEND)
            close(file);
        else
            Disk().Add(file);
        return true;
    }
    // close may change errno, which the caller still needs for its warning.
    const int error = errno;
    close(file);
    errno = error;
    return false;
}

bool MakeParent(const std::string& target) {
    std::error_code error;
    fs::create_directories(fs::path(target).parent_path(), error);
    errno = error.value();
    return !error;
}

// Replaces a file atomically: `make` writes a temporary file, which is then renamed over the old one. Readers see the old file
// or the new one. An empty folder of that name is removed.
template <class Make> bool Replace(std::string_view path, const std::string& target, Make make) {
    const std::string temp = target + ".new";
    // rmdir fails on a file and on a folder with something in it, so those stay.
    rmdir(temp.c_str());
    rmdir(target.c_str());
    // The first step that fails ends the chain. A descriptor in the queue still refers to the same
    // file after the rename, so its flush may come later.
    if (MakeParent(target) && make(temp) && rename(temp.c_str(), target.c_str()) == 0) return true;
    const std::string why = std::strerror(errno);
    unlink(temp.c_str());
    return Fail(path, "can't be written: " + why);
}

} // namespace

void Files::SetFolder(const std::string& folder) {
    if (folder.empty()) return s_Folder.clear();
    std::error_code error;
    fs::create_directories(folder, error);
    // ResolvePath and List count on this form: "/data/game/" becomes "/data/game", and only the
    // root keeps its slash.
    s_Folder = fs::absolute(folder, error).lexically_normal().string();
    while (s_Folder.size() > 1 && s_Folder.back() == '/') s_Folder.pop_back();
    if (!fs::is_directory(s_Folder, error))
        Log::Error("no data folder \"" + s_Folder + "\": nothing can be saved");
}

const std::string& Files::Folder() {
    if (s_Folder.empty()) {
        // Made when it is first needed, and once: after SetFolder with an empty text, the same
        // temporary folder is used again.
        static const TemporaryFolder own;
        SetFolder(own.Path);
    }
    return s_Folder;
}

bool Files::LockFolder() {
    // The descriptor has to stay open, because closing it would give up the lock. flock treats
    // each opening separately, so a second call in the same program meets the first lock and
    // returns false.
    const int lock = open((Folder() + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    // Some file systems have no locks: the game runs without one there.
    return lock < 0 || flock(lock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

std::string Files::InternalFolder() { return Folder() + "/files"; }
std::string Files::ExternalFolder() { return Folder() + "/external"; }

std::string Files::ResolvePath(std::string_view path) {
    const std::string& folder = Folder();
    std::string_view inside = path;
    // With the folder "/data/game", the path "/data/game/files/a" becomes "files/a".
    // "/data/game2/a" isn't cut, because a slash must follow the folder's name. The folder's own
    // path leaves nothing, and like an empty path it stands for the data folder.
    if (inside.starts_with(folder) && (inside.size() == folder.size() || inside[folder.size()] == '/'))
        inside.remove_prefix(std::min(inside.size(), folder.size() + 1));
    if (inside.empty()) return folder;
    if (Resources::IsSafePath(inside)) return folder + "/" + std::string(inside);
    Fail(path, "refused, it is outside the data folder");
    return {};
}

bool Files::Exists(std::string_view path) {
    const std::string target = ResolvePath(path);
    std::error_code error;
    return !target.empty() && fs::exists(target, error);
}

std::optional<std::string> Files::Read(std::string_view path) {
    const std::string target = ResolvePath(path);
    std::error_code error;
    // Folders and pipes give nothing, like a missing file.
    if (target.empty() || !fs::is_regular_file(target, error)) return {};
    return Resources::ReadFile(target);
}

bool Files::Write(std::string_view path, std::string_view bytes) {
    const std::string target = ResolvePath(path);
    if (target.empty()) return false;
    // O_TRUNC empties a temporary file that a killed program may have left behind.
    return Replace(path, target, [&](const std::string& temp) { return WriteTo(temp, O_TRUNC, bytes); });
}

bool Files::Append(std::string_view path, std::string_view bytes) {
    const std::string target = ResolvePath(path);
    if (target.empty()) return false;
    if (MakeParent(target) && WriteTo(target, O_APPEND, bytes)) return true;
    return Fail(path, std::string("can't be written: ") + std::strerror(errno));
}

bool Files::Copy(std::string_view from, std::string_view to) {
    const std::string source = ResolvePath(from), target = ResolvePath(to);
    if (source.empty() || target.empty()) return false;
    return Replace(to, target, [&](const std::string& temp) {
        std::error_code error;
        const bool copied = fs::copy_file(source, temp, fs::copy_options::overwrite_existing, error);
        errno = error.value();
        if (!copied) return false;
        // Both files are flushed before the old copy is replaced: so one good copy exists at any moment.
        if (!Disk().Add(temp)) return false;
        // Waits for the whole queue, and so also for a source that Write has just put there.
        Sync();
        return true;
    });
}

void Files::Sync() { Disk().Wait(); }

bool Files::SyncFolder(std::string_view folder) {
    // List gives paths relative to the data folder, so they are resolved again. The first file
    // that can't be opened ends the loop with false, before any waiting.
    for (const std::string& path : List(folder))
        if (!Disk().Add(ResolvePath(path))) return false;
    Sync();
    return true;
}

bool Files::Move(std::string_view from, std::string_view to) {
    const std::string source = ResolvePath(from), target = ResolvePath(to);
    if (source.empty() || target.empty()) return false;
    if (MakeParent(target) && rename(source.c_str(), target.c_str()) == 0) return true;
    return Fail(from, std::string("can't be moved: ") + std::strerror(errno));
}

bool Files::Delete(std::string_view path) {
    const std::string target = ResolvePath(path);
    if (target.empty()) return false;
    std::error_code error;
    // An empty path also stands for the data folder, so deleting it removes everything inside.
    if (target != Folder()) {
        fs::remove_all(target, error);
    } else { // the data folder itself stays
        for (const fs::directory_entry& entry : fs::directory_iterator(target, error))
            fs::remove_all(entry, error);
    }
    return !error || Fail(path, "can't be deleted: " + error.message());
}

bool Files::MakeFolder(std::string_view path) {
    const std::string target = ResolvePath(path);
    if (target.empty()) return false;
    std::error_code error;
    fs::create_directories(target, error);
    return !error || Fail(path, "can't be made: " + error.message());
}

std::vector<std::string> Files::List(std::string_view folder, std::string_view ending) {
    std::vector<std::string> found;
    const std::string target = ResolvePath(folder);
    if (target.empty()) return found;
    std::error_code error;
    // With an error_code, a missing folder gives an empty list instead of an exception, and a
    // failure to step on ends the walk with what was found so far.
    for (fs::recursive_directory_iterator entry(target, error), end; !error && entry != end;
         entry.increment(error)) {
        // Starts with the data folder: for "/data/game" the first 10 + 1 characters are cut off
        // below, which leaves "files/a.txt".
        const std::string path = entry->path().string();
        if (path.ends_with(ending) && entry->is_regular_file(error))
            found.push_back(path.substr(Folder().size() + 1));
    }
    std::sort(found.begin(), found.end());
    return found;
}

// When the system can't tell the free space, the disk doesn't count as full.
static fs::space_info Space() {
    std::error_code error;
    const fs::space_info space = fs::space(Files::Folder(), error);
    // The values are capacity, free and available, so after an error FreeBytes gives the largest
    // number and TotalBytes gives 0.
    return error ? fs::space_info{0, 0, INT64_MAX} : space;
}
int64_t Files::FreeBytes() { return int64_t(Space().available); }
int64_t Files::TotalBytes() { return int64_t(Space().capacity); }

} // namespace engine
