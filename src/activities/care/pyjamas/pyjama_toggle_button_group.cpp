/*
 * Switches off each listed toggle whose id differs from the given one, skipping null entries.
 */
#include "activities/care/pyjamas/pyjama_toggle_button_group.h"

namespace Plumo {

REGISTER_TYPE(PyjamaToggleButtonGroup)

void PyjamaToggleButtonGroup::SetActiveButton(int id) {
    for (const auto& toggle : m_ToggleBtnList)
        if (toggle && toggle->ButtonId() != id) toggle->SetButtonOn(false);
}

} // namespace Plumo
