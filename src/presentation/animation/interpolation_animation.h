#pragma once
// Moves one object (position, angles, scale) or one camera (position, angles, size) from its present state to
// a target:
//
//     auto& slide = InterpolationAnimation::InterpolateObject(Owner(), shown, angles, scale, 0.3f, Quad, {this, &Panel::Done});
//     slide._IsLocal = false; slide.StartAnimation();
//
// The component is on a child of the object that it moves, and is destroyed with it. The ratio and angle
// functions are for all code that moves objects itself.
#include "core/time/pause_manager.h"
#include "engine/objects/component.h"
#include "engine/objects/event.h"
#include "engine/objects/vectors.h"

namespace engine {
class Camera;
}

namespace Plumo {

class InterpolationAnimation : public engine::Component {
public:
    // The eased ratio for r: r, (1 - cos πr) / 2, r², r³ and 2r - r².
    enum class EaseInOutType { Linear, Quad, Expo, Cubique, QuadEaseOut };
    using InterpolationCompleteDelegate = engine::Callback<engine::SceneObject&>; // gets the moved object

    static void Describe(engine::Type<InterpolationAnimation>& type);

    // How far the current value has come from start to end, eased, 0..1. The end must lie above the start.
    static float GetInterpolationRatio(float startValue, float endValue, float currentValue,
                                       EaseInOutType type);
    static float GetInterpolationFloat(float oldValue, float newValue, float ratio);
    static engine::Vector3 GetInterpolationVector3(engine::Vector3 oldValue, engine::Vector3 newValue,
                                                   float ratio);
    // Adds or subtracts 360 degrees, towards 0..360. With another angle: returns the equivalent that is nearest to it.
    static float GetUniversalAngle(float currentAngle);
    static float GetUniversalAngle(float currentAngle, float otherAngle);
    static engine::Vector3 GetUniversalAngles(engine::Vector3 currentAngle);
    static engine::Vector3 GetUniversalAngles(engine::Vector3 currentAngle, engine::Vector3 otherAngle);

    // Not started yet: the fields below may still be changed.
    static InterpolationAnimation&
    InterpolateObject(engine::SceneObject& animatedObj, engine::Vector3 newPosition, engine::Vector3 newAngle,
                      engine::Vector3 newScale, float duration, EaseInOutType easeInOutType,
                      InterpolationCompleteDelegate done, bool canPause = true, bool useUnscaledTime = false);
    static InterpolationAnimation&
    InterpolateCamera(engine::Camera& animatedCamera, engine::Vector3 newPosition, engine::Vector3 newAngle,
                      float newSize, float duration, EaseInOutType easeInOutType,
                      InterpolationCompleteDelegate done, bool canPause = true);

    // Once; on an inactive object it waits to be stopped
    void StartAnimation();
    void StopAnimation(bool callCompleteDelegate = true); // keeps the present state
    void Pause(bool paused);

    void OnFrame() override;

    InterpolationCompleteDelegate m_InterpolationCompleteDelegate;
    engine::Vector3 _NewPosition{0}, _NewAngle{0}, _NewLocalScale{1};
    float _NewCameraSize = 0; // both the orthographic size and the field of view
    float _Duration = 0;
    EaseInOutType _EaseInOutType = EaseInOutType::Linear;
    bool _IsLocal = true; // position and angles are relative to the parent
    bool _CanPause = true;
    bool _IsPaused = false;

private:
    struct Pose {
        engine::Vector3 Position{0}, Angles{0}, Scale{1};
        float Size = 0, FieldOfView = 0;
    };
    static InterpolationAnimation& Create(engine::SceneObject& animated, engine::Vector3 newPosition,
                                          engine::Vector3 newAngle, float duration,
                                          EaseInOutType easeInOutType, InterpolationCompleteDelegate done,
                                          bool canPause);
    Pose CurrentPose() const;
    Pose TargetPose() const;
    void Show(const Pose& pose);
    void End(bool callCompleteDelegate);

    engine::Ref<engine::SceneObject> _AnimatedObj;
    engine::Ref<engine::Camera> _AnimatedCamera; // on that object; null when only an object moves
    bool _IsStarted = false, _IsStopped = false, _IsUsingUnscaledTime = false;
    bool m_CanRun = false;
    bool m_HasStartPose = false; // the start pose is known
    uint64_t m_StartFrame = 0;
    Pose m_Start;
    float m_Time = 0;
};
ENUM_NAMES(InterpolationAnimation::EaseInOutType, Linear, Quad, Expo, Cubique, QuadEaseOut)

// Added to every interpolation, to pause it together with the game.
class InterpolationAnimationPauseHandler : public PausableBehaviour {
protected:
    void OnPaused() override;
    void OnResumed() override;

private:
    bool m_HasPaused = false;
};

} // namespace Plumo
