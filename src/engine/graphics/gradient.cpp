/*
 * Evaluates a gradient by finding the two keys around a position and blending their colours. At
 * relies on keys sorted by position, which ReadField checks.
 */
#include "engine/graphics/gradient.h"

#include "engine/objects/fields.h"

#include <algorithm>

namespace engine {

Color Gradient::At(float position) const {
    if (Keys.empty()) return {};
    const auto next = std::find_if(Keys.begin(), Keys.end(),
                                   [position](const Key& key) { return key.Position >= position; });
    if (next == Keys.begin()) return next->Tint;
    const Key& from = *(next - 1);
    if (next == Keys.end()) return from.Tint;
    // Here from.Position < position <= next->Position, so the divisor is never zero, even with two
    // keys at one place. Between keys at 0 and 0.5, position 0.25 gives 0.5, an even mix.
    return Lerp(from.Tint, next->Tint, (position - from.Position) / (next->Position - from.Position));
}

void ReadField(Gradient& gradient, const Value& value, ContentReader& reader) {
    if (!value.IsList()) reader.Fail("a list of keys is expected");
    gradient.Keys.clear();
    for (const Value& item : value.Items()) {
        if (!item.IsList() || item.Items().size() != 2) reader.Fail("a key is [position, colour]");
        Gradient::Key key;
        ReadField(key.Position, item.Items()[0], reader);
        ReadField(key.Tint, item.Items()[1], reader);
        // Equal positions are allowed and make a sharp step.
        if (!gradient.Keys.empty() && key.Position < gradient.Keys.back().Position)
            reader.Fail("the keys aren't in order");
        gradient.Keys.push_back(key);
    }
}

} // namespace engine
