/*
 * Drives the engine's film player from a VideoResource and passes its events on together with that
 * resource. Play and Prepare go through Configure, which sets up the film, then the sound, then
 * the picture. A film with an http address is fetched into a file first, and OnDownloaded then
 * calls the same method again. m_Resource holds the latest request and is what the download, the
 * setup and the events refer to. Handlers are attached only while the component is enabled.
 */
#include "video/player/plumo_video_player.h"

#include "core/start/core_services.h"
#include "engine/host/files.h"
#include "engine/host/http.h"
#include "engine/objects/log.h"
#include "localization/localization_service.h"
#include "media/audio_manager.h"
#include "video/player/video_player_view.h"

#include <algorithm>

namespace PlumoStudios::Videos {

using namespace engine;

REGISTER_TYPE(PlumoVideoPlayer)

void PlumoVideoPlayer::Describe(Type<PlumoVideoPlayer>& type) {
    type.Inherits<Component>();
    type.Field("m_AudioTarget", &PlumoVideoPlayer::m_AudioTarget);
    type.Field("m_VideoTarget", &PlumoVideoPlayer::m_VideoTarget);
    type.Field("m_Player", &PlumoVideoPlayer::m_Player);
    type.Field("m_ReleaseVideoTextureOnDestroy", &PlumoVideoPlayer::m_ReleaseVideoTextureOnDestroy);
}

// One list serves for attaching and detaching, so a handler added here is also removed on disable.
// OnFilmEnded isn't among them: ConfigurePlayer hands it over for each film.
void PlumoVideoPlayer::Listen(bool isListening) {
    if (m_Player) {
        m_Player->OnPrepared.Listen(isListening, {this, &PlumoVideoPlayer::OnPrepareCompleted});
        m_Player->OnStarted.Listen(isListening, {this, &PlumoVideoPlayer::OnStarted});
        m_Player->OnPicture.Listen(isListening, {this, &PlumoVideoPlayer::OnFrameReady});
        m_Player->OnEndReached.Listen(isListening, {this, &PlumoVideoPlayer::OnLoopPointReached});
        m_Player->OnSeekCompleted.Listen(isListening, {this, &PlumoVideoPlayer::OnSeekCompleted});
    }
    if (m_AudioTarget)
        m_AudioTarget->Modified.Listen(isListening, {this, &PlumoVideoPlayer::OnAudioTargetModified});
    if (m_VideoTarget)
        m_VideoTarget->Modified.Listen(isListening, {this, &PlumoVideoPlayer::OnVideoTargetModified});
}

// Each member of VideoPlayerCallbacks needs its line here, or its handler is never called.
void PlumoVideoPlayer::Add(const VideoPlayerCallbacks& callbacks) {
    ErrorReceived.Add(callbacks.ErrorReceived);
    FrameReady.Add(callbacks.FrameReady);
    FrameDropped.Add(callbacks.FrameDropped);
    PlaybackCompleted.Add(callbacks.PlaybackCompleted);
    PlaybackLooped.Add(callbacks.PlaybackLooped);
    PlaybackSkipped.Add(callbacks.PlaybackSkipped);
    PlaybackStarted.Add(callbacks.PlaybackStarted);
    PrepareCompleted.Add(callbacks.PrepareCompleted);
    SeekCompleted.Add(callbacks.SeekCompleted);
}

// --- Transport

void PlumoVideoPlayer::Play(VideoResource* resource) {
    // Configure gets this very method, to call it again after a download; until then it returns
    // false and nothing plays.
    if (Configure(resource, &PlumoVideoPlayer::Play)) m_Player->Play();
}

void PlumoVideoPlayer::Prepare(VideoResource* resource) {
    if (Configure(resource, &PlumoVideoPlayer::Prepare)) m_Player->Prepare();
}

void PlumoVideoPlayer::Pause() {
    if (m_Player) m_Player->Pause();
    if (m_AudioTarget) m_AudioTarget->OnPlaybackPaused();
}

void PlumoVideoPlayer::Resume() {
    // Goes straight to the engine's player, because Play(resource) would set the time back to
    // m_StartTime.
    if (m_Player) m_Player->Play();
    if (m_AudioTarget) m_AudioTarget->OnPlaybackResumed();
}

void PlumoVideoPlayer::Stop() {
    // Without a request, a later Play of a film that isn't fetched yet starts a new download.
    m_Request = nullptr;
    if (m_Player) m_Player->Stop();
    if (m_AudioTarget) m_AudioTarget->OnPlaybackStopped();
}

void PlumoVideoPlayer::Skip() {
    // Stopping comes before the event, so a handler can start another film without having it
    // stopped right after.
    Stop();
    PlaybackSkipped(m_Resource.Get());
}

void PlumoVideoPlayer::OnFocus(bool isFocused) {
    if (!m_Player) return;
    if (!isFocused && m_Player->IsPlaying()) {
        m_HasLostFocus = true;
        Pause();
    } else if (isFocused && std::exchange(m_HasLostFocus, false) && m_Player->IsPaused()) {
        Resume(); // a film that the viewer paused stays paused
    }
}

double PlumoVideoPlayer::GetDuration(const Film* clip) { return clip ? clip->Length() : 0; }

float PlumoVideoPlayer::GetNormalizedTime() const {
    // Without a player or a film the length is zero, and the next line neither uses the player nor
    // divides. 30 seconds of 120 give 0.25.
    const double length = m_Player ? GetDuration(m_Player->GetFilm().get()) : 0;
    return length > 0 ? float(std::clamp(m_Player->Time() / length, 0.0, 1.0)) : 0;
}

void PlumoVideoPlayer::SetNormalizedTime(float ratio) {
    if (m_Player) m_Player->SetTime(GetDuration(m_Player->GetFilm().get()) * std::clamp(ratio, 0.0f, 1.0f));
}

// --- Configuring the engine's player

bool PlumoVideoPlayer::Configure(VideoResource* resource, PlayFunction onDownloaded) {
    // Stored before any return, since OnDownloaded continues with the resource that was asked for
    // last.
    m_Resource = resource;
    if (!m_Player || !resource) return false;
    // The prefix covers https, too; any other address is opened as a file. Once OnDownloaded has
    // noted the address in m_DownloadedUrl, the second call gets past this test.
    const std::string& url = resource->m_Url;
    if (resource->m_Source == VideoResources::eVideoSource::URL && url.starts_with("http") &&
        url != m_DownloadedUrl) {
        // Updated even while the same film is on its way: Prepare followed by Play shares one
        // download, and the film plays when it arrives.
        m_OnDownloaded = onDownloaded;
        if (!m_Request || m_Request->Url != url) Download(url);
        return false;
    }
    m_Request = nullptr;
    // The film must be set first, because the sound is chosen from its tracks and the picture is
    // the player's texture.
    ConfigurePlayer();
    ConfigureAudioOutput();
    ConfigureVideoOutput();
    return true;
}

void PlumoVideoPlayer::Download(const std::string& url) {
    m_Player->SetFilm(nullptr); // the previous film may come from the same file
    m_Request = HttpRequest::Make(url);
    m_Request->MaxRedirects = 3;
    // The object's id keeps players from overwriting each other's films. Each player holds one
    // film at a time: playing A, B and A again, each to its end, downloads three times.
    m_Request->File = m_DownloadedFile = "Videos/Fetched" + std::to_string(Owner().Id());
    m_Request->OnDone.Add(this, &PlumoVideoPlayer::OnDownloaded);
    m_Request->Send();
}

void PlumoVideoPlayer::OnDownloaded(HttpRequest& request) {
    const bool isDownloaded = !request.IsNetworkError() && !request.IsHttpError();
    // Noted before the method is called again, as Configure would otherwise ask for the same
    // download once more.
    m_DownloadedUrl = isDownloaded ? request.Url : "";
    if (isDownloaded) return (this->*m_OnDownloaded)(m_Resource.Get());
    Log::Warning("A film can't be downloaded: " +
                 (request.IsHttpError() ? std::to_string(request.Status()) : request.Error()));
    // Cleared before the error is raised, so that a handler may try the same address again at
    // once.
    m_Request = nullptr;
    OnFilmEnded(eFilmEnd::FAILED);
}

void PlumoVideoPlayer::ConfigurePlayer() {
    const std::string file =
        m_Resource->m_Url == m_DownloadedUrl ? Files::ResolvePath(m_DownloadedFile) : m_Resource->m_Url;
    // A file that is already open is kept, which saves a prepared film. Downloads share one path,
    // so the comparison by file works for them only because Download has taken the previous film
    // from the player.
    std::shared_ptr<Film> film = m_Player->GetFilm();
    if (m_Resource->m_Source == VideoResources::eVideoSource::CLIP)
        film = m_Resource->GetVideoClip();
    else if (!film || film->File() != file)
        film = Film::LoadFile(file);
    // Setting the same film again would undo Prepare.
    if (!film || film != m_Player->GetFilm()) m_Player->SetFilm(film);
    m_Player->SetLooping(m_Resource->m_IsLooping);
    m_Player->SetSpeed(m_Resource->m_PlaybackSpeed);
    m_Player->SetTime(m_Resource->m_StartTime);
    m_Player->ReportEnd({this, &PlumoVideoPlayer::OnFilmEnded});
    // The first picture is reported for every film, because OnFrameReady fits the target to the
    // film at that point.
    m_SendsFrameReady = true;
    // No frame yet, so a film that starts at frame 300 doesn't count as having dropped the earlier
    // ones.
    m_LastFrame = -1;
}

void PlumoVideoPlayer::ConfigureAudioOutput() {
    // Also runs when the target reports a change, which can happen before there is a resource.
    if (!m_Player || !m_AudioTarget) return;
    const auto track = size_t(GetLocalizedAudioTrackIndex(m_Resource.Get(), 0));
    // The target's volume and the track's are multiplied: 0.8 and 0.5 give 0.4.
    float volume = m_AudioTarget->Volume();
    if (m_Resource && track < m_Resource->m_AudioTracks.size())
        volume *= m_Resource->m_AudioTracks[track].m_Volume;

    AudioSource* source = m_AudioTarget->GetAudioSource();
    m_Player->SetSound(source);
    if (!source) return;
    const Film* film = m_Player->GetFilm().get();
    const bool isSeparate = m_Resource && m_Resource->m_AudioClip;
    // A separate clip of the resource wins over the film's own tracks. A track number beyond the
    // film's tracks leaves the source without a clip.
    source->SetClip(isSeparate                              ? m_Resource->m_AudioClip
                    : film && track < film->Tracks().size() ? film->Tracks()[track].Sound
                                                            : nullptr);
    source->SetLooping(isSeparate && m_Player->IsLooping()); // the film's own sound loops with the film
    source->SetVolume(volume);
    // Only targets in the AUDIO_SOURCE mode follow the music setting; a DIRECT one stays audible.
    source->SetMuted(m_AudioTarget->OutputMode() == Output::Audio::eAudioOutputMode::AUDIO_SOURCE &&
                     !Plumo::AudioManager::IsInstanceNull() &&
                     Plumo::AudioManager::Instance().IsMusicMuted());
}

void PlumoVideoPlayer::ConfigureVideoOutput() {
    if (m_Player && m_VideoTarget) m_VideoTarget->Show(m_Player->GetTexture());
}

// The first language in the user's order that the film has wins: with FRE, ENG and a film in ENG
// and GER, FRE isn't found and the index of ENG is returned.
int PlumoVideoPlayer::GetLocalizedAudioTrackIndex(const VideoResource* resource, int defaultValue) {
    if (!resource) return defaultValue;
    for (const std::string& language : Localization::LocalizationUtility::GetFallbackLanguageIdentifiers()) {
        const int index = resource->GetAudioLanguageIndex(language);
        if (index != VideoResource::INDEX_NOT_FOUND) return index;
    }
    return defaultValue;
}

std::vector<std::string> Localization::LocalizationUtility::GetFallbackLanguageIdentifiers() {
    std::vector<std::string> identifiers;
    const auto* localization = Plumo::CoreServices::Get<Plumo::ILocalizationService>();
    // An empty list makes the caller use its default track.
    if (!localization || !localization->GetLocale()) return identifiers;
    for (const auto& locale : localization->GetFallbacks(localization->GetLocale()))
        if (locale) identifiers.emplace_back(NameOf(locale->GetLanguage().Alpha3B));
    return identifiers;
}

// --- Events of the engine's player

void PlumoVideoPlayer::OnStarted() {
    if (m_AudioTarget) m_AudioTarget->OnPlaybackStarted();
    PlaybackStarted(m_Resource.Get());
}

void PlumoVideoPlayer::OnFrameReady(int64_t frame) {
    // A gap after frame 10 means 12 or later, not 11; it raises one event however many frames are
    // lost. This is checked before the return below, so drops are reported even when frames
    // aren't.
    const bool isDropping = m_LastFrame >= 0 && frame > m_LastFrame + 1;
    m_LastFrame = frame;
    if (isDropping) FrameDropped(m_Resource.Get());
    if (!m_SendsFrameReady) return;
    // After the first frame, the resource decides whether more are reported.
    m_SendsFrameReady = m_Resource && m_Resource->m_SendFrameReadyEvents;
    const Film* film = m_Player->GetFilm().get();
    // Done before FrameReady, so its listeners find the target at its fitted size and a replaced
    // texture already in place.
    if (m_Resource && m_VideoTarget && film)
        m_VideoTarget->Resize({film->Width(), film->Height()}, m_Resource->m_AspectRatio);
    FrameReady(m_Resource.Get(), frame);
}

void PlumoVideoPlayer::OnLoopPointReached() {
    m_LastFrame = -1;
    // Each round of a looping film counts as a viewing.
    if (m_Resource) m_Resource->IncrementViewCount();
    // A looping film hasn't ended, so neither the sound target nor PlaybackCompleted is told.
    if (m_Player->IsLooping()) return PlaybackLooped(m_Resource.Get());
    if (m_AudioTarget) m_AudioTarget->OnPlaybackEnded();
    PlaybackCompleted(m_Resource.Get());
}

void PlumoVideoPlayer::OnSeekCompleted() {
    // A jump from frame 10 to 500 isn't a loss of frames.
    m_LastFrame = -1;
    if (m_AudioTarget) m_AudioTarget->OnPlaybackPositionModified(GetNormalizedTime());
    SeekCompleted(m_Resource.Get());
}

eErrorType PlumoVideoPlayer::ErrorMessageToType(std::string_view message) {
    return message.empty() ? eErrorType::NONE : eErrorType::UNKNOWN;
}

// Reached from the engine's player and from a failed download, so both raise the same event.
void PlumoVideoPlayer::OnFilmEnded(eFilmEnd end) {
    if (end != eFilmEnd::FAILED) return; // the other ends have events of their own
    const std::string message =
        "The film \"" + (m_Resource ? m_Resource->GetName() : "") + "\" can't be shown";
    Log::Warning(message);
    ErrorReceived(m_Resource.Get(), ErrorMessageToType(message));
}

void PlumoVideoPlayer::OnDestroy() {
    // The name is empty if this player never started a download.
    if (!m_DownloadedFile.empty()) Files::Delete(m_DownloadedFile);
    if (!m_ReleaseVideoTextureOnDestroy) return;
    // Only this kind of target holds a texture that can be released; the cast gives null for the
    // others and for a missing target.
    if (auto* target = dynamic_cast<Output::Video::RenderTextureVideoTarget*>(m_VideoTarget.Get()))
        target->SetTargetTexture(nullptr);
}

} // namespace PlumoStudios::Videos
