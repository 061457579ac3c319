#pragma once
// Routines are coroutines that run over many frames:
//
//     Routine Lamp::Flicker(int times) {
//         for (int i = 0; i < times; ++i) {
//             SetLit(i % 2 == 0);
//             co_await Seconds(0.1f);
//         }
//     }
//     StartRoutine(Flicker(5));
//
// StartRoutine runs the first step at once. A wait for the next frame never ends in the frame in which it began. A routine ends
// with its component, but goes on while its object is inactive. A routine that stops itself still finishes its current step.
//
// Compiler bugs forbid some forms of coroutine. Where types can tell, they don't compile here. The rules: a routine is a
// member function of an Object with parameters by value, never a lambda. `co_await` stands alone or right of `=`, never
// inside &&, || or a condition. The awaited expression has no braces and owns no memory: put such a value into a variable
// first.
#include "engine/objects/object.h"

#include <coroutine>
#include <exception>
#include <memory>
#include <type_traits>
#include <utility>

namespace engine {

class Component;

// Something that a routine can wait for: a load, a request, a running routine. Polled once a frame; a destroyed one counts as
// done.
class IWaitable {
public:
    virtual ~IWaitable() = default;
    virtual bool IsWaiting() = 0;
};

// What a routine waits for before its next step. Plain data.
struct Wait {
    enum class eKind : uint8_t { NEXT_FRAME, END_OF_FRAME, SECONDS, WAITABLE };
    eKind Kind = eKind::NEXT_FRAME;
    double Until = 0; // game time, fixed when the wait is made: used a second time, it ends at once
    Ref<IWaitable> For = nullptr;
};

inline Wait NextFrame() { return {}; }
inline Wait EndOfFrame() { return {Wait::eKind::END_OF_FRAME}; } // after the frame is drawn
Wait Seconds(float game);                                        // of game time

// The interface of routines, so that one can wrap another, to stop or pause it.
class IRoutine {
public:
    virtual ~IRoutine() = default;
    virtual bool Step() = 0;          // runs to the next wait; false when it has ended
    virtual Wait Current() const = 0; // what it waits for now
    virtual void Reset() { throw NotSupported("this routine can't begin anew"); }
};

// What a coroutine returns; pass it to StartRoutine. Owns the suspended coroutine.
class Routine final : public IRoutine {
public:
    struct promise_type {
        Wait Current;
        std::exception_ptr Error;

        Routine get_return_object() {
            return Routine(std::coroutine_handle<promise_type>::from_promise(*this));
        }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { Error = std::current_exception(); }

        std::suspend_always await_transform(Wait wait) {
            Current = wait;
            return {};
        }
        template <class T>
            requires std::is_convertible_v<T*, IWaitable*>
        std::suspend_always await_transform(Ref<T> waitable) {
            Current = {Wait::eKind::WAITABLE, 0, Ref<IWaitable>(waitable)};
            return {};
        }
        template <class T>
        void await_transform(std::shared_ptr<T>) = delete; // keep it in a variable, and wait for a Ref to it
        void await_transform(Routine) = delete;            // start it, and wait for StartRoutine's result
    };

    Routine(Routine&& other) noexcept
        : m_Handle(std::exchange(other.m_Handle, nullptr)) {}
    Routine& operator=(Routine&&) = delete;
    ~Routine() override {
        if (m_Handle) m_Handle.destroy();
    }

    bool Step() override;
    Wait Current() const override { return m_Handle.promise().Current; }

private:
    explicit Routine(std::coroutine_handle<promise_type> handle)
        : m_Handle(handle) {}
    std::coroutine_handle<promise_type> m_Handle;
};

// A started routine: wait for it, or stop it.
class RunningRoutine final : public Object, public IWaitable {
public:
    bool IsWaiting() override { return !m_HasEnded; }
    void Stop() { m_HasEnded = true; } // waiting for it ends too

private:
    friend class Routines;
    std::shared_ptr<IRoutine> m_Routine;
    Ref<Component> m_Owner;
    Wait m_Wait;
    uint64_t m_WaitingSince = 0; // frame
    bool m_HasEnded = false;
};

} // namespace engine

// Only methods of an Object with parameters by value can be routines.
template <class Owner, class... Args> struct std::coroutine_traits<engine::Routine, Owner, Args...> {
    static_assert(std::is_base_of_v<engine::Object, std::remove_cvref_t<Owner>>,
                  "a routine is a member function of an Object, never a lambda or a free function");
    static_assert((!std::is_reference_v<Args> && ...), "a routine takes its parameters by value");
    using promise_type = engine::Routine::promise_type;
};
