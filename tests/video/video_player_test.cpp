// Films inside the game: the player's events, the choice of its sound track, its targets, and its screen with the controls.
#include "core/start/core_services.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/window.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "localization/localization_module.h"
#include "log_capture.h"
#include "loopback_server.h"
#include "media/audio_manager.h"
#include "presentation/fingers.h"
#include "presentation/screen/camera_manager.h"
#include "presentation/touch/touch_manager.h"
#include "services/saving/test_installation.h"
#include "small_film.h"
#include "video/player/asset_bundle_video_resource.h"
#include "video/player/video_player_controls.h"
#include "video/player/video_player_view.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace PlumoStudios::Videos;
using Plumo::FlowManager;

namespace {

class VideoPlayer : public testing::Test {
protected:
    // The film is made once for all tests of the fixture. It has two English tracks around a
    // French one, so the choice of a track can be told from simply taking the first.
    static void SetUpTestSuite() { ASSERT_TRUE(MakeSmallFilm(s_File, {"eng", "fre", "eng"})); }
    static void TearDownTestSuite() { std::filesystem::remove(s_File); }

    // The resource is given its clip directly, so most tests need neither a file path nor a
    // server. With no views required before a skip, Skip works from the first playback on.
    VideoPlayer() {
        m_Runtime.Frame(); // before the first scene, so that the game doesn't start
        m_Resource->SetClip(Film::LoadFile(s_File));
        m_Resource->m_ViewsBeforeSkipEnabled = 0;
    }
    // A player with a speaker and a target of that kind.
    PlumoVideoPlayer&
    Build(const std::string& target = R"({"type": "MeshRendererVideoTarget", "m_Renderer": "screen"})") {
        // Puts the player, its speaker and the wanted target on one object, so that "." resolves
        // each reference to that object. The camera's size of 50 is half the visible height, so
        // the quad of 140 x 100 exactly fills a window of 140 x 100. On a wider window a border
        // remains at both sides.
        m_Files.Write("scenes/Room.json", R"({"objects": [
            {"name": "Camera", "id": "camera", "position": [0, 0, -100], "components": [
                {"type": "Camera", "m_IsMain": true, "m_Size": 50}]},
            {"name": "Screen", "id": "screen", "scale": [140, 100, 1], "components": [{"type": "MeshRenderer", "m_Mesh": "Quad"}]},
            {"name": "Player", "components": [{"type": "FilmPlayer"}, {"type": "AudioSource"},
                {"type": "AudioSourceTarget", "m_AudioSource": "."}, )" +
                                              target + R"(,
                {"type": "PlumoVideoPlayer", "m_Player": ".", "m_AudioTarget": ".", "m_VideoTarget": "."}]}]})");
        Scenes::Load("Room");
        // The reference belongs to the scene and is valid until Room is unloaded or the player is
        // destroyed.
        return *Scenes::FindFirst<PlumoVideoPlayer>();
    }
    // Writes every event of the player into one string, in the order in which they arrive. A test
    // can then compare the whole course of a playback with a single text and notices missing,
    // surplus and swapped events alike.
    void Listen(PlumoVideoPlayer& player) {
        // Builds a handler for one word. The word is captured as a pointer to a literal, so it
        // stays valid after Listen has returned, and m_Listener is the owner of each handler.
        const auto tell = [this](const char* what) {
            return VideoPlayerCallbacks::Handler(&m_Listener,
                                                 [this, what](VideoResource*) { m_Listener.Events += what; });
        };
        VideoPlayerCallbacks all;
        all.PrepareCompleted = tell("prepared ");
        all.PlaybackStarted = tell("started ");
        all.PlaybackLooped = tell("looped ");
        all.PlaybackCompleted = tell("completed ");
        all.PlaybackSkipped = tell("skipped ");
        all.SeekCompleted = tell("sought ");
        all.FrameDropped = tell("dropped ");
        // This handler also gets a number, which is ignored. The expected texts hold "picture "
        // once per call of Play, even when the film loops or jumps, so the event stands for the
        // first picture and not for each one.
        all.FrameReady = {&m_Listener, [this](VideoResource*, int64_t) { m_Listener.Events += "picture "; }};
        // Only an unknown error is written down. An error of another type leaves no word, so the
        // comparison would fail.
        all.ErrorReceived = {&m_Listener, [this](VideoResource*, eErrorType error) {
                                 if (error == eErrorType::UNKNOWN) m_Listener.Events += "error ";
                             }};
        player.Add(all);
    }

    TestInstallation m_Installation;
    TemporaryContent m_Files;
    Runtime m_Runtime{{.Content = {m_Files.Folder(), "content", "build/content"}}};
    const std::shared_ptr<VideoResource> m_Resource = Asset::Create<VideoResource>("Small");
    struct Listener : Object {
        std::string Events;
    } m_Listener;
    // The process number in the name keeps test programs that run at the same time from
    // overwriting or deleting each other's film.
    inline static const std::string s_File =
        testing::TempDir() + "player" + std::to_string(getpid()) + ".mp4";
};

} // namespace

TEST_F(VideoPlayer, RaisesEventsAndCountsViewings) {
    PlumoVideoPlayer& player = Build();
    Listen(player);
    // The cases share one player and one resource and have to run in this order. Looping switches
    // m_IsLooping on and the next case switches it off again. The case of the missing file changes
    // just the address and relies on the source that was set before it.
    const struct {
        const char* Name;
        std::function<void()> Do;
        const char* Expected;
        int Viewings;
    } CASES[] = {
        {"played to its end", [&] { player.Play(m_Resource.get()); }, "started picture completed ", 1},
        {"played again", [&] { player.Play(m_Resource.get()); }, "started picture completed ", 1},
        {"prepared first",
         [&] {
             // Preparing first adds the word "prepared " before the start. Calling Play directly,
             // as in the other cases, doesn't raise that event.
             player.Prepare(m_Resource.get());
             m_Runtime.Frames(5);
             player.Play(m_Resource.get());
         },
         "prepared started picture completed ", 1},
        {"skipped",
         [&] {
             player.Play(m_Resource.get());
             m_Runtime.Frames(5);
             player.Skip();
         },
         "started picture skipped ", 0},
        {"another time is set",
         [&] {
             // Lets the film run for a few frames first, then jumps to nine tenths of its length.
             // It still ends by itself and counts as a full viewing, while a skipped film counts
             // as none.
             player.Play(m_Resource.get());
             m_Runtime.Frames(5);
             player.SetNormalizedTime(0.9f);
         },
         "started picture sought completed ", 1},
        {"the application loses the focus for a while",
         [&] {
             player.Play(m_Resource.get());
             m_Runtime.Frames(5);
             // Without the focus for 5 s, longer than the whole film, the player only pauses. When
             // the focus returns it plays the rest, and neither the pause nor the return raises an
             // event.
             m_Runtime.Focus(false);
             m_Runtime.RunFor(5);
             EXPECT_TRUE(player.IsPaused());
             m_Runtime.Focus(true);
         },
         "started picture completed ", 1},
        {"looping",
         [&] {
             // Two rounds fit into 7 s and a third doesn't. Each finished round counts as a
             // viewing, and Stop ends the third one without "completed " or "skipped ".
             m_Resource->m_IsLooping = true;
             player.Play(m_Resource.get());
             m_Runtime.RunFor(7);
             player.Stop();
         },
         "started picture looped looped ", 2},
        {"from a file",
         [&] {
             m_Resource->m_IsLooping = false;
             m_Resource->m_Source = VideoResources::eVideoSource::URL;
             m_Resource->m_Url = s_File;
             // Starts near the end of the film. The shortened playback still raises the usual
             // events and counts as a viewing.
             m_Resource->m_StartTime = 2.5;
             player.Play(m_Resource.get());
         },
         "started picture completed ", 1},
        {"missing file",
         [&] {
             m_Resource->m_Url = "nowhere.mp4";
             player.Play(m_Resource.get());
         },
         "error ", 0},
        {"no resource", [&] { player.Play(nullptr); }, "", 0},
    };
    const LogCapture log;
    for (const auto& c : CASES) {
        m_Listener.Events.clear();
        // Starts each case at zero, so Viewings is the number that this case alone has added.
        m_Resource->SetViewCount(0);
        c.Do();
        // Long enough for the whole film from its beginning. It also gives an event that comes too
        // late, for example after Stop, the time to show up in the log.
        m_Runtime.RunFor(3.5);
        EXPECT_EQ(m_Listener.Events, c.Expected) << c.Name;
        EXPECT_EQ(m_Resource->GetViewCount(), c.Viewings) << c.Name;
        EXPECT_FALSE(player.VideoPlaying()) << c.Name;
    }
}

TEST_F(VideoPlayer, KeepsSoundAndPictureInSync) {
    PlumoVideoPlayer& player = Build();
    const auto& film = *player.FindComponent<FilmPlayer>();
    const auto& sound = *player.FindComponent<AudioSource>();
    // Looping keeps the film running through all the steps, so no step finds it already ended.
    m_Resource->m_IsLooping = true;
    player.Play(m_Resource.get());
    // Each step disturbs the playback in another way, and they follow one another on the same
    // film. The last one runs for 3 s, which takes the film past its end and back to the
    // beginning, where sound and picture have to start together again.
    const std::pair<const char*, std::function<void()>> STEPS[] = {
        {"begin", [] {}},
        {"pause",
         [&] {
             player.Pause();
             m_Runtime.RunFor(1);
             player.Resume();
         }},
        {"another time is set", [&] { player.SetNormalizedTime(0.7f); }},
        {"another time is set while paused",
         [&] {
             // The new time is set while nothing moves. After a further second of pause, sound and
             // picture must both continue from there and not from the old place.
             player.Pause();
             player.SetNormalizedTime(0.3f);
             m_Runtime.RunFor(1);
             player.Resume();
         }},
        {"application in the background",
         [&] {
             m_Runtime.Focus(false);
             m_Runtime.Pause(true);
             m_Runtime.Pause(false);
             m_Runtime.Frames(9);
             m_Runtime.Focus(true);
         }},
        {"round", [&] { m_Runtime.RunFor(3); }},
    };
    for (const auto& [name, step] : STEPS) {
        step();
        // Gives the sound some frames to start again and to be matched to the picture. After that
        // the two may be at most 0.02 s apart.
        m_Runtime.Frames(20);
        EXPECT_TRUE(sound.IsPlaying()) << name;
        EXPECT_NEAR(sound.Time(), film.Time(), 0.02) << name;
    }
}

TEST_F(VideoPlayer, PlaysTheSoundOfTheUsersLanguage) {
    m_Files.Write("resources/Configs/Localization.json",
                  R"({"DefaultLocale": "en", "SupportedLocales": ["en", "fr-CA", "ja"]})");
    // This must come before the service is set below. With no language to go by, the second
    // argument comes back as the index of the track.
    EXPECT_EQ(PlumoVideoPlayer::GetLocalizedAudioTrackIndex(m_Resource.get(), 0), 0) << "without a language";
    Plumo::CoreServices::Set<Plumo::ILocalizationService>(
        std::shared_ptr<Object>(std::make_shared<Plumo::Localization::Services::LocalizationService>(
            std::vector<Plumo::Localization::Assets::LocalizedFont>{})));
    PlumoVideoPlayer& player = Build();
    // Gives the French track a volume of its own, so the test sees that a track's volume is passed
    // to the speaker together with its sound.
    m_Resource->m_AudioTracks[1].m_Volume = 0.5f;
    const struct {
        const char* Locale;
        int Track;
        float Volume;
    } CASES[] = {{"fr-CA", 1, 0.5f}, {"en", 2, 1}};
    for (const auto& c : CASES) {
        Plumo::CoreServices::Get<Plumo::ILocalizationService>()->SetLocale(
            Plumo::Localization::Locales::Locale::Parse(c.Locale));
        // The second language is played while the first film is still running, so this also covers
        // the change of track on a busy player.
        player.Play(m_Resource.get());
        m_Runtime.Frames(3);
        const auto& sound = *player.FindComponent<AudioSource>();
        EXPECT_EQ(sound.Clip(), m_Resource->GetVideoClip()->Tracks()[size_t(c.Track)].Sound) << c.Locale;
        EXPECT_EQ(sound.Volume(), c.Volume) << c.Locale;
        EXPECT_TRUE(sound.IsPlaying()) << c.Locale;
    }
    // A language that no track has gives a value of its own instead of an index, which a caller
    // has to check before using it.
    EXPECT_EQ(m_Resource->GetAudioLanguageIndex("ger"), VideoResource::INDEX_NOT_FOUND);
    EXPECT_EQ(m_Resource->m_AudioTracks[1].m_Name, "Track 1 (1 ch, 44100 Hz) [fre]");
    EXPECT_NE(m_Resource->m_AudioTracks[1].ToString().find(R"(Language="fre")"), std::string::npos);
    // Renaming the resource also renames its clip, so the two can be found under the same name.
    m_Resource->SetName("Goodnight");
    EXPECT_EQ(m_Resource->GetVideoClip()->Name(), "Goodnight");
}

TEST_F(VideoPlayer, FilmsOnAServerAreDownloadedFirst) {
    // A film with one track instead of three. The number of tracks tells later which of the two
    // downloads the player holds.
    const std::string other = s_File + ".other.mp4"; // with a single sound track
    ASSERT_TRUE(MakeSmallFilm(other, {"eng"}));
    // Both films are read into memory, so the second file can be deleted at once. The server's
    // handler refers to this array, which is declared before the server and therefore outlives it.
    const std::string films[] = {*Resources::ReadFile(s_File), *Resources::ReadFile(other)};
    std::filesystem::remove(other);
    const LoopbackServer server([&](const LoopbackServer::Request& request) {
        return request.Path == "/film"    ? LoopbackServer::Ok(films[0])
               : request.Path == "/other" ? LoopbackServer::Ok(films[1])
                                          : "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n";
    });
    PlumoVideoPlayer& player = Build();
    Listen(player);
    m_Resource->m_Source = VideoResources::eVideoSource::URL;
    const LogCapture log;
    // Tracks is 3 for the first film, 1 for the second and 0 after the failed download. The last
    // one shows that the player doesn't keep the earlier film when the new one can't be loaded.
    const struct {
        const char *Path, *Expected;
        size_t Tracks;
    } CASES[] = {{"/film", "prepared started picture completed ", 3},
                 {"/other", "prepared started picture completed ", 1},
                 {"/none", "error ", 0}};
    for (const auto& c : CASES) {
        m_Listener.Events.clear();
        m_Resource->m_Url = server.Url(c.Path);
        player.Prepare(m_Resource.get());
        // Waits for the first event, "prepared " or "error ", because the length of a download
        // isn't known in frames. After 500 frames the test goes on and fails at the comparison.
        for (int i = 0; i < 500 && m_Listener.Events.empty(); ++i) m_Runtime.Frame();
        // Played only if the preparation has worked, so the missing film produces a single error.
        if (player.IsPrepared()) player.Play(m_Resource.get());
        m_Runtime.RunFor(3.5);
        EXPECT_EQ(m_Listener.Events, c.Expected) << c.Path;
        const auto& film = player.FindComponent<FilmPlayer>()->GetFilm();
        EXPECT_EQ(film ? film->Tracks().size() : 0, c.Tracks) << c.Path;
    }
    // The downloaded copy goes away with the player. Destruction takes effect while frames are
    // run, so two of them pass before the folder is checked.
    Destroy(&player.Owner());
    m_Runtime.Frames(2);
    EXPECT_TRUE(Files::List("Videos").empty());
}

TEST_F(VideoPlayer, DownloadedFilmsCanBeOpened) {
    m_Files.Write("resources/Videos/Later.json", R"({"type": "AssetBundleVideoResource",
        "m_AssetBundlePath": "Videos/${Application.platform}/small", "m_AssetKey": "Later"})");
    auto& resource = *Resources::LoadAsset<VideoResources::AssetBundleVideoResource>("Videos/Later");
    // Nothing has been downloaded yet, so there is no clip. This failure isn't remembered: the
    // same resource finds the film once the file is there.
    EXPECT_FALSE(resource.GetVideoClip());
    // The placeholder for the platform in the path becomes Android, so this is the file that the
    // resource looks for.
    Files::Write("Videos/Android/small", *Resources::ReadFile(s_File)); // it was downloaded meanwhile
    const auto film = resource.GetVideoClip();
    ASSERT_TRUE(film);
    EXPECT_EQ(film->Name(), "Later");
    // A second request returns the same clip instead of loading it again.
    EXPECT_EQ(resource.GetVideoClip(), film);
    // The bundle is found by its name in capitals as well as in small letters.
    EXPECT_TRUE(resource.GetLoadedAssetBundle("SMALL"));
    // Disposing the resource also lets go of its bundle, so the lookup by the same name finds
    // nothing afterwards.
    resource.Dispose();
    EXPECT_FALSE(resource.GetLoadedAssetBundle("small"));
}

TEST(VideoScaling, FitsAFilmIntoASurface) {
    using enum VideoResources::eAspectMode;
    // Into 1000 x 1000 the factors are 1000 / 1920 = 0.52 across and 1000 / 1080 = 0.93 down.
    // FIT_INSIDE takes the smaller one, giving 1000 x 562.5, and FIT_OUTSIDE the larger one,
    // giving 1777.78 x 1000. On the tall target they are 0.5625 and 1.78, which gives 1080 x 607.5
    // and 3413.33 x 1920. STRETCH ignores the proportions.
    const struct {
        VideoResources::eAspectMode Mode;
        Vector2 Source, Target, Expected;
    } CASES[] = {
        {NO_SCALING, {1920, 1080}, {1000, 1000}, {1920, 1080}},
        {FIT_VERTICALLY, {1920, 1080}, {1000, 1000}, {1777.78f, 1000}},
        {FIT_HORIZONTALLY, {1920, 1080}, {1000, 1000}, {1000, 562.5f}},
        {FIT_INSIDE, {1920, 1080}, {1000, 1000}, {1000, 562.5f}},
        {FIT_INSIDE, {1920, 1080}, {1080, 1920}, {1080, 607.5f}},
        {FIT_OUTSIDE, {1920, 1080}, {1000, 1000}, {1777.78f, 1000}},
        {FIT_OUTSIDE, {1920, 1080}, {1080, 1920}, {3413.33f, 1920}},
        {FIT_OUTSIDE, {1920, 1080}, {960, 540}, {960, 540}},
        {STRETCH, {1920, 1080}, {1000, 1000}, {1000, 1000}},
    };
    for (const auto& c : CASES) {
        const Vector2 size = Utilities::ScalingMethods::GetMethod(c.Mode)(c.Source, c.Target);
        EXPECT_NEAR(size.x, c.Expected.x, 0.01) << NameOf(c.Mode);
        EXPECT_NEAR(size.y, c.Expected.y, 0.01) << NameOf(c.Mode);
    }
    // A value without a method gives an empty function, so a caller has to test it before the
    // call.
    EXPECT_FALSE(Utilities::ScalingMethods::GetMethod(VideoResources::eAspectMode(6)));
}

// The colours at the screen's middle and left edge, for a film of 70 x 50 on a screen of 140 x 100 and on a wider one.
TEST_F(VideoPlayer, ShowsOnEveryKindOfTarget) {
    // Each text holds the middle and the left edge for the window of 140, then for the one of 200.
    // The film has the proportions of the first window and fills it. In the second it is 140 wide,
    // from 30 to 170, so the pixel at 5 lies beside it and is black.
    const std::pair<const char*, const char*> CASES[] = {
        {R"({"type": "MeshRendererVideoTarget", "m_Renderer": "screen"})", "red red, red black"},
        {R"({"type": "CameraVideoTarget", "m_CameraPlane": "NearClip"})", "red red, red black"},
        {R"({"type": "CameraVideoTarget", "m_CameraPlane": "FarClip"})",
         "white white, white black"}, // behind the white quad
        {R"({"type": "RenderTextureVideoTarget"})", "red red, red black"},
    };
    for (const auto& [target, expected] : CASES) {
        PlumoVideoPlayer& player = Build(target);
        auto& screen = *Scenes::FindObject("Screen")->FindComponent<MeshRenderer>();
        // A new material for each case, so that a picture left by one target can't be mistaken for
        // the next one's.
        screen.SetSharedMaterial(Material::Create());
        // Null for the other kinds of target. The two steps below that need a texture are skipped
        // for them.
        auto* texture = dynamic_cast<Output::Video::RenderTextureVideoTarget*>(
            player.FindComponent<Output::Video::VideoTarget>());
        // The texture has the film's proportions of 7 : 5, so no border appears inside it. It has
        // to be set before Play, since the target draws into it.
        if (texture) texture->SetTargetTexture(RenderTexture::Create(35, 25));
        std::string seen;
        for (const int width : {140, 200}) {
            Window::Open({.Width = width, .Height = 100, .IsVisible = false});
            player.Play(m_Resource.get());
            m_Runtime.Frames(10);
            // This target draws only into its texture. It has to be put on the quad before the
            // captured window can show the film.
            if (texture) screen.OwnMaterial()->SetMainTexture(texture->TargetTexture());
            const Picture picture = Drawing::Capture();
            for (const int x : {width / 2, 5}) {
                const Color32 color = picture.At(x, 50);
                // Green is tested first, because white has a high red value too and would
                // otherwise be taken for red.
                const char* name = color.g > 200 ? "white" : color.r > 200 ? "red" : "black";
                seen += std::string(seen.empty() ? "" : x == 5 ? " " : ", ") + name;
            }
            player.Stop();
        }
        EXPECT_EQ(seen, expected) << target;
        // Removes the old player before the next Build. Otherwise the search for the first player
        // could return the one of the case before.
        Scenes::Unload("Room");
        m_Runtime.Frames(2);
    }
}

// --- The VideoPlayerView of the game's content

class VideoScreen : public VideoPlayer {
protected:
    // The base fixture is complete at this point, so its files and runtime can be used. The FILM
    // view names GO_HOME as the action for when it is closed, which is how the flow gets home
    // after a film. The resource Videos/Film has no address yet, and the tests that use it fill it
    // in.
    VideoScreen() {
        m_Files.Write("resources/XML/Films.xml", R"(<flow>
            <action key="PLAY_VIDEO" view="VIDEO_PLAYER" popup="true" overlay="false"/>
            <action key="GO_TO_FILM" view="FILM"/>
            <action key="GO_HOME" view="HOME"/>
            <view key="HOME" name="Home"/>
            <view key="FILM" name="Film"><parameter key="FLOW_ACTION_ON_CLOSED" type="string">GO_HOME</parameter></view>
            <view key="VIDEO_PLAYER" name="VideoPlayer"><action key="CLOSE"/></view></flow>)");
        m_Files.Write("scenes/Home.json",
                      R"({"objects": [{"name": "Home", "components": [{"type": "View"}]}]})");
        m_Files.Write("scenes/Film.json", R"({"objects": [{"name": "Film", "components": [
            {"type": "PlumoStudios.Videos.Views.VideoView", "m_Resource": "Videos/Film"}]}]})");
        m_Files.Write("resources/Videos/Film.json", R"({"type": "VideoResource", "m_Source": "URL"})");
        Plumo::CameraManager::Instance();
        m_Flow.Initialize("XML/Films", "HOME");
        m_Flow.Launch();
        m_Runtime.RunFor(0.5);
    }
    // Gives a word instead of failing when there is no view, so a comparison shows what went
    // wrong.
    std::string View() const { return m_Flow.CurrentView() ? m_Flow.CurrentView()->Key() : "nothing"; }

    FlowManager& m_Flow = FlowManager::Instance();
};

// Taps, a second apart, and the film's state and time after them.
TEST_F(VideoScreen, HasControlsToSkipPauseAndSeek) {
    using enum VideoResources::eUIControlFlags;
    // The controls are bits of a mask and can be combined freely.
    const int ALL = int(SkipButton) | int(PauseButton) | int(Slider);
    const char *ANYWHERE = "a+0,0 a-", *SKIP = "a+438,306 a-", *PAUSE = "a+-420,-295 a-";
    // Fingers are played a second apart and Time is the film's position afterwards. Opening the
    // view takes about 0.1 s of the first 0.6 s, so an untouched film is at 0.5 and each tap adds
    // about 1 s. When the second tap pauses it, it stays near 1.6 however long the wait. A third
    // tap lets it run to 2.6. Where the film is over, Time has no meaning.
    const struct {
        const char* Name;
        int Controls;
        int Viewings;
        std::vector<const char*> Fingers;
        const char* Expected;
        double Time;
    } CASES[] = {
        {"no touch", ALL, 0, {}, "playing", 0.5},
        {"the first tap only shows the controls", ALL, 1, {SKIP}, "playing", 1.5},
        {"the second tap skips", ALL, 1, {ANYWHERE, SKIP}, "over", 0},
        {"no skipping at the first viewing", ALL, 0, {ANYWHERE, SKIP}, "playing", 2.5},
        {"a tap anywhere skips", int(FullscreenButton), 1, {ANYWHERE}, "over", 0},
        {"no skipping by a tap at the first viewing", int(FullscreenButton), 0, {ANYWHERE}, "playing", 1.5},
        {"paused", ALL, 0, {ANYWHERE, PAUSE}, "paused", 1.6},
        {"resumed", ALL, 0, {ANYWHERE, PAUSE, PAUSE}, "playing", 2.6},
    };
    for (const auto& c : CASES) {
        m_Resource->m_UIControlsMask = VideoResources::eUIControlFlags(c.Controls);
        // One earlier viewing is required here, unlike in the base fixture. The pairs of cases
        // with 0 and 1 viewings therefore differ only in whether the skip is allowed.
        m_Resource->m_ViewsBeforeSkipEnabled = 1;
        m_Resource->SetViewCount(c.Viewings);
        PlumoVideoPlayer::TriggerVideoView(m_Resource.get(), {});
        m_Runtime.RunFor(0.6);
        for (const char* fingers : c.Fingers) {
            PlayFingers(m_Runtime, fingers);
            m_Runtime.RunFor(1);
        }
        const auto* player = Scenes::FindFirst<FilmPlayer>();
        // The player's object can still exist for a moment while the flow is already at HOME, so
        // either sign counts as the end of the film.
        const std::string state = !player || View() == "HOME" ? "over"
                                  : player->IsPaused()        ? "paused"
                                                              : "playing";
        EXPECT_EQ(state, c.Expected) << c.Name;
        if (player) {
            EXPECT_NEAR(player->Time(), c.Time, 0.15) << c.Name;
        }
        // A skipped film may still be closing. After this short wait, CLOSE is sent only if the
        // film's view is really still open.
        m_Runtime.RunFor(0.2);
        if (View() != "HOME") m_Flow.TriggerAction("CLOSE");
        m_Runtime.RunFor(0.5);
        EXPECT_EQ(View(), "HOME") << c.Name;
    }
}

TEST_F(VideoScreen, SeeksWhenTheFingerLeavesTheSlider) {
    m_Resource->m_UIControlsMask = VideoResources::eUIControlFlags::Slider;
    m_Resource->m_UIControlsHideDelay = 0; // the controls stay visible
    PlumoVideoPlayer::TriggerVideoView(m_Resource.get(), {});
    m_Runtime.RunFor(0.5);
    // The controls are hidden at first. This tap only brings them up, so that the slider can be
    // touched afterwards.
    PlayFingers(m_Runtime, "a+0,0 a-");
    m_Runtime.RunFor(0.5);
    const auto& film = *Scenes::FindFirst<FilmPlayer>();
    const double before = film.Time();
    // The finger stays down at the end of this script. While it is held, the film pauses and keeps
    // its old time, however far the slider has been moved.
    PlayFingers(m_Runtime, "a+-200,-292 a>0,-292 a>74,-292"); // the middle of the slider
    m_Runtime.RunFor(1);
    EXPECT_NEAR(film.Time(), before, 0.05);
    EXPECT_TRUE(film.IsPaused());
    // Lifting the finger performs the jump and resumes the film. Half a second later it is at half
    // its length plus 0.5 s.
    PlayFingers(m_Runtime, "a-");
    m_Runtime.RunFor(0.5);
    EXPECT_NEAR(film.Time(), film.GetFilm()->Length() / 2 + 0.5, 0.1);
    EXPECT_EQ(Scenes::FindObject("Seek")->FindComponent<Renderer>()->GetAlpha(), 1);
}

TEST_F(VideoScreen, TheFlowContinuesAfterEveryFilm) {
    // A full key stroke, pressed and released, so that the key isn't still held down in the next
    // case.
    const auto back = [] {
        Input::Key(eKey::ESCAPE, true);
        Input::Key(eKey::ESCAPE, false);
    };
    // Do runs half a second after the film is opened, and Seconds is how long the flow then has to
    // get home. A film played to its end needs 3 s more, while one that can't be opened must not
    // hold the flow up.
    const struct {
        const char* Name;
        std::string File;
        std::function<void()> Do;
        double Seconds;
    } CASES[] = {{"played to its end", s_File, [] {}, 3},
                 {"closed by the back key", s_File, back, 0.5},
                 {"missing file", "nowhere.mp4", [] {}, 0.5},
                 {"not a film file", m_Files.Folder() + "/scenes/Home.json", [] {}, 0.5}};
    const LogCapture log;
    for (const auto& c : CASES) {
        // The loaded resource is shared with the view, which refers to it by the same path. The
        // address set here is therefore the one that the view will play.
        Resources::LoadAsset<VideoResource>("Videos/Film")->m_Url = c.File;
        m_Flow.TriggerAction("GO_TO_FILM");
        m_Runtime.RunFor(0.5);
        // A film that can't be opened may have closed its view by now, so the player's view is
        // checked only for the real film.
        if (c.File == s_File) {
            EXPECT_EQ(View(), "VIDEO_PLAYER") << c.Name;
        }
        c.Do();
        m_Runtime.RunFor(c.Seconds);
        EXPECT_EQ(View(), "HOME") << c.Name;
        // Touches have to be handled again after each kind of end, also after an error, or the
        // game would stop reacting.
        EXPECT_TRUE(Plumo::TouchManager::Instance().IsHandlingTouches()) << c.Name;
    }
}

// The colour where no camera draws.
TEST_F(VideoScreen, TheScreenTakesTheFilmsColour) {
    const auto film = Resources::LoadAsset<VideoResource>("Videos/Film");
    film->m_Url = s_File;
    film->m_ClearOnLoadColor = {1, 0, 0, 1};
    film->m_ClearOnCloseColor = {0, 0, 1, 1};
    Window::Open({.Width = 100, .Height = 100, .IsVisible = false});
    // Switches all cameras off, so the captured pixel has the colour of the empty screen and not
    // of the film. The loop runs over a copy of the list, so a change of the list by SetEnabled
    // can't disturb it.
    const auto around = [] {
        for (Camera* camera : std::vector(Camera::All())) camera->SetEnabled(false);
        return Drawing::Capture().At(50, 50);
    };
    m_Flow.TriggerAction("GO_TO_FILM");
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(around(), (Color32{255, 0, 0, 255}));
    // With the half second before, this covers the whole film. The colour for closing is checked
    // only once the flow is back at HOME.
    m_Runtime.RunFor(3);
    ASSERT_EQ(View(), "HOME");
    EXPECT_EQ(around(), (Color32{0, 0, 255, 255}));
}

// One finger drags the slider while the other one skips.
TEST_F(VideoScreen, TwoFingersEndTheFilmOnce) {
    m_Resource->m_UIControlsMask = VideoResources::eUIControlFlags(10);
    // Completed and skipped are counted together by the same method. An end that is reported once
    // as each would give 2 and fail.
    struct Counter : Object {
        int Ends = 0;
        void Count(VideoResource*) { ++Ends; }
    } counter;
    VideoPlayerCallbacks callbacks;
    callbacks.PlaybackCompleted = callbacks.PlaybackSkipped = {&counter, &Counter::Count};
    PlumoVideoPlayer::TriggerVideoView(m_Resource.get(), callbacks);
    m_Runtime.RunFor(0.5);
    // Brings up the controls, since the first tap only shows them.
    PlayFingers(m_Runtime, "a+0,0 a-");
    m_Runtime.RunFor(0.5);
    // Finger a holds the slider while b is put on the skip button, and both are lifted in the same
    // step. The jump of the slider and the skip thus fall together, and the film must still end a
    // single time.
    PlayFingers(m_Runtime, "a+-200,-292 a>0,-292 b+438,306 b-&a-");
    // Longer than the film itself. If it had gone on playing after the skip, its own end would
    // arrive within this time and be counted as a second one.
    m_Runtime.RunFor(4);
    EXPECT_EQ(counter.Ends, 1);
    EXPECT_EQ(View(), "HOME");
}
