// The small film of three colours: its pictures, its sound, and every way in which it may end.
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/film_player.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/window.h"
#include "engine/objects/clock.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/sound/audio_mixer.h"
#include "engine/sound/audio_source.h"
#include "log_capture.h"
#include "small_film.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <functional>
#include <thread>

using namespace engine;

namespace {

// The film file is made once for the whole suite, while each test gets a runtime, player and
// listener of its own. Members are constructed in the order of their declaration, so `m_Runtime`
// has to stay above `m_Player`, which creates an object in the scene.
class Films : public testing::Test {
protected:
    static void SetUpTestSuite() {
        // The process number keeps two test programs that run at once from overwriting each
        // other's film.
        s_File = testing::TempDir() + "colours" + std::to_string(getpid()) + ".mp4";
        ASSERT_TRUE(MakeSmallFilm(s_File));
    }
    static void TearDownTestSuite() { std::filesystem::remove(s_File); }

    // Judges a picture by one pixel at its left edge. A channel above 200 decides, which leaves
    // room for colours changed a little by compression; red is asked first, and a pixel without a
    // strong channel gives '?'.
    static char ColorOf(const Picture& picture) {
        const Color32 color = picture.At(0, 24);
        return color.r > 200 ? 'r' : color.g > 200 ? 'g' : color.b > 200 ? 'b' : '?';
    }

    Runtime m_Runtime;
    FilmPlayer& m_Player = SceneObject::Create("Screen").AddComponent<FilmPlayer>();
    // Appends its words without a separator, so an end reported twice reads "stoppedstopped" and
    // fails the comparison.
    struct Listener : Object {
        std::string Heard;
        void Hear(eFilmEnd end) {
            Heard += end == eFilmEnd::COMPLETED ? "completed"
                     : end == eFilmEnd::STOPPED ? "stopped"
                                                : "failed";
        }
    } m_Listener;
    inline static std::string s_File;
};

} // namespace

TEST_F(Films, ThePictureIsAFunctionOfTime) {
    const auto film = Film::LoadFile(s_File);
    ASSERT_TRUE(film);
    EXPECT_EQ(film->Width(), 70);
    EXPECT_EQ(film->Height(), 50);
    // One second for each colour: red up to 1, green up to 2, blue up to 3.
    EXPECT_NEAR(film->Length(), 3, 0.05);
    FilmTexture texture(film);
    // Forwards, backwards, far, beyond the end.
    for (const auto& [time, color] : std::initializer_list<std::pair<double, char>>{{0, 'r'},
                                                                                    {0.95, 'r'},
                                                                                    {1.01, 'g'},
                                                                                    {2.5, 'b'},
                                                                                    {0.5, 'r'},
                                                                                    {1.99, 'g'},
                                                                                    {2.01, 'b'},
                                                                                    {9, 'b'},
                                                                                    {0, 'r'}}) {
        // A result must not depend on the time set before it. 0.95 and 1.01 lie close to both
        // sides of a change of colour, 2.5 to 0.5 goes backwards, and 9 keeps the last picture.
        texture.SetTime(time);
        EXPECT_EQ(ColorOf(texture.Pixels()), color) << time;
    }
    // The time is back at 0, where the film is red, so strong blue can come only from the white
    // bar. It is found at row 49 of 50: rows are counted from the bottom.
    EXPECT_GT(texture.Pixels().At(69, 49).b, 200) << "the white bar is at the top";
}

TEST_F(Films, DecodingOnAThreadNeverBlocks) {
    // With `true` the pictures are decoded on a thread. `Pixels` then returns at once with what it
    // has, which may be nothing or the picture of an earlier time.
    FilmTexture texture(Film::LoadFile(s_File), true);
    for (const auto& [time, color] : std::initializer_list<std::pair<double, char>>{
             {0, 'r'}, {1.01, 'g'}, {2.5, 'b'}, {0.5, 'r'}, {2.01, 'b'}, {1.99, 'g'}, {9, 'b'}, {0, 'r'}}) {
        texture.SetTime(time);
        char seen = '?';
        // Asks again until the colour arrives, for at least two seconds in all; the wait lies in
        // the test and not in `Pixels`.
        for (int i = 0; i < 2000 && seen != color; ++i) {
            const Picture& picture = texture.Pixels();
            seen = picture.IsEmpty() ? '?' : ColorOf(picture);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_EQ(seen, color) << time;
    }
    for (int i = 0; i < 20; ++i)
        FilmTexture(Film::LoadFile(s_File), true).SetTime(2); // may be destroyed at any moment
}

TEST_F(Films, TracksAreSoundsByLanguage) {
    const auto film = Film::LoadFile(s_File);
    ASSERT_EQ(film->Tracks().size(), 2u);
    EXPECT_EQ(film->Tracks()[0].Language, "eng");
    EXPECT_EQ(film->Tracks()[1].Language, "fre");
    AudioOutput::BeginRecording();
    AudioSource& source = SceneObject::Create("Speaker").AddComponent<AudioSource>();
    // Once from the start and once from the middle of the track, where the decoder has to seek
    // first.
    for (const double from : {0.0, 1.3}) {
        source.SetClip(film->Tracks()[1].Sound);
        source.SetTime(float(from));
        source.Play();
        m_Runtime.Frames(30);
        // Throws away the first 30 frames, so that the start of the sound does not disturb the
        // count.
        AudioOutput::TakeRecording();
        m_Runtime.Frames(30);
        const std::vector<float> heard = AudioOutput::TakeRecording();
        int turns = 0; // through zero, twice a wave
        // Left and right samples take turns, so steps of 2 stay within one channel. The expected
        // 882 changes of sign are 441 waves in the 30 frames recorded.
        for (size_t i = 2; i < heard.size(); i += 2) turns += (heard[i] > 0) != (heard[i - 2] > 0);
        EXPECT_NEAR(turns, 882, 8) << from;
        source.Stop();
    }
}

// Put together from pieces, or damaged: stereo, then mono, then stereo again.
TEST_F(Films, ATrackMayGoOnWithFewerChannels) {
    const TemporaryContent pieces;
    // The two options leave out the header frame and the tag, so that the pieces can be joined
    // byte by byte. The text ends in "-ac " because the number of channels is appended to it.
    const std::string folder = pieces.Folder(),
                      make = "ffmpeg -v error -f lavfi -i sine -t 1 -write_xing 0 -id3v2_version 0 -ac ";
    // Encodes a stereo and a mono second, joins them as stereo, mono, stereo, and puts the result
    // beside the pictures of the small film. `-c copy` encodes nothing anew, so the change of
    // channels stays in the track.
    ASSERT_EQ(std::system(("cd " + folder + " && " + make + "2 2.mp3 && " + make +
                           "1 1.mp3 && cat 2.mp3 1.mp3 2.mp3 >all.mp3 && " + "ffmpeg -v error -i " + s_File +
                           " -f mp3 -i all.mp3 -map 0:v -map 1:a -c copy film.mp4")
                              .c_str()),
              0);
    const auto film = Film::LoadFile(folder + "/film.mp4");
    ASSERT_TRUE(film && film->Tracks().size() == 1);
    AudioOutput::BeginRecording();
    AudioSource& source = SceneObject::Create("Speaker").AddComponent<AudioSource>();
    source.SetClip(film->Tracks()[0].Sound);
    source.Play();
    // Each round runs 30 + 20 + 10 = 60 frames and judges the 20 recorded after the first 30,
    // which keeps the seams between the pieces out of the measurement.
    for (const char* piece : {"stereo", "mono", "stereo again"}) {
        m_Runtime.Frames(30);
        AudioOutput::TakeRecording();
        m_Runtime.Frames(20);
        const std::vector<float> heard = AudioOutput::TakeRecording();
        // Tells sound from silence; the pitch is not checked here.
        EXPECT_GT(*std::ranges::max_element(heard), 0.05f) << piece;
        m_Runtime.Frames(10);
    }
}

// Each way in which a film may end, and how often its end is reported.
TEST_F(Films, TheEndIsReportedExactlyOnce) {
    const auto film = Film::LoadFile(s_File);
    const auto play = [&] {
        m_Player.SetFilm(film);
        m_Player.Play();
    };
    // The cases share one player and depend on their order: "played while off" needs the object
    // that "switched off" left inactive, and "destroyed" must stay last, as no player is left
    // after it.
    const struct {
        const char* Name;
        std::function<void()> Do;
        const char* Ends;
    } CASES[] = {
        {"runs out", play, "completed"},
        {"stopped",
         [&] {
             play();
             m_Runtime.Frames(9);
             m_Player.Stop();
             // A second stop must not report a second end.
             m_Player.Stop();
         },
         "stopped"},
        {"paused, then stopped",
         [&] {
             play();
             m_Runtime.Frames(9);
             m_Player.Pause();
             m_Player.Stop();
         },
         "stopped"},
        {"replaced",
         [&] {
             play();
             m_Runtime.Frames(9);
             // Playing again reports no end for the first go; the single "completed" belongs to
             // the second.
             play();
         },
         "completed"},
        {"missing",
         [&] {
             m_Player.SetFilm(Film::LoadFile("nowhere.mp4"));
             m_Player.Play();
         },
         "failed"},
        {"switched off",
         [&] {
             play();
             m_Runtime.Frames(9);
             m_Player.Owner().SetActive(false);
         },
         "stopped"},
        {"played while off", [&] { play(); }, "failed"},
        {"destroyed",
         [&] {
             m_Player.Owner().SetActive(true);
             play();
             // The report must still arrive although the player that owes it is gone.
             Destroy(&m_Player.Owner());
         },
         "stopped"},
    };
    LogCapture log;
    for (const auto& c : CASES) {
        m_Listener.Heard.clear();
        m_Player.ReportEnd({&m_Listener, &Listener::Hear});
        c.Do();
        // An end is reported in a later frame and not from within `Play` or `Stop`, so a caller is
        // not interrupted by its own handler.
        EXPECT_EQ(m_Listener.Heard, "") << c.Name << ": inside the call";
        // Longer than the film's 3 seconds, so that a film left playing comes to its end.
        m_Runtime.RunFor(4);
        EXPECT_EQ(m_Listener.Heard, c.Ends) << c.Name;
    }
}

TEST_F(Films, SoundAndLoopFollowTheFilm) {
    AudioSource& sound = SceneObject::Create("Speaker").AddComponent<AudioSource>();
    const auto film = Film::LoadFile(s_File);
    sound.SetClip(film->Tracks()[0].Sound);
    m_Player.SetSound(&sound);
    m_Player.SetFilm(film);
    m_Player.SetLooping(true);
    m_Player.Play();
    m_Runtime.RunFor(1);
    EXPECT_NEAR(sound.Time(), m_Player.Time(), 0.02);
    EXPECT_EQ(ColorOf(m_Player.GetTexture()->Pixels()), 'r');
    m_Player.Pause();
    m_Runtime.RunFor(1);
    EXPECT_FALSE(sound.IsPlaying());
    // Set while paused, the time holds for film and sound alike: both go on from 2 and reach 2.5
    // after half a second.
    m_Player.SetTime(2);
    m_Player.Play();
    m_Runtime.RunFor(0.5);
    EXPECT_NEAR(m_Player.Time(), 2.5, 0.02);
    EXPECT_NEAR(sound.Time(), m_Player.Time(), 0.02);
    sound.Stop(); // as one that is shorter than its film
    // A jump must start the stopped sound again, at the film's new place: 1.5 + 0.5 = 2 for both.
    m_Player.SetTime(1.5);
    m_Runtime.RunFor(0.5);
    EXPECT_NEAR(sound.Time(), m_Player.Time(), 0.02);
    m_Player.SetTime(2.5);
    // 2.5 + 1 = 3.5, which is 0.5 past the film's length of 3.
    m_Runtime.RunFor(1); // into the next loop
    EXPECT_NEAR(m_Player.Time(), 0.5, 0.05);
    EXPECT_NEAR(sound.Time(), m_Player.Time(), 0.02);
    EXPECT_EQ(ColorOf(m_Player.GetTexture()->Pixels()), 'r');
}

// Its sound goes on while a frame takes its time.
TEST_F(Films, KeepsTheTimeOnASlowDevice) {
    m_Player.SetFilm(Film::LoadFile(s_File));
    m_Player.Play();
    m_Runtime.RunFor(0.5);
    const double begin = m_Player.Time();
    // Each frame lasts twice the clock's limit. The film has to advance by the full length, 3 x 2
    // = 6 limits, and would get only half as far if it counted limited frames.
    Clock::SetFrameLength(2 * Clock::MAX_FRAME_SECONDS);
    m_Runtime.Frames(3);
    // Zero ends the fixed frame length; left in place, it would slow down whatever runs next.
    Clock::SetFrameLength(0);
    EXPECT_NEAR(m_Player.Time(), begin + 6 * Clock::MAX_FRAME_SECONDS, 0.01);
}

// A recording gets at most 0.25 s of a frame, and all of a frame in slow motion: the sound falls behind, or runs ahead.
TEST_F(Films, ThePictureFollowsASoundThatIsLateOrEarly) {
    AudioSource& sound = SceneObject::Create("Speaker").AddComponent<AudioSource>();
    const auto film = Film::LoadFile(s_File);
    sound.SetClip(film->Tracks()[0].Sound);
    m_Player.SetSound(&sound);
    m_Player.SetFilm(film);
    AudioOutput::BeginRecording();
    for (const bool isLate : {true, false}) {
        m_Player.Stop();
        // Drops what was recorded up to here, so that the length measured below belongs to this
        // round alone.
        AudioOutput::TakeRecording();
        m_Player.Play();
        m_Runtime.RunFor(0.5);
        Clock::SetFrameLength(isLate ? 2 * Clock::MAX_FRAME_SECONDS : 0);
        Clock::SetScale(isLate ? 1 : 0.5f);
        m_Runtime.RunFor(0.5);
        Clock::SetFrameLength(0);
        Clock::SetScale(1);
        // A second at normal speed, in which the picture can get back to its sound.
        m_Runtime.RunFor(1);
        // Two samples make one moment of stereo, so half their number divided by the rate gives
        // the seconds heard.
        const double heard = double(AudioOutput::TakeRecording().size()) / 2 / AudioVoice::RATE;
        EXPECT_NEAR(m_Player.Time(), heard, 0.13) << isLate;
    }
}

TEST_F(Films, SeekingEndsWithACallback) {
    m_Player.OnPrepared.Add({&m_Listener, [&] { m_Listener.Heard += "prepared "; }});
    m_Player.OnStarted.Add({&m_Listener, [&] { m_Listener.Heard += "started "; }});
    m_Player.OnSeekCompleted.Add({&m_Listener, [&] { m_Listener.Heard += "sought"; }});
    m_Player.SetFilm(Film::LoadFile(s_File));
    m_Player.Prepare();
    m_Runtime.Frames(2);
    // Preparing reports that the film is ready but does not start it.
    EXPECT_FALSE(m_Player.IsPlaying());
    m_Player.Play();
    m_Runtime.Frames(2);
    m_Player.Pause();
    // The film is paused, yet the jump must still load the picture at 2.5, which is blue, and
    // report its end.
    m_Player.SetTime(2.5);
    m_Runtime.Frames(2);
    EXPECT_EQ(m_Listener.Heard, "prepared started sought");
    EXPECT_EQ(ColorOf(m_Player.GetTexture()->Pixels()), 'b');
}

TEST_F(Films, AFilmPlaysOnAMesh) {
    ASSERT_TRUE(Window::Open({.Width = 140, .Height = 100, .IsVisible = false}));
    SceneObject& camera = SceneObject::Create("Camera");
    camera.SetPosition({0, 0, -100});
    camera.AddComponent<Camera>().SetSize(50);
    auto& screen = m_Player.Owner().AddComponent<MeshRenderer>();
    screen.SetSharedMesh(Mesh::CreateQuad({140, 100}));
    screen.SetSharedMaterial(Material::Create());
    m_Player.SetFilm(Film::LoadFile(s_File));
    // Set once before playing: the later pictures must reach the mesh through this same texture.
    screen.OwnMaterial()->SetMainTexture(m_Player.GetTexture());
    m_Player.Play();
    std::string seen;
    for (int i = 0; i < 3; ++i) {
        // Stops at 0.5, 1.5 and 2.5 seconds, the middle of each colour.
        m_Runtime.RunFor(i == 0 ? 0.5 : 1);
        seen += ColorOf(Drawing::Capture());
    }
    EXPECT_EQ(seen, "rgb");
    EXPECT_GT(Drawing::Capture().At(70, 97).r, 200) << "the white bar is at the top";
}

TEST_F(Films, BrokenFilmsLoadAsNull) {
    // The third is a playlist that names another file. Its ending says film, but it has to be
    // refused like the other two.
    TemporaryContent files({{"Torn.mp4", "not a film"},
                            {"Empty.mp4", ""},
                            {"List.mp4", "#EXTM3U\n#EXT-X-TARGETDURATION:1000\n#EXTINF:3,\nlater.mp4\n"}});
    LogCapture log;
    for (const char* name : {"/Torn.mp4", "/Empty.mp4", "/List.mp4"})
        EXPECT_EQ(Film::LoadFile(files.Folder() + name), nullptr) << name;
    const std::string said = log.Take();
    // One line in the log for each file refused.
    EXPECT_EQ(std::count(said.begin(), said.end(), '\n'), 3) << said;

    // A file with an intact header, but without readable pictures.
    std::string bytes = *Resources::ReadFile(s_File);
    // In an MP4 file a box starts with four bytes of length, then four letters of name. The data
    // of "mdat" thus begins 4 after its name is found, and the "moov" box 4 before its own.
    const size_t pictures = bytes.find("mdat") + 4, head = bytes.find("moov") - 4;
    // Holds if the pictures are stored before the header; in the other order the range to be
    // cleared would run backwards.
    ASSERT_LT(pictures, head);
    std::fill(bytes.begin() + ptrdiff_t(pictures), bytes.begin() + ptrdiff_t(head), '\0');
    files.Write("Hollow.mp4", bytes);
    EXPECT_FALSE(Film::CanBeShown(files.Folder() + "/Hollow.mp4"));
    for (const bool isAhead : {false, true}) {
        FilmTexture texture(Film::LoadFile(files.Folder() + "/Hollow.mp4"), isAhead);
        // Without the thread the state may be settled at once; with it, the loop gives it about
        // two seconds.
        for (int i = 0; i < 2000 && texture.State() == eFilmPicture::LOADING; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(texture.State(), eFilmPicture::FAILED);
    }
    m_Player.ReportEnd({&m_Listener, &Listener::Hear});
    m_Player.SetFilm(Film::LoadFile(files.Folder() + "/Hollow.mp4"));
    m_Player.Play();
    m_Runtime.Frames(3);
    EXPECT_EQ(m_Listener.Heard, "failed");
}
