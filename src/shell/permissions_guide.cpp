// Explains the phone's microphone permission alert while it is open: texts around the alert, and a hand that points at its
// confirm button. Closes when the user has answered.
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/rehearsal.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "services/permissions.h"

#include <cmath>

namespace Plumo {

using engine::Bounds;
using engine::BoxCollider;
using engine::Ref;
using engine::Table;
using engine::Vector3;

// Lays four text areas around the system's permission alert, asks for the microphone and closes
// the view once an answer has come. OnCreate places the areas and the pointer; OnViewLoaded then
// either asks or, if the permission is granted already, goes straight to the answer handler. Both
// ways end in m_IsAnswered, which OnFrame polls to trigger the close action, so the answer and the
// closing are separate steps joined only by that flag.
class PermissionsGuide final : public View {
public:
    static void Describe(engine::Type<PermissionsGuide>& type) {
        type.Inherits<View>();
        type.Field("m_Arrow", &PermissionsGuide::m_Arrow);
        type.Field("m_TopText", &PermissionsGuide::m_TopText);
        type.Field("m_LeftText", &PermissionsGuide::m_LeftText);
        type.Field("m_RightText", &PermissionsGuide::m_RightText);
        type.Field("m_BottomText", &PermissionsGuide::m_BottomText);
        type.Method("RequestMicPermission", &PermissionsGuide::RequestMicPermission);
        type.Method("OnPermissionsComplete", &PermissionsGuide::OnPermissionsComplete);
    }

    void OnCreate() override {
        View::OnCreate();
        LayOut();
        if (FlowManager::IsInstanceNull()) OnViewLoaded({}); // the scene runs alone
    }

    void OnViewLoaded(const Table& parameters) override {
        View::OnViewLoaded(parameters);
        if (Permissions::GetDeviceStatus(eMediaType::MIC) == ePermissionStatus::GRANTED)
            OnPermissionsComplete({});
        else
            RequestMicPermission();
    }

    // The answer may come while the view is still opening, when the flow ignores actions.
    void OnFrame() override {
        // The flag stays set, so the action is triggered again on each frame that finds the view
        // open and the flow idle.
        if (m_IsAnswered && State() == eStateId::OPENED && !FlowManager::Instance().IsBusy())
            FlowManager::Instance().TriggerAction(FlowManager::FLOW_ACTION_CLOSE);
    }

private:
    void RequestMicPermission() {
        // The answer is addressed by object and method name, so this string has to match the one
        // registered in Describe.
        Permissions::RequestPermission(eMediaType::MIC, Name(), "OnPermissionsComplete");
    }
    // The argument is ignored: a refusal closes the guide just as a grant does.
    void OnPermissionsComplete(std::string) { m_IsAnswered = true; }

    void LayOut() const {
        const engine::Camera* camera = engine::Camera::ForLayer(engine::Layers::GUI);
        if (!camera) return;
        const engine::Rect pixels = camera->PixelRect();
        const Vector3 low = camera->ScreenToWorld({pixels.x, pixels.y, 0});
        const Vector3 high = camera->ScreenToWorld({pixels.x + pixels.width, pixels.y + pixels.height, 0});
        const Bounds &alert = Permissions::NATIVE_POPUP_BOUNDS,
                     &button = Permissions::NATIVE_OK_BUTTON_BOUNDS;
        const float width = high.x - low.x, height = alert.Size().y;
        // Each area fills one gap between alert and screen edge. With the screen's top at 500 and
        // the alert's at 200, this one is centred at y 350 and is 300 high.
        SetArea(m_TopText, 0, (high.y + alert.Max.y) / 2, width, high.y - alert.Max.y);
        // The side areas are as high as the alert and sit at y 0, which fits an alert centred on
        // the origin.
        SetArea(m_LeftText, (low.x + alert.Min.x) / 2, 0, alert.Min.x - low.x, height);
        SetArea(m_RightText, (high.x + alert.Max.x) / 2, 0, high.x - alert.Max.x, height);
        SetArea(m_BottomText, 0, (low.y + alert.Min.y) / 2, width, alert.Min.y - low.y);
        if (!m_Arrow) return;
        const Vector3 tail(button.Min.x - 20, button.Min.y - 40, m_Arrow->Position().z);
        const Vector3 direction = button.Center() - tail;
        m_Arrow->SetPosition(tail);
        // The angle is measured from the x axis, while the unrotated hand points up, hence the 90
        // degrees. For a button of 60 by 20 the direction is (50, 50): 45 degrees, so the hand is
        // turned by -45.
        m_Arrow->SetAngles({0, 0, glm::degrees(std::atan2(direction.y, direction.x)) - 90});
    }

    static void SetArea(const Ref<BoxCollider>& area, float x, float y, float width, float height) {
        if (!area) return;
        area->Owner().SetPosition({x, y, area->Owner().Position().z});
        // An alert that reaches past the screen's edge makes a difference negative; the box still
        // needs a positive size.
        area->SetBox(Vector3(0), {std::fabs(width), std::fabs(height), 1});
    }

    Ref<engine::SceneObject> m_Arrow;
    Ref<BoxCollider> m_TopText, m_LeftText, m_RightText, m_BottomText;
    bool m_IsAnswered = false;
};
REGISTER_TYPE(PermissionsGuide)

// ask microphone: opens the guide over the current view.
static bool AskMicrophone(engine::RehearsalStep& step) {
    if (!FlowManager::Instance().TriggerAction("GO_TO_PERMISSIONS_GUIDE")) step.Fail("the flow is busy");
    return true;
}
REHEARSAL_STEP("ask microphone", AskMicrophone)

} // namespace Plumo
