#pragma once
// Events and callbacks. A handler is an owner (any Object) and one of its methods, so that handlers can be compared, and
// "remove, then add" registers one only once. A lambda can be given with an owner, too; it equals only copies of itself.
//
//     button.OnFired.Add(this, &Meal::Serve);
//     DelayCall::BySeconds(2, Callback<>(this, [this, plate] { Clear(plate); }), "");
//
// Raising an event calls the handlers that it had at that moment, in the order in which they were added. The list is copied
// on write: only when a handler changes it meanwhile. Duplicates are allowed, and Remove takes the one added last. Handlers
// of dead owners are skipped and dropped. A handler may change or destroy the event. An exception from a handler ends the
// raise and reaches the caller.
#include "engine/objects/object.h"

#include <cstring>
#include <memory>
#include <vector>

namespace engine {

template <class... Args> class Callback {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}

    // A method of the owner.
    template <class Owner, class Base, class Result> Callback(Owner* owner, Result (Base::*method)(Args...))
        : m_Owner(Checked(owner)) {
        Store(static_cast<Base*>(owner), method);
    }
    template <class Owner, class Base, class Result>
    Callback(Owner* owner, Result (Base::*method)(Args...) const)
        : m_Owner(Checked(owner)) {
        Store(static_cast<const Base*>(owner), method);
    }
    // A plain function; it needs no owner.
    template <class Result> Callback(Result (*function)(Args...)) {
        static_assert(sizeof(function) <= sizeof(m_Method));
        std::memcpy(m_Method, &function, sizeof(function));
        m_Call = [](const Callback& self, Args... args) {
            Result (*target)(Args...);
            std::memcpy(&target, self.m_Method, sizeof(target));
            target(static_cast<Args>(args)...);
        };
    }
    // Anything callable, as long as its owner lives.
    template <class Owner, class Function>
        requires(!std::is_member_pointer_v<Function> && std::is_invocable_v<Function&, Args...>)
    Callback(Owner* owner, Function function)
        : m_Owner(Checked(owner))
        , m_State(std::make_shared<Function>(std::move(function))) {
        m_Call = [](const Callback& self, Args... args) {
            (*static_cast<Function*>(self.m_State.get()))(static_cast<Args>(args)...);
        };
    }

    // Whether a function is set, even if its owner is dead.
    explicit operator bool() const { return m_Call != nullptr; }
    // Whether it can be called: a function is set and its owner lives.
    bool IsAlive() const { return m_Call && (!IsOwned() || m_Owner); }

    // A callback that is not set, or whose owner is gone, throws NullReference.
    void operator()(Args... args) const {
        if (!IsAlive()) throw NullReference("the callback's owner is gone");
        const std::shared_ptr<void> state = m_State; // the call may replace this callback
        m_Call(*this, static_cast<Args>(args)...);
    }

    Object* Owner() const { return const_cast<Object*>(m_Owner.Get()); }

    friend bool operator==(const Callback& a, const Callback& b) {
        return a.m_Call == b.m_Call && a.m_Target == b.m_Target && a.m_State == b.m_State &&
               std::memcmp(a.m_Method, b.m_Method, sizeof(a.m_Method)) == 0;
    }

private:
    bool IsOwned() const { return m_Target != nullptr || m_State != nullptr; }
    static const Object* Checked(const Object* owner) {
        if (!owner) throw ArgumentNull("owner");
        return owner;
    }

    template <class Base, class Method> void Store(Base* target, Method method) {
        static_assert(sizeof(method) <= sizeof(m_Method));
        m_Target = const_cast<void*>(static_cast<const void*>(target));
        std::memcpy(m_Method, &method, sizeof(method));
        m_Call = [](const Callback& self, Args... args) {
            Method function;
            std::memcpy(&function, self.m_Method, sizeof(function));
            (static_cast<Base*>(self.m_Target)->*function)(static_cast<Args>(args)...);
        };
    }

    Ref<const Object> m_Owner;
    void* m_Target = nullptr;
    unsigned char m_Method[16] = {};
    std::shared_ptr<void> m_State;
    void (*m_Call)(const Callback&, Args...) = nullptr;
};

template <class... Args> class Event {
public:
    using Handler = Callback<Args...>;

    Event() = default;
    Event(const Event& other) { *this = other; }
    Event& operator=(const Event& other) { // the same handlers, in a list of its own
        m_List = other.m_List ? std::make_shared<List>(List{other.m_List->Handlers}) : nullptr;
        return *this;
    }

    void Add(Handler handler) {
        if (!handler) return;
        EditHandlers().push_back(std::move(handler));
    }
    void Remove(const Handler& handler) {
        if (!m_List) return;
        for (size_t i = m_List->Handlers.size(); i-- > 0;) {
            if (!(m_List->Handlers[i] == handler)) continue;
            auto& handlers = EditHandlers();
            handlers.erase(handlers.begin() + i);
            return;
        }
    }
    template <class Owner, class Method> void Add(Owner* owner, Method method) {
        Add(Handler(owner, method));
    }
    template <class Owner, class Method> void Remove(Owner* owner, Method method) {
        Remove(Handler(owner, method));
    }
    // Removes the handler, if it is there, and adds it at the end.
    template <class Owner, class Method> void Replace(Owner* owner, Method method) {
        Listen(true, Handler(owner, method));
    }
    // Subscribes (true) or unsubscribes, for code that does both with the same list of events.
    void Listen(bool isListening, Handler handler) {
        Remove(handler);
        if (isListening) Add(std::move(handler));
    }

    void Clear() { m_List.reset(); }
    bool IsEmpty() const {
        if (m_List)
            for (const Handler& handler : m_List->Handlers)
                if (handler.IsAlive()) return false;
        return true;
    }

    void operator()(Args... args) {
        if (!m_List || m_List->Handlers.empty()) return;
        const std::shared_ptr<List> list = m_List; // the event may change or die meanwhile
        const Raise raise(*list);
        for (const Handler& handler : list->Handlers) {
            if (handler.IsAlive())
                handler(args...);
            else
                list->HasDead = true;
        }
    }

private:
    struct List {
        std::vector<Handler> Handlers;
        int Raising = 0;
        bool HasDead = false;
    };
    // Marks a list as being iterated; when the last iteration ends, handlers of dead owners are dropped.
    struct Raise {
        explicit Raise(List& list)
            : Iterated(list) {
            ++Iterated.Raising;
        }
        ~Raise() {
            if (--Iterated.Raising > 0 || !Iterated.HasDead) return;
            std::erase_if(Iterated.Handlers, [](const Handler& handler) { return !handler.IsAlive(); });
            Iterated.HasDead = false;
        }
        List& Iterated;
    };

    std::vector<Handler>& EditHandlers() { // copies the list while it is iterated
        if (!m_List) {
            m_List = std::make_shared<List>();
        } else if (m_List->Raising > 0) {
            auto list = std::make_shared<List>();
            list->Handlers = m_List->Handlers;
            m_List = std::move(list);
        }
        return m_List->Handlers;
    }

    std::shared_ptr<List> m_List;
};

} // namespace engine
