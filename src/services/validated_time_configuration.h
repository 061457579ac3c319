#pragma once
// The configuration "ValidatedTime": {"ErrorMargin": {"Hours": 6}, "RefreshInterval": 300}.
#include "services/configuration/filterable_configuration.h"

namespace Plumo {

class ValidatedTimeConfiguration final : public PlumoStudios::Configurations::SwrveDynamicConfiguration {
public:
    std::string Key() const override { return "ValidatedTime"; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;

    double ErrorMargin = 6 * 3600; // seconds
    int RefreshInterval = 300;     // seconds; 0: every frame
};

} // namespace Plumo
