/*
 * Keeps the table of slots by which references learn whether their object lives. A new object
 * takes a free slot and its generation; EndReferences changes the slot's generation and hands the
 * slot back for reuse.
 */
#include "engine/objects/object.h"

#include <cstdlib>
#include <vector>

namespace engine {

namespace {
std::vector<uint32_t>& FreeSlots() {
    static auto* slots = new std::vector<uint32_t>; // outlives every static object
    return *slots;
}
} // namespace

Object::Object() {
    auto& free = FreeSlots();
    if (free.empty()) {
        const uint32_t count = s_SlotCount ? s_SlotCount * 2 : 4096;
        auto* slots = new Slot[count];
        for (uint32_t i = 0; i < s_SlotCount; ++i) slots[i] = s_Slots[i];
        delete[] s_Slots;
        free.reserve(count);
        // Pushed from high to low, so that pop_back hands out slot 1 first, then 2.
        for (uint32_t i = count; i-- > (s_SlotCount ? s_SlotCount : 1);)
            free.push_back(i); // slot 0 stays unused
        s_Slots = slots;
        s_SlotCount = count;
    }
    m_Slot = free.back();
    free.pop_back();
    s_Slots[m_Slot].Target = this;
    m_Generation = s_Slots[m_Slot].Generation;
}

Object::~Object() { EndReferences(); }

bool Object::IsAlive() const { return m_Generation != 0; }

void Object::EndReferences() {
    // The destructor comes here again after an earlier call, when the slot may already belong to
    // another object.
    if (m_Generation == 0) return;
    Slot& slot = s_Slots[m_Slot];
    slot.Target = nullptr;
    // Skips 0, which marks a dead object in m_Generation.
    if (++slot.Generation == 0) slot.Generation = 1;
    FreeSlots().push_back(m_Slot);
    m_Generation = 0;
}

} // namespace engine
