#include "video/video_views.h"

#include "core/time/date_time.h"
#include "engine/objects/log.h"
#include "flow/flow_manager.h"
#include "media/audio_manager.h"
#include "presentation/screen/camera_manager.h"
#include "presentation/widgets/ui_button.h"
#include "services/telemetry/plumo_telemetry.h"
#include "services/validated_time.h"
#include "video/native_movie_player.h"

#include <cstdio>

namespace Plumo {

using namespace engine;
using PlumoStudios::Telemetry::PlumoTelemetry;

REGISTER_TYPE(VideoView)
REGISTER_TYPE(TobikOutroVideoView)

void VideoView::Describe(Type<VideoView>& type) {
    type.Inherits<View>();
    type.Field("m_VideoResource", &VideoView::m_VideoResource);
}

void VideoView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    if (HasParameter(VIDEO_RESOURCE_KEY))
        m_VideoResource = GetParameter(VIDEO_RESOURCE_KEY).As<VideoResource*>();
}

void VideoView::OnViewOpened() {
    View::OnViewOpened();
    if (m_VideoResource && m_VideoResource->GetViewCount() <= 0)
        PlumoTelemetry::LogEvent("First" + m_VideoResource->m_VideoFileName,
                                 {{"date", DateTime::ToDateText(ValidatedTime::UtcTime())}});
    // A child who skipped the previous film wants to play: skip this one as well, if a touch may skip it already.
    const bool wasPreviousSkipped =
        GetParameter(NativeMoviePlayerView::FLOW_SKIPPED_PARAMETER_KEY) == Value(true);
    if (wasPreviousSkipped && m_VideoResource && m_VideoResource->DoesTouchSkip())
        FlowManager::Instance().TriggerAction(m_VideoResource->m_OnSkipOrCompleteAction);
    else
        Play(m_VideoResource.Get());
}

void VideoView::Play(VideoResource* resource) {
    if (resource)
        NativeMoviePlayer::Play(resource);
    else
        Log::Error("VideoResource is null.");
}

void VideoView::OnUnload() {
    View::OnUnload();
    if (m_VideoResource && m_VideoResource->m_GLClearOnClose)
        CameraManager::CLEAR_COLOR = m_VideoResource->m_ClearOnCloseColor;
}

// --- The reward

void TobikOutroVideoView::Describe(Type<TobikOutroVideoView>& type) {
    type.Inherits<VideoView>();
    type.Field("m_SkipButton", &TobikOutroVideoView::m_SkipButton);
}

// The film and the voice start together, also when the film starts again after a return from the background. The film
// is a little shorter, so it ends first, unless its sound began late.
void TobikOutroVideoView::OnViewOpened() {
    VideoView::OnViewOpened();
    // The film and its voice go on without the focus.
    AudioManager::Instance().ShouldHandleFocusChange = false;
    NativeMoviePlayer::OnRestarted.Replace(this, &TobikOutroVideoView::PlayVoice);
    PlayVoice();
}

void TobikOutroVideoView::OnPause(bool isPaused) {
    if (isPaused) AudioManager::Instance().StopVOSFX();
}

void TobikOutroVideoView::OnUnload() {
    VideoView::OnUnload();
    AudioManager::Instance().ShouldHandleFocusChange = true;
}

void TobikOutroVideoView::PlayVoice() {
    AudioManager& audio = AudioManager::Instance();
    audio.ResumeVOSFX(); // it is paused if the focus was lost just before the film
    audio.PlayVOSFXWithCallback(AUDIO_CLIP_NAME, {this, &TobikOutroVideoView::OnVOFinished});
}

void TobikOutroVideoView::OnNotify(ISubject* subject, const Value& args) {
    VideoView::OnNotify(subject, args);
    if (!UIButtonExtensions::IsFired(m_SkipButton.Get(), subject, args)) return;
    NativeMoviePlayer::Stop(false);
    AudioManager::Instance().StopVOSFX();
}

// A film that is still there counts as watched, too.
void TobikOutroVideoView::OnVOFinished() {
    FlowManager& flow = FlowManager::Instance();
    if (auto* film = dynamic_cast<NativeMoviePlayerView*>(flow.CurrentView())) film->OnMovieCompleted();
    flow.TriggerAction(ON_VO_FINISHED_ACTION);
}

} // namespace Plumo
