/*
 * Names the engine's own layers, finds a layer's number by its name, and reads a LayerMask from
 * content.
 */
#include "engine/objects/layers.h"

#include "engine/objects/fields.h"

namespace engine {

NAME_LAYER("Default", Layers::DEFAULT)
NAME_LAYER("Ignored", Layers::IGNORED)
NAME_LAYER("GUI", Layers::GUI)

int Layers::Index(std::string_view name) {
    static const auto names = LayerName::All();
    for (const LayerName* known : names)
        if (known->Name == name) return known->Layer;
    return -1;
}

void ReadField(LayerMask& mask, const Value& value, ContentReader& reader) {
    mask = {};
    if (value.Is("everything")) return;
    if (!value.IsList()) reader.Fail("layers are a list of names, or \"everything\"");
    // A default mask holds all layers, so its complement is the empty set that the names are added
    // to. An empty list therefore selects no layer.
    mask = ~mask;
    for (const Value& item : value.Items()) {
        const int layer = item.IsText() ? Layers::Index(item.Text()) : -1;
        if (layer < 0) reader.Fail("no layer is named " + item.ToText());
        mask.Add(layer);
    }
}

} // namespace engine
