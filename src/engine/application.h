#pragma once
// The program's main function: reads the command line, opens the window and the content, and runs the frame loop until the
// game quits. `--help` lists the options.
//
// The engine, its sound mixer and the layout of its canvases are our own, because objects, sounds and controls have to share
// one clock that a rehearsal can run without a window or sound device, so that a script plays the same evening every time;
// ready-made libraries keep clocks of their own.
#include <string>
#include <vector>

namespace engine {

// What the game tells the engine about itself.
struct GameInfo {
    std::string Title;                       // of the window
    std::string DataFolder;                  // its name in the folder where programs keep their data
    std::vector<std::string> FirstScenes;    // it begins with the first of these that exists
    double RehearsalUtc = 0;                 // the time at which rehearsals begin; seconds since 1970
    void (*OpenLink)(std::string) = nullptr; // handles a deep link (--link)
};

class Application {
public:
    // Returns the program's exit code: 0, or 1 when a rehearsal failed or the game could not start.
    static int Main(int argc, char** argv, const GameInfo& game);

    // Shows the phone's home screen; the game is paused until it is called back.
    static void MoveToBack();
};

} // namespace engine
