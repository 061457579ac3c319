#pragma once
#include "engine/objects/type.h"
#include "flow/game_definitions.h"

#include <vector>

namespace Plumo {

// Things that take turns from evening to evening: none comes twice before all have come.
struct CharacterItem {
    static void Describe(engine::Type<CharacterItem>& type);

    std::string m_key;  // under which its turn is saved
    std::string m_Data; // a picture's name, or whatever the activity needs
    GameEnums::eCharacterItem m_Character = GameEnums::eCharacterItem::BOTH;

    static const CharacterItem& GetRandomItem(const std::vector<CharacterItem>& items); // needs at least one
};

} // namespace Plumo
