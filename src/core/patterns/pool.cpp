/*
 * Connects a Pool to scene objects. The pool's events do the work: a new object gets a tag and is
 * put away, getting one activates and detaches it, and releasing one deactivates it and moves it
 * below the container. OnCreate sets all this up and has to run before the pool is used. A timer
 * can spread the creation of objects over several frames.
 */
#include "core/patterns/pool.h"

namespace Plumo {

REGISTER_TYPE(GameObjectPool)
REGISTER_TYPE(GameObjectPoolTag)

using engine::SceneObject;

void GameObjectPool::Describe(engine::Type<GameObjectPool>& type) {
    type.Inherits<engine::Component>();
    type.Field("m_Prefab", &GameObjectPool::m_Prefab);
}

void GameObjectPool::OnCreate() {
    m_Pool = std::make_unique<Pool<Instance>>([this] { return CreateObject(); });
    m_Pool->ActionOnCreate.Add(this, &GameObjectPool::OnCreated);
    m_Pool->ActionOnGet.Add(this, &GameObjectPool::Activate);
    m_Pool->ActionOnRelease.Add(this, &GameObjectPool::Deactivate);
    m_Container = &SceneObject::Create("GameObjectPool", &Owner());
    m_TemporalFillTimer.m_OnDone.Add(this, &GameObjectPool::FillStep);
}

GameObjectPool::Instance GameObjectPool::CreateObject() {
    if (!m_Prefab) return &SceneObject::Create("New Object");
    SceneObject& copy = engine::Instantiate(*m_Prefab);
    // Clears the position and angles that the copy took from the template.
    copy.SetLocalPosition({0, 0, 0});
    copy.SetLocalAngles({0, 0, 0});
    copy.SetName(m_Prefab->Original().Name());
    return &copy;
}

void GameObjectPool::OnCreated(const Instance& instance) {
    if (!instance) return;
    // The tag lets the object find its way back by itself, through GameObjectPoolTag::Release.
    instance->AddComponent<GameObjectPoolTag>().Pool = this;
    Deactivate(instance);
}

void GameObjectPool::Deactivate(const Instance& instance) {
    instance->SetActive(false);
    if (m_Container) instance->SetParent(m_Container.Get(), false);
}

void GameObjectPool::Activate(const Instance& instance) {
    if (!instance) return;
    instance->SetActive(true);
    if (m_Container) instance->SetParent(nullptr, false);
}

void GameObjectPool::TemporalFill(int count, float interval) {
    // A smaller request never lowers the target: after 10, asking for 5 leaves it at 10. The
    // interval is replaced either way.
    m_TemporalFillTargetCount = std::max(m_TemporalFillTargetCount, count);
    m_TemporalFillTimer.Start(interval);
}

void GameObjectPool::FillStep() {
    m_Pool->Create();
    // Objects in use count too: with a target of 10 and 4 handed out, filling stops at 6 free
    // ones. The timer is started again for each further object.
    if (m_Pool->CountAll() < m_TemporalFillTargetCount) m_TemporalFillTimer.Start();
}

// Objects leave through Get, so its event runs for each: they are activated and taken out of the
// container before they are destroyed.
void GameObjectPool::Clear() {
    while (m_Pool->CountInactive() > 0) engine::Destroy(m_Pool->Get().Get());
    m_Pool->Clear();
}

void GameObjectPoolTag::Release() {
    // Does nothing once the pool is gone.
    if (Pool) Pool->Objects().Release(&Owner());
}

} // namespace Plumo
