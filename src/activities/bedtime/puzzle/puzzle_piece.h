#pragma once
// One piece of a jigsaw. It rests tilted where it lies, straightens while it is held, and when it is let go either snaps to
// its place or glides back.
//
// m_PieceRender is what is seen of it: its origin is the middle of the whole picture, so every piece snaps to one point. Its
// mesh places the picture by the second texture coordinates; a piece that is turned over keeps the picture upright.
//
// Observers are told nothing at every event of the finger and read DraggingState(), and the piece's object when it is home.
#include "activities/bedtime/puzzle/puzzle_data.h"
#include "core/patterns/observer.h"
#include "media/sound_clip.h"
#include "presentation/touch/touch_components.h"

#include <memory>

namespace Plumo {

class PuzzlePiece : public Subject, public ITouchable {
public:
    enum class eDraggingState { DragStarted, Dragging, DragSucceed, DragFailed, Snapped };

    static void Describe(engine::Type<PuzzlePiece>& type);

    eDraggingState DraggingState() const { return m_DraggingState; }
    eOrientation Orientation() const { return m_CrtOrientation; }
    void SetOrientation(eOrientation orientation); // one that leaves the picture upright
    bool Active() const { return m_IsActive; }
    void SetActive(bool active) { m_IsActive = active; }
    bool IsInFinalPosition() const { return m_IsInFinalPosition; }
    void SetTarget(engine::SceneObject* target);
    void SetPosition(engine::Vector3 position); // where it rests from now on
    engine::SceneObject* Render() const { return m_PieceRender.Get(); }

    // Its first step, whoever needs it first: the controller or the frame.
    void Prepare();
    void Reset();

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;
    void OnStart() override { Prepare(); }

protected:
    bool m_HandleMultipleTouch = false; // takes a finger while others are down

    virtual void OnPieceTouchBegan();
    virtual void OnPieceOnTarget(engine::SceneObject& foundTarget);
    virtual void OnPieceReleaseOffTarget();

private:
    bool IsOnTarget() const;
    void Flip(eOrientation orientation, float normal);
    void RememberPlace();
    void Stop(); // whatever it does by itself
    engine::Routine Lift();
    engine::Routine Snap(engine::Vector3 home);
    void MoveBack();

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Lowest;
    bool m_SwallowsTouches = true;
    engine::Ref<engine::SceneObject> m_PieceRender;
    SoundClip m_SFX_OnGrab, m_SFX_OnTarget, m_SFX_NotOnTarget;
    float m_SnapTime = 0.5f, m_RepositionTime = 1, m_ScaleTime = 0.5f; // seconds
    float m_RotatitionAngle = 30;                                      // the largest tilt, in degrees

    std::unique_ptr<DraggableComponent> draggableCtrl;
    eDraggingState m_DraggingState = eDraggingState::DragFailed;
    engine::Ref<engine::SceneObject> m_TargetArea;
    eOrientation m_CrtOrientation = eOrientation::DEFAULT;
    engine::Vector3 m_InitialScale{1}, m_InitialPosition{0};
    engine::Vector3 m_FinalRotation{0}, m_InitialRotation{0}; // straight, and as it rests
    bool m_IsInFinalPosition = false, m_IsPieceEnabled = false, m_IsActive = true;
};
ENUM_NAMES(PuzzlePiece::eDraggingState, DragStarted, Dragging, DragSucceed, DragFailed, Snapped)

} // namespace Plumo
