#include "services/configuration/active_items.h"

#include <algorithm>

namespace PlumoStudios::Configurations {

void ActiveItemManagerConfiguration::LoadFromJsonFile(const JSONFile& file) {
    m_ActiveItems = Read(file, "ACTIVE", std::vector<std::string>());
    m_InactiveItems = Read(file, "INACTIVE", std::vector<std::string>());
}

void ActiveItemManager::Initialize() {
    if (m_Configuration) return;
    m_Configuration = DynamicConfiguration::Create<ActiveItemManagerConfiguration>();
    m_Configuration->Load();
}

bool ActiveItemManager::IsInactive(std::string_view itemName) const {
    if (!m_Configuration) return false;
    const std::vector<std::string>& items = m_Configuration->InactiveItems();
    return std::find(items.begin(), items.end(), itemName) != items.end();
}

} // namespace PlumoStudios::Configurations
