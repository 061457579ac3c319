#pragma once
// The frame loop, and the places where the rest of the engine joins it.
//
// A frame: clock, queue of the main thread, input, starts, OnFrame in creation order, routines, tweens, clips and their
// events, OnEnter, starts of what this frame made, OnLateFrame, destruction, layout of canvases, drawing, end-of-frame
// waits.
#include "engine/objects/object.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class ePhase { INPUT, TWEENS, CLIPS, CONTACTS, LAYOUT, DRAW, END };

struct RuntimeOptions {
    std::vector<std::string> Content; // folders of the pack, first one first
    bool IsVirtual = true;            // virtual time
    uint64_t Seed = 1;
    double Utc = 0; // the clock's beginning; 0 is the system's time
};

// One running engine. Making it runs the load hooks; ending it tells everything OnQuit, destroys it and forgets the state
// that static members keep, so that a test can begin anew.
class Runtime {
public:
    explicit Runtime(RuntimeOptions options = {});
    ~Runtime();
    Runtime(const Runtime&) = delete;

    void Frame(); // one turn of the loop
    void Frames(int count);
    void RunFor(double seconds); // of game time, in whole frames

    void Pause(bool paused); // the application goes to the background, or comes back
    void Focus(bool focused);

    static bool IsRunning();
    static bool IsQuitting(); // singletons are not made anew then
    static void Quit();       // asks the host to end the program
    static bool WantsToQuit();
};

// Runs a function on the main thread at the beginning of the next frame. The one door from other threads.
void Post(std::function<void()> function);

// Runs `function` with every call of the engine into game code guarded: what it throws is logged under `where`, a text
// or a name, which is read only then: the function may change it.
template <class Where, class Function> bool Guarded(const Where& where, Function&& function);

namespace detail {
struct Hook {
    Hook(Hook*& list, int order, void (*function)());
    int Order;
    void (*Function)();
    Hook* Next;
};
extern Hook *g_LoadHooks, *g_ResetHooks, *g_PhaseHooks;
void LogCaught(std::string_view where);
} // namespace detail

template <class Where, class Function> bool Guarded(const Where& where, Function&& function) {
    try {
        function();
        return true;
    } catch (...) {
        detail::LogCaught(where);
        return false;
    }
}

#define ENGINE_HOOK2(LIST, ORDER, FUNCTION, LINE)                                                            \
    static ::engine::detail::Hook s_Hook##LINE(LIST, ORDER, FUNCTION);
#define ENGINE_HOOK(LIST, ORDER, FUNCTION, LINE) ENGINE_HOOK2(LIST, ORDER, FUNCTION, LINE)
// Runs before anything of the first scene exists; smaller orders first.
#define LOAD_HOOK(ORDER, FUNCTION) ENGINE_HOOK(::engine::detail::g_LoadHooks, ORDER, FUNCTION, __COUNTER__)
// Runs when a runtime has ended: forgets what static members hold.
#define RESET_HOOK(FUNCTION) ENGINE_HOOK(::engine::detail::g_ResetHooks, 0, FUNCTION, __COUNTER__)
// Joins a phase of every frame.
#define FRAME_HOOK(PHASE, FUNCTION)                                                                          \
    ENGINE_HOOK(::engine::detail::g_PhaseHooks, int(::engine::ePhase::PHASE), FUNCTION, __COUNTER__)

} // namespace engine
