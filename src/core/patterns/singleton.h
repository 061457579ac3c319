#pragma once
// Long-lived managers, one of each class.
//
//   Singleton<T>            a plain object, created on first use.
//   SingletonComponent<T>   a component on an object with the class's name: an active one, or else a new one. That
//                           object survives scene changes. An instance in a scene file replaces the one before, and
//                           is destroyed with its scene.
//   SceneSingleton<T>       a component that is destroyed with its scene. Created in the active scene on first use.
//                           The first one is used.
//
// Instance() creates a missing instance; IsInstanceNull() never does. While the application quits nothing is
// created: Instance() then throws NullReference, so code that may run at the end checks IsInstanceNull() first.
#include "core/patterns/observer.h"
#include "engine/objects/names.h"

#include <memory>
#include <string_view>

namespace Plumo {

namespace detail {
void ThrowIfQuitting(std::string_view type);
void CallAtReset(void (*function)());
// Keeps an object until the application has ended, because one of its functions may still be running.
void DeferDeletion(std::shared_ptr<engine::Object> object);
// The active object of that name, or null.
engine::SceneObject* FindNamed(std::string_view name);
} // namespace detail

template <class T> class Singleton : public engine::Object {
public:
    static T& Instance() {
        if (!m_Instance) {
            detail::ThrowIfQuitting(engine::ShortTypeName<T>());
            m_Instance = std::make_shared<T>();
            detail::CallAtReset([] { m_Instance.reset(); });
            m_Instance->Initialize(); // may ask for the instance itself
        }
        return *m_Instance;
    }
    static bool IsInstanceNull() { return !m_Instance; }
    static void PrewarmInstance() { Instance(); }

    virtual void Clear() {
        if (m_Instance) detail::DeferDeletion(std::move(m_Instance));
        m_Instance = nullptr;
    }
    virtual void Initialize() {}

private:
    inline static std::shared_ptr<T> m_Instance;
};

template <class T> class SingletonComponent : public SubjectObserver {
public:
    static T& Instance() {
        if (T* instance = m_Instance.Get()) return *instance;
        CreateInstance();
        return *m_Instance;
    }
    static bool IsInstanceNull() { return !m_Instance; }
    static void PrewarmInstance() { CreateInstance(); }

    static void CreateInstance() {
        if (m_Instance) return;
        constexpr std::string_view name = engine::ShortTypeName<T>();
        detail::ThrowIfQuitting(name);
        engine::SceneObject* object = detail::FindNamed(name);
        if (!object) object = &engine::SceneObject::Create(std::string(name));
        m_Instance = &object->GetOrAddComponent<T>();
        object->Persist();
    }

    // Subclasses set themselves up here, after the base; Clear is its counterpart when the component ends.
    virtual void Initialize() { m_Instance = static_cast<T*>(this); }
    virtual void Clear() {
        if (m_Instance == static_cast<T*>(this)) m_Instance = nullptr;
    }

    void OnCreate() override { Initialize(); }
    void OnDestroy() override {
        SubjectObserver::OnDestroy();
        Clear();
    }

private:
    inline static engine::Ref<T> m_Instance;
};

template <class T> class SceneSingleton : public engine::Component {
public:
    static T& Instance() {
        if (!m_Instance)
            engine::SceneObject::Create(std::string(engine::ShortTypeName<T>())).template AddComponent<T>();
        return *m_Instance;
    }
    static bool IsInstanceNull() { return !m_Instance; }

    void OnCreate() override {
        if (!m_Instance) m_Instance = static_cast<T*>(this);
    }
    void OnDestroy() override {
        if (m_Instance == static_cast<T*>(this)) m_Instance = nullptr;
    }

private:
    inline static engine::Ref<T> m_Instance;
};

} // namespace Plumo
