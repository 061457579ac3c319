#pragma once
// Toggles of which at most one is lit: a second press puts it out again.
#include "presentation/widgets/ui_toggle_button.h"

namespace Plumo {

class PyjamaToggleButtonGroup final : public ToggleButtonGroup {
public:
    static void Describe(engine::Type<PyjamaToggleButtonGroup>& type) { type.Inherits<ToggleButtonGroup>(); }
    void SetActiveButton(int id) override;
};

} // namespace Plumo
