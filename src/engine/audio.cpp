/*
 * Decodes sound files with libsndfile into clips that hold all their samples in memory, as
 * interleaved 16-bit numbers. LoadResource finds the file for a resource path and goes through the
 * cache; LoadFile does the reading and returns null for a file it can't open.
 */
#include "engine/audio.h"

#include "engine/log.h"
#include "engine/resources.h"

#include <sndfile.h>

namespace engine {

std::shared_ptr<AudioClip> AudioClip::LoadFile(const std::string& file) {
    SF_INFO info{};
    SNDFILE* sound = sf_open(file.c_str(), SFM_READ, &info);
    if (!sound) {
        Log::Warning(file + ": " + sf_strerror(nullptr));
        return nullptr;
    }
    auto clip = std::make_shared<AudioClip>();
    clip->m_Name = file.substr(file.rfind('/') + 1);
    clip->m_Name.resize(clip->m_Name.rfind('.'));
    clip->m_Frequency = info.samplerate;
    clip->m_Channels = info.channels;
    clip->m_Samples.resize(size_t(info.frames) * size_t(info.channels));
    // The decoder may deliver fewer frames than the header promised, so the buffer is then cut to
    // what was read.
    clip->m_Frames = sf_readf_short(sound, clip->m_Samples.data(), info.frames);
    clip->m_Samples.resize(size_t(clip->m_Frames) * size_t(info.channels));
    sf_close(sound);
    return clip;
}

std::shared_ptr<AudioClip> AudioClip::LoadResource(const std::string& path) {
    return Resources::Cached<AudioClip>(path, [&]() -> std::shared_ptr<AudioClip> {
        const std::string file = Resources::FindResource(path, {".wav", ".ogg", ".flac", ".mp3"});
        return file.empty() ? nullptr : LoadFile(file);
    });
}

} // namespace engine
