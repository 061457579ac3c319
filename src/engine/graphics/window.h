#pragma once
// The one window and its graphics context. The host opens it, pumps the events and tells it of new sizes.
//
// A hidden window draws with the software renderer, without a display; its context is made when the first
// picture is asked for. Where no context can be made, the game logs that once and runs without drawing.
#include <string>

struct SDL_Window;

namespace engine {

struct WindowOptions {
    std::string Title;
    int Width = 1024, Height = 768; // in points; pixels in a hidden window
    bool IsVisible = true;
    bool IsFullScreen = false;
};

class Window {
public:
    // False when there is no display; the window then counts as hidden. Tells Screen the size in pixels.
    static bool Open(const WindowOptions& options = {});
    static void Close();
    static bool IsVisible();
    static SDL_Window* Handle(); // null when hidden and not yet drawn to

    // For the host, after the system said that the size has changed: tells Screen.
    static void Resize();
    // Converts the coordinates of the system's events to pixels, on screens with a high density.
    static float PixelsPerPoint();
    // Swaps the buffers. After SkipPresent it doesn't: nothing was drawn, and the last picture stays.
    static void Present();
    static void SkipPresent();
    // For loading while the picture stays the same: the next frame follows at once, without waiting for the display, and is
    // only drawn if it looks different.
    static void SkipVsync();
    static bool WasVsyncSkipped(); // since the last call
    // After the system replaced the graphics context: textures and buffers are made again when they are drawn.
    static void OnContextLost();

    // Called on touches and while a film plays: for some seconds the game runs at the full frame rate. Otherwise the rate is
    // lower, and the battery lasts longer.
    static void KeepFullFrameRate();
    static bool IsAtFullFrameRate();

    // Keeps the device's screen on, also when nobody touches it; false leaves that to the system's settings.
    static void KeepAwake(bool isKept);

    // Which ways the device may be held, as SDL_HINT_ORIENTATIONS names them; the system turns the picture to one of them.
    static void AllowOrientations(const char* names);

    // Whether something can be drawn; makes the context on the first call.
    static bool CanDraw();
};

} // namespace engine
