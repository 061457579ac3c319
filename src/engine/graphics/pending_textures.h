#pragma once
// Loads textures without blocking frames. Normally drawing waits for the textures that it needs, and a large one takes longer
// than a frame. While something covers the screen, such as the last view's picture, there is no need to wait: what isn't
// loaded yet isn't drawn, and each frame uploads as much of the rest as it has time for.
//
//     PendingTextures::Begin();
//     while (!PendingTextures::AreComplete()) co_await NextFrame();
//     PendingTextures::End();
//
// Without a visible window drawing always waits.

namespace engine {

class PendingTextures {
public:
    static void Begin();       // again, too, after more was loaded
    static bool AreComplete(); // the last frame had all its textures
    static void End();

    // While one of these exists, drawing waits for textures: for what is drawn once and kept, such as a brush's strokes.
    class WaitScope {
    public:
        WaitScope();
        ~WaitScope();
        WaitScope(const WaitScope&) = delete;
    };

    // --- For textures
    // Whether drawing may go on without a texture that isn't loaded yet. `isExternal`: it comes from Texture::LoadExternal.
    static bool MayBeMissing(bool isExternal);
    static void ReportMissing(); // it went on without one
    static bool HasTime();       // for another upload in this frame
};

} // namespace engine
