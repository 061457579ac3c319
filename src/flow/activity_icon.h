#pragma once
// The button of an activity: shows its picture, and says its name when it is tapped.
#include "flow/activity_manager.h"
#include "presentation/widgets/ui_button.h"

namespace Plumo {

class ActivityIcon : public UIButton {
public:
    static void Describe(engine::Type<ActivityIcon>& type);
    const TobikKT::ActivityRef& Activity() const { return m_Activity; }
    virtual void SetActivity(TobikKT::ActivityRef activity);

    void OnCreate() override;
    void OnButtonFire() override;

protected:
    engine::Ref<PlumoSprite> m_ActivityIcon; // the first on it or below it when not given
    TobikKT::ActivityRef m_Activity;
};

} // namespace Plumo
