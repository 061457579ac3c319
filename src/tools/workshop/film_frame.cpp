/*
 * Pauses the framed film while the same player class shows a resource on the whole screen, and
 * resumes it through a callback.
 */
#include "tools/workshop/film_frame.h"

namespace Plumo {

using namespace PlumoStudios::Videos;

REGISTER_TYPE(FilmFrame)

void FilmFrame::Describe(engine::Type<FilmFrame>& type) {
    type.Inherits<Component>();
    type.Field("m_Player", &FilmFrame::m_Player);
    type.Field("m_Resource", &FilmFrame::m_Resource);
    type.Field("m_Button", &FilmFrame::m_Button);
}

void FilmFrame::OnCreate() { m_Button->Clicked.Add(this, &FilmFrame::ShowOnWholeScreen); }

void FilmFrame::ShowOnWholeScreen() {
    m_Player->Pause();
    VideoPlayerCallbacks callbacks;
    // Both endings share one handler; without either, that ending would leave the framed film
    // paused.
    callbacks.PlaybackCompleted = callbacks.PlaybackSkipped = {this, &FilmFrame::GoOn};
    PlumoVideoPlayer::TriggerVideoView(m_Resource.Get(), callbacks);
}

} // namespace Plumo
