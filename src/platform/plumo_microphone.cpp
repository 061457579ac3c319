#include "platform/plumo_microphone.h"

#include "core/texts/dorizuv.h"

namespace Plumo {

static void Refuse() { Dorizuv::LogError("Missing REQUIRES_MICROPHONE define for PlumoMicrophone"); }

std::vector<std::string> PlumoMicrophone::devices() { return {""}; }
std::shared_ptr<engine::AudioClip> PlumoMicrophone::Start(const std::string&, bool, int, int) {
    Refuse();
    return nullptr;
}
void PlumoMicrophone::End(const std::string&) { Refuse(); }
bool PlumoMicrophone::IsRecording(const std::string&) {
    Refuse();
    return false;
}
int PlumoMicrophone::GetPosition(const std::string&) {
    Refuse();
    return -1;
}
void PlumoMicrophone::GetDeviceCaps(const std::string&, int& minFreq, int& maxFreq) {
    minFreq = 0;
    maxFreq = 1;
    Refuse();
}

} // namespace Plumo
