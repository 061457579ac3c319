// The audio manager over virtual time: which sources play, and the recorded samples.
#include "core/start/core_services.h"
#include "core/time/pause_manager.h"
#include "engine/objects/scenes.h"
#include "engine/sound/audio_mixer.h"
#include "localization/localization_module.h"
#include "media/audio_manager.h"
#include "media/audio_route_listener.h"
#include "media/simulated_stereo_audio.h"
#include "services/saving/test_installation.h"
#include "sounds.h"

#include <gtest/gtest.h>

#include <sstream>

using namespace engine;
using namespace Plumo;

namespace {

// Drives the audio manager frame by frame over virtual time and checks either the samples that
// reach the output or the state of its sources. Calls made directly take place between two frames,
// those handed to Record within the next one. Many of the sounds are constant levels, so that a
// recorded sample divided by the level is the volume at that moment. A frame lasts a sixtieth of a
// second: 6 frames make a tenth, 12 a fifth. Tables of cases run in a single test on the same
// manager, so each case must leave behind the state that the next one needs.
class Sound : public testing::Test {
protected:
    // The runtime takes its options from the installation, so the installation must be declared
    // first; it is then also destroyed after the runtime.
    TestInstallation m_Installation;
    Runtime m_Runtime{m_Installation.Options()};
    AudioManager& m_Audio = AudioManager::Instance();

    // Makes the call in the next frame, as the game does, and returns the left channel of that frame and
    // those after it.
    std::vector<float> Record(int frames, std::function<void()> call = {}) {
        // The call is posted before the frames run, and the recording is taken after them. It
        // holds what was recorded since it was last taken, which is why some tests call Record and
        // ignore the result: that drops the beginning.
        if (call) Post(std::move(call));
        m_Runtime.Frames(frames);
        const std::vector<float> stereo = AudioOutput::TakeRecording();
        std::vector<float> left;
        // The samples of the two channels alternate, left first. At 44100 samples a second, a
        // frame yields 735 for each channel.
        for (size_t i = 0; i < stereo.size(); i += 2) left.push_back(stereo[i]);
        return left;
    }
    // Tests compare this count before and after, to see whether sources are reused, limited in
    // number or given back.
    size_t Sources() const { return m_Audio.Owner().FindComponents<AudioSource>().size(); }
};

// Both music channels: "old 0.3 new 0.7", without those that don't play.
std::string MusicNow() {
    std::ostringstream text;
    // The channels are read in a fixed order, so the order of the names tells which channel plays
    // what, not which track began first. The case "a 0.5 b 0.5" needs track a on the first
    // channel.
    for (const char* name : {"Music1", "Music2"}) {
        const auto* source = Scenes::FindObject(name)->FindComponent<AudioSource>();
        // A paused source doesn't count as playing, while a muted one does, with the volume 0. So
        // a pause gives an empty text, and muting gives "a 0".
        if (source->IsPlaying())
            text << (text.tellp() ? " " : "") << source->Clip()->Name() << " "
                 << std::round((source->IsMuted() ? 0 : source->Volume()) * 10) / 10;
    }
    return text.str();
}

} // namespace

// The fades are linear and last a second. After 0.3 s the old track yields 0.5 * 0.7 = 0.35 and
// the new one 0.5 * 0.3 = 0.15, together 0.5 again. The 90 frames cover the whole fade and half a
// second after it.
TEST_F(Sound, MusicCrossFadesAtConstantVolume) {
    const auto first = Level("first", 9), second = Level("second", 9), silence = Level("silence", 9, 0);
    m_Audio.PlayMusic(first, false);
    AudioOutput::BeginRecording();
    Record(10);
    const auto both = Record(90, [&] { m_Audio.PlayMusic(second); });
    for (const float sample : both)
        ASSERT_NEAR(sample, 0.5, 0.01); // one fades out as much as the other fades in
    // The new track has the level 0, so only the one that fades out is heard. Sample 22050, after
    // half a second, must be near 0.25; from sample 44100 on the maximum keeps the expected value
    // at 0 for the rest of the 70 frames.
    const auto leaving = Record(70, [&] { m_Audio.PlayMusic(silence); });
    for (size_t i = 0; i < leaving.size(); ++i)
        ASSERT_NEAR(leaving[i], std::max(0.0, 0.5 - 0.5 * double(i) / 44100), 0.01) << i;
}

// Muting comes 20 frames into a cross-fade. Since both tracks add up to 0.5 at every point of the
// fade, the last check holds wherever the fade has got to in the meantime.
TEST_F(Sound, MutingDuringAFadeIsSilentAndResumes) {
    m_Audio.PlayMusic(Level("first", 9), false);
    AudioOutput::BeginRecording();
    Record(10);
    Record(20, [&] { m_Audio.PlayMusic(Level("second", 9)); });
    m_Audio.MuteMusic(true);
    // The change may take this frame to be complete, so its samples are dropped, and exact silence
    // is demanded from the next one on. The same goes for the frame after muting ends.
    Record(1); // during the fade-out
    for (const float sample : Record(15)) ASSERT_EQ(sample, 0);
    m_Audio.MuteMusic(false);
    Record(1);
    for (const float sample : Record(60)) ASSERT_NEAR(sample, 0.5, 0.01);
}

// Calls by tenths of a second, and the music that plays after 1.6 s.
TEST_F(Sound, MusicOverTime) {
    // The long tracks can't end within a case. The brief one lasts 1 s, less than the 1.6 s of a
    // case, so it is still heard at the end only if it loops.
    const auto a = Level("a", 99), b = Level("b", 99), c = Level("c", 99), brief = Level("brief", 1);
    AudioManager& audio = m_Audio;
    struct Case {
        const char* Name;
        std::vector<std::pair<int, std::function<void()>>> Calls;
        const char* Expected;
    };
    // The expected volumes follow from fades of one second. In the first case b begins at 1.1 s
    // and is half faded in at 1.6 s. In the second, a starts to fade out at 0.7 s and is down to
    // 0.6 at 1.1 s; the new fade goes on from there, not from 1, so half a second later a is at
    // 0.3 and b at 0.5. In the third, a turns back at 0.5 s from 0.7 and is at 1 again by the end,
    // while b is gone.
    const Case CASES[] = {
        {"a cross-fade after half its time",
         {{0, [&] { audio.PlayMusic(a, false); }}, {11, [&] { audio.PlayMusic(b); }}},
         "a 0.5 b 0.5"},
        {"a track that fades out gets no louder when another begins",
         {{0, [&] { audio.PlayMusic(a, false); }},
          {7, [&] { audio.StopMusic(); }},
          {11, [&] { audio.PlayMusic(b); }}},
         "a 0.3 b 0.5"},
        {"a track that fades out is played again",
         {{0, [&] { audio.PlayMusic(a, false); }},
          {2, [&] { audio.PlayMusic(b); }},
          {5, [&] { audio.PlayMusic(a); }}},
         "a 1"},
        {"a track that fades out is over before, and another begins",
         {{0, [&] { audio.PlayMusic(brief, false); }},
          {3, [&] { audio.StopMusic(); }},
          {11, [&] { audio.PlayMusic(a); }}},
         "a 0.5"},
        {"a track without a fade replaces a cross-fade",
         {{0, [&] { audio.PlayMusic(a, false); }},
          {4, [&] { audio.PlayMusic(b); }},
          {5, [&] { audio.PlayMusic(c, false); }}},
         "c 1"},
        {"a track with its own volume", {{0, [&] { audio.PlayMusic(a, 0.3f); }}}, "a 0.3"},
        {"its own volume after muting",
         {{0, [&] { audio.PlayMusic(a, 0.3f); }},
          {12, [&] { audio.MuteMusic(true); }},
          {13, [&] { audio.MuteMusic(false); }}},
         "a 0.3"},
        {"played while muted",
         {{0, [&] { audio.MuteMusic(true); }}, {2, [&] { audio.PlayMusic(a); }}},
         "a 0"},
        {"a pause during a cross-fade",
         {{0, [&] { audio.PlayMusic(a, false); }},
          {4, [&] { audio.PlayMusic(b); }},
          {5, [&] { audio.PauseMusic(); }}},
         ""},
        {"played during a pause", {{0, [&] { audio.PauseMusic(); }}, {2, [&] { audio.PlayMusic(a); }}}, ""},
        {"played during a pause that has ended",
         {{0, [&] { audio.PauseMusic(); }},
          {2, [&] { audio.PlayMusic(a); }},
          {4, [&] { audio.PlayMusic(); }}},
         "a 1"},
        {"stopped during a cross-fade",
         {{0, [&] { audio.PlayMusic(a, false); }},
          {2, [&] { audio.PlayMusic(b); }},
          {4, [&] { audio.StopMusic(); }}},
         ""},
        {"a track plays once", {{0, [&] { audio.PlayMusic(brief); }}}, ""},
        {"a looping track",
         {{0,
           [&] {
               audio.SetMusicAsLooping(true);
               audio.PlayMusic(brief);
           }}},
         "brief 1"},
        {"a one-shot doesn't loop, even after a pause",
         {{0,
           [&] {
               audio.SetMusicAsLooping(true);
               // The last argument makes it a one-shot in spite of the setting before. With the
               // pause of a tenth it ends at about 1.1 s, so it would still be heard at 1.6 s if
               // resuming had turned it into a loop.
               audio.PlayMusic(brief, true, 1, true);
           }},
          {3, [&] { audio.PauseMusic(); }},
          {4, [&] { audio.PlayMusic(); }}},
         ""},
        {"the application has lost the focus",
         {{0, [&] { audio.PlayMusic(a); }}, {9, [&] { m_Runtime.Focus(false); }}},
         ""},
        {"the focus returns while changes of it aren't handled any more",
         {{0, [&] { audio.PlayMusic(a); }},
          {2, [&] { m_Runtime.Focus(false); }},
          {3, [&] { audio.ShouldHandleFocusChange = false; }},
          {4, [&] { m_Runtime.Focus(true); }}},
         "a 1"},
        {"stopped during a pause that has ended",
         {{0, [&] { audio.PlayMusic(a, false); }},
          {1, [&] { audio.PlayMusic(b); }},
          {12, [&] { audio.PauseMusic(); }},
          {13, [&] { audio.StopMusic(); }},
          {14, [&] { audio.PlayMusic(); }}},
         ""},
    };
    for (const Case& c : CASES) {
        // Calls run before the frames of their tenth. A call at 11 is thus followed by 5 tenths,
        // or 30 frames, until the check.
        for (int tenth = 0; tenth < 16; ++tenth) {
            for (const auto& [when, call] : c.Calls)
                if (when == tenth) call();
            m_Runtime.Frames(6);
        }
        EXPECT_EQ(MusicNow(), c.Expected) << c.Name;
        // The next case starts from here, so everything a case may have changed is put back:
        // focus, its handling, muting, pause and looping.
        m_Runtime.Focus(true);
        audio.ShouldHandleFocusChange = true;
        audio.MuteMusic(false);
        // Ends a pause that the case may have left; otherwise the tracks of the next case would
        // stay silent, as "played during a pause" shows. The stop comes after it and without a
        // fade, so that nothing is left to fade into the next case.
        audio.PlayMusic();
        audio.StopMusic(false);
        audio.SetMusicAsLooping(false);
    }
}

// The volume of the music at each fifth of a second, in tenths.
TEST_F(Sound, MusicIsDucked) {
    // The bell is silent and lasts 1.2 s; what counts is its length, since the music must be back
    // at full volume when it ends.
    const auto bell = Level("bell", 1.2, 0);
    const auto duck = [&] { m_Audio.PlaySFXWithMusicDucking(bell, 0.2f, 2); };
    struct Case {
        const char* Name;
        std::vector<std::pair<int, std::function<void()>>> Calls;
        const char* Expected;
    };
    // With one effect the volume falls from 1 to 0.2 in 0.4 s, stays there, and rises from 0.8 s
    // on to be at 1 when the bell ends at 1.2 s. A second bell at 0.6 s ends at 1.8 s, so the rise
    // moves to 1.4 s without one in between. Cancelling restores the volume at once. The explicit
    // settings end at 0.8, not at 1, so that case has to stay the last: the others leave the music
    // at full volume for their successor.
    const Case CASES[] = {
        {"one effect", {{0, duck}}, "10 6 2 2 2 6 10 10 10 10 "},
        {"two effects in a row", {{0, duck}, {3, duck}}, "10 6 2 2 2 2 2 2 6 10 "},
        {"cancelled",
         {{0, duck}, {3, [&] { m_Audio.CancelMusicDuckingCoroutine(); }}},
         "10 6 2 10 10 10 10 10 10 10 "},
        {"with explicit settings",
         {{0, [&] { m_Audio.DuckMusic({0.8f, 0.4f, 0.6f, 0.4f, 1}); }}},
         "10 7 4 4 4 4 6 8 8 8 "},
    };
    m_Audio.PlayMusic(Level("music", 99), false);
    for (const Case& c : CASES) {
        std::string heard;
        for (int fifth = 0; fifth < 10; ++fifth) {
            for (const auto& [when, call] : c.Calls)
                if (when == fifth) call();
            // Read after the calls of this fifth but before its frames: a duck at 0 still shows 10
            // there, while a cancellation shows at once. Rounding absorbs the small errors of the
            // fade.
            heard += std::to_string(std::lround(m_Audio.PlayingMusicAudioSource().Volume() * 10)) + " ";
            m_Runtime.Frames(12);
        }
        EXPECT_EQ(heard, c.Expected) << c.Name;
    }
}

TEST_F(Sound, MusicByName) {
    for (const char* name : {"first", "second"})
        m_Installation.AddContent(std::string("resources/Audio/Music/") + name + ".wav", Wav(2));
    m_Installation.AddContent("resources/Audio/SFX/jingle.wav", Wav(1));
    const auto after = [&](double seconds) {
        m_Runtime.RunFor(seconds);
        return MusicNow();
    };
    // Looping applies to the last track of a pair: the first one plays through its 2 s and gives
    // way to the second, which is still heard 5 s after the start, though it too lasts only 2 s.
    m_Audio.SetMusicAsLooping(true);
    m_Audio.PlayTwoBackgroundMusic("first", "second", "0.5", "0.8");
    EXPECT_EQ(after(1.5), "first 0.5");
    EXPECT_EQ(after(2), "second 0.8");
    // A request for the track that already plays changes nothing, not even its volume: it stays at
    // 0.8.
    m_Audio.PlayBackgroundMusic("second", "0.1"); // plays already
    EXPECT_EQ(after(1.5), "second 0.8");

    m_Audio.PlayJingle("jingle");
    // Music requested during the jingle waits for its end. After 0.9 s the jingle of 1 s still
    // plays and neither music channel does; 1.5 s later the track is there at full volume.
    m_Audio.CustomPlayMusic("first", true);
    EXPECT_EQ(after(0.9), "");
    EXPECT_EQ(after(1.5), "first 1");
    m_Audio.PlayJingle("jingle");
    m_Audio.CustomStopMusic(); // no music follows the jingle
    EXPECT_EQ(after(1.5), "");

    m_Audio.PlayTwoBackgroundMusicPercentAdjust("first", "second", "0.3", "");
    EXPECT_EQ(after(1.5), "first 0.3");
    EXPECT_EQ(after(2), "second 1");
    m_Audio.PlayBackgroundMusicOnce("first");
    m_Audio.ResetBackgroundMusic("first"); // while the other track fades out
    EXPECT_EQ(after(1.5), "first 1");
    // Here the name is not that of the current track, so the call changes over to it; within 1.5 s
    // the old one is gone.
    m_Audio.ResetBackgroundMusic("second");
    EXPECT_EQ(after(1.5), "second 1");
}

// The track's position after half a second, in tenths of a second.
TEST_F(Sound, MusicCanStartInTheMiddle) {
    m_Installation.AddContent("resources/Audio/Music/file.wav", Wav(9));
    const auto a = Level("a", 99), b = Level("b", 99), brief = Level("brief", 2);
    // Each case goes on from where the one before has left off, so their order matters. The file
    // starts at 2.5 s and is at 3.0 s when checked; a takes over that position and reaches 3.5 s,
    // b then 4.0 s. The brief clip lasts 2 s, can't start at 4.0 s and begins at 0 instead.
    const std::pair<std::function<void()>, long> CASES[] = {
        {[&] { m_Audio.PlayMusic(a, false); }, 5},
        {[&] { m_Audio.PlayMusicAtTime("file", 2.5f); }, 30},
        {[&] { m_Audio.PlayMusicInSync(a, false); }, 35},
        {[&] { m_Audio.PlayMusicInSync(b, true); }, 40},
        {[&] { m_Audio.PlayMusicInSync(brief, false); }, 5}, // shorter than the position
    };
    for (int i = 0; const auto& [call, expected] : CASES) {
        call();
        m_Runtime.RunFor(0.5);
        // Looked up anew after every call, since another channel may have become the playing one.
        const AudioSource& source = m_Audio.PlayingMusicAudioSource();
        EXPECT_EQ(std::lround(source.Time() * 10), expected) << i;
        ++i;
    }
}

// The recorded volume of one clip on every channel, in percent.
TEST_F(Sound, EachKindHasItsVolume) {
    m_Audio.SetDefaultMusicVolume(0.8f);
    m_Audio.SetSFXVolume(0.4f);
    m_Audio.SetVOSFXVolume(0.2f);
    // Values below 0, above 1 or not a number are ignored for music and effects: the volumes set
    // before are still heard below. The voice volume behaves differently: 9 counts as 1, which
    // gives 100 percent.
    for (const float wrong : {-1.0f, 1.5f, std::nanf("")}) {
        m_Audio.SetDefaultMusicVolume(wrong);
        m_Audio.SetSFXVolume(wrong);
    }
    const auto clip = Level("clip", 5, 0.5f);
    const std::pair<const char*, std::function<void()>> PLAY[] = {
        {"music", [&] { m_Audio.PlayMusic(clip, false); }},
        {"effect", [&] { m_Audio.PlaySFX(clip); }},
        {"voice", [&] { m_Audio.PlayVOSFX(clip); }},
        {"film", [&] { m_Audio.PlayVideoSource(clip, false); }},
    };
    const auto heard = [&] {
        std::string text;
        for (const auto& [name, play] : PLAY) {
            // Only the last sample counts, as by then the sound has reached its volume. With a
            // level of 0.5, a volume of 0.8 gives a sample of 0.4, and 0.4 * 200 = 80 percent.
            const auto samples = Record(6, play);
            text += name + (" " + std::to_string(std::lround(samples.back() * 200))) + ", ";
            m_Audio.StopAllAudio();
            // Stopping all audio leaves voice lines playing, so they need a call of their own, or
            // they would add to the next sound.
            m_Audio.StopVOSFX();
            m_Audio.StopVideoSource();
            m_Runtime.RunFor(0.2); // a voice that is cut off fades
        }
        return text;
    };
    AudioOutput::BeginRecording();
    EXPECT_EQ(heard(), "music 80, effect 40, voice 20, film 80, ");
    m_Audio.SetVOSFXVolume(9);
    EXPECT_EQ(heard(), "music 80, effect 40, voice 100, film 80, ");

    // Sounds that play keep their volume until it is reset.
    m_Audio.PlayMusic(clip, false, 0.1f);
    m_Audio.PlayUIMusic(clip, false);
    m_Audio.SetUIMusicVolume(0.05f);
    m_Audio.SetDefaultMusicVolume(0.3f);
    // The sum shows which changes reach a sound that plays: the UI music takes its new volume of
    // 0.05 at once, while the track keeps its own 0.1 in spite of the new default. Resetting then
    // brings the track to 0.3.
    EXPECT_NEAR(Record(6).back(), 0.5 * 0.15, 0.01);
    m_Audio.StopUIMusic(false);
    m_Audio.ResetVolume();
    EXPECT_NEAR(Record(6).back(), 0.5 * 0.3, 0.01);
    // Fades from 0.2 to 0.6 within a second, whatever the volume was before: after 30 frames it is
    // halfway, at 0.4, and 40 frames later at its end.
    m_Audio.FadeMusicVolume(0.2f, 0.6f);
    EXPECT_NEAR(Record(30).back(), 0.5 * 0.4, 0.01);
    EXPECT_NEAR(Record(40).back(), 0.5 * 0.6, 0.01);
}

TEST_F(Sound, UIMusicCanRestartWhileItFadesOut) {
    const auto* channel = Scenes::FindObject("UIMusic")->FindComponent<AudioSource>();
    m_Audio.PlayUIMusic(Level("menu", 5));
    m_Runtime.RunFor(1.5);
    m_Audio.StopUIMusic();
    m_Runtime.RunFor(0.5);
    // Comes halfway through the fade-out. The stop still under way must neither end the new clip
    // nor lower its volume; 1.5 s later, well past the end of that fade, it must play at exactly
    // 1.
    m_Audio.PlayUIMusic(Level("menu", 5), false);
    m_Runtime.RunFor(1.5);
    EXPECT_TRUE(channel->IsPlaying());
    EXPECT_EQ(channel->Volume(), 1);
    m_Audio.StopUIMusic();
    m_Runtime.RunFor(1.1);
    // Once the fade-out of a second is over, the channel also lets go of its clip.
    EXPECT_FALSE(channel->Clip());
}

TEST_F(Sound, AtMostTenEffectsReuseTheirSources) {
    const auto clip = Level("drop", 0.5);
    const size_t before = Sources();
    for (int i = 0; i < 5; ++i) {
        m_Audio.PlaySFX(clip);
        // 40 frames outlast the clip's 30, so the source is free again when the next effect asks
        // for one. Five effects in a row therefore need a single source.
        m_Runtime.Frames(40);
    }
    EXPECT_EQ(Sources(), before + 1);
    std::vector<std::shared_ptr<AudioClip>> clips;
    // Eleven long effects start with no frame in between. The tenth uses up the limit, and the
    // eleventh takes the source of the oldest, clip 0.
    for (int i = 0; i < 11; ++i) m_Audio.PlaySFX(clips.emplace_back(Level(std::to_string(i), 5)));
    EXPECT_EQ(Sources(), before + 10);
    EXPECT_FALSE(m_Audio.IsSFXPlaying(clips[0]));
    for (int i = 1; i < 11; ++i) EXPECT_TRUE(m_Audio.IsSFXPlaying(std::to_string(i))) << i;
    m_Audio.StopSFX(clips[7]);
    for (int i = 1; i < 11; ++i) EXPECT_EQ(m_Audio.IsSFXPlaying(clips[size_t(i)]), i != 7) << i;
}

// There is one place for a delayed effect: the second request takes it, and the first is never
// heard. While effects are paused, a request without delay is dropped, yet the pending one still
// starts when its time has come.
TEST_F(Sound, ANewDelayedEffectReplacesThePendingOne) {
    const auto first = Level("first", 5), second = Level("second", 5);
    m_Audio.PlaySFX(first, 0.5f);
    m_Audio.PlaySFX(second, 0.5f);
    m_Audio.PauseSFX();
    m_Audio.PlaySFX(first);
    m_Runtime.RunFor(1);
    EXPECT_FALSE(m_Audio.IsSFXPlaying(first));
    EXPECT_TRUE(m_Audio.IsSFXPlaying(second));
}

TEST_F(Sound, RandomEffects) {
    for (const char* name : {"one", "two"})
        m_Installation.AddContent(std::string("resources/Audio/SFX/") + name + ".wav", Wav(5));
    const std::vector<SoundClip> clips{Level("three", 5), Level("four", 5)};
    std::map<std::string, int> played;
    for (int i = 0; i < 40; ++i) {
        // An empty list must play nothing and do no harm.
        m_Audio.PlayRandomSFX({}, false, 0);
        m_Audio.PlayRandomSFX({"one", "two"}, false, 0);
        m_Audio.PlayRandomSFX(clips);
        for (const char* name : {"one", "two", "three", "four"}) played[name] += m_Audio.IsSFXPlaying(name);
        // Stopping here keeps the sounds of this round from being counted again in the next.
        m_Audio.StopSFX();
    }
    EXPECT_EQ(played["one"] + played["two"], 40);
    EXPECT_EQ(played["three"] + played["four"], 40);
    // If both names of a pair are equally likely, one of them comes up 5 times or fewer in 40
    // rounds about three times in a million runs of the test.
    for (const auto& [name, times] : played) EXPECT_GT(times, 5) << name;
}

// Which kinds play: music, effects, looping effects, UI sounds, UI music, voice lines.
TEST_F(Sound, PausingAndStoppingAllKinds) {
    const char* kinds[] = {"music", "effect", "loop", "button", "menu", "voice"};
    const auto clip = [](const char* name) { return Level(name, 99); };
    m_Audio.PlayMusic(clip("music"), false);
    m_Audio.PlaySFX(clip("effect"));
    m_Audio.PlayLoopingSFX("TAG", clip("loop"), 1, false);
    m_Audio.PlayUISFX(clip("button"), false);
    m_Audio.PlayUIMusic(clip("menu"), false);
    m_Audio.PlayVOSFX(clip("voice"));
    // The steps build on one another. Pausing the effects with true spares the looping ones, but
    // stops UI sounds and voice lines as well; false undoes it. Stopping all audio leaves exactly
    // the UI sound and the voice line.
    const std::pair<std::function<void()>, const char*> STEPS[] = {
        {[] {}, "music effect loop button menu voice "},
        {[&] { m_Audio.PauseAllSFX(true); }, "music loop menu "},
        {[&] { m_Audio.PauseAllSFX(false); }, "music effect loop button menu voice "},
        {[&] { m_Audio.PauseAll(); }, ""},
        {[&] { m_Audio.ResumeAll(); }, "music effect loop button menu voice "},
        {[&] { m_Audio.StopAllAudio(); }, "button voice "},
    };
    for (int i = 0; const auto& [call, expected] : STEPS) {
        call();
        m_Runtime.Frames(3);
        std::string heard;
        for (const char* kind : kinds)
            if (AudioSource::IsAnyPlaying(kind)) heard += std::string(kind) + " ";
        EXPECT_EQ(heard, expected) << i++;
    }
}

// A looping effect with a beginning and an end of 0.4 s. One letter for each fifth of a second: the clip that plays.
TEST_F(Sound, LoopingEffectsOverTime) {
    // At one letter per 0.2 s, beginning and end make two letters each. Played at 0 and stopped at
    // fifth 5: "bb" until 0.4 s, "lll" until 1.0 s, then "ee".
    const auto begin = Level("b", 0.4), loop = Level("l", 0.3), end = Level("e", 0.4);
    AudioManager& audio = m_Audio;
    const auto play = [&] { audio.PlayLoopingSFX("TAG", begin, loop, end, 1, false); };
    const auto fadeIn = [&] { audio.PlayLoopingSFX("TAG", begin, loop, end, 1, true); };
    const auto stop = [&] { audio.StopLoopingSFX("TAG", false); };
    const auto fadeOut = [&] { audio.StopLoopingSFX("TAG", true); };
    const auto pause = [&] {
        PauseManager::Instance().Pause();
        audio.PauseAllLoopingSFX();
    };
    const auto resume = [&] {
        PauseManager::Instance().Resume();
        audio.ResumeAllLoopingSFX();
    };
    struct Case {
        const char* Name;
        std::vector<std::pair<int, std::function<void()>>> Calls; // at which fifth
        const char* Expected;
    };
    // A fade-out takes a second: begun at fifth 4, it is heard up to fifth 8, and a second request
    // at fifth 6 doesn't prolong it. A pause at fifth 1 leaves half of the beginning, so one more
    // "b" follows after resuming. A stop during a pause plays the end at once, but an effect
    // requested during a pause is dropped for good.
    const Case CASES[] = {
        {"played and stopped", {{0, play}, {5, stop}}, "bblllee-------"},
        {"faded in: without beginning and end", {{0, fadeIn}, {5, stop}}, "lllll---------"},
        {"faded out within a second", {{0, play}, {4, fadeOut}, {6, fadeOut}}, "bblllllll-----"},
        {"played again while it fades out", {{0, play}, {4, fadeOut}, {6, play}}, "bbllllbbllllll"},
        {"played again while it fades out, then stopped",
         {{0, play}, {4, fadeOut}, {6, play}, {10, stop}},
         "bbllllbbllee--"},
        {"paused during its beginning", {{0, play}, {1, pause}, {4, resume}}, "b---blllllllll"},
        {"stopped during a pause", {{0, play}, {3, pause}, {5, stop}, {7, resume}}, "bbl--ee-------"},
        {"played during a pause", {{0, pause}, {2, play}, {4, resume}}, "--------------"},
    };
    const size_t before = Sources();
    for (const Case& c : CASES) {
        std::string heard;
        for (int fifth = 0; fifth < 14; ++fifth) {
            for (const auto& [when, call] : c.Calls)
                if (when == fifth) call();
            // One frame lets the calls take effect before looking; the 11 after it complete the
            // fifth.
            m_Runtime.Frames(1);
            const char* playing = AudioSource::IsAnyPlaying("b")   ? "b" // the loop is scheduled after it
                                  : AudioSource::IsAnyPlaying("e") ? "e"
                                  : AudioSource::IsAnyPlaying("l") ? "l"
                                                                   : "-";
            heard += playing;
            m_Runtime.Frames(11);
        }
        EXPECT_EQ(heard, c.Expected) << c.Name;
        audio.StopAllLoopingSFX();
        m_Runtime.Frames(2);
        // Unlike the sources of plain effects, which stay for reuse, those of looping effects are
        // removed once stopped.
        EXPECT_EQ(Sources(), before) << c.Name;
        EXPECT_FALSE(audio.IsLoopingSFXPlaying("TAG"));
    }
}

TEST_F(Sound, MutedEffectsAreSilentAndVoicesPlay) {
    m_Audio.MuteSFX(true);
    m_Audio.PlaySFX(Level("effect", 5));
    m_Audio.PlayUISFX(Level("button", 5), true);
    m_Audio.PlayLoopingSFX("TAG", Level("loop", 5), 1, true);
    AudioOutput::BeginRecording();
    for (const float sample : Record(30)) ASSERT_EQ(sample, 0);
    // The muted sounds still run and must add exactly nothing. The voice has its full level from
    // the first sample, and 0.25 is exact in binary, so the comparison needs no tolerance.
    const auto voice = Record(10, [&] { m_Audio.PlayVOSFX(Level("voice", 5, 0.25f)); });
    for (const float sample : voice) ASSERT_EQ(sample, 0.25f);
}

TEST_F(Sound, AnInterruptedVoiceLineFadesOut) {
    AudioOutput::BeginRecording();
    Record(30, [&] { m_Audio.PlayVOSFX(Level("word", 5, 0.4f)); });
    // The new line has the level 0, so what is heard is the rest of the old one: close to 0.4 at
    // first, about half of it after 5 frames, and nothing after 13.
    const auto cut = Record(5, [&] { m_Audio.PlayVOSFX(Level("pause", 5, 0)); });
    EXPECT_GT(cut.front(), 0.3f);
    EXPECT_NEAR(cut.back(), 0.2f, 0.08f);
    EXPECT_EQ(Record(8).back(), 0);
}

TEST_F(Sound, AVoiceLineReplacedInTheSameFrameIsSilent) {
    AudioOutput::BeginRecording();
    // Both lines start within one posted call. The first has not played a sample yet, so there is
    // nothing to fade out, unlike with a line cut off later.
    const auto heard = Record(5, [&] {
        m_Audio.PlayVOSFX(Level("one star", 5));
        m_Audio.PlayVOSFX(Level("seven stars", 5, 0));
    });
    for (const float sample : heard) ASSERT_EQ(sample, 0);
}

// Which callbacks the end of a voice line calls.
TEST_F(Sound, VoiceLinesCallBackAtTheirEnd) {
    struct Listener : Object {
        std::string Heard;
        void OnFirst() { Heard += "first"; }
        void OnSecond() { Heard += "second"; }
    } listener;
    m_Installation.AddContent("resources/Audio/VO/line.wav", Wav(1));
    const auto say = [&](const char* path, void (Listener::*told)()) {
        return m_Audio.PlayVOSFXWithCallback(path, {&listener, told});
    };
    const auto wait = [&](double seconds) {
        m_Runtime.RunFor(seconds);
        // Empties the text while returning it, so that each check sees only the callbacks since
        // the one before.
        return std::exchange(listener.Heard, {});
    };
    EXPECT_FALSE(say("missing", &Listener::OnFirst));
    EXPECT_EQ(wait(0), "first"); // at once

    EXPECT_TRUE(say("line", &Listener::OnFirst));
    // Stopping the line silences it but doesn't drop its callback, which still comes when the line
    // would have ended, after 1 s.
    m_Audio.StopVOSFX();
    EXPECT_EQ(wait(0.9), "");
    EXPECT_EQ(wait(0.2), "first");

    say("line", &Listener::OnFirst);
    wait(0.5);
    // A new line drops the callback of the one before. That would have been due 0.5 s from here,
    // within the first wait; the second is due after 1 s.
    say("line", &Listener::OnSecond);
    EXPECT_EQ(wait(0.9), "");
    EXPECT_EQ(wait(0.2), "second");

    SaveManager::Instance().Save("VoiceoversEnabled", false);
    // With voices switched off the line is refused like a missing one, but here no callback
    // follows.
    EXPECT_FALSE(say("line", &Listener::OnFirst));
    EXPECT_EQ(wait(2), "");
}

TEST_F(Sound, AudioRouteChangesNotifyListeners) {
    auto& listener = AudioRouteListener::Instance();
    std::string heard;
    listener.m_OnAudioRouteChanged.Add(
        Callback<const std::string&>(&listener, [&](const std::string& route) { heard += route + " "; }));
    // The route arrives as a message to the scene object. A repeated route is not passed on, so
    // four messages lead to three notifications.
    for (const char* route : {"Speaker", "Headphones", "Headphones", "Speaker"})
        Scenes::FindObject("AudioRouteListener")
            ->SendMessage("AudioRouteChangedCallback", std::string(route));
    EXPECT_EQ(heard, "Speaker Headphones Speaker ");
    EXPECT_EQ(listener.CurrentAudioRoute(), AudioRouteListener::SPEAKER_ROUTE);
}

TEST_F(Sound, SimulatedStereoDelaysTheRightChannel) {
    auto& source = SceneObject::Create("Radio").AddComponent<AudioSource>();
    source.Owner().AddComponent<SimulatedStereoAudio>();
    source.SetClip(Level("radio", 5));
    AudioOutput::BeginRecording();
    Post([&] { source.Play(); });
    std::string right; // the sign of the sample in the middle of each frame
    for (int frame = 0; frame < 6; ++frame) {
        m_Runtime.Frame();
        const std::vector<float> stereo = AudioOutput::TakeRecording();
        // Odd places hold the right channel. With 1470 values in a frame, 1470 / 4 * 2 + 1 = 735
        // is in the middle. A minus also stands for silence: the right channel has a gap in the
        // second frame and is back in the third.
        right += stereo.at(stereo.size() / 4 * 2 + 1) > 0 ? "+" : "-";
        if (frame == 3) source.FindComponent<SimulatedStereoAudio>()->SetEnabled(false);
    }
    EXPECT_EQ(right, "+-++++");
}

TEST_F(Sound, ClipsOfTheNearestLanguage) {
    m_Installation.AddContent("resources/Configs/Localization.json",
                              R"({"DefaultLocale": "en", "SupportedLocales": ["en", "fr-CA"]})");
    // The length tells which file was found: 1 s for the exact language, 2 s for the language
    // without its region, 3 s for no language.
    const std::pair<const char*, double> FILES[] = {{"fr-CA/here", 1}, {"fr/here", 2}, {"here", 3},
                                                    {"fr/near", 2},    {"near", 3},    {"common", 3}};
    for (const auto& [name, seconds] : FILES)
        m_Installation.AddContent(std::string("resources/Audio/VO/") + name + ".wav", Wav(seconds));
    m_Installation.AddContent("resources/elsewhere.wav", Wav(4));
    // Must come before the service is set, as from then on a language is known.
    EXPECT_EQ(AudioManager::FindVO("here")->Length(), 3) << "without a language";

    CoreServices::Set<ILocalizationService>(
        std::shared_ptr<Object>(std::make_shared<Localization::Services::LocalizationService>(
            std::vector<Localization::Assets::LocalizedFont>{})));
    CoreServices::Get<ILocalizationService>()->SetLocale(Localization::Locales::Locale::Parse("fr-CA"));
    // The search goes from "fr-CA" to "fr", then to the folder without a language, and at last to
    // the path from the root of the resources. "fr" is searched though it isn't among the
    // supported locales.
    const std::pair<const char*, double> CASES[] = {
        {"here", 1}, {"near", 2}, {"common", 3}, {"elsewhere", 4}};
    for (const auto& [name, seconds] : CASES) {
        const auto clip = AudioManager::FindVO(name);
        ASSERT_TRUE(clip) << name;
        EXPECT_EQ(clip->Length(), seconds) << name;
    }
    EXPECT_EQ(AudioManager::FindVO("here", false)->Length(), 3);
    EXPECT_FALSE(AudioManager::FindVO("nowhere"));
}
