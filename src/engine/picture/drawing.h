#pragma once
// The frame as a picture. Cameras draw in their order; each draws what it sees from far to near, and at one
// depth in the order in which the objects were made.
//
// With a visible window every frame is drawn. Otherwise nothing is, until a picture is asked for.
#include "engine/picture/picture.h"

namespace engine {

class Camera;

class Drawing {
public:
    // What the screen shows now. Without a drawing context an empty picture.
    static Picture Capture();
    // Whether somebody looks: the window is visible, or a picture of a hidden one was taken in the last 10 s. What is only
    // for the eye needn't be drawn otherwise.
    static bool IsWatched();
    // The screen keeps the picture that it shows, whatever the scenes do, until it is let go.
    static void Hold(bool isHeld);
    // Of what no camera covers: the bars beside a picture that doesn't fill the screen. Black until then.
    static void SetColorAround(const Color& color);

    // Of the last picture that was drawn.
    struct Figures {
        int Calls = 0, Renderers = 0;
        size_t Triangles = 0;
    };
    static const Figures& LastPicture();

private:
    friend class Camera;
    static void Render(const Camera& camera); // into its target texture
};

} // namespace engine
