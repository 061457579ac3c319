/*
 * Merges the overrides of a JSON file into those already held; a document without a table of them
 * changes nothing.
 */
#include "persistence/save_manager_configuration.h"

namespace Plumo {

using PlumoStudios::JsonUtilities::JSONFile;

void SaveManagerConfiguration::Load() {
    const auto file = engine::Asset::Create<JSONFile>();
    file->Initialize(JSONFile::DefaultPathWithKey(Key(), true));
    LoadFromJsonFile(*file);
}

void SaveManagerConfiguration::LoadFromJsonFile(JSONFile& file) {
    const engine::Value& overrides = std::as_const(file).Values()["SaveManagerOverrides"];
    if (!overrides.IsTable()) return;
    // Entries with an empty key are skipped; for the rest, the later document wins.
    for (const auto& [key, value] : overrides.Members())
        if (!key.empty()) m_SaveManagerOverrides.Set(key, value);
}

} // namespace Plumo
