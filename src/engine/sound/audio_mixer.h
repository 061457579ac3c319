#pragma once
// The mixer. It mixes voices into stereo at 44.1 kHz, on the sound device's thread or into a recording.
//
// AudioSource decides what plays and for how long, by the engine's clock, with or without a sound device. A voice is the sound
// of one playing clip: it begins at the source's position and then runs by itself; the source only updates its volume, pitch
// and looping. Volumes change gradually, so that nothing clicks: within a frame, in 5 ms when a voice begins in the middle of a
// clip, and in 25 ms when it is stopped.
//
// The main thread controls the mixing thread through atomics and a list of new voices; neither waits for the other's work.
#include "engine/sound/audio.h"

#include <atomic>
#include <mutex>
#include <span>

namespace engine {

// An audio effect on what sources play. Runs on the mixing thread, block by block.
class AudioFilter {
public:
    virtual ~AudioFilter() = default;
    virtual void Filter(std::span<float> samples, int channels) = 0; // interleaved
};

class AudioVoice {
public:
    static constexpr int RATE = 44100;

    AudioVoice(std::unique_ptr<AudioReader> reader, const AudioClip& clip, int64_t frame, double delay,
               std::shared_ptr<AudioFilter> filter);

    // --- Main thread
    void Set(float volume, float pitch, bool loops) {
        m_Volume = volume;
        m_Pitch = pitch;
        m_Loops = loops;
    }
    // Whether the mixer has dropped this voice; its source may still be playing and then needs a new one.
    bool IsDropped() const { return m_IsDropped; }
    int64_t Undecoded() const { return m_Undecoded; } // frames of the clip still to decode in this loop
    void Drop() { m_IsDropped = true; }
    void End() { m_IsEnding = true; } // fades out; without this, the voice plays to its end

    // --- Mixing thread
    bool Mix(float* stereo, int frames); // adds to it; false when over
    const std::shared_ptr<AudioFilter>& Filter() const { return m_Filter; }

private:
    void Ramp(float volume, int frames);
    bool Decode();

    std::atomic<float> m_Volume = 0, m_Pitch = 1;
    std::atomic<bool> m_Loops = false, m_IsEnding = false, m_IsDropped = false;

    std::unique_ptr<AudioReader> m_Reader;
    std::shared_ptr<AudioFilter> m_Filter;
    int64_t m_Delay; // frames of output before it begins
    std::atomic<int64_t> m_Undecoded;
    const int64_t m_Length;
    const int m_Channels, m_Frequency;
    std::vector<float> m_Input; // decoded frames around m_Position
    double m_Position = 1;      // where in m_Input the next sample is taken
    double m_EndPosition = 0;   // where in m_Input the clip ends, once that is known
    float m_Gain = 0, m_Target = 0, m_Step = 0;
    int m_Ramping = 0;
    bool m_HasBegun = false, m_IsFromStart;
};

class AudioOutput {
public:
    // Opens the sound device. Without one, logs a warning once, and the game is silent.
    static void Open();
    static void Close();
    static void Pause(bool paused); // while the application is in the background

    // Records the mix from now on, without a sound device, frame by frame of the engine: stereo at 44.1 kHz.
    static void BeginRecording();
    static std::vector<float> TakeRecording(); // the samples since the last call; recording goes on
    static void EndRecording();

    static bool IsHeard(); // by a device or a recording
    static bool IsMixed(); // heard, or built with the address sanitiser
    static void Add(std::shared_ptr<AudioVoice> voice);
    static void MixFrame(double seconds); // mixes one frame of the engine, unless a device does
    static void DropVoices();

private:
    static void Mix(float* stereo, int frames);
};

} // namespace engine
