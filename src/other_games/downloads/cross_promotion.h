#pragma once
// The chain by which the maker's other games come into this one: their creatives, then the brands that this country may
// have, then the advertising, and once that is ready the modules that show them. It begins with the internet; without a data
// server it ends with the first question.
#include "engine/objects/event.h"

namespace Plumo::PlumoNetwork::CrossPromotion {

// Calls once, or at once, when all that apps are chosen by is known, and where their pictures lie.
void WhenAnswered(const engine::Callback<>& start);

} // namespace Plumo::PlumoNetwork::CrossPromotion
