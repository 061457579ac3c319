/*
 * Hands the command line and the game's settings, among them its first scenes and its link
 * handler, to the engine and returns the result as exit code.
 */
#include "engine/application.h"
#include "platform/desktop_platform.h"

int main(int argc, char** argv) {
    return engine::Application::Main(argc, argv,
                                     {.Title = "Bedtime",
                                      .DataFolder = "bedtime",
                                      .FirstScenes = {"Initialization", "Workshop"},
                                      .RehearsalUtc = 1767639600, // a Monday evening in January, at seven
                                      .OpenLink = &Plumo::ReceiveLink});
}
