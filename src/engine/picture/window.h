#pragma once
// The one window and its drawing context. The host opens it, pumps the events and tells it of new sizes.
//
// A hidden window draws with the software renderer, without a display; its context is made when the first
// picture is asked for. Where no context can be had, the game says so once and goes on without pictures.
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
    // What tells points of the system's events from pixels.
    static float PixelsPerPoint();
    // Shows what was drawn; after KeepPicture nothing was, and the last picture stays.
    static void Present();
    static void KeepPicture();
    // Somebody waits, and the picture stays as it is meanwhile: the next frame follows at once, and is only drawn if it does
    // look different.
    static void Hurry();
    static bool WasHurried(); // since the last call
    // After the system took the drawing context away and gave another: everything is made anew when it is drawn.
    static void BeginAgain();

    // Somebody touches the game, or a film plays: for some seconds every picture counts. Otherwise half of them do as
    // well, and the battery lasts longer.
    static void StayLively();
    static bool IsLively();

    // The device's screen stays on, also when nobody touches it; otherwise it does as the system is set.
    static void KeepAwake(bool isKept);

    // Which ways the device may be held, as SDL_HINT_ORIENTATIONS names them; the system turns the picture to one of them.
    static void AllowOrientations(const char* names);

    // Whether something can be drawn; makes the context on the first call.
    static bool CanDraw();
};

} // namespace engine
