// More music of the AudioManager: UI music, background music by name, jingles, ducking.
#include "core/texts/text.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "media/audio_manager.h"

#include <algorithm>

namespace Plumo {

using namespace engine;

void AudioManager::PlayMusicAtTime(const std::string& path, float time) {
    // Converts seconds into a sample position: 2.5 seconds at 44100 Hz give sample 110250.
    if (const Clip clip = FindMusic(path))
        PlayMusic(clip, false, 1, false, int(float(clip->Frequency()) * time));
}

void AudioManager::PlayMusicInSync(const Clip& clip, bool crossFade) {
    // The position is read before PlayMusic, which may change what the two channels are playing.
    // If neither plays, the new clip starts at 0.
    const float time = m_Music1->IsPlaying()   ? m_Music1->Time()
                       : m_Music2->IsPlaying() ? m_Music2->Time()
                                               : 0;
    PlayMusic(clip, crossFade);
    // A clip shorter than the position keeps its own time: at 90 seconds, a clip of 60 seconds
    // isn't moved.
    for (const auto& source : {m_Music1, m_Music2})
        if (source->Clip() && source->Clip()->Length() >= time) source->SetTime(time);
}

void AudioManager::FadeMusicVolume(float initialVolume, float fadeVolume) {
    if (!m_IsMusicMuted)
        StartFade(m_MusicFadeIn, {"", &PlayingMusicAudioSource(), initialVolume, fadeVolume, false}, true);
}

// --- UI music

void AudioManager::PlayUIMusic() {
    if (m_UIMusic->Clip() && !m_UIMusic->IsPlaying()) m_UIMusic->Play();
}

void AudioManager::PlayUIMusic(const Clip& clip, bool fadeIn) {
    if (!clip) return;
    const bool isSameClip = m_UIMusic->Clip() && m_UIMusic->Clip()->Name() == clip->Name();
    // The same track simply goes on, unless it is fading out; then it is started anew below.
    if (isSameClip && !m_UIMusicFadeOut.IsFading(*m_UIMusic)) return PlayUIMusic();
    m_UIMusicFadeIn.Stop();
    m_UIMusicFadeOut.Stop(); // its end would remove the new clip
    m_UIMusic->SetClip(clip);
    if (fadeIn && !m_IsMusicMuted)
        return StartFade(m_UIMusicFadeIn, {"", m_UIMusic, 0, m_UIMusicVolume, false}, true);
    m_UIMusic->SetVolume(m_UIMusicVolume);
    m_UIMusic->Play();
}

void AudioManager::StopUIMusic(bool fadeOut) {
    m_UIMusicFadeIn.Stop();
    // Fades from the present volume, which may be below the full one if a fade-in was just
    // interrupted, so there is no jump.
    if (fadeOut) return StartFade(m_UIMusicFadeOut, {"", m_UIMusic, m_UIMusic->Volume(), 0, true}, false);
    m_UIMusicFadeOut.Stop();
    StopAndClear(*m_UIMusic);
}

void AudioManager::SetUIMusicVolume(float volume) {
    // The value goes to the source only. Starting another clip with PlayUIMusic uses
    // m_UIMusicVolume again.
    if (!m_IsMusicMuted) m_UIMusic->SetVolume(volume);
}

// --- Background music

static float Adjusted(float volume, float adjustment) {
    // Only factors above 0 and up to 1 apply: 0.5 turns a volume of 0.8 into 0.4, while 0 or 1.5
    // leaves it at 0.8.
    return adjustment > 0 && adjustment <= 1 ? volume * adjustment : volume;
}

bool AudioManager::HasMusic(std::string_view name) const {
    return std::ranges::any_of(std::array{m_Music1, m_Music2}, [&](const auto& source) {
        // Holding the clip is enough, whether or not the channel is playing it.
        return source->Clip() && source->Clip()->Name() == name;
    });
}

void AudioManager::PlayBackgroundMusic(const std::string& musicName, float volume, float adjustment) {
    // If a channel already holds the track, nothing changes, not even its volume.
    if (!HasMusic(musicName)) PlayMusic(musicName, true, Adjusted(volume, adjustment));
}

void AudioManager::PlayBackgroundMusic(const std::string& musicName, const std::string& adjustment) {
    PlayBackgroundMusic(musicName, m_BackgroundMusicVolume, float(ParseDouble(adjustment)));
}

// Starts the track again when the other channel holds another one, too, such as one that is fading out.
void AudioManager::ResetBackgroundMusic(const std::string& musicName) {
    const auto isOther = [&](const auto& source) {
        return source->Clip() && source->Clip()->Name() != musicName;
    };
    if (isOther(m_Music1) || isOther(m_Music2) || !HasMusic(musicName))
        PlayMusic(musicName, true, m_BackgroundMusicVolume);
}

void AudioManager::PlayBackgroundMusicOnce(const std::string& musicName) {
    // The empty loop name means that nothing is scheduled to follow, so the loop volume of 0 is
    // never used.
    PlayThenLoop(musicName, {}, m_BackgroundMusicVolume, 0);
}

void AudioManager::PlayTwoBackgroundMusic(const std::string& once, const std::string& loop) {
    PlayThenLoop(once, loop, m_BackgroundMusicVolume, m_BackgroundMusicVolume);
}

void AudioManager::PlayTwoBackgroundMusic(const std::string& once, const std::string& loop,
                                          const std::string& onceVolume, const std::string& loopVolume) {
    PlayThenLoop(once, loop, float(ParseDouble(onceVolume)), float(ParseDouble(loopVolume)));
}

void AudioManager::PlayTwoBackgroundMusicPercentAdjust(const std::string& once, const std::string& loop,
                                                       const std::string& onceAdjustment,
                                                       const std::string& loopAdjustment) {
    const auto volume = [&](const std::string& adjustment) {
        // An empty adjustment means full volume. Others are plain factors without the range check
        // of Adjusted: 0.5 turns 0.6 into 0.3.
        return m_BackgroundMusicVolume * (adjustment.empty() ? 1 : float(ParseDouble(adjustment)));
    };
    PlayThenLoop(once, loop, volume(onceAdjustment), volume(loopAdjustment));
}

void AudioManager::PlayThenLoop(const std::string& once, const std::string& loop, float onceVolume,
                                float loopVolume) {
    // The pending loop of an earlier call is cancelled even if the new track isn't found;
    // otherwise it would cut into the music started here.
    if (m_LoopStart) m_LoopStart->Stop();
    const Clip clip = FindMusic(once);
    if (!clip) return;
    PlayMusic(clip, true, onceVolume, true);
    if (!loop.empty()) m_LoopStart = StartRoutine(StartLoopAfter(float(clip->Length()), loop, loopVolume));
}

Routine AudioManager::StartLoopAfter(float seconds, std::string loop, float volume) {
    co_await Seconds(seconds);
    AudioSource& source = m_Music1->Clip() ? *m_Music1 : *m_Music2;
    // If the loop track is already there, it goes on undisturbed.
    if (source.Clip() && source.Clip()->Name() == loop) co_return;
    source.Stop();
    PlayMusic(loop, true, volume);
}

// --- Jingles

void AudioManager::PlayJingle(const Clip& clip, float volume) {
    StopMusic(false);
    PlaySFX(clip, 0, volume);
    if (m_DelayedMusicCoroutine) m_DelayedMusicCoroutine->Stop();
    // The name has to be set before the coroutine starts, because WaitForJingle looks for it in
    // its first step. The jingle was started without delay, so it can already be found playing
    // then.
    m_CurrentJingle = clip ? clip->Name() : std::string();
    m_DelayedMusicCoroutine = StartStoppableCoroutine(this, WaitForJingle());
}

Routine AudioManager::WaitForJingle() {
    while (IsSFXPlaying(m_CurrentJingle)) co_await NextFrame();
    m_CurrentJingle.clear();
    // The name is read only after the jingle, so a track chosen meanwhile through CustomPlayMusic
    // is the one that follows.
    PlayBackgroundMusic(m_CurrentMusicName);
}

void AudioManager::CustomPlayMusic(const std::string& musicPath, bool crossFade) {
    // Remembered even while a jingle plays; WaitForJingle then starts the track afterwards.
    m_CurrentMusicName = musicPath;
    if (m_CurrentJingle.empty() || !IsSFXPlaying(m_CurrentJingle)) PlayMusic(musicPath, crossFade);
}

void AudioManager::CustomStopMusic() {
    // If the coroutine kept waiting, it would start background music again after this stop.
    if (m_DelayedMusicCoroutine) m_DelayedMusicCoroutine->Stop();
    m_CurrentMusicName.clear();
    m_CurrentJingle.clear();
    StopMusic(false);
}

// --- Ducking

void AudioManager::DuckMusic(float duckedVolume, float duckingInterval, float volumeChangePerSecond) {
    // Written as a negation so that NaN is refused along with zero and negative values; the speed
    // is a divisor below.
    if (!(volumeChangePerSecond > 0)) throw ArgumentOutOfRange("volumeChangePerSecond");
    // An earlier ducking may still be changing the volume; then take the volume from before it.
    const bool isDucked = m_Ducking && m_Ducking->IsWaiting();
    const float volume = isDucked ? m_DuckingParams.InitialVolume : PlayingMusicAudioSource().Volume();
    // From 0.8 down to 0.2 at 0.3 per second takes 2 seconds; an interval of 10 then leaves 6
    // seconds at the low volume. An interval of 3 gives -1, and Duck skips the hold. If the ducked
    // volume is above the current one, the transition is 0 and the volume stays as it is.
    const float transition = std::max((volume - duckedVolume) / volumeChangePerSecond, 0.0f);
    DuckMusic({volume, transition, duckingInterval - 2 * transition, std::min(duckedVolume, volume),
               volumeChangePerSecond});
}

void AudioManager::DuckMusic(const DuckMusicParams& duckingParams) {
    // Two duckings running side by side would both set the volume in every frame.
    if (m_Ducking) m_Ducking->Stop();
    m_DuckingParams = duckingParams;
    m_Ducking = StartRoutine(Duck(duckingParams));
}

void AudioManager::CancelMusicDuckingCoroutine() {
    if (!m_Ducking || !m_Ducking->IsWaiting()) return;
    m_Ducking->Stop();
    // The coroutine may have been stopped at any point of its transitions, so the volume from
    // before the ducking is restored here.
    SetMusicVolume(m_DuckingParams.InitialVolume);
}

Routine AudioManager::Duck(DuckMusicParams params) {
    // Starts from the actual volume, which an earlier ducking may have lowered, and not from
    // InitialVolume, so a new ducking doesn't make the music jump up first.
    const float begin = PlayingMusicAudioSource().Volume(), transition = params.TransitionTime;
    // With a transition of 0 the loop is skipped, which also avoids dividing by zero.
    for (float elapsed = Clock::Delta(); elapsed < transition; elapsed += Clock::Delta()) {
        SetMusicVolume(Lerp(begin, params.DuckedVolume, elapsed / transition));
        co_await NextFrame();
    }
    // The loop ends before the fraction reaches 1, so the exact target is set here.
    SetMusicVolume(params.DuckedVolume);
    if (params.DuckedTime > 0) co_await Seconds(params.DuckedTime);
    for (float elapsed = Clock::Delta(); elapsed < transition; elapsed += Clock::Delta()) {
        SetMusicVolume(Lerp(params.DuckedVolume, params.InitialVolume, elapsed / transition));
        co_await NextFrame();
    }
    SetMusicVolume(params.InitialVolume);
}

void AudioManager::PlaySFXWithMusicDucking(const Clip& clip, float duckedVolume,
                                           float volumeChangePerSecond) {
    if (!clip) return Log::Warning("Requested to play null clip!");
    // The two transitions and the hold add up to the clip's length, so the music is back at its
    // old volume about when the sound ends, provided both transitions fit into it.
    DuckMusic(duckedVolume, float(clip->Length()), volumeChangePerSecond);
    PlaySFX(clip);
}

} // namespace Plumo
