#pragma once
// The phone's own film player, as the game talks to it. What is set is kept and sent on at once; Play sends
// what the player wants to know anew for each film. It answers the named object with one of
// "OnMovieCompleted", "OnMovieSkipped" and "OnMovieFailed", and with "OnActionFired" when its action button is
// pressed.
#include "video/video_resource.h"

namespace Plumo {

using PlumoStudios::VideoResources::eScaleType;

// By the numbers that the player knows them by.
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

    // Below the streaming assets, or on the disk with LOAD_FROM_DOCUMENTS_DIRECTORY. Without a path for its
    // sound a film has the one that it brings along.
    static void Play(const std::string& videoPath, const std::string& audioPath, const std::string& receiver);
    static void PlayURL(const std::string& url, const std::string& receiver); // from a server
    static bool AssetExists(const std::string& path);                         // among the streaming assets
};

} // namespace Plumo
