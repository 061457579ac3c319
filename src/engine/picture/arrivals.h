#pragma once
// Pictures come from files, and a large one takes longer than a frame. While something covers the screen, such as the last
// view's picture, nobody has to wait for them: what isn't there yet isn't drawn, and the driver gets as much of the rest as
// a frame has time for.
//
//     Arrivals::Begin();
//     while (!Arrivals::AreComplete()) co_await NextFrame();
//     Arrivals::End();
//
// Without a visible window nothing arrives by and by: pictures that are asked for are always whole.

namespace engine {

class Arrivals {
public:
    static void Begin();       // or begins anew, after more was loaded
    static bool AreComplete(); // the newest frame since then lacked nothing
    static void End();

    // What is drawn to stay, such as a brush's strokes, waits for its pictures at any time.
    class Waiting {
    public:
        Waiting();
        ~Waiting();
        Waiting(const Waiting&) = delete;
    };

    // --- For textures
    // Whether the one that is being drawn may come later; `isGuest`: it is one for which nobody waits.
    static bool MayLack(bool isGuest);
    static void Lack();    // it does
    static bool HasTime(); // to send some more in this frame
};

} // namespace engine
