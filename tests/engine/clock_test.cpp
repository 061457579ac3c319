#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"

#include <gtest/gtest.h>

#include <sys/syscall.h>
#include <unistd.h>

#include <ctime>

using namespace engine;

// Replaces the system's function, to simulate a device that has slept: all its clocks have gone on, except CLOCK_MONOTONIC.
static double s_Slept = 0;
extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
    const int result = int(syscall(SYS_clock_gettime, clock, time));
    if (clock != CLOCK_MONOTONIC) time->tv_sec += time_t(s_Slept);
    return result;
}

TEST(Clock, GoesOnWhileTheDeviceSleeps) {
    constexpr double NIGHT = 9 * 3600;
    Runtime runtime({.IsVirtual = false});
    const double utc = Clock::Utc(), real = Clock::Real();
    runtime.Pause(true);
    s_Slept = NIGHT;
    runtime.Pause(false);
    runtime.Frame();
    EXPECT_NEAR(Clock::Utc() - utc, NIGHT, 60);
    EXPECT_NEAR(Clock::Real() - real, NIGHT, 60);
    EXPECT_LE(Clock::Now(), 0.5) << "the game didn't play all night";
    Clock::SetUtc(1000);
    s_Slept = NIGHT + 3600; // the owner corrects the system's clock
    EXPECT_NEAR(Clock::Utc(), 1000 + 3600, 60);
    s_Slept = 0;
}
