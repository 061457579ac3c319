/*
 * Passes settings and play requests to the phone's player and keeps a copy of the settings in
 * s_State. The getters answer from that copy without asking the player. Most setters update the
 * copy and send the value at once, while the scale waits for the next Play.
 */
#include "video/native_movie_player_worker.h"

#include "engine/host/platform_calls.h"
#include "engine/objects/runtime.h"

#include <array>

namespace Plumo {

using namespace engine;

namespace {

// One more than the highest number, so 14 entries for 0 to 13. The enum has no 3, so that entry
// stays unused. A setting numbered above USE_SKIP_BUTTON must be named here, or it would index
// past the array.
constexpr auto SETTINGS = size_t(eMovieSetting::USE_SKIP_BUTTON) + 1;

struct State {
    std::array<bool, SETTINGS> Settings{};
    float SkipDelay = 0, Volume = 1;
    eScaleType Scale = eScaleType::NONE;

    State() {
        for (const auto setting : {eMovieSetting::CAN_SKIP, eMovieSetting::USE_SKIP_BUTTON,
                                   eMovieSetting::USE_SEPARATE_AUDIO_FILE})
            Settings[size_t(setting)] = true;
    }
};
engine::RuntimeScoped<State> s_State;

Value Call(std::string_view operation, const List& arguments) {
    return CallPlatform("com.NativeMoviePlayer.MoviePlayerController", operation, arguments);
}

} // namespace

using Worker = NativeMoviePlayerWorker_Android;

bool Worker::Get(eMovieSetting setting) { return s_State.Settings[size_t(setting)]; }
float Worker::SkipDelay() { return s_State.SkipDelay; }
float Worker::Volume() { return s_State.Volume; }
eScaleType Worker::ScaleType() { return s_State.Scale; }

void Worker::Set(eMovieSetting setting, bool value) {
    s_State.Settings[size_t(setting)] = value;
    Call("SetBooleanVariable", {int(setting), value});
}

void Worker::SetSkipDelay(float seconds) {
    s_State.SkipDelay = seconds;
    // The player takes whole milliseconds: 2.5 becomes 2500, and a remaining fraction is cut off.
    Call("SetDelayValue", {int(seconds * 1000)});
}

void Worker::SetVolume(float volume) {
    s_State.Volume = volume;
    Call("SetVolume", {volume});
}

void Worker::SetScaleType(eScaleType scaleType) { s_State.Scale = scaleType; }

void Worker::Play(const std::string& videoPath, const std::string& audioPath, const std::string& receiver) {
    // The receiver, scale and volume go out before the film starts, so they already apply to its
    // first messages and frames.
    Call("SetReceiver", {receiver});
    Call("SetScale", {int(s_State.Scale)});
    Call("SetVolume", {s_State.Volume});
    Call("PlayFromAsset", {videoPath, audioPath.empty() ? Value() : Value(audioPath)});
}

void Worker::PlayURL(const std::string& url, const std::string& receiver) {
    Call("SetReceiver", {receiver});
    Call("PlayURL", {url});
    Call("SetVolume", {s_State.Volume});
}

// Counts as missing when the call brings back no usable answer.
bool Worker::AssetExists(const std::string& path) { return Call("AssetExists", {path}).Or(false); }

} // namespace Plumo
