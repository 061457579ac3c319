#pragma once
// The one clock. Game code never asks the system for the time; tests and rehearsals move this one.
//
// A frame counts at most 0.25 s, and time in the background not at all. In virtual time a frame is 1/60 s, however long
// its work takes.
#include <cstdint>

namespace engine {

class Clock {
public:
    static constexpr double LONGEST_FRAME = 0.25;

    static float Delta();         // seconds of this frame in game time
    static float UnscaledDelta(); // the same whatever the scale
    // Like Delta, however long the frame was: for what follows a sound that goes on
    static double WholeDelta();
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
    static void SkipBackground();                  // what passed since the last frame does not count
    static bool IsVirtual();
    static void SetUtc(double utc); // goes on from there, and follows changes of the system's clock
    static void SetZoneOffset(int seconds);
    // In virtual time: how long a frame is; 0 means 1/60 s. While something real is awaited, virtual time keeps to it.
    static void SetFrameLength(double seconds);
    static void HoldToRealTime(int change); // +1 when a request or socket opens, -1 when it closes
};

} // namespace engine
