#pragma once
// A hand that taps on the icon of the next drawer while none is open, or the boy already wears something from the open one.
// It waits until no voice line is playing.
#include "activities/care/pyjamas/drawer_controller.h"
#include "core/time/timer.h"

#include <array>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class PyjamaHint final : public Observer {
public:
    static constexpr float INACTIVE_TIME = 5, WAIT_FOR_END_VO = 1; // seconds
    static constexpr int HINT_ROTATION = 2;

    static void Describe(engine::Type<PyjamaHint>& type);
    PyjamaHint();

    void OnStart() override;
    void OnFrame() override { m_InactiveTimer.Update(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    void ShowHint();
    void StartAnimation(const engine::SceneObject& anchor);
    // Null when he wears nothing yet from the open drawer, or something from each.
    const engine::SceneObject* NextDrawer() const;

    engine::Ref<DrawerController> m_DrawerController;
    std::vector<engine::Ref<engine::SceneObject>> m_DrawerAnchor; // where to tap, in the order of the drawers
    engine::Ref<engine::ClipPlayer> m_TapAnimation;
    std::string m_AnimationName;
    Timer m_InactiveTimer{INACTIVE_TIME};
    bool m_HintReady = true; // no garment is held
    int m_HintCount = 0;
};

} // namespace Plumo
