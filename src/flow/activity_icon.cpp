/*
 * Shows an activity's picture on a button and says the activity's icon line when the button fires.
 */
#include "flow/activity_icon.h"

#include "flow/activity_metadata.h"
#include "media/vo_controller.h"
#include "presentation/sprites/plumo_sprite.h"

namespace Plumo {

using namespace engine;

REGISTER_TYPE(ActivityIcon)

void ActivityIcon::Describe(Type<ActivityIcon>& type) {
    type.Inherits<UIButton>();
    type.Field("m_ActivityIcon", &ActivityIcon::m_ActivityIcon);
}

void ActivityIcon::OnCreate() {
    UIButton::OnCreate();
    if (!m_ActivityIcon) m_ActivityIcon = FindInChildren<PlumoSprite>(true);
}

void ActivityIcon::SetActivity(TobikKT::ActivityRef activity) {
    // The parameter is empty after the move, so the name is read from the member. With a sprite
    // present, the activity must not be null.
    m_Activity = std::move(activity);
    if (m_ActivityIcon) m_ActivityIcon->SwitchSprite(m_Activity->ActivityName);
}

void ActivityIcon::OnButtonFire() {
    UIButton::OnButtonFire();
    if (m_Activity) VOController::Instance().PlayVO(ActivityMetadata::IconLine(m_Activity->ActivityEnum));
}

} // namespace Plumo
