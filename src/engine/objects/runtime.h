#pragma once
// The frame loop, and the hooks by which the rest of the engine joins it.
//
// The order of a frame: clock, functions queued by Post, input, OnStart, OnFrame in creation order, routines, tweens, animation
// clips and their events, OnOverlap, OnStart of what this frame made, OnLateFrame, destruction, layout of canvases, drawing,
// routines that wait for the end of the frame.
#include "engine/objects/object.h"
#include "engine/objects/registered.h"
#include "engine/objects/runtime_scoped.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class ePhase { INPUT, TWEENS, CLIPS, OVERLAPS, LAYOUT, DRAW, END };

struct RuntimeOptions {
    std::vector<std::string> Content; // folders with content files; earlier ones hide later ones
    bool IsVirtual = true;            // virtual time
    uint64_t Seed = 1;
    double Utc = 0; // the clock's first time; 0: the system's
};

// A running engine. The constructor runs the load hooks. The destructor calls OnQuit on all components, destroys all
// objects and resets static state, so that the next test starts clean.
class Runtime {
public:
    explicit Runtime(RuntimeOptions options = {});
    ~Runtime();
    Runtime(const Runtime&) = delete;

    void Frame(); // runs one frame
    void Frames(int count);
    void RunFor(double seconds); // of game time, in whole frames

    void Pause(bool paused); // the application goes to the background, or comes back
    void Focus(bool focused);

    static bool IsRunning();
    static bool IsQuitting(); // singletons must not be created again then
    static void Quit();       // asks the host to end the program
    static bool WantsToQuit();
};

// Runs a function on the main thread at the beginning of the next frame. This is how other threads reach the game.
void Post(std::function<void()> function);

// Runs `function` and logs an exception instead of passing it on; false then. The engine calls all game code this way. `where`
// stands in the log, and is read only after the call, which may change it.
template <class Where, class Function> bool CatchAndLog(const Where& where, Function&& function);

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

template <class Where, class Function> bool CatchAndLog(const Where& where, Function&& function) {
    try {
        function();
        return true;
    } catch (...) {
        detail::LogCaught(where);
        return false;
    }
}

// Runs before anything of the first scene exists; smaller orders first.
#define LOAD_HOOK(ORDER, FUNCTION)                                                                           \
    static const ::engine::detail::LoadHook ENGINE_UNIQUE_NAME(ORDER, FUNCTION);
// Runs when a runtime ends, for work such as saving. State that is only reset is a RuntimeScoped (runtime_scoped.h).
#define RESET_HOOK(FUNCTION) static const ::engine::detail::ResetHook ENGINE_UNIQUE_NAME(FUNCTION);
// Runs a function in a phase of every frame: FRAME_HOOK(LAYOUT, Canvases::Layout). Hooks of one phase run in ascending
// order, which is 0 unless given: FRAME_HOOK(LAYOUT, 10, Canvases::Layout).
#define FRAME_HOOK(PHASE, ...)                                                                               \
    static const ::engine::detail::FrameHook ENGINE_UNIQUE_NAME(::engine::ePhase::PHASE, __VA_ARGS__);

} // namespace engine
