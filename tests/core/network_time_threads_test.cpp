// The time server's client against a real server. These run under the thread sanitiser too.
#include "core/time/date_time.h"
#include "core/time/network_time.h"
#include "core/time_server.h"
#include "engine/objects/runtime.h"
#include "log_capture.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Plumo;

namespace {

// Drives the time client over the loopback address against a server given a list of prepared
// replies. RequestTime sets up runtime, server and client anew, runs frames until a callback has
// written to the caller's Results, and returns that text for the tests to compare. WithByte spoils
// one byte of a valid reply to make an invalid one.
constexpr uint32_t NEW_YEAR = 3913056000; // 2024-01-01 since 1900

struct Caller : engine::Object {
    void OnTime(double time) {
        // The text has whole seconds only, so a fraction is marked here; 1u << 31 is half of 2^32
        // and thus half a second.
        Results += DateTime::ToInvariantText(time) + (time > std::floor(time) ? ".5 " : " ");
    }
    void OnTimeout() { Results += "timeout "; }
    std::string Results;
};

std::string WithByte(std::string reply, size_t at, char byte) {
    reply[at] = byte;
    return reply;
}

// Returns what the callbacks get when the server sends these replies.
std::string RequestTime(const std::vector<std::string>& replies, int* requests = nullptr,
                        const std::string& host = "127.0.0.1") {
    engine::Runtime runtime;
    TimeServer server(replies);
    NtpClient client;
    Caller caller, second;
    client.SetServer(host, server.Port());
    const engine::Callback<double> onTime(&caller, &Caller::OnTime);
    const engine::Callback<> onTimeout(&caller, &Caller::OnTimeout);
    client.RequestInternetTime(onTime, onTimeout, 0.15f);
    client.RequestInternetTime(onTime, onTimeout, 0.15f);
    client.RequestInternetTime({&second, &Caller::OnTime}, nullptr, 0.15f);
    // Gives up after 20000 sleeps of 0.5 ms, about 10 seconds, if no callback comes.
    for (int i = 0; i < 20000 && caller.Results.empty(); ++i, usleep(500)) runtime.Frame();
    EXPECT_EQ(second.Results, caller.Results == "timeout " ? "" : caller.Results)
        << "one request serves all callers";
    if (requests) *requests = server.Requests();
    return caller.Results;
}

} // namespace

TEST(NetworkTimeThreads, InvalidResponsesAreRetriedUntilAValidOne) {
    const std::string right = TimeServer::Response(NEW_YEAR, 1u << 31);
    int requests = 0;
    EXPECT_EQ(RequestTime(
                  {"", right.substr(0, 40), WithByte(right, 0, char(0xE4)), WithByte(right, 0, 0x23), right},
                  &requests),
              "01/01/2024 00:00:00.5 ");
    EXPECT_EQ(requests, 5) << "no response, too short, clock not synchronised, wrong mode, valid";
    // 13 * 365 days lead to 4323024000, which is past 2^32 and wraps to 28056704; the four leap
    // days put the date at 28 December.
    EXPECT_EQ(RequestTime({TimeServer::Response(NEW_YEAR + 13 * 365 * 86400)}), "12/28/2036 00:00:00 ")
        << "the timestamps have wrapped around";
}

TEST(NetworkTimeThreads, TheRequestEndsAfterFiveInvalidResponses) {
    const std::string right = TimeServer::Response(NEW_YEAR);
    int requests = 0;
    // Byte 1 is the stratum, refused at 0 and 16. The sixth reply is valid but must not be asked
    // for.
    EXPECT_EQ(RequestTime({WithByte(right, 1, 0), WithByte(right, 1, 16), TimeServer::Response(0),
                           WithByte(right, 24, 1), "", right},
                          &requests),
              "timeout ");
    EXPECT_EQ(requests, 5);
    LogCapture log;
    EXPECT_EQ(RequestTime({right}, nullptr, "no.such.host.invalid"), "timeout ");
    EXPECT_NE(log.Take().find("no.such.host.invalid"), std::string::npos);
}
