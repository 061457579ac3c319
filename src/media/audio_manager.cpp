#include "media/audio_manager.h"

#include "core/core_services.h"
#include "core/delay_call.h"
#include "core/module_initializer.h"
#include "engine/clock.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/resources.h"
#include "engine/scene_object.h"
#include "localization/localization_service.h"
#include "media/vo_controller.h"
#include "persistence/save_manager.h"

#include <algorithm>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(AudioManager)
REGISTER_TYPE(AudioManagerPauseHandler)

void AudioManager::Describe(Type<AudioManager>& type) { type.Inherits<SubjectObserver>(); }

// --- Finding clips

static AudioManager::Clip Find(const std::string& folder, const std::string& path, bool isLocalized) {
    if (path.empty()) return nullptr;
    const auto* languages = isLocalized ? CoreServices::Get<ILocalizationService>() : nullptr;
    if (languages && languages->GetLocale())
        for (const auto& locale : languages->GetFallbacks(languages->GetLocale()))
            if (locale)
                if (auto clip = Resources::Load<AudioClip>(folder + locale->ID() + "/" + path)) return clip;
    if (auto clip = Resources::Load<AudioClip>(folder + path)) return clip;
    return Resources::Load<AudioClip>(path);
}

AudioManager::Clip AudioManager::FindMusic(const std::string& path) { return Find("Audio/Music/", path, false); }
AudioManager::Clip AudioManager::FindSFX(const std::string& path, bool isLocalized) {
    return Find("Audio/SFX/", path, isLocalized);
}
AudioManager::Clip AudioManager::FindVO(const std::string& path, bool isLocalized) {
    return Find("Audio/VO/", path, isLocalized);
}

// --- Beginning and end

AudioSource& AudioManager::AddSource(SceneObject& object, float volume, bool loops) {
    AudioSource& source = object.AddComponent<AudioSource>();
    source.SetVolume(volume);
    source.SetLooping(loops);
    return source;
}

void AudioManager::Initialize() {
    if (!IsInstanceNull() && &Instance() != this) return; // a second one stays silent
    SingletonComponent::Initialize();
    SceneObject& music = SceneObject::Create("MusicSources", &Self());
    m_Music1 = &AddSource(SceneObject::Create("Music1", &music), m_MusicVolume);
    m_Music2 = &AddSource(SceneObject::Create("Music2", &music), m_MusicVolume);
    m_UIMusic = &AddSource(SceneObject::Create("UIMusic", &music), m_MusicVolume, true);
    m_VOSFX = &AddSource(Self(), m_VOSFXVolume);
    m_UISFX = &AddSource(Self(), m_SFXVolume);
    CoreServices::Set<ISoundEffects>(this);
    CoreServices::Set<IVoiceOver>(this);
    SaveManager& saved = SaveManager::Instance();
    EnableVO(saved.IsVOSFXOn());
    MuteMusic(!saved.IsMusicOn());
    MuteSFX(!saved.IsSFXOn());
}

void AudioManager::Clear() {
    StopAllRoutines();
    m_LoopingRoutines.clear();
    m_LoopingSFXs.clear();
    SingletonComponent::Clear();
}

// --- Fades

void AudioManager::SetFadedVolume(const AudioFadeParams& params, float volume) {
    const bool isMuted = params.Tag.empty() ? m_IsMusicMuted : m_IsSFXMuted; // the fade goes on, unheard
    params.Source->SetVolume(isMuted ? 0 : volume);
}

Routine AudioManager::FadeIn(AudioFadeParams params) {
    if (!params.Source || !params.Source->Clip()) co_return;
    if (params.StopOnEnd) params.Source->PlayOneShot(params.Source->Clip());
    else params.Source->Play();
    const float duration = m_FadeTime;
    for (float elapsed = Clock::Delta(); elapsed < duration && params.Source; elapsed += Clock::Delta()) {
        SetFadedVolume(params, Lerp(params.InitialVolume, params.EndVolume, elapsed / duration));
        co_await NextFrame();
    }
    if (params.Source) SetFadedVolume(params, params.EndVolume);
    if (!params.Tag.empty()) m_LoopingRoutines.erase(params.Tag);
}

Routine AudioManager::FadeOut(AudioFadeParams params) {
    if (!params.Source || !params.Source->Clip()) co_return;
    if (!params.Tag.empty()) m_FadingSFXs.insert(params.Tag);
    const float duration = m_FadeTime;
    for (float elapsed = Clock::Delta(); elapsed < duration && params.Source; elapsed += Clock::Delta()) {
        SetFadedVolume(params, Lerp(params.InitialVolume, params.EndVolume, elapsed / duration));
        co_await NextFrame();
    }
    if (params.Source) {
        SetFadedVolume(params, params.EndVolume);
        if (params.StopOnEnd) params.Source->SetClip(nullptr);
        else params.Source->Pause();
    }
    if (!params.Tag.empty()) RemoveLoopingSFX(params.Tag);
}

void AudioManager::StopFade(FadeSlot& slot) {
    if (slot.Running) slot.Running->Stop();
    slot = {};
}

void AudioManager::StartFade(FadeSlot& slot, AudioFadeParams params, bool isFadeIn) {
    StopFade(slot);
    slot.Params = params;
    slot.Running = isFadeIn ? StartRoutine(FadeIn(std::move(params))) : StartRoutine(FadeOut(std::move(params)));
}

// --- Music

void AudioManager::PlayMusic(const std::string& path, bool crossFade, std::optional<float> volume) {
    PlayMusic(FindMusic(path), crossFade, volume);
}

void AudioManager::PlayMusic(const Clip& clip, bool crossFade, std::optional<float> volume, bool playOneShot, int timeSamples) {
    if (!clip) return;
    const float before = CurrentMusicVolume(), now = volume.value_or(m_MusicVolume);
    m_CustomMusicVolume = now != m_MusicVolume ? std::optional(now) : std::nullopt;
    const bool isPlaying = (m_Music1->IsPlaying() && m_Music1->Clip() == clip) ||
                           (m_Music2->IsPlaying() && m_Music2->Clip() == clip);
    const bool isLeaving = m_MusicFadeOut.Running && m_MusicFadeOut.Running->IsWaiting() && m_MusicFadeOut.Params.Source &&
                           m_MusicFadeOut.Params.Source->Clip() == clip;
    if (isPlaying && !isLeaving) return;

    if (!crossFade || m_IsMusicPaused || m_IsMusicMuted) {
        StopFade(m_MusicFadeIn); // one that went on would take the new track away
        StopFade(m_MusicFadeOut);
        if (!m_IsMusicMuted) m_Music1->SetVolume(now);
        m_Music1->SetClip(nullptr);
        m_Music1->SetClip(clip);
        m_Music1->SetTimeSamples(timeSamples);
        if (!m_IsMusicPaused) playOneShot ? m_Music1->PlayOneShot(clip) : m_Music1->Play();
        m_Music2->SetClip(nullptr);
        return;
    }
    const bool isSecondNext = m_Music1->IsPlaying() && !m_Music2->IsPlaying();
    AudioSource& next = isSecondNext ? *m_Music2 : *m_Music1;
    AudioSource& other = isSecondNext ? *m_Music1 : *m_Music2;
    const bool isAnyPlaying = IsPlayingMusic();
    next.SetClip(nullptr);
    next.SetClip(clip);
    next.SetTimeSamples(timeSamples);
    if (isAnyPlaying) StartFade(m_MusicFadeOut, {"", &other, before, 0, true}, false);
    else other.SetClip(nullptr);
    StartFade(m_MusicFadeIn, {"", &next, 0, now, playOneShot}, true);
}

void AudioManager::PlayMusic() {
    AudioSource& source = m_Music2->Clip() ? *m_Music2 : *m_Music1;
    if (source.Clip()) source.UnPause();
    m_IsMusicPaused = false;
}

void AudioManager::PauseMusic() {
    if (IsPlayingMusic()) (m_Music2->IsPlaying() ? m_Music2 : m_Music1)->Pause();
    m_IsMusicPaused = true;
}

void AudioManager::StopMusic(bool fadeOut) {
    if (!fadeOut || m_IsMusicMuted) {
        StopFade(m_MusicFadeIn);
        StopFade(m_MusicFadeOut);
        m_Music1->SetClip(nullptr);
        m_Music2->SetClip(nullptr);
        return;
    }
    const bool isFirst = m_Music1->IsPlaying() && !m_Music2->IsPlaying();
    AudioSource& playing = isFirst ? *m_Music1 : *m_Music2;
    const bool isAnyPlaying = IsPlayingMusic();
    (isFirst ? m_Music2 : m_Music1)->SetClip(nullptr);
    StopFade(m_MusicFadeIn); // it would raise what fades out here
    if (isAnyPlaying) StartFade(m_MusicFadeOut, {"", &playing, playing.Volume(), 0, true}, false);
}

void AudioManager::SetMusicAsLooping(bool loop) {
    m_Music1->SetLooping(loop);
    m_Music2->SetLooping(loop);
}

void AudioManager::SetMusicVolume(float volume) {
    if (!m_IsMusicMuted) (m_Music2->IsPlaying() ? m_Music2 : m_Music1)->SetVolume(volume);
}

std::string AudioManager::PlayingMusicClipName() const {
    const auto& clip = (m_Music2->IsPlaying() ? m_Music2 : m_Music1)->Clip();
    return clip ? clip->Name() : std::string();
}

// --- Effects

// Sounding, or held part-way.
static bool IsBusy(const AudioSource& source) {
    const float time = source.Time();
    return source.IsPlaying() || (source.Clip() && time > 0 && time < source.Clip()->Length());
}

void AudioManager::PlaySFX(const std::string& path, bool isLocalized, float delay, float volume) {
    if (!m_IsPausedSFX) PlaySFX(FindSFX(path, isLocalized), delay, volume);
}

void AudioManager::PlaySFX(const Clip& clip, float delay, float volume) {
    if (!clip || m_IsPausedSFX) return;
    if (delay <= 0) return PlayNow(clip, volume);
    if (m_DelayedSFX) m_DelayedSFX->Stop();
    m_DelayedSFX = StartRoutine(PlayLater(clip, delay, volume));
}

Routine AudioManager::PlayLater(Clip clip, float delay, float volume) {
    co_await Seconds(delay);
    PlayNow(clip, volume);
}

void AudioManager::PlayRandomSFX(const std::vector<Clip>& clips) {
    if (!clips.empty()) PlaySFX(clips[size_t(Random::Int(0, int(clips.size())))]);
}

// The next source only when the last one still sounds; the eleventh effect cuts the oldest off.
AudioSource& AudioManager::ChooseSource() {
    const int count = int(m_SFXSources.size());
    if (m_CurrentSFXSource < 0 || m_CurrentSFXSource >= count || IsBusy(*m_SFXSources[size_t(m_CurrentSFXSource)]))
        ++m_CurrentSFXSource;
    if (m_CurrentSFXSource >= MAX_SFX_AUDIO_SOURCE) m_CurrentSFXSource = 0;
    if (m_CurrentSFXSource >= count) m_SFXSources.push_back(&AddSource(Self(), m_SFXVolume));
    return *m_SFXSources[size_t(m_CurrentSFXSource)];
}

void AudioManager::PlayNow(const Clip& clip, float volume) {
    AudioSource& source = ChooseSource();
    source.Stop();
    source.SetClip(clip);
    source.SetPitch(1);
    source.SetVolume(m_IsSFXMuted ? 0 : volume);
    source.Play();
}

bool AudioManager::IsSFXPlaying(const Clip& clip) const {
    return std::ranges::any_of(m_SFXSources, [&](const auto& source) { return source->Clip() == clip && source->IsPlaying(); });
}

bool AudioManager::IsSFXPlaying(std::string_view name) const {
    return std::ranges::any_of(m_SFXSources, [&](const auto& source) {
        return source->IsPlaying() && source->Clip() && source->Clip()->Name() == name;
    });
}

void AudioManager::StopSFX() {
    for (const auto& source : m_SFXSources) source->Stop();
}

void AudioManager::StopSFX(const Clip& clip) {
    for (const auto& source : m_SFXSources)
        if (source->Clip() == clip) source->Stop();
}

void AudioManager::PauseSFX() {
    if (std::exchange(m_IsPausedSFX, true)) return;
    for (const auto& source : m_SFXSources) source->Pause();
}

void AudioManager::ResumeSFX() {
    if (!std::exchange(m_IsPausedSFX, false)) return;
    for (const auto& source : m_SFXSources)
        if (IsBusy(*source)) source->UnPause();
}

void AudioManager::PlayUISFX(const Clip& clip, bool playOneShot) {
    if (!clip) return;
    if (playOneShot) return m_UISFX->PlayOneShot(clip);
    m_UISFX->SetClip(clip);
    m_UISFX->Play();
}

void AudioManager::StopUISFX() { m_UISFX->SetClip(nullptr), m_UISFX->Stop(); }

// --- Looping effects

std::vector<AudioSource*> AudioManager::LoopingSFX::Sources() const {
    std::vector<AudioSource*> sources;
    for (const auto& source : {Begin, Loop, End})
        if (source) sources.push_back(source.Get());
    return sources;
}

void AudioManager::LoopingSFX::Play() {
    if (!Begin) return Loop->Play();
    if (Begin->IsPlaying() || Loop->IsPlaying()) return;
    Begin->Play();
    Loop->PlayDelayed(float(Begin->Clip()->Length()));
}

void AudioManager::LoopingSFX::Stop() {
    if (Begin) Begin->Stop();
    Loop->Stop();
    if (End && !End->IsPlaying()) End->Play();
}

void AudioManager::PlayLoopingSFX(const std::string& tag, const std::string& path, float volume, bool fadeIn) {
    PlayLoopingSFX(tag, nullptr, FindSFX(path), nullptr, volume, fadeIn);
}

void AudioManager::PlayLoopingSFX(const std::string& tag, const Clip& loop, float volume, bool fadeIn) {
    PlayLoopingSFX(tag, nullptr, loop, nullptr, volume, fadeIn);
}

void AudioManager::PlayLoopingSFX(const std::string& tag, const Clip& begin, const Clip& loop, const Clip& end, float volume,
                                  bool fadeIn) {
    if (!loop) return;
    const auto [entry, isNew] = m_LoopingSFXs.try_emplace(tag);
    LoopingSFX& effect = entry->second;
    if (isNew) {
        const auto add = [&](const Clip& clip, bool loops) {
            AudioSource& source = AddSource(Self(), m_IsSFXMuted ? 0 : volume, loops);
            source.SetClip(clip);
            return &source;
        };
        if (begin && !fadeIn) effect.Begin = add(begin, false);
        effect.Loop = add(loop, true);
        if (end && !fadeIn) effect.End = add(end, false);
        effect.Volume = volume;
    } else {
        Log::Warning("Can't play the looping SFX, \"" + tag + "\" already exists in the AudioManager.");
        if (m_IsPausedLoopingSFX) return;
        for (AudioSource* source : effect.Sources()) source->Stop();
    }
    if (m_IsPausedLoopingSFX) return;
    StopLoopingRoutine(tag);
    if (fadeIn && !m_IsSFXMuted) StartLoopingRoutine(tag, FadeIn({tag, effect.Loop, 0, volume, false}));
    else effect.Play();
}

void AudioManager::StopLoopingSFX(const std::string& tag, bool fadeOut) {
    const auto found = m_LoopingSFXs.find(tag);
    if (found == m_LoopingSFXs.end() || m_FadingSFXs.contains(tag)) return;
    LoopingSFX& effect = found->second;
    if (fadeOut && !m_IsSFXMuted) {
        StartLoopingRoutine(tag, FadeOut({tag, effect.Loop, effect.Volume, 0, true}));
    } else {
        effect.Stop();
        StartLoopingRoutine(tag, RemoveWhenSilent(tag));
    }
}

Routine AudioManager::RemoveWhenSilent(std::string tag) {
    for (bool isHeard = true; isHeard;) {
        co_await NextFrame();
        const auto found = m_LoopingSFXs.find(tag);
        if (found == m_LoopingSFXs.end()) co_return;
        isHeard = std::ranges::any_of(found->second.Sources(), [](const AudioSource* source) {
            return source->IsPlaying() || source->TimeSamples() > 0;
        });
    }
    RemoveLoopingSFX(tag);
}

void AudioManager::RemoveLoopingSFX(const std::string& tag) {
    StopLoopingRoutine(tag);
    const auto found = m_LoopingSFXs.find(tag);
    if (found == m_LoopingSFXs.end()) return;
    for (AudioSource* source : found->second.Sources()) {
        source->Stop();
        Destroy(source);
    }
    m_LoopingSFXs.erase(found);
}

void AudioManager::StopAllLoopingSFX() {
    while (!m_LoopingSFXs.empty()) {
        const std::string tag = m_LoopingSFXs.begin()->first;
        RemoveLoopingSFX(tag);
    }
}

void AudioManager::PauseAllLoopingSFX() {
    if (std::exchange(m_IsPausedLoopingSFX, true)) return;
    for (auto& [tag, effect] : m_LoopingSFXs)
        for (AudioSource* source : effect.Sources()) source->Pause();
}

void AudioManager::ResumeAllLoopingSFX() {
    if (!std::exchange(m_IsPausedLoopingSFX, false)) return;
    for (auto& [tag, effect] : m_LoopingSFXs)
        for (AudioSource* source : effect.Sources()) {
            if (!m_IsSFXMuted) source->SetVolume(effect.Volume);
            if (source->TimeSamples() == 0) continue;
            source->UnPause(); // only the part that was heard
            break;
        }
}

void AudioManager::StartLoopingRoutine(const std::string& tag, Routine routine) {
    StopLoopingRoutine(tag);
    auto running = std::make_shared<StoppableCoroutine>(std::make_shared<Routine>(std::move(routine)), true);
    m_LoopingRoutines[tag] = running;
    running->Running = StartRoutine(running);
}

void AudioManager::StopLoopingRoutine(const std::string& tag) {
    m_FadingSFXs.erase(tag); // a fade that is cancelled is no fade any more
    const auto found = m_LoopingRoutines.find(tag);
    if (found == m_LoopingRoutines.end()) return;
    found->second->Stop();
    m_LoopingRoutines.erase(found);
}

// --- The voice

bool AudioManager::PlayVO(std::string_view path, bool forced) {
    return VOController::Instance().PlayVO({std::string(path), !forced, forced});
}

bool AudioManager::PlayVOSFXWithCallback(const std::string& path, VOSFXCompleteDelegate completed) {
    if (m_IsPausedVOSFX || !m_IsVOEnabled) return false;
    const Clip clip = FindVO(path, m_UseLocalizedVO);
    if (!clip) {
        if (completed.IsAlive()) completed();
        return false;
    }
    m_SFXCompletedDelegate = std::move(completed);
    m_VOSFX->Stop();
    m_VOSFX->SetClip(clip);
    m_VOSFX->SetVolume(m_IsSFXMuted ? 0 : m_VOSFXVolume);
    m_VOSFX->Play();
    ++m_PendingVOEnds;
    DelayCall::BySeconds(float(clip->Length()), {this, &AudioManager::OnVOSFXOver});
    return true;
}

void AudioManager::OnVOSFXOver() {
    if (--m_PendingVOEnds > 0) return;
    const VOSFXCompleteDelegate completed = std::exchange(m_SFXCompletedDelegate, nullptr);
    if (completed.IsAlive()) completed();
}

void AudioManager::StopVOSFX() { m_VOSFX->Stop(), m_VOSFX->SetClip(nullptr); }

void AudioManager::PauseVOSFX() {
    if (!std::exchange(m_IsPausedVOSFX, true)) m_VOSFX->Pause();
}

void AudioManager::ResumeVOSFX() {
    if (std::exchange(m_IsPausedVOSFX, false) && IsBusy(*m_VOSFX)) m_VOSFX->UnPause();
}

void AudioManager::EnableVO(bool enable) {
    if (m_IsVOEnabled == enable) return;
    m_IsVOEnabled = enable;
    if (!enable) m_VOSFX->Stop();
    m_VOSFX->SetVolume(enable ? m_VOSFXVolume : 0);
}

// --- Everything

void AudioManager::MuteMusic(bool mute) {
    if (m_IsMusicMuted == mute) return;
    m_IsMusicMuted = mute;
    for (const auto& source : {m_Music1, m_Music2, m_UIMusic}) source->SetVolume(mute ? 0 : CurrentMusicVolume());
    OnMusicStatusChanged(mute);
}

void AudioManager::MuteSFX(bool mute) {
    if (m_IsSFXMuted == mute) return;
    m_IsSFXMuted = mute;
    m_VOSFX->SetVolume(mute ? 0 : m_VOSFXVolume);
    m_UISFX->SetVolume(mute ? 0 : m_SFXVolume);
    for (const auto& source : m_SFXSources) source->SetVolume(mute ? 0 : m_SFXVolume);
    for (auto& [tag, effect] : m_LoopingSFXs)
        for (AudioSource* source : effect.Sources()) source->SetVolume(mute ? 0 : effect.Volume);
    OnSFXStatusChanged(mute);
}

void AudioManager::PauseAll() {
    PauseAllLoopingSFX();
    PauseMusic();
    PauseSFX();
    m_UIMusic->Pause();
    m_UISFX->Pause();
    PauseVOSFX();
}

void AudioManager::ResumeAll() {
    ResumeAllLoopingSFX();
    PlayMusic();
    ResumeSFX();
    if (m_UIMusic->Clip()) m_UIMusic->UnPause();
    if (IsBusy(*m_UISFX)) m_UISFX->UnPause();
    ResumeVOSFX();
}

void AudioManager::StopAllAudio() {
    StopAllLoopingSFX();
    StopSFX();
    StopMusic(false);
    m_UIMusic->SetClip(nullptr);
}

void AudioManager::OnFocus(bool isFocused) {
    if (!ShouldHandleFocusChange) return;
    if (!isFocused && !PauseManager::Instance().IsPaused()) {
        m_IsHandlingApplicationPause = true;
        PauseAll();
    } else if (isFocused && std::exchange(m_IsHandlingApplicationPause, false)) {
        ResumeAll();
    }
}

void AudioManagerPauseHandler::OnPaused() {
    AudioManager* audio = FindComponent<AudioManager>();
    audio->PauseSFX();
    audio->PauseAllLoopingSFX();
    audio->PauseVOSFX();
}

void AudioManagerPauseHandler::OnResumed() {
    AudioManager* audio = FindComponent<AudioManager>();
    audio->ResumeSFX();
    audio->ResumeAllLoopingSFX();
    audio->ResumeVOSFX();
}

// --- Start-up

class AudioManagerSettings final : public ModuleSettings {
public:
    static void Describe(Type<AudioManagerSettings>& type) {
        type.Inherits<ModuleSettings>();
        type.Field("m_IsVoiceoverLocalized", &AudioManagerSettings::m_IsVoiceoverLocalized);
    }
    bool m_IsVoiceoverLocalized = true;
};
REGISTER_TYPE(AudioManagerSettings)

class AudioManagerInitializer final : public ModuleInitializerOf<AudioManagerSettings> {
public:
    static void Describe(Type<AudioManagerInitializer>& type) { type.Inherits<ModuleInitializer>(); }

protected:
    void InitializeModule() override {
        AudioManager& audio = AudioManager::Instance();
        audio.SetUseLocalizedVO(m_Settings->m_IsVoiceoverLocalized);
        audio.Self().GetOrAddComponent<AudioManagerPauseHandler>();
        OnSuccess();
    }
    bool IsModuleInitialized() const override { return !AudioManager::IsInstanceNull(); }
};
REGISTER_TYPE(AudioManagerInitializer)

} // namespace Plumo
