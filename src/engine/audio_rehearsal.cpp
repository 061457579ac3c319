// What a script can say about sound.
#include "engine/rehearsal.h"
#include "engine/sound/audio_mixer.h"
#include "engine/sound/audio_source.h"

#include <sndfile.h>

namespace engine {

namespace {

bool ExpectSound(RehearsalStep& step) {
    if (AudioSource::IsAnyPlaying(step.Rest())) return true;
    step.FailAfter(5, "it does not play");
    return false;
}

bool Record(RehearsalStep& step) {
    // The step is run again until it returns true, so recording must begin only on the run where
    // no time has passed yet.
    if (step.Seconds() == 0 && !AudioOutput::IsHeard()) AudioOutput::BeginRecording();
    if (step.Seconds() < step.Number(1)) return false;
    const std::vector<float> heard = AudioOutput::TakeRecording();
    if (heard.empty()) return true; // a shown rehearsal is heard by the one who watches
    AudioOutput::EndRecording();
    // The samples stay floats up to this point. libsndfile converts them to the 16-bit format
    // named here.
    SF_INFO info{.samplerate = AudioVoice::RATE, .channels = 2, .format = SF_FORMAT_WAV | SF_FORMAT_PCM_16};
    SNDFILE* file = sf_open(RehearsalStep::OutputFile(step.Word(0)).c_str(), SFM_WRITE, &info);
    if (!file) step.Fail(sf_strerror(nullptr));
    // This call counts single samples, not frames, so the size of the interleaved vector fits as
    // it is: one second is 2 * RATE items.
    sf_write_float(file, heard.data(), sf_count_t(heard.size()));
    sf_close(file);
    return true;
}

REHEARSAL_STEP("expect sound", ExpectSound)
REHEARSAL_STEP("record", Record)

} // namespace

} // namespace engine
