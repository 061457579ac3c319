/*
 * Runs a jigsaw from the choice of a piece set to the end of its closing animation. SetDifficulty
 * shows one of the sets, observes its pieces and hands over to Restart, which puts them back,
 * gives them their target and may shuffle them. From then on the pieces drive the game: OnNotify
 * counts those that snap, and the last one hides them all and lets the picture play, whose
 * callback closes the round. m_ControllerState tells a callback of this round from one that comes
 * after a restart.
 */
#include "activities/bedtime/puzzle/puzzle_controller.h"

#include "engine/graphics/material.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "presentation/sprites/object_hierarchy.h"

namespace Plumo {

REGISTER_TYPE(PuzzleController)

void PuzzleController::Describe(engine::Type<PuzzleController>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Target", &PuzzleController::m_Target);
    type.Field("m_EasyPuzzle", &PuzzleController::m_EasyPuzzle);
    type.Field("m_MediumPuzzle", &PuzzleController::m_MediumPuzzle);
    type.Field("m_HardPuzzle", &PuzzleController::m_HardPuzzle);
    type.Field("m_BeginPuzzleOnStart", &PuzzleController::m_BeginPuzzleOnStart);
    type.Field("m_StartDifficulty", &PuzzleController::m_StartDifficulty);
}

// A value other than EASY or MEDIUM gives the hard set. The result is null if that set isn't
// assigned; SetDifficulty then hides all sets and goes on without pieces.
engine::SceneObject* PuzzleController::PieceSet(ePuzzleDifficulty difficulty) const {
    return difficulty == ePuzzleDifficulty::EASY     ? m_EasyPuzzle.Get()
           : difficulty == ePuzzleDifficulty::MEDIUM ? m_MediumPuzzle.Get()
                                                     : m_HardPuzzle.Get();
}

void PuzzleController::OnStart() {
    SubjectObserver::OnStart();
    if (!m_Target) engine::Log::Error("The target must be set on the puzzle controller!!!");
    // Without this flag m_Pieces stays empty until SetDifficulty is called from outside.
    if (!m_BeginPuzzleOnStart) return;
    SetDifficulty(m_StartDifficulty, true);
    AddShaderToPieces();
}

// Only the texture changes at once. The background and the orientation of the new picture are read
// by the next Restart.
void PuzzleController::SetPuzzleData(PuzzleData* puzzleData) {
    m_PuzzleData = puzzleData;
    AddShaderToPieces();
}

void PuzzleController::SetDifficulty(ePuzzleDifficulty difficulty, bool shufflePieces) {
    // Leaves the old pieces before taking new ones, so that a set chosen twice isn't registered
    // twice.
    for (const auto& piece : m_Pieces) piece->UnregisterObserver(this);
    m_Pieces.clear();
    engine::SceneObject* chosen = PieceSet(difficulty);
    for (const auto& set : {m_EasyPuzzle, m_MediumPuzzle, m_HardPuzzle})
        if (set) set->SetActive(set == chosen);
    if (chosen)
        for (PuzzlePiece* piece : chosen->FindAllInChildren<PuzzlePiece>()) {
            piece->Prepare();
            piece->RegisterObserver(this);
            m_Pieces.push_back(piece);
        }
    Restart(shufflePieces);
}

void PuzzleController::Restart(bool shuffle) {
    m_ControllerState = eState::PLACINGPIECE;
    m_NbPiecePlaced = 0;
    ShowPieces(true);
    // Reset comes before the shuffle, because ShufflePieces reads the positions the pieces have at
    // that moment. Without it, places on the board would be dealt out too.
    for (const auto& piece : m_Pieces) {
        piece->Reset();
        piece->SetTarget(m_Target.Get());
    }
    if (m_PuzzleData) m_PuzzleData->FadeBG(true);
    SetPuzzleOrientation();
    if (shuffle) ShufflePieces();
}

void PuzzleController::ShufflePieces() {
    std::vector<engine::Vector3> positions;
    for (const auto& piece : m_Pieces) positions.push_back(piece->Owner().Position());
    engine::Random::ShuffleCyclic(positions);
    // SetPosition also makes this the resting place, so a piece that misses the target returns to
    // its shuffled place.
    for (size_t i = 0; i < positions.size(); ++i) m_Pieces[i]->SetPosition(positions[i]);
}

void PuzzleController::SetPuzzleOrientation() {
    if (!m_PuzzleData) return;
    eOrientation orientation = m_PuzzleData->Orientation();
    // Drawn once for all pieces, as they only fit together with the same orientation.
    if (orientation == eOrientation::RANDOM)
        orientation = eOrientation(engine::Random::Int(0, int(eOrientation::COUNT)));
    for (const auto& piece : m_Pieces) piece->SetOrientation(orientation);
}

void PuzzleController::SetPiecesActive(bool active) {
    for (const auto& piece : m_Pieces) piece->SetActive(active);
}

void PuzzleController::ShowPieces(bool shown) {
    for (const auto& piece : m_Pieces) piece->Owner().SetActive(shown);
}

void PuzzleController::AddShaderToPieces() {
    if (!m_PuzzleData) return;
    for (const auto& set : {m_EasyPuzzle, m_MediumPuzzle, m_HardPuzzle})
        if (set) ChangeShaderTextureAt(*set, engine::Material::MAIN_TEXTURE, m_PuzzleData->GetTexture());
}

void PuzzleController::OnNotify(ISubject* subject, const engine::Value& args) {
    SubjectObserver::OnNotify(subject, args);
    const auto* piece = dynamic_cast<PuzzlePiece*>(subject);
    if (piece && piece->DraggingState() == PuzzlePiece::eDraggingState::Snapped) OnPieceSnapped();
}

void PuzzleController::OnPieceSnapped() {
    // With 3 pieces, the first two snaps stop here at 1 and 2, and the third goes on to the end.
    if (++m_NbPiecePlaced < int(m_Pieces.size())) return;
    m_ControllerState = eState::ENDANIMPLAYING;
    NotifyObservers(m_ControllerState);
    OnPuzzleCompleted();
}

void PuzzleController::OnPuzzleCompleted() {
    ShowPieces(false);
    // Without a picture there is nothing to wait for, but observers still get both notifications
    // in the same order.
    if (!m_PuzzleData) return OnEndAnimOver();
    m_PuzzleData->FadeBG(false);
    m_PuzzleData->PlayEndAnim({this, &PuzzleController::OnEndAnimOver});
}

void PuzzleController::OnEndAnimOver() {
    if (m_ControllerState != eState::ENDANIMPLAYING) return; // it was restarted meanwhile
    m_ControllerState = eState::PUZZLEDONE;
    NotifyObservers(m_ControllerState);
}

} // namespace Plumo
