#pragma once
// A colour gradient over 0..1. In content a list of keys: [[0, "#000000"], [0.5, [1, 0.5, 0, 1]], [1, "#FFFFFF00"]].
#include "engine/objects/vectors.h"

#include <vector>

namespace engine {

class ContentReader;
class Value;

struct Gradient {
    struct Key {
        float Position = 0;
        Color Tint;
    };
    std::vector<Key> Keys; // by position

    Color At(float position) const; // beyond the keys the nearest one's colour; white without keys
};

void ReadField(Gradient& gradient, const Value& value, ContentReader& reader);

} // namespace engine
