#pragma once
// Whether a search advertisement led to this installation. A plugin of the phone, where there is one, sends the result as
// messages to the object with this class's name. It becomes user properties; the plugin's token is sent to the network once.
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

    engine::Event<const engine::Table&, bool> Result; // the attributes, when an advertisement was tapped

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
