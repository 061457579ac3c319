// Explains the phone's question whether the game may use the microphone, while it stands on the screen: texts around
// the alert, and a hand that points at its confirm button. It closes with the answer, whatever that is.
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
        if (FlowManager::IsInstanceNull()) OnViewLoaded({}); // on its own
    }

    void OnViewLoaded(const Table& parameters) override {
        View::OnViewLoaded(parameters);
        if (Permissions::GetDeviceStatus(eMediaType::MIC) == ePermissionStatus::GRANTED)
            OnPermissionsComplete({});
        else
            RequestMicPermission();
    }

    // The answer may come while the view still opens, when the flow takes no actions.
    void OnFrame() override {
        if (m_IsAnswered && State() == eStateId::OPENED && !FlowManager::Instance().IsBusy())
            FlowManager::Instance().TriggerAction(FlowManager::FLOW_ACTION_CLOSE);
    }

private:
    void RequestMicPermission() {
        Permissions::RequestPermission(eMediaType::MIC, Name(), "OnPermissionsComplete");
    }
    void OnPermissionsComplete(std::string) { m_IsAnswered = true; }

    void LayOut() const {
        const engine::Camera* camera = engine::Camera::ForLayer(engine::Layers::GUI);
        if (!camera) return;
        const engine::Rect pixels = camera->PixelRect();
        const Vector3 low = camera->ScreenToWorld({pixels.x, pixels.y, 0});
        const Vector3 high = camera->ScreenToWorld({pixels.x + pixels.width, pixels.y + pixels.height, 0});
        const Bounds &window = Permissions::NATIVE_POPUP_BOUNDS,
                     &button = Permissions::NATIVE_OK_BUTTON_BOUNDS;
        const float width = high.x - low.x, height = window.Size().y;
        Place(m_TopText, 0, (high.y + window.Max.y) / 2, width, high.y - window.Max.y);
        Place(m_LeftText, (low.x + window.Min.x) / 2, 0, window.Min.x - low.x, height);
        Place(m_RightText, (high.x + window.Max.x) / 2, 0, high.x - window.Max.x, height);
        Place(m_BottomText, 0, (low.y + window.Min.y) / 2, width, window.Min.y - low.y);
        if (!m_Arrow) return;
        const Vector3 tail(button.Min.x - 20, button.Min.y - 40, m_Arrow->Position().z);
        const Vector3 way = button.Center() - tail;
        m_Arrow->SetPosition(tail);
        m_Arrow->SetAngles({0, 0, glm::degrees(std::atan2(way.y, way.x)) - 90});
    }

    static void Place(const Ref<BoxCollider>& area, float x, float y, float width, float height) {
        if (!area) return;
        area->Owner().SetPosition({x, y, area->Owner().Position().z});
        area->SetBox(Vector3(0), {std::fabs(width), std::fabs(height), 1});
    }

    Ref<engine::SceneObject> m_Arrow;
    Ref<BoxCollider> m_TopText, m_LeftText, m_RightText, m_BottomText;
    bool m_IsAnswered = false;
};
REGISTER_TYPE(PermissionsGuide)

// ask microphone: over whatever is on the screen.
static bool AskMicrophone(engine::RehearsalStep& step) {
    if (!FlowManager::Instance().TriggerAction("GO_TO_PERMISSIONS_GUIDE")) step.Fail("the flow is busy");
    return true;
}
REHEARSAL_STEP("ask microphone", AskMicrophone)

} // namespace Plumo
