#pragma once
// The story's jigsaw: loose pieces hover above the blanket and throw a shadow while they are held; the finished picture lies
// over them as a cover, without seams.
#include "activities/bedtime/puzzle/puzzle_controller.h"
#include "core/time/timer.h"

namespace Plumo {

class CustomPuzzlePiece final : public PuzzlePiece {
public:
    static constexpr float HOVER_LEVEL = -2;      // local depth of a loose piece
    static constexpr int MAX_NUMBER_OF_FLOAT = 1; // a hint has one pulse more

    static void Describe(engine::Type<CustomPuzzlePiece>& type);
    CustomPuzzlePiece();

    void SetUpTimers(float seconds); // of each half of a pulse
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
    void PulseIn() { Grow(FLOAT_SPEED); }
    void PulseOut() { Grow(-FLOAT_SPEED); }
    void PulseInEnd() { m_PulseOut.Start(); }
    void PulseOutEnd();
    void Grow(float perSecond);

    static constexpr float FLOAT_SPEED = 0.5f;
    engine::Ref<engine::SceneObject> m_ShadowContainer; // seen while it is held
    engine::Vector3 m_ShadowOffset{0};                  // in the world: a piece may lie turned over
    engine::Ref<engine::SceneObject> m_Rim;             // seen while it is loose
    bool m_ActivateTouch = true;                        // still loose
    Timer m_PulseIn, m_PulseOut;
    int m_FloatCount = 0;
};

// Its observers are told MINI_GAME_OVER.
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
