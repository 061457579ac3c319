#pragma once
// Runs the real game in a process of its own, as `./play` does.
#include <cstdio>
#include <fstream>
#include <string>
#include <sys/wait.h>

struct GameRun {
    int ExitCode = -1;
    std::string Output; // of stdout and stderr
};

inline GameRun RunProgram(const std::string& command) {
    GameRun run;
    FILE* pipe = popen((command + " 2>&1").c_str(), "r");
    if (!pipe) return run;
    char bytes[4096];
    for (size_t size; (size = fread(bytes, 1, sizeof(bytes), pipe)) > 0;) run.Output.append(bytes, size);
    const int status = pclose(pipe);
    run.ExitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return run;
}

// `variables` are environment variables for it alone: "LC_ALL=C".
inline GameRun RunGame(const std::string& options, const std::string& variables = "") {
    return RunProgram(variables + " " + GAME_PROGRAM + " " + options);
}
