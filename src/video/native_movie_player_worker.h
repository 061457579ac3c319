#pragma once
// The game's interface to the phone's own film player. Settings are kept and sent to the player at once; Play sends
// again what the player needs for each film. The player answers by a message to the named object: one of
// "OnMovieCompleted", "OnMovieSkipped" and "OnMovieFailed", and "OnActionFired" when its action button is pressed.
#include "video/video_resource.h"

namespace Plumo {

using PlumoStudios::VideoResources::eScaleType;

// The player's settings, with its own numbers.
enum class eMovieSetting {
    CAN_SKIP = 0,
    IS_SKIP_BUTTON_ALWAYS_VISIBLE = 1,
    SHOW_SKIP_BUTTON_AT_START = 2,
    USE_FULL_SCREEN_TRANSPARENT_SKIP_BUTTON = 4,
    USE_ACTION_BUTTON = 5,
    SHOW_ACTION_BUTTON_AT_START = 6,
    IS_ACTION_BUTTON_ALWAYS_VISIBLE = 7,
    USE_NATIVE_CONTROLS = 8,
    SHOW_NATIVE_CONTROLS_AT_START = 9,
    ARE_NATIVE_CONTROLS_ALWAYS_VISIBLE = 10,
    LOAD_FROM_DOCUMENTS_DIRECTORY = 11,
    USE_SEPARATE_AUDIO_FILE = 12,
    USE_SKIP_BUTTON = 13,
};

class NativeMoviePlayerWorker_Android {
public:
    static bool Get(eMovieSetting setting);
    static void Set(eMovieSetting setting, bool value);
    static float SkipDelay(); // seconds
    static void SetSkipDelay(float seconds);
    static float Volume();
    static void SetVolume(float volume);
    static eScaleType ScaleType();
    static void SetScaleType(eScaleType scaleType); // of the next film

    // Paths are below the streaming assets, or on the disk with LOAD_FROM_DOCUMENTS_DIRECTORY. With an empty audio path
    // the film's own sound is played.
    static void Play(const std::string& videoPath, const std::string& audioPath, const std::string& receiver);
    static void PlayURL(const std::string& url, const std::string& receiver); // from a server
    static bool AssetExists(const std::string& path);                         // among the streaming assets
};

} // namespace Plumo
