#pragma once
// A sound as samples: shared plain data, loaded once a path.
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class AudioClip {
public:
    // Ogg, wav, flac or mp3; null when missing or broken.
    static std::shared_ptr<AudioClip> LoadResource(const std::string& path);
    static std::shared_ptr<AudioClip> LoadFile(const std::string& file);

    const std::string& Name() const { return m_Name; }
    double Length() const { return m_Frequency > 0 ? double(m_Frames) / m_Frequency : 0; } // seconds
    int Frequency() const { return m_Frequency; }
    int Channels() const { return m_Channels; }
    int64_t Frames() const { return m_Frames; }
    const std::vector<int16_t>& Samples() const { return m_Samples; } // channels interleaved

private:
    std::string m_Name;
    int m_Frequency = 0, m_Channels = 0;
    int64_t m_Frames = 0;
    std::vector<int16_t> m_Samples;
};

} // namespace engine
