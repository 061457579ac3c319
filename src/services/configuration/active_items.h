#pragma once
// Which of the game's items are switched off for now: "Configs/ActiveItems". Nothing uses them yet.
//
//     {"ACTIVE": ["STORY"], "INACTIVE": ["TEDDY"]}
#include "core/patterns/singleton.h"
#include "services/configuration/filterable_configuration.h"

namespace PlumoStudios::Configurations {

class ActiveItemManagerConfiguration final : public SwrveDynamicConfiguration {
public:
    static constexpr const char* CONFIG_FILENAME = "ActiveItems";
    std::string Key() const override { return CONFIG_FILENAME; }
    void LoadFromJsonFile(const JSONFile& file) override;

    const std::vector<std::string>& ActiveItems() const { return m_ActiveItems; }
    const std::vector<std::string>& InactiveItems() const { return m_InactiveItems; }

private:
    std::vector<std::string> m_ActiveItems, m_InactiveItems;
};

class ActiveItemManager final : public Plumo::Singleton<ActiveItemManager> {
public:
    void Initialize() override;
    bool IsInactive(std::string_view itemName) const;

private:
    std::shared_ptr<ActiveItemManagerConfiguration> m_Configuration;
};

} // namespace PlumoStudios::Configurations
