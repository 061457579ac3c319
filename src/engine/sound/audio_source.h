#pragma once
// Plays a clip, and any number of short sounds over it.
//
// Time goes by the engine's clock, the same with and without a sound device, muted or not. In the frame in which a
// clip runs out, its source still plays and its time is the clip's length; from the next frame on it is stopped at 0.
//
// A source that is switched off stops. Without a clip, Play does nothing.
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
    void SetClip(std::shared_ptr<AudioClip> clip); // another one than before: stops at 0

    // From where it stands: 0, a time that was set, or where it was paused. One that plays begins again.
    void Play();
    void PlayDelayed(float seconds); // counts as playing from now on
    // Over whatever plays, to its own end, at this source's volume times the given one.
    void PlayOneShot(std::shared_ptr<AudioClip> clip, float volume = 1);
    void Pause();
    void UnPause(); // goes on with what was paused; begins a clip that was given and never played
    void Stop();    // everything, at 0
    bool IsPlaying() const;

    float Time() const; // of the clip, in seconds
    void SetTime(float seconds);
    int TimeSamples() const; // of one channel
    void SetTimeSamples(int samples);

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

    // Everything that this source plays from now on passes through it.
    void SetFilter(std::shared_ptr<AudioFilter> filter) { m_Filter = std::move(filter); }

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class AudioPhase;
    enum class eState { STOPPED, PLAYING, PAUSED };

    // One run of a clip: the source's own, or a sound over it.
    struct Run {
        std::shared_ptr<AudioClip> Clip;
        float Volume = 1;
        eState State = eState::STOPPED;
        double Frame = 0;   // where in the clip
        double Delay = 0;   // seconds until it begins
        uint64_t Since = 0; // the engine's frame in which it began or went on: no time has passed in that one
        bool HasRunOut = false;
        std::shared_ptr<AudioVoice> Voice; // while somebody listens

        void Begin();
        void Advance(double seconds, float pitch, bool loops);
        void Pause();
        void Stop();
        void Hush(); // the voice ends; the run may go on with another
    };
    void Step(double seconds);
    void Sound(Run& run, bool loops);
    void Begin(double delay);
    void MoveTo(double frame);
    void Attend();

    std::shared_ptr<AudioClip> m_Clip;
    std::shared_ptr<AudioFilter> m_Filter;
    float m_Volume = 1, m_Pitch = 1;
    bool m_Loops = false, m_IsMuted = false, m_PlaysOnEnable = false;
    bool m_IsNew = true;       // its clip was never played
    bool m_IsAttended = false; // is in the list of those that play
    Run m_Own;
    std::vector<Run> m_OneShots;
};

} // namespace engine
