#pragma once
// A microphone that never records, because the game doesn't need one. Each call logs an error.
#include <memory>
#include <string>
#include <vector>

namespace engine {
class AudioClip;
}

namespace Plumo::PlumoMicrophone {

std::vector<std::string> devices(); // one without a name
std::shared_ptr<engine::AudioClip> Start(const std::string& deviceName, bool loop, int lengthSec,
                                         int frequency); // null
void End(const std::string& deviceName);
bool IsRecording(const std::string& deviceName);
int GetPosition(const std::string& deviceName); // -1
void GetDeviceCaps(const std::string& deviceName, int& minFreq, int& maxFreq);

} // namespace Plumo::PlumoMicrophone
