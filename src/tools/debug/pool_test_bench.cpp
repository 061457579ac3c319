/*
 * Tries out a GameObjectPool that it adds to its own object. Copies that are taken out are
 * remembered in m_Instances and go back from there, the newest first. Callbacks on the pool
 * scatter a copy when it is taken and reset it when it returns. Until OnCreate has made the pool,
 * the methods that need it do nothing.
 */
#include "tools/debug/pool_test_bench.h"

#include "engine/objects/random.h"

#include <algorithm>
#include <utility>

namespace PlumoStudios::Patterns::Pooling::Tests {

using engine::Random;

REGISTER_TYPE(GameObjectPoolTest)

void GameObjectPoolTest::Describe(engine::Type<GameObjectPoolTest>& type) {
    type.Inherits<Component>();
    type.Field("m_Prefab", &GameObjectPoolTest::m_Prefab);
    type.Field("m_PoolName", &GameObjectPoolTest::m_PoolName);
    type.Field("m_TemporalFillCount", &GameObjectPoolTest::m_TemporalFillCount);
    type.Field("m_TemporalFillInterval", &GameObjectPoolTest::m_TemporalFillInterval);
    type.Method("Clear", &GameObjectPoolTest::Clear);
    type.Method("FillFive", &GameObjectPoolTest::FillFive);
    type.Method("Get", &GameObjectPoolTest::Get);
    type.Method("GetFive", &GameObjectPoolTest::GetFive);
    type.Method("Release", &GameObjectPoolTest::Release);
    type.Method("ReturnFive", &GameObjectPoolTest::ReturnFive);
    type.Method("TemporalFill", &GameObjectPoolTest::TemporalFill);
}

void GameObjectPoolTest::OnCreate() {
    m_GameObjectPool = &Owner().AddComponent<Plumo::GameObjectPool>();
    auto& objects = m_GameObjectPool->Objects();
    // The callbacks, the name and the template are all set before the first fill begins, so no
    // copy is made or handed out without them.
    objects.ActionOnGet.Add(&GameObjectPoolTest::RandomizePosition);
    objects.ActionOnGet.Add(&GameObjectPoolTest::RandomizeScale);
    objects.ActionOnRelease.Add(&GameObjectPoolTest::ResetTransform);
    ApplySettings();
    TemporalFill();
}

void GameObjectPoolTest::ApplySettings() {
    if (!m_GameObjectPool) return;
    m_GameObjectPool->SetContainerName(m_PoolName);
    m_GameObjectPool->SetPrefab(m_Prefab);
}

void GameObjectPoolTest::Clear() {
    if (m_GameObjectPool) m_GameObjectPool->Clear();
}
void GameObjectPoolTest::FillFive() {
    if (m_GameObjectPool) m_GameObjectPool->Objects().Fill(5);
}
void GameObjectPoolTest::Take(int count) {
    if (!m_GameObjectPool) return;
    const std::vector<Instance> taken = m_GameObjectPool->Objects().Get(count);
    // Appending keeps the newest copy at the end, where Release looks for it.
    m_Instances.insert(m_Instances.end(), taken.begin(), taken.end());
}
void GameObjectPoolTest::Release() {
    if (!m_GameObjectPool || m_Instances.empty()) return;
    const Instance last = m_Instances.back();
    // Forgotten before it goes back, so a second call can't return the same entry again.
    m_Instances.pop_back();
    m_GameObjectPool->Objects().Release(last);
}
void GameObjectPoolTest::ReturnFive() {
    if (!m_GameObjectPool) return;
    // Empties the list in the same step, then returns the copies in the order that repeated calls
    // of Release would use: A, B, C go back as C, B, A.
    std::vector<Instance> all = std::exchange(m_Instances, {});
    std::ranges::reverse(all);
    m_GameObjectPool->Objects().Release(all);
}
void GameObjectPoolTest::TemporalFill() {
    if (m_GameObjectPool) m_GameObjectPool->TemporalFill(m_TemporalFillCount, m_TemporalFillInterval);
}

void GameObjectPoolTest::RandomizePosition(const Instance& object) {
    const auto draw = [] { return Random::Float(0, 1) * 1000; };
    if (!object) return;
    // Each axis gets a draw of its own from 0 to 1000.
    const float x = draw(), y = draw(), z = draw();
    object->SetLocalPosition({x, y, z});
}
// One factor between a half and two for all three axes, which keeps the proportions.
void GameObjectPoolTest::RandomizeScale(const Instance& object) {
    if (object) object->SetLocalScale(engine::Vector3(Random::Float(0.5f, 2)));
}
// Undoes both randomizers, so that a copy waits in the pool with a neutral transform.
void GameObjectPoolTest::ResetTransform(const Instance& object) {
    if (!object) return;
    object->SetLocalPosition({0, 0, 0});
    object->SetLocalAngles({0, 0, 0});
    object->SetLocalScale({1, 1, 1});
}

} // namespace PlumoStudios::Patterns::Pooling::Tests
