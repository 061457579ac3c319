#pragma once
// Telemetry of the age gates, which keep children out of what is meant for grown-ups. The gate and the code that
// opens it add properties as they become known. Each event logs those that it needs, "Unknown" for the missing ones.
//
//     AgeGateTelemetry::AddProperty(AgeGateTelemetry::EntryPoint, "Settings");
//     AgeGateTelemetry::OpenGate();
//
// Properties stay until ClearAgeGateTelemetry, so a later gate reports them too.
#include <string>
#include <string_view>

namespace Plumo::Telemetry {

class AgeGateTelemetry {
public:
    static constexpr const char* EntryPoint = "entry_point";
    static constexpr const char* EntryPointDetails = "entry_point_details";
    static constexpr const char* AppName = "app_name";
    static constexpr const char* HubType = "hub_type";
    static constexpr const char* CreativeName = "creative_name";
    static constexpr const char* AppCurrentlyInstalled = "app_currently_installed";
    static constexpr const char* CloseReason = "close_reason";
    static constexpr const char* Duration = "duration";
    static constexpr const char* Attempts = "attempts";
    static constexpr const char* FirstAttemptCorrectAnswer = "attempt1_correct_answer";
    static constexpr const char* SecondAttemptCorrectAnswer = "attempt2_correct_answer";
    static constexpr const char* FirstAttemptImagesShown = "attempt1_images";
    static constexpr const char* SecondAttemptImagesShown = "attempt2_images";
    static constexpr const char* ImageAttempts = "attempt_images";
    static constexpr const char* CorrectImage = "attempt_correct_answer";
    static constexpr const char* GateType = "gate_type";
    static constexpr const char* AttemptResult = "attempt_result";
    static constexpr const char* PARENT_POSITION_NUMBER = "parent_position_number";
    static constexpr const char* REWARD_GATE_TYPE = "type";
    static constexpr const char* REWARD_GATE_LAYOUT = "layout";
    static constexpr const char* IS_REWARDED = "is_rewarded";
    static constexpr const char* SETTINGS_NAME = "Settings"; // an AppName that names no app, like the next
    static constexpr const char* STORE_NAME = "Store";

    static void AddProperty(std::string_view key, std::string_view value);
    static void ClearAgeGateTelemetry();

    static void OpenGate();
    static void CloseGate();
    static void AttemptAgeGate();
    static void OpenExitGate();
    static void CloseExitGate();

    static std::string IsAppInstalled(std::string_view app); // "true" or "false"
};

} // namespace Plumo::Telemetry
