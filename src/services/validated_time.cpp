/*
 * Computes the time from a reference pair: a time, and the engine clock's reading when it was set.
 * Refresh takes the pair from the device's clock until a response has been accepted, and asks the
 * time server. OnResponse saves the server's time, sets its age to 0 and moves the reference.
 * OnFrame raises the saved age at each interval and asks again once trust is lost.
 */
#include "services/validated_time.h"

#include "core/texts/dorizuv.h"
#include "core/texts/text.h"
#include "core/time/date_time.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "platform/internet_reachability.h"
#include "services/saving/save_manager.h"
#include "services/validated_time_configuration.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

using PlumoStudios::Configurations::DynamicConfiguration;

REGISTER_TYPE(ValidatedTime)
LOAD_HOOK(0, ValidatedTime::PrewarmInstance)

namespace {

// The two values are texts in the save manager. Saving takes a frame or two; without a save manager nothing is kept.
void Store(const char* key, std::string text) {
    if (!SaveManager::IsInstanceNull()) SaveManager::Instance().SaveThreadSafe(key, std::move(text));
}

// A missing text and one that can't be parsed both give the default, so callers see no exception
// from parsing.
template <class T> T LoadValue(const char* key, T (*parse)(std::string_view), T defaultValue) {
    if (SaveManager::IsInstanceNull()) return defaultValue;
    const std::string text = SaveManager::Instance().Load(key, std::string_view());
    try {
        return text.empty() ? defaultValue : parse(text);
    } catch (const std::exception&) {
        return defaultValue;
    }
}

double LoadServerTime() {
    // Without a saved response, MIN_TIME lets OnResponse accept the first later answer.
    return LoadValue(ValidatedTime::SERVER_TIME_KEY, &DateTime::Parse, DateTime::MIN_TIME);
}
int32_t LoadSeconds() {
    // The type is spelled out because a lambda isn't converted to a function pointer while T is
    // being deduced.
    return LoadValue<int32_t>(
        ValidatedTime::SECONDS_KEY, [](std::string_view text) { return ParseInt(text); }, 0);
}

} // namespace

double ValidatedTime::UtcTime() {
    if (IsInstanceNull()) return engine::Clock::Utc(); // the application is ending
    const ValidatedTime& self = Instance();
    // With a reference of 1000 set at engine time 20, engine time 50 gives 1000 + 50 - 20 = 1030.
    return self.m_ReferenceTime + engine::Clock::Real() - self.m_ReferenceTimestamp;
}

void ValidatedTime::SetUtcTime(double time) {
    // Both halves of the pair must change together, or the time would jump. Nothing is saved here,
    // so a time too far from the saved response ends trust.
    ValidatedTime& self = Instance();
    self.m_ReferenceTime = time;
    self.m_ReferenceTimestamp = engine::Clock::Real();
}

double ValidatedTime::LocalTime() { return DateTime::ToLocal(UtcTime()); }

bool ValidatedTime::IsTrusted() {
    return !IsInstanceNull() && Instance().IsTrusted(LoadServerTime(), LoadSeconds());
}

bool ValidatedTime::IsTrusted(double serverTime, int secondsSinceResponse) const {
    // The age must be below the margin: with 21600 s and steps of 300, 21300 passes and 21600
    // doesn't. The age grows only while frames run. The second test also covers the time between
    // runs, as the current time moves away from the saved one.
    return m_Configuration->ErrorMargin > secondsSinceResponse &&
           std::fabs(UtcTime() - serverTime) <= m_Configuration->ErrorMargin;
}

std::string ValidatedTime::ToText() {
    return Format("IsTrusted=\"{0}\", LocalTime=\"{1}\", UtcTime=\"{2}\"", IsTrusted(),
                  DateTime::ToInvariantText(LocalTime()), DateTime::ToInvariantText(UtcTime()));
}

void ValidatedTime::SetServer(std::string hostName, int port) {
    Instance().m_NtpClient.SetServer(std::move(hostName), port);
}

void ValidatedTime::Initialize() {
    SingletonComponent::Initialize();
    // Loaded before the first request, because OnResponse needs the margin.
    m_Configuration = DynamicConfiguration::Create<ValidatedTimeConfiguration>();
    m_Configuration->Load();
    Refresh();
}

void ValidatedTime::OnEnable() {
    PlumoInternetReachability::Instance().RegisterCallback(this, &ValidatedTime::OnReachabilityChanged);
}

void ValidatedTime::OnDisable() {
    if (!PlumoInternetReachability::IsInstanceNull())
        PlumoInternetReachability::Instance().UnRegisterCallback(this, &ValidatedTime::OnReachabilityChanged);
}

void ValidatedTime::OnPause(bool isPaused) {
    if (!isPaused) Refresh();
}

void ValidatedTime::OnReachabilityChanged(bool isReachable) {
    if (isReachable) Refresh();
}

// Delayed, because the save manager starts after this clock. The two values must be in the signed file, so that
// users can't edit them.
void ValidatedTime::DeclareKeys() {
    // Called each frame until there is a save manager; the flag then keeps the keys from being
    // added twice.
    if (m_AreKeysDeclared || SaveManager::IsInstanceNull()) return;
    m_AreKeysDeclared = true;
    SaveManager::Instance().AddEncryptedKey(SECONDS_KEY);
    SaveManager::Instance().AddEncryptedKey(SERVER_TIME_KEY);
}

void ValidatedTime::OnFrame() {
    DeclareKeys();
    // Runs once in each second that is a multiple of the interval.
    const int interval = m_Configuration->RefreshInterval;
    const auto second = int64_t(engine::Clock::Real());
    const bool isNewSecond = std::exchange(m_LastSecond, second) != second;
    // With 300, the first frame in second 300 goes on and the later ones in that second return.
    // Testing for 0 first avoids a division by zero.
    if (interval != 0 && (!isNewSecond || second % interval != 0)) return;
    // Added in 64 bits and capped, so the sum can't overflow and still fits the int32_t that
    // LoadSeconds returns.
    Store(SECONDS_KEY, std::to_string(std::min(int64_t(LoadSeconds()) + interval, int64_t(INT32_MAX))));
    if (!IsTrusted()) Refresh();
}

void ValidatedTime::Refresh() {
    // After an accepted response the reference stays, so a changed device clock no longer affects
    // it.
    if (!m_HasReceivedServerResponse) {
        m_ReferenceTime = engine::Clock::Utc();
        m_ReferenceTimestamp = engine::Clock::Real();
    }
    if (PlumoInternetReachability::Instance().IsInternetReachable())
        m_NtpClient.RequestInternetTime({this, &ValidatedTime::OnResponse}, nullptr, 1);
}

void ValidatedTime::OnResponse(double time) {
    Dorizuv::LogFormat("ValidatedTime", "NTP Time Received: {0}", DateTime::ToInvariantText(time));
    // An answer that isn't later than the saved one changes neither the time nor its age.
    if (time <= LoadServerTime()) return;
    // Asked before the lines below change the reference and the saved values, on which the result
    // depends.
    const bool wasTrusted = IsTrusted();
    m_HasReceivedServerResponse = true;
    Store(SECONDS_KEY, "0");
    Store(SERVER_TIME_KEY, DateTime::ToInvariantText(time));
    SetUtcTime(time);
    const bool isTrusted = IsTrusted(time, 0); // the values stored above can't be read yet
    if (isTrusted != wasTrusted) TrustChanged(isTrusted);
}

} // namespace Plumo
