#pragma once
// The two states of the constellations: joining the stars, and the picture that appears over them.
#include "core/time/timer.h"
#include "engine/objects/scene_object.h"
#include "flow/state_machine.h"

#include <string>

namespace engine {
class ParticleBurst;
}

namespace Plumo {

class CustomDotsController;

namespace ConstellationsStates {
inline constexpr const char *CONSTELLATION = "CONSTELLATION", *REVEAL = "REVEAL";
}

// Chooses this evening's constellation; they take turns.
class ConstellationContext final : public CustomContext {
public:
    static constexpr const char *DRAGON = "Dragon", *FLOWER = "Flower";

    static void Describe(engine::Type<ConstellationContext>& type) { type.Inherits<CustomContext>(); }
    const std::string& CurrentConstellation() const { return m_CurrentConstellation; }
    void OnStart() override;

private:
    std::string m_CurrentConstellation;
};

class ConstellationMiniGameState : public CustomState {
public:
    static void Describe(engine::Type<ConstellationMiniGameState>& type) { type.Inherits<CustomState>(); }

protected:
    void MiniGameDone() { m_IsDone = true; }
    std::string Constellation() const;
};

class ConstellationsState final : public ConstellationMiniGameState {
public:
    static constexpr const char* CONSTELLATION_COMPLETE_SFX =
        "Tobik_KT_SFX_Activity_Constellations_DrawingReveal";

    static void Describe(engine::Type<ConstellationsState>& type);
    void OnBegin() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnStart() override;

private:
    void PlayEndVO() const;
    engine::Ref<CustomDotsController> m_DotController;
};

// Particles of light that drift down while the picture appears.
class Firework final : public engine::Component {
public:
    static constexpr float DURATION = 4.2f;

    static void Describe(engine::Type<Firework>& type);
    Firework();
    void BeginFireworks();
    bool IsFinished() const; // the time is over, and no particle is left
    void OnFrame() override;

private:
    void OnLaunchTimerDone();
    void OnDurationTimerDone();
    void StartLaunchTimer();

    Timer m_LaunchTimer, m_DurationTimer{DURATION};
    bool m_IsFinished = false;
};

class ConstellationRevealState final : public ConstellationMiniGameState {
public:
    static constexpr float REAVEAL_TIME = 2, TIMEOUT_TIME = 2;

    static void Describe(engine::Type<ConstellationRevealState>& type);
    ConstellationRevealState();
    void OnBegin() override;
    void OnFrame() override;

private:
    void Reveal();
    void StartTimeoutTimer() { m_TimeOut.Start(); }

    engine::Ref<engine::SceneObject> m_ToBeRevealed; // a picture for each constellation, by its name
    engine::Ref<Firework> m_Firework;
    Timer m_Reveal{REAVEAL_TIME}, m_TimeOut{TIMEOUT_TIME};
};

} // namespace Plumo
