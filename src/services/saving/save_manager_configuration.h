#pragma once
// The configuration "SaveManager": values that override saved ones.
//
//     {"SaveManagerOverrides": {"FirstLaunch": false}}
#include "services/configuration/filterable_configuration.h"

namespace Plumo {

class SaveManagerConfiguration final : public PlumoStudios::Configurations::SwrveDynamicConfiguration {
public:
    std::string Key() const override { return "SaveManager"; }
    // Adds and replaces; what a later document leaves out stays in force until the program ends.
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;
    const engine::Table& Overrides() const { return m_SaveManagerOverrides; }

private:
    engine::Table m_SaveManagerOverrides;
};

} // namespace Plumo
