#pragma once
// What falls off when somebody takes a bite. Several small bursts, so that crumbs of a fast eater don't wait for each other.
#include "engine/objects/component.h"

#include <vector>

namespace engine {
class ParticleBurst;
struct Color;
} // namespace engine

namespace Plumo {

class Crumbs final : public engine::Component {
public:
    static constexpr int INDIVIDUAL_CRUMBS_COUNT = 3; // of a burst
    static constexpr size_t PARTICLES_COUNT = 3;      // bursts at a time

    static void Describe(engine::Type<Crumbs>& type);
    void Explode(const engine::Color& color);

private:
    std::vector<engine::Ref<engine::ParticleBurst>> m_Particles;
};

} // namespace Plumo
