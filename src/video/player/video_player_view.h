#pragma once
// Films over the whole screen, in two views. A VideoView stands in the flow graph for one film: it plays the film of its
// scene, then triggers the action that the graph names. The film itself is shown by the VideoPlayerView, which all films
// share: it opens on top ("PLAY_VIDEO") and closes when the film is over or skipped.
#include "flow/view.h"
#include "video/player/plumo_video_player.h"

namespace PlumoStudios::Videos {

namespace UI {
class VideoPlayerControls;
}

namespace Views {

struct VideoPlayerViewFlow {
    static constexpr std::string_view DEBUG_TAG = "Videos";
    static void TriggerAction(const std::string& key, const engine::Table& parameters = {});
};

class VideoPlayerView : public Plumo::View {
public:
    static constexpr const char* CALLBACKS = "CALLBACKS"; // a VideoPlayerCallbacks
    static constexpr const char* RESOURCE = "RESOURCE";

    static void Describe(engine::Type<VideoPlayerView>& type);
    void OnViewLoaded(const engine::Table& parameters) override;
    virtual void Close();

    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    void Listen(bool isListening);
    void Play(VideoResource* resource);
    void Skip();
    void Pause();
    void Resume();
    static void ConfigureControls(UI::VideoPlayerControls& controls, const VideoResource& resource);
    void SetBackgroundColor(const engine::Color& color);
    void OnPlaybackStarted(VideoResource* resource);
    void OnPlaybackCompleted(VideoResource* resource) { OnPlaybackEnded(resource, false); }
    void OnPlaybackSkipped(VideoResource* resource) { OnPlaybackEnded(resource, true); }
    void OnPlaybackEnded(const VideoResource* resource, bool isSkipped);
    void OnErrorReceived(VideoResource*, eErrorType) { Close(); } // doesn't count as a viewing
    void OnDragStarted();
    void OnDragEnded();
    void OnValueUpdated(float ratio);

    engine::Ref<PlumoVideoPlayer> m_Player;
    engine::Ref<VideoResource> m_Resource;
    engine::Ref<UI::VideoPlayerControls> m_Controls;
    engine::Ref<engine::Camera> m_Camera;
    // What is seen around the film, where no camera clears the screen.
    engine::Ref<engine::Renderer> m_Background;
    bool m_PlayOnViewLoaded = true;
    bool m_IsDraggingSlider = false, m_WasPausedOnDragStart = false;
    float m_PlaybackRatio = 0; // chosen with the slider
    bool m_IsOver = false;
};

class VideoView : public Plumo::View {
public:
    static constexpr const char* FLOW_ACTION_ON_CLOSED = "FLOW_ACTION_ON_CLOSED";

    static void Describe(engine::Type<VideoView>& type);
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewOpened() override;
    virtual void OnVideoCompleted(VideoResource* resource) { TriggerFlowActionOnClosed(); }
    virtual void OnVideoSkipped(VideoResource* resource) { TriggerFlowActionOnClosed(); }
    virtual void OnVideoFailed(VideoResource* resource, eErrorType error) { TriggerFlowActionOnClosed(); }
    void OnFrame() override;

protected:
    void OnUnload() override;

private:
    void Play(VideoResource* resource);
    void TriggerFlowActionOnClosed();

    engine::Ref<VideoResource> m_Resource;
    std::string m_FlowActionOnClosed;
    bool m_IsActionPending = false; // while the flow is still busy
};

} // namespace Views
} // namespace PlumoStudios::Videos
