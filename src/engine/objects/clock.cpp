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
State s;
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
    s = {};
    s.IsVirtual = isVirtual;
    s_Start = Read(STEADY);
    if (isVirtual || utc > 0) SetUtc(utc > 0 ? utc : Read(CLOCK_REALTIME));
}

void Clock::NextFrame() {
    const double real = SinceStart();
    double length = real - s.LastReal;
    if (s.IsVirtual) {
        const double frame = s.FrameLength > 0 ? s.FrameLength : 1.0 / 60;
        if (s.Held > 0 && length < frame)
            std::this_thread::sleep_for(std::chrono::duration<double>(frame - length));
        length = frame;
    }
    s.LastReal = s.IsVirtual ? SinceStart() : real;
    s.RealNow += length;
    s.Unscaled = std::min(length, MAX_FRAME_SECONDS);
    s.Delta = s.Unscaled * s.Scale;
    s.Unclamped = length * s.Scale;
    s.UnscaledNow += s.Unscaled;
    s.Now += s.Delta;
    ++s.Frame;
}

void Clock::SkipBackground() { s.LastReal = SinceStart(); }

float Clock::Delta() { return float(s.Delta); }
float Clock::UnscaledDelta() { return float(s.Unscaled); }
double Clock::UnclampedDelta() { return s.Unclamped; }
double Clock::Now() { return s.Now; }
double Clock::UnscaledNow() { return s.UnscaledNow; }
double Clock::Real() { return s.IsVirtual ? s.RealNow : SinceStart(); }
uint64_t Clock::Frame() { return s.Frame; }
float Clock::Scale() { return s.Scale; }
void Clock::SetScale(float scale) { s.Scale = std::max(scale, 0.0f); }
bool Clock::IsVirtual() { return s.IsVirtual; }

double Clock::Utc() { return s.UtcOffset + (s.IsVirtual ? s.RealNow : Read(CLOCK_REALTIME)); }
void Clock::SetUtc(double utc) { s.UtcOffset += utc - Utc(); }

int Clock::ZoneOffset(double utc) {
    if (s.HasZone) return s.ZoneOffset;
    const time_t seconds = time_t(utc);
    tm local{};
    localtime_r(&seconds, &local);
    return int(local.tm_gmtoff);
}
void Clock::SetZoneOffset(int seconds) {
    s.HasZone = true;
    s.ZoneOffset = seconds;
}

void Clock::SetFrameLength(double seconds) { s.FrameLength = seconds; }
void Clock::LimitToRealTime(int change) { s.Held = std::max(0, s.Held + change); }

} // namespace engine
