#pragma once
// Moves, rotates, scales and fades objects over time.
//
//     Tweens::Move(soap, home, PerSecond(800)).Ease(eEase::OUT_QUAD).OnComplete({this, &Bath::OnSoapBack});
//     Tweens::PunchScale(icon, {0.5f, 0.5f, 1}, 1.25f, 4, 0.5f).Delay(0.2f);
//     Tweens::Kill(&soap);
//
// Guarantees:
// - The call itself changes nothing. The starting value is read when the delay is over, after OnStart.
// - OnComplete is called once, at exactly the end value, also over a distance of 0; never when the tween was killed, or
//   when its target or the callback's owner was destroyed. Several tweens may run on one target.
// - Callbacks may start, kill and destroy anything. A tween that starts in one begins with the next frame.
#include "engine/objects/event.h"
#include "engine/objects/names.h"
#include "engine/objects/vectors.h"

#include <memory>
#include <string_view>

namespace engine {

class Material;
class Renderer;
class SceneObject;

enum class eEase {
    LINEAR,
    IN_QUAD,
    OUT_QUAD,
    IN_OUT_QUAD,
    IN_CUBIC,
    OUT_CUBIC,
    IN_OUT_CUBIC,
    IN_SINE,
    OUT_SINE,
    IN_OUT_SINE,
    IN_BACK,
    OUT_BACK,
    IN_OUT_BACK,
};
ENUM_NAMES(eEase, LINEAR, IN_QUAD, OUT_QUAD, IN_OUT_QUAD, IN_CUBIC, OUT_CUBIC, IN_OUT_CUBIC, IN_SINE,
           OUT_SINE, IN_OUT_SINE, IN_BACK, OUT_BACK, IN_OUT_BACK)
float Eased(eEase ease, float ratio); // 0..1 to 0 and 1 at its ends

// A duration in seconds, or a speed in units (degrees) a second.
struct Duration {
    Duration(float seconds)
        : Number(seconds) {}
    float Number;
    bool IsSpeed = false;
};
inline Duration PerSecond(float units) {
    Duration duration(units);
    duration.IsSpeed = true;
    return duration;
}

// A handle to a running tween, which may be copied. Once the tween has ended, calls do nothing.
class Tween {
public:
    Tween& Ease(eEase ease); // OUT_QUAD by default
    Tween& Delay(float seconds);
    Tween& Relative();              // the end value is relative to the starting value
    Tween& Loops(int count);        // each from the beginning; -1 for ever
    Tween& PingPong(int count);     // each way counts one
    Tween& Id(std::string_view id); // for KillId
    Tween& Unscaled();              // runs in unscaled time
    Tween& OnStart(Callback<> callback);
    Tween& OnStep(Callback<> callback); // after each change
    Tween& OnComplete(Callback<> callback);

    bool IsRunning() const; // also while it waits or is paused
    void Kill();

private:
    friend struct TweenAccess;
    uint32_t m_Index = 0, m_Generation = 0;
};

class Tweens {
public:
    static Tween Move(SceneObject& object, Vector3 to, Duration duration); // in the world
    static Tween MoveLocal(SceneObject& object, Vector3 to, Duration duration);
    static Tween RotateLocal(SceneObject& object, Vector3 angles, Duration duration); // the short way
    static Tween Scale(SceneObject& object, Vector3 to, Duration duration);           // local
    // Pushes the scale by `amount` and lets it spring back to where it was. Elasticity 0..1: how far it swings past.
    static Tween PunchScale(SceneObject& object, Vector3 amount, float seconds, int vibrations,
                            float elasticity);
    static Tween PunchPosition(SceneObject& object, Vector3 amount, float seconds, int vibrations,
                               float elasticity); // the same for its position in the world
    static Tween Fade(Renderer& renderer, float alpha, Duration duration); // its own material
    static Tween Fade(const std::shared_ptr<Material>& material, float alpha, Duration duration);
    // Any number; `write` gets it at each step. Its owner is the target.
    static Tween Number(float from, float to, Duration duration, Callback<float> write);

    // All tweens of one target: a scene object, a renderer or a material (also one that its renderer fades).
    // The target keeps its present values, and no callbacks are called.
    static void Kill(const Object* target);
    static void Kill(const std::shared_ptr<Material>& material);
    static void KillId(std::string_view id);
    static void KillAll();

    static void SetPaused(const Object* target, bool paused);
    static void TogglePaused(const Object* target);
    static void TogglePaused(const std::shared_ptr<Material>& material);
    static void SetAllPaused(bool paused); // only those that exist now
    static bool IsRunning(const Object* target);
    static int Count();
};

} // namespace engine
