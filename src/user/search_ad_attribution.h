#pragma once
// Whether a search advertisement led to this installation. A plugin of the phone, where there is one, sends its findings
// to the object of this name. They become properties of the user; its token goes to the network once.
#include "core/patterns/singleton.h"
#include "engine/objects/value.h"

#include <string>

namespace PlumoStudios::Configurations {
class DynamicConfiguration;
}

namespace Plumo::PlumoNetwork::Telemetry {

class SearchAdAttributionDetailsListener final
    : public SingletonComponent<SearchAdAttributionDetailsListener> {
public:
    static void Describe(engine::Type<SearchAdAttributionDetailsListener>& type);

    engine::Event<const engine::Table&, bool> Result; // the findings, when an advertisement was tapped

    void Initialize() override;
    void OnUserReady(); // a token that came before the network's user is sent now

private:
    // --- Messages of the plugin
    void AttributionTokenReceived(std::string token);
    void AdAttributionDetailsJson(std::string attributionJson);
    void UserLimitedAdTracking(std::string adTrackingLimited);

    void OnServerResponseReceived(PlumoStudios::Configurations::DynamicConfiguration& configuration);

    std::string m_PendingToken;
};

} // namespace Plumo::PlumoNetwork::Telemetry
