#pragma once
// Object pools: released objects are reused instead of creating new ones. The one released last is handed out first.
#include "core/time/timer.h"
#include "engine/objects/component.h"
#include "engine/objects/scenes.h"

#include <functional>
#include <memory>
#include <vector>

namespace Plumo {

// T is a handle that can be compared: a Ref, a shared_ptr. The pool holds only free objects.
template <class T> class Pool {
public:
    explicit Pool(std::function<T()> factory)
        : m_FactoryFunction(std::move(factory)) {}

    engine::Event<const T&> ActionOnCreate, ActionOnGet, ActionOnRelease;

    int CountAll() const { return m_CountAll; } // created so far
    int CountInactive() const { return int(m_Instances.size()); }
    int CountActive() const { return m_CountAll - CountInactive(); }

    void Create() {
        m_Instances.push_back(m_FactoryFunction());
        ++m_CountAll;
        const T created = m_Instances.back();
        ActionOnCreate(created);
    }
    T Get() {
        if (m_Instances.empty()) Create();
        const T instance = std::move(m_Instances.back());
        m_Instances.pop_back();
        ActionOnGet(instance);
        return instance;
    }
    std::vector<T> Get(int count) {
        std::vector<T> instances;
        while (count-- > 0)
            if (T instance = Get()) instances.push_back(std::move(instance));
        return instances;
    }
    // Throws when the object was the last one released. Other double releases aren't detected.
    void Release(const T& instance) {
        if (!instance) return;
        if (!m_Instances.empty() && m_Instances.back() == instance)
            throw engine::InvalidOperation(
                "Attempted to release an object that is already released to Pool.");
        const T released = instance;
        ActionOnRelease(released);
        m_Instances.push_back(released);
    }
    void Release(const std::vector<T>& instances) {
        for (const T& instance : instances) Release(instance);
    }
    void Fill(int count) { Release(Get(count)); } // until at least that many are free
    void Clear() { m_Instances.clear(); }         // removes the free ones without destroying them

private:
    std::function<T()> m_FactoryFunction;
    std::vector<T> m_Instances;
    int m_CountAll = 0;
};

// Pools copies of a template. Free ones are inactive below a container; handed out ones are active, without a parent.
class GameObjectPool : public engine::Component {
public:
    using Instance = engine::Ref<engine::SceneObject>;
    static void Describe(engine::Type<GameObjectPool>& type);

    void OnCreate() override; // subclasses call this first
    void OnFrame() override { UpdateTemporalFillTimer(); }

    Pool<Instance>& Objects() { return *m_Pool; } // get, release, fill, counts and events
    const std::shared_ptr<engine::Template>& Prefab() const { return m_Prefab; }
    void SetPrefab(std::shared_ptr<engine::Template> prefab) { m_Prefab = std::move(prefab); }
    engine::SceneObject* Container() const { return m_Container.Get(); }
    std::string GetContainerName() const { return m_Container ? m_Container->Name() : ""; }
    void SetContainerName(std::string name) {
        if (m_Container) m_Container->SetName(std::move(name));
    }

    // Makes one object each interval until so many exist.
    void TemporalFill(int count, float interval);
    void UpdateTemporalFillTimer() { m_TemporalFillTimer.Update(); }
    void Clear(); // destroys the free ones

private:
    Instance CreateObject();
    void Deactivate(const Instance& instance);
    void Activate(const Instance& instance);
    void OnCreated(const Instance& instance);
    void FillStep();

    std::shared_ptr<engine::Template> m_Prefab; // null: empty objects
    std::unique_ptr<Pool<Instance>> m_Pool;
    engine::Ref<engine::SceneObject> m_Container;
    Timer m_TemporalFillTimer;
    int m_TemporalFillTargetCount = 0;
};

// On every pooled object: returns it to its pool, without a reference to that.
class GameObjectPoolTag final : public engine::Component {
public:
    void Release();
    engine::Ref<GameObjectPool> Pool;
};

} // namespace Plumo
