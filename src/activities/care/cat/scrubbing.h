#pragma once
// The cat's touch area. Notifies its observers when a finger touches, strokes, only rests, and is lifted (eTouchScrubEvent).
#include "core/patterns/observer.h"
#include "presentation/touch/touch_components.h"

#include <memory>

namespace engine {
class Collider2D;
}

namespace Plumo {

class Scrubbing final : public Subject, public ITouchable {
public:
    static constexpr float MIN_STROKE_LENGTH = 5; // units from the last point that counted

    enum class eTouchScrubEvent { Begin, Srubbing, NotSrubbing, End };

    static void Describe(engine::Type<Scrubbing>& type);

    void OnCreate() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

private:
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Interface6;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    engine::Ref<engine::Collider2D> m_Collider;
    engine::Vector2 m_PreviousPosition{0};
    int m_StrokingFinger = -1;
};
ENUM_NAMES(Scrubbing::eTouchScrubEvent, Begin, Srubbing, NotSrubbing, End)

} // namespace Plumo
