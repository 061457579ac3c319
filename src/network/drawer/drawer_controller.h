#pragma once
// Decides when the tray with the maker's other apps is hidden, closed or open.
#include "engine/objects/component.h"

#include <string>

namespace Plumo::CrossPromo {

class CrossPromoConfiguration;

class CrossPromoController final : public engine::Component {
public:
    void Init() {} // once, when the configuration was first answered
    void Enable(const std::string& location, const CrossPromoConfiguration& configuration) {}
    void Disable() {}
};

} // namespace Plumo::CrossPromo
