#pragma once
// What the save manager reports: trouble with its files, and an installation's first launch.
#include "engine/objects/names.h"
#include "services/telemetry/telemetry_parameters.h"

#include <exception>
#include <string_view>

namespace Plumo {

class InvalidSignatureException;

enum class eEventType {
    MISMATCHED_HASH,
    MISMATCHED_LEGACY_HASH,
    HASH_WRITE_EXCEPTION,
    SAVE_FILE_WRITE_EXCEPTION,
    HASH_READ_EXCEPTION,
    SAVE_FILE_READ_EXCEPTION,
    MODULE_UPDATE_SUCCESS,
    MODULE_UPDATE_FAILURE,
    LEGACY_LOADING_FAILURE
};
ENUM_NAMES(eEventType, MISMATCHED_HASH, MISMATCHED_LEGACY_HASH, HASH_WRITE_EXCEPTION,
           SAVE_FILE_WRITE_EXCEPTION, HASH_READ_EXCEPTION, SAVE_FILE_READ_EXCEPTION, MODULE_UPDATE_SUCCESS,
           MODULE_UPDATE_FAILURE, LEGACY_LOADING_FAILURE)

namespace SaveManagerTelemetry {

using PlumoStudios::Telemetry::Parameters;

constexpr const char* FIRST_LAUNCH_EVENT = "FirstLaunch"; // the saved key, too
constexpr const char* NEW_INSTALL_KEY = "PlumoNewInstall";

// `logType` names the kind of file. Each report also gives a line in the log.
void SendEvent(std::string_view logType, eEventType eventType, Parameters parameters = {});
void SendException(std::string_view logType, eEventType eventType, const std::exception& exception);
void SendException(std::string_view logType, const InvalidSignatureException& exception);

void SendFirstLaunchEvent(); // once an installation
void LogNewInstall();        // the same, or that an earlier one was found again

} // namespace SaveManagerTelemetry
} // namespace Plumo
