#pragma once
#include "engine/objects/type.h"
#include "flow/game_definitions.h"

#include <vector>

namespace Plumo {

// Content that rotates from evening to evening: no item comes twice before all have been used.
struct CharacterItem {
    static void Describe(engine::Type<CharacterItem>& type);

    std::string m_key;  // under which it is saved as used
    std::string m_Data; // a picture's name, or whatever the activity needs
    GameEnums::eCharacterItem m_Character = GameEnums::eCharacterItem::BOTH;

    static const CharacterItem& GetRandomItem(const std::vector<CharacterItem>& items); // needs at least one
    // Items that haven't been used in this round.
    static std::vector<const CharacterItem*> GetReducedList(const std::vector<CharacterItem>& items);
    static void RestoreAllItems(const std::vector<CharacterItem>& items); // starts a new round
};

} // namespace Plumo
