#pragma once
// The frame loop, and the places where the rest of the engine joins it.
//
// A frame: clock, queue of the main thread, input, starts, OnFrame in creation order, routines, tweens, clips and their
// events, OnEnter, starts of what this frame made, OnLateFrame, destruction, layout of canvases, drawing, end-of-frame
// waits.
#include "engine/objects/object.h"
#include "engine/objects/per_run.h"
#include "engine/objects/registered.h"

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
struct LoadHook : Registered<LoadHook> {
    LoadHook(int order, void (*function)())
        : Order(order)
        , Function(function) {}
    int Order;
    void (*Function)();
};
struct ResetHook : Registered<ResetHook> {
    explicit ResetHook(void (*function)())
        : Function(function) {}
    void (*Function)();
};
struct FrameHook : Registered<FrameHook> {
    FrameHook(ePhase phase, void (*function)())
        : FrameHook(phase, 0, function) {}
    FrameHook(ePhase phase, int order, void (*function)())
        : Phase(phase)
        , Order(order)
        , Function(function) {}
    ePhase Phase;
    int Order;
    void (*Function)();
};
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

// Runs before anything of the first scene exists; smaller orders first.
#define LOAD_HOOK(ORDER, FUNCTION) static const ::engine::detail::LoadHook ENGINE_NAMELESS(ORDER, FUNCTION);
// Runs when a runtime has ended, for whatever is more work than to forget; see per_run.h.
#define RESET_HOOK(FUNCTION) static const ::engine::detail::ResetHook ENGINE_NAMELESS(FUNCTION);
// Joins a phase of every frame: FRAME_HOOK(LAYOUT, Canvases::Layout), or with an order among those of one phase, which
// is 0 for the others: FRAME_HOOK(LAYOUT, 10, Canvases::Layout).
#define FRAME_HOOK(PHASE, ...)                                                                               \
    static const ::engine::detail::FrameHook ENGINE_NAMELESS(::engine::ePhase::PHASE, __VA_ARGS__);

} // namespace engine
