#pragma once
// Keeps an advertisement ready after each full interval without any.
#include "ads/ad_services.h"
#include "core/patterns/singleton.h"
#include "engine/objects/per_run.h"

namespace Plumo::Advertisements {

class TimedAdService final : public Singleton<TimedAdService> {
public:
    inline static engine::PerRun<engine::Event<const std::string&>> TimedAdReady; // with its place
    TimedAdService();
    void Init(); // begins when the next one has ended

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
