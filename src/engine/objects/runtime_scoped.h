#pragma once
// Static state that belongs to one run of the engine. A static RuntimeScoped<T> is used like a T and is reset to T() when the
// runtime ends, so that state from one test can't leak into the next:
//
//     static RuntimeScoped<std::vector<Ref<Lamp>>> s_Lamps;
//     inline static engine::RuntimeScoped<engine::Event<>> Paused;
//
// Numbers and pointers start as 0; for other initial values use a struct with initialisers. Work at the end of a run, such as
// saving, belongs into a RESET_HOOK, which runs before this state is reset.
#include "engine/objects/registered.h"

#include <type_traits>
#include <utility>

namespace engine {

namespace detail {
class RuntimeScopedState : public Registered<RuntimeScopedState> {
public:
    virtual void Reset() const = 0; // const because Registered lists constants
protected:
    ~RuntimeScopedState() = default;
};
} // namespace detail

template <class T> class RuntimeScoped final : public T, detail::RuntimeScopedState {
public:
    RuntimeScoped() = default;
    RuntimeScoped& operator=(T value) {
        static_cast<T&>(*this) = std::move(value);
        return *this;
    }

private:
    void Reset() const override { static_cast<T&>(const_cast<RuntimeScoped&>(*this)) = T(); }
};

template <class T>
    requires(!std::is_class_v<T>)
class RuntimeScoped<T> final : detail::RuntimeScopedState {
public:
    RuntimeScoped() = default;
    RuntimeScoped& operator=(T value) {
        m_Value = value;
        return *this;
    }
    operator T&() { return m_Value; }
    T operator->() const
        requires std::is_pointer_v<T>
    {
        return m_Value;
    }

private:
    void Reset() const override { const_cast<RuntimeScoped&>(*this).m_Value = T(); }
    T m_Value{};
};

} // namespace engine
