// Full-screen films: the player that replaces the phone's native one, with the game's own films, and the files that a
// resource refers to.
#include "core/start/core_services.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "engine/host/preferences.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "engine/sound/audio_source.h"
#include "flow/flow_manager.h"
#include "localization/localization_module.h"
#include "loopback_server.h"
#include "media/audio_manager.h"
#include "media/sounds.h"
#include "presentation/fingers.h"
#include "presentation/screen/camera_manager.h"
#include "presentation/touch/touch_manager.h"
#include "services/saving/test_installation.h"
#include "small_film.h"
#include "video/native_movie_player.h"
#include "video/native_movie_player_controls.h"
#include "video/native_movie_player_worker.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;
using namespace PlumoStudios::VideoResources;
using Worker = NativeMoviePlayerWorker_Android;

// Gets the messages about the film.
class FilmWatcher final : public Component {
public:
    // The film's messages arrive by method name, so the strings registered here must match the
    // names that the player sends. A handler that isn't registered would leave its word out of the
    // log.
    static void Describe(Type<FilmWatcher>& type) {
        type.Inherits<Component>();
        type.Method("OnMovieCompleted", &FilmWatcher::OnMovieCompleted);
        type.Method("OnMovieSkipped", &FilmWatcher::OnMovieSkipped);
        type.Method("OnMovieFailed", &FilmWatcher::OnMovieFailed);
        type.Method("OnActionFired", &FilmWatcher::OnActionFired);
    }
    // Each handler appends its word and a blank, so the string keeps the order and number of the
    // messages. A film that reported its end twice would give "completed completed " and fail the
    // comparison.
    void OnMovieCompleted() { m_Events += "completed "; }
    void OnMovieSkipped() { m_Events += "skipped "; }
    void OnMovieFailed() { m_Events += "failed "; }
    void OnActionFired() { m_Events += "action "; }
    std::string m_Events;
};
REGISTER_TYPE(FilmWatcher)

namespace {

// Fixture with a running engine and a listener in it. Members are built from top to bottom: the
// folder of temporary files has to exist before the runtime, because the runtime gets its path as
// the first place to look for content. Destruction runs the other way round, so the files outlive
// the runtime.
class Films : public testing::Test {
protected:
    // The body runs after the members are built, so the runtime can already produce frames here.
    // The object's name matters: tests hand "Watcher" to the player as the address for its
    // messages.
    Films() {
        CameraManager::Instance();
        m_Runtime.Frames(2);
        m_Watcher = &SceneObject::Create("Watcher").AddComponent<FilmWatcher>();
    }
    // Looks the player up by name at each call. The result is null as soon as the object is gone,
    // so tests use it as the answer to whether the player still exists.
    static SceneObject* Player() { return Scenes::FindObject("MoviePlayer"); }
    // A flow of a few views.
    FlowManager& ComeHome() {
        // HOME is where the flow starts. PLAY_MOVIE opens PLAYER as a popup, and CLOSE there names
        // no target view, so closing uncovers the view below. CLOSE_MAIN_MENU leads from PLAYER
        // and from OUTRO to HOME, which lets a film or the reward finish the whole chain.
        m_Files.Write("resources/XML/Films.xml", R"(<flow>
            <action key="PLAY_MOVIE" view="PLAYER" popup="true" overlay="false"/><action key="FILM" view="FILM"/> <action key="OUTRO" view="OUTRO"/>
            <view key="HOME" name="Home"/><view key="FILM" name="Film"><action key="CLOSE" view="HOME"/></view>
            <view key="OUTRO" name="Outro"><action key="CLOSE_MAIN_MENU" view="HOME"/></view>
            <view key="PLAYER" name="NativeMoviePlayer"><action key="CLOSE"/><action key="CLOSE_MAIN_MENU" view="HOME"/></view></flow>)");
        m_Files.Write("scenes/Home.json",
                      R"({"objects": [{"name": "Home", "components": [{"type": "View"}]}]})");
        // Both files must be written before this, since the flow reads its XML in Initialize and
        // shows the Home scene after Launch. The second that follows gives that scene time to
        // appear before a test triggers an action.
        FlowManager& flow = FlowManager::Instance();
        flow.Initialize("XML/Films", "HOME");
        flow.Launch();
        m_Runtime.RunFor(1);
        return flow;
    }

    TestInstallation m_Installation;
    TemporaryContent m_Files{{"streaming/NativeMoviePlayer/Broken.mp4", "no film"}};
    Runtime m_Runtime{{.Content = {m_Files.Folder(), "content", "build/content"}}};
    Ref<FilmWatcher> m_Watcher;
};

} // namespace

// The film lasts 7.7 s, the card that replaces a missing film 2 s.
TEST_F(Films, EndWithExactlyOneMessage) {
    // In these scripts a+x,y puts finger a down at a point, a>x,y moves it and a- lifts it. An &
    // joins the steps of several fingers into one.
    const char *FILM = "NativeMoviePlayer/ToothbrushSc4Outro.mp4", *SKIP_BUTTON = "a+440,305 a-";
    // One run of the player. Settings lists what is switched on, and everything else is switched
    // off. After is called when the film has run for a second, and Expected is the complete log of
    // messages, not just its last word.
    struct Case {
        const char *Name, *File;
        std::vector<eMovieSetting> Settings;
        std::function<void()> After; // one second
        const char* Expected;
    };
    using enum eMovieSetting;
    // Returns a function instead of playing the fingers at once, because the table is built before
    // the first film starts. The script is captured by value as a pointer to a literal, so it is
    // still valid when the case runs.
    const auto tap = [this](const char* fingers) {
        return [this, fingers] { PlayFingers(m_Runtime, fingers); };
    };
    const auto nothing = [] {};
    // Without CAN_SKIP a tap on the skip button changes nothing and the film runs to its end. The
    // action button reports its press but doesn't stop the film, hence two words. Starting a
    // second film over the first gives one message, not two, and destroying the player still tells
    // the listener "failed ".
    const Case CASES[] = {
        {"played to its end", FILM, {}, nothing, "completed "},
        {"missing", "NativeMoviePlayer/Nowhere.mp4", {}, nothing, "failed "},
        {"broken", "NativeMoviePlayer/Broken.mp4", {}, nothing, "failed "},
        {"skipped by its button",
         FILM,
         {CAN_SKIP, USE_SKIP_BUTTON, SHOW_SKIP_BUTTON_AT_START},
         tap(SKIP_BUTTON),
         "skipped "},
        {"skipped by two fingers at once",
         FILM,
         {CAN_SKIP, USE_FULL_SCREEN_TRANSPARENT_SKIP_BUTTON},
         tap("a+0,0&b+50,0 a-&b-"),
         "skipped "},
        {"skipping isn't allowed yet",
         FILM,
         {USE_SKIP_BUTTON, SHOW_SKIP_BUTTON_AT_START, USE_FULL_SCREEN_TRANSPARENT_SKIP_BUTTON},
         tap(SKIP_BUTTON),
         "completed "},
        {"a tap shows the skip button",
         FILM,
         {CAN_SKIP, USE_SKIP_BUTTON},
         tap("a+0,0 a- a+440,305 a-"),
         "skipped "},
        {"the action button",
         FILM,
         {USE_ACTION_BUTTON, IS_ACTION_BUTTON_ALWAYS_VISIBLE},
         tap("a+440,-305 a-"),
         "action completed "},
        {"paused by its pause button",
         FILM,
         {USE_NATIVE_CONTROLS, SHOW_NATIVE_CONTROLS_AT_START, ARE_NATIVE_CONTROLS_ALWAYS_VISIBLE},
         [this] {
             // Paused at about 1 s, the film of 7.7 s would be over after 9 more seconds if it had
             // kept running. The empty log shows that it stood still. The second tap on the same
             // place resumes it, and the remaining 6.7 s fit into the 9 s that follow.
             PlayFingers(m_Runtime, "a+-230,-305 a-");
             m_Runtime.RunFor(9);
             EXPECT_EQ(m_Watcher->m_Events, "");
             PlayFingers(m_Runtime, "a+-230,-305 a-");
         },
         "completed "},
        {"moved to its end by its slider",
         FILM,
         {USE_NATIVE_CONTROLS, ARE_NATIVE_CONTROLS_ALWAYS_VISIBLE},
         [this] {
             // Drags the slider from the middle to its right end. About 6 s of the film would be
             // left without this, so a completed film half a second later can only come from the
             // jump.
             PlayFingers(m_Runtime, "a+0,-305 a>158,-305 a-");
             m_Runtime.RunFor(0.5);
             EXPECT_EQ(m_Watcher->m_Events, "completed ");
         },
         "completed "},
        {"replaced by another film", FILM, {}, [&] { Worker::Play(FILM, "", "Watcher"); }, "completed "},
        {"the player is destroyed", FILM, {}, [] { Destroy(Player()); }, "failed "},
        {"the listener is destroyed",
         FILM,
         {},
         [this] {
             // Removes the component and also renames its object, so that the name given to the
             // player no longer leads anywhere. This has to stay the last case, because the loop
             // clears the log through m_Watcher at the start of each round.
             Destroy(m_Watcher.Get());
             m_Watcher->Owner().SetName("Nobody");
         },
         ""},
    };
    for (const Case& c : CASES) {
        // Writes every setting explicitly, on or off. They are static in the worker, so one left
        // alone would carry over from the case before. The loop counts on USE_SKIP_BUTTON being
        // the last enumerator: a setting added behind it wouldn't be reset here.
        for (int setting = 0; setting <= int(USE_SKIP_BUTTON); ++setting)
            Worker::Set(eMovieSetting(setting), std::ranges::count(c.Settings, eMovieSetting(setting)) > 0);
        m_Watcher->m_Events.clear();
        Worker::Play(c.File, "", "Watcher");
        m_Runtime.RunFor(1);
        c.After();
        // The reference turns false when the watcher is destroyed during the run. The comparison
        // then uses an empty text instead of reading from a dead component.
        const Ref<FilmWatcher> watcher = m_Watcher;
        // Together with the second before After this makes 10 s, more than the 7.7 s of the film,
        // so an undisturbed film reaches its end.
        m_Runtime.RunFor(9);
        EXPECT_EQ(watcher ? watcher->m_Events : "", c.Expected) << c.Name;
        // However the film ended, the player has to remove its own object, or the next case would
        // find the old one.
        EXPECT_FALSE(Player()) << c.Name;
    }
}

// A new resource has no views and can't be skipped, and a single counted view is enough to change
// that. The count is kept in the preferences under the film's file name with "_ViewCount" behind
// it, so it belongs to the film and not to the resource object.
TEST_F(Films, CanBeSkippedAfterTheFirstView) {
    const auto film = Asset::Create<StreamingAssetsVideoResource>();
    EXPECT_FALSE(film->CanSkip());
    film->SetViewCount(film->GetViewCount() + 1);
    EXPECT_TRUE(film->CanSkip());
    EXPECT_EQ(Preferences::GetInt("Intro_ViewCount"), 1);
}

TEST_F(Films, ScaleFollowsTheAspectRatio) {
    // The entries stand for the ratios 16/9 = 1.78 and 4/3 = 1.33. An entry applies to screens at
    // least as wide as itself, and the widest one that fits wins: 1.5 gets the rule for 4:3 and
    // 2.0 the one for 16:9. A screen of 1.2 is narrower than both and falls back to FIT_BEST.
    m_Files.Write("resources/Wide.json",
                  R"({"type": "StreamingAssetsVideoResource", "m_IsUsingAdjustableScaling": true,
        "m_AspectRatioScales": [{"ScreenSize": [16, 9], "ScaleType": "FULLSCREEN"},
                                {"ScreenSize": [4, 3], "ScaleType": "FIT_WIDTH"}]})");
    const auto film = Resources::LoadAsset<StreamingAssetsVideoResource>("Wide");
    const std::pair<float, eScaleType> CASES[] = {
        {1.2f, eScaleType::FIT_BEST}, {1.5f, eScaleType::FIT_WIDTH}, {2.0f, eScaleType::FULLSCREEN}};
    for (const auto& [ratio, expected] : CASES) EXPECT_EQ(film->ScaleFor(ratio), expected) << ratio;
}

// For the language fr-CA the film's sound is looked for as Intro_fr-CA, then Intro_fr, then Intro.
// A file in another language, such as Intro_de, is passed over. In the fourth case Intro.wav is
// taken although a French mp3 lies beside it. Without a file for the film the path is empty, even
// if Muted.mp3 exists.
TEST(FilmSound, IsTheNearestLanguages) {
    struct Case {
        std::vector<const char*> Files;
        const char* Expected;
    };
    const Case CASES[] = {
        {{"Intro_fr-CA.mp3", "Intro_fr.mp3", "Intro.mp3"}, "NativeMoviePlayer/Intro_fr-CA.mp3"},
        {{"Intro_fr.mp3", "Intro.mp3"}, "NativeMoviePlayer/Intro_fr.mp3"},
        {{"Intro_de.mp3", "Intro.mp3"}, "NativeMoviePlayer/Intro.mp3"},
        {{"Intro_fr.mp3", "Intro.wav"}, "NativeMoviePlayer/Intro.wav"},
        {{"Muted.mp3"}, ""},
    };
    for (const Case& c : CASES) {
        // Each case gets its own installation and runtime, so that a file of one case can't answer
        // for another. The content has to be added before the runtime is built from the
        // installation's options.
        TestInstallation installation;
        installation.AddContent("resources/Configs/Localization.json",
                                R"({"DefaultLocale": "en", "SupportedLocales": ["en", "fr-CA"]})");
        // The files are empty because the test compares only the path that is found. Nothing is
        // played.
        for (const char* file : c.Files)
            installation.AddContent(std::string("streaming/NativeMoviePlayer/") + file, "");
        const Runtime runtime(installation.Options());
        CoreServices::Set<ILocalizationService>(
            std::shared_ptr<Object>(std::make_shared<Localization::Services::LocalizationService>(
                std::vector<Localization::Assets::LocalizedFont>{})));
        // The default language of the configuration is "en", so the language has to be set
        // explicitly. It must be one of the supported ones listed above.
        CoreServices::Get<ILocalizationService>()->SetLocale(Localization::Locales::Locale::Parse("fr-CA"));
        EXPECT_EQ(Asset::Create<StreamingAssetsVideoResource>()->AudioFilePath(), c.Expected);
    }
}

// Muting doesn't leave the film without a sound track: the clip "Muted" plays in place of "Intro".
// The music is muted before the film starts, since the track is chosen for each playback.
TEST_F(Films, AreSilentWhenMusicIsMuted) {
    ComeHome();
    const auto film = Asset::Create<StreamingAssetsVideoResource>();
    for (const bool isMuted : {false, true}) {
        AudioManager::Instance().MuteMusic(isMuted);
        NativeMoviePlayer::Play(film.get());
        m_Runtime.RunFor(0.5);
        EXPECT_EQ(AudioSource::IsAnyPlaying("Muted"), isMuted);
        EXPECT_EQ(AudioSource::IsAnyPlaying("Intro"), !isMuted);
        FlowManager::Instance().TriggerAction("CLOSE");
        m_Runtime.RunFor(0.5);
        EXPECT_FALSE(Player()); // destroyed with its view
    }
}

// Whether the scene's button is shown after each tap, or the film is over.
TEST_F(Films, CanBeSkippedByTheScenesOwnControls) {
    // The first text is spliced into the scene's JSON right behind the button's reference, which
    // is why each one begins with a comma. The second lists the state after each of up to three
    // taps. With m_SkipTimer at 9 all the taps come too early to have an effect.
    const std::pair<const char*, const char*> CASES[] = {
        {"", "shown, hidden, shown"},
        {R"(, "m_IsButtonAlwaysVisible": true)", "shown, shown, shown"},
        {R"(, "m_UseFullScreenTransparentButton": true)", "over"},
        {R"(, "m_UseFullScreenTransparentButton": true, "m_UseSkipButton": true)", "shown, over"},
        {R"(, "m_SkipTimer": 9, "m_UseFullScreenTransparentButton": true)", "hidden, hidden, hidden"},
    };
    FlowManager& flow = ComeHome();
    const auto film = Asset::Create<StreamingAssetsVideoResource>();
    for (const auto& [settings, expected] : CASES) {
        // The player's scene is written anew for each case and must be in place before Play opens
        // the view. That needs the view of the case before to be closed by then.
        m_Files.Write("scenes/NativeMoviePlayer.json",
                      std::string(R"({"objects": [{"name": "NativeMoviePlayer", "components": [
                         {"type": "NativeMoviePlayerView"}], "children": [
                         {"name": "Button", "id": "button", "components": [
                             {"type": "BoxCollider"}, {"type": "NativeMoviePlayerSkipButton"}]},
                         {"name": "Controls", "components": [{"type": "BoxCollider"},
                             {"type": "NativeMoviePlayerSkipComponent", "m_Button": "button")") +
                          settings + "}]}]}]}");
        NativeMoviePlayer::Play(film.get());
        m_Runtime.RunFor(0.5);
        std::string seen;
        // The loop stops as soon as the film is over, so "over" can only be the last word of the
        // list. With a skip button and the full-screen one together, the first tap shows the
        // button and the second ends the film: "shown, over".
        for (int tap = 0; tap < 3 && NativeMoviePlayer::IsPlaying(); ++tap) {
            PlayFingers(m_Runtime,
                        "a+0,0 a-"); // the film is behind the scene's controls and doesn't block touches
            m_Runtime.RunFor(0.2);
            // A hidden button is inactive and isn't found by its name, so the lookup answers
            // whether it is visible.
            const char* button = Scenes::FindObject("Button") ? "shown" : "hidden";
            seen +=
                std::string(seen.empty() ? "" : ", ") + (NativeMoviePlayer::IsPlaying() ? button : "over");
        }
        EXPECT_EQ(seen, expected) << settings;
        // A film that was skipped has already closed its view. CLOSE is sent only while the view
        // is open, or it would reach the view behind it.
        if (NativeMoviePlayer::IsPlaying()) flow.TriggerAction("CLOSE");
        m_Runtime.RunFor(0.5);
    }
}

// Whether the button is still shown after a press, or the film is over, with each kind of control.
TEST_F(Films, CanBeControlledByTheScenesOwnButtons) {
    // Control is the middle part of the component's type name: "Skip" gives
    // NativeMoviePlayerSkipComponent and an empty one gives the plain NativeMoviePlayerComponent.
    // The plain one reacts to the button by neither a callback nor an end of the film.
    const struct {
        const char *Control, *Settings, *Expected;
    } CASES[] = {
        {"Action", "", "action, hidden"},
        {"Action", R"(, "m_IsButtonAlwaysVisible": true)", "action, shown"},
        {"Skip", "", "over"},
        {"Skip", R"(, "m_SkipTimer": 9)", "shown"},
        {"", "", "shown"},
    };
    ComeHome();
    // The two pictures differ in width, 2 and 4 pixels, so the width of the texture on the button
    // tells which of them is shown.
    Picture(2, 2).Save(m_Files.Folder() + "/resources/SkipButton_Big.png");
    Picture(4, 2).Save(m_Files.Folder() + "/resources/SkipButtonPushed_Big.png");
    const auto film = Asset::Create<StreamingAssetsVideoResource>();
    for (const auto& c : CASES) {
        m_Files.Write("scenes/NativeMoviePlayer.json",
                      std::string(R"({"objects": [{"name": "NativeMoviePlayer", "components": [
                         {"type": "NativeMoviePlayerView"}], "children": [
                         {"name": "Button", "id": "button", "position": [7, 0, -5], "components": [
                             {"type": "BoxCollider", "m_Size": [60, 40, 1]},
                             {"type": "MeshRenderer", "m_Mesh": "Quad 60x40"}, {"type": "NativeMoviePlayerSkipButton"}]},
                         {"name": "Controls", "components": [{"type": "BoxCollider"},
                             {"type": "NativeMoviePlayer)") +
                          c.Control + R"(Component", "m_Button": "button", "m_SubjectsList": ["button"])" +
                          c.Settings + "}]}]}]}");
        NativeMoviePlayer::Play(film.get());
        m_Runtime.RunFor(0.5);
        std::string seen;
        // The callback is static and refers to this round's text, so each round sets its own
        // before the button is pressed. The film is passed as the callback's owner.
        NativeMoviePlayerView::OnActionButtonFire = Callback<>(film.get(), [&] { seen = "action, "; });
        // The search for the base type finds whichever of the three controls the case has put into
        // the scene.
        auto& controls = *Scenes::FindFirst<NativeMoviePlayerComponent>();
        controls.SetShowButtonAtStart(true);
        auto& button = *Scenes::FindFirst<NativeMoviePlayerSkipButton>();
        // Reads the texture afresh at each call, because the button swaps it while it is pressed.
        const auto width = [&] {
            return button.FindComponent<MeshRenderer>()->OwnMaterial()->MainTexture()->Width();
        };
        m_Runtime.Frame();
        EXPECT_EQ(width(), 2);
        // The button is 60 wide around x = 7, so the finger lands in its middle and 200 lies well
        // outside. Leaving it with the finger down shows the normal picture again, and coming back
        // before lifting still counts as a press.
        PlayFingers(m_Runtime, "a+7,0");
        EXPECT_EQ(width(), 4);
        PlayFingers(m_Runtime, "a>200,0");
        EXPECT_EQ(width(), 2);
        PlayFingers(m_Runtime, "a>7,0 a-");
        m_Runtime.RunFor(0.2);
        seen += !NativeMoviePlayer::IsPlaying() ? "over" : Scenes::FindObject("Button") ? "shown" : "hidden";
        EXPECT_EQ(seen, c.Expected) << c.Control << c.Settings;
        // Once the film is over, its view is destroyed together with the button and the controls.
        // The references to them must not be used after this point.
        if (!NativeMoviePlayer::IsPlaying()) continue;
        // Moves the button away to show that InitSkipButton puts it back to the place it had in
        // the scene, x = 7. The same call hides the button unless it is meant to be visible all
        // the time.
        button.Owner().SetLocalPosition({300, 0, 0});
        controls.InitSkipButton();
        EXPECT_EQ(button.Owner().LocalPosition().x, 7);
        EXPECT_EQ(button.Owner().IsActive(), controls.IsButtonAlwaysVisible());
        FlowManager::Instance().TriggerAction("CLOSE");
        m_Runtime.RunFor(0.5);
    }
}

// Without a callback the action button ends the film. With one, the press goes to the callback and
// the film plays on, so both the number of presses and the playing state equal isGiven.
TEST_F(Films, TheirActionButtonContinuesOrCallsBack) {
    ComeHome();
    const auto film = Asset::Create<StreamingAssetsVideoResource>();
    film->m_UseActionButton = film->m_IsActionButtonAlwaysVisible = true;
    for (const bool isGiven : {false, true}) {
        NativeMoviePlayer::Play(film.get());
        m_Runtime.RunFor(1);
        int presses = 0;
        if (isGiven) NativeMoviePlayerView::OnActionButtonFire = Callback<>(film.get(), [&] { ++presses; });
        PlayFingers(m_Runtime, "a+440,-305 a-");
        m_Runtime.RunFor(0.5);
        EXPECT_EQ(presses, isGiven);
        EXPECT_EQ(NativeMoviePlayer::IsPlaying(), isGiven);
    }
}

TEST_F(Films, EndAtATapWhenThereIsNoButton) {
    ComeHome();
    m_Files.Write("scenes/NativeMoviePlayer.json",
                  R"({"objects": [{"name": "NativeMoviePlayer", "components": [
        {"type": "NativeMoviePlayerView"}, {"type": "BoxCollider"}, {"type": "NativeMoviePlayerComponent"}]}]})");
    const auto film = Asset::Create<StreamingAssetsVideoResource>();
    // The same control outside a player, with no film running. The finger is held down while the
    // touch handlers are counted, because a touch that has ended would leave the list empty in any
    // case.
    SceneObject& early = SceneObject::Create("Early");
    early.AddComponent<BoxCollider>();
    early.AddComponent<NativeMoviePlayerComponent>();
    m_Runtime.Frame();
    PlayFingers(m_Runtime, "a+0,0");
    EXPECT_TRUE(TouchManager::Instance().ActiveTouchHandlers().empty())
        << "a touch is handled before the film begins";
    PlayFingers(m_Runtime, "a-");
    // Removed immediately and not at some later point of a frame, so that its collider can't take
    // the tap that is meant for the film.
    DestroyNow(&early);
    NativeMoviePlayer::Play(film.get());
    m_Runtime.RunFor(0.5);
    EXPECT_TRUE(NativeMoviePlayer::IsPlaying());
    // The player's control has a collider but no button to show, so the first tap ends the film
    // directly.
    PlayFingers(m_Runtime, "a+0,0 a-");
    m_Runtime.RunFor(0.5);
    EXPECT_FALSE(NativeMoviePlayer::IsPlaying());
    EXPECT_FALSE(Player());
}

TEST_F(Films, CanBeInTheDataFolder) {
    ComeHome();
    // The resource names its files without an extension, and the film is found as .mov. The sound
    // is 9 s long and the player is gone after 4 s, so it is the film's end that closes the player
    // and not the sound's.
    ASSERT_TRUE(MakeSmallFilm(Files::Folder() + "/Mine.mov"));
    for (const char* name : {"Song", "Muted"}) std::ofstream(Files::Folder() + "/" + name + ".mp3") << Wav(9);
    const auto film = Asset::Create<AppDataVideoResource>();
    film->m_VideoFileName = "Mine";
    film->m_AudioFileName = "Song";
    for (const bool isMuted : {false, true}) {
        AudioManager::Instance().MuteMusic(isMuted);
        NativeMoviePlayer::Play(film.get());
        m_Runtime.RunFor(1);
        EXPECT_TRUE(Scenes::FindObject("Film"));
        EXPECT_TRUE(AudioSource::IsAnyPlaying(isMuted ? "Muted" : "Song"));
        m_Runtime.RunFor(3);
        EXPECT_FALSE(Player());
    }
}

TEST_F(Films, CanBeOnAServer) {
    const std::string file = Files::Folder() + "/Sent.mp4";
    ASSERT_TRUE(MakeSmallFilm(file));
    const std::string film = *Resources::ReadFile(file);
    // Serves the film's bytes at one path and answers 404 for the rest, so the second case fails
    // through a real reply and not through a missing connection.
    const LoopbackServer server([&](const LoopbackServer::Request& request) {
        return request.Path == "/film" ? LoopbackServer::Ok(film)
                                       : "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n";
    });
    for (const auto& [path, expected] : {std::pair("/film", "completed "), {"/none", "failed "}}) {
        m_Watcher->m_Events.clear();
        Worker::PlayURL(server.Url(path), "Watcher");
        // The download takes real time, which the simulated seconds don't follow. Frames are run
        // until a message arrives, and the limit of 3000 keeps a lost message from hanging the
        // test.
        for (int i = 0; i < 3000 && m_Watcher->m_Events.empty(); ++i) m_Runtime.Frame();
        EXPECT_EQ(m_Watcher->m_Events, expected) << path;
        m_Runtime.RunFor(0.5);
    }
    // The downloaded copy is kept in Videos while it is needed. The folder has to be empty again
    // after both the successful and the failed film.
    EXPECT_TRUE(Files::List("Videos").empty());
}

TEST_F(Films, HaveTheirOwnLetterboxColour) {
    m_Files.Write("scenes/Film.json",
                  R"({"objects": [{"name": "Film", "components": [{"type": "Plumo.VideoView"}]}]})");
    FlowManager& flow = ComeHome();
    const auto film = Asset::Create<StreamingAssetsVideoResource>();
    // A missing film is shown as a card for 2 s, which keeps the test short and still runs through
    // loading and ending.
    film->m_VideoFileName = "Nowhere";
    film->m_ClearOnLoadColor = {1, 0, 0, 1};
    film->m_ClearOnCloseColor = {0, 1, 0, 1};
    const auto around = [] {
        return Scenes::FindObject("Letterbox")->FindComponent<MeshRenderer>()->GetColor();
    };
    flow.TriggerAction("FILM", {{"VIDEO_RESOURCE", film.get()}});
    m_Runtime.RunFor(1);
    EXPECT_EQ(around(), film->m_ClearOnLoadColor);
    // By now 4 s have passed and the card is over. The resource names no action for its end, so
    // the view stays open until CLOSE, and the close colour is set only then.
    m_Runtime.RunFor(3);
    ASSERT_EQ(flow.CurrentView()->Key(), "FILM");
    flow.TriggerAction("CLOSE");
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(CameraManager::CLEAR_COLOR, film->m_ClearOnCloseColor);

    // Another colour than before, so that a letterbox left over from the first film can't pass the
    // check.
    film->m_ClearOnLoadColor = {0, 0, 1, 1};
    NativeMoviePlayer::Play(film.get()); // without a view of its own
    m_Runtime.RunFor(1);
    EXPECT_EQ(around(), film->m_ClearOnLoadColor);
}

// The reward's voice line fades out. The flow continues at the time at which the line would have ended.
TEST_F(Films, TheRewardCanBeSkippedWithoutAFilm) {
    // The voice lasts 2 s. It is skipped at 1 s, is silent by 1.3 s, and the view is still open at
    // 1.5 s. At 2.5 s the planned end of the line has passed and the flow is at HOME. No film is
    // named in the scene, so none is opened in between.
    m_Files.Write("resources/Audio/VO/TobikOutro.wav", Wav(2));
    m_Files.Write("scenes/Outro.json", R"({"objects": [{"name": "Outro", "components": [
        {"type": "TobikOutroVideoView", "m_SkipButton": "./Skip", "m_SubjectsList": ["./Skip"]}], "children": [
        {"name": "Skip", "position": [0, 200], "components": [{"type": "BoxCollider", "m_Size": [80, 80, 1]}, {"type": "UIButton"}]}]}]})");
    FlowManager& flow = ComeHome();
    AudioManager::Instance();
    m_Runtime.Focus(false); // the film and its voice play nevertheless
    flow.TriggerAction("OUTRO");
    m_Runtime.RunFor(1);
    ASSERT_EQ(flow.CurrentView()->Key(), "OUTRO");
    EXPECT_TRUE(AudioSource::IsAnyPlaying("TobikOutro"));
    PlayFingers(m_Runtime, "a+0,200 a-");
    m_Runtime.RunFor(0.3); // the voice fades out
    EXPECT_FALSE(AudioSource::IsAnyPlaying("TobikOutro"));
    m_Runtime.RunFor(0.2);
    EXPECT_EQ(flow.CurrentView()->Key(), "OUTRO");
    m_Runtime.RunFor(1);
    EXPECT_EQ(flow.CurrentView()->Key(), "HOME");
}

TEST_F(Films, TheRewardIsWatchedWhenItsVoiceEnds) {
    m_Files.Write("resources/Audio/VO/TobikOutro.wav", Wav(2));
    // The film of 7.7 s is opened while the voice of 2 s is still speaking. After 3 s the flow is
    // already at HOME, so the end of the voice closes the film early, and this still counts as one
    // view.
    m_Files.Write("resources/Videos/Late.json",
                  R"({"type": "StreamingAssetsVideoResource", "m_VideoFileName": "ToothbrushSc4Outro",
                      "m_OnSkipOrCompleteAction": "CLOSE_MAIN_MENU"})");
    m_Files.Write("scenes/Outro.json", R"({"objects": [{"name": "Outro", "components": [
        {"type": "TobikOutroVideoView", "m_VideoResource": "Videos/Late"}]}]})");
    FlowManager& flow = ComeHome();
    flow.TriggerAction("OUTRO");
    m_Runtime.RunFor(1);
    EXPECT_EQ(flow.CurrentView()->Key(), "PLAYER");
    m_Runtime.RunFor(2);
    EXPECT_EQ(flow.CurrentView()->Key(), "HOME");
    EXPECT_EQ(Preferences::GetInt("ToothbrushSc4Outro_ViewCount"), 1);
}

TEST_F(Films, OnlyATapSkipsTheNextFilmToo) {
    m_Files.Write("scenes/Film.json",
                  R"({"objects": [{"name": "Film", "components": [
                     {"type": "Plumo.VideoView", "m_VideoResource": "Next"}]}]})");
    m_Files.Write("resources/Next.json",
                  R"({"type": "StreamingAssetsVideoResource", "m_VideoFileName": "ToothbrushSc4Outro",
                     "m_UseFullScreenTransparentSkipButton": true})");
    FlowManager& flow = ComeHome();
    const auto film = Asset::Create<StreamingAssetsVideoResource>();
    // Makes the film skippable at its first view, since nothing has been counted for it yet.
    film->m_ViewsBeforeSkipEnabled = 0;
    film->m_UseFullScreenTransparentSkipButton = true;
    film->m_OnSkipOrCompleteAction = "FILM";
    // A missing or broken film moves on to FILM without a touch, and the next film is still
    // playing 4 s after the start. When the first film is ended by a tap, the next one is skipped
    // along with it and nothing plays any more.
    for (const auto& [name, isTapped] :
         {std::pair("Nowhere", false), {"Broken", false}, {"ToothbrushSc4Outro", true}}) {
        film->m_VideoFileName = name;
        NativeMoviePlayer::Play(film.get());
        m_Runtime.RunFor(1);
        if (isTapped) PlayFingers(m_Runtime, "a+0,0 a-");
        m_Runtime.RunFor(3);
        EXPECT_EQ(NativeMoviePlayer::IsPlaying(), !isTapped) << name;
        // The card of 2 s and the next film of 7.7 s make 9.7 s. With this wait 11 s have passed,
        // so CLOSE meets a view without a running film.
        m_Runtime.RunFor(7); // until the film has ended
        flow.TriggerAction("CLOSE");
        m_Runtime.RunFor(0.5);
    }
}

// With a film, a missing film, and none.
TEST_F(Films, TheFlowContinuesAfterTheirView) {
    const FlowManager& flow = ComeHome();
    // Collects the events in one string, so a callback that came twice would show. The callback is
    // checked in all three cases, even when there is no film to play.
    struct Listener : Object {
        std::string Events;
        void OnEvent(const std::string& event) { Events += event; }
    };
    const auto film = Asset::Create<StreamingAssetsVideoResource>();
    for (const char* name : {"ToothbrushSc4Outro", "Nowhere", ""}) {
        film->m_VideoFileName = name;
        Listener listener;
        NativeMoviePlayer::Play(*name ? film.get() : nullptr, {&listener, &Listener::OnEvent});
        // A missing film counts as playing too while its card is shown. Without a resource there
        // is nothing to wait for, and the event has to come all the same.
        if (*name) {
            m_Runtime.RunFor(1);
            EXPECT_TRUE(NativeMoviePlayer::IsPlaying()) << name;
        }
        m_Runtime.RunFor(6);
        // Stops the test here if there is no view, because the next line reads its key.
        ASSERT_TRUE(flow.CurrentView()) << name;
        EXPECT_EQ(flow.CurrentView()->Key(), "HOME") << name;
        EXPECT_EQ(listener.Events, "ON_MOVIE_PLAYER_CLOSED") << name;
        // Touches must be handled again after the player has closed, or the view behind it
        // couldn't be used.
        EXPECT_TRUE(TouchManager::Instance().IsHandlingTouches()) << name;
    }
}
