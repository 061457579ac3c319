/*
 * Starts the film's view by itself and lets a button switch the film between two sizes and
 * positions.
 */
#include "tools/galleries/film_frame.h"

namespace Plumo {

using enum PlumoStudios::Videos::eAspectMode;

REGISTER_TYPE(FilmFrame)

void FilmFrame::Describe(engine::Type<FilmFrame>& type) {
    type.Inherits<Component>();
    type.Field("m_View", &FilmFrame::m_View);
    type.Field("m_Target", &FilmFrame::m_Target);
    type.Field("m_Film", &FilmFrame::m_Film);
    type.Field("m_Screen", &FilmFrame::m_Screen);
    type.Field("m_Button", &FilmFrame::m_Button);
}

void FilmFrame::OnStart() {
    m_OtherSize = m_Screen->Size();
    m_Button->Clicked.Add(this, &FilmFrame::ToggleFullScreen);
    m_View->OnViewLoaded({}); // usually called by the flow, which doesn't exist here
}

// Swaps the film's layout with the stored one. A film of 640 x 360 on a screen of 1920 x 1080
// takes the screen's size at the first press and gets 640 x 360 back at the second.
void FilmFrame::ToggleFullScreen() {
    m_IsFullScreen = !m_IsFullScreen;
    const engine::Vector2 size = m_Film->Size(), position = m_Film->AnchoredPosition();
    m_Film->SetSize(std::exchange(m_OtherSize, size));
    m_Film->SetAnchoredPosition(std::exchange(m_OtherPosition, position));
    const auto& film = m_Target->FindComponent<engine::FilmPlayer>()->GetFilm();
    m_Target->Resize({film->Width(), film->Height()}, m_IsFullScreen ? FIT_OUTSIDE : FIT_INSIDE);
}

} // namespace Plumo
