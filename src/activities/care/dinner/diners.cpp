/*
 * Plays reaction clips on the characters at the table, for all of them or for the one horizontally
 * nearest to a bite, and lets each return to waiting.
 */
#include "activities/care/dinner/diners.h"

#include "engine/animation/clip_player.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

REGISTER_TYPE(Diners)

void Diners::Describe(engine::Type<Diners>& type) { type.Field("m_Diners", &Diners::m_Diners); }

bool Diners::Play(engine::ClipPlayer& player, const char* clip) {
    if (!player.HasClip(clip)) return false;
    player.Stop(); // a second bite restarts the clip
    player.CrossFade(clip, 0.1f);
    player.Queue("Wait");
    return true;
}

void Diners::PlayAll(const char* clip) {
    for (const auto& diner : m_Diners) Play(*diner, clip);
}

void Diners::Eat(engine::Vector3 bite) {
    const auto distance = [bite](const auto& diner) {
        // Infinity ranks a character without the clip last. If nobody has it, the first one is
        // picked and Play does nothing.
        return diner->HasClip("Eat") ? std::abs(diner->Owner().Position().x - bite.x) : INFINITY;
    };
    const auto nearest = std::ranges::min_element(m_Diners, {}, distance);
    if (nearest != m_Diners.end()) Play(**nearest, "Eat");
}

} // namespace Plumo
