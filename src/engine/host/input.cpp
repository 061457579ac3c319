// Events wait in a queue for each pointer (`Hand`: a finger or the mouse, by its source) until the next frame. Moves are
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

struct InputAccess {
    static bool IsOneFinger() { return Input::s_Holders > 0; }
};

namespace {

constexpr float TAP_PAUSE = 0.3f; // seconds from a finger's release to the next press of a double tap

struct Event {
    Input::eTouch Touch;
    Vector2 Position;
};

struct Hand {
    uint64_t Source;
    std::vector<Event> Waiting;
    int Id = -1;            // while it touches
    bool IsIgnored = false; // one finger too many, until it lets go
    Vector2 Position{0};
    int TapCount = 1;
    Vector2 RestPlace{0};
    double RestsSince = 0;
};

struct Tap {
    Vector2 Position{0};
    double Time = -1;
    int Count = 0;
};

struct KeyState {
    bool IsHeld = false, WentDown = false, WasReleased = false; // as the frame sees it
    bool NextDown = false, NextUp = false, IsPressed = false;   // what came in since
};

RuntimeScoped<std::vector<Hand>> s_Hands;
RuntimeScoped<std::vector<Finger>> s_Fingers;
RuntimeScoped<std::array<KeyState, size_t(eKey::COUNT)>> s_Keys;
RuntimeScoped<Tap> s_LastTap;

int FreeId() {
    for (int id = 0; id < Input::MAX_FINGERS; ++id) {
        const bool isTaken =
            std::any_of(s_Hands.begin(), s_Hands.end(), [id](const Hand& hand) { return hand.Id == id; }) ||
            std::any_of(s_Fingers.begin(), s_Fingers.end(),
                        [id](const Finger& finger) { return finger.Id == id; });
        if (!isTaken) return id;
    }
    return -1;
}

// A finger that moves less than this counts as resting. The distance is the same on every screen, whatever its resolution.
bool IsSamePlace(Vector2 a, Vector2 b) {
    constexpr float INCHES = 0.36f;
    return glm::distance(a, b) <= INCHES * Screen::Dpi();
}

int CountTaps(Vector2 position) {
    const bool isAgain = s_LastTap.Time >= 0 && Clock::UnscaledNow() - s_LastTap.Time <= TAP_PAUSE &&
                         IsSamePlace(position, s_LastTap.Position);
    return isAgain ? s_LastTap.Count + 1 : 1;
}

void Report(Hand& hand, eFingerPhase phase, Vector2 position) {
    const bool isNew = phase == eFingerPhase::BEGAN;
    const Vector2 movement = isNew ? Vector2(0) : position - hand.Position;
    if (isNew || !IsSamePlace(position, hand.RestPlace)) {
        hand.RestPlace = position;
        hand.RestsSince = Clock::UnscaledNow();
    }
    const double rest = Clock::UnscaledNow() - hand.RestsSince;
    s_Fingers.push_back(
        {hand.Id, phase, position, movement, isNew ? 0 : Clock::UnscaledDelta(), hand.TapCount, rest});
    hand.Position = position;
}

// An event of a pointer that doesn't touch yet. False: it has to wait for the next frame.
bool Begin(Hand& hand, const Event& event) {
    if (event.Touch != Input::eTouch::DOWN || hand.IsIgnored) {
        if (event.Touch == Input::eTouch::UP || event.Touch == Input::eTouch::CANCEL) hand.IsIgnored = false;
        return true;
    }
    const auto touching =
        std::count_if(s_Hands.begin(), s_Hands.end(), [](const Hand& h) { return h.Id >= 0; });
    if (InputAccess::IsOneFinger() && touching > 0) {
        Hand& other = *std::ranges::find_if(s_Hands, [](const Hand& h) { return h.Id >= 0; });
        if (Clock::UnscaledNow() - other.RestsSince < Input::REST) {
            hand.IsIgnored = true;
            return true;
        }
        other.Waiting.insert(other.Waiting.begin(), {Input::eTouch::CANCEL, other.Position});
        return false; // it is the one finger from the next frame on
    }
    const int id = FreeId();
    if (id < 0) {
        if (touching < Input::MAX_FINGERS) return false; // an id is free in the next frame
        hand.IsIgnored = true;
        return true;
    }
    hand.Id = id;
    hand.TapCount = CountTaps(event.Position);
    Report(hand, eFingerPhase::BEGAN, event.Position);
    return true;
}

void End(Hand& hand, const Event& event) {
    const bool isLifted = event.Touch == Input::eTouch::UP;
    Report(hand, isLifted ? eFingerPhase::ENDED : eFingerPhase::CANCELED, event.Position);
    if (isLifted) s_LastTap = {event.Position, Clock::UnscaledNow(), hand.TapCount};
    hand.Id = -1;
}

void TakeEvents(Hand& hand) {
    size_t taken = 0;
    if (hand.Id < 0) {
        while (taken < hand.Waiting.size() && hand.Id < 0 && Begin(hand, hand.Waiting[taken])) ++taken;
    } else {
        Vector2 position = hand.Position;
        bool hasEnded = false;
        while (taken < hand.Waiting.size() && !hasEnded) {
            const Event& event = hand.Waiting[taken++];
            if (event.Touch == Input::eTouch::MOVE) {
                position = event.Position;
            } else if (event.Touch != Input::eTouch::DOWN) {
                End(hand, event);
                hasEnded = true;
            }
        }
        if (!hasEnded)
            Report(hand, position == hand.Position ? eFingerPhase::STATIONARY : eFingerPhase::MOVED,
                   position);
    }
    hand.Waiting.erase(hand.Waiting.begin(), hand.Waiting.begin() + taken);
}

void NextFrame() {
    s_Fingers.clear();
    for (Hand& hand : s_Hands) TakeEvents(hand);
    std::erase_if(s_Hands,
                  [](const Hand& hand) { return hand.Id < 0 && hand.Waiting.empty() && !hand.IsIgnored; });

    for (KeyState& key : s_Keys) {
        key.WentDown = std::exchange(key.NextDown, false);
        key.WasReleased = std::exchange(key.NextUp, false);
        key.IsHeld = key.IsPressed;
    }
}

// A frame takes only one press or release. On a slow device, a queue of quick taps would be played for seconds and delay the
// next tap that counts. So at most two taps wait, and older ones are dropped.
void ForgetOldTaps(Hand& hand) {
    const auto isPress = [](const Event& event) { return event.Touch == Input::eTouch::DOWN; };
    const auto first = std::ranges::find_if(hand.Waiting, isPress);
    if (first == hand.Waiting.end()) return;
    const auto second = std::find_if(first + 1, hand.Waiting.end(), isPress);
    if (second != hand.Waiting.end()) hand.Waiting.erase(first, second);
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

bool Input::WentDown(eKey key) { return State(key).WentDown; }
bool Input::WasReleased(eKey key) { return State(key).WasReleased; }
bool Input::IsHeld(eKey key) { return State(key).IsHeld; }

void Input::Touch(uint64_t source, eTouch touch, Vector2 position) {
    auto hand =
        std::find_if(s_Hands.begin(), s_Hands.end(), [&](const Hand& h) { return h.Source == source; });
    if (hand == s_Hands.end()) {
        if (touch != eTouch::DOWN) return; // a mouse that only moves
        hand = s_Hands.insert(s_Hands.end(), Hand{source});
    }
    if (touch == eTouch::DOWN) ForgetOldTaps(*hand);
    hand->Waiting.push_back({touch, position});
}

void Input::Key(eKey key, bool isDown) {
    KeyState& state = State(key);
    if (state.IsPressed == isDown) return; // a held key repeats itself
    state.IsPressed = isDown;
    (isDown ? state.NextDown : state.NextUp) = true;
}

void Input::CancelAll() {
    for (Hand& hand : s_Hands)
        hand.Waiting.push_back(
            {eTouch::CANCEL, hand.Waiting.empty() ? hand.Position : hand.Waiting.back().Position});
    for (int key = 0; key < int(eKey::COUNT); ++key) Key(eKey(key), false);
}

} // namespace engine
