/*
 * Draws items in rounds, with one saved flag per key to tell which have been used. GetRandomItem
 * takes what GetReducedList leaves, clears the flags when a round runs out and marks its choice.
 * The results point into the caller's vector, which must outlive them unchanged.
 */
#include "flow/character_item.h"

#include "engine/objects/random.h"
#include "services/saving/save_manager.h"

namespace Plumo {

using namespace engine;

void CharacterItem::Describe(Type<CharacterItem>& type) {
    type.Field("m_key", &CharacterItem::m_key);
    type.Field("m_Data", &CharacterItem::m_Data);
    type.Field("m_Character", &CharacterItem::m_Character);
}

std::vector<const CharacterItem*> CharacterItem::GetReducedList(const std::vector<CharacterItem>& items) {
    std::vector<const CharacterItem*> unused;
    for (const CharacterItem& item : items)
        if (!SaveManager::Instance().Load(item.m_key, false)) unused.push_back(&item);
    return unused;
}

void CharacterItem::RestoreAllItems(const std::vector<CharacterItem>& items) {
    for (const CharacterItem& item : items) SaveManager::Instance().Save(item.m_key, false);
}

const CharacterItem& CharacterItem::GetRandomItem(const std::vector<CharacterItem>& items) {
    if (items.empty()) throw ArgumentError("there is no item to choose");
    std::vector<const CharacterItem*> unused = GetReducedList(items);
    if (unused.size() <= 1) { // the last item of a round is never the first of the next
        // With A, B and C and only C left, all flags are cleared but C is still chosen and marked
        // again, so the next call draws from A and B.
        RestoreAllItems(items);
        if (unused.empty())
            for (const CharacterItem& item : items) unused.push_back(&item);
    }
    const CharacterItem& chosen = *Random::Pick(unused);
    SaveManager::Instance().Save(chosen.m_key, true);
    return chosen;
}

} // namespace Plumo
