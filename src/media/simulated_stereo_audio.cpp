/*
 * Delays the right channel by one block through a filter set on the AudioSource at creation;
 * enabling and disabling only flip a flag that the filter reads.
 */
#include "media/simulated_stereo_audio.h"

#include "engine/sound/audio_mixer.h"
#include "engine/sound/audio_source.h"

#include <atomic>

namespace Plumo {

REGISTER_TYPE(SimulatedStereoAudio)

class SimulatedStereoAudio::Delay final : public engine::AudioFilter {
public:
    std::atomic<bool> IsEnabled = true;

    void Filter(std::span<float> samples, int) override {
        if (!IsEnabled) return;
        const bool isFirst = m_Buffer.empty();
        // The device may change its block size.
        if (m_Buffer.size() < samples.size()) m_Buffer.resize(samples.size());
        if (isFirst) return;
        // Samples alternate left and right, so indices 1, 3, 5 are swapped: the kept block is
        // heard and the current one kept. The first block passes unchanged and leaves zeros for
        // the second.
        for (size_t right = 1; right < samples.size(); right += 2) std::swap(samples[right], m_Buffer[right]);
    }

private:
    std::vector<float> m_Buffer; // the right channel of the previous block
};

void SimulatedStereoAudio::OnCreate() {
    m_Delay = std::make_shared<Delay>();
    if (auto* source = FindComponent<engine::AudioSource>()) source->SetFilter(m_Delay);
}

void SimulatedStereoAudio::OnEnable() { m_Delay->IsEnabled = true; }
void SimulatedStereoAudio::OnDisable() { m_Delay->IsEnabled = false; }

} // namespace Plumo
