#pragma once
#include "engine/objects/component.h"

#include <string>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

// Plays a static clip, and another one now and then.
class IdleCharacter : public engine::Component {
public:
    static void Describe(engine::Type<IdleCharacter>& type);
    // Takes effect the next time.
    void SetDynamicAnimation(std::string clip) { m_DynamicCharacterAnimationName = std::move(clip); }
    void Stop(); // for good
    void OnCreate() override;
    void OnFrame() override;

private:
    void PlayIdle();

    std::string m_DynamicCharacterAnimationName, m_StaticCharacterAnimationName;
    float m_MinimumStaticTime = 0, m_MaximumStaticTime = 0;
    engine::Ref<engine::ClipPlayer> m_Animation;
    float m_Timer = 0;
    bool m_IsStopped = false;
};

} // namespace Plumo
