#pragma once
// Preloads an advertisement whenever none was shown for a whole interval, and raises TimedAdReady when it is loaded.
#include "ads/ad_services.h"
#include "core/patterns/singleton.h"
#include "engine/objects/runtime_scoped.h"

namespace Plumo::Advertisements {

class TimedAdService final : public Singleton<TimedAdService> {
public:
    inline static engine::RuntimeScoped<engine::Event<const std::string&>> TimedAdReady; // with its location
    TimedAdService();
    void Init(); // the first interval begins after the next advertisement

private:
    void OnAdStatusReceived(AdStatusListener& listener);
    void RequestTimedAd();
    void CleanUpTimedAd();
    void OnUpdate() { m_AdTimer.Update(); }
    void Preload();
    void OnPreloadComplete(bool success, const std::string& location);
    Timer m_AdTimer;
};

} // namespace Plumo::Advertisements
