#pragma once
// The title's stars: seven small ones, one for each evening of a week, and the big one that lights them. Each change is saved
// at once.
#include "presentation/widgets/ui_button.h"

namespace engine {
class AudioClip;
class ClipPlayer;
class ParticleBurst;
} // namespace engine

namespace Plumo {

class PlumoSprite;

class MainMenuStar final : public UIButton {
public:
    enum class eState { TURN_OFF, TURN_ON };
    static void Describe(engine::Type<MainMenuStar>& type);
    static std::string Key(int starIndex); // the key of its saved state

    int StarIndex() const { return m_StarIndex; }
    eState StarState() const { return m_StarState; }
    void TurnOn(std::shared_ptr<engine::AudioClip> wish);
    void Reset();
    void OnCreate() override;
    void OnButtonFire() override; // a lit star plays its recorded wish

private:
    void ReadState(); // called again after each cloud sync
    void SetState(eState state);
    void ShowState();
    void Burst();
    std::string WishFile() const;

    int m_StarIndex = 0;
    engine::Ref<PlumoSprite> m_StarSprite;
    engine::Ref<engine::ParticleBurst> m_BurstParticleSystem;
    eState m_StarState = eState::TURN_OFF;
    std::shared_ptr<engine::AudioClip> m_CurrentWish;
};

class MainMenuStarController final : public engine::Component {
public:
    static void Describe(engine::Type<MainMenuStarController>& type);
    const std::vector<engine::Ref<MainMenuStar>>& Stars() const { return m_Stars; }
    bool AllStarsTurnOn() const { return GetNextStarToTurnOn() == nullptr; }
    int NbOfStarsTurnOn() const;
    MainMenuStar* GetNextStarToTurnOn() const; // null when all are lit
    void OnCreate() override;

private:
    std::vector<engine::Ref<MainMenuStar>> m_Stars;
};

class BigStar final : public Subject {
public:
    enum class eStates { NONE, APPEARING, IDLE, TALKING };
    static void Describe(engine::Type<BigStar>& type);
    void PlayAppearAnimation(); // notifies observers with IDLE once it has appeared
    void OnFrame() override;

private:
    engine::Ref<engine::ClipPlayer> m_StarAnimation, m_MouthAnimation;
    std::string m_StarAppearAnimation, m_MouthAppearAnimation, m_StarIdleAnimation, m_MouthIdleAnimation;
    eStates m_CurrentState = eStates::NONE;
};
ENUM_NAMES(BigStar::eStates, NONE, APPEARING, IDLE, TALKING)

} // namespace Plumo
