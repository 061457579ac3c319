#pragma once
// Layers say what cameras draw and queries see. Each object is on one; a set of them is a LayerMask everywhere. A game
// names layers of its own next to what uses them: NAME_LAYER("Hub", 31).
#include "engine/objects/registered.h"

#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace engine {

class ContentReader;
class Value;

namespace Layers {
inline constexpr int DEFAULT = 0;
inline constexpr int IGNORED = 2; // seen by cameras, not by queries
inline constexpr int GUI = 5;     // drawn by the GUI camera
inline constexpr int COUNT = 32;
int Index(std::string_view name); // -1 when there is none
} // namespace Layers

// All of them until it says which: {Layers::GUI}. In content ["GUI"], or "everything".
class LayerMask {
public:
    constexpr LayerMask() = default;
    constexpr LayerMask(std::initializer_list<int> layers)
        : m_Bits(0) {
        for (const int layer : layers) m_Bits |= 1u << layer;
    }
    constexpr bool Has(int layer) const { return m_Bits >> layer & 1; }
    constexpr void Add(int layer) { m_Bits |= 1u << layer; }
    constexpr LayerMask operator~() const { // the others
        LayerMask others;
        others.m_Bits = ~m_Bits;
        return others;
    }
    bool operator==(const LayerMask&) const = default;

private:
    uint32_t m_Bits = ~0u;
};
void ReadField(LayerMask& mask, const Value& value, ContentReader& reader);

struct LayerName : Registered<LayerName> {
    LayerName(std::string_view name, int layer)
        : Name(name)
        , Layer(layer) {}
    std::string_view Name;
    int Layer;
};
#define NAME_LAYER(NAME, LAYER) static const ::engine::LayerName ENGINE_NAMELESS(NAME, LAYER);

} // namespace engine
