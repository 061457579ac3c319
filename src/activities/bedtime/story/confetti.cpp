/*
 * Lets pieces of confetti fall through a box and uses them again. ConfettiMaker keeps them in two
 * lists: dead ones are hidden and wait, alive ones fall, and a piece moves from one list to the
 * other as it is spawned or leaves the box. OnFrame drives it all: it spawns by elapsed time while
 * active, moves the alive pieces and retires those below the box. Begin and End switch just the
 * spawning, so pieces in the air still finish their fall.
 */
#include "activities/bedtime/story/confetti.h"

#include "core/time/pause_manager.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"
#include "engine/objects/scenes.h"

namespace Plumo {

using engine::Random;
using engine::Vector3;

REGISTER_TYPE(Confetti)
REGISTER_TYPE(ConfettiMaker)

void Confetti::Describe(engine::Type<Confetti>& type) {
    type.Field("m_UseRotation", &Confetti::m_UseRotation);
}

void Confetti::Move(float seconds) {
    Owner().SetPosition(Owner().Position() + m_PositionVelocity * seconds);
    if (m_UseRotation)
        Owner().SetLocalAngles(Owner().LocalAngles() + Vector3(0, 0, m_RotationVelocity * seconds));
}

void ConfettiMaker::Describe(engine::Type<ConfettiMaker>& type) {
    type.Requires<engine::BoxCollider>();
    type.Field("m_ConfettiPrefabs", &ConfettiMaker::m_ConfettiPrefabs);
    type.Field("m_RandomColors", &ConfettiMaker::m_RandomColors);
    type.Field("m_IsActive", &ConfettiMaker::m_IsActive);
    type.Field("MinPositionVelocity", &ConfettiMaker::MinPositionVelocity);
    type.Field("MaxPositionVelocity", &ConfettiMaker::MaxPositionVelocity);
    type.Field("MinRotationVelocity", &ConfettiMaker::MinRotationVelocity);
    type.Field("MaxRotationVelocity", &ConfettiMaker::MaxRotationVelocity);
    type.Field("SpawnRate", &ConfettiMaker::SpawnRate);
    type.Field("m_MaxRandomSizeScalar", &ConfettiMaker::m_MaxRandomSizeScalar);
    type.Field("m_MinRandomSizeScalar", &ConfettiMaker::m_MinRandomSizeScalar);
    type.Method("Begin", &ConfettiMaker::Begin);
    type.Method("End", &ConfettiMaker::End);
}

void ConfettiMaker::OnStart() {
    // Prepares as many pieces as one second of spawning needs. If more are in the air at once,
    // SpawnConfetti makes further ones.
    for (int i = 0; i < SpawnRate; ++i) FeedDeadConfetti();
}

void ConfettiMaker::FeedDeadConfetti() {
    if (m_ConfettiPrefabs.empty()) return;
    auto* confetti = engine::Instantiate<Confetti>(*Random::Pick(m_ConfettiPrefabs), &Owner());
    confetti->Owner().SetLayer(engine::Layers::GUI, true);
    confetti->Owner().SetLocalPosition(Vector3(0));
    confetti->Owner().SetActive(false);
    m_DeadConfettis.push_back(confetti);
}

void ConfettiMaker::SpawnConfetti() {
    if (m_DeadConfettis.empty()) FeedDeadConfetti();
    // Still empty after feeding means that there are no prefabs.
    if (m_DeadConfettis.empty()) return;
    const auto confetti = Random::Pick(m_DeadConfettis);
    engine::SceneObject& object = confetti->Owner();
    auto* renderer = object.FindInChildren<engine::Renderer>(true);
    if (renderer && !m_RandomColors.empty()) renderer->SetColor(Random::Pick(m_RandomColors));
    // The limits are positive speeds, and the minus sign turns them downwards.
    confetti->SetVelocity({0, -Random::Float(MinPositionVelocity, MaxPositionVelocity), 0},
                          Random::Float(MinRotationVelocity, MaxRotationVelocity));
    if (confetti->UsesRotation()) object.SetLocalAngles({0, 0, Random::Float(0, 270)});

    const engine::Bounds box = FindComponent<engine::BoxCollider>()->WorldBounds();
    const float height = renderer ? renderer->WorldBounds().Size().y : 0;
    // Half the height is added so that a piece starts just above the box: with the top at 400 and
    // a height of 20, a centred piece starts at 410 and its lower edge touches 400.
    object.SetPosition({Random::Float(box.Min.x, box.Max.x), box.Max.y + height / 2, Owner().Position().z});
    const float size = Random::Float(m_MinRandomSizeScalar, m_MaxRandomSizeScalar);
    object.SetLocalScale(object.LocalScale() * Vector3(size, size, 1));
    object.SetActive(true);
    std::erase(m_DeadConfettis, confetti);
    m_AliveConfettis.push_back(confetti);
}

void ConfettiMaker::OnFrame() {
    // A pause holds back both spawning and falling, and its time isn't added to m_SinceSpawn.
    if (PauseManager::Instance().IsPaused()) return;
    const float delta = engine::Clock::Delta();
    if (m_IsActive) {
        m_SinceSpawn += delta;
        // Time adds up until it is worth a whole piece. At 10 a second, frames of 0.04 s give 0.4,
        // 0.8 and then 1.2, which spawns one; a single frame of 0.5 s spawns five.
        const int count = int(float(SpawnRate) * m_SinceSpawn);
        if (count > 0) m_SinceSpawn = 0;
        for (int i = 0; i < count; ++i) SpawnConfetti();
    }
    const float bottom = FindComponent<engine::BoxCollider>()->WorldBounds().Min.y;
    // Going backwards lets a piece be erased in the loop, since only entries already visited move
    // up.
    for (size_t i = m_AliveConfettis.size(); i-- > 0;) {
        // This is a copy of the reference, because the entry in the list is erased below while the
        // piece is still needed.
        const auto confetti = m_AliveConfettis[i];
        confetti->Move(delta);
        const auto* renderer = confetti->Owner().FindInChildren<engine::Renderer>();
        // A piece stays alive while its upper edge is above the bottom of the box. One without an
        // active renderer to measure is retired at once.
        if (renderer && renderer->WorldBounds().Max.y > bottom) continue;
        confetti->Owner().SetActive(false);
        std::erase(m_AliveConfettis, confetti);
        m_DeadConfettis.push_back(confetti);
        // The check comes after the erase, so it is the last piece to go after End that triggers
        // the notification.
        if (!m_IsActive && m_AliveConfettis.empty()) NotifyObservers();
    }
}

} // namespace Plumo
