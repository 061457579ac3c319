#pragma once
// A number that changes with time. In content it is a list of keys:
//
//     [[0, 0], [0.5, 10], [1, 0]]                 smooth: flat at its ends and turning points, never beyond its keys
//     ["linear", [0, 0], [2, 360]]                all segments straight
//     [[0, 1, "step"], [0.5, 2, "linear"], ...]   the interpolation up to the next key
//     [[0, 0, 0, 12], ...]                        or the slopes before and after the key
//     { "wrap": "LOOP", "keys": [...] }           "wrap" is for times outside of the keys; CLAMP by default
#include "engine/objects/names.h"

#include <vector>

namespace engine {

class ContentReader;
class Value;

// What happens at the ends of a clip or curve.
enum class eWrap { ONCE, LOOP, CLAMP, PING_PONG };
ENUM_NAMES(eWrap, ONCE, LOOP, CLAMP, PING_PONG)

struct Curve {
    struct Key {
        float Time = 0, Value = 0;
        float In = 0, Out = 0; // slopes; an infinite Out holds the value up to the next key
    };
    std::vector<Key> Keys;     // by time
    eWrap Wrap = eWrap::CLAMP; // ONCE is the same for a curve

    float At(float time) const; // 0 without keys
    float End() const { return Keys.empty() ? 0 : Keys.back().Time; }
    // Gives all keys the slopes of a smooth curve.
    void Smooth();

    static Curve Linear(float fromTime, float from, float toTime, float to);
};

void ReadField(Curve& curve, const Value& value, ContentReader& reader);

} // namespace engine
