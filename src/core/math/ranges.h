#pragma once
// Ranges for random values, and helpers for lists.
#include "engine/objects/random.h"
#include "engine/objects/vectors.h"

#include <algorithm>
#include <type_traits>
#include <vector>

namespace Plumo {

template <class T> struct MinMax {
    template <class Type> static void Describe(Type& type) {
        type.Field("Min", &MinMax::Min);
        type.Field("Max", &MinMax::Max);
    }
    // Floats include both ends. Integers exclude Max, unless it equals Min.
    T GetRandomValue() const {
        if constexpr (std::is_integral_v<T>)
            return engine::Random::Int(Min, Max);
        else
            return engine::Random::Float(Min, Max);
    }
    float Lerp(float ratio) const { return engine::Lerp(float(Min), float(Max), ratio); }
    T Min = 0, Max = 0;
};
using MinMaxFloat = MinMax<float>;
using MinMaxInt = MinMax<int>;

template <class T> void AddRangeReverse(std::vector<T>& list, const std::vector<T>& items) {
    const std::vector<T> own = items; // it may be the same list
    list.insert(list.end(), own.rbegin(), own.rend());
}
// Searches from startIndex to endIndex, both included. False if the range is empty or leaves the list.
template <class T>
bool ContainsWithin(const std::vector<T>& list, const T& item, int startIndex, int endIndex) {
    if (startIndex < 0 || endIndex <= startIndex || endIndex >= int(list.size())) return false;
    return std::find(list.begin() + startIndex, list.begin() + endIndex + 1, item) !=
           list.begin() + endIndex + 1;
}

} // namespace Plumo
