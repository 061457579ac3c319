/*
 * Shows a film in a view of its own and moves the game on once it is over. Play passes the
 * resource and the callback to the flow manager as parameters; the view reads them in
 * OnViewLoaded, sends the film's settings to the phone's player and then starts it. The player
 * answers with messages that arrive by method name. OnEnded accepts the first message that ends
 * the film and hands over to TriggerFollowUp, which parks the follow-up in m_PendingFollowUp for
 * OnFrame to retry when the flow manager cannot take it yet.
 */
#include "video/native_movie_player.h"

#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "flow/flow_manager.h"
#include "media/audio_manager.h"
#include "platform/hardware_manager.h"
#include "presentation/screen/camera_manager.h"
#include "video/intro_telemetry.h"
#include "video/native_movie_player_worker.h"

namespace Plumo {

using namespace engine;
using PlumoStudios::VideoResources::AppDataVideoResource;
using PlumoStudios::VideoResources::LocalVideoResource;

REGISTER_TYPE(NativeMoviePlayerView)

void NativeMoviePlayer::Play(VideoResource* resource, MovieEventCallback movieEventCallback) {
    // Kept for Stop, which reads the follow-up action and its loading mode from here.
    m_Resource = resource;
    // A null resource is passed on as well: OnViewLoaded turns it down through Fail, so the view
    // still closes by the usual way.
    FlowManager::Instance().TriggerAction(
        FLOW_ACTION_PLAY_MOVIE_ACTION_KEY,
        {{NativeMoviePlayerView::VIDEO_RESOURCE_PARAMETER_KEY, resource},
         {NativeMoviePlayerView::CALLBACK_KEY,
          movieEventCallback ? Value::Record(movieEventCallback) : Value()}});
    if (resource) IntroTelemetry::OnPlaybackStarted(resource->m_VideoFileName);
}

void NativeMoviePlayer::Stop(bool triggerFlow) {
    // Does nothing if no film was ever passed to Play or if its resource names no follow-up
    // action.
    if (triggerFlow && m_Resource && !m_Resource->m_OnSkipOrCompleteAction.empty())
        FlowManager::Instance().TriggerAction(m_Resource->m_OnSkipOrCompleteAction, {}, nullptr,
                                              m_Resource->m_LoadingMode);
}

bool NativeMoviePlayer::IsPlaying() {
    // The cast gives null, and so false, when another kind of view is on top or there is none. It
    // stays true after the film has ended, until the view is left.
    return dynamic_cast<NativeMoviePlayerView*>(FlowManager::Instance().CurrentView());
}

// --- The view

void NativeMoviePlayerView::Describe(Type<NativeMoviePlayerView>& type) {
    type.Inherits<View>();
    type.Field("m_EditorControls", &NativeMoviePlayerView::m_EditorControls);
    // The phone's player and the skip control address these methods by their text names, so a
    // renamed method needs its string changed on both sides.
    type.Method("OnMovieCompleted", &NativeMoviePlayerView::OnMovieCompleted);
    type.Method("OnMovieSkipped", &NativeMoviePlayerView::OnMovieSkipped);
    type.Method("OnMovieFailed", &NativeMoviePlayerView::OnMovieFailed);
    type.Method("OnActionFired", &NativeMoviePlayerView::OnActionFired);
}

void NativeMoviePlayerView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    if (!HasParameter(VIDEO_RESOURCE_PARAMETER_KEY))
        return Fail("You must pass a VideoResource using VIDEO_RESOURCE_PARAMETER_KEY!");
    // Read before the null check on the resource, so that a load which fails there still reports
    // the closing in OnUnload.
    if (const auto* callback = GetParameter(CALLBACK_KEY).As<const NativeMoviePlayer::MovieEventCallback*>())
        m_MovieActionCallback = *callback;
    m_VideoResource = GetParameter(VIDEO_RESOURCE_PARAMETER_KEY).As<VideoResource*>();
    if (!m_VideoResource) return Fail("VideoResource is invalid.");
    if (m_EditorControls) m_EditorControls->SetActive(false);
    if (m_VideoResource->m_GLClearOnLoad) CameraManager::CLEAR_COLOR = m_VideoResource->m_ClearOnLoadColor;
    // Has to come before PlayVideoResource, because the worker sends its stored volume again when
    // it starts the film.
    NativeMoviePlayerWorker_Android::SetVolume(m_VideoResource->Volume());
    PlayVideoResource();
}

// No film will play: leaves the view in the next frame, because the child would be stuck in it.
void NativeMoviePlayerView::Fail(const std::string& reason) {
    Log::Error(reason);
    // An optional that holds false is still set: OnFrame sees it and calls TriggerFollowUp(false).
    // Clearing it instead would leave the view open.
    m_PendingFollowUp = false;
}

void NativeMoviePlayerView::PlayVideoResource() {
    using Worker = NativeMoviePlayerWorker_Android;
    using enum eMovieSetting;
    const VideoResource& film = *m_VideoResource;
    // The worker and the player keep settings from one film to the next, so each eMovieSetting is
    // listed here, false ones too. One left out would keep the previous film's value.
    const std::pair<eMovieSetting, bool> settings[] = {
        {ARE_NATIVE_CONTROLS_ALWAYS_VISIBLE, film.m_AreNativeControlsAlwaysVisible},
        {IS_ACTION_BUTTON_ALWAYS_VISIBLE, film.m_IsActionButtonAlwaysVisible},
        {IS_SKIP_BUTTON_ALWAYS_VISIBLE, film.m_IsSkipButtonAlwaysVisible},
        {LOAD_FROM_DOCUMENTS_DIRECTORY, dynamic_cast<const AppDataVideoResource*>(&film) != nullptr},
        {SHOW_ACTION_BUTTON_AT_START, film.m_ShowActionButtonAtStart},
        {SHOW_NATIVE_CONTROLS_AT_START, film.m_ShowNativeControlsAtStart},
        {SHOW_SKIP_BUTTON_AT_START, film.m_ShowSkipButtonAtStart},
        {USE_ACTION_BUTTON, film.m_UseActionButton},
        {USE_FULL_SCREEN_TRANSPARENT_SKIP_BUTTON, film.DoesTouchSkip()},
        {USE_NATIVE_CONTROLS, film.m_UseNativeControls},
        {USE_SEPARATE_AUDIO_FILE, film.UseSeparateAudioFile()},
        {USE_SKIP_BUTTON, film.m_UseSkipButton},
        {CAN_SKIP, film.CanSkip()},
    };
    for (const auto& [setting, value] : settings) Worker::Set(setting, value);
    Worker::SetSkipDelay(film.m_SkipDelay);
    Worker::SetScaleType(film.ScaleFor(HardwareManager::Instance().ScreenRatio()));

    const auto* local = dynamic_cast<const LocalVideoResource*>(&film);
    if (!local) return Fail("Unsupported VideoResource type.");
    std::string audio;
    // Muted music selects the muted sound file if the resource has one; otherwise the normal path
    // is used. If that is empty too, the film's own sound plays.
    if (!AudioManager::IsInstanceNull() && AudioManager::Instance().IsMusicMuted())
        audio = local->GetMutedAudioPath();
    if (audio.empty()) audio = local->AudioFilePath();
    Worker::Play(local->VideoFilePath(), audio, Name());
}

void NativeMoviePlayerView::OnEnded(bool isWatched, bool isSkipped) {
    if (!m_VideoResource)
        return Log::Error(std::string("Reached ") + (isWatched ? "OnMovieCompleted" : "OnMovieSkipped") +
                          "() but m_VideoResource is null. This should never happen!");
    // Only the first ending counts. A skip that arrives after the completion would otherwise
    // trigger the follow-up action twice.
    if (std::exchange(m_SkippedOrCompleted, true)) return;
    if (isWatched)
        m_VideoResource->IncrementViewCount();
    else if (!AudioManager::IsInstanceNull())
        AudioManager::Instance().StopVOSFX(); // the voice belongs to the film
    // A failure also counts as skipped here, yet its "SKIPPED" parameter is false: completed gives
    // false and false, skipped true and true, failed true and false. Set before the follow-up, so
    // that whatever the action starts can read it.
    NativeMoviePlayer::LastMovieSkipped = !isWatched;
    TriggerFollowUp(isSkipped);
    IntroTelemetry::OnPlaybackEnded(m_VideoResource->m_VideoFileName, !isWatched);
}

void NativeMoviePlayerView::OnActionFired() {
    if (OnActionButtonFire.IsAlive())
        OnActionButtonFire();
    else if (m_VideoResource)
        TriggerFollowUp(true);
}

// Waits while the flow manager is busy, because it would drop the action, and while another view is on top, because the
// action would close that one. Without the action the child would be stuck in front of an empty screen.
void NativeMoviePlayerView::TriggerFollowUp(bool isSkipped) {
    if (FlowManager::Instance().IsBusy() || FlowManager::Instance().CurrentView() != this) {
        // Stores the flag instead of a queue entry; OnFrame tries again each frame until both
        // conditions allow the action.
        m_PendingFollowUp = isSkipped;
        return;
    }
    // Cleared before the action is triggered, so that the next frame does not trigger it again.
    m_PendingFollowUp.reset();
    FlowManager::Instance().TriggerAction(m_VideoResource ? m_VideoResource->m_OnSkipOrCompleteAction
                                                          : FlowManager::FLOW_ACTION_CLOSE,
                                          {{FLOW_SKIPPED_PARAMETER_KEY, isSkipped}});
}

void NativeMoviePlayerView::OnPause(bool isPaused) {
    if (isPaused) return;
    // Seconds to wait after the return. Another return within that time starts the wait anew.
    m_RestartTimer = 1;
    m_RestartMovie = true;
}

void NativeMoviePlayerView::OnFrame() {
    if (m_PendingFollowUp) TriggerFollowUp(*m_PendingFollowUp);
    // The timer runs only while a restart is due, since the tests before it cut the expression
    // short. With frames of 0.4 s it goes 0.6, 0.2, -0.2, and the third frame restarts the film.
    if (!m_RestartMovie || !m_VideoResource || (m_RestartTimer -= Clock::Delta()) > 0) return;
    // Cleared before the next test, so a film that has already ended drops its restart for good.
    m_RestartMovie = false;
    if (m_SkippedOrCompleted) return;
    PlayVideoResource(); // the phone's player ends films in the background
    NativeMoviePlayer::OnRestarted();
}

void NativeMoviePlayerView::OnUnload() {
    View::OnUnload();
    // Emptied before the call, so the callback cannot run a second time for this view.
    const auto callback = std::exchange(m_MovieActionCallback, nullptr);
    if (callback.IsAlive()) callback(ON_MOVIE_PLAYER_CLOSED);
    // The callback is static and would otherwise carry over to the next film's action button.
    OnActionButtonFire = nullptr;
}

} // namespace Plumo
