#pragma once
// Object is the base class of everything that has references to it or handles events. Ref<T> is a weak reference to an Object.
//
// Every object has a slot in one table. The slot's generation changes when the object dies, so a reference (pointer, slot,
// generation) needs only one comparison to know whether its object still lives. A reference to a dead object reads as null
// from then on. References are plain data: copying and dropping them costs nothing.
//
// Local variables, parameters and return values may be plain pointers. Members hold a Ref; only the engine's own tree of
// objects holds plain pointers. Main thread only.
#include "engine/objects/errors.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>

namespace engine {

class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    // False from the moment at which references read as null; the memory may live a little longer.
    bool IsAlive() const;

    struct Slot {
        Object* Target = nullptr;
        uint32_t Generation = 1;
    };
    uint32_t SlotIndex() const { return m_Slot; }
    static const Slot& SlotAt(uint32_t index) { return s_Slots[index]; }

private:
    friend class Copier;
    friend class Lifecycle;
    // From now on all references read as null; the memory is freed later.
    void EndReferences();

    inline static Slot* s_Slots = nullptr;
    inline static uint32_t s_SlotCount = 0;
    uint32_t m_Slot = 0;
    uint32_t m_Generation = 0;
    Object* m_Copy = nullptr; // its copy, while a subtree is being copied: to correct references
};

// Destroys a scene object with all its children, or one component, at the end of this frame's steps.
void Destroy(Object* target);
// Destroys it now: references read as null at once. Its memory is still freed only at the end of the frame's steps.
void DestroyNow(Object* target);

template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}

    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(U* target)
        : m_Target(target) {
        if (target) Bind(AsObject(target));
    }

    template <class U>
        requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>)
    Ref(const Ref<U>& other)
        : m_Target(other.Get())
        , m_Slot(other.m_Slot)
        , m_Generation(other.m_Generation) {
        if (!m_Target) m_Slot = m_Generation = 0;
    }

    // The object, or null.
    T* Get() const {
        return m_Target && Object::SlotAt(m_Slot).Generation == m_Generation ? m_Target : nullptr;
    }
    explicit operator bool() const { return Get() != nullptr; }

    // Using a null reference throws NullReference.
    T* operator->() const { return &**this; }
    T& operator*() const {
        T* target = Get();
        if (!target) throw NullReference();
        return *target;
    }

    // The same object as an Object, whatever T is; null when it is gone.
    Object* GetObject() const { return Get() ? Object::SlotAt(m_Slot).Target : nullptr; }

    // A reference to a dead object equals null.
    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }
    template <class U>
        requires std::is_convertible_v<U*, const T*>
    friend bool operator==(const Ref& a, U* b) {
        return a.Get() == b;
    }

private:
    template <class U> friend class Ref;
    friend class Copier;

    template <class U> static const Object* AsObject(U* target) {
        static_assert(sizeof(U) > 0, "include the class that is referred to");
        if constexpr (std::is_convertible_v<U*, const Object*>)
            return target;
        else
            return dynamic_cast<const Object*>(target); // an interface: find the object that implements it
    }
    void Bind(const Object* object) {
        if (!object || !object->IsAlive()) {
            m_Target = nullptr;
            return;
        }
        m_Slot = object->SlotIndex();
        m_Generation = Object::SlotAt(m_Slot).Generation;
    }

    T* m_Target = nullptr;
    uint32_t m_Slot = 0;
    uint32_t m_Generation = 0;
};

} // namespace engine
