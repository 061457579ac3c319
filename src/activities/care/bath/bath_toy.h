#pragma once
// A toy that floats in the tub: it deflates while it is squeezed, and inflates again a moment after its release.
#include "core/time/stoppable_coroutine.h"
#include "presentation/animation/aimless_interactions.h"

namespace Plumo {

class BathAimelessInteractions : public TappableAimelessInteractions {
public:
    static constexpr float INFLATION_DELAY = 1.5f;

    static void Describe(engine::Type<BathAimelessInteractions>& type);

    bool m_Mute = false; // it inflates without a sound

    void OnStart() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

private:
    engine::Routine Inflate();
    void StopInflating();

    std::string m_DownEndAnimationName; // on release
    std::shared_ptr<StoppableCoroutine> m_InflateCoroutine;
    SoundClip m_InflationClip;
};

} // namespace Plumo
