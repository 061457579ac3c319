#pragma once
// A group of toggles of which at most one is on: a second press switches it off again.
#include "presentation/widgets/ui_toggle_button.h"

namespace Plumo {

class PyjamaToggleButtonGroup final : public ToggleButtonGroup {
public:
    static void Describe(engine::Type<PyjamaToggleButtonGroup>& type) { type.Inherits<ToggleButtonGroup>(); }
    void SetActiveButton(int id) override;
};

} // namespace Plumo
