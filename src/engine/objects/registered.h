#pragma once
// Registers static objects before main runs, such as types, hooks and the steps of rehearsals. Each class has a list of its
// own:
//
//     struct LoadHook : Registered<LoadHook> { ... };
//     static const LoadHook s_Hook(...);                 // usually behind a macro
//     for (const LoadHook* hook : Registered<LoadHook>::All()) ...
#include <algorithm>
#include <vector>

namespace engine {

template <class T> class Registered {
public:
    Registered(const Registered&) = delete;
    Registered& operator=(const Registered&) = delete;

    // In the order of definition within a file; the order of files is undefined.
    static std::vector<const T*> All() {
        std::vector<const T*> all;
        for (const Registered* item = s_Last; item; item = item->m_Before)
            all.push_back(static_cast<const T*>(item));
        std::reverse(all.begin(), all.end());
        return all;
    }

protected:
    Registered()
        : m_Before(s_Last) {
        s_Last = this;
    }
    ~Registered() = default;

private:
    inline static constinit const Registered* s_Last = nullptr;
    const Registered* m_Before;
};

#define ENGINE_JOIN2(A, B) A##B
#define ENGINE_JOIN(A, B) ENGINE_JOIN2(A, B)
// A unique name for a static object that no code refers to.
#define ENGINE_UNIQUE_NAME ENGINE_JOIN(s_Registered, __COUNTER__)

} // namespace engine
