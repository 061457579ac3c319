#pragma once
// Audio clips: shared data, loaded once for each path. A clip stays compressed in memory (a few kilobytes a second) and is
// decoded while it plays. So loading is quick, and ten minutes of music need no more memory than a picture.
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// A decoder with a position of its own in one clip. Only one thread may use it.
class AudioReader {
public:
    virtual ~AudioReader() = default;
    // Channels interleaved, -1 to 1. Gives fewer frames than asked for only at the end.
    virtual int64_t Read(float* samples, int64_t frames) = 0;
    virtual void Seek(int64_t frame) = 0;
};

class AudioClip {
public:
    using Opener = std::function<std::unique_ptr<AudioReader>()>; // null when the sound cannot be read

    struct Format {
        int Frequency = 0, Channels = 0;
        int64_t Frames = 0; // samples of one channel
    };
    AudioClip(std::string name, Format format, size_t bytes, Opener open);
    ~AudioClip();
    AudioClip(const AudioClip&) = delete;

    // Ogg, wav, flac or mp3; null when missing or broken.
    static std::shared_ptr<AudioClip> LoadResource(const std::string& path);
    static std::shared_ptr<AudioClip> LoadFile(const std::string& file);
    // From samples that the program made, such as a recording.
    static std::shared_ptr<AudioClip> FromSamples(std::string name, std::vector<float> samples, int channels,
                                                  int frequency);

    const std::string& Name() const { return m_Name; }
    double Length() const { return double(m_Format.Frames) / m_Format.Frequency; } // seconds
    int Frequency() const { return m_Format.Frequency; }
    int Channels() const { return m_Format.Channels; }
    int64_t Frames() const { return m_Format.Frames; }
    std::unique_ptr<AudioReader> Open() const { return m_Open(); }

    static size_t BytesInUse(); // of all clips

private:
    std::string m_Name;
    Format m_Format;
    size_t m_Bytes;
    Opener m_Open;
};

} // namespace engine
