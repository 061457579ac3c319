/*
 * Runs the jigsaw of the story: it loads a random picture, hands it to the puzzle controller and
 * reacts to what the pieces and the controller report. Each piece notifies the view of its drags,
 * which leads to sounds, spoken feedback and a restart of the inactivity reminder. When that
 * reminder fires, a random loose piece pulses and the hand shows its way. MINI_GAME_OVER completes
 * the activity and starts a delay, after which the game ends.
 */
#include "activities/bedtime/story/story_activity_view.h"

#include "activities/shared/drag_hint_hand.h"
#include "activities/shared/shared_sounds.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "flow/character_item.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"

namespace Plumo {

using engine::Value;

REGISTER_TYPE(StoryActivityView)

void StoryActivityView::Describe(engine::Type<StoryActivityView>& type) {
    type.Inherits<ActivityView>();
    type.Field("m_PuzzleArea", &StoryActivityView::m_PuzzleArea);
    type.Field("m_PuzzleDataPath", &StoryActivityView::m_PuzzleDataPath);
    type.Field("m_PuzzlePieces", &StoryActivityView::m_PuzzlePieces);
    type.Field("m_PuzzleContainer", &StoryActivityView::m_PuzzleContainer);
    type.Field("m_Outline", &StoryActivityView::m_Outline);
    type.Field("m_PieceStarAnimation", &StoryActivityView::m_PieceStarAnimation);
    type.Field("m_PuzzleController", &StoryActivityView::m_PuzzleController);
    type.Field("m_Hand", &StoryActivityView::m_Hand);
}

StoryActivityView::StoryActivityView()
    : m_InactivityTimer(
          {.Seconds = INACTIVE_TIME, .Lines = Reminder::Line(VOConstants::STORY_HINT), .Every = 2}) {
    // The reminder speaks its line and also triggers the visible hint, so both share one timer.
    m_InactivityTimer.m_OnRemind.Add(this, &StoryActivityView::ShowHint);
    m_AnimationDelay.m_OnDone.Add(this, &StoryActivityView::EndDelay);
}

void StoryActivityView::OnStart() {
    ActivityView::OnStart();
    // The view observes the controller and the pieces before the picture is set, so reports made
    // from then on reach it.
    if (m_PuzzleController) m_PuzzleController->RegisterObserver(this);
    for (const auto& piece : m_PuzzlePieces) {
        piece->RegisterObserver(this);
        piece->SetUpTimers(PULSE_TIME);
    }
    if (!m_PuzzlePieces.empty()) m_InactivityTimer.Start();
    using enum GameEnums::eCharacterItem;
    SetPuzzleToController(CharacterItem::GetRandomItem({{"Story-TobikUnlock1", "TobikUnlock1", TOBIK},
                                                        {"Story-TobikUnlock2", "TobikUnlock2", TOBIK},
                                                        {"Story-MirraUnlock1", "MirraUnlock1", MIRRA}})
                              .m_Data);
}

void StoryActivityView::SetPuzzleToController(const std::string& name) {
    // The item's data is the last part of the path, appended to m_PuzzleDataPath as it is; a
    // separator has to be part of that prefix.
    const auto original = engine::Resources::Load<engine::Template>(m_PuzzleDataPath + name);
    if (!original || !m_PuzzleController)
        return engine::Log::Error("There is no picture for the story: " + m_PuzzleDataPath + name);
    // Without a puzzle area the picture becomes a child of the view's own object.
    engine::SceneObject& picture =
        engine::Instantiate(*original, m_PuzzleArea ? m_PuzzleArea.Get() : &Owner());
    picture.SetLocalPosition(engine::Vector3(0));
    m_PuzzleController->SetPuzzleData(picture.FindComponent<PuzzleData>());
}

void StoryActivityView::OnFrame() {
    m_InactivityTimer.Update();
    m_AnimationDelay.Update();
}

void StoryActivityView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    if (args.Is(GameConstants::MINI_GAME_OVER)) MiniGameEnded();
    // What happened is read from the piece's dragging state, not from the arguments.
    if (auto* piece = dynamic_cast<CustomPuzzlePiece*>(subject)) OnPieceMoved(*piece);
}

void StoryActivityView::OnPieceMoved(CustomPuzzlePiece& piece) {
    constexpr float FEEDBACK_PROBABILITY = 0.3f;
    AudioManager& audio = AudioManager::Instance();
    const auto sayAtRandom = [](std::span<const sVOLine> lines) {
        // About three in ten drops get a spoken comment.
        if (engine::Random::Float(0, 1) < FEEDBACK_PROBABILITY)
            VOController::Instance().PlayShuffledVO(lines);
    };
    switch (piece.DraggingState()) {
    case PuzzlePiece::eDraggingState::DragStarted:
        audio.PlaySFX(SharedSounds::SNAP_SOLID_ITEM);
        // The reminder rests while a piece is held and starts anew on either kind of drop, so its
        // 7.5 seconds run from the last release.
        m_InactivityTimer.Stop();
        StopHint();
        break;
    case PuzzlePiece::eDraggingState::DragFailed:
        audio.PlaySFX(SharedSounds::RELEASE_SOFT_ITEM);
        m_InactivityTimer.Start();
        sayAtRandom(VOConstants::STORY_WRONG_FEEDBACK);
        break;
    case PuzzlePiece::eDraggingState::DragSucceed:
        audio.PlaySFX(PIECE_SNAP_SFX);
        // m_PuzzlePieces holds just the loose pieces. A placed one must leave it before the check
        // below, and so that ShowHint can't pick it again.
        std::erase(m_PuzzlePieces, &piece);
        m_InactivityTimer.Start();
        // No praise for the last piece: the end follows at once
        if (!m_PuzzlePieces.empty()) sayAtRandom(VOConstants::CORRECT_ACTIONS);
        break;
    case PuzzlePiece::eDraggingState::Dragging:
    case PuzzlePiece::eDraggingState::Snapped: break;
    }
}

void StoryActivityView::ShowHint() {
    // Ends the hint of the piece chosen last time, as m_HintPiece is about to be replaced and that
    // piece would no longer be reachable.
    StopHint();
    if (m_PuzzlePieces.empty()) return;
    m_HintPiece = engine::Random::Pick(m_PuzzlePieces);
    m_HintPiece->StartHint();
    if (!m_Hand || !m_PuzzleArea || !m_HintPiece->Render()) return;
    const engine::Vector3 piece = m_HintPiece->Owner().Position();
    // The piece's own position may differ from the middle of its visible part, so the hand's goal
    // is shifted by that difference. With the piece at x 300, its visible part at 250 and the area
    // at 100, the hand goes from 300 to 150; a piece dragged that way has its visible part at 100.
    m_Hand->Show(piece, m_PuzzleArea->Position() + piece - m_HintPiece->Render()->Position());
}

void StoryActivityView::StopHint() {
    // m_HintPiece stays set after a hint, so this may run again for the same piece; it then just
    // resets the scale once more.
    if (m_HintPiece) m_HintPiece->StopHint();
    if (m_Hand) m_Hand->Hide();
}

void StoryActivityView::MiniGameEnded() {
    Complete();
    if (m_PieceStarAnimation) m_PieceStarAnimation->Play();
    if (m_Outline) m_Outline->SetActive(false);
    if (m_PuzzleContainer) m_PuzzleContainer->SetActive(false);
    // Placing a piece starts the reminder, so it is stopped here to keep the hint from being
    // spoken over the end.
    m_InactivityTimer.Stop();
    // GameEnd follows 2.5 seconds later through EndDelay, which leaves time for the star
    // animation.
    m_AnimationDelay.Start();
    PlayEndVO();
}

} // namespace Plumo
