#pragma once
// A clock for decisions that must not depend on the device's clock, which users can change. Once a time server has
// answered, it gives the server's time plus the time since then; until then, the device's clock.
//
// The time is trusted while it agrees with the last response within an error margin, and that response isn't too many
// refresh intervals old. Both survive restarts, in the signed save file. A request is sent at start, on return from
// the background, when the internet can be reached again, and each interval while the time isn't trusted.
#include "core/patterns/singleton.h"
#include "core/time/network_time.h"
#include "engine/objects/runtime_scoped.h"

#include <memory>
#include <string>

namespace Plumo {

class ValidatedTimeConfiguration;

class ValidatedTime final : public SingletonComponent<ValidatedTime> {
public:
    static constexpr const char* SECONDS_KEY = "SecondsSinceServerResponse";
    static constexpr const char* SERVER_TIME_KEY = "UtcServerTime";

    static double UtcTime(); // seconds since 1970, as in DateTime
    static void SetUtcTime(double time);
    static double LocalTime();
    static bool IsTrusted();
    // Raised with the new state when a response changes it, but not when trust expires.
    inline static engine::RuntimeScoped<engine::Event<bool>> TrustChanged;
    static std::string ToText();

    static void SetServer(std::string hostName, int port); // in place of the public one

    void Initialize() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;
    void OnPause(bool isPaused) override;

private:
    void DeclareKeys();
    void Refresh();
    void OnResponse(double time);
    void OnReachabilityChanged(bool isReachable);
    bool IsTrusted(double serverTime, int secondsSinceResponse) const;

    std::shared_ptr<ValidatedTimeConfiguration> m_Configuration;
    NtpClient m_NtpClient;
    bool m_HasReceivedServerResponse = false;
    bool m_AreKeysDeclared = false;
    double m_ReferenceTime = 0;      // the time ...
    double m_ReferenceTimestamp = 0; // ... when the engine's clock showed this
    int64_t m_LastSecond = -1;
};

} // namespace Plumo
