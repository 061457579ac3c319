/*
 * Adds the look and feel of the story's jigsaw to the shared puzzle classes. A loose piece is
 * raised and throws a shadow when touched, and can pulse as a hint; once it is on its target,
 * m_ActivateTouch goes false and these touch effects stop for good. The controller puts the
 * picture's texture on the pieces and the cover, and when the puzzle is complete it shows the
 * cover and notifies its observers.
 */
#include "activities/bedtime/story/story_puzzle.h"

#include "engine/animation/tween.h"
#include "engine/graphics/renderer.h"
#include "flow/game_definitions.h"

namespace Plumo {

using engine::Vector3;

REGISTER_TYPE(CustomPuzzlePiece)
REGISTER_TYPE(CustomPuzzleController)

void CustomPuzzlePiece::Describe(engine::Type<CustomPuzzlePiece>& type) {
    type.Inherits<PuzzlePiece>();
    type.Field("m_ShadowContainer", &CustomPuzzlePiece::m_ShadowContainer);
    type.Field("m_Rim", &CustomPuzzlePiece::m_Rim);
}

void CustomPuzzlePiece::OnCreate() {
    // The offset is taken once, from the layout the piece was created with, and before the shadow
    // is hidden.
    if (m_ShadowContainer)
        m_ShadowOffset = m_ShadowContainer->Position() - m_ShadowContainer->Parent()->Position();
    ShowShadow(false);
}

void CustomPuzzlePiece::ShowShadow(bool shown) {
    if (!m_ShadowContainer) return;
    m_ShadowContainer->SetActive(shown);
    // The position is set again on each showing because a child turns with its parent; the stored
    // offset keeps the shadow on the same side.
    if (shown) m_ShadowContainer->SetPosition(m_ShadowContainer->Parent()->Position() + m_ShadowOffset);
}

void CustomPuzzlePiece::Hover() {
    Vector3 position = Owner().LocalPosition();
    position.z = HOVER_LEVEL;
    Owner().SetLocalPosition(position);
}

void CustomPuzzlePiece::OnFrame() {
    if (!m_ActivateTouch || DraggingState() != eDraggingState::DragFailed) return;
    ShowShadow(false);                                 // a refused touch may have shown it
    // While a tween runs on the piece, its depth is left to that tween; afterwards the piece is
    // raised again.
    if (!engine::Tweens::IsRunning(&Owner())) Hover(); // above the others until it is back
}

bool CustomPuzzlePiece::OnTouchBegan(const TouchEvent& evt) {
    if (m_ActivateTouch) {
        ShowShadow(true);
        Hover();
    }
    return PuzzlePiece::OnTouchBegan(evt);
}

void CustomPuzzlePiece::OnTouchEnded(const TouchEvent& evt) {
    if (m_ActivateTouch) ShowShadow(false);
    PuzzlePiece::OnTouchEnded(evt);
}

void CustomPuzzlePiece::OnPieceOnTarget(engine::SceneObject& foundTarget) {
    PuzzlePiece::OnPieceOnTarget(foundTarget);
    // From here on OnFrame and the touch handlers leave shadow and depth alone, so the piece keeps
    // the place it was given.
    m_ActivateTouch = false;
    if (m_Rim) m_Rim->SetActive(false);
}

// --- A hint

void CustomPuzzlePiece::StartHint() {
    if (!Render()) return;
    // With a pulse time of 0.35 the scale grows to 1.175. The four legs, 2 * (1 + 1), make two
    // pulses of 0.7 seconds each, and an even number brings the scale back to where it began.
    const float large = 1 + FLOAT_SPEED * m_PulseTime;
    engine::Tweens::Scale(*Render(), {large, large, 1}, m_PulseTime)
        .Ease(engine::eEase::LINEAR)
        .PingPong(2 * (MAX_NUMBER_OF_FLOAT + 1));
}

void CustomPuzzlePiece::StopHint() {
    if (!Render()) return;
    engine::Tweens::Kill(Render());
    // Killing the tween can leave the scale anywhere between the two sizes, so it is put back to
    // 1, the size at rest.
    Render()->SetLocalScale(Vector3(1));
}

// --- The controller

void CustomPuzzleController::Describe(engine::Type<CustomPuzzleController>& type) {
    type.Inherits<PuzzleController>();
    type.Field("m_Cover", &CustomPuzzleController::m_Cover);
}

// The pieces and the cover have materials of their own, shared among them.
void CustomPuzzleController::AddShaderToPieces() {
    if (!DataPuzzle()) return;
    const auto texture = DataPuzzle()->GetTexture();
    const auto show = [&](const engine::SceneObject* seen) {
        const auto* renderer = seen ? seen->FindComponent<engine::Renderer>() : nullptr;
        // Setting the texture on a shared material changes everything that uses it, so pieces with
        // a common material get the picture together.
        if (renderer && renderer->SharedMaterial())
            renderer->SharedMaterial()->SetTexture(engine::Material::MAIN_TEXTURE, texture);
    };
    if (const auto* set = PieceSet(ePuzzleDifficulty::EASY))
        for (const engine::SceneObject* piece : set->Children())
            if (!piece->Children().empty()) show(piece->Children()[0]);
    show(m_Cover.Get());
}

void CustomPuzzleController::OnPuzzleCompleted() {
    // The cover is shown first because observers act at once: the story's view hides its outline
    // and puzzle container on this notification.
    if (m_Cover) m_Cover->SetActive(true);
    NotifyObservers(GameConstants::MINI_GAME_OVER);
}

} // namespace Plumo
