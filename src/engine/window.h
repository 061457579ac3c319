#pragma once
// The one window and its drawing context. The host opens it, pumps the system's events and tells it of new sizes.
//
// A hidden window draws with the software renderer, without a display; its context is made when the first picture is
// asked for. Where no context can be had, the game says so once and goes on without pictures.
#include "engine/event.h"

#include <string>

struct SDL_Window;

namespace engine {

struct WindowOptions {
    std::string Title = "Bedtime";
    int Width = 1024, Height = 768; // in points; pixels in a hidden window
    bool IsVisible = true;
    bool IsFullScreen = false;
};

class Window {
public:
    // False when there is no display; the window then counts as hidden.
    static bool Open(const WindowOptions& options = {});
    static void Close();
    static bool IsVisible();
    static SDL_Window* Handle(); // null when hidden and not yet drawn to

    // The size in pixels, which is more than points on a high-density screen.
    static int Width();
    static int Height();
    // What tells points of the system's events from pixels.
    static float PixelsPerPoint();

    // Reads the new size after the system's size event; a hidden window takes the given one. Raises OnResized.
    static void Resize(int width = 0, int height = 0);
    static Event<>& OnResized();

    static void Present(); // shows what was drawn

    // Whether something can be drawn; makes the context on the first call.
    static bool CanDraw();
};

} // namespace engine
