/*
 * Tints the plate in a random colour among those whose saved flag is still false, then sets that
 * flag. The flags are keyed by the colour's value and not by the plate, so plates with an equal
 * colour share its turn.
 */
#include "activities/care/dinner/plate.h"

#include "engine/graphics/renderer.h"
#include "engine/objects/random.h"
#include "services/saving/save_manager.h"

#include <charconv>

namespace Plumo {

using engine::Color;

REGISTER_TYPE(Plate)

void Plate::Describe(engine::Type<Plate>& type) { type.Field("m_Colors", &Plate::m_Colors); }

// "RGBA(1.000, 0.000, 0.000, 1.000)", whatever the locale.
static std::string KeyOf(const Color& color) {
    std::string key = "RGBA(";
    for (const float part : {color.r, color.g, color.b, color.a}) {
        char text[32];
        key.append(text, std::to_chars(text, text + sizeof(text), part, std::chars_format::fixed, 3).ptr);
        key += ", ";
    }
    key.replace(key.size() - 2, 2, ")");
    return key;
}

void Plate::OnCreate() {
    if (m_Colors.empty()) return;
    SaveManager& saved = SaveManager::Instance();
    std::vector<Color> unused;
    for (const Color& color : m_Colors)
        if (!saved.Load(KeyOf(color), false)) unused.push_back(color);
    // Other plates may have used up all of this one's colours.
    if (unused.empty()) unused = m_Colors;
    // A new round starts with the last unused colour. With A, B and C, after A and B were used, C
    // is picked, all three flags are cleared and C's is set again, so the next plate gets A or B.
    const bool isLastUnused = unused.size() == 1 || unused.size() == m_Colors.size();
    const Color chosen = engine::Random::Pick(unused);
    if (isLastUnused)
        for (const Color& color : m_Colors) saved.Save(KeyOf(color), false);
    saved.Save(KeyOf(chosen), true);
    if (auto* renderer = FindComponent<engine::Renderer>()) renderer->SetColor(chosen);
}

} // namespace Plumo
