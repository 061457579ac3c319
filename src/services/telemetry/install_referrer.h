#pragma once
// Where an installation came from. The phone's store reports it once; the game reports it in every run in which it is
// known.
#include "engine/objects/event.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Plumo::Telemetry::GooglePlay {

struct GooglePlayInstallReferrerDetails {
    bool GooglePlayInstant = false;
    int64_t InstallBeginTimestampSeconds = 0;
    std::string InstallReferrer;
    int64_t ReferrerClickTimestampSeconds = 0;
};

// What the phone's plugin calls back, on the main thread.
class GooglePlayInstallReferrerClientProxy : public engine::Object {
public:
    virtual void OnServiceConnected() = 0;
    virtual void OnServiceDisconnected() = 0;
    virtual void OnServiceUnavailable() = 0;
    virtual void OnFeatureUnsupported() = 0;
    virtual void OnDeveloperError() = 0;
};

class GooglePlayInstallReferrerClient final : public GooglePlayInstallReferrerClientProxy {
public:
    static constexpr const char* REFERRER_DETAILS_JSON = "ReferrerDetailsJson"; // a preference
    static constexpr const char* PLUGIN = "com.plumo.telemetry.GooglePlayInstallReferrerClient";

    GooglePlayInstallReferrerClient();
    engine::Event<const GooglePlayInstallReferrerDetails&> DetailsReceived;
    void RequestDetails(); // known ones are received at once

    void OnServiceConnected() override;
    void OnServiceDisconnected() override;
    void OnServiceUnavailable() override;
    void OnFeatureUnsupported() override;
    void OnDeveloperError() override;

private:
    bool IsConnected() const;
    void RefreshReferrerDetails();

    std::optional<GooglePlayInstallReferrerDetails> m_Details;
    bool m_IsConnecting = false;
};

class GooglePlayTelemetry final : public engine::Object {
public:
    void LogInstallReferrerDetails();

private:
    void OnInstallReferrerDetailsReceived(const GooglePlayInstallReferrerDetails& details);
    GooglePlayInstallReferrerClient m_InstallReferrerClient;
};

} // namespace Plumo::Telemetry::GooglePlay
