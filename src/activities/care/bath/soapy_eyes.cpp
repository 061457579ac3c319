/*
 * Looks for a soap bubble below the parent of the eyes' object in each late frame and, while it
 * finds one, sets the closed sprite again.
 */
#include "activities/care/bath/soapy_eyes.h"

#include "activities/care/grooming/custom_tools.h"
#include "presentation/sprites/plumo_sprite.h"

namespace Plumo {

REGISTER_TYPE(SoapyEyes)

void SoapyEyes::Describe(engine::Type<SoapyEyes>& type) {
    type.Inherits<Component>();
    type.Field("m_Eyes", &SoapyEyes::m_Eyes);
}

void SoapyEyes::OnLateFrame() {
    if (m_Eyes && m_Eyes->Owner().Parent()->FindInChildren<CustomSoapBubble>())
        m_Eyes->SwitchSprite("EyesClosed");
}

} // namespace Plumo
