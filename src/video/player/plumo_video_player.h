#pragma once
// Plays a film inside the game, by the engine's player:
//
//     m_Player->PrepareCompleted.Replace(this, &Trailer::OnPrepared);
//     m_Player->Prepare(resource);                                      // and Play(resource) in the handler
//
// The scene gives it the engine's player and the targets for sound and picture. It chooses the sound track of the
// user's language, counts viewings, and pauses while the application has no focus. Each event carries the resource.
//
// Invariant: a film that can't be shown raises ErrorReceived in place of PlaybackCompleted, so that callers don't wait
// forever, and the reason is in the log.
#include "engine/graphics/film_player.h"
#include "video/player/output_targets.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {
class HttpRequest;
}

namespace PlumoStudios::Videos {

using VideoResources::VideoResource;

enum class eErrorType { NONE, UNKNOWN };

// A caller's handlers, to be passed as a parameter of a flow action.
struct VideoPlayerCallbacks {
    using Handler = engine::Callback<VideoResource*>;
    engine::Callback<VideoResource*, eErrorType> ErrorReceived;
    engine::Callback<VideoResource*, int64_t> FrameReady;
    Handler FrameDropped, PlaybackCompleted, PlaybackLooped, PlaybackSkipped, PlaybackStarted,
        PrepareCompleted, SeekCompleted;
};

class PlumoVideoPlayer final : public engine::Component {
public:
    static void Describe(engine::Type<PlumoVideoPlayer>& type);

    void Play(VideoResource* resource);
    void Prepare(VideoResource* resource);
    void Pause();
    void Resume();
    void Stop();
    void Skip(); // stops, and raises PlaybackSkipped

    bool VideoPlaying() const { return m_Player->IsPlaying(); }
    bool IsPrepared() const { return m_Player->IsPrepared(); }
    bool IsPaused() const { return m_Player->IsPaused(); }
    int64_t Frame() const { return m_Player->Frame(); }
    float GetNormalizedTime() const; // 0..1
    void SetNormalizedTime(float ratio);

    using PlaybackEvent = engine::Event<VideoResource*>;
    PlaybackEvent PrepareCompleted, PlaybackStarted;
    PlaybackEvent PlaybackLooped, PlaybackCompleted, PlaybackSkipped; // one of them at each end
    PlaybackEvent SeekCompleted, FrameDropped;
    engine::Event<VideoResource*, int64_t> FrameReady; // the first of each play; all, if the resource says so
    engine::Event<VideoResource*, eErrorType> ErrorReceived;
    void Add(const VideoPlayerCallbacks& callbacks);

    static double GetDuration(const engine::Film* clip);
    static int GetLocalizedAudioTrackIndex(const VideoResource* resource, int defaultValue);
    static eErrorType ErrorMessageToType(std::string_view message);
    // Plays the film over the whole screen, in a view of the flow.
    static void TriggerVideoView(VideoResource* resource, const VideoPlayerCallbacks& callbacks);

    void OnEnable() override { Listen(true); }
    void OnDisable() override { Listen(false); }
    void OnDestroy() override;
    void OnFocus(bool isFocused) override;

private:
    void Listen(bool isListening);
    using PlayFunction = void (PlumoVideoPlayer::*)(VideoResource*);
    bool Configure(VideoResource* resource, PlayFunction onDownloaded);
    void Download(const std::string& url);
    void OnDownloaded(engine::HttpRequest& request);
    void ConfigurePlayer();
    void ConfigureAudioOutput();
    void ConfigureVideoOutput();
    void OnAudioTargetModified(Output::Audio::AudioTarget&) { ConfigureAudioOutput(); }
    void OnVideoTargetModified(Output::Video::VideoTarget&) { ConfigureVideoOutput(); }
    void OnPrepareCompleted() { PrepareCompleted(m_Resource.Get()); }
    void OnStarted();
    void OnFrameReady(int64_t frame);
    void OnLoopPointReached();
    void OnSeekCompleted();
    void OnFilmEnded(engine::eFilmEnd end);

    engine::Ref<Output::Audio::AudioTarget> m_AudioTarget;
    engine::Ref<Output::Video::VideoTarget> m_VideoTarget;
    engine::Ref<engine::FilmPlayer> m_Player;
    bool m_ReleaseVideoTextureOnDestroy = false;
    engine::Ref<VideoResource> m_Resource;
    // A film on a server is first downloaded into a file of this player.
    std::shared_ptr<engine::HttpRequest> m_Request;
    PlayFunction m_OnDownloaded = nullptr;
    std::string m_DownloadedUrl, m_DownloadedFile;
    bool m_SendsFrameReady = true;
    bool m_HasLostFocus = false; // while it played
    int64_t m_LastFrame = -1;
};

namespace Localization::LocalizationUtility {
// The user's language and its fallbacks, in the codes of sound tracks: "FRE", "ENG".
std::vector<std::string> GetFallbackLanguageIdentifiers();
} // namespace Localization::LocalizationUtility

} // namespace PlumoStudios::Videos
