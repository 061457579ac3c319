#pragma once
// A manual test for object pools: fills a pool gradually with copies of a template. Its methods take copies out, with random
// positions and sizes, and put them back.
#include "core/patterns/pool.h"

#include <memory>
#include <string>
#include <vector>

namespace PlumoStudios::Patterns::Pooling::Tests {

class GameObjectPoolTest : public engine::Component {
public:
    using Instance = Plumo::GameObjectPool::Instance;
    static void Describe(engine::Type<GameObjectPoolTest>& type);
    void OnCreate() override;

    // Call this after changing its fields while the game runs.
    void ApplySettings();

    void Clear();
    void FillFive();
    void Get() { Take(1); }
    void GetFive() { Take(5); }
    void Release();    // the last one taken
    void ReturnFive(); // returns all, not only five
    void TemporalFill();

    static void RandomizePosition(const Instance& object);
    static void RandomizeScale(const Instance& object);
    static void ResetTransform(const Instance& object);

private:
    void Take(int count);

    std::shared_ptr<engine::Template> m_Prefab;
    std::string m_PoolName = "TestPool";
    std::vector<Instance> m_Instances;
    int m_TemporalFillCount = 50;
    float m_TemporalFillInterval = 0.5f;
    engine::Ref<Plumo::GameObjectPool> m_GameObjectPool;
};

} // namespace PlumoStudios::Patterns::Pooling::Tests
