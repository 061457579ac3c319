#pragma once
// Logs the statuses of all ad services, and requests that fail, to the advertising console.
#include "engine/objects/component.h"

namespace Plumo::Advertisements {

class AdStatusListener;

class AdvertisementReports : public engine::Component {
public:
    void OnStart() override;

private:
    void ListenToServices();
    void OnStatus(AdStatusListener& listener);
    void OnPreloaded(bool success, const std::string& location);
    void OnFailure();
};

} // namespace Plumo::Advertisements
