#pragma once
// A toy that floats in the tub: squeezed it goes flat, and a moment after it is let go it fills with air
// again.
#include "core/time/stoppable_coroutine.h"
#include "presentation/animation/aimless_interactions.h"

namespace Plumo {

class BathAimelessInteractions : public TappableAimelessInteractions {
public:
    static constexpr float INFLATION_DELAY = 1.5f;

    static void Describe(engine::Type<BathAimelessInteractions>& type);

    bool m_Mute = false; // it fills without a sound

    void OnStart() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

private:
    engine::Routine Inflate();
    void StopInflating();

    std::string m_DownEndAnimationName; // when it is let go
    std::shared_ptr<StoppableCoroutine> m_InflateCoroutine;
    SoundClip m_InflationClip;
};

} // namespace Plumo
