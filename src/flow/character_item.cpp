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

const CharacterItem& CharacterItem::GetRandomItem(const std::vector<CharacterItem>& items) {
    if (items.empty()) throw ArgumentError("there is no item to choose");
    SaveManager& saved = SaveManager::Instance();
    std::vector<const CharacterItem*> fresh;
    for (const CharacterItem& item : items)
        if (!saved.Load(item.m_key, false)) fresh.push_back(&item);
    if (fresh.size() <= 1) { // the last one of a turn is never the first of the next
        for (const CharacterItem& item : items) saved.Save(item.m_key, false);
        if (fresh.empty())
            for (const CharacterItem& item : items) fresh.push_back(&item);
    }
    const CharacterItem& chosen = *Random::Pick(fresh);
    saved.Save(chosen.m_key, true);
    return chosen;
}

} // namespace Plumo
