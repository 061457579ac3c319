/*
 * Animates positions, rotations, scales, alphas and plain numbers over time. The functions of
 * Tweens fill a slot through TweenAccess::Make and return a handle, whose setters change the slot
 * for as long as the tween is alive. Once a frame Advance steps the tweens in order of creation:
 * Step waits for the delay, lets Begin take the start value, then shows the eased value and runs
 * the callbacks. Ending merely marks a tween; Advance frees its slot after the loop, so callbacks
 * may create and kill tweens at any point.
 */
#include "engine/animation/tween.h"

#include "engine/graphics/renderer.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scene_object.h"

#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

#include <algorithm>
#include <cmath>
#include <string>

namespace engine {

// The results at both ends are exactly 0 and 1, which Show compares against.
float Eased(eEase ease, float t) {
    constexpr float OVERSHOOT = 1.70158f; // a tenth of the way
    if (t <= 0) return 0;
    if (t >= 1) return 1;
    // Each family is defined by its ease-in; the ease-out is that mirrored.
    const auto begin = [&](int family, float r) {
        switch (family) {
        case 0: return r * r;
        case 1: return r * r * r;
        case 2: return 1 - std::cos(r * glm::half_pi<float>());
        // Runs below 0 at first, so the value leaves the range between its ends: r = 0.5 gives
        // 0.25 * (1.35 - 1.70), about -0.09.
        default: return r * r * ((OVERSHOOT + 1) * r - OVERSHOOT);
        }
    };
    if (ease == eEase::LINEAR) return t;
    // Relies on eEase listing the in, out and in-out forms of each family side by side, in the
    // order of the cases in begin. Index 4 is family 1, form 1: the mirrored cubic, which at t =
    // 0.5 gives 1 - 0.125 = 0.875.
    const int index = int(ease) - int(eEase::IN_QUAD), family = index / 3;
    switch (index % 3) {
    case 0: return begin(family, t);
    case 1: return 1 - begin(family, 1 - t);
    default: return t < 0.5f ? begin(family, 2 * t) / 2 : 1 - begin(family, 2 - 2 * t) / 2;
    }
}

namespace {

// The order matters: Distance takes FADE and what follows it for single numbers.
enum class eKind : uint8_t {
    MOVE,
    MOVE_LOCAL,
    ROTATE_LOCAL,
    SCALE,
    PUNCH_SCALE,
    PUNCH_POSITION,
    FADE,
    FADE_MATERIAL,
    NUMBER
};

// The defaults double as the cleared state of a slot, which Advance assigns before the slot is
// used again.
struct Running {
    uint32_t Generation = 1; // of the handles to it
    bool IsAlive = false;
    eKind Kind = eKind::MOVE;
    bool HasTarget = false, HasStarted = false, IsPaused = false, IsRelative = false, IsPingPong = false;
    bool IsUnscaled = false;
    eEase Ease = eEase::OUT_QUAD;
    // A negative count never ends. 0 ends at the first step, just as 1 does with no length, and
    // shows the end value.
    int Loops = 1;
    float Delay = 0, Time = 0, Length = 0;
    Duration Requested = 0;
    uint64_t StartFrame = 0; // frame
    Ref<Object> Target;
    std::shared_ptr<Material> TargetMaterial;
    // Until Begin, To holds an offset if the tween is relative. For a punch it is the amount of
    // the swing.
    Vector3 From{0}, To{0};
    Quaternion FromRotation{1, 0, 0, 0}, ToRotation{1, 0, 0, 0};
    int Vibrations = 0;
    float Elasticity = 0;
    std::string Id;
    Callback<> Started, Stepped, Completed;
    Callback<float> Write;
};

// Tweens live in slots, which are reused; a handle holds the slot's index and generation. s_Order is the order of creation.
// A tween that ends keeps its slot until the end of the phase, so that tweens made by its callbacks don't overwrite it while
// it is still in use.
RuntimeScoped<std::vector<std::unique_ptr<Running>>> s_Slots;
RuntimeScoped<std::vector<uint32_t>> s_FreeSlots, s_Order;
RuntimeScoped<bool> s_HasEnded;

// The new generation makes existing handles stale at once, while the slot's contents stay for the
// callback that may be running. Ending twice does nothing.
void End(Running& tween) {
    if (!tween.IsAlive) return;
    tween.IsAlive = false;
    ++tween.Generation;
    s_HasEnded = true;
}

Running* Find(uint32_t index, uint32_t generation) {
    if (index >= s_Slots.size() || !s_Slots[index]->IsAlive) return nullptr;
    return s_Slots[index]->Generation == generation ? s_Slots[index].get() : nullptr;
}

// Ended tweens stay in s_Order until Advance removes them, so they are skipped here. Since ending
// doesn't change the list, End can be the action.
template <class Matches, class Action> void ForAll(Matches matches, Action action) {
    for (size_t i = 0; i < s_Order.size(); ++i)
        if (Running& tween = *s_Slots[s_Order[i]]; tween.IsAlive && matches(tween)) action(tween);
}

// Null matches nothing; otherwise it would hit the tweens that have no target or whose target is
// gone.
auto On(const Object* target) {
    return [target](const Running& tween) { return target && tween.Target.Get() == target; };
}

// Also finds fades of renderers that share this material. The matcher keeps a reference to the
// argument and mustn't outlive the call.
auto On(const std::shared_ptr<Material>& material) {
    return [&material](const Running& tween) {
        if (!material) return false;
        if (tween.Kind == eKind::FADE_MATERIAL) return tween.TargetMaterial == material;
        const auto* renderer =
            tween.Kind == eKind::FADE ? static_cast<Renderer*>(tween.Target.Get()) : nullptr;
        return renderer && renderer->SharedMaterial() == material;
    };
}

std::string_view NameOf(const Running& tween) {
    if (const auto* object = dynamic_cast<SceneObject*>(tween.Target.Get())) return object->Name();
    if (const auto* component = dynamic_cast<Component*>(tween.Target.Get())) return component->Name();
    return "tween";
}

// The callback is copied: it may be replaced while it runs.
void Call(const Running& tween, Callback<> callback) {
    if (callback.IsAlive()) CatchAndLog(NameOf(tween), callback);
}

// --- The animated values

Vector3 Read(const Running& tween) {
    // The casts are unchecked: they hold because the functions of Tweens pair each kind with the
    // right type of target, and Step ends a tween whose target is gone before it gets here.
    const auto object = [&]() -> SceneObject& { return static_cast<SceneObject&>(*tween.Target); };
    switch (tween.Kind) {
    case eKind::PUNCH_POSITION:
    case eKind::MOVE: return object().Position();
    case eKind::MOVE_LOCAL: return object().LocalPosition();
    case eKind::ROTATE_LOCAL: return object().LocalAngles();
    case eKind::SCALE:
    case eKind::PUNCH_SCALE: return object().LocalScale();
    case eKind::FADE: return Vector3(static_cast<Renderer&>(*tween.Target).GetAlpha());
    case eKind::FADE_MATERIAL: return Vector3(tween.TargetMaterial->Alpha());
    // A NUMBER has nothing to read; its start was stored when it was created.
    default: return tween.From;
    }
}

void Write(Running& tween, const Vector3& value) {
    const auto object = [&]() -> SceneObject& { return static_cast<SceneObject&>(*tween.Target); };
    switch (tween.Kind) {
    case eKind::PUNCH_POSITION:
    case eKind::MOVE: return object().SetPosition(value);
    case eKind::MOVE_LOCAL: return object().SetLocalPosition(value);
    case eKind::ROTATE_LOCAL: return object().SetLocalAngles(value);
    case eKind::SCALE:
    case eKind::PUNCH_SCALE: return object().SetLocalScale(value);
    case eKind::FADE: return static_cast<Renderer&>(*tween.Target).SetAlpha(value.x);
    case eKind::FADE_MATERIAL: return tween.TargetMaterial->SetAlpha(value.x);
    case eKind::NUMBER: {
        const Callback<float> write = tween.Write;
        CatchAndLog(NameOf(tween), [&] { write(value.x); });
    }
    }
}

bool IsPunch(const Running& tween) {
    return tween.Kind == eKind::PUNCH_SCALE || tween.Kind == eKind::PUNCH_POSITION;
}

// Relative rotations are blended as angles instead, so that a turn by 360 goes all the way round.
// As rotations, its two ends would be the same.
bool IsRotation(const Running& tween) { return tween.Kind == eKind::ROTATE_LOCAL && !tween.IsRelative; }

// A sine of as many half waves as there are vibrations, fading evenly to 0. Elasticity scales the
// swings to the far side; 0 removes them. With 2 vibrations and elasticity 0.5, t = 0.25 gives
// 0.75 * 1 and t = 0.75 gives 0.25 * -0.5 = -0.125.
float Swing(const Running& tween, float t) {
    const float wave = std::sin(glm::pi<float>() * float(tween.Vibrations) * t);
    return (1 - t) * (wave < 0 ? wave * tween.Elasticity : wave);
}

// Punches use the plain ratio, so ease and ping-pong don't affect them, and they finish exactly on
// their starting value. For the others the ends are written as given, free of rounding; a rotation
// gets its very angles there.
void Show(Running& tween, float ratio, float eased) {
    if (IsPunch(tween))
        return Write(tween, ratio < 1 ? tween.From + tween.To * Swing(tween, ratio) : tween.From);
    if (eased == 1) return Write(tween, tween.To);
    if (eased == 0) return Write(tween, tween.From);
    if (!IsRotation(tween)) return Write(tween, tween.From + (tween.To - tween.From) * eased);
    const Quaternion rotation = glm::slerp(tween.FromRotation, tween.ToRotation, eased); // the short way
    static_cast<SceneObject&>(*tween.Target).SetLocalRotation(rotation);
}

float Distance(const Running& tween) {
    if (!IsRotation(tween)) {
        // A single number fills all three components, so the vector's length would be too large by
        // the root of 3.
        const bool isNumber = tween.Kind >= eKind::FADE;
        return isNumber ? std::abs(tween.To.x - tween.From.x) : glm::length(tween.To - tween.From);
    }
    const Quaternion delta = glm::inverse(tween.FromRotation) * tween.ToRotation;
    // In degrees, so a rotation's speed is in degrees per second. A rotation and its negated
    // quaternion are the same, and the absolute w picks the shorter way. A quarter turn has w =
    // 0.707 and a vector part of 0.707: atan2 gives 45 degrees, doubled 90.
    return glm::degrees(2 * std::atan2(glm::length(Vector3(delta.x, delta.y, delta.z)), std::abs(delta.w)));
}

// The first running punch of the same kind on the same target, or null. Later ones spring back to its starting value.
const Running* FindEarlierPunch(const Running& tween) {
    const Running* found = nullptr;
    ForAll(On(tween.Target.Get()), [&](const Running& other) {
        // Before a punch has started, its From isn't set yet. If one has pushed a scale of 1 to
        // 1.2, the next one thus begins from 1, and the object doesn't stay enlarged.
        if (!found && &other != &tween && other.Kind == tween.Kind && other.HasStarted) found = &other;
    });
    return found;
}

// Runs after the delay and the Started callback, so it sees what either has changed. To must be
// absolute before the rotations and the distance are computed from it. A distance of 10 at speed 5
// takes 2 seconds; a duration that isn't above 0 ends in the first step.
void Begin(Running& tween) {
    const Running* before = IsPunch(tween) ? FindEarlierPunch(tween) : nullptr;
    tween.From = before ? before->From : Read(tween);
    if (tween.IsRelative) tween.To += tween.From;
    tween.FromRotation = FromAngles(tween.From);
    tween.ToRotation = FromAngles(tween.To);
    const float number = tween.Requested.Number;
    tween.Length = !(number > 0) ? 0 : tween.Requested.IsSpeed ? Distance(tween) / number : number;
}

// --- Once a frame

void Step(Running& tween, float seconds) {
    const uint32_t generation = tween.Generation;
    // Asked again after whatever may run callbacks, since these can kill the tween or destroy its
    // target. A tween that loses its target ends without Completed.
    const auto isGone = [&] {
        if (tween.HasTarget && !tween.Target) End(tween);
        return tween.Generation != generation;
    };
    if (isGone()) return;
    if (tween.Delay > 0) {
        tween.Delay -= seconds;
        if (tween.Delay > 0) return;
        // The part of the frame beyond the delay counts for the tween: with 0.1 left and a frame
        // of 0.25, it starts with 0.15.
        seconds = -tween.Delay;
    }
    if (!tween.HasStarted) {
        tween.HasStarted = true;
        Call(tween, tween.Started);
        if (isGone()) return;
        Begin(tween);
    }
    tween.Time += seconds;
    constexpr float ROUNDING = 1e-4f; // seconds: a rounding error isn't worth another frame
    const bool hasEnded = tween.Loops >= 0 && tween.Time >= tween.Length * float(tween.Loops) - ROUNDING;
    const float turns = tween.Length > 0 ? tween.Time / tween.Length : 1;
    // At the end this is the last turn at ratio 1, as the rounded-down number would already be the
    // next turn. With length 1 and PingPong(2), time 2.03 gives turn 1, which runs backward, and
    // so shows From. Before that, time 1.25 gives ratio 0.25 and eases 0.75.
    const float turn = hasEnded ? float(std::max(tween.Loops, 1) - 1) : std::floor(turns);
    const float ratio = hasEnded ? 1 : turns - turn;
    const bool isBack = tween.IsPingPong && std::fmod(turn, 2.0f) == 1;
    Show(tween, ratio, Eased(tween.Ease, isBack ? 1 - ratio : ratio));
    if (isGone()) return;
    Call(tween, tween.Stepped);
    if (isGone() || !hasEnded) return;
    // Ends first, so that the handler finds the tween no longer running and can start another on
    // the same target.
    End(tween);
    Call(tween, tween.Completed);
}

void Advance() {
    const uint64_t frame = Clock::Frame();
    // The list only grows during the loop, and slots are allocated singly, so a reference to one
    // survives when a callback creates tweens.
    const size_t count = s_Order.size(); // later ones begin with the next frame
    for (size_t i = 0; i < count; ++i) {
        Running& tween = *s_Slots[s_Order[i]];
        const float seconds = tween.IsUnscaled ? Clock::UnscaledDelta() : Clock::Delta();
        // A tween created earlier in this frame gets 0 seconds: it shows its start value first,
        // and its delay doesn't count down yet. A paused one keeps its delay as well as its time.
        if (tween.IsAlive && !tween.IsPaused) Step(tween, tween.StartFrame == frame ? 0 : seconds);
    }
    if (!s_HasEnded) return;
    s_HasEnded = false;
    std::erase_if(s_Order, [](uint32_t index) {
        Running& tween = *s_Slots[index];
        if (tween.IsAlive) return false;
        // The generation outlives the reset; starting at 1 again, the slot could match an old
        // handle. The reset also lets go of callbacks and the material.
        const uint32_t generation = tween.Generation;
        tween = Running();
        tween.Generation = generation;
        s_FreeSlots.push_back(index);
        return true;
    });
}
FRAME_HOOK(TWEENS, Advance)

uint32_t NewSlot() {
    // A new slot takes the way through the free list too. Either way its contents are cleared, so
    // just the life and the start frame are set below.
    if (s_FreeSlots.empty()) {
        s_FreeSlots.push_back(uint32_t(s_Slots.size()));
        s_Slots.push_back(std::make_unique<Running>());
    }
    const uint32_t index = s_FreeSlots.back();
    s_FreeSlots.pop_back();
    s_Order.push_back(index);
    Running& tween = *s_Slots[index];
    tween.IsAlive = true;
    tween.StartFrame = Clock::Frame();
    return index;
}

} // namespace

// --- Handles

struct TweenAccess {
    static Running* Get(const Tween& tween) { return Find(tween.m_Index, tween.m_Generation); }
    // Reads nothing from the target yet; Begin does that at the start, so settings chained to the
    // handle still take part.
    static Tween Make(eKind kind, Object* target, Vector3 to, Duration duration) {
        Tween handle;
        handle.m_Index = NewSlot();
        Running& tween = *s_Slots[handle.m_Index];
        handle.m_Generation = tween.Generation;
        tween.Kind = kind;
        tween.Target = target;
        tween.HasTarget = target != nullptr;
        tween.To = to;
        tween.Requested = duration;
        return handle;
    }
};

// Does nothing once the tween has ended, so a kept handle can be used at any time. The type comes
// from the field alone, and the value converts to it.
template <class T> static Tween& Set(Tween& tween, T Running::* field, std::type_identity_t<T> value) {
    if (Running* running = TweenAccess::Get(tween)) running->*field = std::move(value);
    return tween;
}

Tween& Tween::Ease(eEase ease) { return Set(*this, &Running::Ease, ease); }
// Step checks the delay before anything else, so setting it on a tween under way holds it where it
// is for that time.
Tween& Tween::Delay(float seconds) { return Set(*this, &Running::Delay, seconds); }
// Has to be set before the tween starts, because Begin adds the start value to To just once.
Tween& Tween::Relative() { return Set(*this, &Running::IsRelative, true); }
Tween& Tween::Loops(int count) {
    Set(*this, &Running::IsPingPong, false);
    return Set(*this, &Running::Loops, count);
}
// Counts single ways: 2 is there and back. Of this and Loops, the later call decides.
Tween& Tween::PingPong(int count) {
    Set(*this, &Running::IsPingPong, true);
    return Set(*this, &Running::Loops, count);
}
Tween& Tween::Id(std::string_view id) { return Set(*this, &Running::Id, std::string(id)); }
Tween& Tween::Unscaled() { return Set(*this, &Running::IsUnscaled, true); }
Tween& Tween::OnStart(Callback<> callback) { return Set(*this, &Running::Started, std::move(callback)); }
Tween& Tween::OnStep(Callback<> callback) { return Set(*this, &Running::Stepped, std::move(callback)); }
Tween& Tween::OnComplete(Callback<> callback) { return Set(*this, &Running::Completed, std::move(callback)); }
bool Tween::IsRunning() const { return TweenAccess::Get(*this) != nullptr; }
// The value stays where it is, and Completed isn't called.
void Tween::Kill() {
    if (Running* running = TweenAccess::Get(*this)) End(*running);
}

// --- Creating tweens

Tween Tweens::Move(SceneObject& object, Vector3 to, Duration duration) {
    return TweenAccess::Make(eKind::MOVE, &object, to, duration);
}
Tween Tweens::MoveLocal(SceneObject& object, Vector3 to, Duration duration) {
    return TweenAccess::Make(eKind::MOVE_LOCAL, &object, to, duration);
}
Tween Tweens::RotateLocal(SceneObject& object, Vector3 angles, Duration duration) {
    return TweenAccess::Make(eKind::ROTATE_LOCAL, &object, angles, duration);
}
Tween Tweens::Scale(SceneObject& object, Vector3 to, Duration duration) {
    return TweenAccess::Make(eKind::SCALE, &object, to, duration);
}
static Tween Punch(eKind kind, SceneObject& object, Vector3 amount, float seconds, int vibrations,
                   float elasticity) {
    Tween tween = TweenAccess::Make(kind, &object, amount, seconds);
    Set(tween, &Running::Vibrations, vibrations);
    return Set(tween, &Running::Elasticity, elasticity);
}
Tween Tweens::PunchScale(SceneObject& object, Vector3 amount, float seconds, int vibrations,
                         float elasticity) {
    return Punch(eKind::PUNCH_SCALE, object, amount, seconds, vibrations, elasticity);
}
Tween Tweens::PunchPosition(SceneObject& object, Vector3 amount, float seconds, int vibrations,
                            float elasticity) {
    return Punch(eKind::PUNCH_POSITION, object, amount, seconds, vibrations, elasticity);
}
Tween Tweens::Fade(Renderer& renderer, float alpha, Duration duration) {
    return TweenAccess::Make(eKind::FADE, &renderer, Vector3(alpha), duration);
}
Tween Tweens::Fade(const std::shared_ptr<Material>& material, float alpha, Duration duration) {
    if (!material) throw ArgumentNull("material");
    // Has no target object, so killing or pausing by object doesn't reach it. The shared pointer
    // keeps the material alive until the slot is cleared.
    Tween tween = TweenAccess::Make(eKind::FADE_MATERIAL, nullptr, Vector3(alpha), duration);
    return Set(tween, &Running::TargetMaterial, material);
}
Tween Tweens::Number(float from, float to, Duration duration, Callback<float> write) {
    if (!write) throw ArgumentNull("write");
    // The callback's owner becomes the target: the tween ends when the owner is destroyed, and can
    // be killed or paused through it.
    Tween tween = TweenAccess::Make(eKind::NUMBER, write.Owner(), Vector3(to), duration);
    Set(tween, &Running::From, Vector3(from));
    return Set(tween, &Running::Write, std::move(write));
}

// --- All tweens of a target

void Tweens::Kill(const Object* target) { ForAll(On(target), End); }
void Tweens::Kill(const std::shared_ptr<Material>& material) { ForAll(On(material), End); }
void Tweens::KillId(std::string_view id) {
    // Tweens without an id have an empty one, so an empty argument must match nothing.
    ForAll([&](const Running& tween) { return !id.empty() && tween.Id == id; }, End);
}
void Tweens::KillAll() {
    ForAll([](const Running&) { return true; }, End);
}
void Tweens::SetPaused(const Object* target, bool paused) {
    ForAll(On(target), [&](Running& tween) { tween.IsPaused = paused; });
}
// Switches tweens one by one, so a mix of paused and running ones is swapped, not made uniform.
void Tweens::TogglePaused(const Object* target) {
    ForAll(On(target), [](Running& tween) { tween.IsPaused = !tween.IsPaused; });
}
void Tweens::TogglePaused(const std::shared_ptr<Material>& material) {
    ForAll(On(material), [](Running& tween) { tween.IsPaused = !tween.IsPaused; });
}
// Affects the tweens that exist now; those created later start unpaused.
void Tweens::SetAllPaused(bool paused) {
    ForAll([](const Running&) { return true; }, [&](Running& tween) { tween.IsPaused = paused; });
}
// Tweens that are paused or still waiting for their delay count as running.
bool Tweens::IsRunning(const Object* target) {
    bool found = false;
    ForAll(On(target), [&](Running&) { found = true; });
    return found;
}
int Tweens::Count() {
    int count = 0;
    ForAll([](const Running&) { return true; }, [&](Running&) { ++count; });
    return count;
}

} // namespace engine
