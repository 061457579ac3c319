#pragma once
// Plays films over the whole screen. Play shows the view "NATIVE_MOVIE_PLAYER" on top of the caller's; at the film's end,
// or when it is skipped, that view triggers the resource's follow-up action.
#include "flow/view.h"
#include "media/video_resource.h"

namespace Plumo {

using PlumoStudios::VideoResources::VideoResource;

class NativeMoviePlayer {
public:
    static constexpr const char* FLOW_ACTION_PLAY_MOVIE_ACTION_KEY = "PLAY_MOVIE";
    using MovieEventCallback = engine::Callback<const std::string&>; // told "ON_MOVIE_PLAYER_CLOSED"

    static void Play(VideoResource& resource, MovieEventCallback callback = nullptr);
    static void Stop(bool triggerFlow); // triggers the last film's follow-up action; the film goes with its view
    static bool IsPlaying();            // its view is on top
    static bool LastMovieSkipped;

private:
    static engine::Ref<VideoResource> m_Resource;
};

class NativeMoviePlayerView final : public View {
public:
    static constexpr const char* VIDEO_RESOURCE_PARAMETER_KEY = "VIDEO_RESOURCE";
    static constexpr const char* CALLBACK_KEY = "OBSERVER_KEY";
    static constexpr const char* FLOW_SKIPPED_PARAMETER_KEY = "SKIPPED";
    static constexpr const char* ON_MOVIE_PLAYER_CLOSED = "ON_MOVIE_PLAYER_CLOSED";

    static void Describe(engine::Type<NativeMoviePlayerView>& type);
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewClosed() override;
    void OnPause(bool isPaused) override;
    void OnFrame() override;

    // Messages of the phone's player.
    void OnMovieCompleted() { OnEnded(false); }
    void OnMovieSkipped() { OnEnded(true); }
    void OnActionFired();

private:
    void PlayVideoResource();
    void OnEnded(bool isSkipped);
    void GoOn(bool isSkipped);

    engine::Ref<VideoResource> m_VideoResource;
    NativeMoviePlayer::MovieEventCallback m_MovieActionCallback;
    bool m_SkippedOrCompleted = false;
    bool m_RestartMovie = false; // after a return from the background
    float m_RestartTimer = 0;
};

// A view that only plays a film: its scene's, or the parameter "VIDEO_RESOURCE".
class VideoView : public View {
public:
    static void Describe(engine::Type<VideoView>& type);
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewOpened() override;

private:
    engine::Ref<VideoResource> m_VideoResource;
};

// The reward of an evening: a film with a voice of its own, after which the title lights its next star.
class TobikOutroVideoView final : public VideoView {
public:
    static constexpr const char* AUDIO_CLIP_NAME = "TobikOutro";
    static constexpr const char* ON_VO_FINISHED_ACTION = "CLOSE_MAIN_MENU";

    static void Describe(engine::Type<TobikOutroVideoView>& type);
    void OnCreate() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    void OnVOFinished();
    engine::Ref<class UIButton> m_SkipButton;
};

} // namespace Plumo
