#pragma once
#include "engine/objects/type.h"
#include "flow/game_definitions.h"

#include <string_view>
#include <vector>

namespace Plumo {

// Things that take turns from evening to evening: none comes twice before all have come.
struct CharacterItem {
    static void Describe(engine::Type<CharacterItem>& type);

    std::string m_key;  // under which its turn is saved
    std::string m_Data; // a picture's name, or whatever the activity needs
    GameEnums::eCharacterItem m_Character = GameEnums::eCharacterItem::BOTH;

    static const CharacterItem& GetRandomItem(const std::vector<CharacterItem>& items); // needs at least one
    // Those that haven't come in this turn.
    static std::vector<const CharacterItem*> GetReducedList(const std::vector<CharacterItem>& items);
    static void RestoreAllItems(const std::vector<CharacterItem>& items);   // a new turn
    static bool IsItemAvailable(std::string_view /*name*/) { return true; } // none has to be bought
};

} // namespace Plumo
