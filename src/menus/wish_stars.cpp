/*
 * Keeps the small stars' lit state in the save data, finds the next one to light and plays the big
 * star's entrance. A small star reads its state when created and after each cloud sync; changes
 * made by the game go through SetState, which saves, redraws and bursts. The controller sorts its
 * stars once, and its searches rely on that order. The big star polls its animation each frame and
 * tells its observers when the entrance is over.
 */
#include "menus/wish_stars.h"

#include "core/time/pause_manager.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/particles.h"
#include "engine/host/files.h"
#include "engine/sound/audio_source.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/sprites/plumo_sprite.h"
#include "services/cloud/cloud_saving.h"
#include "services/saving/save_manager.h"

#include <algorithm>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(MainMenuStar)
REGISTER_TYPE(MainMenuStarController)
REGISTER_TYPE(BigStar)

void MainMenuStar::Describe(Type<MainMenuStar>& type) {
    type.Inherits<UIButton>();
    type.Requires<AudioSource>();
    type.Field("m_StarIndex", &MainMenuStar::m_StarIndex);
    type.Field("m_StarSprite", &MainMenuStar::m_StarSprite);
    type.Field("m_BurstParticleSystem", &MainMenuStar::m_BurstParticleSystem);
}

// Static, so that AllStarsCompletedState can save a star's state before that star is reset. Index
// 3 gives "Main_Menu_Star_3_On"; another text would lose the states already saved.
std::string MainMenuStar::Key(int starIndex) { return "Main_Menu_Star_" + std::to_string(starIndex) + "_On"; }

// Relative to Files::Folder(): Exists and Delete take it as it is, while LoadFile gets the folder
// put in front.
std::string MainMenuStar::WishFile() const {
    return "MainMenuWishes/Main_Menu_Wish_" + std::to_string(m_StarIndex) + ".wav";
}

void MainMenuStar::OnCreate() {
    UIButton::OnCreate();
    // The key is declared encrypted before ReadState loads it for the first time.
    SaveManager::Instance().AddEncryptedKey(Key(m_StarIndex));
    ReadState();
    com::plumo::saving::cloud::CloudSaving::ReadComplete.Add(this, &MainMenuStar::ReadState);
}

// Doesn't use SetState, so a sync neither saves the value again nor sets off a burst. A star that
// was never saved counts as unlit.
void MainMenuStar::ReadState() {
    m_StarState = SaveManager::Instance().Load(Key(m_StarIndex), false) ? eState::TURN_ON : eState::TURN_OFF;
    if (m_StarState == eState::TURN_ON && Files::Exists(WishFile()))
        m_CurrentWish = AudioClip::LoadFile(Files::Folder() + "/" + WishFile());
    ShowState();
}

void MainMenuStar::ShowState() {
    if (m_StarSprite) m_StarSprite->SwitchSprite(m_StarState == eState::TURN_ON ? "FullStar" : "EmptyStar");
}

// Bursts for both changes, so a star also sparkles when Reset puts it out.
void MainMenuStar::SetState(eState state) {
    m_StarState = state;
    SaveManager::Instance().Save(Key(m_StarIndex), state == eState::TURN_ON);
    ShowState();
    Burst();
}

void MainMenuStar::Burst() {
    if (m_BurstParticleSystem) m_BurstParticleSystem->Play();
}

// The wish may be null: the star is lit all the same, but a tap on it plays nothing.
void MainMenuStar::TurnOn(std::shared_ptr<AudioClip> wish) {
    m_CurrentWish = std::move(wish);
    SetState(eState::TURN_ON);
    VOController::Instance().PlayVO(VOConstants::WIN_1STAR);
}

// Deletes the recording too, so that ReadState doesn't find the old wish when the star is lit
// again.
void MainMenuStar::Reset() {
    SetState(eState::TURN_OFF);
    Files::Delete(WishFile());
    m_CurrentWish = nullptr;
}

void MainMenuStar::OnButtonFire() {
    UIButton::OnButtonFire();
    AudioSource& voice = *FindComponent<AudioSource>();
    // Taps during playback are ignored, so a wish is never cut off by its own star. The source
    // exists because Describe requires it.
    if (m_StarState != eState::TURN_ON || !m_CurrentWish || voice.IsPlaying()) return;
    voice.SetClip(m_CurrentWish);
    voice.Play();
    Burst();
}

void MainMenuStarController::Describe(Type<MainMenuStarController>& type) {
    type.Field("m_Stars", &MainMenuStarController::m_Stars);
}

void MainMenuStarController::OnCreate() {
    // Empty entries go first, because the sort and all later searches dereference each star. Stars
    // with equal indices keep their order from the scene.
    std::erase(m_Stars, nullptr);
    std::ranges::stable_sort(m_Stars, {}, [](const auto& star) { return star->StarIndex(); });
}

int MainMenuStarController::NbOfStarsTurnOn() const {
    return int(std::ranges::count(m_Stars, MainMenuStar::eState::TURN_ON,
                                  [](const auto& star) { return star->StarState(); }));
}

// Returns the unlit star with the lowest index: from stars 3, 1, 2 with only 1 lit, it is star 2.
// An empty list gives null as well, so AllStarsTurnOn() is then true.
MainMenuStar* MainMenuStarController::GetNextStarToTurnOn() const {
    const auto next = std::ranges::find(m_Stars, MainMenuStar::eState::TURN_OFF,
                                        [](const auto& star) { return star->StarState(); });
    return next == m_Stars.end() ? nullptr : next->Get();
}

void BigStar::Describe(Type<BigStar>& type) {
    type.Inherits<Subject>();
    type.Field("m_StarAnimation", &BigStar::m_StarAnimation);
    type.Field("m_MouthAnimation", &BigStar::m_MouthAnimation);
    type.Field("m_StarAppearAnimation", &BigStar::m_StarAppearAnimation);
    type.Field("m_MouthAppearAnimation", &BigStar::m_MouthAppearAnimation);
    type.Field("m_StarIdleAnimation", &BigStar::m_StarIdleAnimation);
    type.Field("m_MouthIdleAnimation", &BigStar::m_MouthIdleAnimation);
}

void BigStar::PlayAppearAnimation() {
    // Player and clip names are each optional. The idle clip is queued, so it follows the entrance
    // instead of replacing it.
    const auto play = [](const Ref<ClipPlayer>& player, const std::string& first, const std::string& then) {
        if (!player) return;
        if (!first.empty()) player->Play(first);
        if (!then.empty()) player->Queue(then);
    };
    if (m_StarAnimation)
        AudioManager::Instance().PlaySFX("Tobik_KT_SFX_Activity_ShootingStars_BigStarApparition");
    play(m_StarAnimation, m_StarAppearAnimation, m_StarIdleAnimation);
    play(m_MouthAnimation, m_MouthAppearAnimation, m_MouthIdleAnimation);
    m_CurrentState = eStates::APPEARING;
}

void BigStar::OnFrame() {
    // While the game is paused the end of the entrance isn't judged, so observers hear of it only
    // after the pause.
    if (m_CurrentState != eStates::APPEARING || PauseManager::Instance().IsPaused()) return;
    // Without an animation it appears at once.
    if (m_StarAnimation && m_StarAnimation->IsPlaying(m_StarAppearAnimation)) return;
    // Leaving APPEARING before the call makes the next frame return early, so each
    // PlayAppearAnimation leads to one notification.
    m_CurrentState = eStates::IDLE;
    NotifyObservers(m_CurrentState);
}

} // namespace Plumo
