/*
 * Gives the microphone functions fixed results without touching any audio device; all but the
 * device list also log one shared error.
 */
#include "platform/plumo_microphone.h"

#include "core/texts/dorizuv.h"

namespace Plumo {

static void LogUnavailable() { Dorizuv::LogError("Missing REQUIRES_MICROPHONE define for PlumoMicrophone"); }

std::vector<std::string> PlumoMicrophone::devices() { return {""}; }
std::shared_ptr<engine::AudioClip> PlumoMicrophone::Start(const std::string&, bool, int, int) {
    LogUnavailable();
    return nullptr;
}
void PlumoMicrophone::End(const std::string&) { LogUnavailable(); }
bool PlumoMicrophone::IsRecording(const std::string&) {
    LogUnavailable();
    return false;
}
int PlumoMicrophone::GetPosition(const std::string&) {
    LogUnavailable();
    return -1;
}
void PlumoMicrophone::GetDeviceCaps(const std::string&, int& minFreq, int& maxFreq) {
    // Both are written on each call, so that a caller who goes on after the error reads a defined
    // range and not its own uninitialised variables.
    minFreq = 0;
    maxFreq = 1;
    LogUnavailable();
}

} // namespace Plumo
