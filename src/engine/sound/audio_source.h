#pragma once
// Plays a clip, and any number of one-shot sounds over it.
//
// The position follows the engine's clock, with or without a sound device, muted or not. In the frame in which a clip ends, its
// source still plays, and Time() is the clip's length; from the next frame on it is stopped at 0.
//
// A source that is disabled stops. Without a clip, Play does nothing.
#include "engine/objects/component.h"
#include "engine/sound/audio.h"

#include <vector>

namespace engine {

class AudioFilter;
class AudioVoice;

class AudioSource final : public Component {
public:
    static void Describe(Type<AudioSource>& type);
    AudioSource();
    ~AudioSource() override;

    const std::shared_ptr<AudioClip>& Clip() const { return m_Clip; }
    void SetClip(std::shared_ptr<AudioClip> clip); // a different clip stops the source, at 0

    // From the current position: 0, a time that was set, or where it was paused. A source that plays begins again at 0.
    void Play();
    void PlayDelayed(float seconds); // counts as playing from now on
    // Plays the clip once, together with what plays already, at this source's volume times the given one.
    void PlayOneShot(std::shared_ptr<AudioClip> clip, float volume = 1);
    void Pause();
    void UnPause(); // goes on with what was paused; begins a clip that was given and never played
    void Stop();    // everything, at 0
    bool IsPlaying() const;

    float Time() const; // of the clip, in seconds
    void SetTime(float seconds);
    int TimeSamples() const; // of one channel
    void SetTimeSamples(int samples);
    // How many seconds the sound device is behind a time of the clip, to about 0.05 s; 0 when it plays nothing of it.
    double LagBehind(double seconds) const;

    float Volume() const { return m_Volume; } // linear, 0..1
    void SetVolume(float volume);
    float Pitch() const { return m_Pitch; } // speed; 1 is the clip's own
    void SetPitch(float pitch);
    bool IsLooping() const { return m_Loops; }
    void SetLooping(bool loops) { m_Loops = loops; }
    bool IsMuted() const { return m_IsMuted; }
    void SetMuted(bool muted) { m_IsMuted = muted; }

    // Whether any source plays a clip of that name.
    static bool IsAnyPlaying(std::string_view clip);

    // For everything that this source begins to play from now on.
    void SetFilter(std::shared_ptr<AudioFilter> filter) { m_Filter = std::move(filter); }

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class PlayingSources;
    enum class eState { STOPPED, PLAYING, PAUSED };

    // One clip that plays: the source's own, or a one-shot.
    struct Playback {
        std::shared_ptr<AudioClip> Clip;
        float Volume = 1;
        eState State = eState::STOPPED;
        double Frame = 0;   // where in the clip
        double Delay = 0;   // seconds until it begins
        uint64_t Since = 0; // the engine's frame in which it began or resumed; no time counts in it
        bool HasEnded = false;
        std::shared_ptr<AudioVoice> Voice; // while the mixer plays it

        void Begin();
        void Advance(double seconds, float pitch, bool loops);
        void Pause();
        void Stop();
        void FadeOutVoice(); // fades the voice out; the playback may go on with a new one
    };
    void Step(double seconds);
    void UpdateVoice(Playback& playback, bool loops);
    void Begin(double delay);
    void MoveTo(double frame);
    void AddToPlaying();

    std::shared_ptr<AudioClip> m_Clip;
    std::shared_ptr<AudioFilter> m_Filter;
    float m_Volume = 1, m_Pitch = 1;
    bool m_Loops = false, m_IsMuted = false, m_PlaysOnEnable = false;
    bool m_IsNew = true;     // its clip was never played
    bool m_IsListed = false; // is in the list of playing sources
    Playback m_Own;
    std::vector<Playback> m_OneShots;
};

} // namespace engine
