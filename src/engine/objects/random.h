#pragma once
// The game's only random number generator: with the same seed, a run can be repeated.
#include <array>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace engine {

class Random {
public:
    static void Seed(uint64_t seed);
    static int Int(int min, int end);         // `end` is never drawn; min when the range is empty
    static float Float(float min, float max); // both ends may be drawn
    static uint64_t Bits();

    // The generator's state: save and restore it around numbers that must not change the later ones.
    using State = std::array<uint64_t, 4>;
    static State Save() { return s_State; }
    static void Restore(const State& state) { s_State = state; }

    // A random item; the list must not be empty.
    template <class Items> static auto& Pick(Items& items) {
        return items[size_t(Int(0, int(items.size())))];
    }
    template <class T> static void Shuffle(std::vector<T>& items) {
        for (size_t i = items.size(); i > 1; --i) std::swap(items[i - 1], items[size_t(Int(0, int(i)))]);
    }
    // Sattolo's algorithm: the items change places in one cycle, so that none of two or more keeps its place.
    template <class T> static void ShuffleCyclic(std::vector<T>& items) {
        for (size_t i = items.size(); i > 1; --i) std::swap(items[i - 1], items[size_t(Int(0, int(i) - 1))]);
    }

private:
    static State s_State;
};

} // namespace engine
