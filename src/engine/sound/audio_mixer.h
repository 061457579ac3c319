#pragma once
// What is heard: voices, mixed into stereo at 44.1 kHz, by the sound device's own thread or into a recording.
//
// Nothing here decides what plays or for how long: sources do, on the engine's clock, whether anybody listens or not.
// A voice is the audible side of something that plays. It begins where the source stands, runs on by itself, and is
// told volume, pitch and loop as they change. Voices never click: a volume moves to the next one in the course of a
// frame, and what begins in the middle of a clip takes 5 ms for it, what is stopped 25.
//
// The main thread talks to the mixing one through atomics and a list of newcomers; neither waits for the
// other's work.
#include "engine/sound/audio.h"

#include <atomic>
#include <mutex>
#include <span>

namespace engine {

// Changes what a source plays, on the mixing thread, block by block.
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
    void Set(float volume, float pitch, bool loops) { m_Volume = volume, m_Pitch = pitch, m_Loops = loops; }
    // Nobody hears it any more, though what it is the sound of may play on.
    bool IsDropped() const { return m_IsDropped; }
    void Drop() { m_IsDropped = true; }
    void End() { m_IsEnding = true; } // softly; one that is left alone plays to its end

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
    int64_t m_Left;  // frames of the clip not yet decoded in this round
    const int64_t m_Length;
    const int m_Channels, m_Frequency;
    std::vector<float> m_Input; // decoded frames around m_Place
    double m_Place = 1;         // where in m_Input the next sample is taken
    double m_Last = 0;          // where in m_Input the clip ends, once that is known
    float m_Gain = 0, m_Target = 0, m_Step = 0;
    int m_Ramping = 0;
    bool m_HasBegun = false, m_IsFromStart;
};

class AudioOutput {
public:
    // Opens the sound device. Without one says so once; everything goes on silent.
    static void Open();
    static void Close();
    static void Pause(bool paused); // while the application is in the background

    // Keeps what would be heard from now on, frame by frame of the engine, without a device: stereo at 44.1 kHz.
    static void BeginRecording();
    static std::vector<float> TakeRecording(); // what there is so far; goes on
    static void EndRecording();

    static bool IsHeard(); // by a device or a recording
    static bool IsMixed(); // heard, or examined by a sanitiser
    static void Add(std::shared_ptr<AudioVoice> voice);
    static void Record(double seconds); // this frame's share
    static void Silence();              // drops all voices

private:
    static void Mix(float* stereo, int frames);
};

} // namespace engine
