#pragma once
// A kiss to tap: it appears, pulses, and disappears after a tap. Its observers are notified when it is gone.
#include "core/patterns/observer.h"
#include "presentation/touch/touch_components.h"

#include <memory>
#include <string>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class Kiss final : public Subject, public ITouchable {
public:
    static constexpr float HINT_DELAY = 15; // from one pulse to the next

    static void Describe(engine::Type<Kiss>& type);
    bool IsTapped() const { return m_Tapped; }

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnCreate() override;
    void OnFrame() override;

private:
    bool IsPlaying(const std::string& clip) const;
    void PlayHint();

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Medium;
    engine::Ref<engine::ClipPlayer> m_Animation;
    std::string m_AppearAnimationName, m_TappedAnimationName;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    bool m_Tapped = false, m_IsAppearing = false;
};

} // namespace Plumo
