#pragma once
// State of one run of the engine. A static that is a PerRun<T> is used like a T, and is a new T() again when the runtime
// has ended, so that nobody can forget to reset it and a test begins anew:
//
//     static PerRun<std::vector<Ref<Lamp>>> s_Lamps;
//     inline static engine::PerRun<engine::Event<>> Paused;
//
// A number or pointer begins as 0; for another beginning, or several together, hold a struct with initialisers. Whatever
// has work to do at the end, such as saving, does it in a RESET_HOOK, which runs while all such state is still there.
#include "engine/objects/registered.h"

#include <type_traits>
#include <utility>

namespace engine {

namespace detail {
class RunState : public Registered<RunState> {
public:
    virtual void Reset() const = 0; // the list is one of constants; the state is not
protected:
    ~RunState() = default;
};
} // namespace detail

template <class T> class PerRun final : public T, detail::RunState {
public:
    PerRun() = default;
    PerRun& operator=(T value) {
        static_cast<T&>(*this) = std::move(value);
        return *this;
    }

private:
    void Reset() const override { static_cast<T&>(const_cast<PerRun&>(*this)) = T(); }
};

template <class T>
    requires(!std::is_class_v<T>)
class PerRun<T> final : detail::RunState {
public:
    PerRun() = default;
    PerRun& operator=(T value) {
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
    void Reset() const override { const_cast<PerRun&>(*this).m_Value = T(); }
    T m_Value{};
};

} // namespace engine
