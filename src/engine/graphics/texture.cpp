/*
 * Brings pictures from files or memory onto the GPU, premultiplied. For a file, Prepare picks a
 * density and queues the decoding on a thread pool; Refresh or UploadAhead then sends its rows
 * through UploadFile, and Bind returns 0 until the last one is there. Pictures from memory go up
 * whole in Refresh. Both ways end in Store, which allocates or reuses storage and keeps count of
 * its bytes. OpenGL names belong to one context, so m_Context is compared with the current one,
 * and a new context means a new upload.
 */
#include "engine/graphics/texture.h"

#include "engine/graphics/gpu.h"
#include "engine/graphics/pending_textures.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <mutex>
#include <thread>
#include <utility>

namespace engine {

namespace {

// Covers both the storage that textures hold and what s_Freed keeps, so storage that passes from
// one to the other must be subtracted on one side and added on the other.
size_t s_TotalBytes = 0;

// A decoded picture, premultiplied and ready to upload.
struct DecodedFile {
    Picture Image;
    bool IsOpaque;
};

// A thread pool that decodes files. Its threads start with the first files and end with the program.
class Decoders {
public:
    ~Decoders() {
        {
            // Set under the lock, so that a worker between testing the condition and falling
            // asleep can't miss the notification. Tasks still in the queue are dropped.
            const std::scoped_lock lock(m_Mutex);
            m_IsEnding = true;
        }
        m_HasTask.notify_all();
        for (std::thread& thread : m_Threads) thread.join();
    }
    std::future<DecodedFile> Add(std::string file) {
        std::packaged_task<DecodedFile()> task([file = std::move(file)] {
            Picture picture = Picture::Load(file);
            // Done here on the worker, so that the drawing thread has only the upload left.
            const bool isOpaque = Premultiply(picture);
            return DecodedFile{std::move(picture), isOpaque};
        });
        // Has to be taken before the task moves into the queue. Unlike a future of std::async, it
        // doesn't block when it is destroyed, so a texture can drop a decoding that it no longer
        // needs.
        std::future<DecodedFile> result = task.get_future();
        {
            const std::scoped_lock lock(m_Mutex);
            m_Tasks.push_back(std::move(task));
            // One to four threads: 8 cores are clamped to 5 and give 4, and an unknown count,
            // reported as 0, gives 1. Each added file starts one more until then.
            const size_t max = std::clamp(std::thread::hardware_concurrency(), 2u, 5u) - 1;
            if (m_Threads.size() < max) m_Threads.emplace_back([this] { Work(); });
        }
        m_HasTask.notify_one();
        return result;
    }

    // Returns whether the picture is opaque, so that nothing had to change.
    static bool Premultiply(Picture& picture) {
        bool isOpaque = true;
        for (Color32& c : picture.Pixels) {
            if (c.a == 255) continue;
            isOpaque = false;
            // Alpha itself is multiplied by 255, that is by one, and stays: {200, 100, 50, 128}
            // becomes about {100, 50, 25, 128}.
            c = Multiply(c, {c.a, c.a, c.a, 255});
        }
        return isOpaque;
    }

private:
    void Work() {
        while (true) {
            std::packaged_task<DecodedFile()> task;
            {
                std::unique_lock lock(m_Mutex);
                m_HasTask.wait(lock, [this] { return m_IsEnding || !m_Tasks.empty(); });
                if (m_IsEnding) return;
                task = std::move(m_Tasks.front());
                m_Tasks.pop_front();
            }
            // Runs outside the lock, so that files decode in parallel. An exception doesn't end
            // the thread: the packaged task stores it in the future, and UploadFile meets it
            // there.
            task();
        }
    }

    std::mutex m_Mutex;
    std::condition_variable m_HasTask;
    std::deque<std::packaged_task<DecodedFile()>> m_Tasks;
    std::vector<std::thread> m_Threads;
    bool m_IsEnding = false;
};

Decoders& TheDecoders() {
    static Decoders decoders;
    return decoders;
}

// The storage of the last large textures that were freed, to be reused for new ones of the same size, such as the next view's
// backdrop. Allocating it anew takes too long for one frame, because the system clears it first.
struct FreedStorage {
    uint32_t Id, Context;
    int Width, Height;
    size_t Bytes() const { return size_t(Width) * size_t(Height) * 4; }
};
FreedStorage s_Freed[2] = {}; // the newest first
constexpr size_t LARGE = 1 << 22;

void KeepForReuse(const FreedStorage& freed) {
    auto& [newest, older] = s_Freed;
    if (newest.Id) {
        // Names of a lost context are not deleted, since the same number may mean another texture
        // in the present one. The bytes are subtracted either way; an empty entry has none.
        if (older.Id && older.Context == Gpu::Context()) glDeleteTextures(1, &older.Id);
        s_TotalBytes -= older.Bytes();
        older = newest;
    }
    newest = freed;
    s_TotalBytes += freed.Bytes();
}

uint32_t TakeFreed(int width, int height) {
    for (FreedStorage& freed : s_Freed) {
        if (freed.Width != width || freed.Height != height || freed.Context != Gpu::Context()) continue;
        s_TotalBytes -= freed.Bytes();
        // Empties the entry, so that the storage has a single owner again. Store adds its bytes
        // back for the new texture.
        return std::exchange(freed, {}).Id;
    }
    return 0;
}

// Textures from files that aren't completely uploaded yet.
std::vector<Texture*>& Pending() {
    static auto& pending = *new std::vector<Texture*>; // outlives static textures
    return pending;
}

const std::initializer_list<std::string_view> FILES = {".webp", ".png"};
// Ascending, because the first variant found is taken as the smallest, and Suitable stops at the
// first that is dense enough.
constexpr int DENSITIES[] = {1, 2, 4};

} // namespace

struct Texture::File {
    struct Variant {
        int Density;
        std::string Path;
    };
    std::vector<Variant> Variants; // the smallest first
    const Variant* Shown = nullptr;
    std::future<DecodedFile> Decoding; // of what is shown
    Picture Decoded;                   // kept until all its rows are uploaded
    int RowsSent = 0;
    bool IsExternal = false;

    bool IsPending() const { return Decoding.valid() || !Decoded.IsEmpty(); }

    // With variants 1, 2 and 4, a screen density of 3 gives 4, and so does 5, as nothing denser
    // exists. Shown points into Variants, so the list must not change once Prepare has run.
    const Variant& Suitable() const {
        for (const Variant& variant : Variants)
            if (variant.Density >= Screen::Density()) return variant;
        return Variants.back();
    }
};

std::shared_ptr<Texture> Texture::LoadResource(const std::string& path) {
    return Resources::Cached<Texture>(path, [&]() -> std::shared_ptr<Texture> {
        auto file = std::make_unique<File>();
        // An exact match wins over the densities. A path such as "Kitchen@2x" is found here too
        // and counts as density 1, so its size is that of its pixels.
        if (std::string plain = Resources::FindResource(path, FILES); !plain.empty()) {
            file->Variants.push_back({1, std::move(plain)});
        } else {
            for (const int density : DENSITIES)
                if (std::string found =
                        Resources::FindResource(path + "@" + std::to_string(density) + "x", FILES);
                    !found.empty())
                    file->Variants.push_back({density, std::move(found)});
        }
        if (file->Variants.empty()) return nullptr;

        std::shared_ptr<Texture> texture(new Texture);
        const File::Variant& smallest = file->Variants.front();
        if (!Picture::ReadSize(smallest.Path, texture->m_Width, texture->m_Height)) {
            Log::Error("No readable picture: " + smallest.Path);
            return nullptr;
        }
        // If the smallest variant is a "@2x" one 200 pixels wide, the texture's width is 100.
        texture->m_Width /= smallest.Density;
        texture->m_Height /= smallest.Density;
        texture->m_Name = path;
        texture->m_File = std::move(file);
        if (Window::IsVisible()) texture->Prepare(); // it is wanted soon
        return texture;
    });
}

static bool ReadExternalSize(const std::string& file, int& width, int& height) {
    constexpr int MAX_SIDE = 4096, MAX_PIXELS = 1 << 22;
    // The sides are tested first, which keeps the product within an int: at most 4096 * 4096 =
    // 2^24. A picture of 4096 x 1024 just passes.
    return Picture::ReadSize(file, width, height) && std::max(width, height) <= MAX_SIDE &&
           width * height <= MAX_PIXELS;
}

bool Texture::IsLoadable(const std::string& file) {
    int width = 0, height = 0;
    return ReadExternalSize(file, width, height);
}

std::shared_ptr<Texture> Texture::LoadExternal(const std::string& file) {
    int width = 0, height = 0;
    if (!ReadExternalSize(file, width, height)) return nullptr;
    std::shared_ptr<Texture> texture(new Texture);
    texture->m_Name = file;
    texture->m_Width = width;
    texture->m_Height = height;
    texture->m_File = std::make_unique<File>();
    texture->m_File->Variants.push_back({1, file});
    texture->m_File->IsExternal = true;
    if (Window::IsVisible()) texture->Prepare();
    return texture;
}

std::shared_ptr<Texture> Texture::Create(Picture picture, std::string name) {
    std::shared_ptr<Texture> texture(new Texture);
    texture->m_Name = std::move(name);
    texture->SetPixels(std::move(picture));
    return texture;
}

const std::shared_ptr<Texture>& Texture::White() {
    // Never destroyed: the driver may be gone before static members are.
    static const auto& white =
        *new std::shared_ptr<Texture>(Create(Picture(1, 1, {255, 255, 255, 255}), "White"));
    return white;
}

Texture::Texture() = default;
Texture::~Texture() {
    // Pending holds plain pointers, so the texture must leave it before it goes.
    std::erase(Pending(), this);
    Free();
}

const Picture& Texture::Pixels() {
    if (!m_Pixels.IsEmpty() || !m_File) return m_Pixels;
    const std::string& file = m_File->Variants.front().Path;
    try {
        m_Pixels = Picture::Load(file);
    } catch (const std::exception& error) {
        Log::Error(file + ": " + error.what());
        // Kept like a decoded picture, so callers get the expected size and the file isn't tried
        // again at each call.
        m_Pixels = Picture(m_Width, m_Height);
    }
    return m_Pixels;
}

void Texture::SetPixels(Picture picture) {
    // From now on the picture comes from memory. A decoding under way is abandoned, and
    // UploadAhead removes the texture from Pending by its missing file.
    m_File.reset();
    m_Pixels = std::move(picture);
    m_Width = m_Pixels.Width;
    m_Height = m_Pixels.Height;
    m_IsChanged = true;
}

bool Texture::IsStatic() const { return m_File && !m_File->IsPending(); }

size_t Texture::TotalBytes() { return s_TotalBytes; }

void Texture::Prepare() {
    if (!m_File) return;
    const File::Variant& wanted = m_File->Suitable();
    // After the upload the decoded picture is gone, so a lost context means decoding the file
    // again, as does a window that now suits another density.
    const bool isShown =
        m_File->Shown == &wanted && (m_File->IsPending() || (m_Id && m_Context == Gpu::Context()));
    if (isShown) return;
    m_File->Shown = &wanted;
    m_File->Decoded = {};
    m_File->Decoding = TheDecoders().Add(wanted.Path);
    if (std::ranges::find(Pending(), this) == Pending().end()) Pending().push_back(this);
}

void Texture::UploadAhead() {
    if (!Window::IsVisible() || PendingTextures::MayBeMissing(false)) return; // drawing comes first
    // Must come before the loop, as UploadFile dereferences m_File.
    std::erase_if(Pending(),
                  [](const Texture* texture) { return !texture->m_File || !texture->m_File->IsPending(); });
    for (Texture* texture : Pending()) texture->UploadFile(true);
}
FRAME_HOOK(END, Texture::UploadAhead)

uint32_t Texture::Bind() {
    Refresh();
    if (m_File && m_File->IsPending()) return 0;
    // These parameters are stored in the texture object, so they are sent only when they differ
    // from what it has. Store resets them to the defaults.
    if (m_Sampling != m_StoredSampling) {
        glActiveTexture(GL_TEXTURE7);
        glBindTexture(GL_TEXTURE_2D, m_Id);
        const GLint wrap = m_Sampling.Repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        const GLint filter = m_Sampling.IsFiltered ? GL_LINEAR : GL_NEAREST;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
        m_StoredSampling = m_Sampling;
    }
    return m_Id;
}

void Texture::Refresh() {
    Prepare();
    if (m_File && m_File->IsPending()) {
        UploadFile(PendingTextures::MayBeMissing(m_File->IsExternal));
    } else if (!m_File && (m_IsChanged || m_Context != Gpu::Context())) {
        // A copy, because Pixels must go on returning the colours as they were given.
        Picture picture = m_Pixels;
        m_IsOpaque = Decoders::Premultiply(picture);
        Store(picture.Width, picture.Height, picture.Pixels.data());
        m_IsChanged = false;
    }
}

// Uploads a file's picture: at once, or, when drawing may go on without it, in parts over several frames.
void Texture::UploadFile(bool mayBeMissing) {
    File& file = *m_File;
    if (file.Decoding.valid()) {
        if (mayBeMissing && file.Decoding.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            return PendingTextures::ReportMissing();
        try {
            // Waits if the picture isn't ready, rethrows what the decoding threw, and leaves the
            // future invalid, so this block runs once per decoding.
            DecodedFile decoded = file.Decoding.get();
            file.Decoded = std::move(decoded.Image);
            m_IsOpaque = decoded.IsOpaque;
        } catch (const std::exception& error) {
            Log::Error(file.Shown->Path + ": " + error.what());
            // A single pixel lets the loading finish like any other. It can't be an empty picture,
            // as the rows per step are found by dividing by its width.
            file.Decoded = Picture(1, 1);
            m_IsOpaque = false;
        }
        file.RowsSent = 0;
    }
    const Picture& picture = file.Decoded;
    // The rows sent so far were lost with the old context.
    if (m_Context != Gpu::Context()) file.RowsSent = 0;
    if (file.RowsSent == 0) {
        if (mayBeMissing && !PendingTextures::HasTime()) return PendingTextures::ReportMissing();
        // Only allocates. If time runs out before the first row, this is called again later, finds
        // storage of the right size and returns early.
        Store(picture.Width, picture.Height, nullptr);
    }
    glActiveTexture(GL_TEXTURE7);
    glBindTexture(GL_TEXTURE_2D, m_Id);
    constexpr int PIXELS_AT_ONCE = 1 << 18;
    // A picture 2048 wide goes up in steps of 128 rows, with the time checked before each; the
    // minimum of 1 keeps very wide ones moving. When drawing has to wait, one step takes the whole
    // height.
    const int max = mayBeMissing ? std::max(PIXELS_AT_ONCE / picture.Width, 1) : picture.Height;
    while (file.RowsSent < picture.Height) {
        if (mayBeMissing && !PendingTextures::HasTime()) return PendingTextures::ReportMissing();
        const int rows = std::min(max, picture.Height - file.RowsSent);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, file.RowsSent, picture.Width, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                        picture.Pixels.data() + size_t(file.RowsSent) * size_t(picture.Width));
        file.RowsSent += rows;
    }
    // Frees the memory and ends the pending state, so that Bind returns the name from now on.
    file.Decoded = {};
}

void Texture::Store(int width, int height, const void* pixels, bool isOneChannel) {
    glActiveTexture(GL_TEXTURE7); // the other units hold the textures of the current draw call
    const GLenum format = isOneChannel ? GL_RED : GL_RGBA;
    // m_Bytes keeps its value here, so that the old storage is still subtracted from the total
    // below.
    if (m_Context != Gpu::Context()) m_Id = 0; // the old name went with its context
    if (m_Id && (width != m_StoredWidth || height != m_StoredHeight)) Free();
    if (m_Id) {
        glBindTexture(GL_TEXTURE_2D, m_Id);
        if (pixels) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, format, GL_UNSIGNED_BYTE, pixels);
        return;
    }

    // Kept storage has four channels, so one-channel textures always get their own.
    m_Id = isOneChannel ? 0 : TakeFreed(width, height);
    const bool isNew = !m_Id;
    if (isNew) glGenTextures(1, &m_Id);
    m_Context = Gpu::Context();
    glBindTexture(GL_TEXTURE_2D, m_Id);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // Set for reused storage too, which still has its former owner's sampling. These values match
    // a default Sampling, which m_StoredSampling is set to below.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    if (isNew)
        glTexImage2D(GL_TEXTURE_2D, 0, isOneChannel ? GL_R8 : GL_RGBA8, width, height, 0, format,
                     GL_UNSIGNED_BYTE, pixels);
    else if (pixels)
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, format, GL_UNSIGNED_BYTE, pixels);
    if (isOneChannel) // shaders read coverage as white with that alpha, premultiplied
        for (const GLenum channel : {GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
            glTexParameteri(GL_TEXTURE_2D, channel, GL_RED);
    m_StoredSampling = {};
    m_StoredWidth = width;
    m_StoredHeight = height;
    s_TotalBytes -= m_Bytes;
    m_Bytes = size_t(width) * size_t(height) * (isOneChannel ? 1 : 4);
    s_TotalBytes += m_Bytes;
}

void Texture::Free() {
    if (m_Id && m_Context == Gpu::Context()) {
        const FreedStorage left{m_Id, m_Context, m_StoredWidth, m_StoredHeight};
        // A one-channel texture of 2048 x 2048 has 2^22 bytes and would count as large, but
        // Bytes() reckons four per pixel and gives 2^24, so it is deleted.
        const bool isOfUse = m_Bytes >= LARGE && m_Bytes == left.Bytes(); // not those of one channel
        isOfUse ? KeepForReuse(left) : glDeleteTextures(1, &m_Id);
    }
    m_Id = 0;
    s_TotalBytes -= m_Bytes;
    m_Bytes = 0;
}

} // namespace engine
