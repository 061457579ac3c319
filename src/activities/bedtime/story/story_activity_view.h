#pragma once
// The story: a picture of it is cut into pieces, and the child puts them together in the book. Three pictures take turns.
#include "activities/bedtime/story/story_puzzle.h"
#include "flow/activity_view.h"
#include "flow/reminder.h"

#include <string>
#include <vector>

namespace Plumo {

class DragHintHand;
class SingleAnimationWrapper;

class StoryActivityView final : public ActivityView {
public:
    static constexpr const char* PIECE_SNAP_SFX = "Tobik_KT_SFX_Activity_Story_PieceRightPlace";
    static constexpr float INACTIVE_TIME = 7.5f, PULSE_TIME = 0.35f, ANIMATION_DELAY = 2.5f;

    static void Describe(engine::Type<StoryActivityView>& type);
    StoryActivityView();

    const std::vector<engine::Ref<CustomPuzzlePiece>>& LoosePieces() const { return m_PuzzlePieces; }

    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnStart() override;
    void OnFrame() override;

private:
    void SetPuzzleToController(const std::string& name);
    void OnPieceMoved(CustomPuzzlePiece& piece);
    void MiniGameEnded();
    void EndDelay() { GameEnd(); }
    void ShowHint();
    void StopHint();

    engine::Ref<engine::SceneObject> m_PuzzleArea; // parent of the picture
    std::string m_PuzzleDataPath;                  // prefix of the pictures' paths
    std::vector<engine::Ref<CustomPuzzlePiece>> m_PuzzlePieces;
    engine::Ref<engine::SceneObject> m_PuzzleContainer, m_Outline; // hidden at the end
    engine::Ref<SingleAnimationWrapper> m_PieceStarAnimation;
    engine::Ref<CustomPuzzleController> m_PuzzleController;
    engine::Ref<CustomPuzzlePiece> m_HintPiece;
    engine::Ref<DragHintHand> m_Hand; // shows where m_HintPiece belongs; may be missing
    Reminder m_InactivityTimer;
    Timer m_AnimationDelay{ANIMATION_DELAY};
};

} // namespace Plumo
