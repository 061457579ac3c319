/*
 * Opens the program's one SDL window with an OpenGL ES 3 context and connects both to Gpu and
 * Screen. The methods share one State: Open fills it, MakeContext reads it, and Close ends the
 * context and puts the defaults back. A visible window gets its context inside Open, a hidden one
 * on the first CanDraw. For each frame, SkipPresent and SkipVsync leave flags behind: Present uses
 * up the first but only reads the second, which WasVsyncSkipped clears.
 */
#include "engine/graphics/window.h"

#include "engine/graphics/gpu.h"
#include "engine/host/device.h"
#include "engine/objects/log.h"

#include <SDL.h>

#include <chrono>
#include <cstring>
#include <utility>

namespace engine {

namespace {

struct State {
    WindowOptions Options;
    SDL_Window* Handle = nullptr;
    SDL_GLContext Context = nullptr;
    bool IsVisible = false;
    bool SkipsPresent = false, SkipsVsync = false;
    int Interval = 1;       // vsync: 1 waits for the display, 0 doesn't
    bool HasVideo = false;  // we have initialised SDL's video subsystem
    bool HasFailed = false; // to make a context: not tried again
    std::chrono::steady_clock::time_point LastActivity = std::chrono::steady_clock::now();
};

State& GetState() {
    static State state;
    return state;
}

// Returns false so that a caller can fail in one statement. HasFailed keeps CanDraw from trying
// again in every frame, until Close resets it.
bool Fail(const std::string& what) {
    GetState().HasFailed = true;
    Log::Once(eLogLevel::WARNING, what);
    return false;
}

// SDL falls back to drivers that show nothing.
bool HasDisplay() {
    const char* driver = SDL_GetCurrentVideoDriver();
    // The null check comes first: SDL gives null while no driver runs, and a string_view can't be
    // built from that.
    return driver && std::string_view(driver) != "offscreen" && std::string_view(driver) != "dummy";
}

bool MakeContext() {
    State& state = GetState();
    // A hidden window needs no display: SDL's offscreen driver draws with whatever the machine has.
    if (!state.IsVisible)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    else
        SDL_ResetHint(SDL_HINT_VIDEODRIVER);
    // The hint counts only when SDL picks its driver, which happens here. It is reset for a
    // visible window because an earlier hidden one may have left it at "offscreen".
    const bool hasVideo = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    state.HasVideo = hasVideo;
    if (!hasVideo || (state.IsVisible && !HasDisplay()))
        return Fail("There is no display to open a window on.");

    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8); // for masks
    uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    if (!state.IsVisible) flags |= SDL_WINDOW_HIDDEN;
    if (state.Options.IsFullScreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    state.Handle = SDL_CreateWindow(state.Options.Title.c_str(), SDL_WINDOWPOS_CENTERED,
                                    SDL_WINDOWPOS_CENTERED, state.Options.Width, state.Options.Height, flags);
    if (!state.Handle) return Fail(std::string("No pictures can be drawn: ") + SDL_GetError());
    state.Context = SDL_GL_CreateContext(state.Handle);
    if (!state.Context) {
        SDL_DestroyWindow(state.Handle);
        state.Handle = nullptr;
        return Fail(std::string("No pictures can be drawn without OpenGL ES 3: ") + SDL_GetError());
    }
    SDL_GL_SetSwapInterval(1);
    Gpu::BeginContext();
    return true;
}

} // namespace

bool Window::Open(const WindowOptions& options) {
    State& state = GetState();
    // Hidden after hidden keeps the context, and also the mark of an earlier failure. Every other
    // combination starts afresh.
    if (options.IsVisible || state.IsVisible) Close(); // a hidden context draws pictures of any size
    state.Options = options;
    state.IsVisible = options.IsVisible;
    Screen::Resize(options.Width, options.Height);
    if (!options.IsVisible) return true;
    if (!MakeContext()) {
        // This clears IsVisible and HasFailed as well, so the next CanDraw tries once more, this
        // time offscreen.
        Close(); // pictures that are asked for may still be drawn, without a display
        return false;
    }
    Resize();
    KeepAwake(false);
    return true;
}

void Window::KeepAwake(bool isKept) {
    if (!GetState().IsVisible) return;
    if (isKept)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

// Without a visible window, Screen turns its own size instead. The search finds parts of words:
// "LandscapeLeft LandscapeRight" allows landscape, and no portrait because "Portrait" doesn't
// occur.
void Window::AllowOrientations(const char* names) {
    SDL_SetHint(SDL_HINT_ORIENTATIONS, names);
    if (GetState().IsVisible)
        SDL_SetWindowResizable(GetState().Handle, SDL_TRUE); // reads the hint again
    else
        Screen::AllowOrientations(std::strstr(names, "Landscape"), std::strstr(names, "Portrait"));
}

void Window::Close() {
    State& state = GetState();
    // Gpu ends its work while the context still exists; then go the context, its window and the
    // video subsystem.
    if (state.Context) {
        Gpu::EndContext();
        SDL_GL_DeleteContext(state.Context);
    }
    if (state.Handle) SDL_DestroyWindow(state.Handle);
    if (state.HasVideo) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    // LastActivity becomes the present moment, so the time at the full frame rate starts anew.
    state = {};
}

bool Window::IsVisible() { return GetState().IsVisible; }
SDL_Window* Window::Handle() { return GetState().Handle; }

float Window::PixelsPerPoint() {
    int points = 0;
    if (GetState().IsVisible) SDL_GetWindowSize(GetState().Handle, &points, nullptr);
    // 2048 pixels over 1024 points give 2. A hidden window has 0 points here and gives 1.
    return points > 0 ? float(Screen::Width()) / float(points) : 1;
}

void Window::Resize() {
    if (!GetState().IsVisible) return;
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(GetState().Handle, &width, &height);
    if (width > 0 && height > 0) Screen::Resize(width, height);
}

void Window::Present() {
    State& state = GetState();
    // The flag is taken before the test for a visible window, so it affects one call of Present at
    // most.
    const bool isNew = !std::exchange(state.SkipsPresent, false);
    if (!state.IsVisible || !isNew) return;
    const int interval = state.SkipsVsync ? 0 : 1;
    if (std::exchange(state.Interval, interval) != interval) SDL_GL_SetSwapInterval(interval);
    SDL_GL_SwapWindow(state.Handle);
}
void Window::SkipVsync() { GetState().SkipsVsync = true; }
bool Window::WasVsyncSkipped() { return std::exchange(GetState().SkipsVsync, false); }
void Window::SkipPresent() { GetState().SkipsPresent = true; }

void Window::OnContextLost() {
    if (!GetState().Context) return;
    Gpu::EndContext();
    // The window stays, and whichever context SDL has current is taken over. Gpu has ended the old
    // one before it begins the new one.
    GetState().Context = SDL_GL_GetCurrentContext();
    if (GetState().Context) Gpu::BeginContext();
}

void Window::KeepFullFrameRate() { GetState().LastActivity = std::chrono::steady_clock::now(); }
bool Window::IsAtFullFrameRate() {
    return !GetState().SkipsVsync &&
           std::chrono::steady_clock::now() - GetState().LastActivity < std::chrono::seconds(6);
}

bool Window::CanDraw() {
    if (GetState().Context) return true;
    return !GetState().HasFailed && MakeContext();
}

} // namespace engine
