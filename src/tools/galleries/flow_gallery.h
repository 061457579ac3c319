#pragma once
// A gallery of flow features that this game doesn't use: a film with the scene's own controls and, after that, films on three
// types of surface, scrolling credits, an icon that appears out of the dark, and an animated loading screen.
#include "flow/view.h"
#include "video/player/plumo_video_player.h"

namespace Plumo {

class AnimatedLoadingScreen;
class Credits;
class IconStates;
class UIButton;

class FlowGallery : public ViewComponent {
public:
    static void Describe(engine::Type<FlowGallery>& type);
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnFocusGain() override; // called after the film
    void OnFrame() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    void RegisterSubjectsList() override;

private:
    void ToggleIcon();

    engine::Ref<engine::SceneObject> m_FilmControls, m_Exhibits;
    engine::Ref<PlumoStudios::Videos::VideoResource> m_Film;
    std::vector<engine::Ref<PlumoStudios::Videos::PlumoVideoPlayer>> m_Players;
    engine::Ref<engine::Renderer> m_Canvas; // shows the texture into which one of the players draws
    engine::Ref<Credits> m_Credits;
    engine::Ref<UIButton> m_IconButton, m_LoadingButton;
    engine::Ref<IconStates> m_Icon;
    engine::Ref<engine::AudioSource> m_Speaker;
    engine::Ref<AnimatedLoadingScreen> m_LoadingScreen;
};

} // namespace Plumo
