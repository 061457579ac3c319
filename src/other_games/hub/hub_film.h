/*
 * Three components form a chain: the ad player refers to a loader, the loader to a screen, and the
 * screen to the film player that does the work. Describe registers these links as fields, and
 * Player follows them and gives null where one is missing.
 */
#pragma once
// Plays the film of a house advertisement on a screen from the template.
#include "engine/objects/component.h"
#include "other_games/hub/cached_ad.h"
#include "video/player/plumo_video_player.h"

namespace Plumo::PlumoNetwork {

class UIScreen final : public engine::Component {
public:
    static void Describe(engine::Type<UIScreen>& type);
    PlumoStudios::Videos::PlumoVideoPlayer* VidePlayer() const { return m_VideoPlayer.Get(); }

private:
    engine::Ref<PlumoStudios::Videos::PlumoVideoPlayer> m_VideoPlayer;
};

class PlayerScreenLoader final : public engine::Component {
public:
    static void Describe(engine::Type<PlayerScreenLoader>& type);
    UIScreen* PlayableScreen() const { return m_CurrentScreen.Get(); }
    void Setup(); // makes the screen its child

private:
    engine::Ref<UIScreen> m_CurrentScreen;
};

class PlumoNetworkVideoPlayer final : public engine::Component {
public:
    static void Describe(engine::Type<PlumoNetworkVideoPlayer>& type);
    PlumoStudios::Videos::PlumoVideoPlayer* Player() const; // may be null
    // Throws if the chain has no film player, but only logs an error if the ad has no film.
    void ShowVideoAd(CachedAdPtr cachedAd);
    void StopVideoPlayback();
    void ClosePlayer();
    void OnCreate() override;

private:
    void OnPrepareCompleted(PlumoStudios::Videos::VideoResources::VideoResource* resource);
    void ShowContent(bool isShown);

    engine::Ref<engine::SceneObject> m_Content;
    // Stays set after ClosePlayer, until the next ad replaces it.
    CachedAdPtr m_CachedAd;
    engine::Ref<PlayerScreenLoader> m_Screen;
};

} // namespace Plumo::PlumoNetwork
