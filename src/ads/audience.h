#pragma once
// How old the player says to be, as far as advertisements ask.
namespace Plumo::AdvertisementHelper {

int AdulthoodAge();
// By the year of birth that a gate saved; who never told is.
bool IsUnderage();
void UpdateUnderageStatus(); // saves it

} // namespace Plumo::AdvertisementHelper
