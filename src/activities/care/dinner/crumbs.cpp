/*
 * Colours and emits a few randomly chosen particle bursts for each bite.
 */
#include "activities/care/dinner/crumbs.h"

#include "engine/graphics/particles.h"
#include "engine/objects/random.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(Crumbs)

void Crumbs::Describe(engine::Type<Crumbs>& type) { type.Field("m_Particles", &Crumbs::m_Particles); }

void Crumbs::Explode(const engine::Color& color) {
    // Shuffles a copy, so m_Particles stays complete. Eight bursts give 3 * 3 = 9 crumbs, and two
    // give 6.
    auto bursts = m_Particles;
    engine::Random::Shuffle(bursts);
    bursts.resize(std::min(bursts.size(), PARTICLES_COUNT));
    for (const auto& burst : bursts) {
        burst->SetStartColor(color);
        burst->Emit(INDIVIDUAL_CRUMBS_COUNT);
    }
}

} // namespace Plumo
