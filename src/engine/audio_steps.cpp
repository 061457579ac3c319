// The rehearsal steps for sound.
#include "engine/rehearsal.h"
#include "engine/sound/audio_mixer.h"
#include "engine/sound/audio_source.h"

#include <sndfile.h>

namespace engine {

namespace {

bool ExpectSound(RehearsalStep& step) {
    if (AudioSource::IsAnyPlaying(step.Rest())) return true;
    step.FailAfter(5, "no such clip plays");
    return false;
}

// Writes the game's sound into a WAV file, frame by frame. Writes nothing while a sound device plays it, as with --window.
class Recording {
public:
    // While a device plays the sound, m_File stays null and m_Error empty. That is no failure:
    // Write and the destructor then do nothing.
    explicit Recording(const std::string& file) {
        if (AudioOutput::IsHeard()) return;
        SF_INFO info{
            .samplerate = AudioVoice::RATE, .channels = 2, .format = SF_FORMAT_WAV | SF_FORMAT_PCM_16};
        m_File = sf_open(file.c_str(), SFM_WRITE, &info);
        if (m_File)
            AudioOutput::BeginRecording();
        else
            m_Error = sf_strerror(nullptr);
    }
    // The order matters: the last samples are taken before recording ends, and the file is closed
    // after they are written.
    ~Recording() {
        if (!m_File) return;
        Write();
        AudioOutput::EndRecording();
        sf_close(m_File);
    }
    Recording(const Recording&) = delete;

    const std::string& Error() const { return m_Error; }
    void Write() {
        if (!m_File) return;
        const std::vector<float> heard = AudioOutput::TakeRecording();
        sf_write_float(m_File, heard.data(), sf_count_t(heard.size()));
    }

private:
    SNDFILE* m_File = nullptr;
    std::string m_Error;
};

bool Record(RehearsalStep& step) {
    if (step.Seconds() == 0) {
        // An earlier recording is stopped before the new one opens its file, also when the step
        // only says stop.
        RehearsalStep::StopBackgroundTask("record");
        if (step.Rest() == "stop") return true;
        const auto recording = std::make_shared<Recording>(RehearsalStep::OutputFile(step.Word(0)));
        if (!recording->Error().empty()) step.Fail(recording->Error());
        // The lambda shares ownership, so the recording outlives this call and its file is closed
        // when the last holder lets go.
        RehearsalStep::StartBackgroundTask("record", [recording](bool) { recording->Write(); });
        if (step.Words() == 1) return true;
    }
    // The tolerance absorbs rounding in summed frame times: for a length of 2, a time of 1.9999995
    // is already enough.
    if (step.Seconds() < step.Number(1) - 1e-6) return false;
    RehearsalStep::StopBackgroundTask("record");
    return true;
}

REHEARSAL_STEP("expect sound", ExpectSound)
REHEARSAL_STEP("record", Record)

} // namespace

} // namespace engine
