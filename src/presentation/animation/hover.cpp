/*
 * Moves its object up and down along local y on a sine wave around its starting position, and
 * holds still during a pause.
 */
#include "presentation/animation/hover.h"

#include "core/time/pause_manager.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"

#include <cmath>
#include <numbers>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(Hover)

void Hover::Describe(Type<Hover>& type) {
    type.Field("m_Height", &Hover::m_Height);
    type.Field("m_Seconds", &Hover::m_Seconds);
}
void Hover::OnStart() {
    m_Origin = Owner().LocalPosition();
    m_Phase = Random::Float(0, 1);
}
void Hover::OnFrame() {
    if (PauseManager::Instance().IsPaused()) return;
    m_Phase += Clock::Delta() / m_Seconds;
    // Computed from the origin each time, so errors don't add up. A phase of 0.25 gives the full
    // m_Height.
    Owner().SetLocalPosition(m_Origin +
                             Vector3(0, m_Height * std::sin(m_Phase * 2 * std::numbers::pi_v<float>), 0));
}

} // namespace Plumo
