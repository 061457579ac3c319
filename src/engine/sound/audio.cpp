/*
 * Turns sound files and raw float samples into clips that can be played by several readers at
 * once. Loading opens a file once to learn its rate, channels and length, then throws that decoder
 * away and keeps the undecoded bytes with a function that makes new readers. Each reader has its
 * own position but shares the bytes, so it remains usable after its clip is gone. Files that
 * cannot be decoded are remembered by modification time, and a running total counts the bytes of
 * the clips that exist.
 */
#include "engine/sound/audio.h"

#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime_scoped.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <filesystem>
#include <map>

#include <sndfile.h>

namespace engine {

namespace {

std::atomic<size_t> s_BytesInUse = 0;

// Lets libsndfile decode a sound file that is in memory.
class FileReader final : public AudioReader {
public:
    explicit FileReader(std::shared_ptr<const std::string> data)
        : m_Data(std::move(data)) {
        // One table serves all readers, since it holds only functions; the reader itself arrives
        // as the user pointer. That pointer is this object's address, so a reader must stay where
        // it was constructed while the file is open.
        static SF_VIRTUAL_IO access{
            [](void* self) { return sf_count_t(Of(self).m_Data->size()); },
            [](sf_count_t offset, int whence, void* self) {
                const sf_count_t size = sf_count_t(Of(self).m_Data->size());
                const sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? Of(self).m_Place : size;
                // Keeps the place within the data, which the subtraction in the read function
                // relies on. In 100 bytes, seeking 50 on from place 80 gives 100, and -10 from the
                // end gives 90.
                return Of(self).m_Place = std::clamp<sf_count_t>(from + offset, 0, size);
            },
            [](void* target, sf_count_t count, void* self) {
                FileReader& reader = Of(self);
                count = std::min(count, sf_count_t(reader.m_Data->size()) - reader.m_Place);
                std::memcpy(target, reader.m_Data->data() + reader.m_Place, size_t(count));
                reader.m_Place += count;
                return count;
            },
            [](const void*, sf_count_t, void*) { return sf_count_t(0); },
            [](void* self) { return Of(self).m_Place; },
        };
        // The library already calls the functions above during this call, so the data and the
        // place must be initialised before it.
        m_File = sf_open_virtual(&access, SFM_READ, &m_Info, this);
    }
    ~FileReader() override {
        if (m_File) sf_close(m_File);
    }
    int64_t Read(float* samples, int64_t frames) override { return sf_readf_float(m_File, samples, frames); }
    void Seek(int64_t frame) override { sf_seek(m_File, frame, SEEK_SET); }

    // Null with a reason in sf_strerror(nullptr).
    SNDFILE* File() const { return m_File; }
    const SF_INFO& Info() const { return m_Info; }

private:
    static FileReader& Of(void* self) { return *static_cast<FileReader*>(self); }

    std::shared_ptr<const std::string> m_Data;
    sf_count_t m_Place = 0;
    SF_INFO m_Info{};
    SNDFILE* m_File = nullptr;
};

class SampleReader final : public AudioReader {
public:
    SampleReader(std::shared_ptr<const std::vector<float>> samples, int channels)
        : m_Samples(std::move(samples))
        , m_Channels(channels) {}
    int64_t Read(float* samples, int64_t frames) override {
        // Counts in frames, not samples: 10 stereo samples are 5 frames, so at frame 3 a request
        // for 4 gives 2.
        frames = std::min(frames, int64_t(m_Samples->size()) / m_Channels - m_Frame);
        std::copy_n(m_Samples->begin() + m_Frame * m_Channels, frames * m_Channels, samples);
        m_Frame += frames;
        return frames;
    }
    void Seek(int64_t frame) override { m_Frame = frame; }

private:
    std::shared_ptr<const std::vector<float>> m_Samples;
    int64_t m_Channels, m_Frame = 0;
};

// For a truncated file the decoder reports an endless length. Its frames are then counted by decoding them all.
int64_t CountFrames(FileReader& reader) {
    const SF_INFO& info = reader.Info();
    // Lengths below one day are believed; at 44100 Hz that is 3,810,240,000 frames. Counting
    // leaves the reader at the end, so it can't be used for playing without a seek.
    if (info.frames < int64_t(info.samplerate) * 24 * 3600) return info.frames;
    std::vector<float> samples(size_t(4096 * info.channels));
    int64_t frames = 0;
    while (const int64_t read = reader.Read(samples.data(), 4096)) frames += read;
    return frames;
}

// Damaged files, with their modification times: they aren't loaded again before they change.
RuntimeScoped<std::map<std::string, std::filesystem::file_time_type>> s_Damaged;

} // namespace

AudioClip::AudioClip(std::string name, Format format, size_t bytes, Opener open)
    : m_Name(std::move(name))
    , m_Format(format)
    , m_Bytes(bytes)
    , m_Open(std::move(open)) {
    // The destructor subtracts the same number. Data that a reader still holds after its clip's
    // end is no longer counted.
    s_BytesInUse += m_Bytes;
}

AudioClip::~AudioClip() { s_BytesInUse -= m_Bytes; }

size_t AudioClip::BytesInUse() { return s_BytesInUse; }

std::shared_ptr<AudioClip> AudioClip::LoadFile(const std::string& file) {
    std::error_code missing;
    // With the error code this doesn't throw for a missing file; reading it below then reports the
    // problem.
    const auto time = std::filesystem::last_write_time(file, missing);
    if (const auto known = s_Damaged.find(file); known != s_Damaged.end() && known->second == time)
        return nullptr;
    std::optional<std::string> read = Resources::ReadFile(file);
    if (!read) {
        Log::Warning(file + ": cannot be read");
        return nullptr;
    }
    const auto data = std::make_shared<const std::string>(std::move(*read));
    FileReader reader(data);
    const SF_INFO& info = reader.Info();
    // The rate must be positive because a clip's length in seconds is divided by it. A file that
    // didn't open stops here, before any frames are counted with it.
    const bool isSound = reader.File() && info.samplerate > 0 && info.channels >= 1 && info.channels <= 8;
    const int64_t frames = isSound ? CountFrames(reader) : 0;
    if (frames <= 0) {
        Log::Warning(file + ": " + (reader.File() ? "an empty sound" : sf_strerror(nullptr)));
        s_Damaged[file] = time;
        return nullptr;
    }
    return std::make_shared<AudioClip>(std::filesystem::path(file).stem().string(),
                                       Format{info.samplerate, info.channels, frames}, data->size(),
                                       [data]() -> std::unique_ptr<AudioReader> {
                                           // Each call decodes from the start with a new position,
                                           // while the captured pointer keeps the file's bytes
                                           // alive.
                                           auto opened = std::make_unique<FileReader>(data);
                                           return opened->File() ? std::move(opened) : nullptr;
                                       });
}

std::shared_ptr<AudioClip> AudioClip::LoadResource(const std::string& path) {
    return Resources::Cached<AudioClip>(path, [&]() -> std::shared_ptr<AudioClip> {
        const std::string file = Resources::FindResource(path, {".wav", ".ogg", ".flac", ".mp3"});
        return file.empty() ? nullptr : LoadFile(file);
    });
}

std::shared_ptr<AudioClip> AudioClip::FromSamples(std::string name, std::vector<float> samples, int channels,
                                                  int frequency) {
    const auto data = std::make_shared<const std::vector<float>>(std::move(samples));
    // The caller must give a channel count and a frequency above zero, as both are divisors. An
    // incomplete last frame isn't counted: 7 stereo samples make 3 frames.
    return std::make_shared<AudioClip>(
        std::move(name), Format{frequency, channels, int64_t(data->size()) / channels},
        data->size() * sizeof(float),
        [data, channels] { return std::make_unique<SampleReader>(data, channels); });
}

} // namespace engine
