/*
 * Merges the overrides of a configuration document into the table that SaveManager asks before the
 * stored values; entries with an empty key are skipped.
 */
#include "services/saving/save_manager_configuration.h"

#include "core/documents/json_file.h"

namespace Plumo {

void SaveManagerConfiguration::LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) {
    const engine::Table overrides =
        PlumoStudios::Configurations::Read(file, "SaveManagerOverrides", engine::Table());
    for (const auto& [key, value] : overrides)
        if (!key.empty()) m_SaveManagerOverrides.Set(key, value);
}

} // namespace Plumo
