#pragma once
// Draws frames. Cameras draw in their order; each draws what it sees from far to near, and at one depth in the
// order in which the objects were made.
//
// With a visible window a frame is drawn unless it would look like the last one. Without one, nothing is drawn until a picture
// is asked for.
#include "engine/graphics/picture.h"

namespace engine {

class Camera;

class Drawing {
public:
    // A screenshot of the present frame. Without a graphics context an empty picture.
    static Picture Capture();
    // Whether frames are seen: the window is visible, or a screenshot of a hidden one was taken in the last 10 s. Otherwise
    // purely visual work can be skipped.
    static bool IsWatched();
    // Freezes the picture on the screen, whatever the scenes do, until it is called with false.
    static void Freeze(bool isFrozen);
    // The colour where no camera draws: the letterbox bars beside a picture that doesn't fill the screen. Black by default.
    static void SetLetterboxColor(const Color& color);

    // Statistics of the last picture that was drawn.
    struct FrameStatistics {
        int Calls = 0, Renderers = 0;
        size_t Triangles = 0;
    };
    static const FrameStatistics& Statistics();

private:
    friend class Camera;
    static void Render(const Camera& camera); // into its target texture
};

} // namespace engine
