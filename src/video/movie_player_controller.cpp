// The phone's own film player, as a desktop has it. It covers the whole game, takes all touches, plays the
// film with its separate sound, and ends by itself.
//
// What must hold: whoever was named as receiver hears exactly one of "OnMovieCompleted" and "OnMovieSkipped",
// whatever happens. A film that is missing or broken shows the game's title card for a moment and counts as
// skipped, so that nobody is stranded and it is told when it can be. A new film takes over the report of one that still plays; when the
// receiver is gone, the film goes too.
#include "engine/host/files.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/picture/camera.h"
#include "engine/picture/collider.h"
#include "engine/picture/film_player.h"
#include "engine/picture/renderer.h"
#include "engine/sound/audio_source.h"
#include "flow/camera_manager.h"
#include "presentation/widgets/ui_button.h"
#include "video/native_movie_player_worker.h"

#include <algorithm>
#include <array>

namespace Plumo {

using namespace engine;

namespace {

// What the game has said; each film plays as things stood when it began.
struct Settings {
    std::array<bool, size_t(eMovieSetting::USE_SKIP_BUTTON) + 1> Switches{};
    float Volume = 1, SkipDelay = 0;
    eScaleType Scale = eScaleType::NONE;
    std::string Receiver;

    bool operator[](eMovieSetting setting) const { return Switches[size_t(setting)]; }
};
engine::PerRun<Settings> s_Settings;

constexpr float CARD_SECONDS = 2;
constexpr float DEPTH = -90; // before everything else

Vector2 SizeOnScreen(const Texture& picture, eScaleType scale) {
    const Camera* camera = CameraManager::Instance().GUICamera();
    const Vector2 size(picture.Width(), picture.Height());
    const Vector2 screen = camera ? 2 * camera->Size() * Vector2(camera->Aspect(), 1) : size;
    const Vector2 fit = screen / size;
    switch (scale) {
    case eScaleType::FIT_HEIGHT: return size * fit.y;
    case eScaleType::FIT_WIDTH: return size * fit.x;
    case eScaleType::FULLSCREEN: return size * std::max(fit.x, fit.y);
    default: return size * std::min(fit.x, fit.y);
    }
}

} // namespace

class MoviePlayerController final : public SubjectObserver, public ITappable {
public:
    static void Describe(Type<MoviePlayerController>& type) {
        type.Inherits<SubjectObserver>();
        type.Requires<AudioSource>();
        type.Requires<FilmPlayer>();
        type.Requires<BoxCollider>();
    }

    // Without a place for its sound a film has the one that it brings along.
    void Play(const std::string& file, const std::string& soundFile) {
        m_Receiver = Scenes::FindObject(m_Settings.Receiver);
        Self().SetLayer(Layers::GUI);
        Self().SetLocalPosition({0, 0, DEPTH});
        Color around = CameraManager::CLEAR_COLOR;
        around.a = 1;
        AddPicture("Around", 2, Vector2(4000), nullptr).SetColor(around);

        const auto film = file.empty() ? nullptr : Film::LoadFile(file);
        auto sound = soundFile.empty() ? nullptr : AudioClip::LoadFile(soundFile);
        if (!sound && film && !film->Tracks().empty()) sound = film->Tracks().front().Sound;
        auto& speaker = *FindComponent<AudioSource>();
        speaker.SetVolume(m_Settings.Volume);
        speaker.SetClip(std::move(sound));

        auto& player = *FindComponent<FilmPlayer>();
        player.SetFilm(film);
        player.SetSound(&speaker);
        player.ReportEnd({this, &MoviePlayerController::OnFilmEnded});
        player.Play();
        if (film)
            AddPicture("Film", 0, SizeOnScreen(*player.GetTexture(), m_Settings.Scale), player.GetTexture());
        TakeTouches();
    }

    // Its receiver will hear of another film instead.
    void Abandon() {
        m_HasReported = true;
        DestroyNow(&Self());
    }

    bool OnTapped(const TouchEvent&) override {
        if (m_Settings[eMovieSetting::USE_FULL_SCREEN_TRANSPARENT_SKIP_BUTTON]) Skip();
        for (const auto& [button, isAlwaysVisible] : m_Buttons)
            if (button && !isAlwaysVisible) button->Self().SetActive(!button->Self().IsActiveSelf());
        return true;
    }

    void OnNotify(ISubject* subject, const Value& args) override {
        if (UIButtonExtensions::IsFired(m_SkipButton.Get(), subject, args)) Skip();
        if (UIButtonExtensions::IsFired(m_ActionButton.Get(), subject, args))
            PlatformMessage(m_Settings.Receiver, "OnActionFired", {});
    }

    void OnFrame() override {
        m_Time += Clock::Delta();
        if (!m_Receiver)
            Destroy(&Self());
        else if (m_CardEnd > 0 && m_Time >= m_CardEnd)
            End("OnMovieSkipped");
    }

    void OnDestroy() override {
        SubjectObserver::OnDestroy();
        End("OnMovieSkipped"); // whoever took it away
    }

private:
    MeshRenderer& AddPicture(const char* name, float depth, Vector2 size, std::shared_ptr<Texture> texture) {
        SceneObject& object = SceneObject::Create(name, &Self());
        object.SetLayer(Layers::GUI);
        object.SetLocalPosition({0, 0, depth});
        MeshRenderer& renderer = object.AddComponent<MeshRenderer>();
        renderer.SetSharedMesh(Mesh::CreateQuad(size));
        renderer.SetSharedMaterial(Material::Create(Material::SPRITE, std::move(texture)));
        return renderer;
    }

    void TakeTouches() {
        FindComponent<BoxCollider>()->SetBox({0, 0, 1}, {4000, 4000, 1});
        m_Screen = std::make_unique<TappableComponent>(*this);
        TouchHandler& handler = m_Screen->getTouchHandler();
        handler.m_swallowsTouches = handler.m_HandleMultipleTouch = true;
        m_Screen->RegisterTouchComponent(TouchHandler::Priority::Critical);
        using enum eMovieSetting;
        if (m_Settings[CAN_SKIP] && m_Settings[USE_SKIP_BUTTON])
            m_SkipButton = AddButton("SkipButton", IS_SKIP_BUTTON_ALWAYS_VISIBLE, SHOW_SKIP_BUTTON_AT_START);
        if (m_Settings[USE_ACTION_BUTTON])
            m_ActionButton =
                AddButton("MovieActionButton", IS_ACTION_BUTTON_ALWAYS_VISIBLE, SHOW_ACTION_BUTTON_AT_START);
    }

    UIButton* AddButton(const std::string& name, eMovieSetting isAlwaysVisible,
                        eMovieSetting isVisibleAtStart) {
        const auto original = Resources::Load<Template>("Prefabs/Widgets/" + name);
        UIButton* button = original ? Instantiate<UIButton>(*original, &Self()) : nullptr;
        if (!button) return nullptr;
        button->Self().SetName(name);
        button->RegisterObserver(this);
        button->Self().SetActive(m_Settings[isAlwaysVisible] || m_Settings[isVisibleAtStart]);
        m_Buttons.emplace_back(button, m_Settings[isAlwaysVisible]);
        return button;
    }

    void Skip() {
        if (m_Settings[eMovieSetting::CAN_SKIP] && m_Time >= m_Settings.SkipDelay) End("OnMovieSkipped");
    }

    void OnFilmEnded(eFilmEnd end) {
        if (end != eFilmEnd::FAILED)
            return End(end == eFilmEnd::COMPLETED ? "OnMovieCompleted" : "OnMovieSkipped");
        m_CardEnd = m_Time + CARD_SECONDS;
        if (auto card = Resources::Load<Texture>("Backdrops/StartUp")) {
            const Vector2 size = SizeOnScreen(*card, eScaleType::FULLSCREEN);
            AddPicture("Card", 0, size, std::move(card));
        }
    }

    void End(const char* message) {
        if (std::exchange(m_HasReported, true)) return;
        PlatformMessage(m_Settings.Receiver, message, {});
        Destroy(&Self());
    }

    const Settings m_Settings = s_Settings;
    Ref<SceneObject> m_Receiver;
    std::unique_ptr<TappableComponent> m_Screen;
    Ref<UIButton> m_SkipButton, m_ActionButton;
    std::vector<std::pair<Ref<UIButton>, bool>> m_Buttons; // and whether they stay
    float m_Time = 0, m_CardEnd = 0;
    bool m_HasReported = false;
};
REGISTER_TYPE(MoviePlayerController)

// --- What the game calls

static std::string StreamingFile(const std::string& path) {
    return path.empty() ? std::string() : Resources::FindFile("streaming/" + path);
}

static Value PlayFromAsset(const List& arguments) {
    if (auto* earlier = Scenes::FindFirst<MoviePlayerController>()) earlier->Abandon();
    const auto place = s_Settings[eMovieSetting::LOAD_FROM_DOCUMENTS_DIRECTORY]
                           ? [](const std::string& path) { return Files::Place(path); }
                           : StreamingFile;
    const std::string name = arguments.at(0).Text(), sound = arguments.at(1).Or(std::string());
    const std::string film = place(name);
    if (film.empty()) Log::Warning("There is no film \"" + name + "\"");
    auto& player = SceneObject::Create("MoviePlayer").AddComponent<MoviePlayerController>();
    player.Play(film, sound.empty() ? sound : place(sound));
    return {};
}

static Value SetBooleanVariable(const List& arguments) {
    s_Settings.Switches.at(arguments.at(0).As<size_t>()) = arguments.at(1).As<bool>();
    return {};
}
static Value SetDelayValue(const List& arguments) {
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
    s_Settings.Receiver = arguments.at(0).Text();
    return {};
}
static Value AssetExists(const List& arguments) { return !StreamingFile(arguments.at(0).Text()).empty(); }

static const PlatformClass s_MoviePlayer("com.NativeMoviePlayer.MoviePlayerController",
                                         {{"SetBooleanVariable", SetBooleanVariable},
                                          {"SetDelayValue", SetDelayValue},
                                          {"SetVolume", SetVolume},
                                          {"SetScale", SetScale},
                                          {"SetReceiver", SetReceiver},
                                          {"PlayFromAsset", PlayFromAsset},
                                          {"AssetExists", AssetExists}});

} // namespace Plumo
