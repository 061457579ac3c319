/*
 * Keeps two layouts of one film: the current one is in m_Film itself, the other is stored here.
 */
#pragma once
// A film in a picture frame. Its button toggles full screen.
#include "engine/canvas/rect_transform.h"
#include "engine/canvas/selectable.h"
#include "video/player/video_player_view.h"

namespace Plumo {

class FilmFrame final : public engine::Component {
public:
    static void Describe(engine::Type<FilmFrame>& type);
    void OnStart() override;

private:
    void ToggleFullScreen();

    engine::Ref<PlumoStudios::Videos::Views::VideoPlayerView> m_View;
    engine::Ref<PlumoStudios::Videos::Output::Video::VideoTarget> m_Target;
    engine::Ref<engine::RectTransform> m_Film, m_Screen;
    engine::Ref<engine::Button> m_Button;
    // What the next toggle applies. OnStart sets the size to the screen's; the position starts as
    // zero, which full screen uses.
    engine::Vector2 m_OtherSize{0}, m_OtherPosition{0};
    bool m_IsFullScreen = false;
};

} // namespace Plumo
