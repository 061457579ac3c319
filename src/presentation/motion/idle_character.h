#pragma once
#include "engine/objects/component.h"

#include <string>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

// Rests, and now and then does something.
class IdleCharacter : public engine::Component {
public:
    static void Describe(engine::Type<IdleCharacter>& type);
    // From the next time on.
    void SetDynamicAnimation(std::string clip) { m_DynamicCharacterAnimationName = std::move(clip); }
    void Stop(); // for good
    void OnCreate() override;
    void OnFrame() override;

private:
    void Rest();

    std::string m_DynamicCharacterAnimationName, m_StaticCharacterAnimationName;
    float m_MinimumStaticTime = 0, m_MaximumStaticTime = 0;
    engine::Ref<engine::ClipPlayer> m_Animation;
    float m_Timer = 0;
    bool m_IsStopped = false;
};

} // namespace Plumo
