/*
 * Plays an advertisement's film as soon as its player has prepared it. ShowVideoAd keeps the ad,
 * shows the content and starts the preparation; OnPrepareCompleted then starts playback, and
 * ClosePlayer stops it and hides the content. Each step looks the player up again through the
 * loader and its screen, so a missing link shows up as null.
 */
#include "other_games/hub/hub_film.h"

#include "core/texts/dorizuv.h"

namespace Plumo::PlumoNetwork {

using PlumoStudios::Videos::PlumoVideoPlayer;
using PlumoStudios::Videos::VideoResources::VideoResource;

REGISTER_TYPE(UIScreen)
REGISTER_TYPE(PlayerScreenLoader)
REGISTER_TYPE(PlumoNetworkVideoPlayer)

void UIScreen::Describe(engine::Type<UIScreen>& type) {
    type.Inherits<Component>();
    type.Field("m_VideoPlayer", &UIScreen::m_VideoPlayer);
}

void PlayerScreenLoader::Describe(engine::Type<PlayerScreenLoader>& type) {
    type.Inherits<Component>();
    type.Field("m_CurrentScreen", &PlayerScreenLoader::m_CurrentScreen);
    type.Method("Setup", &PlayerScreenLoader::Setup);
}

void PlayerScreenLoader::Setup() {
    if (!m_CurrentScreen) return Dorizuv::LogException("Player screen is null");
    engine::SceneObject& screen = m_CurrentScreen->Owner();
    // The parent comes first, because the local scale and position set below are relative to it.
    screen.SetParent(&Owner());
    screen.SetLocalScale(engine::Vector3(1));
    screen.SetLocalPosition(engine::Vector3(1));
}

void PlumoNetworkVideoPlayer::Describe(engine::Type<PlumoNetworkVideoPlayer>& type) {
    type.Inherits<Component>();
    type.Field("m_Content", &PlumoNetworkVideoPlayer::m_Content);
    type.Field("m_Screen", &PlumoNetworkVideoPlayer::m_Screen);
    type.Method("StopVideoPlayback", &PlumoNetworkVideoPlayer::StopVideoPlayback);
    type.Method("ClosePlayer", &PlumoNetworkVideoPlayer::ClosePlayer);
}

void PlumoNetworkVideoPlayer::OnCreate() {
    // If ShowVideoAd ran before this, the content is already visible and has to stay so.
    if (!m_CachedAd) ShowContent(false);
}

void PlumoNetworkVideoPlayer::ShowContent(bool isShown) {
    if (m_Content) m_Content->SetActive(isShown);
}

PlumoVideoPlayer* PlumoNetworkVideoPlayer::Player() const {
    const UIScreen* screen = m_Screen ? m_Screen->PlayableScreen() : nullptr;
    return screen ? screen->VidePlayer() : nullptr;
}

void PlumoNetworkVideoPlayer::ShowVideoAd(CachedAdPtr cachedAd) {
    PlumoVideoPlayer* player = Player();
    if (!player) throw engine::NullReference("the advertisement's screen has no film player");
    if (!cachedAd || !cachedAd->Video.VideoResource) return Dorizuv::LogError("No video or ad available");
    // The player gets only a raw pointer to the film, so this member has to hold the ad while the
    // film is in use.
    m_CachedAd = std::move(cachedAd);
    ShowContent(true);
    // Subscribed before Prepare, so that a film that is ready at once isn't missed.
    player->PrepareCompleted.Replace(this, &PlumoNetworkVideoPlayer::OnPrepareCompleted);
    player->Prepare(m_CachedAd->Video.VideoResource.get());
}

void PlumoNetworkVideoPlayer::OnPrepareCompleted(VideoResource* resource) {
    PlumoVideoPlayer* player = Player();
    if (!player) return;
    // One request starts playback once; a later preparation has to subscribe again through
    // ShowVideoAd.
    player->PrepareCompleted.Remove(this, &PlumoNetworkVideoPlayer::OnPrepareCompleted);
    player->Play(resource);
}

void PlumoNetworkVideoPlayer::StopVideoPlayback() {
    if (PlumoVideoPlayer* player = Player()) player->Stop();
}

void PlumoNetworkVideoPlayer::ClosePlayer() {
    StopVideoPlayback();
    ShowContent(false);
}

} // namespace Plumo::PlumoNetwork
