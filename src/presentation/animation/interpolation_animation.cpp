/*
 * Eases an object or a camera from its present pose to a target pose, and offers the ratio and
 * angle arithmetic as static functions. InterpolateObject and InterpolateCamera fill in a
 * component on a new child object, and StartAnimation sets it going. From the next frame on,
 * OnFrame takes the start pose once, adds up the time and hands a pose between start and target to
 * Show. Both running out of time and StopAnimation lead to End, which destroys the child object
 * and calls the delegate if asked to. A handler on the same object passes the game's pauses on to
 * Pause.
 */
#include "presentation/animation/interpolation_animation.h"

#include "engine/graphics/camera.h"
#include "engine/objects/clock.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Plumo {

REGISTER_TYPE(InterpolationAnimation)
REGISTER_TYPE(InterpolationAnimationPauseHandler)

void InterpolationAnimation::Describe(engine::Type<InterpolationAnimation>& type) {
    type.Inherits<Component>();
    type.Requires<InterpolationAnimationPauseHandler>();
}

// --- Arithmetic

static float Ease(float ratio, InterpolationAnimation::EaseInOutType type) {
    using enum InterpolationAnimation::EaseInOutType;
    // Halfway, at 0.5, Linear and Quad give 0.5, Expo 0.25, Cubique 0.125 and QuadEaseOut 0.75.
    // Each curve maps 0 to 0 and 1 to 1, so the type changes the pace but not the two ends.
    switch (type) {
    case Quad: return 0.5f - 0.5f * std::cos(std::numbers::pi_v<float> * ratio);
    case Expo: return ratio * ratio;
    case Cubique: return ratio * ratio * ratio;
    case QuadEaseOut: return 2 * ratio - ratio * ratio;
    case Linear: break;
    }
    return ratio;
}

float InterpolationAnimation::GetInterpolationRatio(float startValue, float endValue, float currentValue,
                                                    EaseInOutType type) {
    const float span = std::max(startValue, endValue) - startValue;
    // Avoids a division by zero: without a span, the ratio jumps from 0 to 1 as soon as the
    // current value reaches the start.
    if (span <= 0) return currentValue < startValue ? 0 : 1;
    // From 0 to 2 with a current value of 1, the plain ratio is 0.5, and Expo makes it 0.25.
    // Values outside the span are clamped before the easing, which is meant for 0..1.
    return std::clamp(Ease(std::clamp((currentValue - startValue) / span, 0.0f, 1.0f), type), 0.0f, 1.0f);
}

float InterpolationAnimation::GetInterpolationFloat(float oldValue, float newValue, float ratio) {
    return engine::Lerp(oldValue, newValue, ratio);
}

engine::Vector3 InterpolationAnimation::GetInterpolationVector3(engine::Vector3 oldValue,
                                                                engine::Vector3 newValue, float ratio) {
    return engine::Lerp(oldValue, newValue, ratio);
}

float InterpolationAnimation::GetUniversalAngle(float currentAngle) {
    // Corrects by one turn at most: -30 becomes 330, but 800 becomes 440. Both 0 and 360 stay as
    // they are.
    return currentAngle < 0 ? currentAngle + 360 : currentAngle > 360 ? currentAngle - 360 : currentAngle;
}

float InterpolationAnimation::GetUniversalAngle(float currentAngle, float otherAngle) {
    const float angle = GetUniversalAngle(currentAngle);
    // For another angle within 0..360, a difference above 180 means that the way across 0 is
    // shorter. 350 with 10 gives -10, and 10 with 350 gives 370, so that an interpolation turns by
    // 20 degrees and not by 340.
    if (std::abs(angle - otherAngle) <= 180 || angle == 180) return angle;
    return angle > 180 ? angle - 360 : angle + 360;
}

engine::Vector3 InterpolationAnimation::GetUniversalAngles(engine::Vector3 a) {
    return {GetUniversalAngle(a.x), GetUniversalAngle(a.y), GetUniversalAngle(a.z)};
}

engine::Vector3 InterpolationAnimation::GetUniversalAngles(engine::Vector3 a, engine::Vector3 b) {
    return {GetUniversalAngle(a.x, b.x), GetUniversalAngle(a.y, b.y), GetUniversalAngle(a.z, b.z)};
}

// --- Creation

InterpolationAnimation& InterpolationAnimation::Create(engine::SceneObject& animated,
                                                       engine::Vector3 newPosition, engine::Vector3 newAngle,
                                                       float duration, EaseInOutType easeInOutType,
                                                       InterpolationCompleteDelegate done, bool canPause) {
    auto& animation = engine::SceneObject::Create(animated.Name() + "_interpolation", &animated)
                          .AddComponent<InterpolationAnimation>();
    animation._AnimatedObj = &animated;
    animation._NewPosition = newPosition;
    animation._NewAngle = newAngle;
    animation._Duration = duration;
    animation._EaseInOutType = easeInOutType;
    animation.m_InterpolationCompleteDelegate = std::move(done);
    animation._CanPause = canPause;
    return animation;
}

InterpolationAnimation&
InterpolationAnimation::InterpolateObject(engine::SceneObject& animatedObj, engine::Vector3 newPosition,
                                          engine::Vector3 newAngle, engine::Vector3 newScale, float duration,
                                          EaseInOutType easeInOutType, InterpolationCompleteDelegate done,
                                          bool canPause, bool useUnscaledTime) {
    auto& animation =
        Create(animatedObj, newPosition, newAngle, duration, easeInOutType, std::move(done), canPause);
    animation._NewLocalScale = newScale;
    animation._IsUsingUnscaledTime = useUnscaledTime;
    return animation;
}

InterpolationAnimation& InterpolationAnimation::InterpolateCamera(
    engine::Camera& animatedCamera, engine::Vector3 newPosition, engine::Vector3 newAngle, float newSize,
    float duration, EaseInOutType easeInOutType, InterpolationCompleteDelegate done, bool canPause) {
    auto& animation = Create(animatedCamera.Owner(), newPosition, newAngle, duration, easeInOutType,
                             std::move(done), canPause);
    // With a camera set, the pose methods work with its size and field of view and leave the
    // object's scale alone.
    animation._AnimatedCamera = &animatedCamera;
    animation._NewCameraSize = newSize;
    return animation;
}

// --- Running

InterpolationAnimation::Pose InterpolationAnimation::CurrentPose() const {
    const engine::SceneObject& object = *_AnimatedObj;
    Pose pose{_IsLocal ? object.LocalPosition() : object.Position(),
              _IsLocal ? object.LocalAngles() : object.Angles(), object.LocalScale()};
    if (_AnimatedCamera) {
        pose.Size = _AnimatedCamera->Size();
        pose.FieldOfView = _AnimatedCamera->FieldOfView();
    }
    return pose;
}

InterpolationAnimation::Pose InterpolationAnimation::TargetPose() const {
    // The start scale serves as the target, so that the scale never counts as a difference in
    // OnFrame.
    if (_AnimatedCamera) return {_NewPosition, _NewAngle, m_Start.Scale, _NewCameraSize, _NewCameraSize};
    // Size and field of view stay 0, as in the start pose of a plain object, so they compare as
    // equal.
    return {_NewPosition, _NewAngle, _NewLocalScale};
}

void InterpolationAnimation::Show(const Pose& pose) {
    engine::SceneObject& object = *_AnimatedObj;
    if (_IsLocal) {
        object.SetLocalPosition(pose.Position);
        object.SetLocalAngles(pose.Angles);
    } else {
        object.SetPosition(pose.Position);
        object.SetAngles(pose.Angles);
    }
    if (!_AnimatedCamera) {
        object.SetLocalScale(pose.Scale);
        return;
    }
    _AnimatedCamera->SetSize(pose.Size);
    _AnimatedCamera->SetFieldOfView(pose.FieldOfView);
}

void InterpolationAnimation::StartAnimation() {
    if (_IsStarted) return;
    _IsStarted = true;
    // OnFrame skips this frame, so the first step comes in a later one, whichever of the two runs
    // first.
    m_StartFrame = engine::Clock::Frame();
    // Read once: since a second call returns early, activating the object later does not set the
    // animation going.
    m_CanRun = Owner().IsActive();
}

void InterpolationAnimation::OnFrame() {
    if (!m_CanRun || _IsStopped || m_StartFrame == engine::Clock::Frame() || !_AnimatedObj) return;
    // Taken at the first frame that runs and not at creation, so that changes made to the object
    // in between are respected. This happens even when the animation is paused.
    if (!m_HasStartPose) {
        m_HasStartPose = true;
        m_Start = CurrentPose();
        // The start is shifted by a turn rather than the target, so the final pose has exactly the
        // angles asked for.
        m_Start.Angles = GetUniversalAngles(m_Start.Angles, _NewAngle);
    }
    if (_IsPaused) return;
    // Read anew in each frame, so a target position changed during the run takes effect.
    const Pose target = TargetPose();
    const bool isAtTarget = engine::NearlyEqual(m_Start.Position, target.Position) &&
                            engine::NearlyEqual(m_Start.Angles, target.Angles) &&
                            engine::NearlyEqual(m_Start.Scale, target.Scale) && m_Start.Size == target.Size &&
                            m_Start.FieldOfView == target.FieldOfView;
    // The time is tested before it is advanced, so the end comes one frame after the ratio reaches
    // 1. With a duration of 1 and steps of 0.4, the third frame gets to 1.2 and shows the target,
    // and the fourth ends. If there is nothing to change, it ends without waiting for the
    // duration.
    if (isAtTarget || m_Time >= _Duration) {
        Show(target);
        End(true);
        return;
    }
    m_Time += _IsUsingUnscaledTime ? engine::Clock::UnscaledDelta() : engine::Clock::Delta();
    const float ratio = GetInterpolationRatio(0, _Duration, m_Time, _EaseInOutType);
    Show({engine::Lerp(m_Start.Position, target.Position, ratio),
          engine::Lerp(m_Start.Angles, target.Angles, ratio),
          engine::Lerp(m_Start.Scale, target.Scale, ratio), engine::Lerp(m_Start.Size, target.Size, ratio),
          engine::Lerp(m_Start.FieldOfView, target.FieldOfView, ratio)});
}

void InterpolationAnimation::Pause(bool paused) {
    // _CanPause blocks pausing but not resuming.
    if (!paused || _CanPause) _IsPaused = paused;
}

void InterpolationAnimation::StopAnimation(bool callCompleteDelegate) {
    // Does nothing before StartAnimation: an animation that was never started is neither destroyed
    // nor reported.
    if (_IsStarted && !_IsStopped) End(callCompleteDelegate);
}

void InterpolationAnimation::End(bool callCompleteDelegate) {
    // Set before the delegate is called, so a delegate that calls StopAnimation does not get here
    // a second time.
    _IsStopped = true;
    engine::Destroy(&Owner());
    // Moved into a local, so the call below no longer depends on the member.
    const InterpolationCompleteDelegate done = std::move(m_InterpolationCompleteDelegate);
    m_InterpolationCompleteDelegate = nullptr;
    engine::SceneObject* animated = _AnimatedObj.Get();
    if (callCompleteDelegate && animated && done.IsAlive()) done(*animated);
}

// --- Pausing

void InterpolationAnimationPauseHandler::OnPaused() {
    auto* interpolation = FindComponent<InterpolationAnimation>();
    if (!interpolation) return;
    interpolation->Pause(true);
    m_HasPaused = true;
}

void InterpolationAnimationPauseHandler::OnResumed() {
    auto* interpolation = FindComponent<InterpolationAnimation>();
    // A resume without an earlier OnPaused leaves the animation as it is, including a pause set by
    // other code.
    if (m_HasPaused && interpolation) interpolation->Pause(false);
    m_HasPaused = false;
}

} // namespace Plumo
