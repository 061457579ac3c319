#pragma once
// A kiss good night, for the boy or for his sister: kisses appear one by one on the child in bed, who grows sleepier with
// each. Three states: the bedside from afar (INTRO), the kisses (GAME), a last wink (OUTRO).
#include "activities/bedtime/kiss/kiss.h"
#include "flow/activity_states.h"
#include "flow/activity_view.h"
#include "flow/reminder.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class ClipPlayer;
class MeshRenderer;
class Template;
} // namespace engine

namespace Plumo {

class SingleAnimationWrapper;

class KissRuziReridContext final : public CustomContext {
public:
    static void Describe(engine::Type<KissRuziReridContext>& type) { type.Inherits<CustomContext>(); }
    GameEnums::eCharacters CurrentCharacter() const { return m_CurrentCharacter; }
    void SetCurrentCharacter(GameEnums::eCharacters character) { m_CurrentCharacter = character; }

private:
    GameEnums::eCharacters m_CurrentCharacter = GameEnums::eCharacters::TOBIK;
};

class KissRuziReridView final : public ActivityView {
public:
    static void Describe(engine::Type<KissRuziReridView>& type) { type.Inherits<ActivityView>(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnGameBegin() override;
    void ToggleCharacter() override;
};

// Shows the wall of the child's room, and the child before it.
class KissRuziReridState : public MiniGameState {
public:
    static void Describe(engine::Type<KissRuziReridState>& type);
    void MiniGameBegin() override;
    virtual void SetIntroBackground(); // also of the other states
    void OnStart() override;

protected:
    bool IsMirra() const;
    void UseGameBackgrounds();
    std::string m_TobikBGPath, m_MirraBGPath; // materials

private:
    engine::Ref<engine::MeshRenderer> m_Background;
    engine::Ref<engine::SceneObject> m_Tobik, m_Mirra;
};

class KissRuziReridIntroState final : public KissRuziReridState {
public:
    static constexpr float FIRST_PART_VO = 1.2f;

    static void Describe(engine::Type<KissRuziReridIntroState>& type) { type.Inherits<KissRuziReridState>(); }
    KissRuziReridIntroState();
    void OnCreate() override;
    void MiniGameBegin() override { MiniGameReady(nullptr); }
    void MiniGameReady(engine::SceneObject* faded) override;
};

// Its observers are notified of the number of each kiss when it is given.
class KissRuziReridGameState final : public KissRuziReridState {
public:
    static constexpr float INACTIVE_TIME = 7.5f;
    static constexpr const char* KISS_APPEAR_SFX = "Tobik_KT_SFX_Activity_Kiss_KissAppearing";
    static constexpr const char* KISS_DISAPPEAR_SFX = "Tobik_KT_SFX_Activity_Kiss_KissDisappearing";

    static void Describe(engine::Type<KissRuziReridGameState>& type);
    KissRuziReridGameState();

    int NumberOfKissTap() const { return m_NumberOfKissTap; }
    bool IsOver() const { return m_NumberOfKissTap == m_KissesToGive; }
    const Kiss* CurrentKiss() const { return m_CurrentKiss.Get(); }

    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnStart() override;
    void OnFrame() override { m_Reminder.Update(); }
    void OnEnd() override {} // stays visible behind the outro
    void MiniGameReady(engine::SceneObject* faded) override;
    void MiniGameDone(const engine::Value& parameter = {}) override { GoToNextState(nullptr); }

private:
    void SpawnKiss();
    void OnKissTap(Kiss& kiss);
    void PlayKissTapVO();
    void PulseKiss();

    std::shared_ptr<engine::Template> m_KissPrefab;
    std::vector<engine::Ref<engine::SceneObject>> m_KissSpots, m_CurrentAvailableKissSpots;
    engine::Ref<SingleAnimationWrapper> m_StarAnimation;
    engine::Ref<engine::SceneObject> m_TobikKissAnchor, m_MirraKissAnchor; // parents of the kisses
    engine::Ref<Kiss> m_CurrentKiss;
    int m_NumberOfKissTap = 0;
    int m_KissesToGive = 0; // read once: a new configuration must not change it during the game
    int m_HintCount = 0;    // the praise that was said last
    Reminder m_Reminder;
};

class KissRuziReridOutroState final : public KissRuziReridState {
public:
    static constexpr float WINK_TIMER = 1;

    static void Describe(engine::Type<KissRuziReridOutroState>& type);
    KissRuziReridOutroState();
    void OnStart() override;
    void OnFrame() override { m_WinkTimer.Update(); }
    void OnEnd() override {} // stays visible until the screen is white
    void OnDestroy() override;
    void MiniGameReady(engine::SceneObject* faded) override;

private:
    void Wink();
    void VOEnded();
    void StopListening();

    engine::Ref<engine::ClipPlayer> m_TobikWink, m_MirraWink;
    std::string m_Animation;
    Timer m_WinkTimer{WINK_TIMER};
    bool m_HasSpoken = false;
};

} // namespace Plumo
