#pragma once
// Fingers and keys, as the game sees them: a list that stands still for one frame.
//
// A finger has at most one event a frame, so that nothing is lost however slow a frame is: who presses and
// lets go within one frame is seen to press in this one and to let go in the next. Ids are small and used
// again. The mouse is a finger. Positions are pixels from the lower left corner.
//
// Everything enters by the same door (Touch and Key): the window, rehearsals and tests.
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
    double Rest = 0;     // seconds for which it has stayed in its place, give or take 9 mm
};

enum class eKey { ESCAPE, RETURN, TAB, SPACE, BACKSPACE, UP, DOWN, LEFT, RIGHT, COUNT };
ENUM_NAMES(eKey, ESCAPE, RETURN, TAB, SPACE, BACKSPACE, UP, DOWN, LEFT, RIGHT)

class Input {
public:
    static constexpr int MOST_FINGERS = 10;
    // Seconds after which a finger that stays in its place gives way to the next, and after which it taps nothing when
    // it is lifted: it may only hold the device.
    static constexpr double REST = 0.5, LONGEST_TAP = 3;

    static std::span<const Finger> Fingers(); // this frame's events, the longest held first
    static bool HasRested(int finger, double seconds = REST);

    static double TimeOfLastTap(); // when a finger last let go; below 0 while none has

    // The phone's back key is ESCAPE.
    static bool WentDown(eKey key); // in this frame
    static bool WasReleased(eKey key);
    static bool IsHeld(eKey key);

    // --- The door. `source` tells fingers apart for as long as they touch; any number will do.
    enum class eTouch { DOWN, MOVE, UP, CANCEL };
    static constexpr uint64_t MOUSE = ~uint64_t(0);
    static void Touch(uint64_t source, eTouch touch, Vector2 position);
    static void Key(eKey key, bool isDown);
    // A screen that wants a single finger, such as a question for grown-ups, says so while it is there. Further fingers
    // are then nobody's until they let go, but one that rests gives way to the next.
    class OneFinger {
    public:
        OneFinger() { ++s_Holders; }
        ~OneFinger() { --s_Holders; }
        OneFinger(const OneFinger&) = delete;
    };
    // When the application loses the focus: every finger is cancelled and every key let go.
    static void CancelAll();

private:
    friend struct InputAccess;
    inline static int s_Holders = 0;
};

} // namespace engine
