#pragma once
// Crumbs that fall at each bite. They come from several particle bursts, so that quick bites don't wait for each other.
#include "engine/objects/component.h"

#include <vector>

namespace engine {
class ParticleBurst;
struct Color;
} // namespace engine

namespace Plumo {

class Crumbs final : public engine::Component {
public:
    static constexpr int INDIVIDUAL_CRUMBS_COUNT = 3; // per burst
    static constexpr size_t PARTICLES_COUNT = 3;      // bursts per bite

    static void Describe(engine::Type<Crumbs>& type);
    void Explode(const engine::Color& color);

private:
    std::vector<engine::Ref<engine::ParticleBurst>> m_Particles;
};

} // namespace Plumo
