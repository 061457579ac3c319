#pragma once
// Plays films over the whole screen. Play shows the view "NATIVE_MOVIE_PLAYER" on top of the caller's. When
// the film ends, is skipped or fails, that view triggers the resource's follow-up action. Its parameter
// "SKIPPED" says whether the user ended the film.
#include "engine/objects/runtime_scoped.h"
#include "flow/view.h"
#include "video/video_resource.h"

#include <optional>

namespace Plumo {

using PlumoStudios::VideoResources::VideoResource;

class NativeMoviePlayer {
public:
    static constexpr const char* FLOW_ACTION_PLAY_MOVIE_ACTION_KEY = "PLAY_MOVIE";
    using MovieEventCallback = engine::Callback<const std::string&>; // gets "ON_MOVIE_PLAYER_CLOSED", once

    static void Play(VideoResource* resource, MovieEventCallback movieEventCallback = nullptr);
    // Only triggers the last film's follow-up action: the film itself ends with its view.
    static void Stop(bool triggerFlow);
    static bool IsPlaying(); // its view is on top
    // Raised when the film starts again after a return from the background.
    inline static engine::RuntimeScoped<engine::Event<>> OnRestarted;
    inline static engine::RuntimeScoped<bool> LastMovieSkipped;

private:
    inline static engine::Ref<VideoResource> m_Resource;
};

class NativeMoviePlayerView final : public View {
public:
    static constexpr const char* VIDEO_RESOURCE_PARAMETER_KEY = "VIDEO_RESOURCE";
    static constexpr const char* CALLBACK_KEY = "OBSERVER_KEY";
    static constexpr const char* FLOW_SKIPPED_PARAMETER_KEY = "SKIPPED";
    static constexpr const char* ON_MOVIE_PLAYER_CLOSED = "ON_MOVIE_PLAYER_CLOSED";

    static void Describe(engine::Type<NativeMoviePlayerView>& type);
    // Replaces what the action button does, until the view closes.
    inline static engine::RuntimeScoped<engine::Callback<>> OnActionButtonFire;

    void OnViewLoaded(const engine::Table& parameters) override;
    void OnPause(bool isPaused) override;
    void OnFrame() override;

    // Messages of the phone's player.
    void OnMovieCompleted() { OnEnded(true); }
    void OnMovieSkipped() { OnEnded(false, true); }
    void OnMovieFailed() { OnEnded(false); }
    void OnActionFired();

protected:
    void OnUnload() override;

private:
    void PlayVideoResource();
    void Fail(const std::string& reason);
    void OnEnded(bool isWatched, bool isSkipped = false);
    void TriggerFollowUp(bool isSkipped);

    engine::Ref<engine::SceneObject> m_EditorControls; // of the scene; the phone's player has its own
    engine::Ref<VideoResource> m_VideoResource;
    NativeMoviePlayer::MovieEventCallback m_MovieActionCallback;
    bool m_SkippedOrCompleted = false;
    bool m_RestartMovie = false; // after a return from the background
    float m_RestartTimer = 0;
    std::optional<bool> m_PendingFollowUp; // set while the follow-up action has to wait: its "SKIPPED"
};

} // namespace Plumo
