/*
 * Draws all numbers from one shared state that each call of Bits advances, so the order of draws
 * matters as much as the seed. Int and Float scale the upper bits into their range.
 */
#include "engine/objects/random.h"

namespace engine {

// xoshiro256**: small, fast, and the same on every machine.
Random::State Random::s_State = {1, 2, 3, 4};

static uint64_t RotateLeft(uint64_t x, int k) { return (x << k) | (x >> (64 - k)); }

void Random::Seed(uint64_t seed) {
    for (uint64_t& word : s_State) { // splitmix64 spreads a small seed over the whole state
        seed += 0x9e3779b97f4a7c15;
        uint64_t z = seed;
        z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
        z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
        word = z ^ (z >> 31);
    }
}

uint64_t Random::Bits() {
    const uint64_t result = RotateLeft(s_State[1] * 5, 7) * 9;
    const uint64_t t = s_State[1] << 17;
    s_State[2] ^= s_State[0];
    s_State[3] ^= s_State[1];
    s_State[1] ^= s_State[2];
    s_State[0] ^= s_State[3];
    s_State[2] ^= t;
    s_State[3] = RotateLeft(s_State[3], 45);
    return result;
}

int Random::Int(int min, int end) {
    // An empty range draws nothing and leaves the state as it was.
    if (end <= min) return min;
    const uint64_t range = uint64_t(int64_t(end) - min);
    // The upper 32 bits serve as a fraction of 2^32: with min 2 and end 6, one half gives 2 + 2 =
    // 4.
    return int(min + int64_t((Bits() >> 32) * range >> 32));
}

float Random::Float(float min, float max) {
    return min + (max - min) * float(double(Bits() >> 40) / double((1 << 24) - 1));
}

} // namespace engine
