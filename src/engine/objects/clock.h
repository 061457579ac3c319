#pragma once
// The only clock. Game code never asks the system for the time, so that tests and rehearsals can control it.
//
// A frame counts as at most 0.25 s, and time in the background doesn't count. In virtual time every frame is 1/60 s long,
// however long its work takes.
#include <cstdint>

namespace engine {

class Clock {
public:
    static constexpr double MAX_FRAME_SECONDS = 0.25;

    static float Delta();         // seconds of this frame in game time
    static float UnscaledDelta(); // the same whatever the scale
    // Like Delta, but without the limit of 0.25 s: for what keeps in step with a playing sound
    static double UnclampedDelta();
    static double Now(); // game time since the start, at this frame
    static double UnscaledNow();
    // Real seconds since the start, running on within the frame and while the device sleeps; virtual in virtual time.
    static double Real();
    static uint64_t Frame();
    static float Scale();
    static void SetScale(float scale);

    // The device's clock: seconds since 1970, and the local zone's offset from UTC in seconds at that moment.
    static double Utc();
    static int ZoneOffset(double utc);

    // --- For the host, tests and rehearsals
    static void Begin(bool isVirtual, double utc); // utc 0: the system's
    static void NextFrame();                       // called by the loop
    static void SkipBackground();                  // the time since the last frame doesn't count
    static bool IsVirtual();
    static void SetUtc(double utc); // goes on from there, and follows changes of the system's clock
    static void SetZoneOffset(int seconds);
    // In virtual time: how long a frame is; 0 means 1/60 s.
    static void SetFrameLength(double seconds);
    // While the sum of the changes is above 0, virtual time runs no faster than real time: +1 when a request or socket
    // opens, -1 when it closes.
    static void LimitToRealTime(int change);
};

} // namespace engine
