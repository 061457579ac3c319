#pragma once
// Random order without repeats, for lines, sounds and things that take turns.
#include "engine/objects/random.h"

#include <array>
#include <string>

namespace Plumo::GenericFunctions {

// 0 to count - 1 in a random order, then in another; never the same twice in a row. Each key has an order of its own.
int GetShuffledIndex(const std::string& key, int count);

template <class T, size_t N> const T& GetRandomObjectFromArray(const std::array<T, N>& array) {
    return engine::Random::Pick(array);
}

} // namespace Plumo::GenericFunctions
