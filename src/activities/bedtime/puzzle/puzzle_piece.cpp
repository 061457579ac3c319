/*
 * Moves one piece between its resting place and the board. A touch starts Lift, which brings the
 * piece to full size and straightens it; at the release IsOnTarget decides between Snap and
 * MoveBack. All three write the transform of the same object, so Stop has to end the running one
 * before another begins. Prepare must come first, since it records the resting scale, place and
 * angles the others return to; SetPosition and SetOrientation replace some of these later.
 */
#include "activities/bedtime/puzzle/puzzle_piece.h"

#include "engine/animation/tween.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "media/audio_manager.h"

#include <cmath>

namespace Plumo {

using engine::Vector3;

REGISTER_TYPE(PuzzlePiece)

static constexpr Vector3 LIFTED_SCALE(1);

// Compares the squared length, so the points may lie up to 0.00001 apart.
static bool IsClose(Vector3 a, Vector3 b) { return glm::dot(a - b, a - b) < 1e-10f; }

static void PlaySound(const SoundClip& clip) {
    if (clip) AudioManager::Instance().PlaySFX(clip);
}

void PuzzlePiece::Describe(engine::Type<PuzzlePiece>& type) {
    type.Field("m_TouchPriority", &PuzzlePiece::m_TouchPriority);
    type.Field("m_SwallowsTouches", &PuzzlePiece::m_SwallowsTouches);
    type.Field("m_HandleMultipleTouch", &PuzzlePiece::m_HandleMultipleTouch);
    type.Field("m_PieceRender", &PuzzlePiece::m_PieceRender);
    type.Field("m_SFX_OnGrab", &PuzzlePiece::m_SFX_OnGrab);
    type.Field("m_SFX_OnTarget", &PuzzlePiece::m_SFX_OnTarget);
    type.Field("m_SFX_NotOnTarget", &PuzzlePiece::m_SFX_NotOnTarget);
    type.Field("m_SnapTime", &PuzzlePiece::m_SnapTime);
    type.Field("m_RepositionTime", &PuzzlePiece::m_RepositionTime);
    type.Field("m_ScaleTime", &PuzzlePiece::m_ScaleTime);
    type.Field("m_RotatitionAngle", &PuzzlePiece::m_RotatitionAngle);
}

void PuzzlePiece::Prepare() {
    // The touch component doubles as the mark that this has run. A second run would take the
    // tilted angles for the straight ones.
    if (draggableCtrl) return;
    // Keeps the bounds of the draw in order: -30 becomes 30, and the tilt lies between -30 and 30.
    m_RotatitionAngle = std::abs(m_RotatitionAngle);
    RegisterTouches(draggableCtrl, *this, m_TouchPriority, {m_SwallowsTouches, m_HandleMultipleTouch});
    SavePosition();
    m_InitialScale = Owner().LocalScale();
    m_FinalRotation = Owner().LocalAngles();
    m_InitialRotation = {0, 0, engine::Random::Float(-m_RotatitionAngle, m_RotatitionAngle)};
    Owner().SetLocalAngles(m_InitialRotation);
}

void PuzzlePiece::SavePosition() { m_InitialPosition = Owner().Position(); }

void PuzzlePiece::SetPosition(Vector3 position) {
    Owner().SetPosition(position);
    SavePosition();
}

// A target without a collider is reported but still stored. IsOnTarget is then false, and every
// release sends the piece back.
void PuzzlePiece::SetTarget(engine::SceneObject* target) {
    if (!target || !target->FindComponent<engine::Collider>())
        engine::Log::Error("the Target must have a collider");
    m_TargetArea = target;
}

// Lift and Snap are routines while MoveBack uses tweens, so both kinds have to be ended.
void PuzzlePiece::Stop() {
    StopAllRoutines();
    engine::Tweens::Kill(&Owner());
}

void PuzzlePiece::Reset() {
    Prepare();
    // Drops a touch that still holds the piece, so that a finger left down doesn't go on dragging
    // it after the restart.
    draggableCtrl->getTouchHandler().m_ClaimedTouches.clear();
    Stop();
    m_IsInFinalPosition = false;
    Owner().SetLocalScale(m_InitialScale);
    Owner().SetPosition(m_InitialPosition);
    Owner().SetLocalAngles(m_InitialRotation);
}

// --- Mirrored pieces

void PuzzlePiece::Flip(eOrientation orientation, float normal) {
    auto* renderer = m_PieceRender ? m_PieceRender->FindComponent<engine::MeshRenderer>() : nullptr;
    if (!renderer || !renderer->SharedMesh() || orientation == eOrientation::DEFAULT) return;
    engine::Mesh& mesh = *renderer->OwnMesh();
    std::vector<engine::Vector2> uvs = mesh.SecondTextureCoordinates();
    for (engine::Vector2& uv : uvs) {
        // FLIP_BOTH passes both tests. A coordinate of 0.2 becomes 0.8, and a second flip makes it
        // 0.2 again, which is how SetOrientation undoes the present orientation.
        if (orientation != eOrientation::FLIP_VERTICAL) uv.x = 1 - uv.x;
        if (orientation != eOrientation::FLIP_HORIZONTAL) uv.y = 1 - uv.y;
    }
    mesh.SetSecondTextureCoordinates(uvs);
    mesh.SetNormals(std::vector<Vector3>(mesh.Vertices().size(), Vector3(0, 0, normal)));
}

void PuzzlePiece::SetOrientation(eOrientation orientation) {
    constexpr float TOWARDS_CAMERA = -1;
    Flip(m_CrtOrientation, TOWARDS_CAMERA); // undoes the present one
    const bool isMirrored =
        orientation == eOrientation::FLIP_HORIZONTAL || orientation == eOrientation::FLIP_BOTH;
    const bool isUpsideDown =
        orientation == eOrientation::FLIP_VERTICAL || orientation == eOrientation::FLIP_BOTH;
    // A half turn about one axis shows the back of the mesh, so its normals must point the other
    // way to face the camera after the turn. Two half turns show the front again, and the normals
    // stay as they were.
    Flip(orientation, isMirrored && isUpsideDown ? TOWARDS_CAMERA : -TOWARDS_CAMERA);
    m_CrtOrientation = orientation;
    m_FinalRotation = {isUpsideDown ? 180 : 0, isMirrored ? 180 : 0, 0};
    // The tilt is added to the mirrored angles and only turns about z, so the piece lies flat at
    // rest.
    m_InitialRotation =
        m_FinalRotation + Vector3(0, 0, engine::Random::Float(-m_RotatitionAngle, m_RotatitionAngle));
    Owner().SetLocalAngles(m_InitialRotation);
}

// --- Dragging

bool PuzzlePiece::OnTouchBegan(const TouchEvent&) {
    // A piece that is still on its way back hasn't its resting scale yet and refuses the touch
    // until it has arrived.
    if (!m_IsActive || !IsClose(Owner().LocalScale(), m_InitialScale)) return false;
    m_DraggingState = eDraggingState::DragStarted;
    // True only at the first accepted touch, which records where the piece lies now. Later touches
    // go to the other branch, where a placed piece refuses.
    if (!std::exchange(m_IsPieceEnabled, true)) {
        SavePosition();
    } else if (m_IsInFinalPosition) {
        m_DraggingState = eDraggingState::DragFailed;
        return false;
    }
    OnPieceTouchBegan();
    NotifyObservers();
    return true;
}

void PuzzlePiece::OnTouchMoved(const TouchEvent&) {
    m_DraggingState = eDraggingState::Dragging;
    NotifyObservers();
}

// Only a fully lifted piece can be placed, so that a mere tap never places one.
bool PuzzlePiece::IsOnTarget() const {
    const auto* area = m_TargetArea ? m_TargetArea->FindComponent<engine::Collider>() : nullptr;
    const engine::SceneObject& seen = m_PieceRender ? *m_PieceRender : Owner();
    // Tests the origin of the drawn piece and not the finger, as that is the point Snap brings to
    // the target.
    return area && IsClose(Owner().LocalScale(), LIFTED_SCALE) &&
           area->WorldBounds().Contains(seen.Position());
}

void PuzzlePiece::OnTouchEnded(const TouchEvent&) {
    // Ends the lift before either outcome. MoveBack doesn't call Stop itself, and a running Lift
    // would fight its tweens for scale and angles.
    Stop();
    if (IsOnTarget()) {
        m_DraggingState = eDraggingState::DragSucceed;
        OnPieceOnTarget(*m_TargetArea);
    } else {
        m_DraggingState = eDraggingState::DragFailed;
        OnPieceReleaseOffTarget();
    }
    NotifyObservers();
}

void PuzzlePiece::OnPieceTouchBegan() {
    PlaySound(m_SFX_OnGrab);
    Stop();
    StartRoutine(Lift());
}

void PuzzlePiece::OnPieceOnTarget(engine::SceneObject& foundTarget) {
    PlaySound(m_SFX_OnTarget);
    // Angles and scale are made final before the offset below is measured, because both can shift
    // m_PieceRender against its owner.
    Owner().SetLocalAngles(m_FinalRotation);
    Owner().SetLocalScale(LIFTED_SCALE);
    // Set before the snap has ended, so the piece can't be grabbed while it glides home.
    m_IsInFinalPosition = true;
    Stop();
    Vector3 home = foundTarget.Position();
    // If the owner is at x = 2 and the drawn object at x = 0, the offset is -2. For a target at x
    // = 5 the owner goes to 7, which puts the drawn object at 5.
    if (m_PieceRender) home -= m_PieceRender->Position() - Owner().Position();
    StartRoutine(Snap(home));
}

void PuzzlePiece::OnPieceReleaseOffTarget() {
    PlaySound(m_SFX_NotOnTarget);
    MoveBack();
}

// --- Moving by itself

static Vector3 MoveTowards(Vector3 from, Vector3 to, float distance) {
    const float length = glm::distance(from, to);
    return length <= distance ? to : from + (to - from) * (distance / length);
}

// The scale changes by the ratio as a distance, so the piece has its full size before it lies straight.
engine::Routine PuzzlePiece::Lift() {
    // One unit closer to the camera, so the piece is drawn over those at rest. Snap and MoveBack
    // set a whole position and so take this back.
    Owner().SetLocalPosition(Owner().LocalPosition() - Vector3(0, 0, 1));
    const Vector3 scale = Owner().LocalScale();
    for (float time = 0; time < m_ScaleTime;) {
        time += engine::Clock::Delta();
        const float ratio = time / m_ScaleTime;
        // From a scale of 0.6 on all axes the distance to 1 is about 0.69, so full size comes at
        // 69% of m_ScaleTime.
        Owner().SetLocalScale(MoveTowards(scale, LIFTED_SCALE, ratio));
        Owner().SetLocalAngles(engine::Lerp(m_InitialRotation, m_FinalRotation, ratio));
        co_await engine::NextFrame();
    }
    // The last frame rarely hits the time exactly, and with a time of 0 the loop doesn't run, so
    // the end values are set here.
    Owner().SetLocalScale(LIFTED_SCALE);
    Owner().SetLocalAngles(m_FinalRotation);
}

engine::Routine PuzzlePiece::Snap(Vector3 home) {
    for (float time = 0; time < m_SnapTime;) {
        time += engine::Clock::Delta();
        // Starts from the present position and not from the first one, so each frame covers a
        // growing share of the way that is left. At half the time it is half of the remainder.
        Owner().SetPosition(engine::Lerp(Owner().Position(), home, time / m_SnapTime));
        co_await engine::NextFrame();
    }
    Owner().SetPosition(home);
    // The state must change before the notification, because the controller reads it there to
    // count the piece.
    m_DraggingState = eDraggingState::Snapped;
    NotifyObservers(&Owner());
}

// All three take the same time, so the piece accepts touches again about when it reaches its
// place.
void PuzzlePiece::MoveBack() {
    engine::Tweens::Move(Owner(), m_InitialPosition, m_RepositionTime).Ease(engine::eEase::LINEAR);
    engine::Tweens::Scale(Owner(), m_InitialScale, m_RepositionTime).Ease(engine::eEase::LINEAR);
    engine::Tweens::RotateLocal(Owner(), m_InitialRotation, m_RepositionTime).Ease(engine::eEase::LINEAR);
}

} // namespace Plumo
