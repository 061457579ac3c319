#pragma once
// Touches and keys as the game sees them: a snapshot that doesn't change during a frame.
//
// A finger has at most one event a frame, so that slow frames lose nothing: when it is pressed and released within one frame,
// the game sees the press in this frame and the release in the next. Ids are small and reused. The mouse is a finger.
// Positions are pixels from the lower left corner.
//
// All events come in through Touch and Key: those of the window, of rehearsals and of tests.
#include "engine/objects/names.h"
#include "engine/objects/vectors.h"

#include <cstdint>
#include <span>

namespace engine {

enum class eFingerPhase { BEGAN, MOVED, STATIONARY, ENDED, CANCELED };

struct Finger {
    int Id = 0; // 0..9
    eFingerPhase Phase = eFingerPhase::BEGAN;
    Vector2 Position{0};
    Vector2 Movement{0}; // since its previous event
    float Time = 0;      // seconds since its previous event; 0 when it begins
    int TapCount = 1;    // 2 when it came down soon after a tap in the same place, and so on
    double Rest = 0;     // seconds for which it has stayed within 9 mm
};

enum class eKey { ESCAPE, RETURN, TAB, SPACE, BACKSPACE, UP, DOWN, LEFT, RIGHT, COUNT };
ENUM_NAMES(eKey, ESCAPE, RETURN, TAB, SPACE, BACKSPACE, UP, DOWN, LEFT, RIGHT)

class Input {
public:
    static constexpr int MAX_FINGERS = 10;
    // A finger that doesn't move may only be holding the device. After REST_SECONDS the next finger may replace it (see
    // SingleTouchMode); after MAX_TAP_SECONDS its release is no tap.
    static constexpr double REST_SECONDS = 0.5, MAX_TAP_SECONDS = 3;

    static std::span<const Finger> Fingers(); // this frame's events, the longest held first
    static bool HasRested(int finger, double seconds = REST_SECONDS);

    static double TimeOfLastTap(); // when a finger was last lifted; below 0 before the first time

    // The phone's back key is ESCAPE.
    static bool WasPressed(eKey key); // in this frame
    static bool WasReleased(eKey key);
    static bool IsHeld(eKey key);

    // --- Incoming events. `source` tells fingers apart for as long as they touch; any number will do.
    enum class eTouch { DOWN, MOVE, UP, CANCEL };
    static constexpr uint64_t MOUSE = ~uint64_t(0);
    static void Touch(uint64_t source, eTouch touch, Vector2 position);
    static void Key(eKey key, bool isDown);
    // Single-touch mode, while one of these exists: for screens such as a question for grown-ups. Further fingers are ignored
    // until they are lifted. But when the first finger has rested for REST_SECONDS, the next one replaces it.
    class SingleTouchMode {
    public:
        SingleTouchMode() { ++s_Count; }
        ~SingleTouchMode() { --s_Count; }
        SingleTouchMode(const SingleTouchMode&) = delete;
        static bool IsOn() { return s_Count > 0; }

    private:
        inline static int s_Count = 0;
    };
    // When the application loses the focus: cancels every finger and releases every key.
    static void CancelAll();
};

} // namespace engine
