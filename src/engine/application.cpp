/*
 * Turns the command line into a running game or a rehearsal of one. Main fills a Settings, from
 * which Run prepares the device profile, the data folder, the window and the runtime, in this
 * order. Play then repeats frames: SDL's events go through HandleEvent to Input, Pause and Focus,
 * the runtime computes a frame, and the window presents it. A rehearsal drives the frames from its
 * script instead, and may end by restarting the program with its settings as new arguments.
 * s_Runtime and s_IsPaused connect the event functions with Run and Play.
 */
#include "engine/application.h"

#include "engine/graphics/render_texture.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/host/input.h"
#include "engine/host/preferences.h"
#include "engine/objects/clock.h"
#include "engine/objects/content.h"
#include "engine/objects/log.h"
#include "engine/objects/numbers.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "engine/sound/audio_mixer.h"

#include <SDL.h>

#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <optional>
#include <set>
#include <thread>

namespace engine {

namespace {

GameInfo s_Game;

// --- The command line

struct Settings {
    // Empty means that the option was not given; Run or FirstScene then chooses a value.
    std::string Scene, Data, Profile, Link, Rehearsal, Pictures = "build/pictures";
    std::vector<std::string> Content;
    // 0 means not given: Run then takes the size from the device profile.
    int Width = 0, Height = 0;
    uint64_t Seed = 0;
    bool HasSeed = false, IsShown = false, IsHelp = false;
    // Passed on when a rehearsal restarts the program
    int FromLine = 1;
    // Main puts the game's RehearsalUtc here before it reads the options, so --utc wins.
    double Utc = 0;
    bool DeletesData = false;
};

// "1280x720" is cut at the first x into 1280 and 720. Each side must be from 1 to 8192, so "0x720"
// and a text without an x are refused.
bool ReadSize(const std::string& text, Settings& settings) {
    const size_t cross = text.find('x');
    return cross != text.npos && ReadNumber(std::string_view(text).substr(0, cross), settings.Width) &&
           ReadNumber(std::string_view(text).substr(cross + 1), settings.Height) && settings.Width > 0 &&
           settings.Height > 0 && settings.Width <= 8192 && settings.Height <= 8192;
}

// The member is a template argument, so that each instance is a plain function that fits
// Option::Read.
template <std::string Settings::* Member> bool SetText(const std::string& text, Settings& settings) {
    settings.*Member = text;
    return true;
}
template <bool Settings::* Member> bool SetFlag(const std::string&, Settings& settings) {
    return settings.*Member = true;
}

struct Option {
    const char* Name;
    const char* Argument; // null: the option takes none
    // Returns false when it can't use the text; ReadOptions then prints what the option needs, and
    // the program ends.
    bool (*Read)(const std::string& text, Settings& settings);
    const char* Help; // null: not for users, only for restarts
};
constexpr Option OPTIONS[] = {
    {"--scene", "NAME", SetText<&Settings::Scene>, "the scene to begin with"},
    {"--data", "DIR", SetText<&Settings::Data>, "the folder for saved data"},
    {"--seed", "N", [](const std::string& text, Settings& s) { return s.HasSeed = ReadNumber(text, s.Seed); },
     "the seed of the random numbers"},
    {"--size", "WxH", ReadSize, "the window's size"},
    {"--profile", "FILE", SetText<&Settings::Profile>,
     "the device to simulate: a JSON object (src/engine/host/device.h has its keys)"},
    {"--link", "ADDRESS", SetText<&Settings::Link>, "a deep link to open"},
    {"--content", "DIR",
     [](const std::string& text, Settings& s) {
         // Appended, so that repeated options keep their order.
         s.Content.push_back(text);
         return true;
     },
     "a content folder to read in place of the game's own; may be repeated"},
    {"--rehearse", "FILE", SetText<&Settings::Rehearsal>,
     "plays a script, without a display (src/engine/rehearsal.h lists its steps)"},
    {"--pictures", "DIR", SetText<&Settings::Pictures>, "the folder for a rehearsal's pictures"},
    {"--window", nullptr, SetFlag<&Settings::IsShown>, "shows a rehearsal in a window, at normal speed"},
    {"--help", nullptr, SetFlag<&Settings::IsHelp>, "prints this list"},
    {"--from-line", "N", [](const std::string& text, Settings& s) { return ReadNumber(text, s.FromLine); },
     nullptr},
    {"--utc", "SECONDS", [](const std::string& text, Settings& s) { return ReadNumber(text, s.Utc); },
     nullptr},
    {"--delete-data", nullptr, SetFlag<&Settings::DeletesData>, nullptr},
};

bool ReadOptions(int argc, char** argv, Settings& settings) {
    for (int i = 1; i < argc; ++i) {
        const std::string name = argv[i];
        const Option* option = std::find_if(std::begin(OPTIONS), std::end(OPTIONS),
                                            [&](const Option& o) { return name == o.Name; });
        const bool isKnown = option != std::end(OPTIONS);
        const bool isComplete = isKnown && (!option->Argument || i + 1 < argc);
        // ++i steps over the argument, so that the loop does not take it for an option. With
        // "--size" as the last word, i + 1 equals argc, the option is incomplete and nothing is
        // read.
        const std::string argument = isComplete && option->Argument ? argv[++i] : "";
        if (isComplete && option->Read(argument, settings)) continue;
        // A flag does not get as far as the second message, since SetFlag returns true; so
        // Argument is not null there.
        if (!isKnown)
            std::fprintf(stderr, "%s: there is no such option; --help lists them\n", name.c_str());
        else
            std::fprintf(stderr, "%s needs %s\n", name.c_str(), option->Argument);
        return false;
    }
    return true;
}

int ShowHelp() {
    for (const Option& option : OPTIONS)
        if (option.Help)
            std::printf("  %-12s %-8s %s\n", option.Name, option.Argument ? option.Argument : "",
                        option.Help);
    return 0;
}

// --- Device and data

// "fr_FR.UTF-8" → "fr_FR"
void ReadSystemLocale() {
    // The usual precedence of these variables. The first that is not empty decides, even if it
    // names no country: with LC_ALL=C the profile's locale stays as it was, and LANG is not looked
    // at.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value) continue;
        const std::string locale(value, std::strcspn(value, ".@"));
        if (locale.find('_') != locale.npos) Device::Edit().Locale = locale;
        return;
    }
}

// Writes straight into the shared device profile, so it has to run before Run takes the window's
// size from there.
void ReadProfile(const std::string& file) {
    const std::optional<std::string> text = Resources::ReadFile(file);
    if (!text) throw FileNotFound(file);
    DataReader(file).ReadRecord(TypeOf<DeviceProfile>(), &Device::Edit(), ParseContent(*text, file));
}

// An empty variable counts as unset. With HOME=/home/me and a DataFolder of "soap" the result is
// /home/me/.local/share/soap; without both variables it is "data" in the working directory.
std::string DefaultDataFolder() {
    if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder)
        return std::string(folder) + "/" + s_Game.DataFolder;
    const char* home = std::getenv("HOME");
    return home && *home ? std::string(home) + "/.local/share/" + s_Game.DataFolder : "data";
}

// Deletes the data folder at the end of a rehearsal that was given none.
struct TemporaryData {
    bool IsTemporary;
    // Runs when Run returns or throws, but not on a restart: execv runs no destructors. The data
    // thus outlive the restart, and the next run, which gets --delete-data, deletes them.
    ~TemporaryData() {
        if (!IsTemporary) return;
        Files::Delete(Files::Folder());
        // rmdir removes only an empty folder; one that still holds something stays.
        rmdir(Files::Folder().c_str());
    }
};

// Values that differ between machines are fixed, so that a rehearsal runs the same on all of them.
void FixDevice() {
    DeviceProfile& device = Device::Edit();
    // Fills only what is still open, so that a profile read before keeps its own values.
    if (device.Id.empty()) device.Id = "rehearsal-device";
    if (device.FreeBytes < 0) device.FreeBytes = 8'000'000'000;
    if (device.TotalBytes < 0) device.TotalBytes = 32'000'000'000;
}

// A scene that was asked for but doesn't exist is an error, not a reason to fall back on the
// game's own first scenes.
std::string FirstScene(const Settings& settings) {
    if (Scenes::Exists(settings.Scene)) return settings.Scene;
    if (!settings.Scene.empty()) {
        // A set sorts the names, and shows a scene that is in several content folders once.
        std::set<std::string> names;
        for (const std::string& folder : Resources::Folders()) {
            // With an error code, a content folder without "scenes" gives an empty loop instead of
            // an exception.
            std::error_code error;
            for (const auto& entry : std::filesystem::directory_iterator(folder + "/scenes", error))
                names.insert(entry.path().stem().string());
        }
        std::string list;
        for (const std::string& name : names) list += " " + name;
        throw ContentError("there is no scene \"" + settings.Scene + "\"; there are:" + list);
    }
    const auto found = std::ranges::find_if(s_Game.FirstScenes, &Scenes::Exists);
    if (found == s_Game.FirstScenes.end())
        throw ContentError("there is no scene to begin with; was the content built?");
    return *found;
}

// --- The system's events

volatile std::sig_atomic_t s_WasSignalled = 0; // by SIGTERM or SIGINT
// Points to the local runtime in Run. Pause and Focus use it unchecked, so they may be called only
// while that runtime exists; MoveToBack tests it first.
Runtime* s_Runtime = nullptr;
// While it is set, Play computes no frames and only waits for events.
bool s_IsPaused = false;

void Pause(bool isPaused) {
    // One change can arrive as several events, such as a minimized window and
    // SDL_APP_WILLENTERBACKGROUND. Only the first has an effect.
    if (s_IsPaused == isPaused) return;
    s_IsPaused = isPaused;
    // A finger or key released while the game is away may send it no event, and would otherwise
    // seem to be held down.
    Input::CancelAll();
    s_Runtime->Pause(isPaused);
    AudioOutput::Pause(isPaused);
    if (!isPaused) return;
    // The system may kill a paused game without notice, or discard its textures.
    Preferences::BackUp();
    Files::Sync();
    RenderTexture::ReadBackAll();
}

void Focus(bool isFocused) {
    // Releases may now go to another window. Frames go on without the focus; only Pause stops them
    // in Play.
    if (!isFocused) Input::CancelAll();
    s_Runtime->Focus(isFocused);
}

// COUNT stands for a key that the game doesn't use; HandleEvent drops it. The back button of a
// phone acts as Escape.
eKey KeyOf(SDL_Keycode code) {
    switch (code) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK: return eKey::ESCAPE;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: return eKey::RETURN;
    case SDLK_TAB: return eKey::TAB;
    case SDLK_SPACE: return eKey::SPACE;
    case SDLK_BACKSPACE: return eKey::BACKSPACE;
    case SDLK_UP: return eKey::UP;
    case SDLK_DOWN: return eKey::DOWN;
    case SDLK_LEFT: return eKey::LEFT;
    case SDLK_RIGHT: return eKey::RIGHT;
    default: return eKey::COUNT;
    }
}

// SDL counts the mouse in points from the top, Input in pixels from the bottom. With 2 pixels a
// point and a screen 1200 high, (100, 50) becomes (200, 1100).
void HandleMouse(Input::eTouch touch, int x, int y) {
    const Vector2 position = Vector2(x, y) * Window::PixelsPerPoint();
    Input::Touch(Input::MOUSE, touch, {position.x, float(Screen::Height()) - position.y});
}
// SDL gives fingers as fractions of the window, from the top left. On a screen of 1000 by 2000,
// (0.25, 0.1) becomes (250, 1800).
void HandleTouch(Input::eTouch touch, const SDL_TouchFingerEvent& finger) {
    Input::Touch(uint64_t(finger.fingerId), touch,
                 {finger.x * float(Screen::Width()), (1 - finger.y) * float(Screen::Height())});
}

void HandleWindowEvent(uint8_t event) {
    switch (event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: return Window::Resize();
    case SDL_WINDOWEVENT_MINIMIZED:
    case SDL_WINDOWEVENT_HIDDEN: return Pause(true);
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_SHOWN: return Pause(false);
    case SDL_WINDOWEVENT_FOCUS_LOST: return Focus(false);
    case SDL_WINDOWEVENT_FOCUS_GAINED: return Focus(true);
    }
}

void HandleEvent(const SDL_Event& event) {
    switch (event.type) {
    case SDL_QUIT:
    case SDL_APP_TERMINATING: return Runtime::Quit();
    case SDL_APP_WILLENTERBACKGROUND: return Pause(true);
    case SDL_APP_DIDENTERFOREGROUND: return Pause(false);
    case SDL_RENDER_DEVICE_RESET: return Window::OnContextLost();
    case SDL_WINDOWEVENT: return HandleWindowEvent(event.window.event);
    case SDL_FINGERDOWN: return HandleTouch(Input::eTouch::DOWN, event.tfinger);
    case SDL_FINGERMOTION: return HandleTouch(Input::eTouch::MOVE, event.tfinger);
    case SDL_FINGERUP: return HandleTouch(Input::eTouch::UP, event.tfinger);
    case SDL_MOUSEMOTION:
        // SDL also makes mouse events out of touches. Without this test a finger would count
        // twice, as itself and as the mouse.
        if (event.motion.which != SDL_TOUCH_MOUSEID)
            HandleMouse(Input::eTouch::MOVE, event.motion.x, event.motion.y);
        return;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
            HandleMouse(event.type == SDL_MOUSEBUTTONDOWN ? Input::eTouch::DOWN : Input::eTouch::UP,
                        event.button.x, event.button.y);
        return;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        if (const eKey key = KeyOf(event.key.keysym.sym); key != eKey::COUNT)
            Input::Key(key, event.type == SDL_KEYDOWN);
        return;
    }
}

void PumpEvents() {
    if (s_WasSignalled) Runtime::Quit();
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        // Whatever the event, the reaction to it should be smooth, so it ends the idle rate of
        // LimitFrameRate.
        Window::KeepFullFrameRate();
        HandleEvent(event);
    }
}

// --- The frame loop

// Limits the frame rate: to the display's own, or to about 30 frames a second while nothing happens. Vsync does the first,
// but not on every display. The sleep ends a little early, so that no frame misses its vsync.
void LimitFrameRate(std::chrono::steady_clock::time_point begin) {
    if (Window::WasVsyncSkipped()) return;
    SDL_DisplayMode mode{};
    SDL_GetCurrentDisplayMode(0, &mode);
    // SDL reports a rate of 0 when it doesn't know it.
    const double rate = mode.refresh_rate > 0 ? mode.refresh_rate : 60;
    constexpr double IDLE = 1.85 / 60;
    // At 60 Hz a frame takes at least 16.3 of the 16.7 ms between two vsyncs; when idle, 30.8 of
    // the 33.3 ms that two of them take. Vsync waits for the rest.
    const std::chrono::duration<double> shortest(Window::IsAtFullFrameRate() ? 0.98 / rate : IDLE);
    // Counted from the beginning of the frame, so its own work is included. If that took longer,
    // there is no sleep.
    std::this_thread::sleep_until(begin + shortest);
}

void Play(Runtime& runtime) {
    while (!Runtime::WantsToQuit()) {
        const auto begin = std::chrono::steady_clock::now();
        // Before the frame, so that the frame already sees this input.
        PumpEvents();
        if (s_IsPaused) {
            // With a null pointer the event stays in the queue for PumpEvents. The timeout lets
            // the loop notice a signal within about a tenth of a second, without keeping the
            // processor busy.
            SDL_WaitEventTimeout(nullptr, 100);
            continue;
        }
        runtime.Frame();
        Window::Present();
        LimitFrameRate(begin);
    }
}

// Restarts the program (execv); the new run continues the rehearsal at `line`.
[[noreturn]] void RestartProgram(char** argv, const Settings& settings, int line, double utc) {
    std::vector<std::string> words = {argv[0]};
    const auto add = [&](const char* name, std::string value) {
        words.insert(words.end(), {name, std::move(value)});
    };
    // Every setting that the rest of the script depends on has to be added here. The link is not,
    // so the new run doesn't open it a second time.
    add("--rehearse", settings.Rehearsal);
    add("--pictures", settings.Pictures);
    add("--data", settings.Data);
    add("--seed", std::to_string(settings.Seed));
    add("--from-line", std::to_string(line));
    add("--utc", std::to_string(utc));
    for (const std::string& folder : settings.Content) add("--content", folder);
    if (!settings.Scene.empty()) add("--scene", settings.Scene);
    if (!settings.Profile.empty()) add("--profile", settings.Profile);
    if (settings.Width > 0)
        add("--size", std::to_string(settings.Width) + "x" + std::to_string(settings.Height));
    if (settings.IsShown) words.push_back("--window");
    if (settings.DeletesData) words.push_back("--delete-data");

    // execv wants writable pointers with a null at the end. They point into `words`, which must
    // not change from here on.
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    // execv would discard output that is still in the buffers.
    std::fflush(nullptr);
    // The link to the running program works whatever argv[0] and the working directory are. execv
    // returns only if it fails.
    execv("/proc/self/exe", arguments.data());
    std::perror("the game can't be started again");
    std::exit(1);
}

// Checked first: without a display, SDL would try every video driver, and each would print an error.
bool HasDisplay() {
    return SDL_GetPlatform() != std::string_view("Linux") || std::getenv("DISPLAY") ||
           std::getenv("WAYLAND_DISPLAY");
}

int Run(Settings& settings, char** argv) {
    const bool isRehearsal = !settings.Rehearsal.empty();
    const bool isShown = !isRehearsal || settings.IsShown;
    if (isRehearsal && settings.Data.empty()) { // a temporary folder, deleted at the end
        // After a restart --data is given, so this is skipped: the folder stays the same, and
        // --delete-data alone marks it as temporary.
        settings.Data = Files::Folder();
        settings.DeletesData = true;
    }
    // The profile is read after the title and the locale, so that its values win, and before
    // FixDevice, which fills the gaps.
    Device::Edit().Name = s_Game.Title;
    if (!isRehearsal) ReadSystemLocale();
    if (!settings.Profile.empty()) ReadProfile(settings.Profile);
    if (isRehearsal) FixDevice();
    Files::SetFolder(settings.Data.empty() ? DefaultDataFolder() : settings.Data);
    if (!Files::LockFolder()) {
        std::fprintf(stderr, "The game is open already: two would overwrite each other's data in %s\n",
                     Files::Folder().c_str());
        return 1;
    }
    // Made only once the lock is held: a run that was turned away above must not delete the data
    // of the one that is using them. It is declared before the runtime, and so is destroyed after
    // it.
    const TemporaryData temporary{settings.DeletesData};
    if (settings.Content.empty()) settings.Content = {"content", "build/content"};
    // A rehearsal without --seed has a fixed one, so that each run draws the same numbers.
    if (!settings.HasSeed)
        settings.Seed =
            isRehearsal ? 1 : uint64_t(std::chrono::system_clock::now().time_since_epoch().count());

    WindowOptions window;
    window.Title = s_Game.Title;
    window.Width = settings.Width > 0 ? settings.Width : Device::Profile().Width;
    window.Height = settings.Height > 0 ? settings.Height : Device::Profile().Height;
    window.IsVisible = isShown;
    if (!isShown) {
        Window::Open(window);
    } else if (HasDisplay() && Window::Open(window)) {
        AudioOutput::Open();
    } else {
        std::fprintf(stderr, "There is no display. Scripts play without one: --rehearse FILE\n");
        return 1;
    }

    Rehearsal::eEnd end = Rehearsal::eEnd::PASSED;
    int nextLine = 0;
    double utc = 0;
    {
        // The block ends the life of the runtime and the rehearsal before the sound output and the
        // window are closed below.
        Runtime runtime({settings.Content, isRehearsal, settings.Seed, isRehearsal ? settings.Utc : 0});
        s_Runtime = &runtime;
        s_IsPaused = false;
        // Otherwise the local time in a script would depend on the machine's time zone.
        if (isRehearsal) Clock::SetZoneOffset(0);
        if (isRehearsal && isShown) Clock::LimitToRealTime(1);
        // Before the first scene is loaded, so that this scene can already act on the link.
        if (!settings.Link.empty() && s_Game.OpenLink) s_Game.OpenLink(settings.Link);
        std::optional<Rehearsal> rehearsal;
        if (isRehearsal) {
            rehearsal.emplace(Rehearsal::Options{settings.Rehearsal, settings.Pictures, settings.FromLine});
            // A scene named by the script wins over --scene. It is kept in the settings, so a
            // restart passes it on.
            if (!rehearsal->FirstScene().empty()) settings.Scene = rehearsal->FirstScene();
        }
        Scenes::Load(FirstScene(settings));

        if (rehearsal) {
            // The rehearsal calls this for each frame. A hidden one polls no SDL events, so it has
            // to look at the signal flag itself.
            end = rehearsal->Run([&] {
                if (isShown)
                    PumpEvents();
                else if (s_WasSignalled)
                    Runtime::Quit();
                runtime.Frame();
                if (isShown) Window::Present();
            });
            nextLine = rehearsal->NextLine();
            // The next run's seed is drawn from this run's numbers: after a restart the sequence
            // doesn't begin again, yet still follows from the first seed.
            settings.Seed = Random::Bits();
            utc = Clock::Utc();
        } else {
            Play(runtime);
        }
        s_Runtime = nullptr;
    }
    // Temporary data need not be forced to the disk, as they will be deleted.
    if (!settings.DeletesData) Files::Sync();
    AudioOutput::Close();
    Window::Close();
    // Only after everything is closed, since execv replaces the process without any cleanup.
    if (end == Rehearsal::eEnd::RESTART) RestartProgram(argv, settings, nextLine, utc);
    if (isRehearsal)
        std::printf("%s: %s\n", settings.Rehearsal.c_str(),
                    end == Rehearsal::eEnd::PASSED ? "passed" : "failed");
    // `end` keeps its initial PASSED when no rehearsal ran, so a normal game returns 0.
    return end == Rehearsal::eEnd::PASSED ? 0 : 1;
}

// Simulates another application in the foreground for some time.
void SimulateBackground(double seconds) {
    // Passes through the same Focus and Pause as real events, in the order of a real switch, so it
    // also works without a window.
    Log::Info("the game goes to the background");
    Focus(false);
    Pause(true);
    // Nothing waits here: the clock jumps while the game is paused, which then resumes as if the
    // time had passed.
    Clock::SetUtc(Clock::Utc() + seconds);
    Pause(false);
    Focus(true);
}

bool GoToBackground(RehearsalStep& step) {
    SimulateBackground(step.Number(0));
    return true;
}
REHEARSAL_STEP("background", GoToBackground)

bool ChangeFocus(RehearsalStep& step) {
    Focus(step.IsOn(0));
    return true;
}
REHEARSAL_STEP("focus", ChangeFocus)

bool RotateDevice(RehearsalStep&) {
    Screen::Rotate();
    return true;
}
REHEARSAL_STEP("turn", RotateDevice)

} // namespace

void Application::MoveToBack() {
    if (!s_Runtime) return Log::Info("the game would go to the background");
    // Posted, so that the game isn't paused in the middle of the code that asked for it.
    // Minimizing a visible window comes back as an event that calls Pause.
    Post([] {
        if (Window::IsVisible())
            SDL_MinimizeWindow(Window::Handle());
        else
            SimulateBackground(1);
    });
}

int Application::Main(int argc, char** argv, const GameInfo& game) {
#ifdef __GLIBC__
    // Large blocks go back to the system when they are freed. Otherwise the process keeps the memory that decoding once needed.
    constexpr int LARGE = 1 << 16;
    // Blocks from 65536 bytes on get a mapping of their own, which free returns at once. Setting
    // the threshold also stops glibc from raising it by itself when such blocks are freed.
    mallopt(M_MMAP_THRESHOLD, LARGE);
    mallopt(M_TRIM_THRESHOLD, LARGE);
#endif
    s_Game = game;
    Settings settings;
    settings.Utc = game.RehearsalUtc;
    if (!ReadOptions(argc, argv, settings)) return 1;
    if (settings.IsHelp) return ShowHelp();
    // Keeps SDL from turning these signals into SDL_QUIT, which a hidden rehearsal would miss as
    // it polls no events. It has to be set before SDL starts.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    for (const int signal : {SIGTERM, SIGINT}) std::signal(signal, [](int) { s_WasSignalled = 1; });
    // As exceptions are caught here, the stack is unwound, and a temporary data folder is deleted
    // after an error too.
    try {
        return Run(settings, argv);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

} // namespace engine
