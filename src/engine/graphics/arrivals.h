#pragma once
// Loads textures without blocking frames. Normally drawing waits for the textures that it needs, and a large one takes longer
// than a frame. While something covers the screen, such as the last view's picture, there is no need to wait: what isn't
// loaded yet isn't drawn, and each frame uploads as much of the rest as it has time for.
//
//     Arrivals::Begin();
//     while (!Arrivals::AreComplete()) co_await NextFrame();
//     Arrivals::End();
//
// Without a visible window drawing always waits.

namespace engine {

class Arrivals {
public:
    static void Begin();       // again, too, after more was loaded
    static bool AreComplete(); // the last frame had all its textures
    static void End();

    // While one of these exists, drawing waits for textures: for what is drawn once and kept, such as a brush's strokes.
    class Waiting {
    public:
        Waiting();
        ~Waiting();
        Waiting(const Waiting&) = delete;
    };

    // --- For textures
    // Whether drawing may go on without a texture that isn't loaded yet. `isGuest`: it comes from Texture::LoadGuest.
    static bool MayLack(bool isGuest);
    static void Lack();    // it went on without one
    static bool HasTime(); // for another upload in this frame
};

} // namespace engine
