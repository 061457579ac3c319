#pragma once
// Makes the audio source beside it sound wider while it is enabled: the right side comes one block later than
// the left.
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
