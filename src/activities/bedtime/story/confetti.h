#pragma once
// Confetti that falls from the top of a box to its bottom. Clips call Begin and End; its observers are notified when it has
// ended and the last piece is gone.
#include "core/patterns/observer.h"

#include <memory>
#include <vector>

namespace engine {
class Template;
}

namespace Plumo {

class Confetti final : public engine::Component {
public:
    static void Describe(engine::Type<Confetti>& type);

    bool UsesRotation() const { return m_UseRotation; }
    void SetVelocity(engine::Vector3 positionVelocity, float rotationVelocity) {
        m_PositionVelocity = positionVelocity;
        m_RotationVelocity = rotationVelocity;
    }
    void Move(float seconds);

private:
    bool m_UseRotation = true;
    float m_RotationVelocity = 0; // degrees a second
    engine::Vector3 m_PositionVelocity{0};
};

class ConfettiMaker final : public Subject {
public:
    static void Describe(engine::Type<ConfettiMaker>& type);

    void Begin() {
        m_IsActive = true;
        m_SinceSpawn = 0;
    }
    void End() { m_IsActive = false; } // falling pieces go on falling
    const std::vector<engine::Ref<Confetti>>& ConfettisAlive() const { return m_AliveConfettis; }

    void OnStart() override;
    void OnFrame() override;

private:
    void FeedDeadConfetti();
    void SpawnConfetti();

    std::vector<std::shared_ptr<engine::Template>> m_ConfettiPrefabs;
    std::vector<engine::Color> m_RandomColors;
    bool m_IsActive = false;
    float MinPositionVelocity = 500, MaxPositionVelocity = 600; // units a second, downwards
    float MinRotationVelocity = 90, MaxRotationVelocity = 180;  // degrees a second
    int SpawnRate = 10;                                         // a second
    float m_MaxRandomSizeScalar = 1, m_MinRandomSizeScalar = 1;
    std::vector<engine::Ref<Confetti>> m_DeadConfettis, m_AliveConfettis;
    float m_SinceSpawn = 0;
};

} // namespace Plumo
