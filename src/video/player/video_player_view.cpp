/*
 * Runs a film from the flow graph's request to the action that follows it. VideoView sends its
 * resource and callbacks with "PLAY_VIDEO"; VideoPlayerView reads them in OnViewLoaded, sets up
 * the controls and starts the player. The end of the film, a skip or an error only sets m_IsOver,
 * and OnFrame closes the view once the flow manager is free. VideoView's callbacks trigger the
 * graph's next action, which also waits in OnFrame while the flow is busy.
 */
#include "video/player/video_player_view.h"

#include "core/texts/dorizuv.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/window.h"
#include "flow/flow_manager.h"
#include "presentation/screen/camera_manager.h"
#include "video/intro_telemetry.h"
#include "video/player/video_player_controls.h"

namespace PlumoStudios::Videos {

using namespace engine;
using Plumo::FlowManager;

void PlumoVideoPlayer::TriggerVideoView(VideoResource* resource, const VideoPlayerCallbacks& callbacks) {
    // The two keys must match those that VideoPlayerView::OnViewLoaded reads.
    Views::VideoPlayerViewFlow::TriggerAction("PLAY_VIDEO",
                                              {{Views::VideoPlayerView::CALLBACKS, Value::Record(callbacks)},
                                               {Views::VideoPlayerView::RESOURCE, resource}});
}

namespace Views {

REGISTER_TYPE(VideoPlayerView)
REGISTER_TYPE(VideoView)

void VideoPlayerViewFlow::TriggerAction(const std::string& key, const Table& parameters) {
    if (key.empty())
        Plumo::Dorizuv::LogWarningFormat(DEBUG_TAG, "[{0}] Flow action key is null or empty.",
                                         std::string(DEBUG_TAG));
    else
        FlowManager::Instance().TriggerAction(key, parameters);
}

// --- VideoPlayerView

void VideoPlayerView::Describe(Type<VideoPlayerView>& type) {
    type.Inherits<View>();
    type.Field("m_Player", &VideoPlayerView::m_Player);
    type.Field("m_Resource", &VideoPlayerView::m_Resource);
    type.Field("m_Controls", &VideoPlayerView::m_Controls);
    type.Field("m_Camera", &VideoPlayerView::m_Camera);
    type.Field("m_Background", &VideoPlayerView::m_Background);
    type.Field("m_PlayOnViewLoaded", &VideoPlayerView::m_PlayOnViewLoaded);
}

// OnEnable and OnDisable share this list, so what is added is also what is removed. A player,
// controls or slider that isn't set is passed over.
void VideoPlayerView::Listen(bool isListening) {
    if (m_Controls) {
        m_Controls->SkipAction.Listen(isListening, {this, &VideoPlayerView::Skip});
        m_Controls->PauseAction.Listen(isListening, {this, &VideoPlayerView::Pause});
        m_Controls->ResumeAction.Listen(isListening, {this, &VideoPlayerView::Resume});
    }
    if (auto* slider = m_Controls ? m_Controls->VideoSlider() : nullptr) {
        slider->DragStarted.Listen(isListening, {this, &VideoPlayerView::OnDragStarted});
        slider->DragEnded.Listen(isListening, {this, &VideoPlayerView::OnDragEnded});
        slider->ValueUpdated.Listen(isListening, {this, &VideoPlayerView::OnValueUpdated});
    }
    if (m_Player) {
        m_Player->PlaybackStarted.Listen(isListening, {this, &VideoPlayerView::OnPlaybackStarted});
        m_Player->PlaybackCompleted.Listen(isListening, {this, &VideoPlayerView::OnPlaybackCompleted});
        m_Player->PlaybackSkipped.Listen(isListening, {this, &VideoPlayerView::OnPlaybackSkipped});
        m_Player->ErrorReceived.Listen(isListening, {this, &VideoPlayerView::OnErrorReceived});
    }
}

void VideoPlayerView::OnEnable() {
    Listen(true);
    // The back button takes the same way as the skip action of the controls, including the check
    // that the film isn't over yet.
    FlowManager::Instance().SetOnBackButtonPressed({this, &VideoPlayerView::Skip});
    Window::KeepAwake(true);
}

void VideoPlayerView::OnDisable() {
    Listen(false);
    // Another view may have set its own handler meanwhile.
    if (!FlowManager::IsInstanceNull() && FlowManager::Instance().OnBackButtonPressed().Owner() == this)
        FlowManager::Instance().SetOnBackButtonPressed(nullptr);
    Window::KeepAwake(false);
}

void VideoPlayerView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    const auto* callbacks = GetParameter(CALLBACKS).As<const VideoPlayerCallbacks*>();
    // Added before Play, so that the caller hears of this film from its start.
    if (callbacks && m_Player) m_Player->Add(*callbacks);
    // A resource passed along replaces the one set in the view's own field; without the parameter
    // that field stays in force.
    if (HasParameter(RESOURCE)) m_Resource = GetParameter(RESOURCE).As<VideoResource*>();
    if (m_PlayOnViewLoaded) Play(m_Resource.Get());
}

// The controls and the colour are set before the player starts. A null resource leaves both as
// they were, but still goes to the player.
void VideoPlayerView::Play(VideoResource* resource) {
    if (resource && m_Controls) ConfigureControls(*m_Controls, *resource);
    if (resource) SetBackgroundColor(resource->m_BackgroundColor);
    if (m_Player) m_Player->Play(resource);
}

void VideoPlayerView::ConfigureControls(UI::VideoPlayerControls& controls, const VideoResource& resource) {
    using enum VideoResources::eUIControlFlags;
    const auto has = [&](VideoResources::eUIControlFlags flag) {
        return (int(resource.m_UIControlsMask) & int(flag)) != 0;
    };
    // Asked once per film, so a viewing that is counted later doesn't change the buttons of the
    // film now playing.
    const bool isSkippable = resource.IsSkippable();
    controls.m_AutoHideDelay = resource.m_UIControlsHideDelay;
    // Worked example: the default mask 3 has bits 1 and 2, so has() is true for the fullscreen and
    // skip buttons and false for the pause button (3 & 4 = 0) and the slider (3 & 8 = 0). Before
    // the film may be skipped, isSkippable turns the first two off as well, and a touch does
    // nothing.
    controls.m_IsFullscreenButtonEnabled = has(FullscreenButton) && isSkippable;
    controls.m_IsPauseButtonEnabled = has(PauseButton);
    controls.m_IsSkipButtonEnabled = has(SkipButton) && isSkippable;
    controls.m_IsVideoSliderEnabled = has(Slider);
    controls.SetSkipButtonSprites(resource.m_SkipButtonSprite, resource.m_SkipButtonSpriteOnPress);
    controls.SetPauseButtonSprites(resource.m_PauseButtonSprite, resource.m_PauseButtonSpriteOnPress);
    controls.SetPlayButtonSprites(resource.m_PlayButtonSprite, resource.m_PlayButtonSpriteOnPress);
    if (auto* slider = controls.VideoSlider())
        slider->SetSprites(resource.m_SliderHandleSprite, resource.m_SliderBackgroundSprite,
                           resource.m_SliderFillSprite);
    // Comes last, because Show reads the flags and the hide delay set above. A show delay of 0
    // shows the controls at once.
    if (resource.m_IsUIVisibleOnPlaybackStart) controls.Show(resource.m_UIControlsShowDelay);
}

// Tries the view's own camera, then the GUI camera, then the main one, and colours the first that
// it finds.
void VideoPlayerView::SetBackgroundColor(const Color& color) {
    Camera* camera = m_Camera.Get();
    if (!camera && !Plumo::CameraManager::IsInstanceNull())
        camera = Plumo::CameraManager::Instance().GUICamera();
    if (!camera) camera = Camera::Main();
    if (camera) camera->SetClearColor(color);
    // Alpha is forced to 1: the default background {0, 0, 0, 0} would give a transparent surface,
    // and so becomes opaque black.
    if (m_Background) m_Background->SetColor({color.r, color.g, color.b, 1});
}

// The view can outlive its film by some frames while the flow is busy. The check on m_IsOver keeps
// a late touch or back button from skipping a film that has ended.
void VideoPlayerView::Skip() {
    if (m_Player && !m_IsOver) m_Player->Skip();
}
void VideoPlayerView::Pause() {
    if (m_Player) m_Player->Pause();
}
void VideoPlayerView::Resume() {
    if (m_Player && !m_IsOver) m_Player->Resume();
}

void VideoPlayerView::OnPlaybackStarted(VideoResource* resource) {
    if (resource) Plumo::IntroTelemetry::OnPlaybackStarted(resource->GetName());
}

void VideoPlayerView::OnPlaybackEnded(const VideoResource* resource, bool isSkipped) {
    // A film that completes and one that is skipped both arrive here, told apart by isSkipped. The
    // name is built as in OnPlaybackStarted, so both reports carry the same one.
    if (resource) Plumo::IntroTelemetry::OnPlaybackEnded(resource->GetName(), isSkipped);
    Close();
}

// The caller's handlers run after those of this view, and may trigger the next action. If none does, the view closes
// itself in the next frame.
void VideoPlayerView::Close() { m_IsOver = true; }

void VideoPlayerView::OnFrame() {
    FlowManager& flow = FlowManager::Instance();
    // Tried again in each frame, so a close that has to wait isn't lost. If a caller's handler has
    // started another action, the flow is busy or another view is current, and this view doesn't
    // send a close of its own.
    if (m_IsOver && !flow.IsBusy() && flow.CurrentView() == this) {
        flow.TriggerAction(FlowManager::FLOW_ACTION_CLOSE);
        return;
    }
    // During a drag the finger owns the handle; writing the film's position then would pull it
    // back.
    if (m_Controls && m_Player && !m_IsDraggingSlider)
        m_Controls->SetSliderRatio(m_Player->GetNormalizedTime());
}

// --- The slider. The film stands still while a finger is on it, and jumps when that is lifted.

void VideoPlayerView::OnDragStarted() {
    m_IsDraggingSlider = true;
    // No null check is needed for the controls: the drag events come from the slider that Listen
    // reached through them. The pause keeps the controls from fading out under the finger.
    m_Controls->PauseHideDelayTimer();
    if (!m_Player) return;
    // Starts from the film's own position, so a touch that doesn't move the handle leaves the film
    // where it was. At 0.4 and dragged to 0.7, the ratio goes from 0.4 to 0.7, and OnDragEnded
    // jumps there.
    m_PlaybackRatio = m_Player->GetNormalizedTime();
    // Must be read before the call to Pause below, or the film would always seem to have been
    // paused and would stay still after the drag.
    m_WasPausedOnDragStart = m_Player->IsPaused();
    if (!m_WasPausedOnDragStart) m_Player->Pause();
}

void VideoPlayerView::OnValueUpdated(float ratio) {
    // Changes outside a drag are ignored, so the position that OnFrame writes to the slider can't
    // be taken for the viewer's choice.
    if (m_IsDraggingSlider) m_PlaybackRatio = ratio;
}

void VideoPlayerView::OnDragEnded() {
    // The drag flag and the hide timer are restored before the early return, so they are right
    // even if the film ended during the drag.
    m_IsDraggingSlider = false;
    m_Controls->ResumeHideDelayTimer();
    if (!m_Player || m_IsOver) return; // another finger skipped the film meanwhile
    // Jump first, then resume, so that the film goes on from the new place. If the viewer had
    // paused it before the drag, it stays paused there.
    m_Player->SetNormalizedTime(m_PlaybackRatio);
    if (!m_WasPausedOnDragStart) m_Player->Resume();
}

// --- VideoView

void VideoView::Describe(Type<VideoView>& type) {
    type.Inherits<View>();
    type.Field("m_Resource", &VideoView::m_Resource);
}

void VideoView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    if (HasParameter(FLOW_ACTION_ON_CLOSED))
        m_FlowActionOnClosed = GetParameter(FLOW_ACTION_ON_CLOSED).ToText();
    // Colours the bars around the picture before the film's own view opens; OnUnload sets the
    // closing colour in the same way.
    if (m_Resource && m_Resource->m_GLClearOnLoad) Drawing::SetLetterboxColor(m_Resource->m_ClearOnLoadColor);
}

void VideoView::OnUnload() {
    View::OnUnload();
    if (m_Resource && m_Resource->m_GLClearOnClose)
        Drawing::SetLetterboxColor(m_Resource->m_ClearOnCloseColor);
}

void VideoView::OnViewOpened() {
    View::OnViewOpened();
    if (m_Resource)
        Play(m_Resource.Get());
    else
        TriggerFlowActionOnClosed();
}

void VideoView::Play(VideoResource* resource) {
    VideoPlayerCallbacks callbacks;
    // All three outcomes trigger the same action by default; a derived view can override each
    // handler to tell them apart.
    callbacks.PlaybackCompleted = {this, &VideoView::OnVideoCompleted};
    callbacks.PlaybackSkipped = {this, &VideoView::OnVideoSkipped};
    callbacks.ErrorReceived = {this, &VideoView::OnVideoFailed};
    PlumoVideoPlayer::TriggerVideoView(resource, callbacks);
}

// Waits while the flow manager is still opening the film's screen: it would drop the action.
void VideoView::TriggerFlowActionOnClosed() {
    // Worked out afresh on each call. While the flow is busy it becomes true and OnFrame calls
    // again; once the flow is free it becomes false before the action is triggered, so the action
    // goes out once. With no action named it is false and nothing happens.
    m_IsActionPending = !m_FlowActionOnClosed.empty() && FlowManager::Instance().IsBusy();
    if (!m_FlowActionOnClosed.empty() && !m_IsActionPending)
        VideoPlayerViewFlow::TriggerAction(m_FlowActionOnClosed);
}

void VideoView::OnFrame() {
    if (m_IsActionPending) TriggerFlowActionOnClosed();
}

} // namespace Views
} // namespace PlumoStudios::Videos
