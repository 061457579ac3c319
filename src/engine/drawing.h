#pragma once
// The frame as a picture. In virtual time nothing is drawn until a picture is asked for.
#include "engine/picture.h"

namespace engine {

class Drawing {
public:
    // All cameras, as the screen shows them now. Without a drawing context an empty picture.
    static Picture Capture();

    // Of the last frame that was drawn.
    struct Figures {
        int Calls = 0, Triangles = 0, Renderers = 0;
    };
    static const Figures& LastFrame();
};

} // namespace engine
