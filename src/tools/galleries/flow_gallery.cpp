/*
 * Runs the exhibits of the flow gallery. When the view gains focus, the film's controls give way
 * to the exhibits, and the players and the credits start. From then on OnFrame passes a player's
 * picture to the canvas, while OnNotify answers the two buttons.
 */
#include "tools/galleries/flow_gallery.h"

#include "engine/graphics/render_texture.h"
#include "engine/graphics/renderer.h"
#include "engine/sound/audio_source.h"
#include "flow/icon_states.h"
#include "flow/loading_screen.h"
#include "menus/credits.h"
#include "presentation/widgets/ui_button.h"
#include "video/native_movie_player.h"

namespace Plumo {

using namespace engine;
using PlumoStudios::Videos::Output::Video::RenderTextureVideoTarget;

REGISTER_TYPE(FlowGallery)

void FlowGallery::Describe(Type<FlowGallery>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_FilmControls", &FlowGallery::m_FilmControls);
    type.Field("m_Exhibits", &FlowGallery::m_Exhibits);
    type.Field("m_Film", &FlowGallery::m_Film);
    type.Field("m_Players", &FlowGallery::m_Players);
    type.Field("m_Canvas", &FlowGallery::m_Canvas);
    type.Field("m_Credits", &FlowGallery::m_Credits);
    type.Field("m_IconButton", &FlowGallery::m_IconButton);
    type.Field("m_LoadingButton", &FlowGallery::m_LoadingButton);
    type.Field("m_Icon", &FlowGallery::m_Icon);
    type.Field("m_Speaker", &FlowGallery::m_Speaker);
    type.Field("m_LoadingScreen", &FlowGallery::m_LoadingScreen);
}

void FlowGallery::RegisterSubjectsList() {
    // Set before the base method runs, because that takes no arguments and the list is the only
    // thing handed to it here.
    m_SubjectsList = {m_IconButton, m_LoadingButton};
    SubjectObserver::RegisterSubjectsList();
}

void FlowGallery::OnViewLoaded(const Table&) {
    // The native player's action button thus does the same as the icon button of the gallery.
    NativeMoviePlayerView::OnActionButtonFire = Callback<>(this, &FlowGallery::ToggleIcon);
}

void FlowGallery::OnFocusGain() {
    m_FilmControls->SetActive(false);
    m_Exhibits->SetActive(true);
    for (const auto& player : m_Players) {
        // Only players that draw into a texture need one, and each gets its own. It is set before
        // Play, so the target is complete when the film starts.
        if (auto* target = player->FindComponent<RenderTextureVideoTarget>())
            target->SetTargetTexture(RenderTexture::Create(640, 360));
        player->Play(m_Film.Get());
    }
    m_Credits->StartCredits(nullptr);
}

void FlowGallery::OnFrame() {
    // Looks up the texture anew in each frame, so the canvas follows if the target gets another
    // one.
    for (const auto& player : m_Players)
        if (const auto* target = player->FindComponent<RenderTextureVideoTarget>())
            m_Canvas->OwnMaterial()->SetMainTexture(target->TargetTexture());
}

void FlowGallery::OnNotify(ISubject* subject, const Value& args) {
    if (UIButtonExtensions::IsFired(m_IconButton.Get(), subject, args)) ToggleIcon();
    // Presses are ignored while the loading screen is busy. Its callback hides it again at once,
    // so one press shows the whole course.
    if (UIButtonExtensions::IsFired(m_LoadingButton.Get(), subject, args) && !m_LoadingScreen->IsBusy())
        m_LoadingScreen->Show({this, [this] { m_LoadingScreen->Hide(nullptr); }}, {});
}

void FlowGallery::ToggleIcon() {
    m_Speaker->Play();
    // Any state other than DARK leads to the dark, not only the fully lit one.
    if (m_Icon->State() == IconStates::eIconStates::DARK)
        m_Icon->GoToLight();
    else
        m_Icon->GoToDark();
}

} // namespace Plumo
