#pragma once
// The chain by which the maker's other games come into this one: their creatives, then the brands that this country may
// have, then the advertising, and once that is ready the modules that show them. It begins with the internet; without a data
// server it never does.
namespace Plumo::PlumoNetwork::CrossPromotion {

// All that apps are chosen by is known, and where their pictures lie. When that changes to true the advertising's services
// are started anew.
bool IsAnswered();

} // namespace Plumo::PlumoNetwork::CrossPromotion
