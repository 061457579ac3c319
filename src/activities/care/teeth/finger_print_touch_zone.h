#pragma once
// A steamed-up mirror: a tap leaves a finger print, which fades. A few prints fit side by side.
#include "engine/objects/component.h"
#include "presentation/touch/touch_components.h"

namespace engine {
class Template;
}

namespace Plumo {

class FingerPrintTouchZone final : public engine::Component, public ITouchable {
public:
    static constexpr size_t MAX_NUMBER_OF_FINGERPRINT = 10;
    static constexpr float FINGERPRINT_FADE_TIME = 5, FINGERPRINT_Z_DEPTH = -5;

    static void Describe(engine::Type<FingerPrintTouchZone>& type);

    bool CanAddFingerPrint(engine::Vector2 world) const;
    engine::SceneObject* AddFingerPrint(engine::Vector2 world); // null without a template
    void RemoveFingerPrint(engine::SceneObject* print);         // others are left alone
    void RemoveAllFingerPrints();

    void OnCreate() override;
    void OnDestroy() override;
    bool OnTouchBegan(const TouchEvent&) override { return true; }
    void OnTouchEnded(const TouchEvent& evt) override;

private:
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Lowest;
    std::shared_ptr<engine::Template> m_FingerPrintPrefab;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    std::vector<engine::Ref<engine::SceneObject>> m_InstantiatedFingerPrints; // the oldest first
    int m_FingerPrintCount = 0;                                               // chooses the sound
};

} // namespace Plumo
