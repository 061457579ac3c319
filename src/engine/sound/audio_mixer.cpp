#include "engine/sound/audio_mixer.h"

#include "engine/objects/errors.h"
#include "engine/objects/log.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

namespace {

constexpr int FADE_IN = AudioVoice::RATE / 200, FADE_OUT = AudioVoice::RATE / 40;
constexpr int FRAME = AudioVoice::RATE / 60;
constexpr int BLOCK = 1024; // frames decoded at a time

std::mutex s_NewVoicesMutex;
std::vector<std::shared_ptr<AudioVoice>> s_NewVoices; // new voices, for the mixing thread to take
std::vector<std::shared_ptr<AudioVoice>> s_Voices;    // used by the mixing thread
SDL_AudioDeviceID s_Device = 0;

bool s_IsRecording = false;
std::vector<float> s_Recording;
double s_Remainder = 0; // the fraction of a sample left over from the last frame

// Resampling by cubic interpolation of four points: good enough for small changes of pitch.
float Cubic(float before, float a, float b, float after, float position) {
    const float c1 = 0.5f * (b - before), c2 = before - 2.5f * a + 2 * b - 0.5f * after;
    const float c3 = 0.5f * (after - before) + 1.5f * (a - b);
    return ((c3 * position + c2) * position + c1) * position + a;
}

// A soft limiter: samples below 0.6 stay as they are, louder ones approach 0.7 (-3 dB). So many sounds at once are neither
// distorted nor too loud.
float SoftLimit(float sample) {
    const float size = std::abs(sample);
    if (size <= 0.6f) return sample;
    return std::copysign(0.6f + 0.1f * std::tanh((size - 0.6f) * 10), sample);
}

} // namespace

AudioVoice::AudioVoice(std::unique_ptr<AudioReader> reader, const AudioClip& clip, int64_t frame,
                       double delay, std::shared_ptr<AudioFilter> filter)
    : m_Reader(std::move(reader))
    , m_Filter(std::move(filter))
    , m_Delay(std::llround(delay * RATE))
    , m_Undecoded(clip.Frames() - frame)
    , m_Length(clip.Frames())
    , m_Channels(clip.Channels())
    , m_Frequency(clip.Frequency())
    , m_IsFromStart(frame == 0) {
    if (frame > 0) m_Reader->Seek(frame);
    m_Input.assign(size_t(m_Channels), 0); // what was before the first sample
}

void AudioVoice::Ramp(float volume, int frames) {
    m_Target = volume;
    m_Ramping = frames;
    m_Step = (volume - m_Gain) / float(frames);
}

// Drops the samples that were played and decodes the next ones; false when the clip is over.
bool AudioVoice::Decode() {
    if (m_EndPosition > 0) return false;
    const auto used = std::min(ptrdiff_t(m_Position) - 1, ptrdiff_t(m_Input.size()) / m_Channels);
    m_Input.erase(m_Input.begin(), m_Input.begin() + used * m_Channels);
    m_Position -= double(used);
    if (m_Undecoded == 0) {
        if (m_Loops) {
            m_Reader->Seek(0);
            m_Undecoded = m_Length;
        } else { // three frames of silence, for the interpolation of the last samples
            m_EndPosition = double(m_Input.size()) / m_Channels;
            m_Input.resize(m_Input.size() + size_t(3 * m_Channels));
            return true;
        }
    }
    const size_t start = m_Input.size();
    const int64_t wanted = std::min<int64_t>(BLOCK, m_Undecoded);
    m_Input.resize(start + size_t(wanted * m_Channels));
    const int64_t read = std::clamp<int64_t>(m_Reader->Read(m_Input.data() + start, wanted), 0, wanted);
    m_Undecoded -= wanted; // a broken file is silent where it cannot be read
    std::fill(m_Input.begin() + ptrdiff_t(start) + read * m_Channels, m_Input.end(), 0.0f);
    return true;
}

bool AudioVoice::Mix(float* stereo, int frames) {
    if (m_Delay > 0) {
        if (m_IsEnding) return false;
        const int waiting = int(std::min<int64_t>(m_Delay, frames));
        m_Delay -= waiting;
        frames -= waiting;
        stereo += 2 * waiting;
        if (frames == 0) return true;
    }
    const float volume = m_IsEnding ? 0 : m_Volume.load();
    if (!m_HasBegun) {
        if (m_IsEnding) return false;
        m_HasBegun = true;
        if (m_IsFromStart)
            m_Gain = m_Target = volume;
        else
            Ramp(volume, FADE_IN);
    } else if (volume != m_Target) {
        Ramp(volume, m_IsEnding ? FADE_OUT : FRAME);
    }

    const double step = std::max(0.0f, m_Pitch.load()) * double(m_Frequency) / RATE;
    const int right = m_Channels > 1 ? 1 : 0;
    for (; frames > 0; --frames, stereo += 2) {
        while ((size_t(m_Position) + 3) * size_t(m_Channels) > m_Input.size())
            if (!Decode()) return false;
        if (m_EndPosition > 0 && m_Position >= m_EndPosition) return false;
        if (m_Ramping > 0)
            m_Gain = --m_Ramping > 0 ? m_Gain + m_Step : m_Target;
        else if (m_IsEnding)
            return false;

        const auto whole = size_t(m_Position);
        const float part = float(m_Position - double(whole));
        const float* at = m_Input.data() + (whole - 1) * size_t(m_Channels);
        const size_t next = size_t(m_Channels);
        const float left = Cubic(at[0], at[next], at[2 * next], at[3 * next], part);
        stereo[0] += m_Gain * left;
        stereo[1] +=
            m_Gain * (right ? Cubic(at[1], at[next + 1], at[2 * next + 1], at[3 * next + 1], part) : left);
        m_Position += step;
    }
    return true;
}

static void TakeNewVoices() {
    const std::scoped_lock lock(s_NewVoicesMutex);
    std::move(s_NewVoices.begin(), s_NewVoices.end(), std::back_inserter(s_Voices));
    s_NewVoices.clear();
}

void AudioOutput::Mix(float* stereo, int frames) {
    TakeNewVoices();
    std::fill_n(stereo, 2 * frames, 0.0f);
    const auto mixAll = [&](const AudioFilter* filter, float* target) {
        std::erase_if(s_Voices, [&](const auto& voice) {
            return voice->Filter().get() == filter && !voice->Mix(target, frames);
        });
    };
    mixAll(nullptr, stereo);

    // Voices that share a filter are mixed first and then filtered together.
    static std::vector<std::shared_ptr<AudioFilter>> filters;
    for (const auto& voice : s_Voices)
        if (voice->Filter() && std::find(filters.begin(), filters.end(), voice->Filter()) == filters.end())
            filters.push_back(voice->Filter());
    for (const auto& filter : filters) {
        static std::vector<float> part;
        part.assign(size_t(2 * frames), 0);
        mixAll(filter.get(), part.data());
        filter->Filter(part, 2);
        for (int i = 0; i < 2 * frames; ++i) stereo[i] += part[size_t(i)];
    }
    filters.clear();
    for (int i = 0; i < 2 * frames; ++i) stereo[i] = SoftLimit(stereo[i]);
}

void AudioOutput::Open() {
    if (s_Device) return;
    SDL_AudioSpec wanted{};
    wanted.freq = AudioVoice::RATE;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 512;
    wanted.callback = [](void*, Uint8* stream, int bytes) {
        Mix(reinterpret_cast<float*>(stream), bytes / int(2 * sizeof(float)));
    };
    // Checked first: opening a device where there is none makes the system's sound library print many errors.
    const bool hasSound = SDL_WasInit(SDL_INIT_AUDIO) || SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    const bool hasDevice = hasSound && SDL_GetNumAudioDevices(0) != 0;
    if (hasDevice) s_Device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (s_Device) return SDL_PauseAudioDevice(s_Device, 0);
    const std::string why = SDL_GetError();
    Log::Once(eLogLevel::WARNING, "No sound device, the game is silent" + (why.empty() ? why : ": " + why));
}

void AudioOutput::Close() {
    if (s_Device) SDL_CloseAudioDevice(std::exchange(s_Device, 0)); // waits for the mixing thread
    // Takes up to 0.1 s, with or without a device: too long for Open, which delays the game's start.
    if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
    DropVoices();
}

void AudioOutput::Pause(bool paused) {
    if (s_Device) SDL_PauseAudioDevice(s_Device, paused);
}

void AudioOutput::DropVoices() {
    if (s_Device) SDL_LockAudioDevice(s_Device);
    TakeNewVoices();
    for (const auto& voice : s_Voices) voice->Drop();
    s_Voices.clear();
    if (s_Device) SDL_UnlockAudioDevice(s_Device);
}

// With the address sanitiser, sounds are decoded even without a device, so that tests find faults in decoding.
#ifdef __SANITIZE_ADDRESS__
constexpr bool IS_ALWAYS_MIXED = true;
#else
constexpr bool IS_ALWAYS_MIXED = false;
#endif

bool AudioOutput::IsHeard() { return s_Device || s_IsRecording; }
bool AudioOutput::IsMixed() { return IsHeard() || IS_ALWAYS_MIXED; }

void AudioOutput::Add(std::shared_ptr<AudioVoice> voice) {
    const std::scoped_lock lock(s_NewVoicesMutex);
    s_NewVoices.push_back(std::move(voice));
}

void AudioOutput::BeginRecording() {
    if (s_Device) throw InvalidOperation("the sound device plays; a recording is made without one");
    DropVoices(); // sources that play get new voices, which are recorded
    s_IsRecording = true;
    s_Remainder = 0;
}

void AudioOutput::MixFrame(double seconds) {
    if (s_Device || !IsMixed()) return;
    s_Remainder += seconds * AudioVoice::RATE;
    const int frames = int(s_Remainder + 1e-3);
    s_Remainder -= frames;
    const size_t start = s_Recording.size();
    s_Recording.resize(start + size_t(2 * frames));
    Mix(s_Recording.data() + start, frames);
    if (!s_IsRecording) s_Recording.clear();
}

std::vector<float> AudioOutput::TakeRecording() { return std::exchange(s_Recording, {}); }

void AudioOutput::EndRecording() {
    s_IsRecording = false;
    s_Recording.clear();
    DropVoices();
}

} // namespace engine
