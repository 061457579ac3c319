#pragma once
// Makes the audio source on the same object sound wider while it is enabled, by delaying the right channel by
// one block.
#include "engine/objects/component.h"

#include <memory>

namespace Plumo {

class SimulatedStereoAudio final : public engine::Component {
public:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    class Delay;
    std::shared_ptr<Delay> m_Delay; // shared with the mixing thread
};

} // namespace Plumo
