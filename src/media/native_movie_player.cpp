/*
 * Takes a film from a view's request to its follow-up action. Play hands the resource to the flow
 * for the player's view, which passes the settings and then the file paths to the platform's
 * player. The player answers with one of two messages; OnEnded then counts a full viewing,
 * remembers whether it was skipped and triggers the resource's action. VideoView feeds its film
 * into this path, and the view derived from it adds a voice.
 */
#include "media/native_movie_player.h"

#include "core/date_time.h"
#include "core/validated_time.h"
#include "engine/clock.h"
#include "engine/log.h"
#include "engine/platform_calls.h"
#include "engine/runtime.h"
#include "flow/flow_manager.h"
#include "media/audio_manager.h"
#include "presentation/ui_button.h"
#include "services/plumo_telemetry.h"

namespace Plumo {

using namespace engine;
using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::VideoResources::StreamingAssetsVideoResource;

REGISTER_TYPE(NativeMoviePlayerView)
REGISTER_TYPE(VideoView)
REGISTER_TYPE(TobikOutroVideoView)

bool NativeMoviePlayer::LastMovieSkipped = false;
Ref<VideoResource> NativeMoviePlayer::m_Resource;

static void ForgetLastMovie() { NativeMoviePlayer::LastMovieSkipped = false; }
RESET_HOOK(ForgetLastMovie)

// The two films of the way in are reported; others are not.
static void Report(const std::string& film, const char* what, const char* result) {
    // "Intro" with "Started" becomes "Intro.Game_Started"; a film not named here leaves event null
    // and is not logged.
    const char* event = film == "PlumoSplashScreen" ? "Intro.Plumo_" : film == "Intro" ? "Intro.Game_" : nullptr;
    if (!event) return;
    if (result) PlumoTelemetry::LogEvent(std::string(event) + what, {{"result", result}});
    else PlumoTelemetry::LogEvent(std::string(event) + what);
}

void NativeMoviePlayer::Play(VideoResource& resource, MovieEventCallback callback) {
    m_Resource = &resource;
    FlowManager::Instance().TriggerAction(
        FLOW_ACTION_PLAY_MOVIE_ACTION_KEY,
        {{NativeMoviePlayerView::VIDEO_RESOURCE_PARAMETER_KEY, &resource},
         {NativeMoviePlayerView::CALLBACK_KEY, callback ? Value::Record(callback) : Value()}});
    Report(resource.m_VideoFileName, "Started", nullptr);
}

// With false nothing is triggered. With true the action goes out without the SKIPPED parameter,
// and LastMovieSkipped stays as it was.
void NativeMoviePlayer::Stop(bool triggerFlow) {
    if (triggerFlow && m_Resource && !m_Resource->m_OnSkipOrCompleteAction.empty())
        FlowManager::Instance().TriggerAction(m_Resource->m_OnSkipOrCompleteAction);
}

bool NativeMoviePlayer::IsPlaying() { return dynamic_cast<NativeMoviePlayerView*>(FlowManager::Instance().CurrentView()); }

// --- The player's view

void NativeMoviePlayerView::Describe(Type<NativeMoviePlayerView>& type) {
    type.Inherits<View>();
    // The player sends its messages as text, so these names must equal the strings that
    // MoviePlayerController passes to End.
    type.Method("OnMovieCompleted", &NativeMoviePlayerView::OnMovieCompleted);
    type.Method("OnMovieSkipped", &NativeMoviePlayerView::OnMovieSkipped);
    type.Method("OnActionFired", &NativeMoviePlayerView::OnActionFired);
}

void NativeMoviePlayerView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    if (!HasParameter(VIDEO_RESOURCE_PARAMETER_KEY))
        return Log::Error("You must pass a VideoResource using VIDEO_RESOURCE_PARAMETER_KEY!");
    // Copied before the resource is checked, so a null resource still lets OnViewClosed report to
    // the caller.
    if (const auto* callback = GetParameter(CALLBACK_KEY).As<const NativeMoviePlayer::MovieEventCallback*>())
        m_MovieActionCallback = *callback;
    m_VideoResource = GetParameter(VIDEO_RESOURCE_PARAMETER_KEY).As<VideoResource*>();
    if (!m_VideoResource) return Log::Error("VideoResource is invalid.");
    PlayVideoResource();
}

// Runs for the first start and for a restart. PlayFromAsset must come last: it copies the settings
// made by the calls before it.
void NativeMoviePlayerView::PlayVideoResource() {
    const auto* resource = dynamic_cast<StreamingAssetsVideoResource*>(m_VideoResource.Get());
    if (!resource) return Log::Error("Unsupported VideoResource type.");
    const auto call = [](const char* operation, const List& arguments) {
        return CallPlatform("com.NativeMoviePlayer.MoviePlayerController", operation, arguments);
    };
    // 0, 4 and 13 are positions in the player's eVariable. CanSkip is worked out anew: with the
    // default of 1 required viewing, a film can be skipped only after one full run.
    call("SetBooleanVariable", {0, resource->CanSkip()});
    call("SetBooleanVariable", {4, resource->m_UseFullScreenTransparentSkipButton});
    call("SetBooleanVariable", {13, resource->m_UseSkipButton});
    // Milliseconds: 1.5 seconds go out as 1500, and the player divides by 1000 again.
    call("SetDelayValue", {int(resource->m_SkipDelay * 1000)});
    std::string audio;
    if (!AudioManager::IsInstanceNull() && AudioManager::Instance().IsMusicMuted())
        audio = StreamingAssetsVideoResource::MutedAudioPath();
    if (audio.empty()) audio = resource->AudioFilePath();
    call("SetReceiver", {Name()});
    call("SetScale", {int(resource->m_ScaleType)});
    call("SetVolume", {resource->m_Volume});
    call("PlayFromAsset", {resource->VideoFilePath(), audio});
}

void NativeMoviePlayerView::OnEnded(bool isSkipped) {
    if (!m_VideoResource)
        return Log::Error("The film ended but m_VideoResource is null. This should never happen!");
    if (!isSkipped) m_VideoResource->SetViewCount(m_VideoResource->ViewCount() + 1);
    // Both flags are set before GoOn, because the action may bring in code that reads
    // LastMovieSkipped, and an ended film must not be restarted.
    m_SkippedOrCompleted = true;
    NativeMoviePlayer::LastMovieSkipped = isSkipped;
    GoOn(isSkipped);
    Report(m_VideoResource->m_VideoFileName, "Completed", isSkipped ? "skipped" : "not skipped");
}

// Moves on as if skipped, but changes neither the view count nor LastMovieSkipped and reports
// nothing.
void NativeMoviePlayerView::OnActionFired() {
    if (m_VideoResource) GoOn(true);
}

void NativeMoviePlayerView::GoOn(bool isSkipped) {
    FlowManager::Instance().TriggerAction(m_VideoResource->m_OnSkipOrCompleteAction,
                                          {{FLOW_SKIPPED_PARAMETER_KEY, isSkipped}});
}

void NativeMoviePlayerView::OnPause(bool isPaused) {
    if (isPaused) return;
    m_RestartTimer = 1;
    m_RestartMovie = true;
}

void NativeMoviePlayerView::OnFrame() {
    // The timer runs only while a restart is due. If the film's end is reported during the wait,
    // m_SkippedOrCompleted keeps it from being replayed; otherwise it begins again from the start.
    if (!m_RestartMovie || !m_VideoResource || (m_RestartTimer -= Clock::Delta()) > 0) return;
    m_RestartMovie = false;
    if (!m_SkippedOrCompleted) PlayVideoResource(); // the phone ends films in the background
}

void NativeMoviePlayerView::OnViewClosed() {
    View::OnViewClosed();
    // Emptied before the call, so a callback that closes the view again can't be told twice.
    const auto callback = std::exchange(m_MovieActionCallback, nullptr);
    if (callback.IsAlive()) callback(ON_MOVIE_PLAYER_CLOSED);
}

// --- Views that play a film

void VideoView::Describe(Type<VideoView>& type) {
    type.Inherits<View>();
    type.Field("m_VideoResource", &VideoView::m_VideoResource);
}

void VideoView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    if (HasParameter(NativeMoviePlayerView::VIDEO_RESOURCE_PARAMETER_KEY))
        m_VideoResource = GetParameter(NativeMoviePlayerView::VIDEO_RESOURCE_PARAMETER_KEY).As<VideoResource*>();
}

static std::string Today() { // 2024-01-31
    // The text has month, day and year in fixed places: from "01/31/2024" the year is taken at 6,
    // the month at 0 and the day at 3.
    const std::string text = DateTime::ToInvariantText(ValidatedTime::UtcTime());
    return text.substr(6, 4) + "-" + text.substr(0, 2) + "-" + text.substr(3, 2);
}

void VideoView::OnViewOpened() {
    View::OnViewOpened();
    if (!m_VideoResource) return Log::Error("VideoResource is null.");
    // Only full viewings count, so a film that was skipped each time logs this event at every
    // opening.
    if (m_VideoResource->ViewCount() <= 0)
        PlumoTelemetry::LogEvent("First" + m_VideoResource->m_VideoFileName,
                                 {{"date", Today()}});
    NativeMoviePlayer::Play(*m_VideoResource);
}

void TobikOutroVideoView::Describe(Type<TobikOutroVideoView>& type) {
    type.Inherits<VideoView>();
    type.Field("m_SkipButton", &TobikOutroVideoView::m_SkipButton);
}

void TobikOutroVideoView::OnCreate() {
    VideoView::OnCreate();
    // The voice starts when the view is created, apart from the film, and its end triggers
    // ON_VO_FINISHED_ACTION.
    AudioManager::Instance().PlayVOSFXWithCallback(AUDIO_CLIP_NAME, {this, &TobikOutroVideoView::OnVOFinished});
}

void TobikOutroVideoView::OnNotify(ISubject* subject, const Value& args) {
    VideoView::OnNotify(subject, args);
    if (!UIButtonExtensions::IsFired(m_SkipButton.Get(), subject, args)) return;
    NativeMoviePlayer::Stop(false);
    AudioManager::Instance().StopVOSFX();
}

void TobikOutroVideoView::OnVOFinished() { FlowManager::Instance().TriggerAction(ON_VO_FINISHED_ACTION); }

} // namespace Plumo
