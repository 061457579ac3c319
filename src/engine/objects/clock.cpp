/*
 * Advances game time once a frame, from a steady system clock or, in virtual time, by a fixed
 * length. Begin resets the shared state; then each NextFrame measures or sets the frame's length
 * and derives the deltas and sums from it. Delta, Now and their variants return these stored
 * values, so they agree within a frame. Real and Utc read the system's clocks unless time is
 * virtual.
 */
#include "engine/objects/clock.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <thread>

namespace engine {

namespace {

struct State {
    bool IsVirtual = true;
    double RealNow = 0, LastReal = 0; // seconds since the start
    double Delta = 0, Unscaled = 0, Unclamped = 0, Now = 0, UnscaledNow = 0;
    double UtcOffset = 0; // added to the system's clock; in virtual time, to Real()
    double FrameLength = 0;
    float Scale = 1;
    uint64_t Frame = 0;
    int Held = 0; // open requests that virtual time must not outrun
    int ZoneOffset = 0;
    bool HasZone = false;
};
State s_State;
double s_Start = 0;

double Read(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}
#ifdef CLOCK_BOOTTIME
constexpr clockid_t STEADY = CLOCK_BOOTTIME; // also counts while the device sleeps
#else
constexpr clockid_t STEADY = CLOCK_MONOTONIC;
#endif
double SinceStart() { return Read(STEADY) - s_Start; }

} // namespace

void Clock::Begin(bool isVirtual, double utc) {
    s_State = {};
    s_State.IsVirtual = isVirtual;
    s_Start = Read(STEADY);
    // Without a given time, real time keeps offset 0 and follows the system, while virtual time
    // starts at the system's present time.
    if (isVirtual || utc > 0) SetUtc(utc > 0 ? utc : Read(CLOCK_REALTIME));
}

void Clock::NextFrame() {
    const double real = SinceStart();
    double length = real - s_State.LastReal;
    if (s_State.IsVirtual) {
        const double frame = s_State.FrameLength > 0 ? s_State.FrameLength : 1.0 / 60;
        // Holds virtual time back for open requests: after 4 ms of work, a frame of 10 ms sleeps
        // for 6 ms.
        if (s_State.Held > 0 && length < frame)
            std::this_thread::sleep_for(std::chrono::duration<double>(frame - length));
        length = frame;
    }
    // In virtual time, read again after the sleep, which would otherwise count towards the next
    // frame's length.
    s_State.LastReal = s_State.IsVirtual ? SinceStart() : real;
    s_State.RealNow += length;
    // A real frame of 1 s at scale 2 gives Unscaled 0.25, Delta 0.5 and Unclamped 2.
    s_State.Unscaled = std::min(length, MAX_FRAME_SECONDS);
    s_State.Delta = s_State.Unscaled * s_State.Scale;
    s_State.Unclamped = length * s_State.Scale;
    s_State.UnscaledNow += s_State.Unscaled;
    s_State.Now += s_State.Delta;
    ++s_State.Frame;
}

void Clock::SkipBackground() { s_State.LastReal = SinceStart(); }

float Clock::Delta() { return float(s_State.Delta); }
float Clock::UnscaledDelta() { return float(s_State.Unscaled); }
double Clock::UnclampedDelta() { return s_State.Unclamped; }
double Clock::Now() { return s_State.Now; }
double Clock::UnscaledNow() { return s_State.UnscaledNow; }
double Clock::Real() { return s_State.IsVirtual ? s_State.RealNow : SinceStart(); }
uint64_t Clock::Frame() { return s_State.Frame; }
float Clock::Scale() { return s_State.Scale; }
void Clock::SetScale(float scale) { s_State.Scale = std::max(scale, 0.0f); }
bool Clock::IsVirtual() { return s_State.IsVirtual; }

double Clock::Utc() {
    return s_State.UtcOffset + (s_State.IsVirtual ? s_State.RealNow : Read(CLOCK_REALTIME));
}
// Shifts by the difference: at offset 100 and Utc 105, setting 200 adds 95, and Utc then gives
// 200.
void Clock::SetUtc(double utc) { s_State.UtcOffset += utc - Utc(); }

int Clock::ZoneOffset(double utc) {
    if (s_State.HasZone) return s_State.ZoneOffset;
    const time_t seconds = time_t(utc);
    tm local{};
    localtime_r(&seconds, &local);
    return int(local.tm_gmtoff);
}
void Clock::SetZoneOffset(int seconds) {
    s_State.HasZone = true;
    s_State.ZoneOffset = seconds;
}

void Clock::SetFrameLength(double seconds) { s_State.FrameLength = seconds; }
// Stops at 0, so that a surplus closing can't cancel a later opening.
void Clock::LimitToRealTime(int change) { s_State.Held = std::max(0, s_State.Held + change); }

} // namespace engine
