#pragma once
// The one source of chance: seeded, so that an evening can be played again.
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace engine {

class Random {
public:
    static void Seed(uint64_t seed);
    static int Int(int least, int above);        // `above` is never drawn; least when the range is empty
    static float Float(float least, float most); // both ends may be drawn
    static uint64_t Bits();

    // One of them; there must be one.
    template <class Items> static auto& Pick(Items& items) {
        return items[size_t(Int(0, int(items.size())))];
    }
    template <class T> static void Shuffle(std::vector<T>& items) {
        for (size_t i = items.size(); i > 1; --i) std::swap(items[i - 1], items[size_t(Int(0, int(i)))]);
    }
};

} // namespace engine
