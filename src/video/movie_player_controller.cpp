// The desktop's replacement for the phone's own film player. It covers the whole game, takes all touches, plays the
// film with its separate sound, and closes by itself.
//
// Invariant: the named receiver gets exactly one of "OnMovieCompleted", "OnMovieSkipped" and "OnMovieFailed", whatever
// happens. Only the user can skip. A missing or broken film shows the game's title card for a moment and then reports a
// failure, so that the game goes on. A new film replaces one that still plays, which then reports nothing. The player
// closes when its receiver is destroyed.
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/fade_group.h"
#include "engine/graphics/film_player.h"
#include "engine/graphics/renderer.h"
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/host/http.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/sound/audio_source.h"
#include "presentation/screen/camera_manager.h"
#include "presentation/widgets/ui_button.h"
#include "presentation/widgets/ui_slider.h"
#include "video/native_movie_player_controls.h"
#include "video/native_movie_player_worker.h"
#include "video/player/output_targets.h"

#include <algorithm>
#include <array>

namespace Plumo {

using namespace engine;
using PlumoStudios::Videos::eAspectMode;
namespace ScalingMethods = PlumoStudios::Videos::Utilities::ScalingMethods;

namespace {

// Set by the game. Each film keeps the settings that it started with.
struct Settings {
    // Indexed by the setting's number. The size is taken from USE_SKIP_BUTTON, so a setting with a
    // higher number would fall outside the array, and operator[] doesn't check.
    std::array<bool, size_t(eMovieSetting::USE_SKIP_BUTTON) + 1> Switches{};
    float Volume = 1, SkipDelay = 0;
    eScaleType Scale = eScaleType::NONE;
    std::string Receiver;

    bool operator[](eMovieSetting setting) const { return Switches[size_t(setting)]; }
};
engine::RuntimeScoped<Settings> s_Settings;

constexpr float TITLE_CARD_SECONDS = 2;
constexpr float FADE_SECONDS = 0.3f; // fade-in over the scene, and fade-out after a whole film
constexpr float DEPTH = -90;         // in front of everything else
constexpr float DEPTH_BEHIND = 10;   // behind the controls that a scene brings along

// Size() is half the height of the camera's view, hence the factor 2: with a size of 5 and an
// aspect of 1.6 the screen is 16 by 10. Without a camera the picture is measured against itself. A
// scale not named here fits the whole picture inside the screen.
Vector2 SizeOnScreen(const Texture& picture, eScaleType scale) {
    const Camera* camera = CameraManager::Instance().GUICamera();
    const Vector2 size(picture.Width(), picture.Height());
    const Vector2 screen = camera ? 2 * camera->Size() * Vector2(camera->Aspect(), 1) : size;
    const auto fit = scale == eScaleType::FIT_HEIGHT   ? eAspectMode::FIT_VERTICALLY
                     : scale == eScaleType::FIT_WIDTH  ? eAspectMode::FIT_HORIZONTALLY
                     : scale == eScaleType::FULLSCREEN ? eAspectMode::FIT_OUTSIDE
                                                       : eAspectMode::FIT_INSIDE;
    return ScalingMethods::GetMethod(fit)(size, screen);
}

} // namespace

// One object for each film, made by NewPlayer, which calls Begin before Play or Download. From
// then on OnFrame drives the fades, the title card and the slider, and the player leaves through
// End, FadeOut or CloseSilently. All three set m_HasReported, which keeps the receiver from
// getting a second report.
class MoviePlayerController final : public SubjectObserver, public ITappable {
public:
    static void Describe(Type<MoviePlayerController>& type) {
        type.Inherits<SubjectObserver>();
        type.Requires<AudioSource>();
        type.Requires<FilmPlayer>();
        type.Requires<BoxCollider>();
        type.Requires<FadeGroup>();
    }

    void Begin(bool fadesIn) {
        m_Alpha = fadesIn ? 0 : 1;
        FindComponent<FadeGroup>()->SetAlpha(m_Alpha);
        // If no object has the receiver's name, m_Receiver stays empty and OnFrame closes the
        // player, just as when the receiver is destroyed later.
        m_Receiver = Scenes::FindObject(m_Settings.Receiver);
        const auto* controls = Scenes::FindFirst<NativeMoviePlayerComponent>();
        Owner().SetLayer(Layers::GUI);
        // With a scene's own controls at a depth of 5, the player goes to 15, behind them. It then
        // creates no controls and registers no touches itself.
        Owner().SetLocalPosition({0, 0, controls ? controls->Owner().Position().z + DEPTH_BEHIND : DEPTH});
        Color letterbox = CameraManager::CLEAR_COLOR;
        letterbox.a = 1;
        // A larger depth lies further back, so the letterbox at 2 fills the space around the film
        // at 0.
        AddPicture("Letterbox", 2, Vector2(4000), nullptr).SetColor(letterbox);
        if (!controls) CreateControls();
    }

    // Without a separate sound file the film's own sound is played.
    void Play(const std::string& file, const std::string& soundFile) {
        const auto film = file.empty() ? nullptr : Film::LoadFile(file);
        auto sound = soundFile.empty() ? nullptr : AudioClip::LoadFile(soundFile);
        if (!sound && film && !film->Tracks().empty()) sound = film->Tracks().front().Sound;
        auto& source = *FindComponent<AudioSource>();
        source.SetVolume(m_Settings.Volume);
        source.SetClip(std::move(sound));

        auto& player = *FindComponent<FilmPlayer>();
        player.SetFilm(film);
        player.SetSound(&source);
        // Set before Play, so that an end reported while playback starts isn't missed.
        player.ReportEnd({this, &MoviePlayerController::OnFilmEnded});
        player.Play();
        if (!film) return;
        // The size of 1 is only a placeholder; FitFilm replaces it at once.
        m_Film = &AddPicture("Film", 0, Vector2(1), player.GetTexture());
        FitFilm();
        // Added only after m_Film is set, because FitFilm uses it without a check.
        Screen::OnResized().Add(this, &MoviePlayerController::FitFilm);
    }

    // A film on a server is first downloaded into a file of this player.
    void Download(const std::string& url) {
        m_Request = HttpRequest::Make(url);
        m_Request->MaxRedirects = 3;
        // The owner's id keeps the files of two players apart. OnDestroy deletes the file.
        m_Request->File = "Videos/Movie" + std::to_string(Owner().Id());
        m_Request->OnDone.Add(this, &MoviePlayerController::OnDownloaded);
        m_Request->Send();
    }

    // Closes without a report: the receiver gets that of the next film.
    void CloseSilently() {
        // Has to come before the destruction, because OnDestroy would otherwise report
        // "OnMovieFailed" for the replaced film.
        m_HasReported = true;
        DestroyNow(&Owner());
    }

    // A tap anywhere shows or hides the buttons that aren't always visible. With the full-screen
    // setting it also tries to skip, still subject to the conditions in Skip.
    bool OnTapped(const TouchEvent&) override {
        if (m_Settings[eMovieSetting::USE_FULL_SCREEN_TRANSPARENT_SKIP_BUTTON]) Skip();
        for (const auto& [button, isAlwaysVisible] : m_Buttons)
            if (button && !isAlwaysVisible) button->SetActive(!button->IsActiveSelf());
        return true;
    }

    void OnNotify(ISubject* subject, const Value& args) override {
        if (UIButtonExtensions::IsFired(m_SkipButton.Get(), subject, args)) Skip();
        if (UIButtonExtensions::IsFired(m_ActionButton.Get(), subject, args))
            PlatformMessage(m_Settings.Receiver, "OnActionFired", {});
        FilmPlayer& player = *FindComponent<FilmPlayer>();
        if (UIButtonExtensions::IsFired(m_PauseButton.Get(), subject, args)) {
            // The sprite is chosen before the state changes and shows what the next tap will do: a
            // playing film is about to pause, so the button gets the play picture.
            m_PauseButton->SwitchSprite(player.IsPaused() ? "PauseUp" : "PlayUp");
            if (player.IsPaused())
                player.Play();
            else
                player.Pause();
        }
        // MoveSlider also makes the slider notify, and m_IsUpdatingSlider keeps that from seeking.
        // Only the user's own move does: a ratio of 0.25 in a film of 80 seconds seeks to 20.
        const bool isSlider = m_Slider && subject == static_cast<ISubject*>(m_Slider.Get());
        if (isSlider && !m_IsUpdatingSlider && player.GetFilm())
            player.SetTime(m_Slider->Ratio() * player.GetFilm()->Length());
    }

    void OnFrame() override {
        m_Time += Clock::Delta();
        // A frame of 0.03 seconds changes the alpha by 0.1. The value runs on past 1 while the
        // film plays, so it is clamped for display, and FadeOut sets it back to 1.
        m_Alpha += (m_IsFadingOut ? -1 : 1) * Clock::Delta() / FADE_SECONDS;
        FindComponent<FadeGroup>()->SetAlpha(std::clamp(m_Alpha, 0.0f, 1.0f));
        // During the fade-out only the alpha counts: the report has been sent, so the receiver may
        // go away without cutting the fade short.
        if (m_IsFadingOut ? m_Alpha <= 0 : !m_Receiver)
            Destroy(&Owner());
        else if (m_TitleCardEnd > 0 && m_Time >= m_TitleCardEnd)
            End("OnMovieFailed");
        else if (m_Slider)
            MoveSlider();
    }

    void OnDestroy() override {
        SubjectObserver::OnDestroy();
        // Only a downloaded film has a request, so files that came with the game or lie in the
        // documents directory are left alone.
        if (m_Request) Files::Delete(m_Request->File);
        End("OnMovieFailed"); // if it hasn't reported anything yet
    }

private:
    void FitFilm() {
        const Texture& picture = *FindComponent<FilmPlayer>()->GetTexture();
        m_Film->SetSharedMesh(Mesh::CreateQuad(SizeOnScreen(picture, m_Settings.Scale)));
    }

    MeshRenderer& AddPicture(const char* name, float depth, Vector2 size, std::shared_ptr<Texture> texture) {
        SceneObject& object = SceneObject::Create(name, &Owner());
        object.SetLayer(Layers::GUI);
        object.SetLocalPosition({0, 0, depth});
        MeshRenderer& renderer = object.AddComponent<MeshRenderer>();
        renderer.SetSharedMesh(Mesh::CreateQuad(size));
        renderer.SetSharedMaterial(Material::Create(Material::SPRITE, std::move(texture)));
        return renderer;
    }

    void CreateControls() {
        FindComponent<BoxCollider>()->SetBox({0, 0, 1}, {4000, 4000, 1});
        // The registration is held by m_Screen; FadeOut resets it, which gives the touches back to
        // the game while the picture is still fading.
        RegisterTouches(m_Screen, *this, TouchHandler::Priority::Critical, {.Multiple = true});
        using enum eMovieSetting;
        if (m_Settings[CAN_SKIP] && m_Settings[USE_SKIP_BUTTON])
            m_SkipButton = AddButton("SkipButton", IS_SKIP_BUTTON_ALWAYS_VISIBLE, SHOW_SKIP_BUTTON_AT_START);
        if (m_Settings[USE_ACTION_BUTTON])
            m_ActionButton =
                AddButton("MovieActionButton", IS_ACTION_BUTTON_ALWAYS_VISIBLE, SHOW_ACTION_BUTTON_AT_START);
        if (!m_Settings[USE_NATIVE_CONTROLS]) return;
        // T follows from the member that is passed in, so the same lambda creates a UIButton for
        // the pause button and a UISlider for the slider.
        const auto add = [this]<class T>(Ref<T>& control, const char* name) {
            control = AddButton<T>(name, ARE_NATIVE_CONTROLS_ALWAYS_VISIBLE, SHOW_NATIVE_CONTROLS_AT_START);
        };
        add(m_PauseButton, "MoviePauseButton");
        add(m_Slider, "MovieSlider");
    }

    void MoveSlider() {
        const FilmPlayer& player = *FindComponent<FilmPlayer>();
        if (!player.GetFilm()) return;
        m_IsUpdatingSlider = true;
        m_Slider->SetRatio(float(player.Time() / player.GetFilm()->Length()));
        m_IsUpdatingSlider = false;
    }

    // Returns null if the template is missing or has no T, and the film then plays without that
    // control. Otherwise the player observes the button, which leads its taps to OnNotify, and
    // lists it in m_Buttons for OnTapped and FadeOut.
    template <class T = UIButton>
    T* AddButton(const std::string& name, eMovieSetting isAlwaysVisible, eMovieSetting isVisibleAtStart) {
        const auto original = Resources::Load<Template>("Prefabs/Widgets/" + name);
        T* button = original ? Instantiate<T>(*original, &Owner()) : nullptr;
        if (!button) return nullptr;
        button->Owner().SetName(name);
        button->RegisterObserver(this);
        button->Owner().SetActive(m_Settings[isAlwaysVisible] || m_Settings[isVisibleAtStart]);
        m_Buttons.emplace_back(&button->Owner(), m_Settings[isAlwaysVisible]);
        return button;
    }

    // A failed download goes on to Play with an empty path, and so takes the same way as a missing
    // film. After a report, a late answer no longer starts anything.
    void OnDownloaded(HttpRequest& request) {
        const bool isDownloaded = !request.IsNetworkError() && !request.IsHttpError();
        if (!m_HasReported) Play(isDownloaded ? Files::ResolvePath(request.File) : std::string(), {});
    }

    // m_Time counts from the player's first frame, so time spent downloading is part of the delay.
    void Skip() {
        if (m_Settings[eMovieSetting::CAN_SKIP] && m_Time >= m_Settings.SkipDelay) End("OnMovieSkipped");
    }

    // Only FAILED shows the title card: if it comes at 4 seconds, OnFrame reports the failure at
    // 6. The time runs even if the card's picture is missing. Any end other than COMPLETED and
    // FAILED is reported as a failure at once.
    void OnFilmEnded(eFilmEnd end) {
        if (end == eFilmEnd::COMPLETED) return FadeOut();
        if (end != eFilmEnd::FAILED) return End("OnMovieFailed");
        m_TitleCardEnd = m_Time + TITLE_CARD_SECONDS;
        if (auto card = Resources::Load<Texture>("Backdrops/StartUp")) {
            // Measured before the card is moved into AddPicture, which leaves the pointer empty.
            const Vector2 size = SizeOnScreen(*card, eScaleType::FULLSCREEN);
            AddPicture("Card", 0, size, std::move(card));
        }
    }

    // The receiver hears of the completion when the fade begins, not when it ends, so the game can
    // already go on behind the fading picture. OnFrame destroys the player when the alpha reaches
    // 0.
    void FadeOut() {
        if (std::exchange(m_HasReported, true)) return;
        m_IsFadingOut = true;
        m_Alpha = 1;
        m_Screen.reset();
        for (const auto& [button, isAlwaysVisible] : m_Buttons)
            if (button) button->SetActive(false);
        PlatformMessage(m_Settings.Receiver, "OnMovieCompleted", {});
    }

    // The flag is set before the message and the destruction, so the call from OnDestroy finds it
    // set and sends nothing more.
    void End(const char* message) {
        if (std::exchange(m_HasReported, true)) return;
        PlatformMessage(m_Settings.Receiver, message, {});
        Destroy(&Owner());
    }

    // Copied when the player is created. The game therefore has to set the receiver, volume, scale
    // and switches before it asks for a film.
    const Settings m_Settings = s_Settings;
    Ref<SceneObject> m_Receiver;
    Ref<MeshRenderer> m_Film;
    std::shared_ptr<HttpRequest> m_Request;
    std::unique_ptr<TappableComponent> m_Screen;
    Ref<UIButton> m_SkipButton, m_ActionButton, m_PauseButton;
    Ref<UISlider> m_Slider;
    std::vector<std::pair<Ref<SceneObject>, bool>> m_Buttons; // and whether they are always visible
    float m_Time = 0, m_TitleCardEnd = 0;
    float m_Alpha = 1;
    bool m_HasReported = false, m_IsFadingOut = false, m_IsUpdatingSlider = false;
};
REGISTER_TYPE(MoviePlayerController)

// --- What the game calls

static std::string StreamingFile(const std::string& path) {
    return path.empty() ? std::string() : Resources::FindFile("streaming/" + path);
}

// The earlier player is destroyed before the new one is created. Afterwards its pointer is only
// compared with null, to leave out the fade-in.
static MoviePlayerController& NewPlayer() {
    auto* earlier = Scenes::FindFirst<MoviePlayerController>();
    if (earlier) earlier->CloseSilently();
    auto& player = SceneObject::Create("MoviePlayer").AddComponent<MoviePlayerController>();
    player.Begin(!earlier); // no fade-in between two films
    return player;
}

static Value PlayFromAsset(const List& arguments) {
    // The lambda captures nothing and becomes a plain function pointer, which gives both choices
    // the same type.
    const auto resolve = s_Settings[eMovieSetting::LOAD_FROM_DOCUMENTS_DIRECTORY]
                             ? [](const std::string& path) { return Files::ResolvePath(path); }
                             : StreamingFile;
    const std::string name = arguments.at(0).Text(), sound = arguments.at(1).Or(std::string());
    const std::string film = resolve(name);
    // Only a warning: the player is still created, because it is what sends the receiver its
    // report.
    if (film.empty()) Log::Warning("There is no film \"" + name + "\"");
    NewPlayer().Play(film, sound.empty() ? sound : resolve(sound));
    return {};
}

static Value PlayURL(const List& arguments) {
    NewPlayer().Download(arguments.at(0).Text());
    return {};
}

static Value SetBooleanVariable(const List& arguments) {
    // The first argument is the number of the setting; at() throws if it lies outside the array.
    s_Settings.Switches.at(arguments.at(0).As<size_t>()) = arguments.at(1).As<bool>();
    return {};
}
static Value SetDelayValue(const List& arguments) {
    // The game gives milliseconds and Skip compares seconds: 1500 becomes 1.5.
    s_Settings.SkipDelay = arguments.at(0).As<float>() / 1000;
    return {};
}
static Value SetVolume(const List& arguments) {
    s_Settings.Volume = arguments.at(0).As<float>();
    return {};
}
static Value SetScale(const List& arguments) {
    s_Settings.Scale = eScaleType(arguments.at(0).As<int>());
    return {};
}
static Value SetReceiver(const List& arguments) {
    // This name serves twice: Begin looks up the object by it, and the messages are addressed to
    // it.
    s_Settings.Receiver = arguments.at(0).Text();
    return {};
}
static Value AssetExists(const List& arguments) { return !StreamingFile(arguments.at(0).Text()).empty(); }

// The game calls these functions by class and method name, so the strings have to match its calls
// exactly.
static const PlatformClass s_MoviePlayer("com.NativeMoviePlayer.MoviePlayerController",
                                         {{"SetBooleanVariable", SetBooleanVariable},
                                          {"SetDelayValue", SetDelayValue},
                                          {"SetVolume", SetVolume},
                                          {"SetScale", SetScale},
                                          {"SetReceiver", SetReceiver},
                                          {"PlayFromAsset", PlayFromAsset},
                                          {"PlayURL", PlayURL},
                                          {"AssetExists", AssetExists}});

} // namespace Plumo
