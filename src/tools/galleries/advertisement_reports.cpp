/*
 * Turns events of the advertising code into lines of the console. Preload results and failures are
 * subscribed to on start, the statuses of the services only once the helper reports that
 * advertisements are ready. Each handler picks a level and passes its text on; nothing is kept
 * here.
 */
#include "tools/galleries/advertisement_reports.h"

#include "ads/advertisement_helper.h"
#include "tools/debug/advertisement_console.h"

namespace Plumo::Advertisements {

using Debugging::AdvertisementConsole;
using eLevel = AdvertisementConsole::eLevel;

REGISTER_TYPE(AdvertisementReports)

void AdvertisementReports::OnStart() {
    // Comes before the subscriptions, so recording is already on when the first event arrives.
    AdvertisementConsole::SetRecording(true);
    AdvertisementHelper::OnPreloadResult.Add(this, &AdvertisementReports::OnPreloaded);
    AdvertisementHelper::OnAdFailure.Add(this, &AdvertisementReports::OnFailure);
    AdvertisementHelper::OnAdvertisementsReady({this, &AdvertisementReports::ListenToServices});
}

void AdvertisementReports::ListenToServices() {
    AdvertisementStatusHandler::RegisterAdvertisementCallbacks({this, &AdvertisementReports::OnStatus});
}

// Goes by the end of the status's name, so a name such as LOAD_FAILED counts as an error. Names
// with none of these endings are mere information.
static eLevel LevelOf(std::string_view status) {
    return status.ends_with("FAILED")                                     ? eLevel::ERROR
           : status.ends_with("TIME_OUT")                                 ? eLevel::WARNING
           : status.ends_with("SUCCESS") || status.ends_with("DISPLAYED") ? eLevel::SUCCESS
                                                                          : eLevel::INFO;
}

void AdvertisementReports::OnStatus(AdStatusListener& listener) {
    const std::string status(engine::NameOf(listener.Status()));
    // The name comes from the service whose listener is this very object; if none matches, nothing
    // is logged.
    for (const auto& service : AdvertisementHelper::RegisteredServices())
        if (&service->Listener() == &listener)
            AdvertisementConsole::LogMessage(LevelOf(status), service->ServiceName() + ": " + status);
}

void AdvertisementReports::OnPreloaded(bool success, const std::string& location) {
    AdvertisementConsole::LogMessage(success ? eLevel::SUCCESS : eLevel::WARNING,
                                     (success ? "loaded for " : "nothing to load for ") + location);
}

void AdvertisementReports::OnFailure() {
    AdvertisementConsole::LogMessage(eLevel::WARNING, "nothing was shown");
}

} // namespace Plumo::Advertisements
