#pragma once
// The program around the engine: reads the command line, opens the window and the content, and turns frames
// until somebody quits. `--help` lists the options.
#include <string>
#include <vector>

namespace engine {

class Application {
public:
    // Returns the program's exit code: 0, or 1 when a rehearsal failed or there was nothing to show the game
    // on.
    static int Main(int argc, char** argv);

    // Shows the phone's home screen; the game is paused until it is called back.
    static void MoveToBack();
};

} // namespace engine
