// The AudioManager's clip search, channels, fades, music and global settings. Further ways of playing music
// are in audio_manager_music.cpp, effects and voice in audio_manager_effects.cpp.
#include "media/audio_manager.h"

#include "core/start/core_services.h"
#include "core/start/module_initializer.h"
#include "core/texts/text.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/scene_object.h"
#include "localization/localization_service.h"
#include "services/saving/user_preferences.h"

#include <algorithm>

namespace Plumo {

using namespace engine;
using PlumoStudios::Settings::Configurations::UserPreferences;

REGISTER_TYPE(AudioManager)
REGISTER_TYPE(AudioManagerPauseHandler)

void AudioManager::Describe(Type<AudioManager>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_MusicVolume", &AudioManager::m_MusicVolume);
    type.Field("m_UIMusicVolume", &AudioManager::m_UIMusicVolume);
    type.Field("m_BackgroundMusicVolume", &AudioManager::m_BackgroundMusicVolume);
    type.Field("m_SFXVolume", &AudioManager::m_SFXVolume);
    type.Field("m_VOSFXVolume", &AudioManager::m_VOSFXVolume);
}

// --- Finding clips

std::vector<std::string> AudioManager::GetFallbackLocaleIdentifiers() {
    std::vector<std::string> identifiers;
    const auto* localization = CoreServices::Get<ILocalizationService>();
    // With an empty list LoadLocalizedResource finds nothing, and Find goes on with the common
    // folder.
    if (!localization || !localization->GetLocale()) return identifiers;
    for (const auto& locale : localization->GetFallbacks(localization->GetLocale()))
        if (locale && !locale->ID().empty()) identifiers.push_back(locale->ID());
    return identifiers;
}

std::string AudioManager::LocalizedPath(std::string pathFormat, const std::string& locale) {
    return ReplaceAll(std::move(pathFormat), "{0}", locale);
}

// Searches from the most specific place to the least. In "fr-CA" a localized voice clip "Hello" is
// looked for as "Audio/VO/fr-CA/Hello", "Audio/VO/fr/Hello", "Audio/VO/Hello" and "Hello"; the
// warning comes only when all of them fail.
AudioManager::Clip AudioManager::Find(const std::string& folder, const std::string& path, bool isLocalized) {
    // No warning for an empty path, so a looping effect can be started without a begin or end
    // clip.
    if (path.empty()) return nullptr;
    if (isLocalized)
        if (Clip clip = LoadLocalizedResource<AudioClip>(folder + "{0}/" + path)) return clip;
    if (Clip clip = Resources::Load<AudioClip>(folder + path)) return clip;
    Clip clip = Resources::Load<AudioClip>(path);
    if (!clip) Log::Warning("There is no sound " + folder + path);
    return clip;
}

// --- Lifecycle

AudioSource& AudioManager::AddSource(SceneObject& object, float volume, bool loops) {
    AudioSource& source = object.AddComponent<AudioSource>();
    source.SetVolume(volume);
    source.SetLooping(loops);
    return source;
}

// Without a clip, a fade that is started on this source later ends at once.
void AudioManager::StopAndClear(AudioSource& source) {
    source.Stop();
    source.SetClip(nullptr);
}

void AudioManager::Initialize() {
    if (!IsInstanceNull() && &Instance() != this) return; // a second AudioManager does nothing
    SingletonComponent::Initialize();
    SceneObject& music = SceneObject::Create("MusicSources", &Owner());
    m_Music1 = &AddSource(SceneObject::Create("Music1", &music), m_MusicVolume);
    m_Music2 = &AddSource(SceneObject::Create("Music2", &music), m_MusicVolume);
    // Only this channel loops from the start; the two music sources wait for SetMusicAsLooping.
    m_UIMusic = &AddSource(SceneObject::Create("UIMusic", &music), m_UIMusicVolume, true);
    m_VOSFX = &AddSource(Owner(), m_VOSFXVolume);
    m_InterruptedVoice = &AddSource(Owner(), m_VOSFXVolume);
    m_UISFX = &AddSource(Owner(), m_SFXVolume);
    m_Narrator = &AddSource(Owner(), m_SFXVolume);
    m_Video = &AddSource(Owner(), m_VideoAudioVolume);
    Owner().Persist();
    EnableVO(UserPreferences::VoiceoversEnabled());
    // Both mute flags start as false, so these two calls change something only when the preference
    // is off. They work on the sources, which therefore have to be created above.
    MuteMusic(!UserPreferences::MusicEnabled());
    MuteSFX(!UserPreferences::SoundEffectsEnabled());
    UserPreferences::VoiceoversSwitched.Add(this, &AudioManager::EnableVO);
    // The preference says "on" and the method wants "mute", hence the negation.
    UserPreferences::MusicSwitched.Add(this, [this](bool isOn) { MuteMusic(!isOn); });
    UserPreferences::SoundEffectsSwitched.Add(this, [this](bool isOn) { MuteSFX(!isOn); });
}

void AudioManager::Clear() {
    // A second AudioManager left Initialize before it had any sources, so the calls below would go
    // through null references.
    if (IsInstanceNull() || &Instance() != this) return;
    // Routines end first, so that no fade works on the sources that are emptied below.
    StopAllRoutines();
    RemoveAllLoopingSFX();
    for (const auto& voice : {m_VOSFX, m_InterruptedVoice}) StopAndClear(*voice);
    SingletonComponent::Clear();
}

// --- Fades, linear over the fade time. They go on while the game is paused, except those of looping effects.

Routine AudioManager::SFXFadeIn(AudioFadeParams params) {
    if (!params.Source || !params.Source->Clip()) co_return;
    // In this direction StopOnEnd only chooses how the clip is started; the fade itself doesn't
    // stop the source at its end.
    if (params.StopOnEnd)
        params.Source->PlayOneShot(params.Source->Clip());
    else
        params.Source->Play();
    // Copied once, so SetFadeTime affects later fades but not the one that runs.
    const float duration = m_FadeTime;
    // With a duration of 1 and frames of 0.25 seconds this sets 25, 50 and 75 percent of the way,
    // and the line after the loop the rest. A frame longer than the duration skips the loop. The
    // source may vanish while the routine waits, so it is tested before each use.
    for (float elapsed = Clock::Delta(); elapsed < duration && params.Source; elapsed += Clock::Delta()) {
        params.Source->SetVolume(Lerp(params.InitialVolume, params.EndVolume, elapsed / duration));
        co_await NextFrame();
    }
    if (params.Source) params.Source->SetVolume(params.EndVolume);
    if (!params.Tag.empty()) m_LoopingSFXCoroutines.erase(params.Tag);
}

Routine AudioManager::SFXFadeOut(AudioFadeParams params) {
    if (!params.Source || !params.Source->Clip()) co_return;
    if (!params.Tag.empty()) m_FadingSFXs.insert(params.Tag);
    const float duration = params.Seconds > 0 ? params.Seconds : m_FadeTime;
    for (float elapsed = Clock::Delta(); elapsed < duration && params.Source; elapsed += Clock::Delta()) {
        params.Source->SetVolume(Lerp(params.InitialVolume, params.EndVolume, elapsed / duration));
        co_await NextFrame();
    }
    if (params.Source) {
        params.Source->SetVolume(params.EndVolume);
        // PlayMusic and StopMusic ask for StopOnEnd, so their old track loses its clip here.
        // Otherwise the source keeps its clip and is only paused.
        if (params.StopOnEnd)
            StopAndClear(*params.Source);
        else
            params.Source->Pause();
    }
    // For a looping effect the end of the fade is also the end of its tag.
    if (!params.Tag.empty()) RemoveLoopingSFX(params.Tag);
}

// Stopping the slot first means that it never runs two fades. A stopped fade skips its ending, so
// its source keeps its clip and the volume it had reached; callers that abandon a source have to
// clear it themselves.
void AudioManager::StartFade(FadeSlot& slot, AudioFadeParams params, bool isFadeIn) {
    slot.Stop();
    slot.Source = params.Source;
    slot.Running = StartRoutine(isFadeIn ? SFXFadeIn(std::move(params)) : SFXFadeOut(std::move(params)));
}

// --- Music

void AudioManager::PlayMusic(const Clip& clip, bool crossFade, float volume, bool playOneShot,
                             int timeSamples) {
    if (!clip) return;
    // Remembered so that unmuting brings the track back at its own volume. A volume equal to the
    // default isn't stored, so such a track follows later changes of m_MusicVolume.
    m_CustomMusicVolume = volume != m_MusicVolume ? std::optional(volume) : std::nullopt;
    for (const auto& source : {m_Music1, m_Music2})
        if (source->IsPlaying() && source->Clip() == clip && !m_MusicFadeOut.IsFading(*source)) return;

    // While music is paused or muted a cross-fade would go unheard, so the track goes straight to
    // m_Music1. During a pause it gets its volume, clip and position, but isn't started.
    if (!crossFade || m_IsMusicPaused || m_IsMusicMuted) {
        m_MusicFadeIn.Stop();
        m_MusicFadeOut.Stop(); // its end would remove the new track's clip
        StopAndClear(*m_Music2);
        StopAndClear(*m_Music1);
        m_Music1->SetVolume(volume);
        // The clip goes in before the position, which counts samples of that clip.
        m_Music1->SetClip(clip);
        m_Music1->SetTimeSamples(timeSamples);
        if (m_IsMusicPaused) return;
        if (playOneShot)
            m_Music1->PlayOneShot(clip);
        else
            m_Music1->Play();
        return;
    }

    // If only m_Music1 plays, the new track takes m_Music2; in all other cases it takes m_Music1.
    // When both play, in the middle of a cross-fade, m_Music1 is cut off and m_Music2 fades out
    // from the volume it has reached.
    const bool isSecondFree = m_Music1->IsPlaying() && !m_Music2->IsPlaying();
    AudioSource& next = isSecondFree ? *m_Music2 : *m_Music1;
    AudioSource& other = isSecondFree ? *m_Music1 : *m_Music2;
    // Whenever one of the two sources plays, the choice above has made sure that "other" is
    // playing.
    if (IsPlayingMusic()) {
        // The old track may be fading out already.
        StartFade(m_MusicFadeOut, {"", &other, other.Volume(), 0, true}, false);
    } else {
        m_MusicFadeOut.Stop(); // of a track that was over before
        StopAndClear(other);
    }
    // Has to come after the fade-out slot was stopped or reused: an old fade-out may have been
    // running on this source, and its end would take away the clip set here.
    next.Stop();
    next.SetClip(clip);
    next.SetTimeSamples(timeSamples);
    // Reusing the slot also stops a fade-in that may still be raising the old track's volume.
    StartFade(m_MusicFadeIn, {"", &next, 0, volume, playOneShot}, true);
}

void AudioManager::PlayMusic() {
    for (const auto& source : {m_Music1, m_Music2}) source->UnPause();
    m_IsMusicPaused = false;
}

void AudioManager::PauseMusic() {
    for (const auto& source : {m_Music1, m_Music2}) source->Pause(); // both play during a cross-fade
    m_IsMusicPaused = true;
}

void AudioManager::StopMusic(bool fadeOut) {
    m_MusicFadeIn.Stop(); // it would raise the volume again
    // Paused music is stopped at once, too: it would come back otherwise.
    if (!fadeOut || m_IsMusicMuted || !IsPlayingMusic()) {
        m_MusicFadeOut.Stop();
        StopAndClear(*m_Music1);
        StopAndClear(*m_Music2);
        return;
    }
    // During a cross-fade m_Music2 is the one that fades out and m_Music1 is cut at once, so a
    // single fade is enough. It starts from the present volume, which avoids a jump.
    const bool isFirst = !m_Music2->IsPlaying();
    AudioSource& playing = isFirst ? *m_Music1 : *m_Music2;
    StopAndClear(isFirst ? *m_Music2 : *m_Music1);
    StartFade(m_MusicFadeOut, {"", &playing, playing.Volume(), 0, true}, false);
}

void AudioManager::SetMusicAsLooping(bool loop) {
    m_Music1->SetLooping(loop);
    m_Music2->SetLooping(loop);
}

std::string AudioManager::PlayingMusicClipName() const {
    // When nothing plays this looks at m_Music1, so a track held there without playing still gives
    // its name.
    const Clip& clip = PlayingMusicClip();
    return clip ? clip->Name() : std::string();
}

void AudioManager::PlayVideoSource(const Clip& clip, bool looping) {
    m_Video->Stop();
    m_Video->SetClip(clip);
    m_Video->SetLooping(looping);
    // Set again for each film, because SetDefaultMusicVolume and ResetVolume change only the
    // number and not this source.
    m_Video->SetVolume(m_VideoAudioVolume);
    m_Video->Play();
}

// --- Volumes

static bool IsVolume(float volume) { return volume >= 0 && volume <= 1; }

void AudioManager::SetDefaultMusicVolume(float volume) {
    // NaN fails both comparisons in IsVolume, so it is ignored like a value out of range.
    if (IsVolume(volume)) m_MusicVolume = m_VideoAudioVolume = volume;
}
void AudioManager::SetSFXVolume(float volume) {
    if (IsVolume(volume)) m_SFXVolume = volume;
}
void AudioManager::SetVOSFXVolume(float volume) { m_VOSFXVolume = std::clamp(volume, 0.0f, 1.0f); }

void AudioManager::SetMusicVolume(float volume) {
    // Changes the source but not m_CustomMusicVolume, so unmuting later goes back to the track's
    // own or the default volume.
    if (!m_IsMusicMuted) PlayingMusicAudioSource().SetVolume(volume);
}

void AudioManager::ResetVolume() {
    // Muted groups are skipped here, because unmuting sets the volumes of their sources itself.
    if (!m_IsMusicMuted) {
        m_Music1->SetVolume(m_MusicVolume);
        m_Music2->SetVolume(m_MusicVolume);
        m_UIMusic->SetVolume(m_UIMusicVolume);
    }
    if (!m_IsSFXMuted) {
        m_VOSFX->SetVolume(m_VOSFXVolume);
        m_UISFX->SetVolume(m_SFXVolume);
        for (const auto& source : m_SFXSources) source->SetVolume(m_SFXVolume);
    }
    // MuteSFX doesn't touch the narrator, so its volume is set even while effects are muted.
    m_Narrator->SetVolume(m_SFXVolume);
    m_VideoAudioVolume = m_MusicVolume;
}

// --- Everything

void AudioManager::MuteMusic(bool mute) {
    // An unchanged state ends here, so listeners aren't told twice and no volume is set again.
    if (m_IsMusicMuted == mute) return;
    m_IsMusicMuted = mute;
    for (const auto& source : {m_Music1, m_Music2, m_UIMusic}) {
        source->SetMuted(mute);
        const auto isFading = [&](const FadeSlot* slot) { return slot->IsFading(*source); };
        const auto slots = {&m_MusicFadeIn, &m_MusicFadeOut, &m_UIMusicFadeIn, &m_UIMusicFadeOut};
        // Catches up on volume changes that were skipped during the mute. A source in one of the
        // four fades is left alone: a track that is fading out would otherwise jump back to full
        // volume for a moment.
        if (!mute && std::ranges::none_of(slots, isFading)) source->SetVolume(CurrentMusicVolume());
    }
    // An entry is null once its source is gone; the next call of MuteWithMusic removes it.
    for (const auto& muted : m_MutedWithMusic)
        if (muted) muted->SetMuted(mute);
    // Raised last, so handlers find the flag and the sources in their new state.
    OnMusicStatusChanged(mute);
}

void AudioManager::MuteWithMusic(AudioSource& source) {
    // Drops vanished sources and an earlier entry of this one, so repeated calls don't make the
    // list grow.
    std::erase_if(m_MutedWithMusic, [&](const auto& muted) { return !muted || muted == &source; });
    m_MutedWithMusic.push_back(&source);
    // MuteMusic acts only on a change, so a source that joins during a mute has to be silenced
    // here.
    source.SetMuted(m_IsMusicMuted);
}

void AudioManager::MuteSFX(bool mute) {
    if (m_IsSFXMuted == mute) return;
    m_IsSFXMuted = mute;
    const auto apply = [&](AudioSource& source, float volume) {
        source.SetMuted(mute);
        if (!mute) source.SetVolume(volume);
    };
    apply(*m_VOSFX, m_VOSFXVolume);
    apply(*m_UISFX, m_SFXVolume);
    for (const auto& source : m_SFXSources) apply(*source, m_SFXVolume);
    // Looping effects get only the flag: each has a volume of its own and may be fading, and
    // m_SFXVolume would override both.
    for (const auto& [tag, effect] : m_LoopingSFXs)
        for (AudioSource* source : effect.Sources()) source->SetMuted(mute);
    OnSFXStatusChanged(mute);
}

void AudioManager::PauseAll() {
    PauseAllLoopingSFX();
    PauseMusic();
    PauseSFX();
    PauseUIMusic();
    PauseUISFX();
    PauseVOSFX();
}

// Undoes PauseAll channel by channel. A channel that is added to one of the two belongs in the
// other as well, or it stays silent after the focus returns.
void AudioManager::ResumeAll() {
    ResumeAllLoopingSFX();
    PlayMusic();
    ResumeSFX();
    PlayUIMusic();
    ResumeUISFX();
    ResumeVOSFX();
}

void AudioManager::StopAllAudio() {
    StopAllLoopingSFX();
    StopSFX();
    StopMusic(false);
    StopUIMusic(false);
}

void AudioManager::OnFocus(bool isFocused) {
    if (isFocused) { // even if focus changes aren't handled any more: the game would stay silent
        // The exchange reads and clears the flag in one step, so gaining the focus resumes sound
        // only if losing it had paused it.
        if (std::exchange(m_IsHandlingApplicationPause, false)) ResumeAll();
    } else if (ShouldHandleFocusChange && !PauseManager::Instance().IsPaused()) {
        // Not reached while the game is paused: the focus would otherwise bring back effects and
        // voice that the pause keeps silent.
        m_IsHandlingApplicationPause = true;
        PauseAll();
    }
}

void AudioManagerPauseHandler::OnPaused() {
    // UI sounds aren't paused here. OnResumed has to undo the same three calls.
    m_AudioManager->PauseSFX();
    m_AudioManager->PauseAllLoopingSFX();
    m_AudioManager->PauseVOSFX();
}

void AudioManagerPauseHandler::OnResumed() {
    m_AudioManager->ResumeSFX();
    m_AudioManager->ResumeAllLoopingSFX();
    m_AudioManager->ResumeVOSFX();
}

// --- Start-up

class AudioManagerSettings final : public ModuleSettings {
public:
    static void Describe(Type<AudioManagerSettings>& type) {
        type.Inherits<ModuleSettings>();
        type.Field("m_IsVoiceoverLocalized", &AudioManagerSettings::m_IsVoiceoverLocalized);
        type.Field("m_Ambience", &AudioManagerSettings::m_Ambience);
    }
    bool IsVoiceoverLocalized() const { return m_IsVoiceoverLocalized; }
    const SoundClip& Ambience() const { return m_Ambience; }

private:
    bool m_IsVoiceoverLocalized = true;
    SoundClip m_Ambience; // loops in the background, so that it is never completely silent
};
REGISTER_TYPE(AudioManagerSettings)

class AudioManagerInitializer final : public ModuleInitializerOf<AudioManagerSettings> {
protected:
    void InitializeModule() override {
        AudioManager& audio = AudioManager::Instance();
        audio.SetUseLocalizedVO(m_Settings->IsVoiceoverLocalized());
        // The handler sits on the manager's own object, because its OnCreate looks the
        // AudioManager up with FindComponent. Running the initializer again doesn't add a second
        // one.
        audio.Owner().GetOrAddComponent<AudioManagerPauseHandler>();
        // The UI music channel loops and is separate from the two music sources, so the ambience
        // goes on when PlayMusic changes tracks.
        audio.PlayUIMusic(m_Settings->Ambience());
        OnSuccess();
    }
    // Looks at the instance and not at a flag of its own, so it is also true when other code has
    // brought the AudioManager up first.
    bool IsModuleInitialized() const override { return !AudioManager::IsInstanceNull(); }
};
REGISTER_TYPE(AudioManagerInitializer)

} // namespace Plumo
