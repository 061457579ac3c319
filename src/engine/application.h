#pragma once
// The program around the engine: reads the command line, opens the window and the content, and turns frames until
// somebody quits. `--help` lists the options.
#include <string>
#include <vector>

namespace engine {

// Which game it is.
struct GameInfo {
    std::string Title;                       // of the window
    std::string DataFolder;                  // its name among those of other programs
    std::vector<std::string> FirstScenes;    // it begins with the first one that the content has
    double RehearsalUtc = 0;                 // when an evening played by script begins; seconds since 1970
    void (*OpenLink)(std::string) = nullptr; // one that leads into the game, from the command line
};

class Application {
public:
    // Returns the program's exit code: 0, or 1 when a rehearsal failed or there was nothing to show the game on.
    static int Main(int argc, char** argv, const GameInfo& game);

    // Shows the phone's home screen; the game is paused until it is called back.
    static void MoveToBack();
};

} // namespace engine
