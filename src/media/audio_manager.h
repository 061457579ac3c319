#pragma once
// The one door through which everything is heard. Clips are found by name ("Audio/Music/", "Audio/SFX/", "Audio/VO/");
// one that is missing plays nothing. Volumes are linear, 0 to 1; times are seconds of game time.
//
//     AudioManager::Instance().PlayMusic("Tobik_KT_MUS_InGameMusic_01");   cross-fades from what plays
//     AudioManager::Instance().PlaySFX("Tap");
//     AudioManager::Instance().PlayLoopingSFX("SHOWER", "Water", 1);       until its tag is stopped
//
// Channels: two for music, which fade into each other; the interface's music; one voice; one for the interface's sounds; a
// pool of ten for effects; and three for each looping effect. Spoken lines go through the VOController.
#include "core/pause_manager.h"
#include "core/singleton.h"
#include "core/stoppable_coroutine.h"
#include "engine/audio.h"
#include "engine/audio_source.h"
#include "presentation/services.h"

#include <map>
#include <optional>
#include <set>

namespace Plumo {

class AudioManager final : public SingletonComponent<AudioManager>, public ISoundEffects, public IVoiceOver {
public:
    using Clip = std::shared_ptr<engine::AudioClip>;
    using VOSFXCompleteDelegate = engine::Callback<>;
    static constexpr int MAX_SFX_AUDIO_SOURCE = 10;

    static void Describe(engine::Type<AudioManager>& type);

    // --- Finding clips. Localized ones are looked for along the languages that the game speaks now, then in the common
    // folder.
    static Clip FindMusic(const std::string& path);
    static Clip FindSFX(const std::string& path, bool isLocalized = false);
    static Clip FindVO(const std::string& path, bool isLocalized = true);

    // --- Music. The track that plays goes on; one that is fading out comes back.
    void PlayMusic(const std::string& path, bool crossFade = true, std::optional<float> volume = {});
    void PlayMusic(const Clip& clip, bool crossFade = true, std::optional<float> volume = {}, bool playOneShot = false,
                   int timeSamples = 0);
    void PlayMusic(); // goes on after a pause
    void PauseMusic();
    void StopMusic(bool fadeOut = true);
    void SetMusicAsLooping(bool loop);
    bool IsPlayingMusic() const { return m_Music1->IsPlaying() || m_Music2->IsPlaying(); }
    std::string PlayingMusicClipName() const;
    bool MusicPaused() const { return m_IsMusicPaused; }
    void SetMusicPaused(bool isPaused) { m_IsMusicPaused = isPaused; } // the flag only
    float MusicVolume() const { return m_MusicVolume; }
    void SetMusicVolume(float volume); // of what plays, now
    float FadeTime() const { return m_FadeTime; }
    void SetFadeTime(float seconds) {
        if (seconds > 0) m_FadeTime = seconds;
    }

    // --- Effects
    void PlaySFX(const std::string& path, bool isLocalized = false, float delay = 0, float volume = 1);
    void PlaySFX(const Clip& clip, float delay, float volume);
    void PlaySFX(const Clip& clip, float delay = 0) override { PlaySFX(clip, delay, m_SFXVolume); }
    void PlayRandomSFX(const std::vector<Clip>& clips);
    bool IsSFXPlaying(const Clip& clip) const override;
    bool IsSFXPlaying(std::string_view name) const;
    void StopSFX();
    void StopSFX(const Clip& clip);
    void PauseSFX();
    void ResumeSFX();

    void PlayUISFX(const Clip& clip, bool playOneShot) override;
    void PlayUISFX(const std::string& path) { PlayUISFX(FindSFX(path), true); }
    void StopUISFX();

    // --- Effects that go on until their tag is stopped: a beginning, what goes round, an end
    void PlayLoopingSFX(const std::string& tag, const std::string& path, float volume = 1, bool fadeIn = true);
    void PlayLoopingSFX(const std::string& tag, const Clip& loop, float volume, bool fadeIn) override;
    void PlayLoopingSFX(const std::string& tag, const Clip& begin, const Clip& loop, const Clip& end, float volume,
                        bool fadeIn);
    void StopLoopingSFX(const std::string& tag, bool fadeOut) override;
    void RemoveLoopingSFX(const std::string& tag);
    void StopAllLoopingSFX();
    bool IsLoopingSFXPlaying(const std::string& tag) const override { return m_LoopingSFXs.contains(tag); }
    void PauseAllLoopingSFX();
    void ResumeAllLoopingSFX();

    // --- The voice, for the VOController
    bool PlayVOSFXWithCallback(const std::string& path, VOSFXCompleteDelegate completed); // false: nothing is said
    void StopVOSFX();
    void PauseVOSFX();
    void ResumeVOSFX();
    bool IsVOSFXPlaying() const { return m_VOSFX->IsPlaying(); }
    bool IsVOSFXPaused() const { return m_IsPausedVOSFX; }
    bool IsVOEnabled() const { return m_IsVOEnabled; }
    void EnableVO(bool enable);
    void SetUseLocalizedVO(bool use) { m_UseLocalizedVO = use; }
    bool PlayVO(std::string_view path, bool forced) override; // through the VOController

    // --- Everything
    bool IsMusicMuted() const { return m_IsMusicMuted; }
    bool IsSFXMuted() const { return m_IsSFXMuted; }
    void MuteMusic(bool mute);
    void MuteSFX(bool mute);
    engine::Event<bool> OnMusicStatusChanged, OnSFXStatusChanged; // told the new muted state
    void PauseAll();
    void ResumeAll();
    void StopAllAudio();
    bool ShouldHandleFocusChange = true; // silent while the application has not the focus

    void OnFocus(bool isFocused) override;

protected:
    void Initialize() override;
    void Clear() override;

private:
    struct AudioFadeParams {
        std::string Tag; // of a looping effect; empty for music
        engine::Ref<engine::AudioSource> Source;
        float InitialVolume = 0, EndVolume = 0;
        bool StopOnEnd = false; // a fade-in with it begins as a one-shot
    };
    struct FadeSlot {
        AudioFadeParams Params;
        engine::Ref<engine::RunningRoutine> Running;
    };
    struct LoopingSFX {
        engine::Ref<engine::AudioSource> Begin, Loop, End;
        float Volume = 1;
        std::vector<engine::AudioSource*> Sources() const;
        void Play();
        void Stop();
    };

    engine::AudioSource& AddSource(engine::SceneObject& object, float volume, bool loops = false);
    engine::Routine FadeIn(AudioFadeParams params);
    engine::Routine FadeOut(AudioFadeParams params);
    void SetFadedVolume(const AudioFadeParams& params, float volume);
    void StartFade(FadeSlot& slot, AudioFadeParams params, bool isFadeIn);
    static void StopFade(FadeSlot& slot);
    float CurrentMusicVolume() const { return m_CustomMusicVolume.value_or(m_MusicVolume); }

    engine::Routine PlayLater(Clip clip, float delay, float volume);
    void PlayNow(const Clip& clip, float volume);
    engine::AudioSource& ChooseSource();
    void StartLoopingRoutine(const std::string& tag, engine::Routine routine);
    void StopLoopingRoutine(const std::string& tag);
    engine::Routine RemoveWhenSilent(std::string tag);
    void OnVOSFXOver();

    engine::Ref<engine::AudioSource> m_Music1, m_Music2, m_UIMusic, m_VOSFX, m_UISFX;
    std::vector<engine::Ref<engine::AudioSource>> m_SFXSources;
    int m_CurrentSFXSource = -1;
    std::map<std::string, LoopingSFX> m_LoopingSFXs;
    std::map<std::string, std::shared_ptr<StoppableCoroutine>> m_LoopingRoutines; // one a tag
    std::set<std::string> m_FadingSFXs;
    engine::Ref<engine::RunningRoutine> m_DelayedSFX;
    FadeSlot m_MusicFadeIn, m_MusicFadeOut;

    float m_FadeTime = 1, m_MusicVolume = 1, m_SFXVolume = 1, m_VOSFXVolume = 1;
    std::optional<float> m_CustomMusicVolume; // of a track that has one of its own
    bool m_IsMusicPaused = false, m_IsPausedLoopingSFX = false, m_IsPausedSFX = false, m_IsPausedVOSFX = false;
    bool m_IsMusicMuted = false, m_IsSFXMuted = false, m_IsVOEnabled = true, m_UseLocalizedVO = true;
    bool m_IsHandlingApplicationPause = false;
    VOSFXCompleteDelegate m_SFXCompletedDelegate;
    int m_PendingVOEnds = 0;
};

// Holds effects and voice while the game is paused; music goes on.
class AudioManagerPauseHandler final : public PausableBehaviour {
protected:
    void OnPaused() override;
    void OnResumed() override;
};

} // namespace Plumo
