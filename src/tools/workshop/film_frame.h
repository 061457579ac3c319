#pragma once
// A film in a picture frame, for the gallery; its button shows it on the whole screen.
#include "engine/canvas/selectable.h"
#include "video/player/plumo_video_player.h"

namespace Plumo {

class FilmFrame final : public engine::Component {
public:
    static void Describe(engine::Type<FilmFrame>& type);
    void OnCreate() override;

private:
    using VideoResource = PlumoStudios::Videos::VideoResource;
    void ShowOnWholeScreen();
    void GoOn(VideoResource*) { m_Player->Resume(); }

    engine::Ref<engine::Button> m_Button;
    engine::Ref<PlumoStudios::Videos::PlumoVideoPlayer> m_Player;
    engine::Ref<VideoResource> m_Resource; // on the whole screen
};

} // namespace Plumo
