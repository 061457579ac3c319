/*
 * Reads two lists of item names from a configuration document and answers whether a name stands in
 * the second; before Initialize has run, no item counts as inactive.
 */
#include "services/configuration/active_items.h"

#include "core/texts/text.h"

namespace PlumoStudios::Configurations {

void ActiveItemManagerConfiguration::LoadFromJsonFile(const JSONFile& file) {
    m_ActiveItems = Read(file, "ACTIVE", std::vector<std::string>());
    m_InactiveItems = Read(file, "INACTIVE", std::vector<std::string>());
}

void ActiveItemManager::Initialize() {
    // A further call keeps the configuration already created.
    if (m_Configuration) return;
    m_Configuration = DynamicConfiguration::Create<ActiveItemManagerConfiguration>();
    m_Configuration->Load();
}

bool ActiveItemManager::IsInactive(std::string_view itemName) const {
    return m_Configuration && Plumo::Contains(m_Configuration->InactiveItems(), itemName);
}

} // namespace PlumoStudios::Configurations
