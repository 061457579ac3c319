#pragma once
// The story's jigsaw: loose pieces hover above the blanket and throw a shadow while they are held; at the end, a cover shows
// the finished picture without seams.
#include "activities/bedtime/puzzle/puzzle_controller.h"

namespace Plumo {

class CustomPuzzlePiece final : public PuzzlePiece {
public:
    static constexpr float HOVER_LEVEL = -2;      // local depth of a loose piece
    static constexpr int MAX_NUMBER_OF_FLOAT = 1; // a hint has one pulse more
    static constexpr float FLOAT_SPEED = 0.5f;    // growth of its scale, per second

    static void Describe(engine::Type<CustomPuzzlePiece>& type);
    CustomPuzzlePiece() { m_HandleMultipleTouch = true; }

    void SetUpTimers(float seconds) { m_PulseTime = seconds; } // of each half of a pulse
    void StartHint();
    void StopHint();

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;
    void OnCreate() override;
    void OnFrame() override;

protected:
    void OnPieceOnTarget(engine::SceneObject& foundTarget) override;

private:
    void Hover();
    void ShowShadow(bool shown);

    engine::Ref<engine::SceneObject> m_ShadowContainer; // seen while it is held
    engine::Vector3 m_ShadowOffset{0};                  // in the world: a piece may lie turned over
    engine::Ref<engine::SceneObject> m_Rim;             // seen while it is loose
    bool m_ActivateTouch = true;                        // still loose
    float m_PulseTime = 0;
};

// Its observers are notified of MINI_GAME_OVER.
class CustomPuzzleController final : public PuzzleController {
public:
    static void Describe(engine::Type<CustomPuzzleController>& type);

protected:
    void AddShaderToPieces() override;
    void OnPuzzleCompleted() override;

private:
    engine::Ref<engine::SceneObject> m_Cover;
};

} // namespace Plumo
