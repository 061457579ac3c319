// The trusted clock with the real save manager and a time server on the loopback address.
#include "core/time/date_time.h"
#include "core/time_server.h"
#include "engine/host/files.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "log_capture.h"
#include "platform/desktop_platform.h"
#include "services/saving/save_manager.h"
#include "services/validated_time.h"
#include "services/validated_time_configuration.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <optional>

using namespace Plumo;

namespace {

constexpr uint32_t NOON = 3913056000 + 12 * 3600; // 2024-01-01 12:00:00 since 1900
// An hour behind NOON, so the result shows which of the two clocks is in use.
const double DEVICE_TIME = DateTime::FromDate({2024, 1, 1, 11});

class TrustedTime : public testing::Test {
protected:
    void SetUp() override {
        // The handler added in Start is a plain function without captures, so it needs a static
        // text, which outlives a test and must be emptied here.
        s_Changes.clear();
        engine::Files::SetFolder(m_Data.Folder());
    }
    // The next launch on the same data.
    void Start(double deviceTime) {
        // The folder stays, so the new runtime finds what the last one saved. s_Changes isn't
        // cleared either and collects over the launches.
        m_Runtime.reset();
        m_Runtime.emplace(engine::RuntimeOptions{.Utc = deviceTime});
        SaveManager::Instance().Load();
        ValidatedTime::TrustChanged.Add(+[](bool isTrusted) { s_Changes += isTrusted ? "+" : "-"; });
    }
    void Run(int frames) {
        // The short sleep gives the time server real time to answer between frames.
        for (int i = 0; i < frames; ++i, usleep(200)) m_Runtime->Frame();
    }
    const TemporaryContent m_Data;
    LogCapture m_Log;
    std::optional<engine::Runtime> m_Runtime;
    static std::string s_Changes;
};
std::string TrustedTime::s_Changes;

} // namespace

TEST_F(TrustedTime, FollowsTheDeviceUntilAServerAnswersAndIsTrustedAcrossRestarts) {
    TimeServer server({TimeServer::Response(NOON), TimeServer::Response(NOON)});
    Start(DEVICE_TIME);
    ValidatedTime::SetServer("127.0.0.1", server.Port());
    EXPECT_NEAR(ValidatedTime::UtcTime(), DEVICE_TIME, 1);
    EXPECT_FALSE(ValidatedTime::IsTrusted());
    // The answer comes at an unknown frame, so this waits for the first change but gives up after
    // 2000 frames.
    for (int i = 0; i < 2000 && s_Changes.empty(); ++i) Run(1);
    EXPECT_EQ(s_Changes, "+");
    EXPECT_NEAR(ValidatedTime::UtcTime(), DEVICE_TIME + 3600, 1);
    Run(4);
    EXPECT_TRUE(ValidatedTime::IsTrusted());
    EXPECT_EQ(SaveManager::Instance().Load(ValidatedTime::SERVER_TIME_KEY, std::string_view()),
              "01/01/2024 12:00:00");
    EXPECT_TRUE(SaveManager::Instance().ContainsEncryptedKey(ValidatedTime::SERVER_TIME_KEY))
        << "signed, so that users can't edit it";
    // 7 hours is more than the default margin of 6, yet trust once given in this run holds.
    engine::Clock::SetUtc(DEVICE_TIME + 7 * 3600);
    EXPECT_TRUE(ValidatedTime::IsTrusted()) << "moving the device's clock changes nothing";

    Plumo::SetReachability(engine::eReachability::NONE);
    Start(DEVICE_TIME + 2 * 3600);
    Plumo::SetReachability(engine::eReachability::NONE);
    Run(3);
    EXPECT_TRUE(ValidatedTime::IsTrusted()) << "two hours later, without a response";
    // 19:00 on the device against the saved 12:00 is 7 hours, over the margin of 6, while the
    // 13:00 of the launch before was within it.
    Start(DEVICE_TIME + 8 * 3600);
    Plumo::SetReachability(engine::eReachability::NONE);
    Run(3);
    EXPECT_FALSE(ValidatedTime::IsTrusted()) << "seven hours off";
    EXPECT_EQ(s_Changes, "+");
}

TEST_F(TrustedTime, CountsEachIntervalOnce) {
    Start(DEVICE_TIME);
    Plumo::SetReachability(engine::eReachability::NONE);
    engine::Clock::SetFrameLength(0.25);
    // 302 seconds in frames of a quarter. An interval of 300 seconds is added in full when it
    // begins, so second 0 and second 300 give 600, and the other frames within those seconds add
    // nothing.
    for (int i = 0; i < 4 * 302; ++i) m_Runtime->Frame();
    EXPECT_EQ(SaveManager::Instance().Load(ValidatedTime::SECONDS_KEY, std::string_view()), "600")
        << "seconds 0 and 300";
}

TEST(ValidatedTimeConfigurations, ReadAMarginInParts) {
    const engine::Runtime runtime;
    const auto configuration = engine::Asset::Create<ValidatedTimeConfiguration>();
    EXPECT_EQ(configuration->ErrorMargin, 6 * 3600);
    configuration->LoadFromJsonString(
        R"({"ErrorMargin": {"Hours": 2, "Minutes": 1}, "RefreshInterval": 10})");
    EXPECT_EQ(configuration->ErrorMargin, 2 * 3600 + 60);
    EXPECT_EQ(configuration->RefreshInterval, 10);
    // The unusable margin goes back to the default of 6 hours, not to the 2 hours and 1 minute
    // loaded before.
    configuration->LoadFromJsonString(R"({"ErrorMargin": "long", "RefreshInterval": 20})");
    EXPECT_EQ(configuration->ErrorMargin, 6 * 3600);
    EXPECT_EQ(configuration->RefreshInterval, 20) << "an invalid value affects no other";
}
