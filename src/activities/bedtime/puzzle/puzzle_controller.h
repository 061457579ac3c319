#pragma once
// A jigsaw: gives its pieces shuffled places around the board, may mirror their shapes, and counts the pieces that are in
// place. Its observers are notified of ENDANIMPLAYING when all are, and PUZZLEDONE when the picture's own animation is over.
#include "activities/bedtime/puzzle/puzzle_piece.h"

#include <vector>

namespace Plumo {

class PuzzleController : public SubjectObserver {
public:
    enum class ePuzzleDifficulty { EASY, MEDIUM, HARD };
    enum class eState { PLACINGPIECE, ENDANIMPLAYING, PUZZLEDONE };

    static void Describe(engine::Type<PuzzleController>& type);

    PuzzleData* DataPuzzle() const { return m_PuzzleData.Get(); }
    eState State() const { return m_ControllerState; }
    void SetPuzzleData(PuzzleData* puzzleData);
    void SetDifficulty(ePuzzleDifficulty difficulty, bool shufflePieces);
    void Restart(bool shuffle);
    void SetPiecesActive(bool active); // whether they accept touches
    const std::vector<engine::Ref<PuzzlePiece>>& Pieces() const { return m_Pieces; }

    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnStart() override;

protected:
    virtual void AddShaderToPieces(); // gives them the picture
    virtual void OnPuzzleCompleted();
    engine::SceneObject* PieceSet(ePuzzleDifficulty difficulty) const; // the parent of its pieces

private:
    void ShufflePieces();
    void SetPuzzleOrientation();
    void ShowPieces(bool shown);
    void OnPieceSnapped();
    void OnEndAnimOver();

    engine::Ref<engine::SceneObject> m_Target;
    engine::Ref<engine::SceneObject> m_EasyPuzzle, m_MediumPuzzle, m_HardPuzzle;
    bool m_BeginPuzzleOnStart = true;
    ePuzzleDifficulty m_StartDifficulty = ePuzzleDifficulty::EASY;
    std::vector<engine::Ref<PuzzlePiece>> m_Pieces; // of the current set
    int m_NbPiecePlaced = 0;
    engine::Ref<PuzzleData> m_PuzzleData;
    eState m_ControllerState = eState::PLACINGPIECE;
};
ENUM_NAMES(PuzzleController::ePuzzleDifficulty, EASY, MEDIUM, HARD)
ENUM_NAMES(PuzzleController::eState, PLACINGPIECE, ENDANIMPLAYING, PUZZLEDONE)

} // namespace Plumo
