/*
 * Hands out indices from a shuffled list kept for each key. The first call for a key builds the
 * list from its count, and later calls step through it and reshuffle at the end of a pass.
 */
#include "core/math/shuffler.h"

#include "engine/objects/log.h"
#include "engine/objects/runtime.h"

#include <map>
#include <numeric>

namespace Plumo {

using namespace engine;

namespace {
struct Shuffler {
    std::vector<int> Indices;
    size_t Current = 0;

    void Shuffle() {
        const int last = Indices.back();
        Random::Shuffle(Indices);
        // The last index handed out must not open the next pass. If it was 2 and the shuffle gives
        // 2, 0, 1, the swap makes that 1, 0, 2. A single index swaps with itself and does repeat.
        if (Indices.front() == last) std::swap(Indices.front(), Indices.back());
    }
};
RuntimeScoped<std::map<std::string, Shuffler>> s_Shufflers;
} // namespace

int GenericFunctions::GetShuffledIndex(const std::string& key, int count) {
    if (count < 1) throw ArgumentOutOfRange("count");
    Shuffler& shuffler = s_Shufflers[key];
    if (shuffler.Indices.empty()) {
        shuffler.Indices.resize(size_t(count));
        std::iota(shuffler.Indices.begin(), shuffler.Indices.end(), 0);
        shuffler.Shuffle();
    }
    const int index = shuffler.Indices[shuffler.Current];
    shuffler.Current = (shuffler.Current + 1) % shuffler.Indices.size();
    // Reshuffles while the back of the list is still the index being returned, which Shuffle
    // compares with. That index was copied before, so the new order can't change it.
    if (shuffler.Current == 0) shuffler.Shuffle();
    return index;
}

} // namespace Plumo
