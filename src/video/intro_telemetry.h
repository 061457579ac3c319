#pragma once
// Of all films only the two of the way in are reported: the maker's and the game's own.
#include <string_view>

namespace Plumo::IntroTelemetry {

void OnPlaybackStarted(std::string_view film); // by name, in any letter case
void OnPlaybackEnded(std::string_view film, bool isSkipped);

} // namespace Plumo::IntroTelemetry
