/*
 * Holds the look of a puzzle and plays its closing animations in rounds. PlayEndAnim keeps the
 * callback and starts the first round; PlayAnim counts what it starts, and each of these reports
 * to OnAnimOver when it ends. The last report of a round starts the next one or, after
 * m_NbOfTimeToPlayAnim rounds, calls the callback. The background is shown and hidden by its alpha
 * alone.
 */
#include "activities/bedtime/puzzle/puzzle_data.h"

#include "engine/animation/clip_player.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/texture.h"
#include "engine/objects/resources.h"
#include "presentation/sprites/object_hierarchy.h"
#include "presentation/sprites/plumo_animated_sprite.h"

namespace Plumo {

REGISTER_TYPE(PuzzleBG)
REGISTER_TYPE(PuzzleData)

void PuzzleBG::OnCreate() {
    const auto* renderer = FindComponent<engine::Renderer>();
    // Kept because LightUp overwrites the alpha of the material, and FadeColor needs the first one
    // to bring it back.
    if (renderer) m_FadeColor = renderer->GetColor();
    FadeColor();
}

void PuzzleBG::FadeColor() { ChangeShaderMainColor(Owner(), m_FadeColor); }

void PuzzleBG::LightUp() {
    engine::Color color = m_FadeColor;
    color.a = 0;
    ChangeShaderMainColor(Owner(), color);
}

void PuzzleData::Describe(engine::Type<PuzzleData>& type) {
    type.Field("m_SpriteAnim", &PuzzleData::m_SpriteAnim);
    type.Field("m_PuzzleTexturePath", &PuzzleData::m_PuzzleTexturePath);
    type.Field("m_Orientation", &PuzzleData::m_Orientation);
    type.Field("m_NbOfTimeToPlayAnim", &PuzzleData::m_NbOfTimeToPlayAnim);
    type.Field("m_PuzzleBG", &PuzzleData::m_PuzzleBG);
    type.Method("OnAnimOver", &PuzzleData::OnAnimOver);
}

std::shared_ptr<engine::Texture> PuzzleData::GetTexture() {
    // Loaded at the first request. A texture given to SetTexture before that takes the place of
    // the one at the path.
    if (!m_PuzzleTexture) m_PuzzleTexture = engine::Resources::Load<engine::Texture>(m_PuzzleTexturePath);
    return m_PuzzleTexture;
}

void PuzzleData::FadeBG(bool fade) {
    if (!m_PuzzleBG) return;
    fade ? m_PuzzleBG->FadeColor() : m_PuzzleBG->LightUp();
}

void PuzzleData::PlayEndAnim(OnEndAnimationDone done) {
    m_NbTimeAnimPlayed = 0;
    m_EndAnimationDone = std::move(done);
    PlayAnim();
}

// Doesn't wait for animations that loop or can't be played.
void PuzzleData::PlayAnim() {
    using enum PlumoSpriteAnimationClip::eWrapMode;
    m_NbAnimOver = m_NbOfAnimPlaying = 0;
    for (const auto& sprite : m_SpriteAnim) {
        // Emptied first, so that a sprite skipped below can't report an end that this round
        // doesn't count.
        sprite->m_AnimationCompleteDelegate = {};
        sprite->Play(0, false);
        const auto mode = sprite->AnimationWrapMode();
        if (!sprite->IsPlaying() || mode == LOOP || mode == PING_PONG) continue;
        ++m_NbOfAnimPlaying;
        sprite->m_AnimationCompleteDelegate = {this, &PuzzleData::OnAnimSpriteOver};
    }
    if (auto* player = FindComponent<engine::ClipPlayer>()) {
        // The clip counts as one animation, so it must raise its OnAnimOver event or the round
        // never ends.
        ++m_NbOfAnimPlaying;
        player->Rewind();
        player->Play();
    }
    // With nothing to wait for, this call ends the round itself: 1 < 0 is false.
    if (m_NbOfAnimPlaying == 0) OnAnimOver();
}

void PuzzleData::OnAnimOver() {
    // With two sprites and a clip, the reports numbered 1 and 2 return here and the third ends the
    // round.
    if (++m_NbAnimOver < m_NbOfAnimPlaying) return;
    if (++m_NbTimeAnimPlayed < m_NbOfTimeToPlayAnim) return PlayAnim();
    m_NbTimeAnimPlayed = 0;
    for (const auto& sprite : m_SpriteAnim) sprite->Stop();
    if (m_EndAnimationDone) m_EndAnimationDone();
}

} // namespace Plumo
