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
    bool KeepsPicture = false, IsHurried = false;
    int Interval = 1;       // vsync: 1 waits for the display, 0 doesn't
    bool HasVideo = false;  // we have initialised SDL's video subsystem
    bool HasFailed = false; // to make a context: not tried again
    std::chrono::steady_clock::time_point LastLively = std::chrono::steady_clock::now();
};

State& Now() {
    static State state;
    return state;
}

bool Fail(const std::string& what) {
    Now().HasFailed = true;
    Log::Once(eLogLevel::WARNING, what);
    return false;
}

// SDL falls back to drivers that show nothing.
bool HasDisplay() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && std::string_view(driver) != "offscreen" && std::string_view(driver) != "dummy";
}

bool MakeContext() {
    State& now = Now();
    // A hidden window needs no display: SDL's offscreen driver draws with whatever the machine has.
    if (!now.IsVisible)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    else
        SDL_ResetHint(SDL_HINT_VIDEODRIVER);
    const bool hasVideo = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    now.HasVideo = hasVideo;
    if (!hasVideo || (now.IsVisible && !HasDisplay()))
        return Fail("There is no display to open a window on.");

    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8); // for masks
    uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    if (!now.IsVisible) flags |= SDL_WINDOW_HIDDEN;
    if (now.Options.IsFullScreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    now.Handle = SDL_CreateWindow(now.Options.Title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                  now.Options.Width, now.Options.Height, flags);
    if (!now.Handle) return Fail(std::string("No pictures can be drawn: ") + SDL_GetError());
    now.Context = SDL_GL_CreateContext(now.Handle);
    if (!now.Context) {
        SDL_DestroyWindow(now.Handle);
        now.Handle = nullptr;
        return Fail(std::string("No pictures can be drawn without OpenGL ES 3: ") + SDL_GetError());
    }
    SDL_GL_SetSwapInterval(1);
    Gpu::BeginContext();
    return true;
}

} // namespace

bool Window::Open(const WindowOptions& options) {
    State& now = Now();
    if (options.IsVisible || now.IsVisible) Close(); // a hidden context draws pictures of any size
    now.Options = options;
    now.IsVisible = options.IsVisible;
    Screen::Resize(options.Width, options.Height);
    if (!options.IsVisible) return true;
    if (!MakeContext()) {
        Close(); // pictures that are asked for may still be drawn, without a display
        return false;
    }
    Resize();
    KeepAwake(false);
    return true;
}

void Window::KeepAwake(bool isKept) {
    if (!Now().IsVisible) return;
    if (isKept)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

void Window::AllowOrientations(const char* names) {
    SDL_SetHint(SDL_HINT_ORIENTATIONS, names);
    if (Now().IsVisible)
        SDL_SetWindowResizable(Now().Handle, SDL_TRUE); // reads the hint again
    else
        Screen::AllowOrientations(std::strstr(names, "Landscape"), std::strstr(names, "Portrait"));
}

void Window::Close() {
    State& now = Now();
    if (now.Context) {
        Gpu::EndContext();
        SDL_GL_DeleteContext(now.Context);
    }
    if (now.Handle) SDL_DestroyWindow(now.Handle);
    if (now.HasVideo) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    now = {};
}

bool Window::IsVisible() { return Now().IsVisible; }
SDL_Window* Window::Handle() { return Now().Handle; }

float Window::PixelsPerPoint() {
    int points = 0;
    if (Now().IsVisible) SDL_GetWindowSize(Now().Handle, &points, nullptr);
    return points > 0 ? float(Screen::Width()) / float(points) : 1;
}

void Window::Resize() {
    if (!Now().IsVisible) return;
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(Now().Handle, &width, &height);
    if (width > 0 && height > 0) Screen::Resize(width, height);
}

void Window::Present() {
    State& now = Now();
    const bool isNew = !std::exchange(now.KeepsPicture, false);
    if (!now.IsVisible || !isNew) return;
    const int interval = now.IsHurried ? 0 : 1;
    if (std::exchange(now.Interval, interval) != interval) SDL_GL_SetSwapInterval(interval);
    SDL_GL_SwapWindow(now.Handle);
}
void Window::Hurry() { Now().IsHurried = true; }
bool Window::WasHurried() { return std::exchange(Now().IsHurried, false); }
void Window::KeepPicture() { Now().KeepsPicture = true; }

void Window::BeginAgain() {
    if (!Now().Context) return;
    Gpu::EndContext();
    Now().Context = SDL_GL_GetCurrentContext();
    if (Now().Context) Gpu::BeginContext();
}

void Window::StayLively() { Now().LastLively = std::chrono::steady_clock::now(); }
bool Window::IsLively() {
    return !Now().IsHurried && std::chrono::steady_clock::now() - Now().LastLively < std::chrono::seconds(6);
}

bool Window::CanDraw() {
    if (Now().Context) return true;
    return !Now().HasFailed && MakeContext();
}

} // namespace engine
