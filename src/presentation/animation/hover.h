#pragma once
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

namespace Plumo {

// Floats up and down, starting at a random phase.
class Hover final : public engine::Component {
public:
    static void Describe(engine::Type<Hover>& type);
    void OnStart() override;
    void OnFrame() override;

private:
    float m_Height = 4, m_Seconds = 3;
    float m_Phase = 0;
    engine::Vector3 m_Origin{0};
};

} // namespace Plumo
