#pragma once
// Telemetry of the two intro films, the maker's and the game's own. Other films aren't reported.
#include <string_view>

namespace Plumo::IntroTelemetry {

void OnPlaybackStarted(std::string_view film); // by name, in any letter case
void OnPlaybackEnded(std::string_view film, bool isSkipped);

} // namespace Plumo::IntroTelemetry
