#pragma once
// The start-up of cross promotion (advertising for the maker's other games), step by step: load the creatives' configuration,
// then the list of brands for this country, then start advertising, and once that is ready the modules that show the games.
// It begins when the internet is reachable. Without a data server it ends with the first request.
#include "engine/objects/event.h"

namespace Plumo::PlumoNetwork::CrossPromotion {

// Calls `start` once the configurations with the apps and the URL of their pictures are loaded; at once if they are already.
void WhenConfigured(const engine::Callback<>& start);

} // namespace Plumo::PlumoNetwork::CrossPromotion
