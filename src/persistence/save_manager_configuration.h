#pragma once
// The configuration "SaveManager": values that answer before any saved one.
//
//     {"SaveManagerOverrides": {"FirstLaunch": false}}
#include "engine/asset.h"
#include "engine/value.h"
#include "persistence/json_file.h"

namespace Plumo {

class SaveManagerConfiguration final : public engine::Asset {
public:
    std::string Key() const { return "SaveManager"; }
    void Load();
    // Adds and replaces; what a later document leaves out stays in force until the program ends.
    void LoadFromJsonFile(PlumoStudios::JsonUtilities::JSONFile& file);
    const engine::Table& Overrides() const { return m_SaveManagerOverrides; }

private:
    engine::Table m_SaveManagerOverrides;
};

} // namespace Plumo
