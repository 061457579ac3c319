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

constexpr uint32_t NEW_YEAR = 3913056000; // 2024-01-01 since 1900

struct Caller : engine::Object {
    void Hear(double time) {
        Heard += DateTime::ToInvariantText(time) + (time > std::floor(time) ? ".5 " : " ");
    }
    void Miss() { Heard += "timeout "; }
    std::string Heard;
};

std::string Changed(std::string reply, size_t at, char byte) {
    reply[at] = byte;
    return reply;
}

// What a caller hears when the server answers so.
std::string Ask(const std::vector<std::string>& replies, int* requests = nullptr,
                const std::string& host = "127.0.0.1") {
    engine::Runtime runtime;
    TimeServer server(replies);
    NtpClient client;
    Caller caller, second;
    client.SetServer(host, server.Port());
    const engine::Callback<double> hear(&caller, &Caller::Hear);
    const engine::Callback<> miss(&caller, &Caller::Miss);
    client.RequestInternetTime(hear, miss, 0.15f);
    client.RequestInternetTime(hear, miss, 0.15f);
    client.RequestInternetTime({&second, &Caller::Hear}, nullptr, 0.15f);
    for (int i = 0; i < 20000 && caller.Heard.empty(); ++i, usleep(500)) runtime.Frame();
    EXPECT_EQ(second.Heard, caller.Heard == "timeout " ? "" : caller.Heard)
        << "one request serves all callers";
    if (requests) *requests = server.Requests();
    return caller.Heard;
}

} // namespace

TEST(NetworkTimeThreads, ABadAnswerIsAskedAgainUntilARightOneComes) {
    const std::string right = TimeServer::Response(NEW_YEAR, 1u << 31);
    int requests = 0;
    EXPECT_EQ(Ask({"", right.substr(0, 40), Changed(right, 0, char(0xE4)), Changed(right, 0, 0x23), right},
                  &requests),
              "01/01/2024 00:00:00.5 ");
    EXPECT_EQ(requests, 5) << "silent, short, a clock that isn't set, no server, right";
    EXPECT_EQ(Ask({TimeServer::Response(NEW_YEAR + 13 * 365 * 86400)}), "12/28/2036 00:00:00 ")
        << "counted anew";
}

TEST(NetworkTimeThreads, FiveBadAnswersEndTheRequest) {
    const std::string right = TimeServer::Response(NEW_YEAR);
    int requests = 0;
    EXPECT_EQ(Ask({Changed(right, 1, 0), Changed(right, 1, 16), TimeServer::Response(0),
                   Changed(right, 24, 1), "", right},
                  &requests),
              "timeout ");
    EXPECT_EQ(requests, 5);
    LogCapture log;
    EXPECT_EQ(Ask({right}, nullptr, "no.such.host.invalid"), "timeout ");
    EXPECT_NE(log.Take().find("no.such.host.invalid"), std::string::npos);
}
