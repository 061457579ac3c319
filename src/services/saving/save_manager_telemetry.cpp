/*
 * Reports failures of the save files and the first launch or installation. Failures go to the log
 * and to telemetry as debug events, while launches and installs are ordinary events. These are
 * sent once because a value is saved through SaveManager afterwards.
 */
#include "services/saving/save_manager_telemetry.h"

#include "core/texts/digest.h"
#include "core/texts/dorizuv.h"
#include "core/time/date_time.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"
#include "services/validated_time.h"

namespace Plumo::SaveManagerTelemetry {

using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::StoredParameters;

static std::string Today() { return DateTime::ToDayText(ValidatedTime::UtcTime()); }

void SendEvent(std::string_view logType, eEventType eventType, Parameters parameters) {
    StoredParameters all(parameters);
    all.Set("eventType", engine::NameOf(eventType));
    PlumoTelemetry::LogDebug(logType, all);
}

void SendException(std::string_view logType, eEventType eventType, const std::exception& exception) {
    Dorizuv::LogWarningFormat("SaveManager", "{0}: {1}: {2}", logType, engine::NameOf(eventType),
                              exception.what());
    SendEvent(logType, eventType, {{"EXCEPTION", exception.what()}});
}

// Reports only the values' number and length, which is enough to tell a truncated file from an edited one. The correct
// signature is shortened, because an edited file with it would be accepted.
void SendException(std::string_view logType, const InvalidSignatureException& exception) {
    const auto& embedded = exception.ExpectedSignature;
    const auto& data = exception.SignedData;
    // For example "12 keys, 340 characters".
    const std::string size =
        data ? Format("{0} keys, {1} characters", exception.KeyCount, data->size()) : "null";
    Dorizuv::LogWarningFormat(
        "SaveManager", "{0}: it was not written on this device, or was changed since ({1}).", logType, size);
    // The signature that was embedded in the file is sent whole. The computed one is cut to eight
    // Base64 characters, which show six of its bytes.
    SendEvent(logType, eEventType::MISMATCHED_HASH,
              {{"expectedSignature", embedded ? ToBase64(*embedded) : "null"},
               {"signature", ToBase64(exception.Signature).substr(0, 8) + "..."},
               {"signedData", size}});
}

void SendFirstLaunchEvent() {
    if (SaveManager::IsInstanceNull()) return;
    SaveManager& saved = SaveManager::Instance();
    // IsFirstLaunch stays true for the whole run, so the saved key is what stops a second call.
    if (!saved.IsFirstLaunch() || saved.ContainsKey(FIRST_LAUNCH_EVENT)) return;
    PlumoTelemetry::LogEvent(FIRST_LAUNCH_EVENT, {{"FIRST_LAUNCH_DATE", Today()}});
    saved.Save(FIRST_LAUNCH_EVENT, false);
}

void LogNewInstall() {
    SaveManager& saved = SaveManager::Instance();
    // Asked before the key is declared for the cloud, so only this installation's own stores
    // count; a value in the cloud would otherwise end the method here.
    if (saved.ContainsKey(NEW_INSTALL_KEY)) return;
    saved.AddCloudKey(NEW_INSTALL_KEY, false);
    // False can come from the cloud, left by an earlier installation. Load has then stored it
    // locally too, so the next start stops at the first test.
    if (!saved.Load(NEW_INSTALL_KEY, true))
        return PlumoTelemetry::LogEvent("ReInstall", {{"REINSTALL_DATE", Today()}});
    saved.Save(NEW_INSTALL_KEY, false);
    saved.SyncCloudService();
    PlumoTelemetry::LogEvent("NewInstall", {{"NEW_INSTALL_DATE", Today()}});
}

} // namespace Plumo::SaveManagerTelemetry
