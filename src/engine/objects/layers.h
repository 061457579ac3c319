#pragma once
// Layers decide which objects a camera draws and which ones hit tests find. Each object is on one layer; a LayerMask is a
// set of layers. A game adds layers of its own in the files that use them: NAME_LAYER("Hub", 31).
#include "engine/objects/registered.h"

#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace engine {

class ContentReader;
class Value;

namespace Layers {
inline constexpr int DEFAULT = 0;
inline constexpr int IGNORED = 2; // drawn by cameras, ignored by hit tests
inline constexpr int GUI = 5;     // drawn by the GUI camera
inline constexpr int COUNT = 32;
int Index(std::string_view name); // -1 when there is none
} // namespace Layers

// All layers by default, or the listed ones: {Layers::GUI}. In content files ["GUI"], or "everything".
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
#define NAME_LAYER(NAME, LAYER) static const ::engine::LayerName ENGINE_UNIQUE_NAME(NAME, LAYER);

} // namespace engine
