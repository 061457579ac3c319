// The phone's own film player, as the desktop has it: it covers the whole game, plays the film with its separate sound, and
// ends by itself. Whoever was named hears exactly one of "OnMovieCompleted" and "OnMovieSkipped", whatever happens: a film
// that is missing shows a title card for a moment and counts as watched. When the listener is gone, the film goes too.
#include "engine/audio_source.h"
#include "engine/clock.h"
#include "engine/film.h"
#include "engine/log.h"
#include "engine/material.h"
#include "engine/mesh.h"
#include "engine/platform_calls.h"
#include "engine/renderer.h"
#include "engine/resources.h"
#include "engine/runtime.h"
#include "engine/scenes.h"
#include "engine/text_mesh.h"
#include "presentation/ui_button.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Plumo {

using namespace engine;

namespace {

enum eVariable { CAN_SKIP = 0, FULL_SCREEN_SKIP = 4, USE_SKIP_BUTTON = 13, VARIABLES };
// The numbers match the order of VideoResource::eScaleType, whose value arrives as a plain int;
// reordering either one breaks the match.
enum eScale { FIT_HEIGHT = 2, FIT_WIDTH = 3, FULL_SCREEN = 4 };

struct Settings {
    // Sets only the first element, CAN_SKIP, to true; the others start false. VARIABLES is 14, so
    // the valid indices are 0 to 14.
    std::array<bool, VARIABLES + 1> Variables{true};
    float Volume = 1;
    int Scale = 0;
    float SkipDelay = 0;
    std::string Receiver;
};
// Collected by the Set calls and copied by Play, so a later call changes the next film, not the
// running one. Values stay until they are set again or ForgetSettings runs.
Settings s_Settings;
void ForgetSettings() { s_Settings = {}; }
RESET_HOOK(ForgetSettings)

constexpr float SCREEN_WIDTH = 1707, SCREEN_HEIGHT = 768, CARD_SECONDS = 2, NEAREST = -90;

MeshRenderer& AddPicture(SceneObject& parent, const char* name, float z, Vector2 size, std::shared_ptr<Texture> texture,
                         const Color& color) {
    SceneObject& object = SceneObject::Create(name, &parent);
    object.SetLayer(Layers::GUI);
    object.SetLocalPosition({0, 0, z});
    MeshRenderer& renderer = object.AddComponent<MeshRenderer>();
    renderer.SetSharedMesh(Mesh::CreateQuad(size));
    renderer.SetSharedMaterial(Material::Create(Material::SPRITE, std::move(texture)));
    renderer.SetColor(color);
    return renderer;
}

} // namespace

class MoviePlayerController final : public SubjectObserver {
public:
    static void Describe(Type<MoviePlayerController>& type) { type.Inherits<SubjectObserver>(); }

    void Play(const std::string& video, const std::string& audio) {
        m_Settings = s_Settings;
        // If no object has this name, the first OnFrame removes the player without a message.
        m_Receiver = Scenes::FindObject(m_Settings.Receiver);
        Self().SetLocalPosition({0, 0, NEAREST});
        // Twice the screen in both directions and at z 1, behind the picture at 0, so it fills
        // whatever the scaled film leaves free.
        AddPicture(Self(), "Black", 1, {SCREEN_WIDTH * 2, SCREEN_HEIGHT * 2}, nullptr, {0, 0, 0, 1});
        const std::string file = Resources::FindFile("streaming/" + video);
        const auto film = file.empty() ? nullptr : Film::LoadFile(file);
        if (film) Show(film, audio);
        else ShowCard(video);
        if (m_Settings.Variables[CAN_SKIP] && m_Settings.Variables[USE_SKIP_BUTTON]) AddSkipButton();
    }

    void OnNotify(ISubject* subject, const Value& args) override {
        // A press before SkipDelay is ignored: with a delay of 2, one at 1.5 seconds does nothing,
        // one at 2 ends the film.
        if (m_SkipButton && m_SkipButton->IsFired(subject, args) && m_Time >= m_Settings.SkipDelay) End("OnMovieSkipped");
    }

    // m_Time drives both the picture and the end, so the film follows the game's clock. The
    // listener is checked before the length: once it is gone, no message goes out, even at the
    // very end.
    void OnFrame() override {
        m_Time += Clock::Delta();
        if (m_Picture) m_Picture->SetTime(m_Time);
        if (!m_Receiver) Destroy(&Self());
        else if (m_Time >= m_Length) End("OnMovieCompleted");
    }

    void OnPause(bool isPaused) override {
        if (isPaused && m_Sound) m_Sound->Pause();
    }

private:
    void Show(const std::shared_ptr<Film>& film, const std::string& audio) {
        const float width = float(film->Width()), height = float(film->Height());
        const float byWidth = SCREEN_WIDTH / width, byHeight = SCREEN_HEIGHT / height;
        // A 1280 x 720 film gives 1.33 by width and 1.07 by height. FIT_WIDTH and FULL_SCREEN make
        // it 1707 x 960, taller than the screen; every other value, 0 included, makes it 1365 x
        // 768 with black at the sides.
        const float scale = m_Settings.Scale == FIT_WIDTH || m_Settings.Scale == FULL_SCREEN ? byWidth : byHeight;
        m_Picture = std::make_shared<FilmTexture>(film);
        m_Length = float(film->Length());
        AddPicture(Self(), "Film", 0, Vector2(width, height) * scale, m_Picture, {1, 1, 1, 1});
        const std::string sound = audio.empty() ? std::string() : Resources::FindFile("streaming/" + audio);
        auto clip = sound.empty() ? nullptr : AudioClip::LoadFile(sound);
        // The named file goes first; the film's own first track is used when that is absent or
        // fails to load.
        if (!clip && !film->Tracks().empty()) clip = film->Tracks().front().Sound;
        // Without a clip the film runs silently; its end depends on m_Length, set above, not on
        // the sound.
        if (!clip) return;
        m_Sound = &Self().AddComponent<AudioSource>();
        m_Sound->SetVolume(m_Settings.Volume);
        m_Sound->SetClip(std::move(clip));
        m_Sound->Play();
    }

    void ShowCard(const std::string& video) {
        Log::Warning("The film \"" + video + "\" is missing; a title card stands in for it");
        m_Length = CARD_SECONDS;
        AddPicture(Self(), "Card", 0, {SCREEN_WIDTH, SCREEN_HEIGHT}, Resources::Load<Texture>("Backdrops/StartUp"), {1, 1, 1, 1});
    }

    // If the template can't be had, m_SkipButton stays null and the film runs to its end.
    // Registering is what brings presses to OnNotify.
    void AddSkipButton() {
        const auto button = Resources::Load<Template>("Prefabs/Widgets/SkipButton");
        m_SkipButton = button ? Instantiate<UIButton>(*button, &Self()) : nullptr;
        if (m_SkipButton) m_SkipButton->RegisterObserver(this);
    }

    // Sound and object are dealt with before the message goes out, because the receiver's handler
    // may change the view or start another film.
    void End(const char* message) {
        const std::string receiver = m_Settings.Receiver;
        SetEnabled(false); // says it once
        if (m_Sound) m_Sound->Stop();
        Destroy(&Self());
        PlatformMessage(receiver, message, {});
    }

    Settings m_Settings;
    Ref<SceneObject> m_Receiver;
    std::shared_ptr<FilmTexture> m_Picture;
    Ref<AudioSource> m_Sound;
    Ref<UIButton> m_SkipButton;
    float m_Time = 0, m_Length = 0;
};
REGISTER_TYPE(MoviePlayerController)

static PlatformClass s_MoviePlayer(
    "com.NativeMoviePlayer.MoviePlayerController",
    {{"SetBooleanVariable",
      [](const List& a) -> Value {
          // A negative index turns into a huge size_t, so the one comparison rejects it as well as
          // anything above 14.
          const auto index = size_t(a.at(0).As<int>());
          if (index < s_Settings.Variables.size()) s_Settings.Variables[index] = a.at(1).As<bool>();
          return {};
      }},
     {"SetDelayValue", [](const List& a) -> Value { return s_Settings.SkipDelay = a.at(0).As<float>() / 1000, Value(); }},
     {"SetVolume", [](const List& a) -> Value { return s_Settings.Volume = a.at(0).As<float>(), Value(); }},
     {"SetScale", [](const List& a) -> Value { return s_Settings.Scale = a.at(0).As<int>(), Value(); }},
     {"SetReceiver", [](const List& a) -> Value { return s_Settings.Receiver = a.at(0).Text(), Value(); }},
     {"PlayFromAsset",
      [](const List& a) -> Value {
          // Removed at once, before a second object takes the same name; End isn't run, so the
          // earlier film sends no message.
          if (SceneObject* earlier = Scenes::FindObject("MoviePlayer")) DestroyNow(earlier); // the new film reports instead
          SceneObject::Create("MoviePlayer").AddComponent<MoviePlayerController>().Play(a.at(0).Text(), a.at(1).Or(std::string()));
          return {};
      }},
     {"AssetExists", [](const List& a) -> Value { return !Resources::FindFile("streaming/" + a.at(0).Text()).empty(); }}});

} // namespace Plumo
