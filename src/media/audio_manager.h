#pragma once
// Plays all sound of the game. Clips are found by name below "Audio/Music/", "Audio/SFX/" and "Audio/VO/";
// one that is missing plays nothing. Volumes are linear, 0 to 1; times are seconds of game time.
//
//     AudioManager::Instance().PlayMusic("Tobik_KT_MUS_InGameMusic_01");   cross-fades from what plays
//     AudioManager::Instance().PlaySFX("Tap");
//     AudioManager::Instance().PlayLoopingSFX("SHOWER", "Water", 1);       until its tag is stopped
//
// Channels: two for music, which cross-fade; one each for UI music, the voice, UI sounds, a narrator and films;
// a pool of ten for effects; and up to three for each looping effect. Play the game's voice lines through the
// VOController, which decides which one is played.
//
// Invariant: a fade owns the volume of its source until it ends or is stopped. Muting therefore never changes
// a source's volume, only its mute flag; the fade goes on silently, and the volume is right when the sound
// comes back.
#include "core/patterns/singleton.h"
#include "core/time/pause_manager.h"
#include "core/time/stoppable_coroutine.h"
#include "engine/objects/resources.h"
#include "engine/sound/audio.h"
#include "engine/sound/audio_source.h"
#include "media/sound_clip.h"

#include <map>
#include <optional>
#include <set>

namespace Plumo {

class AudioManager final : public SingletonComponent<AudioManager> {
public:
    using Clip = SoundClip;
    using VOSFXCompleteDelegate = engine::Callback<>;

    static constexpr const char* DEFAULT_MUSIC_PATH = "Audio/Music/";
    static constexpr const char* DEFAULT_SFX_PATH = "Audio/SFX/";
    static constexpr const char* DEFAULT_VO_PATH = "Audio/VO/";
    static constexpr size_t MAX_SFX_AUDIO_SOURCES = 10;

    static void Describe(engine::Type<AudioManager>& type);

    // --- Finding clips: localized ones in the folders of the game's language and its fallbacks, then in the
    // common folder, at last by the path as it stands.
    static std::vector<std::string> GetFallbackLocaleIdentifiers(); // "fr-CA", "fr"; none without a language
    // The resource of the first of these languages that has one; "{0}" in the path stands for the language.
    template <class T> static std::shared_ptr<T> LoadLocalizedResource(const std::string& pathFormat) {
        for (const std::string& locale : GetFallbackLocaleIdentifiers())
            if (auto found = engine::Resources::Load<T>(LocalizedPath(pathFormat, locale))) return found;
        return nullptr;
    }
    static Clip FindMusic(const std::string& path) { return Find(DEFAULT_MUSIC_PATH, path, false); }
    static Clip FindSFX(const std::string& path) { return Find(DEFAULT_SFX_PATH, path, false); }
    static Clip LoadSFXClip(const std::string& path, bool isLocalized) {
        return Find(DEFAULT_SFX_PATH, path, isLocalized);
    }
    static Clip FindVO(const std::string& path, bool isLocalized = true) {
        return Find(DEFAULT_VO_PATH, path, isLocalized);
    }
    static Clip FindLocalizedVO(const std::string& path) { return FindVO(path, true); }

    // --- Music. A track that plays already isn't started again, unless it is fading out.
    void PlayMusic(const std::string& path) { PlayMusic(FindMusic(path), true); }
    void PlayMusic(const std::string& path, float volume) { PlayMusic(FindMusic(path), true, volume); }
    void PlayMusic(const std::string& path, bool crossFade) { PlayMusic(FindMusic(path), crossFade); }
    void PlayMusic(const std::string& path, bool crossFade, float volume) {
        PlayMusic(FindMusic(path), crossFade, volume);
    }
    void PlayMusic(const Clip& clip) { PlayMusic(clip, true); }
    void PlayMusic(const Clip& clip, float volume) { PlayMusic(clip, true, volume); }
    void PlayMusic(const Clip& clip, bool crossFade) { PlayMusic(clip, crossFade, m_MusicVolume); }
    // With playOneShot it plays once even if music loops.
    void PlayMusic(const Clip& clip, bool crossFade, float volume, bool playOneShot = false,
                   int timeSamples = 0);
    void PlayMusic();  // resumes after a pause
    void PauseMusic(); // a track requested during the pause waits, too
    void StopMusic(bool fadeOut = true);
    void SetMusicAsLooping(bool loop); // it plays once otherwise
    bool IsPlayingMusic() const { return m_Music1->IsPlaying() || m_Music2->IsPlaying(); }
    engine::AudioSource& PlayingMusicAudioSource() const {
        return m_Music2->IsPlaying() ? *m_Music2 : *m_Music1;
    }
    const Clip& PlayingMusicClip() const { return PlayingMusicAudioSource().Clip(); }
    std::string PlayingMusicClipName() const;
    bool MusicPaused() const { return m_IsMusicPaused; }
    void SetMusicPaused(bool isPaused) { m_IsMusicPaused = isPaused; } // the flag only
    void PlayMusicAtTime(const std::string& path, float time);
    void PlayMusicInSync(const Clip& clip, bool crossFade); // starts at the position of the current track
    void FadeMusicVolume(float initialVolume, float fadeVolume); // the track begins again

    // --- UI music: loops on its own channel
    void PlayUIMusic(const std::string& path, bool fadeIn = true) { PlayUIMusic(FindMusic(path), fadeIn); }
    void PlayUIMusic(const Clip& clip, bool fadeIn = true);
    void PlayUIMusic(); // plays the channel's clip if it is silent
    void PauseUIMusic() { m_UIMusic->Pause(); }
    void StopUIMusic(bool fadeOut = true);
    void SetUIMusicVolume(float volume); // of the present clip

    // --- Background music: by name, and only when it isn't playing already. An adjustment is a factor of the
    // volume, above 0 and up to 1, as a number or a text; other values are ignored.
    void PlayBackgroundMusic(const std::string& musicName) {
        PlayBackgroundMusic(musicName, m_BackgroundMusicVolume, 0);
    }
    void PlayBackgroundMusic(const std::string& musicName, const std::string& adjustment);
    void PlayBackgroundMusic(const std::string& musicName, float volume, float adjustment);
    void ResetBackgroundMusic(const std::string& musicName);
    void PlayBackgroundMusicOnce(const std::string& musicName);
    // Plays the first track once, then loops the second.
    void PlayTwoBackgroundMusic(const std::string& once, const std::string& loop);
    void PlayTwoBackgroundMusic(const std::string& once, const std::string& loop,
                                const std::string& onceVolume, const std::string& loopVolume);
    void PlayTwoBackgroundMusicPercentAdjust(const std::string& once, const std::string& loop,
                                             const std::string& onceAdjustment,
                                             const std::string& loopAdjustment);

    // --- A jingle interrupts the music. Afterwards the track of the last CustomPlayMusic plays.
    void PlayJingle(const std::string& sfxName) { PlayJingle(FindSFX(sfxName), 1); }
    void PlayJingle(const Clip& clip) { PlayJingle(clip, m_SFXVolume); }
    void CustomPlayMusic(const std::string& musicPath, bool crossFade);
    void CustomStopMusic();

    // --- Ducking: lowers the music's volume for a while. Both volume changes lie within the interval.
    struct DuckMusicParams {
        float InitialVolume = 1;                  // to which it comes back
        float TransitionTime = 0, DuckedTime = 0; // seconds of each way, and between them
        float DuckedVolume = 0;
        float VolumeChangePerSecond = 1; // on each way
    };
    void DuckMusic(float duckedVolume, float duckingInterval, float volumeChangePerSecond);
    void DuckMusic(const DuckMusicParams& duckingParams);
    void CancelMusicDuckingCoroutine(); // restores the music's volume at once
    void PlaySFXWithMusicDucking(const Clip& clip, float duckedVolume, float volumeChangePerSecond);

    // --- Effects, from a pool of ten sources: an eleventh effect cuts the oldest off. At most one delayed
    // effect is pending.
    void PlaySFX(const std::string& path, bool isLocalized = false, float delay = 0, float volume = 1);
    void PlaySFX(const Clip& clip, float delay, float volume);
    void PlaySFX(const Clip& clip, float delay = 0) { PlaySFX(clip, delay, m_SFXVolume); }
    void PlaySFXatVolume(const Clip& clip, float volume) { PlaySFX(clip, 0, volume); }
    void PlayRandomSFX(const std::vector<Clip>& clips);
    void PlayRandomSFX(const std::vector<std::string>& paths, bool isLocalized, float delay);
    void PlaySFX() { ResumeSFX(); }
    bool IsSFXPlaying(const Clip& clip) const;
    bool IsSFXPlaying(std::string_view name) const;
    void StopSFX();
    void StopSFX(const Clip& clip);
    void PauseSFX(); // no effect begins until they are resumed
    void ResumeSFX();
    engine::AudioSource* GetCurrentSFXAudioSource() const; // that of the last effect

    void PlayUISFX(const std::string& path) { PlayUISFX(FindSFX(path), true); }
    void PlayUISFX(const Clip& clip, bool playOneShot);
    bool IsUISFXPlaying() const { return m_UISFX->IsPlaying(); }
    void StopUISFX() { StopAndClear(*m_UISFX); }
    void PauseUISFX();
    void ResumeUISFX();

    // --- Looping effects, played until their tag is stopped: a start clip, a loop, and an end clip. With
    // fadeIn only the loop is played.
    void PlayLoopingSFX(const std::string& tag, const std::string& path, float volume = 1,
                        bool fadeIn = true) {
        PlayLoopingSFX(tag, FindSFX(path), volume, fadeIn);
    }
    void PlayLoopingSFX(const std::string& tag, const Clip& loop, float volume, bool fadeIn) {
        PlayLoopingSFX(tag, nullptr, loop, nullptr, volume, fadeIn);
    }
    void PlayLoopingSFX(const std::string& tag, const std::string& begin, const std::string& loop,
                        const std::string& end, float volume, bool fadeIn) {
        PlayLoopingSFX(tag, FindSFX(begin), FindSFX(loop), FindSFX(end), volume, fadeIn);
    }
    void PlayLoopingSFX(const std::string& tag, const Clip& begin, const Clip& loop, const Clip& end,
                        float volume, bool fadeIn);
    void StopLoopingSFX(const std::string& tag, bool fadeOut); // fades out, or plays the end clip
    void RemoveLoopingSFX(const std::string& tag);             // at once
    void RemoveAllLoopingSFX();
    void StopAllLoopingSFX() { RemoveAllLoopingSFX(); }
    // True from its start until it is removed, also while it is paused or muted.
    bool IsLoopingSFXPlaying(const std::string& tag) const { return m_LoopingSFXs.contains(tag); }
    void PauseLoopingSFX(const std::string& tag);
    void ResumeLoopingSFX(const std::string& tag);
    void PauseAllLoopingSFX();
    void ResumeAllLoopingSFX();
    void PlayAllLoopingSFX() { ResumeAllLoopingSFX(); }

    // --- Fades, also for music. The caller starts the routine.
    struct AudioFadeParams {
        std::string Tag; // of a looping effect; empty for music
        engine::Ref<engine::AudioSource> Source;
        float InitialVolume = 0, EndVolume = 0;
        bool StopOnEnd = false; // a fade-in plays its clip as a one-shot
        float Seconds = 0;      // of a fade-out; 0: the fade time
    };
    engine::Routine SFXFadeIn(AudioFadeParams params);
    engine::Routine SFXFadeOut(AudioFadeParams params);

    // --- The voice
    void PlayVOSFX(const std::string& path);
    void PlayVOSFX(const Clip& clip, float volumeAdjustment = 1);
    // Calls back after the clip's length, even if it was stopped before; at once when there is no clip.
    // Returns false when nothing is played.
    bool PlayVOSFX(const Clip& clip, VOSFXCompleteDelegate completed);
    // The same in the user's language; doesn't call back while the voice is paused or the user has it
    // switched off.
    bool PlayVOSFXWithCallback(const std::string& path, VOSFXCompleteDelegate completed);
    void StopVOSFX();
    void PauseVOSFX();
    void ResumeVOSFX();
    bool IsVOSFXPlaying() const { return m_VOSFX->IsPlaying(); }
    bool IsVOSFXPaused() const { return m_IsPausedVOSFX; }
    bool IsVOEnabled() const { return m_IsVOEnabled; }
    void EnableVO(bool enable);
    bool UseLocalizedVO() const { return m_UseLocalizedVO; }
    void SetUseLocalizedVO(bool use) { m_UseLocalizedVO = use; }

    // --- Films and the narrator
    engine::AudioSource& VideoAudioSource() const { return *m_Video; }
    engine::AudioSource& NarratorAudioSource() const { return *m_Narrator; }
    void PlayVideoSource(const Clip& clip, bool looping);
    void StopVideoSource() { m_Video->Stop(); }
    void PauseVideoSource() { m_Video->Pause(); }
    void ResumeVideoSource() { m_Video->UnPause(); }

    // --- Volumes. Sounds that play already keep theirs unless noted; values outside 0 to 1 are ignored.
    float MusicVolume() const { return m_MusicVolume; }
    float SFXVolume() const { return m_SFXVolume; }
    float VOSFXVolume() const { return m_VOSFXVolume; }
    void SetDefaultMusicVolume(float volume); // of tracks to come, and of films
    void SetSFXVolume(float volume);
    void SetVOSFXVolume(float volume); // clamped
    void SetMusicVolume(float volume); // of the track that plays, now
    void ResetVolume();                // sets everything that plays to these volumes
    float FadeTime() const { return m_FadeTime; }
    void SetFadeTime(float seconds) {
        if (seconds > 0) m_FadeTime = seconds;
    }
    void ResetFadeTime() { m_FadeTime = DEFAULT_FADE_TIME; }

    // --- Everything
    bool IsMusicMuted() const { return m_IsMusicMuted; }
    bool IsSFXMuted() const { return m_IsSFXMuted; }
    void MuteMusic(bool mute);
    void MuteWithMusic(engine::AudioSource& source); // for a song that other code plays on its own source
    void MuteSFX(bool mute); // also mutes the current voice line; EnableVO switches the others
    // Raised with the new mute state. A handler that is added twice is called once.
    struct StatusEvent : engine::Event<bool> {
        template <class Owner, class Method> void Add(Owner* owner, Method method) { Replace(owner, method); }
    } OnMusicStatusChanged, OnSFXStatusChanged;
    void PauseAllSFX(bool isPaused);
    void PauseAll();
    void ResumeAll();
    void StopAllAudio();                 // except the voice and UI sounds
    bool ShouldHandleFocusChange = true; // pauses all sound while the application has no focus

    void OnFocus(bool isFocused) override;
    void OnQuit() override { Clear(); }

protected:
    void Initialize() override;
    void Clear() override;

private:
    static constexpr float DEFAULT_FADE_TIME = 1;
    static constexpr float INTERRUPTED_VOICE_FADE_TIME = 0.15f;

    struct FadeSlot {
        engine::Ref<engine::AudioSource> Source;
        engine::Ref<engine::RunningRoutine> Running;
        bool IsFading(const engine::AudioSource& source) const {
            return Source == &source && Running && Running->IsWaiting();
        }
        void Stop() {
            if (Running) Running->Stop();
        }
    };
    struct LoopingSFX {
        engine::Ref<engine::AudioSource> Begin, Loop, End; // Begin and End may be null
        float Volume = 1;
        std::vector<engine::AudioSource*> Sources() const;
        void Play();
        void Stop();
        void Resume();
    };

    static Clip Find(const std::string& folder, const std::string& path, bool isLocalized);
    static std::string LocalizedPath(std::string pathFormat, const std::string& locale);

    static engine::AudioSource& AddSource(engine::SceneObject& object, float volume, bool loops = false);
    static void StopAndClear(engine::AudioSource& source); // stops it and takes its clip away
    void StartFade(FadeSlot& slot, AudioFadeParams params, bool isFadeIn);
    float CurrentMusicVolume() const { return m_CustomMusicVolume.value_or(m_MusicVolume); }

    bool HasMusic(std::string_view name) const;
    void PlayThenLoop(const std::string& once, const std::string& loop, float onceVolume, float loopVolume);
    engine::Routine StartLoopAfter(float seconds, std::string loop, float volume);
    void PlayJingle(const Clip& clip, float volume);
    engine::Routine WaitForJingle();
    engine::Routine Duck(DuckMusicParams params);

    engine::Routine PlayDelayed(Clip clip, float delay, float volume);
    void PlayNow(const Clip& clip, float volume);
    engine::AudioSource& NextSource();
    void StartLoopingSFXCoroutine(const std::string& tag, engine::Routine routine);
    void StopLoopingSFXCoroutine(const std::string& tag);
    engine::Routine RemoveWhenSilent(std::string tag);
    void OnVOSFXOver();
    void FadeOutInterruptedVoice();

    engine::Ref<engine::AudioSource> m_Music1, m_Music2, m_UIMusic, m_VOSFX, m_UISFX, m_Narrator, m_Video;
    engine::Ref<engine::AudioSource> m_InterruptedVoice; // an interrupted line while it fades out
    FadeSlot m_MusicFadeIn, m_MusicFadeOut, m_UIMusicFadeIn, m_UIMusicFadeOut, m_VOSFXFadeOut;
    engine::Ref<engine::RunningRoutine> m_LoopStart, m_Ducking;
    DuckMusicParams m_DuckingParams;                             // of the last ducking
    std::shared_ptr<StoppableCoroutine> m_DelayedMusicCoroutine; // waits for the jingle
    std::string m_CurrentMusicName, m_CurrentJingle;
    std::vector<engine::Ref<engine::AudioSource>> m_SFXSources, m_MutedWithMusic;
    int m_CurrentSFXSource = -1;
    engine::Ref<engine::RunningRoutine> m_DelayedSFX;
    std::map<std::string, LoopingSFX> m_LoopingSFXs;                                   // by tag
    std::map<std::string, std::shared_ptr<StoppableCoroutine>> m_LoopingSFXCoroutines; // at most one a tag
    std::set<std::string> m_FadingSFXs; // tags that are fading out
    VOSFXCompleteDelegate m_SFXCompletedDelegate;
    int m_VOSFXOverInvokeNB = 0; // calls of OnVOSFXOver that are still due

    float m_FadeTime = DEFAULT_FADE_TIME;
    float m_MusicVolume = 1, m_UIMusicVolume = 1, m_SFXVolume = 1, m_VOSFXVolume = 1, m_VideoAudioVolume = 1;
    float m_BackgroundMusicVolume = 1;
    std::optional<float> m_CustomMusicVolume; // of the last track, when it has one of its own
    bool m_IsMusicPaused = false, m_IsPausedLoopingSFX = false, m_IsPausedSFX = false,
         m_IsPausedUISFX = false;
    bool m_IsPausedVOSFX = false, m_IsMusicMuted = false, m_IsSFXMuted = false, m_IsVOEnabled = true;
    bool m_UseLocalizedVO = true;
    bool m_IsHandlingApplicationPause = false; // silent because the focus was lost
};

// Pauses effects and voice while the game is paused; music goes on.
class AudioManagerPauseHandler final : public PausableBehaviour {
public:
    void OnCreate() override { m_AudioManager = FindComponent<AudioManager>(); }

protected:
    void OnPaused() override;
    void OnResumed() override;

private:
    engine::Ref<AudioManager> m_AudioManager;
};

} // namespace Plumo
