/*
 * Turns touches and the state of the routine into character animation. Late in the frame
 * LookingEyes takes the sprite that others have chosen and, if that is the plain open one,
 * replaces it by a look towards the finger; two stored names keep the chosen sprite apart from its
 * own. Reaction works through being enabled and disabled: it fades its clip in on the players that
 * have it, and later fades them back to their idle clip.
 */
#include "activities/shared/character_reactions.h"

#include "engine/animation/clip_player.h"
#include "engine/graphics/camera.h"
#include "engine/host/input.h"
#include "engine/objects/scenes.h"
#include "flow/activity_manager.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/touch/touch_manager.h"

#include <algorithm>

namespace Plumo {

using engine::ClipPlayer;
using engine::Vector3;

REGISTER_TYPE(LookingEyes)
REGISTER_TYPE(Reaction)

// --- Eyes

// The finger that has been down for the longest.
static const engine::Finger* FirstFinger() {
    if (TouchManager::IsInstanceNull() || !TouchManager::Instance().IsHandlingTouches()) return nullptr;
    const auto fingers = engine::Input::Fingers();
    const auto down = std::ranges::find_if(fingers, [](const engine::Finger& finger) {
        return finger.Phase != engine::eFingerPhase::ENDED && finger.Phase != engine::eFingerPhase::CANCELED;
    });
    return down == fingers.end() ? nullptr : &*down;
}

const char* LookingEyes::Direction() const {
    constexpr Vector3 CENTER(0, 64, 0); // of the eyes, relative to the head's joint
    constexpr float DEAD_ZONE = 50, VERTICAL_RATIO = 1.2f;
    const engine::Camera* camera = engine::Camera::Main();
    const engine::Finger* finger = camera ? FirstFinger() : nullptr;
    if (!finger) return OPEN;
    // Measured in the object's local coordinates, so the direction also fits a character that is
    // moved, turned or scaled.
    const Vector3 offset = Owner().ToLocal(camera->ScreenToWorld({finger->Position, 0})) - CENTER;
    if (glm::length(engine::Vector2(offset)) < DEAD_ZONE) return OPEN;
    // Sideways looks are favoured: for an offset of (50, 55), 55 isn't above 50 * 1.2 = 60, so the
    // eyes go right; (50, 70) sends them up.
    if (std::abs(offset.y) > std::abs(offset.x) * VERTICAL_RATIO) return offset.y > 0 ? "EyesUp" : "EyesDown";
    return offset.x < 0 ? "EyesLeft" : "EyesRight";
}

void LookingEyes::OnLateFrame() {
    auto* sprite = FindComponent<PlumoSprite>();
    if (!sprite) return;
    // A sprite other than the one applied last must come from a clip or a scene, so it becomes the
    // request; the look set below doesn't.
    if (sprite->CurrentSprite() != m_AppliedSprite) m_RequestedSprite = sprite->CurrentSprite();
    std::string look = m_RequestedSprite == OPEN ? Direction() : m_RequestedSprite;
    if (!sprite->AtlasData() || sprite->AtlasData()->IndexOf(look) < 0) look = m_RequestedSprite;
    m_AppliedSprite = std::move(look);
    if (sprite->CurrentSprite() != m_AppliedSprite) sprite->SwitchSprite(m_AppliedSprite);
}

// --- Reactions

void Reaction::Describe(engine::Type<Reaction>& type) {
    type.Inherits<Component>();
    type.Field("m_Clip", &Reaction::m_Clip);
    type.Field("m_FadeTime", &Reaction::m_FadeTime);
    type.Field("m_After", &Reaction::m_After);
}

// The default clip, if it plays automatically.
static const engine::Clip* IdleClip(const ClipPlayer& player) {
    return player.IsAutomatic() ? player.DefaultClip().get() : nullptr;
}

static bool IsStillPlanned(const std::string& activity) {
    return std::ranges::any_of(ActivityManager::Instance().CurrentRoutine().GetActivities(),
                               [&](const auto& record) {
                                   return !record->IsCompleted && record->ActivityName.starts_with(activity);
                               });
}

void Reaction::OnEnable() {
    // An empty m_After holds nothing back, as any_of is false for it.
    if (std::ranges::any_of(m_After, IsStillPlanned)) return;
    for (ClipPlayer* player : engine::Scenes::FindAll<ClipPlayer>()) {
        if (!player->HasClip(m_Clip)) continue;
        player->CrossFade(m_Clip, m_FadeTime);
        if (const auto* idle = IdleClip(*player)) player->Queue(idle->Name);
    }
}

void Reaction::OnDisable() {
    constexpr float FADE_BACK = 0.3f;
    for (ClipPlayer* player : engine::Scenes::FindAll<ClipPlayer>()) {
        // A player without an automatic default clip is left alone, as there is nothing to return
        // it to.
        const auto* idle = IdleClip(*player);
        if (!player->IsPlaying(m_Clip) || !idle) continue;
        player->Rewind(m_Clip); // resets what only this clip animates
        player->Sample();
        player->CrossFade(idle->Name, FADE_BACK);
    }
}

} // namespace Plumo
