// Events wait in a queue for each pointer (a finger or the mouse, told apart by its source) until the next frame. Moves are
// merged, but a press or a release is the only event of its pointer in a frame. Pointers that neither touch nor have events
// waiting are removed.
#include "engine/host/input.h"

#include "engine/host/device.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

namespace engine {

namespace {

constexpr float DOUBLE_TAP = 0.3f; // seconds from a finger's release to the next press of a double tap

struct Event {
    Input::eTouch Touch;
    Vector2 Position;
};

struct Pointer {
    uint64_t Source;
    std::vector<Event> Queue;
    int Id = -1;            // while it touches
    bool IsIgnored = false; // one finger too many, until it is lifted
    Vector2 Position{0};
    int TapCount = 1;
    Vector2 RestPosition{0};
    double RestsSince = 0;
};

struct Tap {
    Vector2 Position{0};
    double Time = -1;
    int Count = 0;
};

struct KeyState {
    bool IsHeld = false, WasPressed = false, WasReleased = false; // as the frame sees it
    bool NextDown = false, NextUp = false, IsPressed = false;     // by the events since then
};

RuntimeScoped<std::vector<Pointer>> s_Pointers;
RuntimeScoped<std::vector<Finger>> s_Fingers;
RuntimeScoped<std::array<KeyState, size_t(eKey::COUNT)>> s_Keys;
RuntimeScoped<Tap> s_LastTap;

int FreeId() {
    for (int id = 0; id < Input::MAX_FINGERS; ++id) {
        const bool isTaken = std::any_of(s_Pointers.begin(), s_Pointers.end(),
                                         [id](const Pointer& pointer) { return pointer.Id == id; }) ||
                             std::any_of(s_Fingers.begin(), s_Fingers.end(),
                                         [id](const Finger& finger) { return finger.Id == id; });
        if (!isTaken) return id;
    }
    return -1;
}

// A finger that moves less than this counts as resting. The distance is the same on every screen, whatever its resolution.
bool IsNear(Vector2 a, Vector2 b) {
    constexpr float INCHES = 0.36f;
    return glm::distance(a, b) <= INCHES * Screen::Dpi();
}

int CountTaps(Vector2 position) {
    const bool isAgain = s_LastTap.Time >= 0 && Clock::UnscaledNow() - s_LastTap.Time <= DOUBLE_TAP &&
                         IsNear(position, s_LastTap.Position);
    return isAgain ? s_LastTap.Count + 1 : 1;
}

void Report(Pointer& pointer, eFingerPhase phase, Vector2 position) {
    const bool isNew = phase == eFingerPhase::BEGAN;
    const Vector2 movement = isNew ? Vector2(0) : position - pointer.Position;
    if (isNew || !IsNear(position, pointer.RestPosition)) {
        pointer.RestPosition = position;
        pointer.RestsSince = Clock::UnscaledNow();
    }
    const double rest = Clock::UnscaledNow() - pointer.RestsSince;
    s_Fingers.push_back(
        {pointer.Id, phase, position, movement, isNew ? 0 : Clock::UnscaledDelta(), pointer.TapCount, rest});
    pointer.Position = position;
}

// An event of a pointer that doesn't touch yet. False: it has to wait for the next frame.
bool Begin(Pointer& pointer, const Event& event) {
    if (event.Touch != Input::eTouch::DOWN || pointer.IsIgnored) {
        if (event.Touch == Input::eTouch::UP || event.Touch == Input::eTouch::CANCEL)
            pointer.IsIgnored = false;
        return true;
    }
    const auto touching = std::count_if(s_Pointers.begin(), s_Pointers.end(),
                                        [](const Pointer& other) { return other.Id >= 0; });
    if (Input::SingleTouchMode::IsOn() && touching > 0) {
        Pointer& other = *std::ranges::find_if(s_Pointers, [](const Pointer& p) { return p.Id >= 0; });
        if (Clock::UnscaledNow() - other.RestsSince < Input::REST_SECONDS) {
            pointer.IsIgnored = true;
            return true;
        }
        other.Queue.insert(other.Queue.begin(), {Input::eTouch::CANCEL, other.Position});
        return false; // it replaces the other one in the next frame
    }
    const int id = FreeId();
    if (id < 0) {
        if (touching < Input::MAX_FINGERS) return false; // an id is free in the next frame
        pointer.IsIgnored = true;
        return true;
    }
    pointer.Id = id;
    pointer.TapCount = CountTaps(event.Position);
    Report(pointer, eFingerPhase::BEGAN, event.Position);
    return true;
}

void End(Pointer& pointer, const Event& event) {
    const bool isLifted = event.Touch == Input::eTouch::UP;
    Report(pointer, isLifted ? eFingerPhase::ENDED : eFingerPhase::CANCELED, event.Position);
    if (isLifted) s_LastTap = {event.Position, Clock::UnscaledNow(), pointer.TapCount};
    pointer.Id = -1;
}

void ProcessQueue(Pointer& pointer) {
    size_t taken = 0;
    if (pointer.Id < 0) {
        while (taken < pointer.Queue.size() && pointer.Id < 0 && Begin(pointer, pointer.Queue[taken]))
            ++taken;
    } else {
        Vector2 position = pointer.Position;
        bool hasEnded = false;
        while (taken < pointer.Queue.size() && !hasEnded) {
            const Event& event = pointer.Queue[taken++];
            if (event.Touch == Input::eTouch::MOVE) {
                position = event.Position;
            } else if (event.Touch != Input::eTouch::DOWN) {
                End(pointer, event);
                hasEnded = true;
            }
        }
        if (!hasEnded)
            Report(pointer, position == pointer.Position ? eFingerPhase::STATIONARY : eFingerPhase::MOVED,
                   position);
    }
    pointer.Queue.erase(pointer.Queue.begin(), pointer.Queue.begin() + taken);
}

void NextFrame() {
    s_Fingers.clear();
    for (Pointer& pointer : s_Pointers) ProcessQueue(pointer);
    std::erase_if(s_Pointers, [](const Pointer& pointer) {
        return pointer.Id < 0 && pointer.Queue.empty() && !pointer.IsIgnored;
    });

    for (KeyState& key : s_Keys) {
        key.WasPressed = std::exchange(key.NextDown, false);
        key.WasReleased = std::exchange(key.NextUp, false);
        key.IsHeld = key.IsPressed;
    }
}

// A frame takes only one press or release. On a slow device, a queue of quick taps would be played for seconds and delay the
// next tap that counts. So at most two taps wait, and older ones are dropped.
void DropOldTaps(Pointer& pointer) {
    const auto isPress = [](const Event& event) { return event.Touch == Input::eTouch::DOWN; };
    const auto first = std::ranges::find_if(pointer.Queue, isPress);
    if (first == pointer.Queue.end()) return;
    const auto second = std::find_if(first + 1, pointer.Queue.end(), isPress);
    if (second != pointer.Queue.end()) pointer.Queue.erase(first, second);
}

FRAME_HOOK(INPUT, NextFrame)

KeyState& State(eKey key) { return s_Keys.at(size_t(key)); }

} // namespace

double Input::TimeOfLastTap() { return s_LastTap.Time; }
std::span<const Finger> Input::Fingers() { return s_Fingers; }
bool Input::HasRested(int finger, double seconds) {
    return std::ranges::any_of(s_Fingers,
                               [&](const Finger& f) { return f.Id == finger && f.Rest >= seconds; });
}

bool Input::WasPressed(eKey key) { return State(key).WasPressed; }
bool Input::WasReleased(eKey key) { return State(key).WasReleased; }
bool Input::IsHeld(eKey key) { return State(key).IsHeld; }

void Input::Touch(uint64_t source, eTouch touch, Vector2 position) {
    auto pointer = std::find_if(s_Pointers.begin(), s_Pointers.end(),
                                [&](const Pointer& known) { return known.Source == source; });
    if (pointer == s_Pointers.end()) {
        if (touch != eTouch::DOWN) return; // a mouse that only moves
        pointer = s_Pointers.insert(s_Pointers.end(), Pointer{source});
    }
    if (touch == eTouch::DOWN) DropOldTaps(*pointer);
    pointer->Queue.push_back({touch, position});
}

void Input::Key(eKey key, bool isDown) {
    KeyState& state = State(key);
    if (state.IsPressed == isDown) return; // a held key repeats itself
    state.IsPressed = isDown;
    (isDown ? state.NextDown : state.NextUp) = true;
}

void Input::CancelAll() {
    for (Pointer& pointer : s_Pointers)
        pointer.Queue.push_back(
            {eTouch::CANCEL, pointer.Queue.empty() ? pointer.Position : pointer.Queue.back().Position});
    for (int key = 0; key < int(eKey::COUNT); ++key) Key(eKey(key), false);
}

} // namespace engine
