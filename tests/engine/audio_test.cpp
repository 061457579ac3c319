// Audio sources in virtual time: their states, and the samples of the recorded mix.
#include "engine/objects/clock.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/sound/audio_mixer.h"
#include "engine/sound/audio_source.h"
#include "log_capture.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <sndfile.h>

#include <chrono>
#include <cmath>
#include <filesystem>
#include <sstream>
#include <thread>

using namespace engine;

namespace {

constexpr int RATE = AudioVoice::RATE;
constexpr double TWO_PI = 6.283185307179586;

std::shared_ptr<AudioClip> Tone(double seconds, float loudness = 0.5f, double pitch = 441, int rate = RATE) {
    std::vector<float> samples(size_t(std::lround(seconds * rate)));
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = loudness * float(std::sin(TWO_PI * pitch * double(i) / rate));
    return AudioClip::FromSamples("tone", std::move(samples), 1, rate);
}
// A clip whose sound is its volume: the recording shows each fade as it is.
std::shared_ptr<AudioClip> Level(double seconds, float level = 0.5f) {
    return AudioClip::FromSamples("level", std::vector<float>(size_t(std::lround(seconds * RATE)), level), 1,
                                  RATE);
}

class Audio : public testing::Test {
protected:
    Runtime m_Runtime;
    AudioSource& m_Source = SceneObject::Create("Speaker").AddComponent<AudioSource>();

    // Calls a function inside the next frame, as the game does. Returns the left channel of the frames.
    std::vector<float> Record(int frames, std::function<void()> call = {}) {
        if (call) Post(std::move(call));
        m_Runtime.Frames(frames);
        std::vector<float> stereo = AudioOutput::TakeRecording(), left;
        for (size_t i = 0; i < stereo.size(); i += 2) left.push_back(stereo[i]);
        return left;
    }
    static float BiggestStep(const std::vector<float>& samples) {
        float step = 0;
        for (size_t i = 1; i < samples.size(); ++i)
            step = std::max(step, std::abs(samples[i] - samples[i - 1]));
        return step;
    }
};

struct SourceCase {
    const char* Name;
    std::vector<std::pair<int, std::function<void(AudioSource&)>>> Calls; // at which frame
    const char*
        Expected; // in every second frame: "+" plays, "-" does not, and the time in tenths of a second
};

} // namespace

// Frames of 0.1 s, a clip of 1 s.
TEST_F(Audio, StatesOverTime) {
    const auto clip = Level(1), other = Level(0.5);
    const auto play = [](AudioSource& s) { s.Play(); };
    const auto pause = [](AudioSource& s) { s.Pause(); };
    const auto unPause = [](AudioSource& s) { s.UnPause(); };
    const auto stop = [](AudioSource& s) { s.Stop(); };
    const SourceCase CASES[] = {
        {"runs out: plays at its length for one frame", {{0, play}}, "+0 +2 +4 +6 +8 +10 -0 -0"},
        {"goes on where it was paused", {{0, play}, {4, pause}, {8, unPause}}, "+0 +2 -4 -4 +4 +6 +8 +10"},
        {"play, too, goes on after a pause", {{0, play}, {4, pause}, {8, play}}, "+0 +2 -4 -4 +4 +6 +8 +10"},
        {"play begins again when it plays", {{0, play}, {6, play}}, "+0 +2 +4 +0 +2 +4 +6 +8"},
        {"stops at 0", {{0, play}, {6, stop}, {10, unPause}}, "+0 +2 +4 -0 -0 -0 -0 -0"},
        {"un-pause begins what never played", {{4, unPause}}, "-0 -0 +0 +2 +4 +6 +8 +10"},
        {"waits, and counts as playing",
         {{0, [](AudioSource& s) { s.PlayDelayed(0.4f); }}},
         "+0 +0 +0 +2 +4 +6 +8 +10"},
        {"another clip stops it",
         {{0, play}, {6, [&](AudioSource& s) { s.SetClip(other); }}, {10, unPause}},
         "+0 +2 +4 -0 -0 +0 +2 +4"},
        {"the same clip does not",
         {{0, play}, {6, [&](AudioSource& s) { s.SetClip(clip); }}},
         "+0 +2 +4 +6 +8 +10 -0 -0"},
        {"loops",
         {{0,
           [](AudioSource& s) {
               s.SetLooping(true);
               s.Play();
           }}},
         "+0 +2 +4 +6 +8 +0 +2 +4"},
        {"twice as fast",
         {{0,
           [](AudioSource& s) {
               s.SetPitch(2);
               s.Play();
           }}},
         "+0 +4 +8 -0 -0 -0 -0 -0"},
        {"starts at a time that was set",
         {{0,
           [](AudioSource& s) {
               s.SetTime(0.5f);
               s.Play();
           }}},
         "+5 +7 +9 -0 -0 -0 -0 -0"},
        {"muted, time goes on",
         {{0,
           [](AudioSource& s) {
               s.SetMuted(true);
               s.Play();
           }}},
         "+0 +2 +4 +6 +8 +10 -0 -0"},
        {"a one-shot plays, without a time",
         {{0, [&](AudioSource& s) { s.PlayOneShot(other); }}},
         "+0 +0 +0 -0 -0 -0 -0 -0"},
        {"a one-shot outlives another clip",
         {{0,
           [&](AudioSource& s) {
               s.PlayOneShot(clip);
               s.SetClip(other);
           }}},
         "+0 +0 +0 +0 +0 +0 -0 -0"},
        {"switched off, it stops",
         {{0, play},
          {4, [](AudioSource& s) { s.Owner().SetActive(false); }},
          {6, [](AudioSource& s) { s.Owner().SetActive(true); }}},
         "+0 +2 -0 -0 -0 -0 -0 -0"},
    };
    Clock::SetFrameLength(0.1);
    for (const bool isHeard : {false, true}) {
        if (isHeard) AudioOutput::BeginRecording();
        for (const SourceCase& c : CASES) {
            AudioSource& source = SceneObject::Create("Source").AddComponent<AudioSource>();
            source.SetClip(clip);
            m_Runtime.Frame();
            std::ostringstream states;
            for (int frame = 0; frame < 16; ++frame) {
                for (const auto& [when, call] : c.Calls)
                    if (when == frame) call(source);
                if (frame % 2 == 0)
                    states << (frame ? " " : "") << (source.IsPlaying() ? "+" : "-")
                           << std::lround(source.Time() * 10);
                m_Runtime.Frame();
            }
            EXPECT_EQ(states.str(), c.Expected) << c.Name;
        }
    }
}

TEST_F(Audio, ATimeThatWasSetReadsBack) {
    m_Source.SetClip(Tone(5, 0.5f, 440, 22050));
    for (const float time : {0.1f, 2.4f, 4.8000002f}) {
        m_Source.SetTime(time);
        EXPECT_EQ(m_Source.Time(), time);
    }
    for (const int sample : {1, 22051, 99999}) {
        m_Source.SetTimeSamples(sample);
        EXPECT_EQ(m_Source.TimeSamples(), sample);
    }
    m_Source.SetTime(77);
    EXPECT_EQ(m_Source.Time(), 5);
}

TEST_F(Audio, ATonePlaysUnchanged) {
    AudioOutput::BeginRecording();
    const auto clip = Tone(0.5);
    m_Source.SetClip(clip);
    const std::vector<float> heard = Record(40, [&] { m_Source.Play(); });
    ASSERT_EQ(heard.size(), size_t(40 * RATE / 60));
    for (int i = 0; i < RATE / 2; ++i)
        ASSERT_NEAR(heard[size_t(i)], 0.5 * std::sin(TWO_PI * 441 * i / RATE), 1e-4) << i;
    EXPECT_EQ(heard.back(), 0);
}

// With another sample rate than the output's.
TEST_F(Audio, LoopsAreGapless) {
    AudioOutput::BeginRecording();
    m_Source.SetClip(Tone(0.1, 0.5f, 440, 22050)); // 44 whole waves
    m_Source.SetLooping(true);
    const std::vector<float> heard = Record(60, [&] { m_Source.Play(); });
    for (int i = 4; i < RATE - 735; ++i)
        ASSERT_NEAR(heard[size_t(i)], 0.5 * std::sin(TWO_PI * 440 * i / RATE), 2e-3) << i;
}

TEST_F(Audio, NothingClicks) {
    AudioOutput::BeginRecording();
    const float ownStep = 0.5f * float(TWO_PI) * 441 / RATE; // of the tone itself
    m_Source.SetClip(Tone(5));
    const std::pair<const char*, std::function<void()>> CALLS[] = {
        {"pause", [&] { m_Source.Pause(); }},
        {"un-pause", [&] { m_Source.UnPause(); }},
        {"softer", [&] { m_Source.SetVolume(0.1f); }},
        {"mute", [&] { m_Source.SetMuted(true); }},
        {"unmute", [&] { m_Source.SetMuted(false); }},
        {"jump", [&] { m_Source.SetTime(2.345f); }},
        {"stop", [&] { m_Source.Stop(); }},
    };
    Record(10, [&] { m_Source.Play(); });
    for (const auto& [name, call] : CALLS) {
        std::vector<float> heard = Record(3);
        const std::vector<float> after = Record(3, call);
        heard.insert(heard.end(), after.begin(), after.end());
        EXPECT_LT(BiggestStep(heard), ownStep + 0.5f / 200) << name;
    }
    EXPECT_EQ(Record(1).back(), 0);
}

// Each frame sets both volumes, as a cross-fade does.
TEST_F(Audio, ACrossFadeIsOneStraightLine) {
    AudioOutput::BeginRecording();
    AudioSource& next = SceneObject::Create("Next").AddComponent<AudioSource>();
    m_Source.SetClip(Level(5));
    m_Source.Play();
    Record(5);
    next.SetClip(Level(5, 0.25f));
    next.SetVolume(0);
    next.Play();
    std::vector<float> heard;
    for (int frame = 1; frame <= 60; ++frame) {
        m_Source.SetVolume(1 - float(frame) / 60);
        next.SetVolume(float(frame) / 60);
        const std::vector<float> part = Record(1);
        heard.insert(heard.end(), part.begin(), part.end());
    }
    for (size_t i = 735; i < heard.size(); ++i)
        ASSERT_NEAR(heard[i], 0.5 - 0.25 * double(i) / double(heard.size()), 0.25 / 60) << i;
    EXPECT_LT(BiggestStep(heard), 0.001f);
}

TEST_F(Audio, ARecordingIncludesSourcesThatPlayAlready) {
    m_Source.SetClip(Level(5));
    m_Source.Play();
    for (int i = 0; i < 2; ++i) {
        m_Runtime.Frame();
        AudioOutput::BeginRecording();
        EXPECT_NEAR(Record(2).back(), 0.5, 1e-3);
        AudioOutput::EndRecording();
    }
}

TEST_F(Audio, ManySoundsAtOnceDoNotDistort) {
    AudioOutput::BeginRecording();
    for (int i = 0; i < 8; ++i) m_Source.PlayOneShot(Tone(0.2, 0.7f, 200 + 10 * i));
    float peak = 0;
    for (const float sample : Record(10)) peak = std::max(peak, std::abs(sample));
    EXPECT_GT(peak, 0.6f);
    EXPECT_LE(peak, 0.7079f) << "-3 dB";
}

// The same clip on two sources, the second one delayed by the clip's length.
TEST_F(Audio, ADelayedClipFollowsWithoutAGap) {
    AudioOutput::BeginRecording();
    AudioSource& next = SceneObject::Create("Next").AddComponent<AudioSource>();
    const auto clip = Level(0.123);
    m_Source.SetClip(clip);
    next.SetClip(clip);
    const std::vector<float> heard = Record(20, [&] {
        m_Source.Play();
        next.PlayDelayed(float(clip->Length()));
    });
    for (int i = 10; i < int(0.24 * RATE); ++i) ASSERT_NEAR(heard[size_t(i)], 0.5, 0.05) << i;
}

TEST_F(Audio, AFilterAppliesToItsSourceOnly) {
    struct Silencer : AudioFilter {
        void Filter(std::span<float> samples, int channels) override {
            EXPECT_EQ(channels, 2);
            for (size_t i = 0; i < samples.size(); i += 2) samples[i] = 0; // the left side
        }
    };
    AudioOutput::BeginRecording();
    AudioSource& other = SceneObject::Create("Other").AddComponent<AudioSource>();
    m_Source.SetFilter(std::make_shared<Silencer>());
    m_Source.SetClip(Level(1, 0.25f));
    other.SetClip(Level(1, 0.125f));
    Post([&] {
        m_Source.Play();
        other.Play();
    });
    m_Runtime.Frame();
    const std::vector<float> heard = AudioOutput::TakeRecording();
    EXPECT_FLOAT_EQ(heard[0], 0.125f);
    EXPECT_FLOAT_EQ(heard[1], 0.375f);
}

// The device's thread mixes while the engine's thread plays. SDL's "disk" driver writes the mix into a file.
TEST(AudioDevice, PlaysTheMix) {
    const std::string file = testing::TempDir() + "heard" + std::to_string(getpid()) + ".raw";
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);
    AudioOutput::Open();
    ASSERT_TRUE(AudioOutput::IsHeard());
    {
        Runtime runtime({.IsVirtual = false});
        AudioSource& source = SceneObject::Create("Speaker").AddComponent<AudioSource>();
        for (int i = 0; i < 200; ++i) {
            if (i % 4 == 0) source.PlayOneShot(Level(0.05, 0.01f));
            runtime.Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    AudioOutput::Close();
    std::ifstream heard(file, std::ios::binary);
    float sample = 0, loudest = 0;
    while (heard.read(reinterpret_cast<char*>(&sample), sizeof(sample))) loudest = std::max(loudest, sample);
    EXPECT_GT(loudest, 0.009f);
    EXPECT_LT(loudest, 0.6f);
    std::filesystem::remove(file);
    unsetenv("SDL_AUDIODRIVER");
}

TEST(AudioDevice, AMissingOneIsLoggedOnce) {
    setenv("SDL_AUDIODRIVER", "nothing of that name", 1);
    LogCapture log;
    AudioOutput::Open();
    AudioOutput::Open();
    const std::string said = log.Take();
    EXPECT_EQ(std::count(said.begin(), said.end(), '\n'), 1) << said;
    EXPECT_FALSE(AudioOutput::IsHeard());
    unsetenv("SDL_AUDIODRIVER");
}

TEST(AudioClips, BrokenFilesLoadAsNull) {
    TemporaryContent files(
        {{"resources/Audio/Empty.ogg", ""}, {"resources/Audio/Torn.ogg", "OggS and then nothing"}});
    Runtime runtime({{files.Folder(), "build/content"}});
    LogCapture log;
    EXPECT_EQ(Resources::Load<AudioClip>("Audio/Empty"), nullptr);
    EXPECT_EQ(Resources::Load<AudioClip>("Audio/Torn"), nullptr);
    EXPECT_NE(log.Take().find("Torn.ogg"), std::string::npos);
    EXPECT_EQ(Resources::Load<AudioClip>("Audio/Missing"), nullptr);
    EXPECT_EQ(log.Take(), "");
}

// After an interrupted download or copy: code that waits for the sound's end must not wait for ever.
TEST(AudioClips, ATruncatedFileHasTheLengthOfItsReadablePart) {
    TemporaryContent files({{"resources/Cut.ogg", ""}});
    const std::string file = files.Folder() + "/resources/Cut.ogg";
    SF_INFO info{.samplerate = RATE, .channels = 1, .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS};
    SNDFILE* ogg = sf_open(file.c_str(), SFM_WRITE, &info);
    ASSERT_TRUE(ogg);
    std::vector<float> noise(4 * RATE);
    for (size_t i = 0; i < noise.size(); ++i) noise[i] = float(i * 7919 % 1000) / 2000;
    sf_write_float(ogg, noise.data(), sf_count_t(noise.size()));
    sf_close(ogg);
    std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
    Runtime runtime({{files.Folder()}});
    const auto clip = Resources::Load<AudioClip>("Cut");
    ASSERT_TRUE(clip);
    EXPECT_GT(clip->Length(), 0.5);
    EXPECT_LT(clip->Length(), 4);
}

TEST(AudioClips, ADamagedFileIsOpenedOnce) {
    TemporaryContent files({{"resources/Torn.ogg", "OggS and then nothing"}});
    Runtime runtime({{files.Folder()}});
    LogCapture log;
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Resources::Load<AudioClip>("Torn"), nullptr);
    const std::string said = log.Take();
    EXPECT_EQ(said.find("Torn.ogg"), said.rfind("Torn.ogg")) << said;
}
