// Effects of the audio manager, and its voice.
#include "core/time/delay_call.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "media/audio_manager.h"
#include "services/saving/user_preferences.h"

#include <algorithm>

namespace Plumo {

using namespace engine;
using PlumoStudios::Settings::Configurations::UserPreferences;

// Playing, or paused within its clip.
static bool IsAudioSourcePlaying(const AudioSource& source) {
    const float time = source.Time();
    // The position test covers a source that isn't playing but stands inside its clip: with a clip
    // of length 2, a time of 0.5 counts as busy, while 0 or 2 counts as free.
    return source.IsPlaying() || (source.Clip() && time > 0 && time < float(source.Clip()->Length()));
}

// --- The pool

void AudioManager::PlaySFX(const std::string& path, bool isLocalized, float delay, float volume) {
    if (!m_IsPausedSFX) PlaySFX(LoadSFXClip(path, isLocalized), delay, volume);
}

void AudioManager::PlaySFX(const Clip& clip, float delay, float volume) {
    if (!clip || m_IsPausedSFX) return;
    if (delay <= 0) return PlayNow(clip, volume);
    // At most one delayed effect waits at a time. A new delayed request cancels the one still
    // waiting, whereas requests without a delay never come here and leave it alone.
    if (m_DelayedSFX) m_DelayedSFX->Stop();
    m_DelayedSFX = StartRoutine(PlayDelayed(clip, delay, volume));
}

// The clip is taken by value because a coroutine copies its parameters into its own frame; a
// reference could dangle by the end of the wait.
Routine AudioManager::PlayDelayed(Clip clip, float delay, float volume) {
    co_await Seconds(delay);
    PlayNow(clip, volume);
}

void AudioManager::PlayRandomSFX(const std::vector<Clip>& clips) {
    if (!clips.empty()) PlaySFX(Random::Pick(clips));
}

void AudioManager::PlayRandomSFX(const std::vector<std::string>& paths, bool isLocalized, float delay) {
    if (!paths.empty()) PlaySFX(Random::Pick(paths), isLocalized, delay);
}

// Reuses the current source when it is silent, otherwise takes the next one of the pool.
AudioSource& AudioManager::NextSource() {
    const AudioSource* current = GetCurrentSFXAudioSource();
    // An index outside the pool gives null and is advanced as well, so from -1 the first call
    // lands on 0 and creates the first source. If source 2 of three is busy, the index becomes 3
    // and a fourth source is added. With a maximum of 3 it wraps to 0 instead, and that source is
    // taken over even if it is still playing.
    if (!current || IsAudioSourcePlaying(*current)) ++m_CurrentSFXSource;
    if (m_CurrentSFXSource >= int(MAX_SFX_AUDIO_SOURCES)) m_CurrentSFXSource = 0;
    if (m_CurrentSFXSource >= int(m_SFXSources.size()))
        m_SFXSources.push_back(&AddSource(Owner(), m_SFXVolume));
    return *m_SFXSources[size_t(m_CurrentSFXSource)];
}

// Sources are reused, so pitch, volume and mute state are set again for each sound; otherwise
// settings from the previous one would carry over. The clip is exchanged only after the source has
// been stopped.
void AudioManager::PlayNow(const Clip& clip, float volume) {
    AudioSource& source = NextSource();
    source.Stop();
    source.SetClip(clip);
    source.SetPitch(1);
    source.SetVolume(volume);
    source.SetMuted(m_IsSFXMuted);
    source.Play();
}

AudioSource* AudioManager::GetCurrentSFXAudioSource() const {
    const bool isInPool = m_CurrentSFXSource >= 0 && m_CurrentSFXSource < int(m_SFXSources.size());
    return isInPool ? m_SFXSources[size_t(m_CurrentSFXSource)].Get() : nullptr;
}

bool AudioManager::IsSFXPlaying(const Clip& clip) const {
    // Asks only whether the source is playing, so this is stricter than IsAudioSourcePlaying,
    // which also accepts a source resting within its clip.
    return std::ranges::any_of(
        m_SFXSources, [&](const auto& source) { return source->Clip() == clip && source->IsPlaying(); });
}

bool AudioManager::IsSFXPlaying(std::string_view name) const {
    return std::ranges::any_of(m_SFXSources, [&](const auto& source) {
        return source->Clip() && source->Clip()->Name() == name && source->IsPlaying();
    });
}

void AudioManager::StopSFX() {
    for (const auto& source : m_SFXSources) source->Stop();
}

void AudioManager::StopSFX(const Clip& clip) {
    // The same clip may be playing on several sources at once, so the search goes on after the
    // first match.
    for (const auto& source : m_SFXSources)
        if (source->Clip() == clip && source->IsPlaying()) source->Stop();
}

void AudioManager::PauseSFX() {
    // The exchange sets the flag and returns its old value, so a repeated pause does nothing.
    // While the flag is set, PlaySFX drops new requests instead of queuing them.
    if (std::exchange(m_IsPausedSFX, true)) return;
    for (const auto& source : m_SFXSources) source->Pause();
}

void AudioManager::ResumeSFX() {
    if (!std::exchange(m_IsPausedSFX, false)) return;
    for (const auto& source : m_SFXSources) source->UnPause();
}

// Covers the pool, the UI source and the voice, each with a pause flag of its own. Looping effects
// are not included; PauseAllLoopingSFX and ResumeAllLoopingSFX handle them separately.
void AudioManager::PauseAllSFX(bool isPaused) {
    if (isPaused) {
        PauseSFX();
        PauseUISFX();
        PauseVOSFX();
    } else {
        ResumeSFX();
        ResumeVOSFX();
        ResumeUISFX();
    }
}

// --- UI sounds

void AudioManager::PlayUISFX(const Clip& clip, bool playOneShot) {
    if (!clip) return;
    m_UISFX->SetClip(clip);
    if (playOneShot)
        m_UISFX->PlayOneShot(clip);
    else
        m_UISFX->Play();
}

void AudioManager::PauseUISFX() {
    if (!std::exchange(m_IsPausedUISFX, true)) m_UISFX->Pause();
}

void AudioManager::ResumeUISFX() {
    if (std::exchange(m_IsPausedUISFX, false)) m_UISFX->UnPause();
}

// --- Looping effects

std::vector<AudioSource*> AudioManager::LoopingSFX::Sources() const {
    // Begin and End are optional. The order matters to Resume, which takes the first source that
    // has left its start position.
    std::vector<AudioSource*> sources;
    for (const auto& source : {Begin, Loop, End})
        if (source) sources.push_back(source.Get());
    return sources;
}

void AudioManager::LoopingSFX::Play() {
    Loop->SetVolume(Volume); // a fade may have changed it
    if (!Begin) return Loop->Play();
    // A start that is already under way is left alone, so the start clip isn't heard twice.
    if (Begin->IsPlaying() || Loop->IsPlaying()) return;
    Begin->Play();
    // The loop is scheduled at once but begins only after the start clip: with a start clip of 1.5
    // seconds, it waits 1.5 seconds.
    Loop->PlayDelayed(float(Begin->Clip()->Length()));
}

// Stops paused sources, too: they would otherwise be resumed later, and the loop would never end.
void AudioManager::LoopingSFX::Stop() {
    if (Begin) Begin->Stop();
    Loop->Stop();
    // The end clip begins only now, which is why StopLoopingSFX keeps the entry until
    // RemoveWhenSilent finds all its sources silent.
    if (End && !End->IsPlaying()) End->Play();
}

// Resumes the source that was playing. If that is the start clip, the loop's delay is resumed, too.
void AudioManager::LoopingSFX::Resume() {
    for (AudioSource* source : Sources()) {
        // A source at sample 0 has nothing to continue. If the start clip is back at 0 and the
        // loop stands at sample 4000, only the loop is resumed.
        if (source->TimeSamples() == 0) continue;
        source->UnPause();
        if (source == Begin.Get()) Loop->UnPause();
        return;
    }
}

void AudioManager::PlayLoopingSFX(const std::string& tag, const Clip& begin, const Clip& loop,
                                  const Clip& end, float volume, bool fadeIn) {
    if (!loop) return;
    // Sources are created only for a new tag. For a known tag the clips passed in are ignored: a
    // warning is logged and the existing effect starts again from the beginning.
    const auto [entry, isNew] = m_LoopingSFXs.try_emplace(tag);
    LoopingSFX& effect = entry->second;
    if (isNew) {
        const auto add = [&](const Clip& clip, bool loops) {
            AudioSource& source = AddSource(Owner(), volume, loops);
            source.SetMuted(m_IsSFXMuted);
            source.SetClip(clip);
            return &source;
        };
        // An effect created with a fade-in gets neither a start nor an end clip, so a later stop
        // without a fade simply ends its loop.
        if (begin && !fadeIn) effect.Begin = add(begin, false);
        effect.Loop = add(loop, true);
        if (end && !fadeIn) effect.End = add(end, false);
        effect.Volume = volume;
    } else {
        Log::Warning("Can't play the looping SFX, \"" + tag + "\" already exists in the AudioManager.");
    }
    if (m_IsPausedLoopingSFX) return;
    // A coroutine left from an earlier stop has to go first. A fade would keep changing the
    // volume, and a waiting removal would take the restarted entry away once it fell silent.
    StopLoopingSFXCoroutine(tag);
    for (AudioSource* source : effect.Sources()) source->Stop();
    if (fadeIn && !m_IsSFXMuted)
        StartLoopingSFXCoroutine(tag, SFXFadeIn({tag, effect.Loop, 0, volume, false}));
    else
        effect.Play();
}

void AudioManager::StopLoopingSFX(const std::string& tag, bool fadeOut) {
    const auto found = m_LoopingSFXs.find(tag);
    // An unknown tag is ignored, and so is one listed in m_FadingSFXs, so that a running fade
    // isn't replaced by a new one.
    if (found == m_LoopingSFXs.end() || m_FadingSFXs.contains(tag)) return;
    LoopingSFX& effect = found->second;
    if (fadeOut && !m_IsSFXMuted) {
        StartLoopingSFXCoroutine(tag, SFXFadeOut({tag, effect.Loop, effect.Volume, 0, true}));
    } else {
        effect.Stop();
        StartLoopingSFXCoroutine(tag, RemoveWhenSilent(tag));
    }
}

Routine AudioManager::RemoveWhenSilent(std::string tag) {
    while (true) {
        // The entry is looked up again after each wait, because it may have been removed in the
        // meantime and a kept iterator would then be invalid.
        const auto found = m_LoopingSFXs.find(tag);
        if (found == m_LoopingSFXs.end()) co_return;
        const bool isAudible = std::ranges::any_of(found->second.Sources(), [](const AudioSource* source) {
            // The position keeps a paused source alive: it isn't playing, but it still has a place
            // to resume from.
            return source->IsPlaying() || source->TimeSamples() > 0;
        });
        if (!isAudible) break;
        co_await NextFrame();
    }
    // This also stops the coroutine that is running here, so it has to remain the last step.
    RemoveLoopingSFX(tag);
}

void AudioManager::RemoveLoopingSFX(const std::string& tag) {
    const auto found = m_LoopingSFXs.extract(tag); // the tag may be a reference to the entry's key
    if (!found) return;
    StopLoopingSFXCoroutine(found.key());
    for (AudioSource* source : found.mapped().Sources()) {
        source->Stop();
        Destroy(source);
    }
}

void AudioManager::RemoveAllLoopingSFX() {
    while (!m_LoopingSFXs.empty()) RemoveLoopingSFX(m_LoopingSFXs.begin()->first);
}

void AudioManager::PauseLoopingSFX(const std::string& tag) {
    const auto found = m_LoopingSFXs.find(tag);
    if (found == m_LoopingSFXs.end()) return;
    // Pauses the loop even while it still waits for the start clip; Resume relies on this when it
    // resumes both.
    for (AudioSource* source : found->second.Sources()) source->Pause();
}

void AudioManager::ResumeLoopingSFX(const std::string& tag) {
    const auto found = m_LoopingSFXs.find(tag);
    if (found != m_LoopingSFXs.end()) found->second.Resume();
}

void AudioManager::PauseAllLoopingSFX() {
    if (std::exchange(m_IsPausedLoopingSFX, true)) return;
    for (const auto& [tag, effect] : m_LoopingSFXs) PauseLoopingSFX(tag);
}

void AudioManager::ResumeAllLoopingSFX() {
    if (!std::exchange(m_IsPausedLoopingSFX, false)) return;
    for (const auto& [tag, effect] : m_LoopingSFXs) ResumeLoopingSFX(tag);
}

void AudioManager::StartLoopingSFXCoroutine(const std::string& tag, Routine routine) {
    // Each tag has at most one coroutine, either a fade or a pending removal, so two of them can't
    // work on the same sources.
    StopLoopingSFXCoroutine(tag);
    auto coroutine =
        std::make_shared<StoppableCoroutine>(std::make_shared<Routine>(std::move(routine)), true);
    m_LoopingSFXCoroutines[tag] = coroutine; // before it starts, because it may end in its first step
    StartRoutine(std::shared_ptr<IRoutine>(coroutine));
}

void AudioManager::StopLoopingSFXCoroutine(const std::string& tag) {
    m_FadingSFXs.erase(tag); // the fade ends with its coroutine
    if (const auto found = m_LoopingSFXCoroutines.extract(tag)) found.mapped()->Stop();
}

// --- The voice

void AudioManager::PlayVOSFX(const std::string& path) {
    if (!m_IsPausedVOSFX && m_IsVOEnabled) PlayVOSFX(FindVO(path, m_UseLocalizedVO));
}

void AudioManager::PlayVOSFX(const Clip& clip, float volumeAdjustment) {
    if (!clip || m_IsPausedVOSFX || !m_IsVOEnabled) return;
    // This must come before the source is set up: it may swap m_VOSFX with the other voice source,
    // and the new clip belongs on the one that is current afterwards.
    StopVOSFX();
    m_VOSFX->SetClip(clip);
    // Set for every line, because the source may have been faded out as an interrupted voice
    // before. A voice volume of 0.8 with an adjustment of 0.5 gives 0.4.
    m_VOSFX->SetVolume(m_VOSFXVolume * volumeAdjustment);
    m_VOSFX->SetMuted(false);
    m_VOSFX->Play();
}

bool AudioManager::PlayVOSFX(const Clip& clip, VOSFXCompleteDelegate completed) {
    if (!clip) {
        // Without a clip the callback runs at once, so a caller waiting for the end of the line
        // can go on.
        if (completed.IsAlive()) completed();
        return false;
    }
    m_SFXCompletedDelegate = std::move(completed);
    PlayVOSFX(clip);
    ++m_VOSFXOverInvokeNB;
    // The end is timed by the clip's length and not read from the source, so the callback is also
    // scheduled when PlayVOSFX returned early because the voice is disabled.
    DelayCall::BySeconds(float(clip->Length()), {this, &AudioManager::OnVOSFXOver});
    return true;
}

bool AudioManager::PlayVOSFXWithCallback(const std::string& path, VOSFXCompleteDelegate completed) {
    // Here the callback isn't called at all, unlike for a clip that isn't found, so the caller has
    // to check the result.
    if (m_IsPausedVOSFX || !UserPreferences::VoiceoversEnabled()) return false;
    return PlayVOSFX(FindVO(path), std::move(completed));
}

void AudioManager::StopVOSFX() {
    FadeOutInterruptedVoice();
    // After a swap this clears the other source, not the line that is just fading out.
    StopAndClear(*m_VOSFX);
}

// Fades an interrupted line out on its own source, so that the next line can start at once.
void AudioManager::FadeOutInterruptedVoice() {
    if (!m_VOSFX->IsPlaying() || m_VOSFX->TimeSamples() == 0) return; // the line hasn't been audible yet
    // The previous fade works on the source that is about to become m_VOSFX. If it went on, it
    // would lower and finally stop the new line.
    m_VOSFXFadeOut.Stop();
    std::swap(m_VOSFX, m_InterruptedVoice);
    StartFade(m_VOSFXFadeOut,
              {.Source = m_InterruptedVoice,
               .InitialVolume = m_InterruptedVoice->Volume(),
               .StopOnEnd = true,
               .Seconds = INTERRUPTED_VOICE_FADE_TIME},
              false);
}

// Each line schedules one call of this function. When several lines follow each other closely, only the last of
// these calls runs the callback, that of the last line.
void AudioManager::OnVOSFXOver() {
    // With two lines in quick succession the counter is 2: the first call lowers it to 1 and
    // returns, the second reaches 0 and runs the callback.
    if (--m_VOSFXOverInvokeNB > 0) return;
    // The member is emptied before the call, so the callback can start another line and store its
    // own delegate without losing it afterwards.
    const VOSFXCompleteDelegate completed = std::exchange(m_SFXCompletedDelegate, nullptr);
    if (completed.IsAlive()) completed();
}

void AudioManager::PauseVOSFX() {
    if (!std::exchange(m_IsPausedVOSFX, true)) m_VOSFX->Pause();
}

void AudioManager::ResumeVOSFX() {
    if (std::exchange(m_IsPausedVOSFX, false)) m_VOSFX->UnPause();
}

void AudioManager::EnableVO(bool enable) {
    if (m_IsVOEnabled == enable) return;
    m_IsVOEnabled = enable;
    if (!enable) m_VOSFX->Stop();
    // Enabling restores the volume but doesn't continue the line that was stopped when the voice
    // was disabled.
    m_VOSFX->SetVolume(enable ? m_VOSFXVolume : 0);
}

} // namespace Plumo
