#pragma once
// One piece of a jigsaw. It lies tilted, straightens while it is dragged, and after its release either snaps to its place or
// moves back.
//
// m_PieceRender draws the piece. Its origin is the middle of the whole picture, so all pieces snap to the same point. Its
// mesh maps the picture with the second texture coordinates; a mirrored piece keeps the picture upright.
//
// Observers are notified without an argument at every touch event and read DraggingState(). Once the piece has snapped into
// place, the argument is its object.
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
    void SetOrientation(eOrientation orientation); // mirrors the piece, not the picture on it
    bool Active() const { return m_IsActive; }
    void SetActive(bool active) { m_IsActive = active; }
    bool IsInFinalPosition() const { return m_IsInFinalPosition; }
    void SetTarget(engine::SceneObject* target);
    void SetPosition(engine::Vector3 position); // where it rests from now on
    engine::SceneObject* Render() const { return m_PieceRender.Get(); }

    // Initialises the piece. The controller may need that before OnStart.
    void Prepare();
    void Reset();

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;
    void OnStart() override { Prepare(); }

protected:
    bool m_HandleMultipleTouch = false; // accepts a touch while other fingers are down

    virtual void OnPieceTouchBegan();
    virtual void OnPieceOnTarget(engine::SceneObject& foundTarget);
    virtual void OnPieceReleaseOffTarget();

private:
    bool IsOnTarget() const;
    void Flip(eOrientation orientation, float normal);
    void SavePosition();
    void Stop(); // ends its running routines and tweens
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
    engine::Vector3 m_FinalRotation{0}, m_InitialRotation{0}; // straight, and tilted at rest
    bool m_IsInFinalPosition = false, m_IsPieceEnabled = false, m_IsActive = true;
};
ENUM_NAMES(PuzzlePiece::eDraggingState, DragStarted, Dragging, DragSucceed, DragFailed, Snapped)

} // namespace Plumo
